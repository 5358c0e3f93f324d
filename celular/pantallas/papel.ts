// Un papel en PDF: se le pide a la compu que lo tiene, se lee aquí y de aquí se aprueba.
import type { Papel } from '../../app/cimientos/panel/comun/avance.ts';
import { $, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { conMayuscula } from '../../app/cimientos/texto/comun/fecha.ts';
import type { Copia, Entrega } from '../copia/leer.ts';
import type { PapelLlegado } from '../copia/registros.ts';
import { alVolver, donde, mostrar, viene } from '../marco/pantallas.ts';
import { segundo } from '../marco/piezas.ts';
import { alOlvidar } from './bloqueo.ts';
import { elOrigen } from './memoria.ts';
import { paraAprobar } from './revisar.ts';

const CADA = 5000;
const ES_OTRA =
  'Cambió después de la copia que tienes: se aprueba al abrirlo desde la que sigue, en unos minutos.';
let esperado: object | null = null;

/** Con el menú del celular, si deja; si no, se baja. */
async function guardar({ archivo, pdf }: PapelLlegado): Promise<void> {
  if (!pdf) return;
  const suyo = new File([pdf], archivo.replace(/\.\w+$/, '.pdf'), { type: 'application/pdf' });
  if (navigator.canShare?.({ files: [suyo] })) {
    await navigator.share({ files: [suyo] }).catch(() => {});
    return;
  }
  const liga = nodo('a');
  Object.assign(liga, { href: URL.createObjectURL(suyo), download: suyo.name });
  liga.click();
  setTimeout(() => URL.revokeObjectURL(liga.href), 60_000);
}

function ensenar(copia: Copia, papel: Papel, entrega: Entrega, llego: PapelLlegado): void {
  const { huella, paginas, total } = llego;
  const desde = Date.now();
  const cuantas =
    paginas.length === 0
      ? 'Llegó: ábrelo con “Guardar o compartir”.'
      : total === 1
        ? 'Una página'
        : `${total} páginas${paginas.length < total ? `: aquí, las primeras ${paginas.length}` : ''}`;
  // Se aprueba la versión que dice la copia: tiene que ser la que se está leyendo.
  const esOtra = huella !== null && huella !== entrega.huella;
  $('#papel-estado')!.textContent = esOtra ? `${cuantas}. ${ES_OTRA}` : cuantas;
  $('#papel-paginas')!.replaceChildren(
    ...paginas.map((una, i) => {
      const src = typeof una === 'string' ? una : URL.createObjectURL(una);
      return Object.assign(nodo('img'), { src, alt: `Página ${i + 1} de ${papel.nombre}` });
    }),
  );
  const acciones = () =>
    $('#papel-acciones')!.replaceChildren(
      segundo('Guardar o compartir', () => guardar(llego)),
      ...(esOtra ? [] : paraAprobar(copia, papel, desde)),
    );
  acciones();
  alVolver('papel', acciones);
}

/** Una imagen que ya no se ve tampoco se queda en la memoria del navegador. */
function soltarPaginas(): void {
  for (const una of document.querySelectorAll<HTMLImageElement>('#papel-paginas > img'))
    URL.revokeObjectURL(una.src);
}

export function prepararPapel(): void {
  alOlvidar(soltarPaginas);
  const paginas = $('#papel-paginas')!;
  paginas.addEventListener('click', e => {
    const tocada = e.target as HTMLElement;
    if (!(tocada instanceof HTMLImageElement)) return;
    const { height, left, top, width } = tocada.getBoundingClientRect();
    const [x, y] = [(e.clientX - left) / width, (e.clientY - top) / height];
    paginas.toggleAttribute('data-cerca');
    // Lo que se tocó queda donde estaba el dedo.
    const ahora = tocada.getBoundingClientRect();
    scrollBy(0, ahora.top + y * ahora.height - e.clientY);
    paginas.scrollLeft += ahora.left + x * ahora.width - e.clientX;
  });
}

export async function abrirPapel(copia: Copia, papel: Papel, entrega: Entrega): Promise<void> {
  const esta = {};
  esperado = esta;
  const decir = (texto: string) => {
    $('#papel-estado')!.textContent = texto;
  };
  soltarPaginas();
  $('#papel-paginas')!.replaceChildren();
  $('#papel-paginas')!.removeAttribute('data-cerca');
  $('#papel-acciones')!.replaceChildren();
  decir('Pidiéndolo…');
  mostrar('papel', { titulo: papel.nombre });
  while (esperado === esta && viene('papel')) {
    const va = await elOrigen()
      .papel(copia.vista, entrega)
      .catch(() => null);
    // Salió de aquí, o se cerró, mientras llegaba.
    if (esperado !== esta || !viene('papel')) return;
    if (va?.estado === 'listo') return ensenar(copia, papel, entrega, va);
    if (va?.estado === 'no_esta') {
      const otraVez = segundo('Pedirlo otra vez', () => abrirPapel(copia, papel, entrega));
      $('#papel-acciones')!.replaceChildren(otraVez);
      return decir(va.razon);
    }
    const quien = conMayuscula(copia.quien);
    if (!va) decir('Sin señal: se pide solo en cuanto vuelva.');
    else if (va.en_linea) decir(`${quien} lo está mandando: llega en unos minutos.`);
    else decir(`${quien} está apagada: llega cuando se prenda. Puedes salir de aquí.`);
    await new Promise(listo => setTimeout(listo, CADA));
    if (donde() === 'bloqueo') return;
  }
}
