// Lo que el chat les pregunta a otros temas sin conocerlos. Lo que sólo quiere saber que algo cambió usa
// `alCambiarChat`, `alReiniciar` y `alSoltarPedidos`.

import type { AuditoriaAbierta } from '../../../cimientos/nucleo/comun/registros.ts';
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';
import type { CostEstimate } from '../../../cimientos/preguntas/comun/registros.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { notaDe } from '../../sesiones/comun/nota.ts';
import type { Conversacion } from '../../sesiones/comun/registros.ts';
import type { Tarjeta } from '../../sesiones/comun/tarjeta.ts';

export interface VecinosDelChat {
  /** Lo que impide platicar con el asistente; pone en el chat cómo se arregla y contesta true. */
  loImpide(): boolean | Promise<boolean>;
  /** Lo último que se supo, sin preguntar: a esta compu le falta la cuenta de Claude. */
  sinCuenta(): boolean;
  /** El asistente no abrió porque a la cuenta de Claude le falta algo: el chat lo pide y contesta true. */
  pidioCuenta(): Promise<boolean>;
  /** El que lleva a conectarla otra vez. */
  botonDeLaCuenta(): HTMLElement;
  /** Las carpetas de la auditoría se movieron: se escogen otra vez en vez de abrir su asistente. */
  seMudo(abierta: AuditoriaAbierta): boolean;
  /** En esta compu no hay ninguna auditoría: quien ve las de otras compus entra a ellas. */
  sinAuditorias(): unknown;
  /** El año de esa auditoría, si se trabaja en más de uno; con uno solo no hace falta decirlo. */
  enCualAno(trabajo: Trabajo): string | null;
  /** El saludo de la auditoría de ejemplo. */
  saludoDeEjemplo(): string;
  /** Lo que hay que saber de la primera copia de la carpeta del cliente; se dice una vez, si el mensaje sale. */
  notaDeLaCopia(): { texto: string; dicha(): void } | null;
  /** La hoja que explica cómo dejarlo trabajando. */
  abrirDespierta(): void;
  /** La tarjeta de una pregunta, nueva o la que ya se ve, puesta al día; con lo que la sigue. */
  tarjeta(pregunta: Tarjeta): readonly HTMLElement[];
  /** Su asistente ya contesta; `conversacion` es lo que se ha platicado. */
  alAbrirSesion(trabajo: Trabajo, conversacion: Conversacion): void;
  /** La persona detuvo lo que hacía el asistente de esa auditoría. */
  alDetener(trabajo: Trabajo): void;
  /** La sesión se abrió o se cerró: los botones de las tarjetas cambian. */
  pintarTarjetas(): void;
  /** Lo que gasta cada botón que pide trabajo, por su clave. */
  loQueLleva(clave: string): CostEstimate | string | null;
  /** Por qué a esta persona no le toca pedirlo, o null. */
  noLeToca(clave: string): string | null;
}

export const { vecinos: vecinosDelChat, poner: ponerVecinosDelChat } = vecindad<VecinosDelChat>();

/** Lo mismo se puede pedir en dos años, y los dos se leen en el mismo chat. */
export const deSuAno = (en: Trabajo | null): string | undefined =>
  notaDe(null, en && vecinosDelChat.enCualAno?.(en));
