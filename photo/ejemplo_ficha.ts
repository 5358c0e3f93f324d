// Lo que se pregunta de la ficha de una empresa inventada, lo que ya entró y lo que sigue en los mapas.
import type { EntroALaFicha, Tarjeta } from '../app/asistente/sesiones/comun/tarjeta.ts';
import type { CuentaDeLaFicha, EnLosMapas } from '../app/dudas/tarjetas/comun/ficha.ts';
import { tarjetaDe } from '../app/dudas/tarjetas/principal/leer.ts';

/**
 * Names the paper in several cards and entries; sharing the constant keeps them pointing at the
 * same paper.
 */
const BANCOS = 'Revisión de bancos (rubro 500)';
const CADA_MES = 'El cliente sube los estados de cuenta cada mes.';
/**
 * Begins with CADA_MES word for word, so a change from one to the other reads as a sentence added
 * at the end. Q13 and Q27 rely on that, with CADA_MES as `antes` and this as `texto`.
 */
const EN_DOLARES = `${CADA_MES} Los de la cuenta en dólares llegan al cierre de cada trimestre.`;
const CONCENTRADORA = 'Es la cuenta concentradora del banco, en pesos.';
/**
 * The same text appears in Q22, which was added, and in Q31, which was left in doubt, so the two
 * cards differ in their outcome and evidence, not in what they propose.
 */
const SU_FORMA = 'Suele ser un libro con una hoja por banco y su resumen al frente.';
const CUENTA = '1-1-02-003-00';

/**
 * Taken from the first parameter of `tarjetaDe`, so these examples follow whatever shape that
 * reader accepts.
 */
type Cruda = Parameters<typeof tarjetaDe>[0];

/**
 * Passes the raw card through `tarjetaDe` instead of building a Tarjeta by hand. The time is read
 * on each call, which is why the lists below are functions: their cards carry the moment they are
 * asked for, not the moment the module loaded. A `t` inside `mas` would win.
 */
const hoy = (mas: Cruda): Tarjeta => tarjetaDe({ t: new Date().toISOString(), ...mas });

/**
 * Sets the kind, state and question shared by the cards the person must answer. `mas` comes last,
 * so a card can add to them, as Q31 does with `titulo` and `duda`, or replace them.
 */
const propuesta = (mas: Cruda) =>
  hoy({ tipo: 'ficha', estado: 'abierta', pregunta: '¿Lo agrego a la ficha?', ...mas });

/**
 * The counterpart of `propuesta` for what is already in: the title tells what was done and the
 * question only asks whether it is right.
 */
const agregada = (mas: Cruda) =>
  hoy({
    tipo: 'agregada',
    estado: 'agregada',
    titulo: 'Agregué esto a la ficha',
    pregunta: '¿Está bien?',
    ...mas,
  });

/** Las que decide la persona. */
export const abiertas = (): Tarjeta[] => [
  propuesta({
    id: 'Q11',
    evidencia: '(a) Se vio igual en dos ejercicios: los papeles de bancos de 2024 y 2025.',
    fuente: 'entregas/500 Bancos/Revisión de bancos 2025.xlsx',
    ficha: {
      seccion: 7,
      papel: BANCOS,
      que: 'Marcas',
      operacion: 'agregar',
      texto:
        'Una palomita verde es que el saldo ya se comparó con su estado de cuenta; una cruz roja, que falta.',
    },
  }),
  propuesta({
    id: 'Q12',
    evidencia: '(b) Lo dice la política de tesorería vigente, firmada en 2025.',
    ficha: {
      seccion: 5,
      operacion: 'agregar',
      texto:
        'Lo que se paga a proveedores del extranjero sale de la cuenta en dólares y se registra al tipo de cambio del día del pago.',
    },
  }),
  propuesta({
    id: 'Q13',
    evidencia: '(c) Lo confirmó el encargado el 9 de octubre.',
    ficha: { seccion: 2, operacion: 'cambiar', antes: CADA_MES, texto: EN_DOLARES },
  }),
];

/**
 * What two lines of the same map have in common; they are told apart by `renglon`, 88 and 89.
 */
const CLIENTES = {
  archivo: 'MAPA_2026_1500 CUENTAS POR COBRAR.md',
  donde: 'Mapa del rubro 1500 CUENTAS POR COBRAR (2026)',
  papeles: 'Antigüedad de saldos',
};

/**
 * The second line is the only one with `espera: true`, so the list shows both kinds side by side.
 */
export const EN_MAPAS: EnLosMapas = {
  porPasar: [
    {
      ...CLIENTES,
      renglon: 88,
      seccion: '4',
      espera: false,
      texto:
        'Clientes nacionales y del extranjero, una subcuenta por cliente; los deudores diversos van aparte.',
    },
    {
      ...CLIENTES,
      renglon: 89,
      seccion: '5',
      espera: true,
      texto: 'La antigüedad que da el sistema revuelve los anticipos de clientes con los saldos.',
    },
    {
      archivo: 'MAPA_2026_10000 REVISIÓN FISCAL.md',
      donde: 'Mapa del rubro 10000 REVISIÓN FISCAL (2026)',
      papeles: 'Resumen de declaraciones mensuales',
      renglon: 140,
      seccion: '2',
      espera: false,
      texto: 'El cliente sube cada mes sus dos pagos provisionales, con su acuse y su pago.',
    },
  ],
  mas: 0,
  enEspera: 0,
};

/** Las que el asistente agregó solo. */
export const agregadas = (): Tarjeta[] => [
  agregada({
    id: 'Q21',
    evidencia:
      'Prueba fuerte, se vio igual en dos ejercicios: la balanza de diciembre de 2025 y la de julio de 2026, hoja “Balanza”.',
    fuente: 'Contabilidad/Balanza julio 2026.xlsx',
    ficha: { seccion: 4, que: CUENTA, operacion: 'agregar', texto: CONCENTRADORA },
  }),
  agregada({
    id: 'Q22',
    evidencia:
      'Prueba fuerte, la forma de su propia plantilla: “Revisión de bancos.xlsx”, sus hojas.',
    ficha: { seccion: 7, papel: BANCOS, que: 'Forma', operacion: 'agregar', texto: SU_FORMA },
  }),
];

/** La que el asistente revisor no pudo aprobar solo. */
export const dudosa = (): Tarjeta =>
  propuesta({
    id: 'Q31',
    titulo: 'Para la ficha',
    duda: 'La hoja de resumen al frente sólo está en el libro de este año, no en el del pasado.',
    evidencia: 'Prueba fuerte: así es la plantilla con que la empresa revisa sus bancos.',
    ficha: { seccion: 7, papel: BANCOS, que: 'Forma', operacion: 'agregar', texto: SU_FORMA },
  });

/**
 * Goes from newest to oldest: Q30 just now, then Q27 and Q24 three hours ago. Being a function, it
 * measures those hours from each call.
 */
export function entraron(): EntroALaFicha[] {
  const hace = (horas: number) => new Date(Date.now() - horas * 3_600_000).toISOString();
  // Nothing has been removed or marked for removal in these three entries; spreading it gives each
  // one both fields as explicit nulls.
  const sigue = { quitada: null, porQuitar: null };
  const REVISOR = 'el asistente revisor';
  // Defaults for an addition, which has no earlier text. They are spread first so that Q24 can put
  // BANCOS over the null `papel`; spread last, they would erase it. Q27 does not use them because
  // it is a change and needs its `antes`. `as const` keeps `operacion` as the literal `agregar`
  // rather than any string.
  const agregar = { papel: null, operacion: 'agregar', antes: null } as const;
  return [
    {
      id: 'Q30',
      quien: REVISOR,
      t: hace(0),
      ...sigue,
      ficha: { ...agregar, seccion: 4, que: CUENTA, texto: CONCENTRADORA },
    },
    {
      id: 'Q27',
      quien: REVISOR,
      t: hace(3),
      ...sigue,
      ficha: {
        seccion: 2,
        papel: null,
        que: 'Estados de cuenta',
        operacion: 'cambiar',
        antes: CADA_MES,
        texto: EN_DOLARES,
      },
    },
    {
      id: 'Q24',
      quien: 'Diego Ramos',
      t: hace(3),
      ...sigue,
      ficha: {
        ...agregar,
        seccion: 7,
        papel: BANCOS,
        que: 'Firma',
        texto: 'Al pie de cada hoja va quién la preparó y sus iniciales.',
      },
    },
  ];
}

/**
 * Starts every counter at zero, so the caller names just the ones that matter: `cuenta({
 * aceptadas: 2 })` leaves the other four at 0.
 */
export const cuenta = (mas: Partial<CuentaDeLaFicha>): CuentaDeLaFicha => ({
  contestadas: 0,
  aceptadas: 0,
  agregadas: 0,
  revisadas: 0,
  conElJuez: 0,
  ...mas,
});
