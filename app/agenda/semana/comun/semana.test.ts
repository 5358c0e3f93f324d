import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { ejemplo } from './ejemplo.ts';
import { type Copia, conLasDemas, desdeCopias, desdeLocales } from './fuentes.ts';
import { hoja } from './hoja.ts';
import { comoBloque } from './leer.ts';
import { cuando, rango } from './palabras.ts';
import type { WeekAudit, WeekItem } from './registros.ts';

/** Un lunes, ya de noche. */
const HOY = new Date(2026, 10, 9, 23, 40);
const YO = { personaId: 'p1', nombre: 'Ana Solís' };
const una = (bloque: object, mas: Partial<WeekAudit> = {}): WeekAudit => ({
  clave: 'a',
  titulo: 'Alfa, 2026',
  porque: 'firma',
  local: false,
  vieja: null,
  semana: comoBloque({ hoy: '2026-11-09', ejercicio: '2026', ...bloque }),
  abrir: null,
  ...mas,
});
const de = (bloque: object, mas?: Partial<WeekAudit>) => hoja([una(bloque, mas)], YO, HOY);
const titulos = (cosas: readonly WeekItem[]) => cosas.map(({ texto }) => texto);
const todas = (...deQuien: Parameters<typeof de>) =>
  de(...deQuien).secciones.flatMap(({ cosas }) => cosas);

test('la semana es hoy y los seis días que siguen, en el mes y el año que sean', () => {
  assert.deepEqual(
    [HOY, new Date(2026, 10, 27), new Date(2026, 11, 28), new Date(2028, 1, 26)].map(rango),
    [
      'del 9 al 15 de noviembre',
      'del 27 de noviembre al 3 de diciembre',
      'del 28 de diciembre de 2026 al 3 de enero de 2027',
      'del 26 de febrero al 3 de marzo',
    ],
  );
  const casos: [string, string, string, string][] = [
    ['2026-09-30', 'Venció hace 40 días', 'venció el miércoles 30 de septiembre', 'rojo'],
    ['2026-11-08', 'Venció ayer', 'venció el domingo 8 de noviembre', 'rojo'],
    ['2026-11-09T00:00:00', 'Hoy', 'vence hoy', 'warn'],
    ['2026-11-10', 'Mañana', 'vence mañana, martes 10 de noviembre', 'warn'],
    ['2026-11-12', 'Jueves 12', 'vence el jueves 12 de noviembre', 'warn'],
    ['pronto', '', '', ''],
  ];
  for (const [fecha, corto, texto, tono] of casos) {
    const { dias: _, ...dicho } = cuando(fecha, HOY);
    assert.deepEqual(dicho, { corto, texto, tono });
  }
});

test('el informe dice lo que no deja fecharlo, y nunca que nada lo impide con algo abierto', () => {
  const informe = (firma: object, mas: object = {}) => {
    const [cosa] = todas({ firma: { informe: '2026-11-09', ...firma }, ...mas });
    return cosa && [cosa.tono, cosa.detalle];
  };
  const abierto = 'Antes de fecharlo se resuelve lo que sigue abierto aquí.';
  const casos: [ReturnType<typeof informe>, ReturnType<typeof informe>][] = [
    [informe({}), ['azul', 'Nada impide fecharlo.']],
    [informe({ informe: '2026-11-19' }), undefined],
    [informe({ fechado: '2026-11-01' }), undefined],
    [informe({ informe: '2026-09-30' }), ['rojo', 'Nada impide fecharlo.']],
    [informe({}, { n_diferencias: 1 }), ['warn', abierto]],
    ...['socio', 'encargado'].map((para): [ReturnType<typeof informe>, string[]] => [
      informe({}, { decidir: [{ para, tipo: 'autorizar', id: 'C7' }] }),
      ['warn', abierto],
    ]),
    [informe({}, { decidir: [{ para: 'socio', tipo: 'pendiente', id: 'P1' }] }), ['warn', abierto]],
    [
      informe({ n_impide: 2, impide: ['Julián Ortega ya no es socio', 'El IVA no cuadra'] }),
      ['warn', 'Antes de fecharlo: Julián Ortega ya no es socio; el IVA no cuadra.'],
    ],
    [informe({ n_impide: 2 }), ['warn', 'Antes de fecharlo, 2 cosas: al abrir la auditoría.']],
    [
      informe({ n_impide: 3, impide: ['Falta la carta', 'ISR diferido sin conciliar'] }),
      ['warn', 'Antes de fecharlo: falta la carta; ISR diferido sin conciliar; y 1 cosa más.'],
    ],
    [
      informe({ n_impide: 3, impide: ['El balance no cuadra; se corrige', 'Falta la carta'] }),
      [
        'warn',
        'Antes de fecharlo: el balance no cuadra; se corrige. Falta la carta. Y 1 cosa más.',
      ],
    ],
  ];
  for (const [dicho, espera] of casos) assert.deepEqual(dicho, espera);
});

test('de un informe que ya se fechó no se dice que algo lo detiene', () => {
  const abierto = {
    decidir: [{ para: 'socio', tipo: 'autorizar', id: 'C7', texto: 'El ajuste' }],
    n_diferencias: 1,
  };
  const detienen = (firma: object) =>
    todas({ ...abierto, firma }).map(({ detalle }) => /el informe no se fecha/.test(detalle));
  assert.deepEqual(detienen({}), [true, true]);
  assert.deepEqual(detienen({ fechado: '2026-11-01' }), [false, false]);
});

test('a cada quien, lo que le toca según lo que es en la auditoría', () => {
  const bloque = {
    encargado: ['ana  SOLIS'],
    firma: { informe: '2026-11-12', socio: ['Bancos'], revisar: ['Confirmación', 'Inventarios'] },
    vence: [
      { clave: 'informe', titulo: 'Se entrega el informe', fecha: '2026-11-12', socio: true },
      { clave: 'legajo', titulo: 'Se cierra el legajo', fecha: '2026-11-13' },
    ],
  };
  const comoSocio = ['El informe', '1 papel espera la firma del socio'];
  const deEncargado = ['2 papeles para revisar y aprobar'];
  const legajo = 'Se cierra el legajo';
  const casos: [string, object, Partial<WeekAudit>, string[]][] = [
    [
      'los dos',
      { socio: { persona_id: 'p1' } },
      { porque: 'todas' },
      [...comoSocio, ...deEncargado, legajo],
    ],
    ['sólo la firma', { encargado: [] }, { porque: 'firma' }, comoSocio],
    [
      'la firma otra persona, diga lo que diga la nube',
      { socio: { persona_id: 'p2' } },
      { porque: 'firma' },
      [...deEncargado, 'Se entrega el informe', legajo],
    ],
    ['ninguno', { encargado: ['Luis'] }, { porque: 'revision' }, []],
    [
      'revisa su calidad',
      { encargado: ['Luis'], revisor: 'p1' },
      { porque: 'revision' },
      ['Terminar la revisión de calidad'],
    ],
    [
      'en esta compu',
      { encargado: [] },
      { porque: 'local', local: true },
      [...deEncargado, 'Se entrega el informe', legajo],
    ],
  ];
  for (const [nombre, mas, auditoria, espera] of casos) {
    const dichas = [...new Set(titulos(todas({ ...bloque, ...mas }, auditoria)))];
    assert.deepEqual(dichas.sort(), [...espera].sort(), nombre);
  }
  const revisa = de({ firma: { revisar: ['Confirmación', 'Inventarios'] } }, { porque: 'lleva' });
  assert.equal(revisa.secciones[0]!.titulo, 'Lo que revisas y apruebas');
  assert.equal(revisa.secciones[0]!.cosas[0]!.detalle, 'Confirmación e Inventarios.');
});

test('un papel o una razón que acaban en «C.V.» no dejan dos puntos, en la hoja ni en el correo', () => {
  const nombre = 'Préstamo de Aceros, S.A. de C.V.';
  const firma = { informe: '2026-11-09', impide: [`Falta “Carta…” y ${nombre}`], socio: [nombre] };
  const { correo, secciones } = de({ firma: { ...firma, revisar: [nombre] } }, { local: true });
  const detalles = secciones.flatMap(({ cosas }) => cosas.map(({ detalle }) => detalle));
  assert.equal(detalles.filter(uno => /[^.]C\.V\.$/.test(uno)).length, 4);
  assert.doesNotMatch(correo.cuerpo, /\.\./);
});

test('lo que no cupo en la copia se cuenta, y no se inventa', () => {
  const decidir = [{ para: 'encargado', tipo: 'pendiente', id: 'P1', texto: 'La provisión' }];
  const lleva = { porque: 'lleva' };
  const casos: [object, string, string][] = [
    [{ decidir }, 'P1 · La provisión', ''],
    [
      { decidir, n_decidir: { encargado: 3 } },
      '3 asuntos significativos por decidir',
      'P1 · La provisión; y 2 otros.',
    ],
    [
      { decidir: [...decidir, { ...decidir[0], id: 'P2', texto: '¿Y la nómina?' }] },
      '2 asuntos significativos por decidir',
      'P1 · La provisión; P2 · ¿Y la nómina?',
    ],
    [
      { n_decidir: { encargado: 2 } },
      '2 asuntos significativos por decidir',
      'Al abrir la auditoría.',
    ],
  ];
  for (const [bloque, texto, detalle] of casos) {
    const [cosa] = todas(bloque, lleva);
    assert.deepEqual([cosa?.texto, cosa?.detalle], [texto, detalle]);
  }
  const vence = ['2026-11-10', '2026-11-11'].map(fecha => ({
    clave: 'cliente',
    titulo: 'X',
    fecha,
  }));
  // Quien la firma también decide lo de todos los días; si además la lleva, se le dice una vez.
  const diaria = { para: 'encargado', tipo: 'autorizar', id: 'C4', texto: 'No revisarlos' };
  const suya = { decidir: [diaria], socio: { persona_id: 'p1' }, encargado: ['Luis'] };
  const [cosa, ...mas] = todas(suya, { porque: 'firma' });
  // Va igual en el correo, que lee alguien más.
  assert.match(cosa!.detalle, /del encargado.* También la puede decidir el socio que firma\.$/);
  assert.deepEqual([mas.length, todas(suya, lleva).length], [0, 1]);
  const fechas = todas({ vence, n_vence: 5 }, lleva);
  assert.deepEqual(
    fechas.map(({ detalle }) => detalle),
    ['', 'Y 3 fechas más de las próximas dos semanas: al abrir la auditoría.'],
  );
});

test('primero lo urgente; las cuentas de arriba y las de abajo son las mismas, y el correo lo dice todo una vez', () => {
  const socio = { personaId: 'p1', nombre: 'Julián Ortega' };
  assert.deepEqual(
    hoja(ejemplo(15, HOY, socio), socio, HOY).urgente.map(una => [una.texto, una.chip]),
    [
      ['La independencia del equipo', 'Venció ayer'],
      ['La visita final', 'Mañana'],
      ['El informe', 'Miércoles 11'],
      // Sin fecha, pero no deja fechar ese informe.
      ['1 diferencia de opinión abierta', 'Por resolver'],
    ],
  );
  const suya = hoja(ejemplo(100, HOY, YO), YO, HOY);
  const cuenta = (clave: string) =>
    Number(suya.secciones.find(una => una.clave === clave)?.cuenta ?? 0);
  const numeros = suya.pastillas.map(({ texto }) => Number.parseInt(texto, 10));
  assert.equal(
    numeros.reduce((a, b) => a + b, 0),
    // El informe y el dictamen van en lo que firma y en las fechas.
    suya.secciones.reduce((a, { clave }) => a + cuenta(clave), 0),
  );
  const renglones = suya.correo.cuerpo.split('\n').filter(uno => uno.startsWith('- '));
  assert.deepEqual([renglones.length, new Set(renglones).size], [suya.total, suya.total]);

  const impide = ['Falta la carta (NIA 220 (Revisada), párrafo 21)'];
  const sola = de({ firma: { informe: '2026-11-12', n_impide: 1, impide } });
  assert.equal(
    sola.correo.cuerpo,
    `Lo de la semana de Ana Solís, del 9 al 15 de noviembre: 1 vence esta semana y 1 por firmar; de 1 auditoría.

Lo que firma
- Alfa, 2026: El informe vence el jueves 12 de noviembre. Antes de fecharlo: falta la carta (NIA 220 Revisada, párrafo 21).

Armado el lunes 9 de noviembre; lo de las auditorías de otras compus, de su última copia.
`,
  );
  const nada = de({}, { porque: 'lleva' });
  assert.match(nada.nota!, /^Esta semana no hay nada urgente de tu auditoría: /);
  assert.equal(nada.correo.cuerpo, `${nada.correo.asunto}.\n\n${nada.nota}\n`);
  assert.match(hoja([una({}, { semana: null })], YO, HOY).nota!, /^Todavía no llega/);
  assert.match(de({ cerrado: true }).nota!, /^Aquí sale lo de la semana/);
});

const copia = (compu: string, hora: string, semana: object | null, mas: object = {}): Copia => ({
  empresa: 'h1',
  ejercicio: '2026',
  compu,
  hora,
  porque: 'firma',
  ...mas,
  resumen: { empresa: 'Alfa', ejercicio: '2026', ...(semana && { semana }) },
});
const C7 = { para: 'socio', tipo: 'autorizar', id: 'C7', texto: 'El ajuste' };
test('al encargado le espera lo que chocó sólo donde lo puede decidir: en su compu, y no en una copia', () => {
  const decidir = [
    { para: 'encargado', tipo: 'autorizar', id: 'C4', texto: 'No revisarlos' },
    { para: 'encargado', tipo: 'pendiente', id: 'P1', texto: 'La provisión' },
  ];
  const suyas = (cuantas: number, mas: Partial<WeekAudit>) =>
    todas({ decidir: decidir.slice(0, cuantas) }, mas).map(({ texto, detalle }) => [
      texto,
      detalle,
    ]);
  const enSuCompu = { porque: 'local', local: true };
  const espera = 'espera la decisión del encargado, y el informe no se fecha antes.';
  assert.deepEqual(suyas(1, enSuCompu), [
    ['C4 · No revisarlos', `Chocó con un aviso del asistente: ${espera}`],
  ]);
  assert.equal(suyas(2, enSuCompu)[0]![0], '2 asuntos significativos por decidir');
  assert.deepEqual(suyas(2, { porque: 'encargado' }), [['P1 · La provisión', '']]);
  // Lo que chocó en otra compu de su auditoría tampoco lo decide en la suya; quien además la firma, sí.
  const deOtra = { decidir: decidir.map(una => ({ ...una, otra: 1 })) };
  assert.deepEqual(titulos(todas(deOtra, enSuCompu)), ['P1 · La provisión']);
  assert.deepEqual(titulos(todas({ ...deOtra, socio: { persona_id: 'p1' } }, enSuCompu)), [
    'C4 · No revisarlos',
    'P1 · La provisión',
  ]);
  // Se la pasaron a alguien más, y sigue en su compu.
  const yaNoLaLleva = todas({ decidir, encargado: ['Marta'] }, enSuCompu);
  assert.deepEqual(titulos(yaNoLaLleva), ['P1 · La provisión']);
  // La lleva quien en su despacho no es encargado, como un auxiliar.
  const deUnAuxiliar = hoja([una({ decidir }, enSuCompu)], { ...YO, noEsEncargado: true }, HOY);
  assert.deepEqual(titulos(deUnAuxiliar.secciones[0]!.cosas), ['P1 · La provisión']);
});

test('el documento que apartaron dos compus se decide una vez; dos que se llaman igual, cada uno', () => {
  const apartado = { para: 'encargado', tipo: 'pendiente', texto: 'Contrato', apartado: true };
  const [uno, igual] = ['P17', 'P18'].map(id => ({ ...apartado, id }));
  const elDeOtra = { ...apartado, id: 'P4', otra: 1 };
  const suyas = (...decidir: unknown[]) => titulos(todas({ decidir }, { porque: 'lleva' }));
  assert.deepEqual(suyas(uno, elDeOtra), ['P17 · Contrato']);
  assert.deepEqual(suyas(uno, igual, elDeOtra), ['2 asuntos significativos por decidir']);
});

test('la materialidad y el periodo le esperan a quien los puede fijar desde donde los ve', () => {
  const decidir = ['periodo', 'materialidad'].map(tipo => ({
    para: 'encargado',
    tipo,
    texto: tipo,
  }));
  const suyas = (mas: Partial<WeekAudit>) =>
    titulos(todas({ decidir, n_decidir: { encargado: 2 } }, mas));
  // En su chat, el encargado; en la copia no tiene con qué, y quien la firma sí.
  assert.deepEqual(suyas({ porque: 'local', local: true }), [
    '2 asuntos significativos por decidir',
  ]);
  assert.deepEqual(suyas({ porque: 'encargado' }), []);
  assert.deepEqual(suyas({ porque: 'firma' }), ['periodo', 'materialidad']);
});

const deToda = { para: 'encargado', tipo: 'materialidad', texto: 'La materialidad' };

test('una auditoría que llevan varias compus es una sola, y nada se cuenta dos veces', () => {
  const revisar = (...nombres: string[]) => ({ firma: { revisar: nombres } });
  const bloque = (mas: object) => ({ hoy: '2026-11-06', ...mas });
  const copias = [
    copia('c1', '09:00', bloque({ ...revisar('Bancos'), decidir: [C7] })),
    copia('c2', '11:00', bloque({ ...revisar('Ventas'), decidir: [C7, deToda] })),
    copia('c1', '10:00', {
      ...bloque({ ...revisar('Bancos', 'Caja'), decidir: [C7, deToda] }),
      n_decidir: { socio: 1, encargado: 2 },
    }),
    // De una versión de antes: no tapa a la que sí la trae.
    copia('c3', '12:00', null),
    copia('c4', '12:00', bloque({}), { error: 'No se pudo leer' }),
    // La de alguien que entró otra vez, con su nombre de antes.
    copia('c5', '13:00', bloque(revisar('Bancos')), { quitada: '2026-11-01' }),
  ];
  const [junta, ...demas] = desdeCopias(copias, {}, HOY);
  assert.equal(demas.length, 0);
  const { abrir, semana, titulo, vieja } = junta!;
  assert.deepEqual([titulo, vieja], ['Alfa, 2026', 'De su copia de hace 3 días']);
  assert.deepEqual(abrir, { empresa: 'h1', ejercicio: '2026', compu: 'c2' });
  assert.deepEqual(semana!.firma.revisar, ['Ventas', 'Bancos', 'Caja']);
  assert.equal(semana!.firma.n_revisar, 3);
  assert.deepEqual(semana!.n_decidir, { socio: 2, encargado: 2 });
  const cualesAutoriza = (suya: WeekAudit) =>
    hoja([suya], YO, HOY).secciones.flatMap(({ cosas }) =>
      cosas
        .filter(({ tipo }) => tipo === 'decidir-autorizar')
        .map(una => [una.clave.split('|').at(-1), una.abrir]),
    );
  // Cada uno se abre en la copia de la compu donde pasó.
  assert.deepEqual(cualesAutoriza(junta!), [
    ['C7', abrir],
    ['C7·1', { ...abrir, compu: 'c1' }],
  ]);

  // La que también vive aquí no es otra: trae lo que llevan las demás, y no lo que esta misma mandó.
  const trabajo = '/alfa';
  const mias = { mias: { 'h1:2026': comoTrabajo(trabajo, '2026') }, compu: 'c2' };
  assert.deepEqual(desdeCopias(copias, mias, HOY), []);
  const bloqueDeAqui = { ...bloque(revisar('Ventas', 'Nóminas')), ejercicio: '2026' };
  const locales = desdeLocales({
    auditorias: [{ trabajo, empresa: 'Alfa', bloque: bloqueDeAqui }],
  });
  const [local] = conLasDemas(locales, copias, mias);
  assert.deepEqual(local!.semana!.firma.revisar, ['Ventas', 'Nóminas', 'Bancos', 'Caja']);
  assert.deepEqual(cualesAutoriza({ ...local!, porque: 'firma' }), [
    ['C7·1', { ...abrir, compu: 'c1' }],
  ]);
  // Si aquí no se pudo leer, quién la firma sale de la más nueva.
  const firma = (nombre: string) => bloque({ socio: { nombre } });
  const deLasDemas = [
    copia('c3', '09:00', firma('La de antes')),
    copia('c4', '11:00', firma('Eva')),
  ];
  const [sinLeer] = conLasDemas([{ ...local!, semana: null }], deLasDemas, mias);
  assert.equal(sinLeer!.semana!.socio.nombre, 'Eva');
  // Quien hace papeles los aprueba sólo si nadie más la lleva.
  const pideRevisar = (suya: WeekAudit, auxiliar: boolean, noFirma = false) =>
    hoja([suya], { ...YO, auxiliar, noFirma }, HOY).secciones.some(
      ({ clave }) => clave === 'firma',
    );
  assert.deepEqual(
    [pideRevisar(local!, false), pideRevisar(local!, true), pideRevisar(locales[0]!, true)],
    [true, false, true],
  );
  // De la que lleva otra encargada de su equipo sólo se entera; un socio sí decide en su copia.
  const [deOtra] = desdeCopias(
    copias.map(una => ({ ...una, porque: 'equipo' })),
    {},
    HOY,
  );
  assert.deepEqual([pideRevisar(deOtra!, false, true), pideRevisar(deOtra!, false)], [false, true]);
});

test('lo que el cliente no ha entregado no tapa lo que depende de la persona', () => {
  const vence = (clave: string, fecha: string) => ({ clave, titulo: clave, fecha });
  const tarde = [vence('cliente_atrasado', '2026-08-01'), vence('legajo', '2026-11-10')];
  const { secciones, urgente } = de({ vence: tarde }, { porque: 'lleva' });
  assert.deepEqual(titulos(urgente), ['legajo', 'cliente_atrasado']);
  assert.deepEqual(titulos(secciones[0]!.cosas), ['cliente_atrasado', 'legajo']);
});

test('una visita que ya empezó no está vencida, aunque su copia sea de antes', () => {
  const vence = [
    { clave: 'visita_preliminar', titulo: 'La de ayer', fecha: '2026-11-08' },
    { clave: 'visita_final', titulo: 'La de hoy', fecha: '2026-11-09' },
  ];
  const suyas = todas({ hoy: '2026-11-06', vence }, { porque: 'lleva' });
  assert.deepEqual(
    suyas.map(({ texto, cuando }) => `${texto} ${cuando}`),
    ['La de hoy empieza hoy'],
  );
});

test('lo urgente va por día, y el informe de hoy no queda debajo de seis cartas viejas sin anotar', () => {
  const carta = { clave: 'carta', titulo: 'La carta', fecha: '2026-09-10', socio: true };
  const asamblea = {
    clave: 'asamblea',
    titulo: 'Los estados, para la asamblea',
    fecha: '2026-11-08',
    socio: true,
  };
  const quince = Array.from({ length: 15 }, (_, n) =>
    una(
      {
        vence: [...(n < 6 ? [carta] : []), ...(n === 7 ? [asamblea] : [])],
        ...(n === 5 && { firma: { informe: '2026-11-09' } }),
      },
      { clave: `a${n}`, titulo: `Alfa ${n}, 2026` },
    ),
  );
  const { correo, urgente } = hoja(quince, YO, HOY);
  const [ayer, informe, ...cartas] = urgente.map(({ auditoria, chip }) => `${auditoria}: ${chip}`);
  assert.deepEqual(
    [ayer, informe, cartas.length],
    ['Alfa 7, 2026: Venció ayer', 'Alfa 5, 2026: Hoy', 6],
  );
  assert.match(
    correo.cuerpo,
    /Lo urgente\n.*Los estados, para la asamblea, vencieron el domingo 8.*\n- Alfa 5, 2026: El informe vence hoy\./,
  );
});

test('una copia mal hecha no deja a los demás sin su semana', () => {
  const mala = {
    firma: { revisar: 'todos', n_revisar: -4, informe: 7 },
    decidir: [null, { para: 3 }],
    vence: [{ fecha: {} }],
    n_decidir: 'muchos',
    socio: [],
    diferencias: {},
  };
  const copias = [copia('c1', '09:00', mala), { ...copia('c2', '09:00', {}), empresa: 'h2' }];
  assert.equal(hoja(desdeCopias(copias, {}, HOY), YO, HOY).auditorias, 2);
});
