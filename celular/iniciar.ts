// La página del celular: abre cerrada, se abre con el bloqueo del celular, y se cierra sola. Aquí va sólo la primera
// pantalla; lo demás (`adentro.ts`) llega mientras la persona la ve.
import { poner as ponerIconos } from '../app/cimientos/piezas/renderer/iconos/iconos.ts';
import { $ } from '../app/cimientos/piezas/renderer/nodo.ts';
import { pintarCielo, seguirLaHora } from './marco/cielo.ts';
import { prepararPantallas } from './marco/pantallas.ts';
import type { RegistroDeEjemplo } from './nube/de_ejemplo.ts';
import { CON_CONTEOS, leer, todos } from './nube/guardado.ts';
import { cerrar, prepararBloqueo } from './pantallas/bloqueo.ts';
import { inicio, prepararInicio } from './pantallas/inicio.ts';

async function deVerdad(): Promise<void> {
  const suyo = await leer('emparejado', 'yo').catch(() => undefined);
  if (suyo) cerrar(async () => (await adentro).entrarCon(suyo));
  else {
    const esperan = await todos('porMandar').catch(() => []);
    inicio(esperan.some(({ de }) => de) ? CON_CONTEOS : '');
  }
  $('#emparejar-boton')!.addEventListener('click', async () => (await adentro).escanear());
  await navigator.serviceWorker?.register('sin_red.js').catch(() => {});
}

pintarCielo();
prepararPantallas();
prepararInicio();
prepararBloqueo();
const ejemplo = new URLSearchParams(location.search).has('ejemplo');
if (ejemplo) inicio();
else void deVerdad();
ponerIconos(document);
seguirLaHora();

/** Ya se ve lo primero; una página que no está a la vista no pinta, y tampoco tiene prisa. */
const yaSeVe = new Promise<void>(listo => {
  requestAnimationFrame(() => setTimeout(listo));
  setTimeout(listo, 500);
});
const adentro = (ejemplo ? Promise.resolve() : yaSeVe).then(() => import('./adentro.ts'));
if (ejemplo)
  // Con qué la maneja quien la fotografía.
  Object.assign(globalThis, {
    varemoEjemplo: async (registro: RegistroDeEjemplo) => (await adentro).conEjemplo(registro),
  });
