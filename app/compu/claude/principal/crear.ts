// La cuenta de Claude de la persona: conectarla, saber si ya puede recibir datos de clientes y cambiarla.

import { lista } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { salir } from '../../../asistente/sesiones/principal/programa/entrar.ts';
import { trabaja } from '../../../asistente/sesiones/principal/registro/entrada.ts';
import type { Sesiones } from '../../../asistente/sesiones/principal/registro/registro.ts';
import type { LoQueTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { vecesDe } from '../../../fila/turnos/comun/plan/planes.ts';
import type { CarpetaFila } from '../../../fila/turnos/principal/carpeta.ts';
import type { Fila } from '../../../fila/turnos/principal/crear.ts';
import type { CuentaConectada } from '../../../fila/turnos/principal/cuenta_de_claude.ts';
import type { claude } from '../comun/puente.ts';
import { crearCambio } from './cambio.ts';
import { crearConexion } from './conexion.ts';
import type { Instalacion } from './instalar.ts';
import { crearPrivacidad } from './privacidad.ts';

export interface PiezasDeClaude
  extends Pick<
    Base,
    'datos' | 'entorno' | 'escritorio' | 'estado' | 'linux' | 'programa' | 'sistema'
  > {
  fila: Pick<
    Fila,
    | 'conectada'
    | 'escribirCompu'
    | 'leerEstadoClaude'
    | 'olvidarEstadoClaude'
    | 'papelesQueCorren'
    | 'planDeLaCompu'
    | 'planElegidoParaVer'
    | 'vueltaFila'
  >;
  carpeta: Pick<CarpetaFila, 'anotarCuenta' | 'rechazoLaCuenta'>;
  sesiones: {
    asistentes: Pick<Sesiones, 'todas' | 'cerrar' | 'cerrarTodas'>;
    dejarAMedias: () => void;
  };
  /** Las pláticas aparte. */
  platicas: { contesta(): boolean; cerrarPlaticas(): void };
  olvidarLimites: () => void;
  preguntarLimites: () => Promise<unknown>;
  /** Lo que otros temas hacen y tampoco se corta. */
  tambien: () => Pick<LoQueTrabaja, 'leyes' | 'preparando'>;
  prepararLinux: () => Promise<Instalacion>;
  preparandoLinux: () => boolean;
}

export function crearClaude(piezas: PiezasDeClaude) {
  const { datos, entorno, escritorio, fila, sistema } = piezas;
  const { platicas } = piezas;
  const { asistentes } = piezas.sesiones;
  const { leerPrivacidad, respuestas: deLaPrivacidad } = crearPrivacidad({
    datos,
    abrir: escritorio.abrirConSuPrograma,
    conectada: fila.conectada,
    alConfirmar: fila.escribirCompu,
  });

  // Sessions that `trabaja` rejects count neither in `asistente` nor in `aparte`, because both
  // come from the same filtered list. Two working sessions with 2 and 1 live agents give `aparte`
  // 3; an empty list gives 0, the start of the sum. The spread at the end brings in `leyes` and
  // `preparando`, asked again on each call.
  async function loQueTrabaja() {
    const todas = asistentes.todas().filter(trabaja);
    return {
      asistente: todas.some(una => una.ocupada) || platicas.contesta(),
      aparte: todas.reduce((van, { agentes }) => van + agentes.vivos, 0),
      corridas: await fila.papelesQueCorren(),
      ...piezas.tambien(),
    };
  }

  // `...piezas` goes first so that the entries named below win wherever a name coincides.
  const cambio = crearCambio({
    ...piezas,
    // Called without an argument, so from here nobody can ask for a fresh reading; `cuentaLista`
    // is the one that passes `fresco`.
    leerEstadoClaude: () => fila.leerEstadoClaude(),
    rechazada: () => piezas.carpeta.rechazoLaCuenta(),
    leerPrivacidad,
    planElegido: fila.planElegidoParaVer,
    escribirCompu: fila.escribirCompu,
    vueltaFila: fila.vueltaFila,
    trabaja: loQueTrabaja,
    corren: async () => (await fila.papelesQueCorren()).length,
    // `dejarAMedias` has to run before the first session closes. Only the sessions that are
    // working are closed; the idle ones stay open, unlike in `cerrarAsistentes`.
    detenerAsistentes() {
      piezas.sesiones.dejarAMedias();
      // Cerradas, lo que esperaba a que acabaran regresa a la persona: interrumpidas, empezarían con ello.
      for (const una of asistentes.todas())
        if (trabaja(una)) asistentes.cerrar(una.trabajo, { detener: true });
    },
    // Does not wait for the sessions to finish closing, and a failure there is dropped, so the
    // chats are closed in any case.
    cerrarAsistentes() {
      void asistentes.cerrarTodas().catch(() => {});
      platicas.cerrarPlaticas();
    },
    // True when the environment in use names no configuration folder, or names the same one the
    // system's environment already had. A folder that differs from that one gives false.
    esDeLaTerminal() {
      const { CLAUDE_CONFIG_DIR: suya } = entorno();
      return !suya || suya === sistema.entorno.CLAUDE_CONFIG_DIR;
    },
    // `entorno()` is read at the moment of leaving, not when this object is built.
    salir: () => salir(piezas, entorno()),
    olvidar() {
      fila.olvidarEstadoClaude();
      piezas.olvidarLimites();
    },
  });

  const respuestas: Respuestas<typeof claude> = {
    ...crearConexion(piezas),
    ...cambio.respuestas,
    ...deLaPrivacidad,
  };

  // `...cambio` brings its own `respuestas`, so the merged table has to come after it. In the
  // other order the answers for connecting and for privacy would be lost.
  return {
    ...cambio,
    loQueTrabaja,
    leerPrivacidad,
    /** Esta cuenta puede recibir datos de clientes. */
    listaParaClientes: async (suya: CuentaConectada) => lista(suya, await leerPrivacidad()),
    /** Lo mismo, de la que esté conectada; null si no se sabe. */
    async cuentaLista({ fresco }: { fresco: boolean }): Promise<boolean | null> {
      // While the account is on its way out the answer is a plain no, with nothing read and
      // `estado.plan` left as it was.
      if (cambio.vaSaliendo()) return false;
      const suya = await fila.leerEstadoClaude(fresco);
      // La sesión que se va a abrir ya sabe con qué plan trabaja.
      piezas.estado.plan = vecesDe(await fila.planDeLaCompu())?.id ?? null;
      // A missing status passes through as null, which means unknown; false is kept for an account
      // that was read and is not ready.
      return suya && lista(suya, await leerPrivacidad());
    },
    respuestas,
  };
}
