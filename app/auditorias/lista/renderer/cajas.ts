// Lo que va bajo el nombre de una auditoría que pide algo: su carpeta perdida, o que es de prueba.
import type { RenglonDeAuditoria } from '../../../cimientos/nucleo/comun/registros.ts';
import { botonesJuntos } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { preguntaQuita } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { ClaveDePregunta } from '../../../cimientos/preguntas/comun/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { buscarAuditoria } from './cambio.ts';

/** Quita una auditoría de la lista de esta compu. */
export type Quitar = (trabajo: Trabajo) => Promise<unknown>;

/** Pregunta en el lugar de los botones; el de confirmar queda a la mano de quien lo busque. */
function preguntarQuitar(
  caja: HTMLElement,
  botones: HTMLElement,
  clave: ClaveDePregunta,
  alSi: () => Promise<unknown>,
): HTMLElement | null {
  const panel = preguntaQuita(caja, clave, alSi, { reemplaza: botones });
  return panel?.querySelector<HTMLElement>('.peligro') ?? null;
}

/** `primera`: sólo la primera de la lista lleva los ids. */
export function cajaPerdida(
  { trabajo, falla }: RenglonDeAuditoria,
  primera: boolean,
  quitar: Quitar,
): HTMLElement {
  const caja = nodo('div', 'caja-auditoria');
  const error = nodo('p', 'mensaje-campo es-error error-perdida');
  error.role = 'alert';
  error.hidden = true;
  const buscar = boton('boton-acento', 'Buscarla…', () => buscarAuditoria(trabajo, error));
  const deLista = boton('boton-vidrio peligro', 'Quitar de la lista', () => {
    const si = preguntarQuitar(caja, botones, 'lista', () => quitar(trabajo));
    if (si && primera) si.id = 'perdida-si';
  });
  const botones = botonesJuntos('bloque-botones', buscar, deLista);
  if (primera) {
    buscar.id = 'perdida-buscar';
    deLista.id = 'perdida-quitar';
    error.id = 'error-perdida';
  }
  const que =
    falla === 'danada'
      ? 'Sus papeles siguen en su carpeta, pero el archivo que dice de quién es está dañado. Si tienes un respaldo, búscala ahí.'
      : 'No encuentro su carpeta. Si la moviste, búscala; si ya no la usas, quítala de la lista.';
  caja.append(nodo('p', 'nota chica', que), botones, error);
  return caja;
}

/** Otras personas llevan ese año en otra carpeta: la que aquí se empezó por error se puede quitar. */
export function cajaAparte(
  quienes: readonly string[],
  quitar: () => Promise<unknown>,
): HTMLElement {
  const caja = nodo('div', 'caja-auditoria');
  const llevan = quienes.length > 1 ? 'llevan' : 'lleva';
  const deLista = boton('boton-vidrio peligro', 'Quitar la mía', () =>
    preguntarQuitar(caja, botones, 'laMia', quitar),
  );
  const botones = botonesJuntos('bloque-botones', deLista);
  const dice = con(
    nodo('p', 'nota chica'),
    talCual(enumerar(quienes)),
    ` ${llevan} aparte a este cliente.`,
  );
  caja.append(dice, botones);
  return caja;
}

export function cajaPrueba({ trabajo }: RenglonDeAuditoria, quitar: Quitar): HTMLElement {
  const caja = nodo('div', 'caja-auditoria');
  const renglon = botonesJuntos(
    'bloque-botones',
    pastillas([{ texto: 'De prueba' }]),
    boton('boton-vidrio peligro', 'Quitarla', () =>
      preguntarQuitar(caja, renglon, 'empresaPrueba', () => quitar(trabajo)),
    ),
  );
  caja.append(renglon);
  return caja;
}
