// Los archivos del siguiente mensaje: entran con el clip, pegados en la caja o soltados encima.

import { ponerOculto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { estaSuelto } from '../../../../cimientos/piezas/renderer/teclado/lugar.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { conNuevas, nombreDe, pegaTexto } from '../../comun/adjuntos.ts';
import { chat } from '../estado.ts';

export { nombreDe } from '../../comun/adjuntos.ts';

/** Una fila con el nombre de cada archivo; con `quitar`, cada uno lleva su ×. */
export function chipsDe(rutas: readonly string[], quitar?: (ruta: string) => void): HTMLElement {
  const fila = nodo('div', 'fila-adjuntos');
  for (const ruta of rutas) {
    const nombre = nombreDe(ruta);
    const chip = nodo('span', 'adjunto tal-cual');
    chip.title = nombre;
    chip.append(nodo('span', 'adjunto-nombre', nombre));
    if (quitar) {
      const equis = boton('adjunto-quitar', '', () => quitar(ruta));
      equis.ariaLabel = `Quitar ${nombre}`;
      chip.append(con(equis, nodo('span', 'trazo cerrar')));
    }
    fila.append(chip);
  }
  return fila;
}

export interface Bandeja {
  readonly rutas: readonly string[];
  agregar(rutas: readonly (string | null)[]): void;
  /** Las entrega y se queda vacía. */
  tomar(): string[];
  pintar(): void;
}

export function bandeja(caja: HTMLElement, alCambiar: () => void): Bandeja {
  let rutas: string[] = [];
  let aviso: string | null = null;
  /** Las que no cupieron: con lo que llegue después se cuentan todas. */
  let fuera: string[] = [];
  const poner = (nuevas: string[], nuevo: string | null = null, sobran: string[] = []) => {
    rutas = nuevas;
    aviso = nuevo;
    fuera = sobran;
    pintar();
    alCambiar();
  };
  function pintar() {
    ponerOculto(caja, rutas.length === 0 && !aviso);
    const quitar = (ruta: string) => poner(rutas.filter(otra => otra !== ruta));
    const antes = caja.querySelector('.fila-adjuntos');
    const [habia, iba] = [antes?.childElementCount ?? 0, antes?.scrollTop ?? 0];
    const fila = chipsDe(rutas, quitar);
    caja.replaceChildren(...(rutas.length > 0 ? [fila] : []));
    // Se ve el que acaba de llegar; al quitar uno, los demás siguen donde estaban.
    fila.scrollTop = rutas.length > habia ? fila.scrollHeight : iba;
    if (!aviso) return;
    const renglon = nodo('p', 'nota chica', aviso);
    renglon.role = 'status';
    caja.append(renglon);
  }
  return {
    get rutas() {
      return rutas;
    },
    agregar(nuevas) {
      const van = conNuevas(rutas, [...fuera, ...nuevas]);
      poner(van.rutas, van.aviso, van.fuera);
    },
    tomar() {
      const tomadas = rutas;
      poner([]);
      return tomadas;
    },
    pintar,
  };
}

const traeArchivos = ({ dataTransfer }: DragEvent) => !!dataTransfer?.types.includes('Files');

const rutasDe = (archivos: FileList): Promise<(string | null)[]> =>
  Promise.all([...archivos].map(archivo => varemo.rutaDe(archivo)));

export interface PorDondeEntran {
  clip: HTMLElement;
  escrito: HTMLTextAreaElement;
  /** Donde se pueden soltar. */
  zona: HTMLElement;
}

/** Lo más que un mensaje espera a lo que se pegó justo antes. */
const LLEGA_MS = 10_000;

/**
 * Contesta cómo se espera lo que se acaba de pegar o de soltar: una captura tarda en llegar, y va con lo que se manda
 * mientras.
 */
export function recibirArchivos(
  bandeja: Pick<Bandeja, 'agregar'>,
  { clip, escrito, zona }: PorDondeEntran,
): () => Promise<unknown> {
  let ultimo: Promise<unknown> = Promise.resolve();
  /** Los de un cliente no entran al mensaje de otro, aunque lleguen cuando ya se ve su auditoría. */
  async function agregar(llegan: Promise<readonly (string | null)[]>): Promise<void> {
    const { auditoria } = chat;
    const rutas = await llegan;
    if (chat.auditoria === auditoria) bandeja.agregar(rutas);
  }

  const enSeguida = (llegan: Promise<readonly (string | null)[]>) => {
    const tope = new Promise(listo => setTimeout(listo, LLEGA_MS));
    ultimo = Promise.allSettled([ultimo, Promise.race([agregar(llegan), tope])]);
  };
  clip.addEventListener('click', async () => {
    await agregar(varemo.elegirArchivos().catch(() => []));
    // El elegidor pudo tardar: quien ya está en otra cosa se queda en ella.
    if (estaSuelto() || document.activeElement === clip) escrito.focus({ preventScroll: true });
  });

  escrito.addEventListener('paste', e => {
    const { files: archivos } = e.clipboardData ?? {};
    if (!archivos?.length) return;
    const nombres = [...archivos].map(archivo => archivo.name);
    if (pegaTexto(e.clipboardData!.getData('text/plain'), nombres)) return;
    e.preventDefault();
    // Una captura de pantalla no está en ningún archivo todavía.
    const pegada = async () => [await varemo.pegarImagen().catch(() => null)];
    enSeguida(rutasDe(archivos).then(rutas => (rutas.some(Boolean) ? rutas : pegada())));
  });

  zona.addEventListener('dragover', e => {
    if (!traeArchivos(e) || escrito.disabled) return;
    e.preventDefault();
    e.dataTransfer!.dropEffect = 'copy';
    zona.classList.add('soltar');
  });
  zona.addEventListener('dragleave', e => {
    if (!zona.contains(e.relatedTarget as Node | null)) zona.classList.remove('soltar');
  });
  zona.addEventListener('drop', e => {
    zona.classList.remove('soltar');
    const archivos = e.dataTransfer?.files;
    if (archivos?.length && !escrito.disabled) enSeguida(rutasDe(archivos));
  });
  return () => ultimo;
}

/** Un archivo soltado fuera de una zona no se abre en lugar de la página. */
export function ignorarSueltos(): void {
  for (const suceso of ['dragover', 'drop'] as const)
    document.addEventListener(suceso, e => {
      if (traeArchivos(e)) e.preventDefault();
    });
}
