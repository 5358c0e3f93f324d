// Lo último que hizo la aplicación, sin nada que pueda llevar datos de un cliente: viaja con los
// reportes de error. Vive en memoria; nunca se escribe en el disco.

const CUANTOS = 30;
const LARGO = 300;
/** Lo que se revisa de un texto: de uno enorme sólo importa el principio. */
const REVISADO = 10_000;

/**
 * Una carpeta puede llevar espacios: la ruta sigue hasta una comilla, un paréntesis o el renglón. El
 * apóstrofo de un nombre («D'Angelo») no es una comilla que cierra.
 */
const RUTA =
  /(?:[a-z]:\\|\b[a-z]:\/|\\\\|\/(?:Users|Volumes|home|private|var|tmp|mnt|Applications)\/|~\/)(?:[^"'“”«»)\r\n]|'(?=\p{L}))*/giu;
const CORREO = /(?<![\w.+-])[\w.+-]+@[\w-]+(?:\.[\w-]+)+/g;
const ENTRE_COMILLAS =
  /"[^"\n]*"|'(?:[^'\n]|'(?=\p{L}))*'|“[^”\n]*”|«(?!(?:ruta|correo)»)[^»\n]*»/gu;

function comoTexto(valor: unknown): string {
  try {
    return String(valor ?? '');
  } catch {
    return '';
  }
}

export function limpiar(valor: unknown): string {
  let texto = comoTexto(valor);
  // Lo que se corte a la mitad de una cita se cierra, para que no se quede a la vista.
  if (texto.length > REVISADO) texto = `${texto.slice(0, REVISADO)}"'”»`;
  return texto
    .replace(RUTA, '«ruta»')
    .replace(CORREO, '«correo»')
    .replace(ENTRE_COMILLAS, '«…»')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, LARGO);
}

const dos = (n: number) => String(n).padStart(2, '0');

export class Bitacora {
  readonly cuantos: number;
  private readonly renglones: string[] = [];

  constructor(cuantos = CUANTOS) {
    this.cuantos = cuantos;
  }

  anotar(texto: unknown, cuando = new Date()): void {
    const limpio = limpiar(texto);
    if (!limpio) return;
    const hora = [cuando.getHours(), cuando.getMinutes(), cuando.getSeconds()].map(dos).join(':');
    this.renglones.push(`${hora} ${limpio}`);
    if (this.renglones.length > this.cuantos) this.renglones.shift();
  }

  /** Del más viejo al más nuevo. */
  lista(): string[] {
    return [...this.renglones];
  }
}
