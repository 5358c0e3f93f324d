import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { hastaVerse, yaSeLee } from '../../../cimientos/panel/principal/en_esta.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import { clavesDeLasFechas, crearFechas, elCalendario, type ParaLasFechas } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  auditorias: { juntar(trabajo: string): Promise<unknown> };
  panel: ElPanel;
  honorarios: Pick<ParaLasFechas, 'loQueSeCobra'>;
  independencia: Pick<ParaLasFechas, 'independenciaAlDia'>;
  copiasDelDespacho: {
    publicarVista(trabajos: readonly string[], forzar: boolean): Promise<unknown>;
    aplicarDecisiones(): Promise<unknown>;
  };
}

export function fechas(casa: Necesita) {
  const { base, panel, honorarios, independencia } = casa;
  const calendario = elCalendario({
    ...base,
    alAcabar: panel.otraVueltaPronto,
    alta: panel.fuentes.alta,
    avance: panel.fuentes.avance,
  });
  const seLee = yaSeLee(panel, calendario);
  const enEsta = hastaVerse(panel.enEsta, seLee);
  const respuestas = crearFechas({
    ...base,
    ...panel,
    ...honorarios,
    ...independencia,
    enEsta,
    juntar: trabajo => aparte(() => casa.auditorias.juntar(trabajo), base.anotar),
    aplicarDecisiones: () => aparte(() => casa.copiasDelDespacho.aplicarDecisiones(), base.anotar),
  });
  const cerrarLegajo: typeof respuestas.cerrarLegajo = async pedido => {
    const dicho = await respuestas.cerrarLegajo(pedido);
    // Quien la mira de lejos ya no decide en ella.
    if ('ok' in dicho)
      void aparte(() => casa.copiasDelDespacho.publicarVista([pedido.trabajo], true), base.anotar);
    return dicho;
  };
  let armando = 0;
  /** Tarda minutos, y salir lo cortaría. */
  const seArma =
    <P, R>(armar: (pedido: P) => R | Promise<R>) =>
    async (pedido: P): Promise<R> => {
      armando++;
      try {
        return await armar(pedido);
      } finally {
        armando--;
      }
    };
  return {
    calendario,
    /** El panel ya dice lo que se acaba de decidir de la firma. */
    yaSeLee: seLee,
    /** Lo que se decide de ella contesta hasta entonces. */
    enEsta,
    da: {
      respuestas: {
        ...respuestas,
        cerrarLegajo: seArma(cerrarLegajo),
        legajoPdf: seArma(respuestas.legajoPdf),
      },
      trabajo: () => ({ legajo: armando > 0 }),
      ejemplo,
      claves: clavesDeLasFechas(calendario),
    } satisfies Da,
  };
}
