// Lo que cada quien contestó en el modo tutor. Sólo lo ve quien responde por la calidad.
import type {
  CapacitacionDelTutor,
  ResultadoDelTutor,
} from '../../../app/calidad/despacho/comun/registros.ts';
import { esRegistro } from '../../../app/cimientos/nucleo/comun/formas.ts';
import type { Despacho } from '../datos.ts';
import { type Pedido, rechazar } from '../pedido.ts';
import { escrito, unoDe } from './comun.ts';
import { calidadDe } from './guardado.ts';

declare module './guardado.ts' {
  interface Calidad {
    tutor: DelTutor[];
  }
}

export interface DelTutor {
  quien: string;
  /** Cuándo la contestó, en su compu. */
  fecha: string;
  instructivo: string;
  tipo: 'norma' | 'probo';
  resultado: ResultadoDelTutor;
}

const JUNTAS = 50;
const RECIENTES = 10;
const FALTA = 'Falta qué se contestó.';
const TIPOS = ['norma', 'probo'] as const;
const RESULTADOS = ['acerto', 'fallo', 'salto'] as const;

export function recibirTutor({ cuerpo, despacho, persona }: Pedido): void {
  const { respuestas } = cuerpo;
  if (!Array.isArray(respuestas) || respuestas.length > JUNTAS) rechazar(400, FALTA);
  const nuevas = respuestas.map((una: unknown): DelTutor => {
    const { fecha, instructivo, tipo, resultado } = esRegistro(una) ? una : {};
    if (Number.isNaN(Date.parse(String(fecha)))) rechazar(400, FALTA);
    return {
      quien: persona.id,
      fecha: new Date(String(fecha)).toISOString(),
      instructivo: escrito(instructivo, 1, FALTA),
      tipo: unoDe(TIPOS, tipo, FALTA),
      resultado: unoDe(RESULTADOS, resultado, FALTA),
    };
  });
  // Si a su compu no le llegó la respuesta, las manda otra vez.
  const clave = (una: DelTutor) => [una.quien, una.fecha, una.instructivo].join('\n');
  const { tutor } = calidadDe(despacho);
  const ya = new Set(tutor.map(clave));
  tutor.push(...nuevas.filter(una => !ya.has(clave(una))));
}

export function verTutor(despacho: Despacho): CapacitacionDelTutor {
  const { tutor } = calidadDe(despacho);
  const porFecha = [...tutor].sort((a, b) => b.fecha.localeCompare(a.fecha));
  const nombre = (quien: string) => despacho.personas.find(({ id }) => id === quien)!.nombre;
  const quienes = despacho.personas.filter(({ id }) => tutor.some(({ quien }) => quien === id));
  return {
    total: tutor.length,
    personas: quienes.map(({ id, nombre: suyo }) => {
      const suyas = porFecha.filter(({ quien }) => quien === id);
      const son = (cual: ResultadoDelTutor) =>
        suyas.filter(({ resultado }) => resultado === cual).length;
      return {
        id,
        nombre: suyo,
        acerto: son('acerto'),
        fallo: son('fallo'),
        salto: son('salto'),
        ultima: suyas[0]?.fecha ?? null,
      };
    }),
    recientes: porFecha
      .slice(0, RECIENTES)
      .map(({ quien, ...una }) => ({ ...una, nombre: nombre(quien) })),
  };
}
