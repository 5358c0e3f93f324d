// En las fotos nada se anota ni se guarda; lo que se contesta es lo que dice el programa.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { texto } from '../../../cimientos/texto/comun/fecha.ts';
import type { litigios } from '../comun/puente.ts';

export const ejemplo = {
  litigiosEnWord: () => ({ cancelado: true }),
  litigiosMandada: ({ abogado, fecha }: { abogado: string; fecha: string }) => ({
    texto: `Anotada: la carta a ${abogado} se mandó el ${texto(fecha)}; su seguimiento va con las confirmaciones.`,
  }),
} satisfies Respuestas<typeof litigios>;
