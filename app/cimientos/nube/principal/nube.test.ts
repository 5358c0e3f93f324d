import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, mock, test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import type { NetworkNotice } from '../comun/registros.ts';
import { crearActualizacion } from './actualizacion.ts';
import { crearNube } from './nube.ts';
import { DESCANSO } from './por_mandar.ts';

const CASA = process.env.VAREMO_PRUEBA_CASA;

/** La nube como la arma la aplicación, con sus datos en `casa`. */
function armar(
  casa: string,
  entorno: NodeJS.ProcessEnv,
  programa?: CorrerPrograma,
  casaConocida = () => true,
  alCambiarSocios = () => {},
) {
  const renglones: string[] = [];
  const notificados: string[] = [];
  const avisos: (NetworkNotice | null)[] = [];
  const nube = crearNube({
    sistema: { datos: casa, entorno },
    casaVaremo: () => casa,
    casaConocida,
    programa: programa ?? (async () => ({ codigo: 1, salida: '' })),
    actualizacion: crearActualizacion(casa),
    anotar: texto => renglones.push(texto),
    notificar: ({ texto }) => notificados.push(texto),
    decir: aviso => avisos.push(aviso),
    alCambiarSocios,
    abierta: () => null,
    trabajos: () => [],
    legajosCerrados: async () => ({}),
    decisionesPorMandar: null,
  });
  nube.revisarComentariosCon(async () => ['--trabajo', '/una', '--cliente', 'Otra']);
  after(nube.dejarDeRevisar);
  return { nube, renglones, notificados, avisos };
}

if (CASA) {
  // La aplicación que la prueba de abajo mata a medias: manda todo lo que espera.
  await armar(CASA, process.env).nube.mandarPendientes();
  process.exit();
}

const raiz = carpetaPasajera();
const suplente = await abrirNube(join(raiz, 'nube'));
const entorno = {
  VAREMO_NUBE: suplente.config,
  VAREMO_INTERNET_URL: `${suplente.direccion}/internet`,
};
after(async () => {
  await suplente.cerrar();
});
const diagnostico = (numero: number) => ({
  tipo: 'diagnostico' as const,
  diagnostico: { origen: 'preparar', datos: { codigo: String(numero) } },
});

test('el internet se va y vuelve, y lo que esperaba sale solo', async () => {
  const { nube, renglones, avisos } = armar(join(raiz, 'va-y-viene'), entorno);
  const arrancaron: string[] = [];
  nube.alVolverLaConexion(() => {
    arrancaron.push('primera');
    throw new Error('la falla de una no detiene a las demás');
  });
  nube.alVolverLaConexion(() => arrancaron.push('segunda'));

  assert.equal(await nube.revisarRed(), null);
  suplente.falla = 'sin-internet';
  const [una, otra] = [nube.revisarRed(), nube.revisarRed()];
  assert.equal(una, otra); // nunca dos revisiones a la vez
  assert.equal(await una, null);
  assert.equal((await nube.revisarRed())?.tipo, 'sin_internet');
  assert.equal(nube.guardarPorMandar(diagnostico(1)), true);
  await nube.mandarPendientes();
  assert.match(JSON.stringify(avisos.at(-1)), /Una cosa espera en tu compu/);

  suplente.falla = 'sin-nube';
  assert.equal((await nube.revisarRed())?.tipo, 'sin_nube');
  assert.deepEqual(arrancaron, ['primera', 'segunda']);
  await nube.mandarPendientes();
  assert.equal(nube.leerPorMandar().length, 1);

  suplente.falla = 'bien';
  assert.equal((await nube.revisarRed())?.tipo, 'volvio');
  while (nube.leerPorMandar().length > 0) await new Promise(seguir => setTimeout(seguir, 10));
  assert.equal(suplente.datos.despacho.diagnosticos.length, 1);
  assert.deepEqual(renglones, [
    'internet: se fue',
    'internet: volvió',
    'nube: volvió',
    `diagnóstico: se mandó al volver el internet (${suplente.datos.despacho.diagnosticos[0]!.folio})`,
  ]);
});

test('lo que esperaba llega una sola vez y en orden, aunque maten a la aplicación a medias', async () => {
  const casa = join(raiz, 'matada');
  const { nube } = armar(casa, entorno);
  const numeros = Array.from({ length: 40 }, (_, i) => i);
  for (const numero of numeros) nube.guardarPorMandar(diagnostico(numero));
  suplente.datos.despacho.diagnosticos.length = 0;

  let muertes = 0;
  for (let vuelta = 0; nube.leerPorMandar().length > 0; vuelta++) {
    assert.ok(vuelta < 60, 'no termina de salir');
    const recibidos = suplente.datos.despacho.diagnosticos.length;
    const hijo = spawn(process.execPath, [fileURLToPath(import.meta.url)], {
      env: { ...process.env, ...entorno, VAREMO_PRUEBA_CASA: casa },
      stdio: 'ignore',
    });
    const murio = new Promise(listo => hijo.on('close', listo));
    // Se le mata en cuanto la nube recibió algunos más: antes de que alcance a tacharlos todos.
    while (
      hijo.exitCode === null &&
      suplente.datos.despacho.diagnosticos.length < recibidos + 1 + (vuelta % 7)
    )
      await new Promise(seguir => setImmediate(seguir));
    if (hijo.kill('SIGKILL')) muertes++;
    await murio;
  }
  assert.ok(muertes > 3, 'se le mató a la mitad');
  assert.deepEqual(
    suplente.datos.despacho.diagnosticos.map(d => Number(d.diagnostico.datos.codigo)),
    numeros,
  );
});

test('lo que la nube no confirmó se queda, y aunque se repita cuenta una vez', async () => {
  const { nube } = armar(join(raiz, 'sin-confirmar'), entorno);
  suplente.datos.despacho.diagnosticos.length = 0;
  nube.guardarPorMandar(diagnostico(1));
  nube.guardarPorMandar(diagnostico(2));
  for (const falla of ['cortada', 'desviada https://portal.prueba', 'rara']) {
    suplente.falla = falla;
    await nube.mandarPendientes();
    assert.equal(nube.leerPorMandar().length, 2, falla);
  }
  assert.equal(suplente.datos.despacho.diagnosticos.length, 1);
  suplente.falla = 'bien';
  // Nunca se supo que faltara la conexión: la siguiente revisión se lo lleva.
  await nube.revisarRed();
  await nube.mandarPendientes();
  assert.equal(nube.leerPorMandar().length, 0);
  assert.equal(suplente.datos.despacho.diagnosticos.length, 2);
});

test('lo que se manda ahora se guarda antes de salir, y lo que no cupo nunca se da por guardado', async () => {
  const casa = join(raiz, 'ahora');
  const { nube } = armar(casa, entorno);
  const enviar = async (falla: string, como?: { aunqueEspere: boolean }) => {
    suplente.falla = falla;
    const { estado } = await nube.enviar(diagnostico(1), como);
    return [estado, nube.leerPorMandar().length];
  };
  assert.deepEqual(await enviar('bien'), ['recibido', 0]);
  assert.deepEqual(await enviar('cortada'), ['esperando', 1]);
  assert.deepEqual(
    await enviar('problema'),
    ['rechazado', 1],
    'quien lo mandó puede picar otra vez',
  );
  assert.deepEqual(await enviar('problema', { aunqueEspere: true }), ['esperando', 2]);

  const sinLugar = armar(casa, entorno).nube;
  rmSync(casa, { recursive: true });
  writeFileSync(casa, 'aquí no cabe una carpeta');
  suplente.falla = 'cortada';
  const envio = await sinLugar.enviar(diagnostico(1));
  assert.equal(envio.estado, 'rechazado');
  suplente.falla = 'bien';
});

test('lo que se manda otra vez con el mismo envío también espera, y la nube lo cuenta una vez', async () => {
  const { nube } = armar(join(raiz, 'otra-vez'), entorno);
  suplente.datos.despacho.diagnosticos.length = 0;
  const enviar = async (falla: string) => {
    suplente.falla = falla;
    return (await nube.enviar(diagnostico(1), { envio: 'el mismo' })).estado;
  };
  assert.equal(await enviar('problema'), 'rechazado');
  assert.equal(await enviar('cortada'), 'esperando');
  assert.equal(nube.leerPorMandar().length, 1);
  suplente.falla = 'bien';
  await nube.mandarPendientes();
  assert.equal(nube.leerPorMandar().length, 0);
  assert.equal(await enviar('bien'), 'recibido');
  assert.equal(suplente.datos.despacho.diagnosticos.length, 1);
});

test('lo que la nube pide mandar más tarde no detiene a los comentarios', async () => {
  const { nube } = armar(join(raiz, 'mas-tarde'), entorno, async () => ({
    codigo: 0,
    salida: '{"ok":true}',
  }));
  mock.timers.enable({ apis: ['Date'], now: Date.now() });
  after(() => mock.timers.reset());
  nube.guardarPorMandar(diagnostico(1));
  nube.guardarPorMandar({ tipo: 'comentario', comentario: 'error', pedido: {} });
  suplente.falla = 'problema';
  await nube.mandarPendientes();
  const quedan = () => nube.leerPorMandar().map(({ tipo }) => tipo);
  assert.deepEqual(quedan(), ['diagnostico']);
  suplente.falla = 'bien';
  await nube.mandarPendientes();
  assert.deepEqual(quedan(), ['diagnostico']);
  // También si lo que pasó es que se corrigió un reloj adelantado.
  mock.timers.setTime(Date.now() - DESCANSO);
  await nube.mandarPendientes();
  assert.deepEqual(quedan(), []);
});

test('un comentario sale por su programa: se queda sin conexión y se avisa si no lo aceptan', async () => {
  const casa = join(raiz, 'comentarios');
  const respuestas = [
    '{"ok":true,"folio":"C-001"}',
    '{"ok":false,"error":"No se llegó.","por":"sin_conexion"}',
    '{"ok":false,"quitar":[{"que":"un RFC"}]}',
    'no corrió',
    '{"ok":false,"error":"Le falta el texto."}',
  ];
  const pedidos: unknown[] = [];
  const { nube, renglones, notificados } = armar(casa, entorno, async (nombre, args, opciones) => {
    pedidos.push([nombre, args, JSON.parse(opciones!.entrada!).texto]);
    return { codigo: 0, salida: `avance\n${respuestas.shift()}\n` };
  });
  const devueltos: unknown[] = [];
  nube.devolverComentarios(async ({ pedido }, { estado }) => {
    devueltos.push([pedido.texto, estado]);
    if (pedido.texto === 'tres') throw new Error('no cupo');
  });
  const captura = join(casa, 'captura.png');
  const comentario = (texto: string, mas = {}) =>
    nube.guardarPorMandar({
      tipo: 'comentario',
      comentario: 'sugerencia',
      pedido: { texto, ...mas },
    });
  comentario('uno', { captura });
  writeFileSync(captura, '');
  nube.guardarPorMandar({ tipo: 'de otra versión' } as never);
  comentario('dos');
  comentario('tres');

  await nube.mandarPendientes();
  assert.equal(existsSync(captura), false);
  assert.equal(nube.leerPorMandar().length, 2); // el segundo no salió y el tercero espera su turno
  await nube.mandarPendientes();
  // Sin respuesta del programa no se sabe si llegó.
  assert.equal(nube.leerPorMandar().length, 1);
  mock.timers.enable({ apis: ['Date'], now: Date.now() + DESCANSO });
  await nube.mandarPendientes();
  mock.timers.reset();
  assert.equal(nube.leerPorMandar().length, 0);
  assert.deepEqual(pedidos[0], [
    'comentarios.py',
    ['enviar', '--desde', '-', '--json', '--trabajo', '/una', '--cliente', 'Otra'],
    'uno',
  ]);
  assert.deepEqual(
    pedidos.map(p => (p as string[])[2]),
    ['uno', 'dos', 'dos', 'tres', 'tres'],
  );
  assert.deepEqual(renglones, [
    'comentario: se mandó al volver el internet',
    'comentario: no se mandó al volver (la nube no lo aceptó)',
    'comentario: no se mandó al volver (Le falta el texto.)',
  ]);
  assert.deepEqual(devueltos, [
    ['dos', 'rechazado'],
    ['tres', 'rechazado'],
  ]);
  const [dos, tres] = notificados;
  assert.match(dos!, /Lo que escribiste.*está en/);
  assert.match(tres!, /Escríbelo otra vez/, 'nunca se dice que se guardó si no se pudo');
});

test('de una fila que un apagón dejó a medias se pierde sólo lo que no se acabó de escribir', () => {
  const casa = join(raiz, 'danada');
  const { nube } = armar(casa, entorno);
  for (const numero of [1, 2, 3]) nube.guardarPorMandar(diagnostico(numero));
  const entera = readFileSync(nube.archivoPorMandar, 'utf8');
  assert.deepEqual(JSON.parse(entera), nube.leerPorMandar());
  const cortada = entera.slice(0, -20);
  writeFileSync(nube.archivoPorMandar, cortada);
  nube.guardarPorMandar(diagnostico(4));
  const otra = armar(casa, entorno).nube;
  assert.deepEqual(
    otra.leerPorMandar().map(e => e.tipo === 'diagnostico' && e.diagnostico),
    [1, 2, 4].map(numero => diagnostico(numero).diagnostico),
  );
  const apartada = readdirSync(casa).find(nombre => nombre.endsWith('.danado'))!;
  assert.equal(readFileSync(join(casa, apartada), 'utf8'), cortada);
});

test('mil cosas grandes en la fila no la hacen lenta', async () => {
  const { nube } = armar(join(raiz, 'mil'), entorno, async () => ({
    codigo: 0,
    salida: '{"ok":true}',
  }));
  const antes = process.cpuUsage();
  const pedido = { texto: 'x'.repeat(20_000) };
  for (let i = 0; i < 1000; i++)
    nube.guardarPorMandar({ tipo: 'comentario', comentario: 'error', pedido });
  await nube.mandarPendientes();
  assert.equal(nube.leerPorMandar().length, 0);
  // Lo que trabajó, no lo que esperó a una compu ocupada; de microsegundos por mil a milisegundos por una.
  const { user, system } = process.cpuUsage(antes);
  const cadaUna = (user + system) / 1_000_000;
  assert.ok(cadaUna < 30, `${cadaUna.toFixed(1)} ms cada una`);
});

test('la hoja de la cuenta, con lo que agrega cada tema', async () => {
  const { nube } = armar(join(raiz, 'cuenta'), entorno);
  nube.completarCuenta((vista, r) => {
    vista.papel = r.datos?.rol;
  });
  const { calidadEspera, ...suya } = await nube.respuestas.cuenta();
  assert.equal(calidadEspera?.independencia, true);
  assert.deepEqual(suya, {
    despacho: 'Peña y Asociados',
    resumen: 'Peña y Asociados',
    administra: true,
    veVistas: true,
    papel: 'socio',
  });
  suplente.falla = 'problema';
  const caida = await nube.respuestas.cuenta();
  assert.equal(caida.resumen, 'No se pudo revisar');
  assert.equal(caida.veVistas, true);
  suplente.falla = 'bien';
});

test('las reglas del despacho llegan aunque nadie abra «Tu cuenta»', async () => {
  const casa = join(raiz, 'abierta días');
  await armar(casa, entorno).nube.esperarYo();
  await new Promise(r => setImmediate(r));
  assert.ok(crearActualizacion(casa).leer().reglas);
});

test('que alguien deje de ser socio se sabe en las demás compus, una vez', async () => {
  const cambios: unknown[] = [];
  const { nube } = armar(join(raiz, 'socios'), entorno, undefined, undefined, () => {
    cambios.push(nube.sociosDeHoy()?.map(({ nombre }) => nombre));
  });
  const [, julian] = suplente.datos.despacho.personas;
  for (const rol of ['socio', 'encargado', 'encargado'] as const) {
    julian!.rol = rol;
    await nube.leerCuenta();
    // Quien oye la cuenta le pregunta a la nube por los socios.
    await nube.socios();
    await new Promise(r => setTimeout(r, 50));
  }
  assert.deepEqual(cambios, [['Rosa Peña']]);
  julian!.rol = 'socio';
});

test('mientras Linux despierta, una compu unida a su despacho no parece sin él', async () => {
  const casa = join(raiz, 'despertando');
  let despierto = true;
  const suEntorno = { ...entorno };
  const { nube } = armar(casa, suEntorno, undefined, () => despierto);
  const resumen = async () => (await nube.respuestas.cuenta()).resumen;
  suEntorno.VAREMO_NUBE = join(casa, 'no está');
  despierto = false;
  assert.equal(await resumen(), 'Sin despacho conectado', 'nunca lo tuvo');
  suEntorno.VAREMO_NUBE = entorno.VAREMO_NUBE;
  await nube.respuestas.cuenta();
  suEntorno.VAREMO_NUBE = join(casa, 'no está');
  assert.equal(await resumen(), 'No se pudo revisar');
  assert.equal((await nube.esperarYo())?.rol, 'socio');
  assert.equal((await nube.cuentaParaElReparto())?.datos?.rol, 'socio');
  despierto = true;
  assert.equal(await resumen(), 'Sin despacho conectado');
});

test('una compu de un despacho cuyo acceso no se deja leer sigue siendo de quien era, y lo dice', async () => {
  const casa = join(raiz, 'sin leer');
  const suEntorno = { ...entorno };
  const { nube } = armar(casa, suEntorno);
  await nube.leerCuenta();
  suEntorno.VAREMO_NUBE = join(casa, 'nube.json');
  // Una carpeta en su lugar tampoco se deja leer.
  mkdirSync(suEntorno.VAREMO_NUBE);
  assert.equal((await nube.respuestas.cuenta()).resumen, 'No se pudo revisar');
  assert.equal(nube.yoEnElDespacho()?.rol, 'socio');
});
