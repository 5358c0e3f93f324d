// Lo que se le aconseja a una compu con poca memoria.
import { agentesAlaVez, memoriaEnGb } from '../../../../cimientos/programas/comun/agentes.ts';

/** Con más días que éstos prendida, se dice cuántos. */
const DIAS_REINICIO = 7;
const CHICA = 8;

export interface SmallComputerNotice {
  titulo: string;
  texto: string;
  consejos: string[];
}

/** Qué cerrar y cómo reiniciar; `dias` son los que lleva prendida, si se saben. */
export function consejos(
  dias: number | null,
  esWindows: boolean,
): [cerrar: string, reinicia: string] {
  const enteros = Math.floor(dias ?? 0);
  const lleva =
    enteros > DIAS_REINICIO ? `: lleva ${enteros} días sin reiniciarse` : ' de vez en cuando';
  return esWindows
    ? [
        'Cierra lo que no uses: clic derecho en su ícono de la barra de tareas › Cerrar ventana.',
        `Reinicia la compu${lleva} (Inicio › Inicio/Apagado › Reiniciar; apagarla no basta: Windows guarda lo de antes).`,
      ]
    : [
        'Cierra lo que no uses: dentro de cada app, ⌘Q. La bolita roja sólo cierra la ventana: la app sigue abierta y ocupando memoria.',
        `Reinicia la compu${lleva} (menú Apple › Reiniciar): suelta la memoria que se queda ocupada.`,
      ];
}

/** Null si la compu tiene más de 8 GB. */
export function compuChica(
  memoria: number,
  dias: number | null,
  esWindows: boolean,
): SmallComputerNotice | null {
  const gb = memoriaEnGb(memoria);
  if (gb > CHICA) return null;
  return {
    titulo: `Tu compu tiene ${gb} GB de memoria`,
    texto: `En ella, Varemo corre ${agentesAlaVez(memoria)} papeles a la vez, para que no se trabe. Los demás esperan su turno y arrancan solos: no tienes que hacer nada. Con 16 GB corre el doble: ${agentesAlaVez(16 * 2 ** 30)} a la vez.`,
    consejos: consejos(dias, esWindows),
  };
}
