// «Desde tu celular»: si lo contado puede viajar y, si no, qué hacer.

import { iconoEn, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo, parrafoConEtiqueta } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { PARTES } from '../../../despacho/cuenta/comun/partes.ts';
import { abrirCuentaEn } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { PhoneCountBlock } from '../comun/del_celular.ts';

/** Si esta auditoría se puede contar también desde un celular de la persona, como lo dijo la sección. */
export let tambienEnElCelular = false;
export function seSupoDelCelular(celular: PhoneCountBlock | null | undefined): void {
  tambienEnElCelular = celular?.puede === true;
}

const COPIA_APAGADA = 'copia cifrada está apagada';

function botonDe({ emparejar, puede, texto }: PhoneCountBlock): HTMLElement | null {
  const abrir = (rotulo: string, parte: string) =>
    boton('boton-vidrio', rotulo, () => void abrirCuentaEn(parte));
  if (emparejar) return abrir('Emparejar mi celular', PARTES.celular);
  const apagada = !puede && texto.includes(COPIA_APAGADA);
  return apagada ? abrir('Verla en Tu cuenta', PARTES.copia) : null;
}

export function filaCelularToma(celular: PhoneCountBlock): HTMLElement {
  const { chip, tono, texto, queHacer, como } = celular;
  const suyo = botonDe(celular);
  return con(
    nodo('div', 'fila-lista'),
    renglonTitulo(
      iconoEn(nodo('p', 'nombre-papel', 'Desde tu celular'), 'celular'),
      pastillas([{ texto: chip, tono }]),
    ),
    nodo('p', 'nota-papel', texto),
    queHacer && parrafoConEtiqueta('nota-papel', `Qué hacer: ${queHacer}`),
    comoFunciona([como], '¿Cómo viaja?'),
    suyo && con(nodo('div', 'bloque-botones'), suyo),
  );
}
