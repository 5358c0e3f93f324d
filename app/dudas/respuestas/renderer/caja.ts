// «Lo que contestaron»: se pega, el asistente lo marca punto por punto y la persona lo confirma. Está en las
// dos secciones donde se le pide algo a alguien.

import { alCambiarChat, chat } from '../../../asistente/chat/renderer/estado.ts';
import { alSoltarPedidos } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { iconoEn, ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  comoFunciona,
  cortarParrafos,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { relevar } from '../../../cimientos/piezas/renderer/teclado/lugar.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import * as dice from '../comun/palabras.ts';
import type { AnswerSection, De } from '../comun/registros.ts';
import { acaboDeLeer, comoSeLee, respuestaAbierta } from './abierta.ts';
import { abrirCaja, ponerTodasAlDia, sePega } from './pegar.ts';

function contenido(de: De, { abierta: una, antes, puntos }: AnswerSection): HTMLElement[] {
  const quien = dice.QUIEN[de];
  const partes: HTMLElement[] = [
    iconoEn(nodo('h3', 'parte-titulo', 'Lo que contestaron'), 'sobre'),
  ];
  if (una) partes.push(respuestaAbierta(una, puntos));
  else if (puntos > 0) {
    const pegar = boton('boton-vidrio', 'Pegar su respuesta', () => abrirCaja(de, pintarRespuesta));
    pegar.classList.add('respuesta-pegar');
    partes.push(
      nodo(
        'p',
        'nota',
        `¿Ya contestó ${quien}? Pega su respuesta: el asistente marca, punto por punto de lo que se le pidió, qué se resolvió, qué cambió y qué falta. Nada cambia hasta que lo confirmes.`,
      ),
      pegar,
    );
  } else if (!yaCerrada())
    partes.push(
      nodo(
        'p',
        'nota',
        'Por ahora no queda nada pedido que esperar: cuando se le pida algo, aquí pegas su respuesta.',
      ),
    );
  if (antes.length > 0) {
    const renglones = antes.map(otra => nodo('p', 'nota tal-cual', dice.deAntes(otra)));
    const plegadas = comoFunciona(renglones, 'Las de antes');
    con(plegadas.querySelector('summary')!, ' ', nodo('span', 'cuenta', String(antes.length)));
    partes.push(plegadas);
  }
  return partes;
}

const pintadas: Partial<Record<De, string>> = {};

/** La caja de un lado, dentro de la sección donde se le pide algo. */
export function pintarRespuesta(de: De): void {
  const caja = $(`#respuesta-${de}`)!;
  const dicha = visor?.respuestas?.[de];
  // Con el legajo cerrado ya no se espera otra: lo que cambie lleva su razón.
  const suya = dicha && !dicha.abierta && yaCerrada() ? { ...dicha, puntos: 0 } : dicha;
  ponerOculto(caja, !dice.seVe(suya));
  if (!suya) return;
  // Lo que la persona está pegando no se mueve.
  if (sePega(de)) {
    ponerTodasAlDia();
    return;
  }
  const firma = JSON.stringify([
    visor?.trabajo,
    suya,
    hoyIso(),
    comoSeLee(suya.abierta?.id ?? ''),
    yaCerrada(),
  ]);
  const suFila = () => caja.querySelector<HTMLElement>(':scope > .fila-lista');
  const era = suFila();
  const sePegaba = era?.matches('.respuesta-pegando');
  if (pintadas[de] === firma && caja.firstChild && !sePegaba) return;
  pintadas[de] = firma;
  caja.replaceChildren(...contenido(de, suya));
  // Quien la mandó leer con el teclado sigue en ella: ahí se dice lo que marcó el asistente.
  const ahora = suFila();
  if (era && ahora) relevar(era, ahora);
  cortarParrafos(caja);
}

const porLeer = () =>
  (['cliente', 'equipo'] as const).filter(
    de => visor?.respuestas?.[de].abierta?.estado === 'por_leer',
  );

// La que se está leyendo lo dice en cuanto se le pide, y deja de decirlo si el asistente la suelta.
alCambiarChat(() => {
  for (const de of porLeer()) pintarRespuesta(de);
});
// El asistente dice que ya la marcó antes de que el panel lo lea: no se le ofrece a la persona que la lea otra vez.
alSoltarPedidos((cortado, claves) => {
  if (cortado || chat.auditoria !== visor?.trabajo) return;
  for (const de of porLeer()) {
    const { id } = visor!.respuestas![de].abierta!;
    if (claves.includes(id)) acaboDeLeer(id, () => pintarRespuesta(de));
  }
});
