// El mensaje que va sobre una tarjeta del panel: el asistente sabe de cuál se habla; la persona lee
// sólo su título y lo que escribió.

export interface TarjetaSobre {
  /** En qué parte del panel vive: «Antes de firmar». */
  donde: string;
  titulo: string;
  /** En qué va, para el asistente. */
  contexto?: string;
}

export const EXPLICA_TARJETA = 'Explícame esta tarjeta: qué es, qué falta y qué recomiendas.';

export interface DosTextos {
  /** Lo que recibe el asistente. */
  texto: string;
  /** Lo que enseña la burbuja. */
  visible: string;
}

export function mensajeSobre(tarjeta: TarjetaSobre | null, escrito: string): DosTextos {
  if (!tarjeta) return { texto: escrito, visible: escrito };
  const { donde, titulo, contexto } = tarjeta;
  const estado = contexto ? `: ${contexto}` : '';
  return {
    texto: `[La persona platica sobre la tarjeta “${titulo}” de “${donde}” del visor${estado}.]\n\n${escrito || EXPLICA_TARJETA}`,
    visible: `Sobre “${titulo}”: ${escrito || 'explícamela'}`,
  };
}
