import assert from 'node:assert/strict';
import { test } from 'node:test';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemplo } from './ejemplo.ts';
import type { CuadreFinal, Diferencia } from './registro.ts';
import { paraVer } from './ver.ts';

const ver = (cambios: CuadreFinal, de = 'con_diferencias') =>
  paraVer({ ...ejemplo(de), ...cambios })!;
const nueva = (linea: string): Diferencia => ({
  tipo: 'anterior',
  linea,
  importe: 1,
  nuevo: true,
});

test('cada cifra que no cuadra lleva su renglón, en su orden; lo que falta explicar va junto', () => {
  const { filas, nota, cuando, archivos, falto } = ver({});
  assert.deepEqual(
    filas.map(({ tono, chip }) => `${tono} ${chip}`),
    [
      'rojo No cuadra',
      'rojo La suma no cuadra',
      'rojo No cuadra con su papel',
      'rojo No cuadra con su nota',
      'rojo No cuadra con su nota',
      'rojo No coincide con lo dictaminado',
      'espera 1 renglón',
      'espera 1 renglón',
      ' 1 renglón',
    ],
  );
  assert.deepEqual(filas[2]!.renglones, [
    ['En el estado', '$3,350,000.00'],
    ['En su papel', '$3,400,000.00'],
    ['Diferencia', '-$50,000.00'],
  ]);
  assert.equal(filas[4]!.tema, 'Nota 7. Inmuebles, mobiliario y equipo, en 2025');
  assert.deepEqual(filas[4]!.renglones[1], ['En la nota', 'ninguna cifra de la nota es ésa']);
  assert.deepEqual(filas[7]!.lista, ['Inventarios: $2,100,000.00 (rubro 2000)']);
  assert.equal(
    nota,
    '6 cifras no cuadran, 1 renglón no tiene papel y 1 renglón del año anterior no estaba en lo dictaminado. Se resuelven antes de que el socio firme: mientras el balance no cuadre, el informe no se fecha.',
  );
  const fechado = ver({ fechado: true, despues: 1 });
  assert.match(fechado.nota, /dictaminado\. Siguen sin resolverse, con el informe ya fechado\.$/);
  assert.match(fechado.falto[0]!, /pudieron cambiar y no se ha cuadrado otra vez\.$/);
  assert.equal(cuando, '8 de noviembre de 2026');
  assert.equal(archivos.at(-1)!.que, 'Lo dictaminado de 2025');
  assert.deepEqual(falto, []);

  // El borrador puede ir en miles: cada cifra lo dice, y así también le llega al asistente.
  const enMiles = ver({ unidad: 'miles de pesos' }).filas.map(una => una.nota);
  assert.ok(enMiles.every(una => una.startsWith('Cifras en miles de pesos.')));
  assert.match(enMiles[5]!, /pesos\. Lo comparativo coincide/);

  const muchas = ver({ diferencias: Array.from({ length: 11 }, (_, n) => nueva(`Uno ${n}`)) });
  assert.deepEqual([muchas.filas.length, muchas.filas[0]!.chip], [2, '11 renglones']);
});

test('sólo se dice que cuadra cuando cuadró', () => {
  const casos: [CuadreFinal, string, string][] = [
    [{}, 'cuadra', 'listo Cuadra'],
    [{ despues: 2 }, 'cuadra', 'espera Cuadraba'],
    [{ situacion: 'sin_revisar' }, 'cuadra', 'espera Sin revisar'],
    // Una clase de diferencia que esta versión no conoce.
    [{ diferencias: [{ tipo: 'otra' }], partes: {} }, 'con_diferencias', 'espera Sin revisar'],
    [{ diferencias: [nueva('Otros')], archivos: {} }, 'sin_cuadrar', 'espera Sin cuadrar'],
    // Con el informe fechado ya no se espera ningún borrador.
    [{ fechado: true }, 'sin_cuadrar', 'espera No se cuadró'],
    // Ni el que ya se cuadró en otra compu. Cuadrado aquí antes, ya no es el que vale.
    ...[true, false].flatMap(fechado =>
      ['sin_cuadrar', 'cuadra'].map((de): [CuadreFinal, string, string] => [
        { fechado, de_otra: { donde: 'en la compu de Eva', texto: 'Cuadra.' } },
        ...([de, ' En otra compu'] as const),
      ]),
    ),
  ];
  for (const [cambios, de, dice] of casos) {
    const { filas } = ver(cambios, de);
    assert.deepEqual(
      filas.map(({ tono, chip }) => `${tono} ${chip}`),
      [dice],
    );
  }
  const partes = { papeles: { a_mano: [{ linea: 'Gastos', importe: 1 }] } };
  assert.deepEqual(
    ver({ partes }, 'cuadra').filas.map(({ chip }) => chip),
    ['Cuadra', '1 renglón'],
  );
  assert.equal(paraVer(undefined), null);
});

test('lo que no se revisó se dice, con el año y los archivos que sí hubo', () => {
  const { falto, archivos } = ver({
    despues: 2,
    fuera: ['Flujos', 'Capital'],
    sin_leer: ['la hoja “Anexo” se revisa a mano'],
    archivos: { estados: 'Final.xlsx', anterior_de: 'cuadre' },
    partes: {
      sumas: { balance: null },
      anterior: { de: 'cuadre', archivo: 'Final 2025.xlsx', con_diferencias: true },
    },
  });
  assert.deepEqual(
    falto.map(una => una.split(/[,:] /)[0]),
    [
      'Después del cuadre se aprobaron 2 papeles',
      'Sin sus notas',
      'Lo de 2025 se comparó con el borrador final que se cuadró aquí el año pasado',
      'No se cuadraron las hojas “Flujos” y “Capital” (flujos de efectivo o cambios en el capital)',
      'No se encontró el total del activo o el del pasivo y el capital',
      'La hoja “Anexo” se revisa a mano.',
    ],
  );
  assert.equal(archivos.at(-1)!.que, 'El que se cuadró aquí en 2025');
  // Las que se dieron y no se pudieron leer ya las dice `sin_leer`.
  const dieron = ver({ archivos: { estados: 'Final.xlsx', notas_sin_leer: 'Notas.docx' } }).falto;
  assert.doesNotMatch(dieron.join(), /Sin sus notas/);

  // A quien mira una copia no se le pide que lo haga.
  const partes = { anterior: { de: 'cuadre', con_diferencias: true } };
  const [cuadrar, comparar] = verFirma({ cuadre_final: { ...ejemplo(), despues: 2, partes } }, true)
    .cuadre!.falto;
  assert.match(cuadrar!, /cambiar, se cuadra otra vez antes de firmar\.$/);
  assert.match(comparar!, /diferencias: se compara también con lo dictaminado\.$/);
});

test('el día es el de quien lo cuadró, aunque la hora se guarde en UTC', () => {
  const local = new Date(2026, 10, 8, 21, 30);
  assert.equal(ver({ fecha: local.toISOString() }).cuando, '8 de noviembre de 2026');
  assert.equal(ver({ fecha: 'ayer' }).cuando, null);
});
