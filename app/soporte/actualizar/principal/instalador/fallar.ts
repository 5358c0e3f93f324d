/** Lo que salió mal, con el código con el que se cuenta. */
export function fallar(code: string, mensaje: string): never {
  throw Object.assign(new Error(mensaje), { code });
}
