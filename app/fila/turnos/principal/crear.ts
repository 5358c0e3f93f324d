// La fila de papeles de esta compu, del lado de la aplicación. Quien arranca los papeles es el programa
// de la fila: aquí se le dice cómo está la compu, se le despacha cada minuto y se cuenta lo que espera.

import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/principal/programa/claude.ts';
import type { Encargos } from '../../../asistente/sesiones/principal/registro/encargos.ts';
import { enDuda } from '../../../cimientos/nube/comun/conexion.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { ListaDeAuditorias } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { EnQueVa } from '../../preparacion/comun/medidas.ts';
import { crearPreparaciones } from '../../preparacion/principal/preparaciones.ts';
import { crearTablero } from '../../tablero/principal/tablero.ts';
import { vecesDe } from '../comun/plan/planes.ts';
import { fila as tabla } from '../comun/puente.ts';
import type { LimitsRecord, LimitsView } from '../comun/registros.ts';
import { crearAbiertas } from './abiertas/leer.ts';
import { type Asiento, crearAjustes } from './ajustes.ts';
import { crearArrancar } from './arrancar.ts';
import type { CarpetaFila } from './carpeta.ts';
import { crearCompu, type DeOtrosTemas } from './compu.ts';
import { crearCorren } from './corren.ts';
import { crearCuenta } from './cuenta_de_claude.ts';
import { crearEnergia } from './energia/energia.ts';
import { crearRedDeAhora } from './energia/red.ts';
import { crearMemoria } from './memoria.ts';
import { crearPlan } from './plan.ts';
import { crearProgramados } from './programados.ts';
import { crearTrabajos, lasQueContestan } from './trabajos.ts';
import { crearVuelta } from './vuelta.ts';

type DeLaBase = Pick<
  Base,
  | 'abierta'
  | 'conocida'
  | 'anotar'
  | 'datos'
  | 'escritorio'
  | 'estado'
  | 'foto'
  | 'linux'
  | 'mac'
  | 'notificar'
  | 'programa'
  | 'registro'
  | 'sistema'
  | 'vive'
>;

interface Piezas extends DeLaBase {
  carpeta: CarpetaFila;
  nube: Pick<
    Nube,
    | 'conexion'
    | 'revisarRed'
    | 'alCambiarLaRed'
    | 'alVolverLaConexion'
    | 'alLeerCuenta'
    | 'olvidarYo'
    | 'ultimaCuenta'
  >;
  /** Las auditorías de esta compu, por nombre de empresa. */
  auditorias: () => Promise<ListaDeAuditorias>;
  limites: () => LimitsView | null;
  leerLimites: (() => LimitsRecord | null) | null;
  /** Cómo va la preparación de una auditoría. */
  prepDe: ((trabajo: string) => Promise<EnQueVa | null>) | null;
  /** Claude Code dice si hay cuenta, y cuál. */
  preguntarCuenta: () => Promise<ClaudeCodeStatus | null>;
  deOtros: DeOtrosTemas;
  /** Los asistentes de las auditorías, aunque no se vean. */
  asistentes: Pick<SesionesDeLaApp, 'decirle' | 'trabaja'> & {
    encargos: () => Pick<Encargos, 'anotar' | 'asentar' | 'sePidio'>;
  };
  /** La primera copia de la carpeta del cliente de esa auditoría todavía no acaba. */
  copiaInicialDe: ((trabajo: string) => Promise<unknown>) | null;
  /** Lo que otros temas revisan con cada vuelta, antes de despachar. */
  pasos: () => readonly (() => unknown)[];
  mandarAsiento: ((asiento: Asiento) => Promise<boolean>) | null;
  ahora?: () => number;
}

export type Fila = ReturnType<typeof crearFila>;

export function crearFila(piezas: Piezas) {
  const { abierta, anotar, carpeta, datos, escritorio, estado, linux, nube, programa } = piezas;
  const { sistema, notificar, deOtros, pasos, ahora = Date.now } = piezas;
  const ajustes = crearAjustes(datos);
  const cuenta = crearCuenta({ preguntar: piezas.preguntarCuenta, ahora });

  const trabajos = crearTrabajos({ ...piezas, ahora });
  const contestan = lasQueContestan(trabajos);

  const plan = crearPlan({
    ajustes,
    cuenta,
    programa,
    trabajos: contestan,
    limites: piezas.limites,
    alCambiar: () => escribirCompu(),
    olvidarYo: nube.olvidarYo,
    mandarAsiento: piezas.mandarAsiento,
  });

  const preparaciones = crearPreparaciones({
    datos,
    ahora,
    registro: piezas.registro,
    leerLimites: piezas.leerLimites ?? (() => null),
    prepDe: piezas.prepDe ?? (async () => null),
    trabaja: piezas.asistentes.trabaja,
    async veces() {
      const suyo = vecesDe(await plan.planDeLaCompu());
      return suyo && !suyo.supuesto ? suyo.veces : null;
    },
  });

  const energia = crearEnergia({
    datos,
    mac: piezas.mac,
    redDeAhora: crearRedDeAhora(sistema, ahora),
    hayPapeles: async () => (await trabajos()).length > 0,
    hayVentana: () => estado.ventana !== null && !estado.ventana.destruida,
    decir: pregunta => avisar(estado, tabla.alEnergia, pregunta),
    notificar,
    alCambiar: () => escribirCompu(),
  });

  const sinAcceso = () => nube.ultimaCuenta()?.sinAcceso === true;

  const { escribirCompu } = crearCompu({
    sistema,
    linux,
    carpeta,
    ajustes,
    cuenta,
    planDeLaCompu: plan.planDeLaCompu,
    alSaberPlan(id) {
      estado.plan = id;
    },
    segundosSinUso: escritorio.segundosSinUso,
    trabajos: contestan,
    freno: energia.freno,
    sinInternet: () => nube.conexion().sinInternet,
    sinAcceso,
    deOtros: { preparacion: preparaciones.preparacionMedida, ...deOtros },
    alCambiarLoQueDetiene: () => vueltaFila(),
    ahora,
  });

  const memoria = crearMemoria({
    sistema,
    abiertas: crearAbiertas(sistema, ahora),
    notificar,
    ahora,
  });

  const programados = crearProgramados({
    carpeta,
    linux,
    programa,
    abierta,
    anotar,
    ahora,
    vive: piezas.vive,
    conocidas: () => piezas.registro.leerRegistro().recientes,
    ejercicioEnVista: trabajo => piezas.registro.ejercicioEnVista(trabajo),
    ...piezas.asistentes,
    copiaInicialDe: piezas.copiaInicialDe ?? (async () => null),
    sinAcceso,
  });

  const vueltaFila = crearVuelta({
    // Sin saber de la cuenta no se despacha: la fila arrancaría papeles que no tienen con quién correr.
    pasos: () => [
      () => cuenta.leerEstadoClaude(),
      // Abrir un asistente tarda: no se espera.
      () => void programados.revisarProgramados().catch(() => {}),
      ...pasos(),
      energia.revisarEnergia,
      preparaciones.medirPreparaciones,
      // Recién abierta, la fila arrancaría sin internet lo que lo esperaba.
      async () => {
        while (enDuda(nube.conexion())) await nube.revisarRed();
      },
    ],
    carpeta,
    escribirCompu,
    programa,
    alDespachar: memoria.revisarEsperaMemoria,
    anotar,
  });

  // Al fotografiarse no hay fila: nadie le escribe ni la despacha.
  if (!piezas.foto) {
    nube.alCambiarLaRed(escribirCompu);
    nube.alVolverLaConexion(vueltaFila);
    // A la persona le pudieron quitar el acceso, o ya lo recuperó.
    nube.alLeerCuenta(escribirCompu);
    nube.alLeerCuenta(plan.adoptarLugar);
  }

  const respuestas: Omit<Respuestas<typeof tabla>, 'limites'> = {
    ...crearArrancar({ ...piezas, alArrancar: memoria.yaArranco }),
    ...memoria.respuestas,
    ...plan.respuestas,
    ...energia.respuestas,
    ...programados.respuestas,
  };

  return {
    ...plan,
    ...cuenta,
    ...programados,
    ...crearCorren({ ...piezas, alCortarse: vueltaFila }),
    ajustes,
    trabajos,
    contestan,
    avisos: memoria.avisos,
    escribirCompu,
    vueltaFila,
    /** A los asistentes se les puede pedir algo: Claude tiene límite, y a la persona no le quitaron el acceso. */
    sePuedePedir(): boolean {
      const { semana, cinco } = piezas.limites() ?? {};
      return !sinAcceso() && ![semana, cinco].some(ventana => (ventana?.pct ?? 0) >= 100);
    },
    /** Lo que el panel enseña de la fila. */
    claves: {
      ...memoria.claves,
      programados: programados.programadosDe,
      prepGasto: preparaciones.prepGasto,
      tablero: crearTablero({
        programa,
        trabajos: contestan,
        plan: plan.planParaElVisor,
        planDicho: () => estado.plan,
      }),
    },
    respuestas,
  };
}
