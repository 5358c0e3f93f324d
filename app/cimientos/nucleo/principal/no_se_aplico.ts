// Lo que esta persona decidió desde otra compu, o desde una copia, y allá no se aplicó: se le avisa una vez, con qué pasó.
// Quien lo sabe le pasa todas las que hoy están así; aquí se recuerda de cuáles ya se avisó.
//
//     const decirNoSeAplico = crearNoSeAplico({ ...base, cual: 'a_distancia' });
//     await decirNoSeAplico([{ id, que: 'Aprobar “Bancos”', auditoria: 'Añil, 2026', porque: 'Se volvió a hacer' }]);
import { join } from 'node:path';
import { enumerar } from '../../texto/comun/enumerar.ts';
import { conPunto } from '../../texto/comun/frases.ts';
import { textos } from '../comun/formas.ts';
import type { Base } from './base.ts';
import { crearCuaderno } from './cuaderno.ts';

/** De cuántas se recuerda que ya se avisó. */
const AVISADAS = 1000;

export interface NoSeAplico {
  id: string;
  /** Lo que decidió, en palabras. */
  que: string;
  /** La empresa y su año, si se sabe. */
  auditoria?: string | null;
  /** Qué vale en su lugar, o qué cambió. */
  porque: string;
}

/** «Aprobar “Bancos” y aprobar “Caja”». */
const seguida = (que: string) => que.replace(/^\p{Lu}(?=\p{Ll}*r )/u, letra => letra.toLowerCase());

export function avisoNoSeAplico(todas: readonly NoSeAplico[]): { titulo: string; texto: string } {
  // Lo que decidió igual en dos de sus compus es una sola cosa.
  const unas = [...new Map(todas.map(una => [`${una.auditoria}|${una.que}`, una])).values()];
  const deVarias = new Set(unas.map(({ auditoria }) => auditoria)).size > 1;
  const [una] = unas;
  if (una && unas.length === 1) {
    const de = una.auditoria ? `${una.auditoria}: ` : '';
    return { titulo: `No se aplicó: ${una.que}`, texto: `${de}${conPunto(una.porque)}` };
  }
  return {
    titulo: `No se aplicaron ${unas.length} cosas que decidiste`,
    texto: conPunto(
      enumerar(
        unas.map(({ que, auditoria }, i) => {
          const dicha = i === 0 ? que : seguida(que);
          return deVarias && auditoria ? `${dicha} (${auditoria})` : dicha;
        }),
      ),
    ),
  };
}

type Piezas = Pick<Base, 'datos' | 'notificar'> & {
  /** De dónde vienen: cada quien recuerda las suyas. */
  cual: string;
};

export function crearNoSeAplico({ cual, datos, notificar }: Piezas) {
  const avisadas = crearCuaderno<readonly string[] | null>(
    join(datos, `no_se_aplico_${cual}.json`),
    // Sin archivo no es que no haya ninguna: es la primera vez, y lo de antes ya no es noticia.
    leido => (Array.isArray(leido) ? textos(leido) : null),
  );
  return async (unas: readonly NoSeAplico[]): Promise<void> => {
    let nuevas: readonly NoSeAplico[] = [];
    await avisadas.cambiar(antes => {
      nuevas = antes ? unas.filter(({ id }) => !antes.includes(id)) : [];
      if (antes && nuevas.length === 0) return antes;
      return [...(antes ?? []), ...(antes ? nuevas : unas).map(({ id }) => id)].slice(-AVISADAS);
    });
    if (nuevas.length > 0) await notificar(avisoNoSeAplico(nuevas));
  };
}
