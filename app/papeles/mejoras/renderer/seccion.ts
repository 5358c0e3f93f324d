// «Lo que mejoró el equipo»: cada mejora con quién la pidió o la hizo, a dónde fue y cómo va.

import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { $, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { abrirPendiente } from '../../../dudas/pendientes/renderer/hoja.ts';
import { fechaLarga } from '../../../dudas/tarjetas/comun/palabras.ts';
import { COMO_LLEGO, pastillasDe, tonoDeTodas } from '../comun/palabras.ts';
import type { Mejora } from '../comun/panel.ts';
import { pintarAvisoMejoras } from './aviso.ts';
import { botonDeshacerMejora, iniciarDeshacer, seDeshace } from './deshacer.ts';
import { iniciarMejora } from './hoja.ts';

const SE_OFRECE = 'Se ofrece como plantilla del año que sigue.';

const sigueAbierto = (id: string | null) =>
  id !== null && (visor?.pendientes?.abiertas ?? []).some(uno => uno.id === id);

function fila(mejora: Mejora): HTMLElement {
  const { id, papel, quien, via, fecha, texto, nota, forma, deshacer, pendiente, donde } = mejora;
  const [suya, botones] = [nodo('div', 'fila-lista fila-papel'), nodo('div', 'bloque-botones')];
  if (deshacer) botones.append(botonDeshacerMejora(mejora, suya, botones));
  if (sigueAbierto(pendiente))
    botones.append(boton('boton-vidrio', 'Verlo', () => abrirPendiente(pendiente!)));
  const dice = [nota, mejora.reglaEstado?.nota, forma && SE_OFRECE].filter(Boolean).join(' ');
  return con(
    suya,
    con(nodo('p', 'nombre-papel'), `${id} · `, talCual(papel)),
    con(
      nodo('p', 'rubro-papel'),
      talCual(quien),
      ` ${COMO_LLEGO[via]} · ${fechaLarga(fecha)}`,
      donde && talCual(` · en ${donde}`),
    ),
    nodo('p', 'tal-cual', texto),
    dice && nodo('p', 'nota-papel', dice),
    pastillas(pastillasDe(mejora), 'larga'),
    botones.childElementCount > 0 && botones,
  );
}

export const pintores: readonly Pintor[] = [
  { de: ['mejoras', 'empresa', 'ejercicio'], pintar: pintarAvisoMejoras },
  {
    de: ['mejoras', 'pendientes'],
    pintar({ mejoras }) {
      const todas = mejoras ?? [];
      ponerCuenta($('#cuenta-mejoras'), todas.length, tonoDeTodas(todas));
      pintarSeccion('#lista-mejoras', todas.length > 0, () =>
        ponerLista(
          $('#mejoras-filas')!,
          todas,
          {
            clave: ({ id, deOtra }) => `${deOtra?.compu ?? ''}${id}`,
            fila,
            con: todas.map(({ id, pendiente }) => [seDeshace(id), sigueAbierto(pendiente)]),
          },
          'mejoras',
        ),
      );
    },
  },
];

export function iniciarMejoras(): void {
  iniciarMejora();
  iniciarDeshacer();
}
