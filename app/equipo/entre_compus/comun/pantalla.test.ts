import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ESCONDEN, seEsconde } from '../../../cimientos/texto/comun/de-prueba.ts';
import { avisoAplicado, avisoLlego, tarjetas } from './avisos.ts';
import { botonesDe, pregunta, quienPuede } from './contestar.ts';
import { COMPU_TITULAR, ejemplo, TITULAR } from './ejemplo.ts';
import { estadoDe, estadoDePapel } from './estado.ts';
import { notasDePregunta, pastillasDePendiente } from './palabras.ts';
import { dondeSeDecide, type LoDeLasOtras, paraLaPantalla } from './pantalla.ts';
import type { Espera } from './registros.ts';
import { copias, filas, resumenFilas } from './resumenes.ts';

const laura = { compu: COMPU_TITULAR, persona: TITULAR };
const conPasada = (): Espera => {
  const espera = ejemplo();
  Object.assign(espera.compus[0]!.preguntas![1]!, {
    para_mi: true,
    pasada: { a: { compu: 'a'.repeat(12), persona: 'Luis Mora' }, por: TITULAR },
  });
  return espera;
};

test('a cada quien le espera lo suyo, en el orden en que le toca', () => {
  const encargada = paraLaPantalla(ejemplo());
  assert.deepEqual([encargada.meEsperan, encargada.total], [5, 7]);
  const [compu] = encargada.compus;
  assert.deepEqual(
    compu!.pendientes.map(({ id, puedo }) => [id, puedo.asi]),
    [
      ['P3', true],
      ['P7', true],
      ['P9', false],
      ['P11', false],
    ],
  );
  assert.deepEqual(compu!.corregir[0]!.faltan, ['P7']);

  const auxiliar = paraLaPantalla(conPasada(), { auxiliar: true });
  assert.deepEqual([auxiliar.meEsperan, auxiliar.mePasaron], [0, 1]);
  assert.equal(auxiliar.compus[0]!.preguntas[0]!.id, 'Q6');
  assert.equal(auxiliar.compus[0]!.pendientes[0]!.puedo.escribir, true);
  // Lo que corrige la respuesta de alguien más no es la suya.
  const conQueSeCorrige = ({ compus }: LoDeLasOtras) =>
    compus[0]!.pendientes
      .flatMap(pastillasDePendiente)
      .flatMap(({ texto }) => /^Con .* respuesta/.exec(texto) ?? []);
  assert.deepEqual([encargada, auxiliar].map(conQueSeCorrige), [
    ['Con tu respuesta'],
    ['Con la respuesta'],
  ]);
  assert.equal(paraLaPantalla(conPasada(), { soloLee: true }).llaves.length, 0);
  assert.deepEqual(
    tarjetas(auxiliar).map(({ clave, detalle }) => [clave, detalle]),
    [['pasada', 'Laura Medina te pasó una pregunta de su asistente: tu respuesta le regresa.']],
  );
  // Ana la contestó y a Luis no se le aplicó: ya no la espera nadie.
  const ya = ejemplo();
  Object.assign(ya.compus[0]!.preguntas![0]!, {
    contestada: { quien: 'Ana' },
    respondida: { eleccion: 'no', estado: 'no_aplicada', razon: 'Ana ya la contestó.' },
  });
  assert.equal(paraLaPantalla(ya).meEsperan, 4);
  // Lo que el socio le pidió al encargado, en su copia lo puede aceptar, y no lo espera a él.
  const pedido = ejemplo();
  pedido.compus[0]!.pendientes!.find(({ id }) => id === 'P7')!.resuelve = 'encargado';
  const delSocio = paraLaPantalla(pedido, { socio: true, copiaDeSocio: true });
  const p7 = delSocio.compus[0]!.pendientes.find(({ id }) => id === 'P7')!;
  assert.deepEqual([p7.meEspera, p7.puedo.asi], [false, true]);
  // El que no trae qué hacer lo contesta el encargado; si es de quien firma, sólo él.
  for (const [para, firma, espera] of [
    ['encargado', true, false],
    ['socio', true, true],
    ['socio', false, false],
  ] as const) {
    const sinSaber = ejemplo();
    const suyo = sinSaber.compus[0]!.pendientes!.find(({ id }) => id === 'P7')!;
    Object.assign(suyo, { para, recomendacion: '' });
    const como = { socio: true, copiaDeSocio: true, firma };
    const visto = paraLaPantalla(sinSaber, como).compus[0]!.pendientes;
    assert.equal(visto.find(({ id }) => id === 'P7')!.meEspera, espera, `${para}, ${firma}`);
  }
  // Sin encargo, lo de los papeles que ya no se hacen no espera a nadie.
  const [sinEncargo] = paraLaPantalla(ejemplo(), { noCorre: () => true }).compus;
  assert.ok(sinEncargo!.pendientes.length > 0);
  assert.ok(sinEncargo!.pendientes.every(({ meEspera }) => !meEspera));
  // De un año cerrado, con otro abierto, se lee dónde se contesta.
  const cerrado = paraLaPantalla({ ...ejemplo(), ya_no_viaja: true });
  assert.deepEqual([cerrado.meEsperan, cerrado.total], [0, 7]);
  const notas = notasDePregunta(cerrado.compus[0]!.preguntas[0]!);
  assert.equal(notas.at(-1), 'Se contesta en la compu de Laura Medina.');
  // Quien tiene dos compus no se lee a sí mismo como a alguien más.
  const suya = ejemplo();
  suya.compus[0]!.tuya = true;
  const [deLaSuya] = paraLaPantalla(suya).compus;
  assert.equal(deLaSuya!.compuDe, 'tu otra compu');
  const { texto } = estadoDe(deLaSuya!.pendientes[3]!, deLaSuya!.pendientes[3]!.deOtra)!;
  assert.match(texto, /la rutina de tu otra compu$/);
  for (const rota of [null, { activo: false }, { activo: true, compus: 'x' }])
    assert.equal(paraLaPantalla(rota as unknown as Espera).activo, false);
});

test('cada respuesta dice en qué va y dónde', () => {
  const base = { rid: 'r', fecha: '2026-10-10', quien: 'Ana', eleccion: 'asi' };
  const enCamino = { ...base, estado: 'por_aplicar' } as const;
  const platica = { ...base, eleccion: 'platica', estado: 'aplicada', mia: true } as const;
  const casos: [Parameters<typeof estadoDe>[0], string | undefined][] = [
    [{}, undefined],
    [{ respondida: enCamino }, 'La contestó Ana: se aplica al llegar a la compu de Laura Medina'],
    [
      { respondida: { ...enCamino, mia: true, sin_nube: true } },
      'La contestaste: se aplica al llegar a la compu de Laura Medina, cuando regrese la conexión con Varemo',
    ],
    [
      { respondida: { ...base, estado: 'no_aplicada', razon: 'No se aplicó: cambió.' } },
      'No se aplicó: cambió',
    ],
    [
      { contestada: { quien: 'Ana' }, respondida: enCamino },
      'La contestó Ana: la aplica la rutina de la compu de Laura Medina',
    ],
    // Insistió contra un aviso: todavía no la aplica nadie.
    [
      { contestada: { quien: 'Ana' }, espera_socio: true },
      'La contestó Ana: no se aplica hasta que se decida',
    ],
    [
      { contestada: { quien: 'Ana' }, espera_prueba: true },
      'La contestó Ana: espera la prueba del cliente',
    ],
    [
      { clase: 'pregunta', contestada: { quien: 'Ana' } },
      'La contestó Ana: ya quedó en la compu de Laura Medina',
    ],
    [{ respondida: platica }, 'Le escribiste a su asistente: espera su respuesta'],
    [
      { respondida: platica, platica_socio: [{ decision: 'r', respuesta: { texto: 'Sí' } }] },
      'Te contestó su asistente',
    ],
  ];
  for (const [x, dicho] of casos) assert.equal(estadoDe(x, laura)?.texto, dicho);
  // Ahí nadie la aplica sola.
  assert.equal(
    estadoDe({ contestada: { quien: 'Ana' } }, { ...laura, aMano: true })?.texto,
    'La contestó Ana: la aplica “Revisar lo nuevo”, en la compu de Laura Medina',
  );
  const pedido = { ...base, eleccion: 'instruir', estado: 'aplicada', mia: true } as const;
  assert.equal(
    estadoDePapel({ respondida: pedido }, laura)?.texto,
    'Pediste instruirlo: ya está en la fila de la compu de Laura Medina',
  );
  assert.match(
    dondeSeDecide(laura, [{ compu: 'b', persona: 'Ana' }]),
    /^Se decide en la compu de Laura Medina o la de Ana:/,
  );
});

test('los avisos cuentan lo que llegó y lo que se aplicó', () => {
  const { compus } = paraLaPantalla(ejemplo());
  const nuevos = [...compus[0]!.preguntas, ...compus[0]!.pendientes].filter(uno => uno.meEspera);
  assert.deepEqual(avisoLlego(nuevos, 'Añil'), {
    titulo: 'Te esperan 5 cosas de tu equipo',
    texto: 'Añil: 3 pendientes y 2 preguntas de Laura Medina.',
  });
  assert.deepEqual(avisoLlego([nuevos[0]!]), {
    titulo: 'Te espera una pregunta de Laura Medina',
    texto: 'Q4 · La junta con el cliente.',
  });
  const sinTitulo = { ...nuevos[0]!, titulo: '', pregunta: '¿Se amplía **la muestra**?' };
  assert.equal(avisoLlego([sinTitulo])!.texto, 'Q4 · ¿Se amplía la muestra?');
  const hechas = [
    { id: 'P3', clase: 'pendiente', estado: 'aplicada', quien: 'Ana' },
    { id: 'K1', clase: 'papel', estado: 'no_aplicada', quien: 'Ana', papel: 'Bancos' },
  ];
  assert.deepEqual(avisoAplicado(hechas, 'Añil'), {
    titulo: 'Ana contestó 2 cosas',
    texto: 'Añil: 1 ya quedó aquí y 1 no se aplicó: P3 y “Bancos”.',
  });
  assert.equal(avisoAplicado([hechas[1]!])!.texto, 'no se aplicó: cambió.');
  const primera = { ...hechas[1]!, eleccion: 'aprobar', estado: 'aplicada', falta_el_socio: true };
  assert.equal(avisoAplicado([primera])!.texto, 'ya quedó aquí, y falta la firma del socio.');
  const ninguna = avisoAplicado([hechas[1]!, { ...hechas[0]!, estado: 'no_aplicada' }]);
  assert.equal(ninguna!.texto, 'no se aplicaron: “Bancos” y P3.');
  // Dos personas contestaron lo mismo.
  assert.deepEqual(avisoAplicado([hechas[0]!, { ...hechas[0]!, quien: 'Luis' }]), {
    titulo: 'Ana y Luis contestaron 2 cosas de P3',
    texto: 'ya quedaron aquí.',
  });
});

test('antes de contestar se dice a dónde regresa, y lo de esta compu se puede pasar', () => {
  const { preguntas, pendientes } = paraLaPantalla(ejemplo()).compus[0]!;
  assert.match(pregunta(pendientes[0]!, 'asi').renglones![0]!.texto, /^la compu de Laura Medina/);
  assert.equal(pregunta(preguntas[0]!, 'no').boton, 'Contestar “No”');
  assert.equal(preguntas[0]!.botones[1]!.opcional, true);
  // Si no recomienda nada, no hay qué aceptar ni contra qué ir.
  const sinRecomendar = (tipo: string) =>
    botonesDe({ ...preguntas[0]!, tipo, recomendacion: '' }).map(uno => [uno.texto, !uno.caja]);
  assert.deepEqual(sinRecomendar('eleccion'), [['Platicarlo', false]]);
  assert.deepEqual(sinRecomendar('si_no'), [
    ['Sí', true],
    ['No', true],
  ]);
  // Laura tiene dos compus.
  const gente = [laura, { ...laura, compu: 'c' }, { compu: 'b', persona: 'Luis' }];
  assert.equal(quienPuede(null, gente)!.pasar.length, 2);
  const pasada = quienPuede({ a: laura }, gente)!;
  assert.deepEqual([pasada.a, pasada.quitar, pasada.pasar.length], [TITULAR, true, 1]);
  assert.equal(quienPuede(null, []), null);
  // Lo que se anota se lee igual que en su tarjeta, también al aceptarlo; a quien no le toca no se le dice que puede.
  const carta = 'La carta de encargo: 3 de mayo de 2026.';
  const anota = { ...preguntas[0]!, tipo: 'eleccion', se_anota: true, recomendacion: carta };
  assert.ok(notasDePregunta(anota).includes(`Se anota: ${carta}`));
  assert.deepEqual(pregunta(anota, 'asi').cosas, [carta]);
  const dice = ESCONDEN.join('\n');
  for (const una of [
    { ...anota, recomendacion: dice },
    { ...anota, recomendacion: dice, se_anota: false },
    { ...pendientes[0]!, recomendacion: dice },
  ]) {
    const { cosas = [], texto } = pregunta(una, 'asi');
    assert.equal(seEsconde([texto, ...cosas].join('\n')), 0);
  }
  for (const a of [null, { a: laura }])
    assert.doesNotMatch(quienPuede(a, gente, false)!.texto, /puedes/);
  assert.equal(copias(ejemplo())[0]!.cuales[0]!.sinRevisar, 5);
  assert.equal(resumenFilas(filas(ejemplo())), '2 papeles');
});

test('un papel detenido en la fila de otra compu no dice que arranca en un momento', () => {
  const espera = ejemplo();
  const porque = (por?: string) => {
    const fila = { esperan: [{ rubro: '500', papel: 'Arqueo de caja', por }] };
    return filas({ ...espera, compus: [{ ...espera.compus![0]!, fila }] })[0]!.esperan[0]!.porque;
  };
  assert.equal(porque('planeacion'), 'espera que se apruebe la planeación');
  for (const por of ['encargo', 'carpeta', 'asistente', 'abierto', 'energia', 'limite'])
    assert.doesNotMatch(porque(por), /en un momento|su turno|\btu\b|cierres/, por);
  assert.equal(porque(), 'arranca en un momento');
});
