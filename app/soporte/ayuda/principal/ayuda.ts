// La ayuda que está fuera de la aplicación: lo único que se abre desde ella son estos dos lugares.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { CORREO, type DatosDeAyuda } from '../../../cimientos/texto/comun/soporte.ts';
import AVISO from '../comun/aviso_corto.json';
import type { ayuda } from '../comun/puente.ts';

export { AVISO, CORREO };

export const ABRIR = {
  aviso: AVISO.completo,
  correo: `mailto:${CORREO}?subject=${encodeURIComponent('Ayuda con Varemo')}`,
};

export function datos(): DatosDeAyuda {
  const { texto, version, fecha } = AVISO;
  return { correo: CORREO, aviso: { texto, version, fecha } };
}

/** La dirección que corresponde a un nombre, o null para cualquier otro. */
export const destino = (que: unknown): string | null =>
  que === 'aviso' || que === 'correo' ? ABRIR[que] : null;

/** `abrir` es quien abre una dirección con el programa del sistema. */
export const crearAyuda = (
  abrir: (direccion: string) => Promise<boolean>,
): Respuestas<typeof ayuda> => ({
  ayuda: datos,
  async abrirAyuda(que) {
    const direccion = destino(que);
    return direccion !== null && (await abrir(direccion));
  },
});
