// «Lo que espera de ti»: lo que espera a la persona, cada cosa con cuántas son y un solo botón. Primero
// lo que se contesta y al final lo que se aprueba, que ya lleva dentro las respuestas.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { Tono } from '../../../cimientos/panel/comun/estados.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { pasaLaMaterialidad } from '../../../dudas/pendientes/comun/peso.ts';
import { type PideCambio, sePidioCambio } from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { SI_SIGUE, SOLA_NO } from '../../../papeles/calificacion/comun/cortada.ts';

export type ClaveDeEspera =
  | 'calidad'
  | 'equipoCalidad'
  | 'planeacion'
  | 'firmar'
  | 'sigue'
  | 'tocan'
  | 'pasada'
  | 'deEquipo'
  | 'pendientes'
  | 'decidir'
  | 'platicar'
  | 'calificar'
  | 'contestar'
  | 'correo'
  | 'corregir'
  | 'revisar'
  | 'otraCompu'
  | 'invitacion'
  | 'lugarDe'
  | 'socioFirma'
  | 'relevo'
  | 'responsable'
  | 'sinResponsable'
  | 'independencia'
  | 'inspeccion'
  | 'amenaza'
  | 'evaluacionCalidad'
  | 'lugar'
  | 'porBorrar'
  | 'detenidos';

/** El valor del botón con el que se deja ir un renglón. */
export const DEJAR = 'dejar';

export interface Espera {
  clave: ClaveDeEspera;
  tono: Tono;
  titulo: string;
  n: number;
  detalle: string;
  boton: string;
  /** Lo que se puede contestar ahí mismo, en lugar de un solo botón. */
  opciones?: readonly (readonly [valor: string, rotulo: string])[];
  /** Lo que se deja ir al decir que ya no hace falta. */
  hecha?: readonly string[];
  /** De quién es; si es de varias personas, la primera. */
  persona?: string;
  /** El de la calidad del despacho que se quedó sin nadie; de varios, el primero. */
  papel?: string;
  /** Cuál es, si hay varios renglones de su clave. */
  cual?: string;
  /** La compu de la que se trata, por su huella. */
  compu?: string;
  /** A la que le falta quién la firma. */
  auditoria?: { trabajo: Trabajo; titulo: string };
  /** Lo mismo, de una que lleva otra compu: se le manda a ella. */
  copia?: {
    titulo: string;
    /** Su copia. */
    en: { empresa: string; ejercicio: string; compu: string };
    /** Cómo queda en el alta de allá el nombre de cada socio, por su número. */
    reales: Readonly<Record<string, string>>;
  };
  /** A cuál de los bloques de «La calidad del despacho» lleva. */
  bloque?: 'independencia' | 'inspecciones' | 'amenazas' | 'evaluacion';
  /** Quien lo lee es el titular de la cuenta. */
  titular?: boolean;
  /** En «Por calificar»: todas se están atendiendo. */
  pedido?: boolean;
  /** Algo salió mal y su frase dice qué. */
  falla?: boolean;
}

/** Lo que hace falta de cada pregunta del asistente. */
export interface PreguntaAbierta {
  estado: string;
  /** Cuándo se hizo. */
  t?: string | null;
}

/** Lo que hace falta de cada pendiente para pesarlo. */
export interface PendienteAbierto {
  contestada?: unknown;
  /** Lo que contestó choca con algo: le toca otra vez. */
  aviso?: unknown;
  materialidad?: string;
  /** Vacía si sólo pregunta. */
  recomendacion?: string;
  detiene?: boolean;
  /** Del papel del que pregunta. */
  rubro?: string;
  /** Es de la plantilla de esta compu: la decide quien la usa. */
  deUnaPlantilla?: boolean;
}

export interface CorreoDeLaSemana {
  total: number;
  vencidas: number;
  /** Lo que contestó el cliente sigue sin confirmar, aquí o en otra compu: se dice así. */
  contesto?: string;
}

interface LoQueHay {
  papeles?: readonly Papel[];
  preguntas?: readonly PreguntaAbierta[];
  pendientes?: readonly PendienteAbierto[];
  /** Entre ellos, los cambios que se pidieron de lejos. */
  cambios?: readonly PideCambio[];
  correo?: CorreoDeLaSemana | null;
  /** Las corridas cuya calificación ya se pidió. */
  pedidas?: readonly string[];
  /** Lo que llevan las otras compus y también le toca. */
  enOtras?: { corregir: number; revisar: number };
  /** Hace papeles y no los aprueba: los revisa quien dirige la auditoría. */
  auxiliar?: boolean;
  /** Es el socio que firma: también le tocan los que ya aprobó el encargado. */
  firma?: boolean;
}

/** De los que cuenta la tarjeta, los que no son de esta compu. */
function losLlevaOtra(n: number, todos: number): string {
  if (n === 0) return '';
  if (n < todos) return ` ${n} ${uno(n, 'lo lleva', 'los lleva')} otra compu de tu equipo.`;
  return ` ${uno(n, 'Lo lleva', 'Los lleva')} otra compu de tu equipo.`;
}

/** Contestado y sin aviso, espera a la rutina, no a la persona. */
export const esperaRespuesta = ({ contestada, aviso }: PendienteAbierto): boolean =>
  !contestada || Boolean(aviso);

/** A quien hace los papeles sólo le esperan los de sus plantillas. */
export const esperaA = (p: PendienteAbierto, auxiliar: boolean): boolean =>
  esperaRespuesta(p) && (!auxiliar || p.deUnaPlantilla === true);

const uno = (n: number, singular: string, plural: string) => (n === 1 ? singular : plural);

export function textoDelCorreo(
  { total, vencidas, contesto }: CorreoDeLaSemana,
  copia = false,
): string {
  if (contesto) return contesto;
  const cosas = uno(total, 'una cosa que falta', `${total} cosas que faltan`);
  const pasaron = uno(vencidas, 'una ya pasó su fecha', `${vencidas} ya pasaron su fecha`);
  const tarde = vencidas ? uno(total, ' y ya pasó su fecha', `, ${pasaron}`) : '';
  const quien = copia ? 'Lo manda quien lleva la auditoría' : 'Cópialo y mándalo desde tu correo';
  return `El correo de esta semana para el cliente está listo: ${cosas}${tarde}. ${quien}: Varemo nunca lo envía.`;
}

function deLosPendientes(esperan: readonly PendienteAbierto[]): Espera {
  const n = esperan.length;
  const pesan = esperan.filter(p => pasaLaMaterialidad(p.materialidad)).length;
  const detienen = esperan.filter(p => p.detiene).length;
  const razones = [
    pesan > 0 && `${pesan} ${uno(pesan, 'pasa', 'pasan')} la materialidad`,
    detienen > 0 && `${detienen} ${uno(detienen, 'detiene', 'detienen')} trabajo`,
  ].filter(razon => razon !== false);
  const recomienda = esperan.every(p => p.recomendacion)
    ? uno(n, ': trae lo que recomienda', ': cada uno trae lo que recomienda')
    : '';
  const que = razones.length > 0 ? `: ${enumerar(razones)}` : recomienda;
  return {
    clave: 'pendientes',
    tono: razones.length > 0 ? 'warn' : 'azul',
    titulo: 'Pendientes',
    n,
    detalle: `${uno(n, 'Te lo pregunta', 'Te los pregunta')} el asistente${que}.`,
    boton: uno(n, 'Verlo', 'Verlos'),
  };
}

function deCalificar(papeles: readonly Papel[], pedidas: readonly string[]): Espera {
  const n = papeles.length;
  const yaPedida = ({ corrida }: Papel) => corrida !== undefined && pedidas.includes(corrida);
  const pedidos = papeles.filter(yaPedida).length;
  const cortadas = papeles.filter(
    papel => !yaPedida(papel) && pedidas.includes(SOLA_NO + papel.corrida),
  );
  const cuantas = cortadas.length;
  const detalle = () => {
    if (pedidos === n)
      return `${uno(n, 'Lo califica', 'Los califica')} el asistente al terminar el paso en que va.`;
    if (cuantas > 0) {
      const cuales = uno(
        cuantas,
        `La calificación de ${citado(cortadas[0]!.nombre)}`,
        `${cuantas} calificaciones`,
      );
      const como = cortadas.some(({ nota }) => nota?.includes('de golpe'))
        ? uno(cuantas, 'se cortó de golpe', 'se cortaron de golpe')
        : uno(cuantas, 'no terminó', 'no terminaron');
      const luego = cortadas.some(({ nota }) => nota?.includes(SI_SIGUE))
        ? uno(cuantas, 'si en unos minutos sigue aquí, ', 'si en unos minutos siguen aquí, ')
        : '';
      return `${cuales} ${como}: ${luego}${uno(cuantas, 'pídela', 'pídelas')} con “Calificar”.`;
    }
    if (pedidos > 0)
      return `Ya le pedí ${pedidos} de ${n}: ${uno(n - pedidos, 'falta', 'faltan')} ${n - pedidos}.`;
    return uno(n, 'Terminó: falta su revisión.', 'Terminaron: falta su revisión.');
  };
  return {
    clave: 'calificar',
    tono: 'azul',
    titulo: 'Por calificar',
    n,
    detalle: detalle(),
    boton: pedidos === n ? 'Ya se lo pedí' : 'Calificar',
    pedido: pedidos === n,
    ...(cuantas > 0 && { falla: true }),
  };
}

export function teEspera({
  papeles = [],
  preguntas = [],
  pendientes = [],
  cambios,
  correo,
  pedidas = [],
  enOtras = { corregir: 0, revisar: 0 },
  auxiliar = false,
  firma = true,
}: LoQueHay): Espera[] {
  const enEstado = (estado: string) => papeles.filter(papel => papel.estado === estado);
  const abiertas = preguntas.filter(({ estado }) =>
    ['abierta', 'agregada'].includes(estado),
  ).length;
  const corregir = enEstado('por_corregir').length + enOtras.corregir;
  const revisar = enEstado('listo').length + enOtras.revisar;
  const firmados = firma ? [] : enEstado('listo').filter(papel => papel.primera_firma);
  const conCambio = firmados.filter(papel => sePidioCambio(papel, cambios)).length;
  const delSocio = firmados.length - conCambio;
  const leTocan = revisar - firmados.length;
  const deLosFirmados = [
    delSocio > 0 && `${delSocio} ${uno(delSocio, 'espera', 'esperan')} al socio que firma`,
    conCambio > 0 && `a ${conCambio} se ${uno(conCambio, 'le', 'les')} pidió un cambio`,
  ].filter(Boolean);
  const respuestas = auxiliar ? 'las respuestas del encargado' : 'tus respuestas';
  const filas: Espera[] = [
    {
      clave: 'contestar',
      tono: 'azul',
      titulo: 'Por contestar',
      n: abiertas,
      detalle: uno(
        abiertas,
        'Una pregunta del asistente, en el chat.',
        `${abiertas} preguntas del asistente, en el chat.`,
      ),
      boton: uno(abiertas, 'Verla', 'Verlas'),
    },
    deLosPendientes(pendientes.filter(p => esperaA(p, auxiliar))),
    {
      clave: 'correo',
      tono: correo?.vencidas ? 'rojo' : 'azul',
      titulo: 'El correo de esta semana',
      n: correo?.total ?? 0,
      detalle: correo ? textoDelCorreo(correo) : '',
      boton: 'Verlo',
    },
    deCalificar(enEstado('por_calificar'), pedidas),
    {
      clave: 'corregir',
      tono: 'warn',
      titulo: 'Por corregir',
      n: corregir,
      detalle: `${uno(
        corregir,
        `Su revisión encontró algo que se corrige en el papel: espera ${respuestas} o su corrección, y después se aprueba.`,
        `Su revisión encontró algo que se corrige en los papeles: esperan ${respuestas} o su corrección, y después se aprueban.`,
      )}${losLlevaOtra(enOtras.corregir, corregir)}`,
      boton: uno(corregir, 'Verlo', 'Verlos'),
    },
    {
      clave: 'revisar',
      tono: 'azul',
      titulo: 'Para revisar',
      n: leTocan > 0 ? revisar : 0,
      detalle: `${
        firmados.length > 0
          ? `Pasaron su revisión: te toca revisar y aprobar ${[leTocan, ...deLosFirmados].join('; ')}.`
          : uno(
              revisar,
              'Pasó su revisión: te toca revisarlo y aprobarlo.',
              'Pasaron su revisión: te toca revisarlos y aprobarlos.',
            )
      }${losLlevaOtra(enOtras.revisar, revisar)}`,
      boton: uno(revisar, 'Verlo', 'Verlos'),
    },
  ];
  const deOtro: readonly ClaveDeEspera[] = auxiliar ? ['correo', 'revisar'] : [];
  return filas.filter(({ clave, n }) => n > 0 && !deOtro.includes(clave));
}
