// La fila de salida: todo lo que se le manda a Varemo pasa por aquí, y ella dice en qué quedó. Primero se
// guarda en un archivo y luego se manda, así que sobrevive a que la aplicación se cierre o la maten a la
// mitad; lo que no pudo salir sale solo, en orden, al volver la conexión.
import { randomBytes } from 'node:crypto';
import { join } from 'node:path';
import type { Envio } from '../comun/envio.ts';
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
export type Entrada = {
  id: string;
  desde: string;
  /** Con qué nombre sale, si ya se había mandado; si no, es su `id`. */
  envio?: string;
} & PorMandar;

export type Mandar<E extends Entrada = Entrada> = (entrada: E) => Promise<Envio>;
type AlSalir<E extends Entrada = Entrada> = (entrada: E, envio: Envio) => unknown;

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
  /** Salió de la fila algo que esperaba: la persona ya no está viendo en qué quedó. */
  alSalir: {
    comentario: AlSalir<Entrada & Comentario>;
    diagnostico: AlSalir<Entrada & Diagnostico>;
  };
}

export interface Fila {
  archivoPorMandar: string;
  leerPorMandar(): Entrada[];
  /** La guarda para después, sin intentarlo ahora. Contesta si quedó guardada. */
  guardarPorMandar(que: PorMandar): boolean;
  /**
   * Lo manda ahora. Sin conexión se queda en la fila; si la nube pide esperar, sólo con `aunqueEspere`. Lo
   * que no se pudo guardar nunca se da por guardado. Con el mismo `envio`, la nube reconoce lo que se repite.
   */
  enviar(que: PorMandar, como?: { aunqueEspere?: boolean; envio?: string }): Promise<Envio>;
  /** Manda lo que espera, o espera la vuelta que ya corre. Nunca falla. */
  mandarPendientes(): Promise<void>;
}

/** Lo que descansa una entrada a la que la nube le pidió esperar. */
export const DESCANSO = 10 * 60_000;

export const nombreDeEnvio = (): string => randomBytes(6).toString('hex');

const siSePuede = (hacer: () => void): boolean => {
  try {
    hacer();
    return true;
  } catch {
    return false;
  }
};

/** Un comentario que no se supo si llegó se repite: la nube lo reconoce por su nombre de envío. */
const seQueda = ({ tipo }: Entrada, { estado }: Envio): boolean =>
  estado === 'esperando' || (estado === 'sin_saber' && tipo === 'comentario');

const SIN_INTERNET: Envio = { estado: 'esperando', porque: 'conexion', error: 'sin internet' };
const SIN_LUGAR: Envio = {
  estado: 'rechazado',
  error: 'No se pudo guardar para mandarlo después: intenta otra vez.',
};

export function crearFilaDeSalida(piezas: PiezasDeFila): Fila {
  const { datos, hayInternet, alCambiar, mandar, alSalir } = piezas;
  const archivo = join(datos, 'por_mandar.json');
  const lista = crearListaLarga<Entrada>(archivo);
  /** Desde cuándo descansa cada una. */
  const descansan = new Map<string, number>();
  const descansa = (id: string) =>
    Math.abs(Date.now() - (descansan.get(id) ?? -Infinity)) < DESCANSO;
  /** Las que alguien está mandando ahora: todavía no esperan nada. */
  const salen = new Set<string>();
  let enCurso: Promise<void> | null = null;

  function leerPorMandar(): Entrada[] {
    try {
      return lista.leer().filter(({ id }) => !salen.has(id));
    } catch {
      return [];
    }
  }

  async function mandarEnOrden() {
    /** Los tipos que la nube no quiere recibir por ahora. */
    const luego = new Set<string>();
    for (const entrada of leerPorMandar()) {
      const { id, tipo } = entrada;
      if (luego.has(tipo) || descansa(id)) continue;
      if (Object.hasOwn(mandar, tipo)) {
        const envio = await (mandar[tipo] as Mandar)(entrada);
        if (envio.estado === 'esperando' && envio.porque === 'conexion') return;
        if (seQueda(entrada, envio)) {
          luego.add(tipo);
          descansan.set(id, Date.now());
          continue;
        }
        await (alSalir[tipo] as AlSalir)(entrada, envio);
      }
      siSePuede(() => lista.tachar(id));
    }
  }

  const nueva = (que: PorMandar, envio?: string): Entrada => ({
    id: nombreDeEnvio(),
    desde: new Date().toISOString(),
    ...(envio && { envio }),
    ...que,
  });

  return {
    archivoPorMandar: archivo,
    leerPorMandar,
    guardarPorMandar(que) {
      const quedo = siSePuede(() => lista.agregar(nueva(que)));
      alCambiar();
      return quedo;
    },
    async enviar(que, { aunqueEspere = false, envio: repetido } = {}) {
      const entrada = nueva(que, repetido);
      salen.add(entrada.id);
      const quedo = siSePuede(() => lista.agregar(entrada));
      try {
        const envio = hayInternet() ? await (mandar[que.tipo] as Mandar)(entrada) : SIN_INTERNET;
        const espera =
          envio.estado === 'esperando' && (envio.porque === 'conexion' || aunqueEspere);
        if (espera && quedo) return envio;
        if (quedo) siSePuede(() => lista.tachar(entrada.id));
        if (espera) return SIN_LUGAR;
        return envio.estado === 'esperando' ? { estado: 'rechazado', error: envio.error } : envio;
      } finally {
        salen.delete(entrada.id);
        alCambiar();
      }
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
