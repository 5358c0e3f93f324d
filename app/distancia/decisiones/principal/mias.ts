// Las decisiones de la persona de esta compu. Preguntar por ellas también manda las que se quedaron sin salir.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type {
  OpcionesPrograma,
  ProgramResult,
} from '../../../cimientos/programas/principal/tipos.ts';
import { nombresDeHoy } from '../../copias/comun/nombres.ts';
import type { CopyEntry } from '../../copias/comun/registros.ts';
import type { Decision, DecisionList } from '../comun/registros.ts';

const VALE_MS = 20_000;
const NINGUNA: DecisionList = { decisiones: [] };

/** De lo que contesta el programa, lo que tiene forma de decisión. Si sólo dice qué falló, siguen las de antes. */
function comoLista(dicho: Record<string, unknown>, antes: DecisionList): DecisionList {
  const { decisiones, sin_red, error } = dicho;
  const suyas = Array.isArray(decisiones) ? decisiones : antes.decisiones;
  return {
    decisiones: suyas.filter(
      (una): una is Decision =>
        esRegistro(una) && typeof una.id === 'string' && typeof una.tipo === 'string',
    ),
    sin_red: sin_red === true,
    error: typeof error === 'string' ? error : null,
  };
}

/** Corre el programa que guarda, manda y aplica las decisiones. */
export type CorrerDistancia = (
  args: readonly string[],
  opciones?: OpcionesPrograma,
) => Promise<ProgramResult>;

interface Piezas {
  hayNube: () => Promise<boolean>;
  distancia: CorrerDistancia;
  /** Llegó una lista de la nube. */
  alLeer: (lista: DecisionList) => void;
  ahora?: () => number;
}

export function crearMias({ alLeer, hayNube, distancia, ahora = Date.now }: Piezas) {
  let guardada: { lista: DecisionList; cuando: number } | null = null;
  /** Lo que se mandó, se confirmó o se retiró deja vieja una lista que ya venía en camino. */
  let vez = 0;
  return {
    async misDecisiones(forzar = false): Promise<DecisionList> {
      if (!(await hayNube())) return NINGUNA;
      if (!forzar && guardada && Math.abs(ahora() - guardada.cuando) < VALE_MS)
        return guardada.lista;
      const esta = vez;
      const { salida } = await distancia(['mias', '--json']);
      const dicho = ultimoJson(salida);
      const antes = guardada?.lista ?? NINGUNA;
      // No contestó: lo que ya se decidió sigue decidido.
      if (!esRegistro(dicho)) return antes;
      const lista = comoLista(dicho, antes);
      if (esta === vez) guardada = { lista, cuando: ahora() };
      if (!lista.sin_red && !lista.error) alLeer(lista);
      return lista;
    },
    /** La última que se leyó, sin preguntar. */
    ultima: (): DecisionList => guardada?.lista ?? NINGUNA,
    sabidas: (): readonly Decision[] => guardada?.lista.decisiones ?? [],
    /** Acaba de salir: mientras se vuelve a leer la lista, ya está decidida. */
    agregar(una: Decision): void {
      const { lista, cuando } = guardada ?? { lista: NINGUNA, cuando: 0 };
      if (lista.decisiones.some(({ id }) => id === una.id)) return;
      guardada = { lista: { ...lista, decisiones: [una, ...lista.decisiones] }, cuando };
    },
    olvidar() {
      vez += 1;
      if (guardada) guardada.cuando = 0;
    },
  };
}

/** De qué auditoría es, quién la lleva y si su compu está prendida: cada una habla de cómo está hoy. */
export function conQuienLleva(
  lista: DecisionList,
  copias: readonly CopyEntry[],
  quienLleva: (copia: CopyEntry) => string,
): DecisionList {
  const nombres = nombresDeHoy(copias);
  const decisiones = lista.decisiones.map(dicha => {
    const una = { ...dicha, auditoria: nombres.get(dicha.empresa) ?? dicha.auditoria };
    const copia = copias.find(
      ({ empresa, compu }) => empresa === una.empresa && compu === una.compu,
    );
    if (!copia) return una;
    const sabe = typeof una.en_linea === 'boolean' && una.estado !== 'por_aplicar';
    return {
      ...una,
      quien: una.quien || quienLleva(copia),
      en_linea: sabe ? una.en_linea : copia.en_linea === true,
    };
  });
  return { ...lista, decisiones };
}
