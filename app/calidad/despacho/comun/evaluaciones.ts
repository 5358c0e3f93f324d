// Lo que se concluyó del sistema de calidad en un año, para enseñarlo en una inspección.
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import type { Conclusion, Evaluacion, FirmQuality } from './registros.ts';

export const ROTULOS: Readonly<Record<Conclusion, string>> = {
  a: 'Da seguridad razonable',
  b: 'Salvo deficiencias graves',
  c: 'No da seguridad razonable',
};

/** La que vale de cada año que ya pasó, lo más nuevo primero. */
export function deOtrosAnios({ anio, evaluaciones }: FirmQuality): Evaluacion[] {
  const ultimas = new Map(evaluaciones.map(una => [una.anio, una]));
  ultimas.delete(anio);
  return [...ultimas.values()].sort((una, otra) => otra.anio.localeCompare(una.anio));
}

/** Quiénes confirmaron su independencia ese año; null si la nube no lo dice. */
export function losQueConfirmaron(
  { independencia }: Pick<FirmQuality, 'independencia'>,
  anio: string,
): { nombre: string; fecha: string }[] | null {
  if (anio === independencia.anio)
    return independencia.personas.flatMap(({ nombre, fecha }) => (fecha ? { nombre, fecha } : []));
  const suyo = independencia.anteriores?.find(uno => uno.anio === anio);
  return suyo ? [...suyo.personas] : null;
}

/** En Markdown, como sale en Word. */
export function enTexto(una: Evaluacion, datos: FirmQuality): string {
  const { anio, acciones, conclusion, fecha, fundamento, quien } = una;
  const confirmaron = losQueConfirmaron(datos, anio) ?? [];
  return [
    `# La evaluación del sistema de calidad de ${anio}`,
    `**${ROTULOS[conclusion]}.** ${datos.conclusiones[conclusion] ?? ''}`,
    `La concluyó ${quien} el ${diaEnLetra(fecha)}.`,
    ...(acciones ? ['## Lo que se hace', acciones] : []),
    '## Su fundamento',
    fundamento,
    ...(confirmaron.length > 0
      ? [
          '## Quién confirmó su independencia',
          confirmaron
            .map(({ nombre, fecha: dia }) => `- ${nombre}, el ${diaEnLetra(dia)}`)
            .join('\n'),
        ]
      : []),
  ].join('\n\n');
}
