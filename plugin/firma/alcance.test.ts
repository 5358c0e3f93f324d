import assert from 'node:assert/strict';
import { cpSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../suplentes/nube/servidor.ts';
import { programaAparte, python } from '../de-prueba.ts';
import { type Compu, compusDe, type Dicho, ENTREGAR } from '../equipo/de-prueba.ts';

const casa = carpetaPasajera();
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(join(casa, 'nube'));
});
after(() => nube.cerrar());

/**
 * Prints the references in the order the register gives them, so the exact text compared later
 * checks both numbering and order.
 */
const REFERENCIAS = `
import sys
from pathlib import Path
from expediente import avance
print([suya for suya in avance.referencias(avance.leer(Path(sys.argv[1]), "2026")).values()])`;

/** Cómo va cada papel en el programa de trabajo del legajo. */
const EN_EL_PROGRAMA = `
import sys
from openpyxl import load_workbook
hoja = load_workbook(f"{sys.argv[1]}/Programa de trabajo 2026.xlsx").active
print([fila[5] for fila in hoja.iter_rows(min_row=2, values_only=True)])`;

test('un papel sale del alcance sólo si lo autoriza el socio que firma, y sale en todas las compus', async () => {
  const compu = compusDe(casa);
  const [socio, ana] = [compu('a', 'nube-socio.json'), compu('a', 'nube-encargada.json')];
  // The extras are spread after the computer's own options, so a call can override its environment
  // or account.
  const correr = (una: Compu, programa: string, args: string[], mas: object = {}) =>
    programaAparte(programa, args, { ...una.opciones, ...mas });
  // News travels one way only: the source publishes, its team folder is copied over, and the
  // destination brings it in. The copy merges, so files that exist only at the destination stay
  // there.
  const pasar = async (de: Compu, a: Compu) => {
    await correr(de, 'en_equipo.py', ['publicar', '--json']);
    cpSync(de.equipo, a.equipo, { recursive: true });
    return (await correr(a, 'en_equipo.py', ['traer', '--json', '--espera', '20'])).dicho;
  };
  const nombres = (una: Compu): string[] =>
    una.leer('avance.json').ejercicios[2026].papeles.map((uno: Dicho) => uno.nombre);
  // Other reasons that hold up the signature are filtered out. An empty list therefore means no
  // scope complaint, not that the file is ready to sign.
  const estaCompleto = async (una: Compu) =>
    (await correr(una, 'calendario.py', ['visor'])).dicho.antes_de_firmar.impide.filter(
      (frase: string) => frase.includes('en el alcance y'),
    );
  // Both sides must start with the same signing partner, since the authorization below depends on
  // who that is.
  for (const una of [socio, ana]) {
    const alta = una.leer('alta.json');
    alta.ejercicios[2026].socio_firma = { persona_id: 'p1', nombre: 'Julián Ortega' };
    una.escribir('alta.json', alta);
  }
  assert.equal(python(['-c', ENTREGAR, socio.trabajo]).salida, '');
  // The third paper leaves the one to be removed in the middle, which is what later shows that the
  // others keep their numbers.
  const ultimo = { papeles: [{ rubro: '500', nombre: 'Arqueo de caja' }] };
  await correr(socio, 'avance.py', ['alcance', '--desde', '-'], { entrada: ultimo });
  await pasar(socio, ana);
  assert.deepEqual(nombres(ana), ['Bancos', 'Corte de cheques', 'Arqueo de caja']);

  // Alguien lo quita del registro: se dice, y no se fecha hasta que regrese.
  await correr(socio, 'avance.py', ['cambiados']);
  const entero = socio.leer('avance.json');
  // A deep copy, because splice would otherwise also change the full register that is written back
  // further down.
  const sinUno = structuredClone(entero);
  sinUno.ejercicios[2026].papeles.splice(1, 1);
  socio.escribir('avance.json', sinUno);
  assert.match((await estaCompleto(socio))[0], /^“Corte de cheques” ya no está en el alcance/);
  assert.match(
    (await correr(socio, 'legajo.py', ['cerrar', '--quien=J'])).falla!,
    /fechó|no se cierra/,
  );
  socio.escribir('avance.json', entero);
  assert.deepEqual(await estaCompleto(socio), []);

  // The name is in lower case while the register has “Corte de cheques”; the request must still
  // find that paper.
  const pide = {
    origen: 'papel',
    que: 'Ya no hay cheques',
    quien: 'Ana',
    por_que: 'La empresa dejó de usarlos.',
    fuente: 'Bancos',
    saca: true,
    papel: 'corte de cheques',
    rubro: '500',
  };
  const { id } = (
    await correr(socio, 'correcciones.py', ['avisar', '--desde=-'], { entrada: pide })
  ).dicho;
  // Comprobado por el asistente, también espera al socio; y su tarjeta lo dice.
  assert.equal(socio.leer('preguntas.json').preguntas.at(-1).saca, true);
  const prueba = ['--quien=Ana', '--fuente=Contrato.pdf', '--dice=Se cancelaron las chequeras.'];
  const dicha = await correr(socio, 'correcciones.py', ['fundamento', `--id=${id}`, ...prueba]);
  assert.equal(dicha.dicho.estado, 'espera_socio');
  const { socioMarkdown } = (await correr(socio, 'correcciones.py', ['socio'])).dicho;
  assert.match(socioMarkdown, /La sostuvo con lo que el asistente comprobó:/);
  // The work folder is the partner's in both cases; only the environment and account change. So
  // the refusal for Ana depends on who asks, not on what her computer holds.
  const autorizar = (una: Compu) =>
    correr(socio, 'correcciones.py', ['autorizar', `--id=${id}`, '--razon=No hay qué revisar'], {
      entorno: una.entorno,
      cuenta: una.opciones.cuenta,
    });
  // Written straight into the file and placed last, so that at(-1) finds it again after the paper
  // leaves.
  const pregunta = { titulo: 'Los cheques', pregunta: '¿Cuál fue el último?', estado: 'abierta' };
  const detiene = { ejercicio: '2026', rubro: '500', papel: 'Corte de cheques' };
  const { preguntas } = socio.leer('preguntas.json');
  const suya = { ...pregunta, id: 'Q90', tipo: 'eleccion', detiene };
  socio.escribir('preguntas.json', { preguntas: [...preguntas, suya] });
  // Both items hold up the same paper and differ in the amount. Once it leaves scope, the one
  // without an amount drops out of the client's email, while the one with 900 stays open but stops
  // holding anything.
  for (const [titulo, como] of [
    ['Las chequeras', { detiene: true }],
    ['Un cheque sin cobrar', { detiene: true, monto: 900 }],
  ] as const)
    await correr(socio, 'pendientes.py', ['nuevo', '--desde=-'], {
      entrada: {
        titulo,
        observado: 'No está',
        pregunta: '¿Lo tienen?',
        fundamento: { cita: 'NIA 500', por_que: 'Sin eso no hay evidencia.' },
        papel: 'Corte de cheques',
        rubro: '500',
        para_el_cliente: { area: 'Bancos', pide: titulo },
        ...como,
      },
    });
  assert.match((await autorizar(ana)).falla!, /sólo el socio que firma/);
  // The workbook has to exist before the authorization, so that syncing finds one row to mark.
  // That row is kept and reads “Fuera del alcance” instead of being deleted.
  await correr(socio, 'programa_trabajo.py', ['crear']);
  assert.match((await autorizar(socio)).dicho.mensaje, /Ya salió del alcance/);
  assert.deepEqual(nombres(socio), ['Bancos', 'Arqueo de caja']);
  assert.equal((await correr(socio, 'programa_trabajo.py', ['sincronizar'])).dicho.anotados, 1);
  assert.match(
    python(['-c', EN_EL_PROGRAMA, socio.trabajo]).salida,
    /'Fuera del alcance', 'Por hacer'\]$/m,
  );
  const quedo = socio.leer('preguntas.json').preguntas.at(-1);
  assert.deepEqual([quedo.id, quedo.estado], ['Q90', 'retirada'], 'ya no detiene a nadie');
  const { markdown } = (await correr(socio, 'solicitudes.py', ['correo'])).dicho;
  assert.deepEqual(markdown.match(/^- .*/gm), ['- Un cheque sin cobrar.'], 'lo que se halló sigue');
  const sigue = socio.leer('pendientes.json').pendientes.at(-1);
  assert.deepEqual([sigue.estado, sigue.detiene], ['abierta', false], 'y ya no detiene nada');
  // The same absence was a complaint when the register was edited by hand; with the partner's
  // authorization it no longer is.
  assert.deepEqual(await estaCompleto(socio), []);
  // En la de Ana, que todavía no lo sabe, entra a la fila: aquí ya no se ve, y allá no se hace.
  writeFileSync(join(ana.entorno.VAREMO_FILA, 'compu.json'), '{"sin_internet": true}');
  const enFila = await correr(ana, 'fila.py', ['lanzar', '--papel=Corte de cheques']);
  assert.equal(enFila.dicho.estado, 'en_fila');
  await ana.vuelta();
  // Copied by hand from Ana to the partner, without bringing anything in, so only her queue news
  // is looked at.
  cpSync(ana.equipo, socio.equipo, { recursive: true });
  assert.deepEqual((await socio.vuelta()).espera.compus[0].papeles, []);
  await pasar(socio, ana);
  assert.deepEqual(nombres(ana), ['Bancos', 'Arqueo de caja']);
  // Learning of the removal also takes the paper out of her queue.
  assert.deepEqual((await correr(ana, 'fila.py', ['ver'])).dicho.esperan, []);
  // Lo que allá todavía se sabía no lo regresa, y los demás se siguen citando igual.
  await pasar(ana, socio);
  for (const una of [socio, ana]) {
    assert.deepEqual(nombres(una), ['Bancos', 'Arqueo de caja']);
    // The gap at 500-2 stays: removing the second paper does not renumber the third.
    assert.equal(python(['-c', REFERENCIAS, una.trabajo]).salida, "['500-1', '500-3']\n");
  }

  // Si después sí hace falta, entra otra vez en las dos, con su referencia.
  const otraVez = { papeles: [{ rubro: '500', nombre: 'Corte de cheques' }] };
  await correr(ana, 'avance.py', ['alcance', '--desde', '-'], { entrada: otraVez });
  await pasar(ana, socio);
  assert.deepEqual(nombres(socio), ['Bancos', 'Corte de cheques', 'Arqueo de caja']);
  // Back in scope, the paper recovers 500-2 and its place in the middle.
  assert.equal(python(['-c', REFERENCIAS, socio.trabajo]).salida, "['500-1', '500-2', '500-3']\n");

  // El que Ana ya tenía hecho no se le va sin decirle por qué.
  const hecho = ['papel', '--rubro=500', '--nombre=Arqueo de caja', '--estado=listo'];
  // Marked as done only on Ana's side, so the removal will reach a computer that has work to lose.
  await correr(ana, 'avance.py', hecho);
  const saca = { ...pide, papel: 'Arqueo de caja', razon: 'No hay caja.' };
  const otra = (await correr(socio, 'correcciones.py', ['nueva', '--desde=-'], { entrada: saca }))
    .dicho;
  await correr(socio, 'correcciones.py', ['autorizar', `--id=${otra.id}`, '--razon=No hay caja.']);
  // Lo decidió quien la firmaba, aunque a Ana le llegue cuando ya la firma alguien más.
  await correr(socio, 'en_equipo.py', ['publicar', '--json']);
  // Changed on Ana's computer after the partner published and before she receives it, so the
  // decision arrives when the signer she has on record is another.
  const otroFirma = ['socio', '--persona=titular', '--quien=Ana', '--razon=Se jubila', '--json'];
  assert.equal((await correr(ana, 'alta.py', otroFirma)).falla, null);
  await pasar(socio, ana);
  // The notice names the paper, the person who authorized the removal and the reason given, not
  // whoever signs now.
  const { que, versiones } = (await ana.vuelta()).espera.cambiado.at(-1);
  const porque = { donde: 'Arqueo de caja', aqui: 'Julián Ortega', quedo: 'No hay caja.' };
  assert.deepEqual([que, versiones], ['salio', [porque]]);
});
