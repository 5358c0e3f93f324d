// Los pasos de cada papel en el despacho: el socio, que ve y decide lo de todas, y el encargado, que lleva
// las suyas. Cada uno nombra un lugar de la aplicación.
import type { Parte, PasoTuyo } from './estado.ts';

/**
 * Only the fixed wording of a step. Its state, whether it is the current one and whose it is
 * depend on the person, so they stay out of the catalogue. `boton` narrows the type in Paso: here
 * it can't be null, because each of these steps leads somewhere.
 */
export interface PasoDelPapel extends Pick<PasoTuyo, 'id' | 'titulo' | 'texto'> {
  boton: string;
  /** Sólo para quien decide a distancia. */
  decide?: true;
  /** Sólo con la nube del despacho. */
  equipo?: true;
}

/**
 * It has no `id`: the list that uses it adds "despacho". The wording can therefore change without
 * changing the key under which progress is noted.
 */
export const DESPACHO_DE_TODAS = {
  titulo: 'Mira todas las auditorías',
  texto:
    'En el panel, “Del despacho” trae las de todas las compus: quién lleva cada una, su avance y lo que te espera.',
  boton: 'Abrir “Del despacho”',
} as const;

/**
 * Has the same three fields as DESPACHO_DE_TODAS, so either fits the "despacho" step. PASOS_SOCIO
 * carries the other one, which speaks of all the computers.
 */
export const DESPACHO_DE_LAS_SUYAS = {
  titulo: 'Mira tus auditorías',
  texto:
    'En el panel, “Tus auditorías” trae las que firmas o te tocan, las lleve la compu que las lleve: quién lleva cada una, su avance y lo que te espera.',
  boton: 'Abrir “Tus auditorías”',
} as const;

/**
 * The order matters: contar takes the first step still missing as the current one. Three of the
 * five carry `decide`, so a partner who doesn't decide remotely is left with "despacho" and
 * "celular", the "0 de 2" expected by the test.
 */
const PASOS_SOCIO: readonly PasoDelPapel[] = [
  { id: 'despacho', ...DESPACHO_DE_TODAS },
  {
    id: 'asi',
    titulo: 'Decide con “Así”',
    texto:
      'Cuando el asistente recomienda algo, como un pendiente, el periodo de las visitas o la materialidad, “Así” lo deja como lo recomienda. Le llega a la compu que lleva la auditoría, que lo aplica sola.',
    boton: 'Ver una auditoría',
    decide: true,
  },
  {
    id: 'aprobar',
    titulo: 'Revisa y aprueba un papel',
    texto:
      'Abre la copia del papel y, ya que la viste, “Revisar”: ahí están sus fuentes y sus pendientes, y hasta abajo, “Aprobar”. Tu nota de revisión le llega al encargado.',
    boton: 'Ver qué revisar',
    decide: true,
  },
  {
    id: 'insistio',
    titulo: 'Lo que alguien insistió sin fundamento',
    texto:
      'Espera al socio que firma: “Platicarlo” lo revisa contigo en tu compu, con tu cuenta de Claude, y luego decides si lo autorizas.',
    boton: 'Ver qué autorizar',
    decide: true,
  },
  {
    id: 'celular',
    titulo: 'Úsalo desde tu celular',
    texto:
      'En Tu cuenta, “Tu celular” enseña un código que tu celular lee con la cámara. Desde ahí ves las auditorías, abres los papeles y decides.',
    boton: 'Conectar mi celular',
  },
];

/**
 * Two of the six need the firm's cloud, so someone working alone gets four. No `id` is repeated in
 * PASOS_SOCIO, not even for the two steps with the same title, "aprobar" and "revisar"; keep it
 * so, since both lists can end up in one card.
 */
const PASOS_ENCARGADO: readonly PasoDelPapel[] = [
  {
    id: 'nuevo',
    titulo: 'Revisa lo nuevo',
    texto:
      '“Revisar lo nuevo” baja lo que llegó a las carpetas, aparta lo que el asistente no debe ver y corre los papeles que ya se pueden. También puede correr solo, a la hora que escojas.',
    boton: 'Ver dónde está',
  },
  {
    id: 'pendientes',
    titulo: 'Contesta los pendientes',
    texto:
      'Cada pendiente trae lo que recomienda el asistente, con su fundamento. “Así” lo acepta; “Platicarlo” lo revisa contigo en el chat.',
    boton: 'Ver los pendientes',
  },
  {
    id: 'correo',
    titulo: 'Copia el correo de la semana',
    texto:
      'Lo que falta pedirle al cliente, por área y con una sola fecha. Lo copias y lo mandas tú: Varemo nunca lo envía.',
    boton: 'Ver el correo',
  },
  {
    id: 'revisar',
    titulo: 'Revisa y aprueba un papel',
    texto:
      'En “Para revisar” están los que ya hizo Varemo. Pica “Revisar”: abres el papel y cada fuente, y ya que lo revisaste y tus respuestas entraron, hasta abajo, “Aprobar”, con tu nota de revisión.',
    boton: 'Ver qué revisar',
  },
  {
    id: 'reparto',
    titulo: 'Reparte los papeles',
    texto:
      'En Tu equipo, Varemo sugiere a quién darle cada papel, según el límite de cada quien. Lo cambias si quieres y lo apruebas.',
    boton: 'Abrir Tu equipo',
    equipo: true,
  },
  {
    id: 'contra',
    titulo: 'Compara con lo del equipo',
    texto:
      'Si tu equipo hizo el mismo papel que Varemo, “Contra el equipo” los compara. Si el suyo ya está terminado y nadie lo firmó como revisado, márcalo “Ya está terminado”.',
    boton: 'Ver la comparación',
    equipo: true,
  },
];

/**
 * Typed by Parte, so a new role doesn't compile until it has its list. "juntos" is not a key: it
 * is a way of showing both, not a third list.
 */
export const DE_CADA_PAPEL: Readonly<Record<Parte, readonly PasoDelPapel[]>> = {
  socio: PASOS_SOCIO,
  encargado: PASOS_ENCARGADO,
};

/**
 * Checks an id that may be missing or belong to the other role: "celular" is valid for "socio" and
 * not for "encargado", and undefined gives false. It doesn't look at `decide` or `equipo`, so
 * "reparto" is accepted for the "encargado" even without the cloud.
 */
export const esPasoDe = (parte: Parte, id: string | undefined): id is string =>
  DE_CADA_PAPEL[parte].some(paso => paso.id === id);
