// De cuál auditoría es una copia: las que mandan las compus de un mismo equipo son de la misma.
export interface DeUna {
  empresa: string;
  ejercicio?: string | null;
  aparte?: string;
}

/** La de otro equipo con el mismo cliente y el mismo año es otra auditoría: `aparte` dice cuál. */
export const cualEs = ({ empresa, ejercicio, aparte }: DeUna): string =>
  `${empresa}:${ejercicio}${aparte ? `:${aparte}` : ''}`;

/** De cuál es lo que se vio o se decidió en una compu. En la carpeta del equipo se llama con el principio de su huella. */
export function deCualEs(
  copias: readonly (DeUna & { compu: string })[],
  deUna: DeUna & { compu?: string | null },
): string {
  const { compu, empresa, ejercicio } = deUna;
  const suya = copias.find(
    una =>
      Boolean(compu && una.compu.startsWith(compu)) &&
      una.empresa === empresa &&
      String(una.ejercicio) === String(ejercicio),
  );
  return cualEs(suya ?? deUna);
}
