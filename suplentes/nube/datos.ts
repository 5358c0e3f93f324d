// Lo que la nube suplente sabe de su despacho, en una carpeta. Junto quedan las configuraciones de las compus de su
// gente (`nube*.json`), que son de ellas: ahí está la llave del despacho, y la nube nunca las lee.
import { createHash, type JsonWebKey } from 'node:crypto';
import { readdirSync } from 'node:fs';
import { join } from 'node:path';
import type { Papel } from '../../app/cimientos/nube/comun/registros.ts';
import { escribirEnteroYa, leerJsonYa } from '../../app/cimientos/nucleo/principal/archivos.ts';
import type { CostoDelDespacho } from '../../app/despacho/honorarios/comun/registros.ts';
import { type Almacen, abrirAlmacen } from './distancia/almacen.ts';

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
  /** Por qué no puede traer las copias, si no puede. */
  problema?: { problema: string; desde: string };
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

/** Lo que guarda cada tema lo agrega él, con su tipo. */
export interface Despacho {
  nombre: string;
  /** La primera es la titular de la cuenta. */
  personas: Persona[];
  /** De quién es cada acceso, por su huella: el acceso mismo sólo lo tiene su compu. */
  accesos: Record<string, AccesoDado>;
  compus: Record<string, Compu>;
  /** Cómo se llama cada auditoría que alguna vez llevó una compu, cifrado: lo que se anotó de ella lo sigue diciendo. */
  nombres?: Record<string, string>;
  /** Quién lleva cada auditoría como encargado, por la huella de la empresa. */
  encargados: Record<string, string>;
  /** La aplicación de Microsoft del despacho: la última que se guardó en una de sus compus. */
  microsoft?: { aplicacion: string; directorio: string; desde: string };
  /** La carpeta de sus plantillas; sin ella, las de siempre. */
  plantillas?: string;
  /** Las formas de papeles que ofrecieron sus compus. */
  ofrecidas?: { papel: string; rubro: string; forma: string; ejemplo: string }[];
  politicas: Record<string, unknown>;
  /** Las copias para el socio; se prendieron alguna vez si hay algo aquí. */
  copia?: boolean;
  /** A qué hora de la noche se actualizan sus compus, si la escogieron. */
  noche?: number;
  /** Lo que el despacho cobra por auditoría, en horas. */
  horas: number | null;
  costo: CostoDelDespacho;
  /** Cuándo confirmó cada persona la de cada año. */
  independencia?: Record<string, Record<string, string>>;
  /** Cuándo se retiró cada decisión que no había llegado: si venía en camino, ya no entra. */
  retiradasAntes?: Record<string, string>;
  /** De qué llave son las copias: cada vez que se cambia, la que sigue. */
  epoca?: number;
  /** La última versión de cada una, aunque ya se haya borrado: quien la miraba no acepta una anterior. */
  versiones?: Record<string, number>;
  /** Las que se borraron un mes después de cerrar su legajo. */
  cerradas?: string[];
  /** Qué auditorías no manda cada compu: lo decidió alguien. */
  noMandan?: string[];
  /** Con la que se presenta ante quien les lleva los avisos. */
  llaveDeAvisos?: JsonWebKey;
  /** Los que ya se usaron: a quien llega después se le dice que otro entró con él. */
  codigosUsados?: string[];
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
