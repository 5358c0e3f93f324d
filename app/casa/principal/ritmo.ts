// El ritmo de la aplicación abierta, completo: lo primero que corre cada tema, lo que se repite y lo
// que se adelanta cuando la compu despierta. Cada tarea decide si tiene algo que hacer.
import type { Marca } from '../../cimientos/nucleo/principal/marca.ts';
import { HORA, MINUTO, type Ritmo, SEGUNDO } from '../../cimientos/nucleo/principal/reloj.ts';
import type { Salida } from '../../cimientos/nucleo/principal/salida.ts';
import type { Temas } from './temas.ts';

export const ritmo = (
  {
    compu,
    paquetes,
    claude,
    nube,
    despacho,
    equipo,
    leyes,
    onedrive,
    limites,
    fila,
    sesiones,
    mientras,
    panel,
    plantillas,
    tiempo,
    versiones,
    versionDeClaude,
    dan,
  }: Temas,
  salida: Salida,
  marca: Marca,
): Ritmo => ({
  // Contado desde que la página cargó.
  alAbrir: [
    [0, panel.vuelta],
    [0, mientras.revisarAusencia],
    [0, sesiones.aclaraciones.limpiarVencidas],
    // Los papeles de la fila arrancan cuidados aunque nadie haya abierto su auditoría.
    [0, sesiones.ponerAlDia],
    // Después, la red se revisa sola: cada 2 minutos, o cada 15 segundos sin internet.
    [3 * SEGUNDO, nube.revisarRed],
    [4 * SEGUNDO, paquetes.revisarPaquetes],
    // Si la ventana apenas se estaba enseñando.
    [3 * SEGUNDO, mientras.revisarAusencia],
    [10 * SEGUNDO, fila.vueltaFila],
    [12 * SEGUNDO, plantillas.revisarPlantillas],
    [12 * SEGUNDO, leyes.compartirMisNormas],
    [15 * SEGUNDO, limites.refrescar],
    [20 * SEGUNDO, leyes.revisarLeyes],
    [25 * SEGUNDO, nube.mandarPendientes],
    [25 * SEGUNDO, compu.revisarPausaAntivirus],
    // Lo que diga la nube dice también cuáles de Claude Code están probadas.
    [
      30 * SEGUNDO,
      () =>
        versiones
          .revisarVersion()
          .catch(() => {})
          .then(() => versionDeClaude.revisarClaudeCode('abrir')),
    ],
    [45 * SEGUNDO, despacho.anunciarAuditorias],
    [2 * MINUTO, plantillas.compartirAprobadas],
    ...dan('ritmo').flatMap(suyo => suyo.alAbrir ?? []),
  ],
  cada: [
    [2 * SEGUNDO, panel.vuelta],
    [10 * SEGUNDO, tiempo.vuelta],
    [5 * SEGUNDO, salida.vigilarDespierta],
    [5 * SEGUNDO, claude.revisarCambio],
    [HORA, leyes.revisarLeyes],
    [HORA, versiones.revisarVersion],
    [HORA, plantillas.compartirAprobadas],
    [6 * HORA, () => versionDeClaude.revisarClaudeCode('cada_6_horas')],
    [MINUTO, versionDeClaude.revisarDeNoche],
    [MINUTO, equipo.carpetasAnotadas],
    [MINUTO, marca.latido],
    [MINUTO, () => nube.ponerReglasEnLaAuditoria()],
    [MINUTO, sesiones.revisarPausas],
    [MINUTO, fila.vueltaFila],
    [3 * MINUTO, equipo.alDia],
    [3 * MINUTO, leyes.compartirMisNormas],
    [MINUTO, mientras.revisarAusencia],
    [10 * MINUTO, onedrive.leer],
    [15 * MINUTO, limites.refrescar],
    [15 * MINUTO, plantillas.revisarPlantillas],
    [6 * HORA, despacho.anunciarAuditorias],
    [6 * HORA, sesiones.aclaraciones.limpiarVencidas],
    ...dan('ritmo').flatMap(suyo => suyo.cada ?? []),
  ],
  alDespertar: [
    [5 * SEGUNDO, nube.revisarRed],
    [30 * SEGUNDO, leyes.revisarLeyes],
    ...dan('ritmo').flatMap(suyo => suyo.alDespertar ?? []),
  ],
});
