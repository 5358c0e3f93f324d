// La cabeza del panel: qué auditoría se ve, o qué hacer cuando todavía no hay ninguna.

import { enDespacho, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { sinAcceso } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { alPintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { alCambiarAcceso } from '../../../despacho/cuenta/renderer/acceso.ts';
import { alListarAuditorias, ultimaLista } from './lista.ts';

/** El título del panel; uno largo se escribe más chico. */
export function ponerTituloVisor(texto: string): void {
  const titulo = $('#visor-titulo')!;
  ponerTexto(titulo, texto);
  const largo = [...texto].length;
  titulo.classList.toggle('largo', largo > 40 && largo <= 70);
  titulo.classList.toggle('muy-largo', largo > 70);
  // Uno que no cabe se lee completo al pasar el cursor.
  titulo.title = largo > 70 ? texto : '';
}

function pintarCabeza(): void {
  // La lista del despacho tiene su propio título.
  if (enDespacho && !soloVer) {
    ponerOculto($('#visor-vacio')!, true);
    return;
  }
  const { auditorias } = ultimaLista;
  // El panel llega antes que la lista: sobre lo de una auditoría nunca va el nombre de otra.
  const actual = visor?.trabajo ?? ultimaLista.actual;
  const abierta = auditorias.find(una => una.trabajo === actual);
  const vacio = auditorias.length === 0;
  ponerTituloVisor(
    visor?.empresa ??
      abierta?.empresa ??
      (vacio ? 'Todavía no hay auditorías' : 'Elige una auditoría'),
  );
  const ejercicio = visor?.ejercicio ?? abierta?.ejercicio;
  ponerTexto($('#visor-sub')!, ejercicio ? `Auditoría ${ejercicio}` : '');
  // A quien perdió el acceso ya le dice su propio aviso qué hacer.
  ponerOculto($('#visor-vacio')!, !vacio || sinAcceso || soloVer !== null);
}

export function iniciarCabeza(): void {
  alListarAuditorias(pintarCabeza);
  alPintarVisor(pintarCabeza);
  alCambiarAcceso(pintarCabeza);
  $('#vacio-nueva')!.addEventListener('click', () => $('#nueva-auditoria')!.click());
}
