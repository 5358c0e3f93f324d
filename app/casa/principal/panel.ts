// El panel de la auditoría abierta. `tabla` dice de dónde sale cada clave: la de un tema nuevo es un
// renglón ahí, con la fuente que ese tema arma.

import { clavesDeLasFechas } from '../../agenda/fechas/principal/crear.ts';
import type { Mientras } from '../../agenda/mientras/principal/crear.ts';
import { clavesDeLasVisitas } from '../../agenda/visitas/principal/crear.ts';
import type { Copias } from '../../auditorias/copias/principal/crear.ts';
import { LETRERO } from '../../auditorias/ejemplo/comun/panel.ts';
import type { crearFuera } from '../../auditorias/lista/principal/fuera.ts';
import { puerta } from '../../cimientos/carpetas/principal/puerta.ts';
import { ejerciciosDe } from '../../cimientos/nucleo/comun/altas.ts';
import type { Base } from '../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../cimientos/nucleo/principal/estado.ts';
import type { panel } from '../../cimientos/panel/comun/puente.ts';
import { delEjercicio } from '../../cimientos/panel/principal/avance.ts';
import { crearCorridas, paraElPanel } from '../../cimientos/panel/principal/corridas.ts';
import { archivo, deMemoria, desde } from '../../cimientos/panel/principal/fuentes.ts';
import { crearPanel, type Lectores, type Sigue } from '../../cimientos/panel/principal/vuelta.ts';
import type { Respuestas } from '../../cimientos/puente/comun/tabla.ts';
import { claveDelEquipo } from '../../dudas/al_equipo/principal/crear.ts';
import {
  claveDeLasCorrecciones,
  type DelDespacho,
} from '../../dudas/correcciones/principal/clave.ts';
import { clavesDeLosPendientes } from '../../dudas/pendientes/principal/clave.ts';
import { clavesDeLasRespuestas } from '../../dudas/respuestas/principal/crear.ts';
import { clavesDeLasTarjetas } from '../../dudas/tarjetas/principal/crear.ts';
import type { Capacidad } from '../../fila/capacidad/principal/crear.ts';
import { clavesDeLaPreparacion } from '../../fila/preparacion/principal/claves.ts';
import type { Preparaciones } from '../../fila/preparacion/principal/preparacion.ts';
import type { DelDia } from '../../fila/rutina/principal/crear.ts';
import type { Fila } from '../../fila/turnos/principal/crear.ts';
import type { Ligas } from '../../fuentes/ligas/principal/panel.ts';
import { clavesDeLosPapeles } from '../../papeles/lista/principal/crear.ts';
import { claveDeLasMejoras } from '../../papeles/mejoras/principal/crear.ts';
import { PUENTE } from '../comun/puente.ts';

type Piezas = Pick<
  Base,
  'abierta' | 'anotar' | 'estado' | 'programa' | 'registro' | 'foto' | 'vive'
> & {
  fila: Fila['claves'];
  rutina: DelDia['claves'];
  capacidad: Capacidad['claves'];
  copias: Copias['claves'];
  fuera: ReturnType<typeof crearFuera>;
  calificarPedidas: Lectores['calificarPedidas'];
  mientras: Mientras['clave'];
  ligas: Ligas['claveDeLasLigas'];
  despacho: DelDespacho;
  preparaciones: Pick<Preparaciones, 'medidasPreparacion' | 'legajoMb'>;
  /** Lo que cada tema hace cuando el panel cambia. */
  siguen?: readonly Sigue[];
};

export function crearElPanel(piezas: Piezas) {
  const { abierta, anotar, estado, fila, programa, registro, siguen, vive } = piezas;
  const alAcabar = () => elPanel.otraVueltaPronto();

  /** Lo que varias claves usan. */
  const alta = archivo('_control/alta.json', registro.arreglar);
  const ejercicio = desde([alta], suya => ejerciciosDe(suya).at(-1) ?? null);
  const delPlugin = desde(
    [archivo('_control/avance.json', dicho => dicho), ejercicio],
    (dicho, anio) => delEjercicio(dicho, anio),
  );
  const corridas = desde([crearCorridas(vive), ejercicio], (todas, anio) =>
    todas.filter(una => String(una.ejercicio ?? '') === anio),
  );

  const papeles = clavesDeLosPapeles({ anotar, programa, alAcabar, avance: delPlugin });

  const tabla: Lectores = {
    empresa: desde([alta], suya => suya?.empresa ?? null),
    ejercicio,
    ejemplo: desde([alta], suya => (suya?.ejemplo ? LETRERO : null)),
    ...papeles,
    ...clavesDeLasVisitas(delPlugin),
    ...clavesDeLosPendientes(delPlugin, alta, ejercicio),
    ...clavesDeLasFechas({ anotar, programa, alAcabar, avance: delPlugin }),
    ...clavesDeLasTarjetas({ anotar, programa, alAcabar }),
    correcciones: claveDeLasCorrecciones({ ...piezas, alta, ejercicio, alAcabar }),
    ...clavesDeLasRespuestas({ anotar, programa, alAcabar }),
    pedirEquipo: claveDelEquipo({ anotar, programa, alAcabar }),
    ...piezas.copias,
    fuera: piezas.fuera(alta),
    mejoras: claveDeLasMejoras(),
    ligas: piezas.ligas(alta, delPlugin, alAcabar),
    corridas: desde([corridas], todas => paraElPanel(todas)),
    calificarPedidas: piezas.calificarPedidas,
    mientras: piezas.mientras(delPlugin, corridas),
    ...clavesDeLaPreparacion(delPlugin, piezas.preparaciones),
    memoria: deMemoria(fila.memoria),
    memoriaFila: deMemoria(fila.memoriaFila),
    programados: ({ trabajo }) => fila.programados(trabajo),
    tablero: fila.tablero(delPlugin, alAcabar),
    prepGasto: fila.prepGasto,
    ...piezas.rutina,
    ...piezas.capacidad,
  };

  const elPanel = crearPanel({
    abierta,
    puerta,
    lectores: tabla,
    siguen,
    anotar,
    decir: cambios => avisar(estado, PUENTE.alVisor, cambios),
  });

  const respuestas: Respuestas<typeof panel> = { visor: elPanel.datosVisor };
  return {
    ...elPanel,
    respuestas,
    /** El panel de la que se acaba de abrir no espera a la siguiente vuelta. */
    sigue: { enVista: () => void elPanel.vuelta() },
  };
}
