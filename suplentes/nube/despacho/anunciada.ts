// Lo que una compu dice de cada auditoría que lleva.

declare module '../datos.ts' {
  interface Compu {
    auditorias?: AuditoriaAnunciada[];
  }
}

/** Una auditoría que lleva una compu. Sus nombres vienen cifrados: aquí nadie los lee. */
export interface AuditoriaAnunciada {
  huella: string;
  ejercicio: string;
  nombre: string;
  /** Cuándo se le puso, si se le cambió. */
  nombre_desde?: string;
  identidad: string;
  carpetas: string;
  /** El socio que firma ese año, si ya se dijo. */
  firma?: string;
  /** Cuándo se puso, quién y, cifrado, por qué. */
  firma_desde?: string;
  firma_puso?: string;
  firma_razon?: string;
  /** Quien revisa su calidad, si la lleva. */
  revisa?: string;
  revisa_desde?: string;
  revisa_puso?: string;
  revisa_razon?: string;
  /** El legajo de ese año ya se cerró. */
  cerrada?: true;
  /** Hoy esa compu no la encuentra: es lo último que supo. */
  ausente?: true;
  /** Cuándo se dio de alta ese año en su carpeta de trabajo: cada una tiene el suyo, y lo lleva a donde la muevan. */
  desde?: string;
}

export const claveDe = ({ huella, ejercicio }: Pick<AuditoriaAnunciada, 'huella' | 'ejercicio'>) =>
  `${huella} ${ejercicio}`;
