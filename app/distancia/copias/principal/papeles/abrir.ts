// Abrir un papel que llegó: sólo desde la carpeta de las copias, y sólo mientras siga siendo el de hoy.
import { join, resolve } from 'node:path';
import type { Puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { registros } from '../../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../../cimientos/nucleo/principal/base.ts';
import { SIN_USO } from '../../../../cimientos/nucleo/principal/ventana.ts';
import type { Respuestas } from '../../../../cimientos/puente/comun/tabla.ts';
import { estaAbierto } from '../../../../cimientos/rutas/principal/abierto.ts';
import { adentro, esDocumento } from '../../../../cimientos/rutas/principal/dentro.ts';
import { copiaVieja } from '../../comun/pedidos.ts';
import type { copiasDelDespacho as tabla } from '../../comun/puente.ts';
import type { CopyEntry, PaperRequest } from '../../comun/registros.ts';
import type { Pedidos } from './pedidos.ts';

/** Cada cuánto se mira qué papeles siguen abiertos, en segundos. */
export const PASO_S = 10;

const SE_BORRO = 'Esa copia ya se borró: pídelo otra vez.';
const ES_OTRO =
  'Este papel se volvió a hacer desde que lo bajaste. Pide la versión nueva con “Abrir”, en su renglón.';

interface Piezas {
  escritorio: Pick<Base['escritorio'], 'abrirConSuPrograma' | 'segundosSinUso'>;
  puerta: Pick<Puerta, 'datos' | 'leerJson' | 'listar' | 'lugar'>;
  /** Donde quedan los papeles que llegan. */
  papeles: () => string;
  pedidos: Pick<Pedidos, 'leerPedidos' | 'verlos'>;
  copias: () => readonly CopyEntry[];
  alCambiar: (pedidos: Awaited<ReturnType<Pedidos['verlos']>>) => unknown;
}

export function crearAbrirPapel(piezas: Piezas) {
  const { copias, escritorio, pedidos, puerta } = piezas;
  /** Cuánto lleva abierto cada uno en su programa, en esta corrida. No sale de aquí. */
  const abiertos = new Map<string, { ruta: string; segundos: number }>();

  /** De qué versión es ese papel hoy, según la copia de su compu; null si no se sabe. */
  async function huellaDeHoy({ compu, empresa, papel }: PaperRequest): Promise<string | null> {
    for (const copia of copias()) {
      if (copia.empresa !== empresa || copia.compu !== compu || copia.error || !copia.carpeta)
        continue;
      const indice = await puerta
        .leerJson(join(copia.carpeta, 'calculado', 'entregas.json'))
        .catch(() => null);
      const suyo = registros(indice).find(({ id }) => id === papel);
      if (suyo) return typeof suyo.huella === 'string' ? suyo.huella : null;
    }
    return null;
  }

  const abrirCopiaPapel: Respuestas<typeof tabla>['abrirCopiaPapel'] = async id => {
    const pedido = (await pedidos.leerPedidos()).find(
      uno => uno.id === id && uno.estado === 'listo',
    );
    const ruta = pedido?.ruta
      ? await adentro(puerta, piezas.papeles(), pedido.ruta).catch(() => null)
      : null;
    if (!pedido || !ruta) {
      // Su renglón vuelve a ofrecer pedirlo.
      piezas.alCambiar(await pedidos.verlos());
      return { error: SE_BORRO };
    }
    if (copiaVieja(pedido, { huella: await huellaDeHoy(pedido) })) return { error: ES_OTRO };
    if (!esDocumento(ruta) || !(await escritorio.abrirConSuPrograma(resolve(ruta))))
      return { error: 'No se pudo abrir.' };
    if (!abiertos.has(pedido.id)) abiertos.set(pedido.id, { ruta, segundos: 0 });
    return { ok: true, abierta: pedido.papel };
  };

  return {
    respuestas: { abrirCopiaPapel },
    /** Cuánto se ha tenido abierto el papel de ese pedido. */
    segundosDe: (pedido: string): number => abiertos.get(pedido)?.segundos ?? 0,
    /** Corre cada `PASO_S`. */
    async contar(): Promise<void> {
      if (abiertos.size === 0 || (await escritorio.segundosSinUso()) >= SIN_USO) return;
      for (const uno of abiertos.values())
        if (await estaAbierto(puerta, uno.ruta).catch(() => false)) uno.segundos += PASO_S;
    },
  };
}
