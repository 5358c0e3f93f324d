// Lo que el asistente recibe para platicar de una corrección que chocó con uno de sus avisos, y quién
// puede platicarla.
import { decideEsta, esEncargado, puedeDecidir } from '../../../cimientos/nube/comun/decide.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { ejercicioDe } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Lado } from '../comun/aclaraciones.ts';

interface Piezas {
  programa: CorrerPrograma;
  registro: Pick<Registro, 'leerAlta'>;
  nube: Pick<Nube, 'esperarYo' | 'socioQueFirma'>;
}

/**
 * asuntoDe turns the whole object into JSON and hands it to the assistant, so a field added here
 * reaches it too.
 */
export interface CorrectionForTalk {
  id: string;
  /** «encargado» cuando quien decide no es el socio que firma. */
  para: Lado | 'encargado';
  papel: string | null;
  rubro: unknown;
  que: string | null;
  [otra: string]: unknown;
}

/** Lo que cada lado puede platicar, según a quién espera. */
const ESPERAN: Record<Lado, readonly unknown[]> = {
  persona: ['persona', 'socio'],
  socio: ['socio', 'prueba'],
};

/** Null si ya no espera a ese lado, o si esta persona no puede decidirla. */
export async function correccionParaPlatica(
  { programa, registro, nube }: Piezas,
  trabajo: string,
  id: string,
  lado: Lado,
): Promise<CorrectionForTalk | null> {
  const args = ['ver', `--id=${id}`, '--json'];
  const { codigo, salida } = await programa('correcciones.py', args, { cwd: trabajo });
  const dichas = codigo === 0 ? ultimoJson(salida) : null;
  if (!Array.isArray(dichas)) throw new Error('no se supo si esa corrección sigue esperando');
  // An empty list leaves c undefined, which fails esRegistro and ends as null, unlike a failed
  // run, which throws above: null means there is nothing left to talk about, and not knowing must
  // not look like that.
  const [c] = dichas;
  if (!esRegistro(c) || !ESPERAN[lado].includes(c.espera)) return null;

  // Stays null on the persona side: `para` then falls back to «persona» and persona_id is left out
  // of the result altogether.
  let decide: { para: 'socio' | 'encargado'; persona_id: string | null } | null = null;
  if (lado === 'socio') {
    const [yo, alta] = await Promise.all([nube.esperarYo(), registro.leerAlta(trabajo)]);
    // The signer is looked up for the correction's own year, and for the year of the work folder
    // when it has none. A 2024 correction opened from 2025 is therefore measured against whoever
    // signs 2024.
    const firma = nube.socioQueFirma(alta, String(c.ejercicio ?? ejercicioDe(trabajo, alta)));
    const despacho = alta?.despacho as { encargado?: unknown } | undefined;
    const derecho = puedeDecidir(yo, firma);
    if (!decideEsta(derecho, esEncargado(yo, textos(despacho?.encargado)), c)) return null;
    // Getting past decideEsta without the partner's right means the person decides as encargado.
    // With `resuelve.quien` set to «encargado», p2 has `puede` false and comes out as «encargado».
    decide = { para: derecho.puede ? 'socio' : 'encargado', persona_id: yo?.personaId ?? null };
  }
  // Anything that is not a string, and the empty string too, becomes null, so a reader has one
  // single case of «no text» to handle.
  const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);
  return {
    id: String(c.id),
    ejercicio: c.ejercicio ?? null,
    para: decide?.para ?? 'persona',
    resuelve: c.resuelve ?? null,
    origen: c.origen ?? null,
    origen_texto: c.origen_texto ?? null,
    papel: texto(c.papel),
    rubro: c.rubro ?? null,
    que: texto(c.que),
    de: c.de ?? null,
    aviso: c.aviso ?? null,
    pesa: c.pesa ?? null,
    insiste: c.insiste ?? c.sostenida ?? null,
    intentos: c.intentos ?? null,
    estado: c.estado,
    pedido: c.pedido ?? null,
    prueba: c.prueba ?? null,
    de_hechos: c.de_hechos === true,
    ...(decide && { persona_id: decide.persona_id }),
  };
}
