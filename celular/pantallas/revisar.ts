// Aprobar un papel que ya se leyó, o decir qué hay que cambiarle.
import type { Papel } from '../../app/cimientos/panel/comun/avance.ts';
import { pastillaDe } from '../../app/distancia/decisiones/comun/de_la_copia.ts';
import { esDeAntes } from '../../app/distancia/mirar/comun/control.ts';
import { aprobar, pedirCambio } from '../copia/decisiones.ts';
import { type Copia, esElPapel } from '../copia/leer.ts';
import { pastilla, principal } from '../marco/piezas.ts';
import { abrirHoja, comoLlega } from './decidir.ts';
import { mandar } from './mandar.ts';
import { yaDecidi } from './memoria.ts';

/** Menos que esto no alcanza para comparar sus cifras. */
const POCO = 120_000;

function cuanto(ms: number): string {
  const minutos = Math.round(ms / 60_000);
  return minutos < 1 ? 'menos de un minuto' : minutos === 1 ? 'un minuto' : `${minutos} minutos`;
}

const cambiar = (copia: Copia, papel: Papel): void =>
  abrirHoja({
    ...{ de: copia, titulo: `Un cambio en “${papel.nombre}”`, si: 'Mandar el cambio' },
    cuerpo: [
      'Le llega al encargado de la auditoría como pendiente de este papel; el papel no se aprueba.',
      copia.vista.en_linea === false && comoLlega(copia.quien, false),
    ],
    campo: { etiqueta: '¿Qué hay que cambiar?', falta: 'Escribe qué hay que cambiar.' },
    alSi: async texto => mandar(copia, await pedirCambio(copia, papel, texto)),
  });

const revisar = (copia: Copia, papel: Papel, desde: number): void =>
  abrirHoja({
    ...{ de: copia, titulo: `Aprobar “${papel.nombre}”`, si: 'Aprobar' },
    cuerpo: [
      'Queda con tu nombre y la hora, para la versión que leíste: si allá ya es otra, no se aplica y te lo dice.',
      comoLlega(copia.quien, copia.vista.en_linea),
    ],
    campo: {
      etiqueta: 'Nota para el encargado (si quieres)',
      lugar: 'Le llega como pendiente de este papel',
    },
    async alSi(nota, yaDijoQueSi) {
      const abierto = Date.now() - desde;
      if (abierto < POCO && !yaDijoQueSi)
        return {
          pregunta: `Lo tuviste abierto ${cuanto(abierto)}. ¿Ya revisaste sus cifras contra su fuente?`,
          si: 'Sí, aprobarlo',
        };
      return mandar(copia, await aprobar(copia, papel, nota));
    },
    otra: { texto: 'Pedir un cambio', hacer: () => cambiar(copia, papel) },
  });

/** En qué va, si esta persona ya lo aprobó. */
export function comoVaAprobado(copia: Copia, papel: Papel): HTMLElement | null {
  const suya = yaDecidi(copia, 'aprobar', uno => esElPapel(uno, papel));
  return suya && !esDeAntes(suya, papel) ? pastilla(pastillaDe(suya)) : null;
}

/** Al pie de un papel que ya se lee. `desde`: cuándo lo abrió. */
export function paraAprobar(copia: Copia, papel: Papel, desde: number): HTMLElement[] {
  if (copia.papel === null || papel.estado !== 'listo') return [];
  return [comoVaAprobado(copia, papel) ?? principal('Aprobar', () => revisar(copia, papel, desde))];
}
