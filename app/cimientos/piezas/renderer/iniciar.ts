// Enciende lo que toda pantalla da por hecho. El orden importa en los clics y en Escape: el botón
// apagado va primero, luego el foco, el doble clic y la pregunta; la pila de hojas se monta al final
// de la página, cuando cada hoja ya atiende su propio botón de cerrar.
import { montarAbrir } from './botones/abrir.ts';
import { montarApagados } from './botones/apagar.ts';
import * as DobleClic from './botones/dobleclic.ts';
import { montarGlobo } from './botones/globo.ts';
import { montarPegar } from './campos/pegar.ts';
import { cargarAyuda } from './hojas/ayuda.ts';
import * as FocoHojas from './hojas/foco.ts';
import * as Largas from './largas/largas.ts';
import { montarPliegues } from './pliegues/pliegues.ts';
import { montarPreguntas } from './pregunta/pregunta.ts';
import { vigilarBarra } from './senales/pastillas.ts';
import { montarVivos } from './senales/vivo.ts';
import { montarLugar } from './teclado/lugar.ts';
import { montarRaya } from './teclado/raya.ts';

export function iniciarPiezas(): void {
  montarApagados();
  montarLugar();
  montarRaya();
  FocoHojas.montar();
  DobleClic.montar();
  montarPreguntas();
  montarAbrir();
  montarGlobo();
  montarPegar();
  Largas.montar();
  montarPliegues();
  vigilarBarra();
  montarVivos();
  void cargarAyuda();
}
