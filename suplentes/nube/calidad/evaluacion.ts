// La evaluación del año: lo que el registro junta de cada área, lo que propone, y lo que concluye el responsable final.
import { BASE } from '../../../app/calidad/despacho/comun/base.ts';
import type { Conclusion, FirmQuality } from '../../../app/calidad/despacho/comun/registros.ts';
import type { Despacho } from '../datos.ts';
import { type Pedido, rechazar } from '../pedido.ts';
import {
  type Anotado,
  anioDe,
  anotado,
  escrito,
  exigirQueResponda,
  finDelPasado,
  nombreDe,
  unoDe,
} from './comun.ts';
import { parrafos } from './del_anio.ts';
import { calidadDe } from './guardado.ts';
import { matrizDe } from './matriz.ts';

declare module './guardado.ts' {
  interface Calidad {
    evaluaciones: Evaluacion[];
  }
}

export interface Evaluacion extends Anotado {
  anio: string;
  conclusion: Conclusion;
  fundamento: string;
  acciones: string | null;
  propuesta: Conclusion | null;
}

const CONCLUSIONES = ['a', 'b', 'c'] as const;

const abiertas = (despacho: Despacho) =>
  calidadDe(despacho).deficiencias.filter(({ estado }) => estado !== 'corregida');

/** Sin la matriz aprobada no hay con qué comparar (NIGC 1, párrafo 54). */
function propuesta(pedido: Pedido): Conclusion | null {
  if (matrizDe(pedido).estado !== 'aprobada') return null;
  const graves = abiertas(pedido.despacho).filter(({ causa }) => causa?.grave);
  if (graves.some(({ causa }) => causa!.generalizada)) return 'c';
  return graves.length > 0 ? 'b' : 'a';
}

const seConcluyo = ({ despacho }: Pedido, anio: string) =>
  calidadDe(despacho).evaluaciones.some(una => una.anio === anio);

/** En enero se cierra el año que acaba de pasar: se puede concluir mientras éste no se concluya. */
function elPasado(pedido: Pedido): Pedido | null {
  const pasado = { ...pedido, ahora: finDelPasado(pedido) };
  // En un despacho que empezó este año no hay nada que concluir del otro.
  const hubo = Object.values(pedido.despacho.compus).some(
    ({ primera }) => Date.parse(primera) <= pasado.ahora,
  );
  return hubo && !seConcluyo(pedido, anioDe(pedido)) ? pasado : null;
}

function borradorDelPasado(pedido: Pedido): Pick<FirmQuality, 'anterior'> {
  const pasado = elPasado(pedido);
  if (!pasado) return {};
  const borrador = { parrafos: parrafos(pasado), propuesta: propuesta(pasado) };
  return { anterior: { anio: anioDe(pasado), borrador } };
}

export const verEvaluacion = (
  pedido: Pedido,
): Pick<FirmQuality, 'anterior' | 'evaluaciones' | 'borrador' | 'conclusiones'> => ({
  ...borradorDelPasado(pedido),
  evaluaciones: calidadDe(pedido.despacho).evaluaciones.map(una => ({
    ...una,
    quien: nombreDe(pedido.despacho, una.quien) ?? '',
  })),
  borrador: { parrafos: parrafos(pedido), propuesta: propuesta(pedido) },
  conclusiones: BASE.conclusiones,
});

export function evaluar(pedido: Pedido): void {
  exigirQueResponda(pedido, 'concluir_la_evaluacion');
  const { cuerpo, despacho } = pedido;
  const pasado = elPasado(pedido);
  const esDelPasado = pasado !== null && cuerpo.anio === anioDe(pasado);
  const anio = anioDe(esDelPasado ? pasado : pedido);
  if (String(cuerpo.anio) !== anio) rechazar(409, `Ya es ${anio}: mira otra vez lo que se evalúa.`);
  const conclusion = unoDe(CONCLUSIONES, cuerpo.conclusion, 'Falta tu conclusión.');
  const fundamento = escrito(cuerpo.fundamento, 20, 'Escribe su fundamento.');
  const SIN_ACCIONES = 'Si no sale limpia, escribe lo que se hace (NIGC 1, párrafo 55).';
  const acciones = conclusion === 'a' ? null : escrito(cuerpo.acciones, 10, SIN_ACCIONES);
  calidadDe(despacho).evaluaciones.push({
    anio,
    conclusion,
    fundamento,
    acciones,
    propuesta: propuesta(esDelPasado ? pasado : pedido),
    ...anotado(pedido),
  });
}

/** Si la última no salió limpia, lo sabe todo el despacho: la que se concluye en diciembre se lee también en enero. */
export function avisoDelAnio(pedido: Pedido) {
  const ultima = calidadDe(pedido.despacho).evaluaciones.at(-1);
  const sigue = ultima && Number(ultima.anio) >= Number(anioDe(pedido)) - 1;
  if (!sigue || ultima.conclusion === 'a') return null;
  const { anio, fecha, conclusion, acciones } = ultima;
  return { anio, fecha, conclusion, acciones };
}
