// Lo que se contesta de las leyes mientras la aplicación se fotografía: nada sale de ella.

import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { leyes as tabla } from '../comun/puente.ts';
import type { Eleccion } from '../comun/registros.ts';
import { crearVerNorma } from './ver.ts';

const LEYES = 'https://www.diputados.gob.mx/LeyesBiblio/pdf';

export const NOVEDADES = `# Novedades del 7 de octubre de 2026

## Lo que se bajó por primera vez

- **Ley del Impuesto sobre la Renta (LISR)**, del 1 de abril de 2024. [Liga oficial](${LEYES}/LISR.pdf)
- **Código Fiscal de la Federación (CFF)**, del 9 de abril de 2026. [Liga oficial](${LEYES}/CFF.pdf)
- **Ley Federal del Trabajo (LFT)**, del 21 de febrero de 2025. [Liga oficial](${LEYES}/LFT.pdf)
`;

/** Lo que una escena de fotos puede cambiar o leer. */
export const foto = {
  /** Las direcciones que se habrían abierto. */
  abiertas: [] as string[],
  /** Las que ya dijo la persona que quiere. */
  eleccion: null as Eleccion | null,
};

type DeVerdad = Pick<Respuestas<typeof tabla>, 'leyes'>;
type Ejemplo = DeVerdad &
  Pick<Respuestas<typeof tabla>, 'abrirLiga' | 'abrirNovedades' | 'verNorma'>;

export const ejemplo = (datos: string, deVerdad: DeVerdad): Ejemplo => ({
  async leyes() {
    const dichas = await deVerdad.leyes();
    return foto.eleccion ? { ...dichas, eleccion: foto.eleccion } : dichas;
  },
  abrirNovedades: () => ({ texto: NOVEDADES }),
  abrirLiga: url => foto.abiertas.push(url) > 0,
  verNorma: crearVerNorma({
    biblioteca: datos,
    mias: { carpeta: datos, leer: async () => [] },
    abrir: async () => ({ ok: true }),
    abrirDireccion: async url => foto.abiertas.push(url) > 0,
  }),
});
