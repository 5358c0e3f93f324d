// «Pendientes para el encargado»: primero los que detienen trabajo o pesan; si son muchos, los demás
// esperan en su rubro.

import { aDistancia } from '../../../cimientos/panel/renderer/a_distancia.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  filaPlegable,
  ponerCuenta,
  ponerLista,
  ponerTextoCortable,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import {
  ASI_QUEDARON,
  cuentaPendientes,
  pastillasRepetidas,
  queSon,
  seCerro,
  sonSueltos,
} from '../comun/palabras.ts';
import type { Pendiente, Pendientes } from '../comun/panel.ts';
import { type GrupoDeRubro, porPeso, type Repetido, repetidos } from '../comun/peso.ts';
import { yaSeMando } from './de_copia.ts';
import { iniciarDeUnaVez, refrescarDeUnaVez } from './de_una_vez.ts';
import { filaPendiente, filaRepetida } from './fila.ts';
import { iniciarHojaDePendiente, refrescarPendiente } from './hoja.ts';
import { aQuienLeToca, comoSeLeen, yaNoSeContestan } from './responder.ts';

function grupo({ clave, nombre, arriba, lista }: GrupoDeRubro, repetido: Repetido): HTMLElement {
  const caja = nodo('div', 'filas');
  const todos = [...arriba.map(p => ({ p, ya: true })), ...lista.map(p => ({ p, ya: false }))];
  const fila = ({ p, ya }: { p: Pendiente; ya: boolean }) =>
    ya ? filaRepetida(p) : filaPendiente(p, repetido);
  const cuantos = pastillas([{ texto: String(todos.length), tono: '' }]);
  const suyo = filaPlegable(`pendientes-${clave}`, nombre, cuantos, [caja]);
  // Ya en su lugar: su «Ver más» está desde que se pinta, para quien llega a uno de ellos.
  ponerLista(caja, todos, { clave: ({ p }) => p.id, fila }, `pendientes-${clave}`);
  suyo.dataset.grupo = clave;
  return suyo;
}

/** Una se lee ahí mismo; varias esperan plegadas, cada una con su porqué. */
function lasCerradas(cerradas: Pendientes['cerradas']): HTMLElement {
  const [una, ...mas] = cerradas.map(seCerro);
  if (mas.length === 0)
    return nodo('p', 'nota tal-cual', `Se cerró sola, según el asistente: ${una}.`);
  const cuantas = pastillas([{ texto: String(cerradas.length), tono: '' }]);
  const lista = con(
    nodo('ul', 'nota con-puntos tal-cual'),
    ...[una, ...mas].map(cual => nodo('li', '', `${cual}.`)),
  );
  return filaPlegable('pendientes-cerradas', 'Se cerraron solas, según el asistente', cuantas, [
    lista,
  ]);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['pendientes', 'avance', 'equipo', 'correcciones', 'fechas'],
    pintar({ avance, pendientes }) {
      refrescarPendiente();
      refrescarDeUnaVez();
      const abiertas = pendientes?.abiertas ?? [];
      const cerrada = yaCerrada();
      // Cerrada, ya no le tocan a nadie.
      const deOtro = cerrada ? () => null : aQuienLeToca;
      const { texto, tono, detalle } = cuentaPendientes(abiertas, yaSeMando, deOtro);
      ponerCuenta($('#cuenta-pendientes'), texto, cerrada ? '' : tono, detalle, 'gris');
      // A quien hace los papeles le tocan los de sus plantillas, no los del encargado. Los de una copia los lee el socio.
      const suyos = auxiliarEnEquipo() && abiertas.some(p => p.deUnaPlantilla);
      ponerTexto(
        $('#lista-pendientes .plegable-nombre')!,
        soloVer || suyos || cerrada ? 'Pendientes' : 'Pendientes para el encargado',
      );
      const hay = abiertas.length > 0 || Boolean(pendientes?.cerradas.length);
      pintarSeccion('#lista-pendientes', hay, () => {
        if (!pendientes) return false;
        const rubros = avance?.rubros ?? [];
        const repetido = repetidos(abiertas);
        const porSuPeso = porPeso(abiertas, rubros);
        const { primero, porRubro } = porSuPeso;
        const chips = cerrada ? [] : pastillasRepetidas(repetido, abiertas.length);
        ponerFilas($('#pendientes-repetido')!, chips.length > 0 ? [chips] : [], {
          clave: () => 'todos',
          fila: una => pastillas(una),
        });
        const nota = cerrada && abiertas.length > 0 ? ASI_QUEDARON : queSon(pendientes, porSuPeso);
        ponerTextoCortable($('#pendientes-nota'), nota);
        const { cerradas } = pendientes;
        ponerFilas($('#pendientes-cerradas')!, cerradas.length > 0 ? [cerradas] : [], {
          clave: () => 'cerradas',
          fila: lasCerradas,
        });
        const sueltos = sonSueltos(abiertas, soloVer !== null);
        ponerTexto($('#pendientes-sueltos')!, sueltos);
        ponerOculto($('#pendientes-sueltos')!, !sueltos);
        const { resueltas } = pendientes;
        ponerOculto($('#pendientes-resueltas')!, resueltas === 0);
        ponerTexto(
          $('#pendientes-resueltas')!,
          resueltas === 1 ? '1 ya resuelta' : `${resueltas} ya resueltas`,
        );
        const con = [
          rubros,
          repetido,
          visor?.correcciones?.yo,
          auxiliarEnEquipo(),
          comoSeLeen(),
          yaNoSeContestan(),
          soloVer && [soloVer.decide, soloVer.platica, aDistancia.vez?.()],
        ];
        const cambio = ponerLista(
          $('#pendientes-filas')!,
          primero,
          { con, clave: p => p.id, fila: p => filaPendiente(p, repetido) },
          'lista-pendientes',
        );
        ponerOculto($('#pendientes-por-rubro')!, porRubro.length === 0);
        ponerOculto($('#pendientes-ir-rubros')!, porRubro.length === 0 || primero.length === 0);
        ponerTexto($('#pendientes-rubros-titulo')!, `Por rubro, todos · ${abiertas.length}`);
        const otro = ponerFilas($('#pendientes-rubros')!, porRubro, {
          con,
          clave: una => una.clave,
          fila: una => grupo(una, repetido),
        });
        return cambio || otro;
      });
    },
  },
];

export function iniciarPendientes(): void {
  iniciarHojaDePendiente();
  iniciarDeUnaVez();
  $('#pendientes-ir-rubros')!.addEventListener('click', () => llevarA($('#pendientes-por-rubro')));
}
