// La página del celular: abre cerrada, se abre con el bloqueo del celular, y se cierra sola. Aquí va sólo la primera
// pantalla; lo demás (`adentro.ts`) llega mientras la persona la ve.
import { poner as ponerIconos } from '../app/cimientos/piezas/renderer/iconos/iconos.ts';
import { $ } from '../app/cimientos/piezas/renderer/nodo.ts';
import { pintarCielo, seguirLaHora } from './marco/cielo.ts';
import { prepararPantallas } from './marco/pantallas.ts';
import type { RegistroDeEjemplo } from './nube/de_ejemplo.ts';
import { CON_CONTEOS, type Emparejado, leer, todos } from './nube/guardado.ts';
import { cerrar, prepararBloqueo } from './pantallas/bloqueo.ts';
import { inicio, prepararInicio } from './pantallas/inicio.ts';

const NO_SE_LEYO = 'Tu celular no dejó leer lo que guarda: inténtalo otra vez.';

async function abrirCon(suyo: Emparejado | undefined): Promise<void> {
  if (suyo) return (await adentro).entrarCon(suyo);
  const esperan = await todos('porMandar').catch(() => []);
  inicio(esperan.some(({ de }) => de) ? CON_CONTEOS : '');
}

async function deVerdad(): Promise<void> {
  const elSuyo = () =>
    leer('emparejado', 'yo').catch(() => {
      throw new Error(NO_SE_LEYO);
    });
  const suyo = await elSuyo().catch(() => null);
  // Si al despertar no se dejó leer, no es que no esté emparejado.
  if (suyo === undefined) await abrirCon(suyo);
  else cerrar(async () => abrirCon(suyo ?? (await elSuyo())));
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
