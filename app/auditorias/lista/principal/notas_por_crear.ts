// Las carpetas del equipo que un programa anotó porque no las pudo crear (corría sin la aplicación, dentro
// del asistente): se crean desde aquí, cada minuto.
import { join } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { type CarpetasCreadas, crear } from '../../../cimientos/programas/principal/porcrear.ts';
import type { Programas } from '../../../cimientos/programas/principal/tipos.ts';

const notaDe = (trabajo: string) => join(trabajo, '_control', 'por_crear.json');

/** Lo demás que el programa haya anotado se conserva. */
interface Anotada {
  carpeta: string;
  [otra: string]: unknown;
}

const esAnotada = (una: unknown): una is Anotada =>
  esRegistro(una) && typeof una.carpeta === 'string' && una.carpeta !== '';

async function leerNota(trabajo: string): Promise<Anotada[]> {
  const nota = await puerta.leerJson(notaDe(trabajo));
  const { carpetas } = esRegistro(nota) ? nota : {};
  return (Array.isArray(carpetas) ? carpetas : []).filter(esAnotada);
}

interface Piezas {
  registro: Pick<Registro, 'leerRegistro' | 'carpetasDelEquipo'>;
  linux: Pick<Linux, 'activo' | 'listo' | 'deLinux'>;
  anotarCarpetas: Programas['anotarCarpetas'];
}

export function crearPorCrear({ registro, linux, anotarCarpetas }: Piezas) {
  /** Una ruta de Linux, como la alcanza esta compu. */
  const deAqui = ({ carpeta }: Anotada): string =>
    linux.activo() ? linux.deLinux(carpeta) : carpeta;

  async function atenderNota(
    trabajo: string,
    equipos: readonly string[],
  ): Promise<CarpetasCreadas | null> {
    const anotadas = await leerNota(trabajo);
    if (anotadas.length === 0) return null;
    const hecho = await crear(anotadas.map(deAqui), equipos);
    const resueltas = new Set([...hecho.creadas, ...hecho.rechazadas]);
    // Mientras tanto un programa pudo anotar otra.
    const quedan = (await leerNota(trabajo)).filter(una => !resueltas.has(deAqui(una)));
    const nota = { version: 1, carpetas: quedan };
    const cambio =
      quedan.length > 0
        ? puerta.escribir(notaDe(trabajo), JSON.stringify(nota, null, 1))
        : puerta.quitar(notaDe(trabajo));
    // Si no se pudo, la próxima vuelta la lee otra vez.
    await cambio.catch(() => {});
    return hecho;
  }

  /** Atiende las de todas las auditorías; contesta cuántas carpetas quedaron. */
  return async function atenderCarpetasAnotadas(): Promise<number> {
    if (linux.activo() && !linux.listo()) return 0;
    const { recientes } = registro.leerRegistro();
    const hay = await Promise.all(
      recientes.map(trabajo => puerta.datos(notaDe(trabajo)).catch(() => null)),
    );
    const conNota = recientes.filter((_, i) => hay[i]);
    if (conNota.length === 0) return 0;
    const equipos = await registro.carpetasDelEquipo();
    let creadas = 0;
    for (const trabajo of conNota) {
      // La que no se deja leer no detiene a las demás.
      const hecho = await atenderNota(trabajo, equipos).catch(() => null);
      if (!hecho) continue;
      anotarCarpetas(hecho);
      creadas += hecho.creadas.length;
    }
    return creadas;
  };
}
