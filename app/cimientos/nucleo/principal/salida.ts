// Salir: qué se perdería, cómo se pregunta y en qué orden se apaga todo. También lo que pasa cuando
// la persona abre la aplicación otra vez, y no dejar que la compu se duerma mientras hay trabajo.
import { setTimeout as espera } from 'node:timers/promises';
import type { Escritorio } from '../../../../escritorio/tipos.ts';
import { type Anotar, aparte } from './aparte.ts';
import { SIN_TRABAJO, type TrabajoEnCurso, textoSalida, trabajando } from './despierta.ts';
import type { Estado } from './estado.ts';
import { aLoMas } from './plazo.ts';

/** Lo más que se espera a un paso del cierre: sin ventana a la vista, nadie sabría qué detiene. */
const TOPE_DE_UN_PASO = 20_000;
/** Lo que puede tardar en saberse que la ventana se cerró. */
const CERRANDOSE = 5_000;

interface Piezas {
  escritorio: Pick<Escritorio, 'preguntar' | 'cerrar' | 'mantenerDespierta' | 'reabrirAlAcabar'>;
  estado: Estado;
  mac: boolean;
  /** La aplicación se fotografía: nadie contesta preguntas. */
  foto: boolean;
  /** Lo que cada tema está haciendo ahora. */
  trabajos: () => readonly (() => Partial<TrabajoEnCurso>)[];
  /** Lo que cada tema apaga al salir, en este orden. */
  alSalir: () => readonly (() => unknown)[];
  acabar: () => unknown;
  anotar: Anotar;
}

export type Salida = ReturnType<typeof crearSalida>;

export function crearSalida(piezas: Piezas) {
  const { escritorio, estado, mac, foto, trabajos, alSalir, acabar, anotar } = piezas;
  let preguntando: Promise<boolean> | null = null;
  let apagando = false;
  let reabre = false;
  let despierta = false;

  const trabajoEnCurso = (): TrabajoEnCurso =>
    Object.assign({ ...SIN_TRABAJO }, ...trabajos().map(f => f()));

  async function preguntar(): Promise<boolean> {
    const trabajo = trabajoEnCurso();
    const detalle = textoSalida(trabajo, mac);
    if (detalle === null) return true;
    const boton = await escritorio.preguntar({
      tipo: 'aviso',
      mensaje: trabajo.sinGuardar ? 'Hay algo sin guardar' : 'Varemo sigue trabajando',
      detalle,
      botones: ['Seguir trabajando', 'Salir'],
      porOmision: 0,
      alCerrar: 0,
    });
    return boton === 1;
  }

  /** Contesta si se puede salir; sólo pregunta si algo se perdería, y una vez aunque se pida dos. */
  function confirmarSalida(): Promise<boolean> {
    preguntando ??= preguntar().finally(() => {
      preguntando = null;
    });
    return preguntando;
  }

  async function apagar(): Promise<void> {
    apagando = true;
    ponerDespierta(false);
    for (const paso of alSalir()) await aLoMas(TOPE_DE_UN_PASO, aparte(paso, anotar));
    await aparte(() => escritorio.cerrar(), anotar);
    acabar();
  }

  /** Toda forma de salir acaba aquí. */
  async function salir(): Promise<void> {
    if (apagando) return;
    // Sin haberse visto no hay dónde preguntar: se quedaría abierta sin ventana, y ya no se podría volver a abrir.
    if (!foto && !estado.saliendo && estado.ventanaLista && !(await confirmarSalida())) {
      await estado.ventana?.mostrar();
      return;
    }
    estado.saliendo = true;
    if (!apagando) await apagar();
  }

  async function traerla(): Promise<void> {
    const ventana = estado.ventana ?? estado.abriendo;
    await ventana?.restaurar();
    if (estado.ventanaLista) await ventana?.mostrar();
    await ventana?.enfocar();
  }

  function ponerDespierta(si: boolean): void {
    if (si === despierta) return;
    despierta = si;
    escritorio.mantenerDespierta(si);
  }

  return {
    trabajoEnCurso,
    /** Al salir ahora habría algo que preguntar. */
    sePerderia: () => !estado.saliendo && textoSalida(trabajoEnCurso(), mac) !== null,
    confirmarSalida,
    salir,

    /** Mientras algo trabaje, la compu no se duerme sola. */
    vigilarDespierta(): void {
      estado.ventana?.cuidarCierre();
      ponerDespierta(!estado.saliendo && trabajando(trabajoEnCurso()));
    },

    /** La persona abrió la aplicación otra vez. */
    async otroInicio(): Promise<void> {
      const desde = Date.now();
      while (!estado.saliendo) {
        try {
          return await traerla();
        } catch (error) {
          // Recién cerrada ya no obedece, y todavía no se sabe si la aplicación se va.
          if (Date.now() - desde > CERRANDOSE) throw error;
          await espera(5);
        }
      }
      // Su segunda apertura no se pierde. Al actualizarse, la nueva la abre el instalador.
      if (!reabre && estado.motivoSalida !== 'actualizacion') escritorio.reabrirAlAcabar();
      reabre = true;
    },
  };
}
