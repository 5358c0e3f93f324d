// A quien firmaba, revisaba o llevaba una auditoría y ya no, se le dice; también a quien la toma. Lo que cambió se sabe de
// comparar cómo estaban antes de cada petición: puede ser un papel, un acceso o lo que dice la carpeta de su equipo.
import type { Despacho } from '../datos.ts';
import { DIA, fechaDe, type Pedido } from '../pedido.ts';
import { quienesDe } from './auditorias.ts';
import { esDeAlguien, type Junta, juntasDe } from './juntas.ts';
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

interface Relevo extends Cargo {
  id: string;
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

const deEseCargo = (despacho: Despacho, { empresa, ejercicio }: Cargo) =>
  juntasDe(despacho, { empresa, ejercicio: ejercicio ?? undefined });

/** Quiénes lo son hoy: si la llevan varios equipos, el de cada uno. */
function quienesSon(despacho: Despacho, cargo: Cargo): { quien: string; en?: Junta }[] {
  const { que, empresa } = cargo;
  if (que === 'encargado') {
    const quien = encargadosDe(despacho)[empresa];
    return quien ? [{ quien }] : [];
  }
  const juntas = deEseCargo(despacho, cargo);
  const siguen = juntas.filter(esDeAlguien);
  return (siguen.length > 0 ? siguen : juntas).flatMap(en => {
    const quien = quienesDe(despacho, en)[que];
    return quien ? [{ quien, en }] : [];
  });
}

type Cargos = ReadonlyMap<string, { cargo: Cargo; quien: string; en?: Junta }>;

export function cargosDe(despacho: Despacho): Cargos {
  const cargos = [
    ...(despacho.juntas ?? []).flatMap(({ empresa, ejercicio }): Cargo[] => [
      { que: 'firma', empresa, ejercicio },
      { que: 'revisa', empresa, ejercicio },
    ]),
    ...Object.keys(despacho.encargados).map(
      (empresa): Cargo => ({ que: 'encargado', empresa, ejercicio: null }),
    ),
  ];
  return new Map(
    cargos.flatMap(cargo =>
      quienesSon(despacho, cargo).map(uno => [
        [cargo.que, cargo.empresa, cargo.ejercicio, uno.quien].join(),
        { cargo, ...uno },
      ]),
    ),
  );
}

export function anotarRelevos({ despacho, persona, ahora }: Pedido, antes: Cargos): void {
  const hoy = cargosDe(despacho);
  // El equipo que quitó la suya de su lista no le quitó nada a nadie.
  const dejaron = [...antes].flatMap(([clave, suyo]) =>
    hoy.has(clave) || (suyo.en && !esDeAlguien(suyo.en)) ? [] : suyo,
  );
  const tomaron = [...hoy].flatMap(([clave, suyo]) => (antes.has(clave) ? [] : suyo));
  if (dejaron.length + tomaron.length === 0) return;
  const relevos = (despacho.relevos ?? []).filter(
    ({ cuando }) => Date.parse(cuando) > ahora - SE_DICE,
  );
  const anotar = (cargo: Cargo, suyo: Pick<Relevo, 'para' | 'antes' | 'ahora'>) => {
    const { que } = cargo;
    // Su carpeta lo sigue nombrando: lo dejó de ser por su papel o su acceso.
    const loDiceSuCarpeta =
      que !== 'encargado' &&
      !deEseCargo(despacho, cargo).some(una => una[que]?.quien === suyo.antes);
    const quien = loDiceSuCarpeta ? null : persona.id;
    relevos.push({ ...cargo, ...suyo, id: crypto.randomUUID(), quien, cuando: fechaDe(ahora) });
  };
  for (const { cargo, quien } of dejaron) {
    const otro = tomaron.find(uno => elMismo(uno.cargo, cargo))?.quien ?? null;
    anotar(cargo, { para: quien, antes: quien, ahora: otro });
  }
  for (const { cargo, quien } of tomaron) {
    // Pudo quedarse sin nadie unos días.
    const de = relevos.findLast(uno => elMismo(uno, cargo) && uno.para === uno.antes)?.antes;
    if (de && de !== quien) anotar(cargo, { para: quien, antes: de, ahora: quien });
  }
  despacho.relevos = relevos;
}

/** Lo que a esa persona se le dice, si no lo cambió ella y sigue siendo así. */
export function relevosDe({ despacho, persona, ahora }: Pedido) {
  const nombreDe = (id: string | null) => despacho.personas.find(una => una.id === id)?.nombre;
  return (despacho.relevos ?? []).flatMap(uno => {
    const { para, quien, ...relevo } = uno;
    const { que, empresa, antes, cuando } = uno;
    const son = quienesSon(despacho, uno).map(hoy => hoy.quien);
    const deja = para === antes;
    if (para !== persona.id || son.includes(para) === deja) return [];
    if (Date.parse(cuando) < ahora - SE_DICE) return [];
    const toma = uno.ahora ?? son[0] ?? null;
    const puestos =
      que === 'encargado' ? [] : deEseCargo(despacho, uno).flatMap(una => una[que] ?? []);
    const { puso, razon } = puestos.find(puesto => puesto.quien === toma) ?? {};
    const cambio = quien ?? puso ?? null;
    if (cambio === persona.id) return [];
    return [
      {
        ...relevo,
        deja,
        auditoria: despacho.nombres?.[empresa] ?? null,
        antes: nombreDe(antes) ?? null,
        ahora: nombreDe(toma) ?? null,
        quien: nombreDe(cambio) ?? null,
        razon: (quien === null && razon) || null,
      },
    ];
  });
}
