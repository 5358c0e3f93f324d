import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ejemplo } from './ejemplo.ts';
import { forma, rangoFino } from './formas.ts';
import { paraVer } from './ver.ts';

const indicador = (uno: object, estado = 'listo') =>
  paraVer({ sector: { estado, indicadores: [{ clave: 'x', ...uno }] } })!.sector!.filas[0]!;

test('una cifra se lee con su unidad; una que no está, sin dato', () => {
  const casos: [unknown, string, string][] = [
    [0.31, 'pct', '31 %'],
    [0.065, 'pct', '6.5 %'],
    [12_345.5, 'dias', '12,346 días'],
    [1.2, 'dias', '1 día'],
    [9, 'veces', '9.0 veces'],
    [1_250_000.4, 'pesos', '$1,250,000'],
    [null, 'pct', 'sin dato'],
  ];
  for (const [valor, como, espera] of casos) assert.equal(forma(valor, como), espera);
  assert.equal(rangoFino(28.04, 45, 'dias'), 'de 28.0 a 45.0 días');
  assert.equal(rangoFino(0.17, 0.24, 'pct'), 'de 17.00 % a 24.00 %');
});

test('cada indicador dice contra qué se compara, lo suyo y qué esperar', () => {
  const base = { forma: 'pct', p25: 0.02, p75: 0.0598, pais: 0.04, giro_texto: 'de 2 % a 6 %' };
  // Arriba por poco: con un decimal se leería igual que la orilla.
  const apenas = indicador({
    ...base,
    empresa: 0.0604,
    anterior: 0.05,
    estado: 'arriba',
    lectura: 'Arriba de lo típico: que el analítico lo explique',
  });
  assert.deepEqual(apenas.renglones, [
    ['El giro', 'de 2.00 % a 5.98 % (en el país, 4 %)'],
    ['La empresa', '6.04 % (el año anterior, 5.00 %)'],
    ['Qué esperar', 'Arriba de lo típico. Que el analítico lo explique.'],
  ]);
  const suyo = indicador({
    ...base,
    empresa: 0.09,
    estado: 'arriba',
    contra: 'tamano',
    lectura: 'Dice “a: b”',
    tamano: { p25: 0.01, p75: 0.08, texto: 'de 1 % a 8 %', donde: 'en el Bajío' },
  });
  assert.deepEqual(
    [suyo.chip, ...suyo.renglones.map(([etiqueta]) => etiqueta)],
    ['Arriba de lo típico', 'Las de su tamaño', 'Todo el giro', 'La empresa', 'Qué esperar'],
  );
  assert.equal(suyo.renglones.at(-1)![1], 'Dice “a: b”.');
  const falta = indicador({
    ...base,
    giro_texto: '4 %',
    estado: 'sin_cifra',
    falta: 'la nómina',
  });
  assert.deepEqual(falta.renglones, [
    ['El giro', '4 %'],
    ['Qué falta', 'La cifra de la empresa (la nómina).'],
  ]);
  assert.deepEqual(indicador({ ...base, estado: 'sin_cifra' }, 'sin_cifras').chip, '');
  const sinSector = paraVer({ sector: { estado: 'sin_sector', fuera: 1, indicadores: [base] } })!;
  assert.deepEqual([sinSector.sector!.filas, 'fuera' in sinSector.sector!], [[], false]);
});

test('lo que se suele encontrar llama la atención si está en más de la mitad', () => {
  const en = (empresas: number, de: number) =>
    paraVer({ aprendido: { estado: 'listo', empresas: de, hallazgos: [{ tipo: 'A', empresas }] } })!
      .aprendido!.filas[0]!;
  assert.deepEqual([en(2, 4).tono, en(3, 4).tono, en(3, 4).chip], ['', 'espera', 'En 3 de 4']);
  assert.equal(en(1, 2).rubro, 'Sin rubro');
});

test('de dos borradores, primero lo del año anterior; lo que no se leyó no cuenta como igual', () => {
  const { borradores } = paraVer(ejemplo())!;
  const [cifras, notas] = borradores.comparaciones;
  assert.deepEqual(
    [cifras!.chip, cifras!.filas[0]!.chip, cifras!.filas[0]!.texto],
    ['4 cambios', 'Año anterior', '$18,420,000.00 → $18,240,000.00'],
  );
  assert.deepEqual(notas!.filas[0]!.cifras, ['$480,000 → $798,250']);
  const una = (mas: object) =>
    paraVer({
      borradores: { comparaciones: [{ tipo: 'cifras', antes: 'a', ahora: 'b', ...mas }] },
    })!.borradores.comparaciones[0]!;
  assert.deepEqual(
    [una({}).texto, una({}).chip, una({}).tono],
    ['De “a” a “b”. No cambió nada.', 'Sin cambios', 'listo'],
  );
  assert.equal(una({ entran: [{ linea: 'X', ahora: -5 }] }).filas[0]!.texto, '−$5.00');
  const aMedias = una({ sin_leer: ['la hoja “Anexo”'] });
  assert.match(aMedias.texto, /No cambió nada de lo que se pudo leer\. Se revisa a mano: la hoja/);
  assert.deepEqual([aMedias.chip, aMedias.tono], ['Por revisar', 'espera']);
});
