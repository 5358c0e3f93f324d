// Quién es cada persona del despacho y por qué es suya cada auditoría. Aquí, y en la tabla de derechos, están todas
// las reglas de quién puede qué: las rutas sólo preguntan.
import {
  type Decision,
  PAPELES_CALIDAD,
  type PorQue,
  puede,
  type Quien,
} from '../../../app/cimientos/nube/comun/derechos.ts';
import type { Despacho, Persona } from '../datos.ts';
import { type Pedido, rechazar } from '../pedido.ts';
import { type AuditoriaDelDespacho, abiertosDe, auditoriasDe } from './auditorias.ts';
import { esDeLaEmpresa } from './juntas.ts';
import { esTitular, rolDe, sigueAqui, sinTitular } from './papel.ts';

export function quienEs(despacho: Despacho, persona: Persona): Quien {
  const { actuales } = despacho.responsables;
  return {
    rol: rolDe(despacho, persona).rol,
    titular: esTitular(despacho, persona),
    ...(persona.administra && { administra: true }),
    calidad: PAPELES_CALIDAD.filter(
      papel => actuales[papel]?.id === persona.id && actuales[papel]?.acepto,
    ),
  };
}

export const sonEncargados = ({ personas }: Despacho): Persona[] =>
  personas.filter(una => una.rol === 'encargado' && sigueAqui(una));

/** Quién lleva cada auditoría. A la de quien perdió el acceso o ya tiene otro papel le falta encargado. */
export function encargadosDe(despacho: Despacho): Record<string, string> {
  const ids = sonEncargados(despacho).map(({ id }) => id);
  const suyas = Object.entries(despacho.encargados);
  return Object.fromEntries(suyas.filter(([, quien]) => ids.includes(quien)));
}

/** Por qué es suya esa auditoría, en el orden en que se le dice a la gente. */
export function porQueEsSuya(
  despacho: Despacho,
  { id }: Persona,
  { huella, ejercicio, firma, revisa, juntos }: Omit<AuditoriaDelDespacho, 'llevan' | 'nombre'>,
): PorQue[] {
  const { equipos, repartos = {} } = despacho;
  const enEquipo = equipos.some(
    ({ personas, empresas }) => personas.includes(id) && empresas.includes(huella),
  );
  const leToco = repartos[`${huella} ${ejercicio}`]?.papeles.some(({ persona }) => persona === id);
  const razones: [PorQue, boolean][] = [
    ['encargado', encargadosDe(despacho)[huella] === id],
    ['firma', firma === id],
    ['revision', revisa === id],
    ['lleva', juntos.includes(id)],
    ['reparto', leToco === true],
    ['equipo', enEquipo],
    ['sin_socio', firma === null],
  ];
  return razones.flatMap(([razon, si]) => (si ? razon : []));
}

type DeQuien = Pick<Pedido, 'despacho' | 'persona'>;

/**
 * Sin decir el año, por cualquiera de los abiertos: en enero falta acabar la del año pasado y ya empezó la de éste. Uno que
 * alguien agregó aparte no cuenta.
 */
function porQueEsDe({ despacho, persona }: DeQuien, empresa: string, ejercicio?: string): PorQue[] {
  const ultimo = auditoriasDe(despacho).get(empresa)?.ejercicio ?? '';
  const anios =
    ejercicio === undefined
      ? [ultimo, ...abiertosDe(despacho, empresa)].filter(anio =>
          esDeLaEmpresa(despacho, { empresa, ejercicio: anio }),
        )
      : [ejercicio];
  const razones = anios.flatMap(anio => {
    const una = auditoriasDe(despacho, anio).get(empresa);
    // Llevar un año no es llevar otro.
    const juntos = una?.ejercicio === anio ? una.juntos : [];
    return una ? porQueEsSuya(despacho, persona, { ...una, juntos }) : [];
  });
  return [...new Set(razones)];
}

/** Por qué es suya, para quien decide en ella sin tenerla en su compu. */
export function suyaADistancia(pedido: DeQuien, empresa: string, ejercicio?: string): PorQue[] {
  const { despacho, persona } = pedido;
  if (!auditoriasDe(despacho).has(empresa)) return [];
  const suya = porQueEsDe(pedido, empresa, ejercicio);
  return esTitular(despacho, persona) ? [...suya, 'titular'] : suya;
}

/** Si le toca decidir eso; con la huella de una empresa, si le toca en esa auditoría. */
export function leToca(
  pedido: DeQuien,
  decision: Decision,
  empresa?: string,
  ejercicio?: string,
): boolean {
  const delDespacho: PorQue[] = sinTitular(pedido.despacho) ? ['sin_titular'] : [];
  const suya = empresa === undefined ? delDespacho : porQueEsDe(pedido, empresa, ejercicio);
  return puede(decision, quienEs(pedido.despacho, pedido.persona), suya);
}

export const NO_LE_TOCA = 'Con tu papel en el despacho, eso no te toca.';

export function exigir(
  pedido: DeQuien,
  decision: Decision,
  empresa?: string,
  ejercicio?: string,
): void {
  if (!leToca(pedido, decision, empresa, ejercicio)) rechazar(403, NO_LE_TOCA);
}
