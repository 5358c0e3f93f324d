// Lo que se le pide al asistente por un papel, o por varios: lo que él recibe y lo que dice la burbuja.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { rangoIds } from '../../../cimientos/texto/comun/rangos.ts';
import { idsPorCorregir } from '../../../dudas/pendientes/comun/corregir.ts';
import { loQueLoDetiene } from './falta.ts';
import type { Llegada } from './llegadas.ts';

/**
 * The two texts travel together so the bubble can stay short while the assistant gets names,
 * rubros and commands. In hacer and instruirTodos the long text opens with the short one; in the
 * other builders they are worded separately.
 */
export interface Pedido {
  pedido: string;
  visible: string;
}

/**
 * The three fields are enough for nearly all the builders, so callers need not hold a whole Papel.
 * corregirAhora takes the full type because it also reads corregir.
 */
type Suyo = Pick<Papel, 'nombre' | 'rubro' | 'nota'>;
type NombreDeRubro = (clave: string) => string;

/**
 * Carries no article, so each sentence puts its own in front: “Haz el papel…”, “del papel…”, “al
 * papel…”.
 */
const delPapel = ({ nombre, rubro }: Suyo) => `papel “${nombre}” del rubro ${rubro}`;
/** «“Caja” (rubro 500), “Bancos” (rubro 500)». */
export const enLista = (papeles: readonly Suyo[]): string =>
  papeles.map(({ nombre, rubro }) => `“${nombre}” (rubro ${rubro})`).join(', ');

/**
 * Goes only into the text for the assistant, after a blank line and in brackets, so the bubble
 * shows just the order itself.
 */
const SI_NO_LO_SABE_HACER =
  '[Lo pide la persona con “Hacer”. Si Varemo todavía no sabe hacer este papel (no tiene instructivo ni lo cubre otro), no lo improvises: déjalo en el avance como `por_instruir`, con su razón, y dile en llano que el paso que sigue es instruirlo. Si lo que le falta es información, déjalo en `espera`, con lo que falta. Así no se le vuelve a ofrecer “Hacer”.]';

export function hacer(papel: Suyo, rubro: string): Pedido {
  const visible = `Haz el ${delPapel(papel)} (${rubro}).`;
  return { visible, pedido: `${visible}\n\n${SI_NO_LO_SABE_HACER}` };
}

/**
 * Starts in lower case with a possessive because it is spliced in mid-sentence, after a colon in
 * instruir and after “De cada uno,” in instruirTodos.
 */
const COMO_SE_INSTRUYE =
  'su instructivo con `varemo:redactor`, su prueba desde cero en la fila de la compu (`lanzar_papel`, con `esfuerzo` en max) y su revisión con `varemo:revisor` (SISTEMA, C.5)';

export const instruir = (papel: Suyo, rubro: string): Pedido => ({
  pedido: `Instruye el ${delPapel(papel)} (${rubro}): ${COMO_SE_INSTRUYE}. Si le falta algo para instruirse, dímelo.`,
  visible: `Instruye “${papel.nombre}”.`,
});

/**
 * rubroDe is called per paper, since the list may mix rubros. The shared opening has no final
 * mark: the assistant's text goes on with a colon and the list, while the bubble closes it with a
 * period.
 */
export function instruirTodos(papeles: readonly Suyo[], rubroDe: NombreDeRubro): Pedido {
  const visible = `Instruye los ${papeles.length} papeles por instruir, primero los de la visita más cercana`;
  const cuales = papeles
    .map(({ nombre, rubro }) => `“${nombre}” (rubro ${rubro}, ${rubroDe(rubro)})`)
    .join(', ');
  return {
    pedido: `${visible}: ${cuales}. De cada uno, ${COMO_SE_INSTRUYE}, sin pasar de la reserva del límite.`,
    visible: `${visible}.`,
  };
}

export const adelantar = (papel: Suyo, rubro: string): Pedido => ({
  pedido: `Revisa si el ${delPapel(papel)} (${rubro}), que va en la visita final, ya tiene todo para adelantar lo que se pueda con el corte de la visita abierta (\`visitas.py\`), sin pasar del corte; si por su naturaleza va al cierre o le falta algo, dime por qué espera.`,
  visible: `Adelanta “${papel.nombre}”, si ya tiene todo.`,
});

export const adelantarVarios = (papeles: readonly Suyo[]): Pedido => ({
  pedido: `Revisa cuáles de estos papeles que esperan la visita final ya tienen todo para adelantar lo que se pueda con el corte de la visita abierta (\`visitas.py\`), sin pasar del corte y sin los que por su naturaleza van al cierre: ${enLista(papeles)}. Córrelos en orden y dime cuáles adelantaste y cuáles no, con su razón.`,
  visible: 'Adelanta los papeles de la visita final que ya tengan todo.',
});

/**
 * Both uses follow a comma, hence the lower-case start. It ends with its own period, so nothing
 * may be added after it.
 */
const AL_CLIENTE =
  'agrégalo a su lista, en sus palabras (`pendientes.py` y `solicitudes.py`), para el correo de la semana. Si es del equipo o de su sistema contable, dime a quién pedírselo.';

/** `que`: lo que les falta a todos, en corto. Al asistente se le dice entero: ahí va cuál cuenta y de qué mes. */
export function pedirAlCliente(papeles: readonly Suyo[], que: string): Pedido {
  const [papel] = papeles;
  if (papeles.length === 1)
    return {
      pedido: `Primero revisa si ya llegó lo que le falta al ${delPapel(papel!)} (“${papel!.nota ?? ''}”): si ya está en las carpetas, no se lo pidas, quítale la espera y córrelo. Si de verdad falta, es del cliente y no está ya en lo que se le pide, ${AL_CLIENTE}`,
      visible: `Pídele al cliente lo que le falta a “${papel!.nombre}”, si es de él y no está en su lista.`,
    };
  return {
    pedido: `Primero revisa si ya llegó lo que les falta a ${enLista(papeles)} (${loQueLoDetiene(papel!.nota).entero}): si ya está en las carpetas, no se lo pidas, quítales la espera y córrelos. Si de verdad falta, es del cliente y no está ya en lo que se le pide, ${AL_CLIENTE}`,
    visible: `Pídele al cliente ${que}, si es de él y no está en su lista.`,
  };
}

/**
 * Each correction becomes “1) El total no suma. (B5)”, with the cells only when there are some,
 * and they are joined by semicolons. A paper without corregir yields an empty list instead of
 * failing.
 */
export function corregirAhora(papel: Papel, rubro: string): Pedido {
  const correcciones = papel.corregir ?? [];
  const que = correcciones
    .map(({ n, que: suya, celdas }) => `${n}) ${suya}${celdas ? ` (${celdas})` : ''}`)
    .join('; ');
  // These ids decide two things at once: whether the assistant is told to apply the answers first,
  // and whether the bubble adds “con lo que ya se resolvió”.
  const ids = idsPorCorregir(papel);
  // The answers have to come before the launch, because one of them may withdraw a correction. The
  // text ends in a space so that “Lánzalo” can follow directly, and when empty it leaves no gap.
  const antes =
    ids.length > 0
      ? `Antes, aplica lo que se contestó en ${rangoIds(ids)} (\`pendientes.py respuestas\`); si una respuesta dice que algo ya no se corrige, quítalo con \`avance.py no_se_corrige\` y su razón. `
      : '';
  return {
    pedido: `Corrige ahora el ${delPapel(papel)} (${rubro}), que está por corregir: ${que}. ${antes}Lánzalo con \`lanzar_papel\`, en su modo «corregir»; al terminar califícalo por programa y pásalo con \`avance.py corregido\`, que revisa que sólo haya cambiado eso (SISTEMA, C.4).`,
    visible: `Corrige ya “${papel.nombre.trim()}”${ids.length > 0 ? ' con lo que ya se resolvió' : ''}.`,
  };
}

export function aplicarRespuestas(papel: Suyo, ids: readonly string[]): Pedido {
  const cuales = ids.join(', ');
  return {
    pedido: `Aplica ya las respuestas a los pendientes ${cuales} del ${delPapel(papel)}, como en la rutina. Si alguna pide cambiar el papel y no se ha cambiado, corrígelo con \`lanzar_papel\` y esa respuesta en \`corregir\`, y dime qué cambió.`,
    visible: `Aplica las respuestas (${cuales}) a “${papel.nombre}”.`,
  };
}

/** Qué se revisa de lo que falta: si ya llegó, si ya se decidió, o hacer el papel que ya lo tiene. */
export type QueSeRevisa = 'hacer' | 'archivo' | 'decidido' | 'llego';

/** «Que el socio decida el alcance» no es algo que llegue ni que se decida. */
const NO_ES_COSA = /^(?:que|decidir|(?:la|una) decisión)(?!\p{L})/u;

/**
 * For 'hacer' and 'archivo' the caller must pass a llegada, as its fields are read without a
 * check; the other two classes ignore it. The list must not be empty, because the first paper
 * supplies the name, nota and rubro.
 */
export function revisarLoQueFalta(
  papeles: readonly Suyo[],
  que: string,
  clase: QueSeRevisa,
  llegada: Llegada | null,
): Pedido {
  const n = papeles.length;
  const uno = n === 1;
  const [{ nombre, nota, rubro }] = papeles as readonly [Suyo, ...Suyo[]];
  const correr = uno ? 'quítale la espera y córrelo' : 'quítales la espera y córrelos';
  // Begins with “al” or “a” to fit after “le falta”. The || also turns an empty nota into “sin
  // nota”.
  const cuales = uno
    ? `al papel “${nombre}” del rubro ${rubro} (su nota: “${nota || 'sin nota'}”)`
    : `a estos papeles (${loQueLoDetiene(nota).entero}): ${enLista(papeles)}`;
  const fin = uno ? ` “${nombre}”.` : ` sus ${n} papeles.`;
  const les = uno ? 'le' : 'les';
  if (clase === 'hacer')
    return {
      pedido: `Ya confirmaste que llegó “${llegada!.archivo}”, lo que ${les} faltaba ${cuales}. ${correr.charAt(0).toUpperCase()}${correr.slice(1)}.`,
      visible: `Ya llegó lo que faltaba: haz${fin}`,
    };
  if (clase === 'archivo') {
    const { archivo, ruta, de, mas } = llegada!;
    // Each piece brings its own separator. With ruta “Bancos/r.pdf”, de “cliente” and mas 2 it
    // reads “, en Bancos/r.pdf (carpeta del cliente), y 2 más”; a mas of 0 adds nothing.
    const donde = `${ruta ? `, en ${ruta}` : ''}${de ? ` (carpeta del ${de})` : ''}${mas ? `, y ${mas} más` : ''}`;
    return {
      pedido: `Un programa, que sólo ve los nombres, dice que parece que ya llegó lo que ${les} falta ${cuales}: “${archivo}”${donde}. Revisa sólo ${uno ? 'ese papel' : `esos ${n} papeles`}: baja lo nuevo y abre ese archivo. Si es lo que faltaba, anótalo con \`avance.py llego\`; si está en lo que se le pide al cliente, márcalo con \`solicitudes.py recibido\`, para que el correo ya no lo pida; ${correr}. Si no es, anótalo con \`avance.py llego --no-es\`, con su porqué, y dime qué sigue faltando.`,
      visible: `Revisa “${archivo}”, que parece ser lo que ${les} falta a${fin}`,
    };
  }
  const decidido = clase === 'decidido';
  const siNo = decidido ? 'dime quién lo decide y qué sigue' : 'dime qué sigue faltando';
  const [pasa, pasan] = decidido ? ['se decidió', 'se decidieron'] : ['llegó', 'llegaron'];
  // Chooses the verb's number from the first word: “las actas” or “3 contratos” give “llegaron”,
  // “la balanza” gives “llegó”.
  const sonVarias = /^(?:l[ao]s|un[ao]s|sus|\d+)\s/.test(que);
  const espera = decidido ? (uno ? 'espera' : 'esperan') : `${les} falta`;
  // “Espera” takes a subject, not an indirect object, so the preposition goes: “al papel” becomes
  // “el papel”, and “a estos papeles” becomes “estos papeles”.
  const quien = decidido ? cuales.replace(/^al? /, uno ? 'el ' : '') : cuales;
  // A que that is a clause cannot follow “¿Ya llegó…?”, so it moves into parentheses: “¿Ya se
  // decidió lo que esperan sus 3 papeles (que el socio decida el alcance)?”.
  const deVarios = NO_ES_COSA.test(que)
    ? `¿Ya ${pasa} lo que ${decidido ? 'esperan' : 'les falta a'} sus ${n} papeles (${que})? Revísalo.`
    : `¿Ya ${sonVarias ? pasan : pasa} ${que}? Revísalo para sus ${n} papeles.`;
  const solo = decidido ? '' : ` Revisa lo nuevo sólo para ${uno ? 'ese papel' : 'ellos'}.`;
  return {
    pedido: `Revisa si ya ${pasa} lo que ${espera} ${quien}.${solo} Si ya está, ${correr}; si no, ${siNo}.`,
    visible: uno
      ? `¿Ya ${pasa} lo que ${decidido ? `espera “${nombre}”` : `le falta a “${nombre}”`}? Revísalo.`
      : deVarios,
  };
}
