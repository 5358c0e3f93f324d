// Busca en las auditorías de esta compu los papeles que no pudieron terminar y las fallas que halló el
// asistente. Cada vuelta sólo mira fechas; lee cuando algo cambió o cambió el día.
import { join } from 'node:path';
import { type Entrada, puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import { deAsistente, dePapel } from '../comun/hallar.ts';
import { VENTANA_DIAS } from '../comun/registro.ts';
import type { Contar } from './contar.ts';

const DIA = 86_400_000;
/** Más que lo que pasa entre dos vueltas. */
const RECIEN = 600_000;
/** Lo último de un archivo que sólo crece: ahí está lo de estos días. */
const LO_ULTIMO = 1_000_000;

export interface PiezasDeVigilar {
  vigila: boolean;
  contar: Pick<Contar, 'avisarFalla' | 'leer' | 'ponerAlDia'>;
  programa: CorrerPrograma;
  registro: Pick<Registro, 'leerAlta'>;
  /** Las carpetas de trabajo de las auditorías de esta compu. */
  trabajos: () => Promise<readonly string[]>;
  /** Lo que las revisiones de esa auditoría aprendieron para todas. */
  mandarReglasDeRevision: (trabajo: string) => Promise<void>;
  ahora?: () => number;
}

const enControl = (trabajo: string, que: string) => join(trabajo, '_control', que);
const HALLADAS = 'fallas_varemo.jsonl';

function enJson(renglon: string): unknown {
  try {
    return JSON.parse(renglon);
  } catch {
    return null;
  }
}

export function crearVigilar(piezas: PiezasDeVigilar) {
  const { vigila, contar, programa, trabajos, ahora = Date.now } = piezas;
  let firma: readonly unknown[] = [];

  const listas = new Map<string, readonly Entrada[] | null>();

  /** Lo que cambia cuando en esa auditoría pudo haber algo nuevo. La que no contesta no detiene a las demás. */
  async function cambios(trabajo: string): Promise<unknown[]> {
    const [carpeta = 0, avance = 0, halladas] = await Promise.all(
      ['corridas', 'avance.json', HALLADAS].map(async que => {
        const datos = await puerta.datos(enControl(trabajo, que)).catch(() => null);
        return datos?.cambio;
      }),
    );
    // Son miles, y un papel que acaba cambia el avance poco antes o poco después que su corrida.
    if (!listas.has(trabajo) || ahora() - Math.max(carpeta, avance) < RECIEN)
      listas.set(trabajo, await puerta.listar(enControl(trabajo, 'corridas')).catch(() => null));
    return [trabajo, listas.get(trabajo), halladas];
  }

  async function fallasAsistenteDe(trabajo: string, desde: number) {
    const leido = await puerta.leerFinal(enControl(trabajo, HALLADAS), LO_ULTIMO).catch(() => null);
    return (leido?.texto ?? '').split('\n').flatMap(renglon => {
      const dicho = enJson(renglon);
      if (!esRegistro(dicho) || !(Date.parse(String(dicho.fecha)) >= desde)) return [];
      return [deAsistente({ ...dicho, trabajo })];
    });
  }

  async function contarLasDe(todas: readonly string[]): Promise<void> {
    const { base } = await contar.leer();
    const desde = Math.max(Date.parse(base ?? '') || 0, ahora() - VENTANA_DIAS * DIA);
    const { salida } = await programa('fallas.py', [
      'papeles',
      '--desde',
      new Date(desde).toISOString(),
      '--json',
      ...todas.flatMap(trabajo => ['--trabajo', trabajo]),
    ]);
    const dicho = ultimoJson(salida);
    const papeles = esRegistro(dicho) && Array.isArray(dicho.papeles) ? dicho.papeles : [];
    // Con varias auditorías, o varios años de una, hay papeles que se llaman igual.
    const deCual = async (trabajo: string, ejercicio: string) => {
      const alta = await piezas.registro.leerAlta(trabajo);
      const variosAnos = Object.keys(alta?.ejercicios ?? {}).length > 1;
      return [todas.length > 1 && alta?.empresa, variosAnos && ejercicio]
        .filter(Boolean)
        .join(', ');
    };
    const fallados = await Promise.all(
      papeles.map(async uno =>
        dePapel({ ...uno, auditoria: await deCual(uno.trabajo, uno.ejercicio) }, ahora()),
      ),
    );
    const halladas = (await Promise.all(todas.map(una => fallasAsistenteDe(una, desde)))).flat();
    for (const falla of [...fallados, ...halladas]) await contar.avisarFalla(falla);
    for (const falla of fallados) if (falla) await contar.ponerAlDia(falla);
    for (const trabajo of todas) await piezas.mandarReglasDeRevision(trabajo);
  }

  return async function vigilarFallasPapeles(): Promise<void> {
    if (!vigila) return;
    const todas = await trabajos();
    const hoy = new Date(ahora()).toISOString().slice(0, 10);
    const nueva = [hoy, ...(await Promise.all(todas.map(cambios))).flat()];
    const igual =
      nueva.length === firma.length && nueva.every((uno, i) => Object.is(uno, firma[i]));
    if (igual || todas.length === 0) return;
    // Un programa que falla no se repite hasta que algo cambie.
    firma = nueva;
    try {
      await contarLasDe(todas);
    } catch (error) {
      // Lo que no se pudo anotar se intenta en la siguiente vuelta.
      firma = [];
      throw error;
    }
  };
}
