// Los archivos y carpetas que un texto menciona, con el nombre con que la persona los conoce.

/** El nombre de una ruta y el lugar donde está. */
export type NombrarRuta = (ruta: string) => { nombre: string; lugar: string };

const RAIZ = String.raw`/mnt/[a-z]/|/(?:home|Users)/[^/\s]|[A-Za-z]:\\|\\\\wsl[^\\\n]*\\`;
const ES_RUTA = new RegExp(`^(?:${RAIZ})`);
const LETRA_DE_RUTA = String.raw`[^\s\x60"'“”‘’«»,;()<>[\]]`;
/**
 * «Ana Pérez/» o «Norte, S.A. de C.V./»: una carpeta lleva espacios si todavía le sigue otra. Lo que va después de un
 * archivo o de un punto ya es de la oración.
 */
const CON_ESPACIOS =
  String.raw`(?:(?<!\.\p{Ll}{2,5}|[\p{Ll}\d][.:]),? (?:(?:del?|por) (?=\p{L})|(?=[\p{Lu}\d]))` +
  String.raw`(?:(?![/\\:])${LETRA_DE_RUTA}){1,40}){1,8}(?=[/\\]\S)`;
/** Bloques de código (se quedan), código en un renglón y rutas sueltas. */
const RUTAS = new RegExp(
  '```[^]*?```|`([^`\\n]+)`' +
    String.raw`|(?<![\p{L}\p{N}_/\\.-])(?:${RAIZ})` +
    String.raw`(?:(?<=[/\\])OneDrive - [^/\\\n\x60]*|${LETRA_DE_RUTA}|${CON_ESPACIOS})*`,
  'gu',
);

/** El texto con sus rutas como lugar y nombre: «OneDrive › Clientes › Balanza.xlsx». */
export function sinRutas(texto: string, nombrar?: NombrarRuta): string {
  if (!texto || !nombrar) return texto;
  const amigable = (ruta: string) => {
    const enLinux = /^\/mnt\/([a-z])\/(.*)$/s.exec(ruta);
    const { nombre, lugar } = nombrar(
      enLinux ? `${enLinux[1]!.toUpperCase()}:\\${enLinux[2]!.replaceAll('/', '\\')}` : ruta,
    );
    return lugar ? `${lugar} › ${nombre}` : nombre;
  };
  return texto.replace(RUTAS, (todo: string, codigo?: string) => {
    if (codigo) return ES_RUTA.test(codigo) ? `\`${amigable(codigo)}\`` : todo;
    if (todo.startsWith('`')) return todo;
    // El punto o los dos puntos del final son de la oración.
    const ruta = todo.replace(/(?<![.:])[.:]+$/, '');
    return amigable(ruta) + todo.slice(ruta.length);
  });
}

/** «cliente: Balanza.xlsx» también dice en qué carpeta está. */
const ultimoNombre = (ruta: string): string =>
  ruta
    .replace(/^(?:cliente|equipo|legajo):\s*(?=\S)/i, '')
    .replace(/(?<![/\\])[/\\]+$/, '')
    .split(/[/\\]/)
    .pop()!;

/** Cómo se muestra un archivo, una carpeta o una liga que un texto cita. */
export function citaVisible(cita: string, tipo?: string | null): string {
  const limpia = cita.trim();
  if (!limpia || tipo === 'web' || /^[a-z][a-z\d+.-]*:\/\//i.test(limpia)) return limpia;
  const nombre = ultimoNombre(limpia);
  if (tipo === 'carpeta') return nombre;
  if (!tipo) return /[/\\]/.test(limpia) && /\.[a-z][a-z\d]{0,4}$/i.test(limpia) ? nombre : limpia;
  const corto = nombre
    .replace(/\.[a-z\d]{1,5}$/i, '')
    .replace(/(?<!\s)\s*\((?:AGENTE|copia para ver|copia para revisar)\)/gi, '')
    .trim();
  return corto || nombre;
}

/** Una nota con lo que cita entre acentos graves como se muestra. */
export const enNota = (
  nota: string,
  tipoDe?: (cita: string) => string | null | undefined,
): string =>
  nota.replace(/`([^`\n]+)`/g, (_, cita: string) => `\`${citaVisible(cita, tipoDe?.(cita))}\``);

export const noEsta = (ruta: string): string =>
  `No se encontró “${citaVisible(ruta, 'archivo')}”: ya no está en su carpeta.`;

export const noAbrio = (ruta: string): string =>
  `No se pudo abrir “${citaVisible(ruta, 'archivo')}”: revisa que tu compu tenga con qué abrirlo e intenta otra vez.`;
