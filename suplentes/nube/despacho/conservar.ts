// Lo que la nube creía de cada auditoría antes de que cada equipo tuviera lo suyo: nadie lo pierde, ni se junta con nadie.
import type { Despacho } from '../datos.ts';
import { poner } from './anunciar.ts';
import { type Junta, juntasDe, type Puesto } from './juntas.ts';
import type { Reparto } from './reparto.ts';

declare module '../datos.ts' {
  interface Despacho {
    /** Cada junta tiene ya quién la firma, quién la revisa, su reparto y si se apagó. */
    cadaQuienLoSuyo?: true;
  }
}

/** De toda la empresa y el año, los llevara quien los llevara. */
interface DeAntes {
  juntas?: Pick<Junta, 'empresa' | 'ejercicio' | 'quienes'>[];
  puestos?: Record<string, Partial<Record<'firma' | 'revisa', Puesto>>>;
  repartos?: Record<string, Reparto>;
  rutinas?: unknown;
  /** De cuáles empresas no salen las copias. */
  apagadas?: string[];
  noMandan?: string[];
}

/** Todavía antes, la llevaban juntas todas las que decían que la llevaban. */
function lasQueSeCreian(despacho: Despacho): Junta[] {
  const juntas = new Map<string, Junta>();
  for (const [compu, { auditorias = [] }] of Object.entries(despacho.compus))
    for (const { huella: empresa, ejercicio, ...una } of auditorias) {
      const clave = `${empresa} ${ejercicio}`;
      const junta = juntas.get(clave) ?? { empresa, ejercicio, quienes: [] };
      junta.quienes.push(compu);
      if (una.firma) poner(junta, 'firma', { quien: una.firma, desde: una.firma_desde ?? '' });
      if (una.revisa) poner(junta, 'revisa', { quien: una.revisa, desde: una.revisa_desde ?? '' });
      juntas.set(clave, junta);
    }
  return [...juntas.values()];
}

export function conservarLoDeAntes(despacho: Despacho): void {
  if (despacho.cadaQuienLoSuyo) return;
  const { juntas, puestos = {}, repartos = {}, noMandan = [], ...demas } = despacho as DeAntes;
  const apagadas = demas.apagadas ?? noMandan.map(una => una.split(' ')[0]!);
  despacho.juntas = juntas ?? lasQueSeCreian(despacho);
  for (const una of despacho.juntas) {
    const clave = `${una.empresa} ${una.ejercicio}`;
    const { firma, revisa } = puestos[clave] ?? {};
    // Quizá lo dijo otro equipo: en cuanto la carpeta de cada uno diga lo suyo, vale eso.
    const esLaUnica = juntasDe(despacho, una).length === 1;
    const como = (puesto: Puesto) => (esLaUnica ? puesto : { ...puesto, desde: '' });
    if (firma) una.firma = como(firma);
    if (revisa) una.revisa = como(revisa);
    if (repartos[clave]) una.reparto = structuredClone(repartos[clave]);
    una.apagada = apagadas.includes(una.empresa);
    // Cuáles lo habían comprobado no se guardaba.
    const compus = una.quienes.filter(quien => quien in despacho.compus);
    una.creidas = Object.fromEntries(compus.map(compu => [compu, null]));
  }
  // Se apagaba de todos sus años.
  despacho.noMandan = noMandan.flatMap(dicha => {
    const [empresa, compu] = dicha.split(' ') as [string, string];
    return juntasDe(despacho, { empresa }).map(
      ({ ejercicio }) => `${empresa} ${ejercicio} ${compu}`,
    );
  });
  for (const viejo of ['puestos', 'repartos', 'rutinas', 'apagadas'] as const)
    delete (despacho as DeAntes)[viejo];
  despacho.cadaQuienLoSuyo = true;
}
