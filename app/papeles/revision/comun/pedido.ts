// El cambio que se le pidió a un papel y que todavía no lleva: quien lo aprueba lo sabe, también de lejos.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { comoEmpieza } from '../../../cimientos/texto/comun/base.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import type { SinEntrar } from '../../../dudas/correcciones/comun/panel.ts';
import { esDelPapel } from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { cambioSinHacer } from '../../mejoras/comun/leer.ts';
import type { Mejora } from '../../mejoras/comun/panel.ts';

interface LoPedido {
  mejoras: readonly Mejora[] | null | undefined;
  /** Las correcciones que ya entraron, o que autorizó el socio. */
  sinEntrar: readonly SinEntrar[] | undefined;
}

const SE_LEE = 200;

/** Quién lo pidió, y cómo empieza lo que pide; null si nada. `version`: lo arregló a mano, y cómo se llama su archivo. */
export function cambioPedido(
  { mejoras, sinEntrar = [] }: LoPedido,
  papel: Pick<Papel, 'nombre' | 'rubro'>,
  ejercicio: string | null | undefined,
): { quien: string; texto: string; version?: string } | null {
  const suya = sinEntrar.find(una => esDelPapel({ ...una, papeles: [] }, papel));
  const mejora = cambioSinHacer(mejoras, papel, ejercicio);
  const { quien, texto } = mejora ?? { quien: suya?.de || 'Alguien', texto: suya?.que ?? '' };
  if (!texto) return null;
  const version = mejora?.via === 'mejorado' && /“(.+)”/.exec(texto)?.[1];
  return { quien, texto: sinPunto(comoEmpieza(texto, SE_LEE)), ...(version && { version }) };
}
