// Lo que el proceso principal hace con lo que contesta el programa.
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { BackupView } from '../comun/registros.ts';
import { crearRespaldos, type PiezasDelRespaldo } from './crear.ts';

const todas = carpetaPasajera();
const AL_DIA = { estado: 'al_dia', ultimo: { fecha: new Date().toISOString(), destino: '/od/x' } };

interface Dice {
  codigo?: number;
  salida?: string;
  json?: unknown;
}

/** `contesta` es lo que diría `respaldo.py`; lo que no diga se contesta como si todo estuviera al día. */
function compu(
  contesta: (que: string, args: readonly string[]) => Dice | undefined | Promise<Dice | undefined>,
  {
    trabajos = ['/a'],
    fuera = [] as string[],
    tarda = false,
    enLinux = false,
    carpeta = null as string | null,
  } = {},
) {
  const temporal = mkdtempSync(join(todas, 'tmp-'));
  const pedidos: string[] = [];
  const notas: string[] = [];
  const sucesos: string[] = [];
  const suyos = (args: readonly string[]) => args.filter((_, i) => args[i - 1] === '--trabajo');
  const suyo = crearRespaldos({
    temporal,
    foto: false,
    anotar: (nota: string) => void notas.push(nota),
    trabajos: async () => [...trabajos],
    sigueAhi: async () => tarda,
    registro: { leerRegistro: () => ({ recientes: [...trabajos, ...fuera] }) },
    linux: { activo: () => enLinux, aWindows: (ruta: string) => ruta },
    sistema: {
      plataforma: enLinux ? 'win32' : 'darwin',
      entorno: { OneDriveCommercial: 'C:\\OneDrive - ACME' },
    },
    estado: { ventana: null },
    escritorio: { elegirCarpeta: async () => carpeta },
    avisarEquipo: () => sucesos.push('equipo'),
    alElegir: () => sucesos.push('normas'),
    async programa(_: string, args: readonly string[]) {
      pedidos.push(args.join(' '));
      const dicho = await contesta(args[0]!, args);
      const siempre = {
        estado: suyos(args).map(trabajo => ({ trabajo, empresa: 'ACME', ...AL_DIA })),
        destino: { destino: '', onedrive: '/od', del_despacho: [{ carpeta: '/od' }] },
        respaldar: suyos(args).map(trabajo => ({ trabajo, ok: true, nuevos: 3 })),
      }[args[0]!];
      const { codigo = 0, json = siempre, salida = JSON.stringify(json) } = dicho ?? {};
      return { codigo, salida };
    },
  } as unknown as PiezasDelRespaldo);
  const corridas = () => pedidos.filter(uno => uno.startsWith('respaldar'));
  return { ...suyo, ...suyo.respuestas, temporal, pedidos, notas, sucesos, corridas };
}

test('«Respaldar ahora» no se conforma con la de cada hora, y una sola alcanza para todos', async () => {
  let soltar = () => {};
  const espera = new Promise<void>(listo => {
    soltar = listo;
  });
  const una = compu(async (que, args) => {
    if (que === 'respaldar' && !args.includes('--forzar')) await espera;
    return undefined;
  });
  const deCadaHora = una.respaldarCompu();
  const [primera, otra] = [una.respaldarAhora(), una.respaldarAhora()];
  assert.equal((await una.respaldo()).respaldando, true);
  soltar();
  await deCadaHora;
  assert.equal(((await primera) as BackupView).respaldando, false);
  await otra;
  assert.deepEqual(
    una.corridas().map(uno => uno.includes('--forzar')),
    [false, true],
  );
  assert.deepEqual(una.notas, Array(2).fill('respaldo: 1 auditoría, 3 archivos nuevos'));
  assert.deepEqual(una.sucesos, ['equipo', 'equipo']);
});

test('lo que no quedó respaldado nunca se dice como hecho', async () => {
  const rota = compu(que =>
    que === 'respaldar' ? { codigo: 1, salida: 'Algo falló' } : undefined,
  );
  const { error } = await rota.respaldarAhora();
  assert.equal(error, 'No se pudo respaldar ahora; intenta otra vez.');
  assert.deepEqual(rota.notas, ['respaldo: no contestó (salió con 1)']);

  const falla = { trabajo: '/a', ok: false, razon: 'sin_escribir', detalle: 'EPERM al crear' };
  const negada = compu(que => (que === 'respaldar' ? { json: [falla] } : undefined));
  assert.ok((await negada.respaldarAhora()).error);
  assert.deepEqual(negada.notas, ['respaldo: no se pudo (sin_escribir: EPERM al crear)']);

  const sinLugar = { ...falla, detalle: 'ENOSPC al guardar' };
  const llena = compu(que => (que === 'respaldar' ? { json: [sinLugar] } : undefined));
  assert.match((await llena.respaldarAhora()).error!, /se llenó el disco/);

  // Sin respuesta no es que no haya nada que respaldar.
  const callada = compu(que => (que === 'estado' ? { codigo: -1, salida: '' } : undefined));
  await assert.rejects(async () => callada.respaldo());
  // Ni que no se respaldó.
  assert.match((await callada.respaldarAhora()).error!, /^El respaldo ya quedó, pero/);
  const nueva = compu(() => undefined, { trabajos: [] });
  assert.match((await nueva.respaldo()).titulo, /Todavía no hay nada/);
  const prueba = { trabajo: '/a', ok: false, razon: 'prueba' };
  const dePrueba = compu(que => (que === 'respaldar' ? { json: [prueba] } : undefined));
  assert.equal((await dePrueba.respaldarAhora()).error, undefined);

  // Mientras se respaldaba se dio de alta otra.
  const trabajos = ['/a'];
  const conOtra = compu(que => void (que === 'respaldar' && trabajos.push('/b')), { trabajos });
  assert.equal((await conOtra.respaldarAhora()).error, undefined);
});

test('la auditoría cuya carpeta no se puede leer no deja la hoja en verde, hasta que se quita de la lista', async () => {
  const fuera = ['/usb/Beta'];
  const deBeta = { empresa: 'Beta, S.A.', ...AL_DIA };
  const una = compu(
    (que, args) =>
      que === 'estado' && args.includes('/usb/Beta') ? { json: [deBeta] } : undefined,
    { fuera },
  );
  const { tono, texto, auditorias, diagnostico, error } =
    (await una.respaldarAhora()) as BackupView;
  assert.deepEqual([tono, diagnostico, error], ['rojo', null, undefined]);
  assert.match(texto, /^“Beta, S\.A\.” no se está respaldando/);
  assert.deepEqual(
    auditorias.map(suya => suya.tono),
    ['verde', 'rojo'],
  );
  assert.match(auditorias[1]!.texto, /Su último respaldo se guardó hoy a la/);
  fuera.pop();
  assert.equal((await una.respaldo()).tono, 'verde');

  // La que tarda en contestar, en una compu ocupada, sigue como quedó su último respaldo.
  const ocupada = await compu(() => undefined, { fuera: ['/b'], tarda: true }).respaldo();
  assert.deepEqual([ocupada.tono, ocupada.titulo], ['verde', 'Tus auditorías están respaldadas']);

  // Con todas en un disco desconectado se sigue diciendo dónde está lo guardado.
  const sinSuDisco = await compu(() => undefined, { trabajos: [], fuera: ['/a', '/b'] }).respaldo();
  assert.deepEqual(
    [sinSuDisco.titulo, sinSuDisco.donde?.ruta, sinSuDisco.puedeProbar],
    ['2 auditorías no se pudieron respaldar', '/od/x', false],
  );
  const callada = compu(() => ({ codigo: -1, salida: '' }), { trabajos: [], fuera: ['/usb/Beta'] });
  assert.match((await callada.respaldo()).texto, /^“Beta” no se está respaldando/);
});

test('en Windows se arma, se entrega y se confirma una auditoría antes de la siguiente', async () => {
  const DIA = 'instantaneas/20261112-031000.vrm';
  const llega = join(mkdtempSync(join(todas, 'od-')), 'Varemo (respaldos)/Compu');
  const una = compu(
    (que, args) => {
      const trabajo = args[args.indexOf('--trabajo') + 1]!;
      const a = trabajo === '/c' ? '/otra/parte' : join(llega, trabajo);
      if (que === 'entregado') {
        const ok = !args.includes('--fallo');
        return { json: { trabajo, ok, nuevos: 1, ...(!ok && { razon: 'sin_escribir' }) } };
      }
      if (que !== 'respaldar') return undefined;
      const de = join(args[args.indexOf('--armar-en') + 1]!, trabajo);
      mkdirSync(dirname(join(de, DIA)), { recursive: true });
      writeFileSync(join(de, DIA), '');
      return { json: [{ trabajo, ok: true, nuevos: 1, entrega: { de, a } }] };
    },
    { trabajos: ['/a', '/b', '/c'], enLinux: true },
  );
  const finales = await una.respaldarCompu();
  assert.deepEqual(
    finales!.map(({ ok }) => ok),
    [true, true, false],
  );
  const orden = una.pedidos.filter(uno => /^(respaldar|entregado)/.test(uno));
  assert.deepEqual(
    orden.map(uno => uno.split(' ')[0]),
    Array(3).fill(['respaldar', 'entregado']).flat(),
  );
  assert.match(orden[0]!, /--onedrive C:\\OneDrive - ACME --armar-en .*varemo-respaldo/);
  assert.match(orden[5]!, /--fallo RUTAS al leer$/);
  assert.ok(existsSync(join(llega, 'a', DIA)) && existsSync(join(llega, 'b', DIA)));
});

test('en Windows, un respaldo del que nadie dijo que llegó no cuenta como hecho', async () => {
  const DIA = 'instantaneas/20261112-031000.vrm';
  const llega = join(mkdtempSync(join(todas, 'od-')), 'Varemo (respaldos)/Compu');
  for (const callado of ['entregado', 'respaldar']) {
    const una = compu(
      (que, args) => {
        if (que === callado) return { codigo: 1, salida: '' };
        if (que !== 'respaldar') return undefined;
        const de = join(args[args.indexOf('--armar-en') + 1]!, '/a');
        mkdirSync(dirname(join(de, DIA)), { recursive: true });
        writeFileSync(join(de, DIA), '');
        const entrega = { de, a: join(llega, '/a') };
        return { json: [{ trabajo: '/a', ok: true, nuevos: 1, entrega }] };
      },
      { enLinux: true },
    );
    const finales = await una.respaldarCompu();
    assert.ok(!finales?.some(({ ok }) => ok), callado);
    assert.ok(!una.notas.some(nota => /archivos nuevos/.test(nota)), callado);
  }
});

test('una prueba que no contestó no dice nada del respaldo, y su porqué se anota sin rutas', async () => {
  const salida = 'File "/home/ana/ACME/x"\nPermissionError: [Errno 13] /home/ana/ACME\nAlgo falló.';
  const rota = compu(que => (que === 'simulacro' ? { codigo: 1, salida } : undefined));
  assert.equal((await rota.probarRespaldo()).simulacro?.chip, 'Sin probar');
  assert.deepEqual(rota.notas, [
    'respaldo: el simulacro no contestó (salió con 1, PermissionError)',
  ]);
});

test('al elegir otra carpeta se respalda ahí de una vez, y si no se puede se dice por qué', async () => {
  let sePregunto = () => {};
  const preguntado = new Promise<void>(listo => {
    sePregunto = listo;
  });
  const una = compu(
    async que => {
      if (que === 'estado') sePregunto();
      // La hoja dice cómo va sin esperar a que acabe.
      if (que === 'respaldar') await preguntado;
      return undefined;
    },
    { carpeta: '/usb' },
  );
  await una.elegirRespaldo();
  assert.ok(una.pedidos[0]!.includes('--elegir /usb') && una.corridas()[0]!.includes('--forzar'));
  assert.ok(una.sucesos.includes('normas'));
  const frase = 'Esa carpeta está dentro de una auditoría: elige otra.';
  const negada = compu(
    (_, args) => (args.includes('--elegir') ? { codigo: 1, salida: `x\n${frase}` } : undefined),
    { carpeta: '/a/b' },
  );
  assert.equal((await negada.elegirRespaldo()).error, frase);
  assert.equal(negada.corridas().length, 0);
});
