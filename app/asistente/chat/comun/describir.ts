// Lo que el asistente hace, dicho en un renglón. Los programas y sus archivos de trabajo se dicen por
// lo que son: la persona nunca lee sus nombres.
import type { Bloque } from '../../sesiones/comun/eventos.ts';
import { enEspanol } from './idioma.ts';

const PROGRAMA = /\.(py|js|sh|ps1|bat)$/i;
const NOTAS = /\.(md|txt|json|jsonl|tsv|csv|log|ya?ml|toml)$/i;
const EN_TMP = /(^|[\\/])tmp[\\/]/i;
/** Lo que hay en las copias es del cliente o del equipo, también sus listas en texto. */
const EN_LAS_COPIAS = / \(espejos\)[\\/].*[\\/]archivos[\\/]/;

const DE_ARCHIVOS: Readonly<Record<string, string>> = {
  Read: 'Leyendo',
  Write: 'Escribiendo',
  Edit: 'Editando',
};

const FIJAS: Readonly<Record<string, string>> = {
  mcp__plugin_varemo_herramientas__preguntar: 'Te deja sus preguntas',
  mcp__plugin_varemo_herramientas__proponer_ficha: 'Te propone algo para la ficha',
  mcp__plugin_varemo_herramientas__retirar_pregunta: 'Retira una pregunta',
  mcp__plugin_varemo_herramientas__limite_de_la_cuenta: 'Viendo cuánto queda del límite de Claude',
  mcp__plugin_varemo_papeles__leer_entregado: 'Leyendo un papel terminado',
  mcp__plugin_varemo_papeles__programar: 'Dejando un pedido para después',
  Grep: 'Buscando en los archivos',
  Glob: 'Buscando archivos',
  TodoWrite: 'Ordenando sus pasos',
  TaskCreate: 'Anota un paso de su plan',
  TaskUpdate: 'Pone al día su plan',
  TaskList: 'Revisa su plan',
  TaskGet: 'Revisa su plan',
};

/** Lo que hace con un papel, antes de su nombre. */
const CON_UN_PAPEL: Readonly<Record<string, string>> = {
  mcp__plugin_varemo_papeles__lanzar_papel: 'Lanzando',
  mcp__plugin_varemo_papeles__calificar_papel: 'Calificando',
  mcp__plugin_varemo_papeles__quitar_papel: 'Quitando de la fila',
};
const ANOTA = /^mcp__plugin_varemo_herramientas__(?:anotar_|agregar_ficha$|guardar_retomar$)/;

const texto = (valor: unknown): string => (typeof valor === 'string' ? valor.trim() : '');

/** Lo que se le pidió a un agente, si está en español. */
export function encargoDe(input?: Readonly<Record<string, unknown>> | null): string {
  const descripcion = texto(input?.description);
  return enEspanol(descripcion) ? descripcion : '';
}

function conArchivo(verbo: string, ruta: string): string {
  const queHace = verbo === 'Leyendo' ? verbo : 'Escribiendo';
  const esSuyo = !EN_LAS_COPIAS.test(ruta);
  if (esSuyo && PROGRAMA.test(ruta)) return `${queHace} un programa`;
  if (esSuyo && (NOTAS.test(ruta) || EN_TMP.test(ruta))) return `${queHace} sus notas`;
  return `${verbo} ${ruta.split(/[\\/]/).at(-1) || 'un archivo'}`;
}

export function describir({ name = '', input = {} }: Pick<Bloque, 'name' | 'input'>): string {
  if (Object.hasOwn(DE_ARCHIVOS, name))
    return conArchivo(DE_ARCHIVOS[name]!, texto(input.file_path));
  if (Object.hasOwn(FIJAS, name)) return FIJAS[name]!;
  if (name === 'Bash') return encargoDe(input) || 'Corriendo un comando';
  if (name === 'mcp__plugin_varemo_herramientas__leer_documento') {
    const archivo = texto(input.archivo);
    // A uno de las copias le basta su nombre.
    return /^[^\\/]+$/.test(archivo) ? `Leyendo ${archivo}` : conArchivo('Leyendo', archivo);
  }
  if (ANOTA.test(name) || name.startsWith('mcp__plugin_varemo_registros__'))
    return encargoDe(input) || 'Anotando en la auditoría';
  if (name === 'Agent' || name === 'Task')
    return ['Encarga a otro asistente', encargoDe(input)].filter(Boolean).join(': ');
  if (name.startsWith('mcp__plugin_varemo_reglas__')) return 'Consultando las reglas';
  if (Object.hasOwn(CON_UN_PAPEL, name)) {
    const papel = texto(input.papel);
    return `${CON_UN_PAPEL[name]} ${papel ? `“${papel}”` : 'un papel'}`;
  }
  if (name.startsWith('mcp__plugin_varemo_papeles__')) return 'Revisando las corridas';
  return 'Trabajando';
}

/** Un modelo en palabras: `claude-opus-4-8` es «Opus 4.8». Las ocho cifras del final son su fecha. */
export function nombreModelo(modelo?: string | null): string {
  const [, familia, mayor, menor] =
    /^claude-([a-z]+)-(\d+)(?:-(\d{1,7}))?(?:-\d{8})?$/.exec(modelo ?? '') ?? [];
  if (!familia) return modelo || 'otro modelo';
  return `${familia.charAt(0).toUpperCase()}${familia.slice(1)} ${mayor}${menor ? `.${menor}` : ''}`;
}
