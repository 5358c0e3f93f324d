// Las propuestas para la ficha que siguen en los mapas del asistente: cuáles son, y pedirle que las pase.

import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { agrupar } from '../../../cimientos/nucleo/comun/agrupar.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conCitas } from '../../../fuentes/leyes/renderer/citas.ts';
import {
  cuantasEnMapas,
  dondeToca,
  type EnLosMapas,
  type PropuestaEnUnMapa,
  siguenEnMapas,
} from '../comun/ficha.ts';

const VISIBLE = 'Revisa las propuestas para la ficha que siguen en los mapas.';
const PEDIDO =
  'Revisa con la regla de la ficha (PROCESO - FICHA PERMANENTE, §4) las propuestas que siguen en los mapas de este ejercicio sin revisar (preguntas.py propuestas te las lista). Las de prueba fuerte agrégalas con `agregar_ficha`, abriendo antes su fuente; las que decide una persona, las trampas que ya se vieron en un papel terminado y los cambios a lo que ya dice, con `proponer_ficha`; las de poca prueba o que esperan la corrida de su papel márcalas así en su mapa (“poca prueba” o “espera su corrida”), sin preguntar. En cada renglón del mapa anota su número o su marca; de las que ya están en la ficha o ya no aplican, la razón.';

function propuesta(una: PropuestaEnUnMapa): HTMLElement {
  return con(
    nodo('div', 'fila-lista fila-papel'),
    conCitas(nodo('p', 'nombre-papel'), una.texto),
    nodo('p', 'nota', dondeToca(una)),
  );
}

function bloque(mapas: EnLosMapas): HTMLElement {
  const cuales = nodo('div', 'filas');
  for (const [donde, suyas] of agrupar(mapas.porPasar, una => una.donde)) {
    const lista = nodo('div', 'filas');
    const clave = ({ archivo, renglon }: PropuestaEnUnMapa) => `${archivo}|${renglon}`;
    ponerLista(lista, suyas, { clave, fila: propuesta }, `mapa-${donde}`);
    cuales.append(con(nodo('div'), nodo('p', 'lista-grupo', `${donde} · ${suyas.length}`), lista));
  }
  if (mapas.mas > 0)
    cuales.append(nodo('p', 'nota', `Y ${mapas.mas} más: el asistente te las pasa todas.`));
  const llave = mapas.porPasar.map(una => `${una.archivo}|${una.renglon}`).join();
  const pide = botonPedir('Pedírselas al asistente', `ficha-pedir-${llave}`, {
    ...{ pedido: PEDIDO, visible: VISIBLE },
    pregunta: 'fichaPedir',
  });
  return con(
    nodo('div', 'fila-lista fila-papel'),
    nodo('p', 'nombre-papel', siguenEnMapas(mapas)),
    comoFunciona([cuales], 'Ver cuáles'),
    con(nodo('div', 'bloque-botones'), pide),
  );
}

/** Contesta si algo cambió. */
export function pintarMapas(mapas: EnLosMapas | null): boolean {
  const hay = mapas !== null && cuantasEnMapas(mapas) > 0;
  return ponerFilas($('#ficha-mapas')!, hay ? [mapas] : [], { clave: () => 'mapas', fila: bloque });
}
