// Lo que se anota en el chat guardado de cada auditoría, cada cosa una sola vez y en su orden. Con el
// disco lleno, lo que no cupo espera aquí y se intenta con lo siguiente.
import type { EnLaCaja, EntradaDeChat, SavedChatLine } from '../../../comun/sesiones/registros.ts';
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
  soltarResguardo,
} from './resguardo.ts';

/** Quien lee y escribe el archivo del chat guardado. */
export interface AlmacenDeChat {
  leer(trabajo: string, ahora?: number): SavedChatLine[];
  /** El renglón como quedó, o null si no se pudo. */
  anotar(trabajo: string, entrada: EntradaDeChat, ahora?: number): SavedChatLine | null;
  /** Lo último que se dijo, para las instrucciones de una sesión nueva. */
  contexto(chat: readonly SavedChatLine[]): string | null;
}

interface Apunte {
  entrada: EntradaDeChat;
  /** La id con que también está en el resguardo. */
  id: string | undefined;
}

/** La persona lo ve en el chat: tiene algo escrito, o archivos. Sin `visible`, es de la aplicación. */
const seVe = ({ visible, adjuntos = [] }: MensajeEnEspera): boolean =>
  visible !== undefined && Boolean(visible.trim() || adjuntos.length > 0);

export class Apuntes {
  private readonly porAnotar = new Map<string, Apunte[]>();
  /** Las cajas que no se pudieron guardar, y cómo volver a intentarlo. */
  private readonly cajasPorGuardar = new Map<string, () => boolean>();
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

  /** Contesta si quedó guardado ahora. */
  anotar(trabajo: string, entrada: EntradaDeChat, id?: string): boolean {
    const apunte: Apunte = { entrada, id };
    return !this.vaciar(trabajo, [...(this.porAnotar.get(trabajo) ?? []), apunte]).includes(apunte);
  }

  /** Algo de esa auditoría sigue sin caber en el disco. */
  falta(trabajo: string): boolean {
    return this.porAnotar.has(trabajo) || this.cajasPorGuardar.has(trabajo);
  }

  /** Vuelve a intentar lo que no cupo; contesta de qué auditorías sigue faltando algo. */
  reintentar(): string[] {
    for (const [trabajo, cola] of [...this.porAnotar]) this.vaciar(trabajo, cola);
    for (const [trabajo, guardar] of [...this.cajasPorGuardar])
      if (guardar()) this.cajasPorGuardar.delete(trabajo);
    return [...new Set([...this.porAnotar.keys(), ...this.cajasPorGuardar.keys()])];
  }

  /** Guarda lo que quepa de la cola y contesta lo que no cupo. */
  private vaciar(trabajo: string, cola: readonly Apunte[]): Apunte[] {
    const quedan = cola.filter(uno => !this.guardar(trabajo, uno));
    if (quedan.length > 0) this.porAnotar.set(trabajo, quedan);
    else this.porAnotar.delete(trabajo);
    return quedan;
  }

  tarjeta(trabajo: string, id: string): boolean {
    if (!trabajo || !/^Q\d{1,6}$/.test(id)) return false;
    if (!this.tarjetas.has(trabajo)) this.leer(trabajo);
    const suyas = this.tarjetas.get(trabajo)!;
    if (suyas.has(id)) return false;
    suyas.add(id);
    return this.anotar(trabajo, { quien: 'tarjeta', id });
  }

  /** Pone a salvo un mensaje que va a esperar. Lo que no se ve en el chat no hace falta guardarlo. */
  resguardar(trabajo: string, mensaje: MensajeEnEspera): boolean {
    const { id, visible = '', adjuntos = [] } = mensaje;
    return !seVe(mensaje) || resguardar(trabajo, { id, texto: visible, adjuntos });
  }

  /** Un mensaje que esperaba ya se leyó, se mandó o se quedó sin quien lo leyera. */
  decir(trabajo: string, mensaje: MensajeEnEspera): void {
    const { id, visible = '', adjuntos = [] } = mensaje;
    if (seVe(mensaje)) this.anotar(trabajo, { quien: 'persona', texto: visible, adjuntos }, id);
  }

  /** La persona lo tiene de vuelta en su caja: no queda en el chat. */
  devolver(trabajo: string, mensaje: MensajeEnEspera): void {
    if (seVe(mensaje)) devolver(trabajo, mensaje.id, this.hora());
  }

  guardarCaja(trabajo: string, cajas: readonly EnLaCaja[], esperan: readonly string[]): boolean {
    const guardar = () => guardarCaja(trabajo, cajas, esperan, this.hora());
    const seGuardo = guardar();
    if (seGuardo) this.cajasPorGuardar.delete(trabajo);
    else this.cajasPorGuardar.set(trabajo, guardar);
    return seGuardo;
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
    const enCola = new Set(this.porAnotar.get(trabajo)?.map(a => a.id));
    const dichos = new Set(this.chat.leer(trabajo, this.ahora()).map(renglon => renglon.t));
    for (const { id, texto, adjuntos, t } of quedaron) {
      if (t && dichos.has(t)) soltarResguardo(trabajo, id);
      else if (!enCola.has(id))
        this.decir(trabajo, { id, contenido: '', visible: texto, adjuntos });
    }
  }

  private hora(): string {
    return new Date(this.ahora()).toISOString();
  }

  private guardar(trabajo: string, { entrada, id }: Apunte): boolean {
    // Nunca dos renglones con la misma hora: por ella se sabe si uno ya quedó.
    this.ultima = Math.max(this.ahora(), this.ultima + 1);
    if (id && !ponerHora(trabajo, id, new Date(this.ultima).toISOString())) return false;
    if (!this.chat.anotar(trabajo, entrada, this.ultima)) return false;
    if (id) soltarResguardo(trabajo, id);
    return true;
  }
}
