// Lo que la página sabe revisar de sí misma cuando la aplicación se fotografía.
import type { PaintWait, Vista } from '../hallazgos.ts';
import { aire } from './aire.ts';
import { barrer } from './barrer.ts';
import { botones } from './botones.ts';
import { controles } from './controles.ts';
import { diseno } from './diseno.ts';
import { forma } from './forma.ts';
import { seLeeAhi } from './mirada.ts';
import { orden } from './orden.ts';
import { etiquetasJunto, largosSinCortar, seSaleDeSuCaja } from './panel.ts';
import { parrafos } from './parrafos.ts';
import { dejarLaMarca, envolver, esperarPintado, marcar, preguntarSiSeMovio } from './quieta.ts';

async function antesDeLaFoto(): Promise<PaintWait> {
  const espera = await esperarPintado();
  marcar();
  return espera;
}

/** Revisa la página mientras pasa el rato que hay que darle a lo que se mueva con la foto. */
async function despuesDeLaFoto(enWindows: boolean): Promise<Vista> {
  const pregunta = preguntarSiSeMovio();
  const vista = barrer(enWindows);
  return { ...vista, ancho: innerWidth, seMovio: await pregunta };
}

const fotografo = {
  aire,
  antesDeLaFoto,
  barrer,
  botones,
  controles,
  dejarLaMarca,
  despuesDeLaFoto,
  diseno,
  esperarPintado,
  etiquetasJunto,
  forma,
  largosSinCortar,
  orden,
  parrafos,
  seLeeAhi,
  seSaleDeSuCaja,
};

export type Fotografo = typeof fotografo;

if (!('fotografo' in globalThis)) {
  envolver();
  Object.assign(globalThis, { fotografo });
}
