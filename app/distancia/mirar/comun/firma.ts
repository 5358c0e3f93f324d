// Quién firma una auditoría que no lo dice, puesto desde su copia.
import { NOMBRE_TITULAR } from '../../../cimientos/nube/comun/palabras.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';

const TITULAR = 'titular';
const TU = 'Tú';

export interface SocioDeLaCopia {
  id: string;
  /** Como lo lee la persona. */
  nombre: string;
  /** Como queda en el alta de allá. */
  real: string;
}

export function sociosDeLaCopia(
  lista: readonly { id?: string; nombre?: string | null }[],
  yo: Pick<WhoAmI, 'personaId' | 'titular'> | null | undefined,
): SocioDeLaCopia[] {
  return lista.flatMap(({ id, nombre }) => {
    if (!id) return [];
    const sinNombre = id === TITULAR && (!nombre || /^quien administra/i.test(nombre));
    const real = sinNombre ? NOMBRE_TITULAR : nombre;
    if (!real) return [];
    const soyYo = id === yo?.personaId || (id === TITULAR && yo?.titular === true);
    return [{ id, real, nombre: soyYo ? TU : conMayuscula(real) }];
  });
}

export const preguntaQuienFirmaAhi = (
  titulo: string,
  { nombre, real }: SocioDeLaCopia,
): ActionQuestion => ({
  pregunta:
    nombre === TU ? `¿La firmas tú: “${titulo}”?` : `¿${conMayuscula(real)} firma “${titulo}”?`,
  texto: `Le llega a la compu que la lleva, que lo pone en su alta. Desde ese momento, de los socios sólo ${nombre === TU ? 'tú autorizas' : 'esa persona autoriza'} lo que se insiste sin fundamento.`,
  boton: 'Mandarlo',
  renglones: [
    {
      etiqueta: 'Vuelta atrás',
      texto: 'Mientras no se aplique, lo puedes retirar en “Lo que decidiste a distancia”.',
    },
  ],
});
