// En la copia de una auditoría, el socio fija con «Así» el periodo o la materialidad que recomendó el asistente.
import { aDistancia } from '../../../cimientos/panel/renderer/a_distancia.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';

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

/** Lo que recomendó el asistente y falta decidir. Con el legajo cerrado, o sin encargo, ya no se decide. */
export function porDecidir() {
  const { pedidoAlCliente, pendientes, visitas } = visor ?? {};
  const seDecide = !yaCerrada() && pedidoAlCliente?.sinEncargo !== true;
  return {
    asi_periodo: seDecide && visitas?.estado === 'recomendada' ? visitas : null,
    asi_materialidad: (seDecide && pendientes?.recomendada) || null,
  };
}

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

/** Le toca a quien mira la copia, y todavía no lo decide. */
function faltaFijar(tipo: Fija, cuando: string | null): boolean {
  const ya = aDistancia.yaDecidio?.(tipo, undefined, cuando);
  return leToca() && (!ya || ya.otraVez);
}

const losQueFija = (): Fija[] =>
  (['asi_periodo', 'asi_materialidad'] as const).filter(tipo => {
    const suyo = porDecidir()[tipo];
    return suyo !== null && faltaFijar(tipo, suyo.cuando);
  });

/** Lo que en la copia a la vista espera su «Así», con sus palabras. */
export const loQueFija = (): string[] => losQueFija().map(tipo => FIJA[tipo].que);

/** Al botón del primero. */
export function irAFijar(): void {
  const [tipo] = losQueFija();
  if (tipo === 'asi_periodo') irASeccion('#lista-visitas');
  else $('#aviso-materialidad > .aviso-cabeza[aria-expanded="false"]')?.click();
  if (tipo) llevarA($(`#${FIJA[tipo].id}`), { block: 'center' });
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
  suyo.dataset.hace = 'asi-distancia';
  return suyo;
}

/** Al pintar: sólo a quien le toca, y sólo mientras no lo haya decidido. */
export function ponerFijar(tipo: Fija, cuando: string | null): void {
  seLee[tipo] = cuando;
  const caja = document.getElementById(FIJA[tipo].id)?.parentElement;
  if (caja) ponerOculto(caja, !faltaFijar(tipo, cuando));
}
