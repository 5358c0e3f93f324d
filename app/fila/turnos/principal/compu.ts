// Lo que la fila de papeles debe saber de esta compu, juntado de cada tema y escrito entero: en cada
// vuelta y cada vez que algo de eso cambia.
import { freemem } from 'node:os';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import type { Sistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import {
  type ComputerRecord,
  compuParaLaFila,
  type HorarioDeRutina,
  loQueDetiene,
  type MedidaDePreparacion,
} from '../comun/compu.ts';
import type { Freno } from '../comun/energia.ts';
import { type ClaudePlan, type PlanId, vecesDe } from '../comun/plan/planes.ts';
import type { Ajustes } from './ajustes.ts';
import type { CarpetaFila } from './carpeta.ts';
import type { Cuenta, CuentaConectada } from './cuenta_de_claude.ts';
import { huellaCuenta } from './huella.ts';

/** Lo que otros temas detienen o miden; lo que no llegó no detiene nada ni se dice. */
export interface DeOtrosTemas {
  /** La cuenta conectada puede recibir datos de clientes. */
  listaParaClientes?: ((cuenta: CuentaConectada) => boolean | Promise<boolean>) | null;
  /** Se espera a que acabe lo que corre para cambiar de cuenta de Claude, o para actualizarse. */
  cambiaDeCuenta?: (() => boolean) | null;
  seActualiza?: (() => boolean) | null;
  rutina?: (() => HorarioDeRutina | Promise<HorarioDeRutina>) | null;
  preparacion?: (() => MedidaDePreparacion | null | Promise<MedidaDePreparacion | null>) | null;
}

interface Piezas {
  sistema: Pick<Sistema, 'memoria'>;
  linux: Pick<Linux, 'activo' | 'aLinux'>;
  carpeta: Pick<CarpetaFila, 'escribirCompu'>;
  ajustes: Ajustes;
  cuenta: Cuenta;
  planDeLaCompu: () => Promise<ClaudePlan>;
  /** El plan que cuenta lo aprenden también las sesiones del asistente. */
  alSaberPlan: (id: PlanId | null) => void;
  segundosSinUso: () => Promise<number>;
  /** Las carpetas de trabajo de las auditorías de verdad, por nombre de empresa. */
  trabajos: () => Promise<readonly string[]>;
  freno: () => Freno | null;
  sinInternet: () => boolean;
  sinAcceso: () => boolean;
  deOtros: DeOtrosTemas;
  /** Los papeles en fila ya pueden arrancar, o ahora esperan otra cosa. */
  alCambiarLoQueDetiene: () => unknown;
  ahora: () => number;
}

export function crearCompu(piezas: Piezas) {
  const { sistema, linux, carpeta, ajustes, cuenta, deOtros, ahora } = piezas;

  /** La de la primera cuenta que se vio en esta compu: se apunta una vez y ya no cambia. */
  async function cuentaLegado(huella: string | null): Promise<string | null> {
    const { cuenta_legado: primera } = await ajustes.leer();
    if (primera !== undefined || !huella) return primera ?? null;
    const apuntada = await ajustes
      .cambiar(antes =>
        antes.cuenta_legado === undefined ? { ...antes, cuenta_legado: huella } : antes,
      )
      // Si no se guardó, se apunta en la siguiente.
      .catch(() => null);
    return apuntada ? (apuntada.cuenta_legado ?? null) : huella;
  }

  async function reunir(): Promise<ComputerRecord> {
    const suya = cuenta.conectada();
    const huella = huellaCuenta(suya?.cuenta ?? null);
    const [sinUso, trabajos, plan, legado, lista, rutina, preparacion, { noche }] =
      await Promise.all([
        piezas.segundosSinUso(),
        piezas.trabajos(),
        piezas.planDeLaCompu(),
        cuentaLegado(huella).catch(() => null),
        suya !== null && (deOtros.listaParaClientes?.(suya) ?? true),
        deOtros.rutina?.(),
        deOtros.preparacion?.(),
        ajustes.leer().catch(() => ({ noche: false })),
      ]);
    piezas.alSaberPlan(vecesDe(plan)?.id ?? null);
    return compuParaLaFila(
      {
        sinUso,
        noche: noche === true,
        memoria: sistema.memoria,
        libreWindows: linux.activo() ? freemem() : undefined,
        trabajos: linux.activo() ? trabajos.map(linux.aLinux) : trabajos,
        energia: piezas.freno(),
        rutina,
        preparacion,
        plan,
        cuenta: huella,
        cuentaLegado: legado,
        seActualiza: deOtros.seActualiza?.() === true,
        // Sin una cuenta lista para datos de clientes no arranca ningún papel.
        cambiaDeCuenta: deOtros.cambiaDeCuenta?.() === true || !lista,
        sinInternet: piezas.sinInternet(),
        sinAcceso: piezas.sinAcceso(),
      },
      ahora(),
    );
  }

  let detenia: string | null = null;
  let ultima: Promise<void> = Promise.resolve();

  async function escribir(laDeAntes: () => boolean): Promise<void> {
    const registro = await reunir().catch(() => null);
    // La que empezó después sabe más: ésta acaba cuando aquélla ya quedó.
    if (laDeAntes()) return ultima;
    if (!registro) return;
    await carpeta.escribirCompu(registro).catch(() => {});
    const antes = detenia;
    detenia = JSON.stringify(loQueDetiene(registro));
    if (antes !== null && antes !== detenia) piezas.alCambiarLoQueDetiene();
  }

  return {
    compuParaLaFila: reunir,
    /** Lo escribe con lo que valga ahora; si no se puede, la siguiente vuelta lo vuelve a escribir. */
    escribirCompu(): Promise<void> {
      const esta = escribir(() => esta !== ultima);
      ultima = esta;
      return esta;
    },
  };
}
