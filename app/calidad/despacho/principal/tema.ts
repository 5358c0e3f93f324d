import { join } from 'node:path';
import { version } from '../../../../package.json';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { leerJsonYa } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { prendido } from '../../../cimientos/nucleo/principal/candados.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { crearGuardarAparte } from '../../../cimientos/panel/principal/guardar.ts';
import type { FirmQualityChange } from '../comun/puente.ts';
import { crearCalidad, mandar } from './crear.ts';
import { ejemplo, foto } from './ejemplo/contestar.ts';
import { crearInspeccion } from './inspeccion.ts';
import type { Conocida } from './nombres.ts';

interface Necesita {
  base: Base;
  nube: Pick<Nube, 'completarCuenta' | 'configNube' | 'mandarEscrito' | 'yoEnElDespacho'>;
  independencia: { cambioLaIndependencia(): void };
  encargados: { auditoriasParaEquipos(): Promise<readonly Conocida[]> };
  copiasDelDespacho: { carpeta(): string; bajarVistas(forzar: boolean): Promise<unknown> };
  tutor: { mandarTutor(trabajo: string): Promise<void> };
}

/** La del plugin, que es lo que se aprueba. */
function versionDelPlugin(recursos: string): string {
  const dicho = leerJsonYa(join(recursos, 'plugin', '.claude-plugin', 'plugin.json'));
  return esRegistro(dicho) && typeof dicho.version === 'string' ? dicho.version : version;
}

export function calidad(casa: Necesita) {
  const { base, nube } = casa;
  if (base.foto)
    nube.completarCuenta(vista => {
      if (!vista.error) vista.calidadEspera = foto.espera && { ...foto.espera };
    });
  const { recursos } = base.sistema;
  const respuestas = crearCalidad({
    configNube: nube.configNube,
    mandarEscrito: nube.mandarEscrito,
    conocidas: () => casa.encargados.auditoriasParaEquipos(),
    hayTutor: () => prendido(recursos, 'tutor'),
    version: () => versionDelPlugin(recursos),
    mandarTutor() {
      const trabajo = base.abierta();
      if (trabajo) void casa.tutor.mandarTutor(trabajo);
    },
    cambioLaIndependencia: () => casa.independencia.cambioLaIndependencia(),
    guardar: crearGuardarAparte(base),
    inspeccionar: crearInspeccion({
      ...base,
      configNube: nube.configNube,
      yo: nube.yoEnElDespacho,
      copias: () => casa.copiasDelDespacho.carpeta(),
      traerCopias: () => casa.copiasDelDespacho.bajarVistas(true),
    }),
  });
  return {
    /** Lo que otro tema anota ahí por la persona. */
    mandarACalidad: async (cambio: FirmQualityChange) => ({
      ok: 'ok' in (await mandar(await nube.configNube(), cambio, nube.mandarEscrito)),
    }),
    da: { respuestas, ejemplo: ejemplo(base.programa) } satisfies Da,
  };
}
