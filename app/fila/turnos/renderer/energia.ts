// La pila de la compu, que sólo la página sabe leer, y lo que se le pregunta a la persona cuando trabaja
// sin luz o con el internet del celular.

import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { PreguntaALaVista } from '../comun/energia.ts';
import { ponerLetrero, quitarLetrero } from './letrero.ts';

const CLAVE = 'energia';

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

async function vigilarPila(): Promise<void> {
  const { getBattery } = navigator as { getBattery?: () => Promise<Bateria> };
  const bateria = await getBattery?.call(navigator);
  if (!bateria) return;
  const decir = (alCargar = false) => {
    const { level, charging } = bateria;
    void varemo.pila({ nivel: level, enPila: !charging, alCargar }).catch(() => {});
  };
  decir(true);
  for (const cambio of ['levelchange', 'chargingchange'])
    bateria.addEventListener(cambio, () => decir());
}

export function iniciarEnergia(): void {
  varemo.alEnergia(preguntarEnergia);
  void vigilarPila().catch(() => {});
}
