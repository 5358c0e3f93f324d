// Lo que las piezas les preguntan a los temas sin conocerlos.

import type { LimitLeft } from '../../preguntas/comun/registros.ts';
import type { Nota } from '../../rutas/comun/registros.ts';
import type { LibrosQueFaltan } from '../../texto/comun/citas.ts';
import type { NombrarRuta } from '../../texto/comun/palabras.ts';
import type { ListaLarga } from '../../texto/comun/parrafos.ts';
import type { ConGlobo, Globo } from './botones/que_dice.ts';
import { vecindad } from './vecindad.ts';

export interface Vecinos {
  /** Lo que queda del límite de Claude antes de la reserva de la persona. */
  quedaDelLimite(): LimitLeft | null;
  /** La cuenta de Claude de la persona no tiene límite de plan: paga lo que usa. */
  porUso(): boolean;
  sinInternet(): boolean;
  /** En la auditoría a la vista, lo que la persona pide lo aprueba alguien más. */
  auxiliar(): boolean;
  /** La carpeta del cliente de la auditoría a la vista es una copia bajada a esta compu. */
  copiaCliente(): boolean;
  /** Se ve la auditoría de ejemplo. */
  deEjemplo(): boolean;
  /** Lo que hoy dice el globo de un botón apagado: cómo va lo que espera, o cómo se arregla. */
  razonDe(boton: ConGlobo): Globo | null | undefined;
  /** Cómo se llama una ruta y en qué lugar está, como los dice el sistema. */
  amigable: NombrarRuta;
  /** Una enumeración larga, plegada bajo su título. */
  listaPlegada(lista: ListaLarga): HTMLElement;
  /** Lo que se abrió es una nota: se lee en su hoja. */
  leerNota(nota: Nota): void;
  /** El botón que abre una norma, o null si no hay dónde verla. */
  botonNorma(norma: string, rotulo: string): HTMLElement | null;
  librosQueFaltan(): LibrosQueFaltan;
  /** La persona va a ese lugar: lo que tape su parte de la página se quita. */
  destapar(lugar: Element): void;
  /** Por dónde va la persona en el rubro abierto: un salto no la hace perder su lugar. */
  anotarLugarRubro(): void;
  /** Pinta en el panel lo que llegó mientras la persona escribía en uno de sus renglones. */
  pintarLoQueLlego(): void;
  /** Al picar: cómo se dirá que no se pudo, si la persona ya está en otra cosa. */
  paraDecirDespues(): (frase: string) => void;
  /** El panel va a enseñar otra auditoría: lo que se recuerde de la anterior ya no vale. */
  olvidarAuditoria(): void;
}

export const { vecinos, poner: ponerVecinos } = vecindad<Vecinos>();
