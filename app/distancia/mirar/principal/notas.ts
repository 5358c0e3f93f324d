// Las notas del asistente que trae una copia: las de la auditoría y las que se entregaron con un papel.
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { adentro } from '../../../cimientos/rutas/principal/dentro.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';
import { deUnPapel, tituloDeNota, vaParaElAsistente } from '../comun/notas.ts';
import type { NotaDeCopia } from '../comun/registros.ts';

async function leida(carpeta: string, ruta: string): Promise<string | null> {
  const lugar = await adentro(puerta, carpeta, ruta);
  return lugar && (await puerta.leer(lugar));
}

export async function notasDe(carpeta: string, piezas: unknown): Promise<NotaDeCopia[]> {
  const rutas = (Array.isArray(piezas) ? piezas.filter(esRegistro) : []).flatMap(
    ({ tipo, ruta }) => (tipo === 'nota' && typeof ruta === 'string' ? [ruta] : []),
  );
  const notas = await Promise.all(
    rutas.map(
      async (ruta): Promise<NotaDeCopia> => ({
        ruta,
        titulo: tituloDeNota(ruta, await leida(carpeta, ruta).catch(() => null)),
        deUnPapel: deUnPapel(ruta),
        paraElAsistente: vaParaElAsistente(ruta),
      }),
    ),
  );
  return notas.sort(
    (a, b) => Number(a.deUnPapel) - Number(b.deUnPapel) || alfabetico(a.titulo, b.titulo),
  );
}
