// Lo que nunca debe verse, buscado en toda la página cada vez que se fotografía.
import { type Hallazgos, type Letra, seCorto } from '../hallazgos.ts';
import { forma } from './forma.ts';
import { mirada } from './mirada.ts';
import { orden } from './orden.ts';
import { conCaja, distintos, seLee, textos, todos } from './visto.ts';

const VACIO = /^(?:null|undefined|NaN|\[object Object\])$/;

function vacios(): string[] {
  return textos()
    .filter(({ data, parentElement: padre }) => {
      if (!VACIO.test(data.trim()) || !padre) return false;
      return conCaja(padre) && !padre.closest('[hidden], .oculto, code, pre');
    })
    .map(({ data }) => data.trim());
}

function preguntasSolas(): string[] {
  return todos('.pregunta-quita')
    .filter(p => conCaja(p) && !todos('.boton-acento, .peligro', p).some(conCaja))
    .map(p => ((p.querySelector('strong, b') ?? p).textContent ?? '').trim().slice(0, 60));
}

const SUELTA = (que: string, despues = '') =>
  `(?<![\\p{L}\\p{N}_])(?:${que})(?![\\p{L}\\p{N}_]${despues})`;
const DE_ANTES = new RegExp(
  SUELTA(
    `\\d{8}-\\d{6}|agentes? juez|corridas? en frío|en esfuerzo (?:máximo|medio)|en máximo|` +
      `anclaje del ejercicio|sólo ver|copias? para ver|agéntic[oa]s?`,
  ),
  'iu',
);
const AJUSTES = new RegExp(
  SUELTA(
    `Ajustes(?=\\s*›)|(?<=(?:^|[\\s(])(?:en|a) )Ajustes(?=[,.;:)]|$)|(?<=^\\s*)Ajustes(?=\\s*$)|` +
      `(?<!Configuración del Sistema \\(o )Ajustes del [Ss]istema|ajustes del sitio|` +
      `[Aa]uditorías y ajustes`,
    '|\\.\\p{L}',
  ),
  'u',
);
const DICE_EL_CAMBIO = /antes se llamaba|ahora se llama|ya no se llama/i;
const DE_LA_PERSONA =
  '[hidden], .codigo, .tuya, .tal-cual:not(.burbuja), blockquote, table, code, pre, textarea, input, script, style';

function nombresDeAntes(): string[] {
  const rotulos = todos('[aria-label]').flatMap(({ ariaLabel }) => AJUSTES.exec(ariaLabel!) ?? []);
  const leidos = textos().flatMap(({ data, parentElement: padre }) => {
    const hallado =
      DE_ANTES.exec(data) ??
      (data.includes('justes') && !DICE_EL_CAMBIO.test(data) && !padre?.closest('table')
        ? AJUSTES.exec(data)
        : null);
    return hallado && padre && conCaja(padre) && !padre.closest(DE_LA_PERSONA) ? [hallado[0]] : [];
  });
  return [...leidos, ...rotulos];
}

const ARCHIVO =
  /(?<=^|[\s“"(«`'¿¡])[a-z\d_./-]*[a-z\d_]\.(?:py|jsonl?|md|tsv|js|sh|ps1|ya?ml|toml|log|txt)(?=$|[\s,.;:)”"»`'?!…])/gim;
/** Como los guarda la compu: “en_fila”. Lo que trae su extensión o su carpeta es el nombre de un archivo. */
const CRUDO =
  /(?<![\p{L}\p{N}_./\\@-])\p{Ll}+(?:_\p{Ll}+)+(?![\p{L}\p{N}_/\\@-]|\.\p{L})|\((?:espera|pendiente|elaborando|calificando)\)/gu;
const DE_LA_MAC =
  /[⌘⌥⌃]|(?<![\p{L}\p{N}_])(?:Finder|[Ll]a Mac|[Tt]u Mac|Dock)(?![\p{L}\p{N}_])|FileVault|Configuración del Sistema|Ajustes del Sistema|\/mnt\/[a-z](?![\p{L}\p{N}_])|\/Users\/|\/home\/|wsl\.localhost/gu;

const enTexto = (leido: string, regla: RegExp) => [...leido.matchAll(regla)].map(([dice]) => dice);

interface ConEsperas {
  EsperaViva?: { quietos(): string[]; dobles?(): string[] };
}

/** Una revisión que se corta lo dice, y las demás siguen. */
function halla(revision: () => string[]): string[] {
  try {
    return distintos(revision());
  } catch (error) {
    return [seCorto(error)];
  }
}

export function barrer(enWindows = false): { hallazgos: Hallazgos; letras: Letra[] } {
  const leido = seLee(document.body);
  const { EsperaViva } = globalThis as ConEsperas;
  let colores: Hallazgos['colores'] = [];
  let letras: Letra[] = [];
  const hallazgos: Hallazgos = {
    vacios: halla(vacios),
    preguntas: halla(preguntasSolas),
    quietos: halla(() => EsperaViva?.quietos() ?? []),
    dobles: halla(() => EsperaViva?.dobles?.() ?? []),
    palabras: halla(nombresDeAntes),
    nombres: halla(() => enTexto(leido, ARCHIVO)),
    crudos: halla(() => enTexto(leido, CRUDO)),
    mac: enWindows ? halla(() => enTexto(leido, DE_LA_MAC)) : [],
    orden: halla(orden),
    forma: halla(() => {
      const vista = forma(leido);
      colores = vista.colores;
      return vista.malos;
    }),
    mirada: halla(() => {
      const vista = mirada();
      letras = vista.letras;
      return vista.malos;
    }),
    colores: [],
  };
  return { hallazgos: { ...hallazgos, colores }, letras };
}
