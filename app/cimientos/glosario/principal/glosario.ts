// Las palabras de la aplicación están en el plugin, de donde también las aprende el asistente.
import { join } from 'node:path';
import type { marco } from '../../marco/comun/puente.ts';
import { leerJson } from '../../nucleo/principal/archivos.ts';
import type { Respuestas } from '../../puente/comun/tabla.ts';
import type { Termino } from '../comun/glosario.ts';

/** `recursos` es la carpeta donde viene el plugin. */
export const crearGlosario = (recursos: string): Pick<Respuestas<typeof marco>, 'glosario'> => ({
  async glosario() {
    const { terminos } = Object(await leerJson(join(recursos, 'plugin', 'glosario.json')));
    return { terminos: Array.isArray(terminos) ? (terminos as Termino[]) : [] };
  },
});
