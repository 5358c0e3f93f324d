// Arma el objeto `varemo` que la página ve, a partir de la tabla del puente. Corre antes que
// cualquier guion de la página, con el hilo que le da el escritorio.
import { faseDeLaHora } from '../../cimientos/marco/comun/cielo.ts';
import { armarPuente, type Hilo } from '../../cimientos/puente/renderer/armar_puente.ts';
import { PUENTE } from '../comun/puente.ts';

declare const escritorio: Hilo;

Object.defineProperty(globalThis, 'varemo', {
  value: armarPuente(PUENTE, escritorio),
  enumerable: true,
});

// El cielo se pinta cuando corre el guion de la página. De noche, ya el primer cuadro sale oscuro.
if (faseDeLaHora(new Date().getHours()) === 'noche') {
  const vigia = new MutationObserver(() => {
    const app = document.querySelector('#app');
    if (!app) return;
    app.classList.add('dark');
    vigia.disconnect();
  });
  vigia.observe(document, { childList: true, subtree: true });
}
