// Lo que el escritorio prepara en cada página antes de que ella corra.
import { ponerCaja } from './caja.ts';
import { type Canal, crearHilo } from './canal.ts';
import { ponerMenu } from './menu.ts';
import { ponerTeclas } from './teclas.ts';

export function iniciar(salida: string, entrada: string): Canal {
  const hilo = crearHilo(salida, entrada);
  ponerTeclas(hilo);
  ponerCaja(hilo);
  ponerMenu(hilo);

  // El navegador sólo avisa que se quiere cerrar si la página lo detiene, y entonces enseña una caja suya:
  // se le detiene sólo cuando hay algo que preguntar.
  let detiene = true;
  hilo.alSuyo('detener', (si: boolean) => {
    detiene = si;
  });
  addEventListener('beforeunload', e => detiene && e.preventDefault());
  // La página no se va a ningún otro lado, ni por una liga ni por un guion.
  (globalThis as unknown as { navigation?: EventTarget }).navigation?.addEventListener(
    'navigate',
    e => {
      const ida = e as Event & { hashChange: boolean };
      if (!ida.hashChange) ida.preventDefault();
    },
  );
  // Ni abre otras ventanas.
  Object.defineProperty(globalThis, 'open', { value: () => null });
  addEventListener('click', e => {
    const liga = e.composedPath().find(n => n instanceof HTMLAnchorElement);
    if (liga && !liga.getAttribute('href')?.startsWith('#')) e.preventDefault();
  });
  addEventListener('focus', () => hilo.suyo('enfoco'));
  let ultimo = '';
  const decirLugar = () => {
    const lugar = { x: screenX, y: screenY, ancho: outerWidth, alto: outerHeight };
    if (JSON.stringify(lugar) === ultimo) return;
    ultimo = JSON.stringify(lugar);
    hilo.suyo('lugar', lugar);
  };
  // Mover una ventana no avisa: se nota cuando la persona vuelve a ella.
  let espera = 0;
  for (const suceso of ['resize', 'focus', 'load'])
    addEventListener(suceso, () => {
      clearTimeout(espera);
      espera = setTimeout(decirLugar, 250) as unknown as number;
    });
  document.addEventListener('mouseenter', decirLugar);
  return { pedir: hilo.pedir, mandar: hilo.mandar, al: hilo.al, rutaDe: hilo.rutaDe };
}
