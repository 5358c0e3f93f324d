// Los antivirus de la compu, como los nombra el Centro de seguridad de Windows.

/** Los que abren las conexiones cifradas para revisarlas. */
const REVISAN_CIFRADO = /kaspersky|avast|bitdefender|\b(?:eset|avg)\b/i;

/** La palabra entera: Bitdefender es de otro. */
export const esDeWindows = (nombre: string): boolean => /\bdefender\b/i.test(nombre);

export const nombresAntivirus = (nombres: string): string[] => [
  ...new Set(
    nombres
      .split('|')
      .map(nombre => nombre.trim())
      .filter(Boolean),
  ),
];

export const antivirusQueRevisa = (nombres: readonly string[]): string | null =>
  nombres.find(nombre => REVISAN_CIFRADO.test(nombre)) ?? null;
