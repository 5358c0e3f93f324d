// Lleva y trae los libros del despacho entre sus compus, cada tantos minutos y al subir uno.

import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { entreCompusPrendido } from '../../../cimientos/nucleo/principal/candados.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import { alcanzables, crearCompartir } from './compartir.ts';
import type { Mias } from './mias.ts';

const VALE = 10 * 60_000;
const NADA_MAS_AQUI = 'Se quedan sólo en esta compu:';

export interface PiezasDelDespacho
  extends Pick<Base, 'anotar' | 'foto' | 'linux' | 'programa' | 'registro' | 'sistema'> {
  hayNube: () => Promise<boolean>;
  puerta: Puerta;
  mias: Mias;
  /** Cambió algo que se ve en «Mis normas». */
  alCambiar: () => unknown;
}

/** Las de todos los ejercicios de una auditoría. */
const equiposDe = ({ alta }: { alta: Alta }): string[] =>
  Object.values(alta.ejercicios ?? {}).flatMap(ejercicio => ejercicio?.carpetas?.equipo ?? []);

export function crearDelDespacho(piezas: PiezasDelDespacho) {
  const { anotar, linux, mias, programa, puerta, registro, sistema } = piezas;
  const windows = sistema.plataforma === 'win32';
  const { compartir, recogerDeAntes } = crearCompartir(mias, puerta);

  /** Si hay una carpeta que otras compus ven; null mientras no se sabe. */
  let lugar: { hay: boolean; enLinux: boolean } | null = null;
  let recordado = { de: '', cuando: 0, carpetas: [] as unknown[] };

  async function carpetas(trabajos: readonly string[]): Promise<unknown[] | null> {
    const de = trabajos.join('\n');
    if (recordado.de === de && Math.abs(Date.now() - recordado.cuando) < VALE)
      return recordado.carpetas;
    const { OneDriveCommercial: suyo } = sistema.entorno;
    const { salida } = await programa(
      'respaldo.py',
      [
        'destino',
        '--json',
        ...(windows && suyo ? ['--onedrive', suyo] : []),
        ...trabajos.flatMap(trabajo => ['--trabajo', trabajo]),
      ],
      { limite: 30_000 },
    );
    const dicho = ultimoJson(salida);
    if (!esRegistro(dicho) || !Array.isArray(dicho.del_despacho)) return null;
    const halladas = dicho.del_despacho.map(una => (esRegistro(una) ? una.carpeta : null));
    recordado = { de, cuando: Date.now(), carpetas: halladas };
    return halladas;
  }

  async function pasar(): Promise<void> {
    if (piezas.foto) return;
    await mias.barrer().catch(() => {});
    if (await mias.revisar().catch(() => false)) await piezas.alCambiar();
    if (!entreCompusPrendido(sistema) || !(await piezas.hayNube())) return;
    if (linux.activo() && !(await linux.revisar())) return;
    const suyas = (await registro.auditoriasDeLaCompu()).filter(({ alta }) => !alta.ejemplo);

    // Primero se sabe a dónde van: sin esa carpeta, los del lugar de antes se traen y ahí se quedan.
    const dichas = await carpetas(suyas.map(({ trabajo }) => trabajo));
    const equipos = suyas.flatMap(equiposDe);
    const antes = await recogerDeAntes(equipos, { quitar: false });
    const teniaLugar = lugar?.hay;
    let movidos = antes.traidos.length;
    if (dichas) {
      const { carpetas: buenas, enLinux } = alcanzables(dichas, windows);
      const { dejados, traidos, errores } = await compartir(buenas);
      if (dejados + traidos.length > 0)
        anotar(`mis normas: ${dejados} al OneDrive del despacho, ${traidos.length} de ahí`);
      movidos += dejados + traidos.length;
      lugar = { hay: buenas.length > 0, enLinux };
      if (antes.hay && lugar.hay && antes.errores.length + errores.length === 0) {
        const { quitados } = await recogerDeAntes(equipos, { quitar: true });
        if (quitados > 0)
          anotar(
            `mis normas: ${quitados} ya no están en la carpeta del equipo de las auditorías (${antes.traidos.length} se trajeron antes a esta compu)`,
          );
      }
    }
    if (movidos > 0 || lugar?.hay !== teniaLugar) await piezas.alCambiar();
  }

  let pasando: Promise<void> | null = null;
  let otra = false;

  /** Uno a la vez. Con `forzado`, lo que se suba a media vuelta sale en la que sigue. */
  function compartirMisNormas(forzado = false): Promise<void> {
    if (pasando) otra ||= forzado;
    pasando ??= pasar()
      .catch(error =>
        anotar(`mis normas: no se pudieron compartir (${mensajeDe(error).slice(0, 120)})`),
      )
      .finally(() => {
        pasando = null;
        if (!otra) return;
        otra = false;
        void compartirMisNormas();
      });
    return pasando;
  }

  return {
    compartirMisNormas,
    /** El despacho cambió de carpeta: lo suyo va a la nueva desde ahora. */
    cambiaDeLugar(): Promise<void> {
      recordado.cuando = 0;
      return compartirMisNormas(true);
    },
    /** Por qué los libros de aquí no les llegan a las demás compus. */
    sinDespacho(cuantos: number): { sinDespacho: string | null; sinDespachoLinux: boolean } {
      const solas =
        !piezas.foto && cuantos > 0 && lugar?.hay === false && entreCompusPrendido(sistema);
      const enLinux = solas && lugar?.enLinux === true;
      const porque = enLinux
        ? 'tu respaldo se guarda dentro de Linux, y tus demás compus no lo ven.'
        : 'no tiene el OneDrive de tu despacho.';
      return {
        sinDespacho: solas ? `${NADA_MAS_AQUI} ${porque}` : null,
        sinDespachoLinux: enLinux,
      };
    },
  };
}
