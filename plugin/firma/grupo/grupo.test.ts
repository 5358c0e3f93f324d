/*
 * Runs the Python group programs against temporary audit folders and checks what they record about
 * a group's components: who audits each one, which steps are still owed and what the signer gets
 * to read. `auditoria` lays down the `_control` JSON files; the tests then write through
 * `grupo.anotar` or `grupo.py` and read back through `ver`, `visor` or printed JSON. The state
 * lives on disk, so calls within a test build on one another and their order matters: ids, chips
 * and counts depend on what was noted before. The later tests add what other computers say, or
 * what an earlier year left, and check how it is combined.
 */
import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../app/cimientos/nucleo/principal/lugares.ts';
import { loQueLeyo } from '../../../app/cimientos/panel/principal/lecturas.ts';
import { programa, python } from '../../de-prueba.ts';

const papel = (nombre: string, estado: string) => ({ rubro: '100', nombre, estado });

function auditoria(empresa: string, papeles: object[] = []) {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  const dejar = (nombre: string, dicho: object) =>
    writeFileSync(join(cwd, '_control', nombre), JSON.stringify(dicho));
  // Rewrites the file from scratch, with `mas` spread last so that it can replace `papeles` as
  // well as add keys. Nothing carries over between calls: `avance({ legajo })` drops the `fechas`
  // an earlier call had set, and the tests below count on that.
  const avance = (mas = {}) =>
    dejar('avance.json', { version: 1, ejercicios: { 2026: { rubros: [], papeles, ...mas } } });
  dejar('alta.json', { empresa, ejercicios: { 2026: {} } });
  avance();
  return { cwd, avance };
}

/**
 * The order matters because the tests cut this list by position: `slice(1, 2)` is `instrucciones`
 * and `slice(0, 1)` is `competencia`. A component that another auditor handles reads "Listo" once
 * these four are noted.
 */
const PASOS = ['competencia', 'instrucciones', 'regreso', 'posteriores'].map(paso => ({
  paso,
  fecha: '2026-11-10',
  donde: 'Carta',
}));

test('de cada componente se sabe quién lo audita y qué falta, y nada de eso detiene la fecha', () => {
  const { cwd, avance } = auditoria('Tenedora');
  // One of its two papers is ready, which is where "1 de 2 papeles listos" comes from further
  // down. The component is later noted as "Fábrica, S. A.", so finding this audit also depends on
  // matching names that are written differently.
  const fabrica = auditoria('Fábrica', [papel('Caja', 'listo'), papel('Ventas', 'pendiente')]);
  const lista = join(carpetaPasajera(), 'vedado.json');
  const una = ({ cwd }: { cwd: string }, nombres: string[]) => ({
    trabajo: cwd,
    propias: [],
    carpetas: [],
    nombres,
  });
  writeFileSync(
    lista,
    JSON.stringify({
      aplicacion: [],
      auditorias: [una({ cwd }, ['Tenedora']), una(fabrica, ['Fábrica'])],
    }),
  );
  // The list reaches the Python programs through this variable alone, so pointing it at a path
  // that does not exist is enough to play a session that cannot see the other audits.
  const entorno = { VAREMO_VEDADO_AL_DIA: lista };
  // A function and not a stored value: it runs the program again on each call, so it reflects what
  // is on disk at that moment.
  const visor = () => programa('calendario.py', ['visor'], { cwd, entorno }).dicho;
  // The data travels as a JSON argument instead of being pasted into the script, so quotes and
  // accents need no escaping. A `Falla` is caught and printed, so success and refusal both come
  // back as text: an id such as `G1`, or a line that begins with "Falla:".
  const anotar = (dicho: object) =>
    python(
      [
        '-c',
        'import json, sys\nfrom pathlib import Path\nfrom expediente import Falla, grupo\ntry: print(grupo.anotar(Path.cwd(), "2026", json.loads(sys.argv[1])))\nexcept Falla as falla: print("Falla:", falla)',
        JSON.stringify(dicho),
      ],
      { cwd, entorno },
    ).salida.trim();
  const grupo = (...args: string[]) => programa('grupo.py', args, { cwd, entorno });

  // Until somebody says how the subsidiaries are presented, the panel has no `grupo` key. Saying
  // it creates the group, still without components.
  assert.equal(visor().grupo, undefined);
  assert.equal(grupo('subsidiarias', '--como', 'consolida').falla, null);
  assert.equal(visor().grupo.cuenta, 'Sin componentes');

  // Ids are handed out in the order the components are noted, so the G1, G2 and G3 used below
  // depend on this sequence.
  assert.equal(anotar({ nombre: 'Fábrica, S. A.', quien: 'compu', pasos: PASOS }), 'G1');
  // Una sesión lee ese registro, y de las demás auditorías de esta compu no sabe ni que están.
  const escrito = readFileSync(join(cwd, '_control/grupo.json'), 'utf8');
  assert.ok(!escrito.includes(fabrica.cwd));
  // With `otro` the name of the firm is required; the refused cases below include one that leaves
  // it out.
  assert.equal(anotar({ nombre: 'Norte', quien: 'otro', despacho: 'Ejemplo, S.C.' }), 'G2');
  assert.equal(anotar({ nombre: 'Sur', quien: 'equipo', cierre: '2026-09-30' }), 'G3');
  // Lo nuevo de uno que ya está no borra lo demás.
  assert.equal(anotar({ nombre: 'NORTE', pasos: PASOS.slice(1, 2) }), 'G2');
  // Se le diga como se le diga, es el mismo; con otro tipo de sociedad, no.
  for (const nombre of ['Fabrica SA', 'fábrica', 'G1']) assert.equal(anotar({ nombre }), 'G1');
  // A name that starts with a digit is still a name. The next call uses the id in place of the
  // name to add the work, and the component must keep the name it had instead of becoming "G4".
  assert.equal(anotar({ nombre: '3M', quien: 'equipo' }), 'G4');
  anotar({ nombre: 'G4', trabajo: 'Sus rentas' });
  assert.equal(grupo('ver').dicho.componentes.at(-1).nombre, '3M');
  // Takes the fourth one out again, because the counts that follow expect three components.
  grupo('quitar', '--id', 'G4');
  // The other company type makes this a new component, and a new one cannot be noted without
  // `quien`. The refusal lists those already there, in case one of them was meant.
  assert.match(anotar({ nombre: 'Fábrica, S.C.' }), /quién lo audita.*Fábrica, S\. A\.; NORTE/);
  // Refused in turn: a new component without its auditor, another firm without its name, steps for
  // a component the group's own team works on, and a step dated in the future.
  for (const malo of [
    { nombre: 'Este' },
    { nombre: 'Este', quien: 'otro' },
    { nombre: 'Sur', pasos: PASOS },
    { nombre: 'Norte', pasos: [{ ...PASOS[0], fecha: '2999-01-01' }] },
  ])
    assert.match(anotar(malo), /^Falla/);

  // A report date far ahead keeps the pending steps from being late, so the chip counts what is
  // done ("1 de 4 pasos") and not what is missing.
  avance({ fechas: { informe: { fecha: '2999-03-26' } } });
  const { grupo: suyo, antes_de_firmar } = visor();
  // The first component has its four steps, the second only `instrucciones`, and the third belongs
  // to the team, which owes no steps: one ready, one pending, one of the team.
  assert.equal(
    suyo.texto,
    '3 componentes: 1 listo, 1 con pasos por hacer y 1 que trabaja el equipo del grupo.',
  );
  const chips = (de: { componentes: { chip: string }[] }) => de.componentes.map(uno => uno.chip);
  // El que tiene algo por hacer, antes.
  assert.deepEqual(chips(suyo), ['1 de 4 pasos', 'Listo', 'Lo hace el equipo']);
  // Having the four steps noted and having the other audit finished are separate matters: the chip
  // says "Listo" while this text still reports one of two papers.
  assert.match(suyo.componentes[1].avance.texto, /^1 de 2 papeles listos.*todavía no se fecha/);
  // Si la otra avanza, o apenas llega a esta compu, el panel lo vuelve a preguntar.
  const orden = [join(RAIZ, 'plugin/programas/calendario.py'), 'visor', '--json'];
  const conLoLeido = { ...entorno, VAREMO_LO_LEIDO: '1' };
  // With that variable set, the output also carries what the program read, and `loQueLeyo` turns
  // it into entries by path. Both the list and the other audit's progress must appear, or a change
  // in them would go unnoticed by the panel.
  const leyo = new Map(loQueLeyo(python(orden, { cwd, entorno: conLoLeido }).salida));
  for (const uno of [lista, join(fabrica.cwd, '_control', 'avance.json')]) assert.ok(leyo.get(uno));
  // El asistente no alcanza la lista: no es que la otra no esté.
  const sinLista = { VAREMO_VEDADO_AL_DIA: `${lista}.no` };
  const delAsistente = programa('grupo.py', ['ver'], { cwd, entorno: sinLista }).dicho;
  assert.match(delAsistente.componentes[1].avance.texto, /no se puede ver/);
  assert.equal(suyo.componentes[2].cierre_texto, '30 de septiembre de 2026');
  // What the group owes goes to `mas`, which informs, and stays out of `impide`, which stops the
  // date.
  assert.doesNotMatch(antes_de_firmar.impide.join(), /grupo|componente/);
  assert.match(
    antes_de_firmar.mas.join(),
    /en el grupo, 1 componente tiene pasos por hacer \(NORTE.* se evalúan antes de fechar/,
  );
  // This also drops the future report date. With the report already dated, the same pending steps
  // are told as something that was not noted in time.
  avance({ legajo: { fechado: { fecha: '2027-02-15' } } });
  assert.match(
    visor().antes_de_firmar.mas.join(),
    /\(NORTE.*\): el informe se fechó sin que se anotaran/,
  );

  // Now the report date is behind, so what is owed is late. Only `instrucciones` is noted for the
  // second component: 4 − 1 = 3 missing.
  avance({ fechas: { informe: { fecha: '2026-03-26' } } });
  const tarde = grupo('ver').dicho;
  assert.deepEqual([tarde.cuenta, tarde.tono, chips(tarde)[0]], ['1 tarde', 'rojo', 'Faltan 3']);

  // The id is accepted in lower case, and with `--paso` the component stays and loses just that
  // step: from three missing to four.
  assert.equal(grupo('quitar', '--id', 'g2', '--paso', 'instrucciones').falla, null);
  assert.equal(chips(grupo('ver').dicho)[0], 'Faltan 4');
  // Lo que se hizo con un auditor no vale para el que entra en su lugar.
  anotar({ nombre: 'Norte', pasos: PASOS });
  // "EJEMPLO" counts as the same firm as "Ejemplo, S.C.", so the four steps noted a moment ago
  // stay valid.
  anotar({ nombre: 'Norte', despacho: 'EJEMPLO' });
  assert.equal(chips(grupo('ver').dicho)[1], 'Listo');
  // A different firm discards the four earlier steps, and the one that comes in the same call is
  // kept for the new auditor: 4 − 1 = 3.
  anotar({ nombre: 'Norte', despacho: 'Muestra y Asociados', pasos: PASOS.slice(0, 1) });
  assert.equal(chips(grupo('ver').dicho)[0], 'Faltan 3');
  // Without an id it means that the company no longer heads a group, and that is refused while
  // components remain.
  assert.match(grupo('quitar').falla!, /quita primero/);
  assert.equal(grupo('quitar', '--id', 'G2').falla, null);
  // Leaves a single pending paper in the audit and returns the count with the number of
  // components, which stays at two because the components live in another file.
  const cuenta = (nombre: string, legajo = {}) => {
    avance({ papeles: [papel(nombre, 'pendiente')], legajo });
    const { cuenta, componentes } = grupo('ver').dicho;
    return [cuenta, componentes.length];
  };
  // Los componentes ya están, y su papel no entra al alcance: todavía falta algo.
  assert.deepEqual(cuenta('Bancos'), ['Sin papel', 2]);
  // It is enough for the group's paper to be in the scope; its state here is still `pendiente`.
  // With the file closed, as in the next case, its absence is no longer pointed out.
  assert.deepEqual(cuenta('Auditoría de grupo'), ['Al día', 2]);
  assert.deepEqual(cuenta('Bancos', { cerrado: { fecha: '2027-04-01' } }), ['Al día', 2]);
});

test('lo que debe el auditor que anotó otra compu se le sigue pidiendo, diga lo que diga aquí el asistente', () => {
  const { cwd } = auditoria('Tenedora', []);
  // The last argument of `grupo.anotar` is what the other computers hold. There the component
  // belongs to another firm with no steps done; here it is being noted as the team's own.
  const guion = `
from pathlib import Path
from expediente import grupo
norte = {"nombre": "Norte", "quien": "otro", "despacho": "Vega, S.C.", "pasos": {}}
grupo.anotar(Path("."), "2026", {"nombre": "Norte", "quien": "equipo"}, [{"grupo": [norte]}])`;
  const { salida } = python(['-c', guion], { cwd, entorno: { VAREMO_AUTOR: 'el asistente' } });
  assert.match(salida, /“Norte” lo audita el equipo del grupo: a nadie más se le pide nada/);
});

test('los componentes y el papel que lleva otra compu de la auditoría también los lee quien firma', () => {
  const { cwd } = auditoria('Tenedora', [papel('Auditoría de grupo', 'pendiente')]);
  // `alla` is taken from a real record, which is then deleted so that this computer starts empty
  // and notes something different. `las_demas` is replaced before the case is built, so `ver`
  // combines three computers: one that knows a component without steps, `alla`, and one that says
  // nothing.
  const guion = `
import json
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from expediente import grupo
from firma.caso import Caso
from firma.cierre.sabido import Sabido
from firma.grupo import ver
from firma.litigios.escrita import escrita
pasos = lambda *cuales: [{"paso": uno, "fecha": "2026-11-10", "donde": "Carta"} for uno in cuales]
norte = {"nombre": "Norte", "quien": "otro", "despacho": "Ejemplo, S.C."}
grupo.anotar(Path("."), "2026", {**norte, "trabajo": "Sus ventas", "pasos": pasos("competencia", "regreso")})
grupo.anotar(Path("."), "2026", {"nombre": "Sur", "quien": "compu"})
grupo.anotar(Path("."), "2026", {**norte, "nombre": "Este", "pasos": pasos("competencia")})
alla = {"persona": "Luis Mora", "subsidiarias": "consolida", "grupo": grupo.componentes(Path("."), "2026"), "papeles": [{"rubro": "100", "nombre": "Auditoría de grupo", "estado": "listo"}]}
for ruta in Path("_control").rglob("grupo.json"):
    ruta.unlink()
grupo.anotar(Path("."), "2026", {**norte, "nombre": "NORTE, S.A. de C.V.", "pasos": pasos("instrucciones", "posteriores")})
grupo.anotar(Path("."), "2026", {"nombre": "Este", "quien": "otro", "despacho": "Muestra y Asociados"})
grupo.anotar(Path("."), "2026", {**norte, "nombre": "Oeste", "pasos": pasos(*grupo.PASOS)})
alla["grupo"].append({"nombre": "Oeste", "quien": "otro", "despacho": "Nuevo, S.C.", "pasos": {}, "desde": "2999-01-01"})
papeles.las_demas = lambda *_: [{"grupo": [{**norte, "pasos": {}}]}, alla, {}]
caso = Caso(Path("."), "2026", date.today())
datos, _, mas, *_ = ver(caso)
grupo.anotar(Path("."), "2026", {"nombre": "Oeste", "pasos": pasos("competencia")}, [alla])
grupo.anotar(Path("."), "2026", {"nombre": "Sur", "pasos": pasos("competencia")}, [alla])
oeste = [uno["chip"] for uno in ver(caso).datos["componentes"] if uno["nombre"] in ("Oeste", "Sur")]
print(json.dumps([[[uno["nombre"], uno["chip"], uno["quien_texto"], "avance" in uno, uno["trabajo_texto"]] for uno in datos["componentes"]], datos["papel"]["listo"], mas, datos["subsidiarias"], Sabido(caso).estados, escrita({"abogado": "Bufete"}, caso), oeste]))`;
  const { salida } = python(['-c', guion], { cwd });
  // Takes the last line of the output, so anything printed before the JSON does not break the
  // parsing.
  const [componentes, listo, mas, subsidiarias, estados, carta, pasos] = JSON.parse(
    salida.trim().split('\n').at(-1)!,
  );
  // The last component is complete only when joined: `competencia` and `regreso` come from there,
  // `instrucciones` and `posteriores` from here, and both spellings count as one name. "Este"
  // changed firm here, so its step from there is dropped. "Oeste" has four steps here, but the
  // change of firm there carries a later `desde` and wins. "Sur" exists only there.
  assert.deepEqual(componentes, [
    // Lo que allá se hizo con el auditor de antes no vale para el de hoy.
    ['Este', 'Por empezar', 'Otro despacho, Muestra y Asociados', false, null],
    // Y si allá se cambió después, tampoco aquí vale lo del de antes.
    ['Oeste', 'Por empezar', 'Otro despacho, Nuevo, S.C.', false, null],
    ['Sur', 'Por empezar', 'El mismo despacho, en otra auditoría', false, null],
    ['NORTE, S.A. de C.V.', 'Listo', 'Otro despacho, Ejemplo, S.C.', false, 'Sus ventas'],
  ]);
  // Here the paper is pending and nobody said how the subsidiaries are presented; both answers
  // come from the other computer.
  assert.deepEqual(
    [listo, subsidiarias, estados],
    [true, 'consolida', 'estados financieros consolidados de Tenedora al 31 de diciembre de 2026'],
  );
  assert.ok(carta.includes(estados), 'la carta al abogado habla de los mismos');
  assert.match(mas.join(), /3 componentes tienen pasos por hacer \(Este; Oeste; Sur/);
  // Lo que se le pide al nuevo se anota con él; y del que sólo está en otra compu ya se sabe quién lo audita.
  assert.deepEqual(pasos, ['1 de 4 pasos', '1 de 4 pasos']);
});

test('lo que alguien dice del grupo ese año vale en todas las compus, aunque cada una lo empezara como el anterior', () => {
  const [ana, julian] = [auditoria('Tenedora').cwd, auditoria('Tenedora').cwd];
  // `suyo` builds what one folder would publish, so each side is asked with the other's data. Both
  // inherit `consolida`; then one says `participacion`, and then the other says there is no group,
  // which wins although a component was noted. The second loop repeats that denial and lets each
  // side in turn note something afterwards, which makes it a group again.
  const guion = `
import json, sys
from pathlib import Path
from equipo.publicado.armar import armar
from expediente import grupo
ana, julian = map(Path, sys.argv[1:])
suyo = lambda de: [armar(de, "2026", {"pasadas": {}, "aplicadas": []}, {}, [], {})]
for una in (ana, julian):
    grupo.seguir(una, "2025", "2026", [{"subsidiarias": "consolida"}])
dichos = []
grupo.anotar(julian, "2026", {"nombre": "Norte", "quien": "equipo"})
for decir in (lambda: None, lambda: grupo.decir_subsidiarias(julian, "2026", "participacion"), lambda: grupo.quitar(ana, "2026", None, None)):
    decir()
    dichos.append([[grupo.es_de_grupo(una, "2026", suyo(otra)), grupo.subsidiarias(una, "2026", suyo(otra))] for una, otra in ((ana, julian), (julian, ana))])
otra_vez = []
for una, otra in ((julian, ana), (ana, julian)):
    grupo.quitar(ana, "2026", None, None, suyo(julian))
    grupo.anotar(una, "2026", {"nombre": "Norte", "trabajo": "Sus ventas"}, suyo(otra))
    otra_vez.append([grupo.es_de_grupo(ana, "2026", suyo(julian)), grupo.es_de_grupo(julian, "2026", suyo(ana))])
sigue = grupo.quitar(ana, "2026", "G1", None, suyo(julian))
alla, adelante = [{"subsidiarias": "consolida", "subsidiarias_desde": "2999-01-01T00:00:00.000Z"}], []
for decir in (lambda: grupo.quitar(ana, "2026", None, None, alla), lambda: grupo.anotar(ana, "2026", {"nombre": "Sur", "quien": "equipo"}, alla)):
    decir()
    adelante.append(grupo.es_de_grupo(ana, "2026", alla))
print(json.dumps([*dichos, otra_vez, sigue, adelante]))`;
  const { salida } = python(['-c', guion, ana, julian]);
  // Both points of view must give the same answer, so one expectation is written once and required
  // twice.
  const enLasDos = (...dice: unknown[]) => [dice, dice];
  assert.deepEqual(JSON.parse(salida.trim().split('\n').at(-1)!), [
    enLasDos(true, 'consolida'),
    enLasDos(true, 'participacion'),
    enLasDos(false, null),
    enLasDos(true, true), // Quien luego anota algo de uno que ya estaba, aquí o en la otra, dice que sí lo es.
    true, // El que también anotó la otra sigue ahí hasta que se quita en ella.
    [false, true], // Lo último que se dice vale aunque el reloj de la otra vaya adelante.
  ]);
});

test('la empresa que encabezaba un grupo lo sigue encabezando al empezar otro año, mientras no se diga que no', () => {
  const [raiz, cliente, equipo] = [carpetaPasajera(), carpetaPasajera(), carpetaPasajera()];
  const cwd = join(raiz, 'Tenedora');
  // Can be called again for a year that already exists; further down that shows that a repeated
  // registration does not bring back a group that was denied.
  const alta = (ejercicio: string) => {
    const dicha = { empresa: 'Tenedora', ejercicio, cliente, equipo, trabajo: cwd };
    const args = Object.entries(dicha).flatMap(([que, dice]) => [`--${que}`, dice]);
    assert.equal(programa('alta.py', ['guardar', ...args]).falla, null);
  };
  // Asks about 2027 explicitly, since the same folder also holds 2026.
  const de = (nombre: string, ...args: string[]) =>
    programa(nombre, [...args, '--ejercicio=2027'], { cwd });
  const anotar = 'grupo.anotar(Path("."), "2026", {"nombre": "Norte", "quien": "equipo"})';
  const deLaOtra = 'print(grupo.empresas(Path("."), "2027", []))';
  const correr = (que: string) =>
    python(['-c', `from pathlib import Path\nfrom expediente import grupo\n${que}`], { cwd });

  alta('2026');
  programa('grupo.py', ['subsidiarias', '--como', 'consolida'], { cwd });
  correr(anotar);
  alta('2027');
  assert.match(
    de('encargo.py', 'ver').dicho.markdown,
    /auditar los estados financieros consolidados/,
  );
  // Quién audita cada componente se dice otra vez; que su balanza no es la de la empresa ya se sabe.
  assert.equal(de('grupo.py', 'ver').dicho.cuenta, 'Sin componentes');
  assert.equal(correr(deLaOtra).salida.trim(), "['Norte']");

  // Accepted without removing anything first, because 2027 has no components of its own; the one
  // noted belongs to 2026.
  assert.equal(de('grupo.py', 'quitar').falla, null);
  alta('2027');
  assert.equal(de('grupo.py', 'ver').dicho, null);
  // También si el año pasado lo dijo otra compu.
  const alla = `grupo.seguir(Path("."), "2027", "2028", [{"subsidiarias": "participacion", "subsidiarias_desde": "2999"}])`;
  // This folder denied the group for 2027, but the other computer's statement carries a later
  // date, so 2028 starts from that one.
  const { salida } = correr(`${alla}\nprint(grupo.subsidiarias(Path("."), "2028"))`);
  assert.equal(salida.trim(), 'participacion');
});
