// Lo único que la aplicación conoce de su actualizador: si se actualiza sola, qué versión ya bajó y si se
// puede instalar. Cuándo buscar, reiniciar o avisar lo deciden otros.
import type { Atorada } from '../comun/aviso.ts';
import { type Canal, INCOMPLETA, NO_ABRE } from '../comun/registros.ts';
import { esta, version as versionDe, versiones } from '../comun/versiones.ts';
import {
  codigoDelError,
  type ErrorContado,
  errorQueCuenta,
  esDeLaFirma,
  mensajeDelError,
} from './errores.ts';
import type { Updater } from './updater.ts';

export type Paso = 'buscar' | 'bajar' | 'instalar';

export interface ErrorAnotado extends ErrorContado {
  paso: Paso;
  /** La versión que se buscaba. */
  a: string | null;
  cuando: string;
}

/** De lo que se recuerda de una vez a otra, lo que sabe el actualizador. */
export interface CambioDelActualizador {
  bajada?: { version: string; desde: string };
  error?: ErrorAnotado | null;
}

export interface OpcionesDelActualizador {
  updater?: Updater | null;
  /** Cambió algo que la página tiene que ver. */
  alCambiar?: () => void;
  alAnotar?: (cambio: CambioDelActualizador) => void;
  ahora?: () => Date;
}

const DE_TODOS = 'latest';

export class Actualizador {
  updater: Updater | null;
  readonly alCambiar: () => void;
  readonly alAnotar: (cambio: CambioDelActualizador) => void;
  readonly ahora: () => Date;
  /** La aplicación se puede actualizar sola. */
  automatica = false;
  /** Ya se bajó una desde que se abrió. */
  bajada = false;
  version: string | null = null;
  /** Lo último que se buscó o se bajó no se pudo, o todavía no está publicado. */
  fallo = false;
  error: string | null = null;
  private noAbre = false;
  paso: Paso = 'buscar';
  buscada: string | null = null;
  /** Las que la nube retiró: nunca se instalan. */
  retiradas: string[] = [];
  /** Una visita fija la versión: mientras dure, salir no instala. */
  fijada = false;
  /** En la Mac, el instalador del sistema ya tiene la versión bajada. */
  enSquirrel = false;

  constructor(opciones: OpcionesDelActualizador = {}) {
    this.updater = opciones.updater ?? null;
    this.alCambiar = opciones.alCambiar ?? (() => {});
    this.alAnotar = opciones.alAnotar ?? (() => {});
    this.ahora = opciones.ahora ?? (() => new Date());
  }

  /** La aplicación se está actualizando sola. */
  get sola(): boolean {
    return this.automatica && (this.lista || !this.fallo);
  }

  get atorada(): Atorada | null {
    if (!this.automatica || this.sola) return null;
    return this.noAbre ? 'no abre' : 'se intenta';
  }

  /** La versión bajada se puede instalar. */
  get lista(): boolean {
    return this.bajada && !esta(this.version, this.retiradas);
  }

  iniciar(): boolean {
    const { updater } = this;
    if (!updater) return false;
    this.automatica = true;
    updater.bajaSola = true;
    updater.permiteAnteriores = false;
    this.revisarRetiradas();
    updater.on('busca', () => {
      this.paso = 'buscar';
    });
    updater.on('hay', () => {
      this.paso = 'bajar';
    });
    updater.on('bajada', ({ version }) => this.seBajo(versionDe(version)));
    updater.on('no_hay', () => {
      this.fallo = true;
      this.noAbre = false;
      this.alCambiar();
    });
    updater.on('error', error => this.seFallo(error));
    return true;
  }

  private seBajo(version: string | null): void {
    const nueva = version !== null && version !== this.version;
    this.bajada = true;
    this.fallo = false;
    this.paso = 'instalar';
    if (nueva) {
      this.version = version;
      this.enSquirrel = false;
    }
    this.revisarRetiradas();
    const desde = this.ahora().toISOString();
    this.alAnotar({ error: null, ...(nueva && { bajada: { version, desde } }) });
    this.alCambiar();
  }

  private seFallo(error: unknown): void {
    this.error = mensajeDelError(error);
    this.noAbre = codigoDelError(error) === NO_ABRE;
    this.fallo = true;
    if (esDeLaFirma(error)) {
      // De ahí en adelante la persona la baja de su página.
      this.automatica = false;
      this.revisarRetiradas();
    }
    const contado = errorQueCuenta(error);
    if (contado) {
      const cuando = this.ahora().toISOString();
      this.alAnotar({ error: { ...contado, paso: this.paso, a: this.buscada, cuando } });
    }
    if (this.bajada && codigoDelError(error) === INCOMPLETA) {
      this.bajada = false;
      this.buscar(this.version, this.updater?.canal === 'pruebas' ? 'pruebas' : 'estable');
    }
    this.alCambiar();
  }

  ponerCanal(canal: Canal): void {
    const { updater } = this;
    if (!updater) return;
    const suyo = canal === 'pruebas' ? 'pruebas' : DE_TODOS;
    if ((updater.canal ?? DE_TODOS) !== suyo) updater.canal = suyo;
    // Cambiar de canal no regresa a nadie a una versión anterior.
    updater.permiteAnteriores = false;
  }

  /** Con la lista de la nube, o con la que ya se tenía: lo retirado o fijado no se instala al salir. */
  revisarRetiradas(lista: unknown = this.retiradas): void {
    this.retiradas = versiones(lista);
    const retirada = this.bajada && !this.lista;
    if (this.updater) this.updater.instalaAlSalir = this.automatica && !retirada && !this.fijada;
  }

  /** Empieza o termina la visita que fija la versión. */
  fijar(si: boolean): void {
    this.fijada = si;
    this.revisarRetiradas();
  }

  /** Salir ahora instala la versión bajada. */
  instalaAlSalir(plataforma: NodeJS.Platform = process.platform): boolean {
    if (!this.automatica || !this.lista || !this.updater?.instalaAlSalir) return false;
    return plataforma !== 'darwin' || this.enSquirrel;
  }

  /** Contesta si se empezó a buscar. */
  buscar(ultima: unknown, canal: Canal = 'estable'): boolean {
    const buscada = versionDe(ultima);
    if (!this.updater || !this.automatica || esta(buscada, this.retiradas)) return false;
    this.ponerCanal(canal);
    if (this.bajada && buscada !== null && buscada === this.version) return false;
    this.fallo = false;
    this.buscada = buscada;
    // Lo que falle llega también por su suceso.
    void (async () => this.updater?.buscar())().catch(() => {});
    return true;
  }

  /** Instala y vuelve a abrir; contesta si se le pidió al actualizador. */
  reabrir(): boolean {
    if (!this.updater || !this.lista) return false;
    this.updater.instalar({ callado: true, reabre: true });
    return true;
  }
}
