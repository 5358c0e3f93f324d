// Lo que la agenda le contesta a la página. Sólo lee: lo único que escribe es el archivo que pide la persona.
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Donde } from '../../../cimientos/panel/principal/guardar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { armar } from '../comun/hoja.ts';
import { ics } from '../comun/ics.ts';
import type { agenda } from '../comun/puente.ts';
import type { AgendaApagada, AgendaSheet } from '../comun/registros.ts';
import { type Fuentes, type Piezas as PiezasDeLasFuentes, reunir } from './reunir.ts';

/** Lo que vale lo reunido para sólo cambiar el filtro. */
const VALE = 5 * MINUTO;
const APAGADA: AgendaApagada = { prendida: false };
export const SIN_FECHAS = 'Todavía no hay fechas que agregar.';
const PARA_TU_CALENDARIO = {
  titulo: 'Guardar para tu calendario',
  nombre: 'Agenda de auditorías.ics',
};

interface Piezas extends PiezasDeLasFuentes {
  prendida: () => boolean;
  escogerDonde: (archivo: typeof PARA_TU_CALENDARIO) => Promise<Donde>;
  escribir: (ruta: string, texto: string) => Promise<void>;
  escritorio: Pick<Base['escritorio'], 'mostrarEnSuCarpeta'>;
  ahora?: () => number;
}

export function crearAgenda(piezas: Piezas): Respuestas<typeof agenda> {
  const { ahora = Date.now, escogerDonde, escribir, escritorio, prendida } = piezas;
  let reunidas: (Fuentes & { t: number }) | null = null;
  /** La que se ve: de ella sale el archivo. */
  let aLaVista: AgendaSheet | AgendaApagada | null = null;
  let pedidas = 0;

  /** Una que acaba cuando ya se pidió otra contesta, pero no es la que se ve. */
  async function hacer(armarla: () => Promise<AgendaSheet | AgendaApagada>) {
    pedidas += 1;
    const esta = pedidas;
    const hoja = await armarla();
    if (esta === pedidas) aLaVista = hoja;
    return hoja;
  }

  const deLoReunido = (
    { faltanCopias, todas, veTodas }: Fuentes,
    quien: string | null,
  ): AgendaSheet =>
    armar(todas, new Date(ahora()), {
      quien: veTodas ? quien : null,
      conFiltro: veTodas,
      faltanCopias,
    });

  async function entera(forzar: boolean, quien: string | null) {
    if (!prendida()) return APAGADA;
    const fuentes = await reunir(piezas, forzar);
    if (!fuentes) return APAGADA;
    reunidas = { ...fuentes, t: ahora() };
    return deLoReunido(fuentes, quien);
  }

  return {
    agenda: ({ forzar, quien, soloFiltro } = {}) =>
      hacer(async () => {
        const suya = typeof quien === 'string' ? quien.slice(0, 200) : null;
        const valen = reunidas && Math.abs(ahora() - reunidas.t) < VALE;
        if (soloFiltro === true && valen && prendida()) return deLoReunido(reunidas!, suya);
        return entera(forzar === true, suya);
      }),
    async agendaIcs() {
      const hoja = aLaVista?.prendida ? aLaVista : await hacer(() => entera(false, null));
      if (!('total' in hoja) || hoja.total === 0) return { error: SIN_FECHAS };
      const { eventos, texto } = ics(hoja, { ahora: new Date(ahora()) });
      const donde = await escogerDonde(PARA_TU_CALENDARIO);
      if (!('ruta' in donde)) return donde;
      try {
        await escribir(donde.ruta, texto);
      } catch {
        return { error: 'No se pudo guardar ahí: elige otra carpeta.' };
      }
      void escritorio.mostrarEnSuCarpeta(donde.ruta);
      return { ok: true, eventos };
    },
  };
}
