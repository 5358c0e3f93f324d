// Quitarle a un texto de esta compu lo que puede decir de quién es: rutas, correos y lo que va entre
// comillas. Pasa por aquí todo renglón que pueda salir de ella.

/** Lo que se guarda de un renglón. */
export const LARGO = 300;
/** Lo que se revisa de un texto: de uno enorme sólo importa el principio. */
const REVISADO = 10_000;

/**
 * Una carpeta puede llevar espacios: la ruta sigue hasta una comilla, un paréntesis que cierra o el
 * renglón. El apóstrofo de un nombre («D'Angelo») y el paréntesis de otro («Roca (Norte)», «1) Bancos»)
 * no la acaban.
 */
const RUTA =
  /(?:[a-z]:\\|\b[a-z]:\/|\\\\|\/(?:Users|Volumes|home|private|var|tmp|mnt|media|run|Applications)\/|~\/)(?:\([^()"'“”«»\r\n]*\)|[^"'“”«»)\r\n]|'(?=\p{L})|(?<=[\\/](?:[\d.]{1,5}|[a-z]))\))*/giu;
/** De un cliente, o con su nombre pegado: «elguero.com.mx», «https://comercialanil.sharepoint.com/…». */
const DIRECCION =
  /\b(?:https?:\/\/|www\.)[^\s"'“”«»)]+|(?<![\w@.-])(?:[a-z\dñ-]+\.)+(?:com|mx|net|org|edu|gob|gov|info|biz|io|us|dev|cloud|online|site|store|xyz|invalid)\b(?!\()(?:[:/][^\s"'“”«»)]*)?/giu;
const CORREO = /(?<![\p{L}\w.+-])[\p{L}\w.+-]+@[\p{L}\w-]+(?:\.[\w-]+)+/gu;
const ENTRE_COMILLAS =
  /"[^"\n]*"|'(?:[^'\n]|'(?=\p{L}))*'|“[^”\n]*”|«(?!(?:ruta|correo|dirección)»)[^»\n]*»/gu;
/** Lo que un programa cita de sí mismo, como 'saldo_final', 'pdfinfo' o 'NoneType': nada de eso es de un cliente. */
const SUYA =
  /^["'“«](?:«ruta»|[a-z_][a-z\d]*(?:[_.-][a-z\d]+)*_*|[A-Z][a-z]+[A-Z][A-Za-z]*|[^\p{L}\d]{0,3})["'”»]$/u;

/** El nombre de un documento sin sus comillas: «Nómina de Juan Pérez.xlsx», desde su primera mayúscula. */
const DOCUMENTO =
  /(?<![^\s"'“”«»:;<>|/\\])[^\s"'“”«»:;<>|/\\]+\.(?:xls[xmb]?|csv|pdf|docx?|pptx?|msg|eml)(?![\p{L}\d])/giu;
const SU_PRINCIPIO =
  /(?:(?<![^\s(])[\p{Lu}\d][^\s"'“”«»:;<>|/\\]*\s+(?:(?:de|del|la|las|los|el|y|e|&|-)\s+)*)+$/u;

function sinDocumentos(texto: string): string {
  let queda = '';
  let desde = 0;
  for (const { index, 0: nombre } of texto.matchAll(DOCUMENTO)) {
    queda += `${texto.slice(desde, index).replace(SU_PRINCIPIO, '')}«archivo»`;
    desde = index + nombre.length;
  }
  return queda + texto.slice(desde);
}

function comoTexto(valor: unknown): string {
  try {
    return String(valor ?? '');
  } catch {
    return '';
  }
}

export interface ComoSeLimpia {
  /**
   * Lo citado se quita; con `false` se queda, en las frases de la aplicación, y con `'suyas'` sólo lo que un
   * programa cita de sí mismo, que se necesita para entenderlo.
   */
  comillas?: boolean | 'suyas';
}

export function limpiarEntero(valor: unknown, { comillas = true }: ComoSeLimpia = {}): string {
  let texto = comoTexto(valor);
  // Lo que se corte a la mitad de una cita se cierra, para que no se quede a la vista.
  if (texto.length > REVISADO) texto = `${texto.slice(0, REVISADO)}"'”»`;
  texto = texto
    .replace(RUTA, '«ruta»')
    .replace(CORREO, '«correo»')
    .replace(DIRECCION, '«dirección»');
  if (comillas)
    texto = texto.replace(ENTRE_COMILLAS, cita =>
      comillas === 'suyas' && SUYA.test(cita) ? cita : '«…»',
    );
  return sinDocumentos(texto).replace(/\s+/g, ' ').trim();
}

export const limpiar = (valor: unknown): string => limpiarEntero(valor).slice(0, LARGO);
