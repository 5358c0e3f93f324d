// Lo que llevó cada auditoría contra lo que se cobró. Todo vive en la nube del despacho: aquí no queda nada.
import { plano } from '../../../cimientos/nube/comun/nombres.ts';
import { numeroDe } from '../../../cimientos/nube/comun/palabras.ts';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import { honorarios as leer } from '../../../cimientos/nube/principal/cuenta.ts';
import type { MandarEscrito } from '../../../cimientos/nube/principal/escrito.ts';
import { huellaDe } from '../../../cimientos/nube/principal/huellas.ts';
import { cifrarNombre, descifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { ConError } from '../../gente/comun/registros.ts';
import { mandar } from '../../gente/principal/operaciones.ts';
import type { honorarios as tabla } from '../comun/puente.ts';
import type { AuditoriaCobrada } from '../comun/registros.ts';
import { type ConHuella, deEstaCompu, vistaHonorarios } from '../comun/vista.ts';

/**
 * Both pieces are functions, not values, so each request asks again for the configuration and the
 * list, and nothing read earlier is reused.
 */
export interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  auditorias: () => Promise<Pick<ListaDeAuditorias, 'auditorias'>>;
}

interface ConElDespacho extends Piezas {
  /** Las de todo el despacho, como se llaman hoy. */
  delDespacho: () => Promise<readonly { huella: string; nombre: string }[]>;
  mandarEscrito: MandarEscrito;
}

const NO_SE_ANOTO = 'No se pudo anotar';
const SIN_NUBE = { error: 'Sin la nube del despacho nadie lo anota.' };
const NO_ESTA = { error: 'Esa auditoría ya no está en la lista: vuelve a abrir “Tu cuenta”.' };

/**
 * An empty name counts as absent, just like null or undefined: without a name the note is not
 * sent.
 */
const siEsta = (nombre: string | null | undefined) => (nombre ? { nombre } : NO_ESTA);

/** La cifra con su fuente, si se escribió una. */
const conFuente = (campo: string, escrito: unknown, deDonde: string, fuente: unknown): object =>
  escrito == null || escrito === ''
    ? {}
    : { [campo]: numeroDe(escrito), [deDonde]: String(fuente ?? '') };

/**
 * Shared ending of both kinds of note. An error from `mandar` passes through untouched, and a
 * success is cut down to `ok`, so the screen receives nothing else the cloud may have answered.
 */
async function anotar(
  config: CloudConfig,
  cuerpo: object,
  mandarEscrito: MandarEscrito,
): Promise<ConError<{ ok: true }>> {
  // `por` opens the error message, as in “No se pudo anotar: no hay conexión…”.
  const cambio = { ruta: '/v1/honorarios', cuerpo, por: NO_SE_ANOTO, trae: '' };
  const hecho = await mandar(config, cambio, mandarEscrito);
  return 'error' in hecho ? hecho : { ok: true };
}

/** Las de esta compu que son trabajo del despacho. */
async function conHuella(
  auditorias: Piezas['auditorias'],
  config: CloudConfig,
): Promise<ConHuella[]> {
  // The fingerprint is made with this part of the licence, and the cloud's `empresa` is compared
  // against it: a different key would match no audit. It starts from `identidad`, and from the
  // company's name only when there is none, so renaming a company that has an identity keeps its
  // audits together.
  const llave = partes(config.licencia)[1];
  return (await auditorias()).auditorias
    .filter(una => una.existe && una.ejercicio && !una.prueba && !una.ejemplo)
    .map(({ trabajo, empresa, identidad, ejercicios, cerrados }) => ({
      trabajo,
      empresa,
      ejercicios,
      cerrados: Object.keys(cerrados),
      huella: huellaDe(llave, 'empresa', plano(identidad || empresa)),
    }));
}

/** Lo que se cobra por una auditoría; si nadie lo anotó, lo que propone el cotizador. */
export interface LoQueSeCobra {
  /**
   * A positive or negative amount, never 0: a zero is treated as not noted.
   */
  monto: number;
  de: 'cobrado' | 'cotizador';
}

/** Null si no se sabe, o si a quien usa esta compu no le toca verlo. */
export const crearLoQueSeCobra =
  ({ configNube, auditorias }: Piezas) =>
  async (trabajo: string, ejercicio: string): Promise<LoQueSeCobra | null> => {
    // Without a cloud configuration there is nobody to ask, and null is the answer for “not
    // known”.
    const config = await configNube();
    if (!config) return null;
    const [dicho, propias] = await Promise.all([leer(config), conHuella(auditorias, config)]);
    // Stays undefined if the audit is a test, an example or is gone from the disk, since
    // `conHuella` drops those; then no cloud row matches and the result is null.
    const huella = propias.find(una => una.trabajo === trabajo)?.huella;
    const todas = (dicho.datos?.auditorias ?? []) as AuditoriaCobrada[];
    // The year is turned into text on the cloud's side because the one asked for is text, and
    // `===` would not match 2026 with '2026'.
    const suya = todas.find(una => una.empresa === huella && String(una.ejercicio) === ejercicio);
    const [cobrado, propuesto] = [suya?.honorarios?.valor, suya?.cotizador?.monto];
    // What was really charged wins over the proposal. With 185,000.5 noted, that is returned as
    // `cobrado` whatever the quote says; a failed reading leaves both empty and ends in null.
    if (cobrado) return { monto: cobrado, de: 'cobrado' };
    return propuesto ? { monto: propuesto, de: 'cotizador' } : null;
  };

/**
 * Joins what the cloud knows with the audits on this computer. Reading tolerates a missing
 * configuration; both ways of noting stop before sending if there is none, and `anotarHonorarios`
 * also needs a name from `nombreDe`.
 */
export function crearHonorarios({
  configNube,
  auditorias,
  delDespacho: lasDelDespacho,
  mandarEscrito,
}: ConElDespacho): Respuestas<typeof tabla> {
  /** Cifrado. El de una que lleva otra compu, como ella lo mandó. */
  async function nombreDe(
    config: CloudConfig,
    empresa: string,
    ejercicio: string,
  ): Promise<ConError<{ nombre: string }>> {
    // The year is looked up among all the audit's years, not just the current one, so 2025 can
    // still be noted when the audit is already in 2026.
    const suya = (await conHuella(auditorias, config)).find(
      una => una.huella === empresa && una.ejercicios.includes(ejercicio),
    );
    if (suya) return siEsta(cifrarNombre(partes(config.licencia)[1], suya.empresa));
    const { datos, error } = await leer(config, undefined, NO_SE_ANOTO);
    if (error) return { error };
    // This name was encrypted by the computer that carries the audit, and it is sent back as it
    // came, without being deciphered here.
    const todas = (datos?.auditorias ?? []) as AuditoriaCobrada[];
    return siEsta(
      todas.find(una => una.empresa === empresa && String(una.ejercicio) === ejercicio)?.nombre,
    );
  }

  return {
    async honorarios() {
      const config = await configNube();
      // The three readings don't depend on each other. If the list of current names fails, an
      // empty one takes its place: without that `catch`, the whole view would be lost over some
      // names.
      const [dicho, propias, delDespacho] = await Promise.all([
        leer(config),
        config ? conHuella(auditorias, config) : [],
        lasDelDespacho().catch(() => []),
      ]);
      const llave = config && partes(config.licencia)[1];
      const nombres = new Map(propias.map(({ huella, empresa }) => [huella, empresa]));
      const descifrar = (nombre: unknown) => descifrarNombre(llave, nombre);
      // Runs even when the cloud fails: the view then carries a note with the reason, and this
      // computer's audits can still appear, without figures.
      return deEstaCompu(vistaHonorarios(dicho, { nombres, delDespacho, descifrar }), propias);
    },
    async anotarHonorarios({ empresa, tamano, complejidad, cobro, ...dicho }) {
      const config = await configNube();
      if (!config) return SIN_NUBE;
      const ejercicio = String(dicho.ejercicio);
      // Settled before building the body: an audit found neither here nor in the cloud returns its
      // error and nothing is sent.
      const suya = await nombreDe(config, String(empresa), ejercicio);
      if ('error' in suya) return suya;
      const { presupuesto, fuentePresupuesto } = dicho;
      // Carries only what was filled in. With a `monto` of '185000.5' and an empty budget,
      // `honorarios` data travels and the budget fields don't appear at all, rather than going as
      // 0. A typed 0 does go, since only null, undefined and '' are skipped.
      const cuerpo = {
        empresa,
        ejercicio,
        nombre: suya.nombre,
        ...conFuente('monto', dicho.monto, 'fuente', dicho.fuente),
        ...conFuente('otras_horas', dicho.otrasHoras, 'fuente_horas', dicho.fuenteHoras),
        ...conFuente('presupuesto_horas', presupuesto, 'fuente_presupuesto', fuentePresupuesto),
        ...(tamano && { tamano: Number(tamano) }),
        ...(complejidad && { complejidad: String(complejidad) }),
        ...(cobro && { cobro: { estado: String(cobro) } }),
      };
      return anotar(config, cuerpo, mandarEscrito);
    },
    async anotarCostoDespacho(dicho) {
      const config = await configNube();
      if (!config) return SIN_NUBE;
      // Belongs to the firm and not to an audit, so `del_despacho` takes the place of company,
      // year and name.
      const cuerpo = {
        del_despacho: true,
        ...conFuente('costo_hora', dicho.costoHora, 'fuente_costo', dicho.fuenteCosto),
        ...conFuente('claude_mes', dicho.claudeMes, 'fuente_claude', dicho.fuenteClaude),
      };
      return anotar(config, cuerpo, mandarEscrito);
    },
  };
}
