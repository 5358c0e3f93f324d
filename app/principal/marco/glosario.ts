// Las palabras de la aplicación están en el plugin, de donde también las aprende el asistente.
import { join } from 'node:path';
import type { Termino } from '../../comun/chat/glosario.ts';
import type { marco } from '../../comun/marco/puente.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import { leerJson } from '../nucleo/archivos.ts';

/** `recursos` es la carpeta donde viene el plugin. */
export const crearGlosario = (recursos: string): Pick<Respuestas<typeof marco>, 'glosario'> => ({
  async glosario() {
    const { terminos } = Object(await leerJson(join(recursos, 'plugin', 'glosario.json')));
    return { terminos: Array.isArray(terminos) ? (terminos as Termino[]) : [] };
  },
});
