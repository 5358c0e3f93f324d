// Los libros del despacho llegan a sus demás compus por una carpeta que todas ven, en su OneDrive. Nadie
// lleva ahí una lista: cada libro tiene un solo nombre, que sale de lo que dice.
import { rmdir } from 'node:fs/promises';
import { join } from 'node:path';
import {
  BAJARLO,
  type Entrada,
  type Puerta,
} from '../../../cimientos/carpetas/principal/puerta.ts';
import { mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Mia } from '../comun/registros.ts';
import { aceptada, libroDe, type Mias } from './mias.ts';

export const COMPARTIDAS = 'Varemo (normas del despacho)';
/** Donde las dejaba una versión anterior: esa carpeta la puede ver gente de fuera del despacho. */
const DE_ANTES = ['Varemo (para el equipo)', 'Mis normas'] as const;
const LEEME = 'LEEME.txt';
const DICE = `Los libros de normas que el despacho subió a Varemo (“Mis normas”): cada compu que ve esta carpeta los toma de aquí, para no subirlos en cada una.
Son del despacho: si la compartes, que sea sólo con tu equipo. No hace falta abrirla ni cambiarle nada.
`;
/** Lo que pone el sistema, o lo que dejó una copia cortada. */
const NO_CUENTA = /^(?:LEEME\.txt|\.varemo-.*|\..*\.parcial|\.DS_Store|desktop\.ini|Thumbs\.db)$/;

/** En Windows los programas ven las carpetas desde Linux: lo que vive ahí no lo ve ninguna otra compu. */
export function alcanzables(carpetas: readonly unknown[], windows: boolean) {
  const dichas = carpetas.filter((una): una is string => typeof una === 'string' && una !== '');
  const buenas = windows ? dichas.filter(una => !una.startsWith('/')) : dichas;
  return { carpetas: buenas, enLinux: buenas.length < dichas.length };
}

const distintas = (carpetas: readonly string[]) => [...new Set(carpetas)].filter(Boolean);

export function crearCompartir(mias: Mias, puerta: Puerta) {
  const tieneSuArchivo = async ({ archivo }: Mia) =>
    (await puerta.datos(join(mias.carpeta, archivo))) !== null;

  async function intentar(errores: string[], hacer: () => Promise<unknown>): Promise<boolean> {
    try {
      await hacer();
      return true;
    } catch (error) {
      errores.push(mensajeDe(error).slice(0, 160));
      return false;
    }
  }

  /** La suya y las que OneDrive numeró porque ya había otra con ese nombre. */
  async function lugares(despacho: string, errores: string[]): Promise<string[]> {
    const propia = join(despacho, COMPARTIDAS);
    let otras: string[] = [];
    await intentar(errores, async () => {
      otras = (await puerta.listar(despacho))
        .filter(({ nombre, carpeta }) => carpeta && nombre.startsWith(`${COMPARTIDAS} `))
        .map(({ nombre }) => join(despacho, nombre))
        .sort();
    });
    return [propia, ...otras];
  }

  async function compartir(despacho: readonly string[], ahora = new Date()) {
    const traidos: Mia[] = [];
    const errores: string[] = [];
    let dejados = 0;

    async function dejar(donde: string, hay: readonly Entrada[]) {
      for (const mia of await mias.leer()) {
        // Sólo la huella: los acentos de un nombre no se escriben igual en todos los sistemas.
        if (hay.some(({ nombre }) => nombre.startsWith(`${mia.id} - `))) continue;
        const pudo = await intentar(errores, async () => {
          if (!(await tieneSuArchivo(mia))) return;
          await puerta.copiar(join(mias.carpeta, mia.archivo), donde, mia.archivo);
          dejados++;
        });
        if (!pudo) continue;
      }
    }

    async function traer(donde: string, hay: readonly Entrada[]) {
      for (const { nombre, carpeta } of hay) {
        const libro = libroDe(nombre);
        if (carpeta || !libro || !aceptada(nombre)) continue;
        await intentar(errores, async () => {
          const [propias, quitadas] = await Promise.all([mias.leer(), mias.quitadas()]);
          if (quitadas.includes(libro.id) || propias.some(({ id }) => id === libro.id)) return;
          const mia = await mias.traer(join(donde, nombre), nombre, ahora);
          if (mia) traidos.push(mia);
        });
      }
    }

    for (const una of distintas(despacho)) {
      const datos = await puerta.datos(una).catch(() => null);
      if (!datos?.carpeta) {
        errores.push('Una carpeta del despacho no está.');
        continue;
      }
      const propia = join(una, COMPARTIDAS);
      if ((await mias.leer()).length > 0) {
        const lista = await intentar(errores, async () => {
          await puerta.crearCarpeta(propia);
          if (!(await puerta.datos(join(propia, LEEME))))
            await puerta.escribir(join(propia, LEEME), DICE);
        });
        if (!lista) continue;
      }
      for (const donde of await lugares(una, errores))
        await intentar(errores, async () => {
          if (!(await puerta.datos(donde))?.carpeta) return;
          const hay = await puerta.listar(donde);
          await dejar(donde, hay);
          await traer(donde, hay);
        });
    }
    return { dejados, traidos, errores };
  }

  /**
   * Trae lo que quedó en el lugar de antes. Se quita de ahí sólo con `quitar`, cuando ya está en una carpeta que las demás
   * compus ven: para ellas pudo ser la única copia.
   */
  async function recogerDeAntes(
    equipos: readonly string[],
    { quitar }: { quitar: boolean },
    ahora = new Date(),
  ) {
    const traidos: Mia[] = [];
    let hay = false;
    const errores: string[] = [];
    let quitados = 0;

    /** Contesta si el archivo se queda. Sólo se quita el que ya está a salvo, o que la persona no quiso. */
    async function recoger(lugar: string, { nombre, carpeta }: Entrada): Promise<boolean> {
      if (NO_CUENTA.test(nombre)) return false;
      const libro = carpeta ? null : libroDe(nombre);
      if (!libro) return true;
      const ruta = join(lugar, nombre);
      const quiso = !(await mias.quitadas()).includes(libro.id);
      if (quiso && !aceptada(nombre)) return true;
      const aqui = (await mias.leer()).find(({ id }) => id === libro.id);
      if (quiso && !(aqui && (await tieneSuArchivo(aqui)))) {
        const mia = await mias.traer(ruta, nombre, ahora);
        if (!mia) return true;
        traidos.push(mia);
      } else if (!(await puerta.huella(ruta, BAJARLO)).startsWith(libro.id)) return true;
      if (!quitar) return true;
      await puerta.quitar(ruta);
      quitados++;
      return false;
    }

    for (const equipo of distintas(equipos)) {
      const lugar = join(equipo, ...DE_ANTES);
      const suyos = await puerta.listar(lugar).catch(() => []);
      hay ||= suyos.length > 0;
      let quedan = !quitar;
      for (const entrada of suyos) {
        let queda = true;
        await intentar(errores, async () => {
          queda = await recoger(lugar, entrada);
        });
        quedan ||= queda;
      }
      if (suyos.length > 0 && !quedan)
        await intentar(errores, async () => {
          for (const { nombre } of suyos)
            if (NO_CUENTA.test(nombre)) await puerta.quitar(join(lugar, nombre));
          // Sólo se va si quedó vacía.
          await rmdir(lugar);
        });
    }
    return { hay, traidos, quitados, errores };
  }

  return { compartir, recogerDeAntes };
}
