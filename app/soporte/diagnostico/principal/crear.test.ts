import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { INICIAL } from '../../../cimientos/nube/comun/conexion.ts';
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import type { AlSalirDiagnostico } from '../../../cimientos/nube/principal/mandar.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { Bitacora } from '../../../cimientos/nucleo/principal/bitacora.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { ProgramResult } from '../../../cimientos/programas/principal/tipos.ts';
import { TARDO } from '../comun/ver.ts';
import { crearDiagnostico } from './crear.ts';

/**
 * Taken from the function's own parameter, so the partial stubs below can be cast piece by piece
 * while the rest stays type-checked.
 */
type Piezas = Parameters<typeof crearDiagnostico>[0];

const GB = 2 ** 30;
const RECIBIDO: Envio = { estado: 'recibido', folio: 'D-0A1B2C' };
const SIN_LINUX: ProgramResult = { codigo: -1, salida: 'Falta Linux', sinLinux: true };

/** La persona está viendo la aplicación. */
const enfrente = {
  destruida: false,
  evaluar: async () => true,
  decir() {},
} as unknown as ReturnType<typeof crearEstado>['ventana'];

/** Una compu con Windows; su revisor y la nube contestan lo que diga cada prueba. */
function armar({ sonda = null }: { sonda?: object | null } = {}) {
  const datos = carpetaPasajera();
  const trabajo = join(datos, 'Fletes');
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  // This audit gives two names from two sources: «Comercial del Norte» from its alta and «Fletes
  // FIB» from its ficha, where the comma cuts off the company type.
  writeFileSync(join(trabajo, '_control/alta.json'), '{"empresa": "Comercial del Norte"}');
  writeFileSync(join(trabajo, 'EMPRESA_Fletes.md'), '| Razón social | Fletes FIB, S.A. |');
  // De ésta sólo se sabe dónde está.
  const perdida = join(datos, 'Muebles Ruiz');
  // The second folder is listed but not created, so its only usable name is that of the folder
  // itself, «Muebles Ruiz».
  writeFileSync(
    join(datos, 'auditorias.json'),
    JSON.stringify({ actual: null, recientes: [trabajo, perdida] }),
  );
  // Ésta la quitaron de la lista: de ella se sigue cuidando a los asistentes.
  const quitada = { trabajo: join(datos, 'Quexpil'), propias: [], carpetas: [] };
  mkdirSync(join(datos, 'vedado'));
  writeFileSync(join(datos, 'vedado/vedado.json'), JSON.stringify({ auditorias: [quitada] }));
  writeFileSync(join(datos, 'preparar_linux.txt'), '== hoy ==\r\nvaremo: paso 1\r\n');
  // This state must reach the linux row, as «quedó en reiniciar».
  writeFileSync(join(datos, 'preparar_linux.json'), '{"estado": "reiniciar"}');
  const bitacora = new Bitacora();
  // One name per source: alta, ficha, unreadable folder, protected list and office list. Some are
  // in another case, so an exact comparison would miss them. These five lines are the 5 removed
  // ones that the first test expects; «abre bien» has to survive.
  const clientes = ['Comercial del Norte', 'FLETES fib', 'muebles ruiz', 'quexpil', 'aceros nava'];
  for (const dice of [...clientes, 'bien']) bitacora.anotar(`abre ${dice}`);
  // Mixes two failure classes, which should stay, with a person's name and a capitalized word that
  // merely resembles an error code, which should not.
  bitacora.anotar(
    'no corrió la revisión: ModuleNotFoundError en Juan Pérez, ENOSPC, ELOTES (Ruiz)',
  );

  // Both the replies and the records live here. Each test gets its own, so nothing carries over
  // from one to the next.
  const compu = {
    revisor: SIN_LINUX,
    quedo: RECIBIDO as Envio,
    enviados: [] as unknown[],
    avisos: [] as string[],
    args: [] as readonly string[],
    alSalir: (() => {}) as AlSalirDiagnostico,
    delDespacho: [{ nombre: 'Aceros Nava', identidad: 'Aceros Nava' }],
  };
  const linux = {
    activo: () => true,
    listo: () => false,
    exe: () => 'wsl.exe',
    DISTRO: 'Varemo',
    aLinux: <T>(ruta: T) => ruta,
    aWindows: <T>(ruta: T) => ruta,
    deLinux: <T>(valor: T) => valor,
    // Throws on purpose: not knowing the Linux account must not stop the diagnostic from being
    // built.
    cuenta() {
      throw new Error('todavía no se sabe');
    },
  };
  const suyo = crearDiagnostico({
    bitacora,
    foto: false,
    estado: { ...crearEstado(), ventana: enfrente },
    anotar() {},
    linux: linux as unknown as Piezas['linux'],
    interprete: {} as Piezas['interprete'],
    registro: crearRegistro({ datos, linux }),
    sistema: {
      plataforma: 'win32',
      entorno: {},
      casa: datos,
      memoria: 16 * GB,
      instalada: true,
      recursos: '',
      datos,
    },
    notificar: async ({ titulo }) => void compu.avisos.push(titulo),
    // Keeps only the arguments of the latest call, so a test must look at them before causing
    // another run.
    async programa(_, args = []) {
      compu.args = args;
      return compu.revisor;
    },
    delDespacho: async () => compu.delDespacho,
    nube: {
      // Holds on to the callback that crearDiagnostico registers, so the last test can play the
      // cloud and report a late departure.
      alSalirDiagnostico: f => {
        compu.alSalir = f;
      },
      async enviar(que, como) {
        // The envio is recorded next to the content because repeated attempts are compared by
        // both.
        compu.enviados.push([que, como?.envio]);
        return compu.quedo;
      },
      revisarRed: async () => null,
      conexion: () => INICIAL,
      ultimaCuenta: () => null,
    },
    // The missing file is given with its folder, though the compu row is expected to show only
    // «preparar.sh».
    revisarEstaCompu: async () =>
      ({
        faltas: [{ titulo: 'Faltan archivos', faltan: ['windows/preparar.sh'] }],
        datos: { libreGB: 118.2, necesitaGB: 8 },
        virtualizacion: { estado: 'no-se', razon: 'no se pudo preguntar a Windows' },
        linux: { listo: false },
        sonda,
      }) as unknown as Awaited<ReturnType<Piezas['revisarEstaCompu']>>,
    preparandoLinux: () => false,
    // A rejection here must become «no contestó» in its row instead of failing the whole
    // gathering.
    estadoDeClaude: () => Promise.reject(new Error('se cayó')),
    // A zero character between each pair of letters, plus the leading mark, imitates UTF-16 output
    // read as single bytes. The expected row, «WSL: 2.6 · WSLg: 1.0», shows that both are removed
    // and that the blank line is skipped.
    correr: async () => ({ codigo: 0, salida: [...'\ufeffWSL: 2.6\r\n\r\nWSLg: 1.0'].join('\0') }),
    vistaRespaldo: () => Promise.reject(new Error('no contesta')),
  });
  return { ...suyo, ...suyo.respuestas, compu };
}

test('junta lo de la compu aunque algo no conteste; sin revisor no sale lo que dijo un programa', async () => {
  // The probe reports 32 GB while the system reports 16, so the memory row has to show both
  // figures.
  const sonda = { procesador: 'Intel i7', marca: 'LENOVO', modelo: '21HD', memoria: 32 * GB };
  const { armarDiagnostico, compu } = armar({ sonda });
  const extra = { datos: { papel: 'Arqueo' }, corrida: ["could not convert 'Juan 1'"] };
  const solo = await armarDiagnostico('papel', 'Falló.', extra);
  // These two are checked by pattern because they include values of the machine that runs the
  // test, such as its free memory.
  const { sistema, memoria, ...datos } = solo.diagnostico.datos;
  assert.match(sistema!, /^Windows .*\) · 16 GB$/);
  assert.match(memoria!, /^16 GB; libres [\d.]+ GB \(instalada: 32 GB\)$/);
  // Comparing varemo with itself only requires the key to be there; the version is free to change
  // without breaking the test.
  assert.deepEqual(datos, {
    varemo: datos.varemo,
    espacio: '118.2 GB (pide 8)',
    compu: 'Faltan archivos (preparar.sh)',
    virtualizacion: 'no se sabe: no se pudo preguntar a Windows',
    procesador: 'Intel i7',
    modelo: 'LENOVO 21HD',
    linux: 'Varemo: no lista; quedó en reiniciar',
    wsl: 'WSL: 2.6 · WSLg: 1.0',
    claude: 'no contestó',
    papel: 'Arqueo',
  });
  assert.deepEqual(solo.diagnostico.preparar, ['== hoy ==', 'varemo: paso 1']);
  // De la bitácora se queda lo que la aplicación trae escrito, y la clase de la falla.
  assert.deepEqual(
    solo.diagnostico.app.map(uno => uno.slice(9)),
    ['abre bien', 'no corrió la revisión: ModuleNotFoundError, ENOSPC'],
  );
  // The 5 are the client lines. The line with a person's name was trimmed, not removed, so it does
  // not count. With no reviewer, corrida is left out entirely, since it carries what a program
  // said.
  assert.deepEqual([solo.quitados, solo.revisor, solo.diagnostico.corrida], [5, false, undefined]);
  // El revisor también los conoce: a la que no se deja leer, por su carpeta.
  const clientes = compu.args.filter((_, i) => compu.args[i - 1] === '--cliente');
  // Picks the value after each flag. The audit whose files can be read is not among them; the
  // three known just by folder or by the office list are.
  assert.deepEqual(clientes, ['Muebles Ruiz', 'Quexpil', 'Aceros Nava']);

  // Aunque después la nube no diga cuáles hay.
  compu.delDespacho = [];
  // What the reviewer returns replaces the diagnostic whole, even where it differs from what was
  // gathered.
  const revisado = { origen: 'papel', datos: {}, preparar: [], app: [], corrida: ['algo'] };
  compu.revisor = {
    codigo: 0,
    salida: JSON.stringify({ ok: true, diagnostico: revisado, quitados: 2 }),
  };
  // 5 removed on the computer plus 2 by the reviewer give 7. The 5 holds although the office list
  // is now empty, so a name learned earlier is still hidden.
  assert.deepEqual(await armarDiagnostico('papel', '', extra), {
    diagnostico: revisado,
    quitados: 7,
    revisor: true,
  });
});

test('sale sólo lo que se vio, y con el mismo nombre si no se supo si llegó', async () => {
  const { verDiagnostico, mandarDiagnostico, avisarDiagnostico, compu } = armar();
  const sinVer = { ok: false, texto: 'Primero revisa lo que se va a mandar.' };
  // Nothing has been previewed yet, so there is nothing that may be sent.
  assert.deepEqual(await mandarDiagnostico(), sinVer);
  // De dos que se piden a la vez se ve la segunda.
  const [, vista] = await Promise.all([
    verDiagnostico('instalar', 'Una.'),
    verDiagnostico('actualizacion', `Otra${'.'.repeat(700)}`),
  ]);
  assert.ok(vista.ok);
  assert.equal(vista.previa.titulo, 'Reportar un error');
  // Neither an unknown outcome nor a rejection discards the previewed diagnostic; both leave it
  // ready for another try.
  compu.quedo = { estado: 'sin_saber', error: 'tardó demasiado' };
  assert.deepEqual(await mandarDiagnostico(), { ok: false, texto: TARDO });
  compu.quedo = { estado: 'rechazado', error: 'Ya se mandaron muchos.' };
  assert.deepEqual(await mandarDiagnostico(), { ok: false, texto: 'Ya se mandaron muchos.' });
  await avisarDiagnostico();
  compu.quedo = RECIBIDO;
  assert.equal((await mandarDiagnostico()).ok, true);
  // Each notice speaks of the latest attempt: the first call came after a rejection, this one
  // after a receipt.
  await avisarDiagnostico();
  assert.deepEqual(compu.avisos, ['Falta mandar tu diagnóstico', 'Diagnóstico mandado']);
  const [uno, ...otros] = compu.enviados as [{ diagnostico: { falla: string } }, string][];
  // The 704 characters of the second text are cut to 300: the four letters of «Otra» and 296
  // periods.
  assert.match(uno![0].diagnostico.falla, /^Otra\.{296}$/);
  // All three attempts carry the same content and the same envio. A new identifier per try could
  // leave duplicates when an earlier one had arrived without an answer.
  assert.deepEqual(otros, [uno, uno]);
  // Once received, the preview is spent, and sending again requires looking at a new one.
  assert.deepEqual(await mandarDiagnostico(), sinVer);
});

test('del que salió después se avisa el folio, o que no llegó si lo mandó la persona', async () => {
  const { compu } = armar();
  // The falla key is added only when a text is given, so the other calls leave it absent rather
  // than undefined.
  const salio = (origen: string, envio: Envio, falla?: string) =>
    compu.alSalir(
      { tipo: 'diagnostico', id: 'a', desde: '', diagnostico: { origen }, ...(falla && { falla }) },
      envio,
    );
  await salio('preparar', RECIBIDO);
  await salio('papel', RECIBIDO, 'otra');
  await salio('preparar', { estado: 'sin_saber', error: '' });
  await salio('preparar', { estado: 'rechazado', error: '' });
  await salio('papel', { estado: 'rechazado', error: '' }, 'una');
  // Five departures but three notices: the two from «papel» stay silent, whether received or
  // rejected, and the three from «preparar» each get the text for their outcome.
  assert.deepEqual(compu.avisos, [
    'Diagnóstico mandado',
    'No se supo si llegó tu diagnóstico',
    'Tu diagnóstico no se pudo mandar',
  ]);
});
