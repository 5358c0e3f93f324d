// Lo que la nube suplente sabe de su despacho, en una carpeta.
import { createHash, randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { escribirEnteroYa, leerJsonYa } from '../../app/cimientos/nucleo/principal/archivos.ts';
import type { Revision } from './rutina.ts';

export interface Persona {
  id: string;
  nombre: string;
  rol: 'socio' | 'encargado' | null;
  administra: boolean;
  /** La huella de su acceso: el acceso mismo sólo lo tiene su compu. */
  acceso: string;
  /** Cuándo se le quitó. */
  baja?: string;
}

/** Una auditoría que lleva una compu. Sus nombres vienen cifrados: aquí nadie los lee. */
export interface AuditoriaAnunciada {
  huella: string;
  ejercicio: string;
  nombre: string;
  identidad: string;
  carpetas: string;
}

export interface Despacho {
  nombre: string;
  /** La primera es la titular de la cuenta. */
  personas: Persona[];
  compus: Record<
    string,
    { de: string; vista: string; quitada?: string; auditorias?: AuditoriaAnunciada[] }
  >;
  /** La aplicación de Microsoft del despacho: la última que se guardó en una de sus compus. */
  microsoft?: { aplicacion: string; directorio: string; desde: string };
  /** La carpeta de sus plantillas; sin ella, las de siempre. */
  plantillas?: string;
  /** Las formas de papeles que ofrecieron sus compus. */
  ofrecidas?: { papel: string; rubro: string; forma: string; ejemplo: string }[];
  politicas: Record<string, unknown>;
  /** Lo que el despacho cobra por auditoría, en horas. */
  horas: number | null;
  /** La revisión de cada día, por auditoría, ejercicio y fecha. */
  rutinas?: Record<string, Revision>;
  diagnosticos: { folio: string; envio: string | null; diagnostico: unknown }[];
}

export const huellaDeAcceso = (acceso: string): string =>
  createHash('sha256').update(acceso).digest('hex');

const GENTE = [
  { id: 'titular', compu: null, nombre: 'Rosa Peña', rol: 'socio', administra: true },
  { id: 'p1', compu: 'socio', nombre: 'Julián Ortega', rol: 'socio', administra: false },
  { id: 'p2', compu: 'encargada', nombre: 'Ana Solís', rol: 'encargado', administra: false },
  { id: 'p3', compu: 'auxiliar', nombre: 'Luis Mora', rol: null, administra: false },
] as const;

/** La configuración que une la compu de una persona a esta nube. */
const configDe = (carpeta: string, compu: string | null): string =>
  join(carpeta, compu ? `nube-${compu}.json` : 'nube.json');

function escribir(archivo: string, valor: unknown) {
  escribirEnteroYa(archivo, `${JSON.stringify(valor, null, 1)}\n`, { modo: 0o600 });
}

/** Un despacho nuevo, con la configuración de la compu de cada persona. */
function fundar(carpeta: string): Despacho {
  const llave = randomBytes(24).toString('base64url');
  const personas = GENTE.map(({ compu, ...persona }) => {
    const acceso = `varemo_${randomBytes(24).toString('base64url')}`;
    escribir(configDe(carpeta, compu), {
      url: '',
      licencia: `${acceso}.${llave}`,
      compu: randomBytes(16).toString('hex'),
      persona: persona.nombre,
    });
    return { ...persona, acceso: huellaDeAcceso(acceso) };
  });
  return {
    nombre: 'Peña y Asociados',
    personas,
    compus: {},
    politicas: { aprobar_planeacion: true, fijar_version: false },
    horas: null,
    diagnosticos: [],
  };
}

export interface Datos {
  despacho: Despacho;
  guardar(): void;
  /** La configuración de la compu de la titular. */
  config: string;
  /** El puerto en el que estuvo la última vez, o 0. */
  puerto: number;
  /** Pone en las configuraciones la dirección en la que quedó la nube. */
  unir(direccion: string): void;
}

export function abrirDatos(carpeta: string): Datos {
  const archivo = join(carpeta, 'despacho.json');
  const despacho = (leerJsonYa(archivo) as Despacho | null) ?? fundar(carpeta);
  const guardar = () => escribir(archivo, despacho);
  guardar();
  const config = configDe(carpeta, null);
  const { url } = (leerJsonYa(config) ?? {}) as { url?: string };
  return {
    despacho,
    guardar,
    config,
    puerto: url ? Number(new URL(url).port) : 0,
    unir(direccion) {
      for (const { compu } of GENTE) {
        const config = leerJsonYa(configDe(carpeta, compu)) as object | null;
        if (config) escribir(configDe(carpeta, compu), { ...config, url: direccion });
      }
    },
  };
}
