// El plan de Claude de esta compu: lo que dice Claude Code, lo que la persona escogió y lo que el
// titular del despacho le puso en la nube.

import type { CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import {
  CLAVE_DE_API,
  type ClaudePlan,
  esPlan,
  type PlanId,
  type PlanSize,
  vecesDe,
} from '../comun/plan/planes.ts';
import { type PlanAnswer, vistaPlan } from '../comun/plan/vista.ts';
import type { fila } from '../comun/puente.ts';
import type { LimitsView } from '../comun/registros.ts';
import type { Ajustes, AjustesDeEquipo, Asiento } from './ajustes.ts';
import type { Cuenta } from './cuenta_de_claude.ts';

const SIN_CUENTA = 'sin-cuenta';
const NO_EXISTE = 'Ese plan no existe.';

interface Piezas {
  ajustes: Ajustes;
  cuenta: Cuenta;
  programa: CorrerPrograma;
  /** Las carpetas de trabajo de las auditorías de esta compu. */
  trabajos: () => Promise<readonly string[]>;
  limites: () => LimitsView | null;
  /** Algo que la fila debe saber cambió. */
  alCambiar: () => unknown;
  /** Lo que venga en camino de la nube del despacho ya es viejo. */
  olvidarYo: () => void;
  /** Le dice a la nube del despacho el asiento de Team de la persona; contesta si lo tomó. */
  mandarAsiento: ((asiento: Asiento) => Promise<boolean>) | null;
}

const asientoDe = (id: unknown): Asiento | null =>
  id === 'team_estandar' ? 'estandar' : id === 'team_premium' ? 'premium' : null;

/** De lo que contesta el programa, sólo lo que tiene su forma. */
function respuestaDe(dicho: unknown): PlanAnswer | null {
  if (!esRegistro(dicho)) return null;
  const { efectivo, medido } = dicho;
  const esfuerzos =
    esRegistro(medido) && esRegistro(medido.por_esfuerzo) ? medido.por_esfuerzo : {};
  const pct = (uno: unknown) =>
    esRegistro(uno) && typeof uno.pct === 'number' ? { pct: uno.pct } : null;
  return {
    efectivo: esRegistro(efectivo)
      ? {
          hace_papeles: typeof efectivo.hace_papeles === 'boolean' ? efectivo.hace_papeles : null,
          aviso: typeof efectivo.aviso === 'string' ? efectivo.aviso : null,
        }
      : null,
    medido: esRegistro(medido)
      ? {
          corridas: Number(medido.corridas) || 0,
          por_esfuerzo: { max: pct(esfuerzos.max), medium: pct(esfuerzos.medium) },
        }
      : null,
  };
}

/** `porUso`: con una clave de API se paga lo que se usa, y no hay semana que se gaste. */
type PlanParaElVisor = Partial<PlanSize> & { sinCinco?: boolean; porUso?: boolean };

export function crearPlan(piezas: Piezas) {
  const { ajustes, cuenta, programa, trabajos, limites, alCambiar, olvidarYo } = piezas;

  const llave = () => cuenta.conectada()?.cuenta ?? SIN_CUENTA;
  const leerAjustes = (): Promise<AjustesDeEquipo> =>
    ajustes.leer().catch(() => ({ planes: {}, cuenta_legado: null }));
  const elegido = async (): Promise<PlanId | null> => (await leerAjustes()).planes[llave()] ?? null;

  async function planDeLaCompu(): Promise<ClaudePlan> {
    const suya = cuenta.conectada();
    const plan = { elegido: await elegido() };
    return suya ? { detectado: suya.plan, metodo: suya.metodo, ...plan } : plan;
  }

  async function vistaDelPlan() {
    await cuenta.leerEstadoClaude();
    const args = (await trabajos()).flatMap(trabajo => ['--trabajo', trabajo]);
    const { salida } = await programa('capacidad.py', ['plan', '--json', ...args]);
    const respuesta = respuestaDe(ultimoJson(salida));
    return vistaPlan(cuenta.conectada(), await elegido(), respuesta, limites());
  }

  /** La nube conserva el asiento de antes hasta que toma éste; contesta si ya no falta. */
  async function mandarPendiente(): Promise<boolean> {
    const { asiento_por_mandar: asiento } = await leerAjustes();
    if (!asiento) return true;
    if (!(await piezas.mandarAsiento?.(asiento).catch(() => false))) return false;
    olvidarYo();
    await ajustes.cambiar(antes =>
      antes.asiento_por_mandar === asiento ? { ...antes, asiento_por_mandar: null } : antes,
    );
    return true;
  }

  async function guardar(id: PlanId): Promise<void> {
    await cuenta.leerEstadoClaude();
    const de = llave();
    await ajustes.cambiar(antes => ({
      ...antes,
      planes: { ...antes.planes, [de]: id },
      asiento_por_mandar: asientoDe(id),
    }));
    olvidarYo();
    await alCambiar();
  }

  /** La persona dijo su asiento de Team: cuenta aquí desde ya. Contesta si la nube del despacho lo tomó. */
  async function ponerAsiento(asiento: Asiento): Promise<boolean> {
    await guardar(`team_${asiento}`);
    return mandarPendiente().catch(() => false);
  }

  /** Toma el asiento que el titular puso en la nube, si la persona no ha dicho otro. */
  async function adoptarLugar({ datos }: CuentaLeida): Promise<void> {
    const falta = Boolean((await leerAjustes()).asiento_por_mandar);
    // Lo que se acaba de mandar es más nuevo que esta respuesta.
    if (falta) return void (await mandarPendiente());
    const suyo = esRegistro(datos?.lugar) ? datos.lugar : {};
    const id = `team_${suyo.lugar}`;
    if (!asientoDe(id) || suyo.quien === (datos?.persona_id ?? 'titular')) return;
    await cuenta.leerEstadoClaude();
    if (cuenta.conectada()?.plan?.toLowerCase() !== 'team') return;
    const de = llave();
    let cambio = false;
    await ajustes.cambiar(antes => {
      cambio = antes.planes[de] !== id && !antes.asiento_por_mandar;
      return cambio ? { ...antes, planes: { ...antes.planes, [de]: id as PlanId } } : antes;
    });
    if (cambio) await alCambiar();
  }

  const respuestas: Pick<Respuestas<typeof fila>, 'planClaude' | 'elegirPlan' | 'nocheEquipo'> = {
    planClaude: vistaDelPlan,

    async elegirPlan(id) {
      if (!esPlan(id)) return { error: NO_EXISTE };
      await guardar(id);
      void mandarPendiente().catch(() => {});
      return vistaDelPlan();
    },

    async nocheEquipo(si) {
      await ajustes.cambiar(antes => ({ ...antes, noche: si === true }));
      await alCambiar();
      return si === true;
    },
  };

  return {
    planDeLaCompu,
    /** El tamaño que cuenta, con lo que se sabe de su límite de 5 horas. */
    async planParaElVisor(): Promise<PlanParaElVisor | null> {
      const suyo = await planDeLaCompu();
      if (suyo.metodo === CLAVE_DE_API) return { porUso: true };
      const plan = vecesDe(suyo);
      const sinCinco = limites()?.sinCinco === true;
      return plan || sinCinco ? { ...plan, sinCinco } : null;
    },
    /** El nombre del plan, si no es supuesto. */
    async planElegidoParaVer(): Promise<string | null> {
      const plan = vecesDe(await planDeLaCompu());
      return plan && !plan.supuesto ? plan.nombre : null;
    },
    adoptarLugar,
    ponerAsiento,
    respuestas,
  };
}

export type PlanDeLaFila = ReturnType<typeof crearPlan>;
