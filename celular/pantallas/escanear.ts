// Poner el código que enseña la compu: con la cámara, o pegándolo.
import { $ } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { enGris, leerCodigo } from '../codigo/leer.ts';
import { alSalir, donde, mostrar } from '../marco/pantallas.ts';
import { decir } from '../marco/piezas.ts';
import { codigoEn, emparejar } from '../nube/emparejar.ts';
import type { Emparejado } from '../nube/guardado.ts';
import { codigoDeLaLiga } from './inicio.ts';

/**
 * Milliseconds of rest after one reading ends and before the next begins, so readings do not pile
 * up.
 */
const CADA = 150;
/** Con más puntos no se lee mejor, y tarda. */
const LADO = 640;
/**
 * The stream in use, or null. The reading loop compares its own stream with this one to know when
 * to stop.
 */
let camara: MediaStream | null = null;

/**
 * Can be called with no camera on. Stopping the tracks releases the device, and the null ends the
 * reading loop.
 */
function apagar(): void {
  for (const pista of camara?.getTracks() ?? []) pista.stop();
  camara = null;
  $('#escanear-video')!.hidden = true;
}

const leerla = (texto: string) => decir($('#escanear-estado')!, texto);

/** Lo de en medio, que es lo que enseña la página. */
function loQueSeVe(video: HTMLVideoElement): string | null {
  const { videoHeight: alto, videoWidth: ancho } = video;
  const lado = Math.min(alto, ancho);
  // The video measures zero until its first data arrives; null lets the loop try again.
  if (lado === 0) return null;
  const lienzo = new OffscreenCanvas(LADO, LADO);
  const pinta = lienzo.getContext('2d', { willReadFrequently: true })!;
  // Cuts the centred square and scales it: a 1920 by 1080 image gives a side of 1080, taken from x
  // 420 and y 0, and drawn at 640 by 640.
  pinta.drawImage(video, (ancho - lado) / 2, (alto - lado) / 2, lado, lado, 0, 0, LADO, LADO);
  return leerCodigo(enGris(pinta.getImageData(0, 0, LADO, LADO)));
}

async function prender(): Promise<void> {
  const video = $<HTMLVideoElement>('#escanear-video')!;
  leerla('Abriendo la cámara…');
  // Gives undefined where the browser offers no mediaDevices and null when opening fails; both
  // lead to pasting the code.
  const suya = await navigator.mediaDevices
    ?.getUserMedia({ video: { facingMode: 'environment' } })
    .catch(() => null);
  if (!suya) return leerla('No se pudo abrir la cámara: pega el código aquí abajo.');
  // Stops any earlier stream before its only reference is overwritten, or it would stay on.
  apagar();
  camara = suya;
  // Mientras daba permiso pudo salirse: nadie la apagaría.
  if (donde() !== 'escanear') return apagar();
  video.srcObject = suya;
  video.hidden = false;
  await video.play();
  leerla('Apúntala al código que enseña tu compu.');
  while (camara === suya) {
    const codigo = loQueSeVe(video);
    // Something readable that codigoEn does not recognise is ignored, and the camera keeps
    // looking.
    if (codigo && codigoEn(codigo)) {
      apagar();
      $<HTMLInputElement>('#codigo-pegado')!.value = codigo;
      // El bloqueo sólo se abre con un toque.
      return leerla('Listo, ya se leyó: pica “Emparejar”.');
    }
    await new Promise(listo => setTimeout(listo, CADA));
  }
}

/**
 * Set by prepararEscanear, which has to run before escanear is opened with a code from the link.
 */
let usar: () => Promise<void>;

export function escanear(): void {
  const deLaLiga = codigoDeLaLiga();
  decir($('#escanear-mensaje')!, '');
  mostrar('escanear');
  if (!deLaLiga) return void prender();
  $<HTMLInputElement>('#codigo-pegado')!.value = deLaLiga;
  leerla('Tu código ya está aquí.');
  void usar();
}

export function prepararEscanear(alEmparejar: (suyo: Emparejado) => void): void {
  const caja = $<HTMLInputElement>('#codigo-pegado')!;
  const boton = $<HTMLButtonElement>('#codigo-usar')!;
  const mensaje = $('#escanear-mensaje')!;
  usar = async () => {
    // The disabled button doubles as a lock: Enter in the box does not go through the button, so
    // without this check it could start a second pairing.
    if (boton.disabled) return;
    boton.disabled = true;
    decir(mensaje, 'Emparejando…');
    try {
      const suyo = await emparejar(caja.value);
      caja.value = '';
      decir(mensaje, '');
      // Ya no sirve, y a la vista no dice nada.
      history.replaceState(null, '', location.pathname);
      alEmparejar(suyo);
    } catch (error) {
      decir(mensaje, (error as Error).message, 'error');
    } finally {
      boton.disabled = false;
    }
  };
  boton.addEventListener('click', () => void usar());
  caja.addEventListener('keydown', e => {
    if (e.key === 'Enter') void usar();
  });
  // Leaving the screen turns the camera off, which also ends the loop in prender.
  alSalir('escanear', apagar);
}
