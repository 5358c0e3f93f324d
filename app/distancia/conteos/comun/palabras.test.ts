import assert from 'node:assert/strict';
import { test } from 'node:test';
import { sumaArqueo } from './caja.ts';
import { cantidad, cifraEscrita, conSigno, dinero } from './cifras.ts';
import type { PhoneCountBlock } from './del_celular.ts';
import { ARQUEO_DE_EJEMPLO, ejemplo, LISTA_DE_EJEMPLO } from './ejemplo.ts';
import { paraLaHoja } from './hoja.ts';
import { hace } from './palabras.ts';
import type { SeccionDeConteos } from './pintado.ts';
import type { CountListSummary, CountState, TeamCountList } from './registros.ts';
import { type ParaLaSeccion, paraLaSeccion } from './seccion.ts';

const AHORA = Date.parse('2027-01-05T18:00:00Z');
const antes = (segundos: number) => new Date(AHORA - segundos * 1000).toISOString();

test('una cifra se escribe desde su texto, sin perder ni inventar nada', () => {
  for (const [escribir, dada, dice] of [
    [cantidad, '1190', '1,190'],
    [cantidad, '12.3400', '12.34'],
    [cantidad, '0.0005', '0.0005'],
    [cantidad, '-10', '−10'],
    [cantidad, '-0.00', '0'],
    [cantidad, 'unas diez', ''],
    [dinero, '1234567.5', '$1,234,567.50'],
    [dinero, '90071992547409931.10', '$90,071,992,547,409,931.10'],
    [dinero, '0.999', '$1.00'],
    [dinero, '0.005', '$0.01'],
    [dinero, '-0.004', '$0.00'],
    [dinero, '-350', '−$350.00'],
    [conSigno, '5', '+5'],
    [conSigno, '-10', '−10'],
    [conSigno, '0', '0'],
    [conSigno, null, ''],
  ] as const)
    assert.equal(escribir(dada), dice, `${escribir.name}(${dada})`);
  assert.equal(conSigno('800', true), '+$800.00');
  assert.equal(conSigno('0.00', true), '$0.00');
});

test('lo que la persona escribe se entiende sólo si no hay duda', () => {
  for (const [escrito, limpio] of [
    ['1,190', '1190'],
    [' $4,200.00 ', '4200.00'],
    ['0', '0'],
    ['2,5', null],
    ['12,50', null],
    ['1,2345', null],
    ['-3', null],
    ['1.23456', null],
    ['', null],
  ] as const)
    assert.equal(cifraEscrita(escrito), limpio, escrito);
  assert.equal(cifraEscrita('4200.005', 2), null);
});

test('una caja se suma al centavo, y lo que no se entiende no suma', () => {
  const caja = {
    billetes: { '1000': '', '500': '3', '20': '1.5', '3': '900' },
    monedas: { '0.50': 2 },
    vales: [
      { concepto: 'Viáticos', importe: '$1,200.00' },
      { concepto: 'Mal escrito', importe: '12,50' },
    ],
    comprobantes: [
      { concepto: 'Ticket', importe: '0.1' },
      { concepto: 'Ticket', importe: '0.2' },
    ],
  };
  assert.deepEqual(sumaArqueo(caja), {
    efectivo: '1501.00',
    vales: '1200.00',
    comprobantes: '0.30',
    total: '2701.30',
  });
});

test('cuánto hace aguanta el reloj adelantado de otra compu', () => {
  for (const [segundos, dice] of [
    [-30, 'hace un momento'],
    [-120, 'el 5 de enero'],
    [12 * 60, 'hace 12 min'],
    [90 * 60, 'hace 2 h'],
    [3 * 86_400, 'el 2 de enero'],
  ] as const)
    assert.equal(hace(antes(segundos), AHORA), dice);
  assert.equal(hace('ayer', AHORA), '');
});

const lista = (datos: Partial<CountListSummary> = {}): CountListSummary => ({
  id: 't-00000001',
  tipo: 'inventario',
  titulo: 'Almacén',
  fecha: '2026-12-31',
  total: 5,
  ...datos,
});
const arqueo = (datos: Partial<CountListSummary> = {}) => lista({ tipo: 'arqueo', ...datos });

const seccion = (tomas: CountListSummary[], ademas?: ParaLaSeccion) =>
  paraLaSeccion({ prendida: true, tomas }, ademas) as SeccionDeConteos;

test('la cuenta de la sección dice primero lo que no cuadra', () => {
  const enRojo = { pastillas: [{ tono: 'rojo' as const, texto: 'Faltan $93.50' }] };
  for (const [tomas, tono, texto] of [
    [[], '', 'Nada todavía'],
    [[lista({ con_diferencia: 3 }), lista({ por_contar: 2 })], 'rojo', '3 con diferencia'],
    [[arqueo(enRojo)], 'rojo', '1 con diferencia'],
    [[arqueo(), lista({ por_contar: 2 })], 'warn', '3 por contar'],
    [[arqueo({ contados: 1 }), lista()], 'ok', 'Todo contado'],
  ] as const) {
    const { cerrada, ...cuenta } = seccion([...tomas]).cuenta;
    assert.deepEqual(cuenta, { tono, texto });
    assert.equal(cerrada, texto === '3 por contar' ? '3 sin contar' : undefined);
  }
  assert.equal(seccion([lista(), arqueo(), arqueo()]).resumen, '1 lista para contar y 2 arqueos');
  assert.deepEqual(paraLaSeccion({ apagada: true } as CountState), { prendida: false });
});

test('lo de otra compu se lee con quién lo tiene', () => {
  const otra = { id: 't-00000009', tipo: 'inventario' as const, total: 15, contados: 9 };
  const { cuenta, delEquipo, vacio } = seccion([], { delEquipo: [{ ...otra, persona: 'Ana' }] });
  assert.deepEqual(cuenta, { tono: 'azul', texto: '1 del equipo' });
  assert.equal(vacio, null);
  assert.deepEqual(
    delEquipo?.[0]?.pastillas.map(({ texto }) => texto),
    ['9 de 15 contados', '6 por contar'],
  );
  assert.match(delEquipo![0]!.quien, /^La tiene Ana en su compu/);
  // A esa compu se le quitó el acceso: ahí ya nadie la sigue, y sale hasta que se arma otra vez.
  const seFue = { ...otra, titulo: 'Norte', persona: 'Ana', sin_acceso: true };
  const quedan = (tomas: CountListSummary[], suya = seFue) =>
    seccion(tomas, { delEquipo: [suya] }).delEquipo!.map(({ quien }) => quien);
  assert.match(quedan([])[0]!, /^La tenía Ana .* ya no tiene acceso: .* ármala otra vez aquí\.$/);
  assert.deepEqual(quedan([lista({ titulo: 'norte' })]), []);
  assert.match(
    quedan([lista({ titulo: 'Norte' })], { ...seFue, contados: 15 })[0]!,
    /quedaron ahí\.$/,
  );
  // Lo que ahí se contó no se cuenta otra vez: sus cifras se leen en las demás.
  const suyas = (una: Partial<TeamCountList>) => {
    const [dicha] = seccion([], { delEquipo: [{ ...seFue, ...una }] }).delEquipo!;
    return [dicha!.quien.split('acceso. ')[1], dicha!.pastillas.map(({ texto }) => texto).join()];
  };
  const caja = { tipo: 'arqueo' as const, contado: true };
  const arqueada = (contado: string) =>
    suyas({ ...caja, cifras: [{ que: 'Caja', libros: '25000', contado }] });
  assert.deepEqual(arqueada('12000'), [
    'Se contaron $12,000.00, y en libros había $25,000.00.',
    'Contado,Con diferencia',
  ]);
  assert.deepEqual(arqueada('25000.00'), [
    'Se contaron $25,000.00, igual que en libros.',
    'Contado',
  ]);
  assert.deepEqual(suyas(caja), ['Sus cifras se quedaron ahí.', 'Contado']);
  const cifras = [
    { que: 'Tornillo', libros: '1200', contado: '1190' },
    { que: 'Tuerca', libros: '10', contado: '10.0' },
    { que: 'Rondana', contado: '7' },
  ];
  assert.deepEqual(suyas({ total: 2, contados: 2, cifras }), [
    'No cuadra “Tornillo” (1,190 contados y 1,200 en libros). Además se vio “Rondana” (7).',
    '2 de 2 contados,1 con diferencia',
  ]);
  // A quien no cuenta con su celular no se le pide escribir aquí lo que se escribe allá.
  const celular = (puede: boolean, tomas: CountListSummary[] = []) =>
    seccion(tomas, { delEquipo: [otra], celular: { puede } as PhoneCountBlock }).celular !== null;
  assert.deepEqual([celular(false), celular(true), celular(false, [lista()])], [false, true, true]);
});

test('lo que llegó del celular dice qué no se pudo anotar', () => {
  const llego = (n: number, no: object[], quien: string | null = null) =>
    seccion([], { llegada: { n, no, quien, t: antes(0) } }).llegada;
  assert.equal(llego(1, [], 'Luis Paz')?.texto, 'Llegó del celular de Luis Paz: 1 renglón.');
  const porque = ['Ya no está.', 'No se abrió.', 'Otra.'].map(por_que => ({ por_que }));
  assert.deepEqual(llego(0, porque), {
    tono: 'warn',
    t: antes(0),
    texto:
      '3 cosas del celular no se pudieron anotar: Ya no está; No se abrió. Se vuelven a intentar solas.',
  });
  const iguales = [porque[0]!, porque[0]!];
  assert.match(llego(0, iguales)!.texto, /anotar: Ya no está\. Se vuelven/);
  assert.match(
    llego(0, [porque[0]!])!.texto,
    /^Algo .*: Ya no está\. Se vuelve a intentar solo\.$/,
  );
  assert.equal(llego(0, []), null);
});

const { ver } = ejemplo(AHORA);

test('la hoja de una lista dice qué se escogió, qué falta y primero lo que más pesa', () => {
  const hoja = paraLaHoja(ver[LISTA_DE_EJEMPLO])!;
  assert.equal(
    hoja.seleccion,
    'Del inventario “Inventario al 31 de diciembre.xlsx”, de 318 renglones ($12,480,350.75): 4 de más valor y 2 al azar, que cubren el 41.2 % del valor, y 5 que escojas en el almacén, para probar que lo que existe esté en la lista.',
  );
  assert.deepEqual(
    hoja.renglones.map(({ chip }) => chip),
    ['Contado: 1,190 pza', 'Contado: 35 pza', 'Contado: 482.5 m', ...Array(3).fill('Por contar')],
  );
  assert.equal(hoja.renglones[1]!.foto, 'anaquel_bombas.jpg');
  assert.deepEqual(
    hoja.diferencias.filas.map(({ n, valor }) => [n, valor]),
    [
      [2, '−$18,400.00'],
      [1, '−$4,200.00'],
      [3, '$0.00'],
    ],
  );
  assert.equal(hoja.diferencias.valorTotal, '−$22,600.00');
  assert.equal(hoja.cuentas.lista, '3 de 6');
});

test('sin motivos ni cosas del almacén, la selección dice lo que se pidió', () => {
  const { toma } = structuredClone(ver[LISTA_DE_EJEMPLO]!);
  for (const uno of toma!.renglones) delete uno.motivo;
  toma!.seleccion = { valor: 10 };
  toma!.fuente = null;
  assert.equal(paraLaHoja({ toma: toma! })!.seleccion, '10 de más valor y 0 al azar.');
});

test('un arqueo dice qué había en la caja y si cuadra', () => {
  const { arqueo: caja } = paraLaHoja(ver[ARQUEO_DE_EJEMPLO])!;
  assert.deepEqual(caja!.piezas[0], {
    que: 'Billetes de $500',
    cuantas: '3',
    importe: '$1,500.00',
  });
  assert.deepEqual([caja!.diferencia, caja!.chip], ['−$93.50', 'Con diferencia']);

  const sinContar = structuredClone(ver[ARQUEO_DE_EJEMPLO]!);
  sinContar.toma!.arqueo!.contado = null;
  const vacia = paraLaHoja(sinContar)!.arqueo!;
  assert.deepEqual([vacia.diferencia, vacia.chip, vacia.contado], [null, 'Por contar', false]);
});
