// La hoja de contactos: todas las fotos de la corrida con lo que se halló en cada una, de un vistazo.
import type { Hallazgos } from './hallazgos.ts';
import type { Tomada } from './repartir.ts';
import { type Cielo, esFalla } from './resumen.ts';

const ESTILO = `
:root { color-scheme: light dark; font: 15px/1.5 system-ui, sans-serif; }
body { margin: 0; padding: 24px; }
h1 { font-size: 22px; }
h2 { font-size: 17px; margin: 36px 0 8px; }
section { display: grid; gap: 20px; grid-template-columns: repeat(4, 1fr); }
@media (width < 1300px) { section { grid-template-columns: 1fr 1fr; } }
figure { margin: 0; }
img { aspect-ratio: 1280 / 840; border-radius: 8px; display: block; object-fit: contain; width: 100%; }
figcaption { padding: 6px 2px; }
ul { margin: 0; padding-left: 18px; }
li { overflow-wrap: anywhere; }
.mal { color: light-dark(#b3261e, #ff9a90); }
label { float: right; }
body:has(#malas:checked) :is(figure, .escena):not(:has(.mal, .nota)) { display: none; }
`;

const DICE: Record<Cielo, string> = { dia: 'de día', noche: 'de noche' };

const ENTIDADES: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escrito = (texto: string): string => texto.replace(/[&<>"]/g, letra => ENTIDADES[letra]!);

const lista = (renglones: readonly string[], clase: string): string =>
  renglones.length
    ? `<ul class="${clase}">${renglones.map(r => `<li>${escrito(r)}</li>`).join('')}</ul>`
    : '';

const frases = ({ colores: _, orden, forma, ...fallas }: Hallazgos) => ({
  fallas: Object.values(fallas).flat(),
  notas: [...orden, ...forma],
});

export function contactos(tomadas: readonly Tomada[]): string {
  const cuerpo = tomadas.map(({ escena, fotos: suyas, renglones }) => {
    // Una tras otra, la misma pantalla de día y de noche.
    const unas = new Map(suyas.map(foto => [`${foto.nombre} ${foto.cielo}`, foto]));
    const nombres = [...new Set(suyas.map(({ nombre }) => nombre))];
    const fotos = nombres.flatMap(nombre =>
      (Object.keys(DICE) as Cielo[]).flatMap(cielo => {
        const foto = unas.get(`${nombre} ${cielo}`);
        if (!foto) return [];
        const archivo = `${cielo}-${nombre}.png`;
        const { fallas, notas } = frases(foto.hallazgos);
        return [
          `<figure><a href="${archivo}"><img src="${archivo}" alt="" loading="lazy"></a>` +
            `<figcaption><b>${escrito(nombre)}</b> · ${DICE[cielo]}${lista(fallas, 'mal')}${lista(notas, 'nota')}</figcaption></figure>`,
        ];
      }),
    );
    const malos = renglones.filter(esFalla);
    return `<div class="escena"><h2>${escrito(escena)}</h2>${lista(malos, 'mal')}<section>${fotos.join('')}</section></div>`;
  });
  return `<!doctype html><html lang="es"><meta charset="utf-8"><title>Varemo en fotos</title><style>${ESTILO}</style>
<label><input type="checkbox" id="malas"> Sólo donde se halló algo</label><h1>Varemo en fotos</h1>${cuerpo.join('\n')}</html>\n`;
}
