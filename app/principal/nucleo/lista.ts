// La lista de auditorías de la barra de lado.
import { stat } from 'node:fs/promises';
import { join } from 'node:path';
import { identidad } from '../../comun/nube/nombres.ts';
import { ejerciciosDe } from '../../comun/nucleo/altas.ts';
import type { Alta, AuditListEntry } from '../../comun/nucleo/registros.ts';
import { leerJson } from './archivos.ts';

/** Lo que se saca de un archivo de cada auditoría; se vuelve a leer sólo cuando cambia. */
function recordando<T>(archivo: string, leer: (trabajo: string) => Promise<T>) {
  const vistos = new Map<string, { huella: string; valor: T }>();
  return async (trabajo: string): Promise<T> => {
    const datos = await stat(join(trabajo, '_control', archivo)).catch(() => null);
    const huella = datos ? `${datos.ino} ${datos.size} ${datos.mtimeMs}` : '';
    const visto = vistos.get(trabajo);
    if (visto?.huella === huella) return visto.valor;
    const valor = await leer(trabajo);
    vistos.set(trabajo, { huella, valor });
    return valor;
  };
}

/** Cuándo se selló el legajo de cada ejercicio. */
async function sellosDe(trabajo: string): Promise<Record<string, string>> {
  const leido = (await leerJson(join(trabajo, '_control', 'avance.json'))) as {
    ejercicios?: Record<string, { legajo?: { cerrado?: unknown } } | null>;
  } | null;
  return Object.fromEntries(
    Object.entries(leido?.ejercicios ?? {}).flatMap(([ejercicio, suyo]) => {
      const cerrado = suyo?.legajo?.cerrado;
      return typeof cerrado === 'string' ? [[ejercicio, cerrado.slice(0, 10)]] : [];
    }),
  );
}

const nombreDe = (carpeta: string) => carpeta.split(/[\\/]/).filter(Boolean).at(-1) ?? carpeta;

const deLaAlta = (trabajo: string, alta: Alta | null) => {
  const ejercicios = ejerciciosDe(alta);
  const ejercicio = ejercicios.at(-1) ?? null;
  const prueba = Boolean(alta?.prueba);
  const socio = alta?.ejercicios?.[ejercicio ?? '']?.socio_firma;
  return {
    trabajo,
    empresa: alta?.empresa || nombreDe(trabajo),
    identidad: alta && identidad(alta),
    ejercicio,
    existe: alta !== null,
    ejercicios,
    prueba,
    ejemplo: Boolean(alta?.ejemplo),
    sinSocio: ejercicio !== null && !prueba && !socio?.persona_id,
  };
};

const orden = new Intl.Collator('es', { sensitivity: 'base' });

/** Por nombre: no se mueven al pasar de una a otra. */
export const ordenar = (lista: readonly AuditListEntry[]): AuditListEntry[] =>
  [...lista].sort((a, b) => orden.compare(a.empresa, b.empresa));

export function crearLista(leerAlta: (trabajo: string) => Promise<Alta | null>) {
  const altas = recordando('alta.json', leerAlta);
  const sellos = recordando('avance.json', sellosDe);

  /** `trabaja` dice si el asistente de esa auditoría sigue por detrás. */
  return async (
    trabajos: readonly string[],
    trabaja: (trabajo: string) => boolean,
  ): Promise<AuditListEntry[]> => {
    const entradas = trabajos.map(async trabajo => {
      const suya = deLaAlta(trabajo, await altas(trabajo));
      const cerrado = suya.ejercicio ? (await sellos(trabajo))[suya.ejercicio] : null;
      return { ...suya, cerrado: cerrado ?? null, trabajando: trabaja(trabajo) };
    });
    return ordenar(await Promise.all(entradas));
  };
}
