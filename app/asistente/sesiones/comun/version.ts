/** La versión que haya en lo que contesta `claude --version`. */
export const versionDe = (salida: unknown): string | null =>
  /\d{1,4}\.\d{1,4}\.\d{1,4}/.exec(String(salida ?? ''))?.[0] ?? null;
