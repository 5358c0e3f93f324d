// Lo que el asistente marcó de una respuesta, punto por punto: qué se resuelve, qué cambia y qué falta.

import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { con, negritas, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { loQueSeAcepta } from '../../../cimientos/texto/comun/aceptar.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import * as dice from '../comun/palabras.ts';
import type { AnswerRow, De, Nuevo, PastedAnswer } from '../comun/registros.ts';

const LLEGO: Readonly<Record<De, string>> = {
  cliente: 'Llegó a la carpeta del cliente',
  equipo: 'Llegó a la carpeta del equipo',
};

const linea = ({ etiqueta, texto, suyas }: dice.Linea) =>
  con(
    nodo('p', 'nota'),
    negritas(etiqueta),
    ' ',
    ...(suyas ? [talCual(texto)] : [loQueSeAcepta(texto)]),
  );

const archivo = (nombre: string, de: De) => {
  const fila = nodo('div', 'llegada');
  fila.insertAdjacentHTML('beforeend', iconoArchivo(nombre));
  const que = nodo('p', 'llegada-nombre tal-cual', nombre);
  return con(fila, con(nodo('div', 'llegada-texto'), que, nodo('p', 'nota', LLEGO[de])));
};

function marcada(fila: AnswerRow, de: De): HTMLElement {
  const tarde = dice.eraPara(fila);
  const pide = con(nodo('p', 'nombre-papel'), loQueSeAcepta(fila.pide));
  return con(
    nodo('div', 'respuesta-punto'),
    // Lo del equipo no tiene área: ahí va su evidencia, y parecería lo que llegó.
    con(pide, de === 'cliente' && fila.area && nodo('span', 'nota', ` · ${fila.area}`)),
    fila.estado === 'resuelto' && fila.archivo && archivo(fila.archivo, de),
    ...dice.lineasDe(fila).map(linea),
    tarde && nodo('p', 'nota vencido', tarde),
  );
}

const nueva = (una: Nuevo) =>
  con(
    nodo('div', 'respuesta-punto'),
    nodo('p', 'nombre-papel tal-cual', citado(una.dice)),
    ...dice.lineasDeNuevo(una).map(linea),
  );

function grupo(titulo: string, tono: string, filas: readonly HTMLElement[], clave: string) {
  const lista = con(nodo('div', 'respuesta-puntos'), ...filas);
  verMas(lista, clave);
  const cuantas = pastillas([{ tono, texto: String(filas.length) }]);
  const cabeza = renglonTitulo(nodo('h4', '', titulo), cuantas);
  return con(nodo('section', 'respuesta-grupo'), cabeza, lista);
}

/** Por grupos, con lo que dijeron sin que se les pidiera al final. */
export function loMarcado({ id, de, filas, nuevos = [] }: PastedAnswer): HTMLElement[] {
  const grupos = dice.grupos(filas).map(uno =>
    grupo(
      uno.titulo,
      uno.tono,
      uno.filas.map(fila => marcada(fila, de)),
      `respuesta-${id}-${uno.clave}`,
    ),
  );
  if (nuevos.length === 0) return grupos;
  const aparte = 'Lo que dijeron sin que se les pidiera';
  return [...grupos, grupo(aparte, 'warn', nuevos.map(nueva), `respuesta-${id}-nuevos`)];
}
