// «El cuadre final de los estados», en «Antes de firmar»: lo que no cuadra del borrador, en una sola lista.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, con, negritas, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista, renglonLargo } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Bloque } from '../../piezas/renderer/bloque.ts';
import { leerAlPicar } from '../../piezas/renderer/leer_archivos.ts';
import type { TieOutRow } from '../comun/filas.ts';
import type { TieOutView } from '../comun/ver.ts';

const renglonCuadre = ([etiqueta, texto]: [string, string]): HTMLElement =>
  etiqueta
    ? con(nodo('p', 'cuadre-renglon'), negritas(`${etiqueta}:`), ' ', talCual(texto))
    : nodo('p', 'cuadre-renglon', texto);

function archivoCuadre({ nombre, que }: TieOutView['archivos'][number]): HTMLElement {
  const caja = nodo('div', 'archivo-finder');
  caja.insertAdjacentHTML('beforeend', iconoArchivo(nombre));
  const textos = nodo('span', 'archivo-textos');
  con(
    textos,
    nodo('strong', 'nombre-carpeta tal-cual', nombre),
    nodo('span', 'lugar-carpeta', que),
  );
  return con(caja, textos);
}

function lista({ tipo, lista: suya }: TieOutRow): HTMLElement | null {
  if (!suya) return null;
  const caja = nodo('ul', 'lista-larga');
  caja.id = `cuadre-lista-${tipo}`;
  const como = { clave: (una: string) => una, fila: (una: string) => nodo('li', 'tal-cual', una) };
  ponerLista(caja, suya, como, `cuadre-${tipo}`);
  return caja;
}

function fila(una: TieOutRow): HTMLElement {
  const sinCuadrar = una.tipo === 'sin_cuadrar';
  const { titulo, renglones, tema, tono, chip, nota } = una;
  // Un renglón del borrador se llama como lo escribió el cliente.
  const suyo = una.linea !== undefined && una.tipo !== 'balance';
  const textos = con(
    nodo('div', 'textos'),
    renglonTitulo(
      nodo('span', `nombre-papel${suyo ? ' tal-cual' : ''}`, titulo),
      pastillas([{ tono, texto: chip }]),
    ),
    tema && nodo('p', 'rubro-papel tal-cual', tema),
    ...renglones.map(renglonCuadre),
    nota && nodo('p', 'detalle-trabaja', nota),
    lista(una),
  );
  const contexto = [
    chip,
    tema,
    ...renglones.map(([etiqueta, texto]) => (etiqueta ? `${etiqueta}: ${texto}` : texto)),
    nota,
    ...(una.lista ?? []),
  ];
  const platicar =
    !soloVer &&
    !sinCuadrar &&
    botonPlaticar(
      'Antes de firmar',
      `El cuadre final de los estados: ${titulo}`,
      contexto.filter(Boolean).join('. '),
    );
  const caja = con(
    nodo('div', 'fila-lista fila-papel'),
    textos,
    platicar && con(nodo('div', 'bloque-botones'), platicar),
  );
  caja.dataset.tipo = una.tipo;
  return caja;
}

export function pintarCuadre({ cuadre: vista }: Pick<VisorRecord, 'cuadre'>): void {
  ponerOculto($('#firmar-cuadre')!, !vista);
  if (!vista) return;
  const { nota, cuando, unidad, archivos, filas, boton, falto } = vista;
  ponerTexto($('#cuadre-nota')!, nota);
  const clave = ({ tipo, titulo, tema }: TieOutRow) => `${tipo}|${titulo}|${tema}`;
  ponerLista($('#cuadre-filas')!, filas, { clave, fila, con: Boolean(soloVer) }, 'cuadre');

  const faltaron = $('#cuadre-falto')!;
  ponerOculto(faltaron, falto.length === 0);
  ponerFilas(faltaron, falto, { clave: una => una, fila: renglonLargo });

  ponerOculto($('#cuadre-cuando')!, !cuando);
  const cifras = unidad ? ` (cifras en ${unidad}, como el borrador)` : '';
  ponerTexto($('#cuadre-cuando')!, cuando ? `Se cuadró el ${cuando}${cifras}, con:` : '');
  const caja = $('#cuadre-archivos')!;
  ponerOculto(caja, archivos.length === 0);
  ponerFilas(caja, archivos, { clave: ({ que }) => que, fila: archivoCuadre });

  ponerTexto($('#cuadre-cuadrar')!, boton);
  ponerOculto($('#cuadre-botones')!, Boolean(soloVer) || yaCerrada());
}

export const bloqueCuadre: Bloque = {
  de: ['cuadre'],
  hay: ({ cuadre }) => Boolean(cuadre),
  pintar: pintarCuadre,
};

export const iniciarCuadre = (): void =>
  leerAlPicar($<HTMLButtonElement>('#cuadre-cuadrar')!, $('#cuadre-mensaje')!, {
    leer: en => varemo.cuadrarEstados(en),
    fecha: () => visor?.cuadre?.fecha,
    elige: 'Elige el borrador final y, si los tienes, sus notas y lo dictaminado el año pasado.',
    sigue: 'Se está cuadrando el borrador que elegiste.',
    listo: ['Listo: la lista ya está al día.', 'Listo: en un momento lo ves en la lista.'],
    noSePudo: 'No se pudo cuadrar.',
    noQuedo: 'El borrador final no se cuadró.',
  });
