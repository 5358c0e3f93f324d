// Lo que el despacho decide de cada versión de la herramienta. Nada se borra: si alguien cambia de opinión, se agrega otra.
import { isDeepStrictEqual } from 'node:util';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { esTitular, titularDe } from './papel.ts';
import { exigir, leToca, NO_LE_TOCA } from './quien.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** Lo que se decidió de cada versión de la herramienta. */
    aprobaciones?: Aprobacion[];
  }
}

export interface Aprobacion {
  fecha: string;
  version: string;
  quien: string;
  papel: string;
  decision: 'aprobada' | 'no_aprobada';
  conclusion: string;
}

const APRUEBAN = ['final', 'operativo'] as const;

/** Quienes ya aceptaron responder por la calidad; mientras nadie, el titular. */
function losQueAprueban({ despacho }: Pick<Pedido, 'despacho'>) {
  const { actuales } = despacho.responsables;
  return APRUEBAN.flatMap(papel => {
    const suyo = actuales[papel];
    return suyo?.acepto ? [{ id: suyo.id, nombre: suyo.nombre, papel }] : [];
  });
}

export function expediente(pedido: Pedido) {
  const { despacho, persona } = pedido;
  const suyos = losQueAprueban(pedido);
  const porOmision = suyos.length === 0;
  return {
    aprobaciones: despacho.aprobaciones ?? [],
    quien_aprueba: porOmision
      ? [titularDe(despacho).nombre]
      : [...new Set(suyos.map(({ nombre }) => nombre))],
    puede: porOmision ? esTitular(despacho, persona) : leToca(pedido, 'aprobar_la_herramienta'),
    por_omision: porOmision,
  };
}

export function aprobarExpediente(pedido: Pedido) {
  const { despacho, persona, cuerpo, ahora } = pedido;
  const [version, conclusion] = ['version', 'conclusion'].map(campo =>
    String(cuerpo[campo] ?? '').trim(),
  ) as [string, string];
  const suyo = losQueAprueban(pedido).find(({ id }) => id === persona.id);
  if (losQueAprueban(pedido).length > 0) exigir(pedido, 'aprobar_la_herramienta');
  else if (!esTitular(despacho, persona)) rechazar(403, NO_LE_TOCA);
  if (!version || conclusion.length < 20)
    rechazar(400, 'Escribe qué revisaste, y de qué versión se trata.');
  despacho.aprobaciones ??= [];
  const nueva: Omit<Aprobacion, 'fecha'> = {
    version,
    quien: persona.nombre,
    papel: suyo?.papel ?? 'titular',
    decision: cuerpo.decision === 'aprobada' ? 'aprobada' : 'no_aprobada',
    conclusion: conclusion.slice(0, 1500),
  };
  const { fecha: _, ...ultima } = despacho.aprobaciones.at(-1) ?? { fecha: '' };
  // La respuesta de la primera vez pudo perderse: lo mismo otra vez no es otra decisión.
  if (!isDeepStrictEqual(ultima, nueva))
    despacho.aprobaciones.push({ fecha: fechaDe(ahora), ...nueva });
  return expediente(pedido);
}
