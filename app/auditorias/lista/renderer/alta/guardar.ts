// Guardar el alta: se guarda una vez, con lo que ya se revisó, y la persona sigue a su auditoría.
import { chat } from '../../../../asistente/chat/renderer/estado.ts';
import { pasarA } from '../../../../asistente/chat/renderer/platica/restaurar.ts';
import { entrarALaAuditoria } from '../../../../cimientos/marco/renderer/despacho.ts';
import { vistaActual } from '../../../../cimientos/marco/renderer/vistas.ts';
import { sinCambios } from '../../../../cimientos/piezas/renderer/campos/formas.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoTrabajo } from '../../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { alta, formulario, mudando, olvidarAlta, ponerAlta } from './estado.ts';
import { avisarEnElPie, pintarPie, sePuede } from './pie.ts';
import { alDia, detener, ponerRevision, revisarAlta } from './revisar.ts';
import { irALoQueFalta } from './sigue.ts';
import { vecinosDelAlta } from './vecinos.ts';

let guardando = false;

const OTRA_VEZ = 'No se pudo guardar: intenta otra vez.';

/** Lo que se va haciendo; el que llega tarde ya no cuenta. */
export const alPaso = (paso: string): void => {
  if (guardando && paso) pintarPie(paso, false);
};

/** Lo que se llena; arriba se regresa, y el pie dice cómo va. */
const loQueSeLlena = () =>
  [...$('#alta')!.children].filter(parte => !parte.matches('.alta-cabeza, .alta-pie'));

export async function continuarAlta(): Promise<void> {
  if (guardando) return;
  guardando = true;
  const cancelar = $<HTMLButtonElement>('#alta-cancelar')!;
  try {
    // Lo último que se escribió todavía puede no estar revisado.
    await alDia();
    if (!sePuede()) return irALoQueFalta();
    pintarPie('Guardando…', false);
    detener(true);
    // Ya no quitaría nada: la auditoría aparecería de todos modos.
    cancelar.disabled = true;
    const sueltan = loQueSeLlena().map(parte => sinCambios(parte as HTMLElement));
    const hecha = await varemo.guardarAlta(formulario()).catch(() => null);
    for (const soltar of sueltan) soltar();
    detener(false);
    if (!hecha) {
      revisarAlta();
      await alDia();
      // Se lee hasta que cambie algo: con «Todo listo», parecería que no se picó.
      if (sePuede()) avisarEnElPie(OTRA_VEZ);
      return;
    }
    if (!hecha.guardado) {
      ponerRevision(hecha);
      if (hecha.listo) avisarEnElPie(OTRA_VEZ);
      return;
    }
    const trabajo = comoTrabajo(hecha.datos.trabajo!, hecha.datos.ejercicio);
    // Quien mientras se fue a trabajar en otra sigue en ella: la nueva la espera en la lista.
    const laEspera = vistaActual === 'alta' || chat.auditoria === null;
    const seVe =
      laEspera && (await varemo.cambiarAuditoria(trabajo).catch(() => null))?.ok === true;
    if (seVe) pasarA(trabajo);
    // La que se llevaba a medias es otra.
    if (!mudando) olvidarAlta();
    const { empresa, ejercicio, cliente, equipo, legajo } = alta;
    ponerAlta({ empresa, ejercicio, cliente, equipo, legajo });
    vecinosDelAlta.alGuardar?.(hecha.datos, seVe);
    if (vistaActual === 'alta') entrarALaAuditoria();
  } finally {
    guardando = false;
    cancelar.disabled = false;
  }
}
