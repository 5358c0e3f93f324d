// El cielo que hay detrás de todo: qué hora pinta, con qué colores y cuándo la página va de noche.

export const FASES = ['amanecer', 'dia', 'atardecer', 'noche'] as const;
export const CLIMAS = ['despejado', 'nublado', 'lluvia'] as const;
export type Fase = (typeof FASES)[number];
export type Clima = (typeof CLIMAS)[number];

/** Lo que la persona escogió para su cielo. */
export interface AjustesCielo {
  fase: Fase | 'auto';
  clima: Clima;
}

export const AJUSTES_DE_FABRICA: AjustesCielo = { fase: 'auto', clima: 'despejado' };

/** De 5 a 19 es de día. El amanecer y el atardecer sólo se escogen a mano. */
export const faseDeLaHora = (hora: number): Fase => (hora >= 19 || hora < 5 ? 'noche' : 'dia');

type Colores = readonly [string, string, string, string];

/** Los cuatro colores de cada cielo, de arriba abajo. */
export const CIELOS: Record<Clima, Record<Fase, Colores>> = {
  despejado: {
    amanecer: ['#1B2B5E', '#7A6C9E', '#E7A48F', '#F6C892'],
    dia: ['#3F86E0', '#6FAAEB', '#A9D0F6', '#DCEEFF'],
    atardecer: ['#141A46', '#4A3470', '#B4597A', '#F2995C'],
    noche: ['#01030A', '#050B1E', '#0B1736', '#1A2754'],
  },
  nublado: {
    amanecer: ['#2B3245', '#6D6C80', '#B79A93', '#D9C2B0'],
    dia: ['#7E8DA3', '#9AA7BA', '#BCC6D3', '#DDE3EA'],
    atardecer: ['#1E2133', '#4B4458', '#8E6E78', '#C99A83'],
    noche: ['#05070D', '#0B0F1A', '#141A28', '#212838'],
  },
  lluvia: {
    amanecer: ['#1F2533', '#4A4E5E', '#7D7A82', '#A8A2A2'],
    dia: ['#4B5668', '#64707F', '#86909D', '#AAB2BC'],
    atardecer: ['#151824', '#363445', '#5F5560', '#8C7468'],
    noche: ['#030509', '#080B13', '#0F1420', '#191F2C'],
  },
};

export const degradado = (colores: Colores): string =>
  `linear-gradient(180deg, ${colores[0]} 0%, ${colores[1]} 34%, ${colores[2]} 70%, ${colores[3]} 100%)`;

/** El color de la ventana mientras la página pinta: sigue la hora, no lo que la persona fijó. */
export const fondoDelCielo = (hora: number): string => CIELOS.despejado[faseDeLaHora(hora)][1];

/** Con este cielo la página usa su paleta de noche. */
export const esOscuro = (fase: Fase, clima: Clima): boolean => fase !== 'dia' || clima === 'lluvia';

const canales = (color: string) => [1, 3, 5].map(i => Number.parseInt(color.slice(i, i + 2), 16));

/** El color del cielo a la altura en que empieza el panel, saturado como a través del vidrio. */
export function colorDeArriba(fase: Fase, clima: Clima): string {
  const [uno, dos] = CIELOS[clima][fase].map(canales) as [number[], number[]];
  const mezcla = uno.map((canal, i) => 0.3 * canal + 0.7 * dos[i]!);
  const luz = 0.213 * mezcla[0]! + 0.715 * mezcla[1]! + 0.072 * mezcla[2]!;
  const visto = mezcla.map(c => Math.round(Math.min(255, Math.max(0, 1.4 * c - 0.4 * luz))));
  return `rgb(${visto.join(', ')})`;
}

/** El cielo que se pone detrás de un texto que va directo sobre él, y de qué color va su letra. */
export interface FondoDeTexto {
  letra: 'oscura' | 'blanca';
  fondo: string;
}

const CLAROS: Partial<Record<`${Clima} ${Fase}`, readonly string[]>> = {
  'despejado amanecer': ['#1B2B5E', '#5E5A8E', '#9484AC', '#B092B0', '#E7A48F', '#F6C892'],
  'nublado amanecer': ['#2B3245', '#5F6074', '#8E8A9C', '#A5979E', '#B79A93', '#D9C2B0'],
  'lluvia dia': ['#4B5668', '#64707F', '#8490A0', '#8E9AA8', '#98A2AE', '#AAB2BC'],
};
const HONDOS: Partial<Record<`${Clima} ${Fase}`, readonly string[]>> = {
  'despejado atardecer': ['#141A46', '#4A3470', '#A44F78', '#E08A58'],
  'nublado atardecer': ['#1E2133', '#4B4458', '#7F626C', '#B88B76'],
  'lluvia amanecer': ['#1F2533', '#4A4E5E', '#6C6A72', '#8E8A8C'],
  'lluvia atardecer': ['#151824', '#363445', '#5F5560', '#8C7468'],
};

/** Los cortes siguen el centro de la ventana y el tamaño de la letra, como el título al que sirven. */
export function fondoDeTexto(fase: Fase, clima: Clima): FondoDeTexto | null {
  const claro = CLAROS[`${clima} ${fase}`];
  const hondo = HONDOS[`${clima} ${fase}`];
  const colores = claro ?? hondo;
  if (!colores) return null;
  const medio = (px: number) => `calc(50% + ${px}px * var(--escala))`;
  const cortes = claro
    ? ['0%', medio(-250), medio(-165), '50%', '72%', '100%']
    : ['0%', '34%', medio(175), '100%'];
  const paradas = colores.map((color, i) => `${color} ${cortes[i]}`).join(', ');
  return { letra: claro ? 'oscura' : 'blanca', fondo: `linear-gradient(180deg, ${paradas})` };
}
