// Los dibujos de los iconos, en un cuadro de 24 por 24. Una idea tiene un solo icono en toda la
// aplicación; el comentario dice cuál cuando el nombre no basta.

const HOJA =
  '<path d="M13.5 3.5H8A2.5 2.5 0 0 0 5.5 6v12A2.5 2.5 0 0 0 8 20.5h8a2.5 2.5 0 0 0 2.5-2.5V8.5zM13.5 3.5v5h5"/>';
/**
 * The ring shared by `pregunta`, `avance`, `pausa`, `reloj`, `cuenta` and `honorarios`. It runs
 * from 3.5 to 20.5 on both axes, and the stroke of 2 set by `svg()` adds 1 on each side, so it
 * paints from 2.5 to 21.5 and stays inside the 24 square. It has no fill or stroke of its own:
 * both come from the `<svg>` around it, which leaves the middle empty for the marks each icon
 * adds. A smaller radius would bring the line closer to those marks in all six.
 */
const CIRCULO = '<circle cx="12" cy="12" r="8.5"/>';
/**
 * `calendario` uses it as it is and `agenda` writes two lines on it, at y 14 and y 17. Those lines
 * need the space under the bar at 10.5 to stay empty: counting strokes, the bar ends at 11.5 and
 * the bottom edge begins at 19.5. The two short strokes at x 8.5 and 15.5 go from y 3.5 to 7.5, so
 * they cross the top edge at 5.5. Anything added here shows up in both icons.
 */
const MES =
  '<rect x="4" y="5.5" width="16" height="15" rx="3"/><path d="M8.5 3.5v4M15.5 3.5v4M4 10.5h16"/>';
/**
 * Only the body of the lock, from y 11 to 20.5; the shackle is added by each icon and is what
 * tells them apart. In both it leaves from x 8 at y 11, right on the top edge. In `candado` the
 * arc ends in the air at about (15.6, 5.8), so it looks open; in `sellado` it reaches x 16 and
 * comes down to y 11 again, so it looks closed. If the body moves, both shackles must move with it
 * or they come loose.
 */
const CERROJO = '<rect x="5" y="11" width="14" height="9.5" rx="2.5"/>';
/**
 * The path isn't closed on purpose of shape: it starts at (7, 16.5) and ends at (17.5, 16.5),
 * leaving the bottom open. Through that gap passes the shaft that `bajar` and `respaldo` draw at x
 * 12, between y 11.5 and 20. They differ in the head: `bajar` has its point low, at y 20.2, and
 * `respaldo` has it high, at y 11.3. A closing `z` would draw a line across the shaft in both.
 */
const NUBE = '<path d="M7 16.5a4.3 4.3 0 0 1-.4-8.6 5.7 5.7 0 0 1 10.9 1.2 3.8 3.8 0 0 1 0 7.4"/>';

/**
 * Each value is only the inside of an icon; `svg()` adds the frame, colour and stroke. `dibujo`
 * parses them all in one string and pairs names with elements by position, so an unclosed tag
 * could shift the drawings of the names after it. The type accepts any string as a key, so a
 * misspelt name in `SECCIONES` compiles and that section simply gets no icon. Segments such as
 * `h.01` are dots: the round caps make them as wide as the stroke, 2 normally and 3 where `lista`
 * and `etiqueta` set it.
 */
export const TRAZOS: Readonly<Record<string, string>> = {
  /** Lo que se compara con los papeles del equipo. */
  lado: '<rect x="3.5" y="4" width="7" height="16" rx="2.5"/><rect x="13.5" y="4" width="7" height="16" rx="2.5"/>',
  lista:
    '<path d="M9 6h11.5M9 12h11.5M9 18h11.5"/><path stroke-width="3" d="M4.3 6h.01M4.3 12h.01M4.3 18h.01"/>',
  /** Abierto: lo que más destraba. */
  candado: `${CERROJO}<path d="M8 11V7.5a4 4 0 0 1 7.6-1.7"/>`,
  lugar:
    '<path d="M12 21c4.2-4.4 6.5-7.9 6.5-11.2a6.5 6.5 0 0 0-13 0C5.5 13.1 7.8 16.6 12 21z"/><circle cx="12" cy="9.8" r="2.3"/>',
  calendario: MES,
  agenda: `${MES}<path d="M8 14h8M8 17h4"/>`,
  lapiz: '<path d="M14.8 4.7l4.5 4.5L8.7 19.8l-5.2.7.7-5.2zM12 7.5l4.5 4.5"/>',
  espera:
    '<path d="M6.5 3.5h11M6.5 20.5h11M8 3.5c0 4.5 4 5.5 4 8.5s-4 4-4 8.5M16 3.5c0 4.5-4 5.5-4 8.5s4 4 4 8.5"/>',
  revisar: `${HOJA}<path d="M9 14.3l2.2 2.2 3.9-4.2"/>`,
  pregunta: `${CIRCULO}<path d="M9.5 9.6a2.5 2.5 0 1 1 3.7 2.2c-.8.4-1.2 1-1.2 1.8M12 16.7h.01"/>`,
  sobre:
    '<rect x="3.5" y="5.5" width="17" height="13" rx="3"/><path d="M4.5 7.7l7.5 5.3 7.5-5.3"/>',
  equipo:
    '<circle cx="9" cy="8" r="3.3"/><path d="M3 19.5c0-3.4 2.6-5.5 6-5.5s6 2.1 6 5.5M15.6 4.9a3.3 3.3 0 0 1 0 6.2M17.6 14.4c2.1.7 3.4 2.5 3.4 5.1"/>',
  ficha:
    '<rect x="3" y="5" width="18" height="14" rx="3"/><circle cx="8.5" cy="10.3" r="1.7"/><path d="M5.9 15.4c.3-1.3 1.3-1.9 2.6-1.9s2.3.6 2.6 1.9M14.5 10.3H18M14.5 14H18"/>',
  firma:
    '<path d="M3.5 20.3h17M4 15.8c3-1.2 6.6-7 6-10.1-.4-1.8-2.5-1-2.7 1.6-.3 3.6 1.1 7.7 3 7.7 1.6 0 2-3.3 3.2-3.3 1 0 .6 2.5 1.9 2.5.9 0 1.3-1 2-1s1 .8 2.6.8"/>',
  documento: `${HOJA}<path d="M9 13h6M9 16.5h3.5"/>`,
  nota: '<path d="M20 14V7a3 3 0 0 0-3-3H7a3 3 0 0 0-3 3v10a3 3 0 0 0 3 3h7zM20 14h-3a3 3 0 0 0-3 3v3M8 9h8M8 13h3.5"/>',
  /** Todo lo que se decide a distancia. */
  celular: '<rect x="6.5" y="3" width="11" height="18" rx="3"/><path d="M11 17.8h2"/>',
  /** Lo que se le escribe a Varemo. */
  comentario:
    '<path d="M6.5 4.5h11A2.5 2.5 0 0 1 20 7v7a2.5 2.5 0 0 1-2.5 2.5H12l-4.5 4v-4h-1A2.5 2.5 0 0 1 4 14V7a2.5 2.5 0 0 1 2.5-2.5z"/>',
  aviso:
    '<path d="M10.3 4.8L3.4 17a2 2 0 0 0 1.7 3h13.8a2 2 0 0 0 1.7-3L13.7 4.8a2 2 0 0 0-3.4 0zM12 9.5v4M12 16.6h.01"/>',
  mejora: '<path d="M3.5 17l6-6 4 4 7-7.5M15 7.5h5.5V13"/>',
  medidor: '<path d="M5.6 18.8a9 9 0 1 1 12.8 0M12 13l3.8-4"/>',
  programa:
    '<rect x="5" y="5" width="14" height="16" rx="3"/><path d="M9 5a2 2 0 0 1 2-2h2a2 2 0 0 1 2 2v1.5H9zM9 12h6M9 16h3.5"/>',
  llego:
    '<path d="M12 3v8M8.8 8l3.2 3.2L15.2 8M4 14h4l1.5 2.5h5L16 14h4v3a3.3 3.3 0 0 1-3.3 3.3H7.3A3.3 3.3 0 0 1 4 17z"/>',
  pasos:
    '<path d="M3.5 6l1.4 1.4L7.5 4.8M3.5 12l1.4 1.4 2.6-2.6M3.5 18l1.4 1.4 2.6-2.6M11.5 6h9M11.5 12h9M11.5 18h9"/>',
  balanza:
    '<path d="M12 4v16M8 20h8M5.5 7h13M5.5 7L3 13.5a2.9 2.9 0 0 0 5 0zM18.5 7L16 13.5a2.9 2.9 0 0 0 5 0z"/>',
  corregir: '<path d="M14.5 3.8l3.7 3.7-9 9-4.6.9.9-4.6zM4 20.5h16"/>',
  avance: `${CIRCULO}<path fill="currentColor" stroke-width="1" d="M12 7.5v9a4.5 4.5 0 0 0 0-9z"/>`,
  ahora: '<path d="M3 12h4l2.5-6.5 4.5 13L16.5 12H21"/>',
  pausa: `${CIRCULO}<path d="M10 9v6M14 9v6"/>`,
  red: '<path d="M3.5 9.5a12.5 12.5 0 0 1 17 0M6.7 13a8 8 0 0 1 10.6 0M9.8 16.3a3.5 3.5 0 0 1 4.4 0M12 19.5h.01"/>',
  pila: '<rect x="3" y="7.5" width="15.5" height="9" rx="2.8"/><path d="M21.3 10.8v2.4M7 11v2M10.8 11v2"/>',
  reloj: `${CIRCULO}<path d="M12 7.3V12l3.2 2"/>`,
  ojo: '<path d="M2.8 12c2-4.2 5.3-6.5 9.2-6.5s7.2 2.3 9.2 6.5c-2 4.2-5.3 6.5-9.2 6.5S4.8 16.2 2.8 12z"/><circle cx="12" cy="12" r="2.8"/>',
  carpeta:
    '<path d="M3.5 17V7A2.5 2.5 0 0 1 6 4.5h3.2c.7 0 1.3.3 1.8.8l1.2 1.2H18A2.5 2.5 0 0 1 20.5 9v8a2.5 2.5 0 0 1-2.5 2.5H6A2.5 2.5 0 0 1 3.5 17z"/>',
  memoria:
    '<rect x="6.5" y="6.5" width="11" height="11" rx="2.5"/><path d="M10 3v3.5M14 3v3.5M10 17.5V21M14 17.5V21M3 10h3.5M3 14h3.5M17.5 10H21M17.5 14H21"/>',
  preparar:
    '<rect x="4" y="4" width="16" height="16" rx="4"/><path d="M8.3 12.3l2.6 2.6 4.9-5.3"/>',
  materialidad: '<path d="M4 20.5h16M7 17v-4M12 17V5M17 17V9"/>',
  /** Cerrado: lo que ya no se puede cambiar o leer. */
  sellado: `${CERROJO}<path d="M8 11V7.5a4 4 0 0 1 8 0V11"/>`,
  liga: '<path d="M10 14a4 4 0 0 0 5.7 0l3.2-3.2a4 4 0 0 0-5.7-5.7L12 6.3M14 10a4 4 0 0 0-5.7 0l-3.2 3.2a4 4 0 0 0 5.7 5.7l1.2-1.2"/>',
  sello:
    '<path d="M18.8 14.8A3.1 3.1 0 0 1 14.8 18.8A3.1 3.1 0 0 1 9.2 18.8A3.1 3.1 0 0 1 5.2 14.8A3.1 3.1 0 0 1 5.2 9.2A3.1 3.1 0 0 1 9.2 5.2A3.1 3.1 0 0 1 14.8 5.2A3.1 3.1 0 0 1 18.8 9.2A3.1 3.1 0 0 1 18.8 14.8z"/><path d="M9 12.2l2.1 2.1 3.9-4.2"/>',
  reintentar: '<path d="M19.5 12a7.5 7.5 0 1 1-2.4-5.5M19.8 3.3v4h-4M12 8.5v3.8M12 15.4h.01"/>',
  terminal:
    '<rect x="3" y="4.5" width="18" height="15" rx="3"/><path d="M7 9.5l2.8 2.5L7 14.5M12.5 15h4"/>',
  compu: '<rect x="3" y="4" width="18" height="12" rx="2.8"/><path d="M12 16v4M8 20h8"/>',
  campana:
    '<path d="M5.5 16.5c1.4-1.2 1.8-2.8 1.8-6a4.7 4.7 0 0 1 9.4 0c0 3.2.4 4.8 1.8 6zM10.3 20a2 2 0 0 0 3.4 0M12 3.3v2.3"/>',
  cuenta: `${CIRCULO}<circle cx="12" cy="10" r="2.8"/><path d="M6.8 18c.8-2.2 2.7-3.3 5.2-3.3s4.4 1.1 5.2 3.3"/>`,
  encargado:
    '<circle cx="9.5" cy="8" r="3.5"/><path d="M3 20c0-3.7 2.7-6 6.5-6 1.5 0 2.8.3 3.9 1M15 18.3l2.1 2.1 4-4.4"/>',
  gafete:
    '<rect x="5" y="6" width="14" height="15" rx="3"/><path d="M10 6V3.5h4V6M8.8 17.5c.5-1.4 1.6-2.1 3.2-2.1s2.7.7 3.2 2.1"/><circle cx="12" cy="11.8" r="1.9"/>',
  noche: '<path d="M20 14.3A8.3 8.3 0 0 1 9.7 4a8.4 8.4 0 1 0 10.3 10.3z"/>',
  copia:
    '<rect x="8.5" y="8.5" width="12" height="12" rx="3"/><path d="M15.5 8.5v-2a3 3 0 0 0-3-3h-6a3 3 0 0 0-3 3v6a3 3 0 0 0 3 3h2"/>',
  cronometro:
    '<circle cx="12" cy="13.5" r="7.5"/><path d="M12 13.5V9.7M9.5 2.8h5M18 6.3l1.2 1.2"/>',
  honorarios: `${CIRCULO}<path d="M14.6 9.6c-.4-1-1.3-1.5-2.6-1.5-1.5 0-2.5.7-2.5 1.9 0 2.7 5.2 1.4 5.2 4.1 0 1.2-1.1 2-2.7 2-1.4 0-2.4-.6-2.8-1.6M12 6.7v1.4M12 16.1v1.3"/>`,
  etiqueta:
    '<path d="M3.5 11.2V6A2.5 2.5 0 0 1 6 3.5h5.2c.7 0 1.3.3 1.8.7l7 7a2.5 2.5 0 0 1 0 3.6L14.8 20a2.5 2.5 0 0 1-3.6 0l-7-7c-.4-.5-.7-1.1-.7-1.8z"/><path stroke-width="3" d="M8.2 8.2h.01"/>',
  escudo:
    '<path d="M12 3.2l7 2.6v5.4c0 4.6-2.8 7.9-7 9.6-4.2-1.7-7-5-7-9.6V5.8zM8.8 11.8l2.3 2.3 4.2-4.5"/>',
  /** El giro de la empresa. */
  edificio:
    '<rect x="5.5" y="3.5" width="13" height="17" rx="2.5"/><path d="M9.7 8h.01M14.3 8h.01M9.7 12h.01M14.3 12h.01M10.3 20.5v-4h3.4v4"/>',
  despacho: '<path d="M3.5 9.5L12 4l8.5 5.5zM6.5 9.5v7M12 9.5v7M17.5 9.5v7M3.5 20h17"/>',
  bajar: `${NUBE}<path d="M12 11.5V20M9 17.2l3 3 3-3"/>`,
  capacitacion:
    '<path d="M12 5L2.5 9.5 12 14l9.5-4.5zM6.5 11.5v4.3c0 1.3 2.5 2.7 5.5 2.7s5.5-1.4 5.5-2.7v-4.3M21.5 9.5V15"/>',
  caja: '<path d="M4 7.8l8-4 8 4v8.4l-8 4-8-4zM4 7.8l8 4 8-4M12 11.8v8.4"/>',
  conteo:
    '<rect x="4.5" y="3.5" width="15" height="17" rx="3"/><path d="M7.8 9l1.2 1.2L11.2 8M7.8 15l1.2 1.2 2.2-2.2M14.3 9.2h1.9M14.3 15.2h1.9"/>',
  compus:
    '<rect x="2.5" y="4" width="8.5" height="6.5" rx="2"/><rect x="13" y="13.5" width="8.5" height="6.5" rx="2"/><path d="M14.5 6.5H17a2 2 0 0 1 2 2v2M17.2 8.9L19 10.7l1.8-1.8M9.5 17.5H7a2 2 0 0 1-2-2v-2M3.2 15.1L5 13.3l1.8 1.8"/>',
  grupo:
    '<rect x="9" y="3.5" width="6" height="5" rx="1.7"/><rect x="3" y="15.5" width="6" height="5" rx="1.7"/><rect x="15" y="15.5" width="6" height="5" rx="1.7"/><path d="M12 8.5v3.5M6 15.5V12h12v3.5"/>',
  respaldo: `${NUBE}<path d="M12 20v-8.5M9 14.3l3-3 3 3"/>`,
  /** Las leyes y las normas. */
  libro:
    '<path d="M12 6.5c-1.8-1.3-4.5-2-8.5-2V18c4 0 6.7.7 8.5 2 1.8-1.3 4.5-2 8.5-2V4.5c-4 0-6.7.7-8.5 2zM12 6.5V20"/>',
  /** Cómo se ve la aplicación. */
  sol: '<circle cx="12" cy="12" r="4"/><path d="M12 3v1.5M12 19.5V21M3 12h1.5M19.5 12H21M5.6 5.6l1.1 1.1M17.3 17.3l1.1 1.1M5.6 18.4l1.1-1.1M17.3 6.7l1.1-1.1"/>',
  /** El modo tutor. */
  foco: '<path d="M9 16.5c0-1.6-3-3-3-6.5a6 6 0 0 1 12 0c0 3.5-3 4.9-3 6.5zM9.8 20h4.4"/>',
};
