// La pila de la compu, que sólo la página sabe leer, y lo que se le pregunta a la persona cuando trabaja
// sin luz o con el internet del celular.

import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { PreguntaALaVista } from '../comun/energia.ts';
import { ponerLetrero, quitarLetrero } from './letrero.ts';

const CLAVE = 'energia';
const MINUTO = 60_000;

/** Lo que los navegadores de esta familia dicen de la pila. */
interface Bateria extends EventTarget {
  level: number;
  charging: boolean;
}

/** Hace la pregunta; null quita la que haya. */
export function preguntarEnergia(pregunta: PreguntaALaVista): void {
  if (!pregunta) {
    quitarLetrero(CLAVE);
    return;
  }
  const { cual, titulo, texto, botones } = pregunta;
  ponerLetrero({
    clave: CLAVE,
    titulo,
    // Lo que pasa sin respuesta se ve de un vistazo.
    texto: texto.replace(' Si no contestas', '\nSi no contestas'),
    icono: cual === 'pila' ? 'pila' : 'red',
    botones: botones.map(([dice, valor]) => [
      dice,
      () => void varemo.responderEnergia({ cual, valor }).catch(() => {}),
    ]),
  });
}

const bateriaDe = ({ navigator }: Window): Promise<Bateria> | undefined =>
  (navigator as { getBattery?: () => Promise<Bateria> }).getBattery?.();

/** Minimizada o tapada, el navegador ya no le dice a la página cómo va la pila; a un marco nuevo, sí. */
async function decirSinQueSeVea(decir: (bateria: Bateria) => void): Promise<void> {
  if (document.visibilityState === 'visible') return;
  const marco = document.createElement('iframe');
  marco.hidden = true;
  document.body.append(marco);
  try {
    const bateria = await bateriaDe(marco.contentWindow!);
    if (bateria) decir(bateria);
  } finally {
    marco.remove();
  }
}

async function vigilarPila(): Promise<void> {
  const bateria = await bateriaDe(window);
  if (!bateria) return;
  const decir = ({ level, charging }: Bateria, alCargar = false) =>
    void varemo.pila({ nivel: level, enPila: !charging, alCargar }).catch(() => {});
  decir(bateria, true);
  for (const cambio of ['levelchange', 'chargingchange'])
    bateria.addEventListener(cambio, () => decir(bateria));
  setInterval(() => void decirSinQueSeVea(decir).catch(() => {}), MINUTO);
}

export function iniciarEnergia(): void {
  varemo.alEnergia(preguntarEnergia);
  void vigilarPila().catch(() => {});
}
