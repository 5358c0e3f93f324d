// El ritmo de la aplicación abierta, completo: lo primero que corre cada tema, lo que se repite y lo
// que se adelanta cuando la compu despierta. Cada tarea decide si tiene algo que hacer.
import type { Marca } from '../../cimientos/nucleo/principal/marca.ts';
import type { Ritmo } from '../../cimientos/nucleo/principal/reloj.ts';
import type { Salida } from '../../cimientos/nucleo/principal/salida.ts';
import type { Temas } from './temas.ts';

const SEGUNDO = 1000;
const MINUTO = 60 * SEGUNDO;
const HORA = 60 * MINUTO;

export const ritmo = (
  {
    compu,
    paquetes,
    claude,
    copias,
    nube,
    despacho,
    equipo,
    leyes,
    onedrive,
    limites,
    fila,
    rutina,
    sesiones,
    mientras,
    panel,
    plantillas,
    tiempo,
    versiones,
    versionDeClaude,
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
    [8 * SEGUNDO, rutina.revisarRutina],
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
  ],
  cada: [
    [2 * SEGUNDO, panel.vuelta],
    [10 * SEGUNDO, tiempo.vuelta],
    [15 * SEGUNDO, copias.retomar],
    [5 * SEGUNDO, salida.vigilarDespierta],
    [5 * SEGUNDO, claude.revisarCambio],
    [HORA, leyes.revisarLeyes],
    [HORA, versiones.revisarVersion],
    [HORA, plantillas.compartirAprobadas],
    [6 * HORA, () => versionDeClaude.revisarClaudeCode('cada_6_horas')],
    [MINUTO, versionDeClaude.revisarDeNoche],
    [MINUTO, copias.vigilarCopiasSolas],
    [MINUTO, equipo.carpetasAnotadas],
    [MINUTO, marca.latido],
    [MINUTO, () => nube.ponerReglasEnLaAuditoria()],
    [MINUTO, sesiones.revisarPausas],
    [MINUTO, fila.vueltaFila],
    [3 * MINUTO, equipo.alDia],
    [3 * MINUTO, leyes.compartirMisNormas],
    [MINUTO, mientras.revisarAusencia],
    [10 * MINUTO, onedrive.leer],
    [MINUTO, rutina.revisarRutina],
    [15 * MINUTO, limites.refrescar],
    [15 * MINUTO, plantillas.revisarPlantillas],
    [6 * HORA, despacho.anunciarAuditorias],
    [6 * HORA, sesiones.aclaraciones.limpiarVencidas],
  ],
  alDespertar: [
    [5 * SEGUNDO, nube.revisarRed],
    [15 * SEGUNDO, rutina.revisarRutina],
    [30 * SEGUNDO, leyes.revisarLeyes],
  ],
});
