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
  /** En Windows, las fotos mueven el cursor de la compu en vez de uno fingido: su ventana sí se ve. */
  cursorReal: boolean;
}

function listaDe(texto: string | undefined): string[] {
  try {
    return textos(JSON.parse(texto || '[]'));
  } catch {
    return [];
  }
}

export function leerInterruptores(
  entorno: NodeJS.ProcessEnv,
  plataforma = process.platform,
): Interruptores {
  const foto = Boolean(entorno.VAREMO_FOTO);
  const hora = Number(entorno.VAREMO_FOTO_HORA || Number.NaN);
  return {
    foto,
    humo: foto ? null : entorno.VAREMO_HUMO || null,
    auditorias: foto ? listaDe(entorno.VAREMO_FOTO_AUDITORIAS) : [],
    hora: foto && Number.isInteger(hora) && hora >= 0 && hora < 24 ? hora : null,
    cursorReal: foto && plataforma === 'win32' && entorno.VAREMO_FOTO_CURSOR === 'real',
  };
}
