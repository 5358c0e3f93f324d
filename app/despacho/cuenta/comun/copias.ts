// Por qué una compu no pudo traer las copias del despacho. Sólo viaja la clave: un error puede traer el nombre de la
// persona en una ruta.
import type { PROBLEMAS_COPIAS } from '../../gente/comun/personas.ts';

export type ProblemaDeCopias = keyof typeof PROBLEMAS_COPIAS;

export interface RespuestaDeCopias {
  error?: string | null;
  sin_red?: boolean;
  /** La nube contestó, y Python no reconoció su certificado. */
  certificados?: boolean;
  /** No hay con qué correr el programa que las trae. */
  sinPython?: boolean;
  /** En Windows, Linux todavía no está listo: ahí vive el Python de Varemo. */
  sinLinux?: boolean;
}

const CERTIFICADOS =
  /certificate[ _]verify[ _]failed|SSLCertVerificationError|unable to get local issuer certificate/i;
const PYTHON_VIEJO = /necesita Python 3\.14|\(éste es 3\.\d+\)|bad magic number/i;
const SIN_PYTHON =
  /command line developer tools|herramientas para desarrolladores|xcode-select|python3?: (?:command )?not found|No se encontró Python/i;
const NO_ESTA = /ENOENT|no such file or directory/i;
/** Quien lo dice es un Python que sí corrió: lo que falta es otra cosa. */
const YA_CORRIA = /Traceback|\[Errno/;

/** Null si llegaron, o si están apagadas. */
export function problemaDeCopias(
  salida: string,
  { error, sin_red, certificados, sinPython, sinLinux }: RespuestaDeCopias,
): ProblemaDeCopias | null {
  if (!error && !sin_red) return null;
  const dicho = `${salida}\n${error ?? ''}`;
  if (certificados || CERTIFICADOS.test(dicho)) return 'certificados';
  if (PYTHON_VIEJO.test(dicho)) return 'python_viejo';
  const noArranco = NO_ESTA.test(dicho) && !YA_CORRIA.test(dicho);
  if (SIN_PYTHON.test(dicho) || noArranco || sinPython || sinLinux) return 'sin_python';
  return sin_red ? 'sin_red' : 'otro';
}
