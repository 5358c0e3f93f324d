// Los errores que la página deja en su consola, en una frase y con su lugar.
import type { Datos } from './navegador/protocolo.ts';

/** El error de un suceso del navegador, o null si no cuenta ninguno. */
export function errorDeConsola(
  metodo: string,
  datos: Datos,
): { mensaje: string; donde: string } | null {
  const en = (mensaje: string, url = '', renglon = 0) => ({
    mensaje,
    donde: `${url.split('/').at(-1) ?? ''}:${renglon + 1}`,
  });
  if (metodo === 'Runtime.exceptionThrown') {
    const { exception, text, url, lineNumber } = datos.exceptionDetails;
    return en(exception?.description ?? text, url, lineNumber);
  }
  if (metodo === 'Runtime.consoleAPICalled' && datos.type === 'error') {
    const { url, lineNumber } = datos.stackTrace?.callFrames?.[0] ?? {};
    const texto = datos.args.map((a: Datos) => a.value ?? a.description ?? '').join(' ');
    return en(texto, url, lineNumber);
  }
  // Lo que el navegador cuenta de lo que él mismo no dejó hacer no es una falla de la página.
  if (metodo !== 'Log.entryAdded' || datos.entry.source === 'intervention') return null;
  if (datos.entry.level === 'error')
    return en(datos.entry.text, datos.entry.url, datos.entry.lineNumber);
  return null;
}
