// Lo que se contesta de las leyes mientras la aplicación se fotografía: nada sale de ella.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { leyes as tabla } from '../comun/puente.ts';
import { crearVerNorma } from './ver.ts';

const LEYES = 'https://www.diputados.gob.mx/LeyesBiblio/pdf';

export const NOVEDADES = `# Novedades del 7 de octubre de 2026

## Lo que se bajó por primera vez

- **Ley del Impuesto sobre la Renta (LISR)**, del 1 de abril de 2024. [Liga oficial](${LEYES}/LISR.pdf)
- **Código Fiscal de la Federación (CFF)**, del 9 de abril de 2026. [Liga oficial](${LEYES}/CFF.pdf)
- **Ley Federal del Trabajo (LFT)**, del 21 de febrero de 2025. [Liga oficial](${LEYES}/LFT.pdf)
`;

/** Las direcciones que se habrían abierto: una escena las lee. */
export const foto = { abiertas: [] as string[] };

type Ejemplo = Pick<Respuestas<typeof tabla>, 'abrirLiga' | 'abrirNovedades' | 'verNorma'>;

export const ejemplo = (datos: string): Ejemplo => ({
  abrirNovedades: () => ({ texto: NOVEDADES }),
  abrirLiga: url => foto.abiertas.push(url) > 0,
  verNorma: crearVerNorma({
    biblioteca: datos,
    mias: { carpeta: datos, leer: async () => [] },
    abrir: async () => ({ ok: true }),
    abrirDireccion: async url => foto.abiertas.push(url) > 0,
  }),
});
