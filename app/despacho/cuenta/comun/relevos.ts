// Lo que la persona firmaba, revisaba o llevaba y ya no, y lo que ahora le toca: qué, quién lo cambió y por qué.
import { DEJAR, type Espera } from '../../../agenda/teespera/comun/teespera.ts';
import type { RelevoDeLaNube } from '../../../cimientos/nube/comun/registros.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { fechaCorta } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto, sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { lasNombra } from '../../gente/comun/a_su_cargo.ts';

/** Con el nombre del cliente, y la razón, ya descifrados. */
export type Relevo = Omit<RelevoDeLaNube, 'auditoria'> & { titulo: string };

/**
 * The same key is compared with `dejadas` and handed back in `hecha`. For id 7 it is `relevo:7`;
 * if its form changes, what was already dismissed shows up again.
 */
const llaveDe = ({ id }: Relevo) => `relevo:${id}`;

interface Dice {
  /** «Ya no firmas …: …» y «Ahora firmas …: …». */
  tu: string;
  /**
   * `las` is the pronoun "la" or "las", picked by how many audits the sentence covers, so the
   * phrase has to read well with both.
   */
  quien: (las: string, nombre: string) => string;
  nadie: (las: string) => string;
  antes: (las: string, nombre: string) => string;
}

/**
 * Being a full Record over `que`, it stops compiling when a new kind of change is added to the
 * cloud's type without its four phrases.
 */
const DICE: Readonly<Record<Relevo['que'], Dice>> = {
  firma: {
    tu: 'firmas',
    quien: (las, nombre) => `${las} firma ${nombre}`,
    nadie: las => `todavía no ${las} firma nadie`,
    antes: (las, nombre) => `antes ${las} firmaba ${nombre}`,
  },
  revisa: {
    tu: 'revisas la calidad de',
    quien: (las, nombre) => `${las} revisa ${nombre}`,
    nadie: las => `ya no ${las} revisa nadie`,
    antes: (las, nombre) => `antes ${las} revisaba ${nombre}`,
  },
  encargado: {
    tu: 'llevas como encargado',
    quien: (las, nombre) => `${las} lleva ${nombre}`,
    nadie: las => `todavía no ${las} lleva nadie`,
    antes: (las, nombre) => `antes ${las} llevaba ${nombre}`,
  },
};

/**
 * Takes what changed from the first entry, so the list can't be empty and its members must agree
 * on what `deQue` compares. Their hours may differ: there, `cuando` counts only up to the day.
 */
function frase(suyos: readonly Relevo[], hoy: Date): string {
  const { que, deja, antes, ahora, quien, razon, cuando } = suyos[0]!;
  const dice = DICE[que];
  const las = suyos.length > 1 ? 'las' : 'la';
  const alguien = 'alguien más';
  const sigue = ahora ? dice.quien(las, ahora) : dice.nadie(las);
  const cual = lasNombra(suyos.map(({ titulo }) => titulo));
  // A loss tells who has the work now; a gain tells who had it before, or "alguien más" when there
  // is no earlier name.
  const cambio = deja
    ? `Ya no ${dice.tu} ${cual}: ${sigue}.`
    : `Ahora ${dice.tu} ${cual}: ${dice.antes(las, antes ?? alguien)}.`;
  const fecha = fechaCorta(cuando, hoy);
  const loCambio = quien ? `Lo cambió ${quien} el ${fecha}` : `Cambió el ${fecha}`;
  return `${cambio} ${conPunto(razon ? `${loCambio}: ${citado(sinPunto(razon))}` : loCambio)}`;
}

/** Lo que cambió junto se dice junto. */
const deQue = ({ que, deja, antes, ahora, quien, razon, cuando }: Relevo) =>
  JSON.stringify([que, deja, antes, ahora, quien, razon, cuando.slice(0, 10)]);

export function esperaDeRelevos(
  relevos: readonly Relevo[],
  dejadas: readonly string[],
  hoy: Date,
): Espera[] {
  // Dismissed entries drop out before grouping, so a group dismissed in part comes back with just
  // the rest. A Map keeps insertion order: each group stays where its first entry was.
  const juntos = new Map<string, Relevo[]>();
  for (const uno of relevos)
    if (!dejadas.includes(llaveDe(uno)))
      juntos.set(deQue(uno), [...(juntos.get(deQue(uno)) ?? []), uno]);
  // The notice is identified by its first entry's id, but `hecha` carries the key of every entry
  // in the group, in the form `dejadas` is checked against.
  return [...juntos.values()].map(suyos => ({
    clave: 'relevo',
    cual: suyos[0]!.id,
    tono: 'warn',
    titulo: suyos[0]!.deja ? 'Ya no te toca' : 'Ahora te toca',
    n: suyos.length,
    detalle: frase(suyos, hoy),
    boton: '',
    opciones: [[DEJAR, 'Entendido']],
    hecha: suyos.map(llaveDe),
  }));
}
