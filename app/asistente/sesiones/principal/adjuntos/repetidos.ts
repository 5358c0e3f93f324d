// Un mensaje que se interrumpe, o que se manda otra vez, trae los mismos archivos. Los que ya están en
// la carpeta del equipo se quedan donde están: la misma evidencia no queda dos veces.
import { basename, join } from 'node:path';
import { puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { anoPedido } from '../../../../cimientos/nucleo/principal/ano.ts';
import { type Contexto, nombreParaTodos, rubroDe, rutaConstancia } from './adjuntos.ts';

/** Pasado este tiempo, mandar lo mismo ya no es un reintento. */
const UNA_SEMANA = 7 * 24 * 60 * 60_000;

/** El nombre sin el número que lo distingue de otro: «Edo cta (2).pdf» es «Edo cta.pdf». */
const sinNumero = (nombre: string) => nombre.replace(/ \(\d+\)(?=(\.[^.]*)?$)/, '');

async function sonIguales(una: string, otra: string): Promise<boolean> {
  const [datos, previos] = await Promise.all([puerta.datos(una), puerta.datos(otra)]);
  if (!datos || datos.bytes !== previos?.bytes) return false;
  const huellas = await Promise.all([puerta.huella(una), puerta.huella(otra)]);
  return huellas[0] === huellas[1];
}

/** Lo que se subió hace poco para lo mismo, del más nuevo al más viejo. */
async function recientes(trabajo: string, contexto: Contexto, ahora: number): Promise<string[]> {
  const constancia = (await puerta.leer(rutaConstancia(trabajo))) ?? '';
  return constancia
    .split('\n')
    .flatMap(renglon => {
      try {
        const subido: unknown = JSON.parse(renglon);
        return esRegistro(subido) ? [subido] : [];
      } catch {
        return [];
      }
    })
    .filter(
      ({ t, relativa, rubro, papel, ejercicio = null }) =>
        typeof relativa === 'string' &&
        ejercicio === anoPedido(trabajo) &&
        ahora - Date.parse(String(t)) < UNA_SEMANA &&
        rubro === (rubroDe(contexto) || null) &&
        papel === (contexto.papel || null),
    )
    .map(({ relativa }) => String(relativa))
    .reverse();
}

/** Contesta, de cada archivo, dónde quedó la vez pasada; null si no se había subido tal cual. */
export async function buscarRepetidos(
  trabajo: string,
  equipo: string,
  contexto: Contexto,
  ahora = Date.now(),
): Promise<(origen: string) => Promise<string | null>> {
  const porUsar = new Set(await recientes(trabajo, contexto, ahora).catch(() => []));
  return async origen => {
    const nombre = nombreParaTodos(basename(origen));
    for (const relativa of porUsar) {
      const suyo = basename(relativa);
      if (suyo !== nombre && sinNumero(suyo) !== nombre) continue;
      if (!(await sonIguales(origen, join(equipo, relativa)).catch(() => false))) continue;
      porUsar.delete(relativa);
      return relativa;
    }
    return null;
  };
}
