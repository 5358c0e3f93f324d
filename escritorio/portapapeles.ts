// El portapapeles del sistema, a través de la ventana: es la única que lo alcanza en todos lados.
import type { Portapapeles, Ventana } from './tipos.ts';

export function portapapeles(ventana: () => Ventana | null): Portapapeles {
  const en = <T>(expresion: string): Promise<T> => {
    const v = ventana();
    return v ? v.evaluar<T>(expresion) : Promise.reject(new Error('No hay ventana.'));
  };
  return {
    escribir: ({ texto, html }) =>
      en(`navigator.clipboard.write([new ClipboardItem({
        'text/plain': new Blob([${JSON.stringify(texto)}], { type: 'text/plain' }),
        ${html === undefined ? '' : `'text/html': new Blob([${JSON.stringify(html)}], { type: 'text/html' }),`}
      })])`),
    leerTexto: () => en('navigator.clipboard.readText()'),
    async leerImagen() {
      const datos = await en<string | null>(`(async () => {
        for (const cosa of await navigator.clipboard.read()) {
          if (!cosa.types.includes('image/png')) continue;
          const octetos = new Uint8Array(await (await cosa.getType('image/png')).arrayBuffer());
          let texto = '';
          for (let i = 0; i < octetos.length; i += 32768) texto += String.fromCharCode(...octetos.subarray(i, i + 32768));
          return btoa(texto);
        }
        return null;
      })()`);
      return datos === null ? null : Buffer.from(datos, 'base64');
    },
  };
}
