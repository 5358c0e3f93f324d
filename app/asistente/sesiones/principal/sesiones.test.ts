// Las sesiones completas, con el suplente de Claude Code del otro lado.

import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmdirSync,
  symlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { paciencia } from '../../../../escritorio/paciencia.mjs';
import { asentado } from '../../../cimientos/carpetas/principal/cuadernos.ts';
import { FallaDeCarpeta } from '../../../cimientos/carpetas/principal/fallas.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { nuevoId } from '../comun/espera.ts';
import { resultados, type SessionEvent, textoDelResultado } from '../comun/eventos.ts';
import { aceptoLaCuenta } from '../comun/fallas.ts';
import { abrirAplicacion, armarCasa, oido, sistemaDePrueba } from './de-prueba.ts';
import * as guardado from './mensajes/guardado.ts';
import type { Sesion } from './proceso/sesion.ts';

/**
 * One casa serves the whole run, so what oido(casa) returns keeps growing from test to test. A
 * test that checks exact messages must first note the length and slice from there.
 */
const casa = await armarCasa();

let auditorias = 0;
/**
 * The counter gives each call its own folder, "Auditoría 1", "Auditoría 2" and so on, so no test
 * finds another's chat. The _control folder is made beforehand because some tests put things in it
 * before any session opens.
 */
function nuevaAuditoria() {
  const trabajo = join(casa.raiz, `Auditoría ${++auditorias}`);
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  return comoTrabajo(trabajo);
}

/** Una aplicación con su página: lo que le llega, y cómo esperar a que llegue algo. */
function abrir(cambios: Parameters<typeof abrirAplicacion>[2] = {}) {
  const eventos: SessionEvent[] = [];
  /** Los agentes que trabajaban aparte al llegar cada evento. */
  const aparte: number[] = [];
  // Both arrays grow together, so aparte[i] is the number of agents alive when eventos[i] arrived.
  // The callback reads app, which is assigned just below: an event delivered before
  // abrirAplicacion returned would throw here.
  const alLlegar = (_: string, ev: unknown) => {
    eventos.push(ev as SessionEvent);
    aparte.push(app.sesiones.enVista()?.agentes.vivos ?? 0);
  };
  const app = abrirAplicacion(casa, alLlegar, cambios);
  // Position of the first event not yet looked at. It is shared by successive calls to llega, so
  // waiting twice for a result means two different results.
  let visto = 0;
  return {
    ...app,
    eventos,
    aparte,
    /** El siguiente evento que cumple, de los que no se han esperado. */
    async llega(cumple: (ev: SessionEvent) => boolean): Promise<SessionEvent> {
      // At 10 ms a turn, 9000 turns give at least 90 seconds before it gives up.
      for (let vez = 0; vez < 9000; vez++) {
        // Events that don't match are passed over for good, so a test must wait for things in the
        // order they arrive. The match is consumed too: the return skips the loop's own increment,
        // which is why visto++ is repeated there.
        for (; visto < eventos.length; visto++)
          if (cumple(eventos[visto]!)) return eventos[visto++]!;
        await pausa(10);
      }
      throw new Error(`No llegó. Lo último fue ${JSON.stringify(eventos.at(-1))}`);
    },
    // Reads the saved chat and not the events, so it shows what would survive a restart. A card is
    // reduced to its id, and anything else to "quien: texto".
    dichos: (trabajo: string) =>
      guardado.leer(trabajo).map(r => (r.quien === 'tarjeta' ? r.id : `${r.quien}: ${r.texto}`)),
  };
}

const deTipo = (type: string) => (ev: SessionEvent) => ev.type === type;

test('una plática: lo escrito mientras trabaja se lee, se suelta o se quita, y no queda nada al cerrar', async () => {
  const trabajo = nuevaAuditoria();
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  writeFileSync(
    join(trabajo, '_control', 'alta.json'),
    '{"empresa":"Añil","ejercicios":{"2026":{}}}',
  );
  // Sus pasos duran lo que tarda en escribírsele y en quitar lo escrito, también en una compu ocupada.
  const entorno = {
    ...sistemaDePrueba(casa).entorno,
    VAREMO_SUPLENTE_RITMO: String(paciencia(12)),
  };
  const { canales, sesiones, ver, llega, dichos, aparte } = abrir({ entorno: () => entorno });
  ver(trabajo);
  const abierta = await canales.abrirSesion();
  assert.ok(abierta && !abierta.retomada);
  const { sesion } = sesiones.enVista()!;
  const temporal = join(sesion!.espera!, '..');
  // Hands back the id together with the unawaited promise, so the test can act on a message whose
  // sending hasn't finished. Awaiting inside would make the alVuelo case impossible.
  const esperar = (texto: string, alFinal = false) => {
    const id = nuevoId();
    return { id, r: canales.enviar({ texto, visible: texto, esperar: id, alFinal }) };
  };

  assert.equal(
    await canales.enviar({ texto: 'Hazme el papel de bancos', visible: 'El papel' }),
    true,
  );
  // The turn has to be under way before anything else is written, or the next message would not
  // find anyone working and would have no reason to wait.
  await llega(ev => ev.type === 'system' && ev.subtype === 'init');
  const leido = esperar('Usa pesos');
  assert.deepEqual(await leido.r, { espera: true });
  const quitado = esperar('Mejor no');
  assert.deepEqual(await quitado.r, { espera: true });
  assert.deepEqual(await canales.quitarEspera(quitado.id), { quitado: true });
  // Sus archivos todavía se copiaban.
  const alVuelo = esperar('Ni esto');
  assert.deepEqual(await canales.quitarEspera(alVuelo.id), { quitado: true });
  assert.equal(await alVuelo.r, false);
  // The list holds one id even though three messages were written: the two that were removed must
  // not be reported as read. Once read, a message can no longer be taken back, hence the false
  // that follows.
  assert.deepEqual((await llega(ev => Boolean(ev.varemo_leidos))).varemo_leidos, [leido.id]);
  assert.deepEqual(await canales.quitarEspera(leido.id), { quitado: false });

  // Después del último paso ya no hay quien lo recoja: se manda en un turno nuevo.
  await llega(ev => ev.type === 'assistant' && JSON.stringify(ev).includes('Listo: dejé'));
  const soltado = esperar('Gracias');
  await soltado.r;
  const fin = await llega(ev => ev.type === 'result');
  // Two outcomes are valid, depending on whether the turn was still open when "Gracias" came in.
  // If it waited, its id is released with this result; if it was sent directly, the answer is a
  // plain boolean. Object() wraps that boolean, since "in" throws on a primitive.
  if ('espera' in Object(await soltado.r)) assert.deepEqual(fin.varemo_soltados, [soltado.id]);
  await llega(deTipo('result'));

  // Lo que se dejó en fila no lo interrumpe: espera a que acabe el turno, aunque haya pasos en medio.
  await canales.enviar('¿Cómo vamos?');
  await llega(ev => ev.type === 'system' && ev.subtype === 'init');
  const enFila = esperar('Hola', true);
  assert.deepEqual(await enFila.r, { espera: true, alFinal: true });
  // Written after "Hola" but without alFinal, so it overtakes it: "¿Ya?" is read in the middle of
  // the turn, while "Hola" is released with the result and gets a turn of its own, whose result is
  // awaited last.
  const pronto = esperar('¿Ya?');
  assert.deepEqual(await pronto.r, { espera: true });
  assert.deepEqual((await llega(ev => Boolean(ev.varemo_leidos))).varemo_leidos, [pronto.id]);
  assert.deepEqual((await llega(deTipo('result'))).varemo_soltados, [enFila.id]);
  await llega(deTipo('result'));

  await canales.enviar('Lanza agentes');
  await llega(deTipo('result'));
  // The peak over the events so far and not the current value, because the agents may have
  // finished by the time this line runs.
  assert.equal(Math.max(...aparte), 2);
  assert.equal(canales.detener(), true);
  // An empty array turns into '' as a string, while a missing tasks would give 'undefined'. So
  // this waits for the list of background tasks to be present and empty.
  await llega(ev => ev.subtype === 'background_tasks_changed' && String(ev.tasks) === '');
  assert.equal(sesiones.trabajo().aparte, 0);

  assert.equal(await sesiones.cerrarSesiones(), 1);
  assert.equal(sesiones.asistentes.todas().length, 0);
  assert.equal(existsSync(temporal), false);
  // Entries with a slash are those inside a project's folder. The folders themselves may stay, but
  // nothing may be left in them.
  const rastro = readdirSync(join(casa.raiz, 'config', 'projects'), { recursive: true });
  assert.deepEqual(
    rastro.filter(r => String(r).includes('/')),
    [],
  );
  // The order is that of being taken up, not of being written: "¿Ya?" comes before "Hola".
  // Messages sent as a bare string, such as "¿Cómo vamos?", are not in the list, and neither are
  // the two that were removed.
  const personas = dichos(trabajo).filter(d => d.startsWith('persona'));
  assert.deepEqual(
    personas.map(dicho => dicho.slice('persona: '.length)),
    ['El papel', 'Usa pesos', 'Gracias', '¿Ya?', 'Hola'],
  );
  assert.ok(existsSync(join(trabajo, 'tmp', 'Caja y bancos (ejemplo).md')));
  assert.ok(!oido(casa).some(m => m.texto === 'Mejor no'));
});

test('la que se colgó se termina al pedirle otra vez que se detenga; la que sólo tarda, no', async t => {
  const { canales, sesiones, ver, llega } = abrir();
  const trabajo = nuevaAuditoria();
  ver(trabajo);
  await canales.abrirSesion();
  const { sesion } = sesiones.enVista()!;
  // SIGSTOP freezes the process without ending it: it is still alive but answers nothing, which is
  // what a hang looks like from outside. The session is looked up on each call because the second
  // half of the test uses a new one.
  const colgarla = () => process.kill((sesiones.enVista()!.sesion as Sesion).proc!.pid!, 'SIGSTOP');
  await canales.enviar('Hazme el papel de bancos');
  await llega(ev => ev.subtype === 'init');
  // Just the clock is faked. The real timers keep running, and llega needs them for its pauses.
  // Each tick then puts a minute between one request to stop and the next without waiting for it.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  const pedirle = () => {
    t.mock.timers.tick(60_000);
    assert.equal(canales.detener(), true);
  };
  /** Para no llevarse a los que trabajan aparte. */
  const pedirselo = () => canales.enviar({ texto: 'Deja eso', adjuntos: [], ahora: true });
  const siNoOye = () => {
    t.mock.timers.tick(60_000);
    return canales.detener(undefined, { siNoOye: true });
  };
  // Two requests a minute apart, both answered: being asked twice is not enough to end a session.
  // It has to have left the earlier request unanswered.
  for (const _ of [1, 2]) {
    pedirle();
    await llega(deTipo('control_response'));
  }
  assert.equal(sesiones.enVista()?.sesion, sesion);

  await pedirselo();
  await llega(ev => ev.subtype === 'init');
  // The session took up "Deja eso" and began a turn, so it does hear and must not be ended. Once
  // frozen, the same sequence gives true and the process ends.
  assert.equal(siNoOye(), false);
  colgarla();
  await pedirselo();
  assert.equal(siNoOye(), true);
  await llega(deTipo('varemo_fin'));

  await canales.abrirSesion();
  await canales.enviar('Otro papel');
  await llega(ev => ev.subtype === 'init');
  colgarla();
  // The first request goes unanswered and the second, a minute later, finds it so and ends the
  // session.
  pedirle();
  pedirle();
  await llega(deTipo('varemo_fin'));
  // Fue la persona: lo que hacía no sigue solo.
  assert.deepEqual([sesiones.quedoAMedias(trabajo), sesiones.seDetuvo(trabajo)], [false, true]);
});

test('lo que la Mac borra después de un puente no deja al asistente sin sus carpetas', async () => {
  const { canales, sesiones, ver } = abrir();
  ver(nuevaAuditoria());
  await canales.abrirSesion();
  const temporal = join(sesiones.enVista()!.sesion!.espera!, '..');
  // Lists folders alone, with their full paths, so the comparison shows exactly which one went
  // missing.
  const carpetas = () =>
    readdirSync(temporal, { recursive: true, withFileTypes: true })
      .filter(una => una.isDirectory())
      .map(una => join(una.parentPath, una.name));
  const antes = carpetas();
  // In seconds, as utimesSync expects. Five days is well past the "+3" that find is given below.
  const elViernes = Date.now() / 1000 - 5 * 24 * 60 * 60;
  // The folders are aged but the files in them are not. A folder therefore survives the second
  // find by having something inside; an empty one would be deleted, and the comparison would fail.
  for (const una of antes) utimesSync(una, elViernes, elViernes);
  for (const que of ['-type f -atime +3', '-type d -empty'])
    spawnSync('find', [temporal, ...que.split(' '), '-mtime', '+3', '-delete']);
  assert.deepEqual(carpetas(), antes);
  await sesiones.cerrarSesiones();
});

test('las fotos y lo largo le llegan enteros y en su orden, aunque estuviera trabajando', async () => {
  const trabajo = nuevaAuditoria();
  const foto = { type: 'base64', media_type: 'image/png', data: 'AAAA' } as const;
  const { canales, sesiones, ver, llega, dichos } = abrir({
    // Replaces the reading of attachments, so /x/estado.png need not exist. With no text it
    // supplies "Te mando esto.", which is how the message with the photo is recognised further
    // down.
    conAdjuntos: async (_, text) => ({
      contenido: [
        { type: 'text', text: text || 'Te mando esto.' },
        { type: 'image', source: foto },
      ],
    }),
  });
  ver(trabajo);
  await canales.abrirSesion();
  const antes = oido(casa).length;
  // 800 rows of 17 characters, some 13,600 in total, with quotes, tabs and line breaks that would
  // show any cutting or bad escaping.
  const largo = `Revisa estas partidas:\n${'"4521"\t$1,200.00\n'.repeat(800)}Fin`;
  await canales.enviar({ texto: 'Hazme el papel de bancos', visible: 'El papel' });
  await llega(ev => ev.subtype === 'init');
  const hora = Date.now();
  // The ids are made from hora + 1 to hora + 5, so their order doesn't depend on how many
  // milliseconds really pass between one call and the next.
  const enviar = (n: number, texto: string, adjuntos: string[] = []) =>
    canales.enviar({ texto, visible: texto, adjuntos, esperar: nuevoId(hora + n) });
  // Entre los dos no caben en lo que recibe al acabar un paso: van en dos.
  const medio = 'Son muchas. '.repeat(500).trim();
  // The first two can be read between steps. The photo goes to the end of the turn, and what
  // follows goes behind it: "Esa es la buena" is short, but if read earlier it would arrive before
  // the photo it talks about.
  assert.deepEqual(
    [
      await enviar(1, medio),
      await enviar(2, `${medio} Ya.`),
      await enviar(3, '', ['/x/estado.png']),
      await enviar(4, 'Esa es la buena'),
      await enviar(5, largo),
    ],
    [1, 2, 3, 4, 5].map(n => ({ espera: true, ...(n > 2 && { alFinal: true }) })),
  );
  assert.deepEqual((await llega(deTipo('result'))).varemo_soltados?.length, 3);
  await llega(deTipo('result'));
  // The + 1 skips "Hazme el papel de bancos". The first two came in through the hook during the
  // turn, and the three released ones through the input, each as a separate message and in the
  // order written.
  assert.deepEqual(oido(casa).slice(antes + 1), [
    { texto: medio, por: 'gancho', fotos: 0 },
    { texto: `${medio} Ya.`, por: 'gancho', fotos: 0 },
    { texto: 'Te mando esto.', por: 'entrada', fotos: 1 },
    { texto: 'Esa es la buena', por: 'entrada', fotos: 0 },
    { texto: largo, por: 'entrada', fotos: 0 },
  ]);
  const personas = dichos(trabajo).filter(d => d.startsWith('persona'));
  assert.equal(personas[3], 'persona: ', 'unos archivos sin texto también quedan en el chat');
  await sesiones.cerrarSesiones();
});

test('lo que quedó en la caja, o esperaba sin leerse, vuelve con sus archivos', async () => {
  const trabajo = nuevaAuditoria();
  const { canales, sesiones, ver, llega } = abrir();
  ver(trabajo);
  await canales.abrirSesion();
  // Keeps the turn open, so that the next message stays waiting until the process is killed.
  await canales.enviar({ texto: 'No me contestes', visible: 'No me contestes' });
  await llega(ev => ev.subtype === 'init');
  const id = nuevoId();
  await canales.enviar({ texto: 'Va', visible: '', adjuntos: ['/x/a.pdf'], esperar: id });
  const enLaCaja = { texto: 'A medias', archivos: ['/x/b.pdf'] };
  await canales.guardarEscrito({ trabajo, cajas: [enLaCaja], esperan: [id] });
  sesiones.enVista()!.sesion!.matar();
  await llega(deTipo('varemo_fin'));
  // A second application over the same casa, as when the program is opened again: what it knows
  // about this audit has to come from what the first one left saved.
  const vuelta = abrir();
  vuelta.ver(trabajo);
  // The file from the box comes first and the waiting message's after it. That message had an
  // empty visible, so its "Va" adds nothing to the text the person gets back.
  assert.deepEqual(await vuelta.canales.loEscrito(trabajo), {
    texto: 'A medias',
    archivos: ['/x/b.pdf', '/x/a.pdf'],
  });
});

test('con el archivo de lo que esperaba dañado, el asistente abre igual y lo dice una vez', async () => {
  const trabajo = nuevaAuditoria();
  // Ni siquiera es un archivo.
  mkdirSync(join(trabajo, '_control', 'en_espera.json'));
  const { canales, ver, llega, dichos } = abrir();
  ver(trabajo);
  await canales.abrirSesion();
  await canales.enviar({ texto: 'Hola', visible: 'Hola' });
  await llega(deTipo('result'));
  // The warning precedes the person's first message, and the rest must not repeat it.
  const [aviso, mio, ...resto] = dichos(trabajo);
  assert.match(aviso!, /^asistente: .*está dañado: lo aparté/);
  assert.equal(mio, 'persona: Hola');
  assert.ok(resto.every(uno => !uno.includes('dañado')));
});

test('una auditoría que trabaja sigue por detrás y se retoma; si muere, lo que esperaba queda en su chat', async () => {
  const [una, otra] = [nuevaAuditoria(), nuevaAuditoria()];
  const { canales, sesiones, ver, llega, eventos, dichos } = abrir();
  ver(una);
  await canales.abrirSesion();
  await canales.enviar({ texto: 'No me contestes', visible: 'No me contestes' });
  await llega(ev => ev.subtype === 'init');
  const id = nuevoId();
  const texto = 'Sobre bancos: otra cosa';
  await canales.enviar({ texto, visible: 'Otra cosa', esperar: id });

  assert.equal((await canales.antesDeCambiar(otra)).trabaja, true);
  ver(otra);
  await canales.abrirSesion();
  // Marks where the second audit's events begin. From here on nothing of the first may reach the
  // page, even though it is still working behind.
  const antes = eventos.length;
  await canales.enviar('Hola');
  await llega(deTipo('result'));
  assert.ok(eventos.slice(antes).every(ev => !JSON.stringify(ev).includes('No me contestes')));
  assert.equal(sesiones.asistentes.detras().length, 1);

  ver(una);
  const vuelta = await canales.abrirSesion();
  assert.ok(vuelta);
  assert.ok(vuelta.retomada && vuelta.ocupada && vuelta.eventos[0]?.varemo_t);
  // It comes back with visible and texto apart: the first is what the person saw, the second what
  // the assistant is to receive.
  assert.deepEqual(vuelta.esperando, [
    { id, visible: 'Otra cosa', texto, adjuntos: [], alFinal: false },
  ]);
  // La otra no trabajaba: se cerró al dejarla.
  await sesiones.asistentes.de(otra)?.termino;
  assert.equal(sesiones.asistentes.de(otra), null);

  // With no audit in view, the death of this one has no page to handle it. What was waiting must
  // still end up in its chat, in the wording the person saw.
  ver(null);
  const entrada = sesiones.asistentes.de(una)!;
  entrada.sesion!.matar();
  await entrada.termino;
  assert.deepEqual(dichos(una), ['persona: No me contestes', 'persona: Otra cosa']);
  await sesiones.cerrarSesiones();
});

test('lo vedado no se lee: ni por una liga, ni con otras mayúsculas, ni con puntos', async () => {
  const trabajo = nuevaAuditoria();
  const vedada = join(casa.raiz, 'Carpeta del Cliente');
  mkdirSync(vedada);
  writeFileSync(join(vedada, 'nomina.txt'), 'secreto');
  writeFileSync(join(trabajo, 'notas.txt'), 'a la vista');
  symlinkSync(vedada, join(trabajo, 'liga'));
  // One entry ends in a slash and the other is a pattern, so both ways of writing what is
  // forbidden are covered.
  const { canales, sesiones, ver, llega } = abrir({ vedado: [`${vedada}/`, '**/*.llave'] });
  ver(trabajo);
  await canales.abrirSesion();
  const leer = async (ruta: string) => {
    await canales.enviar(`lee ${ruta}`);
    // The outcome of a tool arrives in an event of type user, ahead of the turn's result. Both are
    // consumed, so the next reading doesn't pick up leftovers of this one.
    const [resultado] = resultados(await llega(deTipo('user')));
    await llega(deTipo('result'));
    const [texto] = textoDelResultado(resultado!).split('. ');
    return { niega: Boolean(resultado!.is_error), texto };
  };
  assert.deepEqual(await leer('notas.txt'), { niega: false, texto: 'a la vista' });
  // The same file by several routes. In the third, "liga/.." cancels out as text and leaves the
  // folder next to the audit. banco.llave was never created: it is denied by its name, before
  // anyone checks that it exists.
  for (const ruta of [
    join(vedada, 'nomina.txt'),
    join(trabajo, 'liga', 'nomina.txt'),
    'liga/../../Carpeta del Cliente/./nomina.txt',
    `${trabajo}/../Carpeta del Cliente/nomina.txt`,
    join(casa.raiz, 'CARPETA del cliente', 'nomina.txt'),
    'banco.llave',
  ])
    assert.deepEqual(
      await leer(ruta),
      { niega: true, texto: 'Eso no se puede leer desde esta sesión' },
      ruta,
    );
  await sesiones.cerrarSesiones();

  // Buscar desde más arriba también lo leería.
  const busca = (tool_name: string, tool_input: object) =>
    spawnSync('python3', [join(RAIZ, 'plugin/hooks/vedado.py')], {
      input: JSON.stringify({ tool_name, tool_input, cwd: trabajo }),
      env: { ...process.env, VAREMO_VEDADO: JSON.stringify([vedada]) },
    }).stdout.length > 0;
  // Without a path, Grep starts in the audit, which is allowed. From ".." it would cover
  // casa.raiz, where the forbidden folder is. The last pattern reaches that folder without naming
  // it in full.
  assert.deepEqual(
    [
      busca('Grep', {}),
      busca('Grep', { path: '..' }),
      busca('Glob', { pattern: '**/*.md' }),
      busca('Glob', { pattern: '../Carpeta d*/*' }),
    ],
    [false, true, false, true],
  );
});

test('un renglón de 10 MB, uno que no es JSON y un evento desconocido pasan sin daño', async () => {
  const trabajo = nuevaAuditoria();
  const { canales, sesiones, ver, llega, eventos, dichos } = abrir();
  ver(trabajo);
  await canales.abrirSesion();
  await canales.enviar('Manda ruido y dime cómo vamos');
  await llega(deTipo('result'));
  assert.ok(!dichos(trabajo).join().includes('No response'), 'no es una respuesta');
  assert.ok(eventos.some(deTipo('novedad')));
  // The page receives the 10 million characters whole, but the state kept for the session must
  // stay under 100,000: the huge line passes through and is not stored there.
  assert.ok(eventos.some(ev => String(ev.message?.content).length === 10_000_000));
  assert.ok(JSON.stringify(sesiones.asistentes.estado(trabajo)).length < 100_000);
  await canales.enviar('Hola');
  assert.match(String((await llega(deTipo('result'))).result), /^Hola/);
  await sesiones.cerrarSesiones();
});

test('si el chat no se puede guardar el mensaje llega, y queda en él en cuanto se puede', async () => {
  const trabajo = nuevaAuditoria();
  const { canales, sesiones, ver, llega, dichos } = abrir();
  ver(trabajo);
  await canales.abrirSesion();
  // A folder where the chat file should be makes writing fail, whatever the user's permissions.
  // Removing it later with rmdirSync also requires that nothing was put inside.
  mkdirSync(guardado.ruta(trabajo));
  await canales.enviar({ texto: 'Hola', visible: 'Hola' });
  await llega(deTipo('result'));
  assert.equal(sesiones.trabajo().sinGuardar, true, 'al salir se pregunta');
  assert.match((await llega(deTipo('varemo_disco'))).varemo_sin_guardar!, /No se pudo usar/);
  rmdirSync(guardado.ruta(trabajo));
  await canales.enviar({ texto: 'Hola otra vez', visible: 'Hola otra vez' });
  await llega(deTipo('result'));
  assert.equal(await asentado(join(trabajo, '_control')), true);
  assert.equal(sesiones.trabajo().sinGuardar, false);
  assert.equal((await llega(deTipo('varemo_disco'))).varemo_sin_guardar, null);
  await sesiones.cerrarSesiones();
  assert.equal(await asentado(join(trabajo, '_control')), true);
  const renglones = readFileSync(guardado.ruta(trabajo), 'utf8').split('\n').filter(Boolean);
  const quienes = renglones.map(renglon => JSON.parse(renglon).quien);
  // Drops a row when the previous one has the same author, since an answer may take several. What
  // remains shows that the first exchange, held while the disk failed, was written ahead of the
  // second.
  assert.deepEqual(
    quienes.filter((quien, i) => quien !== quienes[i - 1]),
    ['persona', 'asistente', 'persona', 'asistente'],
  );
  assert.ok(dichos(trabajo).includes('persona: Hola otra vez'));
});

test('lo que sale mal del lado de Claude se cuenta en palabras llanas, y la sesión puede seguir', async () => {
  const trabajo = nuevaAuditoria();
  const acepto: (boolean | null)[] = [];
  const { canales, sesiones, ver, llega, dichos } = abrir({
    alContestar: ev => acepto.push(aceptoLaCuenta(ev)),
  });
  ver(trabajo);
  await canales.abrirSesion();
  // The last column says whether the work counts as left halfway. When it no longer fits it does
  // not: the same request would fail again, and the person has to split it.
  for (const [texto, dice, sePasa] of [
    ['Pierde la conexión', /se quedó sin internet/, true],
    ['Llega al límite', /se acabó tu límite/, true],
    ['Ya no le cabe', /en partes más chicas/, false],
    ['Claude está muy ocupado', /en un momento/, true],
    ['Se sale de la cuenta', /Conéctala otra vez/, true],
  ] as const) {
    await canales.enviar(texto);
    assert.match((await llega(ev => Boolean(ev.varemo_aviso))).varemo_aviso!, dice);
    assert.equal((await llega(deTipo('result'))).is_error, true);
    assert.equal(sesiones.quedoAMedias(trabajo), sePasa, texto);
  }
  assert.ok(!dichos(trabajo).some(d => d.startsWith('asistente')));
  // Una herramienta que nadie le permitió se le niega, y el turno sigue.
  await canales.enviar('usa WebFetch');
  const { permission_denials: negadas } = await llega(deTipo('result'));
  assert.deepEqual(negadas, [{ tool_name: 'WebFetch', tool_input: {} }]);
  assert.equal(sesiones.quedoAMedias(trabajo), false);
  // null means the event says nothing about the account. Without those, two remain: the rejection
  // and the first later answer that proves it works again.
  const supo = acepto.filter(uno => uno !== null);
  assert.deepEqual(supo, [false, true], 'la rechazó, y volvió a contestar con ella');
  await canales.enviar('Truena a la mitad');
  const fin = await llega(deTipo('varemo_fin'));
  assert.equal(sesiones.quedoAMedias(trabajo), true);
  assert.equal(fin.codigo, null);
  assert.equal(await canales.enviar('¿Sigues?'), false);
  // La que se abre sola para seguir, la página la vuelve a tomar.
  assert.equal(await sesiones.abrirSola(trabajo), true);
  await llega(deTipo('varemo_abierta'));
  const vuelta = await canales.abrirSesion();
  assert.ok(vuelta);
  assert.deepEqual([vuelta.retomada, vuelta.aMedias], [true, true]);
  await sesiones.cerrarSesiones();
});

test('mientras no se reciba lo que trae una auditoría, su asistente no abre, y se dice por qué', async () => {
  let falta = true;
  const app = abrir({
    async recibir() {
      if (falta) throw new FallaDeCarpeta('Espera a que acabe de copiarse.');
    },
  });
  app.ver(nuevaAuditoria());
  await assert.rejects(app.canales.abrirSesion() as Promise<unknown>, /acabe de copiarse/);
  // The same application is asked again, so this also shows that the earlier failure isn't
  // remembered.
  falta = false;
  assert.ok(await app.canales.abrirSesion());
  await app.sesiones.cerrarSesiones();
});

test('donde no corren los ganchos que la cuidan, la sesión se cierra sin abrir nada y dice por qué', async () => {
  const trabajo = nuevaAuditoria();
  writeFileSync(join(trabajo, 'nota.md'), 'Lo del cliente');
  const entorno = { ...sistemaDePrueba(casa).entorno, VAREMO_SUPLENTE_FALLA: 'sin_ganchos' };
  const { canales, sesiones, ver, llega, eventos } = abrir({ entorno: () => entorno });
  ver(trabajo);
  await canales.abrirSesion();
  await canales.enviar('lee nota.md');
  await llega(deTipo('varemo_fin'));
  const avisos = eventos.flatMap(ev => ev.varemo_aviso ?? []);
  assert.equal(avisos.length, 1);
  assert.match(avisos[0]!, /no pudo poner los candados/);
  // The absence of tool results proves that nota.md was not opened. Nor is the work left as
  // halfway, so it would not be taken up again on its own.
  assert.ok(!eventos.some(ev => resultados(ev).length > 0));
  assert.equal(sesiones.quedoAMedias(trabajo), false);
});

test('si Claude Code se cierra apenas abre, el chat lo dice y la bitácora cuenta de qué se quejó', async () => {
  const trabajo = nuevaAuditoria();
  const suplente = join(casa.raiz, 'no_abre.mjs');
  // It waits for the first input before complaining and exiting, so the failure comes once there
  // is something to send.
  const guion =
    "process.stdin.once('data', () => {\n  console.error('error: unknown option');\n  process.exit(1);\n});";
  writeFileSync(suplente, `#!/usr/bin/env node\n${guion}\n`, { mode: 0o755 });
  const anotado: string[] = [];
  const { canales, ver, llega } = abrir({
    sistema: sistemaDePrueba({ ...casa, suplente }),
    anotar: texto => void anotado.push(texto),
  });
  ver(trabajo);
  await canales.abrirSesion();
  await canales.enviar('Hola');
  assert.match(
    (await llega(ev => Boolean(ev.varemo_aviso))).varemo_aviso!,
    /se cerró apenas abrió/,
  );
  await llega(deTipo('varemo_fin'));
  assert.deepEqual(anotado, ['claude code: se cerró (1): error: unknown option']);
});
