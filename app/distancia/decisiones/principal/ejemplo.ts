// Lo que se decide a distancia mientras la aplicación se fotografía: nada sale de esta compu.
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { nombreDe, quienLleva } from '../../copias/comun/nombres.ts';
import type { CopyEntry } from '../../copias/comun/registros.ts';
import { ejemplo as deSiempre } from '../comun/ejemplo.ts';
import { paraLaLista } from '../comun/lista.ts';
import type { decisiones as tabla } from '../comun/puente.ts';
import type { Decision, DecisionList, PedidoDeDecidir } from '../comun/registros.ts';
import { pasoQueCumple } from './mandar.ts';

/** Lo que una escena puede cambiar o leer. */
export const foto = {
  /** Null: las de siempre. */
  decisiones: null as DecisionList | null,
  /** Lo que se mandó, en orden. */
  mandadas: [] as PedidoDeDecidir[],
  /** La copia del papel estuvo abierta tan poco que se pregunta antes. */
  aprisa: true,
};

const lista = (): DecisionList => {
  foto.decisiones ??= deSiempre(Date.now());
  return foto.decisiones;
};

const cambiar = (id: string, como: (antes: Decision) => Decision): { ok: true } => {
  const antes = lista();
  foto.decisiones = {
    ...antes,
    decisiones: antes.decisiones.map(una => (una.id === id ? como(una) : una)),
  };
  return { ok: true };
};

const alAzar = () => crypto.randomUUID().replaceAll('-', '');

/** `copias` son las del despacho de ejemplo: dicen de qué empresa es cada decisión y quién la lleva. */
export const crearEjemplo = (
  copias: () => readonly CopyEntry[],
  pasoHecho: (paso: string) => unknown,
): Respuestas<typeof tabla> => ({
  misDecisiones: () => paraLaLista(lista(), Date.now()),
  decidirDistancia(d) {
    if (d.tipo === 'aprobar' && foto.aprisa && !d.confirmado)
      return {
        confirmar: true,
        texto: `Tuviste tu copia de “${d.objeto.papel}” abierta unos 2 minutos; es mucho menos de lo que suele tomar revisar un papel. ¿Ya revisaste sus cifras contra su fuente? Si sí, apruébalo.`,
        boton: 'Sí, ya las revisé: aprobar',
      };
    foto.mandadas.push(d);
    const decidida = new Date().toISOString();
    const { empresa, compu } = d.copia;
    const copia = copias().find(una => una.empresa === empresa && una.compu === (d.compu ?? compu));
    const [quien, en_linea] = [quienLleva(copia ?? {}), copia?.en_linea === true];
    const nueva: Decision = {
      id: alAzar(),
      tipo: d.tipo,
      objeto: { ...d.objeto },
      titulo: d.titulo || d.tipo,
      ...d.copia,
      ...(d.compu && { compu: d.compu }),
      auditoria: nombreDe(copia ?? {}),
      decidida,
      estado: d.borrador ? 'por_confirmar' : 'por_aplicar',
      quien,
      en_linea,
    };
    const antes = lista();
    foto.decisiones = { ...antes, decisiones: [nueva, ...antes.decisiones] };
    const paso = pasoQueCumple(d);
    if (paso) pasoHecho(paso);
    return { ok: true, id: nueva.id, decidida, quien, en_linea };
  },
  confirmarDecision: ({ id }) => cambiar(id, una => ({ ...una, estado: 'por_aplicar' })),
  retirarDecision: ({ id, razon = null }) =>
    cambiar(id, una => ({
      ...una,
      estado: 'retirada',
      retirada: { fecha: new Date().toISOString(), razon },
    })),
});
