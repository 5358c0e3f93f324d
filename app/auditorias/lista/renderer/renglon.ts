// El renglón de una auditoría en la barra lateral.
import type { RenglonDeAuditoria } from '../../../cimientos/nucleo/comun/registros.ts';
import { archivada } from '../../../cimientos/panel/comun/navegar.ts';
import { nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { cajaAparte, cajaPerdida, cajaPrueba, type Quitar } from './cajas.ts';
import { elegirAuditoria } from './cambio.ts';

export interface ComoVa {
  /** El nombre, como se distingue de las demás. */
  nombre: string;
  /** Es la que se ve. */
  actual: boolean;
  /** Es la que esta compu tiene abierta, aunque se vea la lista del despacho. */
  abierta: boolean;
  /** La primera de las que no se encuentra su carpeta. */
  primeraPerdida: boolean;
}

const ENLACES = /^(?:y|e|de|del|el|la|las|los)$/i;

/** Las iniciales de sus dos primeras palabras; «Productos y Servicios» es PS. */
export const monograma = (empresa: string): string =>
  (empresa.match(/[\p{L}\p{N}]+/gu) ?? [])
    .filter(palabra => !ENLACES.test(palabra))
    .slice(0, 2)
    .map(palabra => [...palabra][0])
    .join('')
    .toUpperCase();

const FALLAS = {
  leyendo: 'Leyendo su carpeta…',
  callada: 'Su carpeta no contesta por ahora',
  permiso: 'Falta permiso para leer su carpeta',
  danada: 'Su registro está dañado',
};

/** Lo que se dice de ella bajo su nombre. */
export function detalleDe(una: RenglonDeAuditoria): string {
  const { existe, falla, ejemplo, ejercicio, conCambio } = una;
  if (falla) return FALLAS[falla];
  if (!existe) return 'No encuentro su carpeta';
  if (ejemplo) return 'De ejemplo · empresa inventada';
  const cambios = conCambio?.[ejercicio ?? ''] ?? 0;
  const legajo =
    cambios > 1 ? `${cambios} cambios abiertos` : cambios ? 'un cambio abierto' : 'legajo cerrado';
  const partes = [ejercicio && `Ejercicio ${ejercicio}`, archivada(una) && legajo];
  return partes.filter(Boolean).join(' · ');
}

export function renglonDe(
  entrada: RenglonDeAuditoria,
  como: ComoVa,
  quitar: Quitar,
  quitarAno: Quitar,
): HTMLLIElement {
  const { empresa, ejemplo, existe, prueba, trabajando, aparte } = entrada;
  const { actual, abierta, primeraPerdida } = como;
  const boton = nodo('button', 'auditoria press');
  boton.classList.toggle('actual', actual);
  boton.classList.toggle('perdida', !existe);
  boton.classList.toggle('archivada', archivada(entrada));
  boton.dataset.trabajo = entrada.trabajo;
  if (actual) boton.ariaCurrent = 'true';

  const letras = nodo('span', 'monograma', monograma(empresa));
  letras.ariaHidden = 'true';
  const nombre = nodo('span', 'nombre-auditoria tal-cual', como.nombre);
  nombre.title = empresa;
  const textos = nodo('span', 'textos');
  textos.append(nombre, nodo('span', 'detalle', detalleDe(entrada)));
  if (trabajando) {
    const vivo = nodo('span', 'detalle por-detras');
    vivo.append(nodo('span', 'punto-vivo'), 'Trabaja por detrás');
    textos.append(vivo);
    boton.ariaLabel = `${empresa}: su asistente sigue trabajando por detrás`;
  }
  boton.append(letras, textos);
  boton.addEventListener('click', () => elegirAuditoria(entrada, actual, abierta));

  const renglon = nodo('li');
  renglon.append(boton);
  const otros = (actual && !archivada(entrada) && aparte?.[entrada.ejercicio ?? '']) || [];
  if (!existe) renglon.append(cajaPerdida(entrada, primeraPerdida, quitar));
  else if (otros.length > 0) renglon.append(cajaAparte(otros, () => quitarAno(entrada.trabajo)));
  // La de ejemplo se quita desde su letrero, con sus carpetas.
  else if (prueba && !ejemplo && !archivada(entrada)) renglon.append(cajaPrueba(entrada, quitar));
  return renglon;
}
