// Las propuestas para la ficha que siguen en los mapas del asistente: cuáles son, y pedirle que las pase.

import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { agrupar } from '../../../cimientos/nucleo/comun/agrupar.ts';
import { alDejarDeVer } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';
import { conCitas } from '../../../fuentes/leyes/renderer/citas.ts';
import {
  cuantasEnMapas,
  dondeToca,
  type EnLosMapas,
  type PropuestaEnUnMapa,
  siguenEnMapas,
  verLasQueSiguen,
} from '../comun/ficha.ts';

const VISIBLE = 'Revisa las propuestas para la ficha que siguen en los mapas.';
const PEDIDO =
  'Revisa con la regla de la ficha (PROCESO - FICHA PERMANENTE, §4) las propuestas que siguen en los mapas de este ejercicio sin revisar (preguntas.py propuestas te las lista). Las de prueba fuerte agrégalas con `agregar_ficha`, abriendo antes su fuente; las que decide una persona, las trampas que ya se vieron en un papel terminado y los cambios a lo que ya dice, con `proponer_ficha`; las de poca prueba o que esperan la corrida de su papel márcalas así en su mapa (“poca prueba” o “espera su corrida”), sin preguntar. En cada renglón del mapa anota su número o su marca; de las que ya están en la ficha o ya no aplican, la razón.';

const SU_PRUEBA = { texto: 'Espera su prueba desde cero', tono: 'espera' } as const;

function propuesta(una: PropuestaEnUnMapa): HTMLElement {
  return con(
    nodo('div', 'fila-lista fila-papel'),
    conCitas(nodo('p', 'nota-papel'), una.texto),
    nodo('p', 'rubro-papel', dondeToca(una)),
    una.espera && pastillas([SU_PRUEBA]),
  );
}

type DeUnMapa = readonly [donde: string, suyas: readonly PropuestaEnUnMapa[]];

function grupo([donde, suyas]: DeUnMapa): HTMLElement {
  const lista = nodo('div', 'filas');
  const clave = ({ archivo, renglon }: PropuestaEnUnMapa) => `${archivo}|${renglon}`;
  ponerLista(lista, suyas, { clave, fila: propuesta }, `mapa-${donde}`);
  const nombre = nodo('p', 'lista-grupo ficha-mapa-nombre', `${donde}\u00a0·\u00a0${suyas.length}`);
  return con(nodo('div', 'ficha-mapa'), nombre, lista);
}

let abierta = false;

function abrirLista(si: boolean): void {
  abierta = si;
  ponerOculto($('#ficha-por-pasar-lista')!, !abierta);
  const ver = $('#ficha-ver')!;
  ponerTexto(ver, abierta ? 'Ocultarlas' : 'Ver cuáles');
  ver.ariaExpanded = String(abierta);
  ver.className = `boton-texto press ${abierta ? 'ver-menos' : 'ver-mas'}`;
}

/** Mientras sean las mismas, su botón recuerda que ya se pidieron. */
function botonPedirlas(llave: string): HTMLElement {
  const pide = botonPedir('Pedírselas al asistente', `ficha-pedir-${llave}`, {
    pedido: PEDIDO,
    visible: VISIBLE,
    deTodos: true,
    pregunta: 'fichaPedir',
    yaPedido: 'Pedidas',
    en: $('#ficha-por-pasar')!,
  });
  pide.id = 'ficha-pedir';
  return pide;
}

let pide = '';

/** `conAlgoArriba`: hay tarjetas antes, y desde ahí se baja a ellas. Contesta si algo cambió. */
export function pintarMapas(mapas: EnLosMapas | null, conAlgoArriba: boolean): boolean {
  const hay = mapas !== null && cuantasEnMapas(mapas) > 0;
  ponerOculto($('#ficha-por-pasar')!, !hay);
  ponerOculto($('#ficha-ir-mapas')!, !hay || !conAlgoArriba);
  if (!hay) {
    abrirLista(false);
    return false;
  }
  const { mas, porPasar } = mapas;
  ponerTexto($('#ficha-ir-mapas')!, verLasQueSiguen(mapas));
  ponerTexto($('#ficha-por-pasar-titulo')!, siguenEnMapas(mapas));
  const llave = porPasar.map(una => `${una.archivo}|${una.renglon}`).join();
  if (llave !== pide || !$('#ficha-pedir')) {
    $('#ficha-por-pasar-botones')!.replaceChildren(botonPedirlas(llave));
    pide = llave;
  }
  const grupos: (DeUnMapa | number)[] = [...agrupar(porPasar, una => una.donde)];
  if (mas > 0) grupos.push(mas);
  return ponerFilas($('#ficha-por-pasar-lista')!, grupos, {
    clave: uno => (typeof uno === 'number' ? 'mas' : uno[0]),
    fila: uno =>
      typeof uno === 'number'
        ? nodo('p', 'nota', `Y ${uno} más: el asistente te las pasa todas.`)
        : grupo(uno),
  });
}

export function iniciarMapas(): void {
  $('#ficha-ver')!.addEventListener('click', () => abrirLista(!abierta));
  $('#ficha-ir-mapas')!.addEventListener('click', () => {
    abrirLista(true);
    llevarA($('#ficha-por-pasar'));
  });
  alDejarDeVer(() => abrirLista(false));
}
