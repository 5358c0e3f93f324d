// Lo que se anota en el chat guardado de cada auditoría, cada cosa una sola vez y en su orden.
import { join } from 'node:path';
import { asentado, escribiendo } from '../../../../cimientos/carpetas/principal/cuadernos.ts';
import type { EnLaCaja } from '../../comun/eventos.ts';
import type { EntradaDeChat, Escrito, SavedChatLine } from '../../comun/registros.ts';
import { type MensajeEnEspera, soloNombres } from './espera.ts';
import { comoQueda } from './guardado.ts';
import {
  devolver,
  guardarCaja,
  leerCaja,
  leerResguardo,
  type PorDecir,
  ponerHora,
  resguardar,
  resguardoConocido,
  soltarResguardo,
  traerResguardo,
} from './resguardo.ts';

/** Quien lee y escribe el archivo del chat guardado. */
export interface AlmacenDeChat {
  /** Lo trae de su carpeta: hay que hacerlo antes de leerlo. */
  traer(trabajo: string, ahora?: number): Promise<void>;
  leer(trabajo: string, ahora?: number): SavedChatLine[];
  /** El renglón como quedó, o null si no es ninguno. */
  anotar(trabajo: string, entrada: EntradaDeChat, ahora?: number): SavedChatLine | null;
  /** Lo último que se dijo, para las instrucciones de una sesión nueva. */
  contexto(chat: readonly SavedChatLine[]): string | null;
}

/** La persona lo ve en el chat: tiene algo escrito, o archivos. Sin `visible`, es de la aplicación. */
export const seVe = ({ visible, adjuntos = [] }: MensajeEnEspera): boolean =>
  visible !== undefined && Boolean(visible.trim() || adjuntos.length > 0);

const SE_DANO =
  'El archivo con lo que habías escrito sin mandar está dañado: lo aparté y seguimos sin él. Si te falta un mensaje, escríbelo otra vez.';

export class Apuntes {
  private readonly tarjetas = new Map<string, Set<string>>();
  private ultima = 0;

  constructor(
    private readonly chat: AlmacenDeChat,
    private readonly ahora: () => number,
  ) {}

  /** Lee el chat al abrir una sesión y recuerda qué tarjetas ya tiene. */
  leer(trabajo: string): SavedChatLine[] {
    const chat = this.chat.leer(trabajo, this.ahora());
    this.tarjetas.set(trabajo, new Set(chat.flatMap(r => (r.quien === 'tarjeta' ? [r.id] : []))));
    return chat;
  }

  /** Trae de su carpeta todo lo de esa auditoría. Lo demás de aquí lo da por traído. */
  async traer(trabajo: string): Promise<void> {
    await this.chat.traer(trabajo, this.ahora());
    if (await traerResguardo(trabajo)) this.anotar(trabajo, { quien: 'asistente', texto: SE_DANO });
  }

  /** Como `traer`, si todavía no se ha hecho: para cambiarlo no hace falta leerlo otra vez. */
  async conocer(trabajo: string): Promise<void> {
    if (!resguardoConocido(trabajo)) await this.traer(trabajo);
  }

  /** `id` es con la que también está en el resguardo. */
  anotar(trabajo: string, entrada: EntradaDeChat, id?: string): void {
    // Nunca dos renglones con la misma hora: por ella se sabe si uno ya quedó.
    this.ultima = Math.max(this.ahora(), this.ultima + 1);
    if (id) ponerHora(trabajo, id, new Date(this.ultima).toISOString());
    this.chat.anotar(trabajo, entrada, this.ultima);
    if (id) soltarResguardo(trabajo, id);
  }

  tarjeta(trabajo: string, id: string): boolean {
    if (!trabajo || !/^Q\d{1,6}$/.test(id)) return false;
    if (!this.tarjetas.has(trabajo)) this.leer(trabajo);
    const suyas = this.tarjetas.get(trabajo)!;
    if (suyas.has(id)) return false;
    suyas.add(id);
    this.anotar(trabajo, { quien: 'tarjeta', id });
    return true;
  }

  /** Pone a salvo un mensaje que va a esperar. Lo que no se ve en el chat no hace falta guardarlo. */
  async resguardar(trabajo: string, mensaje: MensajeEnEspera): Promise<boolean> {
    const { id, visible = '', adjuntos = [], nota } = mensaje;
    if (!seVe(mensaje)) return true;
    resguardar(trabajo, { id, texto: visible, adjuntos, nota });
    return this.asentado(trabajo);
  }

  /** Ya no espera, y la persona sabe que no salió. */
  soltar(trabajo: string, { id }: MensajeEnEspera): void {
    soltarResguardo(trabajo, id);
  }

  /** Corre el paso cuando lo anotado hasta ahora ya se escribió, o se vio que no se puede. */
  alAsentar(trabajo: string, paso: () => void): void {
    if (escribiendo(join(trabajo, '_control'))) void this.asentado(trabajo).then(paso);
    else paso();
  }

  /** Todo lo anotado hasta ahora está en el disco; false es que no se ha podido. */
  asentado(trabajo: string): Promise<boolean> {
    return asentado(join(trabajo, '_control'));
  }

  /** Un mensaje que esperaba ya se leyó, se mandó o se quedó sin quien lo leyera. */
  decir(trabajo: string, mensaje: MensajeEnEspera): void {
    const { id, visible = '', adjuntos = [], nota } = mensaje;
    if (seVe(mensaje))
      this.anotar(trabajo, { quien: 'persona', texto: visible, adjuntos, nota }, id);
  }

  /** La persona lo tiene de vuelta en su caja: no queda en el chat. */
  devolver(trabajo: string, mensaje: MensajeEnEspera): void {
    if (seVe(mensaje)) devolver(trabajo, mensaje.id, this.hora());
  }

  guardarCaja(
    trabajo: string,
    cajas: Escrito['cajas'],
    conserva: readonly string[] | 'todo',
  ): Promise<boolean> {
    guardarCaja(trabajo, cajas, conserva, this.hora());
    return this.asentado(trabajo);
  }

  /** Lo que la persona tiene escrito sin mandar. */
  caja(trabajo: string): EnLaCaja {
    const escritos = leerCaja(trabajo);
    if (escritos.length === 0) return { texto: '', archivos: [] };
    // Lo que ya está en el chat se mandó, aunque la página no alcanzara a vaciar su caja.
    const chat = this.chat.leer(trabajo, this.ahora());
    const seDijo = ({ texto, adjuntos, t }: PorDecir) =>
      chat.some(
        r =>
          r.quien === 'persona' &&
          r.t >= t! &&
          r.texto === comoQueda(texto) &&
          String(r.adjuntos ?? []) === String(soloNombres(adjuntos)),
      );
    const quedan = escritos.filter(escrito => !seDijo(escrito));
    return {
      texto: quedan.flatMap(({ texto }) => texto || []).join('\n\n'),
      archivos: quedan.flatMap(({ adjuntos }) => adjuntos),
    };
  }

  /** Lo que seguía en espera cuando la aplicación se cerró de golpe entra al chat. */
  rescatar(trabajo: string): void {
    const quedaron = leerResguardo(trabajo);
    if (quedaron.length === 0) return;
    const dichos = new Set(this.chat.leer(trabajo, this.ahora()).map(renglon => renglon.t));
    for (const { id, texto, adjuntos, nota, t } of quedaron) {
      if (t && dichos.has(t)) soltarResguardo(trabajo, id);
      else this.decir(trabajo, { id, contenido: '', visible: texto, adjuntos, nota });
    }
  }

  private hora(): string {
    return new Date(this.ahora()).toISOString();
  }
}
