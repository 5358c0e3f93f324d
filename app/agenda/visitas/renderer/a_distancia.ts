// En la copia de una auditoría, el socio fija con «Así» el periodo o la materialidad que recomendó el asistente.
import { aDistancia } from '../../../cimientos/panel/renderer/a_distancia.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';

const FIJA = {
  asi_periodo: {
    que: 'el periodo de la auditoría',
    lo: 'lo',
    id: 'visita-asi',
    clave: 'asi-periodo',
  },
  asi_materialidad: {
    que: 'la materialidad',
    lo: 'la',
    id: 'materialidad-asi',
    clave: 'asi-materialidad',
  },
} as const;
type Fija = keyof typeof FIJA;

/** Es del socio: ni quien la lleva como encargado ni quien sólo mira lo fijan. */
const leToca = () => soloVer?.decide === true && soloVer.papel !== 'encargado';

/** Lo que se lee junto a lo recomendado. `cuando` se recomendó. */
export function notaDeLoQueFija(tipo: Fija, cuando: string | null): string {
  const { lo } = FIJA[tipo];
  const ya = aDistancia.yaDecidio?.(tipo, undefined, cuando);
  if (ya) return `${ya.pastilla.texto}. ${ya.detalle}`.trim();
  return leToca()
    ? `“Así” ${lo} fija, a distancia: lo aplica la compu que la lleva.`
    : `${lo === 'lo' ? 'Lo' : 'La'} decide el socio, o la compu que la lleva en su chat.`;
}

/** De cuándo es lo recomendado que se lee. */
const seLee: { [K in Fija]?: string | null } = {};

/** Va solo en su caja, que se esconde con él. Cómo va lo dice la nota. */
export function botonFijar(tipo: Fija): HTMLElement {
  const { que, id, clave } = FIJA[tipo];
  const suyo: HTMLElement = conPregunta(boton('boton-acento a-distancia', 'Así'), clave, () => {
    let alPicar = seLee[tipo];
    return {
      q: preguntaDe('asiDistancia', { que }),
      cont: suyo.parentElement,
      reemplaza: suyo,
      alSi() {
        const vio = { fecha: (alPicar === undefined ? seLee[tipo] : alPicar) ?? null };
        // Si cambió, se le dice con la pregunta abierta: al intentarlo otra vez ya leyó lo de ahora.
        alPicar = undefined;
        return aDistancia.decidir?.({ tipo, objeto: {}, titulo: `“Así” en ${que}`, vio });
      },
    };
  });
  suyo.id = id;
  return suyo;
}

/** Al pintar: sólo a quien le toca, y sólo mientras no lo haya decidido. */
export function ponerFijar(tipo: Fija, cuando: string | null): void {
  seLee[tipo] = cuando;
  const ya = aDistancia.yaDecidio?.(tipo, undefined, cuando);
  const caja = document.getElementById(FIJA[tipo].id)?.parentElement;
  if (caja) ponerOculto(caja, !leToca() || (ya ? !ya.otraVez : false));
}
