// Qué hace OneDrive en esta compu: sus cuentas, qué carpetas sincroniza y de quién es cada una. Se lee aquí
// y no sale de aquí: ni a un archivo ni a la bitácora.
import { readdir } from 'node:fs/promises';
import { basename, join, relative } from 'node:path';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { textos } from '../../nucleo/comun/formas.ts';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { correrCorto } from '../../programas/principal/corto.ts';
import type { Respuestas } from '../../puente/comun/tabla.ts';
import type { onedrive as tabla } from '../comun/puente.ts';
import { deCarpetas, lineaDeMac, lineaDeWindows } from './cuentas.ts';
import {
  type DeQuien,
  deCuentasCompleto,
  deQuienEs,
  deRegistro,
  deSincronizadas,
  type Lectura,
  sincroniza,
} from './registro.ts';

const CUENTAS = 'HKCU\\Software\\Microsoft\\OneDrive\\Accounts';
const MOTOR = 'HKCU\\Software\\SyncEngines\\Providers\\OneDrive';
/** Lo que espera cada consulta: los programas del plugin aguardan a la primera. */
const LIMITE = 10_000;
const VALE = 60_000;
const VARIABLE = 'VAREMO_ONEDRIVE_SINCRONIZA';
const EN_EL_ENTORNO = ['OneDriveCommercial', 'OneDrive', 'OneDriveConsumer'];
/** Lo más que se espera a una carpeta al buscar la del equipo. */
const PACIENCIA = 3000;

const esOneDrive = (nombre: string) => /^onedrive/i.test(nombre);

export type OneDrive = ReturnType<typeof crearOneDrive>;

export function crearOneDrive(sistema: Pick<Sistema, 'plataforma' | 'entorno' | 'casa'>) {
  const { plataforma, entorno, casa } = sistema;
  const enWindows = plataforma === 'win32';
  const registro = join(entorno.SystemRoot || 'C:\\Windows', 'System32', 'reg.exe');
  const consultar = (...que: string[]) => correrCorto(registro, ['query', ...que], LIMITE);

  let leida: { cuando: number; lectura: Lectura } | null = null;

  /** Null fuera de Windows, donde no hay registro. */
  async function leer(): Promise<Lectura | null> {
    if (!enWindows) return null;
    if (leida && Math.abs(Date.now() - leida.cuando) < VALE) return leida.lectura;
    const [cuentas, motor] = await Promise.all([consultar(CUENTAS, '/s'), consultar(MOTOR, '/s')]);
    // La que no arrancó o se cortó no borra lo que ya se sabía; sin esa llave, sí está vacía.
    const antes = leida?.lectura;
    const lectura: Lectura = {
      cuentas: cuentas.codigo === -1 && antes ? antes.cuentas : deCuentasCompleto(cuentas.salida),
      sincronizadas:
        motor.codigo === -1 && antes ? antes.sincronizadas : deSincronizadas(motor.salida),
    };
    leida = { cuando: Date.now(), lectura };
    const carpetas = sincroniza(lectura);
    // Los programas del plugin la heredan.
    if (carpetas.length > 0 || cuentas.codigo === 0) entorno[VARIABLE] = JSON.stringify(carpetas);
    return lectura;
  }

  let primera: Promise<unknown> | null = null;

  const nombresDe = (carpeta: string) =>
    aLoMas(
      PACIENCIA,
      readdir(carpeta).catch(() => []),
    ).then(nombres => (nombres ?? []).filter(esOneDrive).map(nombre => join(carpeta, nombre)));

  /** Las carpetas de OneDrive de esta compu. */
  async function raices(): Promise<string[]> {
    const [deLaNube, deLaCasa] = await Promise.all([
      nombresDe(join(casa, 'Library', 'CloudStorage')),
      nombresDe(casa),
    ]);
    const puestas = EN_EL_ENTORNO.flatMap(variable => entorno[variable] || []);
    return [...new Set([...deLaNube, ...puestas, ...deLaCasa])];
  }

  /** La carpeta a la que lleva ese camino en esta compu, sin salirse nunca de OneDrive. */
  async function hallar(raiz: string, rel: string): Promise<string | null> {
    const partes = rel.split(/[\\/]/).filter(Boolean);
    if (partes.length === 0 || partes.some(parte => /^\.+$/.test(parte))) return null;
    const ruta = join(raiz, ...partes);
    if (relative(raiz, ruta).startsWith('..')) return null;
    const datos = await aLoMas(
      PACIENCIA,
      puerta.datos(ruta).catch(() => null),
    );
    return datos?.carpeta ? ruta : null;
  }

  async function deQuienSon(rutas: readonly string[]): Promise<Record<string, DeQuien>> {
    const buenas = textos(rutas).filter(Boolean);
    const lectura = buenas.length > 0 ? await leer().catch(() => null) : null;
    return Object.fromEntries(buenas.map(ruta => [ruta, lectura && deQuienEs(ruta, lectura)]));
  }

  const respuestas: Respuestas<typeof tabla> = {
    async cuentasOneDrive() {
      if (plataforma === 'darwin')
        return lineaDeMac(deCarpetas((await raices()).map(raiz => basename(raiz))));
      if (!enWindows) return null;
      const { codigo, salida } = await consultar(CUENTAS, '/s', '/v', 'UserEmail');
      const cuentas = deRegistro(salida);
      // OneDrive tiene carpeta aquí, pero no se pudo ver de quién: mejor no decir nada.
      const conCarpeta = entorno.OneDriveCommercial || entorno.OneDriveConsumer;
      return cuentas.length === 0 && codigo !== 0 && conCarpeta ? null : lineaDeWindows(cuentas);
    },
    deQuienEsCarpeta: deQuienSon,
    async carpetaDelEquipo(caminos) {
      const todas = await raices();
      for (const rel of textos(caminos))
        for (const raiz of todas) {
          const hallada = await hallar(raiz, rel);
          if (hallada) return hallada;
        }
      return null;
    },
  };

  return {
    leer,
    deQuienSon,
    /** Empieza la primera lectura: los programas la esperan. */
    empezar(): void {
      if (!enWindows) return;
      primera = leer()
        .catch(() => {})
        .finally(() => {
          primera = null;
        });
    },
    primeraLectura: () => primera,
    respuestas,
  };
}
