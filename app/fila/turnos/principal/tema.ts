import { join } from 'node:path';
import type { SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import { aceptoLaCuenta } from '../../../asistente/sesiones/comun/fallas.ts';
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { estado, uso } from '../../../asistente/sesiones/principal/programa/claude.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da, Todos } from '../../../cimientos/nucleo/principal/tema.ts';
import { deMemoria, type Fuente } from '../../../cimientos/panel/principal/fuentes.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { EnQueVa } from '../../preparacion/comun/medidas.ts';
import type { DelDia } from '../../rutina/principal/crear.ts';
import type { ScheduledRequestView } from '../comun/programados/registro.ts';
import { fila as tabla } from '../comun/puente.ts';
import type { Asiento } from './ajustes.ts';
import { crearCarpetaFila } from './carpeta.ts';
import type { DeOtrosTemas } from './compu.ts';
import { crearFila } from './crear.ts';
import type { CuentaConectada } from './cuenta_de_claude.ts';
import { ejemplo } from './ejemplo.ts';
import { crearLimites } from './limites.ts';

interface Necesita {
  base: Base;
  todos: Todos;
  nube: Nube;
  panel: ElPanel;
  actualizar: { filaRetenida(): boolean };
  auditorias: { listaAuditorias(): Promise<ListaDeAuditorias> };
  claude: {
    listaParaClientes(suya: CuentaConectada): Promise<boolean>;
    cambiaDeCuenta(): boolean;
  };
  copias: { copiaInicialDe(trabajo: string): Promise<unknown> };
  fechas: { calendario: Fuente<Readonly<Record<string, unknown>> | null> };
  gente: { mandarMiLugar(asiento: Asiento): Promise<boolean> };
  preparacion: { prepDe(trabajo: string): Promise<EnQueVa | null> };
  rutina: Pick<DelDia, 'leer'>;
  sesiones: Pick<SesionesDeLaApp, 'decirle' | 'trabaja' | 'encargos'>;
}

const NINGUNO: ScheduledRequestView[] = [];

export function fila(casa: Necesita) {
  const { base, panel } = casa;
  const carpeta = crearCarpetaFila(base);
  const limites = crearLimites({
    copia: carpeta,
    archivo: join(base.datos, 'limites.json'),
    preguntar: () => uso(base, base.entorno()),
    decir: vista => avisar(base.estado, tabla.alLimites, vista),
  });
  const { respuestas, claves, vueltaFila, trabajo, contarPapeles, ...paraVecinos } = crearFila({
    ...base,
    carpeta,
    nube: casa.nube,
    limites: () => limites.paraPanel(limites.leerLimites()),
    leerLimites: limites.leerLimites,
    auditorias: () => casa.auditorias.listaAuditorias(),
    asistentes: {
      decirle: (...que) => casa.sesiones.decirle(...que),
      trabaja: trabajo => casa.sesiones.trabaja(trabajo),
      encargos: () => casa.sesiones.encargos,
    },
    prepDe: trabajo => casa.preparacion.prepDe(trabajo),
    copiaInicialDe: trabajo => casa.copias.copiaInicialDe(trabajo),
    deOtros: {
      rutina: () => casa.rutina.leer(),
      listaParaClientes: (suya: CuentaConectada) => casa.claude.listaParaClientes(suya),
      cambiaDeCuenta: () => casa.claude.cambiaDeCuenta(),
      // Al ponerse al día, los papeles esperan a la versión nueva.
      seActualiza: () => casa.actualizar.filaRetenida(),
    } satisfies Record<Exclude<keyof DeOtrosTemas, 'preparacion'>, unknown>,
    mandarAsiento: asiento => casa.gente.mandarMiLugar(asiento),
    // Con otra cuenta, los papeles y lo que se califica arrancarían con lo que es de la persona.
    pasos: () => [limites.enCamino, ...casa.todos.dan('pasosDeLaFila').flat()],
    preguntarCuenta: () => estado(base, base.entorno()),
  });
  const programados = deMemoria(claves.programados);
  /** Los papeles de la fila gastan aparte, y lo que Claude les dice del límite no llega aquí. */
  const refrescarLimites = async () =>
    (await carpeta.hayFila()) ? limites.limitesAhora(10 * MINUTO) : limites.refrescar();
  return {
    ...paraVecinos,
    vueltaFila,
    carpeta,
    limites,
    /** Claude Code dijo cuánto lleva la cuenta. En las fotos, el límite es el del ejemplo. */
    alLimite: (ev: SessionEvent, abierta: number) =>
      base.foto ? null : limites.anotarLimites(ev, abierta),
    /** Lo que Claude contestó dice si aceptó la cuenta: los papeles la esperan, o dejan de esperarla. */
    async alContestar(ev: SessionEvent): Promise<void> {
      const acepto = aceptoLaCuenta(ev);
      if (acepto !== null && !base.foto) await carpeta.anotarCuenta(acepto);
    },
    da: {
      respuestas: { ...respuestas, ...limites.respuestas },
      ejemplo,
      claves: {
        memoria: deMemoria(claves.memoria),
        memoriaFila: deMemoria(claves.memoriaFila),
        programados: async vuelta => {
          // Casi nunca hay ninguno, y eso se sabe junto con lo demás.
          const hay = await vuelta.puerta.listar(carpeta.ruta('programados')).catch(() => null);
          return hay?.length === 0 ? NINGUNO : programados(vuelta);
        },
        tablero: claves.tablero({
          avance: panel.fuentes.avance,
          calendario: vuelta => casa.fechas.calendario(vuelta),
          alAcabar: panel.otraVueltaPronto,
        }),
        prepGasto: deMemoria(claves.prepGasto),
      },
      trabajo,
      ritmo: {
        alAbrir: [
          [0, contarPapeles],
          [10 * SEGUNDO, vueltaFila],
          [15 * SEGUNDO, limites.refrescar],
        ],
        cada: [
          [5 * SEGUNDO, contarPapeles],
          [MINUTO, vueltaFila],
          [15 * MINUTO, refrescarLimites],
        ],
        // Lo de anoche ya se pudo renovar.
        alDespertar: [[15 * SEGUNDO, limites.refrescar]],
      },
    } satisfies Da,
  };
}
