// Una lista guardada en un archivo de JSON que puede crecer mucho: agregar o tachar uno cuesta lo mismo
// con mil que con ninguno, y un apagón a medias no se lleva a los demás.
import {
  appendFileSync,
  closeSync,
  existsSync,
  fstatSync,
  fsyncSync,
  ftruncateSync,
  openSync,
  readFileSync,
  rmSync,
  statSync,
  writeSync,
} from 'node:fs';
import { apartarDanado, escribirEnteroYa } from '../../nucleo/principal/archivos.ts';

export interface ListaLarga<E> {
  leer(): E[];
  /** Falla si no se pudo guardar; la lista queda como estaba. */
  agregar(elemento: E): void;
  tachar(id: string): void;
  /** Quita del archivo lo tachado: se hace al final, no con cada uno. */
  limpiar(): void;
}

const escrita = (lista: readonly unknown[]) => JSON.stringify(lista, null, 1);
/** Con lo que acaba una lista escrita aquí: en su lugar entra el que sigue. */
const CIERRE = '\n]';

export function crearListaLarga<E extends { id: string }>(archivo: string): ListaLarga<E> {
  const archivoDeTachados = `${archivo}.tachados`;
  const tachados = new Set<string>();
  let conocida: { huella: string; lista: E[] } = { huella: '', lista: [] };

  function huella(): string {
    const { ino, size, mtimeMs } = statSync(archivo, { throwIfNoEntry: false }) ?? {};
    return ino === undefined ? '' : `${ino} ${size} ${mtimeMs}`;
  }

  function escribir(lista: E[]) {
    escribirEnteroYa(archivo, escrita(lista));
    conocida = { huella: huella(), lista };
  }

  /** Los que están completos: en un JSON ningún texto lleva renglones como estos. */
  const rescatar = (texto: string): E[] =>
    Array.from(texto.matchAll(/^ \{$[\s\S]*?^ \}/gm), ([uno]) => JSON.parse(uno));

  function leerArchivo(): E[] {
    const texto = readFileSync(archivo, 'utf8');
    let lista: E[];
    try {
      lista = (JSON.parse(texto) ?? []).filter((uno: E | null) => uno?.id);
    } catch {
      lista = rescatar(texto);
      apartarDanado(archivo);
    }
    if (!texto.endsWith(` }${CIERRE}`)) escribir(lista);
    return lista;
  }

  function todos(): E[] {
    const ahora = huella();
    if (ahora !== conocida.huella) {
      const lista = ahora ? leerArchivo() : [];
      conocida = { huella: huella(), lista };
    }
    return conocida.lista;
  }

  function leer(): E[] {
    if (existsSync(archivoDeTachados))
      for (const id of readFileSync(archivoDeTachados, 'utf8').split('\n')) tachados.add(id);
    return todos().filter(({ id }) => !tachados.has(id));
  }

  function alFinal(elemento: E) {
    const abierto = openSync(archivo, 'r+');
    const medida = fstatSync(abierto).size;
    try {
      writeSync(abierto, `,${escrita([elemento]).slice(1)}`, medida - CIERRE.length);
      fsyncSync(abierto);
    } catch (error) {
      ftruncateSync(abierto, medida);
      writeSync(abierto, CIERRE, medida - CIERRE.length);
      throw error;
    } finally {
      closeSync(abierto);
    }
  }

  return {
    leer,
    agregar(elemento) {
      const lista = todos();
      if (lista.length === 0) return escribir([elemento]);
      alFinal(elemento);
      conocida = { huella: huella(), lista: lista.concat(elemento) };
    },
    tachar(id) {
      tachados.add(id);
      appendFileSync(archivoDeTachados, `${id}\n`);
    },
    limpiar() {
      if (tachados.size === 0) return;
      escribir(leer());
      rmSync(archivoDeTachados, { force: true });
      tachados.clear();
    },
  };
}
