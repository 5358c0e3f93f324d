// «Cuánto puede hacer tu equipo»: si alcanza para las fechas de cada auditoría y, si no, qué hacer.

import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula, hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { FUENTE } from '../../turnos/comun/plan/vista.ts';
import {
  cuantos,
  cuenta,
  faltan,
  fecha,
  losQueCaben,
  mesDe,
  paraQue,
  unasHoras,
  unosPapeles,
} from './palabras.ts';
import type { AuditoriaQueFalta, CapacityAnswer, Falta, Opcion, Persona } from './registros.ts';
import { pastillasGrupo, textoGrupo, visitaDe } from './visitas.ts';

const OTRA = 'otra auditoría del despacho';
const NO_SE_PUDO = 'No se pudo calcular cuánto puede hacer tu equipo.';
const NOTA =
  'Lo que gasta y tarda cada papel sale de sus corridas; lo que todavía no se mide es estimado: de su tipo de papel y del plan de cada compu. Primero va lo que vence antes; la final no empieza antes de su visita ni del cierre del ejercicio.';
const MESES_A_LA_VISTA = 8;
const ELIGE_TU_PLAN = 'Para saber si alcanza, elige tu plan en “Tu plan de Claude”.';

export interface FilaDeCapacidad {
  titulo: string;
  chip: Pill;
  renglones: string[];
  grupos: { que: string; pastillas: Pill[] }[];
  revisar: Pill[] | null;
  /** La lleva otra compu. */
  otra: boolean;
}

export interface CapacityView {
  resumen: string;
  quienes: string;
  filas: FilaDeCapacidad[];
  aparte: { titulo: string; texto: string; tono: string }[];
  meses: { columnas: readonly string[]; filas: string[][] } | null;
  faltas: { titulo: string; opciones: string[] }[];
  nota: string;
  caben: string | null;
  /** Null: no se sabe, porque nadie ha elegido el plan. */
  alcanza: boolean | null;
  fuente: string;
}

/** De cuántas auditorías son: dos fechas de la misma cuentan una vez. */
const deCuantas = (faltas: readonly Falta[]): number =>
  new Set(faltas.map(({ empresa, ejercicio }) => `${empresa}|${ejercicio}`)).size;

const ALCANZA = ', y con eso alcanza.';

export function textoOpcion(una: Opcion): string | null {
  const { papeles_por_semana: caben = 0, cuantas = 1, papeles: aMano = 0 } = una;
  switch (una.que) {
    case 'otra_persona':
      return `Que alguien más del despacho haga papeles en su compu, con su propia cuenta de Claude: con el plan Ultra, unos ${caben} a la semana${cuantas > 1 ? ` (harían falta ${cuantas} personas así)` : ''}.`;
    case 'subir_plan': {
      const quien = una.yo ? 'Que subas' : `Que ${una.persona || 'alguien del despacho'} suba`;
      return `${quien} de ${una.de} a ${una.a}: ${unosPapeles(caben)} más a la semana${una.alcanza ? ALCANZA : '.'}`;
    }
    case 'las_que_revisan':
      return `Que las compus que revisan hagan algunos: entre todas, unos ${caben} a la semana, pero se quedan sin límite para el asistente.`;
    case 'mover_fecha': {
      const cual =
        una.cual === 'visita_final'
          ? 'la fecha de la visita final'
          : una.cual === 'informe'
            ? 'la fecha del informe'
            : 'esa fecha';
      return una.a
        ? `Mover ${cual} al ${fecha(una.a)}: con lo que hay, termina ese día. Se acuerda con el cliente.`
        : `Mover ${cual} más adelante, de acuerdo con el cliente.`;
    }
    case 'fecha_de_ley':
      return `Esa fecha es de ley (${una.fundamento}): no se mueve.`;
    case 'a_mano':
      return `Que tu equipo haga a mano ${unosPapeles(aMano)} de esta auditoría.`;
    default:
      return null;
  }
}

function quienesDe({
  sin_elegir,
  sin_limite,
  modo,
  personas = [],
  papeles_por_semana,
}: CapacityAnswer): string {
  if (sin_limite)
    return 'Una compu entra con una clave de API: no tiene límite de plan, así que lo que cabe sólo lo pone la compu.';
  if (sin_elegir)
    return 'Claude Code no dice el tamaño de tu plan, y de él depende cuántos papeles caben a la semana.';
  const dicha = ({ nombre, yo, plan_nombre: plan, de, medido }: Persona) => {
    const suyo = plan
      ? `${plan}${de === 'supuesto' ? ', sin elegir el tamaño' : ''}${medido ? ', medido' : ''}`
      : 'sin dato de su plan';
    const quien = modo === 'compu' ? 'Esta compu' : nombre || 'Alguien del despacho';
    return `${quien} (${[yo && modo !== 'compu' && 'tú', suyo].filter(Boolean).join('; ')})`;
  };
  const hacen = personas.filter(una => una.hace_papeles).map(dicha);
  const revisan = personas.filter(una => !una.hace_papeles).map(dicha);
  return [
    hacen.length > 0
      ? `${hacen.length === 1 ? 'Hace' : 'Hacen'} papeles: ${hacen.join(', ')}. ${losQueCaben(papeles_por_semana)}.`
      : 'Ninguna compu de tu despacho tiene un plan para hacer papeles: con Pro o Team estándar, sólo revisan y preguntan.',
    revisan.length > 0 &&
      `${revisan.length === 1 ? 'Revisa, aprueba y pregunta' : 'Revisan, aprueban y preguntan'}: ${revisan.join(', ')}.`,
  ]
    .filter(Boolean)
    .join(' ');
}

function resumenDe(auditorias: readonly AuditoriaQueFalta[], faltas: readonly Falta[]): string {
  const n = auditorias.length;
  if (n === 0) return 'Tus auditorías no tienen papeles por hacer.';
  const [primera] = faltas;
  if (primera) {
    const cuantas = deCuantas(faltas);
    const cuales =
      n === 1 ? 'tu auditoría' : `${cuantas === 1 ? 'una' : cuantas} de tus ${n} auditorías`;
    return `No alcanza para ${cuales}. Lo primero: ${primera.empresa || OTRA}, para ${paraQue(primera.para)} (${fecha(primera.fecha)}): ${faltan(primera.falta_papeles)}.`;
  }
  const sinFecha = auditorias.filter(una => una.grupos.every(({ hasta }) => !hasta)).length;
  const cuales =
    n === 1
      ? 'tu auditoría termina a tiempo con lo que hay'
      : `tus ${n} auditorías terminan a tiempo con lo que hay`;
  const falta = cuenta(sinFecha, 'todavía no tiene', 'todavía no tienen');
  return `Alcanza: ${cuales}${sinFecha > 0 ? `; ${falta} fecha` : ''}.`;
}

function revisarDe({
  papeles: n = 0,
  minutos,
  medido,
}: NonNullable<AuditoriaQueFalta['revisiones']>) {
  if (n === 0) return null;
  const cuantas = cuenta(n, 'revisión', 'revisiones');
  const horas = minutos ? Math.max(1, Math.round((n * minutos) / 60)) : null;
  const unas = horas === 1 ? 'una hora' : `unas ${conComas(horas ?? 0)} horas`;
  const deTuEquipo = horas && `${unas} de tu equipo (${medido ? 'medido' : 'estimado'})`;
  return {
    texto: `Para revisar después: ${cuantas}${deTuEquipo ? `, ${deTuEquipo}` : ' (lo que tarda tu equipo en revisar uno todavía no se mide)'}.`,
    pastillas: [
      { texto: `${cuantas} por hacer`, tono: 'azul' },
      { texto: deTuEquipo ? conMayuscula(deTuEquipo) : 'Aún no se mide cuánto tarda revisar uno' },
    ],
  };
}

function filaDe(una: AuditoriaQueFalta, hoy: string): FilaDeCapacidad {
  const { empresa, ejercicio, grupos, revisiones, mia } = una;
  const revisar = revisiones ? revisarDe(revisiones) : null;
  const noLlega = grupos.some(({ alcanza }) => alcanza === false);
  // La visita que todavía no tiene fecha no le quita la suya a la otra.
  const conFecha = grupos.filter(({ hasta }) => hasta);
  const noSeSabe = conFecha.some(({ alcanza }) => alcanza === undefined);
  return {
    titulo: `${empresa || 'Otra auditoría del despacho'}${ejercicio ? `, ${ejercicio}` : ''}`,
    chip: noLlega
      ? { texto: 'No alcanza', tono: 'falta' }
      : conFecha.length > 0 && conFecha.every(({ alcanza }) => alcanza)
        ? { texto: 'A tiempo', tono: 'listo' }
        : { texto: noSeSabe ? 'Falta tu plan' : 'Sin fecha' },
    renglones: [
      ...grupos.map(grupo => textoGrupo(grupo, hoy)),
      ...(revisar ? [revisar.texto] : []),
      ...(mia ? [] : ['La lleva otra compu del despacho.']),
    ],
    grupos: grupos.map(grupo => ({
      que: visitaDe(grupo.visita),
      pastillas: pastillasGrupo(grupo, hoy),
    })),
    revisar: revisar?.pastillas ?? null,
    otra: !mia,
  };
}

function aparteDe({ cambio_de_limites, rutina, preparaciones = [] }: CapacityAnswer) {
  return [
    ...(cambio_de_limites
      ? [
          {
            titulo: 'Los límites de Claude cambiaron',
            tono: 'warn',
            texto: cambio_de_limites.texto,
          },
        ]
      : []),
    ...(rutina
      ? [
          {
            titulo: 'La revisión de cada día',
            texto: rutina.texto,
            tono: rutina.por_vuelta === undefined ? '' : 'azul',
          },
        ]
      : []),
    ...preparaciones.map(({ empresa, medida, minutos }) => ({
      titulo: `La preparación de ${empresa || 'una auditoría nueva'}`,
      texto: medida
        ? `Se cuenta con lo que se llevó la última en esta compu${minutos ? `, ${unasHoras(minutos).toLowerCase()}` : ''}.`
        : 'Aún no se mide cuánto se lleva preparar en esta compu: se mide al terminar la primera.',
      tono: medida ? 'azul' : '',
    })),
  ];
}

const sinContar = (cuales: readonly string[]): string =>
  cuales.length === 0
    ? ''
    : ` Eso es sin contar ${enumerar(cuales)}, que ahora no se ${cuales.length === 1 ? 'puede' : 'pueden'} leer.`;

export function vistaCapacidad(dicho: CapacityAnswer | null): CapacityView | { error: string } {
  if (!Array.isArray(dicho?.auditorias)) return { error: dicho?.error || NO_SE_PUDO };
  const { faltas = [], meses = [], papeles_por_semana: caben = 0 } = dicho;
  const hoy = dicho.hoy ?? hoyIso();
  const cuentan = dicho.auditorias.filter(una => una.grupos.length > 0);
  const resumen =
    dicho.sin_elegir && cuentan.length > 0 ? ELIGE_TU_PLAN : resumenDe(cuentan, faltas);
  const conAlgo = meses.filter(mes => mes.caben > 0 || mes.se_usan > 0).slice(0, MESES_A_LA_VISTA);
  return {
    resumen: `${resumen}${sinContar(dicho.sin_leer ?? [])}`,
    quienes: quienesDe(dicho),
    filas: cuentan.map(una => filaDe(una, hoy)),
    aparte: aparteDe(dicho),
    meses:
      conAlgo.length > 0 && !dicho.sin_elegir
        ? {
            columnas: ['Mes', 'Caben', 'Se usan'],
            filas: conAlgo.map(mes => [
              mesDe(mes.mes),
              cuantos(mes.caben_papeles),
              cuantos(mes.se_usan_papeles),
            ]),
          }
        : null,
    faltas: faltas.map(falta => ({
      titulo: `${falta.empresa || 'Otra auditoría del despacho'}: ${faltan(falta.falta_papeles)} para ${paraQue(falta.para)} (${fecha(falta.fecha)})`,
      opciones: (falta.opciones ?? []).map(textoOpcion).filter(opcion => opcion !== null),
    })),
    nota: `${NOTA}${dicho.estimado ? ' Parte de estas cifras son estimadas.' : ''}`,
    caben: !dicho.sin_limite && !dicho.sin_elegir && caben > 0 ? losQueCaben(caben) : null,
    alcanza: dicho.sin_elegir ? null : faltas.length === 0,
    fuente: FUENTE,
  };
}

const DE_LA_VISITA: Readonly<Record<string, string>> = {
  preliminar: 'la preliminar',
  final: 'la final',
};

/** El aviso de la auditoría abierta, si no alcanza para una de las fechas del año que se ve. */
export function avisoDe(
  dicho: CapacityAnswer | null,
  { trabajo, ejercicio }: { trabajo: string; ejercicio: string | null },
): { texto: string } | null {
  const suya = dicho?.auditorias?.find(
    una =>
      una.mia &&
      una.trabajo === trabajo &&
      (ejercicio === null || String(una.ejercicio) === ejercicio),
  );
  const falta =
    suya &&
    dicho?.faltas?.find(
      una =>
        una.mia && una.empresa === suya.empresa && String(una.ejercicio) === String(suya.ejercicio),
    );
  if (!falta) return null;
  const visita = DE_LA_VISITA[falta.visita ?? ''] ?? 'esta auditoría';
  return {
    texto: `Con lo que hay, no alcanza para ${paraQue(falta.para)} (${fecha(falta.fecha)}): ${faltan(falta.falta_papeles)} de ${visita}. Qué hacer, en Tu equipo.`,
  };
}

/** Lo que dice el botón «Tu equipo». */
export function resumenBoton(dicho: CapacityAnswer | null): string | null {
  const n = deCuantas(dicho?.faltas ?? []);
  if (n === 0) return null;
  return `No alcanza para ${n === 1 ? 'una auditoría' : `${n} auditorías`}`;
}
