// Las sesiones del asistente, una por auditoría. La que se deja de ver sigue por detrás si trabaja, y
// al volver se retoma donde va; nunca hay dos en la misma carpeta.

import { dirname } from 'node:path';
import { setTimeout as pausa } from 'node:timers/promises';
import { sinGuardar } from '../../../../cimientos/carpetas/principal/cuadernos.ts';
import { aLoMas } from '../../../../cimientos/nucleo/principal/plazo.ts';
import { enEspanol } from '../../../chat/comun/idioma.ts';
import { avisoAlAsistente } from '../../../chat/comun/nombres.ts';
import * as Plan from '../../../chat/comun/plan.ts';
import type { Agente, EnLaCaja } from '../../comun/eventos.ts';
import { deAgente, type SessionEvent } from '../../comun/eventos.ts';
import { fallaDe, seCorto, vieneOtro } from '../../comun/fallas.ts';
import type { Contenido } from '../../comun/mensajes.ts';
import type { Conversacion, Escrito, RespuestaDeEnvio } from '../../comun/registros.ts';
import { type AlmacenDeChat, Apuntes, seVe } from '../mensajes/apuntes.ts';
import { alFinal, type MensajeEnEspera, soloNombres } from '../mensajes/espera.ts';
import {
  nuevaEntrada,
  type SesionDeRegistro,
  type SessionEntry,
  seVeTrabajar,
  trabaja,
} from './entrada.ts';
import { Esperas } from './esperas.ts';
import { anotarDe } from './tarjetas.ts';

export interface ParaCrear {
  /** Lo último que se platicó en esta auditoría. */
  contexto: string | null;
  /** Deja algo dicho por el asistente, si no está ya en el chat. */
  decirUnaVez(texto: string): void;
  alEvento(ev: SessionEvent): void;
  alSalir(): void;
  alTerminar(codigo: number | null, errores: string): void;
}

export interface FinDeEntrada {
  codigo: number | null;
  errores: string;
  enPantalla: boolean;
  /** Lo que leyó justo antes de acabar. */
  leidos: string[];
  /** Trabajaba, y nadie pidió cerrarla. */
  cortada: boolean;
}

export interface OpcionesDeSesiones {
  /** Arma la sesión de una auditoría, sin abrirla; null si no debe abrirse. */
  crear(trabajo: string, para: ParaCrear): Promise<SesionDeRegistro | null>;
  /**
   * Cada evento, ya contado aquí; `enPantalla` dice si es de la auditoría que se ve. Contesta true si
   * la página lo recibió.
   */
  alEvento?(trabajo: string, ev: SessionEvent, enPantalla: boolean): boolean;
  /**
   * Una sesión acabó. Contesta true si la pantalla le regresa a la persona lo que seguía en espera;
   * si no, queda en el chat guardado.
   */
  alTerminar?(trabajo: string, fin: FinDeEntrada): boolean;
  /** Pudo cambiar cuáles auditorías trabajan. */
  alCambio?(): void;
  chat: AlmacenDeChat;
  /** Cuántas pueden trabajar por detrás a la vez. */
  maximo: number;
  ahora?(): number;
}

export interface ComoEnviar {
  ahora?: boolean;
  visible?: string | undefined;
  /** Lo que va bajo su burbuja. */
  nota?: string | undefined;
  adjuntos?: readonly string[] | undefined;
}

export interface ComoAbrir {
  /** Hay que esperar a que cierre la sesión anterior. */
  alEsperar?(): void;
  espera?: number;
  /** Para trabajar sin que nadie la vea. */
  detras?: boolean;
}

const GRACIA = 3000;
/** Lo que se espera al mensaje por el que se interrumpió: la página lo manda en cuanto sabe que el turno acabó. */
const LLEGA = 2000;
const GB = 2 ** 30;

/** Cada una es una sesión de Claude Code con sus servidores y sus agentes. */
export const detrasMaximo = (memoria: number): number =>
  memoria < 12 * GB ? 1 : memoria < 24 * GB ? 2 : 3;

export class Sesiones {
  static readonly trabaja = trabaja;

  readonly maximo: number;
  private readonly mapa = new Map<string, SessionEntry>();
  /** Los que se detuvieron solos y la persona todavía no lo sabe: su sesión se cierra antes de que ella vuelva. */
  private readonly detenidos = new Map<string, Conversacion['detenidos']>();
  private vista: string | null = null;
  private readonly al: OpcionesDeSesiones;
  private readonly apuntes: Apuntes;
  private readonly esperas: Esperas;
  private readonly ahora: () => number;

  constructor(opciones: OpcionesDeSesiones) {
    this.al = opciones;
    this.maximo = opciones.maximo;
    this.ahora = opciones.ahora ?? Date.now;
    this.apuntes = new Apuntes(opciones.chat, this.ahora);
    this.esperas = new Esperas(this.apuntes, this.ahora);
  }

  de(trabajo: string | null | undefined): SessionEntry | null {
    return (trabajo && this.mapa.get(trabajo)) || null;
  }

  todas(): SessionEntry[] {
    return [...this.mapa.values()];
  }

  /** Las que trabajan sin verse. */
  detras(): SessionEntry[] {
    return this.todas().filter(e => e.trabajo !== this.vista && trabaja(e));
  }

  /** Cuándo dio su último paso un agente de cualquier sesión; 0 si ninguno. */
  ultimoPasoAgente(): number {
    return Math.max(0, ...this.todas().map(e => e.ultimoPasoAgente));
  }

  antesDeCambiar(destino: string | null = null) {
    // En otro año de la misma auditoría sigue el mismo asistente.
    const seTrabaja = destino !== this.vista && seVeTrabajar(this.de(this.vista));
    const detras = this.detras()
      .map(e => e.trabajo)
      .filter(trabajo => trabajo !== destino);
    return { trabaja: seTrabaja, detras, lleno: seTrabaja && detras.length >= this.maximo };
  }

  /** Esta auditoría (o ninguna) es la que se ve ahora. */
  mirar(trabajo: string | null): void {
    const antes = this.de(this.vista);
    this.vista = trabajo;
    if (antes && antes.trabajo !== trabajo && !trabaja(antes)) this.cerrar(antes.trabajo);
    this.al.alCambio?.();
  }

  /** La sesión de esa auditoría, la que ya corre o una nueva; null si no se puede abrir. */
  async abrir(
    trabajo: string,
    { alEsperar, espera = 60_000, detras = false }: ComoAbrir = {},
  ): Promise<{ retomada: boolean; entrada: SessionEntry } | null> {
    const anterior = this.de(trabajo);
    if (anterior?.cerrando) {
      alEsperar?.();
      await this.esperarFin(anterior, espera);
      if (this.de(trabajo) === anterior) this.matar(anterior);
      await this.esperarFin(anterior, GRACIA);
    }
    await this.apuntes.traer(trabajo);
    const viva = this.de(trabajo);
    if (viva) {
      // Otra petición la está abriendo: todavía no oye a nadie.
      await viva.armada;
      const sigue = this.de(trabajo) === viva && !viva.cerrando;
      return sigue ? { retomada: true, entrada: viva } : null;
    }
    const cabe = detras
      ? trabajo !== this.vista && this.detras().length < this.maximo
      : trabajo === this.vista;
    if (!cabe) return null;

    this.apuntes.rescatar(trabajo);
    const chat = this.apuntes.leer(trabajo);
    const entrada: SessionEntry = nuevaEntrada(trabajo, detras, {
      alBurbuja: texto => void this.apuntes.anotar(trabajo, { quien: 'asistente', texto }),
      alDetenerse: agentes => this.contarDetenidos(trabajo, agentes),
      alReposar: () => this.siYaNoTrabaja(entrada),
    });
    // Antes de armarla: otra apertura que llegue mientras tanto toma ésta.
    this.mapa.set(trabajo, entrada);
    try {
      const sesion = await this.al.crear(trabajo, {
        contexto: this.al.chat.contexto(chat),
        decirUnaVez: texto => {
          if (!chat.some(r => r.quien === 'asistente' && r.texto === texto))
            void this.apuntes.anotar(trabajo, { quien: 'asistente', texto });
        },
        alEvento: ev => this.alEvento(entrada, ev),
        alSalir: () => this.esperas.alSalir(entrada),
        alTerminar: (codigo, errores) => this.alTerminar(entrada, codigo, errores),
      });
      if (!sesion || entrada.cerrando) {
        this.soltarEntrada(entrada);
        return null;
      }
      entrada.sesion = sesion;
      await sesion.abrir();
    } catch (error) {
      this.soltarEntrada(entrada);
      throw error;
    } finally {
      entrada.yaSeArmo();
    }
    this.al.alCambio?.();
    if (!entrada.cerrando) return { retomada: false, entrada };
    // Se pidió cerrarla mientras arrancaba.
    this.terminarEntrada(entrada, true);
    return null;
  }

  /** Manda lo que escribe la persona o la aplicación; sólo lo `visible` queda en el chat. */
  enviar(trabajo: string, contenido: Contenido, como: ComoEnviar = {}): boolean {
    return this.mandar(trabajo, { id: '', contenido, ...como }, como.ahora);
  }

  /**
   * Le va a llegar lo que `llega` le diga, después de lo que ya iba en camino si no es para `ahora`.
   * Mientras, no se cierra aunque la persona se vaya a otra.
   */
  async mientrasLlega<T>(trabajo: string, llega: () => Promise<T>, ahora = false): Promise<T> {
    const entrada = this.de(trabajo);
    if (!entrada) return llega();
    const trabajaba = seVeTrabajar(entrada);
    entrada.porLlegar++;
    if (!trabajaba) this.al.alCambio?.();
    const llegando = ahora ? llega() : entrada.llegando.then(llega);
    if (!ahora) entrada.llegando = llegando.catch(() => {});
    try {
      return await llegando;
    } finally {
      entrada.porLlegar--;
      // No le llegó lo único para lo que se abrió.
      if (!entrada.oyo) entrada.ocupada = false;
      this.siYaNoTrabaja(entrada);
    }
  }

  /** Un mensaje escrito mientras trabaja: espera a que acabe el paso, o se manda si ya no trabaja. */
  async esperar(
    trabajo: string,
    mensaje: MensajeEnEspera,
  ): Promise<Exclude<RespuestaDeEnvio, true>> {
    const entrada = this.de(trabajo);
    if (!entrada?.sesion || entrada.cerrando) return false;
    const como = await this.esperas.poner(entrada, mensaje);
    if (como === 'espera')
      return { espera: true, ...(alFinal(entrada.espera, mensaje.id) && { alFinal: true }) };
    if (como === 'manda' && this.mandar(trabajo, mensaje)) return { nativo: true };
    this.apuntes.soltar(trabajo, mensaje);
    return false;
  }

  quitarEspera(trabajo: string, id: string): { quitado: boolean } {
    return { quitado: this.esperas.quitar(this.de(trabajo), id) };
  }

  async anotarTarjeta(trabajo: string, id: string): Promise<boolean> {
    await this.apuntes.conocer(trabajo);
    return this.apuntes.tarjeta(trabajo, id);
  }

  /** Lo que la persona tiene en la caja de esa auditoría, sin mandar. */
  async caja(trabajo: string): Promise<EnLaCaja> {
    await this.apuntes.traer(trabajo);
    return this.apuntes.caja(trabajo);
  }

  async guardarCaja(
    trabajo: string,
    cajas: Escrito['cajas'],
    conserva: readonly string[] | 'todo',
  ): Promise<boolean> {
    await this.apuntes.conocer(trabajo);
    return this.apuntes.guardarCaja(trabajo, cajas, conserva);
  }

  /** Lo dicho hasta ahora ya está en el disco, o se vio que no se puede. */
  asentado = (trabajo: string): Promise<boolean> => this.apuntes.asentado(trabajo);

  /** Algo de lo que se platica en esa auditoría no se ha podido guardar. */
  sinGuardar = (trabajo: string): boolean => this.faltan().has(trabajo);

  /** De qué auditorías falta algo por guardar, y por qué; se sigue intentando. */
  faltan = (): ReadonlyMap<string, string> =>
    new Map(sinGuardar().map(({ carpeta, porque }) => [dirname(carpeta), porque]));

  /** Si ya nadie atiende esa auditoría, lo que quedó en espera entra a su chat. */
  async rescatar(trabajo: string): Promise<void> {
    await this.apuntes.traer(trabajo);
    if (!this.mapa.has(trabajo)) this.apuntes.rescatar(trabajo);
  }

  /** Corta el turno en curso. Con `corta`, lo que esperaba va después del mensaje por el que se interrumpe. */
  detener(trabajo: string | null, { corta = false } = {}): boolean {
    const entrada = this.de(trabajo);
    if (!entrada?.sesion) return false;
    // El turno que acaba por esto no sigue en otro.
    entrada.urge = false;
    entrada.cede = corta && entrada.ocupada;
    this.enOrden(entrada, sesion => sesion.detener());
    return true;
  }

  /** Cierra una. Sigue en la lista hasta que su proceso acabe; con `detener`, corta lo que hace. */
  cerrar(trabajo: string, { detener = false } = {}): boolean {
    const entrada = this.de(trabajo);
    if (!entrada || entrada.cerrando) return false;
    entrada.cerrando = true;
    if (entrada.sesion) this.terminarEntrada(entrada, detener);
    else this.alTerminar(entrada, null, '');
    this.al.alCambio?.();
    return true;
  }

  /** Cierra todas y espera a que acaben; contesta cuántas había. */
  async cerrarTodas({ detener = true, tope = 5000 } = {}): Promise<number> {
    const todas = this.todas();
    for (const { trabajo } of todas) this.cerrar(trabajo, { detener });
    await Promise.all(todas.map(e => this.esperarFin(e, tope)));
    for (const e of todas) if (this.de(e.trabajo) === e) this.matar(e);
    await Promise.all(todas.map(e => this.esperarFin(e, 2000)));
    return todas.length;
  }

  /** Lo que la pantalla necesita al volver a esa auditoría. */
  estado(trabajo: string) {
    const entrada = this.de(trabajo);
    return {
      ocupada: entrada?.ocupada ?? false,
      aparte: entrada?.agentes.vivos ?? 0,
      eventos: entrada?.retomar.eventos() ?? [],
      plan: Plan.guardar(entrada?.retomar.plan ?? Plan.nuevo()),
      esperando: [...(entrada?.espera.values() ?? [])].filter(seVe).map(mensaje => ({
        id: mensaje.id,
        visible: mensaje.visible ?? '',
        ...(mensaje.texto && mensaje.texto !== mensaje.visible && { texto: mensaje.texto }),
        adjuntos: [...(mensaje.adjuntos ?? [])],
        alFinal: alFinal(entrada!.espera, mensaje.id),
        ...(mensaje.nota && { nota: mensaje.nota }),
      })),
    };
  }

  /** Los agentes que se detuvieron solos sin que la persona lo viera; se cuentan una vez. */
  tomarDetenidos(trabajo: string): Conversacion['detenidos'] {
    const suyos = this.detenidos.get(trabajo) ?? [];
    this.detenidos.delete(trabajo);
    return suyos;
  }

  async esperarFin(entrada: SessionEntry, ms: number): Promise<void> {
    await aLoMas(ms, entrada.termino);
  }

  matar(entrada: SessionEntry): void {
    entrada.sesion?.matar();
  }

  private terminarEntrada(entrada: SessionEntry, detener: boolean): void {
    this.enOrden(entrada, sesion => {
      if (detener) sesion.detener();
      sesion.cerrar();
    });
  }

  /**
   * Le habla a la sesión cuando lo dicho ya está en el chat guardado: si todo se apaga en medio, lo
   * escrito está ahí. Lo que se le pide después no se adelanta.
   */
  private enOrden({ trabajo, sesion }: SessionEntry, paso: (s: SesionDeRegistro) => unknown): void {
    this.apuntes.alAsentar(trabajo, () => sesion && paso(sesion));
  }

  private soltarEntrada(entrada: SessionEntry): void {
    if (this.de(entrada.trabajo) === entrada) this.mapa.delete(entrada.trabajo);
    entrada.listo();
  }

  private mandar(trabajo: string, mensaje: MensajeEnEspera, ahora = false): boolean {
    const entrada = this.de(trabajo);
    if (!entrada?.sesion?.escucha || entrada.cerrando) return false;
    this.apuntes.decir(trabajo, mensaje);
    this.contarDicho(entrada, mensaje);
    const yaTrabajaba = seVeTrabajar(entrada);
    entrada.urge ||= ahora && entrada.ocupada;
    entrada.ocupada = true;
    entrada.oyo = true;
    entrada.porLlegar++;
    this.enOrden(entrada, sesion => {
      entrada.porLlegar--;
      // Mientras se guardaba pudo acabar el turno de antes: éste es otro.
      entrada.ocupada = true;
      sesion.enviar(mensaje.contenido, { ahora });
    });
    if (!yaTrabajaba) this.al.alCambio?.();
    return true;
  }

  private alEvento(entrada: SessionEntry, ev: SessionEvent): void {
    const trabajaba = seVeTrabajar(entrada);
    if (ev.type === 'system' && ev.subtype === 'init') {
      entrada.ocupada = true;
      entrada.urge = false;
      entrada.falla = null;
    } else if (ev.type === 'result')
      entrada.ocupada = vieneOtro(ev) || (entrada.urge && seCorto(ev));
    entrada.falla = fallaDe(ev) ?? entrada.falla;
    if (deAgente(ev)) entrada.ultimoPasoAgente = this.ahora();
    entrada.retomar.evento(ev, this.ahora());
    for (const tarjeta of anotarDe(entrada, ev)) this.apuntes.tarjeta(entrada.trabajo, tarjeta);
    const contado = this.esperas.revisar(entrada, ev);
    this.al.alEvento?.(entrada.trabajo, contado, entrada.trabajo === this.vista);
    entrada.agentes.evento(ev, entrada.ocupada, this.ahora());
    if (ev.type === 'result' && entrada.cede) void this.ceder(entrada);
    this.siYaNoTrabaja(entrada, trabajaba);
  }

  /** Los que esperan le dejan su lugar al que interrumpió; si no llega, siguen ellos. */
  private async ceder(entrada: SessionEntry): Promise<void> {
    const { trabajo } = entrada;
    entrada.cede = false;
    if (entrada.espera.size === 0) return;
    entrada.porLlegar++;
    await pausa(LLEGA);
    // Pueden tardar en copiarse sus archivos.
    await entrada.llegando;
    entrada.porLlegar--;
    const varemo_leidos = entrada.ocupada || entrada.cerrando ? [] : this.esperas.soltar(entrada);
    if (varemo_leidos.length > 0)
      this.al.alEvento?.(
        trabajo,
        { type: 'varemo_sueltos', varemo_leidos },
        trabajo === this.vista,
      );
    this.siYaNoTrabaja(entrada);
  }

  private siYaNoTrabaja(entrada: SessionEntry, trabajaba = true): void {
    // A la que ya le pesan sus fotos no le llega nada más, ni puro texto: al escribirle se abre otra.
    const sigue = entrada.trabajo === this.vista && entrada.falla !== 'pesado';
    if (!sigue && !entrada.cerrando && !trabaja(entrada)) this.cerrar(entrada.trabajo);
    else if (trabajaba !== seVeTrabajar(entrada)) this.al.alCambio?.();
  }

  /** La página pone la burbuja de lo que manda ella; lo demás que ve la persona le llega así. */
  private contarDicho({ trabajo }: SessionEntry, mensaje: MensajeEnEspera): void {
    if (!seVe(mensaje)) return;
    const { visible: texto = '', adjuntos = [], nota } = mensaje;
    const varemo_dicho = { texto, archivos: soloNombres(adjuntos), ...(nota && { nota }) };
    this.al.alEvento?.(trabajo, { type: 'varemo_dicho', varemo_dicho }, trabajo === this.vista);
  }

  /** Claude Code no se lo dice al asistente, que se quedaría esperando lo que iban a traer. */
  private contarDetenidos(trabajo: string, agentes: Agente[]): void {
    const nombres = agentes.map(a => (enEspanol(a.descripcion) ? a.descripcion : ''));
    if (!this.enviar(trabajo, avisoAlAsistente(nombres))) return;
    const aviso = { type: 'varemo_detenidos', varemo_detenidos: agentes };
    if (!this.al.alEvento?.(trabajo, aviso, trabajo === this.vista))
      this.guardarDetenidos(trabajo, agentes);
  }

  private guardarDetenidos(trabajo: string, agentes: readonly Agente[]): void {
    const suyos = agentes.map(uno => ({ ...uno, t: Date.now() }));
    this.detenidos.set(trabajo, [...(this.detenidos.get(trabajo) ?? []), ...suyos]);
  }

  private alTerminar(entrada: SessionEntry, codigo: number | null, errores: string): void {
    const { trabajo } = entrada;
    const cortada = trabaja(entrada);
    entrada.notas.evento({ type: 'varemo_fin' });
    entrada.cerrando = true;
    entrada.ocupada = false;
    const seFueron = entrada.agentes.acabar();
    this.soltarEntrada(entrada);
    const regresa = this.al.alTerminar?.(trabajo, {
      codigo,
      errores,
      enPantalla: trabajo === this.vista,
      leidos: entrada.leidosAlFinal,
      cortada,
    });
    // Si se ve, la página lo dice.
    if (cortada && regresa !== true) this.guardarDetenidos(trabajo, seFueron);
    this.esperas.acabar(entrada, regresa === true);
    this.al.alCambio?.();
  }
}
