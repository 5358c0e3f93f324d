// De las copias que varias compus mandan de una misma auditoría, cuál va primero.

interface DeCuando {
  hora?: string;
  /** El día en que a su compu se le quitó el acceso. */
  quitada?: string;
}

/** La de una compu sin acceso va después que todas: ahí ya no se decide nada. */
const cuando = ({ hora = '', quitada }: DeCuando): string => `${quitada ? 0 : 1}${hora}`;

export function masNueva(a: DeCuando, b: DeCuando): number {
  const [una, otra] = [cuando(a), cuando(b)];
  return una === otra ? 0 : una < otra ? 1 : -1;
}
