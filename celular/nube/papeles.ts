// Los papeles que se le piden a la compu que los tiene. Sólo están en la memoria: al cerrarse la página se van con ella.
import type { TipoDePieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import { type ComoVaElPapel, claveDe, type Origen } from '../copia/registros.ts';
import { abrirPieza, alAzar, enLetra, type Llaves } from './cifrado.ts';
import type { Hablar } from './hablar.ts';
import type { Dicho } from './pedir.ts';

export function crearPapeles(hablar: Hablar, llaves: Llaves): Pick<Origen, 'yaLlego' | 'papel'> {
  const papeles = new Map<string, { id: string; llego?: ComoVaElPapel }>();

  async function elQueLlego(id: string, va: Dicho): Promise<ComoVaElPapel> {
    const espera = { e: Number(va.epoca), d: id, c: String(va.compu) };
    const abrir = (t: TipoDePieza, pieza: unknown, mas = {}) =>
      abrirPieza(llaves, String(pieza), { t, ...espera, ...mas });
    const dicho = JSON.parse(enLetra(await abrir('resultado', va.pieza)));
    if (dicho.estado !== 'listo') return { estado: 'no_esta', razon: String(dicho.razon) };
    const varias = (desde: number, cuantas: unknown) =>
      Promise.all(
        Array.from({ length: Number(cuantas) || 0 }, async (_, i) => {
          const n = desde + i;
          const { pieza } = await hablar('POST', '/v1/papeles/como-va', { id, pieza: n });
          return abrir('papel', pieza, { n });
        }),
      );
    // Primero las partes del PDF; después, una por una, sus páginas.
    const [pdf, paginas] = await Promise.all([
      varias(0, dicho.partes),
      varias(Number(dicho.partes), dicho.paginas),
    ]);
    return {
      ...{ estado: 'listo', archivo: String(dicho.archivo), huella: String(dicho.huella) },
      pdf: new Blob(pdf, { type: 'application/pdf' }),
      paginas: paginas.map(una => new Blob([una], { type: 'image/jpeg' })),
      total: Number(dicho.total) || paginas.length,
    };
  }

  return {
    yaLlego: (una, papel) => papeles.get(`${claveDe(una)}/${papel}`)?.llego !== undefined,
    async papel(una, papel) {
      const clave = `${claveDe(una)}/${papel}`;
      const suyo = papeles.get(clave) ?? { id: alAzar() };
      if (suyo.llego) return suyo.llego;
      const { compu, ejercicio, empresa } = una;
      const cual = { id: suyo.id, empresa, compu, papel, ejercicio, pdf: true };
      if (!papeles.has(clave)) await hablar('POST', '/v1/papeles', cual);
      papeles.set(clave, suyo);
      const va = await hablar('POST', '/v1/papeles/como-va', { id: suyo.id });
      if (va.estado !== 'contestado') return { estado: 'pedido', en_linea: va.en_linea === true };
      const llego = await elQueLlego(suyo.id, va);
      if (llego.estado === 'listo') suyo.llego = llego;
      else papeles.delete(clave);
      return llego;
    },
  };
}
