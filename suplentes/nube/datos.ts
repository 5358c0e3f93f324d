// Lo que la nube suplente sabe de su despacho, en una carpeta. Junto quedan las configuraciones de las compus de su
// gente (`nube*.json`), que son de ellas: ahí está la llave del despacho, y la nube nunca las lee.
import { createHash, type JsonWebKey } from 'node:crypto';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Papel } from '../../app/cimientos/nube/comun/registros.ts';
import { escribirEnteroYa, leerJsonYa } from '../../app/cimientos/nucleo/principal/archivos.ts';
import type { CostoDelDespacho } from '../../app/despacho/honorarios/comun/registros.ts';
import type { Calidad } from './calidad/guardado.ts';
import type { Acceso } from './despacho/accesos.ts';
import type { AuditoriaAnunciada } from './despacho/auditorias.ts';
import type { Responsables } from './despacho/calidad.ts';
import type { LoQuePuede } from './despacho/capacidad.ts';
import type { Formacion } from './despacho/capacitacion.ts';
import type { Equipo } from './despacho/equipos.ts';
import type { Aprobacion } from './despacho/expediente.ts';
import type { Firma } from './despacho/firmas.ts';
import type { LoCobrado } from './despacho/honorarios.ts';
import type { Invitacion } from './despacho/invitaciones.ts';
import type { Reparto } from './despacho/reparto.ts';
import type { Revision } from './despacho/rutina.ts';
import type { Apartado, EstadoDeCompu } from './despacho/tablero.ts';
import type { TiempoDeCompu } from './despacho/tiempo.ts';
import { type Almacen, abrirAlmacen } from './distancia/almacen.ts';
import type { Celular, InvitacionDeCelular } from './distancia/celulares.ts';
import type { ConteoEnCamino } from './distancia/conteos.ts';
import type { CopiaGuardada } from './distancia/copias.ts';
import type { DecisionEnCamino } from './distancia/decisiones.ts';
import type { Mirada } from './distancia/mirando.ts';
import type { PapelPedido } from './distancia/papeles.ts';
import type { ComentarioRecibido } from './soporte/comentarios.ts';
import type { DiagnosticoRecibido } from './soporte/diagnosticos.ts';

export interface Persona {
  id: string;
  nombre: string;
  /** El que se le dio; el que cuenta lo dice `rolDe`. */
  rol: Papel | null;
  administra: boolean;
  /** Cuándo se le quitó el acceso. */
  baja?: string;
  /** Se le invitó otra vez y todavía no entra: mientras, nada vuelve a ser suyo. */
  porVolver?: true;
  /** Su lugar en el plan de equipo de Claude, y quién lo dijo. */
  lugar?: { lugar: 'estandar' | 'premium' | null; no_se: boolean; quien: string };
}

export interface Compu {
  de: string;
  /** La huella del acceso con el que entró la última vez. */
  acceso: string;
  primera: string;
  vista: string;
  quitada?: string;
  /** Quién se la quitó. */
  quito?: string;
  auditorias?: AuditoriaAnunciada[];
  /** Por qué no puede traer las copias, si no puede. */
  problema?: { problema: string; desde: string };
  estado?: EstadoDeCompu;
  puede?: LoQuePuede;
  apartados?: Apartado[];
  /** La última vez que dijo que lo que apartó sigue siendo suyo. */
  late?: string;
}

export interface AccesoDado {
  de: string;
  quitado?: string;
  /** Cuándo entró con una invitación, y quién la hizo. */
  desde?: string;
  invito?: string;
}

export interface Despacho {
  nombre: string;
  /** La primera es la titular de la cuenta. */
  personas: Persona[];
  /** De quién es cada acceso, por su huella: el acceso mismo sólo lo tiene su compu. */
  accesos: Record<string, AccesoDado>;
  invitaciones: Record<string, Invitacion>;
  compus: Record<string, Compu>;
  /** Cómo se llama cada auditoría que alguna vez llevó una compu, cifrado: lo que se anotó de ella lo sigue diciendo. */
  nombres?: Record<string, string>;
  /** Quién lleva cada auditoría como encargado, por la huella de la empresa. */
  encargados: Record<string, string>;
  equipos: Equipo[];
  quienAbrio: Acceso[];
  responsables: Responsables;
  /** La aplicación de Microsoft del despacho: la última que se guardó en una de sus compus. */
  microsoft?: { aplicacion: string; directorio: string; desde: string };
  /** La carpeta de sus plantillas; sin ella, las de siempre. */
  plantillas?: string;
  /** Las formas de papeles que ofrecieron sus compus. */
  ofrecidas?: { papel: string; rubro: string; forma: string; ejemplo: string }[];
  politicas: Record<string, unknown>;
  /** Lo que se decidió de cada versión de la herramienta. */
  aprobaciones?: Aprobacion[];
  /** Las copias para el socio; se prendieron alguna vez si hay algo aquí. */
  copia?: boolean;
  /** A qué hora de la noche se actualizan sus compus, si la escogieron. */
  noche?: number;
  /** Lo que el despacho cobra por auditoría, en horas. */
  horas: number | null;
  tiempos: Record<string, TiempoDeCompu>;
  cobrado: Record<string, LoCobrado>;
  costo: CostoDelDespacho;
  formacion: Record<string, Formacion>;
  /** Cuándo confirmó cada persona la de cada año. */
  independencia?: Record<string, Record<string, string>>;
  /** Lo demás de su registro de calidad. */
  calidad?: Calidad;
  /** La revisión de cada día, por auditoría, ejercicio y fecha. */
  rutinas?: Record<string, Revision>;
  /** A quién le toca cada papel, por auditoría y ejercicio. */
  repartos?: Record<string, Reparto>;
  /** Lo firmado en una compu que se aplica en otra, por su huella. */
  firmas?: Record<string, Firma>;
  /** Lo que se decidió desde una copia, por su identidad. */
  decisiones?: Record<string, DecisionEnCamino>;
  /** Cuándo se retiró cada decisión que no había llegado: si venía en camino, ya no entra. */
  retiradasAntes?: Record<string, string>;
  /** De qué llave son las copias: cada vez que se cambia, la que sigue. */
  epoca?: number;
  /** Por su empresa, su ejercicio y la compu que la lleva; lo que dicen está aparte, cifrado. */
  copias?: Record<string, CopiaGuardada>;
  /** La última versión de cada una, aunque ya se haya borrado: quien la miraba no acepta una anterior. */
  versiones?: Record<string, number>;
  /** Las que se borraron un mes después de cerrar su legajo. */
  cerradas?: string[];
  /** Qué auditorías no manda cada compu: lo decidió alguien. */
  noMandan?: string[];
  /** Los que se pidieron desde una copia, por su identidad. */
  papeles?: Record<string, PapelPedido>;
  /** Lo que se contó en un celular y no ha llegado a su compu, por su identidad. */
  conteos?: Record<string, ConteoEnCamino>;
  /** Los que entraron con el código de alguien, por su identidad. */
  celulares?: Record<string, Celular>;
  /** Con la que se presenta ante quien les lleva los avisos. */
  llaveDeAvisos?: JsonWebKey;
  /** Los códigos que todavía sirven, por la huella de su invitación. */
  porEmparejar?: Record<string, InvitacionDeCelular>;
  /** Los que ya se usaron: a quien llega después se le dice que otro entró con él. */
  codigosUsados?: string[];
  /** Qué copia tiene abierta cada compu. */
  miran?: Record<string, Mirada>;
  comentarios?: ComentarioRecibido[];
  diagnosticos: DiagnosticoRecibido[];
}

export const huellaDeSecreto = (secreto: string): string =>
  createHash('sha256').update(secreto).digest('hex');

/** Uno que guardó una versión anterior de este suplente se funda otra vez. */
const esDeHoy = (leido: unknown): leido is Despacho =>
  typeof (leido as Despacho | null)?.formacion === 'object';

export interface Datos {
  despacho: Despacho;
  almacen: Almacen;
  guardar(): void;
  /** La configuración de la compu de la titular. */
  config: string;
  /** El puerto en el que estuvo la última vez, o 0. */
  puerto: number;
  /** Pone en las configuraciones la dirección en la que quedó la nube. */
  unir(direccion: string): void;
}

function escribir(archivo: string, valor: unknown) {
  escribirEnteroYa(archivo, `${JSON.stringify(valor, null, 1)}\n`, { modo: 0o600 });
}

/** Un despacho nuevo, con la configuración de la compu de cada persona. */
export interface Fundado {
  despacho: Despacho;
  configuraciones: Record<string, { licencia: string; compu: string; persona: string }>;
}

export function abrirDatos(carpeta: string, fundar: () => Fundado): Datos {
  const archivo = join(carpeta, 'despacho.json');
  const leido = leerJsonYa(archivo);
  let despacho: Despacho;
  if (esDeHoy(leido)) despacho = leido;
  else {
    const fundado = fundar();
    despacho = fundado.despacho;
    for (const [nombre, config] of Object.entries(fundado.configuraciones))
      escribir(join(carpeta, nombre), { url: '', ...config });
  }
  const guardar = () => escribir(archivo, despacho);
  guardar();
  const config = join(carpeta, 'nube.json');
  const { url } = (leerJsonYa(config) ?? {}) as { url?: string };
  return {
    despacho,
    almacen: abrirAlmacen(join(carpeta, 'copias')),
    guardar,
    config,
    puerto: url ? Number(new URL(url).port) : 0,
    unir(direccion) {
      for (const nombre of readdirSync(carpeta).filter(uno => /^nube(?:-\w+)?\.json$/.test(uno))) {
        const suya = leerJsonYa(join(carpeta, nombre)) as object | null;
        if (suya) escribir(join(carpeta, nombre), { ...suya, url: direccion });
      }
    },
  };
}
