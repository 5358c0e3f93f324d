// La carpeta del equipo no deja guardar. Varemo lo intenta solo a cada rato, y a la persona se le dice una vez.
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';

const FRASE =
  'Lo último de esta auditoría no se pudo guardar en la carpeta del equipo: revisa que haya lugar, ahí y en tu compu, y que esa carpeta deje guardar. Varemo lo intenta otra vez a cada rato.';

/** La primera pudo ser un momento en que OneDrive la tenía ocupada. */
const SEGUIDAS = 2;

/** Las que ya se dijeron: en la misma carpeta fallan a la vez el legajo y lo que se deja para las demás compus. */
const dichas = new Set<Trabajo>();

/** Se le dice cada vez que se intentó, y si se guardó. */
export function crearSinGuardar(contar: (trabajo: string, frases: readonly string[]) => void) {
  const fallas = new Map<Trabajo, number>();
  return (trabajo: string, seGuardo: boolean): void => {
    const suya = enSuAno(trabajo);
    const antes = fallas.get(suya) ?? 0;
    fallas.set(suya, seGuardo ? 0 : antes + 1);
    if (seGuardo && antes >= SEGUIDAS) dichas.delete(suya);
    if (seGuardo || antes + 1 !== SEGUIDAS || dichas.has(suya)) return;
    dichas.add(suya);
    contar(trabajo, [FRASE]);
  };
}
