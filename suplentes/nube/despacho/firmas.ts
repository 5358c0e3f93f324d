// Lo que alguien contesta en una compu y se aplica en otra: aquí queda su huella, a nombre de la cuenta con que llegó.
import type { PorQue, Quien } from '../../../app/cimientos/nube/comun/derechos.ts';
import type { Despacho } from '../datos.ts';
import { fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { sigueEntrando } from './auditorias.ts';
import { sigueAqui } from './papel.ts';
import { leToca, quienEs, suyaADistancia } from './quien.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** Lo firmado en una compu que se aplica en otra, por su huella. */
    firmas?: Record<string, Firma>;
  }
}

export interface Firma {
  de: string;
  fecha: string;
  /** La empresa de la que se trata. */
  auditoria?: string;
  ejercicio?: string;
  /** Lo que era esa persona cuando lo firmó: si luego tiene otro papel, lo que decidió sigue valiendo. */
  era?: Quien & { porque: PorQue[] };
  /** Ninguna otra compu llevaba entonces esa auditoría. */
  sola?: boolean;
}

const vaSola = ({ compu, despacho }: Pedido, auditoria: string, ejercicio: string): boolean =>
  Object.entries(despacho.compus).every(
    ([huella, una]) =>
      huella === compu ||
      !sigueEntrando(despacho, una) ||
      !una.auditorias?.some(suya => suya.huella === auditoria && suya.ejercicio === ejercicio),
  );

const ES_HUELLA = /^[0-9a-f]{64}$/;

export function firmar(pedido: Pedido) {
  const { despacho, persona, cuerpo, ahora } = pedido;
  const { huella, auditoria, aprueba } = cuerpo;
  if (typeof huella !== 'string' || !ES_HUELLA.test(huella) || typeof auditoria !== 'string')
    return rechazar(400, 'Falta qué se firma.');
  const ejercicio = String(cuerpo.ejercicio);
  // Lo demás que se contesta lo revisa la compu que lo aplica, con lo que es esa persona.
  if (aprueba !== false && !leToca({ despacho, persona }, 'aprobar', auditoria, ejercicio))
    return rechazar(403, 'Lo decide el encargado o el socio de la auditoría.');
  despacho.firmas ??= {};
  const suya = despacho.firmas[huella];
  // La misma otra vez es la misma; de otra persona, no.
  if (suya && suya.de !== persona.id) return rechazar(403, 'Eso ya lo firmó otra persona.');
  despacho.firmas[huella] ??= {
    de: persona.id,
    fecha: fechaDe(ahora),
    auditoria,
    ejercicio,
    era: { ...quienEs(despacho, persona), porque: suyaADistancia(pedido, auditoria, ejercicio) },
    sola: vaSola(pedido, auditoria, ejercicio),
  };
  return { ok: true };
}

export const firma = ({ despacho, parametros }: Pedido) =>
  firmaDe(despacho, parametros.get('huella') ?? '', {
    aunqueSeFue: parametros.get('aunque_se_fue') === 'si',
  });

interface Como {
  /** La empresa y el año de los que se trata; sin eso, lo que dijo quien firmó. */
  empresa?: string;
  ejercicio?: string;
  /** Lo que alguien decidió antes de perder su acceso sigue valiendo. */
  aunqueSeFue?: boolean;
}

/** Quién es quien lo firmó, y por qué es suya esa auditoría: hoy o, si aunque se fuera sigue valiendo, también entonces. */
export function firmaDe(despacho: Despacho, huella: string, como: Como = {}) {
  const { aunqueSeFue, empresa } = como;
  const suya = despacho.firmas?.[huella];
  const persona = despacho.personas.find(
    una => una.id === suya?.de && (sigueAqui(una) || aunqueSeFue),
  );
  if (!suya || !persona) return { firma: null };
  const { id, nombre } = persona;
  const auditoria = empresa ?? suya.auditoria;
  const { era, fecha, sola } = suya;
  const ejercicio = como.ejercicio ?? suya.ejercicio;
  const porque = auditoria ? suyaADistancia({ despacho, persona }, auditoria, ejercicio) : [];
  if (!aunqueSeFue || !era)
    return { firma: { id, nombre, ...quienEs(despacho, persona), porque, fecha } };
  const entonces = { ...era, porque: [...new Set([...era.porque, ...porque])] };
  return { firma: { id, nombre, ...entonces, fecha, auditoria, ejercicio, sola } };
}
