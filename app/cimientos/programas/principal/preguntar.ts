// Preguntarle a un programa por la auditoría en que corre.
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { ultimoJson } from './respuesta.ts';
import type { CorrerPrograma } from './tipos.ts';

/** Su respuesta ya leída; falla si no la dio. */
export async function preguntar(
  programa: CorrerPrograma,
  [nombre, ...args]: readonly [string, ...string[]],
  trabajo: string,
): Promise<Record<string, unknown>> {
  const { codigo, salida } = await programa(nombre, args, { cwd: trabajo });
  const dicho = ultimoJson(salida);
  if (codigo !== 0 || !esRegistro(dicho))
    throw new Error(`${nombre}: ${salida.trim().split('\n').at(-1)}`);
  return dicho;
}
