// Quién lleva cada auditoría como encargado: lo guarda la nube, y aquí no se queda nada.
import { porQueNoEsta } from '../../../auditorias/lista/comun/sin_compu.ts';
import { plano } from '../../../cimientos/nube/comun/nombres.ts';
import type { CloudConfig, Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import { preguntar } from '../../../cimientos/nube/principal/cuenta.ts';
import { huellaDe } from '../../../cimientos/nube/principal/huellas.ts';
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { conLoQueCambio } from '../../gente/comun/juntar.ts';
import type { ConError } from '../../gente/comun/registros.ts';
import { mandar, SIN_NUBE } from '../../gente/principal/operaciones.ts';
import type {
  CambioDeEncargado,
  EncargadosGuardados,
  encargados as tabla,
} from '../comun/puente.ts';
import { type AuditoriaConocida, auditoriasQueVe, lasPersonas, vista } from '../comun/vista.ts';

const RUTA = '/v1/encargados';
const NUBE_DE_ANTES =
  'La nube de tu despacho todavía no guarda quién lleva cada auditoría: hay que ponerla al día.';

export interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  /** Las que anunciaron las demás compus del despacho. */
  delDespacho: () => Promise<readonly FirmAuditRow[]>;
  /** Ésas se pudieron leer. */
  seConocenTodas: () => boolean;
  /** Las de esta compu. */
  listaAuditorias: () => Promise<ListaDeAuditorias>;
}

const NO_SE_GUARDO = 'No se pudo guardar quién la lleva';

/** `por`: lo que no se pudo, si falla. */
export const leer = (
  config: CloudConfig | null,
  por = 'No se pudo leer quién lleva cada auditoría',
): Promise<Lectura> =>
  preguntar(config, {
    ruta: RUTA,
    por,
    marcas: { 404: { sinServicio: true } },
  });

/**
 * Saves one audit's encargado (`empresa`) or one person's whole list (`empresas`). With `habia` it
 * first rereads the cloud and compares it with what the screen showed, then either stops because
 * someone else got there first or merges both changes. `ok: true` alone doesn't mean it was saved:
 * when `yaEs` comes too, nothing was sent.
 */
export async function guardar(
  config: CloudConfig | null,
  cambio: Partial<Record<'persona' | 'empresa' | 'empresas' | 'habia', unknown>>,
): Promise<ConError<EncargadosGuardados>> {
  if (!config) return { error: SIN_NUBE };
  const { persona, empresa, empresas } = cambio;
  // An array decides the mode, even an empty one: a person with `empresas: []` is a valid change
  // that takes away what they had.
  const porPersona = Array.isArray(empresas);
  if (porPersona && !persona) return { error: 'Elige a la persona.' };
  if (!porPersona && !empresa) return { error: 'Elige la auditoría.' };
  let suyas = porPersona ? empresas.map(String) : [];
  // `null` counts as having seen it with nobody, so it is checked too; only `undefined` skips the
  // reading and sends the change as it came.
  if (cambio.habia !== undefined) {
    // Alguien más lo pudo cambiar mientras se escogía; la lista de una persona, la nube la toma como completa.
    const { datos, error } = await leer(config, NO_SE_GUARDO);
    if (!datos) return { error: error ?? NUBE_DE_ANTES };
    const hay = (esRegistro(datos.encargados) ? datos.encargados : {}) as Record<string, string>;
    // Both modes become huella → person here, so the comparison below is the same for the two.
    const seVeia = (porPersona ? cambio.habia : { [String(empresa)]: cambio.habia }) as typeof hay;
    const lasDe = (cuales: typeof hay) =>
      Object.keys(cuales).filter(huella => cuales[huella] === persona);
    const habia = lasDe(seVeia);
    // Only the audits being added can be taken from somebody, so those the person already had on
    // screen aren't examined.
    const seLeDan = porPersona ? suyas.filter(una => !habia.includes(una)) : [String(empresa)];
    // A conflict is an audit whose encargado changed since it was shown and is now a third person.
    // Seen `null`, now Ana, and choosing nobody: it stops and names Ana. Seen `null`, now absent:
    // the two differ, but there is nobody to name and it goes on.
    const laLleva = seLeDan
      .filter(una => hay[una] !== seVeia[una])
      .map(una => hay[una])
      .find(quien => quien && quien !== persona);
    if (laLleva) {
      const suyo = lasPersonas(datos).find(({ id }) => id === laLleva);
      return { ok: true, encargados: hay, yaEs: suyo?.nombre ?? 'otra persona' };
    }
    // With [C] on screen, [B] chosen and [C, A] in the cloud, A and B remain: C was dropped here,
    // A was added elsewhere. Sending just [B] would take A away.
    suyas = conLoQueCambio(lasDe(hay), { habia, queda: suyas });
  }
  const cuerpo = porPersona
    ? { persona: String(persona), empresas: suyas }
    : { empresa: String(empresa), persona: persona ? String(persona) : null };
  const r = await mandar(config, { ruta: RUTA, cuerpo, por: NO_SE_GUARDO, deAntes: NUBE_DE_ANTES });
  if ('error' in r) return r;
  const quedan = esRegistro(r.datos.encargados) ? r.datos.encargados : {};
  return { ok: true, encargados: quedan as Record<string, string> };
}

export function crearEncargados(piezas: Piezas) {
  const { configNube, delDespacho, listaAuditorias, seConocenTodas } = piezas;
  /** Las auditorías del despacho que esta persona conoce, cada una una vez. */
  async function auditoriasParaEquipos(): Promise<AuditoriaConocida[]> {
    const config = await configNube();
    if (!config) return [];
    // If the other computers' list fails, it counts as empty and the local ones still come out; if
    // the local list fails, the whole call rejects.
    const [anunciadas, { auditorias }] = await Promise.all([
      delDespacho().catch(() => []),
      listaAuditorias(),
    ]);
    // The huella has to match the one other computers announced for the same audit, or it would
    // come out twice. The identity goes first, and the name serves only when there is none.
    const llave = partes(config.licencia)[1];
    const deEstaCompu = auditorias
      // La de prueba y la de ejemplo no son de ningún cliente.
      .filter(({ existe, prueba, ejemplo }) => existe && !prueba && !ejemplo)
      .map(({ empresa, identidad }) => ({
        huella: huellaDe(llave, 'empresa', plano(identidad || empresa)),
        nombre: empresa,
        local: true as const,
      }));
    const deOtras = anunciadas.map(una => ({
      huella: una.huella,
      nombre: una.nombre,
      ...(una.sinCompu && { sinCompu: porQueNoEsta(una) }),
    }));
    return auditoriasQueVe(deEstaCompu, deOtras);
  }

  const respuestas: Respuestas<typeof tabla> = {
    async encargados() {
      // `seConocenTodas` is asked once both readings are done, so it speaks of the one just made.
      const [conocidas, leido] = await Promise.all([
        auditoriasParaEquipos(),
        configNube().then(leer),
      ]);
      return vista(leido, conocidas, seConocenTodas());
    },
    guardarEncargados: async (cambio: CambioDeEncargado) =>
      guardar(await configNube(), { ...cambio }),
  };
  return { auditoriasParaEquipos, respuestas };
}
