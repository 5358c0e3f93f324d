// Lo que se le pide a la aplicación por su entorno, leído una vez al abrir.
import { textos } from '../comun/formas.ts';

export interface Interruptores {
  /** Se está fotografiando: con datos inventados, sin preguntar y sin tocar lo de la persona. */
  foto: boolean;
  /** Dónde deja lo que halle la prueba de humo, si se pide; fotografiarse va primero. */
  humo: string | null;
  /** Las carpetas de trabajo que esta compu ya conoce en las fotos. */
  auditorias: string[];
  /** La hora del cielo en las fotos. */
  hora: number | null;
}

function listaDe(texto: string | undefined): string[] {
  try {
    return textos(JSON.parse(texto || '[]'));
  } catch {
    return [];
  }
}

export function leerInterruptores(entorno: NodeJS.ProcessEnv): Interruptores {
  const foto = Boolean(entorno.VAREMO_FOTO);
  const hora = Number(entorno.VAREMO_FOTO_HORA || Number.NaN);
  return {
    foto,
    humo: foto ? null : entorno.VAREMO_HUMO || null,
    auditorias: foto ? listaDe(entorno.VAREMO_FOTO_AUDITORIAS) : [],
    hora: foto && Number.isInteger(hora) && hora >= 0 && hora < 24 ? hora : null,
  };
}
