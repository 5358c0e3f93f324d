// Pedir que un papel terminado mejore, o entregar la versión que alguien arregló a mano.
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { Comentario } from './leer.ts';

interface DeUnPapel {
  /** De cuál auditoría. */
  trabajo: Trabajo;
  rubro: string;
  papel: string;
}

export interface CeldaDeSuVersion {
  celda: string;
  antes: string;
  ahora: string;
  /** La clase de cambio, en palabras. */
  que: string;
}

export interface CambiosDeSuVersion {
  total: number;
  /** Las primeras. */
  lista: readonly CeldaDeSuVersion[];
}

/** Lo que se le dice al asistente y lo que muestra la burbuja. */
interface AlAsistente {
  mensaje: string;
  visible: string;
}

interface Anotada {
  ok: true;
  id: string;
  /** A nombre de quién quedó: con una cuenta del despacho, de su dueño. */
  quien: string;
}

export type Guardada = (Anotada & Partial<AlAsistente>) | { error: string };
export type SuVersion =
  | (Anotada & { cambios: CambiosDeSuVersion } & AlAsistente)
  | { cancelado: true }
  /** Con `id`, su versión sí quedó guardada. */
  | { error: string; id?: string };

export const mejoras = {
  mejorasDelPapel: pide<(d: DeUnPapel) => readonly Comentario[]>('mejora:lista', { callada: true }),
  mejorar:
    pide<(d: DeUnPapel & { texto: string; quien: string; ya?: boolean }) => Guardada>(
      'mejora:guardar',
    ),
  mejoraArchivo: pide<(d: DeUnPapel & { quien: string }) => SuVersion>('mejora:archivo'),
  /** La regla general ya se vio entera: un día después sale hacia Varemo. */
  seVioLaRegla:
    pide<(d: { trabajo: Trabajo; id: string; regla: string }) => { ok: true } | { error: string }>(
      'mejora:regla_vista',
    ),
  /** Esa regla general no sale. */
  dejarLaRegla:
    pide<(d: { trabajo: Trabajo; id: string; quien: string }) => { ok: true } | { error: string }>(
      'mejora:dejar_regla',
    ),
  quitarLoDeOtra:
    pide<
      (d: { trabajo: Trabajo; papel: string; quien: string }) => { ok: true } | { error: string }
    >('mejora:quitar_de_otra'),
  deshacerMejora:
    pide<
      (d: {
        trabajo: Trabajo;
        id: string;
        quien: string;
        razon: string;
      }) => { ok: true; archivos: readonly string[] } | { error: string }
    >('mejora:deshacer'),
};
