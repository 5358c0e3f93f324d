// De qué se platica aparte del chat, y lo que la hoja dice de cada cosa.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { type Decide, quienDecide } from '../../correcciones/comun/quien.ts';
import { decideSiInsiste } from '../../pendientes/comun/le_toca.ts';
import { YA_SE_CERRO } from '../../pendientes/comun/palabras.ts';
import type { Contestada, Pendiente } from '../../pendientes/comun/panel.ts';
import type { DeQue, DeUnaCopia, Lado } from './aclaraciones.ts';
import type { DeQueEs } from './propuestas.ts';

/** Una corrección que chocó con un aviso, con lo que su plática enseña. */
export interface CorreccionParaPlaticar {
  /** «C4». */
  id: string;
  /** Con quién es: quien la pidió o quien la decide. */
  para?: Lado;
  /** Quién la decide: el encargado o, sin esto, el socio que firma. */
  como?: string | null | undefined;
  que?: string | null;
  /** Su renglón de arriba: de qué papel es. */
  cabeza?: string | null;
  aviso?: { texto?: string | null } | null;
  /** Es de una cifra o de un documento: sin prueba, nadie la autoriza. */
  deHechos?: boolean;
  /** Deja un papel fuera del alcance: también con su fundamento la decide el socio. */
  saca?: boolean | undefined;
  /** La copia en la que se ve, si la lleva otra compu. */
  aDistancia?: DeUnaCopia | null;
  /** La tarjeta desde la que se abrió. */
  tarjeta?: string | null;
}

export type Asunto =
  | { papel: Pick<Papel, 'nombre' | 'rubro' | 'nota'> }
  | {
      pendiente: Pendiente;
      /** Lo que se concluyó quedó como su respuesta. */
      alContestar?: (contestada: Contestada) => void;
    }
  | { correccion: CorreccionParaPlaticar };

export const queEs = (asunto: Asunto): DeQueEs =>
  'papel' in asunto ? 'papel' : 'pendiente' in asunto ? 'pendiente' : 'correccion';

export function deQue(asunto: Asunto): DeQue {
  if ('papel' in asunto) return { rubro: asunto.papel.rubro, papel: asunto.papel.nombre };
  if ('pendiente' in asunto) return { pendiente: asunto.pendiente.id };
  const { id, para = 'persona' } = asunto.correccion;
  return { correccion: id, para };
}

/** Lo que la lista guarda de ella. */
export function notaDe(asunto: Asunto): string | null {
  if ('papel' in asunto) return asunto.papel.nota ?? null;
  return ('pendiente' in asunto ? asunto.pendiente.titulo : asunto.correccion.que) || null;
}

export type Clase = 'papel' | 'pendiente' | 'persona' | 'decide' | 'distancia';

export function claseDe(asunto: Asunto): Clase {
  if ('papel' in asunto) return 'papel';
  if ('pendiente' in asunto) return 'pendiente';
  const { aDistancia, para } = asunto.correccion;
  if (aDistancia) return 'distancia';
  return para === 'socio' ? 'decide' : 'persona';
}

/** Quién decide lo que se insista de eso. `sola`: esta compu no está unida a un despacho. */
export function quienLaDecide(asunto: Asunto, sola: boolean): Decide {
  if (sola) return 'nadie';
  if ('pendiente' in asunto) return decideSiInsiste(asunto.pendiente);
  return 'correccion' in asunto && asunto.correccion.como === 'encargado' ? 'encargado' : 'socio';
}

const VIDA = 'Si no la cierras, se borra sola a los 30 días sin uso.';
const DE_QUIEN_DECIDE =
  'Platica con Varemo lo que se insistió sin fundamento: el aviso, la evidencia y la razón de quien insistió. Tú decides si lo autorizas, con tu razón, desde tu cuenta.';

interface Explica {
  saludo: string;
  pie: string;
}

const aQuienLaPidio = (decide: Decide): Explica => ({
  saludo: `Platica con Varemo lo que se pidió: por qué choca y qué lo sostendría. Si traes un documento o la norma con su párrafo, lo abre y lo comprueba; sin eso, no se aplica${decide === 'nadie' ? '' : ` y lo decide ${quienDecide(decide)}`}.`,
  pie: `Lo que concluyan lo confirmas aquí, con tu nombre. ${VIDA}`,
});

const EXPLICA: Readonly<Record<Exclude<Clase, 'persona'>, Explica>> = {
  papel: {
    saludo:
      'Cuéntale a Varemo qué pasa con este papel: si ya subiste el archivo, si es otro o si no aplica.',
    pie: VIDA,
  },
  pendiente: {
    saludo:
      'Platica con Varemo sobre este pendiente: qué se vio, qué recomienda y por qué. Cuando decidas qué responder, te lo escribe y lo confirmas aquí.',
    pie: `Lo que concluyan queda como tu respuesta, con tu nombre. ${VIDA}`,
  },
  decide: {
    saludo: DE_QUIEN_DECIDE,
    pie: `El asistente te enseña lo que pidió la persona, el aviso, la evidencia y la norma, y te pide tu argumento. Lo que decidas lo confirmas aquí, con tu razón y tu cuenta. ${VIDA}`,
  },
  distancia: {
    saludo: DE_QUIEN_DECIDE,
    pie: 'Platicas en tu compu, con tu cuenta de Claude: el asistente te enseña lo que pidió la persona, el aviso, la evidencia y la norma. Lo que decidas lo aplica la compu que la lleva. Al terminar, la plática se borra.',
  },
};

const YA_CERRADO: Explica = {
  saludo: 'Platica con Varemo sobre este pendiente: qué se vio, qué recomienda y por qué.',
  pie: `${YA_SE_CERRO} ${VIDA}`,
};

/** Con qué empieza una plática nueva, y qué pasa con lo que se diga. Con el legajo cerrado, un pendiente no se contesta. */
export function explica(asunto: Asunto, cerrada: boolean, sola: boolean): Explica {
  if (cerrada && 'pendiente' in asunto) return YA_CERRADO;
  const clase = claseDe(asunto);
  return clase === 'persona' ? aQuienLaPidio(quienLaDecide(asunto, sola)) : EXPLICA[clase];
}
