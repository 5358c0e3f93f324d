// Publicar la copia cifrada de las auditorías de esta compu. Una publicación a la vez: la que llega a la mitad se deja
// pasar, y la siguiente vuelta la vuelve a pedir. Lo que alguien espera en su copia no tiene otra vuelta: sale enseguida.
import { join } from 'node:path';
import { esRegistro, registros } from '../../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../../cimientos/nucleo/principal/base.ts';
import { HORA } from '../../../../cimientos/nucleo/principal/reloj.ts';
import { ultimoJson } from '../../../../cimientos/programas/principal/respuesta.ts';

export interface Piezas extends Pick<Base, 'anotar' | 'datos' | 'programa'> {
  hayNube: () => Promise<boolean>;
  /** La copia del despacho está prendida. */
  prendida: () => boolean;
  /** La nube dejó de contestar: lo que faltaba sale en cuanto conteste, y no a la hora. */
  faltaron: () => void;
}

/** Lo que contestó el programa; null si no se publicó. */
export type Publicar = (
  trabajos: readonly string[],
  forzar?: boolean,
) => Promise<Record<string, unknown> | null>;

export function crearPublicar(piezas: Piezas) {
  const { anotar, faltaron, hayNube, prendida, programa } = piezas;
  // La copia dice qué libros de normas hay en esta compu.
  const conEntorno = { VAREMO_NORMAS: join(piezas.datos, 'normas') };
  let publicando = false;
  /** Las que se pidieron forzadas a la mitad de otra. */
  const siguen = new Set<string>();

  async function publicar(trabajos: readonly string[], forzar: boolean) {
    if (!(await hayNube())) return null;
    const { salida } = await programa(
      'vista.py',
      [
        'publicar',
        '--json',
        ...(forzar ? ['--forzar'] : []),
        ...trabajos.flatMap(trabajo => ['--trabajo', trabajo]),
      ],
      { limite: HORA, conEntorno },
    );
    const dicho = ultimoJson(salida);
    if (!esRegistro(dicho)) return null;
    const { auditorias } = dicho;
    for (const una of registros(auditorias))
      if (una.error) anotar(`copia para el socio: ${una.error}`);
    if (dicho.sin_red === true) faltaron();
    return dicho;
  }

  const publicarVista: Publicar = async (trabajos, forzar = false) => {
    if (!prendida() || trabajos.length === 0) return null;
    if (publicando) {
      if (forzar) for (const trabajo of trabajos) siguen.add(trabajo);
      return null;
    }
    publicando = true;
    try {
      return await publicar(trabajos, forzar);
    } finally {
      publicando = false;
      const luego = [...siguen];
      siguen.clear();
      void publicarVista(luego, true).catch(() => {});
    }
  };
  return { publicarVista, publicando: () => publicando };
}
