// A quién le toca cada papel de una auditoría: lo aprueba quien la lleva, y lo lee cada compu que la trabaja.
import type { Persona } from '../datos.ts';
import { esHuella, exigirCifrado, fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { auditoriasDe } from './auditorias.ts';
import { exigir, leToca, porQueEsSuya } from './quien.ts';
import { apartadosDe, delDespacho } from './tablero.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** A quién le toca cada papel, por auditoría y ejercicio. */
    repartos?: Record<string, Reparto>;
  }
}

export interface Reparto {
  /** El nombre de cada papel viene cifrado; sin persona, todavía no es de nadie. */
  papeles: { papel: string; persona: string | null }[];
  aprobo: string;
  fecha: string;
}

const PAPELES = 2000;

function cual(empresa: unknown, ejercicio: unknown): [string, string, string] {
  if (!esHuella(empresa) || !/^\d{4}$/.test(String(ejercicio)))
    return rechazar(400, 'Falta de qué auditoría es el reparto.');
  return [empresa, String(ejercicio), `${empresa} ${ejercicio}`];
}

/** Quienes la llevan o la firman; si nadie lo ha dicho, ninguno. */
function aprueban({ despacho }: Pedido, empresa: string, ejercicio: string): Persona[] {
  const una = auditoriasDe(despacho, ejercicio).get(empresa);
  const laLlevan = ({ baja }: Persona, suya: string[]) =>
    !baja && (suya.includes('encargado') || suya.includes('firma'));
  return una
    ? despacho.personas.filter(uno => laLlevan(uno, porQueEsSuya(despacho, uno, una)))
    : [];
}

export function reparto(pedido: Pedido) {
  const { despacho, parametros, persona } = pedido;
  const [empresa, ejercicio, clave] = cual(parametros.get('empresa'), parametros.get('ejercicio'));
  exigir(pedido, 'ver_auditoria', empresa, ejercicio);
  const una = auditoriasDe(despacho, ejercicio).get(empresa);
  const suyo = despacho.repartos?.[clave];
  return {
    reparto: suyo ?? null,
    yo: persona.id,
    personas: delDespacho(despacho),
    apartados: apartadosDe(pedido, una => una.empresa === empresa && una.ejercicio === ejercicio),
    llevan: una?.llevan ?? [],
    puede: leToca(pedido, 'repartir', empresa, ejercicio),
    aprueban: aprueban(pedido, empresa, ejercicio).map(({ nombre }) => nombre),
  };
}

/** El que se aprueba toma el lugar del anterior. */
export function aprobar(pedido: Pedido) {
  const { despacho, persona, cuerpo, ahora } = pedido;
  const [empresa, ejercicio, clave] = cual(cuerpo.empresa, cuerpo.ejercicio);
  exigir(pedido, 'repartir', empresa, ejercicio);
  if (!Array.isArray(cuerpo.papeles) || cuerpo.papeles.length > PAPELES)
    return rechazar(400, 'Falta a quién le toca cada papel.');
  if ('visto' in cuerpo && cuerpo.visto !== (despacho.repartos?.[clave]?.fecha ?? ''))
    return rechazar(409, 'Alguien aprobó otro reparto: vuelve a abrirlo.');
  const estan = new Set(despacho.personas.filter(({ baja }) => !baja).map(({ id }) => id));
  const papeles = cuerpo.papeles.map((uno: Partial<Reparto['papeles'][number]> | null) => {
    const suya = uno?.persona ?? null;
    if (suya !== null && !estan.has(suya))
      return rechazar(409, 'Una de esas personas ya no está en tu despacho: vuelve a abrirlo.');
    return { papel: exigirCifrado(uno?.papel), persona: suya };
  });
  despacho.repartos ??= {};
  despacho.repartos[clave] = { papeles, aprobo: persona.id, fecha: fechaDe(ahora) };
  return { ok: true, asignados: papeles.filter(uno => uno.persona !== null).length };
}
