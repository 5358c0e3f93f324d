// Lo que se lee de las juntas cortas del equipo: ninguna norma las exige.
import type { Pill } from '../../../../cimientos/piezas/comun/pastilla.ts';
import { sinPunto } from '../../../../cimientos/texto/comun/frases.ts';
import type { Linea } from '../../../piezas/comun/firma.ts';
import type { JuntaDelEquipo as Junta } from '../revisor.ts';

export const PARA_QUE = [
  'Un rato con el equipo después de valorar los riesgos y después de las pruebas, para juntar lo que vio cada quien, sobre todo lo que parezca fraude.',
  'Ninguna norma la exige; es una buena práctica de la guía de la IFAC para pymes, y con dos personas también sirve.',
] as const;

export const leToca = ({ toca, hecha }: Junta): boolean => toca && !hecha;

export function pastillaDeJuntas(juntas: readonly Junta[]): Pill {
  const tocan = juntas.filter(leToca).length;
  if (tocan > 0) return { texto: tocan === 1 ? 'Toca una' : `Tocan ${tocan}`, tono: 'azul' };
  const hechas = juntas.filter(({ hecha }) => hecha).length;
  if (hechas === juntas.length) return { texto: 'Anotadas', tono: 'listo' };
  return { texto: `${hechas} de ${juntas.length} anotadas` };
}

export function pastillaDeLaJunta(junta: Junta): Pill {
  if (junta.hecha) return { texto: `Anotada el ${junta.hecha.fecha}`, tono: 'listo' };
  return leToca(junta) ? { texto: 'Toca ahora', tono: 'azul' } : { texto: 'Más adelante' };
}

export function lineasDeLaJunta({ hecha, platicar }: Junta): Linea[] {
  if (hecha)
    return [
      { etiqueta: 'Estuvieron', texto: `${sinPunto(hecha.asistieron)}. La anotó ${hecha.quien}.` },
    ];
  return platicar.length > 0
    ? [{ etiqueta: 'Para platicar', texto: `${platicar.join('; ')}.` }]
    : [];
}
