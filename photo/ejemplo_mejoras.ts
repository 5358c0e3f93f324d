// Mejoras inventadas: una de cada nivel, que entró sola, y lo que una persona pidió o arregló a mano.
import { todas } from '../app/papeles/mejoras/comun/leer.ts';

/**
 * Gives the rubro and papel pair as an object to spread into a comment, so a sample names its
 * working paper in one call.
 */
const de = (rubro: string, papel: string) => ({ rubro, papel });
const BANCOS = de('500', 'Conciliación bancaria');
/**
 * M1 to M4 are the ids that RESULTADOS and the lines of MEJORAS refer to, so renumbering one here
 * cuts it off from its result. The first entry is also the base of PIDE, and a change to its date,
 * author or paper reaches CADA_ESTADO too.
 */
const COMENTARIOS = [
  {
    id: 'M1',
    fecha: '2026-09-28T16:10:00Z',
    quien: 'Ana Ruiz',
    ya: true,
    ...BANCOS,
    texto: 'Pon la fecha del estado de cuenta junto a cada saldo.',
  },
  {
    id: 'M2',
    fecha: '2026-10-02T18:00:00Z',
    quien: 'Ana Ruiz',
    via: 'mejorado',
    ...BANCOS,
    texto: 'Ya lo mejoré yo: “Conciliación bancaria revisada”',
  },
  {
    id: 'M3',
    fecha: '2026-10-05T17:30:00Z',
    quien: 'El asistente revisor',
    via: 'revision',
    causa: 'instructivo',
    nivel: 'fondo',
    ...de('510', 'Cédula sumaria de clientes'),
    texto: 'No se cruzaron los cobros posteriores con el estado de cuenta.',
    regla: 'Cruzar cada cobro posterior con el estado de cuenta del mes siguiente.',
  },
  {
    id: 'M4',
    fecha: '2026-10-06T15:00:00Z',
    quien: 'Laura Campos',
    ...de('530', 'Recálculo de la depreciación'),
    texto: 'Junta en un renglón lo que vale menos que la cifra trivial.',
  },
];

/**
 * Joined to COMENTARIOS by id, not by position. M1 and M3 carry `entro`; M2 and M4 leave it out.
 */
const RESULTADOS = [
  {
    id: 'M1',
    estado: 'papel',
    destinos: ['entrega', 'empresa'],
    nivel: 'forma',
    forma: true,
    entro: true,
    foto: 'tmp/fecha.png',
    porque: 'Así se ve de qué corte es cada saldo.',
    nota: 'Cada saldo trae la fecha de su estado de cuenta.',
  },
  { id: 'M2', estado: 'instructivo_paso', destinos: ['empresa', 'instructivo'], instructivo: true },
  {
    id: 'M3',
    estado: 'instructivo_paso',
    destinos: ['instructivo'],
    entro: true,
    empresas: 3,
    nota: 'Los cobros posteriores se cruzan con el estado de cuenta del mes siguiente.',
    porque: 'Sin el cruce, un cobro inventado pasaba como bueno.',
    evidencia: 'Estado de cuenta enero.pdf, página 2',
  },
  {
    id: 'M4',
    estado: 'al_socio',
    nivel: 'juicio',
    pendiente: 'P3',
    nota: 'Cambia qué tanto se revisa.',
  },
];

/**
 * Each row becomes one line of JSON before it goes to `todas`. JSON.stringify escapes line breaks
 * inside a text, so a row can't split in two, and keys that are undefined drop out.
 */
const leidas = (renglones: readonly object[]) =>
  todas(renglones.map(renglon => JSON.stringify(renglon)).join('\n'));

export const MEJORAS = leidas([
  ...COMENTARIOS.map(uno => ({ tipo: 'comentario', ...uno })),
  ...RESULTADOS.map(uno => ({ tipo: 'resultado', ...uno })),
  { tipo: 'comparacion', id: 'M2', total: 6 },
  { tipo: 'regla', id: 'M3', folio: 'C-012' },
  ...['M1', 'M2', 'M3'].map(id => ({ tipo: 'version', id })),
]);

const PIDE = { ...COMENTARIOS[0], texto: 'Que el resumen diga cuántas faltan.' };
const DE_REVISION = { via: 'revision', regla: 'Decir cuántas faltan.' };

/** Una en cada estado, con lo más largo que puede decir. */
export const CADA_ESTADO = leidas(
  [
    {},
    { ...DE_REVISION, causa: 'las_dos' },
    { ...DE_REVISION, causa: 'instructivo' },
    ...['papel', 'empresa', 'instructivo', 'instructivo_no_paso', 'no_aplica', 'al_socio'].map(
      estado => ({ estado }),
    ),
    {
      estado: 'instructivo_paso',
      nivel: 'juicio',
      forma: true,
      total: 6,
      destinos: ['predeterminada', 'empresa', 'instructivo'],
    },
    { deshizo: 'Laura Campos' },
  ].flatMap(({ estado, total, deshizo, ...suyo }: Record<string, unknown>, i) => {
    // The id comes from the position: the empty row is M1, the six plain states are M4 to M9, and
    // the undone one is M11. Inserting a row shifts the rest, and the `i === 2` test below would
    // then mark another one.
    const id = `M${i + 1}`;
    // One row gives one to three lines. The empty one yields just its comment, while M10 yields
    // comment, result and a comparison with total 6. `tipo` and `id` come after `suyo`, so the M1
    // inherited from PIDE is replaced.
    return [
      { ...PIDE, ...suyo, tipo: 'comentario', id },
      ...(estado ? [{ ...suyo, tipo: 'resultado', id, estado }] : []),
      ...(total ? [{ tipo: 'comparacion', id, total }] : []),
      ...(deshizo ? [{ tipo: 'deshecho', id, quien: deshizo }] : []),
      ...(i === 2 ? [{ tipo: 'regla', id, no_salio: true }] : []),
    ];
  }),
);
