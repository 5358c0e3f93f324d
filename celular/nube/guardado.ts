// Lo que el celular guarda: sus llaves, que nadie puede sacar, y lo que bajó, cifrado como llegó.
import type { Lista, Vista, Yo } from '../copia/registros.ts';
import type { Llaves } from './cifrado.ts';

/** Con qué entra a la nube y qué sabe abrir. */
export interface Emparejado {
  yo: Yo;
  id: string;
  acceso: string;
  llaves: Record<'vista' | 'decision' | 'conteo', Llaves>;
  /** El bloqueo del celular con que se abre. */
  bloqueo: ArrayBuffer;
}

/** Lo que sale en cuanto haya señal, siempre con su misma identidad. */
export interface PorMandar {
  id: string;
  ruta: string;
  cuerpo: Record<string, unknown>;
  cuando: string;
  /** La nube dijo que no, con su razón, y se ve. Sólo lo contado se vuelve a intentar. */
  error?: string;
  /** La última vez que se intentó. */
  intento?: string;
  /** De un conteo, qué es y cuánto, cifrado con él. */
  dice?: string;
  /** Lo decidió y luego lo retiró: no sale, y se ve hasta que la nube sepa que se retiró. */
  retirada?: true;
  /** De quién es lo que se contó con una llave que ya cambió: sale cuando esa persona se vuelve a emparejar aquí. */
  de?: string;
}

/** De cada copia, por su clave. */
export interface Comprobado {
  /** La versión más nueva que se ha visto, también de las que ya no salen en la lista. */
  versiones: Record<string, number>;
  /** La última que está aquí entera. */
  enteras: Record<string, Vista>;
}

interface Guardado {
  /** Quien entra, con la clave «yo»; con la de cada persona, con qué se abre lo que contó y no ha salido. */
  emparejado: Emparejado;
  /** «lista» y «mias»: lo último que contestó la nube, como llegó. «copias»: lo que ya se comprobó de ellas. */
  sabido: { lista: Lista } | { crudas: Record<string, unknown>[] } | Comprobado;
  /** Cada una, cifrada. */
  piezas: string;
  porMandar: PorMandar;
}

const CAJAS = ['emparejado', 'sabido', 'piezas', 'porMandar'] as const satisfies (keyof Guardado)[];

let abierta: Promise<IDBDatabase> | null = null;

const listo = <T>(pedido: IDBRequest<T>): Promise<T> =>
  new Promise((bien, mal) => {
    pedido.onsuccess = () => bien(pedido.result);
    pedido.onerror = () => mal(pedido.error);
  });

const olvidarla = () => {
  abierta = null;
};

function abrir(): Promise<IDBDatabase> {
  abierta ??= (() => {
    const pedido = indexedDB.open('varemo', 1);
    pedido.onupgradeneeded = () => {
      for (const caja of CAJAS) pedido.result.createObjectStore(caja);
    };
    return listo(pedido).then(base => {
      // El navegador la cierra cuando borra lo guardado, o si la página pasó mucho tiempo dormida.
      base.onclose = olvidarla;
      return base;
    });
  })();
  abierta.catch(olvidarla);
  return abierta;
}

async function en<T>(
  caja: keyof Guardado,
  modo: IDBTransactionMode,
  hacer: (suya: IDBObjectStore) => IDBRequest<T>,
): Promise<T> {
  const pedir = async () => {
    // Lo que alguien contó está en el disco, y no sólo por llegar: la pila se acaba.
    const durability = caja === 'porMandar' ? 'strict' : 'default';
    const suya = (await abrir()).transaction(caja, modo, { durability });
    // Si ya no cabe, se sabe hasta que acaba de guardarse.
    const acabo = new Promise<void>((bien, mal) => {
      suya.oncomplete = () => bien();
      suya.onabort = () => mal(suya.error);
    });
    const [dicho] = await Promise.all([listo(hacer(suya.objectStore(caja))), acabo]);
    return dicho;
  };
  return pedir().catch(error => {
    // En uno lleno tampoco cabe con otra.
    if (error?.name === 'QuotaExceededError') throw error;
    // Se cerró sin avisar, o al despertar el celular se perdió lo que iba: con otra, sale.
    olvidarla();
    return pedir();
  });
}

export const leer = <C extends keyof Guardado>(
  caja: C,
  clave: string,
): Promise<Guardado[C] | undefined> => en(caja, 'readonly', suya => suya.get(clave));

export const todos = <C extends keyof Guardado>(caja: C): Promise<Guardado[C][]> =>
  en(caja, 'readonly', suya => suya.getAll());

export const claves = async (caja: keyof Guardado): Promise<string[]> =>
  (await en(caja, 'readonly', suya => suya.getAllKeys())).map(String);

export const poner = <C extends keyof Guardado>(
  caja: C,
  clave: string,
  valor: Guardado[C],
): Promise<unknown> => en(caja, 'readwrite', suya => suya.put(valor, clave));

/** Lo que se puede volver a bajar: en un celular lleno, de todos modos se lee ahora. */
export const ponerSiCabe = (...que: Parameters<typeof poner>): Promise<unknown> =>
  poner(...que).catch(() => {});

export const quitar = (caja: keyof Guardado, clave: string): Promise<unknown> =>
  en(caja, 'readwrite', suya => suya.delete(clave));

export async function borrarTodo(): Promise<void> {
  for (const caja of CAJAS) await en(caja, 'readwrite', suya => suya.clear());
}

export const CON_CONTEOS =
  'Lo que contaste y no había salido sigue en este celular: sale solo en cuanto lo emparejes otra vez.';

/** Lo demás se borra: de aquí sólo queda lo que esa persona contó, cifrado, y con qué abrirlo. */
export async function dejarSoloConteos(de: Emparejado, suyos: readonly PorMandar[]) {
  const { id } = de.yo.persona;
  await poner('emparejado', id, { ...de, acceso: '' });
  // Lo que contó antes otra persona en este celular sigue siendo suyo: se abre con su llave.
  for (const uno of suyos) await poner('porMandar', uno.id, { de: id, ...uno });
  await quitar('emparejado', 'yo');
  for (const caja of ['sabido', 'piezas'] as const)
    await en(caja, 'readwrite', suya => suya.clear());
  for (const uno of await todos('porMandar')) if (!uno.de) await quitar('porMandar', uno.id);
}
