// El panel de la auditoría abierta. `tabla` dice de dónde sale cada clave: la de un tema nuevo es un
// renglón ahí, con la fuente que ese tema arma.
import { LETRERO } from '../../comun/ejemplo/panel.ts';
import { ejerciciosDe } from '../../comun/nucleo/altas.ts';
import type { panel } from '../../comun/panel/puente.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import { PUENTE } from '../../comun/puente.ts';
import { claveDelEquipo } from '../al_equipo/crear.ts';
import type { crearFuera } from '../auditorias/fuera.ts';
import type { Base } from '../base.ts';
import type { Capacidad } from '../capacidad/crear.ts';
import { puerta } from '../carpetas/puerta.ts';
import type { Copias } from '../copias/crear.ts';
import { claveDeLasCorrecciones, type DelDespacho } from '../correcciones/clave.ts';
import { clavesDeLasFechas } from '../fechas/crear.ts';
import type { Fila } from '../fila/crear.ts';
import type { Ligas } from '../ligas/panel.ts';
import { claveDeLasMejoras } from '../mejoras/crear.ts';
import type { Mientras } from '../mientras/crear.ts';
import { avisar } from '../nucleo/estado.ts';
import { clavesDeLosPapeles } from '../papeles/crear.ts';
import { clavesDeLosPendientes } from '../pendientes/clave.ts';
import { clavesDeLasRespuestas } from '../respuestas/crear.ts';
import type { DelDia } from '../rutina/crear.ts';
import { clavesDeLaPreparacion } from '../sesiones/preparacion/claves.ts';
import type { Preparaciones } from '../sesiones/preparacion/preparacion.ts';
import { clavesDeLasTarjetas } from '../tarjetas/crear.ts';
import { clavesDeLasVisitas } from '../visitas/crear.ts';
import { delEjercicio } from './avance.ts';
import { crearCorridas, paraElPanel } from './corridas.ts';
import { archivo, deMemoria, desde } from './fuentes.ts';
import { crearPanel, type Lectores, type Sigue } from './vuelta.ts';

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
