import type { SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import type { ConAdjuntos } from '../../../asistente/sesiones/principal/adjuntos/subir.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA, MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Asuntos } from './asunto.ts';
import { correccionParaPlatica } from './correccion.ts';
import { crearAclaraciones, type PiezasDeAclaraciones } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import { crearEscritos } from './escritos.ts';

interface Necesita {
  base: Base;
  copiasDelDespacho: { publicarVista(trabajos: string[], forzar: boolean): Promise<unknown> };
  fila: {
    alLimite(ev: SessionEvent, abierta: number): unknown;
    alContestar(ev: SessionEvent): unknown;
  };
  nube: Nube;
  pendientes: { paraPlaticar: NonNullable<Asuntos['pendientes']> };
  /** Las del socio, viendo su copia. */
  decisiones: { platicas: NonNullable<PiezasDeAclaraciones['distancia']> };
  sesiones: PiezasDeAclaraciones['sesiones'] & { conAdjuntos: ConAdjuntos };
}

export function platicas(casa: Necesita) {
  const { base, fila, nube, pendientes, sesiones } = casa;
  const { respuestas, limpiarVencidas, ...paraVecinos } = crearAclaraciones({
    ...base,
    sesiones,
    conAdjuntos: sesiones.conAdjuntos,
    alLimite: fila.alLimite,
    alContestar: fila.alContestar,
    pendientes: pendientes.paraPlaticar,
    distancia: {
      abrir: pedido => casa.decisiones.platicas.abrir(pedido),
      acabar: id => casa.decisiones.platicas.acabar(id),
    },
    correccion: (...cual) => correccionParaPlatica({ ...base, nube }, ...cual),
  });
  const contestarEscritos = crearEscritos({
    ...base,
    puerta,
    sesiones,
    pendientes: pendientes.paraPlaticar,
    alLimite: fila.alLimite,
    publicarCopia: trabajo => casa.copiasDelDespacho.publicarVista([trabajo], true),
  });
  return {
    ...paraVecinos,
    contestarEscritos,
    da: {
      respuestas,
      ejemplo,
      ritmo: {
        alAbrir: [[0, limpiarVencidas]],
        cada: [
          [6 * HORA, limpiarVencidas],
          // Lo que no se pudo contestar se intenta otra vez.
          [10 * MINUTO, contestarEscritos],
        ],
      },
      alSalir: [paraVecinos.cerrarPlaticas],
    } satisfies Da,
  };
}
