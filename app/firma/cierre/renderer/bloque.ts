// «Los documentos del cierre», en «Antes de firmar»: cada borrador, para quién es y lo que le falta.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import {
  botonesJuntos,
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { enCual } from '../../piezas/renderer/caja.ts';
import { botonEnWord, loQueFalta, mensajeDe } from '../../piezas/renderer/documento.ts';
import { nota } from '../../piezas/renderer/renglon.ts';
import { botonEscuchar } from '../../voz/renderer/escuchar.ts';
import type { DocumentoDelCierre } from '../comun/ver.ts';

interface EnLaFila extends Omit<DocumentoDelCierre, 'markdown'> {
  alLegajo: boolean;
}

const NOTA =
  'Borradores con lo que ya guarda la auditoría: los revisa y los firma o los manda una persona. Varemo no envía nada.';

const COMPLETO: Pill = { texto: 'Completado en su Word', tono: 'listo' };
const SE_COMPLETO =
  'Se completó en su Word, el del legajo. Lo que guarda “En Word” sigue siendo el borrador, con sus huecos.';

/** Lo que falta es de su borrador: el del legajo puede ya no tener huecos. */
const yaSeCompleto = ({ falta, completado }: Pick<EnLaFila, 'falta' | 'completado'>) =>
  completado && falta.length > 0;

const pastilla = ({ length: n }: readonly string[]): Pill =>
  n === 0
    ? { texto: 'Listo para revisar', tono: 'listo' }
    : { texto: n === 1 ? 'Le falta 1 dato' : `Le faltan ${n} datos`, tono: 'espera' };

/** El que se completa: el de «En Word» es una copia aparte. */
function botonDelLegajo(titulo: string): HTMLElement {
  const suyo: HTMLButtonElement = boton('boton-vidrio ver', 'Abrir el del legajo', () =>
    abrirDesde(suyo, varemo.abrirDelCierre(titulo, laQueSeVe())),
  );
  return suyo;
}

/** Su texto se toma al picar: pudo cambiar sin que cambie lo que se lee en su renglón. */
const markdownDe = (clave: string) =>
  visor?.cierre?.documentos.find(uno => uno.clave === clave)?.markdown;

function fila(una: EnLaFila): HTMLElement {
  const { clave, titulo, para, falta, oir, alLegajo } = una;
  const mensaje = mensajeDe('cierre-mensaje');
  const completo = yaSeCompleto(una);
  const contexto = completo
    ? 'ya se completó en su Word, el del legajo'
    : falta.length > 0
      ? `borrador; le falta: ${falta.join('; ')}`
      : 'borrador listo para revisar';
  const suya = con(
    nodo('div', 'fila-lista fila-papel cierre-doc'),
    con(
      nodo('div', 'textos'),
      renglonTitulo(
        nodo('span', 'nombre-papel', titulo),
        pastillas([completo ? COMPLETO : pastilla(falta)]),
      ),
      para && nota(para),
      completo ? nota(SE_COMPLETO) : loQueFalta(falta),
    ),
    botonesJuntos(
      'bloque-botones',
      mensaje,
      oir && botonEscuchar(oir, mensaje),
      botonEnWord(
        mensaje,
        () => varemo.cierreEnWord({ ...enCual(), clave }),
        () => ({ nombre: `${titulo} (borrador)`, texto: markdownDe(clave) }),
      ),
      !soloVer && alLegajo && botonDelLegajo(titulo),
      !soloVer && botonPlaticar('Antes de firmar', titulo, contexto),
    ),
  );
  suya.dataset.doc = clave;
  return suya;
}

export const bloqueCierre: Bloque = {
  de: ['cierre'],
  hay: ({ cierre }) => Boolean(cierre),
  pintar({ cierre }) {
    ponerOculto($('#firmar-cierre')!, !cierre);
    const alLegajo = cierre?.alLegajo
      ? 'También están en el legajo, en “Cierre del encargo”: lo que ahí escribe una persona no cambia estos borradores.'
      : 'Van al legajo desde que se abre la visita final.';
    ponerTexto($('#cierre-nota')!, `${NOTA} ${alLegajo}`);
    const filas = (cierre?.documentos ?? []).map(
      ({ markdown: _, ...una }): EnLaFila => ({ ...una, alLegajo: cierre?.alLegajo ?? false }),
    );
    const clave = (una: EnLaFila) => una.clave;
    ponerFilas($('#cierre-filas')!, filas, { clave, fila, con: Boolean(soloVer) });
  },
};
