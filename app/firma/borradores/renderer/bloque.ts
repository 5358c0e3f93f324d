// «Lo que cambió entre borradores», en «Antes de firmar»: la última comparación de las cifras y la de las notas.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { leerAlPicar } from '../../piezas/renderer/leer_archivos.ts';
import { renglonContexto } from '../../piezas/renderer/renglon.ts';
import type { Cambio, Comparacion } from '../comun/ver.ts';

const cambio = ({ titulo, chip, tono, texto, cifras = [], antes }: Cambio): HTMLElement =>
  con(
    nodo('div', 'borradores-cambio'),
    renglonTitulo(nodo('strong', 'tal-cual', titulo), pastillas([{ texto: chip, tono }])),
    nodo('p', 'contexto-renglon tal-cual', texto),
    cifras.length > 0 && renglonContexto(['Las cifras', `${cifras.join('; ')}.`]),
    antes && renglonContexto(['Antes', antes]),
  );

function comparacion({ tipo, titulo, chip, tono, texto, filas }: Comparacion): HTMLElement {
  const lista = nodo('div', 'borradores-cambios');
  const clave = (uno: Cambio) => `${uno.chip}|${uno.titulo}|${uno.texto}`;
  ponerLista(lista, filas, { clave, fila: cambio }, `borradores-${tipo}`);
  const platicar =
    !soloVer && botonPlaticar('Antes de firmar', `Lo que cambió en ${titulo.toLowerCase()}`, texto);
  const caja = con(
    nodo('div', 'fila-lista fila-papel borradores-comparacion'),
    con(
      nodo('div', 'textos'),
      renglonTitulo(nodo('span', 'nombre-papel', titulo), pastillas([{ texto: chip, tono }])),
      nodo('p', 'nota-papel', texto),
      lista,
    ),
    platicar && con(nodo('div', 'bloque-botones'), platicar),
  );
  caja.dataset.tipo = tipo;
  return caja;
}

export function pintarBorradores({ contexto }: Pick<VisorRecord, 'contexto'>): void {
  const comparaciones = contexto?.borradores.comparaciones ?? [];
  ponerOculto($('#firmar-borradores')!, comparaciones.length === 0 && Boolean(soloVer));
  const como = { clave: ({ tipo }: Comparacion) => tipo, fila: comparacion, con: Boolean(soloVer) };
  ponerFilas($('#borradores-filas')!, comparaciones, como);
  ponerOculto($('#borradores-comparar')!, Boolean(soloVer) || yaCerrada());
}

export const bloqueBorradores: Bloque = {
  de: ['contexto'],
  hay: ({ contexto }) => Boolean(contexto?.borradores.comparaciones.length),
  pintar: pintarBorradores,
};

const cuando = () => visor?.contexto?.borradores.comparaciones.map(({ fecha }) => fecha).join();

export const iniciarBorradores = (): void =>
  leerAlPicar($<HTMLButtonElement>('#borradores-comparar')!, $('#borradores-mensaje')!, {
    leer: en => varemo.compararBorradores(en),
    fecha: cuando,
    elige: 'Elige el borrador de antes y luego el nuevo.',
    sigue: 'Se están comparando los borradores que elegiste.',
    listo: ['Listo: arriba, lo que cambió.', 'Listo: en un momento ves arriba lo que cambió.'],
    noSePudo: 'No se pudieron comparar.',
    noQuedo: 'Los borradores no se compararon.',
  });
