// Las estrellas y la lluvia: cada una es un solo dibujo quieto, del tamaño de la ventana.
import type { Estrella, Gota } from '../comun/piezas_cielo.ts';

/** El dibujo como imagen de fondo; sin paréntesis ni comillas que corten el estilo. */
function comoFondo(dibujo: string, ancho: number, alto: number): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${ancho} ${alto}" preserveAspectRatio="xMidYMid slice">${dibujo}</svg>`;
  const seguro = encodeURIComponent(svg).replace(
    /[()']/g,
    c => `%${c.charCodeAt(0).toString(16).toUpperCase()}`,
  );
  return `url("data:image/svg+xml,${seguro}")`;
}

const entero = (medida: number, siFalta: number) => Math.max(1, Math.round(medida || siFalta));

export function dibujoDeEstrellas(estrellas: readonly Estrella[], w: number, h: number): string {
  const [ancho, alto] = [entero(w, 1280), entero(h, 840)];
  const una = ({ x, y, tamano, opacidad }: Estrella) => {
    const lugar = `cx="${((ancho * x) / 100).toFixed(1)}" cy="${((alto * y) / 100).toFixed(1)}"`;
    return `<g opacity="${opacidad.toFixed(2)}"><circle ${lugar} r="${(tamano / 2 + 2.5).toFixed(1)}" fill="url(#h)"/><circle ${lugar} r="${(tamano / 2).toFixed(2)}" fill="#fff"/></g>`;
  };
  const halo =
    '<radialGradient id="h"><stop stop-color="#C8D7FF" stop-opacity=".3"/><stop offset="1" stop-color="#C8D7FF" stop-opacity="0"/></radialGradient>';
  return comoFondo(halo + estrellas.map(una).join(''), ancho, alto);
}

const INCLINACION = (12 * Math.PI) / 180;

export function dibujoDeLluvia(gotas: readonly Gota[], w: number, h: number): string {
  const [ancho, alto] = [entero(w, 1280), entero(h, 840)];
  const una = ({ x, largo, opacidad, caida }: Gota, i: number) => {
    const y = (alto * caida) / 100;
    const cx = (ancho * x) / 100 + 0.75 - 0.12 * y;
    const cy = -0.15 * alto + y + largo / 2;
    const dx = (Math.sin(INCLINACION) * largo) / 2;
    const dy = (Math.cos(INCLINACION) * largo) / 2;
    const [x1, y1, x2, y2] = [cx + dx, cy - dy, cx - dx, cy + dy].map(n => n.toFixed(1));
    // Cada gota con su degradado: el de una línea sola no se puede medir por su caja.
    return `<linearGradient id="g${i}" gradientUnits="userSpaceOnUse" x1="${x1}" y1="${y1}" x2="${x2}" y2="${y2}"><stop stop-color="#E1E9FF" stop-opacity="0"/><stop offset="1" stop-color="#E1E9FF" stop-opacity=".8"/></linearGradient><path d="M${x1} ${y1}L${x2} ${y2}" stroke="url(#g${i})" opacity="${opacidad.toFixed(2)}"/>`;
  };
  const lineas = gotas.map(una).join('');
  return comoFondo(`<g stroke-width="1.5" stroke-linecap="round">${lineas}</g>`, ancho, alto);
}
