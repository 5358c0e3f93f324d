// Lo que se contesta de las leyes mientras la aplicación se fotografía: nada sale de ella.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { leyes as tabla } from '../comun/puente.ts';
import { crearVerNorma } from './ver.ts';

const LEYES = 'https://www.diputados.gob.mx/LeyesBiblio/pdf';

export const NOVEDADES = `# Novedades de las leyes: 23 de octubre de 2026

## Primera bajada

- Ley del Impuesto sobre la Renta (LISR): su última reforma salió en el DOF del 1 de abril de 2024. [Ver la ley](${LEYES}/LISR.pdf)
- Ley del Impuesto al Valor Agregado (LIVA): su última reforma salió en el DOF del 12 de noviembre de 2021. [Ver la ley](${LEYES}/LIVA.pdf)
- Código Fiscal de la Federación (CFF): su última reforma salió en el DOF del 9 de abril de 2026. [Ver el código](${LEYES}/CFF.pdf)
`;

/** Las direcciones que se habrían abierto. */
export const normasAbiertas: string[] = [];

type Ejemplo = Pick<Respuestas<typeof tabla>, 'abrirLiga' | 'abrirNovedades' | 'verNorma'>;

export const ejemplo = (datos: string): Ejemplo => ({
  abrirNovedades: () => ({ texto: NOVEDADES }),
  abrirLiga: () => false,
  verNorma: crearVerNorma({
    biblioteca: datos,
    mias: { carpeta: datos, leer: async () => [] },
    abrir: async () => ({ ok: true }),
    abrirDireccion: async url => normasAbiertas.push(url) > 0,
  }),
});
