// Cómo se llama cada auditoría de la que habla la calidad del despacho: su nube sólo tiene huellas y nombres cifrados.
import { descifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import type { FirmQuality } from '../comun/puente.ts';

export interface Conocida {
  huella?: string | null;
  nombre?: string | null;
  /** La lleva esta compu. */
  local?: boolean;
}

/** `nombres` son las que conoce quien mira, por su huella; las demás se leen con la llave del despacho. */
export function conNombres(
  datos: FirmQuality,
  nombres: ReadonlyMap<string, string>,
  llave: string | null,
): FirmQuality {
  if (!Array.isArray(datos.inspecciones)) return datos;
  return {
    ...datos,
    inspecciones: datos.inspecciones.map(una => {
      const nombre = nombres.get(una.empresa) || descifrarNombre(llave, una.auditoria);
      const titulo = nombre ? `${nombre}, ${una.ejercicio}` : `Una auditoría de ${una.ejercicio}`;
      return { ...una, titulo };
    }),
    ...(Array.isArray(datos.amenazas) && {
      amenazas: datos.amenazas.map(una =>
        una.empresa
          ? { ...una, auditoria: nombres.get(una.empresa) || 'otra auditoría del despacho' }
          : una,
      ),
    }),
  };
}

/** Primero las que lleva esta compu: son de las que más se sabe. */
export function paraAmenazas(lista: readonly Conocida[]): { empresa: string; nombre: string }[] {
  const porHuella = new Map<string, { empresa: string; nombre: string; local: boolean }>();
  for (const { huella, nombre, local } of lista)
    if (huella && nombre && !porHuella.has(huella))
      porHuella.set(huella, { empresa: huella, nombre, local: local === true });
  return [...porHuella.values()]
    .sort((a, b) => Number(b.local) - Number(a.local) || alfabetico(a.nombre, b.nombre))
    .map(({ empresa, nombre }) => ({ empresa, nombre }));
}
