// Las fallas como las cuenta la aplicación instalada: con su fila, sus programas y una nube de verdad.
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import {
  appendFileSync,
  mkdirSync,
  mkdtempSync,
  readFileSync,
  rmdirSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { setTimeout as esperar } from 'node:timers/promises';
import { fileURLToPath } from 'node:url';
import type { Caida } from '../../../../escritorio/tipos.ts';
import { pythonAparte } from '../../../../plugin/de-prueba.ts';
import { armarFila, hasta } from '../../../../plugin/fila/turnos/de-prueba.ts';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { crearActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { crearNube } from '../../../cimientos/nube/principal/nube.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { VersionAnswer } from '../../actualizar/comun/registros.ts';
import { estadoDe } from '../../actualizar/comun/revisada.ts';
import { crearDiagnostico } from '../../diagnostico/principal/crear.ts';
import type { FailureCard } from '../comun/registros.ts';
import { fallas } from './tema.ts';

const sinLinux = { activo: () => false } as never;

/** La aplicación de una compu, con sus datos en `datos` y esas auditorías. */
function abrir(datos: string, entorno: NodeJS.ProcessEnv, trabajos: readonly string[] = []) {
  writeFileSync(
    join(datos, 'auditorias.json'),
    JSON.stringify({ actual: null, recientes: trabajos }),
  );
  const tarjetas: FailureCard[] = [];
  const enElChat: string[] = [];
  const conReglas: string[] = [];
  /** Lo que la nube dice de ellas. */
  const versiones: VersionAnswer = {};
  const decir = (canal: string, dato: never) =>
    canal === 'actualizar:falla' ? tarjetas.push(dato) : enElChat.push(canal);
  const programa: CorrerPrograma = async (nombre, args, { entrada } = {}) => {
    const ruta = join(RAIZ, 'plugin/programas', nombre);
    const dicho = entrada === undefined ? {} : { entrada: JSON.parse(entrada) };
    const { codigo, salida } = await pythonAparte([ruta, ...args], dicho);
    return { codigo: codigo ?? -1, salida };
  };
  let caerse: (caida: Caida) => void = () => {};
  const base = {
    datos,
    programa,
    foto: false,
    mac: false,
    linux: sinLinux,
    interprete: {},
    estado: { ...crearEstado(), ventana: { decir, evaluar: async () => '' } },
    sistema: { datos, entorno, instalada: true, plataforma: 'linux', memoria: 0 },
    registro: crearRegistro({ datos, linux: sinLinux }),
    anotar: () => {},
    notificar: async () => {},
    bitacora: { lista: () => [] },
    trabajos: async () => trabajos,
    abierta: () => trabajos[0] ?? null,
    escritorio: {
      alCaerse(f: typeof caerse) {
        caerse = f;
      },
    },
  };
  const nube = crearNube({
    ...(base as never as Parameters<typeof crearNube>[0]),
    casaVaremo: () => datos,
    actualizacion: crearActualizacion(datos),
    decir: () => {},
    alCambiarSocios: () => {},
    decisionesPorMandar: null,
  });
  after(nube.dejarDeRevisar);
  const diagnostico = crearDiagnostico({
    ...(base as never as Parameters<typeof crearDiagnostico>[0]),
    nube,
    revisarEstaCompu: async () => null as never,
    estadoDeClaude: async () => null,
    delDespacho: async () => [],
    preparandoLinux: () => false,
  });
  const tema = fallas({
    ...({ base, nube, diagnostico } as never as Parameters<typeof fallas>[0]),
    actualizar: {
      revisada: () => estadoDe('0.1.0', versiones),
      versionFijada: () => null,
      registro: { ultimos: () => ['el actualizador dijo esto'] },
    },
    panel: { otraVueltaPronto: () => {} } as never,
    comentarios: { mandarReglasDeRevision: async trabajo => void conReglas.push(trabajo) },
  });
  const [abre, seguir, vigilar] = tema.da.ritmo.alAbrir.map(([, tarea]) => tarea);
  return {
    ...tema,
    base,
    nube,
    tarjetas,
    enElChat,
    conReglas,
    versiones,
    abre: abre!,
    seguir: seguir!,
    vigilar: vigilar!,
    limpia: tema.da.limpiezas[0]!,
    cae: (caida: Caida) => caerse(caida),
  };
}

/** Lo que él escriba de un cliente no sale, aunque diga que lo dijo un programa. */
const DEL_ASISTENTE = [
  // Con muchos lugares se diría cualquier cosa: va el último.
  `  File "${join(RAIZ, 'plugin/papeles/hechura/fuentes.py')}", line 7, in x`,
  `  File "${join(RAIZ, 'plugin/papeles/hechura/escribir.py')}", line 40, in escribir_papel\nIndexError`,
  'marta cobra los cheques de proveedores que no existen',
];
const raiz = carpetaPasajera();
const suya = () => mkdtempSync(join(raiz, 'compu-'));
const CAIDA: Caida = { razon: 'crashed', salida: 11 };

const { MUERE } = process.env;
if (MUERE) {
  // La aplicación a la que la prueba de abajo mata mientras manda.
  const app = abrir(MUERE, process.env);
  await app.limpia();
  app.cae(CAIDA);
  await new Promise(seguir => setTimeout(seguir, 60_000));
  process.exit();
}

const suplente = await abrirNube(join(raiz, 'nube'));
after(() => suplente.cerrar());
const entorno = {
  VAREMO_NUBE: suplente.config,
  VAREMO_INTERNET_URL: `${suplente.direccion}/internet`,
};
const recibidos = () => suplente.datos.despacho.diagnosticos;
const dicho = (n: number) => JSON.stringify(recibidos()[n]);

test('un papel que no terminó le llega a Varemo una vez, sin nada del cliente, y la persona ve justo eso', async () => {
  const queja =
    '[ ! -e sin_prisa ] || sleep 60; ' +
    `echo "ValueError: no se entiende 'Comercial del Añil 1,234,567.00'" >&2; ` +
    `echo "importe 987,654.32 sin cuenta" >&2; echo "KeyError: corrida" >&2; exit 4`;
  const una = armarFila(['Bancos del Añil', 'Caja'], queja);
  const datos = suya();
  const todas = [una.trabajo, suya()];
  const app = abrir(datos, entorno, todas);
  await app.limpia();
  // Uno tras otro: así se sabe cuál falla primero.
  for (const papel of ['Bancos del Añil', 'Caja']) {
    una.fila('lanzar', '--papel', papel);
    await hasta(() => una.vacia());
  }
  // Como la dice el asistente, con el nombre que él le conoce. El renglón que quedó a medias no estorba.
  const programa = 'mcp__plugin_varemo_herramientas__leer_documento con la balanza';
  const hallada = { programa, que: 'No abrió la balanza del Añil' };
  const decir =
    'import json, sys; from asistente.servidores import herramientas as h; h.falla_de_varemo(json.loads(sys.argv[1]))';
  const { codigo } = await pythonAparte(
    ['-c', decir, JSON.stringify({ ...hallada, renglones: DEL_ASISTENTE })],
    { cwd: una.trabajo },
  );
  assert.equal(codigo, 0);
  appendFileSync(join(una.trabajo, '_control/fallas_varemo.jsonl'), '{"id": "a med');
  const alta = join(una.trabajo, '_control/alta.json');
  const conLosDe2025 = JSON.parse(readFileSync(alta, 'utf8'));
  conLosDe2025.ejercicios['2025'] = {};
  writeFileSync(alta, JSON.stringify(conLosDe2025));
  await app.vigilar();
  assert.equal(recibidos().length, 3);
  const todo = JSON.stringify(recibidos());
  assert.match(todo, /la sesión terminó con el código 4/);
  assert.match(todo, /KeyError: corrida/);
  assert.match(todo, /en leer_documento\./);
  assert.ok(recibidos().every(({ limpio }) => limpio));
  assert.match(todo, /papeles\/hechura\/escribir\.py, renglón 40.*IndexError/);
  assert.doesNotMatch(todo, /Añil|234,567|987,654|balanza|marta|cheques|fuentes\.py/i);

  // Otra vuelta, y otra aplicación, no la repiten.
  await app.vigilar();
  assert.deepEqual(app.conReglas, todas, 'lo que aprendieron sus revisiones sale con ella');
  await abrir(datos, entorno, todas).vigilar();
  assert.equal(recibidos().length, 3);

  const [primera, segunda] = app.tarjetas;
  // En la otra auditoría, y en el año pasado de ésta, hay uno que se llama igual.
  assert.match(primera!.texto, /^“Bancos del Añil”, de Añil, 2026, se detuvo/);
  assert.deepEqual(
    app.tarjetas.map(({ folio }) => folio),
    recibidos()
      .slice(0, 2)
      .map(({ folio }) => folio),
  );
  const mandada = await app.da.respuestas.fallaMandada(primera!.clave);
  const queda = ['ValueError: «…»', 'KeyError: corrida'];
  assert.deepEqual(mandada!.previa!.corrida, queda);
  assert.equal((await app.da.respuestas.fallaActualizacion())!.clave, segunda!.clave);

  // El que se volvió a pedir ya no está pendiente: pedirlo otra vez lo haría dos veces.
  writeFileSync(join(una.trabajo, 'sin_prisa'), '');
  una.fila('lanzar', '--papel', 'Caja', '--ejercicio', '2026');
  await app.vigilar();
  una.fila('detener', '--motivo', 'ya se vio');
  const [, , deOtroModo, ...mas] = app.tarjetas;
  assert.deepEqual([deOtroModo!.clave, mas], [segunda!.clave, []]);
  assert.match(
    deOtroModo!.texto,
    /^“Caja”.* se detuvo con un error y ya se volvió a pedir\. Se mandó/,
  );

  for (const { clave } of app.tarjetas) await app.da.respuestas.fallaVista(clave);
  assert.equal(await app.da.respuestas.fallaActualizacion(), null);

  // La del asistente se dice en su chat y en «Mientras no estabas».
  assert.deepEqual(app.enElChat, ['chat:falla-mandada']);
  const partes = await app.fallasMandadasDe(una.trabajo);
  assert.equal(partes[0]!.que, 'No abrió la balanza del Añil');
  assert.equal(await app.fallasMandadasDe(una.trabajo), partes);
  // Aunque la auditoría cambie de carpeta.
  await app.da.sigueAuditorias.cerrada(una.trabajo, true, '/hoy');
  assert.deepEqual(await app.fallasMandadasDe('/hoy'), partes);
  await app.marcarFallasVistas('/hoy');
  assert.deepEqual(await app.fallasMandadasDe('/hoy'), []);
});

test('sin internet espera, y al salir su tarjeta dice su folio', async () => {
  const app = abrir(suya(), entorno);
  const antes = recibidos().length;
  suplente.falla = 'sin-internet';
  app.cae(CAIDA);
  app.cae(CAIDA);
  app.cae({ razon: 'killed', salida: 9 });
  await hasta(() => app.tarjetas.length > 0);
  assert.match(app.tarjetas[0]!.texto, /en cuanto vuelva el internet\.$/);
  suplente.falla = 'bien';
  await app.nube.revisarRed();
  await hasta(() => app.tarjetas.length > 1);
  const [espera, salio] = app.tarjetas;
  assert.deepEqual([salio!.clave, salio!.pendiente], [espera!.clave, false]);
  assert.equal(salio!.folio, recibidos().at(-1)!.folio);
  assert.equal(recibidos().length, antes + 1, 'la misma, dos veces en un minuto');
});

test('con internet y sin la nube, nadie lee que espera al internet', async () => {
  const app = abrir(suya(), entorno);
  suplente.falla = 'sin-nube';
  app.cae(CAIDA);
  await hasta(() => app.tarjetas.length > 0);
  suplente.falla = 'bien';
  const [{ clave, texto }] = app.tarjetas as [FailureCard];
  assert.match(texto, /en cuanto se pueda\.$/);
  assert.equal((await app.da.respuestas.fallaMandada(clave))!.porTope, true);
});

test('si vuelve el internet y la nube no, su tarjeta deja de esperar al internet', async () => {
  const app = abrir(suya(), entorno);
  suplente.falla = 'sin-internet';
  await app.nube.revisarRed();
  await app.nube.revisarRed();
  app.cae(CAIDA);
  await hasta(() => app.tarjetas.length > 0);
  suplente.falla = 'sin-nube';
  await app.nube.revisarRed();
  await hasta(() => app.tarjetas.length > 1);
  suplente.falla = 'bien';
  const [antes, ahora] = app.tarjetas;
  assert.match(antes!.texto, /en cuanto vuelva el internet\.$/);
  assert.match(ahora!.texto, /en cuanto se pueda\.$/);
});

test('si matan a la aplicación mientras la manda, llega una vez y queda su aviso', async () => {
  for (const momento of ['antes', 'después'] as const) {
    const datos = suya();
    const antes = recibidos().length;
    suplente.falla = momento === 'antes' ? 'lenta 60000' : 'bien';
    const hijo = spawn(process.execPath, [fileURLToPath(import.meta.url)], {
      env: { ...process.env, ...entorno, MUERE: datos },
      stdio: 'ignore',
    });
    const murio = new Promise(listo => hijo.on('close', listo));
    const enLaFila = () => {
      try {
        return readFileSync(join(datos, 'por_mandar.json'), 'utf8').includes('parte:');
      } catch {
        return false;
      }
    };
    await hasta(() => (momento === 'antes' ? enLaFila() : recibidos().length > antes));
    hijo.kill('SIGKILL');
    await murio;
    suplente.falla = 'bien';

    const app = abrir(datos, entorno);
    await Promise.all([app.nube.mandarPendientes(), app.seguir()]);
    await app.nube.mandarPendientes();
    assert.equal(recibidos().length, antes + 1, momento);
    const tarjeta = await app.da.respuestas.fallaActualizacion();
    assert.equal(tarjeta!.folio, recibidos().at(-1)!.folio);
  }
});

test('la vez pasada se cayó: se cuenta al abrir, salvo lo de antes de que se vigilara', async () => {
  const app = abrir(suya(), entorno);
  const seCayo = (minutos: number) => {
    const latido = new Date(Date.now() + minutos * 60_000).toISOString();
    // Windows tarda en decirlo.
    const dicho = esperar(50, { inicio: `${minutos}`, latido, error: 'x' });
    Object.assign(app.base.estado, { seCayo: dicho });
    return app.abre();
  };
  await app.limpia();
  await seCayo(-1);
  await app.seguir();
  assert.equal(app.tarjetas.length, 0);
  await seCayo(1);
  await app.seguir();
  assert.equal(app.tarjetas[0]!.titulo, 'Varemo se cerró de golpe');
  assert.match(dicho(recibidos().length - 1), /antes de cerrarse tuvo un error: x/);
});

test('una versión que no llegó se cuenta una vez, con lo que dijo el actualizador', async () => {
  const datos = suya();
  const app = abrir(datos, entorno);
  const cuando = new Date(Date.now() - 600_000).toISOString();
  const intento = { de: '0.1.0', a: '0.2.0', por: 'noche', cuando };
  crearActualizacion(datos).guardar({ intento });
  const [una, otra] = await Promise.all([
    app.revisarFallaActualizacion(),
    app.revisarFallaActualizacion(),
  ]);
  assert.deepEqual([una!.tipo, otra], ['no_se_instalo', null]);
  assert.match(dicho(recibidos().length - 1), /el actualizador dijo esto/);
  assert.equal(await app.revisarFallaActualizacion(), null);

  // La que no se pudo bajar y después sí ya no dice que no; la que no se instaló sigue igual.
  const error = { codigo: 'ENOSPC', paso: 'bajar', a: '0.2.0', cuando };
  crearActualizacion(datos).guardar({ error });
  assert.equal((await app.revisarFallaActualizacion())!.tipo, 'error');
  const bajada = { version: '0.2.0', desde: new Date().toISOString() };
  crearActualizacion(datos).guardar({ error: null, bajada });
  assert.equal(await app.revisarFallaActualizacion(), null);
  const { clave, yaPaso } = app.tarjetas.at(-1)!;
  assert.deepEqual([clave, yaPaso], ['error:ENOSPC:0.2.0', true]);
  assert.match((await app.da.respuestas.fallaActualizacion())!.clave, /^no_se_instalo/);
});

test('la tarjeta de una versión sin instalar cuenta los días que siguen pasando, y se quita si la retiran', async () => {
  const datos = suya();
  const app = abrir(datos, entorno);
  for (const dias of [3, 5]) {
    const desde = new Date(Date.now() - dias * 86_400_000).toISOString();
    crearActualizacion(datos).guardar({ bajada: { version: '0.2.0', desde } });
    await app.revisarFallaActualizacion();
    const { texto } = (await app.da.respuestas.fallaActualizacion())!;
    assert.match(texto, new RegExp(`^Se bajó hace ${dias} días`));
  }
  app.versiones.retiradas = ['0.2.0'];
  await app.revisarFallaActualizacion();
  assert.equal(await app.da.respuestas.fallaActualizacion(), null);
  assert.equal(app.tarjetas.at(-1)!.yaPaso, true);
});

test('si no se puede juntar o anotar una falla, nada más falla', async () => {
  const [datos, trabajo] = [suya(), suya()];
  mkdirSync(join(trabajo, '_control'));
  const hallada = { id: 'h', fecha: new Date().toISOString(), programa: 'p', que: 'q' };
  writeFileSync(join(trabajo, '_control/fallas_varemo.jsonl'), JSON.stringify(hallada));
  const app = abrir(datos, entorno, [trabajo]);
  mkdirSync(join(datos, 'fallas.json'));
  app.cae(CAIDA);
  await assert.rejects(app.avisarFalla({ clave: 'x', tipo: 'cierre' } as never));
  assert.equal(await app.da.respuestas.fallaActualizacion(), null);
  assert.deepEqual(await app.fallasMandadasDe('/a'), []);
  // La que se halló mientras tanto se cuenta en cuanto se puede anotar.
  await assert.rejects(app.vigilar());
  rmdirSync(join(datos, 'fallas.json'));
  await app.vigilar();
  assert.equal((await app.fallasMandadasDe(trabajo)).length, 1);
});
