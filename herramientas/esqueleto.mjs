// Junta el esqueleto de la página: index.html llama a sus pedazos con <!-- pieza: ruta --> o con
// <!-- carpeta: nombre --> (todos los de esa carpeta, en orden).
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

export function armarEsqueleto(casa) {
  const leer = ruta =>
    readFileSync(join(casa, ruta), 'utf8').replace(
      /^([ \t]*)<!-- (pieza|carpeta): (\S+) -->$/gm,
      (_, margen, que, cual) => {
        const rutas =
          que === 'pieza'
            ? [cual]
            : readdirSync(join(casa, cual))
                .sort()
                .map(n => `${cual}/${n}`);
        return rutas
          .map(r =>
            leer(r)
              .trimEnd()
              .replace(/^(?=.)/gm, margen),
          )
          .join('\n');
      },
    );
  return leer('index.html');
}
