// Preparar una auditoría, a la manera del suplente: no lee nada; deja de ejemplo lo que deja quien la prepara (el
// alcance, la materialidad y el periodo que recomienda, lo que se le pide al cliente y lo que pregunta), chico.
import { anotarQuienAudito, EN_SU_TARJETA, SALDOS_INICIALES } from './lo_que_dice.ts';
import { anotar, type Paso } from './paso.ts';

const ALCANCE = {
  rubros: [
    { clave: '100', nombre: 'Generales' },
    { clave: '500', nombre: 'Efectivo en caja y bancos' },
    { clave: '510', nombre: 'Clientes' },
  ],
  papeles: [
    { rubro: '100', nombre: 'Hechos posteriores' },
    { rubro: '500', nombre: 'Arqueo de caja' },
    { rubro: '500', nombre: 'Conciliación bancaria' },
    { rubro: '510', nombre: 'Antigüedad de saldos' },
  ],
};

const MATERIALIDAD = {
  global: 400_000,
  ejecucion: 280_000,
  trivial: 20_000,
  base: 'El 0.5 % de unos ingresos inventados',
};

const periodo = (ano: string) => ({
  preliminar: { desde: `${ano}-01`, hasta: `${ano}-09`, corte: `${ano}-09-30` },
  final: { desde: `${ano}-10`, hasta: `${ano}-12`, cierre: `${ano}-12-31` },
  papeles: [
    { rubro: '100', papel: 'Hechos posteriores', visita: 'final', razon: 'Son después del cierre' },
  ],
});

const SE_PIDE = [
  { area: 'Bancos', pide: 'Los estados de cuenta de todo el año', visita: 'preliminar' },
  { area: 'Clientes', pide: 'La relación de saldos por cliente', visita: 'preliminar' },
];

const PREGUNTAS = [
  {
    tipo: 'si_no',
    titulo: 'Confirmación de bancos',
    pregunta: '¿Pido la confirmación a los dos bancos?',
    recomendacion: 'Sí: es la prueba más fuerte del saldo',
    evidencia: 'Todavía no hay ninguna en la carpeta del cliente.',
  },
  {
    tipo: 'eleccion',
    titulo: 'Cajas chicas',
    pregunta: '¿En qué cajas se hace el arqueo?',
    recomendacion: 'En la de las oficinas, que es la mayor',
    evidencia: 'Las demás no llegan a lo trivial.',
  },
];

const preguntar = (preguntas: readonly object[]): Paso => ({
  usa: 'mcp__plugin_varemo_herramientas__preguntar',
  con: { preguntas },
});

/** Las recomienda y pide que se anoten: eso deja la tarjeta en que las decide una persona. */
const lasVisitas = (ano: string): readonly Paso[] => [
  anotar('visitas', 'recomendar', { entrada: periodo(ano) }),
  anotar('visitas', 'decidir'),
];

export const pedirLasVisitas = (ano: string): readonly Paso[] => [
  ...lasVisitas(ano),
  EN_SU_TARJETA,
];

const QUIEN_AUDITO = 'Quién auditó el año anterior';

/** Se le puede pedir otra vez: la persona pidió otra cifra, o nadie la decidió. */
export const recomendarMaterialidad: readonly Paso[] = [
  anotar('pendientes', 'materialidad', { opciones: MATERIALIDAD }),
  { dice: 'Te la dejé en una tarjeta, con cifras de ejemplo: la decides tú.' },
];

/** Con las tres cifras que dijo la persona, de la mayor a la menor. */
function otraMaterialidad(dicho: string): readonly Paso[] {
  const [global, ejecucion, trivial] = [...dicho.matchAll(/\d[\d,]*/g)]
    .map(([cifra]) => Number(cifra.replaceAll(',', '')))
    .sort((a, b) => b - a);
  if (!trivial)
    return [{ dice: 'Dime las tres: la global, la de ejecución y la trivial. No anoté nada.' }];
  const opciones = { global, ejecucion, trivial, base: 'Las cifras que dijiste' };
  return [
    anotar('pendientes', 'materialidad', { opciones }),
    { dice: 'Te la dejé en otra tarjeta, con tus cifras: la decides tú.' },
  ];
}

/** De lo que una persona le contestó, lo que va en la auditoría; que sí a una tarjeta se anota solo. */
export const anotarLoContestado = (respuestas: string): readonly Paso[] =>
  [...respuestas.matchAll(/^\[Q\d+\] .+? contestó: (.+?): (.+)$/gm)].flatMap(
    ([, titulo, dicho]) => {
      if (dicho!.startsWith('así')) return [];
      if (titulo === QUIEN_AUDITO) return anotarQuienAudito(dicho!);
      return titulo!.startsWith('La materialidad de ') ? otraMaterialidad(dicho!) : [];
    },
  );

const CUENTAS = [
  { clave: '500', cuentas: [{ cuenta: '1102 Bancos', saldo: 12_450_000 }] },
  { clave: '510', cuentas: [{ cuenta: '1105 Clientes', saldo: 8_900_000 }] },
];

/** Las de la balanza, inventadas: con ellas se sabe cuáles son importantes y qué falta completar. */
export const anotarCuentas: readonly Paso[] = [
  anotar('avance', 'alcance', {
    entrada: {
      rubros: CUENTAS.map(una => ({
        ...una,
        nombre: ALCANCE.rubros.find(({ clave }) => clave === una.clave)!.nombre,
      })),
    },
  }),
  {
    dice: 'Anoté dos cuentas de ejemplo, con saldos inventados. Lo que falte se ve en “Antes de firmar”.',
  },
];

export const CONCLUIR_SALDOS = anotar('saldos_iniciales', 'concluir', {
  opciones: { concluye: 'bien' },
});

/** Una primera auditoría no se fecha sin lo que concluye su papel: entra al alcance, o se anota al terminarlo. */
export const saldosIniciales = (terminado: boolean): readonly Paso[] =>
  terminado
    ? [
        CONCLUIR_SALDOS,
        { dice: 'Te dejé en una tarjeta, de ejemplo, que no traen incorrecciones materiales.' },
      ]
    : [
        anotar('avance', 'alcance', {
          entrada: { papeles: [{ rubro: '100', nombre: SALDOS_INICIALES }] },
        }),
        { dice: 'Ya está en el alcance, en Generales: pídelo desde su rubro.' },
      ];

/**
 * `yaPregunto`: los títulos de lo que ya se preguntó ese año, si se quedó a medias. `esLaPrimera`: se dijo al darla de alta que el
 * año anterior no lo auditó este despacho.
 */
export function preparar(
  ano: string,
  yaPregunto: readonly string[],
  { faltaSaberQuienAudito = false, esLaPrimera = false } = {},
): readonly Paso[] {
  const saldos = esLaPrimera ? [{ rubro: '100', nombre: SALDOS_INICIALES }] : [];
  const alcance = { ...ALCANCE, papeles: [...ALCANCE.papeles, ...saldos] };
  const deAntes = {
    tipo: 'eleccion',
    titulo: QUIEN_AUDITO,
    pregunta: `¿Quién auditó ${Number(ano) - 1}: nosotros, otro despacho o nadie?`,
  };
  const preguntas = [...(faltaSaberQuienAudito ? [deAntes] : []), ...PREGUNTAS].filter(
    ({ titulo }) => !yaPregunto.includes(titulo),
  );
  return [
    anotar('avance', 'preparacion', { opciones: { estado: 'en_curso' } }),
    {
      ...anotar('avance', 'alcance', { entrada: alcance }),
      nota: 'Dejo un alcance de ejemplo.',
    },
    ...(yaPregunto.includes(`La materialidad de ${ano}`)
      ? []
      : [anotar('pendientes', 'materialidad', { opciones: MATERIALIDAD })]),
    ...(yaPregunto.includes('El periodo de la auditoría') ? [] : lasVisitas(ano)),
    anotar('solicitudes', 'pedir', { entrada: SE_PIDE }),
    ...(preguntas.length > 0 ? [preguntar(preguntas)] : []),
    anotar('avance', 'preparacion', { opciones: { estado: 'lista' } }),
    {
      dice: 'Dejé tres rubros con unos papeles de ejemplo, y lo que falta decidir. Soy el asistente suplente: no revisé tus carpetas ni el legajo. Pide uno desde su rubro, en “Rubros”.',
    },
  ];
}
