// El despacho inventado de las fotos: nada sale de la página, y lo que saldría queda a la vista de quien la fotografía.
//
//   varemoEjemplo({ yo, vistas, copias, mias, papel, cerrado: true })
import type {
  Archivos,
  Contenido,
  Lista,
  MiDecision,
  Origen,
  PapelLlegado,
  Salio,
  Vista,
  Yo,
} from '../copia/registros.ts';

/** Como la anota la escena: lo que viaja cifrado, en `contenido`. */
type DecisionDeEjemplo = Omit<Partial<MiDecision>, 'contenido'> & {
  /**
   * Only `id` and `estado` are required. What a scene leaves out is filled in by `comoDecision`.
   */
  id: string;
  estado: MiDecision['estado'];
  contenido?: Partial<Contenido>;
  /** Lo que contestó la compu que la lleva. */
  resultadoClaro?: { que: string; texto: string };
};

/**
 * What a scene hands over. `confirmar` and `retirar` replace `mias` on this very object, so
 * whoever holds it sees the new states too.
 */
export interface RegistroDeEjemplo {
  yo: Yo;
  vistas: Lista | Vista[];
  /** Los archivos de cada copia, por «empresa:compu». */
  copias: Record<string, Archivos>;
  /** Los de una versión más nueva, por «empresa:compu:versión». */
  copiasDeVersion?: Record<string, Archivos>;
  mias: DecisionDeEjemplo[];
  papel?: { paginas: string[]; total: number; archivo: string };
  cerrado?: boolean;
}

declare global {
  var varemoEjemploVistas: Lista | Vista[] | undefined;
  var varemoEjemploDemora: number | undefined;
  var decisionesCelular: { id: string; empresa: string; compu: string; contenido: string }[];
  var retiradasCelular: string[];
  var conteosCelular: object[];
}

/**
 * A bare array becomes a list with `copia: true`. A `Lista` goes through untouched, so a scene can
 * set its other fields itself.
 */
const comoLista = (dicho: Lista | Vista[]): Lista =>
  Array.isArray(dicho) ? { copia: true, vistas: dicho } : dicho;

/**
 * Must build the same key the scene used in `copias`. With `:` and the version added, it is the
 * key of `copiasDeVersion`.
 */
const deCual = ({ empresa, compu }: Vista) => `${empresa}:${compu}`;

const TITULOS: Partial<Record<string, string>> = {
  autorizar: 'Autorizar',
  no_autorizar: 'No autorizar',
};

/**
 * Fills a sparse decision. The empty defaults come before `...una`, so the scene's own values win;
 * `tipo`, `objeto` and `titulo` come after it because they are worked out here, with `contenido`
 * ahead of the outer fields. With `contenido: { tipo: 'autorizar', objeto: { pago: 'P-7' } }` and
 * no other title, it reads "Autorizar P-7".
 */
function comoDecision({ contenido, resultadoClaro, ...una }: DecisionDeEjemplo): MiDecision {
  const tipo = contenido?.tipo ?? una.tipo ?? 'aprobar';
  // Sin decir de qué son, cada una es de otra cosa.
  const objeto = contenido?.objeto ?? una.objeto ?? { id: una.id };
  // A `tipo` without an entry in `TITULOS` gives undefined, which the filter drops: 'aprobar' over
  // P-7 reads just "P-7". Without `contenido` there is nothing to build from, and the title falls
  // back to the scene's or to the fixed phrase.
  const deQue = contenido && [TITULOS[tipo], Object.values(objeto)[0]].filter(Boolean).join(' ');
  return {
    empresa: '',
    compu: '',
    decidida: new Date().toISOString(),
    ...una,
    tipo: tipo as MiDecision['tipo'],
    objeto,
    titulo: resultadoClaro?.que ?? una.titulo ?? (deQue || 'Una decisión'),
    ...(resultadoClaro && {
      resultado: {
        texto: resultadoClaro.texto,
        por_que: resultadoClaro.texto,
        ...(resultadoClaro.texto.includes('cambió') && { clase: 'cambio' }),
      },
    }),
    contenido: { tipo, objeto, ...contenido } as Contenido,
  };
}

export function deEjemplo(registro: RegistroDeEjemplo): Origen {
  const { copias, copiasDeVersion = {}, papel, yo } = registro;
  const pedidos = new Set<string>();
  // The lists are global and start again with each call, so calling this twice on one page drops
  // what the first origin had noted.
  globalThis.decisionesCelular = [];
  globalThis.retiradasCelular = [];
  globalThis.conteosCelular = [];
  const salio: Salio = { ok: true };
  let prendidos = false;
  // Reads `registro.mias` on each call, not once at the start; otherwise what `confirmar` and
  // `retirar` change would not show.
  const mias = async () => ({ decisiones: registro.mias.map(comoDecision) });
  return {
    yo,
    guardada: async () => null,
    async lista() {
      await new Promise(listo => setTimeout(listo, globalThis.varemoEjemploDemora ?? 0));
      // Read after the wait, so a list put in the global while this was loading is the one that
      // comes out.
      return comoLista(globalThis.varemoEjemploVistas ?? registro.vistas);
    },
    // The exact version wins over the general copy: for version 2 it looks up `e:c:2`, then `e:c`,
    // and ends with no files.
    abrir: async vista => ({
      vista,
      archivos: copiasDeVersion[`${deCual(vista)}:${vista.version}`] ?? copias[deCual(vista)] ?? {},
    }),
    seAbrio: async () => null,
    yaSePidio: (_, { id }) => pedidos.has(id),
    async papel(_, { id }) {
      // Noted before looking whether there is a paper, so `yaSePidio` says yes even when the
      // answer was `no_esta`.
      pedidos.add(id);
      if (!papel) return { estado: 'no_esta', razon: 'En el ejemplo no hay papeles.' };
      const suyo: PapelLlegado = { estado: 'listo', ...papel, pdf: null, huella: null };
      return suyo;
    },
    mias,
    miasGuardadas: mias,
    // Only notes what was decided, as readable JSON; it does not add it to `mias`. The answer is a
    // copy of `salio`, so `en_linea` does not stick to the object the other methods return. A
    // false `en_linea` is passed on; an undefined one leaves the key out.
    async decidir({ compu, empresa, en_linea }, contenido, id) {
      decisionesCelular.push({ id, empresa, compu, contenido: JSON.stringify(contenido) });
      return { ...salio, ...(en_linea !== undefined && { en_linea }) };
    },
    async confirmar({ compu, contenido, empresa, id }, razon) {
      // JSON drops an undefined `razon`, so a confirmation without one leaves no empty field.
      const dicho = JSON.stringify({ ...contenido, razon });
      decisionesCelular.push({ id, empresa, compu, contenido: dicho });
      registro.mias = registro.mias.map(una =>
        una.id === id ? { ...una, estado: 'por_aplicar' } : una,
      );
      return salio;
    },
    async retirar({ id }) {
      retiradasCelular.push(id);
      registro.mias = registro.mias.map(una =>
        una.id === id ? { ...una, estado: 'retirada' } : una,
      );
      return salio;
    },
    async contar(_, conteo) {
      conteosCelular.push(conteo);
      return salio;
    },
    yaContado: async () => ({ renglones: {}, cosas: 0 }),
    escribir: async () => {},
    otraVez: async () => {},
    avisos: async () => (prendidos ? 'prendidos' : 'apagados'),
    async cambiarAvisos(prender) {
      prendidos = prender;
      return salio;
    },
    sacarCompu: async () => salio,
    quitar: async () => salio,
  };
}
