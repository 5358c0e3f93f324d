// El papel que se ofrece al acabar con uno, sin regresar a la lista.

import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { type Abierta, cuerpo, laHoja, ponerActual, seVeLaSuya } from './abierta.ts';

export const REVISAR_EL_SIGUIENTE = 'Revisar el siguiente';

export function mostrarPartes(sigue: boolean) {
  ponerOculto(cuerpo(), sigue);
  ponerOculto($('#aprobar-sigue')!, !sigue);
}

/** Si aquí ya no hay qué decidir, o ya se le pidió un cambio, se sigue con otro sin regresar a la lista. */
export function ofrecerOtro(esta: Abierta) {
  const acabo = esta.yaNo !== null || !$('#aprobar-pedido')!.hidden;
  const sigue = acabo && esta.noPuede === null && esta.siguiente();
  const otro = $('#aprobar-otro')!;
  // Tras pedirle un cambio a uno de otra compu, el que sigue puede estar por pedirse.
  const seOfrece = sigue && (esta.yaNo === 'se pidió' || sigue.boton === REVISAR_EL_SIGUIENTE);
  ponerOculto(otro, !seOfrece || !sigue.boton);
  if (seOfrece && sigue.boton) ponerTexto(otro, sigue.boton);
}

/** El que todavía no llega se pide, y la hoja se queda diciendo cómo viene. */
export function irAlOtro(esta: Abierta) {
  const sigue = esta.siguiente();
  if (!sigue) return laHoja().cerrar();
  if (sigue.boton === REVISAR_EL_SIGUIENTE) return sigue.ir($<HTMLButtonElement>('#aprobar-otro')!);
  ofrecerElSiguiente(esta);
  if (sigue.boton) sigue.ir($<HTMLButtonElement>('#aprobar-siguiente')!);
}

/** Lo que se ofreció después de decidir; null si ya se ve otra cosa. */
let ofrecido: Pick<Abierta, 'trabajo' | 'papel' | 'siguiente' | 'yaNo'> | null = null;

/** También mientras se ve: lo que dice de la aprobación o del que sigue pudo cambiar. */
export function pintarSiguiente(): boolean {
  const sigue = ofrecido?.siguiente();
  if (!ofrecido || !sigue) return false;
  const aprobo = sigue.noQuedo ? 'No se aprobó' : 'Aprobaste';
  const hizo = ofrecido.yaNo === 'se pidió' ? 'Pediste un cambio en' : aprobo;
  ponerTexto($('#aprobar-titulo')!, `${hizo} “${ofrecido.papel.nombre}”`);
  ponerTexto($('#aprobar-sigue-texto')!, sigue.texto);
  const ir = $<HTMLButtonElement>('#aprobar-siguiente')!;
  ponerOculto(ir, !sigue.boton);
  ponerTexto(ir, sigue.boton ?? '');
  ir.onclick = () => sigue.ir(ir);
  return true;
}

/** El que se ofreció pudo aprobarlo alguien más, o se está corrigiendo. */
export function revisarLoOfrecido() {
  // El que ya se está abriendo lo dice su hoja.
  if (!ofrecido || $<HTMLButtonElement>('#aprobar-siguiente')!.disabled) return;
  if (!seVeLaSuya(ofrecido) || !pintarSiguiente()) laHoja().cerrar();
}

export function ofrecerElSiguiente({ trabajo, papel, siguiente, yaNo }: Abierta) {
  ponerActual(null);
  ofrecido = { trabajo, papel, siguiente, yaNo };
  if (!pintarSiguiente()) return laHoja().cerrar();
  mostrarPartes(true);
  const ir = $('#aprobar-siguiente')!;
  (ir.hidden ? $('#aprobar-acabar')! : ir).focus();
}

export function olvidarLoOfrecido(): void {
  ofrecido = null;
}
