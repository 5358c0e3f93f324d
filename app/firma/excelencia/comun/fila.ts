// Lo que comparten los renglones de las tres revisiones.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { type Fila, type Registro, type Renglon, texto } from '../../piezas/comun/fila.ts';

export interface FilaDeExcelencia extends Fila {
  papel: string;
  rubro: string | null;
  /** Quién lo lleva en otra compu: se atiende allá. */
  deOtra: string | null;
}

export const frase = (dicho: unknown): string => conPunto(texto(dicho));
export const fraseAparte = (dicho: unknown): string => conMayuscula(frase(dicho));

/** Sólo los que dicen algo. */
export const conTexto = (...renglones: readonly Renglon[]): Renglon[] =>
  renglones.filter(([, dice]) => dice);

export function deOtra({ de_otra: otra }: Registro): string | null {
  if (!esRegistro(otra)) return null;
  return texto(otra.persona) || texto(otra.nombre_compu) || 'otra persona de tu equipo';
}

function donde(uno: Registro, quien: string, cerrado: boolean): string {
  if (esRegistro(uno.de_otra) && uno.de_otra.sin_acceso)
    return `Se hizo en la compu de ${quien}, que ya no tiene acceso.`;
  return `Está en la compu de ${quien}${cerrado ? '' : ': se atiende allá'}.`;
}

/**
 * Lo común de un renglón. De un papel de otra compu, su nota acaba diciendo dónde se atiende; con el legajo cerrado, o si
 * ella ya no entra, nadie lo atiende.
 */
export function comun(uno: Registro, papel: string, cerrado: boolean, nota: string | null = null) {
  const quien = deOtra(uno);
  return {
    papel,
    rubro: texto(uno.rubro) || null,
    deOtra: quien,
    nota: [nota, quien && donde(uno, quien, cerrado)].filter(Boolean).join(' ') || null,
  };
}
