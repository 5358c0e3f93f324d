// Quien baja e instala las versiones de Varemo en una copia instalada. Sólo instala una más nueva, completa y
// firmada; instalarla es cambiar cuál se abre, así que salir no tarda y un corte de luz no deja nada a medias.
import { createHash, createPublicKey, type KeyObject } from 'node:crypto';
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, statfs } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { type Hacer, llevar } from '../../../../cimientos/nube/principal/llevar.ts';
import { NO_ABRE, SIN_LUGAR } from '../../comun/registros.ts';
import { comparar } from '../../comun/versiones.ts';
import { codigoDelError } from '../errores.ts';
import type { Sucesos, Updater } from '../updater.ts';
import { bajar, traer } from './bajar.ts';
import type { Copia } from './copia.ts';
import { type Descripcion, leerDescripcion, nombreDe } from './descripcion.ts';
import { fallar } from './fallar.ts';

const TOPE_DESCRIPCION = 64 * 1024;
/** Las veces que una versión puede no abrir antes de dejar de instalarla. */
const OPORTUNIDADES = 2;
/** Las veces que una versión ocupa su paquete, mientras se pone en su lugar. */
const OCUPA = 6;
/** Lo que se le deja a la persona para que siga trabajando. */
const SUYO = 200 * 1024 * 1024;

/** Dónde se publican las versiones, y con qué llave están firmadas. */
export interface Origen {
  url: string;
  llave: KeyObject;
}

export interface PiezasDelInstalador {
  copia: Copia;
  /** La que corre. */
  version: string;
  origen: Origen;
  /** Sale de la aplicación, sin preguntar. */
  salir: () => void;
  /** Vuelve a abrir la aplicación cuando este proceso acabe. */
  reabrirAlAcabar: () => void;
  /** Al salir, o lo último que hace este proceso; puede ser las dos veces. */
  alAcabar?: (f: () => void) => void;
  plataforma?: NodeJS.Platform;
  hacer?: Hacer;
  /** Los bytes que le quedan al disco de esa carpeta. */
  libres?: (carpeta: string) => Promise<number>;
}

async function libresEn(carpeta: string): Promise<number> {
  const { bavail, bsize } = await statfs(carpeta);
  return bavail * bsize;
}

/** De `app-update.yml`, que viene con la versión. */
export function leerOrigen(recursos: string): Origen {
  const texto = readFileSync(join(recursos, 'app-update.yml'), 'utf8');
  const dato = (cual: string) => new RegExp(`^${cual}: *"?([^"\\s]+)`, 'm').exec(texto)?.[1] ?? '';
  const key = Buffer.from(dato('llave'), 'base64');
  return { url: dato('url'), llave: createPublicKey({ key, format: 'der', type: 'spki' }) };
}

export class Instalador extends EventEmitter<Sucesos> implements Updater {
  bajaSola = true;
  instalaAlSalir = true;
  permiteAnteriores = false;
  canal: string | null = null;
  registro: Updater['registro'] = null;
  private readonly piezas: PiezasDelInstalador;
  private buscando: Promise<void> | null = null;
  /** La que está completa y espera instalarse. */
  private lista: string | null = null;

  constructor(piezas: PiezasDelInstalador) {
    super();
    this.piezas = piezas;
    const { alAcabar = (f: () => void) => void process.once('exit', f) } = piezas;
    alAcabar(() => {
      if (this.instalaAlSalir) this.cambiar();
    });
  }

  buscar(): Promise<void> {
    this.buscando ??= this.buscarYa()
      .catch(error => {
        this.fallo(error);
        throw error;
      })
      .finally(() => {
        this.buscando = null;
      });
    return this.buscando;
  }

  private fallo(error: unknown): void {
    this.registro?.error(error);
    this.emit('error', error);
  }

  private async buscarYa(): Promise<void> {
    this.emit('busca');
    const hallada = await this.describir();
    const orden = comparar(hallada.version, this.piezas.version);
    if (orden !== 1 && !(orden === -1 && this.permiteAnteriores)) {
      this.registro?.info(`La publicada es la ${hallada.version}: no hay otra`);
      this.emit('no_hay');
      return;
    }
    const { fallo } = this.piezas.copia.leer();
    if (fallo?.version === hallada.version && fallo.veces >= OPORTUNIDADES)
      fallar(NO_ABRE, `La ${fallo.version} no abre en esta compu`);
    this.emit('hay');
    if (!this.bajaSola) return;
    await this.conseguir(hallada);
    this.lista = hallada.version;
    this.registro?.info(`La ${hallada.version} está completa`);
    this.emit('bajada', { version: hallada.version });
    this.emit('entregada');
  }

  private async describir(): Promise<Descripcion> {
    const { origen, plataforma = process.platform, hacer = llevar } = this.piezas;
    const canal = this.canal ?? 'latest';
    const direccion = `${origen.url}/${nombreDe(canal, plataforma)}`;
    const texto = await traer(direccion, { tope: TOPE_DESCRIPCION }, hacer);
    const descripcion = leerDescripcion(texto.toString(), origen.llave);
    if (descripcion.canal !== canal || descripcion.sistema !== plataforma)
      fallar('ERR_UPDATER_INVALID_INFO', 'Contestó la versión de otro canal o de otro sistema');
    return descripcion;
  }

  /** Una versión nueva nunca se acaba el disco de la persona. */
  private async conseguir(descripcion: Descripcion): Promise<void> {
    const { copia, libres = libresEn } = this.piezas;
    const { version, medida, sha512 } = descripcion;
    if (copia.tiene(version, sha512)) return;
    try {
      if ((await libres(copia.carpeta)) < medida * OCUPA + SUYO)
        fallar(SIN_LUGAR, `Al disco le falta espacio para la ${version}`);
      await this.traerla(descripcion);
    } catch (error) {
      if (codigoDelError(error) === SIN_LUGAR)
        await rm(copia.provisional, { recursive: true, force: true });
      throw error;
    }
  }

  private async traerla({ version, archivo, medida, sha512 }: Descripcion): Promise<void> {
    const { copia, origen, hacer = llevar } = this.piezas;
    const parcial = join(copia.provisional, `${sha512.slice(0, 16)}.parcial`);
    await mkdir(copia.provisional, { recursive: true });
    for (const sobra of await readdir(copia.provisional))
      if (sobra !== basename(parcial))
        await rm(join(copia.provisional, sobra), { recursive: true, force: true });
    this.registro?.info(`Se baja la ${version}: ${medida} bytes`);
    await bajar(`${origen.url}/${archivo}`, parcial, medida, hacer);
    const paquete = await readFile(parcial);
    const suya = createHash('sha512').update(paquete).digest('hex');
    if (suya === sha512) await copia.agregar(version, paquete, sha512);
    // Uno que no es el publicado no se continúa: se baja otra vez.
    await rm(parcial, { force: true });
    if (suya !== sha512)
      fallar('ERR_CHECKSUM_MISMATCH', `El paquete de la ${version} llegó distinto`);
  }

  /** De un solo paso; contesta si se pudo. */
  private cambiar(): boolean {
    if (!this.lista) return false;
    try {
      if (this.piezas.copia.abrirCon(this.lista, this.piezas.version))
        this.registro?.info(`La próxima vez se abre la ${this.lista}`);
      return true;
    } catch (error) {
      // Sigue bajada: al salir, o si la persona lo pide, se intenta otra vez.
      this.fallo(error);
      return false;
    }
  }

  /** Nunca enseña ventanas suyas. */
  instalar({ reabre }: { callado: boolean; reabre: boolean }): void {
    if (!this.cambiar()) return;
    if (reabre) this.piezas.reabrirAlAcabar();
    this.piezas.salir();
  }
}
