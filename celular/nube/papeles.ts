// Los papeles que se le piden a la compu que los tiene. Sólo están en la memoria: al cerrarse la página se van con ella.
import type { TipoDePieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import {
  type ComoVaElPapel,
  type CualPapel,
  claveDe,
  type Origen,
  type PapelLlegado,
  type Vista,
} from '../copia/registros.ts';
import { abrirPieza, alAzar, enLetra, type Llaves } from './cifrado.ts';
import { type Hablar, SinAcceso } from './hablar.ts';
import { type Dicho, Negado, SinSenal } from './pedir.ts';

const NO_LLEGO_BIEN = 'No llegó bien: pídelo otra vez.';

interface Pedido {
  id: string;
  /** La versión de la copia desde la que se pidió. */
  version: number | undefined;
  /** Lo que ya bajó: si la señal se va a la mitad, sigue de ahí. */
  partes: Blob[];
  llego?: PapelLlegado;
}

export function crearPapeles(hablar: Hablar, llaves: Llaves): Pick<Origen, 'yaSePidio' | 'papel'> {
  const pedidos = new Map<string, Pedido>();

  async function elQueLlego({ id, partes }: Pedido, va: Dicho): Promise<ComoVaElPapel> {
    const espera = { e: Number(va.epoca), d: id, c: String(va.compu) };
    const abrir = (t: TipoDePieza, pieza: unknown, mas = {}) =>
      abrirPieza(llaves, String(pieza), { t, ...espera, ...mas });
    const dicho = JSON.parse(enLetra(await abrir('resultado', va.pieza)));
    if (dicho.estado !== 'listo') return { estado: 'no_esta', razon: String(dicho.razon) };
    const [dePdf, dePaginas] = [Number(dicho.partes) || 0, Number(dicho.paginas) || 0];
    // Una por una: con poca señal, todas juntas no acaban de bajar ninguna.
    for (let n = partes.length; n < dePdf + dePaginas; n++) {
      const { pieza } = await hablar('POST', '/v1/papeles/como-va', { id, pieza: n });
      partes.push(new Blob([await abrir('papel', pieza, { n })]));
    }
    // Primero las partes del PDF; después, sus páginas.
    const paginas = partes.slice(dePdf).map(una => una.slice(0, una.size, 'image/jpeg'));
    return {
      estado: 'listo',
      archivo: String(dicho.archivo),
      huella: String(dicho.huella),
      pdf: new Blob(partes.slice(0, dePdf), { type: 'application/pdf' }),
      paginas,
      total: Number(dicho.total) || paginas.length,
    };
  }

  const lugarDe = (una: Vista, { id }: CualPapel) => `${claveDe(una)}/${id}`;

  /** El que se pidió, mientras sirva: uno que cambió después de llegar se pide otra vez. */
  function elPedido(una: Vista, papel: CualPapel): Pedido | undefined {
    const suyo = pedidos.get(lugarDe(una, papel));
    const cambio = suyo?.llego && suyo.llego.huella !== papel.huella;
    return cambio && suyo.version !== una.version ? undefined : suyo;
  }

  return {
    yaSePidio: (una, papel) => elPedido(una, papel) !== undefined,
    async papel(una, papel) {
      const { compu, ejercicio, empresa, version } = una;
      const lugar = lugarDe(una, papel);
      const antes = elPedido(una, papel);
      if (antes?.llego) return antes.llego;
      const suyo: Pedido = antes ?? { id: alAzar(), version, partes: [] };
      try {
        const cual = { id: suyo.id, empresa, compu, papel: papel.id, ejercicio, pdf: true };
        if (!antes) await hablar('POST', '/v1/papeles', cual);
        pedidos.set(lugar, suyo);
        const va = await hablar('POST', '/v1/papeles/como-va', { id: suyo.id });
        if (va.estado !== 'contestado') return { estado: 'pedido', en_linea: va.en_linea === true };
        const llego = await elQueLlego(suyo, va);
        if (llego.estado === 'listo') suyo.llego = llego;
        else pedidos.delete(lugar);
        return llego;
      } catch (error) {
        if (error instanceof SinSenal || error instanceof SinAcceso) throw error;
        pedidos.delete(lugar);
        return {
          estado: 'no_esta',
          razon: error instanceof Negado ? error.message : NO_LLEGO_BIEN,
        };
      }
    },
  };
}
