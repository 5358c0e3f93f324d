import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abogadoParaVer } from './abogado.ts';
import { lectorParaVer } from './lector.ts';
import { supuestosParaVer } from './supuestos.ts';
import { lleva, notaLector, notaSupuestos } from './textos.ts';
import { paraVer } from './ver.ts';

const EN_OTRA = { de_otra: { nombre_compu: 'Norte 2' } };
const ALLA = 'Está en la compu de Norte 2: se atiende allá.';

test('sin nada que enseñar no hay bloque; lo que no tiene papel o ya no vale se pasa por alto', () => {
  const vieja = { papel: 'Caja', vigente: false, entiende: true };
  for (const nada of [
    null,
    {},
    { lector: { lecturas: [] }, abogado: { hallazgos: [] }, supuestos: { supuestos: [] } },
    { lector: { lecturas: [vieja, { vigente: true }], tocan: [{ razon: 'x' }] } },
    { lector: { tocan: [{ papel: 'Caja' }] }, abogado: { faltan: [{ papel: 'Caja' }] } },
  ])
    assert.equal(paraVer(nada), null, JSON.stringify(nada));
});

test('de cada lectura se dice qué se entendió, o qué le faltó y a dónde fue', () => {
  const una = (dicha: object, cerrado = false) =>
    lectorParaVer({ lecturas: [{ papel: 'Caja', vigente: true, ...dicha }] }, cerrado)!.filas[0]!;
  const bien = una({ entiende: true, hizo: 'se contó', salio: '', concluyo: '¿está completo?' });
  assert.deepEqual(bien.renglones, [
    ['Qué se hizo', 'se contó.'],
    ['Qué se concluyó', '¿está completo?'],
  ]);
  const falta = ['falta la fuente', 'no dice quién?'];
  const corregir = { falta, estado_papel: 'por_corregir', ...EN_OTRA };
  const regreso = una(corregir);
  assert.deepEqual(
    [regreso.chip, regreso.renglones[0]![1]],
    ['Regresó', 'Falta la fuente. No dice quién?'],
  );
  assert.match(regreso.nota!, new RegExp(`^Regresó con eso.* ${ALLA}$`));
  assert.equal(
    una(corregir, true).nota,
    'Regresó con eso como su corrección. Está en la compu de Norte 2.',
    'con el legajo cerrado ya no se promete nada',
  );
  assert.equal(una({ falta }, true).nota, 'Ya estaba aprobado: no se desaprueba.');
  const aprobado = una({ falta });
  assert.deepEqual(
    [aprobado.chip, aprobado.nota!.slice(0, 18)],
    ['No se entendió', 'Ya estaba aprobado'],
  );
  const { nota } = una({ falta, seguimiento: { atendido: 'Se resolvió en P7: lo dice otro' } });
  assert.match(nota!, /no se desaprueba\. Se resolvió en P7: lo dice otro\.$/);
});

test('lo que se halló en contra dice cuánto pesa y en qué va; lo que falta buscar espera la visita final', () => {
  const casos: [object, string, string | null][] = [
    [{ peso: 'no_cambia' }, 'Ya se explica', null],
    [
      { peso: 'cambia' },
      'Cambiaría la conclusión',
      'Falta su seguimiento: el asistente lo anota como pendiente para el encargado.',
    ],
    [
      { peso: 'debilita', seguimiento: { pendiente: 'P7' } },
      'Pide más evidencia',
      'Está en los pendientes para el encargado (P7).',
    ],
    [{ peso: 'otro', seguimiento: { atendido: 'ya se vio' } }, 'Por revisar', 'ya se vio.'],
    [{ peso: 'no_cambia', ...EN_OTRA }, 'Ya se explica', ALLA],
    [
      { peso: 'no_cambia', de_otra: { persona: 'Eva', sin_acceso: true } },
      'Ya se explica',
      'Se hizo en la compu de Eva, que ya no tiene acceso.',
    ],
  ];
  const hallazgos = casos.map(([uno]) => ({ papel: 'Caja', ...uno }));
  const { filas } = abogadoParaVer({ hallazgos })!;
  assert.equal(abogadoParaVer({ hallazgos }, true)!.filas[1]!.nota, 'Falta su seguimiento.');
  assert.deepEqual(
    filas.map(({ chip, nota }) => [chip, nota]),
    casos.map(([, ...dice]) => dice),
  );

  const faltan = [{ papel: 'Caja' }, { papel: 'Bancos', ...EN_OTRA }];
  const antes = abogadoParaVer({ hallazgos: [], faltan, final: false })!.filas;
  assert.deepEqual(
    antes.map(({ tono, chip }) => [tono, chip]),
    Array(2).fill(['', 'En la visita final']),
  );
  assert.match(antes[0]!.nota!, /completas\.$/);
  assert.match(antes[1]!.nota!, new RegExp(`completas\\. ${ALLA}$`));
  assert.equal(abogadoParaVer({ hallazgos: [], faltan })!.filas[0]!.chip, 'Falta buscar');
});

test('los supuestos abiertos van antes, y el que no dice qué lo confirmaría, lo dice', () => {
  const { filas, abiertos, cerrados } = supuestosParaVer({
    supuestos: [
      { papel: 'Caja', que: 'supuse', estado: 'confirmado', cierre: { razon: 'se vio' } },
      { tema: 'Empresa en funcionamiento', que: 'supuse', estado: 'abierto' },
      { que: 'supuse', estado: 'abierto', ...EN_OTRA },
    ],
  })!;
  assert.deepEqual([abiertos, cerrados], [2, 1]);
  assert.deepEqual(
    filas.map(({ papel, renglones, nota }) => [papel, renglones[1]![1], nota]),
    [
      ['Empresa en funcionamiento', 'Falta decirlo: sin eso, nadie sabe qué buscar.', null],
      ['La auditoría', 'Falta decirlo: sin eso, nadie sabe qué buscar.', ALLA],
      ['Caja', 'se vio.', null],
    ],
  );
  assert.match(notaSupuestos(1, 0), /^1 supuesto sigue sin confirmar.*Cada uno dice qué/);
  assert.doesNotMatch(notaSupuestos(2, 1), /Cada uno dice qué/);
});

test('lo que gasta una revisión sale de lo medido aquí y, si no, de la referencia', () => {
  const de = (pct: number) => ({ max: { semanal: { pct } } });
  const nota = (tablero: Parameters<typeof lleva>[1]) => notaLector(lleva(0.25, tablero));
  assert.match(
    nota({ medido: de(4), referencia: de(1) }),
    /gasta unos 1 % de tu semana, aproximado\.$/,
  );
  assert.match(nota({ medido: {}, referencia: de(1) }), /gasta unos 0\.25 % de/);
  assert.match(nota({ referencia: de(0.1) }), /gasta menos de 0\.25 % de/);
  for (const sin of [null, {}, { medido: de(0) }]) assert.match(nota(sin), /alguien pide\.$/);
  assert.equal(lleva(null, { medido: de(4) }), null);
});
