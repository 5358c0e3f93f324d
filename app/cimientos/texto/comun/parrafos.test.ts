import assert from 'node:assert/strict';
import test from 'node:test';
import {
  conComas,
  cosas,
  empiezaEnMinuscula,
  listaLarga,
  oraciones,
  partir,
  renglonesEnteros,
  tituloDe,
} from './parrafos.ts';

test('una oración acaba en su punto y no en el de una abreviatura', () => {
  const enteras = [
    'El Lic. Juan J. Paz de ACME, S.A. de C.V. Norte debe $3.9 millones.',
    'Llegó a las 8:24 p. m. Nadie firmó.',
    'Debe Golfo, S.A. De C.V. (En liquidación).',
    'Cta. 1102 y pól. 45: saldo según el art. 27, fracc. III, núm. 5.',
    '¿Ya está? sí, ya está.',
    '12. Cancelar la factura.',
    'Falta: **1.** Cancelar la factura.',
    'Lo dice el [Art. 27](ley.md).',
    'Falta contestar “¿Es fraude?” (NIA 220 (Revisada), párrafo 31).',
  ];
  for (const texto of enteras) assert.deepEqual(oraciones(texto), [texto]);
  assert.deepEqual(oraciones('Dice “ya.” ¿Quién? (Nadie.) 3 faltan… $5 sobran'), [
    'Dice “ya.”',
    '¿Quién?',
    '(Nadie.)',
    '3 faltan…',
    '$5 sobran',
  ]);
  assert.deepEqual(
    oraciones('Espera a Vega, S.C. El lunes llega. Pagó ACME, S.A. de C.V. Ya está.'),
    ['Espera a Vega, S.C.', 'El lunes llega.', 'Pagó ACME, S.A. de C.V.', 'Ya está.'],
  );
  const conNumero = ['La toma es a las 10:30.', 'Por aprobar: 12.', 'Faltan 3.'];
  assert.deepEqual(oraciones(conNumero.join(' ')), conNumero);
  const marcadas = [
    '**Bancos.**',
    'Cuadra.',
    '**Art. 27** y `dic.xlsx`.',
    '`Mayo.xlsx` no abre.',
    'Le debe a **Golfo, S.A. de C.V.**',
    'El saldo es de **Vega, S.C.**',
    '**Falta** su carta.',
  ];
  assert.deepEqual(oraciones(marcadas.join(' ')), marcadas);
  assert.deepEqual(oraciones(), []);
});

test('un párrafo largo se corta entre oraciones y nunca dentro de una marca', () => {
  const frase = (letra: string, largo: number) => `${letra.repeat(largo - 1)}.`;
  const justo = `${frase('A', 180)} ${frase('B', 179)}`;
  assert.deepEqual(partir(justo), [justo]);
  assert.deepEqual(partir(`${frase('A', 180)} ${frase('B', 180)}`), [
    frase('A', 180),
    frase('B', 180),
  ]);
  assert.deepEqual(partir(frase('A', 500)), [frase('A', 500)]);
  assert.deepEqual(partir('**Uno. Dos**. Tres. Cuatro.', 8), ['**Uno. Dos**.', 'Tres.', 'Cuatro.']);
  assert.deepEqual(partir('*Uno. Dos*. Tres. 2*3. Ya*.', 8), [
    '*Uno. Dos*.',
    'Tres.',
    '2*3.',
    'Ya*.',
  ]);
  assert.deepEqual(partir(' '), []);
});

test('un renglón que sigue la oración se une al anterior', () => {
  assert.deepEqual(renglonesEnteros(['ya', 'Falta', ' **la balanza', 'Listo']), [
    'ya',
    'Falta **la balanza',
    'Listo',
  ]);
  assert.equal(empiezaEnMinuscula('«¿Ya?»'), false);
  const suyos = ['Falta:', 'a) la balanza;', '**b)** el poder;', 'iv) las actas.', '`dic.xlsx`'];
  assert.deepEqual(renglonesEnteros(suyos), suyos);
  // Una lista sin viñetas; el que no cupo en su renglón sí sigue en el otro.
  const largo = 'capital: espera el acta de asamblea que el cliente todavía no manda';
  const rubros = ['**Así van:**', 'bancos: listo', largo, '**cuentas por pagar:** listas', largo];
  assert.deepEqual(renglonesEnteros([...rubros, 'ni firma', 'Ya.', 'es todo']), [
    ...rubros.slice(0, -1),
    `${largo} ni firma`,
    'Ya. es todo',
  ]);
});

test('una enumeración larga se reconoce con su título', () => {
  const lista = listaLarga(
    'Hay avance. Esperan a la visita final: a, b (x, y z), c, d, e, f y g. Sigue.',
  );
  assert.deepEqual(lista, {
    antes: 'Hay avance.',
    titulo: 'Esperan a la visita final',
    grupos: [{ titulo: null, cosas: ['a', 'b (x, y z)', 'c', 'd', 'e', 'f', 'g'] }],
    total: 7,
    despues: 'Sigue.',
  });
  assert.equal(tituloDe(lista!), 'Esperan a la visita final · 7');
  assert.deepEqual(cosas('500 Bancos: a, b; 1500 Clientes: c.'), [
    { titulo: '500 Bancos', cosas: ['a', 'b'] },
    { titulo: '1500 Clientes', cosas: ['c'] },
  ]);
  assert.equal(listaLarga('Faltan: 500 Bancos: a, b, c; 1500 Clientes: d, e y f')?.total, 6);
  assert.equal(
    listaLarga('Faltan: Caja, Ventas, Costos, Santo Tomás, Nómina e Impuestos')?.total,
    6,
  );
  // El título puede empezar a media oración, pero no a media palabra.
  const largo = listaLarga(`${'palabra '.repeat(12)}: a, b, c, d, e, f`);
  assert.match(largo!.titulo, /^palabra /);
});

test('una enumeración como las que escribe un auditor no se parte donde no debe', () => {
  const casos: [texto: string, titulo: string, cosas: string[], despues?: string][] = [
    [
      'Saldos al cierre: Banorte $1,234,567.89, BBVA $2,345,678.90, HSBC $10.00, Inbursa $5,000.50, Banregio $3.5 millones y Santander $345,678.12. Los demás están en cero.',
      'Saldos al cierre',
      [
        'Banorte $1,234,567.89',
        'BBVA $2,345,678.90',
        'HSBC $10.00',
        'Inbursa $5,000.50',
        'Banregio $3.5 millones',
        'Santander $345,678.12',
      ],
      'Los demás están en cero.',
    ],
    [
      'Sin confirmar: ACME, S.A. de C.V., Aceros, S. de R.L. de C.V., Zapata y Asociados, S.C., Lic. Juan J. Paz, Ruiz, S. A. de C. V. y Golfo, S.A. de C.V. Falta escribirles.',
      'Sin confirmar',
      [
        'ACME, S.A. de C.V.',
        'Aceros, S. de R.L. de C.V.',
        'Zapata y Asociados, S.C.',
        'Lic. Juan J. Paz',
        'Ruiz, S. A. de C. V.',
        'Golfo, S.A. de C.V.',
      ],
      'Falta escribirles.',
    ],
    [
      'A las 10:30 ACME, S.A. de C.V. entregó: bancos, clientes, propiedades, planta y equipo, mobiliario y equipo, proveedores e impuestos por pagar.',
      'A las 10:30 ACME, S.A. de C.V. entregó',
      [
        'bancos',
        'clientes',
        'propiedades, planta y equipo',
        'mobiliario y equipo',
        'proveedores',
        'impuestos por pagar',
      ],
    ],
    [
      'Fundamento: artículo 27, fracción III, de la LISR, artículos 28 y 29, fracciones I y XX, artículo 147, fracción IV, LISR, NIA 505, párrafo 7, NIF C-3, párrafo 42.1, y artículo 29-A, fracción V, inciso a), del CFF',
      'Fundamento',
      [
        'artículo 27, fracción III, de la LISR',
        'artículos 28 y 29, fracciones I y XX',
        'artículo 147, fracción IV, LISR',
        'NIA 505, párrafo 7',
        'NIF C-3, párrafo 42.1',
        'artículo 29-A, fracción V, inciso a), del CFF',
      ],
    ],
    [
      '**1. Pedir**: la balanza, el acta, la nómina, el poder, el contrato y los CFDI. Urge.',
      '**1. Pedir**',
      ['la balanza', 'el acta', 'la nómina', 'el poder', 'el contrato', 'los CFDI'],
      'Urge.',
    ],
    [
      'Sin soporte: 1102, fletes, IVA, la nómina (cuentas: 6001 y 6002), “Anexo: caja.xlsx” y A-55',
      'Sin soporte',
      ['1102', 'fletes', 'IVA', 'la nómina (cuentas: 6001 y 6002)', '“Anexo: caja.xlsx”', 'A-55'],
    ],
    [
      'Falta: la balanza; los contratos, con sus anexos; el poder; las actas; la nómina; los recibos de luz y agua.',
      'Falta',
      [
        'la balanza',
        'los contratos, con sus anexos',
        'el poder',
        'las actas',
        'la nómina',
        'los recibos de luz y agua',
      ],
    ],
    [
      'Abrí: `Caja, bancos.xlsx`, “Ventas, enero”, la 1102-001, la 1105-003, el 31 de marzo de 2026 y las cuentas 12 y 14',
      'Abrí',
      [
        '`Caja, bancos.xlsx`',
        '“Ventas, enero”',
        'la 1102-001',
        'la 1105-003',
        'el 31 de marzo de 2026',
        'las cuentas 12 y 14',
      ],
    ],
  ];
  for (const [texto, titulo, esperadas, despues = ''] of casos) {
    const lista = listaLarga(texto);
    assert.deepEqual(lista?.grupos[0]?.cosas, esperadas);
    assert.deepEqual([lista.antes, lista.titulo, lista.despues], ['', titulo, despues]);
  }
});

test('lo que sólo lleva comas no es una lista', () => {
  const casos = [
    'Faltan: a, b, c, d y e.',
    'Faltan: a, b, c, que d, e, f y g.',
    'Tiene razón: no vi la nota, ni el acta, ni el poder, ni el contrato, ni la balanza, ni el auxiliar.',
    `Faltan: a, b, c, d, e, ${'palabra '.repeat(13)}.`,
    'Faltan: a, b, c, d, e, f\ny algo más',
    'Faltan: a, b, c, d, e! Otra f, g',
    'a, b, c, d, e, f y g.',
    'Saldos: Banorte $1,234,567.89, BBVA $2,345,678.90 y Santander $345,678.12',
    '**Faltan: a, b, c, d, e, f y g**',
    '**Clientes. Faltan**: a, b, c, d, e, f y g.',
    '*Es para hoy. O mañana.* Faltan: a, b, c, d, e, f y g.',
    'Faltan: a, b, c, d, e, f y **g. Urgen** todos.',
    'Faltan: a, b, c, d, e, f y **g.** Urgen todos.',
    'Ojo: la factura A-123, la A-124, la A-125, la A-126, la A-127 y la A-128 están canceladas.',
    'Ojo: la diferencia viene de las facturas A-1, A-2, A-3, A-4, A-5 y A-6.',
    'Ojo: se duplicó en la balanza la póliza 12, 13, 14, 15, 16 y 17.',
    'Según la NIA 505: el auditor debe enviar, controlar, recibir, evaluar, documentar y concluir.',
    'Fundamento: NIA 240, párrafos 24, 32, 33, 34, 35, 36 y 40 (por verificar)',
    'Fundamento: artículo 27, fracciones I, III, V, VIII, X, XX y XXI de la LISR',
    'Falta: la balanza; los estados de BBVA y Banorte; el poder; las actas; la nómina.',
    'Falta: la balanza de octubre, noviembre y diciembre, los auxiliares de bancos, clientes y proveedores, y el contrato.',
    'Vencidos: Alfa, Beta, Gamma, Delta, Sigma y Zeta, por un total de $4,250,000.00.',
    'Sin confirmar: Alfa, Beta, Gamma, Delta, Sigma y Pinturas y Barnices López, S.A. de C.V.',
    'Faltan: Caja, Ventas, Costos, Capital, Nómina y 12 más.',
    'Faltan: enero a marzo, mayo, junio, agosto, octubre y diciembre.',
    'Sin soporte: PD-0001 a PD-0040, PD-0052, PE-0003, PE-0007, PI-0001 y PI-0009.',
    'Por aprobar: 3, en revisión: 2, con observaciones: 1, por hacer: 8, detenidos: 2 y listos: 14.',
    'Por aprobar: 3 papeles, en revisión 2 papeles, con observaciones 1 papel, por hacer 8 papeles, detenidos 2 papeles y listos 14 papeles.',
    'Activo: $4,250,000.00, pasivo $2,000,000.00, capital $2,250,000.00, ventas $9.00, costo $5.00 y utilidad $4.00.',
    'Ya están listos: Efectivo, Clientes y Capital; por revisar: Inventarios, Proveedores y Nómina.',
  ];
  for (const texto of casos) assert.equal(conComas(texto), false, texto);
});
