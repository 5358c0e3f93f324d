// Los dos tamaños que la persona escoge: el de toda la aplicación y el de sólo la letra.

export const TAMANOS = {
  normal: { texto: 'Normal', factor: 1 },
  grande: { texto: 'Grande', factor: 1.15 },
  mas: { texto: 'Más grande', factor: 1.3 },
} as const;
export const TEXTOS = {
  normal: { texto: 'Normal', escala: 1 },
  grande: { texto: 'Grande', escala: 1.1 },
  mas: { texto: 'Más grande', escala: 1.2 },
} as const;

export type Tamano = keyof typeof TAMANOS;
export type Texto = keyof typeof TEXTOS;

export const POR_OMISION: Tamano = 'grande';

const esLlave = <T extends object>(tabla: T, valor: unknown): valor is keyof T =>
  typeof valor === 'string' && Object.hasOwn(tabla, valor);

export const normalizar = (valor: unknown): Tamano =>
  esLlave(TAMANOS, valor) ? valor : POR_OMISION;
export const normalizarTexto = (valor: unknown): Texto =>
  esLlave(TEXTOS, valor) ? valor : 'normal';
export const factor = (tamano: Tamano): number => TAMANOS[tamano].factor;

const ORDEN = Object.keys(TAMANOS) as Tamano[];

/** El tamaño vecino; en la orilla se queda donde está. */
export const siguiente = (tamano: Tamano, paso: 1 | -1): Tamano =>
  ORDEN[ORDEN.indexOf(tamano) + paso] ?? tamano;

interface Opcion {
  valor: string;
  texto: string;
}

/** Lo que la página necesita para pintar los dos tamaños. */
export interface TextSizeView {
  letra: Tamano;
  opciones: Opcion[];
  texto: Texto;
  opcionesTexto: Opcion[];
  escala: number;
}

const opciones = (tabla: Record<string, { texto: string }>): Opcion[] =>
  Object.entries(tabla).map(([valor, { texto }]) => ({ valor, texto }));

export const paraVer = (letra: Tamano, texto: Texto): TextSizeView => ({
  letra,
  opciones: opciones(TAMANOS),
  texto,
  opcionesTexto: opciones(TEXTOS),
  escala: TEXTOS[texto].escala,
});

export interface TeclaDeLetra {
  key: string;
  ctrl: boolean;
  meta: boolean;
  alt: boolean;
  shift: boolean;
}

export type Atajo = 'mas' | 'menos' | 'cero';

/** Qué pide una tecla: crecer, achicar o volver al tamaño de siempre. */
export function deAtajo(tecla: TeclaDeLetra, mac: boolean): Atajo | null {
  if (tecla.alt || (mac ? !tecla.meta || tecla.ctrl : !tecla.ctrl || tecla.meta)) return null;
  // El "+" lleva Shift en unos teclados y en otros no.
  if (tecla.key === '+' || tecla.key === '=') return 'mas';
  if (tecla.key === '-' || tecla.key === '_') return 'menos';
  return tecla.key === '0' && !tecla.shift ? 'cero' : null;
}

/** Las teclas que la ventana toma antes que la página. */
export const teclasDeLetra = (mac: boolean): TeclaDeLetra[] =>
  ['+', '=', '-', '_', '0']
    .flatMap(key => [false, true].map(shift => ({ key, ctrl: !mac, meta: mac, alt: false, shift })))
    .filter(tecla => deAtajo(tecla, mac));

export const alAtajo = (tamano: Tamano, atajo: Atajo): Tamano =>
  atajo === 'cero' ? POR_OMISION : siguiente(tamano, atajo === 'mas' ? 1 : -1);
