// La pila de la compu, que sólo la página sabe leer, y lo que se le pregunta a la persona cuando trabaja
// sin luz o con el internet del celular.

import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { type CualPregunta, type PreguntaALaVista, preguntaEnergia } from '../comun/energia.ts';
import { cambiarLetrero, ponerLetrero, quitarLetrero } from './letrero.ts';

const CLAVE = 'energia';
const MINUTO = 60_000;

/** Lo que los navegadores de esta familia dicen de la pila. */
interface Bateria extends EventTarget {
  level: number;
  charging: boolean;
}

/** La última que se hizo. */
let preguntada: CualPregunta | undefined;

/** Lo que pasa sin respuesta se ve de un vistazo. */
const enParrafos = (texto: string) => texto.replace(' Si no contestas', '\nSi no contestas');

/** Hace la pregunta; null quita la que haya. */
export function preguntarEnergia(pregunta: PreguntaALaVista): void {
  preguntada = pregunta?.cual;
  if (!pregunta) {
    quitarLetrero(CLAVE);
    return;
  }
  const { cual, titulo, texto, botones } = pregunta;
  ponerLetrero({
    clave: CLAVE,
    titulo,
    texto: enParrafos(texto),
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
  const decir = ({ level, charging }: Bateria, alCargar = false) => {
    void varemo.pila({ nivel: level, enPila: !charging, alCargar }).catch(() => {});
    // Se puede contestar horas después de que se hizo.
    if (preguntada === 'pila')
      cambiarLetrero(CLAVE, enParrafos(preguntaEnergia('pila', level * 100).texto));
  };
  decir(bateria, true);
  for (const cambio of ['levelchange', 'chargingchange'])
    bateria.addEventListener(cambio, () => decir(bateria));
  setInterval(() => void decirSinQueSeVea(decir).catch(() => {}), MINUTO);
}

export function iniciarEnergia(): void {
  varemo.alEnergia(preguntarEnergia);
  void vigilarPila().catch(() => {});
}
