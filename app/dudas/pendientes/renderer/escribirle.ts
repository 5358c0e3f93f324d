// «Platicarlo» de un pendiente que tiene otra compu: se le escribe a su asistente en la misma hoja, y ahí contesta.

import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { loQueSiguio } from '../../../cimientos/piezas/comun/borradores.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import {
  borradorSuelto,
  conBorrador,
} from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';

const MINIMO = 3;
const A_SU_ASISTENTE = 'Lo que le dices a su asistente';

/** El pendiente que está en la hoja, y cómo le llega a su asistente. */
export interface AQuienSeLeEscribe {
  trabajo: Trabajo;
  /** Con la que se recuerda lo que no se mandó. */
  llave: string | null;
  /** A dónde llega. */
  pie: string;
  /** Lo que dice la caja vacía. */
  campo?: string;
  /** Contesta lo que se dice cuando ya salió. */
  mandar: (texto: string) => Promise<string>;
}

interface Con {
  actual: () => AQuienSeLeEscribe | null;
  decir: (texto: string, falla?: boolean) => void;
  /** Se cerró la caja: vuelven los botones de la hoja. */
  alCerrar: () => void;
  alMandar: (dice: string) => void;
}

const forma = () => $<HTMLFormElement>('#platica-distancia')!;
const caja = () => $<HTMLTextAreaElement>('#platica-distancia-texto')!;
const llave = (suyo: AQuienSeLeEscribe | null) => suyo?.llave ?? null;
/** Sigue siendo el mismo, aunque el panel haya traído algo nuevo de él. */
const esElMismo = (uno: AQuienSeLeEscribe | null, otro: AQuienSeLeEscribe) =>
  llave(uno) === llave(otro);

export const seLeEscribe = (): boolean => !forma().hidden;

export function cerrarEscribirle(): void {
  ponerOculto(forma(), true);
  ponerOculto($('#pendiente-botones')!, false);
}

export function iniciarEscribirle({ actual, decir, alCerrar, alMandar }: Con): () => void {
  const borrador = conBorrador(caja(), () => llave(actual()));
  forma().addEventListener('reset', suceso => {
    // Lo escrito se queda para otra vez.
    suceso.preventDefault();
    cerrarEscribirle();
    alCerrar();
  });
  forma().addEventListener('submit', async suceso => {
    suceso.preventDefault();
    const esta = actual();
    if (!esta) return;
    const texto = caja().value.trim();
    if (texto.length < MINIMO) {
      decir('Escribe lo que le quieres decir al asistente.', true);
      return caja().focus();
    }
    const siYaSeFue = paraDecirDespues();
    const yaContesto = enEspera($<HTMLButtonElement>('#platica-distancia-mandar')!);
    decir('');
    let dice = '';
    try {
      dice = await esta.mandar(texto);
    } catch (falla) {
      const { paraLaPersona } = falla as { paraLaPersona: string };
      if (esElMismo(actual(), esta)) decir(paraLaPersona, true);
      else siYaSeFue(`Lo que le escribiste a su asistente no salió. ${paraLaPersona}`);
      return;
    } finally {
      yaContesto();
    }
    // Lo que siguió escribiendo mientras salía se queda para la próxima.
    const suyo = borradorSuelto(llave(esta));
    suyo.guardar(loQueSiguio(suyo.leer(), texto));
    if (!esElMismo(actual(), esta)) return;
    cerrarEscribirle();
    alMandar(dice);
  });

  return function abrir() {
    const esta = actual();
    if (!esta) return;
    ponerOculto($('#pendiente-botones')!, true);
    ponerOculto(forma(), false);
    ponerTexto($('#pendiente-pie')!, esta.pie);
    caja().placeholder = esta.campo ?? A_SU_ASISTENTE;
    decir('');
    borrador.traer($('#pendiente-mensaje'));
    ponerOculto($('#pendiente-mensaje')!, !$('#pendiente-mensaje')!.textContent);
    caja().focus();
  };
}
