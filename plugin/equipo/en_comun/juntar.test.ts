// Lo que dos compus deciden de la misma auditoría, con relojes que no van iguales.
import assert from 'node:assert/strict';
import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import { python } from '../../de-prueba.ts';
import {
  CON_OTRO_RELOJ,
  type Compu,
  compusDe,
  conReloj,
  type Dicho,
  ENTREGAR,
  sinBajar,
} from '../de-prueba.ts';

const casa = carpetaPasajera();
/**
 * Only the path is fixed here; the script itself is written in `before`. So `conReloj` has
 * something to run only from inside a test, not while this module loads.
 */
const reloj = join(casa, 'reloj.py');
let nube: NubeAbierta;
before(async () => {
  writeFileSync(reloj, CON_OTRO_RELOJ);
  nube = await abrirNube(join(casa, 'nube'));
});
after(() => nube.cerrar());
/**
 * In seconds. `dos` uses it with both signs, so the two clocks are 3600 - (-3600) = 7200 seconds
 * apart.
 */
const HORA = 3600;

/** La compu de Ana, con una hora de más, y la de Luis, con una de menos. */
function dos(prueba: string) {
  const compu = compusDe(casa);
  // The order of the pair matters: tests unpack it as `[ana, luis]`, so `ana` gets +3600 and
  // `luis` -3600. Where `luis` decides last and still wins, it is with a clock two hours behind.
  return [['nube-encargada.json', HORA] as const, ['nube-auxiliar.json', -HORA] as const].map(
    ([config, atrasa]) => {
      const una = compu(prueba, config);
      const suyo = conReloj(reloj, atrasa, una);
      // A program that fails stops the test here, with its own failure, and not later in some odd
      // comparison. That is why callers get `dicho` alone and needn't look at `falla`.
      const correr = async (programa: string, args: string[], entrada?: object) => {
        const { falla, dicho } = await suyo(programa, args, { entrada });
        assert.equal(falla, null);
        return dicho;
      };
      // Puts it all under rubro '500', with a saldo of 1 per account. The papel is spread last, so
      // one that brings its own `rubro` keeps it. The program adds what it is given: accounts left
      // out of a later call stay, and taking one out needs `sale: true`.
      const alcance = (cuentas: string[], papeles: object[]) => {
        const suyas = cuentas.map(cuenta => ({ cuenta, saldo: 1 }));
        const rubros = [{ clave: '500', nombre: 'Efectivo', cuentas: suyas }];
        const suyos = papeles.map(papel => ({ rubro: '500', ...papel }));
        return correr('avance.py', ['alcance', '--desde', '-'], { rubros, papeles: suyos });
      };
      const traer = () => correr('en_equipo.py', ['traer', '--json', '--espera', '20']);
      // `una` goes first so that the `correr` with the shifted clock replaces the one it came
      // with. Turn them round and the programs would run without the offset and without the
      // failure check.
      return { ...una, correr, alcance, traer };
    },
  ) as [Suya, Suya];
}
/**
 * `Omit` is needed because the new `correr` takes the program first and gives back `dicho`
 * directly, which doesn't match the signature in `Compu`.
 */
type Suya = Omit<Compu, 'correr'> & {
  correr: (programa: string, args: string[], entrada?: object) => Promise<Dicho>;
  alcance: (cuentas: string[], papeles: object[]) => Promise<Dicho>;
  traer: () => Promise<Dicho>;
};

/**
 * Plays the part of the shared folder being synchronised, in one direction only. Files with the
 * same name are overwritten, and those that only the destination has stay there: nothing is
 * deleted by carrying.
 */
const llevar = (de: Pick<Compu, 'equipo'>, a: Pick<Compu, 'equipo'>) =>
  cpSync(de.equipo, a.equipo, { recursive: true });
/**
 * With `(ana, luis)` the run is: ana joins and carries, luis joins and carries, ana joins and
 * carries, and then both join once more. The third leg takes back to luis what ana made of his
 * changes, and the last loop lets both read what was carried last. With fewer steps, one side
 * could be compared before it had heard from the other.
 */
async function juntar(...compus: [Suya, Suya]) {
  // `toReversed` gives a copy. With `reverse` the same array would be turned round in place, and
  // the third leg and the closing loop would go in the wrong order.
  for (const [una, otra] of [compus, compus.toReversed() as [Suya, Suya], compus]) {
    await una.traer();
    llevar(una, otra);
  }
  for (const una of compus) await una.traer();
}
const delAno = (una: Suya) => una.leer('avance.json').ejercicios[2026];
/**
 * Looks at the first rubro only and keeps the order of the list, so comparing two of these strings
 * also compares order. Tests split it again on the comma, so account names used here can't contain
 * one.
 */
const cuentas = (una: Suya) =>
  delAno(una)
    .rubros[0].cuentas.map(({ cuenta }: Dicho) => cuenta)
    .join();
/**
 * What this compu is told it lost when joining. An empty list means that none of its decisions was
 * replaced by another's without it knowing.
 */
const cambiado = (una: Suya): Dicho[] => una.leer('en_comun.json').ejercicios[2026].cambiado;

test('lo que dos agregan a la vez se queda todo, y lo que alguien quitó no regresa', async () => {
  const [ana, luis] = dos('listas');
  const pasos = (una: Suya) => delAno(una).papeles[0].procedimientos;
  await ana.alcance(['1101 Caja'], [{ nombre: 'Corte', procedimientos: ['Contar'] }]);
  await juntar(ana, luis);
  await ana.alcance(['1101 Caja', '1102 Bancos'], []);
  await luis.alcance(['1101 Caja', '1109 Otros'], []);
  // Writes the whole list of steps straight into avance.json, as if someone had edited it. Both
  // sides start from `['Contar']` and add a different one, so the join has to work out the
  // additions instead of choosing one of the two lists.
  const cambiar = (una: Suya, procedimientos: string[]) => {
    const avance = una.leer('avance.json');
    avance.ejercicios[2026].papeles[0].procedimientos = procedimientos;
    una.escribir('avance.json', avance);
  };
  cambiar(ana, ['Contar', 'Cotejar']);
  cambiar(luis, ['Contar', 'Firmar']);
  await juntar(ana, luis);
  // Compared first without sorting: both compus must end with the same order, whichever it is. The
  // sorted checks that follow only say which elements must be there.
  assert.deepEqual([cuentas(ana), pasos(ana)], [cuentas(luis), pasos(luis)]);
  assert.deepEqual(cuentas(ana).split(',').sort(), ['1101 Caja', '1102 Bancos', '1109 Otros']);
  assert.deepEqual(pasos(ana).toSorted(), ['Contar', 'Cotejar', 'Firmar']);
  assert.deepEqual([cambiado(ana), cambiado(luis)], [[], []], 'nadie perdió nada');
  // Luis quita una; Ana, que todavía no lo sabe, agrega otra.
  const sale = { clave: '500', cuentas: [{ cuenta: '1109 Otros', sale: true }] };
  await luis.correr('avance.py', ['alcance', '--desde', '-'], { rubros: [sale] });
  // `ana` still names '1109 Otros' because the removal hasn't reached her. Repeating an account
  // she already had is not adding it again, so the join must drop 1109 and keep only her new 1110.
  await ana.alcance(['1101 Caja', '1102 Bancos', '1109 Otros', '1110 Dólares'], []);
  await juntar(ana, luis);
  assert.deepEqual(cuentas(ana).split(',').sort(), ['1101 Caja', '1102 Bancos', '1110 Dólares']);
  assert.equal(cuentas(luis), cuentas(ana));
});

test('de las cuentas que empiezan con el mismo número no se pierde ni se repite ninguna', async () => {
  const [ana, luis] = dos('mismo número');
  // The three share the number 1102, and two of them have a second number after it. If accounts
  // were matched by the first number alone, one would take the place of another.
  const [una, otra, mas] = ['1102 01 Banco Uno', '1102 02 Banco Dos', '1102 Banco Tres'];
  await ana.alcance([una], []);
  await luis.alcance([otra], []);
  await juntar(ana, luis);
  for (const suya of [ana, luis]) assert.deepEqual(cuentas(suya).split(',').sort(), [una, otra]);
  await ana.alcance([una, otra, mas, '1102 Banco Cuatro'], []);
  await juntar(ana, luis);
  assert.equal(cuentas(luis), cuentas(ana));
  // With the lists already equal, a count of four rules out both faults: three would mean one was
  // lost, and five that one was repeated.
  assert.equal(cuentas(luis).split(',').length, 4);
});

test('la ficha sigue a la empresa que se le corrige el nombre, y lo que alguien anotaba en otra compu no se aparta', async () => {
  const [ana, luis] = dos('nombre');
  const ficha = (una: Suya) => join(una.trabajo, 'EMPRESA_Añil, S.A.md');
  // The old name is also in the 'Antes' row, and the quoted short name contains part of it.
  // Neither depends on `nombre`, so the final comparison fails if a correction replaces text
  // outside the heading and the 'Razón social' row.
  const dice = (nombre: string) =>
    `# Ficha de ${nombre}\n\n| Razón social | ${nombre} ("La Añil") |\n| Antes | Añil, S.A. |\n| Domicilio | León, Guanajuato |\n`;
  writeFileSync(ficha(ana), dice('Añil, S.A.'));
  await juntar(ana, luis);
  // Only `ana` got a ficha. That `luis` knows the state shows that the text arrived and that its
  // 'Domicilio' row was read there too.
  assert.equal(luis.leer('alta.json').entidad, 'guanajuato');
  const nota = '\n- Tiene dos almacenes.\n';
  // Con las letras de un programa de Windows.
  writeFileSync(ficha(luis), dice('Añil, S.A.') + nota, 'latin1');
  // Por segunda vez, y luego uno que sólo es más corto.
  for (const nuevo of ['Añil Índigo, S.A.', 'Índigo, S.A.P.I. de C.V.', 'Índigo'])
    await ana.correr('alta.py', ['nombre', '--nuevo', nuevo, '--json']);
  await juntar(ana, luis);
  for (const una of [ana, luis]) {
    // The last correction was to 'Índigo', yet the longer 'Índigo, S.A.P.I. de C.V.' stays: the
    // ficha already says a name that begins with the new one. The note `luis` saved in latin1 has
    // to come out as proper UTF-8, attached to the corrected text.
    assert.equal(readFileSync(ficha(una), 'utf8'), dice('Índigo, S.A.P.I. de C.V.') + nota);
    assert.deepEqual(cambiado(una), []);
  }
  // La que ya decía el bueno no regresa al de antes en la compu que todavía no sabe que se corrigió.
  writeFileSync(ficha(ana), dice('Celeste, S.A.'));
  // Here the ficha gets the new name before alta.py is told of it. Joining before and after the
  // correction covers the moment when the shared value already says 'Celeste' but the registered
  // name is still the former one.
  await ana.traer();
  await ana.correr('alta.py', ['nombre', '--nuevo', 'Celeste, S.A.', '--json']);
  await ana.traer();
  // Looks at the value kept for joining, not at the file. The file was written by hand with the
  // right name, so it wouldn't show on its own that the shared value had gone back.
  const { vale } = ana.leer('en_comun.json').ejercicios[2026].lugares['archivo/EMPRESA'];
  assert.equal(vale.valor, dice('Celeste, S.A.'));
  // Si se le quita su domicilio, las leyes de ese estado ya no son las suyas en ninguna.
  writeFileSync(ficha(ana), dice('Celeste, S.A.').replace('León, Guanajuato', 'Por confirmar'));
  await juntar(ana, luis);
  assert.equal(luis.leer('alta.json').entidad, undefined);
});

test('con dos años abiertos, la ficha que llegó por uno no le gana en el otro a la que se escribió después', async () => {
  // This test uses the compus as they come, without shifted clocks. Their `correr` takes the
  // arguments first and the program last, which is why `traer` below looks different from the one
  // in `dos`.
  const compu = compusDe(casa);
  const [ana, luis] = [compu('años', 'nube-encargada.json'), compu('años', 'nube-auxiliar.json')];
  const ficha = (una: Compu) => join(una.trabajo, 'EMPRESA_Añil, S.A.md');
  // Joins one year per call, 2026 before 2027 unless told otherwise. The ficha and the giro belong
  // to the company and not to a year, so the same text passes through both joins, and that is
  // where an old one could come back.
  const traer = async (una: Compu, anos = ['2026', '2027']) => {
    for (const ano of anos)
      await una.correr(['traer', '--espera=20', `--ejercicio=${ano}`], undefined, 'en_equipo.py');
  };
  for (const una of [ana, luis]) {
    const alta = una.leer('alta.json');
    const este = alta.ejercicios[2026];
    una.escribir('alta.json', { ...alta, ejercicios: { 2026: este, 2027: este } });
  }
  // Replaces contexto.json whole. The first giro goes without `fecha` and the second with one, so
  // a giro with no date is also put up against a dated one.
  const giro = (codigo: string, mas = {}) =>
    ana.escribir('contexto.json', {
      version: 1,
      ejercicios: {},
      giro: { codigo, nombre: 'Abarrotes', fuente: 'Su constancia', ...mas },
    });
  giro('4311');
  writeFileSync(ficha(ana), '- Vende añil.\n');
  await traer(ana);
  llevar(ana, luis);
  const completa = '- Vende añil.\n- Tiene dos almacenes.\n';
  writeFileSync(ficha(ana), completa);
  giro('431199', { fecha: new Date().toISOString() });
  await traer(ana);
  // A Luis todavía no le llega la segunda.
  await traer(luis);
  // `luis` joined after `ana` wrote the complete ficha, but what he had was the short one. What he
  // carries back is later by the clock and older in content, and it must not win for having passed
  // through his compu last.
  llevar(luis, ana);
  await traer(ana, ['2027']);
  assert.equal(readFileSync(ficha(ana), 'utf8'), completa);
  llevar(ana, luis);
  // Only 2027 is joined, so the complete ficha has to reach `luis` through that year alone,
  // although his 2026 still holds the short one.
  await traer(luis, ['2027']);
  assert.equal(readFileSync(ficha(luis), 'utf8'), completa);
  for (const una of [ana, luis]) {
    assert.equal(una.leer('contexto.json').giro.codigo, '431199');
    assert.deepEqual(una.leer('en_comun.json').ejercicios[2027].cambiado, [], 'nadie perdió nada');
  }
});

test('lo que OneDrive no bajó a tiempo se junta al rato, aunque nada más cambie', async () => {
  const [ana, luis] = dos('sin bajar');
  await ana.alcance(['1101 Caja'], [{ nombre: 'Corte' }]);
  await juntar(ana, luis);
  await ana.alcance(['1101 Caja', '1102 Bancos'], []);
  await ana.traer();
  llevar(ana, luis);
  // The files are already in his folder, but this run can't read what wasn't downloaded. It has to
  // end with the list he had, '1101 Caja', and not with an empty or half-joined one.
  await sinBajar(luis, 'en_equipo.py', ['traer', '--json', '--espera', '20']);
  assert.equal(cuentas(luis), '1101 Caja');
  // His other programs run at -3600 and this one at +3600, so some two hours seem to go by without
  // waiting. Nothing is written to the team folder in between: `por_juntar` must come from
  // remembering what was left unread.
  const alRato = conReloj(reloj, HORA, luis);
  const vuelta = ['vuelta', '--json', '--trabajo', luis.trabajo];
  const { auditorias } = (await alRato('del_equipo.py', vuelta)).dicho;
  assert.equal(auditorias[0].por_juntar, true);
});

for (const invitada of [false, true])
  test(`lo que no se lee en el resumen también se le dice a quien lo perdió, con lo que quedó${invitada ? ', aunque la volvieran a invitar' : ''}`, async () => {
    const [ana, luis] = dos(invitada ? 'a la vez, otra vez' : 'a la vez');
    // Both sides send the same periods and differ only in `corte`, plus what comes in `mas`. So
    // the difference told later can only come from those two.
    const decidir = (una: Suya, quien: string, corte: string, mas: object = {}) =>
      una.correr('visitas.py', ['decidir', '--quien', quien, '--desde', '-'], {
        preliminar: { desde: '2026-01', hasta: '2026-09', corte },
        final: { desde: '2026-10', hasta: '2026-12' },
        ...mas,
      });
    const pedir = (una: Suya, hasta: string) =>
      una.correr(
        'solicitudes.py',
        ['pedir', '--quien', 'x', '--desde', '-'],
        [{ area: 'Bancos', pide: 'Estados de cuenta.', desde: '2026-01', hasta }],
      );
    const solo = { papeles: [{ rubro: '500', papel: 'Corte de cheques', visita: 'final' }] };
    // `luis` decides first and `ana` later, neither having heard from the other. Hers is what
    // stays, so the notice must appear in his `cambiado` and hers must be empty.
    await decidir(luis, 'Luis', '2026-08-31', solo);
    await pedir(luis, '2026-12');
    if (invitada) {
      await luis.traer();
      const config = JSON.parse(readFileSync(luis.entorno.VAREMO_NUBE, 'utf8'));
      // From here on his programs read another configuration, with a new `compu` and the former
      // one in `antes`. He had already joined under the former, so the loss must still be told to
      // him and not to a compu that no longer exists.
      luis.entorno.VAREMO_NUBE = join(casa, 'de-luis-otra-vez.json');
      const deHoy = { ...config, compu: 'compu-de-luis-otra-vez', antes: [config.compu] };
      writeFileSync(luis.entorno.VAREMO_NUBE, JSON.stringify(deHoy));
    }
    await decidir(ana, 'Ana', '2026-09-30');
    await pedir(ana, '2026-06');
    await juntar(ana, luis);
    // Takes the first version of each notice: what this compu had, and what stayed in its place.
    // The expressions below ask for both sides in words, so '2026-08-31' must read '31 de agosto
    // de 2026'.
    const dichas = cambiado(luis).map(({ versiones: [{ aqui, quedo }] }) => `${aqui} → ${quedo}`);
    assert.match(
      dichas.join('\n'),
      /31 de agosto de 2026.*“Corte de cheques” sólo en la final → .*30 de septiembre/,
    );
    assert.match(dichas.join('\n'), /enero a diciembre.* → .*enero a junio/);
    assert.deepEqual(cambiado(ana), []);
  });

test('a nadie se le dice que perdió lo que las dos compus decidieron igual', () => {
  const cifras = { global: 9e5, ejecucion: 6e5, trivial: 4e4, base: 'Ventas' };
  const final = { desde: '2026-01', hasta: '2026-12', cierre: '2026-12-31' };
  const fin = { conclusion: 'Nada me preocupa.', sin_marcar: [], nombre: 'Rosa Peña' };
  const correo = { pide: ['La balanza'], pendientes: ['P1-a1'] };
  // Triples of place, one version and the other. The first four differ only in things that don't
  // change the decision, such as `vez` or the ids of the pendientes. In the fifth the first
  // version has no `pide` but one pendiente, which counts as one thing, against two in the other.
  const iguales = [
    ['materialidad/decidida', { ...cifras, vez: '1' }, { ...cifras, vez: '2' }],
    ['visitas/decidida', { final, vez: '1' }, { final }],
    ['calidad/terminada', { ...fin, puntos: { riesgos: '1' } }, { ...fin, a_distancia: true }],
    ['pedido/copiado', correo, { ...correo, pendientes: ['P1-b2'] }],
    // Sus pendientes también iban en él.
    ['pedido/copiado', { ...correo, pide: [] }, { pide: ['La balanza', 'El acta'] }],
  ];
  const guion = `
import json, sys
from equipo.en_comun.diferencias import en_palabras
print([en_palabras(*una) for una in json.loads(sys.argv[1])])`;
  const { salida } = python(['-c', guion, JSON.stringify(iguales)]);
  // This is how Python prints the list, so the order of the cases counts: four `None`, for nothing
  // to tell, and then the pair in words for the fifth.
  assert.equal(salida.trim(), "[None, None, None, None, ('una cosa', '2 cosas')]");
});

test('lo que se le pide al cliente va en el mismo orden en todas las compus', async () => {
  const [ana, luis] = dos('pedido');
  // The order is on purpose not alphabetical: sorted by text it would come out exactly the other
  // way round. So sorting by what is asked can't pass for keeping the order given.
  const pide = ['Los estados de cuenta', 'La relación de saldos', 'El contrato'];
  const areas = pide.map((que, n) => ({ area: `Área ${n}`, pide: que, visita: 'preliminar' }));
  await ana.correr('solicitudes.py', ['pedir', '--quien', 'Ana', '--desde', '-'], areas);
  await juntar(ana, luis);
  const { solicitudes } = luis.leer('solicitudes.json').ejercicios[2026];
  assert.deepEqual(
    solicitudes.map((una: Dicho) => una.pide),
    pide,
  );
});

test('la visita que se mueve en una compu también mueve lo que vencía o se pidió para ese día en las demás', async () => {
  const [ana, luis] = dos('visita');
  const laVisita = (fecha: string) =>
    ana.correr('visitas.py', ['decidir', '--quien', 'Ana', '--desde', '-'], {
      final: { desde: '2026-01', hasta: '2026-12', fecha },
    });
  await laVisita('2027-01-12');
  await juntar(ana, luis);
  // Both the pendiente and the request below are dated 2027-01-12, the same day as the visit
  // `luis` knows of. That match is what ties them to the visit when it moves.
  const { id } = await luis.correr('pendientes.py', ['nuevo', '--desde', '-'], {
    titulo: 'Falta un recibo',
    observado: 'No está en la carpeta',
    pregunta: '¿Existe?',
    fundamento: { cita: 'NIA 500, párrafo 6', por_que: 'Sin él no hay evidencia' },
    vence: { fecha: '2027-01-12', por: 'para la visita' },
  });
  const pide = [{ area: 'Caja', pide: 'El contrato', para: '2027-01-12' }];
  await luis.correr('solicitudes.py', ['pedir', '--quien=Luis', '--desde=-'], pide);
  await laVisita('2027-01-26');
  await juntar(ana, luis);
  // A second full round, with nothing new decided. The date must stay at the 26th, and the move
  // must not show up as something anybody lost.
  await juntar(ana, luis);
  for (const una of [ana, luis]) {
    const [pedida] = una.leer('solicitudes.json').ejercicios[2026].solicitudes;
    assert.equal(pedida.para, '2027-01-26');
    assert.deepEqual(cambiado(una), []);
  }
  const suyo = luis.leer('pendientes.json').pendientes.find((uno: Dicho) => uno.id === id);
  assert.deepEqual(suyo.vence, { fecha: '2027-01-26', por: 'para la visita' });
});

test('quién auditó el año anterior se dice en una compu, y vale en todas', async () => {
  const [ana, luis] = dos('saldos');
  const decir = (una: Suya, audito: string) =>
    una.correr('saldos_iniciales.py', [
      'anterior',
      `--audito=${audito}`,
      '--fuente=x',
      '--quien=x',
    ]);
  const anterior = (una: Suya) =>
    una.leer('saldos_iniciales.json').ejercicios[2026].anterior.audito;
  await decir(luis, 'otro');
  await juntar(ana, luis);
  assert.equal(anterior(ana), 'otro');
  // `ana` already had 'otro' when she says 'nadie', so this is a change and not a clash. The first
  // half goes from `luis` to `ana` and this one goes back.
  await decir(ana, 'nadie');
  await juntar(ana, luis);
  assert.equal(anterior(luis), 'nadie');
});

test('lo que se daña en una compu regresa de las demás: no les quita lo último que se decidió', async () => {
  const [ana, luis] = dos('dañado');
  const decir = async (audito: string, ...cuentas: string[]) => {
    const suyos = [`--audito=${audito}`, '--fuente=x', '--quien=x'];
    await ana.correr('saldos_iniciales.py', ['anterior', ...suyos]);
    await ana.alcance(cuentas, []);
  };
  const dice = (una: Suya) => [
    una.leer('saldos_iniciales.json').ejercicios[2026].anterior.audito,
    una.leer('solicitudes.json').ejercicios[2026].solicitudes[0].estado,
    cuentas(una),
  ];
  await decir('otro', '1101 Caja');
  const pide = [{ area: 'Caja', pide: 'El contrato', visita: 'preliminar' }];
  await ana.correr('solicitudes.py', ['pedir', '--quien', 'Ana', '--desde', '-'], pide);
  await juntar(ana, luis);
  await decir('nadie', '1101 Caja', '1102 Bancos');
  await ana.correr('solicitudes.py', ['recibido', '--id', 'S1']);
  await juntar(ana, luis);
  const antes = ['nadie', 'recibida', '1101 Caja,1102 Bancos'];
  assert.deepEqual(dice(luis), antes);
  // JSON cut off halfway, as a save that didn't finish would leave it. It is done in the three
  // files at once, after both compus agreed on `antes`.
  for (const uno of ['saldos_iniciales.json', 'solicitudes.json', 'avance.json'])
    writeFileSync(join(ana.trabajo, '_control', uno), '{"version": 1, "ejerc');
  // Al abrirla, unos ya se leen como estaban antes de su último cambio.
  await ana.correr('sellos.py', ['asentar']);
  // The recovered request says 'pendiente', one step behind the 'recibida' that both had. This
  // makes sure the danger is real before joining: if the old state were taken for a new decision,
  // `luis` would lose the good one.
  assert.equal(ana.leer('solicitudes.json').ejercicios[2026].solicitudes[0].estado, 'pendiente');
  await juntar(ana, luis);
  assert.deepEqual([dice(luis), dice(ana)], [antes, antes]);
  // Lo que después se decide ahí sí es nuevo.
  await decir('despacho', '1101 Caja', '1102 Bancos', '1103 Fondos');
  await juntar(ana, luis);
  assert.deepEqual(dice(luis), ['despacho', 'recibida', '1101 Caja,1102 Bancos,1103 Fondos']);
  // Y lo que se decide ya dañado, antes de juntarse, tampoco se pierde.
  writeFileSync(join(ana.trabajo, '_control/avance.json'), '{"version": 1, "ejerc');
  await ana.alcance(['1104 Dólares'], [{ nombre: 'Corte' }]);
  // The recovered list is one change behind, so 1103 is missing and the new 1104 is added to it.
  // The join below must end with four accounts: not having 1103 here is not the same as having
  // removed it.
  assert.equal(cuentas(ana), '1101 Caja,1102 Bancos,1104 Dólares');
  await juntar(ana, luis);
  for (const una of [ana, luis])
    assert.deepEqual(cuentas(una).split(',').sort(), [
      '1101 Caja',
      '1102 Bancos',
      '1103 Fondos',
      '1104 Dólares',
    ]);
  // Ni regresa la cuenta que otra quitó, porque aquí se agregue una a la lista dañada.
  const sale = { clave: '500', cuentas: [{ cuenta: '1103 Fondos', sale: true }] };
  await luis.correr('avance.py', ['alcance', '--desde', '-'], { rubros: [sale] });
  await juntar(ana, luis);
  writeFileSync(join(ana.trabajo, '_control/avance.json'), '{"version": 1, "ejerc');
  await ana.alcance(['1105 Vales'], []);
  // Now the case is the opposite: the recovered list still has the 1103 that `luis` removed. Only
  // 1105 is new, so the join must let that one in and leave 1103 out.
  assert.match(cuentas(ana), /1103/);
  await juntar(ana, luis);
  const quedan = ['1101 Caja', '1102 Bancos', '1104 Dólares', '1105 Vales'];
  for (const una of [ana, luis]) assert.deepEqual(cuentas(una).split(',').sort(), quedan);
  // De lo que cambió dos veces antes de juntarse se lee lo de en medio, que nadie más vio: tampoco es nuevo.
  for (const riesgo of ['Alto', 'Bajo']) await ana.alcance([], [{ nombre: 'Corte', riesgo }]);
  await juntar(ana, luis);
  writeFileSync(join(ana.trabajo, '_control/avance.json'), '{"version": 1, "ejerc');
  await ana.alcance([], [{ nombre: 'Arqueo' }]);
  // 'Alto' was replaced by 'Bajo' before joining, so the other compu never saw it. It can't be
  // recognised by comparing with what was shared, and even so 'Bajo' must win.
  assert.equal(delAno(ana).papeles[0].riesgo, 'Alto');
  await juntar(ana, luis);
  for (const una of [ana, luis])
    assert.deepEqual(
      delAno(una).papeles.map(({ nombre, riesgo }: Dicho) => [nombre, riesgo]),
      [
        ['Corte', 'Bajo'],
        ['Arqueo', undefined],
      ],
    );
});

/**
 * Saves once per papel, with one more each time: for 'Vales', 'Corte' and 'Arqueo' it writes one,
 * then two, then three. With a single papel it saves only once. So the number of arguments decides
 * how many versions are left behind before joining.
 */
const CUBREN = `
import sys
from pathlib import Path
from expediente.riesgos import RIESGOS
for hasta in range(3, len(sys.argv) + 1):
    with RIESGOS.cambiar(Path(sys.argv[1])) as dato:
        papeles = [{"rubro": "500", "papel": uno} for uno in sys.argv[2:hasta]]
        dato["ejercicios"].setdefault("2026", {})["cubren"] = {"N1": papeles}`;

test('los papeles que prueban un riesgo tampoco regresan a los de antes porque en una compu se dañe su registro', async () => {
  const [ana, luis] = dos('riesgos dañados');
  await ana.alcance(['1101 Caja'], [{ nombre: 'Corte' }]);
  const prueban = (una: Suya) =>
    una.leer('riesgos.json').ejercicios[2026].cubren.N1.map(({ papel }: Dicho) => papel);
  // El último, solo; y luego dos antes de juntarse.
  for (const papeles of [['Corte'], ['Corte', 'Arqueo'], ['Vales', 'Corte', 'Arqueo']]) {
    assert.equal(python(['-c', CUBREN, ana.trabajo, ...papeles], ana.opciones).salida, '');
    await juntar(ana, luis);
    // Damaged after `luis` already has the list. The next join must leave him with the complete
    // one, whether the recovered version was the one shared before or one in between that he never
    // received.
    writeFileSync(join(ana.trabajo, '_control/riesgos.json'), '{"version": 1, "ejerc');
    await juntar(ana, luis);
    assert.deepEqual(prueban(luis), papeles);
  }
});

test('que la empresa consolida se dice en una compu, y lo dicen las cartas de todas', async () => {
  const [ana, luis] = dos('grupo');
  await luis.correr('grupo.py', ['subsidiarias', '--como=consolida']);
  // Here a single trip is enough, from `luis` to `ana`, and with `vuelta` on both sides instead of
  // `juntar`. The data has to arrive in the ordinary round, without asking for a join apart.
  await luis.vuelta();
  llevar(luis, ana);
  await ana.vuelta();
  const { markdown } = await ana.correr('encargo.py', ['ver']);
  assert.match(markdown, /auditar los estados financieros consolidados de/);
  assert.equal((await ana.correr('grupo.py', ['ver'])).subsidiarias, 'consolida');
});

test('el giro de la empresa y cuántos trabajan en ella se saben en una compu, y valen en todas', async () => {
  const [ana, luis] = dos('giro');
  // `giro.anotar` gets `Path(".")`, so `cwd` is what decides whose auditoría is written. It goes
  // through `python` directly, without the shifted clock that `tamano` does have.
  const anotar = (una: Suya, codigo: string) =>
    python(
      [
        '-c',
        `import sys
from pathlib import Path
from expediente import giro
giro.anotar(Path("."), "2026", {"codigo": sys.argv[1], "nombre": "Abarrotes", "fuente": "Su constancia"})`,
        codigo,
      ],
      { cwd: una.trabajo },
    );
  const tamano = (una: Suya, estrato: string) =>
    una.correr('sector.py', ['tamano', `--estrato=${estrato}`, '--quien=x']);
  const dice = (una: Suya) => [
    una.leer('contexto.json').giro.codigo,
    una.leer('alta.json').ejercicios[2026].tamano.estrato,
  ];
  anotar(ana, '4311');
  await tamano(ana, '2');
  await juntar(ana, luis);
  assert.deepEqual(dice(luis), ['4311', '2']);
  // The clock `luis` uses for this is two hours behind that of `ana`, but he decides having
  // already received hers. His must win for coming after it, whatever the time it carries, and
  // nobody is told of a loss.
  await tamano(luis, '3');
  anotar(luis, '431199');
  await juntar(ana, luis);
  assert.deepEqual(dice(ana), ['431199', '3']);
  assert.deepEqual([cambiado(ana), cambiado(luis)], [[], []], 'nadie perdió nada');
});

test('el número de un papel ya empezado no se mueve, aunque llegue tarde otro que nació antes', async () => {
  const [ana, luis] = dos('referencias');
  await ana.alcance([], [{ nombre: 'Arqueo' }]);
  await juntar(ana, luis);
  await luis.alcance([], [{ nombre: 'Inversiones' }]);
  await ana.alcance([], [{ nombre: 'Confirmaciones' }, { nombre: 'Corte' }]);
  // 'Confirmaciones' is already being worked on when 'Inversiones' arrives. It must keep second
  // place, right after 'Arqueo', although the other was added earlier and with an earlier clock.
  const hecho = ['papel', '--rubro=500', '--nombre=Confirmaciones', '--estado=elaborando'];
  await ana.correr('avance.py', hecho);
  await juntar(ana, luis);
  const nombres = (una: Suya) => delAno(una).papeles.map(({ nombre }: Dicho) => nombre);
  assert.deepEqual(nombres(ana).slice(0, 2), ['Arqueo', 'Confirmaciones']);
  assert.deepEqual(nombres(luis), nombres(ana));
  // Lo que se agrega a lo que todos ya tenían va al final, aunque el reloj de su compu esté atrasado.
  await luis.alcance([], [{ nombre: 'Cheques' }]);
  await juntar(ana, luis);
  assert.deepEqual([nombres(ana).at(-1), nombres(luis).at(-1)], ['Cheques', 'Cheques']);
});

test('un nombre corregido sigue corregido, y una visita que se abrió sola no la abrió nadie', async () => {
  const [ana, luis] = dos('nombre');
  const nombrar = (una: Suya, nuevo: string, quien: string) =>
    una.correr('alta.py', ['nombre', '--nuevo', nuevo, '--quien', quien]);
  await nombrar(ana, 'Añil del Sur', 'Ana');
  await juntar(ana, luis);
  await nombrar(luis, 'Añil del Norte', 'Luis');
  await juntar(ana, luis);
  assert.deepEqual(
    [ana, luis].map(una => una.leer('alta.json').empresa),
    ['Añil del Norte', 'Añil del Norte'],
  );
  for (const una of [ana, luis]) await una.correr('sellos.py', ['recibir']);
  const final = { desde: '2026-10', hasta: '2026-12' };
  const decidir = (una: Suya, mas: object) =>
    una.correr('visitas.py', ['decidir', '--quien=x', '--desde=-'], { final, ...mas });
  // With only a final visit decided, that is the one that opens by itself. When `luis` then adds a
  // preliminar, both compus must show that one as open: the final wasn't opened by anybody, so it
  // doesn't hold its place.
  await decidir(ana, {});
  await juntar(ana, luis);
  await decidir(luis, { preliminar: { desde: '2026-01', hasta: '2026-09' } });
  await juntar(ana, luis);
  const abiertas = [ana, luis].map(async una => (await una.correr('visitas.py', ['ver'])).abierta);
  assert.deepEqual(await Promise.all(abiertas), ['preliminar', 'preliminar']);
});

test('quien se unió cuando la auditoría ya tenía otro nombre la puede corregir, y sabe cómo se llamó', async () => {
  const [ana, luis] = dos('se unió');
  for (const nuevo of ['Añil del Sur', 'Añil del Norte'])
    await ana.correr('alta.py', ['nombre', '--nuevo', nuevo]);
  const suya = { identidad: 'Añil, S.A.', empresa: 'Añil del Norte' };
  // Leaves `luis` as someone who joined late: he has the original identity and the current name,
  // but not the one in between. The join has to give him just that one in `se_llamo`, neither the
  // identity nor the name in use.
  luis.escribir('alta.json', { ...luis.leer('alta.json'), ...suya });
  await juntar(ana, luis);
  assert.deepEqual(luis.leer('alta.json').se_llamo, ['Añil del Sur']);
  await luis.correr('alta.py', ['nombre', '--nuevo', 'Añil del Este']);
  await juntar(ana, luis);
  for (const una of [ana, luis]) assert.equal(una.leer('alta.json').empresa, 'Añil del Este');
});

test('el papel que ya se hace en una compu no se hace también en la otra, y si allá se deja vuelve a estar por hacer', async () => {
  const [ana, luis] = dos('uno lo lleva');
  await ana.alcance(['1101 Caja'], [{ nombre: 'Corte' }]);
  await juntar(ana, luis);
  const suyo = (una: Suya) => delAno(una).papeles.find(({ nombre }: Dicho) => nombre === 'Corte');
  // Changes the 'Corte' papel in one compu and then does a full round between both, so what
  // follows an `await poner` is already joined. A field set to `undefined` isn't kept in JSON, and
  // that is how `corregir` is removed further down.
  const poner = (en: Suya, que: object) => {
    const avance = en.leer('avance.json');
    Object.assign(
      avance.ejercicios[2026].papeles.find(({ nombre }: Dicho) => nombre === 'Corte'),
      que,
    );
    en.escribir('avance.json', avance);
    return juntar(ana, luis);
  };
  // También el que en la otra esperaba algo del cliente, que ya no se pide; si allá se deja, le sigue faltando.
  for (const antes of [{ estado: 'pendiente' }, { estado: 'espera', cierra: 'El arqueo' }]) {
    await poner(luis, antes);
    await poner(ana, { estado: 'elaborando' });
    const { estado, nota, cierra } = suyo(luis);
    assert.deepEqual([estado, nota, cierra], ['espera', 'Lo lleva Ana Solís.', undefined]);
    // A ella le falta algo para corregirlo: ya lo hizo, y nadie lo empieza otra vez.
    const corregir = [{ n: 1, que: 'El saldo' }];
    await poner(ana, { estado: 'espera', nota: 'Falta la carta', corregir });
    assert.deepEqual([suyo(luis).nota, suyo(ana).corregir], ['Lo lleva Ana Solís.', corregir]);
    await poner(ana, { estado: 'pendiente', corregir: undefined });
    const quedo = suyo(luis);
    // Passes only if `quedo` already had what `antes` says, with the same values: laying it on top
    // changes nothing. In the second round this asks for `cierra` to come back, after having been
    // gone while the papel was in other hands.
    assert.deepEqual({ ...quedo, ...antes }, quedo);
    assert.equal(quedo.de_otra, undefined);
  }
});

/**
 * Prints only the `tambien` of the first papel, and `null` when it has none. It fails if the year
 * has no papeles, so it is run after the work has been handed in.
 */
const TAMBIEN = `
import json, sys
from pathlib import Path
from distancia.copias.contenido import _con_quien_mas_lo_hizo
from expediente import avance
trabajo = Path(sys.argv[1])
papel, *_ = _con_quien_mas_lo_hizo(trabajo, "2026", avance.leer(trabajo, "2026"))["papeles"]
print(json.dumps(papel.get("tambien")))`;

test('de un papel que hicieron dos se queda el que escoge el equipo, y se puede escoger al revés', async () => {
  const [ana, luis] = dos('dos iguales');
  for (const una of [ana, luis]) assert.equal(python(['-c', ENTREGAR, una.trabajo]).salida, '');
  await juntar(ana, luis);
  const dar = (una: Suya) =>
    una.correr('del_equipo.py', ['vuelta', '--con-espera', '--trabajo', una.trabajo]);
  // Both give their round and carry it to the other, and then `ana` gives hers again, because her
  // first one was before anything arrived from `luis`. What it returns is the identifier of his
  // compu, which `--a` needs below.
  const vuelta = async () => {
    for (const [una, otra] of [[ana, luis] as const, [luis, ana] as const]) {
      await dar(una);
      llevar(una, otra);
    }
    return (await dar(ana)).auditorias[0].espera.compus[0].compu;
  };
  const deLuis = await vuelta();
  const estados = () => [ana, luis].map(una => delAno(una).papeles[0].estado);
  assert.deepEqual(
    estados(),
    ['listo', 'listo'],
    'mientras nadie escoja, cada quien tiene el suyo',
  );
  // Quien revisa el de Ana en su copia sabe que hay otro.
  const tambien = () => python(['-c', TAMBIEN, ana.trabajo], ana.opciones).salida;
  assert.equal(tambien().trim(), '[{"quien": "Luis Mora", "estado": "listo"}]');
  const solo = (...a: string[]) =>
    ana.correr('del_equipo.py', ['escoger', '--rubro=500', '--papel=Bancos', '--quien=Ana', ...a]);
  // Without arguments it chooses the papel of `ana`, where it is run; with `--a` and an
  // identifier, that of the other compu. `solo` stops before joining, to see what is known before
  // the other compu hears of it.
  const escoger = async (...a: string[]) => {
    assert.deepEqual(await solo(...a), { ok: true });
    await juntar(ana, luis);
  };
  // Se ve desde que se escoge, aunque la compu de Luis esté apagada.
  const luisLlevaYCedio = async () => {
    const [suya] = (await dar(ana)).auditorias[0].espera.compus;
    return [suya.papeles.length, suya.cedidos];
  };
  const bancos = [{ rubro: '500', nombre: 'Bancos' }];
  await solo();
  // Nothing has been carried to `luis` yet. Even so, `ana` must already count zero papeles waiting
  // from him and list his 'Bancos' as ceded.
  assert.deepEqual(await luisLlevaYCedio(), [0, bancos]);
  assert.equal(tambien().trim(), 'null');
  // Al de Ana su revisión le halló algo: si el equipo regresa a él, sigue por corregir.
  const corregir = [{ n: 1, que: 'El saldo de marzo' }];
  const avance = ana.leer('avance.json');
  Object.assign(avance.ejercicios[2026].papeles[0], { estado: 'por_corregir', corregir });
  ana.escribir('avance.json', avance);
  await escoger('--a', deLuis);
  assert.deepEqual(estados(), ['espera', 'listo']);
  await escoger();
  assert.deepEqual(estados(), ['por_corregir', 'espera']);
  assert.deepEqual(delAno(ana).papeles[0].corregir, corregir);
  // También desde la compu de Ana, que se quedó con el suyo: en la de Luis puede trabajar un auxiliar.
  await vuelta();
  assert.deepEqual(await luisLlevaYCedio(), [0, bancos]);
  // El de Ana se empezó a corregir y espera algo: también cede, y regresa como iba.
  const conEspera = ana.leer('avance.json');
  const [suyo] = conEspera.ejercicios[2026].papeles;
  const iba = { estado: 'espera', nota: 'Falta la carta', corregir_desde: suyo.corrida, corregir };
  // Gives the papel a new `corrida` while `corregir_desde` keeps the earlier one, as happens once
  // a correction has begun. When it cedes and comes back, the state, the note and both correction
  // fields must be as they were.
  Object.assign(suyo, { ...iba, corrida: '20990101-000000' });
  ana.escribir('avance.json', conEspera);
  await escoger('--a', deLuis);
  await vuelta();
  assert.deepEqual(estados(), ['espera', 'listo']);
  assert.ok(delAno(ana).papeles[0].de_otra);
  await escoger();
  const { de_otra: deOtra, hecho_aqui: hecho, ...quedo } = delAno(ana).papeles[0];
  // The two marks of having ceded must be gone, and `iba` laid over the rest must change nothing.
  // So what it had before ceding is back, and not only its state.
  assert.deepEqual([deOtra, hecho, { ...quedo, ...iba }], [undefined, undefined, quedo]);
});

test('si un archivo detenido es del cliente se decide una vez, y donde todavía no llega, cuando llegue', async () => {
  const [ana, luis] = dos('detenidos');
  const [balanza, otra] = ['Balanzas/Cédula de la balanza.xlsx', 'Nómina.xlsx'];
  // Replaces the whole list of held files, it doesn't add to it. `pesa` is what tells the tests'
  // files apart when the path is the same.
  const detener = (una: Suya, pesan: Record<string, number>) => {
    const suyos = Object.entries(pesan).map(([ruta, pesa], cambio) => [
      ruta,
      { desde: '2026-10-01', motivo: 'En duda', pesa, cambio },
    ]);
    una.escribir('filtro.json', { ejercicios: { 2026: Object.fromEntries(suyos) } });
  };
  const son = (una: Suya) =>
    Object.values(una.leer('filtro.json').ejercicios[2026]).map(uno => (uno as Dicho).es);
  const decidir = (una: Suya, archivo: string, es: string) =>
    una.correr('pedir_al_equipo.py', [
      'decidir',
      '--archivo',
      archivo,
      '--es',
      es,
      '--quien',
      'Ana',
    ]);
  detener(ana, { [balanza]: 100, [otra]: 7 });
  // En una Mac, y con otro archivo en el lugar del segundo.
  detener(luis, { [balanza.normalize('NFD')]: 100, [otra]: 8 });
  await decidir(ana, balanza, 'cliente');
  await decidir(ana, otra, 'despacho');
  await juntar(ana, luis);
  // The first decision arrives although the accent in 'Cédula' is stored decomposed on that side.
  // The second doesn't: the path is the same but it weighs 8 and not 7, so it is another file and
  // nobody has decided on it.
  assert.deepEqual(son(luis), ['cliente', undefined]);
  await decidir(luis, balanza, 'despacho');
  await juntar(ana, luis);
  assert.deepEqual(son(ana), ['despacho', 'despacho']);
  assert.deepEqual([cambiado(ana), cambiado(luis)], [[], []]);
  // Now `luis` does have the file that weighs 7. The 'despacho' that `ana` decided before must
  // apply to it on joining, without asking again.
  detener(luis, { [otra]: 7 });
  await juntar(ana, luis);
  assert.deepEqual(son(luis), ['despacho']);
});
