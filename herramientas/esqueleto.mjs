// Junta el esqueleto de la página. En un renglón suyo:
//   <!-- pieza: chat.html -->                       pone ese archivo
//   <!-- pieza: seccion.html clave="notas" … -->    y cambia cada {clave} por su valor
//   <!-- carpeta: hojas -->                         pone todos los de esa carpeta, en orden
// Un archivo que empieza con <!-- dentro de: hoja.html … --> va en el {cuerpo} de ese otro.
//
// Lo de un tema vive con él: «secciones/sat.html» es `app/fuentes/sat/renderer/secciones/sat.html`.
import { readdirSync, readFileSync } from 'node:fs';
import { join, sep } from 'node:path';

const valores = texto =>
  Object.fromEntries([...texto.matchAll(/(\w+)="([^"]*)"/g)].map(([, nombre, v]) => [nombre, v]));

/** Dónde está cada pedazo: en el esqueleto o en la carpeta `renderer` de su tema. */
function pedazosDe(casa) {
  const pedazos = new Map();
  const juntar = carpeta => {
    const suyos = readdirSync(carpeta, { recursive: true }).filter(ruta => ruta.endsWith('.html'));
    for (const suyo of suyos) {
      const ruta = suyo.replaceAll(sep, '/');
      if (pedazos.has(ruta)) throw new Error(`Hay dos «${ruta}» en la página`);
      pedazos.set(ruta, join(carpeta, suyo));
    }
  };
  juntar(casa);
  const app = join(casa, '..', '..', '..');
  for (const barrio of carpetasDe(app))
    for (const tema of carpetasDe(join(app, barrio)))
      if (barrio !== 'casa' && carpetasDe(join(app, barrio, tema)).includes('renderer'))
        juntar(join(app, barrio, tema, 'renderer'));
  return pedazos;
}

const carpetasDe = ruta =>
  readdirSync(ruta, { withFileTypes: true }).flatMap(una => (una.isDirectory() ? [una.name] : []));

export function armarEsqueleto(casa) {
  const pedazos = pedazosDe(casa);

  function leer(ruta, datos = {}) {
    const lugar = pedazos.get(ruta);
    if (!lugar) throw new Error(`La página pide «${ruta}», que no está`);
    const texto = readFileSync(lugar, 'utf8');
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
            : [...pedazos.keys()].filter(ruta => ruta.startsWith(`${cual}/`)).sort();
        return rutas.map(r => sangrar(leer(r, valores(suyos)), margen)).join('\n');
      })
      .replace(/^([ \t]*)\{cuerpo\}\n/gm, (_, margen) =>
        datos.cuerpo ? `${sangrar(datos.cuerpo, margen)}\n` : '',
      )
      // {id|nombre} es el id o, si no se dijo, el nombre.
      .replace(/\{(\w+)(?:\|(\w+))?\}/g, (_, uno, otro) => datos[uno] ?? datos[otro] ?? '');

  return leer('index.html');
}
