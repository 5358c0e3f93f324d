// Un proceso de Claude Code: se abre en la carpeta de una auditoría, recibe mensajes y entrega cada
// evento que escribe. Cuando acaba, no deja nada suyo en la compu.
import type { ChildProcess } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { mkdirSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { join, resolve } from 'node:path';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { terminar, terminarRestos } from '../../../../cimientos/programas/principal/lanzar.ts';
import { porRenglones } from '../../../../cimientos/programas/principal/renglones.ts';
import { puestos, SIN_CANDADOS } from '../../comun/candados.ts';
import { leerEvento, type SessionEvent } from '../../comun/eventos.ts';
import { comoSuya } from '../../comun/fallas.ts';
import { type Contenido, interrupcion, mensajeUsuario, siOye } from '../../comun/mensajes.ts';
import { prepararEspera } from '../mensajes/espera.ts';
import { rutaClaude } from '../programa/claude.ts';
import { type Equipo, lanzarEn } from '../programa/equipo.ts';
import { versionSabida } from '../programa/sabida.ts';
import { sinLlaves } from '../vedado/llaves.ts';
import { Medidas } from './medidas.ts';
import { armarOrden, type Conversacion, type Modo } from './orden.ts';
import { borrarRastro } from './rastro.ts';
import {
  type Borradores,
  conservar,
  hacerBorradores,
  marcarTemporal,
  temporalPrivado,
} from './temporal.ts';

export interface OpcionesSesion {
  carpeta: string;
  plugin: string;
  env: NodeJS.ProcessEnv;
  modo: Modo;
  modelo?: string | undefined;
  /** Carpetas o patrones que no puede leer. */
  vedado?: readonly string[];
  /** Hay dónde encerrar sus comandos; sólo de una sesión de trabajo. */
  caja?: boolean;
  /** Sólo de una aclaración. */
  conversacion?: Conversacion;
  /** Lo que ya se dijo y esta sesión no trae, para sus instrucciones. */
  contexto?: string | null | undefined;
  alEvento(ev: SessionEvent): void;
  /** El proceso acabó y su carpeta temporal todavía está. */
  alSalir?(): void;
  /** Ya no queda nada suyo; sin código, lo terminó una señal o no arrancó. */
  alTerminar(codigo: number | null, errores: string): void;
  alAbrir?(proc: ChildProcess): void;
}

// Lo que tarda en cerrarse la salida de un proceso que ya acabó, si algo suyo la retiene.
const GRACIA = 1000;

// A cada petición contesta en cuanto la oye, aunque tarde en detenerse: la que en esto no lo hace ya no oye.
const YA_NO_OYE = 50_000;
const SI_OYE = 'varemo-si-oye';

export class Sesion {
  proc: ChildProcess | null = null;
  /** La id que Claude Code le dio. */
  sesionId = '';
  errores = '';
  temporal: string | null = null;
  compact: string | null = null;
  /** Donde esperan los mensajes que la persona escribe mientras trabaja. */
  espera: string | null = null;
  private medidas = new Medidas({ compact: null, trabajo: null });
  /** Desde cuándo no contesta a lo que se le pidió. */
  private calla: number | null = null;
  /** Lo que llega a pedazos lo escribe el programa en lugar del asistente. */
  private delPrograma = false;
  /** Ya contó algo: al abrir siempre lo hace, aunque nadie le escriba. */
  private dijoAlgo = false;
  /** El gancho de inicio ya corrió: los que revisan cada herramienta también están. */
  private candados: 'por poner' | 'puestos' | 'faltan' = 'por poner';

  constructor(
    private readonly opciones: OpcionesSesion,
    private readonly equipo: Equipo,
  ) {}

  get ventana(): number | undefined {
    return this.medidas.ventana;
  }

  /** Todavía se le puede escribir. */
  get escucha(): boolean {
    const { proc } = this;
    return Boolean(proc?.stdin?.writable) && proc?.exitCode === null && proc.signalCode === null;
  }

  /** Se colgó: no contestó ni que lo oyó. */
  get sorda(): boolean {
    return this.calla !== null && Date.now() - this.calla > YA_NO_OYE;
  }

  /** Lo que deja lo borra quien lleva la conversación. */
  private get sigueOtroDia(): boolean {
    return Boolean(this.opciones.conversacion?.compact);
  }

  async abrir(): Promise<void> {
    const { carpeta, modo, conversacion, env } = this.opciones;
    const programa = rutaClaude(this.equipo);
    if (!programa) throw new Error('Claude Code no está en esta compu.');
    try {
      if (!this.sigueOtroDia)
        this.temporal = await temporalPrivado('c', conversacion?.id ?? carpeta, this.equipo);
      if (conversacion) this.conocer(conversacion.id);
      this.compact = conversacion?.compact ?? (this.temporal && join(this.temporal, 'compact'));
      if (this.compact) mkdirSync(this.compact, { recursive: true, mode: 0o700 });
      let borradores: Borradores | null = null;
      if (modo === 'trabajo' && this.temporal) {
        this.espera = prepararEspera(join(this.temporal, 'espera'));
        borradores = hacerBorradores(this.temporal);
      }
      if (this.temporal) conservar(this.temporal);
      this.medidas = new Medidas({
        compact: this.compact,
        trabajo: modo === 'trabajo' ? carpeta : null,
      });
      const { args, entorno } = await armarOrden(
        {
          ...this.opciones,
          // Claude Code buscaría una ruta relativa desde la carpeta de trabajo.
          plugin: resolve(this.opciones.plugin),
          vedado: this.opciones.vedado ?? [],
          version: await versionSabida(this.equipo, env),
          entorno: env,
          temporal: this.temporal,
          borradores,
          compact: this.compact,
          espera: this.espera,
        },
        this.equipo,
      );
      const orden = sinLlaves([programa, ...args], this.opciones.plugin, this.equipo);
      this.proc = lanzarEn(this.equipo, orden[0]!, orden.slice(1), {
        // Sus comandos escriben donde empieza, y en ningún otro lado.
        cwd: borradores?.suyos ?? carpeta,
        entorno,
      });
    } catch (error) {
      await this.borrarTemporal();
      throw error;
    }
    this.seguir(this.proc);
    try {
      this.opciones.alAbrir?.(this.proc);
    } catch {
      // Quien lleva la cuenta de los procesos no detiene a la sesión.
    }
  }

  /** Con `ahora`, lo lee de inmediato en el mismo turno. Contesta si había quien lo recibiera. */
  enviar(contenido: Contenido, { ahora = false } = {}): boolean {
    // A un mensaje no contesta hasta que acaba el paso: con esto se sabe si todavía oye.
    if (ahora) this.pedir(siOye(SI_OYE));
    return this.escribir(mensajeUsuario(contenido, ahora));
  }

  /** Corta el turno en curso y lo que trabaje aparte; la sesión sigue abierta, si todavía oye. */
  detener(): void {
    if (this.sorda) this.matar();
    else this.pedir(interrupcion(randomUUID()));
  }

  /** Ya no recibirá nada más: termina lo que corra aparte y se cierra. */
  cerrar(): void {
    this.proc?.stdin?.end();
  }

  /** Lo termina sin esperar a que acabe su turno. */
  matar(): void {
    const { proc } = this;
    if (!proc) return;
    terminar(proc);
    setTimeout(() => terminar(proc, 'SIGKILL'), 2 * GRACIA).unref();
  }

  private pedir(peticion: object): void {
    if (this.escribir(peticion)) this.calla ??= Date.now();
  }

  private escribir(renglon: object): boolean {
    if (!this.escucha) return false;
    this.proc?.stdin?.write(`${JSON.stringify(renglon)}\n`);
    return true;
  }

  private seguir(proc: ChildProcess): void {
    let codigo: number | null = null;
    let reloj: NodeJS.Timeout | undefined;
    let acabo = false;
    const acabar = () => {
      clearTimeout(reloj);
      if (!acabo) void this.acabar(codigo);
      acabo = true;
    };
    if (proc.stdout) porRenglones(proc.stdout, renglon => this.alRenglon(renglon));
    proc.stderr?.setEncoding('utf8').on('data', (texto: string) => {
      this.errores += texto;
    });
    proc.on('exit', con => {
      codigo = con;
      terminarRestos(proc);
      reloj = setTimeout(() => {
        terminarRestos(proc, 'SIGKILL');
        acabar();
      }, GRACIA);
    });
    proc.on('close', acabar);
    proc.on('error', error => {
      if (proc.pid !== undefined) return;
      this.errores += error.message;
      acabar();
    });
  }

  private alRenglon(renglon: string): void {
    const ev = leerEvento(renglon);
    if (!ev || this.candados === 'faltan') return;
    this.dijoAlgo = true;
    if (ev.type === 'control_response') this.calla = null;
    // Lo que contesta trae cómo están puestos sus servidores: no sale de aquí.
    if (esRegistro(ev.response) && ev.response.request_id === SI_OYE) return;
    if (this.esDelPrograma(ev)) return;
    if (puestos(ev)) this.candados = 'puestos';
    const empieza = ev.type === 'system' && ev.subtype === 'init';
    if (empieza) this.conocer(String(ev.session_id ?? ''));
    this.entregar(ev);
    if (!empieza || this.candados === 'puestos') return;
    // Quien administra las compus pudo dejar fuera los ganchos del plugin: nada revisaría lo que abre.
    this.candados = 'faltan';
    this.matar();
    for (const uno of SIN_CANDADOS) this.entregar(uno);
  }

  /** Un pedazo de algo que no es una respuesta, como «No response requested.»: sólo al empezar dice de quién es. */
  private esDelPrograma({ type, event }: SessionEvent): boolean {
    if (type !== 'stream_event' || !esRegistro(event)) return false;
    const suyo = this.delPrograma;
    if (event.type === 'message_start')
      this.delPrograma = esRegistro(event.message) && event.message.model === '<synthetic>';
    else if (event.type === 'message_stop') this.delPrograma = false;
    return suyo || this.delPrograma;
  }

  private entregar(ev: SessionEvent): void {
    try {
      this.medidas.evento(ev);
      this.opciones.alEvento(ev);
    } catch {
      // Un evento con otra forma, de una versión que no se conoce, no tira a la aplicación.
    }
  }

  private conocer(id: string): void {
    if (id === this.sesionId) return;
    this.sesionId = id;
    try {
      if (this.temporal) marcarTemporal(this.temporal, this.equipo, id);
    } catch {
      // Sólo hace falta si la aplicación se cierra de golpe.
    }
  }

  private async acabar(codigo: number | null): Promise<void> {
    // Nadie lo cerró: no pudo ni empezar.
    if (!this.dijoAlgo && !this.proc?.stdin?.writableEnded) this.entregar(comoSuya('varemo_abrir'));
    this.opciones.alSalir?.();
    await this.medidas.acabar();
    if (!this.sigueOtroDia) await borrarRastro(this.opciones.env, this.sesionId, this.equipo);
    await this.borrarTemporal();
    this.opciones.alTerminar(codigo, this.errores);
  }

  private async borrarTemporal(): Promise<void> {
    if (!this.temporal) return;
    // Un comando que todavía escribe ahí puede estorbar un instante.
    await rm(this.temporal, { recursive: true, force: true, maxRetries: 5 }).catch(() => {});
  }
}
