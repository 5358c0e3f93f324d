// Los expertos del despacho, en «Antes de firmar»: informan, no detienen la fecha.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import {
  botonesJuntos,
  ponerOculto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { nota } from '../../piezas/renderer/renglon.ts';
import type { PapelDelExperto } from '../comun/ver.ts';

const ETIQUETA = 'Lo usa';

function fila({ nombre, chip, tono, usa, texto }: PapelDelExperto): HTMLElement {
  const contexto = `${chip.toLowerCase()}; ${usa} ${texto}`;
  return con(
    nodo('div', 'fila-lista fila-papel'),
    con(
      nodo('div', 'textos'),
      renglonTitulo(nodo('span', 'nombre-papel', nombre), pastillas([{ texto: chip, tono }])),
      nota({ etiqueta: ETIQUETA, texto: usa.slice(ETIQUETA.length + 2) }),
      // Es una frase: sus dos puntos no hacen una etiqueta.
      con(nodo('p', 'detalle-trabaja'), texto),
    ),
    !soloVer && botonesJuntos('bloque-botones', botonPlaticar('Antes de firmar', nombre, contexto)),
  );
}

export const bloqueExperto: Bloque = {
  de: ['experto'],
  hay: ({ experto }) => Boolean(experto),
  yaDice: ({ experto }) => experto?.papeles.map(({ socio }) => socio) ?? [],
  pintar({ experto }) {
    const caja = $('#firmar-experto')!;
    ponerOculto(caja, !experto);
    const clave = ({ nombre }: PapelDelExperto) => nombre;
    ponerFilas(caja, experto?.papeles ?? [], { clave, fila, con: Boolean(soloVer) });
  },
};
