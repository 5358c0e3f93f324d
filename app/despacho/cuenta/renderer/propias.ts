// Las partes que la hoja hace por su cuenta: quién es la persona en su despacho y la ayuda.

import { ayudaEjemplo } from '../../../auditorias/ejemplo/renderer/ofertas.ts';
import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import { correoSoporte } from '../../../cimientos/piezas/renderer/hojas/ayuda.ts';
import {
  abrirSuParte,
  type Parte,
  parteDe,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { $, boton, nodo, parrafoConEtiqueta } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { PARTES } from '../comun/partes.ts';
import { type Cuenta, resumenDeMiPapel } from '../comun/vista.ts';
import { armarPartes, hayParte } from './partes.ts';

const PERSONAS = 'Personas del despacho';

function elegirMiPapel(): HTMLElement {
  const elegir = boton('boton-acento', 'Elegir mi papel', () => {
    const suya = parteDe('cuenta', PERSONAS);
    abrirSuParte(suya?.querySelector('.titular-fila') ?? suya, { block: 'center' });
  });
  return botonesJuntos('bloque-botones tu-papel-elegir', elegir);
}

const DE_OTRO_DESPACHO =
  '¿Te invitó otro despacho? Una compu es de uno a la vez: pídele a quien lleva la cuenta de éste que te quite el acceso, y en esta hoja sale dónde pegar esa invitación.';

function llenarMiPapel(parte: Parte, vista: Cuenta): void {
  const { titular, quien, papel, faltaPapel } = vista;
  ponerParte(
    parte,
    !titular && quien && nodo('p', 'nota', quien),
    papel && parrafoConEtiqueta('nota tu-papel', papel),
    titular && faltaPapel && hayParte('personas') && elegirMiPapel(),
    ...armarPartes(['porAceptar'], vista),
    !titular && comoFunciona([DE_OTRO_DESPACHO]),
  );
  resumenDeParte(parte, resumenDeMiPapel(vista));
}

export function miPapel(vista: Cuenta): Parte | null {
  const { titular, quien, papel } = vista;
  if (titular ? !papel : !quien) return null;
  const parte = parteHoja(titular ? PARTES.papel : PARTES.acceso, 'gafete');
  parte.classList.toggle('tu-papel-parte', titular === true);
  llenarMiPapel(parte, vista);
  return parte;
}

/** El titular cambió su papel: su parte lo dice sin abrir otra vez la hoja. */
export async function repintarMiPapel(): Promise<void> {
  const vista = await varemo.cuenta().catch(() => null);
  const parte = $('#cuenta-cuerpo > .tu-papel-parte') as Parte | null;
  if (vista && !vista.error && parte) llenarMiPapel(parte, vista);
}

export function bloqueAyuda(): Parte {
  const soporte = correoSoporte('¿Algo no funciona? Repórtalo en “Comentarios” o escríbenos:');
  return parteHoja('Ayuda', 'pregunta', soporte, ayudaEjemplo());
}
