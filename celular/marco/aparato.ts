// En qué se abrió la página.
const DE_IPHONE = /iPhone|iPad|iPod/;
export const esIphone = (): boolean => DE_IPHONE.test(navigator.userAgent);

/** Se abrió desde la pantalla de inicio, y no en una pestaña. */
export const instalada = (): boolean =>
  matchMedia('(display-mode: standalone)').matches ||
  (navigator as { standalone?: boolean }).standalone === true;
