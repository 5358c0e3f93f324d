// «Arrancar ya», desde el renglón de un papel que espera memoria.
import { verYa } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { LoQueArranco } from '../comun/puente.ts';

export async function arrancarYa(corrida: string, trabajo: Trabajo): Promise<LoQueArranco> {
  const dicho = await varemo.arrancarYa({ corrida, trabajo });
  if (dicho.arranco)
    verYa(trabajo, 'corridas', todas =>
      todas.map(una =>
        una.id === corrida
          ? { ...una, estado: 'corriendo', inicio: new Date().toISOString() }
          : una,
      ),
    );
  return dicho;
}
