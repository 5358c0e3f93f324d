import assert from 'node:assert/strict';
import { test } from 'node:test';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemplo, ejemploPuntaje } from './ejemplo.ts';
import { notaDeIndicios } from './indicios.ts';
import { verEvidencia } from './ver.ts';

// biome-ignore lint/suspicious/noExplicitAny: el programa contesta lo que sea
const ver = (evidencia: any, cerrado = false) => verEvidencia({ evidencia }, { cerrado });

test('sin nada que enseñar no hay bloque, y una de sus dos partes puede faltar', () => {
  for (const nada of [undefined, null, [], {}, { semaforo: { papeles: [] }, riesgos: null }])
    assert.equal(ver(nada), null);
  const { riesgos } = ejemplo();
  assert.equal(ver({ riesgos })!.semaforo, null);
  assert.equal(ver({ riesgos })!.riesgos!.filas.length, 4);
  // Los hizo otra compu: se dice dónde se ven.
  const deOtras = 'Falta el papel que se hizo en la compu de Ana: ahí se ve lo suyo.';
  const { semaforo } = ver({ semaforo: { papeles: [], de_otras: deOtras } })!;
  assert.deepEqual([semaforo!.filas, semaforo!.deOtras], [[], deOtras]);
});

test('cada papel dice por qué pide más, y cada fuente de dónde viene; lo que no se conoce es lo más débil', () => {
  const { semaforo } = ver(ejemplo())!;
  const [pide, , , , fuerte] = semaforo!.filas;
  assert.deepEqual(
    pide!.renglones.map(([etiqueta]) => etiqueta),
    ['Pide más', ''],
  );
  assert.match(pide!.nota!, /^De alguna fuente nadie dijo/);
  assert.deepEqual(
    fuerte!.fuentes.map(({ lugar, tono }) => [lugar, tono]),
    [
      ['Carpeta del equipo · Fuerte: de un tercero, original, obtenida por el auditor', 'listo'],
      ['Carpeta del cliente · Media: de un tercero, original, entregada por la empresa', 'espera'],
      ['Legajo del año pasado · del año pasado: no es evidencia de este año', ''],
    ],
  );
  const raro = ver({
    semaforo: { papeles: [{ papel: 'Uno', nivel: 'otro' }, { nivel: 'fuerte' }] },
  });
  assert.deepEqual(
    raro!.semaforo!.filas.map(({ chip, tono }) => [chip, tono]),
    [['Débil', 'rojo']],
  );
});

test('de un riesgo se escribe la conclusión cuando todo lo que lo prueba está aprobado', () => {
  const uno = (estado: string, aprobados: boolean[], cambio = false) => {
    const respuesta = aprobados.map(aprobado => ({ papel: 'Uno', aprobado }));
    const riesgo = { id: 'R1', riesgo: 'que falte', estado, cambio, respuesta, donde: 'Ahí' };
    const { concluir, nota } = ver({ riesgos: { riesgos: [riesgo] } })!.riesgos!.filas[0]!;
    return [concluir, nota?.split(/[ :]/)[0]];
  };
  assert.deepEqual(uno('sin_respuesta', []), [false, 'Un']);
  assert.deepEqual(uno('en_curso', [true, false]), [false, 'Su']);
  assert.deepEqual(uno('sin_conclusion', [true]), [true, 'Sus']);
  assert.deepEqual(uno('concluido', [true]), [false, undefined]);
  assert.deepEqual(uno('concluido', [true], true), [true, 'Uno']);
  assert.deepEqual(uno('concluido', [true, false], true), [false, 'Uno']);
});

test('con el legajo cerrado, de un riesgo no se dice que alguien vaya a aprobar o a concluir', () => {
  const cerrado = { cerrado: '2027-05-20' };
  const conCambio = { ...cerrado, cambio: { id: 'C1', que: 'La sumaria' } };
  const uno = (legajo: object, mas: object) => {
    const evidencia = { riesgos: { riesgos: [{ riesgo: 'que falte', ...mas }] } };
    return verFirma({ evidencia, legajo }).evidencia!.riesgos!.filas[0]!;
  };
  const dice = (legajo: object) => {
    const { chip, nota } = uno(legajo, { estado: 'en_curso' });
    return [chip, nota];
  };
  assert.deepEqual(dice(cerrado), ['Con papeles sin aprobar', null]);
  for (const abierto of [{}, conCambio])
    assert.deepEqual(dice(abierto), [
      'En curso',
      'Su conclusión se escribe cuando sus papeles estén aprobados.',
    ]);
  const cambio = { estado: 'sin_conclusion', cambio: true, es_otro: true };
  const cambiado = 'El riesgo cambió después de la conclusión';
  assert.equal(uno({}, cambio).nota, `${cambiado}: hay que volver a verla.`);
  assert.equal(uno(cerrado, cambio).nota, `${cambiado}, y no se volvió a concluir.`);
});

test('lo que proponen las pólizas dice cuántas son, cuánto mueven y qué se decidió', () => {
  const indicios = ver(ejemploPuntaje())!.riesgos!.indicios!;
  const { filas } = indicios;
  assert.match(
    notaDeIndicios(indicios, true),
    /^9 de las 1,240 pólizas del año tienen .*\(40 de 100 o más\).* 3 esperan que/,
  );
  const suyos = ejemploPuntaje();
  const pesos = { quien: 'Rosa Peña', desde: '2026-11-09T18:00:00-06:00' };
  Object.assign(suyos.riesgos.indicios, { pesos });
  assert.match(
    notaDeIndicios(ver(suyos)!.riesgos!.indicios!, false),
    /los de tu despacho: los puso Rosa Peña el 9 de noviembre de 2026\. 3 siguen sin decidirse\.$/,
  );
  const dice = (n: number) => Object.fromEntries(filas[n]!.renglones);
  assert.deepEqual(dice(0), {
    'Por qué': '4 pólizas de puntaje alto (hasta 65 de 100) que mueven $386,000.00.',
    'Sus señales': 'ajuste de los últimos días, cierre y sin descripción.',
    'La que más suma':
      'Diario 14 (dic 2026), con 65 de 100 (ajuste de los últimos días 25, sin descripción 15, cierre 10, importe redondo 10 y fin de semana 5).',
  });
  assert.match(dice(2)['Ya lo nombra']!, /^“Integridad .*” \(concluido\)\.$/);
  assert.match(dice(3)['Por qué']!, /^1 póliza .* que mueve \$40,000\.00\.$/);
  assert.match(dice(4)['Se descartó']!, /revisado en su papel \(Laura Campos\)\.$/);
  const una = (mas: object, cerrado = false) => {
    const suyos = { indicios: [{ clave: '1|corte', ...mas }], ...mas };
    return ver({ riesgos: { ...ejemplo().riesgos, indicios: suyos } }, cerrado)!.riesgos!.indicios!;
  };
  assert.match(
    una({ altas: 1, umbral: 0 }).nota,
    /^1 de las 0 .* tiene .*\(40 de.* aseveración\.$/,
  );
  assert.match(una({ mas: 1284 }).nota, /pesan; faltan otras 1,284, que salen cuando se decidan/);
  assert.match(una({ mas: 1284 }, true).nota, /Son las que más pesan\.$/);
  const chips = [false, true].map(cerrado => una({ estado: 'propuesto' }, cerrado).filas[0]!.chip);
  assert.deepEqual(chips, ['Por decidir', 'Sin decidir']);
  const crecio = { polizas: 3, crecio: true, estado: 'descartado' };
  const decision = { decision: 'descartado', porque: 'Ya se vio.', polizas: 1 };
  assert.deepEqual(una({ ...crecio, decision, umbral: 35 }).filas[0]!.renglones.slice(-2), [
    ['Creció', 'Alguien del equipo lo descartó con 1 póliza; ahora son 3.'],
    ['Se descartó', 'Ya se vio (alguien del equipo).'],
  ]);
  const subio = {
    ...crecio,
    polizas: 1,
    puntaje_max: 85,
    decision: { ...decision, puntaje_max: 45 },
  };
  assert.match(una(subio).filas[0]!.renglones.at(-2)![1], /puntaje de hasta 45; ahora .* hasta 85/);
});
