// Las respuestas a las tarjetas se juntan unos segundos y salen en un solo mensaje: así el chat no
// se mueve a cada clic de quien todavía lee las demás.

import type { Almacen } from '../../../cimientos/piezas/comun/almacen.ts';
import { partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import type { Conversacion, SavedChatLine } from '../../sesiones/comun/registros.ts';

export const ESPERA_JUNTAS = 5000;
export const LLAVE_JUNTAS = 'varemo-juntas:';

export interface RespuestaDeTarjeta {
  /** Lo que se contesta; a cada cosa, una sola respuesta. */
  id: string;
  /** Lo que recibe el asistente. */
  mensaje: string;
  /** Su renglón en la burbuja de la persona. */
  visible: string;
  /** Desde cuándo pudo llegar, si no se sabe: cuándo salió o, si también la puede mandar otro año, cuándo se contestó. */
  salio?: string;
  /** En qué año de la auditoría se contestó. */
  ejercicio?: string;
}

/** Lo que recibe el asistente; si ya se ve otro año, también de cuál es. */
export function conSuAno(
  { mensaje, ejercicio }: RespuestaDeTarjeta,
  seVe: string | null | undefined,
): string {
  if (!ejercicio || ejercicio === seVe || mensaje.includes('(--ejercicio ')) return mensaje;
  return `${mensaje} Es del ejercicio ${ejercicio}, y lo que corras por esto también (--ejercicio ${ejercicio}).`;
}

/** De qué año es: una tarjeta se puede contestar viendo otro, y entonces su mensaje lo dice. */
export const anoDe = ({ mensaje, ejercicio }: RespuestaDeTarjeta): string | undefined =>
  /\(--ejercicio (\d{4})\)/.exec(mensaje)?.[1] ?? ejercicio;

export interface Grupo {
  ids: string[];
  mensaje: string;
  visible: string;
  respuestas: readonly RespuestaDeTarjeta[];
}

export interface Reloj {
  poner(f: () => void, ms: number): unknown;
  quitar(cuenta: unknown): void;
}

export const grupoDe = (respuestas: readonly RespuestaDeTarjeta[]): Grupo => ({
  ids: respuestas.map(r => r.id),
  mensaje: respuestas.map(r => r.mensaje).join('\n\n'),
  visible: respuestas.map(r => r.visible).join('\n'),
  respuestas,
});

export interface OpcionesDeJuntas {
  alSoltar(grupo: Grupo): void;
  /** Cambió lo que espera. */
  alCambiar?(respuestas: readonly RespuestaDeTarjeta[]): void;
  reloj: Reloj;
  espera?: number;
}

export class Juntas {
  private respuestas: readonly RespuestaDeTarjeta[] = [];
  private cuenta: unknown = null;
  private readonly al: OpcionesDeJuntas;

  constructor(al: OpcionesDeJuntas) {
    this.al = al;
  }

  pendientes(): string[] {
    return this.respuestas.map(r => r.id);
  }

  agregar(respuesta: RespuestaDeTarjeta): void {
    this.cambiar([...this.respuestas.filter(r => r.id !== respuesta.id), respuesta]);
    this.posponer();
  }

  /** La persona sigue contestando: la espera vuelve a empezar. */
  posponer(): void {
    this.parar();
    if (this.respuestas.length === 0) return;
    const { reloj, espera = ESPERA_JUNTAS } = this.al;
    this.cuenta = reloj.poner(() => this.soltar(), espera);
  }

  soltar(): Grupo | null {
    this.parar();
    if (this.respuestas.length === 0) return null;
    const grupo = grupoDe(this.respuestas);
    this.respuestas = [];
    // Primero sale: quien lo manda puede seguir cuidándolo hasta saber que llegó.
    this.al.alSoltar(grupo);
    this.cambiar(this.respuestas);
    return grupo;
  }

  /**
   * No pudieron salir: esperan, delante de las nuevas, a que algo las vuelva a soltar. De lo que mientras se
   * contestó otra vez vale lo último.
   */
  devolver({ respuestas }: Pick<Grupo, 'respuestas'>): void {
    const nuevas = new Set(this.respuestas.map(r => r.id));
    this.cambiar([...respuestas.filter(r => !nuevas.has(r.id)), ...this.respuestas]);
  }

  /** Otra auditoría: lo guardado de ésta se queda y sale cuando su asistente vuelva a abrirse. */
  descartar(): void {
    this.parar();
    this.respuestas = [];
  }

  private parar(): void {
    if (this.cuenta !== null) this.al.reloj.quitar(this.cuenta);
    this.cuenta = null;
  }

  private cambiar(respuestas: readonly RespuestaDeTarjeta[]): void {
    this.respuestas = respuestas;
    this.al.alCambiar?.(respuestas);
  }
}

/** El asistente es el mismo en todos sus años: lo que se contestó en uno sale también desde otro. */
const llaveDe = (auditoria: string) => LLAVE_JUNTAS + partesDe(auditoria).carpeta;

export function guardar(
  almacen: Almacen,
  auditoria: string,
  respuestas: readonly RespuestaDeTarjeta[],
): void {
  try {
    if (respuestas.length > 0) almacen.setItem(llaveDe(auditoria), JSON.stringify(respuestas));
    else almacen.removeItem(llaveDe(auditoria));
  } catch {
    // Sin dónde guardarlas, salen mientras la aplicación siga abierta.
  }
}

const texto = (valor: unknown): valor is string => typeof valor === 'string' && valor !== '';

/** Las guardadas de esa auditoría. */
export function leer(almacen: Almacen, auditoria: string): RespuestaDeTarjeta[] {
  try {
    const lista: unknown = JSON.parse(almacen.getItem(llaveDe(auditoria)) ?? '[]');
    if (!Array.isArray(lista)) return [];
    return lista
      .filter(r => texto(r?.id) && texto(r?.mensaje))
      .map(({ id, mensaje, visible, salio, ejercicio }) => ({
        id,
        mensaje,
        visible: texto(visible) ? visible : mensaje,
        ...(texto(salio) && { salio }),
        ...(texto(ejercicio) && { ejercicio }),
      }));
  } catch {
    return [];
  }
}

/** Lo que ya se le dijo al asistente, también lo que espera a que termine. */
export function loDicho({
  chat,
  esperando,
}: Pick<Conversacion, 'chat' | 'esperando'>): SavedChatLine[] {
  const t = new Date().toISOString();
  return [
    ...chat,
    ...esperando.map(({ visible }) => ({ t, quien: 'persona' as const, texto: visible })),
  ];
}

/** Las que se quedaron al cerrar la aplicación, menos las que sí llegaron: ya están en el chat. */
export function porMandar(
  guardadas: readonly RespuestaDeTarjeta[],
  chat: readonly SavedChatLine[],
): RespuestaDeTarjeta[] {
  const llego = ({ salio, visible }: RespuestaDeTarjeta) =>
    salio &&
    chat.some(
      linea =>
        linea.quien === 'persona' &&
        linea.t >= salio &&
        `\n${linea.texto}\n`.includes(`\n${visible.trim()}\n`),
    );
  return guardadas
    .filter(respuesta => !llego(respuesta))
    .map(({ salio: _, ...respuesta }) => respuesta);
}
