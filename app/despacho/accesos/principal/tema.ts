/*
 * Connects the record of openings to the rest of the app. An audit coming into view is noted in
 * the queue, and the queue goes out on reconnecting, after an announcement, shortly after starting
 * and every ten minutes. When what is seen may have changed, `avisar` tells the screens. With
 * `base.foto` none of those automatic triggers is set up.
 */
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { prendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { accesos as tabla } from '../comun/puente.ts';
import { crearAccesos, type Piezas } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  nube: Nube;
  auditorias: { anunciarAuditorias(): Promise<unknown> };
  encargados: Pick<Piezas, 'auditoriasParaEquipos'>;
}

export function accesos(casa: Necesita) {
  const { base, nube } = casa;
  const { anotarAcceso, anotarAperturaLocal, mandarAccesos, ...suyos } = crearAccesos({
    datos: base.datos,
    nube,
    leerAlta: base.registro.leerAlta,
    // Asked on each use, so switching it off takes effect without building anything again.
    prendido: () => prendido(base.sistema.recursos, 'accesos'),
    anunciar: () => casa.auditorias.anunciarAuditorias(),
    auditoriasParaEquipos: () => casa.encargados.auditoriasParaEquipos(),
    alCambiar: () => avisar(base.estado, tabla.alAccesos),
  });
  // All these triggers can coincide: `mandarAccesos` joins a send already under way.
  if (!base.foto) nube.alVolverLaConexion(mandarAccesos, SEGUNDO);
  return {
    anotarAcceso,
    mandarAccesos,
    alAnunciar: suyos.alAnunciar,
    olvidarCola: suyos.olvidarCola,
    da: {
      respuestas: suyos.respuestas,
      ejemplo,
      ...(!base.foto && {
        ritmo: {
          // Al arrancar, Linux todavía no dice de qué despacho es esta compu: la abierta se anota otra vez.
          alAbrir: [
            [6 * SEGUNDO, () => anotarAperturaLocal(base.abierta()).then(mandarAccesos)],
          ] as const,
          cada: [[10 * MINUTO, mandarAccesos]] as const,
        },
        sigueAuditorias: { enVista: anotarAperturaLocal },
      }),
    } satisfies Da,
  };
}
