import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { iso } from '../../../app/cimientos/texto/comun/fecha.ts';
import { programa, python } from '../../de-prueba.ts';

const SOCIO = { persona_id: 's', nombre: 'Jorge Medina' };

function auditoria(ejercicios: Record<string, object>) {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  const dejar = (nombre: string, dato: unknown) =>
    writeFileSync(join(cwd, '_control', nombre), JSON.stringify(dato));
  const anos = Object.keys(ejercicios).map(ano => [ano, { socio_firma: SOCIO }]);
  dejar('alta.json', { empresa: 'Muestra, S.A.', ejercicios: Object.fromEntries(anos) });
  dejar('avance.json', { version: 1, ejercicios });
  return cwd;
}

const ver = (trabajos: readonly string[], entorno = {}) =>
  programa('agenda.py', ['ver', '--json', ...trabajos.flatMap(uno => ['--trabajo', uno])], {
    entorno,
  }).dicho;

test('de cada año abierto salen sus fechas, con la seña que llevan en su propio calendario', () => {
  const visitas = {
    decidida: {
      preliminar: { desde: '2026-01', hasta: '2026-09', fecha: '2026-10-20' },
      final: { desde: '2026-10', hasta: '2026-12', fecha: '2027-02-20' },
    },
    abierta: 'preliminar',
  };
  const firmada = { fecha: '2025-08-01' };
  const cwd = auditoria({
    2024: { legajo: { fechado: { fecha: '2025-03-31' }, cerrado: '2025-05-01' } },
    2025: { visitas, fechas: { carta: firmada }, legajo: { fechado: { fecha: '2026-03-31' } } },
    2026: { visitas, fechas: { informe: { fecha: '2027-03-31' } } },
    2027: {},
  });
  // Al asistente de una le contesta por la suya, sin que la diga.
  assert.equal(ver([], { VAREMO_TRABAJO: cwd }).auditorias[0]?.trabajo, cwd);
  // Con varios años abiertos él dice cuál en todo lo que corre.
  for (const cual of ['agenda.py', 'semana.py']) {
    const { dicho } = programa(cual, ['ver', '--ejercicio', '2026', '--trabajo', cwd]);
    const anos = dicho.auditorias.map((una: typeof dicho) => una.bloque.ejercicio);
    assert.deepEqual(anos, ['2026'], cual);
  }
  const { auditorias } = ver([cwd, '/no-esta']);
  assert.deepEqual(auditorias.pop(), {
    trabajo: '/no-esta',
    error: 'Esta carpeta no es de una auditoría: le falta su alta.',
  });
  const fechas = auditorias.map(
    ({
      bloque,
      ejercicio,
    }: {
      ejercicio: string;
      bloque: { fechas: { c: string; f: string }[] };
    }) => [ejercicio, Object.fromEntries(bloque.fechas.map(({ c, f }) => [c, f]))],
  );
  assert.deepEqual(fechas, [
    // Ya fechado, sólo queda lo que sigue.
    ['2025', { legajo: '2026-05-30' }],
    [
      '2026',
      {
        visita_preliminar: '2026-10-20',
        visita_final: '2027-02-20',
        carta: '2026-10-20',
        informe: '2027-03-31',
        asamblea: '2027-04-15',
        legajo: '2027-05-30',
      },
    ],
    ['2027', { visitas: null, carta: null, informe: null, asamblea: '2028-04-15' }],
  ]);

  const [, suya] = auditorias;
  const salida = join(cwd, 'fechas.ics');
  programa('calendario.py', ['ics', '--salida', salida, '--ejercicio', '2026'], { cwd });
  const informe = suya.bloque.fechas.find(({ c }: { c: string }) => c === 'informe');
  assert.match(readFileSync(salida, 'utf8'), new RegExp(`UID:${informe.u}@varemo`));
  const senas = auditorias.flatMap(({ bloque }: { bloque: { fechas: { u: string }[] } }) =>
    bloque.fechas.map(({ u }) => u),
  );
  assert.equal(new Set(senas).size, senas.length, 'ninguna se repite de un año a otro');
});

test('la visita final que se abrió antes de su día ya no se anuncia, ni se le pide fecha', () => {
  const preliminar = { desde: '2026-01', hasta: '2026-09', fecha: '2999-01-12' };
  const final = { desde: '2026-10', hasta: '2026-12' };
  const con = (fecha: object, abierta_desde?: string) => {
    const decidida = { preliminar, final: { ...final, ...fecha } };
    const cwd = auditoria({ 2026: { visitas: { decidida, abierta: 'final', abierta_desde } } });
    const { fechas, hechas } = ver([cwd]).auditorias[0].bloque;
    const suya = ({ c }: { c: string }) => c === 'visita_final';
    const salida = join(cwd, 'fechas.ics');
    programa('calendario.py', ['ics', '--salida', salida], { cwd });
    const enSuCalendario = readFileSync(salida, 'utf8');
    return [
      fechas.some(suya),
      hechas.find(suya).f,
      hechas.find(suya).d,
      /UID:visita_final.+?DATE:(\d+)/s.exec(enSuCalendario)?.[1],
      /UID:visita_preliminar[^:]+:[^:]+:[^:]+:29990112.+CANCELLED/s.test(enSuCalendario),
    ];
  };
  assert.deepEqual(con({}), [false, null, undefined, undefined, false]);
  // En su propio calendario queda el día en que empezó, y se quita el de la preliminar, que ya no fue.
  assert.deepEqual(con({ fecha: '2999-02-20' }, '2026-12-28T18:00:00.000Z'), [
    false,
    '2999-02-20',
    '2026-12-28',
    '20261228',
    true,
  ]);
});

test('lo que se quedó sin día se quita del calendario de quien lo tenía, hasta que tenga otro', () => {
  const cwd = auditoria({ 2026: {} });
  const correr = (nombre: string, args: string[], entrada?: object) =>
    assert.equal(programa(nombre, args, { cwd, entrada }).falla, null);
  const laVisita = (fecha: string | null) =>
    correr('visitas.py', ['decidir', '--quien=Ana', '--desde=-'], {
      final: { desde: '2026-01', hasta: '2026-12', fecha },
    });
  const anotar = (cual: string) =>
    correr('calendario.py', ['anotar', `--cual=${cual}`, '--fecha=2999-03-31', '--quien=Ana']);
  const seQuitan = () =>
    ver([cwd]).auditorias[0].bloque.hechas.map(({ c, f }: { c: string; f: string }) => [c, f]);
  laVisita('2999-01-12');
  for (const cual of ['informe', 'dictamen']) anotar(cual);
  assert.deepEqual(seQuitan(), []);
  laVisita(null);
  for (const cual of ['informe', 'dictamen']) correr('calendario.py', ['quitar', '--cual', cual]);
  assert.deepEqual(seQuitan(), [
    ['visita_final', '2999-01-12'],
    ['informe', '2999-03-31'],
    ['dictamen', '2999-03-31'],
    ['legajo', '2999-05-30'],
  ]);
  const salida = join(cwd, 'fechas.ics');
  correr('calendario.py', ['ics', '--salida', salida]);
  assert.equal(readFileSync(salida, 'utf8').match(/STATUS:CANCELLED/g)?.length, 4);
  laVisita('2999-02-12');
  anotar('informe');
  assert.deepEqual(seQuitan(), [['dictamen', '2999-03-31']]);
  // La carta se esperaba para la visita: ya firmada, tampoco se recuerda.
  correr('calendario.py', ['anotar', '--cual=carta', '--fecha=2026-10-01', '--quien=Ana']);
  assert.deepEqual(seQuitan()[0], ['carta', '2999-02-12']);
  // El informe que se fechó sin prometerlo otra vez sigue en su calendario con el día que se quitó.
  const fechado = auditoria({
    2026: {
      fechas_que_eran: { informe: '2999-03-31' },
      legajo: { fechado: { fecha: '2027-01-01' } },
    },
  });
  assert.equal(ver([fechado]).auditorias[0].bloque.hechas[0].f, '2999-03-31');
});

test('a la única visita nadie le dice la final', () => {
  const enDias = (dias: number) => iso(new Date(Date.now() + dias * 86_400_000));
  const final = { desde: '2026-01', hasta: '2026-12', fecha: enDias(5) };
  const cwd = auditoria({ 2026: { visitas: { decidida: { final }, abierta: 'final' } } });
  // Lo segundo se pidió cuando iban a ser dos.
  const tarde = [
    { area: 'Bancos', pide: 'La balanza', visita: 'final', para: enDias(-3) },
    { area: 'Clientes', pide: 'La relación', visita: 'preliminar' },
  ];
  const pedir = ['pedir', '--quien', 'Ana', '--desde', '-'];
  assert.equal(programa('solicitudes.py', pedir, { cwd, entrada: tarde }).falla, null);
  const { fechas } = ver([cwd]).auditorias[0].bloque;
  assert.equal(fechas.find(({ c }: { c: string }) => c === 'visita_final').t, 'La visita');
  const { dicho: semana } = programa('semana.py', ['ver', '--trabajo', cwd]);
  const { dicho: calendario } = programa('calendario.py', ['visor'], { cwd });
  const dicen = JSON.stringify([semana, calendario]);
  assert.match(dicen, /pone en riesgo la visita, el /);
  assert.match(dicen, /## La visita\\n.+La balanza.+La relación/);
  assert.doesNotMatch(dicen, /la visita (final|preliminar)/i);
});

test('de la que se cerró antes de su límite se dice qué día quitar del calendario, aquí y en su copia', () => {
  const legajo = { fechado: { fecha: '2999-03-31' }, cerrado: '2999-04-20' };
  const cwd = auditoria({ 2026: { legajo } });
  const guion = `
import json, sys
from pathlib import Path
from distancia.copias.de_aqui import resumen_de
print(json.dumps(resumen_de(Path(sys.argv[1]), "2026")["agenda"]))`;
  const enSuCopia = JSON.parse(python(['-c', guion, cwd]).salida);
  for (const { cerrado, hechas } of [enSuCopia, ver([cwd]).auditorias[0].bloque]) {
    assert.equal(cerrado, true);
    assert.equal(hechas.find(({ c }: { c: string }) => c === 'legajo').f, '2999-05-30');
  }
});

test('apagada no lee ninguna', () => {
  for (const VAREMO_AGENDA of ['0', ' No ', 'apagada'])
    assert.deepEqual(ver(['/no-esta'], { VAREMO_AGENDA }), { prendida: false, auditorias: [] });
  assert.equal(ver([], { VAREMO_AGENDA: 'off' }).prendida, true);
});
