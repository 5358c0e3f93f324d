// «Ver lo que se mandó»: la hoja del diagnóstico, con justo lo que la aplicación mandó sola por una falla.
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { verYaMandado } from '../../diagnostico/renderer/hoja.ts';
import type { FailureCard, FallaMandada } from '../comun/registros.ts';

const NUNCA = 'Nunca lleva datos de tus clientes.';

/**
 * The order of the checks matters: noSalio wins over pendiente, and a null record falls through to
 * the wording for something already sent.
 */
function cabeza(mandada: FallaMandada | null): { titulo: string; intro: string } {
  const para = 'a Varemo para ver qué falló, tal cual';
  if (mandada?.noSalio)
    return {
      titulo: 'Lo que no se pudo mandar',
      intro: `Esto es lo que se iba a mandar ${para}: no salió, y queda anotado en esta compu. ${NUNCA}`,
    };
  return mandada?.pendiente
    ? { titulo: 'Lo que se va a mandar', intro: `Esto es lo que se va a mandar ${para}. ${NUNCA}` }
    : { titulo: 'Lo que se mandó', intro: `Esto es lo que se mandó ${para}. ${NUNCA}` };
}

/**
 * Null means there is nothing to wait for. porTope only chooses between the two explanations while
 * the report is pending; by itself it has no effect.
 */
function esperaDe({ pendiente, porTope }: FallaMandada): string | null {
  if (!pendiente) return null;
  return porTope
    ? 'La nube de Varemo no la pudo recibir todavía: se vuelve a mandar sola en cuanto se pueda. Su folio llega entonces.'
    : 'Sin internet: se manda solo en cuanto vuelva. Su folio llega entonces.';
}

/**
 * The defaults serve cards that carry no origen or sub, which are treated as update failures.
 */
export async function verLoMandado({
  clave,
  origen = 'actualizacion',
  sub = 'Actualizar Varemo',
}: Pick<FailureCard, 'clave' | 'origen' | 'sub'>): Promise<void> {
  // A failed call is handled like a missing record: the sheet still opens, with previa, folio and
  // espera all null.
  const mandada = await varemo.fallaMandada(clave).catch(() => null);
  verYaMandado({
    origen,
    sub,
    ...cabeza(mandada),
    previa: mandada?.previa ?? null,
    folio: mandada?.folio ?? null,
    espera: mandada && esperaDe(mandada),
  });
}
