// Lo que no se pudo mandar a la nube espera en un archivo y sale solo, en orden, al volver la
// conexión: sobrevive a que la aplicación se cierre o la maten a la mitad.
import { randomBytes } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { apartarDanado, escribirEnteroYa } from '../nucleo/archivos.ts';

export interface Comentario {
  tipo: 'comentario';
  comentario: 'error' | 'sugerencia';
  /** Lo que lee el programa de comentarios, ya revisado. */
  pedido: { captura?: string | null; [otra: string]: unknown };
}

export interface Diagnostico {
  tipo: 'diagnostico';
  diagnostico: { origen?: string; [otra: string]: unknown };
  /** La falla que lo mandó sola, para poner su folio en su aviso. */
  falla?: string;
}

export type PorMandar = Comentario | Diagnostico;
export type Entrada = { id: string; desde: string } & PorMandar;

/** Manda una entrada y contesta si ya salió de la fila (mandada o rechazada) o se queda. */
export type Mandar<E extends Entrada = Entrada> = (entrada: E) => Promise<boolean>;

export interface PiezasDeFila {
  /** La carpeta de datos de la aplicación. */
  datos: string;
  hayInternet: () => boolean;
  /** Cambió lo que espera. */
  alCambiar: () => void;
  /** Cómo se manda cada tipo; el que no esté aquí se quita de la fila sin detener a los demás. */
  mandar: {
    comentario: Mandar<Entrada & Comentario>;
    diagnostico: Mandar<Entrada & Diagnostico>;
  };
}

export interface Fila {
  archivoPorMandar: string;
  leerPorMandar(): Entrada[];
  /** Contesta si quedó guardada. */
  guardarPorMandar(que: PorMandar): boolean;
  /** Manda lo que espera, o espera la vuelta que ya corre. Nunca falla. */
  mandarPendientes(): Promise<void>;
}

export function crearFilaDeSalida({ datos, hayInternet, alCambiar, mandar }: PiezasDeFila): Fila {
  const archivo = join(datos, 'por_mandar.json');
  /** Las que ya salieron, por si no se pudieron quitar del archivo. */
  const salieron = new Set<string>();
  let enCurso: Promise<void> | null = null;

  /** Lo que hay en el archivo, o null si está y no se puede leer. */
  function leerArchivo(): Entrada[] | null {
    try {
      const lista = JSON.parse(readFileSync(archivo, 'utf8')) ?? [];
      return Array.isArray(lista) ? lista : null;
    } catch {
      return existsSync(archivo) ? null : [];
    }
  }

  const faltan = (lista: Entrada[] | null) => (lista ?? []).filter(e => e && !salieron.has(e.id));
  const leerPorMandar = () => faltan(leerArchivo());

  /** Agrega lo nuevo y quita lo que salió, sobre lo que el archivo tenga en ese momento. */
  function escribirPorMandar(...nuevas: Entrada[]): boolean {
    try {
      const lista = leerArchivo();
      if (lista === null) apartarDanado(archivo);
      escribirEnteroYa(archivo, JSON.stringify([...faltan(lista), ...nuevas], null, 1));
      return true;
    } catch {
      return false;
    }
  }

  async function mandarEnOrden() {
    for (const entrada of leerPorMandar()) {
      const como = Object.hasOwn(mandar, entrada.tipo) ? mandar[entrada.tipo] : null;
      if (como && !(await (como as Mandar)(entrada))) return;
      salieron.add(entrada.id);
      escribirPorMandar();
    }
  }

  return {
    archivoPorMandar: archivo,
    leerPorMandar,
    guardarPorMandar(que) {
      const nueva = { id: randomBytes(6).toString('hex'), desde: new Date().toISOString(), ...que };
      const quedo = escribirPorMandar(nueva);
      alCambiar();
      return quedo;
    },
    mandarPendientes() {
      if (!enCurso && !hayInternet()) return Promise.resolve();
      enCurso ??= mandarEnOrden()
        .catch(() => {
          // Lo que quede espera a la siguiente vuelta.
        })
        .finally(() => {
          enCurso = null;
          alCambiar();
        });
      return enCurso;
    },
  };
}
