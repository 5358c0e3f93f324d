// Cada respuesta de la revisión, en su lugar del formulario.
import type { AltaCheck } from '../../../../cimientos/nucleo/comun/alta.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { dentroDeLinux } from '../../../../cimientos/piezas/renderer/pagina.ts';
import { sinSuLegajo } from '../../comun/formulario.ts';
import { resumen, resumenDeLaUnion, sePuedeGuardar } from '../../comun/resumen.ts';
import { CARPETAS, pintarTarjeta, ponerMensaje } from './carpetas.ts';
import { ajenaDelAlta, alta } from './estado.ts';
import { pintarEquipoLleva } from './lleva.ts';
import { pintarParecida } from './parecida.ts';
import { avisarEnElPie, pintarPie } from './pie.ts';
import { irALoQueFalta, pintarSigue } from './sigue.ts';
import { cerrarSinNombre } from './sin_nombre.ts';
import { vecinosDelAlta } from './vecinos.ts';

export function pintarAlta(revision: AltaCheck | null): void {
  for (const campo of CARPETAS) pintarTarjeta(campo, revision);
  if (alta.empresa.trim()) cerrarSinNombre();
  const { errores, avisos } = revision ?? { errores: {}, avisos: {} };
  const error = errores.empresa ?? errores.ejercicio;
  ponerMensaje($('#alta-mensaje-nombre')!, error ?? avisos.empresa ?? '', !!error);
  $('#alta-empresa')!.ariaInvalid = String(!!errores.empresa);
  $('#alta-ejercicio')!.ariaInvalid = String(!!errores.ejercicio);
  pintarSigue(revision);

  const espera = {
    union: vecinosDelAlta.pintarUnion?.(revision) ?? null,
    parecida: pintarParecida(revision) !== null,
    ajena: ajenaDelAlta() !== null,
    enLinux: dentroDeLinux(),
    sinSuLegajo: sinSuLegajo(alta),
  };
  pintarPie(resumen(revision, espera), sePuedeGuardar(revision, espera), irALoQueFalta);
  pintarEquipoLleva(revision);
}

const porRevisar = (): string =>
  alta.union
    ? resumenDeLaUnion(alta.equipo ? 'buscando' : 'elegir')
    : alta.empresa.trim()
      ? 'Revisando tus carpetas…'
      : 'Escribe la empresa y elige las carpetas';

/** Al abrirla se ve desde ya lo que trae: la revisión tarda, y mientras se leería lo de la de antes. */
export function pintarPorRevisar(): void {
  pintarAlta(null);
  pintarPie(porRevisar(), false, irALoQueFalta);
}

export const decirQueSeRevisa = (): void => avisarEnElPie(porRevisar());
