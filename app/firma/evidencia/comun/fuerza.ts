// «Lo fuerte de la evidencia»: cada papel terminado con su nivel, por qué lo tiene y las fuentes que cita.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto, sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { type Estados, type Fila, type Fuente, numero, texto } from '../../piezas/comun/fila.ts';
import { cuantosDe } from './filas.ts';

export const NIVEL = {
  fuerte: ['listo', 'Fuerte'],
  media: ['espera', 'Media'],
  debil: ['rojo', 'Débil'],
} as const satisfies Estados;

/** Lo que no se conoce cuenta como lo más débil. */
const nivelDe = (valor: unknown) => NIVEL[valor as keyof typeof NIVEL] ?? NIVEL.debil;

const NADIE_DIJO =
  'De alguna fuente nadie dijo de quién es o cómo llegó: cuenta como lo más débil hasta que se diga.';

export interface FilaDeEvidencia extends Fila {
  papel: string;
  rubro: string | null;
  fuentes: readonly Fuente[];
}

export interface LaEvidencia {
  filas: readonly FilaDeEvidencia[];
  fuertes: number;
  medias: number;
  debiles: number;
  pideMas: number;
  /** Dónde se ve lo de los papeles que hicieron las demás compus; vacío si no hay. */
  deOtras: string;
  markdown: string;
}

function fuenteDe(una: Readonly<Record<string, unknown>>): Fuente[] {
  const nombre = texto(una.nombre);
  if (!nombre) return [];
  const dice = conMinuscula(sinPunto(texto(una.texto)));
  const donde = texto(una.donde);
  if (una.cuenta !== true) return [{ nombre, lugar: `${donde} · ${dice}`, tono: '' }];
  const [tono, chip] = nivelDe(una.nivel);
  return [{ nombre, lugar: `${donde} · ${chip}: ${dice}`, tono }];
}

function filaDe(una: Readonly<Record<string, unknown>>): FilaDeEvidencia[] {
  const papel = texto(una.papel);
  if (!papel) return [];
  const [tono, chip] = nivelDe(una.nivel);
  const porQue = `cubre un riesgo significativo (${texto(una.riesgo)}): a mayor riesgo, evidencia más persuasiva.`;
  return [
    {
      papel,
      rubro: texto(una.rubro) || null,
      tono,
      chip,
      renglones: [
        ...(una.pide_mas === true ? [['Pide más', porQue] as const] : []),
        ['', conPunto(texto(una.texto))],
      ],
      fuentes: registros(una.fuentes).flatMap(fuenteDe),
      nota: Array.isArray(una.se_supuso) && una.se_supuso.length > 0 ? NADIE_DIJO : null,
    },
  ];
}

export function verFuerza(dicho: unknown): LaEvidencia | null {
  if (!esRegistro(dicho)) return null;
  const deOtras = texto(dicho.de_otras);
  // La compu que no ha hecho ninguno, como la del socio, dice dónde se ven.
  if (registros(dicho.papeles).length === 0 && !deOtras) return null;
  const cuantos = cuantosDe(dicho.cuantos);
  return {
    filas: registros(dicho.papeles).flatMap(filaDe),
    fuertes: cuantos('fuerte'),
    medias: cuantos('media'),
    debiles: cuantos('debil'),
    pideMas: numero(dicho.pide_mas),
    deOtras,
    markdown: texto(dicho.markdown),
  };
}
