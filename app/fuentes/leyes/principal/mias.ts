// Los libros de normas que el despacho compró. Cada uno se guarda con la huella de lo que dice en su nombre:
// así se reconoce en cualquier compu, y uno que todavía viene en camino se nota.
import { basename, extname, join } from 'node:path';
import { isDeepStrictEqual } from 'node:util';
import { BAJARLO, type Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { escribirEntero } from '../../../cimientos/nucleo/principal/archivos.ts';
import { EXTENSIONES, edicionDe, estaEntero, tipoDe } from '../comun/libros.ts';
import type { Mia } from '../comun/registros.ts';

const ES_ID = /^[0-9a-f]{12}$/;
/** El final de un Word o de un EPUB puede llevar un comentario de hasta 64 KB. */
const FINAL = 66_000;
const DE_LIBRO = /^([0-9a-f]{12}) - (.+)$/s;

export const aceptada = (nombre: string): boolean =>
  EXTENSIONES.some(una => una === extname(nombre).toLowerCase());

/** La huella y el nombre de un libro guardado, o null si ese archivo no lo es. */
export function libroDe(archivo: string): { id: string; nombre: string } | null {
  const [, id, nombre] = DE_LIBRO.exec(archivo) ?? [];
  // El nombre viene de otra compu: nunca lleva a otra carpeta.
  return id && nombre && basename(nombre) === nombre && !nombre.includes('\\')
    ? { id, nombre }
    : null;
}

const esMia = (valor: unknown): valor is Mia =>
  esRegistro(valor) &&
  ES_ID.test(String(valor.id)) &&
  typeof valor.archivo === 'string' &&
  libroDe(valor.archivo)?.id === valor.id;

export function crearMias(biblioteca: string, puerta: Puerta) {
  const carpeta = join(biblioteca, 'mias');
  const lista = join(carpeta, 'mias.json');
  const apartadas = join(carpeta, 'quitadas.json');

  const describir = (nombre: string, sha256: string, ahora: Date): Mia => {
    const id = sha256.slice(0, 12);
    return {
      id,
      nombre,
      archivo: `${id} - ${nombre}`,
      tipo: tipoDe(nombre),
      edicion: edicionDe(nombre),
      sha256,
      subido: ahora.toISOString(),
    };
  };

  /** Con la lista dañada, los archivos mismos dicen qué libros son. */
  async function rehacer(): Promise<Mia[]> {
    const halladas: Mia[] = [];
    for (const { nombre: archivo, cambio } of await puerta.listar(carpeta)) {
      const libro = libroDe(archivo);
      if (!libro || !aceptada(archivo)) continue;
      const sha256 = await puerta.huella(join(carpeta, archivo));
      if (sha256.startsWith(libro.id))
        halladas.push(describir(libro.nombre, sha256, new Date(cambio)));
    }
    return halladas;
  }

  /** Falla si ahora no se deja leer: no es que no haya ninguno. */
  async function leer(): Promise<Mia[]> {
    const leidas = await puerta.leerJson(lista);
    // El que antes no se reconocía por su nombre no hay que subirlo otra vez.
    const deCual = ({ archivo, tipo }: Mia) =>
      tipo === 'otro' ? tipoDe(libroDe(archivo)!.nombre) : tipo;
    if (Array.isArray(leidas))
      return leidas.filter(esMia).map(mia => ({ ...mia, tipo: deCual(mia) }));
    if (!(await puerta.datos(lista))) return [];
    const halladas = await rehacer();
    await escribirEntero(lista, JSON.stringify(halladas, null, 1));
    return halladas;
  }

  const quitadas = async () =>
    textos(await puerta.leerJson(apartadas)).filter(id => ES_ID.test(id));

  let turno: Promise<unknown> = Promise.resolve();
  /** Dos que cambian la lista no se pisan. */
  function enTurno<T>(hacer: () => Promise<T>): Promise<T> {
    const este = turno.then(hacer);
    turno = este.catch(() => {});
    return este;
  }

  const anotar = (mia: Mia) =>
    enTurno(async () => {
      const antes = await leer();
      if (antes.some(({ id, tipo }) => id === mia.id && tipo !== 'danada')) return;
      const otras = antes.filter(({ id }) => id !== mia.id);
      await escribirEntero(lista, JSON.stringify([...otras, mia], null, 1));
    });

  /** Null si no está. */
  async function estaDanada(ruta: string): Promise<boolean | null> {
    const final = await puerta.leerFinal(ruta, FINAL);
    return final && !estaEntero(extname(ruta).toLowerCase(), final.texto);
  }

  /**
   * Las dañadas que ya estaban dejan de contar, y se dice en su renglón; la que antes no se reconocía por su nombre queda
   * anotada como lo que es, que también la leen los programas. Una sin su archivo no está: así llega otra vez de las demás
   * compus. Contesta si algo cambió.
   */
  const revisar = (): Promise<boolean> =>
    enTurno(async () => {
      const antes = await leer();
      const quedan = await Promise.all(
        antes.map(async (mia): Promise<Mia[]> => {
          const danada = await estaDanada(join(carpeta, mia.archivo));
          if (danada === null) return [];
          return [danada ? { ...mia, tipo: 'danada' } : mia];
        }),
      ).then(todas => todas.flat());
      const hay = !isDeepStrictEqual(quedan, (await puerta.leerJson(lista)) ?? []);
      if (hay) await escribirEntero(lista, JSON.stringify(quedan, null, 1));
      return hay;
    });

  /** Deja ahí una copia completa, con su nombre; la que haya quedado a medias se cambia. */
  async function copiar(origen: string, { archivo, sha256 }: Mia): Promise<void> {
    const destino = join(carpeta, archivo);
    const esta = await puerta.datos(destino);
    if (esta && (await puerta.huella(destino)) === sha256) return;
    await puerta.quitar(destino);
    await puerta.copiar(origen, carpeta, archivo);
    if ((await puerta.huella(destino)) === sha256) return;
    await puerta.quitar(destino);
    throw new Error('Cambió mientras se copiaba.');
  }

  async function agregar(
    ruta: string,
    ahora: Date,
  ): Promise<{ ok: true; mia: Mia } | { error: string }> {
    const nombre = basename(ruta);
    if (!aceptada(nombre)) return { error: `“${nombre}” no es PDF, Word, EPUB ni texto.` };
    const sha256 = await puerta.huella(ruta, BAJARLO).catch(() => null);
    const danada = sha256 ? await estaDanada(ruta).catch(() => null) : null;
    if (!sha256 || danada === null) return { error: `No se pudo leer “${nombre}”.` };
    if (danada)
      return { error: `“${nombre}” está dañado o incompleto: consíguelo otra vez y súbelo.` };
    await revisar().catch(() => {});
    if ((await leer()).some(otra => otra.sha256 === sha256 && otra.tipo !== 'danada'))
      return { error: `“${nombre}” ya estaba en tus normas.` };
    const mia = describir(nombre, sha256, ahora);
    try {
      await enTurno(async () => {
        const antes = await quitadas();
        if (antes.includes(mia.id))
          await escribirEntero(apartadas, JSON.stringify(antes.filter(id => id !== mia.id)));
      });
      await copiar(ruta, mia);
      await anotar(mia);
    } catch {
      return { error: `No se pudo guardar “${nombre}”.` };
    }
    return { ok: true, mia };
  }

  const quitar = (id: string): Promise<{ ok: true } | { error: string }> =>
    enTurno(async () => {
      const antes = await leer();
      const suya = antes.find(mia => mia.id === id);
      if (!suya) return { error: 'Ya no estaba.' };
      // Primero se anota: si algo lo corta, no regresa solo de otra compu.
      const fuera = await quitadas();
      if (!fuera.includes(id)) await escribirEntero(apartadas, JSON.stringify([...fuera, id]));
      const quedan = antes.filter(mia => mia !== suya);
      await escribirEntero(lista, JSON.stringify(quedan, null, 1));
      await puerta.quitar(join(carpeta, suya.archivo)).catch(() => {});
      return { ok: true };
    });

  /** Windows no deja borrar uno que está abierto: se va después, para que ningún asistente lo siga leyendo. */
  const barrer = (): Promise<void> =>
    enTurno(async () => {
      const fuera = await quitadas();
      if (fuera.length === 0) return;
      for (const { nombre } of await puerta.listar(carpeta))
        if (fuera.includes(libroDe(nombre)?.id ?? ''))
          await puerta.quitar(join(carpeta, nombre)).catch(() => {});
    });

  /** Uno que dejó otra compu del despacho, ya revisado; null si todavía viene en camino. */
  async function traer(origen: string, archivo: string, ahora: Date): Promise<Mia | null> {
    const libro = libroDe(archivo)!;
    const sha256 = await puerta.huella(origen, BAJARLO);
    if (!sha256.startsWith(libro.id)) return null;
    const mia: Mia = { ...describir(libro.nombre, sha256, ahora), delEquipo: true };
    if (await estaDanada(origen)) mia.tipo = 'danada';
    await copiar(origen, mia);
    await anotar(mia);
    return mia;
  }

  return { carpeta, leer, quitadas, agregar, quitar, barrer, revisar, traer };
}

export type Mias = ReturnType<typeof crearMias>;
