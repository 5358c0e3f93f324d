// Qué hace el suplente con cada mensaje. La primera regla que reconoce el texto es la que vale.
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { hoyIso } from '../../app/cimientos/texto/comun/fecha.ts';
import { AUDITORIA } from './ambiente.ts';
import { leerArgumentos } from './argumentos.ts';
import { marcarRespuesta } from './contestaron.ts';
import { revisarContraElEquipo } from './contra_equipo.ts';
import { corregirEnSuMesa, pedirCorreccion } from './corregir.ts';
import { revisarDesdeFuera } from './excelencia.ts';
import { EN_SU_TARJETA, loQueDice, SALDOS_INICIALES } from './lo_que_dice.ts';
import { NO_LO_BUSQUE, NO_SE_INSTRUIR, pedirleAlCliente } from './lo_que_falta.ts';
import { raices } from './palabras.ts';
import { anotar, type Paso } from './paso.ts';
import { llenarSuPlantilla } from './plantilla.ts';
import { pasosDePlatica } from './platicas.ts';
import {
  anotarCuentas,
  anotarLoContestado,
  CONCLUIR_SALDOS,
  pedirLasVisitas,
  preparar,
  recomendarMaterialidad,
  saldosIniciales,
} from './preparar.ts';

/**
 * The order matters, because plan() turns positions into task ids: the first pair is task 1.
 * plan(0) creates the three and starts task 1, plan(1) completes it and starts task 2, and plan(3)
 * has no fourth task to start, so it just marks the three completed.
 */
const TAREAS = [
  ['Leer la balanza', 'Leyendo la balanza'],
  ['Cuadrar contra el estado de cuenta', 'Cuadrando contra el estado de cuenta'],
  ['Escribir el papel', 'Escribiendo el papel'],
] as const;

/** Lo apunta de una en una: las crea, y luego dice cuál acabó y cuál empieza. */
const plan = (hechas: number): readonly Paso[] => [
  ...(hechas > 0
    ? []
    : TAREAS.map(([subject, activeForm], i) => ({
        usa: 'TaskCreate',
        con: { subject, activeForm },
        tarea: `${i + 1}`,
      }))),
  ...TAREAS.slice(0, hechas + 1).map((_, i) => ({
    usa: 'TaskUpdate',
    con: { taskId: `${i + 1}`, status: i < hechas ? 'completed' : 'in_progress' },
  })),
];

/**
 * Write, guardar_archivo and the closing message share this name, so the file that is registered
 * is the one that was written.
 */
const PAPEL = 'Caja y bancos (ejemplo).md';
/**
 * The difference column has to agree with the other two: 52,310.40 less 51,110.40 is 1,200.00. The
 * conclusion explains that amount, which is why the closing message in dePapel can say that no
 * difference is left to explain.
 */
const CONTENIDO = `# Caja y bancos

Papel de ejemplo. Las cifras son inventadas.

| Cuenta | Según libros | Según banco | Diferencia |
| --- | ---: | ---: | ---: |
| Banco Uno 4521 | 184,250.00 | 184,250.00 | 0.00 |
| Banco Dos 0098 | 52,310.40 | 51,110.40 | 1,200.00 |

**Conclusión:** la diferencia es un cheque en tránsito del 30 de diciembre, cobrado el 4 de enero.
`;

/**
 * The file is written before guardar_archivo, which receives just its name. The plan() calls sit
 * between the tool calls so that the task list moves along with the work.
 */
const dePapel: readonly Paso[] = [
  ...plan(0),
  { usa: 'Glob', con: { path: '.' }, nota: 'Voy a ver qué hay en la carpeta.' },
  ...plan(1),
  {
    usa: 'mcp__plugin_varemo_reglas__reglas_sistema',
    con: { apartado: 'C' },
    nota: 'Primero consulto cómo se arma el papel.',
  },
  ...plan(2),
  { usa: 'Write', con: { file_path: PAPEL, content: CONTENIDO } },
  { usa: 'mcp__plugin_varemo_registros__guardar_archivo', con: { archivo: PAPEL } },
  ...plan(3),
  {
    dice: `Listo: dejé el papel de **Caja y bancos** en “${PAPEL}”.\n\n- Cuentas revisadas: 2\n- Diferencia por explicar: ninguna\n\nEs de ejemplo: sus cifras son inventadas.`,
  },
];

/** El año del que es lo que lee, si se lo dicen: se lo dicen cuando la auditoría trabaja en varios. */
let suAno: string | undefined;

/**
 * Reads from disk on each call, so a change made between messages is seen. It throws when the file
 * is missing or is not valid JSON; callers that can live without the record catch that themselves.
 */
const leerRegistro = (nombre: string) =>
  JSON.parse(readFileSync(join(AUDITORIA, '_control', nombre), 'utf8'));
/**
 * The year named in the message wins. Otherwise the latest one is taken by text order, which works
 * for four-digit years: with 2024 and 2025 it gives 2025. Without a named year, the object needs
 * at least one key.
 */
const elAno = (ejercicios: object): string => suAno ?? Object.keys(ejercicios).sort().at(-1)!;

function papelesDelAlcance(): {
  nombre: string;
  rubro: string;
  estado: string;
  /**
   * Corrections waiting on this paper. The “Corrige ahora el papel” rule forwards them to
   * lanzar_papel, keeping just these two fields.
   */
  corregir?: { que: string; celdas?: string }[];
}[] {
  try {
    const { ejercicios } = leerRegistro('avance.json');
    // A year with no entry makes this line throw, so it ends in the same empty list as a missing
    // avance.json. pedirPapel then falls back to the sample paper.
    return ejercicios[elAno(ejercicios)].papeles;
  } catch {
    return [];
  }
}

/**
 * The year can come in either of two places: directly on the question, or inside its materiality
 * data.
 */
interface Pregunta {
  titulo: string;
  ejercicio?: string;
  materialidad?: { ejercicio: string };
}

/** Los títulos de lo que preguntó ese año. */
function loQuePregunto(ano: string): string[] {
  try {
    const { preguntas } = leerRegistro('preguntas.json') as { preguntas: Pregunta[] };
    // The question's own year is looked at first and the materiality one second. A question with
    // neither gives undefined, which matches no year and is left out. preparar compares these
    // titles exactly, so they must be returned unchanged.
    return preguntas
      .filter(una => (una.ejercicio ?? una.materialidad?.ejercicio) === ano)
      .map(({ titulo }) => titulo);
  } catch {
    return [];
  }
}

/** Quién auditó el año anterior, si se dijo al darla de alta. */
function quienLaAudito(ano: string): string | undefined {
  try {
    // The optional steps cover a year that is not in the record, and the catch covers a missing
    // file. Both give undefined, which faltaSaberQuienAudito reads as “nobody has said”.
    return leerRegistro('saldos_iniciales.json').ejercicios[ano]?.anterior?.audito;
  } catch {
    return undefined;
  }
}

/** Ni se dijo al darla de alta, ni lo dicen el legajo o la auditoría del año anterior. */
function faltaSaberQuienAudito(ano: string): boolean {
  // This read has no catch, so alta.json must exist and contain the year. The preparation rule has
  // already read the same file to choose that year.
  const { ejercicios } = leerRegistro('alta.json');
  // For 2026, a “legajo” folder or an entry for 2025 is enough to skip the question. The number
  // from the subtraction works as a key because JavaScript turns it into text.
  if (ejercicios[ano].carpetas?.legajo || ejercicios[Number(ano) - 1]) return false;
  return !quienLaAudito(ano);
}

/** Las visitas que decidió una persona. */
function visitasDe(ano: string): Record<string, object> | undefined {
  try {
    // Takes just what was decided. A recommendation still waiting in its card does not count, and
    // a year without visits gives undefined.
    return leerRegistro('avance.json').ejercicios[ano].visitas?.decidida;
  } catch {
    return undefined;
  }
}

/**
 * Shared by requests for a paper, answers that free a waiting paper, and the “Completa hasta el
 * cierre” rule, so the three put papers in the queue with the same arguments.
 */
const lanzar = (papel: string, rubro: string): readonly Paso[] => [
  {
    usa: 'mcp__plugin_varemo_papeles__lanzar_papel',
    con: { papel, rubro, a_mano: true },
    nota: 'Lo pongo en la fila de esta compu.',
    luego: () => [
      { dice: `“${papel}” ya está en la fila. Te aviso cuando esté listo para revisar.` },
    ],
    // The text it receives becomes the reply as it stands, without the “ya está en la fila”
    // message from luego.
    siFalla: dice => [{ dice }],
  },
];

/** Un papel del alcance se manda a la fila de la compu. Los demás los escribe aquí mismo. */
function pedirPapel(pedido: string): readonly Paso[] {
  // The word “papel” is removed first; otherwise it would count as a match with any paper that has
  // it in its name.
  const pedidas = new Set(raices(pedido.replace(/papel(es)?/gi, '')));
  // El botón de un papel lo nombra entre comillas; junto va el nombre de su rubro, que se parece a otros.
  const parecido = (nombre: string) =>
    pedido.includes(`“${nombre}”`) ? 99 : raices(nombre).filter(raiz => pedidas.has(raiz)).length;
  // El botón de su rubro lo dice: «Cédula sumaria» hay una en cada uno.
  const rubro = /del rubro ([^\s,:]+)/.exec(pedido)?.[1];
  // Reviewed papers are dropped, then those of another rubro if the request names one, then those
  // that share no root with it. A name quoted in the request scores 99, so it goes ahead of one
  // that shares two or three roots. On a tie the sort keeps the order of the scope.
  const papel = papelesDelAlcance()
    .filter(uno => uno.estado !== 'revisado' && (!rubro || uno.rubro === rubro))
    .filter(({ nombre }) => parecido(nombre) > 0)
    .sort((a, b) => parecido(b.nombre) - parecido(a.nombre))[0];
  // With no matching paper, the sample is written here in the conversation instead of going to the
  // queue.
  if (!papel) return dePapel;
  return lanzar(papel.nombre, papel.rubro);
}

/** El primero que no se ha hecho espera las respuestas. */
function elQueEspera() {
  const papel = papelesDelAlcance().find(({ estado }) => estado === 'pendiente');
  // With no pending paper this is undefined, and spreading undefined into a question adds no
  // fields. The questions are then asked without being tied to a paper.
  return papel && { papel: papel.nombre, rubro: papel.rubro };
}

/**
 * It is a function, not a constant, because elQueEspera reads the scope again for each request.
 * Both questions end up tied to the same paper.
 */
const dePreguntas = (): readonly Paso[] => [
  { dice: 'Me faltan dos cosas para seguir. Te las dejo aquí abajo.' },
  {
    usa: 'mcp__plugin_varemo_herramientas__preguntar',
    con: {
      preguntas: [
        {
          tipo: 'eleccion',
          titulo: 'Materialidad',
          pregunta: '¿Qué base usamos para la materialidad?',
          recomendacion: 'Los ingresos del ejercicio',
          evidencia: 'La utilidad cambia mucho de un año a otro.',
        },
        {
          tipo: 'si_no',
          titulo: 'Confirmación de bancos',
          pregunta: '¿Pido la confirmación a los dos bancos?',
          recomendacion: 'Sí: es la prueba más fuerte del saldo',
          evidencia: 'Todavía no hay ninguna en la carpeta del cliente.',
        },
      ].map(una => ({ ...una, ...elQueEspera() })),
    },
  },
];

/** Un documento de la copia del cliente, para que se vea cómo se abre una fuente; si no hay, lo dice. */
function unaFuente(encargo: string): { documento?: string; lugar: string } {
  // The path comes from the “- cliente:” line of the message. Without that line it is undefined,
  // readdirSync throws, and the catch leads to the invented source below.
  const copia = /^- cliente: (.+)$/m.exec(encargo)?.[1];
  try {
    const archivos = readdirSync(copia!, { recursive: true, encoding: 'utf8' });
    // The search includes subfolders. An ending of three or four letters tells a document from a
    // folder, so “estado.pdf” and “saldos.xlsx” qualify and a name without an extension does not.
    const suyo = archivos.find(uno => /\.[a-z]{3,4}$/i.test(uno));
    if (suyo) return { documento: basename(suyo), lugar: 'sólo de ejemplo: la cifra es inventada' };
  } catch {
    // Sin copia no hay qué citar.
  }
  return { lugar: 'Inventada para este ejemplo' };
}

/** El que se le encarga desde la fila: chico, honesto y escrito con la herramienta de los papeles. */
function deEncargo(papel: string, encargo: string): readonly Paso[] {
  // Looked up once and shared, so both rows, or the filled template, cite the same document.
  const suya = unaFuente(encargo);
  const columnas = ['Cuenta', 'Según libros', 'Según su fuente', 'Diferencia'];
  // “{fila}” stays as literal text in the formula. B and C are “Según libros” and “Según su
  // fuente”, so changing the order of columnas would break the subtraction. For the second row it
  // gives 52,310.4 less 51,110.4, which is 1,200.
  const renglon = (cuenta: string, libros: number, fuente: number) => ({
    celdas: [cuenta, libros, fuente, { formula: '=B{fila}-C{fila}' }],
    fuente: suya,
  });
  // plan(2) comes straight after plan(0), so tasks 1 and 2 are completed together. The paper's own
  // template has priority; the generic two-row sheet is used when llenarSuPlantilla returns null
  // or undefined.
  return [
    ...plan(0),
    {
      usa: 'mcp__plugin_varemo_reglas__reglas_sistema',
      con: { apartado: 'C' },
      nota: 'Primero consulto cómo se arma el papel.',
    },
    ...plan(2),
    llenarSuPlantilla(encargo, suya) ?? {
      usa: 'mcp__plugin_varemo_papeles__escribir_papel',
      con: {
        objetivo: `Enseñar cómo se ve “${papel}” cuando lo entrega un asistente.`,
        procedimiento: ['Se inventaron dos cuentas y se compararon entre sí.'],
        conclusion:
          'Es un papel de ejemplo: lo escribió el asistente suplente, con cifras inventadas. No sirve como evidencia.',
        hojas: [
          {
            nombre: 'Ejemplo',
            columnas,
            renglones: [
              renglon('Cuenta de ejemplo 1', 184_250, 184_250),
              renglon('Cuenta de ejemplo 2', 52_310.4, 51_110.4),
            ],
            total: true,
          },
        ],
        revision: [
          {
            titulo: 'Qué es',
            texto:
              'Un ejemplo del asistente suplente. Sus cifras son inventadas: no se revisó nada de la empresa.',
          },
        ],
      },
    },
    ...plan(3),
    { dice: `Dejé “${papel}” de ejemplo. Sus cifras son inventadas.` },
  ];
}

/** Lo que llegó ya viene dicho: un archivo en cada renglón. */
function revisarLoNuevo(mensaje: string): readonly Paso[] {
  // Two lines, “- a.pdf” and “- b.pdf”, become “Llegó “a.pdf”, “b.pdf””. With no such lines the
  // reply says that nothing new came, but it still counts the papers ready for review.
  const llegaron = [...mensaje.matchAll(/^- (.+)$/gm)].map(([, archivo]) => `“${archivo}”`);
  const que = llegaron.length > 0 ? `Llegó ${llegaron.join(', ')}` : 'No llegó nada nuevo';
  const listos = papelesDelAlcance().filter(({ estado }) => estado === 'listo').length;
  return [
    {
      dice: `${que}. Para que los revises hay ${listos === 1 ? '1 papel' : `${listos} papeles`}. Soy el asistente suplente: no abrí nada.`,
    },
  ];
}

const REVISADO = {
  resultado: 'limpio',
  nota: 'El asistente suplente no lo revisó.',
  fuera: 'El asistente suplente sólo lo dejó dicho en la conclusión.',
};
/**
 * Calls the same tool twice for one paper: first with just its name and rubro, then with the
 * result in REVISADO. The order of the array sets the order of the calls.
 */
const deCalificar = (papel: string, rubro: string): readonly Paso[] => [
  ...[{}, REVISADO].map(dicho => ({
    usa: 'mcp__plugin_varemo_papeles__calificar_papel',
    con: { papel, rubro, ...dicho },
  })),
  // Lo que concluye éste se anota aparte: sin eso no se fecha el informe.
  ...(papel === SALDOS_INICIALES ? [CONCLUIR_SALDOS] : []),
];

/**
 * Read when a rule needs it, not on load, so the other rules work without --plugin-dir. The two
 * that review against the plugin do need the flag, with a value.
 */
const miPlugin = () => leerArgumentos(process.argv).opciones.get('--plugin-dir')![0]!;

/** Su botón ya lo dijo; si no se sabe quién lo picó, queda en una tarjeta. */
const anotarHoy = (cual: 'carta' | 'independencia'): readonly Paso[] => [
  {
    ...anotar('calendario', 'anotar', { opciones: { cual, fecha: hoyIso() } }),
    // The tool's answer decides the reply. If it starts with “Todavía no se anota”, the person is
    // sent to the card. Otherwise a “"falta": "..."” pair, with that exact spacing, adds what is
    // still missing to the message.
    luego(dicho) {
      if (dicho.startsWith('Todavía no se anota')) return [EN_SU_TARJETA];
      const falta = /"falta": "(.+?)"/.exec(dicho)?.[1];
      const mas = falta ? ` Falta ${falta}.` : '';
      return [
        {
          dice: `Ya está en el calendario, con la fecha de hoy.${mas} Soy el asistente suplente: no abrí el archivo.`,
        },
      ];
    },
  },
];

interface Regla {
  si: RegExp;
  /**
   * Receives the full match, so a rule can use its groups or input, the whole text. That is why si
   * must not have the g flag: match() would then return a plain list without groups or input.
   */
  pasos(partes: RegExpMatchArray): readonly Paso[];
}

/**
 * Order is part of the behaviour, since the first match wins. Narrow patterns go before broad
 * ones: resuming a preparation before other notices, correcting a paper before the general
 * “[Encargo de un papel]”, and loose words such as “papel” or “caja” near the end. A new rule
 * placed after a broader one will not be reached.
 */
export const REGLAS: readonly Regla[] = [
  {
    // También la que quedó a medias, se lo pida la persona o la aplicación.
    si: /^(?:Prepara la auditoría|Revisa qué falta para dejar lista la preparación|(?:\[Aviso de Varemo\] .*)?Sigue (?:con la preparación )?donde quedó)/,
    // An answer of “nadie” or “otro” makes this a first audit, which adds the opening balances
    // paper to the scope. When nobody has said, it is not treated as one, but the question may be
    // asked.
    pasos() {
      const ano = elAno(leerRegistro('alta.json').ejercicios);
      return preparar(ano, loQuePregunto(ano), {
        faltaSaberQuienAudito: faltaSaberQuienAudito(ano),
        esLaPrimera: ['nadie', 'otro'].includes(quienLaAudito(ano) ?? ''),
      });
    },
  },
  {
    // Un aviso de la aplicación: se obedece sin hacer plática.
    si: /^\[Aviso de Varemo/,
    pasos: () => [{ dice: 'Enterado.' }],
  },
  {
    // Lo que se le pide la primera vez que la aplicación y Claude Code se encuentran.
    si: /^\[Encuentro\]/,
    // A line such as “- Glob {"path":"."}” becomes that tool call with those arguments, while
    // “Agent” becomes a delegated task named by its description. Lines with another shape are
    // skipped.
    pasos: ({ input }) => [
      ...[...input!.matchAll(/^- (\S+) (\{.*\})$/gm)].map(([, usa, dicho]): Paso => {
        const con = JSON.parse(dicho!);
        return usa === 'Agent'
          ? { encarga: con.description, pasos: [{ dice: 'listo' }] }
          : { usa: usa!, con };
      }),
      { dice: 'listo' },
    ],
  },
  {
    // Las respuestas a sus preguntas.
    si: /^\[Q\d+\]/,
    // The answers are recorded before the papers that were waiting for them go to the queue. One
    // message can hold several answers and free several papers.
    pasos: ({ input }) => {
      const cuantas = input!.match(/^\[Q\d+\]/gm)?.length ?? 0;
      const siguen = input!.matchAll(/^El papel “(.+?)” del rubro (\S+) ya no espera/gm);
      return [
        {
          dice: cuantas === 1 ? 'Gracias, con eso sigo.' : `Gracias por las ${cuantas} respuestas.`,
        },
        ...anotarLoContestado(input!),
        ...[...siguen].flatMap(([, papel, rubro]) => lanzar(papel!, rubro!)),
      ];
    },
  },
  {
    si: /^\[Encargo de un papel\]\s+Corrige este papel[^\n]*\n([\s\S]+?)\n\n[\s\S]*?^Tu mesa: (.+)$/m,
    // The first group runs up to the first blank line, so a correction may take several lines. The
    // second is the rest of the “Tu mesa:” line.
    pasos: ([, que, mesa]) => corregirEnSuMesa(que!, mesa!),
  },
  {
    si: /^\[Mejora (M\d+)\]/,
    pasos: ([, id]) => pedirCorreccion(id!),
  },
  {
    si: /^Corrige ahora el papel “(.+?)” del rubro ([^\s,:]+)/,
    // Name and rubro must both match, because the same name can exist in several rubros. If the
    // paper is not in the scope or has no corrections, corregir is undefined.
    pasos: ([, papel, rubro]) => [
      {
        usa: 'mcp__plugin_varemo_papeles__lanzar_papel',
        con: {
          papel,
          rubro,
          a_mano: true,
          corregir: papelesDelAlcance()
            .find(uno => uno.nombre === papel && uno.rubro === rubro)
            ?.corregir?.map(({ que, celdas }) => ({ que, ...(celdas && { celdas }) })),
        },
        luego: () => [{ dice: `“${papel}” ya está en la fila para corregirse.` }],
        siFalla: dice => [{ dice }],
      },
    ],
  },
  {
    si: /^\[Encargo de un papel\][\s\S]*?^Papel: (.+)$/m,
    // The whole text goes along with the name, because unaFuente looks in it for the client's
    // folder.
    pasos: ({ 1: papel, input }) => deEncargo(papel!, input!),
  },
  {
    si: /^\[Contra el equipo\]/,
    pasos: ({ input }) => revisarContraElEquipo(input!, miPlugin()),
  },
  {
    si: /^Que el (lector|abogado) (?:de fuera|del diablo) .*?“(.+?)” del rubro (\S+)/,
    pasos: ([, quien, papel, rubro]) =>
      revisarDesdeFuera(quien as 'lector' | 'abogado', papel!, rubro!, miPlugin()),
  },
  {
    si: /^Busca con qué confirmar el supuesto (\S+)/,
    pasos: ([, id]) => [
      { dice: `Soy el asistente suplente: no busqué con qué confirmar ${id}, y sigue abierto.` },
    ],
  },
  {
    si: /^Recomienda la materialidad/,
    pasos: () => recomendarMaterialidad,
  },
  {
    si: /^(?:Agrega|Anota)\b.*\bsaldos iniciales/i,
    // This also catches a request to add “Saldos iniciales” to the scope, ahead of the general
    // rule for adding papers. If that paper is already ready or reviewed, its conclusion is
    // recorded; otherwise it is added to the scope.
    pasos: () =>
      saldosIniciales(
        papelesDelAlcance().some(
          ({ nombre, estado }) =>
            nombre === SALDOS_INICIALES && ['listo', 'revisado'].includes(estado),
        ),
      ),
  },
  {
    si: /^Anota en cada área del alcance las cuentas de la balanza/,
    pasos: () => anotarCuentas,
  },
  {
    si: /^Completa hasta el cierre .+/,
    // The match stops at the end of the first line, so papers named further down are not launched.
    pasos: ([pedido]) =>
      [...pedido.matchAll(/“(.+?)” del rubro ([^\s,]+)/g)].flatMap(([, papel, rubro]) =>
        lanzar(papel!, rubro!),
      ),
  },
  {
    si: /^\[visita final\]/,
    pasos: () => [
      { dice: 'Los que esperaban la visita final ya se pueden hacer, desde su rubro.' },
    ],
  },
  {
    si: /Revisa lo nuevo \(la rutina del día\)/,
    pasos: ({ input }) => revisarLoNuevo(input!),
  },
  {
    si: /^Las visitas de la auditoría todavía no están decididas/,
    pasos() {
      const ano = elAno(leerRegistro('alta.json').ejercicios);
      return pedirLasVisitas(ano);
    },
  },
  {
    si: /^\[Terminó\] (.+)/,
    pasos: ([, que]) => [{ dice: `Ya terminó lo que corría aparte. ${que}` }],
  },
  {
    si: /^lee (.+)$/im,
    pasos: ([, ruta]) => [
      { usa: 'Read', con: { file_path: ruta!.trim() }, nota: 'Lo abro para leerlo.' },
      { dice: 'Ya lo revisé.' },
    ],
  },
  {
    si: /^busca (.+) en (.+)$/im,
    pasos: ([, pattern, path]) => [
      { usa: 'Grep', con: { pattern: pattern!, path: path!.trim() }, nota: 'Lo busco.' },
      { dice: 'Ya busqué.' },
    ],
  },
  {
    si: /^corre (.+)$/im,
    pasos: ([, command]) => [
      { usa: 'Bash', con: { command: command! }, nota: 'Lo corro.' },
      { dice: 'Ya acabó.' },
    ],
  },
  {
    // Para ver qué pasa con una que no le dejan usar, o con lo que se le pida.
    si: /^usa (\S+)(?: con (\{.*\}))?$/im,
    pasos: ([, usa, con = '{}']) => [{ usa: usa!, con: JSON.parse(con) }, { dice: 'Eso intenté.' }],
  },
  {
    si: /^escribe en (.+?): ([\s\S]+)/i,
    // The path ends at the first colon followed by a space, and the content keeps its line breaks.
    pasos: ([, ruta, content]) => [
      { usa: 'Write', con: { file_path: ruta!, content: content! }, nota: 'Lo escribo.' },
      { dice: 'Ya lo escribí.' },
    ],
  },
  {
    si: /^La persona pegó la respuesta .*?\((R\d+)\)/,
    pasos: ([, id]) => marcarRespuesta(id!, raices),
  },
  {
    // De un papel viene su nota; de varios, qué les falta.
    si: /^Primero revisa si ya llegó [\s\S]*?\((?:“([\s\S]*?)”|([^()“”]+))\): si ya está/,
    // Just one of the two groups is filled: the quoted note of one paper, or the unquoted text for
    // several.
    pasos: ([, nota, que]) =>
      pedirleAlCliente(elAno(leerRegistro('alta.json').ejercicios), (nota ?? que)!),
  },
  {
    si: /^(?:Revisa si ya (?:llegó|llegaron|se decidió|se decidieron)|Un programa, que sólo ve los nombres)/,
    pasos: () => NO_LO_BUSQUE,
  },
  { si: /^Instruye (?:el papel|los \d+ papeles)/, pasos: () => NO_SE_INSTRUIR },
  {
    // Uno, o varios que terminaron juntos.
    si: /^Califica (?:el papel|los papeles que ya terminaron:) .+/m,
    // The character class leaves out the full stop, so “del rubro 500.” gives 500. Several papers
    // on the line are graded one after another.
    pasos: ([pedido]) => [
      ...[...pedido.matchAll(/“(.+?)” del rubro ([^\s.,:]+)/g)].flatMap(([, papel, rubro]) =>
        deCalificar(papel!, rubro!),
      ),
      { dice: 'Ya quedó calificado. Soy el asistente suplente: no lo revisé de verdad.' },
    ],
  },
  {
    si: /^(?:Detén la corrida del|Quita de la fila el) papel “(.+?)”/m,
    pasos: ([, papel]) => [
      { usa: 'mcp__plugin_varemo_papeles__quitar_papel', con: { papel: papel! } },
      { dice: `“${papel}” ya no está en la fila.` },
    ],
  },
  {
    si: /^Aplica ya las respuestas a los pendientes ([P\d, ]+) del papel “(.+?)”/,
    pasos: ([, ids, papel]) => [
      {
        usa: 'Read',
        con: { file_path: '_control/respuestas_pendientes.jsonl' },
        // Expects one JSON object per line. When an id was answered more than once the last line
        // wins, and an id without an answer has no “hasta” value. “P1, P2” gives two closing
        // steps.
        luego: dicho => {
          const dadas = dicho
            .trim()
            .split('\n')
            .map(una => JSON.parse(una));
          return ids!.split(', ').map(id =>
            anotar('pendientes', 'cerrar', {
              opciones: {
                id,
                texto: 'Lo dio por aplicado el asistente suplente, sin cambiar el papel.',
                hasta: dadas.findLast(una => una.id === id)?.fecha,
              },
            }),
          );
        },
      },
      {
        dice: `Di por aplicado ${ids} en “${papel}”. Soy el asistente suplente: no cambié el papel.`,
      },
    ],
  },
  {
    si: /^\[Cambio fuera de Varemo\] /m,
    pasos: ({ input }) => [
      ...[...input!.matchAll(/^\[Cambio fuera de Varemo\] (\S+):/gm)].map(([, id]) =>
        anotar('huellas', 'revisado', {
          opciones: { id: id!, razon: 'Lo dio por bueno el asistente suplente, sin revisarlo' },
        }),
      ),
      {
        dice: 'Di por bueno lo que le cambiaron al papel: ya se puede aprobar. Soy el asistente suplente: no lo revisé de verdad.',
      },
    ],
  },
  {
    si: /^\[Aprobación\]/,
    pasos: () => [{ dice: 'Leí tu nota. Soy el asistente suplente: no cambié el papel.' }],
  },
  {
    si: /^La carta de encargo ya está firmada/,
    pasos: () => anotarHoy('carta'),
  },
  {
    si: /^Aquí están las declaraciones de independencia/,
    pasos: () => anotarHoy('independencia'),
  },
  {
    si: /^Agrega al alcance de este ejercicio(?:, si no está,)? el papel “([^”]+)”/,
    pasos: ([, nombre]) => [
      {
        ...anotar('avance', 'alcance', { entrada: { papeles: [{ rubro: '100', nombre }] } }),
        luego: () => [{ dice: `“${nombre}” ya está en el alcance: pídelo desde su rubro.` }],
        siFalla: dice => [{ dice }],
      },
    ],
  },
  {
    // Lo que arma un botón de la aplicación dice con qué programa se hace; lo que escribe una persona, no.
    si: /`[a-z_]+\.py\b|\(SISTEMA, [A-Z]\./,
    // It must stay above the loose-word rules. A button message that names a program and also says
    // “papel” would otherwise start a sample paper.
    pasos: () => [{ dice: 'Eso no lo sé hacer: soy el asistente suplente. No cambié nada.' }],
  },
  {
    si: /agentes|aparte|en paralelo/i,
    pasos: () => [
      {
        encarga: 'Revisar los contratos de arrendamiento',
        pasos: [{ usa: 'Glob', con: { path: '.' } }, { dice: 'Son tres contratos vigentes.' }],
      },
      {
        encarga: 'Buscar facturas canceladas',
        pasos: [{ usa: 'Glob', con: { path: '.' } }, { dice: 'No hay facturas canceladas.' }],
      },
      { dice: 'Puse a dos asistentes a trabajar aparte. Mientras, podemos seguir platicando.' },
    ],
  },
  { si: /preg[uú]ntame|qu[eé] te falta|dudas/i, pasos: dePreguntas },
  { si: /papel|c[eé]dula|caja|bancos/i, pasos: ({ input }) => pedirPapel(input!) },
  {
    si: /avance|c[oó]mo vamos|qu[eé] sigue/i,
    pasos: () => [
      { usa: 'Glob', con: { path: '.' }, nota: 'Reviso la carpeta de la auditoría.' },
      {
        dice: 'Esto es lo que hay:\n\n| Etapa | Estado |\n| --- | --- |\n| Planeación | En curso |\n| Ejecución | Sin empezar |\n\nSi quieres, empiezo por el papel de caja y bancos.',
      },
    ],
  },
  {
    si: /^\s*(hola|buen[oa]s)/i,
    pasos: () => [{ dice: 'Hola. Dime qué papel quieres o pregúntame por el avance.' }],
  },
  {
    si: /[\s\S]*/,
    // Matches even an empty text, so it has to be last. The echo is cut to 300 characters.
    pasos: ([texto]) => [
      { usa: 'Glob', con: { path: '.' }, nota: 'Veo con qué cuento.' },
      { dice: `Entendí esto: “${texto.trim().slice(0, 300)}”. Pídeme un papel y lo preparo.` },
    ],
  },
];

// Lo que la aplicación pone antes de las palabras de la persona.
const ANTES =
  /^(?:(?:\[(?:Aviso de Varemo|La persona platica)|Esto es del ejercicio)[^\n]*\n\n)+(?=\S)/;

/** Sólo lo que dice la persona. */
export const sinAvisos = (mensaje: string): string => mensaje.replace(ANTES, '');

/** Lo mismo, y cada herramienta de la auditoría sabe de qué año es. */
const enElAno = (ejercicio: string, pasos: readonly Paso[]): readonly Paso[] =>
  pasos.map(paso =>
    'usa' in paso && paso.usa.startsWith('mcp__plugin_varemo_')
      ? {
          ...paso,
          con: { ...paso.con, ejercicio },
          // Steps created from the tool's answer get the year as well; without this wrapper they
          // would lose it. A step with no luego simply adds nothing.
          luego: dicho => enElAno(ejercicio, paso.luego?.(dicho) ?? []),
        }
      : paso,
  );

/**
 * Sets suAno before choosing the steps, because the record readers depend on it. It is overwritten
 * for each message, even with undefined, so a year does not carry over to the next one. An answer
 * that says “Es del ejercicio 2025,” wins over a heading for 2026.
 */
export function pasosPara(mensaje: string): readonly Paso[] {
  // Lo que se contestó mientras se veía otro año dice el suyo.
  suAno =
    /^\[Q\d+\] .* Es del ejercicio (\d{4}),/m.exec(mensaje)?.[1] ??
    /^Esto es del ejercicio (\d{4})/m.exec(ANTES.exec(mensaje)?.[0] ?? '')?.[1];
  const sobre = /La persona platica sobre (.+)\]/.exec(ANTES.exec(mensaje)?.[0] ?? '')?.[1];
  // The headings are removed first, since many rules are anchored to the start of the text. What
  // the conversation is about is passed separately.
  const pasos = loQueHace(sinAvisos(mensaje), sobre);
  return suAno ? enElAno(suAno, pasos) : pasos;
}

/** Lo que arma un botón o la aplicación es largo o dice con qué programa se hace. */
const loEscribioUnaPersona = (texto: string) => texto.length < 200 && !/^\[|`/.test(texto);

function loQueHace(texto: string, sobre = ''): readonly Paso[] {
  // Conversation steps go first and work without any audit record. Next comes what a person says
  // in their own words, and REGLAS is the last resort.
  const aparte = pasosDePlatica(texto);
  if (aparte) return aparte;
  // En una carpeta que no es de una auditoría, o que todavía no dice de qué años, sólo platica.
  const { ejercicios } = existsSync(join(AUDITORIA, '_control', 'alta.json'))
    ? leerRegistro('alta.json')
    : {};
  // Short text with no backtick or opening bracket is taken as written by a person. Without
  // alta.json there are no years, so this block is skipped and the rules are tried directly.
  if (loEscribioUnaPersona(texto) && ejercicios) {
    const ano = elAno(ejercicios);
    const anotado = loQueDice(texto, { sobre, visitas: visitasDe(ano) });
    if (anotado) return anotado;
    // “Anótalo” names no subject by itself, so the subject comes from the heading. It is tried
    // after loQueDice has recognised nothing.
    if (/lo que concluyó “Saldos iniciales”/.test(sobre) && /\ban[oó]ta/i.test(texto))
      return saldosIniciales(true);
  }
  for (const { si, pasos } of REGLAS) {
    const partes = texto.match(si);
    if (partes) return pasos(partes);
  }
  return [];
}
