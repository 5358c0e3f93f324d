import { version } from '../../../../package.json';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Sellos } from '../../../cimientos/sellos/principal/tema.ts';
import type { Rango } from '../../../compu/claude/comun/version/rango.ts';
import type { Capacidad } from '../../../fila/capacidad/principal/crear.ts';
import type { Ajustes } from '../../../fila/turnos/principal/ajustes.ts';
import type { CarpetaFila } from '../../../fila/turnos/principal/carpeta.ts';
import { crearAvisoAlEquipo } from './aviso.ts';
import { ejemplo } from './ejemplo.ts';
import { crearInformar, crearSiCambiaLaFila } from './informar.ts';
import { crearTablero } from './tablero.ts';

interface Necesita {
  actualizar: { laMasNueva(): string | null; versionFijada(): object | null };
  base: Base;
  nube: Nube;
  capacidad: Pick<Capacidad, 'firma'>;
  copiasDelDespacho: { atenderAviso(dicho: unknown): Promise<void> };
  claude: { versionDeClaude(): string | null; rangoClaude(): Rango | null };
  entreCompus: { refrescar(): Promise<unknown> };
  fila: {
    ajustes: Ajustes;
    carpeta: Pick<CarpetaFila, 'corriendoEnLaFila' | 'hayFila'>;
    contestan(): Promise<readonly string[]>;
  };
  sellos: Pick<Sellos, 'persona'>;
}

export function reparto(casa: Necesita) {
  const { base, nube, fila } = casa;
  const noche = async () => (await fila.ajustes.leer().catch(() => null))?.noche === true;
  async function faltaUna(): Promise<boolean> {
    const { recientes } = base.registro.leerRegistro();
    const seLeen = await base.trabajos();
    const fuera = recientes.filter(una => !seLeen.includes(una));
    return (await Promise.all(fuera.map(base.registro.sigueAhi))).includes(false);
  }
  const vueltaEquipo = crearInformar({
    ...base,
    faltaUna,
    noche,
    version,
    trabajos: fila.contestan,
    conocidas: () => (base.registro.seLee() ? base.registro.leerRegistro().recientes : null),
    hayFila: fila.carpeta.hayFila,
    hayNube: async () => (await nube.configNube()) !== null,
    versionDeClaude: () => casa.claude.versionDeClaude(),
    firmaDeCapacidad: () => casa.capacidad.firma(),
    // Lo que falle ahí no deja a la nube sin saber de los papeles de esta compu.
    alContestar: dicho => aparte(() => casa.copiasDelDespacho.atenderAviso(dicho), base.anotar),
  });
  // Lo que se decidió de lejos mientras no había conexión no espera a la vuelta de siempre.
  if (!base.foto) nube.alVolverLaConexion(vueltaEquipo, SEGUNDO);
  const siCambiaLaFila = crearSiCambiaLaFila(fila.carpeta.corriendoEnLaFila, vueltaEquipo);
  return {
    vueltaEquipo,
    da: {
      respuestas: {
        ...crearTablero({
          ...base,
          nube,
          faltaUna,
          noche,
          version,
          trabajos: fila.contestan,
          persona: casa.sellos.persona,
          ultima: () => casa.actualizar.laMasNueva(),
          fijada: () => casa.actualizar.versionFijada() !== null,
          rangoClaude: () => casa.claude.rangoClaude(),
          alRepartir: () => casa.entreCompus.refrescar(),
        }),
        ...crearAvisoAlEquipo(base),
      },
      ejemplo,
      // Una nube lenta no detiene a los papeles.
      pasosDeLaFila: [() => void aparte(siCambiaLaFila, base.anotar)],
      ...(!base.foto && {
        ritmo: {
          alAbrir: [[10 * SEGUNDO, vueltaEquipo]],
          cada: [[3 * MINUTO, vueltaEquipo]],
        },
      }),
    } satisfies Da,
  };
}
