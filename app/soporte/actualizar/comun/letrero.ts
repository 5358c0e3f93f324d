// El letrero de una versión nueva: qué dice y qué botones trae según lo que esté pasando en la compu.
import type { QuienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import type { BotonDelLetrero, Letrero, Novedad, Revisada } from './registros.ts';
import { deLaQueSeHabla } from './revisada.ts';

const SE_VEN = 4;

const SIGUES =
  'Al abrir, sigues donde ibas: en la misma auditoría y con lo que ya platicaste en el chat. Tus papeles y tus datos se quedan en tu compu.';

const LUEGO: BotonDelLetrero = { accion: 'luego', texto: 'Más tarde' };
export const ENTENDIDO: BotonDelLetrero = { accion: 'cerrar', texto: 'Entendido', principal: true };

export interface OpcionesDelLetrero {
  /** La aplicación se actualiza sola. */
  automatica: boolean;
  /** La nueva ya se bajó, y se puede instalar. */
  bajada: boolean;
  /** La que se bajó, si se sabe. */
  version: string | null;
  trabajo: QuienTrabaja;
  novedades: readonly Novedad[];
  /** La de la compu, como la dice Node. */
  plataforma: string;
  /** La persona pidió que se instale al terminar lo que corre. */
  esperando: boolean;
  /** Los segundos que le quedan a la cuenta regresiva. */
  cuenta: number | null;
  /** Ya se intentó instalar ésta, y no se pudo. */
  noSePudo?: boolean;
}

export function letrero(r: Revisada, o: OpcionesDelLetrero): Letrero | null {
  if (r.estado !== 'nueva' && r.estado !== 'obligatoria') return null;
  const { trabajo, cuenta } = o;
  const obligatoria = r.estado === 'obligatoria';
  const version = o.version ?? deLaQueSeHabla(r);
  const deAntes = `Tu versión (${r.actual}) ya no sirve con la nube de Varemo: la mínima es la ${r.minima}.`;
  const tipo = r.canal === 'pruebas' ? 'Versión de prueba' : 'Versión nueva';
  const comun = {
    obligatoria,
    version,
    nota: SIGUES,
    faltan: null,
    sub: obligatoria ? 'Actualización necesaria' : tipo,
    titulo: obligatoria ? 'Actualiza Varemo para seguir' : `Varemo ${version} ya está lista`,
    novedades: o.novedades.slice(0, SE_VEN),
    mas: Math.max(0, o.novedades.length - SE_VEN),
  };

  if (!o.automatica) {
    if (!obligatoria || !r.descarga || trabajo.ocupado) return null;
    return {
      ...comun,
      estado: 'bajar',
      texto: `${deAntes} Bájala de su página e instálala.`,
      nota: 'Bájala, cierra Varemo e instala la nueva: al abrirla sigues donde ibas.',
      botones: [{ accion: 'descargar', texto: 'Bajar la versión nueva', principal: true }],
    };
  }
  if (!o.bajada) return null;

  const yaSeBajo = obligatoria ? `${deAntes} La nueva ya se bajó.` : 'Ya se bajó.';
  const tarda = o.plataforma === 'win32' ? 'tarda unos 30 segundos' : 'tarda menos de un minuto';
  const termine = `${trabajo.plural ? 'terminen' : 'termine'}`;
  // A quien no se le pudo instalar, la obligatoria también lo deja seguir: si no, no saldría nunca de su letrero.
  const siSePuede = obligatoria && !o.noSePudo ? [] : [LUEGO];

  if (cuenta !== null)
    return {
      ...comun,
      estado: 'cuenta',
      segundos: Math.max(0, Math.round(cuenta)),
      titulo: 'Varemo se reinicia para actualizarse',
      texto: `Ya terminó lo que corría. En unos segundos Varemo se cierra, se instala la ${version} y vuelve a abrir solo (${tarda}).`,
      botones: [
        { accion: 'esperar', texto: 'Esperar' },
        { accion: 'ahora', texto: 'Actualizar ya', principal: true },
      ],
    };
  if (trabajo.ocupado && o.esperando)
    return {
      ...comun,
      estado: 'esperando',
      sub: 'Se actualiza al terminar',
      faltan: trabajo.faltan,
      texto: `Varemo espera a que ${termine} ${trabajo.lista} y se reinicia solo para instalar la ${version} (${tarda}). Nunca corta a un asistente; lo que está en fila arranca al volver a abrir.`,
      botones: obligatoria
        ? [ENTENDIDO]
        : [{ accion: 'no_esperar', texto: 'No esperar' }, ENTENDIDO],
    };
  if (trabajo.ocupado)
    return {
      ...comun,
      estado: 'ocupada',
      faltan: trabajo.faltan,
      texto: `${yaSeBajo} Ahora ${trabajo.plural ? 'trabajan' : 'trabaja'} ${trabajo.lista}: con “Actualizar al terminar”, Varemo espera a que ${termine} y se reinicia solo para instalarla (${tarda}). Nunca corta a un asistente.`,
      botones: [
        ...siSePuede,
        { accion: 'al_terminar', texto: 'Actualizar al terminar', principal: true },
      ],
    };
  return {
    ...comun,
    estado: 'lista',
    texto: `${yaSeBajo} Al actualizar, Varemo se cierra, se instala y vuelve a abrir solo (${tarda}).`,
    botones: [...siSePuede, { accion: 'ahora', texto: 'Actualizar ahora', principal: true }],
  };
}

/** Lo que se recuerda de un letrero que ya se vio. */
export interface LetreroVisto {
  version?: unknown;
  luego?: unknown;
  /** Sólo decía que espera a que termine una visita. */
  fijada?: unknown;
}

/** Si se abre solo: uno normal, una vez y otra cuando toque su «Más tarde»; el obligatorio, siempre que no se haya dejado para luego. */
export function mostrarLetrero(
  { estado, obligatoria, version }: Letrero,
  visto: LetreroVisto | null,
  ahora: Date,
): boolean {
  if (estado === 'cuenta' || estado === 'esperando') return estado === 'cuenta';
  if (visto?.version !== version) return true;
  // A quien leyó que esperaba a una visita se le dice que ya está lista.
  if (visto.fijada === true && estado !== 'fijada') return true;
  const faltan =
    typeof visto.luego === 'string' ? Date.parse(visto.luego) - ahora.getTime() : Number.NaN;
  // Quien la dejó para mañana cuando todavía no hacía falta no sabe que ya la necesita.
  const loMasLejos = obligatoria ? LUEGO_OBLIGATORIA : LO_MAS_LEJOS;
  return Number.isNaN(faltan) ? obligatoria : faltan <= 0 || faltan > loMasLejos;
}

/** Nada se deja para más tarde: quien lo dejó tenía mal la fecha de su compu. */
const LO_MAS_LEJOS = 2 * 24 * 3_600_000;

/** Lo que se deja para luego una versión obligatoria. */
export const LUEGO_OBLIGATORIA = 30 * 60_000;
const MADRUGADA = 4;
const MANANA = 8;

/** «Más tarde»: las 8 de la mañana que siguen, también para quien se desveló. */
export function recordarDespues(ahora: Date): Date {
  const cuando = new Date(ahora);
  cuando.setHours(MANANA, 0, 0, 0);
  if (ahora.getHours() >= MADRUGADA) cuando.setDate(cuando.getDate() + 1);
  return cuando;
}
