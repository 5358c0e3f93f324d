// Lo que no se pudo mandar a la nube espera en un archivo y sale solo, en orden, al volver la
// conexión: sobrevive a que la aplicación se cierre o la maten a la mitad.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import { crearListaLarga } from './lista_larga.ts';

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

/**
 * Cómo le fue a una entrada. Sólo sale de la fila la que la nube confirmó, aceptándola o no. La que
 * debe esperar se queda en su lugar y deja pasar a las demás; sin conexión, esperan todas.
 */
export type Salida = 'salió' | 'espera' | 'sin conexión';

export type Mandar<E extends Entrada = Entrada> = (entrada: E) => Promise<Salida>;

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

/** Lo que descansa una entrada a la que la nube le pidió esperar. */
export const DESCANSO = 10 * 60_000;

const siSePuede = (hacer: () => void): boolean => {
  try {
    hacer();
    return true;
  } catch {
    return false;
  }
};

export function crearFilaDeSalida({ datos, hayInternet, alCambiar, mandar }: PiezasDeFila): Fila {
  const archivo = join(datos, 'por_mandar.json');
  const lista = crearListaLarga<Entrada>(archivo);
  const descansan = new Map<string, number>();
  let enCurso: Promise<void> | null = null;

  function leerPorMandar(): Entrada[] {
    try {
      return lista.leer();
    } catch {
      return [];
    }
  }

  async function mandarEnOrden() {
    /** Los tipos que la nube no quiere recibir por ahora. */
    const luego = new Set<string>();
    for (const entrada of leerPorMandar()) {
      const { id, tipo } = entrada;
      if (luego.has(tipo) || (descansan.get(id) ?? 0) > Date.now()) continue;
      const como = Object.hasOwn(mandar, tipo) ? (mandar[tipo] as Mandar) : null;
      const salida = como ? await como(entrada) : 'salió';
      if (salida === 'sin conexión') return;
      if (salida === 'espera') {
        luego.add(tipo);
        descansan.set(id, Date.now() + DESCANSO);
      } else siSePuede(() => lista.tachar(id));
    }
  }

  return {
    archivoPorMandar: archivo,
    leerPorMandar,
    guardarPorMandar(que) {
      const nueva = { id: randomBytes(6).toString('hex'), desde: new Date().toISOString(), ...que };
      const quedo = siSePuede(() => lista.agregar(nueva));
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
          siSePuede(lista.limpiar);
          alCambiar();
        });
      return enCurso;
    },
  };
}
