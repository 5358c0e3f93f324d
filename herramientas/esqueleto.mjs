// Junta el esqueleto de la página. En un renglón suyo:
//   <!-- pieza: chat.html -->                       pone ese archivo
//   <!-- pieza: seccion.html clave="notas" … -->    y cambia cada {clave} por su valor
//   <!-- carpeta: hojas -->                         pone todos los de esa carpeta, en orden
// Un archivo que empieza con <!-- dentro de: hoja.html … --> va en el {cuerpo} de ese otro.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

const valores = texto =>
  Object.fromEntries([...texto.matchAll(/(\w+)="([^"]*)"/g)].map(([, nombre, v]) => [nombre, v]));

export function armarEsqueleto(casa) {
  function leer(ruta, datos = {}) {
    const texto = readFileSync(join(casa, ruta), 'utf8');
    const [primero, molde, suyos] = /^<!-- dentro de: (\S+)(.*) -->\n/.exec(texto) ?? [];
    if (molde)
      return leer(molde, { ...valores(suyos), cuerpo: juntar(texto.slice(primero.length)) });
    return juntar(texto, datos);
  }

  const sangrar = (texto, margen) => texto.trimEnd().replace(/^(?=.)/gm, margen);

  const juntar = (texto, datos = {}) =>
    texto
      .replace(/^([ \t]*)<!-- (pieza|carpeta): (\S+)(.*) -->$/gm, (_, margen, que, cual, suyos) => {
        const rutas =
          que === 'pieza'
            ? [cual]
            : readdirSync(join(casa, cual))
                .sort()
                .map(nombre => `${cual}/${nombre}`);
        return rutas.map(r => sangrar(leer(r, valores(suyos)), margen)).join('\n');
      })
      .replace(/^([ \t]*)\{cuerpo\}\n/gm, (_, margen) =>
        datos.cuerpo ? `${sangrar(datos.cuerpo, margen)}\n` : '',
      )
      // {id|nombre} es el id o, si no se dijo, el nombre.
      .replace(/\{(\w+)(?:\|(\w+))?\}/g, (_, uno, otro) => datos[uno] ?? datos[otro] ?? '');

  return leer('index.html');
}
