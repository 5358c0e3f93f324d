// Enciende lo que toda pantalla da por hecho. El orden importa en los clics y en Escape: el botón
// apagado va primero, luego el foco, el doble clic y la pregunta; la pila de hojas se monta al final
// de la página, cuando cada hoja ya atiende su propio botón de cerrar.
import { montarAbrir } from './abrir.ts';
import { montarApagados } from './apagar.ts';
import { cargarAyuda } from './ayuda.ts';
import * as DobleClic from './dobleclic.ts';
import * as EsperaViva from './esperas.ts';
import * as FocoHojas from './foco.ts';
import { montarGlobo } from './globo.ts';
import * as Largas from './largas.ts';
import { vigilarBarra } from './pastillas.ts';
import { montarPliegues } from './pliegues.ts';
import { montarPreguntas } from './pregunta.ts';

export function iniciarPiezas(): void {
  montarApagados();
  FocoHojas.montar();
  DobleClic.montar();
  montarPreguntas();
  montarAbrir();
  montarGlobo();
  Largas.montar();
  montarPliegues();
  vigilarBarra();
  EsperaViva.empezar();
  void cargarAyuda();
}
