/*
 * Joins the sessions to the neighbours they depend on and hands back what the rest of the
 * application uses of them. Attachments are built first, because their conAdjuntos is one of the
 * piezas; with these the sessions are created, and both go to the channels, so page requests and
 * background work act on the same sessions. Under da go the answers for the page, the work done on
 * opening and every minute, the cleanups and what must finish on exit.
 */
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import type { SessionEvent } from '../comun/eventos.ts';
import type { Tarjeta } from '../comun/tarjeta.ts';
import { crearSubir, limpiarPegados, type PiezasDeSubir } from './adjuntos/subir.ts';
import { crearCanales } from './canales.ts';
import { crearSesiones, type PiezasDeSesiones } from './crear.ts';
import { ejemplo } from './ejemplo.ts';
import * as chat from './mensajes/guardado.ts';
import { guardarVersion, preparar } from './proceso/historia.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'revisarRed' | 'ultimoYo'>;
  auditorias: { seMudo(trabajo: string, alta: Alta | null): Promise<boolean> };
  sellos: Pick<Sellos, 'recibir'>;
  copias: Pick<PiezasDeSesiones, 'traerLoNuevo'> & Pick<PiezasDeSubir, 'traerDelEquipo'>;
  claude: { cuentaLista(como: { fresco: boolean }): Promise<boolean | null> };
  fila: {
    alLimite(ev: SessionEvent, abierta: number): unknown;
    alContestar(ev: SessionEvent): unknown;
    sePuedePedir(): boolean;
  };
  preparacion: { revisarPausas(): unknown };
  tarjetas: { delChat(trabajo: string, ids: ReadonlySet<string>): Promise<Tarjeta[]> };
}

export function sesiones(casa: Necesita) {
  const { base } = casa;
  const { conAdjuntos, respuestas: deSubir } = crearSubir({
    ...base,
    // Looked up in casa on each call, not now, so copias may be completed after this function
    // returns. revisarRed, below, is read at once and needs nube to be there already.
    traerDelEquipo: (...cuales) => casa.copias.traerDelEquipo(...cuales),
  });
  const piezas: PiezasDeSesiones = {
    ...base,
    chat,
    conAdjuntos,
    prepararHistorial: trabajo => preparar(trabajo, base, base.entorno()),
    guardarVersion: trabajo => guardarVersion(trabajo, base, base.entorno()),
    revisarRed: casa.nube.revisarRed,
    miNombre: () => casa.nube.ultimoYo()?.nombre ?? null,
    traerLoNuevo: (...cual) => casa.copias.traerLoNuevo(...cual),
    seMudo: (...esta) => casa.auditorias.seMudo(...esta),
    recibir: base.foto ? null : trabajo => casa.sellos.recibir(trabajo),
    cuentaLista: como => casa.claude.cuentaLista(como),
    tarjetas: (...cuales) => casa.tarjetas.delChat(...cuales),
    alContestar: ev => casa.fila.alContestar(ev),
    sePuedePedir: () => casa.fila.sePuedePedir(),
    // In this order: the queue learns of the limit first and the pauses are reviewed afterwards.
    // If the first fails, the second doesn't run.
    async alLimite(...dicho) {
      await casa.fila.alLimite(...dicho);
      await casa.preparacion.revisarPausas();
    },
  };
  const suyas = crearSesiones(piezas);
  // These four are kept from the neighbours and handed over through da, where closing on exit gets
  // a tope of 4000. The channels still receive suyas whole.
  const { sigue, trabajo, terminarHuerfanas, cerrarSesiones, ...paraVecinos } = suyas;
  return {
    ...paraVecinos,
    conAdjuntos,
    da: {
      respuestas: { ...crearCanales(suyas, piezas), ...deSubir },
      ejemplo,
      trabajo,
      // Los papeles de la fila arrancan cuidados aunque nadie haya abierto su auditoría.
      ritmo: {
        alAbrir: [
          [0, suyas.ponerAlDia],
          [10 * SEGUNDO, suyas.encargos.repetir],
        ],
        cada: [[MINUTO, suyas.encargos.repetir]],
      },
      limpiezas: [terminarHuerfanas, () => limpiarPegados(base.datos)],
      alSalir: [() => cerrarSesiones({ tope: 4000 }), suyas.encargos.asentar],
      sigueAuditorias: sigue,
    } satisfies Da,
  };
}
