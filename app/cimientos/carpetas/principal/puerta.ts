// La puerta: todo lo que se lee y se escribe en las carpetas de una auditoría pasa por aquí. Viven en
// discos de red y en carpetas que una nube baja cuando quiere, así que cualquiera puede no contestar.
// Quien las toca es otro proceso; aquí ninguna petición espera más que su límite, y entonces falla con
// `NoContesta`, que ya es una frase.
import { basename, dirname, join } from 'node:path';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { crearCalladas } from './calladas.ts';
import { type FallaDeCarpeta, Falta, fallaDe, NoContesta, Roto, SinCarpeta } from './fallas.ts';
import { crearLectores, filaDe } from './lectores.ts';

export {
  Apartado,
  FallaDeCarpeta,
  Falta,
  NoContesta,
  Repuesto,
  Roto,
  SinCarpeta,
  SinEspacio,
  SinPermiso,
} from './fallas.ts';

/** Lo que puede tardar una nube en bajar un archivo que sólo está en ella. */
export const BAJARLO = 120_000;

/** Donde el plugin deja cada registro como estaba antes de su último cambio: de ahí sigue si se daña. */
export const anteriorDe = (ruta: string): string =>
  join(dirname(ruta), 'anteriores', basename(ruta));

export interface Datos {
  bytes: number;
  /** Cuándo cambió, en milisegundos. */
  cambio: number;
  carpeta: boolean;
}

export interface Entrada extends Datos {
  nombre: string;
}

/** En el orden en que se preguntó, cada uno como lo contestarían `datos` y `listar`. */
export interface Repasado {
  huella: string;
  datos: Promise<Datos | null>[];
  listas: Promise<readonly Entrada[]>[];
}

/**
 * Lo que no está contesta null (o una lista vacía); lo que no se pudo, falla con una `FallaDeCarpeta`. De
 * una auditoría cuya carpeta no está no se dice que no tiene nada: falla con `SinCarpeta`.
 */
export interface Puerta {
  leer(ruta: string): Promise<string | null>;
  /** Lo último de un archivo que sólo crece; `completo` dice si es todo. El primer renglón puede ir a medias. */
  leerFinal(ruta: string, bytes: number): Promise<{ texto: string; completo: boolean } | null>;
  /** Null también si está roto. */
  leerJson(ruta: string): Promise<unknown>;
  /** Como `leerJson`, de muchos y chicos: los de un mismo lugar que se piden en un instante se leen de una vez. */
  leerJsonJuntos(ruta: string): Promise<unknown>;
  /** Como `leerJson`, para quien debe decir por qué no: falla con `Falta` o con `Roto`. */
  exigirJson(ruta: string): Promise<unknown>;
  datos(ruta: string): Promise<Datos | null>;
  /** A dónde llega de verdad, sin ligas. */
  lugar(ruta: string): Promise<string | null>;
  /**
   * Si nada cambió desde la última vez, contesta la misma lista (`===`). Un archivo viejo que se cambia en su
   * lugar puede tardar unos segundos en notarse.
   */
  listar(carpeta: string): Promise<readonly Entrada[]>;
  /** Sin mirar cada cosa que tenga: en un disco de red, miles tardan. La que no está también lo está. */
  vacia(carpeta: string): Promise<boolean>;
  /** Todo eso en una sola pregunta; null si sigue como dijo esa `huella`. Es para `crearRepaso`. */
  repasar(
    rutas: readonly string[],
    carpetas: readonly string[],
    huella: string | undefined,
  ): Promise<Repasado | null>;
  /** Entero, con otro nombre, y luego en su lugar; crea la carpeta si falta, pero nunca la de una auditoría. */
  escribir(ruta: string, contenido: string | Uint8Array, como?: { modo?: number }): Promise<void>;
  /** Un renglón de JSON por valor, completos o ninguno. */
  agregar(ruta: string, valores: readonly unknown[]): Promise<void>;
  /** Si ya no está, no pasa nada. */
  quitar(ruta: string): Promise<void>;
  /** Esa carpeta y las que falten arriba. Si ya está, no pasa nada. */
  crearCarpeta(ruta: string): Promise<void>;
  /** Quita de en medio un archivo dañado, con otro nombre en su misma carpeta. */
  apartar(ruta: string): Promise<void>;
  /** Copia un archivo, sin pisar otro, a esa carpeta; contesta con qué nombre quedó. */
  copiar(origen: string, carpeta: string, nombre?: string): Promise<string>;
  /**
   * Un texto que sólo comparten los archivos iguales. `espera`: lo más sin ninguna señal. Uno que
   * una nube apenas va a bajar no se deja abrir hasta que llega (`BAJARLO`).
   */
  huella(ruta: string, espera?: number): Promise<string>;
  /** Algo de esa carpeta no contesta ahora. Lo sabe sin preguntarle. */
  callada(carpeta: string): boolean;
  /** Una carpeta dejó de contestar, o volvió. */
  alCambiar(f: () => void): void;
}

const oyen: (() => void)[] = [];
const calladas = crearCalladas(() => {
  for (const f of oyen) f();
});
const lectores = crearLectores(calladas);
const pedir: typeof lectores = (pedido, cuerpo) =>
  lectores(pedido, cuerpo).catch((error: FallaDeCarpeta) => {
    error.ruta = pedido.ruta;
    throw error;
  });
interface PorSaber<T> {
  ruta: string;
  bien(dicho: T): void;
  mal(error: Error): void;
}

/** Las carpetas de `entregas` son muchas, y están juntas. */
const lugarDe = (ruta: string): string =>
  /^(.+?[\\/]entregas)[\\/]/.exec(ruta)?.[1] ?? filaDe(ruta);

/** Lo que se pregunta en un mismo instante de un mismo lugar va en un solo encargo. */
function juntar<T extends object>(
  preguntar: (rutas: readonly string[]) => Promise<(T | { error: string })[]>,
) {
  const porSaber = new Map<string, PorSaber<T>[]>();

  async function preguntarJuntos(fila: string): Promise<void> {
    const suyos = porSaber.get(fila)!;
    porSaber.delete(fila);
    const rutas = [...new Set(suyos.map(({ ruta }) => ruta))];
    try {
      const dichos = await preguntar(rutas);
      for (const { ruta, bien, mal } of suyos) {
        const dicho = dichos[rutas.indexOf(ruta)]!;
        if ('error' in dicho) mal(Object.assign(fallaDe(dicho.error), { ruta }));
        else bien(dicho);
      }
    } catch (error) {
      for (const { ruta, mal } of suyos) mal(Object.assign(error as Error, { ruta }));
    }
  }

  return (ruta: string): Promise<T> =>
    new Promise((bien, mal) => {
      if (calladas.esta(ruta)) return mal(Object.assign(new NoContesta(), { ruta }));
      const fila = lugarDe(ruta);
      const suyos = porSaber.get(fila);
      if (suyos) return void suyos.push({ ruta, bien, mal });
      porSaber.set(fila, [{ ruta, bien, mal }]);
      setImmediate(preguntarJuntos, fila);
    });
}

const datosDe = juntar<Datos>(async rutas => {
  const { cuerpo } = await lectores({ que: 'datos', ruta: rutas[0]!, rutas });
  return JSON.parse(cuerpo.toString());
});

const jsonDe = juntar<{ dicho: unknown }>(async rutas => {
  const { cuerpo } = await lectores({ que: 'leerVarios', ruta: rutas[0]!, rutas });
  return JSON.parse(cuerpo.toString());
});

interface Lista {
  huella: string;
  entradas: readonly Entrada[];
}
/** La última de cada carpeta. */
const listas = new Map<string, Lista>();
const MUCHAS = 300;

type ListaDicha = Partial<Lista> | { error: string };

/** Con lo que se sabe de cada una, para que sólo viajen las que cambiaron. */
function conLoSabido(rutas: readonly string[]) {
  const antes = rutas.map(ruta => listas.get(ruta));
  return {
    listas: rutas.map((ruta, i) => ({ ruta, huella: antes[i]?.huella })),
    tomar: (dichas: readonly ListaDicha[]) =>
      dichas.map((dicha, i) => {
        const ruta = rutas[i]!;
        listas.delete(ruta);
        if ('error' in dicha) return dicha;
        const lista = dicha.entradas ? (dicha as Lista) : antes[i]!;
        listas.set(ruta, lista);
        if (listas.size > MUCHAS) listas.delete(listas.keys().next().value!);
        return lista;
      }),
  };
}

const listaDe = juntar<Lista>(async rutas => {
  const { listas, tomar } = conLoSabido(rutas);
  const { cuerpo } = await lectores({ que: 'listar', ruta: rutas[0]!, listas });
  return tomar(JSON.parse(cuerpo.toString()));
});

/** La de una carpeta que no está: siempre la misma. */
const NADA: readonly Entrada[] = [];

const siFalta =
  <T>(valor: T) =>
  (error: unknown): T => {
    if (error instanceof Falta && !(error instanceof SinCarpeta)) return valor;
    throw error;
  };

/** Lo que se dijo de una ruta, como si se hubiera preguntado sola. */
function suelto<T extends object>(ruta: string, dicho: T | { error: string }): Promise<T> {
  if (!('error' in dicho)) return Promise.resolve(dicho);
  return Promise.reject(Object.assign(fallaDe(dicho.error), { ruta }));
}
/** Cada quien espera en su fila: la carpeta que detiene a uno no detiene a los demás. */
let repasos = 0;

/** Al final de cada registro, cuál es: `plugin/expediente/registro.py` dice cómo. */
const SENA = /"registro": ?"([^"]+)"\s*\}\s*$/;
const LO_ULTIMO = 200;

/** De qué habla un registro: los campos de cada una de sus cosas. */
const campos = (dicho: unknown): string[] =>
  Object.values(esRegistro(dicho) ? dicho : {}).flatMap(parte =>
    Object.values(parte ?? {}).flatMap(una => (esRegistro(una) ? Object.keys(una) : [])),
  );

/** Lo que está ahí es ese registro, y no otro ni el de otra auditoría. */
async function esElSuyo(ruta: string, dicho: unknown): Promise<boolean> {
  if (basename(dirname(ruta)) !== '_control') return true;
  const es = (sena: unknown) => typeof sena === 'string' && sena.startsWith(`${basename(ruta)} `);
  const suya = esRegistro(dicho) ? dicho.registro : undefined;
  if (typeof suya === 'string' && !es(suya)) return false;
  const antes = await puerta.leerFinal(anteriorDe(ruta), LO_ULTIMO).catch(() => null);
  const deAntes = SENA.exec(antes?.texto ?? '')?.[1];
  if (!es(deAntes) || suya === deAntes) return true;
  if (typeof suya === 'string') return false;
  const decia = campos(await puerta.leerJson(anteriorDe(ruta)));
  return decia.length === 0 || campos(dicho).some(uno => decia.includes(uno));
}

export const puerta: Puerta = {
  leer: ruta =>
    pedir({ que: 'leer', ruta }).then(({ cuerpo }) => cuerpo.toString('utf8'), siFalta(null)),

  leerFinal: (ruta, bytes) =>
    pedir({ que: 'leer', ruta, ultimos: bytes }).then(
      ({ cuerpo, encabezado }) => ({
        texto: cuerpo.toString('utf8'),
        completo: encabezado.completo === true,
      }),
      siFalta(null),
    ),

  async leerJson(ruta) {
    try {
      return await puerta.exigirJson(ruta);
    } catch (error) {
      if (error instanceof Roto) return null;
      return siFalta(null)(error);
    }
  },

  leerJsonJuntos: ruta => jsonDe(ruta).then(({ dicho }) => dicho, siFalta(null)),

  async exigirJson(ruta) {
    const { cuerpo } = await pedir({ que: 'leer', ruta });
    const roto = () => Object.assign(new Roto(), { ruta });
    let dicho: unknown;
    try {
      dicho = JSON.parse(cuerpo.toString('utf8'));
    } catch {
      throw roto();
    }
    if (!(await esElSuyo(ruta, dicho))) throw roto();
    return dicho;
  },

  datos: ruta => datosDe(ruta).catch(siFalta(null)),

  lugar: ruta =>
    pedir({ que: 'lugar', ruta }).then(({ encabezado }) => String(encabezado.lugar), siFalta(null)),

  listar: carpeta => listaDe(carpeta).then(({ entradas }) => entradas, siFalta(NADA)),

  vacia: carpeta =>
    pedir({ que: 'vacia', ruta: carpeta }).then(
      ({ encabezado }) => encabezado.vacia === true,
      siFalta(true),
    ),

  async repasar(rutas, carpetas, huella) {
    // Preguntar por un archivo no lo abre, y de uno callado se sabe que lo está.
    if (rutas.some(calladas.esta)) throw new NoContesta();
    const { listas, tomar } = conLoSabido(carpetas);
    const ruta = `repaso ${repasos++}`;
    const { cuerpo } = await lectores({ que: 'repasar', ruta, rutas, listas, huella });
    if (cuerpo.length === 0) return null;
    const dicho = JSON.parse(cuerpo.toString());
    return {
      huella: dicho.huella,
      datos: (dicho.datos as (Datos | { error: string })[]).map((uno, i) =>
        suelto(rutas[i]!, uno).catch(siFalta(null)),
      ),
      listas: tomar(dicho.listas).map((una, i) =>
        suelto(carpetas[i]!, una).then(({ entradas }) => entradas, siFalta(NADA)),
      ),
    };
  },

  async escribir(ruta, contenido, { modo } = {}) {
    const cuerpo = typeof contenido === 'string' ? Buffer.from(contenido) : contenido;
    await pedir({ que: 'escribir', ruta, modo }, cuerpo);
  },

  async agregar(ruta, valores) {
    if (valores.length === 0) return;
    await pedir({ que: 'agregar', ruta }, Buffer.from(JSON.stringify(valores)));
  },

  async quitar(ruta) {
    await pedir({ que: 'quitar', ruta });
  },

  async crearCarpeta(ruta) {
    await pedir({ que: 'crear', ruta });
  },

  async apartar(ruta) {
    await pedir({ que: 'apartar', ruta });
  },

  async copiar(origen, carpeta, nombre = basename(origen)) {
    const { encabezado } = await pedir({ que: 'copiar', ruta: carpeta, origen, nombre });
    return String(encabezado.nombre);
  },

  async huella(ruta, espera) {
    return String((await pedir({ que: 'huella', ruta, espera })).encabezado.huella);
  },

  callada: calladas.adentro,
  alCambiar: f => void oyen.push(f),
};

/** Lo que dice un registro de la auditoría o, si se dañó o ya no está, lo que decía antes de su último cambio. */
export const leerSano = async (ruta: string): Promise<unknown> =>
  (await puerta.leerJson(ruta)) ?? (await puerta.leerJson(anteriorDe(ruta)));
