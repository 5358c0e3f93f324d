// Quitarle a un texto de esta compu lo que puede decir de quién es: rutas, correos y lo que va entre
// comillas. Pasa por aquí todo renglón que pueda salir de ella.

/** Lo que se guarda de un renglón. */
export const LARGO = 300;
/** Lo que se revisa de un texto: de uno enorme sólo importa el principio. */
const REVISADO = 10_000;

/**
 * Una carpeta puede llevar espacios: la ruta sigue hasta una comilla, un paréntesis que cierra o el
 * renglón. El apóstrofo de un nombre («D'Angelo») y el paréntesis de otro («Roca (Norte)») no la acaban.
 */
const RUTA =
  /(?:[a-z]:\\|\b[a-z]:\/|\\\\|\/(?:Users|Volumes|home|private|var|tmp|mnt|Applications)\/|~\/)(?:\([^()"'“”«»\r\n]*\)|[^"'“”«»)\r\n]|'(?=\p{L}))*/giu;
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

/** Con `comillas: false` se queda lo citado: lo que dice un programa lo necesita para entenderse. */
export function limpiarEntero(valor: unknown, { comillas = true } = {}): string {
  let texto = comoTexto(valor);
  // Lo que se corte a la mitad de una cita se cierra, para que no se quede a la vista.
  if (texto.length > REVISADO) texto = `${texto.slice(0, REVISADO)}"'”»`;
  texto = texto.replace(RUTA, '«ruta»').replace(CORREO, '«correo»');
  if (comillas) texto = texto.replace(ENTRE_COMILLAS, '«…»');
  return texto.replace(/\s+/g, ' ').trim();
}

export const limpiar = (valor: unknown): string => limpiarEntero(valor).slice(0, LARGO);
