// El renglón de un pendiente: lo que pregunta, lo que recomienda el asistente y cómo se contesta.

import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { nombreDeRubro } from '../../../papeles/lista/renderer/renglon.ts';
import { platicar } from '../../platicas/renderer/platicar.ts';
import { dondeVa, pastillasDe } from '../comun/palabras.ts';
import type { Pendiente } from '../comun/panel.ts';
import { type Repetido, SIN_CUANTO } from '../comun/peso.ts';
import { botonesDeApartado } from './apartado.ts';
import { avisoDe } from './aviso.ts';
import { abrirPendiente } from './hoja.ts';
import { preguntaAsi, responder } from './responder.ts';

const conPunto = (frase: string) => frase.replace(/[.\s]*$/, '.');

function botonAsi(p: Pendiente): HTMLElement {
  return conPregunta(boton('boton-acento', 'Así'), `asi:${p.id}`, () => {
    if (miNombre()) return { q: preguntaAsi(p), alSi: () => responder(p) };
    abrirPendiente(p.id, 'asi');
    return null;
  });
}

function titulo(p: Pendiente): HTMLElement {
  const suyo = nodo('button', 'nombre-papel boton-titulo', `${p.id} · ${p.titulo}`);
  suyo.title = 'Ver el detalle';
  suyo.addEventListener('click', () => abrirPendiente(p.id));
  return suyo;
}

export function filaPendiente(p: Pendiente, repetido: Repetido): HTMLElement {
  const { id, contestada, cuanto, fundamento, materialidad, recomendacion } = p;
  const chips = pastillasDe(p, repetido);
  const donde = dondeVa(p, nombreDeRubro);
  const fila = nodo('div', 'fila-lista fila-papel fila-pendiente');
  fila.dataset.pendiente = id;
  fila.dataset.pesa = materialidad;
  return con(
    fila,
    renglonTitulo(titulo(p), chips.length > 0 && pastillas(chips)),
    donde && nodo('p', 'rubro-papel tal-cual', donde),
    cuanto &&
      !(repetido.sinCuanto && cuanto === SIN_CUANTO) &&
      nodo('p', 'pendiente-cuanto', cuanto),
    fundamento.cita &&
      nodo(
        'p',
        'fundamento-papel',
        `Fundamento: ${fundamento.cita}${fundamento.verificado ? '' : ' (por verificar)'}`,
      ),
    recomendacion && nodo('p', 'recomienda-papel', `Recomiendo: ${conPunto(recomendacion)}`),
    p.aviso && avisoDe(p.aviso, Boolean(recomendacion)),
    con(
      nodo('div', 'bloque-botones'),
      boton('boton-callado', 'Platicarlo', () => platicar({ pendiente: p })),
      boton('boton-vidrio', contestada ? 'Cambiar tu respuesta' : 'Contestar…', () =>
        abrirPendiente(id, 'escribir'),
      ),
      recomendacion && !contestada && !p.apartado && botonAsi(p),
    ),
    p.apartado && !contestada && botonesDeApartado(p, p.apartado),
  );
}

/** En su rubro, el que ya salió completo arriba. */
export function filaRepetida(p: Pendiente): HTMLElement {
  const fila = nodo('div', 'fila-lista fila-papel');
  return con(
    fila,
    titulo(p),
    nodo('p', 'nota chica', 'También sale arriba, entre lo que detiene el trabajo y lo que pesa'),
  );
}
