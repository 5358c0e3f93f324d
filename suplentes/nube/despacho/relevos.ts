// A quien firmaba, revisaba o llevaba una auditoría y ya no, se le dice; también a quien la toma. Lo que cambió se sabe de
// comparar cómo estaban antes de cada petición: puede ser un papel, un acceso o lo que dice la carpeta de su equipo.
import type { Despacho } from '../datos.ts';
import { DIA, fechaDe, type Pedido } from '../pedido.ts';
import { quienesDe } from './auditorias.ts';
import { esDeAlguien, type Junta, juntasDe, type Puesto } from './juntas.ts';
import { encargadosDe } from './quien.ts';

declare module '../datos.ts' {
  interface Despacho {
    relevos?: Relevo[];
  }
}

interface Cargo {
  que: 'firma' | 'revisa' | 'encargado';
  empresa: string;
  /** El encargado lo es de todos sus años. */
  ejercicio: string | null;
}

/** Alguien que lo es en un equipo. */
interface Suyo extends Cargo {
  quien: string;
  /** El encargado lo es con todos. */
  en?: Junta;
  quienes: readonly string[];
  /** Lo traía de cuando eran de otro equipo, y su carpeta todavía no lo dice. */
  seCree?: boolean;
}

interface Relevo extends Cargo {
  id: string;
  /** Una de las compus o de las señas de su equipo. */
  en?: string;
  /** A quién se le dice. */
  para: string;
  antes: string;
  /** Null si todavía nadie. */
  ahora: string | null;
  /** Quién lo cambió; null si llegó de la carpeta de su equipo: ahí se sabe quién, y por qué. */
  quien: string | null;
  cuando: string;
}

const SE_DICE = 30 * DIA;

const elMismo = (uno: Cargo, otro: Cargo): boolean =>
  uno.que === otro.que && uno.empresa === otro.empresa && uno.ejercicio === otro.ejercicio;

const enElMismo = (uno: Suyo, otro: Suyo): boolean =>
  elMismo(uno, otro) && (!uno.en || uno.quienes.some(quien => otro.quienes.includes(quien)));

export function cargosDe(despacho: Despacho): Suyo[] {
  const deUna = (en: Junta): Suyo[] => {
    const { empresa, ejercicio } = en;
    const son = quienesDe(despacho, en);
    const quienes = [...en.quienes];
    return (['firma', 'revisa'] as const).flatMap(que =>
      son[que]
        ? { que, empresa, ejercicio, quien: son[que], en, quienes, seCree: !en[que]?.desde }
        : [],
    );
  };
  const encargados = Object.entries(encargadosDe(despacho)).map(
    ([empresa, quien]): Suyo => ({
      que: 'encargado',
      empresa,
      ejercicio: null,
      quien,
      quienes: [],
    }),
  );
  return [...(despacho.juntas ?? []).filter(esDeAlguien).flatMap(deUna), ...encargados];
}

const suJunta = (despacho: Despacho, { empresa, ejercicio, en = '' }: Cargo & { en?: string }) =>
  juntasDe(despacho, { empresa, ejercicio: ejercicio ?? undefined }).find(({ quienes }) =>
    quienes.includes(en),
  );

export function anotarRelevos({ despacho, persona, ahora }: Pedido, antes: readonly Suyo[]): void {
  const hoy = cargosDe(despacho);
  const sigue = (uno: Suyo, otros: readonly Suyo[]) =>
    otros.some(otro => otro.quien === uno.quien && enElMismo(uno, otro));
  // El equipo que quitó la suya de su lista no le quitó nada a nadie.
  const dejaron = antes.filter(
    uno => !uno.seCree && !sigue(uno, hoy) && (!uno.en || esDeAlguien(uno.en)),
  );
  const tomaron = hoy.filter(uno => !sigue(uno, antes));
  if (dejaron.length + tomaron.length === 0) return;
  let relevos = (despacho.relevos ?? []).filter(
    ({ cuando }) => Date.parse(cuando) > ahora - SE_DICE,
  );
  const deEse = (uno: Suyo) => (otro: Relevo) =>
    elMismo(uno, otro) && (!otro.en || uno.quienes.includes(otro.en));
  const anotar = (suyo: Suyo, dicho: Pick<Relevo, 'para' | 'antes' | 'ahora'>) => {
    const { que, empresa, ejercicio, quienes } = suyo;
    // Una seña se queda aunque su compu se vaya.
    const en = quienes.find(quien => quien.length === 64) ?? quienes[0];
    const cargo = { que, empresa, ejercicio, ...(en && { en }) };
    // Su carpeta lo sigue nombrando: lo dejó de ser por su papel o su acceso.
    const loDiceSuCarpeta =
      que !== 'encargado' && suJunta(despacho, cargo)?.[que]?.quien !== dicho.antes;
    const quien = loDiceSuCarpeta ? null : persona.id;
    // De lo que dejó y tomó varias veces se le dice lo último.
    relevos = relevos.filter(otro => otro.para !== dicho.para || !deEse(suyo)(otro));
    relevos.push({ ...cargo, ...dicho, id: crypto.randomUUID(), quien, cuando: fechaDe(ahora) });
  };
  for (const uno of dejaron) {
    const toma = hoy.find(otro => enElMismo(uno, otro))?.quien ?? null;
    anotar(uno, { para: uno.quien, antes: uno.quien, ahora: toma });
  }
  for (const uno of tomaron) {
    // Pudo quedarse sin nadie unos días.
    const de = relevos.filter(deEse(uno)).findLast(otro => otro.para === otro.antes)?.antes;
    if (de && de !== uno.quien) anotar(uno, { para: uno.quien, antes: de, ahora: uno.quien });
  }
  despacho.relevos = relevos;
}

/** Lo que a esa persona se le dice, si no lo cambió ella y sigue siendo así. */
export function relevosDe({ despacho, persona, ahora }: Pedido) {
  const nombreDe = (id: string | null) => despacho.personas.find(una => una.id === id)?.nombre;
  return (despacho.relevos ?? []).flatMap(uno => {
    const { para, quien, en: _, ...relevo } = uno;
    const { que, empresa, antes, cuando } = uno;
    const junta = suJunta(despacho, uno);
    if (que !== 'encargado' && !(junta && esDeAlguien(junta))) return [];
    const es =
      que === 'encargado' ? encargadosDe(despacho)[empresa] : quienesDe(despacho, junta)[que];
    const deja = para === antes;
    if (para !== persona.id || (es === para) === deja) return [];
    if (Date.parse(cuando) < ahora - SE_DICE) return [];
    // Quien la tomó también la pudo dejar: se dice quién la tiene hoy.
    const tiene = es ?? null;
    const puesto = que === 'encargado' ? undefined : junta?.[que];
    const { puso, razon }: Partial<Puesto> = puesto?.quien === (uno.ahora ?? tiene) ? puesto : {};
    const cambio = quien ?? puso ?? null;
    if (cambio === persona.id) return [];
    return [
      {
        ...relevo,
        deja,
        auditoria: despacho.nombres?.[empresa] ?? null,
        antes: nombreDe(antes) ?? null,
        ahora: nombreDe(tiene) ?? null,
        quien: nombreDe(cambio) ?? null,
        razon: (quien === null && razon) || null,
      },
    ];
  });
}
