// La forma de la página entera, regla por regla, en el orden en que se dicen.
import type { Hallazgos } from '../hallazgos.ts';
import * as acomodo from './forma/acomodo.ts';
import * as etiquetas from './forma/etiquetas.ts';
import * as pastillas from './forma/pastillas.ts';
import type { Revision } from './forma/revision.ts';
import * as textos from './forma/textos.ts';
import { crearSeVe, distintos, ESCONDIDO, PLEGADO, seLee } from './visto.ts';

/** Dos con el mismo id: lo que se hace con uno le pasa al otro. */
function* idsRepetidos() {
  const vistos = new Set<string>();
  for (const { id } of document.querySelectorAll('[id]')) {
    if (vistos.has(id)) yield `dos con el mismo id: #${id}`;
    vistos.add(id);
  }
}

const REGLAS: readonly ((revision: Revision) => Iterable<string>)[] = [
  pastillas.partidas,
  pastillas.apretados,
  pastillas.juntoALosSaltos,
  pastillas.avisosApretados,
  pastillas.estadoDelChat,
  textos.puntosYTildes,
  acomodo.sinSimbolo,
  textos.dosPuntosDosVeces,
  textos.largosSinVerMas,
  etiquetas.sinNegritas,
  acomodo.porQueNo,
  acomodo.pegadas,
  acomodo.opcionSola,
  textos.citas,
  acomodo.saltosEncima,
  etiquetas.fueraDeSuRenglon,
  idsRepetidos,
];

export function forma(leido = seLee(document.body)): {
  malos: string[];
  colores: Hallazgos['colores'];
} {
  const revision = { seVe: crearSeVe(`${ESCONDIDO}, ${PLEGADO}`), leido };
  return {
    malos: distintos(REGLAS.flatMap(regla => [...regla(revision)])),
    colores: pastillas.colores(revision),
  };
}
