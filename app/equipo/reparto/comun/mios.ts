// Lo que se dice de los papeles que el reparto le da a esta persona, y cómo se le piden al asistente.
interface Suyo {
  rubro: string;
  nombre: string;
}

const CABEN = 5;
const nombres = (mios: readonly Suyo[]) => mios.map(({ nombre }) => `“${nombre}”`).join(', ');

/** Sus nombres caben en la frase, y con ellos basta: cada rubro puede tener su «Sumaria». */
export const seLeen = (mios: readonly Suyo[]): boolean =>
  mios.length <= CABEN && new Set(mios.map(({ nombre }) => nombre)).size === mios.length;

/** `esperan`: cuántos más le tocan, a los que todavía les falta algo. */
export function teTocan(mios: readonly Suyo[], esperan = 0): string {
  const uno = mios.length === 1;
  const cuantos = uno ? 'te toca un papel' : `te tocan ${mios.length} papeles`;
  const como = uno
    ? 'Corre en esta compu cuando lo pidas: “Hacerlo” lo pone en su fila.'
    : 'Corren en esta compu cuando los pidas: “Hacerlos” los pone en su fila.';
  const otros =
    esperan === 1
      ? ' Otro también te toca: espera información o su instructivo.'
      : ` Otros ${esperan} también te tocan: esperan información o su instructivo.`;
  return `En el reparto ${cuantos}${seLeen(mios) ? `: ${nombres(mios)}` : ''}. ${como}${esperan ? otros : ''}`;
}

export const pedirLosMios = (mios: readonly Suyo[]) => ({
  pedido: `Haz los papeles que me tocan en el reparto del equipo: ${mios
    .map(({ nombre, rubro }) => `“${nombre}” (rubro ${rubro})`)
    .join(
      ', ',
    )}. Lánzalos con lanzar_papel: entran a la fila de esta compu y arrancan solos cuando haya lugar.`,
  visible: seLeen(mios)
    ? `Haz los papeles que me tocan: ${nombres(mios)}.`
    : `Haz los ${mios.length} papeles que me tocan en el reparto.`,
});

/** Su tarjeta en «Lo que espera de ti». */
export const tarjeta = (n: number) => ({
  clave: 'tocan' as const,
  tono: 'azul' as const,
  n,
  titulo: n === 1 ? 'Te toca' : 'Te tocan',
  boton: n === 1 ? 'Verlo' : 'Verlos',
  detalle: `Del reparto: ${n === 1 ? 'corre en esta compu cuando lo pidas' : 'corren en esta compu cuando los pidas'}.`,
});
