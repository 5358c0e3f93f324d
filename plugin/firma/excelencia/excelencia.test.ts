/*
 * Four scenarios run the Python programs against a throwaway audit folder and check what they
 * answer, what they leave on disk and what the combined view shows. One helper builds the folder
 * from a short table of papers and returns closures that run a program, read a control file,
 * record a judgement or mark a paper as redone. The state lives in JSON files that the programs
 * read and rewrite, so each scenario is one ordered story: an assertion often depends on the
 * record, pending item or number left by the calls before it. Several checks also run inline
 * Python to reach functions directly.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';
import type { Dicho } from '../de-prueba.ts';

// Cada riesgo se anota en una frase, con su punto.
const RIESGO = { riesgo: 'Reconocimiento de ingresos.' };
const APROBADO = { aprobacion: { quien: 'Ana', fecha: '2026-10-01T18:00:00.000Z' } };

/** Cada papel con su estado; los terminados, con su entrega. */
function auditoria(papeles: Record<string, [estado: string, mas?: object]>) {
  // Each call gets its own folder, so pending numbers start again from P1 in every test that opens
  // one.
  const casa = carpetaPasajera();
  const cwd = join(casa, 'auditoria');
  // Paths are relative to the outer folder, not to the audit folder inside it. Strings are written
  // as they are and anything else as JSON.
  const dejar = (ruta: string, dicho: string | object) => {
    mkdirSync(join(casa, ruta, '..'), { recursive: true });
    writeFileSync(join(casa, ruta), typeof dicho === 'string' ? dicho : JSON.stringify(dicho));
  };
  const espejos = { cliente: join(casa, 'copias') };
  dejar('copias/archivos/Ventas/Notas de enero.xlsx', 'x');
  // This file exists but sits two levels above `copias/archivos`, where the client's documents are
  // looked up, so a later refusal of `../../secreto.txt` can't be blamed on a missing file.
  dejar('secreto.txt', 'x');
  dejar('auditoria/_control/alta.json', { empresa: 'Añil', ejercicios: { 2026: { espejos } } });
  const suyos = Object.entries(papeles).map(([nombre, [estado, mas]]) => {
    const entrega = `entregas/${nombre} (AGENTE).md`;
    // The delivery and its run record are written whatever the paper's state, so an unfinished
    // paper is refused for its state and not for lacking a file.
    dejar(`auditoria/${entrega}`, `Se contó ${nombre}.`);
    dejar(`auditoria/_control/corridas/${nombre}/estado.json`, {
      id: nombre,
      ejercicio: '2026',
      entrega: [entrega],
    });
    // `mas` is spread last so a test can override the defaults. Passing `corrida: undefined`
    // removes the run altogether, because JSON.stringify drops undefined keys.
    return { rubro: '800', nombre, estado, corrida: nombre, ...mas };
  });
  // This rewrites the whole file from the objects in memory, so whatever the programs had changed
  // in it on disk is lost.
  const guardar = () =>
    dejar('auditoria/_control/avance.json', {
      version: 1,
      ejercicios: { 2026: { rubros: [{ clave: '800', nombre: 'Ingresos' }], papeles: suyos } },
    });
  guardar();
  assert.equal(programa('sellos.py', ['recibir'], { cwd }).falla, null);
  const correr = (que: string, ...args: string[]) => programa(`${que}.py`, args, { cwd });
  return {
    cwd,
    correr,
    leer: (nombre: string): Dicho =>
      JSON.parse(readFileSync(join(cwd, '_control', `${nombre}.json`), 'utf8')),
    // Recording takes two steps: `encargo` hands out the version of the paper, and `anotar` sends
    // it back with the judgement. `dicho` is spread last, so a test can send a stale version on
    // purpose.
    anotar: (que: string, papel: string, dicho: object) => {
      const encargo = correr(que, 'encargo', '--rubro=800', `--papel=${papel}`);
      const suyo = { rubro: '800', papel, version: encargo.dicho?.version, ...dicho };
      // A refusal at the first step is returned as the result, so callers check `falla` the same
      // way whichever step refused.
      return encargo.falla
        ? encargo
        : programa(`${que}.py`, ['anotar', '--desde', '-'], { cwd, entrada: suyo });
    },
    visor: (): Dicho => correr('calendario', 'visor').dicho.excelencia,
    /** Como queda al hacerse otra vez. */
    otraVez(nombre: string) {
      const suyo = suyos.find(uno => uno.nombre === nombre)!;
      // Only the run id changes: 'Corte' becomes 'Corte 2', then 'Corte 2 2'. Saving also restores
      // the state given at the start, so a paper sent back as `por_corregir` is `listo` again.
      suyo.corrida += ' 2';
      guardar();
    },
  };
}

const ENTENDIO = { entiende: true, hizo: 'Se vio todo', salio: 'Nada', concluyo: 'Está bien' };
const NO = { entiende: false, falta: ['la conclusión: no dice qué pasó con los $1,200'] };

test('lo que no se entiende desde fuera regresa con lo que le faltó; uno aprobado se queda, y se le dice al encargado', () => {
  const { cwd, anotar, correr, visor, leer, otraVez } = auditoria({
    Corte: ['listo', RIESGO],
    Notas: ['revisado', { ...RIESGO, ...APROBADO }],
    Caja: ['listo'],
    Empezado: ['elaborando', RIESGO],
  });
  const esperan = () =>
    visor().lector.tocan.map((uno: Dicho) => `${uno.papel}: ${uno.motivo}`) as string[];
  // Caja is finished but has no risk, and Empezado has a risk but is unfinished, so neither is
  // waiting for a reader.
  assert.deepEqual(esperan(), ['Corte: riesgo', 'Notas: riesgo']);
  assert.equal(correr('lector', 'pedir', '--rubro=800', '--papel=Caja', '--quien=Eva').falla, null);
  // A paper without a risk still joins the queue when someone asks for it, here in third place and
  // with the name of who asked.
  assert.equal(visor().lector.tocan[2].razon, 'lo pidió Eva');

  const entregado = `from asistente.servidores.papeles import leer_entregado
print(leer_entregado({"rubro": "800", "papel": "Caja"}))`;
  assert.match(python(['-c', entregado], { cwd }).salida, /Se contó Caja\./);
  assert.match(anotar('lector', 'Empezado', ENTENDIO).falla!, /todavía no está terminado/);
  assert.match(anotar('lector', 'Caja', { ...ENTENDIO, version: 'otra' }).falla!, /cambió desde/);
  assert.match(anotar('lector', 'Caja', { entiende: false }).falla!, /qué le faltó/);
  // `hizo` is present, so the complaint moves on to the next missing answer, `salio`.
  assert.match(anotar('lector', 'Caja', { entiende: true, hizo: 'Algo' }).falla!, /qué salió/);
  assert.deepEqual(anotar('lector', 'Caja', ENTENDIO).dicho, { ok: true });
  // The same verdict has two outcomes: Corte isn't approved and goes back, while Notas is
  // approved, stays put and opens a pending item.
  assert.deepEqual(anotar('lector', 'Corte', NO).dicho, { ok: true, regreso: true });
  assert.deepEqual(anotar('lector', 'Notas', NO).dicho, { ok: true, pendiente: 'P1' });
  // Leído otra vez, al encargado no se le repite.
  assert.deepEqual(anotar('lector', 'Notas', NO).dicho, { ok: true, pendiente: 'P1' });

  const [corte, notas] = leer('avance').ejercicios[2026].papeles;
  // What was missing comes back with its first letter capitalised, and `corregir_desde` keeps the
  // run that was read, 'Corte'.
  assert.deepEqual(
    [corte.estado, corte.corregir[0].que, corte.corregir_desde, notas.estado],
    ['por_corregir', 'La conclusión: no dice qué pasó con los $1,200', 'Corte', 'revisado'],
  );
  // The rest pattern gathers the remaining counters, so the exact comparison below also fails if a
  // new key appears.
  const { lecturas, tocan, ...cuantas } = visor().lector;
  assert.deepEqual(
    lecturas.map((una: Dicho) => [una.papel, una.entiende, una.regreso, una.estado_papel]),
    [
      ['Corte', false, true, 'por_corregir'],
      ['Notas', false, null, 'revisado'],
      ['Caja', true, null, 'listo'],
    ],
  );
  assert.deepEqual(tocan, []);
  assert.deepEqual(cuantas, { se_entendio: 1, no_se_entendio: 2, sin_lector: 0, veces: 0.25 });
  otraVez('Corte');
  // The new run no longer matches the one that was read, so Corte waits again, now as corrected
  // instead of for its risk. Notas and Caja keep their runs and stay out.
  assert.deepEqual(esperan(), ['Corte: corregido']);
  // Al cerrarlo, el asistente no dice otra cosa de la que decidió Ana.
  const suya = { quien: 'Ana', eleccion: 'platicado', texto: 'Que lo diga la sumaria' };
  const contesta = ['contestar', '--id=P1', '--desde=-'];
  const { respuesta } = programa('pendientes.py', contesta, { cwd, entrada: suya }).dicho;
  // `--hasta` carries the date of the answer just recorded, so answering has to come before
  // closing.
  const cierra = ['--id=P1', `--hasta=${respuesta.fecha}`, '--texto=No hace falta decirlo'];
  assert.equal(correr('pendientes', 'cerrar', ...cierra).falla, null);
  const deNotas = visor().lector.lecturas.find((una: Dicho) => una.papel === 'Notas');
  assert.deepEqual(deNotas.seguimiento, { atendido: 'Se resolvió en P1: Que lo diga la sumaria' });
});

test('lo que contradice una conclusión importante le llega al encargado una vez, con un documento que sí está', () => {
  const { anotar, correr, visor, otraVez, cwd } = auditoria({
    Corte: ['listo', RIESGO],
    Garantías: ['listo'],
    Caja: ['listo'],
  });
  const grados = { incertidumbre: 'alta', complejidad: 'baja', subjetividad: 'alta' };
  const juicio = {
    riesgo: 'Estimación de garantías.',
    estimacion: grados,
    papeles: [{ rubro: '800', papel: 'Garantías' }],
  };
  const guion = `import json, sys
from pathlib import Path
from expediente import riesgos
riesgos.anotar(Path("."), "2026", json.loads(sys.argv[1]))`;
  assert.equal(python(['-c', guion, JSON.stringify(juicio)], { cwd }).codigo, 0);
  const { faltan, final } = visor().abogado;
  // The reasons quote each risk in lower case and without its final full stop. Corte comes in
  // through its own risk, Garantías through the judgement recorded above, and Caja through
  // neither.
  assert.deepEqual(
    [final, ...faltan.map((una: Dicho) => una.por_que)],
    [
      false,
      'cubre un riesgo significativo (reconocimiento de ingresos)',
      'es de un área de juicio (estimación de garantías)',
    ],
  );

  const fuente = { carpeta: 'cliente', ruta: 'Ventas/Notas de enero.xlsx', lugar: 'renglón 4' };
  const hallazgo = { conclusion: 'Está completo', evidencia: 'Se devolvió en enero', fuente };
  const hallar = (...hallazgos: object[]) =>
    anotar('abogado', 'Corte', { revisado: 'Las notas de enero', hallazgos });
  const fuera = { carpeta: 'cliente', ruta: '../../secreto.txt' };
  assert.match(hallar({ ...hallazgo, peso: 'cambia', fuente: fuera }).falla!, /No está/);
  // A finding that doesn't change the conclusion must say what explains it, so without `como` it
  // is refused.
  assert.match(hallar({ ...hallazgo, peso: 'no_cambia' }).falla!, /qué lo explica/);
  const explicado = { ...hallazgo, peso: 'no_cambia', como: 'Es otra venta' };
  const otro = { ...explicado, fuente: { ...fuente, lugar: 'renglón 9' } };
  const cambia = { ...hallazgo, peso: 'cambia' };
  // Two findings go in but only one pending item comes out: the explained one opens none.
  assert.deepEqual(hallar(otro, cambia).dicho.pendientes, ['P1']);
  // Su pendiente cupo en el disco y lo suyo no: pedido otra vez, es el mismo.
  rmSync(join(cwd, '_control/abogado.json'));
  // The record was deleted, so the repeated P1 has to be recognised from something other than
  // `abogado.json`.
  assert.deepEqual(hallar(otro, cambia).dicho.pendientes, ['P1']);
  assert.deepEqual(anotar('abogado', 'Garantías', { revisado: 'Todo' }).dicho.pendientes, []);

  const { hallazgos, sin_hallazgos, abiertos } = visor().abogado;
  // The finding that changes the conclusion is listed first although it was sent second, and the
  // source is cut down to its file name.
  assert.deepEqual(
    hallazgos.map((uno: Dicho) => [uno.peso, uno.fuente, uno.lugar, uno.seguimiento]),
    [
      ['cambia', 'Notas de enero.xlsx', 'renglón 4', { pendiente: 'P1' }],
      ['no_cambia', 'Notas de enero.xlsx', 'renglón 9', {}],
    ],
  );
  assert.deepEqual([sin_hallazgos[0].papel, abiertos], ['Garantías', 1]);

  // El papel se hace otra vez: lo abierto sigue a la vista y hay que buscar de nuevo, sin repetir el pendiente.
  otraVez('Corte');
  const despues = visor().abogado;
  // Of the two findings only the one with P1 still open remains; the explained one goes with the
  // old run.
  assert.deepEqual([despues.hallazgos.length, despues.faltan[0].papel], [1, 'Corte']);
  assert.deepEqual(hallar(cambia).dicho.pendientes, ['P1']);
  // Del mismo renglón, otra cosa: cada una con su pendiente, también la siguiente vez.
  const debilita = { ...cambia, evidencia: 'Sin firma de recibido', peso: 'debilita' };
  for (const _ of [1, 2]) assert.deepEqual(hallar(cambia, debilita).dicho.pendientes, ['P1', 'P2']);
  assert.equal(correr('pendientes', 'cerrar', '--id=P1', '--texto=Se corrigió').falla, null);
  // The closed finding comes after the open one, P2, hence the last position.
  const cerrado = visor().abogado.hallazgos.at(-1);
  assert.deepEqual(cerrado.seguimiento, { atendido: 'Se resolvió en P1: Se corrigió' });
  // Ya resuelto, el papel nuevo se sigue contradiciendo: se le dice otra vez, y una sola.
  otraVez('Corte');
  // P1 is closed, so the same contradiction gets P3, while P2 is still open and is reused. The
  // second round checks that P3 isn't duplicated.
  for (const _ of [1, 2]) assert.deepEqual(hallar(cambia, debilita).dicho.pendientes, ['P3', 'P2']);
  // Lo que sólo pedía más evidencia ahora cambiaría la conclusión: eso no se le ha dicho.
  const peor = { ...cambia, evidencia: 'El cliente dice que nunca la recibió' };
  assert.deepEqual(hallar(cambia, peor).dicho.pendientes, ['P3', 'P4']);
});

test('un supuesto sigue abierto hasta que un documento lo confirma o se descarta', () => {
  const { cwd, correr, leer, visor } = auditoria({ Corte: ['listo'] });
  const suponer = (dicho: object) => {
    const guion = `import json, sys
from pathlib import Path
from expediente import supuestos
print(supuestos.anotar(Path("."), "2026", json.loads(sys.argv[1])))`;
    // Only the last line of output counts: the id when it is recorded, or the complaint when it is
    // refused.
    return python(['-c', guion, JSON.stringify(dicho)], { cwd })
      .salida.trim()
      .split('\n')
      .at(-1);
  };
  const delPapel = { rubro: '800', papel: 'corte', que: 'Supuse que el precio es el de la lista' };
  assert.equal(suponer({ ...delPapel, confirmaria: 'La lista de precios' }), 'U1');
  // The same sentence on the same paper returns the existing id, even without `confirmaria`.
  assert.equal(suponer(delPapel), 'U1');
  assert.equal(suponer({ tema: 'Empresa en funcionamiento', que: 'supuse que hay crédito' }), 'U2');
  assert.match(suponer({ que: 'Supuse algo' })!, /de qué papel es/);

  const confirmar = (ruta: string) =>
    correr(
      'supuestos',
      'confirmar',
      '--id=U1',
      '--que=La trae',
      '--carpeta=cliente',
      `--ruta=${ruta}`,
    );
  // The failed attempt must leave U1 open, since the next call confirms it.
  assert.match(confirmar('Otro.xlsx').falla!, /No está/);
  // Por su nombre basta, si es el único que se llama así.
  assert.equal(confirmar('Notas de enero.xlsx').falla, null);
  assert.match(confirmar('Ventas/Notas de enero.xlsx').falla!, /ya no está abierto/);
  const { supuestos, sin_confirmar_como, markdown } = visor().supuestos;
  const { cierre } = correr('supuestos', 'ver').dicho[0];
  assert.equal(cierre.fuente.ruta, 'Ventas/Notas de enero.xlsx');
  // The paper was given as 'corte' and is shown under its listed name, 'Corte'. The count of 1 is
  // U2, which never said what would confirm it.
  assert.deepEqual(
    [supuestos[0].papel, supuestos[0].estado, supuestos[0].cierre.que, sin_confirmar_como],
    ['Corte', 'confirmado', 'La trae (Notas de enero.xlsx)', 1],
  );
  assert.match(
    markdown,
    /^# Lo que se supuso sin evidencia, ejercicio 2026\n\n## Empresa en.*\n\nSupuse que hay/,
  );
  assert.equal(correr('supuestos', 'markdown', '--docx', join(cwd, 'a.docx')).falla, null);
  // A .docx is a ZIP archive, and those begin with the bytes 'PK'.
  assert.equal(readFileSync(join(cwd, 'a.docx')).subarray(0, 2).toString(), 'PK');
  // Ese documento no lo confirmaba: se descarta, y lo que se sigue suponiendo queda abierto.
  const descartar = () => correr('supuestos', 'descartar', '--id=U1', '--razon=Es de otro año');
  // While U1 is confirmed, repeating the assumption still returns U1; once it is discarded, the
  // same words open U3.
  assert.equal(suponer(delPapel), 'U1');
  assert.equal(descartar().falla, null);
  assert.match(descartar().falla!, /ya no está abierto/);
  assert.equal(suponer(delPapel), 'U3');
  // El socio sacó ese papel del alcance: lo que se supuso en él ya no espera nada.
  const avance = leer('avance');
  const [corte] = avance.ejercicios[2026].papeles.splice(0, 1);
  avance.ejercicios[2026].fuera = { '800/corte': corte };
  // Written straight to disk, because the helper's own save would put Corte back among the papers.
  writeFileSync(join(cwd, '_control/avance.json'), JSON.stringify(avance));
  const quedan = visor().supuestos.supuestos.map((uno: Dicho) => uno.id);
  // U3 was open on the removed paper and disappears; U1, already discarded, and U2, tied to no
  // paper, remain.
  assert.deepEqual(quedan, ['U1', 'U2']);
});

test('lo de un papel que lleva otra compu se ve con quién lo tiene, y aquí no se encarga', () => {
  const { cwd, anotar } = auditoria({
    Corte: ['espera', { ...RIESGO, de_otra: 'norte', corrida: undefined }],
    Notas: ['espera', { ...RIESGO, de_otra: 'norte', corrida: undefined }],
  });
  assert.match(anotar('lector', 'Corte', ENTENDIO).falla!, /lo lleva otra compu/);
  const alla = (nombre: string) => ({ rubro: '800', nombre, estado: 'listo', corrida: nombre });
  // Only Notas has been read on the other computer, so Corte should still be waiting for a reader.
  const leida = { rubro: '800', papel: 'Notas', corrida: 'Notas', ...ENTENDIO };
  const supuesto = { id: 'U1', que: 'Supuse', estado: 'abierto' };
  const deCorte = { ...supuesto, id: 'U2', rubro: '800', papel: 'Corte' };
  const otra = {
    ejercicio: '2026',
    persona: 'Eva',
    nombre_compu: 'Norte',
    papeles: [alla('Corte'), alla('Notas')],
    excelencia: { lector: [leida], supuestos: [supuesto, deCorte] },
  };
  // `las_demas` is replaced before `excelencia` is imported, so the replacement holds even where
  // the name is copied at import. The lambda looks up `otra` when called, so reassigning it
  // changes the third view. The closed file is set only in memory on the first `Caso`, which is
  // why the last view builds a new one.
  const guion = `import json, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from equipo.entre_compus.sin_acceso import lo_que_queda
otra = json.loads(sys.argv[1])
papeles.las_demas = lambda *_: [otra]
from firma import excelencia
from firma.caso import Caso
caso = Caso(Path("."), "2026", date.today())
vista = excelencia.ver(caso).datos
vars(caso)["avance"] = {**caso.avance, "legajo": {"cerrado": "2027-05-01"}}
cerrada = excelencia.ver(caso).datos
otra = lo_que_queda(Path("."), otra, [])
print(json.dumps([vista, cerrada, excelencia.ver(Caso(Path("."), "2026", date.today())).datos]))`;
  const { salida } = python(['-c', guion, JSON.stringify(otra)], { cwd });
  const [vista, cerrada, yaNoEntra] = JSON.parse(salida.trim().split('\n').at(-1)!);
  const { lector, abogado, supuestos } = vista;
  const deEva = { persona: 'Eva', nombre_compu: 'Norte' };
  const suyos = [lector.lecturas[0], lector.tocan[0], abogado.faltan[1], supuestos.supuestos[0]];
  assert.deepEqual(
    suyos.map(uno => [uno.papel, uno.de_otra]),
    [
      ['Notas', deEva],
      ['Corte', deEva],
      ['Notas', deEva],
      [undefined, deEva],
    ],
  );
  assert.deepEqual(
    [cerrada.lector.tocan, cerrada.abogado],
    [[], null],
    'con el legajo cerrado ya nadie los revisa',
  );
  // El papel que nadie le aprobó se hace otra vez: lo que supuso en él ya no lo confirma nadie.
  const quedan = yaNoEntra.supuestos.supuestos.map((uno: Dicho) => [uno.id, uno.de_otra]);
  // U2 belonged to Corte, finished but not approved, and goes with it. U1 has no paper, so it
  // stays, marked as out of reach.
  assert.deepEqual(quedan, [['U1', { ...deEva, sin_acceso: true }]]);
});
