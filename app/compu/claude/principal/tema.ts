/*
 * Joins the account half and the version half of Claude Code into one theme. Both are built on the
 * same `base`, and their answers are merged into the single table under `da`, next to the sample
 * answers and the timings. What other themes may call is returned beside `da`. The timings drive
 * the checks: one shortly after opening, the rest at fixed intervals, and on exit any sign-in
 * under way is cancelled.
 */
import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { cancelarEntrar } from '../../../asistente/sesiones/principal/programa/entrar.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { HORA, MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { CarpetaFila } from '../../../fila/turnos/principal/carpeta.ts';
import type { Limites } from '../../../fila/turnos/principal/limites.ts';
import { crearClaude, type PiezasDeClaude } from './crear.ts';
import { crearEjemplo } from './ejemplo.ts';
import type { Instalacion } from './instalar.ts';
import { crearVersionDeClaude } from './version/crear.ts';

interface Necesita {
  base: Base;
  actualizar: { versionNube(): unknown; revisarVersion(): Promise<unknown> };
  fila: PiezasDeClaude['fila'] & { carpeta: CarpetaFila; limites: Limites };
  leyes: { bajando(): boolean };
  linuxPorPreparar: { preparandoLinux(): boolean; enVezDeInstalar(): Promise<Instalacion> };
  platicas: PiezasDeClaude['platicas'];
  sesiones: Pick<SesionesDeLaApp, 'asistentes' | 'dejarAMedias'>;
}

export function claude(casa: Necesita) {
  const { base, fila, linuxPorPreparar, platicas, sesiones } = casa;
  // `respuestas` and `revisarCambio` are taken out here so they don't reach the neighbours: the
  // first goes out merged under `da`, the second only runs on the clock.
  const { respuestas, revisarCambio, ...paraVecinos } = crearClaude({
    ...base,
    fila,
    sesiones,
    platicas,
    carpeta: fila.carpeta,
    olvidarLimites: fila.limites.olvidarLimites,
    preguntarLimites: fila.limites.refrescar,
    // A function and not a fixed object, because both values change while the application runs and
    // must be read when somebody asks.
    tambien: () => ({
      preparando: linuxPorPreparar.preparandoLinux(),
      leyes: casa.leyes.bajando(),
    }),
    prepararLinux: linuxPorPreparar.enVezDeInstalar,
    preparandoLinux: linuxPorPreparar.preparandoLinux,
  });
  const suVersion = crearVersionDeClaude({
    ...base,
    // Looked up on each call, so a check sees what the cloud last answered, not what was known at
    // start-up.
    versionNube: () => casa.actualizar.versionNube(),
  });
  const { revisarClaudeCode, revisarDeNoche } = suVersion;
  return {
    ...paraVecinos,
    /** Con qué cuenta se está, en una frase. */
    async describirCuenta() {
      // Uses the same answer the window gets. An answer without `texto` gives null.
      const suya = await respuestas.cuentaClaude();
      return 'texto' in suya ? suya.texto : null;
    },
    probarClaude: suVersion.probarClaude,
    versionDeClaude: suVersion.versionDeClaude,
    rangoClaude: suVersion.rangoClaude,
    da: {
      respuestas: { ...respuestas, ...suVersion.respuestas },
      ejemplo: crearEjemplo(base.estado),
      ritmo: {
        alAbrir: [
          [
            30 * SEGUNDO,
            async () => {
              // Lo que diga la nube dice también cuáles de Claude Code están probadas.
              await casa.actualizar.revisarVersion().catch(() => {});
              // Waits for the query above even when it fails; then it goes by whatever
              // `versionNube` returns at that point.
              await revisarClaudeCode('abrir');
            },
          ],
        ],
        cada: [
          [5 * SEGUNDO, revisarCambio],
          [MINUTO, revisarDeNoche],
          [6 * HORA, () => revisarClaudeCode('cada_6_horas')],
        ],
      },
      alSalir: [cancelarEntrar],
    } satisfies Da,
  };
}
