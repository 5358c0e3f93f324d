// Las notas del asistente que trae una copia: las de la auditoría y las que se entregaron con un papel.
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { adentro } from '../../../cimientos/rutas/principal/dentro.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import { deUnPapel, tituloDeNota, vaParaElAsistente } from '../comun/notas.ts';
import type { EntregaDeCopia, NotaDeCopia, PapelDeCopia } from '../comun/registros.ts';

async function leida(carpeta: string, ruta: string): Promise<string | null> {
  const lugar = await adentro(puerta, carpeta, ruta);
  return lugar && (await puerta.leer(lugar));
}

const enOrden = (notas: NotaDeCopia[]): NotaDeCopia[] =>
  notas.sort((a, b) => Number(a.deUnPapel) - Number(b.deUnPapel) || alfabetico(a.titulo, b.titulo));

interface DeUnaCopia {
  compu: string;
  carpeta: string;
  piezas: unknown;
}

const esFicha = (ruta: unknown): boolean => /^EMPRESA_/.test(String(ruta));

/**
 * Las de todas las compus que la llevan: la de un papel, de la que lo tiene; la ficha, que es la misma en todas, de `nueva`,
 * la que sabe lo último. Lo que usa el asistente, sólo de la abierta.
 */
export async function notasJuntas(
  abierta: DeUnaCopia,
  otras: readonly DeUnaCopia[],
  indice: readonly EntregaDeCopia[],
  papeles: readonly PapelDeCopia[],
  nueva: string,
): Promise<NotaDeCopia[]> {
  const tiene = new Map(
    papeles.map(uno => [llavePapel(uno.rubro, uno.nombre), uno.enCompu?.compu]),
  );
  const esSuya = (compu: string, ruta: string) => {
    const suya = indice.find(una => una.compu === compu && una.nota === ruta);
    return !suya || (tiene.get(llavePapel(suya.rubro, suya.papel)) ?? abierta.compu) === compu;
  };
  const copias = [abierta, ...otras];
  const conFicha = copias.filter(una => registros(una.piezas).some(({ ruta }) => esFicha(ruta)));
  const laFicha = conFicha.find(({ compu }) => compu === nueva) ?? conFicha[0];
  const notas = await Promise.all(
    copias.map(async ({ compu, carpeta, piezas }) =>
      (await notasDe(carpeta, piezas)).flatMap(nota => {
        if (!esSuya(compu, nota.ruta)) return [];
        if (esFicha(nota.ruta) && compu !== laFicha?.compu) return [];
        if (compu === abierta.compu) return [nota];
        return nota.paraElAsistente ? [] : [{ ...nota, carpeta: comoTrabajo(carpeta) }];
      }),
    ),
  );
  return enOrden(notas.flat());
}

async function notasDe(carpeta: string, piezas: unknown): Promise<NotaDeCopia[]> {
  const rutas = registros(piezas).flatMap(({ tipo, ruta }) =>
    tipo === 'nota' && typeof ruta === 'string' ? [ruta] : [],
  );
  return Promise.all(
    rutas.map(
      async (ruta): Promise<NotaDeCopia> => ({
        ruta,
        titulo: tituloDeNota(ruta, await leida(carpeta, ruta).catch(() => null)),
        deUnPapel: deUnPapel(ruta),
        paraElAsistente: vaParaElAsistente(ruta),
      }),
    ),
  );
}
