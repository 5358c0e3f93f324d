// Poner el código que enseña la compu: con la cámara, o pegándolo.
import { $ } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { alSalir, mostrar } from '../marco/pantallas.ts';
import { decir } from '../marco/piezas.ts';
import { codigoEn, emparejar } from '../nube/emparejar.ts';
import type { Emparejado } from '../nube/guardado.ts';
import { codigoDeLaLiga } from './inicio.ts';

interface Lector {
  detect(de: HTMLVideoElement): Promise<{ rawValue: string }[]>;
}
declare const BarcodeDetector: (new (como: { formats: string[] }) => Lector) | undefined;

const CADA = 250;
let camara: MediaStream | null = null;

function apagar(): void {
  for (const pista of camara?.getTracks() ?? []) pista.stop();
  camara = null;
  $('#escanear-video')!.hidden = true;
}

const leerla = (texto: string) => decir($('#escanear-estado')!, texto);

async function prender(): Promise<void> {
  const video = $<HTMLVideoElement>('#escanear-video')!;
  if (typeof BarcodeDetector === 'undefined')
    return leerla('Abre la cámara de tu celular, apúntala al código y copia la liga que sale.');
  leerla('Abriendo la cámara…');
  const suya = await navigator.mediaDevices
    ?.getUserMedia({ video: { facingMode: 'environment' } })
    .catch(() => null);
  if (!suya) return leerla('No se pudo abrir la cámara: pega el código aquí abajo.');
  apagar();
  camara = suya;
  video.srcObject = suya;
  video.hidden = false;
  await video.play();
  leerla('Apúntala al código que enseña tu compu.');
  const lector = new BarcodeDetector({ formats: ['qr_code'] });
  while (camara === suya) {
    const hallados = await lector.detect(video).catch(() => []);
    const codigo = hallados.find(({ rawValue }) => codigoEn(rawValue))?.rawValue;
    if (codigo && camara === suya) {
      apagar();
      $<HTMLInputElement>('#codigo-pegado')!.value = codigo;
      leerla('Listo: ya se leyó. Pica “Emparejar”.');
      return;
    }
    await new Promise(listo => setTimeout(listo, CADA));
  }
}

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
  alSalir('escanear', apagar);
}
