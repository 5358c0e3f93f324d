// Mandar lo que se decidió, y que se vea en su renglón sin esperar a que la nube lo cuente.
import type { RemoteDecisionType } from '../../app/distancia/decisiones/comun/registros.ts';
import type { Copia } from '../copia/leer.ts';
import type { Contenido, MiDecision } from '../copia/registros.ts';
import { type Respuesta, yaSalio } from './decidir.ts';
import { elOrigen, memoria } from './memoria.ts';

const alMandar: (() => void)[] = [];
export const alMandarse = (f: () => void): void => void alMandar.push(f);

export async function mandar(copia: Copia, contenido: Contenido): Promise<Respuesta> {
  const { vista, quien, ejercicio, empresa } = copia;
  const dicho = await elOrigen().decidir(vista, contenido);
  if ('error' in dicho) return dicho;
  const enLinea = dicho.en_linea ?? vista.en_linea;
  const nueva: MiDecision = {
    ...{ id: crypto.randomUUID(), tipo: contenido.tipo as RemoteDecisionType, quien },
    ...{ objeto: contenido.objeto, titulo: contenido.titulo, auditoria: empresa, ejercicio },
    ...{ empresa: vista.empresa, compu: vista.compu, decidida: new Date().toISOString() },
    ...{ estado: dicho.sin_red ? 'por_mandar' : 'por_aplicar', en_linea: enLinea },
  };
  memoria.recien = [nueva, ...memoria.recien];
  for (const f of alMandar) f();
  return { listo: yaSalio(quien, enLinea, dicho.sin_red) };
}
