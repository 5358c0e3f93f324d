/*
 * Connects the diagnostic to the modules it depends on, turning what they offer into the pieces
 * crearDiagnostico asks for. Of what comes back, the answers to the page go out under `da`
 * together with their sample version, and the remaining functions are handed to neighbouring
 * modules.
 */
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { estado } from '../../../asistente/sesiones/principal/programa/claude.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { BackupView } from '../../respaldos/comun/registros.ts';
import { crearDiagnostico } from './crear.ts';
import type { PiezasDeDatos } from './datos.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  auditorias: {
    /** `vale`: qué tan viejo puede ser lo que se sabe. */
    delDespacho(como: { vale: number }): ReturnType<PiezasDeDatos['delDespacho']>;
    seSupoDelDespacho(): boolean;
  };
  base: Base;
  compu: Pick<PiezasDeDatos, 'revisarEstaCompu'>;
  linuxPorPreparar: Pick<PiezasDeDatos, 'preparandoLinux'>;
  nube: Nube;
  respaldos: { vistaRespaldo(): Promise<BackupView> };
}

export function diagnostico(casa: Necesita) {
  const { base, compu, linuxPorPreparar, nube, respaldos } = casa;
  // The functions taken from other modules are wrapped in arrows, so each is looked up on its
  // owner and called as its method only when a diagnostic needs it.
  const { respuestas, ...paraVecinos } = crearDiagnostico({
    ...base,
    nube,
    // Lo que esperaba internet sale en cuanto vuelve: con la falla de hace un momento no se sabría de nadie.
    delDespacho: () =>
      casa.auditorias.delDespacho({ vale: casa.auditorias.seSupoDelDespacho() ? HORA : 0 }),
    // The environment is requested again on each call, not kept from startup.
    estadoDeClaude: (): Promise<ClaudeCodeStatus | null> => estado(base, base.entorno()),
    revisarEstaCompu: () => compu.revisarEstaCompu(),
    preparandoLinux: () => linuxPorPreparar.preparandoLinux(),
    vistaRespaldo: () => respaldos.vistaRespaldo(),
  });
  // `satisfies` checks the shape against Da while keeping the more precise type for whoever
  // receives it.
  return { ...paraVecinos, da: { respuestas, ejemplo } satisfies Da };
}
