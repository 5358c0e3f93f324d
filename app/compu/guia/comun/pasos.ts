// Los primeros pasos de una compu: cuáles le tocan a quien la usa y en qué van.
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { PrimerosPasos } from '../../entrada/comun/registro.ts';
import { contar, cuantosVan } from './contar.ts';
import type {
  AvisoDeGuia,
  Cuenta,
  EstadoDePrueba,
  IdDePaso,
  Paso,
  PrimerPaso,
  Prueba,
} from './estado.ts';

/** Lo que se sabe de la compu y de la persona. */
export interface Hechos {
  windows: boolean;
  linuxListo: boolean;
  /** Su cuenta de Claude está conectada y puede recibir datos de clientes. */
  conectada: boolean;
  /** La compu está conectada a un despacho. */
  despacho: boolean;
  prueba: EstadoDePrueba;
  /** Las auditorías de verdad que tiene esta compu. */
  auditorias: number;
  /** Ya se pidió permiso para avisar, saliera lo que saliera. */
  avisos: boolean;
  /** Se pidió, y la compu no lo dio. */
  sinPermiso?: boolean;
  administra: boolean;
  /** La copia para el socio está prendida. */
  copia: boolean;
  /** Entró con una invitación. */
  invitada: boolean;
  socio: boolean;
}

type DelCatalogo = Pick<Paso, 'titulo' | 'texto' | 'boton'> & {
  id: IdDePaso;
  leToca?(h: Hechos): boolean;
  hecho(h: Hechos): boolean;
  /** Lo que cambia para algunas personas. */
  como?(h: Hechos): Partial<Pick<Paso, 'titulo' | 'texto' | 'boton'>> | false;
};

export const TERMINADA: readonly EstadoDePrueba[] = ['listo', 'revisado'];
const CORRIENDO: readonly EstadoDePrueba[] = [
  'en_fila',
  'elaborando',
  'por_calificar',
  'calificando',
];
export const corre = (estado: EstadoDePrueba): boolean => CORRIENDO.includes(estado);

const haceAuditorias = ({ socio }: Hechos): boolean => !socio;

export const PASOS: readonly DelCatalogo[] = [
  {
    id: 'linux',
    titulo: 'Prepara tu compu',
    texto:
      'En Windows, Varemo trabaja dentro de Linux: ahí trae las copias de las auditorías y corre el asistente. Se prepara una sola vez, en unos 10 minutos.',
    boton: 'Preparar',
    leToca: ({ windows }) => windows,
    hecho: ({ linuxListo }) => linuxListo,
  },
  {
    id: 'cuenta',
    titulo: 'Conecta tu cuenta de Claude',
    texto:
      'Cada persona entra con la suya, en la página de Anthropic. Varemo nunca ve tu contraseña.',
    boton: 'Conectar',
    hecho: ({ conectada }) => conectada,
  },
  {
    id: 'despacho',
    titulo: 'Conecta tu despacho',
    texto: 'Pega la invitación que te dieron. Si trabajas por tu cuenta, salta este paso.',
    boton: null,
    hecho: ({ despacho }) => despacho,
  },
  {
    id: 'copia',
    titulo: 'La copia para el socio',
    texto:
      'Para que los socios vean desde su compu todas las auditorías, cifradas, y cada encargado las que le tocan. Se prende una vez, en Tu cuenta, y vale para todas las compus y las auditorías nuevas.',
    boton: 'Ver la copia',
    leToca: ({ administra }) => administra,
    hecho: ({ copia }) => copia,
  },
  {
    id: 'avisos',
    titulo: 'Que Varemo te avise',
    texto:
      'Te avisa en la compu cuando un papel termina, cuando el asistente te pregunta algo o si algo falla. Tu compu te pide permiso una sola vez.',
    boton: 'Permitir los avisos',
    hecho: ({ avisos }) => avisos,
    como: ({ socio }) =>
      socio && {
        texto:
          'Te avisa en la compu cuando llega un papel que pediste o si algo falla. Tu compu te pide permiso una sola vez.',
      },
  },
  {
    id: 'prueba',
    titulo: 'Haz el papel de prueba',
    texto:
      'Varemo hace un papel chiquito con una empresa inventada para ver que todo funciona. Usa el modelo más chico de Claude: gasta muy poco de tu límite.',
    boton: 'Hacer la prueba',
    leToca: haceAuditorias,
    hecho: ({ prueba }) => TERMINADA.includes(prueba),
  },
  {
    id: 'carpetas',
    titulo: 'Da de alta tu primera auditoría',
    texto: 'Elige sus carpetas desde OneDrive y Varemo empieza a prepararla.',
    boton: 'Dar de alta',
    leToca: haceAuditorias,
    hecho: ({ auditorias }) => auditorias > 0,
    como: ({ invitada }) =>
      invitada && {
        titulo: 'Entra a tu primera auditoría',
        texto:
          'Si tu equipo ya la lleva, te unes a ella. Si es nueva, eliges sus carpetas desde OneDrive y Varemo empieza a prepararla.',
        boton: 'Elegir la auditoría',
      },
  },
];

const SIN_CUENTA = 'Primero conecta tu cuenta de Claude.';
const SIN_LINUX = 'Primero prepara tu compu.';

/** Los que corren dentro de Linux, o guardan ahí. */
const EN_LINUX: readonly IdDePaso[] = ['cuenta', 'despacho', 'prueba', 'carpetas'];

/** Lo que todavía no deja hacer un paso. */
function bloqueo(id: IdDePaso, { windows, linuxListo, conectada }: Hechos): string | null {
  if (id === 'prueba' && !conectada) return SIN_CUENTA;
  return windows && !linuxListo && EN_LINUX.includes(id) ? SIN_LINUX : null;
}

/** Lo que se dice cuando ya no falta ninguno. */
interface Fin {
  acabo: string;
  listo: string;
}
export type Guia = Cuenta<PrimerPaso> & Fin;

export function pasos(hechos: Hechos, { pasos: saltados = {} }: PrimerosPasos): Guia {
  const suyos = PASOS.filter(({ leToca }) => leToca?.(hechos) ?? true);
  const cuenta = contar<PrimerPaso>(
    suyos.map(({ id, titulo, texto, boton, hecho, como }) => {
      const yaEsta = hecho(hechos);
      // Sin Linux no se puede trabajar: ese paso nunca se salta.
      const saltado = id !== 'linux' && saltados[id] === 'saltado';
      return {
        id,
        titulo,
        texto,
        boton,
        ...(como?.(hechos) || {}),
        estado: yaEsta ? 'hecho' : saltado ? 'saltado' : 'falta',
        ...(!yaEsta && { bloqueo: bloqueo(id, hechos) }),
        ...(id === 'avisos' && hechos.sinPermiso && { error: true }),
        ...(id === 'prueba' &&
          !yaEsta && { corriendo: corre(hechos.prueba), error: hechos.prueba === 'error' }),
      };
    }),
  );
  return { ...cuenta, ...alAcabar(cuenta.pasos, hechos) };
}

/** Lo que se saltó y sigue haciendo falta, con el lugar donde se hace. */
const EN_TU_CUENTA: Partial<Record<IdDePaso, string>> = {
  cuenta: 'tu cuenta de Claude',
  despacho: 'tu despacho',
};

function alAcabar(lista: readonly PrimerPaso[], { conectada }: Hechos): Fin {
  const saltados = lista.filter(({ estado }) => estado === 'saltado');
  const acabo = conectada ? 'Varemo está listo' : 'Falta tu cuenta de Claude';
  const puedes = conectada
    ? 'Ya puedes trabajar.'
    : 'Sin ella el asistente no trabaja; para ver y aprobar lo que ya hay no hace falta.';
  if (saltados.length === 0) return { acabo, listo: puedes };
  const cuales = saltados.flatMap(({ id }) => EN_TU_CUENTA[id] ?? []).join(' y ');
  const donde = cuales && `: ${cuales}, en Configuración › Tu cuenta`;
  return { acabo, listo: `${puedes} Lo que saltaste lo haces cuando quieras${donde}.` };
}

/** Si los primeros pasos se ofrecen en esta compu. */
export function sale({ cerrado, completo, desde }: PrimerosPasos, auditorias: number): boolean {
  if (cerrado || completo) return false;
  return desde ? true : auditorias === 0;
}

export function aviso(
  guia: Cuenta<PrimerPaso>,
  { cerrado, despues }: PrimerosPasos,
): AvisoDeGuia | null {
  if (guia.completo || cerrado || despues !== true) return null;
  return {
    texto: cuantosVan('Primeros pasos', guia),
    detalle: 'Te faltan unos pasos para dejar Varemo listo en esta compu.',
  };
}

/** Es socio y aquí no lleva auditorías. */
export const soloRevisa = ({ socio, auditorias }: Hechos): boolean => socio && auditorias === 0;

/** Lo que se dice del papel de prueba; null si todavía no se hace. */
export function textoPrueba(
  estado: EstadoDePrueba,
  { minutos = null as number | null, espera = null as Prueba['espera'], quitada = false } = {},
): string | null {
  if (TERMINADA.includes(estado)) {
    const cuantos = minutos === null ? 0 : Math.max(1, Math.round(minutos));
    const tardo =
      cuantos && `: el papel de prueba tardó ${cuantos === 1 ? '1 minuto' : `${cuantos} minutos`}`;
    const abrelo = quitada ? '' : ' Ábrelo para ver cómo entrega un papel.';
    return `Varemo funciona en esta compu${tardo || ''}.${abrelo}`;
  }
  if (estado === 'error')
    return 'El papel de prueba no terminó. Revisa tu internet y vuelve a intentarlo; si vuelve a fallar, manda el diagnóstico.';
  if (!corre(estado)) return null;
  if (estado === 'en_fila' && espera)
    return espera.llave
      ? 'Todavía no arranca: tu compu tiene mucho abierto y no le queda memoria libre. Cierra lo que no uses y arranca solo, o arráncalo ya.'
      : `Todavía no arranca. ${conMayuscula(espera.razon.replace(/\.$/, ''))}. Luego sigue solo, o sáltalo por ahora.`;
  return 'Haciendo el papel de prueba… tarda unos 2 minutos. Puedes seguir con los demás pasos.';
}

/** Quien ya trabajaba con una versión anterior no vuelve a ver la bienvenida. */
export function yaVioBienvenida(
  { bienvenida, cerrado, completo, despues, pasos = {} }: PrimerosPasos,
  sabe: { auditorias: number; copias?: boolean; privacidad?: boolean; leyes?: boolean },
): boolean {
  return Boolean(
    bienvenida ||
      sabe.auditorias > 0 ||
      sabe.copias ||
      sabe.privacidad ||
      sabe.leyes ||
      cerrado ||
      completo ||
      despues !== undefined ||
      Object.keys(pasos).length > 0,
  );
}
