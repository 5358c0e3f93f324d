// Las auditorías terminadas que se sortean para inspeccionarlas, y quién lo hace.
import { plural } from '../../../../cimientos/nube/comun/palabras.ts';
import { con, nodo, parrafoConEtiqueta } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { diaEnLetra } from '../../../../cimientos/texto/comun/fecha.ts';
import type { FirmQuality } from '../../comun/puente.ts';
import type { Inspeccion } from '../../comun/registros.ts';
import { abrirCaja, escoger, preguntarAqui } from '../caja.ts';
import { mandar } from '../marco.ts';
import {
  bloque,
  boton,
  botones,
  chips,
  etiquetado,
  fila,
  listaCorta,
  loAbiertoPrimero,
  plegado,
} from '../piezas.ts';
import { elegirInspector } from './asignar.ts';
import { COMO_ESTA, inspeccionar } from './inspeccionar.ts';

const CICLOS = [1, 2, 3, 4, 5].map(valor => ({
  valor,
  texto: valor === 1 ? 'Cada año' : `${valor} años`,
}));

const comoVa = ({ concluida, inspector }: Inspeccion) => {
  if (concluida) return { texto: 'Concluida', tono: 'ok' };
  return inspector
    ? { texto: 'Por concluir', tono: 'azul' }
    : { texto: 'Por asignar', tono: 'espera' };
};

function comoSalio({ socio, sorteo, candidatas }: Inspeccion): string {
  const quien = socio ? `La firmó ${socio}` : 'Su alta no dice quién la firmó';
  const unica = socio
    ? 'la única terminada de su socio'
    : 'la única terminada sin socio en su alta';
  const entre = candidatas > 1 ? `entre ${candidatas} terminadas` : unica;
  return `${quien}; salió en el sorteo del ${diaEnLetra(sorteo)}, ${entre}.`;
}

function quienLaInspecciona({ inspector, concluida, mia }: Inspeccion): string {
  if (!inspector) return '';
  if (concluida) return `La inspeccionó ${inspector}; concluyó el ${diaEnLetra(concluida)}.`;
  return mia ? 'La inspeccionas tú.' : `La inspecciona ${inspector}.`;
}

/** La lista, como se contestó. */
function loContestado(
  id: string,
  respuestas: NonNullable<Inspeccion['respuestas']>,
  { preguntas }: FirmQuality,
): HTMLElement {
  const puntos = preguntas.flatMap(({ id: cual, texto }) => {
    const dicho = respuestas[cual];
    return dicho ? [etiquetado(texto, COMO_ESTA[dicho])] : [];
  });
  return plegado(`inspeccion:${id}`, `Lo que se revisó · ${puntos.length}`, puntos);
}

function filaDeInspeccion(una: Inspeccion, datos: FirmQuality): HTMLElement {
  const { id, titulo, concluida, inspector, mia, conclusion, elegibles, respuestas } = una;
  const hallazgos = (concluida && una.hallazgos) || [];
  const quien = quienLaInspecciona(una);
  const renglon: HTMLElement = fila(
    id,
    titulo || 'Una auditoría terminada',
    [
      comoVa(una),
      hallazgos.length > 0 && {
        texto: plural(hallazgos.length, 'hallazgo', 'hallazgos'),
        tono: 'espera',
      },
    ],
    nodo('p', 'nota', comoSalio(una)),
    quien && nodo('p', 'nota', quien),
    conclusion && etiquetado('Su conclusión', `“${conclusion}”`),
    ...hallazgos.map(({ texto, deficiencia }) =>
      etiquetado(deficiencia ? 'Deficiencia' : 'Hallazgo', texto),
    ),
    respuestas && loContestado(id, respuestas, datos),
  );
  if (concluida) return renglon;
  // Quien la tenía asignada pudo haber estado en su equipo: se le da a otra persona.
  const asignar =
    datos.puede.seguimiento &&
    elegibles &&
    boton(inspector ? 'Asignarla a otra persona' : 'Asignar', () =>
      elegirInspector(renglon, una, elegibles, datos.yo),
    );
  const hacerla = mia && boton('Inspeccionarla', () => inspeccionar(renglon, una, datos), 2);
  return con(renglon, (asignar || hacerla) && botones(asignar, hacerla));
}

const delCiclo = (ciclo: number) => plural(ciclo, 'año', 'años');

function sortear(suyo: HTMLElement, { ciclo, por_sortear }: FirmQuality): void {
  const cuales = por_sortear.map(({ socio, terminadas }) => {
    const cuantas = terminadas === 1 ? 'una terminada' : `${terminadas} terminadas`;
    return `${socio ?? 'sin socio en su alta'}: ${cuantas}`;
  });
  preguntarAqui(
    suyo,
    {
      pregunta: '¿Sorteas las inspecciones del ciclo?',
      boton: 'Sortear',
      texto: `Varemo escoge al azar una auditoría terminada de cada socio que todavía no tiene una en el ciclo de ${delCiclo(ciclo)} (${cuales.join('; ')}). El sorteo queda anotado y no se repite en el ciclo.`,
    },
    () => mandar({ tipo: 'sortear' }, 'inspecciones'),
  );
}

function cambiarCiclo(suyo: HTMLElement, ciclo: number): void {
  const anios = escoger('El ciclo', CICLOS, ciclo);
  abrirCaja(suyo, {
    pregunta: '¿Cada cuántos años, al menos una de cada socio?',
    texto:
      'El despacho fija su ciclo (NIGC 1, párrafo 38, inciso c); la norma da de ejemplo tres años para quien firma auditorías (A153).',
    boton: 'Guardar',
    campos: [anios],
    alGuardar: () => mandar({ tipo: 'ciclo', anios: anios.valor() }, 'inspecciones'),
  });
}

/** La que le toca a quien mira, las demás por hacer y, al final, las concluidas. */
const enOrden = (inspecciones: readonly Inspeccion[]) =>
  loAbiertoPrimero(
    inspecciones.toSorted(
      (una, otra) =>
        Number(otra.mia) - Number(una.mia) ||
        (una.concluida ?? '').localeCompare(otra.concluida ?? ''),
    ),
    ({ concluida }) => concluida,
  );

function sinNinguna(hayPorSortear: boolean): HTMLElement {
  const dice = hayPorSortear
    ? 'Todavía no se sortea ninguna.'
    : 'Todavía no hay auditorías terminadas que sortear: Varemo se entera de que una terminó cuando su copia llega con el legajo cerrado.';
  return parrafoConEtiqueta('nota', dice);
}

export function bloqueInspecciones(datos: FirmQuality): HTMLElement {
  const { inspecciones, por_sortear, ciclo, puede } = datos;
  const cuantas = (son: (una: Inspeccion) => unknown) => inspecciones.filter(son).length;
  const concluidas = cuantas(({ concluida }) => concluida);
  const porConcluir = cuantas(({ concluida, inspector }) => !concluida && inspector);
  const porAsignar = inspecciones.length - concluidas - porConcluir;
  const suyo: HTMLElement = bloque(
    'inspecciones',
    'Inspecciones de auditorías terminadas',
    `En cada ciclo de ${delCiclo(ciclo)}, al menos una auditoría terminada de cada socio que firma, escogida al azar e inspeccionada por alguien que no estuvo en ella ni hizo su revisión de calidad (NIGC 1, párrafos 38 y 39).`,
    chips(
      porConcluir > 0 && { texto: `${porConcluir} por concluir`, tono: 'azul' },
      porAsignar > 0 && { texto: `${porAsignar} por asignar`, tono: 'espera' },
      por_sortear.length > 0 && { texto: 'Sorteo por hacer', tono: 'espera' },
      concluidas > 0 && { texto: plural(concluidas, 'concluida', 'concluidas'), tono: 'ok' },
    ),
    inspecciones.length > 0
      ? listaCorta('inspecciones', enOrden(inspecciones), una => filaDeInspeccion(una, datos))
      : sinNinguna(por_sortear.length > 0),
    puede.seguimiento &&
      botones(
        boton('Cambiar el ciclo', () => cambiarCiclo(suyo, ciclo)),
        por_sortear.length > 0 && boton('Sortear', () => sortear(suyo, datos), 5),
      ),
  );
  return suyo;
}
