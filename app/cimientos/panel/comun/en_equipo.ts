// A quién le toca aprobar y decidir en una auditoría que llevan varias compus.
import { puede } from '../../nube/comun/derechos.ts';
import type { VisorRecord } from './registro.ts';

/**
 * La persona hace papeles, y los aprueba alguien más. Trabajando sola, todo es suyo; y sin saber quién es, nadie es
 * auxiliar: quien de verdad dice que no es el plugin.
 */
export function losApruebaOtro({
  correcciones,
  equipo,
}: Partial<Pick<VisorRecord, 'correcciones' | 'equipo'>>): boolean {
  const yo = correcciones?.yo;
  const { activo, gente } = equipo?.espera ?? {};
  // A quien se le quitó el acceso ya no la lleva; lo que dejó sigue a la vista.
  const laLlevanVarias = equipo?.activo || (gente ? gente.length > 0 : activo);
  return Boolean(yo && !yo.sinNube && laLlevanVarias) && !puede('contestar_a_otra_compu', yo!);
}
