// «Las cartas a los abogados», en «Antes de firmar»: qué toca de cada una, y anotar que ya se mandó.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { enCual } from '../../piezas/renderer/caja.ts';
import { botonEnWord, loQueFalta, mensajeDe } from '../../piezas/renderer/documento.ts';
import { nota } from '../../piezas/renderer/renglon.ts';
import { type LetterRow, pastillaDe } from '../comun/ver.ts';
import { preguntarCartaMandada } from './mandada.ts';

type EnLaFila = Omit<LetterRow, 'markdown'>;

/** Su texto se toma al picar: pudo cambiar sin que cambie lo que se lee en su renglón. */
const markdownDe = (id: string) => visor?.litigios?.filas.find(una => una.id === id)?.markdown;

function fila(una: EnLaFila): HTMLElement {
  const { id, titulo, asuntos, falta, primero } = una;
  const mensaje = mensajeDe('abogado-mensaje');
  const comoVa = primero ? una.historia : una.texto;
  const leFalta = falta.length > 0 ? `; le falta: ${falta.join('; ')}` : '';
  const contexto = `${una.nota}; ${una.chip.toLowerCase()}${leFalta}`;
  const botones = botonesJuntos(
    'bloque-botones',
    mensaje,
    una.porMandar &&
      !soloVer &&
      !yaCerrada() &&
      boton('boton-vidrio', 'Ya la mandé', ({ currentTarget }) =>
        preguntarCartaMandada(suya, botones, una, mensaje, currentTarget as HTMLElement),
      ),
    botonEnWord(
      mensaje,
      () => varemo.litigiosEnWord({ ...enCual(), id }),
      () => ({ nombre: `Carta a ${titulo}`, texto: markdownDe(id) }),
    ),
    !soloVer && botonPlaticar('Antes de firmar', `La carta a ${titulo}`, contexto),
  );
  const suya = con(
    nodo('div', 'fila-lista fila-papel'),
    con(
      nodo('div', 'textos'),
      renglonTitulo(nodo('span', 'nombre-papel tal-cual', titulo), pastillas([pastillaDe(una)])),
      primero && nota({ etiqueta: 'Lo que toca', texto: primero }),
      nota(una.nota),
      asuntos.length > 0 &&
        con(
          nodo('ul', 'lista-larga abogado-asuntos'),
          ...asuntos.map(uno => nodo('li', 'tal-cual', uno)),
        ),
      comoVa && con(nodo('p', 'detalle-trabaja'), comoVa),
      loQueFalta(falta),
    ),
    botones,
  );
  suya.dataset.carta = id;
  return suya;
}

export const bloqueAbogados: Bloque = {
  de: ['litigios'],
  // Solas no hacen que salga la sección.
  hay: () => false,
  pintar({ litigios }) {
    ponerOculto($('#firmar-abogados')!, !litigios);
    ponerTexto($('#abogados-nota')!, litigios?.nota ?? '');
    const filas = (litigios?.filas ?? []).map(({ markdown: _, ...una }): EnLaFila => una);
    const como = { clave: ({ id }: EnLaFila) => id, fila, con: [Boolean(soloVer), yaCerrada()] };
    ponerLista($('#abogados-filas')!, filas, como, 'abogados-cartas');
  },
};
