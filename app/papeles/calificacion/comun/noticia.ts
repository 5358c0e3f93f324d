// Lo que cambió en los papeles de una auditoría desde la última mirada, en una sola notificación.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { nombrar } from '../../../cimientos/panel/comun/estados.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';

/** Lo que se recuerda de cada papel entre una mirada y otra. */
export type Visto = Pick<Papel, 'rubro' | 'nombre' | 'estado' | 'corrida'>;

type Cambio = 'terminaron' | 'listos' | 'corregidos' | 'porCorregir' | 'pausados' | 'iguales';
export type Cambios = Record<Cambio, Papel[]>;

const HACIENDOSE = ['elaborando', 'calificando', 'por_calificar'];

function cambioDe(
  visto: Visto,
  { estado, corregido, nota_por, corrida = '' }: Papel,
): Cambio | null {
  const antes = visto.estado;
  if (antes === estado) return null;
  // Al terminado, al aprobado o al que espera su revisión no se le pudo hacer lo que se pidió.
  if (nota_por === 'sigue_igual') return antes === 'elaborando' ? 'iguales' : null;
  // Se hacía otra vez y alguien lo detuvo: es la entrega que ya estaba.
  if (['listo', 'por_calificar'].includes(estado) && corrida < (visto.corrida ?? '')) return null;
  if (estado === 'por_calificar')
    return ['en_fila', 'elaborando'].includes(antes) ? 'terminaron' : null;
  if (estado === 'pendiente')
    return antes === 'elaborando' && nota_por === 'gastaba' ? 'pausados' : null;
  // Lo que halló su revisión pudo no hacer falta: está listo, y no se le corrigió nada.
  if (estado === 'listo' && corregido && [...HACIENDOSE, 'por_corregir'].includes(antes))
    return corregido.sin_cambios ? 'listos' : 'corregidos';
  if (!HACIENDOSE.includes(antes)) return null;
  if (estado === 'listo') return 'listos';
  return estado === 'por_corregir' && !corregido ? 'porCorregir' : null;
}

export const llaveDe = ({ rubro, nombre }: Visto): string => `${rubro}|${nombre}`;

export function cambios(antes: readonly Visto[], ahora: readonly Papel[]): Cambios {
  const vistos = new Map(antes.map(papel => [llaveDe(papel), papel]));
  const hubo: Cambios = {
    terminaron: [],
    listos: [],
    corregidos: [],
    porCorregir: [],
    pausados: [],
    iguales: [],
  };
  for (const papel of ahora) {
    const visto = vistos.get(llaveDe(papel));
    const cambio = visto && cambioDe(visto, papel);
    if (cambio) hubo[cambio].push(papel);
  }
  return hubo;
}

export interface Noticia {
  titulo: string;
  texto: string;
}

/**
 * Lo que espera a la persona va primero. `alAbrirla`: su asistente está cerrado, y califica hasta que se abra.
 * `deOtro`: ella no los aprueba.
 */
export function noticia(
  hubo: Cambios,
  empresa?: string | null,
  { alAbrirla = false, deOtro = false } = {},
): Noticia | null {
  const { terminaron, listos, corregidos, porCorregir, pausados, iguales } = hubo;
  const de = empresa ? ` (${empresa})` : '';
  const toca = (suyo: string, ajeno: string) =>
    deOtro ? `${ajeno} el encargado o el socio` : `te toca ${suyo}`;
  const decir = (
    papeles: readonly Papel[],
    uno: readonly [titulo: (nombre: string) => string, texto: string],
    varios: readonly [titulo: string, texto: string],
  ): Noticia =>
    papeles.length === 1
      ? { titulo: uno[0](citado(papeles[0]!.nombre)), texto: uno[1] }
      : { titulo: varios[0], texto: varios[1] };

  if (pausados.length > 0) {
    const luego = (pudo: string, lo: string) =>
      `${pudo} atorarse repitiendo lo mismo${de}. Revísa${lo} y vuelve a pedir${lo} si hace falta.`;
    return decir(
      pausados,
      [
        nombre => `Se pausó ${nombre}`,
        `Gastaba más del doble de lo que suele: ${luego('pudo', 'lo')}`,
      ],
      [
        `Se pausaron ${pausados.length} papeles`,
        `${nombrar(pausados)} gastaban más del doble de lo que suelen: ${luego('pudieron', 'los')}`,
      ],
    );
  }
  if (corregidos.length > 0) {
    const que = corregidos.every(({ corregido }) => corregido?.a_peticion)
      ? `Se ${corregidos.length === 1 ? 'le' : 'les'} cambió lo que se pidió`
      : 'Se corrigió lo que encontró su revisión';
    const texto = (estan: string) =>
      `${que}${de}: ${estan} para aprobar. En “Qué cambió” ves sólo lo que se corrigió.`;
    return decir(
      corregidos,
      [nombre => `${nombre}, ya corregido`, texto('está listo')],
      [`${corregidos.length} papeles, ya corregidos`, texto('están listos')],
    );
  }
  if (iguales.length > 0)
    return decir(
      iguales,
      [nombre => `${nombre} sigue como estaba`, `No se le hizo lo que se pidió${de}.`],
      [`${iguales.length} papeles siguen como estaban`, `No se les hizo lo que se pidió${de}.`],
    );
  const n = terminaron.length + listos.length;
  if (n === 0) {
    if (porCorregir.length === 0) return null;
    // Casi siempre lo corrige solo el asistente; lo que espera una respuesta lo contesta quien lo aprueba.
    const preguntan = porCorregir.some(papel =>
      papel.corregir?.some(una => una.pendientes?.length),
    );
    const texto = (donde: string, corrija: string, lo: string) => {
      const aprobar = toca(`aprobar${lo}`, `${lo} aprueba`);
      const sigue = !preguntan
        ? `${conMayuscula(lo)} corrige el asistente; después ${aprobar}`
        : deOtro
          ? `El encargado o el socio contesta sus pendientes para que se ${corrija}, y después ${lo} aprueba`
          : `Contesta sus pendientes para que se ${corrija}; después ${aprobar}`;
      return `Su revisión encontró algo que se corrige en ${donde}${de}. ${sigue}.`;
    };
    return decir(
      porCorregir,
      [nombre => `${nombre}: algo por corregir`, texto('el papel', 'corrija', 'lo')],
      [
        `${porCorregir.length} papeles con algo por corregir`,
        texto('los papeles', 'corrijan', 'los'),
      ],
    );
  }
  if (listos.length === 0) {
    const cuando = `${alAbrirla ? ' cuando abras su auditoría' : ''}${de}`;
    return decir(
      terminaron,
      [
        nombre => `Terminó ${nombre}`,
        `El asistente lo califica${cuando}. Después ${toca('revisarlo', 'lo revisa')}.`,
      ],
      [
        `Terminaron ${n} papeles`,
        `${nombrar(terminaron)}: el asistente los califica${cuando}. Después ${toca('revisarlos', 'los revisa')}.`,
      ],
    );
  }
  if (terminaron.length === 0)
    return decir(
      listos,
      [
        nombre => `${nombre}, listo para revisar`,
        `Pasó su revisión${de}: ${toca('revisarlo y aprobarlo', 'lo aprueba')}.`,
      ],
      [
        `${n} papeles, listos para revisar`,
        `${nombrar(listos)} pasaron su revisión${de}: ${toca('revisarlos y aprobarlos', 'los aprueba')}.`,
      ],
    );
  const estan = listos.length === 1 ? 'está listo' : 'están listos';
  const esperan = terminaron.length === 1 ? 'espera' : 'esperan';
  return {
    titulo: `Terminaron ${n} papeles`,
    texto: `${listos.length} ${estan} para revisar y ${terminaron.length} ${esperan} su revisión${de}.`,
  };
}
