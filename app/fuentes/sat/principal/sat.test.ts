/*
 * Exercises crearSat with a fake program runner, checking what it runs, writes and announces. The
 * first test is one long story over two jobs, /a and /b: choosing files, refusals, a download held
 * open, stopping it, its end, and a later failed start; flags flipped between steps decide how the
 * fake answers, so the order matters. The second checks that removing what was downloaded waits
 * for a list search already under way.
 */
import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Fin } from '../comun/registros.ts';
import { crearSat } from './crear.ts';

const DE = 'CEJ140318AB1';

test('baja una a la vez; la contraseña sólo va por la entrada, y detener es para la que corre', async () => {
  const corridas: string[] = [];
  const avisos: [string, Record<string, unknown>][] = [];
  const escritos: string[] = [];
  const [a, b] = [comoTrabajo('/a'), comoTrabajo('/b')];
  // Replaced once a download starts; calling it then ends that download with the given output.
  let acabar = (_: string) => {};
  let [hayCopia, contesta, seAlcanza] = [false, true, false];
  // The order of the checks matters: empresa and pruebas answer before contesta is looked at, so
  // turning contesta off silences estado, bajar and cruzar only.
  const programa: CorrerPrograma = async (nombre, args, opciones) => {
    corridas.push([nombre, ...args].join(' '));
    if (args[0] === 'empresa' && !seAlcanza)
      return { codigo: 1, salida: 'Varemo no alcanza “su.cer”: cópialo.\n' };
    if (args[0] === 'empresa') return { codigo: 0, salida: `{"rfc": "${DE}", "nombre": "Uno"}` };
    if (args[0] === 'pruebas')
      return hayCopia
        ? { codigo: 0, salida: '{"ok": true}' }
        : { codigo: 1, salida: 'Java\nTodavía no hay copia.\n' };
    if (!contesta) return { codigo: -1, salida: 'Esa carpeta no contesta.' };
    if (args[0] !== 'bajar') return { codigo: 0, salida: '{"ejercicio": "2025", "rangos": 2}' };
    // The password travels in entrada as base64 of its UTF-8 bytes; the last check on corridas
    // confirms it never shows up among the arguments.
    assert.deepEqual(JSON.parse(opciones!.entrada!), { contrasena_b64: 'w7FhbmTDug==' });
    // Of these three lines only the second becomes a notice: the first does not start with a
    // brace, and the third is JSON but no step. The check on avisos below counts on exactly one.
    for (const dicho of ['ruido', '{"evento": "avance", "hechos": 1}', '{"otra": 1}'])
      opciones!.alRenglon!(dicho);
    // Left pending on purpose, so the download of /a counts as running while the refusals and
    // stops are tried.
    return new Promise(listo => (acabar = salida => listo({ codigo: 0, salida })));
  };
  const sat = crearSat({
    programa,
    conocida: (una): una is typeof a => una === a || una === b,
    estado: { ventana: { decir: (...aviso: never) => avisos.push(aviso) } } as never,
    escritorio: { elegirArchivos: async ({ titulo }) => [`/usb/${titulo.slice(-5, -1)}`] },
    puerta: { leerJson: async () => null, escribir: async ruta => void escritos.push(ruta) },
    registro: { leerAlta: async de => ({ empresa: de === '/a' ? 'Añil, S.A.' : 'Otra' }) },
    traerLoNuevo: async () => void corridas.push('lo que hoy trae su carpeta'),
  });
  const pedir = sat.respuestas;
  const bajar = (trabajo: typeof a, rfc = DE) =>
    pedir.satBajar({ trabajo, contrasena: 'ñandú', xml: false, rfc });

  assert.deepEqual(await pedir.satDetener(b), { ok: false });
  assert.match(JSON.stringify(await bajar(a)), /Falta elegir la e.firma/);
  // De un certificado que no sirve se dice al escogerlo, antes de escribir la contraseña.
  assert.match(String((await pedir.satElegir('cer', a))?.error), /Varemo no alcanza “su.cer”/);
  await pedir.satElegir('key', a);
  // The failed certificate stays remembered with its reason, so satBajar repeats that reason
  // without running the program.
  assert.match(JSON.stringify(await bajar(a)), /Varemo no alcanza “su.cer”/);
  seAlcanza = true;
  for (const trabajo of [a, b]) {
    const empresa = { rfc: DE, nombre: 'Uno' };
    assert.deepEqual(await pedir.satElegir('cer', trabajo), { nombre: '.cer', empresa });
    await pedir.satElegir('key', trabajo);
  }
  assert.equal(await pedir.satElegir('otro' as 'cer', a), null);
  // Sólo la empresa que la persona leyó.
  assert.match(JSON.stringify(await bajar(a, 'OTR010101AA1')), /elígelo otra vez/);
  assert.deepEqual(await bajar(a), { ok: true, corriendo: true });
  assert.match(
    JSON.stringify(await bajar(b)),
    /espera a que termine o detenlo\. Es lo de “Añil, S\.A\.”/,
  );
  assert.equal((await pedir.satEstado(b))?.corriendo, false);
  contesta = false;
  assert.equal(await pedir.satEstado(b), null, 'que no conteste no es que no se haya bajado');
  contesta = true;
  assert.equal(sat.trabajo().sat, true);
  assert.deepEqual(await pedir.satDetener(a), { ok: true });
  const alto = join('/a/_control/sat.detener');
  assert.deepEqual(escritos, [alto]);
  // Quitada de la lista ya no habría dónde detenerla, y las demás la esperarían.
  for (const [una, quitada] of [
    ['/b', true],
    ['/a', false],
    ['/a', true],
  ] as const)
    await sat.sigue.cerrada(una, quitada);
  // Of the three closings only /a with quitada true writes again: /b is not the one running, and
  // closing without removing does not stop it.
  assert.deepEqual(escritos, [alto, alto]);
  assert.deepEqual(avisos, [['sat:avance', { trabajo: '/a', evento: 'avance', hechos: 1 }]]);

  acabar('{"ok": true, "terminado": true}');
  // corre is cleared before the final state is read and announced, so waiting for sat to turn
  // false is not enough; the second notice must arrive too.
  while (sat.trabajo().sat || avisos.length < 2) await new Promise(seguir => setImmediate(seguir));
  const [, [canal, fin]] = avisos as [unknown, [string, Record<string, unknown>]];
  assert.deepEqual([canal, fin.trabajo, fin.corriendo], ['sat:fin', '/a', false]);
  // The download itself finished; the failed comparison is attached to its result instead of
  // replacing it.
  assert.equal((fin.fin as Fin).sin_comparar, 'Todavía no hay copia.');
  // Quien veía otra cuando acabó lo lee al volver.
  assert.deepEqual((await pedir.satEstado(a))?.fin, fin.fin);
  assert.equal((await pedir.satEstado(b))?.fin, null);
  assert.deepEqual(await pedir.satComparar(a), { error: 'Todavía no hay copia.' });
  // Cut to two words, each entry shows the sequence: download, compare, search the list, then for
  // satComparar bring in the new files ("lo que") before comparing again.
  assert.deepEqual(
    corridas
      .filter(una => !/ (?:estado|empresa) /.test(una))
      .map(una => una.split(' ', 2).join(' ')),
    ['sat.py bajar', 'sat.py pruebas', 'lista69b.py cruzar', 'lo que', 'sat.py pruebas'],
  );
  assert.ok(!corridas.join().includes('ñandú'));
  // Ya comparado, lo que salió mal antes no se repite.
  hayCopia = true;
  await pedir.satComparar(a);
  assert.equal((await pedir.satEstado(a))?.fin, null);
  // La que no llegó a correr dice por qué.
  contesta = false;
  // The files chosen earlier are still remembered, so the password is all that has to be given
  // again.
  await bajar(a);
  while (sat.trabajo().sat) await new Promise(seguir => setImmediate(seguir));
  contesta = true;
  assert.equal((await pedir.satEstado(a))?.fin?.que_hacer, 'Esa carpeta no contesta.');
});

test('lo bajado se quita hasta que acaba la búsqueda que ya lo estaba leyendo', async () => {
  const pasos: string[] = [];
  let acabar = () => {};
  const programa: CorrerPrograma = async (_, [que]) => {
    pasos.push(`empieza ${que}`);
    if (que === 'cruzar') await new Promise<void>(listo => (acabar = listo));
    pasos.push(`acaba ${que}`);
    return { codigo: 0, salida: '{}' };
  };
  // Only these two pieces are given, since neither handler reaches for the others while no
  // download is running.
  const { satApartar, satLista69b } = crearSat({
    programa,
    puerta: { leerJson: async () => null },
  } as never).respuestas;
  const una = comoTrabajo('/a');
  const juntas = [satLista69b(una), satApartar(una)];
  // A full turn of the event loop: if satApartar did not wait, "empieza apartar" would be logged
  // here, before "acaba cruzar".
  await new Promise(seguir => setImmediate(seguir));
  acabar();
  await Promise.all(juntas);
  // Both handlers end by reading the state, so those runs are left out.
  assert.deepEqual(
    pasos.filter(paso => !paso.endsWith('estado')),
    ['empieza cruzar', 'acaba cruzar', 'empieza apartar', 'acaba apartar'],
  );
});
