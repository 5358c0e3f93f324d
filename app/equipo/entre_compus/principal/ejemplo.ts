// Lo que se contestaría a las demás compus mientras la aplicación se fotografía: nada sale de ésta.
import type { Llega, Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { ENCARGADA, ejemplo as espera, TITULAR } from '../comun/ejemplo.ts';
import type {
  DeEsaCompu,
  entreCompus,
  PaseDePregunta,
  RespuestaAlEquipo,
} from '../comun/puente.ts';
import type { PapelDeOtra } from '../comun/registros.ts';

/** Lo que una escena puede cambiar o leer. */
export const foto = {
  respuestas: [] as Llega<RespuestaAlEquipo>[],
  pasadas: [] as Pick<PaseDePregunta, 'id' | 'a'>[],
  abiertos: [] as (Partial<DeEsaCompu> & { i?: number; papel?: string })[],
  /** Lo que la otra compu publica hoy de ese papel; sin esto, lo mismo que se ve. */
  hoy: null as Pick<PapelDeOtra, 'huella' | 'corrida'> | null,
};

const anotar = (cual: (typeof foto.abiertos)[number]) => {
  foto.abiertos.push(cual);
  return { ok: true };
};

export const ejemplo: Partial<Respuestas<typeof entreCompus>> = {
  responderEquipo(d) {
    const papel = d.nombre || 'Ese papel';
    if (foto.hoy && !d.vio.huella)
      return {
        error: `No se sabe qué versión de “${papel}” tenías abierta: ábrelo otra vez y decide con el papel a la vista.`,
      };
    if (foto.hoy && foto.hoy.huella !== d.vio.huella) {
      const deNuevo = d.vio.corrida && d.vio.corrida !== foto.hoy.corrida;
      const luego =
        d.eleccion === 'aprobar' ? 'para decidir con la versión nueva' : 'y vuelve a pedirlo';
      return {
        error: `“${papel}” cambió en su compu desde que lo abriste${deNuevo ? ': se volvió a hacer' : ''}. Ábrelo otra vez ${luego}.`,
        otraVersion: true,
      };
    }
    foto.respuestas.push(d);
    const { eleccion, texto = '', quien = ENCARGADA } = d;
    const dicha = { rid: 'f'.repeat(24), fecha: new Date().toISOString(), eleccion, texto, quien };
    return {
      ok: true,
      respuesta: { ...dicha, mia: true, estado: 'por_aplicar' },
      para: espera().gente![0]!,
    };
  },
  pasarPregunta({ id, a, nombre, quien = TITULAR }) {
    foto.pasadas.push({ id, a });
    const pasada = a
      ? { a: { compu: a, persona: nombre ?? null }, por: quien, fecha: new Date().toISOString() }
      : null;
    return { ok: true, id, pasada };
  },
  escogerPapel: () => ({ ok: true }),
  cuantoDifieren: () => ({ cifras: 3, iguales: false }),
  abrirPapelEquipo: anotar,
  abrirFuenteEquipo: anotar,
  abrirHecho: anotar,
  abrirProgramaEquipo: () => anotar({ papel: 'programa' }),
};
