// Entró otra compu con el nombre de esta persona: se le avisa una vez. Quien administra la cuenta puede hacer una
// invitación a nombre de cualquiera, y con ella se decide como si fuera esa persona.
import { join } from 'node:path';
import type { CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';

const CUANTAS = 200;

export function crearAvisoDeOtraCompu({ datos, notificar }: Pick<Base, 'datos' | 'notificar'>) {
  const avisadas = crearCuaderno<readonly string[]>(join(datos, 'otras_compus.json'), textos);
  return async ({ datos: cuenta }: CuentaLeida): Promise<void> => {
    const entraron = (cuenta?.otras_compus ?? []).map(({ compu, entro }) => `${compu} ${entro}`);
    let nuevas: string[] = [];
    await avisadas.cambiar(antes => {
      nuevas = entraron.filter(una => !antes.includes(una));
      return nuevas.length > 0 ? [...antes, ...nuevas].slice(-CUANTAS) : antes;
    });
    if (nuevas.length > 0)
      await notificar({
        titulo: 'Entró otra compu con tu nombre',
        texto: 'Si no es tuya, quítale el acceso en “Lo que espera de ti”.',
      });
  };
}
