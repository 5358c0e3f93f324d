/*
 * Runs the side talks end to end: it opens them through crearAclaraciones, talks to a child
 * process that plays the assistant, and looks at what is left in the list, in the transcripts and
 * in the data folder. The tests share one house on disk, while each application built by
 * aplicacionNueva has its own state and its own record of events. Much of the work goes on after a
 * call returns, so a test waits for an event or for a condition on disk before it takes the next
 * step. A second application in the same test plays the program being opened again.
 */
import assert from 'node:assert/strict';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import type { SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { mensajeUsuario } from '../../../asistente/sesiones/comun/mensajes.ts';
import { contenido } from '../../../asistente/sesiones/principal/adjuntos/adjuntos.ts';
import { armarCasa, sistemaDePrueba } from '../../../asistente/sesiones/principal/de-prueba.ts';
import type { Sesion } from '../../../asistente/sesiones/principal/proceso/sesion.ts';
import { acabar } from '../../../cimientos/carpetas/principal/cuadernos.ts';
import { crearLinux } from '../../../cimientos/linux/principal/crear.ts';
import { anoPedido, enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { comoTrabajo, crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { ClarificationEntry, DeQue } from '../comun/aclaraciones.ts';
import { mensajeDe } from '../comun/aclaraciones.ts';
import type { AbrirAclaracion } from '../comun/puente_aclaraciones.ts';
import { type Aclaraciones, crearAclaraciones, type PiezasDeAclaraciones } from './crear.ts';
import { leerLista } from './lista.ts';

const casa = await armarCasa();
// Clears the list, the data and the transcripts, and nothing else. A test that writes another file
// in _control, such as platicas.jsonl or correcciones.json, has to delete it itself or the
// following tests will read it.
beforeEach(() => {
  for (const resto of ['datos', 'config', 'Cliente, S.A./_control/aclaraciones.json'])
    rmSync(join(casa.raiz, resto), { recursive: true, force: true });
});

const abiertas: Aclaraciones[] = [];
// Waits until no conversation is left, because a process that is still closing could write into
// the folders that the next beforeEach deletes. splice empties the array as it goes, so no
// application is closed twice.
afterEach(async () => {
  for (const pluma of abiertas.splice(0)) {
    pluma.cerrarPlaticas();
    await hasta(() => pluma.conversaciones.size === 0);
  }
});

/**
 * Looks every 10 ms and gives up after 3000 tries, about 30 seconds, so a condition that is never
 * met fails with a message instead of hanging the run.
 */
async function hasta(listo: () => boolean): Promise<void> {
  for (let vez = 0; !listo(); vez++) {
    assert.ok(vez < 3000, 'tardó demasiado');
    await pausa(10);
  }
}

/**
 * Every piece starts out in the state that lets a talk open, and `cambios` goes last in the object
 * so that a test replaces just the piece it is about. Two calls share the disk but not the memory.
 */
function aplicacionNueva(cambios: Partial<PiezasDeAclaraciones> = {}) {
  const sistema = sistemaDePrueba(casa);
  const eventos: { id: string; ev: SessionEvent }[] = [];
  const estado = crearEstado();
  estado.carpeta = casa.trabajo;
  // Keeps the data of each notice and drops the channel name; llega then tells them apart by
  // conversation id and event type.
  estado.ventana = { decir: (_: string, dato: never) => eventos.push(dato) } as never;
  const pluma = crearAclaraciones({
    sistema,
    linux: crearLinux(sistema),
    foto: false,
    estado,
    entorno: () => sistema.entorno,
    registro: {
      leerAlta: async () => ({}),
      // The first recent folder does not exist, so whatever goes through the recent ones has to
      // get past it to reach the real one.
      leerRegistro: () => ({ actual: null, recientes: [join(casa.raiz, 'no está'), casa.trabajo] }),
    },
    sesiones: {
      loVedado: async () => [],
      seMudo: async () => false,
      cuentaListaParaClientes: async () => true,
    },
    // With this default a message with attachments comes back as this error, while one without
    // them is still sent. Tests that need a file to go through replace it.
    conAdjuntos: async () => ({ error: 'No encontré “a.pdf”.' }),
    anotar: () => {},
    alLimite: null,
    alContestar: null,
    distancia: null,
    pendientes: null,
    correccion: null,
    ...cambios,
  });
  abiertas.push(pluma);
  const { respuestas: suyas } = pluma;
  const trabajo = comoTrabajo(casa.trabajo);
  return {
    pluma,
    estado,
    ...suyas,
    // These three requests take the work folder as a second argument, filled in here. The others
    // in respuestas go by the talk's id and are used as they come.
    aclaraciones: (sobre?: DeQue | null) => suyas.aclaraciones(sobre, trabajo),
    // Folds an error into null so that tests can write `!` after the call. A test that needs the
    // error text has to call pluma.respuestas directly.
    async abrirAclaracion(pedido: AbrirAclaracion) {
      const abierta = await suyas.abrirAclaracion(pedido, trabajo);
      return abierta && 'error' in abierta ? null : abierta;
    },
    limpiarAclaracion: (id: string) => suyas.limpiarAclaracion(id, trabajo),
    /** Espera a que esa plática reciba un evento de ese tipo, y olvida los anteriores. */
    async llega(id: string, type: string) {
      await hasta(() => eventos.some(e => e.id === id && e.ev.type === type));
      // Forgets the events of all conversations, not just this one. Waiting twice for «result»
      // thus needs two answers, but an event of another talk that came earlier can no longer be
      // waited for.
      eventos.length = 0;
    },
  };
}

const BANCOS = { rubro: 4, papel: 'Bancos', nota: 'Falta la conciliación' };
/**
 * Holds only while the talk is open and its process has started; on a closed one it throws.
 */
const proceso = (pluma: Aclaraciones, id: string) =>
  (pluma.conversaciones.get(id)!.sesion as Sesion).proc!;
const textos = (mensajes: { quien: string; texto: string }[]) =>
  mensajes.filter(m => m.quien === 'tuya').map(m => m.texto);
/** Lo que queda en el disco de esa plática. */
const restos = (id: string) =>
  ['datos', 'config']
    .filter(c => existsSync(join(casa.raiz, c)))
    .flatMap(c => readdirSync(join(casa.raiz, c), { recursive: true }).map(String))
    .filter(ruta => ruta.includes(id));

test('el mismo papel se platica aparte en cada año: su asistente y lo que se le sube son de ése', async () => {
  const { abrirAclaracion, aclaraciones, enviarAclaracion, pluma } = aplicacionNueva({
    conAdjuntos: async trabajo => ({ error: String(anoPedido(trabajo)) }),
  });
  // Runs the call as if that year were the one on screen, which is how the same folder and the
  // same papel give two separate lists.
  const en = <T>(ejercicio: string, hacer: () => T) => enElAno(casa.trabajo, ejercicio, hacer);
  const { id } = (await en('2026', () => abrirAclaracion(BANCOS)))!;
  const ids = async (ejercicio: string) =>
    (await en(ejercicio, () => aclaraciones(BANCOS)))!.map(una => una.id);
  assert.deepEqual([await ids('2026'), await ids('2027')], [[id], []]);
  const sesion = pluma.conversaciones.get(id)!.sesion as Sesion;
  // biome-ignore lint/complexity/useLiteralKeys: sólo así se ve con qué se abrió
  const { VAREMO_PAPEL, VAREMO_EN } = sesion['opciones'].env;
  assert.equal(JSON.parse(VAREMO_PAPEL!).ejercicio, '2026');
  assert.equal(VAREMO_EN, comoTrabajo(casa.trabajo, '2026'));
  // The message is sent outside `en`, with no year set by the caller. The fake conAdjuntos returns
  // the year of the folder it receives, so «2026» shows that the talk keeps the year it was opened
  // in.
  const conArchivo = { id, texto: 'va', adjuntos: ['/a.pdf'] };
  assert.deepEqual(await enviarAclaracion(conArchivo), { error: '2026' });
});

test('al volver a la plática de un papel, su asistente sabe lo que le falta hoy', async () => {
  const { abrirAclaracion, cerrarAclaracion, llega, pluma } = aplicacionNueva();
  const { id } = (await abrirAclaracion(BANCOS))!;
  await cerrarAclaracion(id);
  // The process has to be gone before reopening: a talk that is still running is kept as it is,
  // and its environment would still carry the old note.
  await llega(id, 'varemo_fin');
  await abrirAclaracion({ ...BANCOS, id, nota: 'Falta el arqueo' });
  const sesion = pluma.conversaciones.get(id)!.sesion as Sesion;
  // biome-ignore lint/complexity/useLiteralKeys: sólo así se ve con qué se abrió
  assert.equal(JSON.parse(sesion['opciones'].env.VAREMO_PAPEL!).nota, 'Falta el arqueo');
});

test('una plática se continúa otro día con todo lo dicho, y al quedar se borra', async () => {
  const uno = aplicacionNueva();
  const { id } = (await uno.abrirAclaracion(BANCOS))!;
  assert.equal(await uno.enviarAclaracion({ id, texto: 'hola' }), true);
  assert.equal(uno.pluma.contesta(), true);
  await uno.llega(id, 'result');
  assert.equal(uno.pluma.contesta(), false);
  // The process number is what tells a kept session from a restarted one, since the talk's id is
  // the same in both cases.
  const numero = proceso(uno.pluma, id).pid;
  assert.equal((await uno.abrirAclaracion({ ...BANCOS, id }))?.id, id);
  assert.equal(proceso(uno.pluma, id).pid, numero, 'la que ya corre no se abre otra vez');
  uno.cerrarAclaracion(id);
  await uno.llega(id, 'varemo_fin');
  // A message to a talk that has already ended gives false, not an error object.
  assert.equal(await uno.enviarAclaracion({ id, texto: 'tarde' }), false);

  const dos = aplicacionNueva();
  // The rubro was saved as the number 4 and is asked for as the text «4»; both must find the same
  // talk.
  const sobre = { rubro: '4', papel: 'Bancos' };
  assert.deepEqual(
    (await dos.aclaraciones(sobre)).map(una => una.id),
    [id],
  );
  const antes = await dos.historialAclaracion(id);
  assert.deepEqual([antes[0], antes.at(-1)?.quien], [{ quien: 'tuya', texto: 'hola' }, 'suya']);
  assert.equal((await dos.abrirAclaracion({ ...BANCOS, id }))?.id, id);
  // The second application has no process of its own for this talk, so it starts one that resumes
  // the stored session, and the earlier «hola» is still in the history afterwards.
  assert.ok(proceso(dos.pluma, id).spawnargs.includes('--resume'));
  await dos.enviarAclaracion({ id, texto: 'ya subí el archivo' });
  await dos.llega(id, 'result');
  assert.deepEqual(textos(await dos.historialAclaracion(id)), ['hola', 'ya subí el archivo']);

  assert.equal((await dos.limpiarAclaracion(id))?.estado, 'cerrada');
  await dos.llega(id, 'varemo_fin');
  // The files go away some time after the process ends, so this waits for the disk rather than
  // checking once. Asking for the erased id below then opens a new talk with a different id.
  await hasta(() => restos(id).length === 0);
  assert.deepEqual(await dos.aclaraciones(sobre), []);
  assert.notEqual((await dos.abrirAclaracion({ ...BANCOS, id }))?.id, id);
});

test('quien cierra una plática mientras le contestan y regresa, sigue en ella', async () => {
  const app = aplicacionNueva();
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  await app.enviarAclaracion({ id, texto: 'hola' });
  // Closing during an answer does not cut it off. The talk goes on until the answer is finished,
  // which is why reopening it finds the same id with `contesta` true and accepts another message.
  app.cerrarAclaracion(id);
  const [suyo] = await app.historialAclaracion(id);
  assert.equal(suyo!.sinRespuesta, undefined, 'se lo están contestando');
  const otraVez = await app.abrirAclaracion({ ...BANCOS, id });
  assert.deepEqual([otraVez?.id, otraVez?.contesta], [id, true]);
  assert.equal(await app.enviarAclaracion({ id, texto: 'y otra cosa' }), true);
  await app.llega(id, 'result');
  // Claude Code puede tardar en cerrarse: quien regresa antes también sigue en ella.
  app.cerrarAclaracion(id);
  assert.equal((await app.abrirAclaracion({ ...BANCOS, id }))?.id, id);
  assert.equal(await app.enviarAclaracion({ id, texto: 'ya volví' }), true);
  // Si no regresa, se cierra en cuanto acaba.
  app.cerrarAclaracion(id);
  await app.llega(id, 'varemo_fin');
  assert.deepEqual(textos(await app.historialAclaracion(id)), ['hola', 'y otra cosa', 'ya volví']);
});

test('si Claude Code ya no puede continuar una plática, empieza otra que sabe lo que se dijo', async () => {
  const app = aplicacionNueva();
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  await app.enviarAclaracion({ id, texto: 'hola' });
  await app.llega(id, 'result');
  const proyectos = join(casa.raiz, 'config', 'projects');
  const suya = () =>
    join(proyectos, String(readdirSync(proyectos, { recursive: true }).find(r => r.includes(id))));
  // Two ways for the stored session to be out of reach: moved under another project folder, or
  // deleted. Each one is run in turn against the same talk.
  const pierde = [
    // La auditoría cambió de carpeta: ahí no la encuentra.
    () => {
      mkdirSync(join(proyectos, 'otra'), { recursive: true });
      renameSync(suya(), join(proyectos, 'otra', `${id}.jsonl`));
    },
    () => rmSync(suya()),
  ];
  const dichos = ['hola'];
  const args = () => {
    const sesion = app.pluma.conversaciones.get(id)?.sesion as Sesion | undefined;
    return sesion?.proc?.spawnargs ?? [];
  };
  for (const [i, perder] of pierde.entries()) {
    app.cerrarAclaracion(id);
    await app.llega(id, 'varemo_fin');
    // The new session learns what was said from a copy kept apart from the transcript. The
    // transcript must not be removed until that copy holds the last message, or the talk would
    // resume without it.
    const copia = join(casa.raiz, 'datos', 'aclaraciones', id, 'platicado.json');
    await hasta(() => existsSync(copia) && readFileSync(copia, 'utf8').includes(dichos.at(-1)!));
    perder();
    assert.equal((await app.abrirAclaracion({ ...BANCOS, id }))?.id, id);
    // `--session-id` marks a session begun afresh, as opposed to `--resume`. The arguments are
    // read again on each try because the process may be replaced while the talk opens, and there
    // may be none for a moment.
    await hasta(() => args().includes('--session-id'));
    const contexto = readFileSync(
      args()[args().indexOf('--append-system-prompt-file') + 1]!,
      'utf8',
    );
    assert.match(contexto, /La persona: hola\n\nTú: /);
    // The history has to join the old sessions with the new one: after both rounds it reads
    // «hola», «sigo 0», «sigo 1», each once and in order.
    dichos.push(`sigo ${i}`);
    assert.equal(await app.enviarAclaracion({ id, texto: `sigo ${i}` }), true);
    await app.llega(id, 'result');
    assert.deepEqual(textos(await app.historialAclaracion(id)), dichos);
  }
});

test('una plática que ya no le cabe a Claude, o que le pesa, sigue en otra, sin sus avisos en inglés', async () => {
  const app = aplicacionNueva();
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  const dichos = ['Ya no le cabe', 'Ya pesa demasiado'];
  for (const texto of dichos) {
    const { pid } = proceso(app.pluma, id);
    await app.enviarAclaracion({ id, texto });
    await app.llega(id, 'result');
    // The answer arrives first and the replacement process afterwards, so the next message waits
    // for a different process number under the same talk id.
    await hasta(() => {
      const sigue = app.pluma.conversaciones.get(id)?.sesion as Sesion | undefined;
      return Boolean(sigue?.proc && sigue.proc.pid !== pid);
    });
  }
  await app.enviarAclaracion({ id, texto: 'Por partes' });
  await app.llega(id, 'result');
  assert.deepEqual(textos(await app.historialAclaracion(id)), [...dichos, 'Por partes']);
  // Si la persona ya cerró la hoja, no se queda otra esperándola.
  await app.enviarAclaracion({ id, texto: 'Ya no le cabe' });
  app.cerrarAclaracion(id);
  await app.llega(id, 'varemo_fin');
  assert.equal(app.pluma.conversaciones.size, 0);
  assert.equal((await app.abrirAclaracion({ ...BANCOS, id }))?.id, id);
  assert.ok(proceso(app.pluma, id).spawnargs.includes('--session-id'), 'ya es otra');
  // Una ruta no es un comando de Claude Code, y se lee como se escribió.
  const ruta = mensajeUsuario('/Clientes/Norte no abre');
  // The stored form must not begin with a slash, which would be taken as a command, yet mensajeDe
  // has to give back the text exactly as typed.
  assert.doesNotMatch(String(ruta.message.content), /^\s*\//);
  assert.equal(mensajeDe(JSON.stringify(ruta))?.texto, '/Clientes/Norte no abre');
  // Así los guarda Claude Code junto a lo platicado.
  const content = [{ type: 'text', text: 'Prompt is too long' }];
  // Either mark is enough on its own: the error flag, or the synthetic model name with the flag
  // missing. In both cases the English notice is left out of the history.
  for (const campos of [
    { isApiErrorMessage: true },
    { message: { model: '<synthetic>', content } },
  ])
    assert.equal(
      mensajeDe(JSON.stringify({ type: 'assistant', message: { content }, ...campos })),
      null,
    );
});

test('lo que la persona escribió sigue ahí una sola vez, muera cuando muera el asistente', async () => {
  const carta = { ruta: '/equipo/carta.pdf', relativa: 'Del chat/carta.pdf', imagen: false };
  const app = aplicacionNueva({
    conAdjuntos: async (_, texto, __, contexto) => ({
      contenido: contenido(texto, [carta as never], [], contexto!, null),
    }),
  });
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  const escritos: string[] = [];
  // Each delay kills the process at a different moment, from before it has read anything to well
  // into an answer. Every round adds two messages, so the last comparison covers twelve, and none
  // may be missing or repeated.
  for (const espera of [0, 5, 20, 40, 80, 160]) {
    const texto = `Mensaje de los ${espera} ms`;
    assert.equal(await app.enviarAclaracion({ id, texto }), true);
    escritos.push(texto);
    // El segundo se forma mientras contesta el primero.
    assert.equal(await app.enviarAclaracion({ id, texto: `<${espera} más` }), true);
    escritos.push(`<${espera} más`);
    await pausa(espera);
    proceso(app.pluma, id).kill('SIGKILL');
    await app.llega(id, 'varemo_fin');
    const historial = await app.historialAclaracion(id);
    // Queued messages may be stored joined by a blank line as a single one. Splitting on it makes
    // «A» then «B» count the same as «A\n\nB», since where the cut falls depends on timing.
    const dichos = textos(historial).flatMap(dicho => dicho.split('\n\n'));
    assert.deepEqual(dichos, escritos);
    // Only with no delay is it certain that the message went unanswered; for the longer waits the
    // outcome depends on the machine, so nothing is asserted about it.
    if (espera === 0) assert.equal(historial.at(-1)!.sinRespuesta, true);
    assert.equal((await app.abrirAclaracion({ ...BANCOS, id }))?.id, id, 'se puede continuar');
  }
  // Lo que no alcanzó a leer, mandado otra vez con los mismos archivos, es el mismo.
  const { id: otra } = (await app.abrirAclaracion(BANCOS))!;
  const conArchivo = { id: otra, texto: 'Va la carta', adjuntos: ['/carta.pdf'] };
  assert.equal(await app.enviarAclaracion(conArchivo), true);
  proceso(app.pluma, otra).kill('SIGKILL');
  await app.llega(otra, 'varemo_fin');
  await app.abrirAclaracion({ ...BANCOS, id: otra });
  assert.equal(await app.enviarAclaracion(conArchivo), true);
  await app.llega(otra, 'result');
  assert.deepEqual(textos(await app.historialAclaracion(otra)), ['Va la carta']);
});

test('si la lista no se puede guardar, no queda una plática a medias ni un mensaje repetido', {
  skip: process.platform !== 'linux',
}, async () => {
  const app = aplicacionNueva();
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  // Una carpeta en su lugar: nada se puede escribir encima.
  const lista = join(casa.trabajo, '_control', 'aclaraciones.json');
  rmSync(lista);
  mkdirSync(lista);
  // A talk that is already open keeps accepting messages when the list cannot be written. Opening
  // a new one does fail below, and then its process and its folder both have to disappear, leaving
  // just the first conversation.
  assert.equal(await app.enviarAclaracion({ id, texto: 'hola' }), true);
  const platicas = () => readdirSync(join(casa.raiz, 'datos', 'aclaraciones'));
  // Una de la prueba anterior pudo acabar de guardarse aquí.
  const antes = platicas();
  assert.equal(await app.abrirAclaracion(BANCOS), null);
  await hasta(() => app.pluma.conversaciones.size === 1);
  await hasta(() => platicas().every(una => antes.includes(una)));
  rmSync(lista, { recursive: true });
  await acabar();
});

test('al volver a una plática viene lo último que se propuso en ella', async () => {
  const pendientes = { abierto: async () => ({ id: 'P1' }), paraLaPlatica: () => '{}' };
  const app = aplicacionNueva({ pendientes });
  const { id, propuso } = (await app.abrirAclaracion({ pendiente: 'P1' }))!;
  assert.equal(propuso, undefined);
  const dichos = [
    { conversacion: id, texto: 'La primera' },
    { conversacion: id, texto: 'La mitad' },
    { conversacion: 'otra', texto: id },
  ];
  const apuntes = join(casa.trabajo, '_control', 'platicas.jsonl');
  // Joining with a broken fragment puts a half-written line between the good ones. The reader must
  // skip those, and also the last entry, which belongs to another conversation and merely has this
  // id as its text. What remains last is «La mitad».
  writeFileSync(apuntes, dichos.map(una => `${JSON.stringify(una)}\n`).join('{"a medias\n'));
  const suya = (await app.abrirAclaracion({ pendiente: 'P1', id }))!;
  assert.equal(suya.propuso?.texto, 'La mitad');
  rmSync(apuntes);
});

test('lo aclarado de un papel que choca se vuelve a preguntar hasta que se confirma', async () => {
  const app = aplicacionNueva();
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  const control = join(casa.trabajo, '_control');
  const [apuntes, correcciones] = [
    join(control, 'platicas.jsonl'),
    join(control, 'correcciones.json'),
  ];
  // Leaves a single proposal in the notes, reopens the talk and returns what it offers again.
  // Without a clash nothing comes back; with `aviso` and `insiste` the text does, until
  // correcciones.json holds it for the same conversation.
  const alVolver = async (dicho: object) => {
    const suya = { tipo: 'aclaracion', conversacion: id, texto: 'No aplica:\nya cerró', ...dicho };
    writeFileSync(apuntes, `${JSON.stringify(suya)}\n`);
    return (await app.abrirAclaracion({ ...BANCOS, id }))!.propuso?.texto;
  };
  const choca = { aviso: { por_que: 'Tiene saldo' }, insiste: true };
  assert.equal(await alVolver({}), undefined);
  assert.equal(await alVolver(choca), 'No aplica:\nya cerró');
  // The confirmed text has a space where the proposal has a line break, and they must still be
  // recognised as the same.
  const ya = [{ conversacion: id, que: 'No aplica: ya cerró' }];
  writeFileSync(correcciones, JSON.stringify({ correcciones: ya }));
  assert.equal(await alVolver(choca), undefined);
  for (const ruta of [apuntes, correcciones]) rmSync(ruta);
});

test('una lista dañada se aparta, y sus pláticas no se pierden al escribir otra', async () => {
  const control = join(casa.trabajo, '_control');
  // JSON cut off halfway, as an interrupted write would leave it. Opening a talk has to start a
  // new list and keep these bytes unchanged under another name.
  writeFileSync(join(control, 'aclaraciones.json'), '[{"id": "aaaa');
  const app = aplicacionNueva();
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  assert.deepEqual(
    leerLista(casa.trabajo).map(una => una.id),
    [id],
  );
  const apartada = readdirSync(control).find(nombre => nombre.includes('dañado'))!;
  assert.equal(readFileSync(join(control, apartada), 'utf8'), '[{"id": "aaaa');
  rmSync(join(control, apartada));
});

test('cada tarjeta ofrece sólo sus pláticas abiertas, la más reciente primero', async () => {
  const { aclaraciones } = aplicacionNueva();
  // Repeats one character 36 times to get an id of valid length, so the first character is enough
  // to name each talk in the expected results.
  const una = (letra: string, cambios: Partial<ClarificationEntry> = {}) =>
    ({
      ...BANCOS,
      id: letra.repeat(36),
      creada: `2026-01-0${letra}`,
      estado: 'abierta',
      ...cambios,
    }) as const;
  const lista = [
    una('1'),
    una('2', { usada: '2026-01-09' }),
    una('3'),
    una('4', { estado: 'cerrada' }),
    una('5', { rubro: 5 }),
    una('6', { pendiente: 'P1' }),
    una('7', { correccion: 'C1' }),
    una('8', { correccion: 'C1', para: 'socio' }),
  ];
  writeFileSync(join(casa.trabajo, '_control', 'aclaraciones.json'), JSON.stringify(lista));
  // «231» comes from sorting by last use, or by creation if never used: 2 was used on the 9th, 3
  // was created on the 3rd and 1 on the 1st. Number 4 is closed, 5 has another rubro, and 6 to 8
  // belong to a pendiente or a correction although they share the papel. Leaving out `para` means
  // the persona side, hence 7 and not 8.
  const casos: [DeQue, string][] = [
    [BANCOS, '231'],
    [{ rubro: '5', papel: 'Bancos' }, '5'],
    [{ pendiente: 'P1' }, '6'],
    [{ correccion: 'C1' }, '7'],
    [{ correccion: 'C1', para: 'socio' }, '8'],
  ];
  for (const [sobre, suyas] of casos)
    assert.equal((await aclaraciones(sobre)).map(({ id }) => id[0]).join(''), suyas);
});

test('las que nadie usó en 30 días se borran, con lo que haya quedado de las cerradas y de las que ya no están en ninguna lista', async () => {
  const app = aplicacionNueva();
  const hace = (minutos: number) => new Date(Date.now() - minutos * 60_000).toISOString();
  const DIA = 24 * 60;
  const una = (letra: string, usada: string, estado: 'abierta' | 'cerrada' = 'abierta') =>
    ({ ...BANCOS, id: letra.repeat(36), creada: hace(90 * DIA), usada, estado }) as const;
  const lista: ClarificationEntry[] = [
    una('a', hace(30 * DIA + 1)),
    una('b', hace(29 * DIA)),
    una('c', hace(5), 'cerrada'),
  ];
  writeFileSync(join(casa.trabajo, '_control', 'aclaraciones.json'), JSON.stringify(lista));
  // Las de una auditoría que se quitó de la lista.
  const sueltas = [una('d', hace(31 * DIA)), una('e', hace(29 * DIA))];
  const todas = [...lista, ...sueltas];
  for (const { id, usada } of todas) {
    const suya = join(casa.raiz, 'datos', 'aclaraciones', id);
    mkdirSync(suya, { recursive: true });
    // Talks d and e are in no list, so the date of their folder is the only sign of when they were
    // last used.
    utimesSync(suya, new Date(usada!), new Date(usada!));
    mkdirSync(join(casa.raiz, 'config', 'projects', 'uno'), { recursive: true });
    writeFileSync(join(casa.raiz, 'config', 'projects', 'uno', `${id}.jsonl`), '');
  }
  // En Windows, sin Linux no se alcanza lo que guarda Claude Code: se borra la siguiente vez.
  const linux = { activo: () => true, revisar: async () => false } as never;
  await aplicacionNueva({ linux }).pluma.limpiarVencidas();
  // Two remains per talk: its data folder and its transcript. When Linux cannot be reached both
  // stay, even for the expired ones, so that a later pass can still find them.
  assert.ok(todas.every(({ id }) => restos(id).length === 2));
  await app.pluma.limpiarVencidas();
  assert.deepEqual(
    leerLista(casa.trabajo).map(e => e.estado),
    ['cerrada', 'abierta', 'cerrada'],
  );
  // In order: a expired, b is still within its time, c was closed and goes after just five
  // minutes, d expired by its folder date, and e is kept although no list mentions it.
  assert.deepEqual(
    todas.map(({ id }) => restos(id).length),
    [0, 2, 0, 0, 2],
  );
});

test('no se abre lo que no se puede platicar, ni se lee un archivo con otro nombre', async () => {
  const nada = async (cambios: Partial<PiezasDeAclaraciones>, pedido: object = BANCOS) =>
    assert.equal(await aplicacionNueva(cambios).abrirAclaracion(pedido), null);
  // Each call below spoils one condition and leaves the rest working, so a null can be put down to
  // that condition. For the forbidden folders an empty list means there are none, while null means
  // it is not known.
  const sesiones = { loVedado: async () => [], seMudo: async () => false };
  await nada({ sesiones: { ...sesiones, cuentaListaParaClientes: async () => false } });
  const cuentaListaParaClientes = async () => true;
  // Sin saber qué carpetas no puede leer, no abre.
  await nada({ sesiones: { ...sesiones, loVedado: async () => null, cuentaListaParaClientes } });
  await nada({ foto: true });
  await nada({}, {});
  const app = aplicacionNueva();
  // Se resolvió mientras la persona escribía: intentarlo otra vez no sirve.
  const { abrirAclaracion } = app.pluma.respuestas;
  // Uses the unwrapped request because the helper would turn this error into null, and the person
  // needs to be told that the pendiente is no longer open.
  const resuelto = await abrirAclaracion({ pendiente: 'P1' }, comoTrabajo(casa.trabajo));
  assert.match(JSON.stringify(resuelto), /ya no está abierto/);
  symlinkSync('/etc/hostname', join(casa.raiz, 'fuera.jsonl'));
  // Each id breaks the expected form in one way: a path that climbs out of the folder, capital
  // letters, and 35 characters instead of 36. All of them give an empty history.
  for (const id of ['../../fuera', 'A'.repeat(36), 'a'.repeat(35)])
    assert.deepEqual(await app.historialAclaracion(id), []);
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  const conArchivo = { id, texto: 'va', adjuntos: ['/a.pdf'] };
  assert.deepEqual(await app.enviarAclaracion(conArchivo), { error: 'No encontré “a.pdf”.' });
  // Aunque ya se vea otra auditoría, lo dicho le llega a la plática de la suya.
  app.estado.carpeta = join(casa.raiz, 'otra');
  assert.equal(await app.enviarAclaracion({ id, texto: 'es de su cliente' }), true);
  await app.llega(id, 'result');
});

test('de lo que se mandó con un archivo se lee lo que escribió la persona y cómo se llama', async () => {
  // The first name contains the same curly quotes used around file names, so recovering it from
  // the stored message cannot stop at the first closing quote.
  const nombres = ['Contrato “Los Pinos”.pdf', 'carta.pdf'];
  const suyos = nombres.map(nombre => ({
    nombre,
    relativa: `Del chat/2026-12-26/${nombre}`,
    ruta: '/c',
    imagen: false,
    nuevo: true,
  }));
  const app = aplicacionNueva({
    conAdjuntos: async (_, texto, __, contexto) => ({
      contenido: contenido(texto, suyos, [], contexto!, null),
    }),
  });
  const { id } = (await app.abrirAclaracion(BANCOS))!;
  await app.enviarAclaracion({ id, texto: 'Ya lo subí', adjuntos: ['/c/carta.pdf'] });
  await app.llega(id, 'result');
  const [suyo, ...mas] = await app.historialAclaracion(id);
  // The text is the person's own words without the note about the files, and the names come back
  // apart, in the order they were attached. The check below makes sure that note does not show up
  // as a second message either.
  assert.deepEqual(suyo, { quien: 'tuya', texto: 'Ya lo subí', archivos: nombres });
  assert.deepEqual(textos(mas), []);
});
