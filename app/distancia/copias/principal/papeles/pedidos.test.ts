import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import test from 'node:test';
import { puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import type { CopyEntry } from '../../comun/registros.ts';
import { crearAbrirPapel } from './abrir.ts';
import { crearPedidos, nombreDelPapel } from './pedidos.ts';

const HORA = 3_600_000;
const EMPRESA = 'e'.repeat(32);
const COMPU = 'c'.repeat(32);
const BANCOS = 'b'.repeat(32);
const CAJA = 'a'.repeat(32);
const DE = { copia: { empresa: EMPRESA, ejercicio: '2026', compu: COMPU }, compu: COMPU };

/** Con lo que conteste el programa a cada cosa. */
function compu() {
  const [vistas, datos] = [carpetaPasajera(), carpetaPasajera()];
  const carpeta = join(vistas, 'copia');
  mkdirSync(join(carpeta, 'calculado'), { recursive: true });
  mkdirSync(join(vistas, 'papeles'));
  const copia: CopyEntry = { ...DE.copia, carpeta, nombre: 'Norte', persona: 'Ana Ruiz' };
  const aqui = {
    t: Date.UTC(2026, 10, 6),
    numero: 0,
    /** Su disco no contesta. */
    callado: false,
    pedir: null as object | null,
    papel: {} as Record<string, () => Promise<object> | object>,
  };
  const [avisos, abiertos]: string[][] = [[], []];
  let cambios = 0;
  const alCambiar = () => (cambios += 1);
  const pedidos = crearPedidos({
    datos,
    puerta: {
      datos: ruta => (aqui.callado ? Promise.reject(new Error('no contesta')) : puerta.datos(ruta)),
    },
    carpetaAlcanzable: ruta => ruta,
    carpeta: () => vistas,
    hayNube: async () => true,
    alCambiar,
    luego: () => {},
    ahora: () => aqui.t,
    notificar: async ({ texto }) => void avisos!.push(texto),
    copiasDe: ({ empresa }) => (empresa === EMPRESA ? [copia] : []),
    async programa(_, args) {
      const id = args.at(-1)!;
      const dicho =
        args[0] === 'pedir'
          ? (aqui.pedir ?? { id: `n${++aqui.numero}`, estado: 'pedido', en_linea: false })
          : await (aqui.papel[id]?.() ?? {});
      return { codigo: 0, salida: JSON.stringify(dicho) };
    },
  });
  const abrir = crearAbrirPapel({
    puerta,
    pedidos,
    alCambiar,
    copias: () => [copia],
    papeles: () => join(vistas, 'papeles'),
    escritorio: {
      abrirConSuPrograma: async ruta => Boolean(abiertos!.push(ruta)),
      segundosSinUso: async () => 0,
    },
  });
  const llega = (nombre: string, huella: string) => () => {
    const ruta = join(vistas, 'papeles', nombre);
    writeFileSync(ruta, 'papel');
    return { estado: 'listo', ruta, huella };
  };
  const hoy = (huella: string) =>
    writeFileSync(
      join(carpeta, 'calculado', 'entregas.json'),
      JSON.stringify([{ id: BANCOS, huella }]),
    );
  const guardados = () => JSON.parse(readFileSync(join(datos, 'pedidos_vista.json'), 'utf8'));
  return {
    aqui,
    avisos: avisos!,
    abiertos: abiertos!,
    abrir,
    hoy,
    llega,
    vistas,
    guardados,
    ...pedidos,
    ...pedidos.respuestas,
    ...abrir.respuestas,
    cambios: () => cambios,
  };
}

test('un papel se pide una vez, y lo que se pide mientras se pregunta no se pierde', async () => {
  const { aqui, avisos, guardados, llega, pedirPapel, pedidosVista, revisarPedidos } = compu();
  for (const papel of ['b'.repeat(31), 'B'.repeat(32)])
    assert.ok('error' in (await pedirPapel({ ...DE, papel })));
  assert.ok('error' in (await pedirPapel({ ...DE, compu: 'otra', papel: BANCOS })));
  await pedirPapel({ ...DE, papel: BANCOS });
  await pedirPapel({ ...DE, papel: BANCOS, archivo: 'Bancos (AGENTE).xlsx' });
  const quedan = async () => (await pedidosVista()).map(({ id, texto }) => `${id} ${texto}`);
  assert.deepEqual(await quedan(), ['n2 Pedido; llega cuando se prenda la compu de Ana Ruiz']);

  aqui.papel.n2 = async () => {
    await pedirPapel({ ...DE, papel: CAJA });
    return llega('Bancos.xlsx', 'h1')();
  };
  aqui.papel.n3 = () => ({ en_linea: true });
  await revisarPedidos();
  aqui.callado = true;
  await revisarPedidos();
  aqui.callado = false;
  assert.deepEqual(await quedan(), ['n2 Llegó: ábrelo', 'n3 Pedido; llega en unos minutos']);
  assert.deepEqual(
    guardados().map(({ id, estado }: { id: string; estado: string }) => `${id} ${estado}`),
    ['n2 listo', 'n3 pedido'],
  );
  assert.match(avisos.join(), /^“Bancos”, de “Norte, 2026”, ya está: ábrelo en “Del despacho”/);

  aqui.pedir = { error: 'No se pudo.', por: 'sin_conexion' };
  assert.match(JSON.stringify(await pedirPapel({ ...DE, papel: BANCOS })), /revisa tu internet/);
  assert.equal((await quedan()).length, 2, 'sin nube, lo que ya llegó se queda');
});

test('dos papeles pedidos a la vez quedan los dos, y el que llega se ve sin esperar al otro', async () => {
  const { aqui, cambios, llega, pedirPapel, pedidosVista, revisarPedidos } = compu();
  await Promise.all([BANCOS, CAJA].map(papel => pedirPapel({ ...DE, papel })));
  assert.deepEqual((await pedidosVista()).map(({ papel }) => papel).sort(), [CAJA, BANCOS]);
  const [primero, segundo] = await pedidosVista();
  let antes = 0;
  aqui.papel[primero!.id] = llega('Bancos.xlsx', 'h1');
  aqui.papel[segundo!.id] = () => {
    antes = cambios();
    return {};
  };
  await revisarPedidos();
  assert.equal(antes, 1);
});

test('a los dos días sin respuesta se puede pedir otra vez, y a los tres se olvida', async () => {
  const { aqui, cambios, pedirPapel, pedidosVista, revisarPedidos } = compu();
  await pedirPapel({ ...DE, papel: BANCOS });
  const va = async (horas: number) => {
    aqui.t += horas * HORA;
    await revisarPedidos();
    return [(await pedidosVista()).map(({ vencido }) => vencido), cambios()];
  };
  assert.deepEqual(await va(47), [[false], 0]);
  assert.deepEqual(await va(1), [[true], 1]);
  assert.deepEqual(await va(1), [[true], 1]);
  assert.deepEqual(await va(23), [[], 1]);
});

test('sólo se abre lo que llegó, mientras siga siendo el papel de hoy', async () => {
  const { abiertos, abrir, abrirCopiaPapel, aqui, hoy, llega, vistas, ...suyo } = compu();
  const { pedirPapel, revisarPedidos } = suyo;
  await pedirPapel({ ...DE, papel: BANCOS });
  aqui.papel.n1 = llega('Bancos.xlsx', 'h1');
  const abre = async (id: string) => {
    const dicho = await abrirCopiaPapel(id);
    return 'error' in dicho ? dicho.error : dicho.abierta;
  };
  assert.match(await abre('n1'), /pídelo otra vez/);
  await revisarPedidos();
  hoy('h1');
  assert.equal(await abre('n1'), BANCOS);
  assert.deepEqual(abiertos, [join(vistas, 'papeles', 'Bancos.xlsx')]);

  // Cuenta mientras su programa lo tiene abierto.
  await abrir.contar();
  writeFileSync(join(vistas, 'papeles', '~$Bancos.xlsx'), '');
  await abrir.contar();
  await abrir.contar();
  assert.equal(abrir.segundosDe('n1'), 20);

  hoy('h2');
  assert.match(await abre('n1'), /se volvió a hacer/);
  rmSync(join(vistas, 'papeles', 'Bancos.xlsx'));
  assert.match(await abre('n1'), /pídelo otra vez/);

  await pedirPapel({ ...DE, papel: CAJA });
  writeFileSync(join(vistas, 'otro.xlsx'), '');
  aqui.papel.n2 = () => ({ estado: 'listo', ruta: join(vistas, 'papeles', '..', 'otro.xlsx') });
  await revisarPedidos();
  assert.match(await abre('n2'), /pídelo otra vez/, 'fuera de los papeles no se abre nada');
  assert.equal(abiertos.length, 1);
});

test('la copia que ya se borró no abre la de otro papel que llega con el mismo nombre', async () => {
  const ARCHIVO = 'Arqueo de caja (copia para revisar).xlsx';
  for (const seBorra of ['antes', 'mientras baja el otro']) {
    const { abrirCopiaPapel, aqui, llega, vistas, ...suyo } = compu();
    for (const papel of [BANCOS, CAJA]) await suyo.pedirPapel({ ...DE, papel });
    aqui.papel.n1 = llega(ARCHIVO, 'h1');
    await suyo.revisarPedidos();
    const borrar = () => rmSync(join(vistas, 'papeles', ARCHIVO), { force: true });
    if (seBorra === 'antes') borrar();
    let alBajar: object = {};
    aqui.papel.n2 = async () => {
      borrar();
      const dicho = llega(ARCHIVO, 'h2')();
      // Aquí se puede cerrar la aplicación, sin haberlo anotado.
      if (seBorra === 'antes') alBajar = await abrirCopiaPapel('n1');
      return dicho;
    };
    await suyo.revisarPedidos();
    assert.deepEqual(await abrirCopiaPapel('n1'), {
      error: 'Esa copia ya se borró: pídelo otra vez.',
    });
    assert.ok(!('ok' in alBajar));
    assert.deepEqual(await abrirCopiaPapel('n2'), { ok: true, abierta: CAJA });
  }
});

test('un papel se nombra sin lo que lleva su archivo', () => {
  for (const [archivo, nombre] of [
    ['Arqueo de caja (AGENTE).xlsx', 'Arqueo de caja'],
    ['Bancos (copia para revisar).pdf', 'Bancos'],
    ['Activo 1.5 millones', 'Activo 1.5 millones'],
    ['.xlsx', 'El papel'],
  ] as const)
    assert.equal(nombreDelPapel(archivo), nombre);
});
