// La ventana que se ve desde el primer instante: «Abriendo Varemo…» sobre el cielo de la hora. No
// carga nada, ni un guion ni un archivo: su página entera va en su dirección.
import type { Escritorio, Lugar, Ventana } from '../../../../escritorio/tipos.ts';
import { CIELOS, degradado, faseDeLaHora, fondoDelCielo } from '../../marco/comun/cielo.ts';
import { medidas } from './medidas.ts';

export const TEXTO = 'Abriendo Varemo…';

/** Los mismos tonos del vidrio de la página, de día y de noche. */
const DIA = {
  vidrio: 'rgba(255,255,255,.5), rgba(255,255,255,.26)',
  aro: 'rgba(255,255,255,.92)',
  tinta: 'rgba(10,11,14,.7)',
  pista: 'rgba(10,11,14,.12)',
  acento: '#3563F0',
  sombra: '0 12px 40px rgba(20,40,80,.18)',
};
const NOCHE: typeof DIA = {
  vidrio: 'rgba(16,18,30,.52), rgba(16,18,30,.32)',
  aro: 'rgba(255,255,255,.44)',
  tinta: 'rgba(255,255,255,.76)',
  pista: 'rgba(255,255,255,.16)',
  acento: '#7C9BFF',
  sombra: '0 14px 48px rgba(0,0,0,.45)',
};

export function html(hora = new Date().getHours()): string {
  const fase = faseDeLaHora(hora);
  const tono = fase === 'noche' ? NOCHE : DIA;
  // El color va en la primera etiqueta: lo demás puede llegar después del primer cuadro.
  return `<!doctype html>
<html lang="es" translate="no" style="background: ${fondoDelCielo(hora)}">
<meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; style-src 'unsafe-inline'">
<title>Varemo</title>
<style>
html, body { height: 100%; margin: 0; overflow: hidden; }
body { display: grid; grid-template-rows: 52px minmax(0, 1fr); background: ${degradado(CIELOS.despejado[fase])};
  font: 550 13px/1.4 system-ui, -apple-system, "Segoe UI", sans-serif; color: ${tono.tinta};
  user-select: none; cursor: default; app-region: drag; }
main { display: grid; place-items: center; padding: 20px 28px 52px; }
p { display: flex; align-items: center; gap: 8px; margin: 0; padding: 8px 16px; border-radius: 999px;
  background: linear-gradient(150deg, ${tono.vidrio}); box-shadow: inset 0 1px 0 ${tono.aro}, ${tono.sombra}; }
svg { width: 15px; height: 15px; fill: none; stroke-width: 2.6; stroke-linecap: round; animation: gira 1s linear infinite; }
@keyframes gira { to { rotate: 1turn; } }
@keyframes late { from, to { opacity: .35; } 50% { opacity: 1; } }
@media (prefers-reduced-motion: reduce) { svg { animation: late 1.8s ease-in-out infinite; } }
</style>
<body><div></div><main><p role="status"><svg viewBox="0 0 20 20" aria-hidden="true"><circle cx="10" cy="10" r="7.5" stroke="${tono.pista}"/><path d="M10 2.5a7.5 7.5 0 0 1 7.5 7.5" stroke="${tono.acento}"/></svg>${TEXTO}</p></main></body>
</html>`;
}

export const direccion = (hora?: number): string =>
  `data:text/html;charset=utf-8,${encodeURIComponent(html(hora))}`;

interface Opciones {
  escritorio: Pick<Escritorio, 'abrirVentana' | 'areaDeTrabajo'>;
  hora?: number;
  zoom: number;
  /** La persona la cerró antes de que la aplicación abriera. */
  alCerrar: () => void;
}

export interface Abierta {
  ventana: Ventana;
  /** Lo que mide la pantalla; null si no se supo. La página no lo espera para empezar a cargar. */
  area: Promise<Lugar | null>;
}

export async function abrir(opciones: Opciones): Promise<Abierta> {
  const { escritorio, hora = new Date().getHours(), zoom, alCerrar } = opciones;
  const ventana = await escritorio.abrirVentana({
    ...medidas(null),
    titulo: 'Varemo',
    fondo: fondoDelCielo(hora),
    direccion: direccion(hora),
    zoom,
  });
  ventana.alCerrarse(alCerrar);
  return { ventana, area: caber(escritorio, ventana).catch(() => null) };
}

/** Hasta que hay ventana no se sabe cuánto mide la pantalla: si no cupo, se achica. */
async function caber(escritorio: Opciones['escritorio'], ventana: Ventana): Promise<Lugar | null> {
  const [area, lugar] = await Promise.all([escritorio.areaDeTrabajo(), ventana.lugar()]);
  if (!area) return null;
  const cabe =
    lugar.x + lugar.ancho <= area.x + area.ancho && lugar.y + lugar.alto <= area.y + area.alto;
  if (!cabe) await ventana.ponerTamano({ ...area, ...medidas(area) });
  return area;
}
