// La gente del despacho, en palabras, y qué se le ofrece hacer a quien la ve. Si de verdad le toca lo decide la nube.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import type { Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { textoFaltaPapel } from '../../../cimientos/nube/comun/yo.ts';
import { cuandoEnLetra } from '../../../cimientos/texto/comun/cuando.ts';
import { fechaCorta, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { aSuCargo } from './a_su_cargo.ts';
import { papelDe, textoPapel } from './papel.ts';
import {
  type ConError,
  type EstadoDePersona,
  esLugar,
  type PeopleView,
  type PersonaDeLaNube,
  type PersonRow,
  TITULAR,
  type TitularDeLaNube,
} from './registros.ts';
import { cuantasVe, textoVe } from './ve.ts';

/** La nube puede contar los días en la hora universal: de noche, lo de esta mañana ya es de su día de antes. */
const deHoy = (fecha: string, ahora: Date) =>
  [ahora.toISOString().slice(0, 10), hoyIso(ahora)].includes(fecha);
/**
 * Takes milliseconds and wraps them in a Date for `deHoy`. A date that matches either the
 * universal day or the one from `hoyIso` reads as “hoy”; the rest get “el” plus the short date, so
 * the result fits right after “Usó Varemo”.
 */
export const diaDeUso = (fecha: string, ahora: number): string =>
  deHoy(fecha, new Date(ahora)) ? 'hoy' : `el ${fechaCorta(fecha, ahora)}`;

/**
 * `detalle` is a function because its words depend on the person's own dates and on the moment of
 * reading. `tono` does more than colour the row: `conAlgoMal` counts “espera” as something
 * missing, while '' and “listo” don't count.
 */
interface Estado {
  tono: string;
  etiqueta: string;
  detalle: (persona: PersonaDeLaNube, ahora: number) => string;
}

const OTRA = 'Mándale otra invitación';
/**
 * Being a Record over `EstadoDePersona`, it stops compiling if a state is added to the type
 * without its entry here. A state the type doesn't know gets its stand-by entry in `filaDe`.
 */
export const ESTADOS_PERSONA: Readonly<Record<EstadoDePersona, Estado>> = {
  activa: {
    tono: 'listo',
    etiqueta: 'Con acceso',
    // The count of compus is told only when there is a last day of use; a missing `compus` then
    // reads as 0.
    detalle: ({ ultimo, compus = 0 }, ahora) =>
      ultimo
        ? `Usó Varemo ${diaDeUso(ultimo, ahora)} · ${plural(compus, 'compu', 'compus')} en 30 días`
        : 'Todavía no usa Varemo',
  },
  invitada: {
    tono: '',
    etiqueta: 'Invitación mandada',
    detalle: ({ invitacion_vence }, ahora) =>
      `Su invitación vence el ${fechaCorta(invitacion_vence, ahora)}`,
  },
  invitacion_vencida: { tono: 'espera', etiqueta: 'Su invitación venció', detalle: () => OTRA },
  sin_acceso: {
    tono: 'espera',
    etiqueta: 'Sin acceso',
    detalle: ({ baja }, ahora) => `Sin acceso desde el ${fechaCorta(baja, ahora)}`,
  },
};

const REINSTALAR = 'Que vuelva a instalar Varemo, que trae';
/** Por qué una compu no puede traer las copias, y qué hacer. */
export const PROBLEMAS_COPIAS = {
  sin_python: [
    'a su compu le falta Python 3.14, que Varemo usa para traerlas',
    'En la Mac: que vuelva a instalar Varemo, que lo trae adentro. En Windows: que abra Varemo y prepare su compu (“Falta preparar tu compu”, arriba): ahí se instala. Después, que cierre y vuelva a abrir Varemo.',
  ],
  python_viejo: [
    'su Python es de una versión que Varemo no usa (pide la 3.14)',
    `${REINSTALAR} el suyo adentro, y después lo abra otra vez.`,
  ],
  certificados: [
    'su Python no reconoce los certificados de internet',
    `${REINSTALAR} su Python con todo lo que necesita, y después lo abra otra vez.`,
  ],
  sin_red: [
    'su compu no llega a la nube de Varemo',
    'Que revise su internet. Si tiene y sigue igual, que mande un diagnóstico desde “Reportar un error”.',
  ],
  otro: [
    'algo falla en su compu',
    'Que mande un diagnóstico desde “Reportar un error”: así se ve qué es.',
  ],
} as const;

/**
 * Turns the cloud's problem key into a sentence and its remedy. With no problem the key is '',
 * which isn't in the table, so it gives null just like a key nobody wrote words for, and the row
 * goes on with the text of its state.
 */
function problemaDe({ problema }: PersonaDeLaNube, ahora: number): PersonRow['problema'] {
  const cual = problema?.problema ?? '';
  // An own-property check, so a key such as “toString” doesn't pass for a known problem through
  // the object's prototype.
  if (!Object.hasOwn(PROBLEMAS_COPIAS, cual)) return null;
  const [que, arreglo] = PROBLEMAS_COPIAS[cual as keyof typeof PROBLEMAS_COPIAS];
  const cuando = cuandoEnLetra(problema?.desde, ahora);
  return { texto: `No puede traer las copias${cuando && ` desde ${cuando}`}: ${que}.`, arreglo };
}

/** Quién le puso el lugar a alguien más, para quien lo lee. */
function quienLoPuso(quien: string | undefined, gente: readonly PersonaDeLaNube[]): string {
  // The titular isn't in this list, so finding no row with `yo` means the titular is reading, and
  // “el titular” is said only to somebody else.
  const yo = gente.find(una => una.yo === true);
  if (yo && quien === TITULAR) return 'como lo puso el titular';
  // The reader's own row is left out of the search: a seat they set themselves falls through to
  // “como lo pusiste tú” instead of naming them in the third person.
  const otro = gente.find(una => una.id === quien && una !== yo);
  return otro ? `como lo puso ${otro.nombre}` : 'como lo pusiste tú';
}

function lugarDe(
  { id, lugar: dicho }: PersonaDeLaNube,
  soyTitular: boolean,
  gente: readonly PersonaDeLaNube[],
): PersonRow['lugar'] {
  const lugar = esLugar(dicho?.lugar) ? dicho.lugar : null;
  const noSe = dicho?.no_se === true;
  // Neither a known seat nor an explicit “no sé”: nothing has been said, so the row has no seat
  // text at all.
  if (!lugar && !noSe) return null;
  // Whether the person said it themselves is settled first, so `quienLoPuso` deals just with seats
  // set by another.
  const quien = dicho?.quien === id ? 'como lo dijo' : quienLoPuso(dicho?.quien, gente);
  const sabe = soyTitular
    ? 'díselo tú (tú compraste los lugares)'
    : 'lo sabe el titular, que compró los lugares';
  // If the cloud sends both a seat and `no_se`, the seat wins in the text, though `noSe` still
  // goes out as true.
  const texto = lugar
    ? `Su lugar en el plan de equipo de Claude, ${quien}.`
    : `No sabe qué lugar tiene en el plan de equipo de Claude: ${sabe}.`;
  return { lugar, noSe, texto };
}

interface Opciones {
  /** El titular ya dijo su papel en esta compu: «Auxiliar» se guarda igual que no haberlo dicho. */
  papelElegido: boolean;
  /** Las copias para el socio están apagadas. */
  copiaApagada: boolean;
  /** Las auditorías del despacho, por su nombre. */
  conocidas?: readonly { huella: string; nombre: string }[];
  /**
   * When it is missing, `filaDe` takes the clock anew for each row; passing it makes the whole
   * list speak from one instant.
   */
  ahora?: number;
}

/**
 * Gives the button's words, and null means there is nothing to take away: that covers “sin_acceso”
 * and any state not named here.
 */
function quitarDe(estado: string): PersonRow['quitar'] {
  if (estado === 'activa') return 'Quitar acceso';
  if (estado === 'invitada') return 'Cancelar invitación';
  return estado === 'invitacion_vencida' ? 'Quitar invitación' : null;
}

function filaDe(
  persona: PersonaDeLaNube,
  soyTitular: boolean,
  {
    copiaApagada,
    conocidas = [],
    salen,
    gente,
    ahora = Date.now(),
  }: Opciones & { salen: boolean; gente: readonly PersonaDeLaNube[] },
): PersonRow {
  const { id, nombre, estado } = persona;
  const [administra, yo] = [persona.administra === true, persona.yo === true];
  // A state outside the table shows its raw name as the label and suggests another invitation,
  // instead of breaking the whole list.
  const suyo = Object.hasOwn(ESTADOS_PERSONA, estado)
    ? ESTADOS_PERSONA[estado as EstadoDePersona]
    : { tono: '', etiqueta: estado, detalle: () => OTRA };
  const [activa, invitada] = [estado === 'activa', estado === 'invitada'];
  // Wider than `activa`: pending and expired invitations, and unknown states, also keep their
  // seat, what they see and their name editable. Roles need `activa` or `invitada`, and
  // administering needs `activa`.
  const conAcceso = estado !== 'sin_acceso';
  const rol = papelDe(persona.rol);
  const problema = activa ? problemaDe(persona, ahora) : null;
  // A problem replaces tone, label and detail together, so the three never contradict each other.
  // It exists just for active people, since the others have no compu in use to report on.
  return {
    id,
    nombre,
    estado,
    problema,
    administra,
    yo,
    tono: problema ? 'espera' : suyo.tono,
    etiqueta: problema ? 'Su compu tiene un problema' : suyo.etiqueta,
    detalle: problema?.texto ?? suyo.detalle(persona, ahora),
    ve: conAcceso ? textoVe(persona.ve, { copiaApagada, salen, auxiliar: rol === null }) : null,
    aSuCargo: conAcceso
      ? aSuCargo(persona.a_su_cargo, conocidas, { asignas: soyTitular, ahora })
      : null,
    // De quien se fue ya no hay lugar que poner.
    lugar: conAcceso ? lugarDe(persona, soyTitular, gente) : null,
    vence: persona.invitacion_vence ?? null,
    rol,
    puedeRol: (activa || invitada) && !yo,
    puedeNombre: conAcceso && (soyTitular || !administra || yo),
    puedeAdministra: soyTitular && activa,
    // Nadie se quita a sí mismo por descuido: sólo otra persona lo podría regresar.
    quitar: yo ? null : quitarDe(estado),
    invitar: activa ? 'Invitar otra compu' : 'Invitar otra vez',
  };
}

const sinSocio = (cuenta: string) =>
  `Nadie tiene el papel de socio: mientras, ${cuenta} como socio. Dáselo a quien firma las auditorías.`;

/** El que se dio el titular; sin decir, si la nube no lo distingue del que cuenta. */
function asignadoDe(titular: TitularDeLaNube) {
  // Asks whether the key is there, not its value: `asignado: null` is an answer (auxiliar), while
  // a missing key means the cloud doesn't tell it apart.
  if ('asignado' in titular) return papelDe(titular.asignado);
  // Without the key, a role held by default says nothing of what was chosen, hence undefined;
  // otherwise `rol` itself is the chosen one.
  return titular.por_omision ? undefined : papelDe(titular.rol);
}

/**
 * Passes an error through, gives null when there is no data yet, and otherwise builds the view:
 * first the facts about the whole group, then one row per person that receives those facts.
 */
export function vistaPersonas(r: Lectura, opciones: Opciones): ConError<PeopleView> | null {
  if (r.error) return { error: r.error };
  if (!r.datos) return null;
  const { titular: dicho = {}, soy_titular } = r.datos;
  const gente = (Array.isArray(r.datos.personas) ? r.datos.personas : []) as PersonaDeLaNube[];
  const titular = dicho as TitularDeLaNube;
  // Only an explicit false makes the reader someone else; a cloud that doesn't send the field is
  // taken as talking to the titular.
  const soyTitular = soy_titular !== false;
  const [rol, porOmision] = [papelDe(titular.rol), titular.por_omision === true];
  const asignado = asignadoDe(titular);
  // Compares with null on purpose, since undefined must not ask for anything. With `asignado:
  // null`, `rol: 'socio'`, `por_omision: true` and `papelElegido` false, it is true and the text
  // asks for the role instead of describing it.
  const sinElegir = soyTitular && asignado === null && !opciones.papelElegido;
  // Someone invited as socio already counts before coming in; someone without access doesn't. The
  // titular isn't in `gente`, so `nota` looks at their role separately, and being socio by default
  // doesn't silence it.
  const haySocio = gente.some(una => una.rol === 'socio' && una.estado !== 'sin_acceso');
  // Worked out over everybody and handed to each row: one person with audits shows that the copies
  // are being read, which changes how an empty count is explained to the rest.
  const salen = gente.some(una => cuantasVe(una.ve) > 0);
  const conAsignado = asignado === undefined ? {} : { asignado };
  return {
    soyTitular,
    titular: {
      rol,
      porOmision,
      ...conAsignado,
      sinElegir,
      otraCompu: soyTitular && titular.otra_compu === true,
      texto: sinElegir
        ? textoFaltaPapel(porOmision)
        : textoPapel(rol, { porOmision, esTitular: true, deOtro: !soyTitular, ...conAsignado }),
    },
    nota:
      haySocio || (rol === 'socio' && !porOmision)
        ? null
        : sinSocio(soyTitular ? 'cuentas tú' : 'el titular cuenta'),
    personas: gente.map(una => filaDe(una, soyTitular, { ...opciones, salen, gente })),
  };
}
