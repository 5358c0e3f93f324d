// Por qué se fue sola la ventana, con las mismas palabras si se cayó su página o el navegador entero.
import type { Fin } from './navegador/proceso.ts';
import type { Caida } from './tipos.ts';

const DE_LA_PAGINA: Readonly<Record<string, Caida['razon']>> = {
  crashed: 'crashed',
  oom: 'oom',
  abnormal: 'abnormal-exit',
  'failed to launch': 'launch-failed',
  'integrity failure': 'integrity-failure',
  normal: 'clean-exit',
};

/** `estado` es como lo dice el navegador. */
export const caidaDeLaPagina = (estado: string, salida: number): Caida => ({
  razon: DE_LA_PAGINA[estado] ?? 'killed',
  salida,
});

/** Las señales de una falla propia; con las demás lo terminó alguien. */
const SUYAS: readonly string[] = ['SIGABRT', 'SIGBUS', 'SIGFPE', 'SIGILL', 'SIGSEGV', 'SIGTRAP'];
/** Así acaba en Windows un programa que se cae. */
const EXCEPCION = 0xc0000000;

export function caidaDelNavegador({ codigo, senal }: Fin): Caida {
  const razon = (): Caida['razon'] => {
    if (senal) return SUYAS.includes(senal) ? 'crashed' : 'killed';
    if (codigo === null) return 'launch-failed';
    if (codigo === 0) return 'clean-exit';
    return codigo >= EXCEPCION ? 'crashed' : 'abnormal-exit';
  };
  return { razon: razon(), salida: codigo };
}
