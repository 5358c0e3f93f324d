// Un papel por corregir, en palabras: qué se le corrige, qué espera y cuándo se corrige solo.
import { textoParaCopiar } from '../../../asistente/chat/comun/copiar.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { DIAS, iso } from '../../../cimientos/texto/comun/fecha.ts';
import { horaDoce } from '../../../cimientos/texto/comun/hora.ts';
import { rangoIds } from '../../../cimientos/texto/comun/rangos.ts';
import {
  type DeOtro,
  type EstadoDeRespuesta,
  estadoDeRespuesta,
  idsDe,
  idsPorCorregir,
} from '../../../dudas/pendientes/comun/corregir.ts';
import type { Pendientes } from '../../../dudas/pendientes/comun/panel.ts';
import { todasDe } from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { type Horario, proximaVuelta } from '../../../fila/rutina/comun/horario.ts';

/** Cuándo es la siguiente revisión que corre sola: «hoy, 7:00 a. m.»; null si no hay. */
export function proximaRevision(rutina: Horario, ahora: Date): string | null {
  const proxima = rutina.modo === 'sola' ? proximaVuelta(rutina, ahora.getTime()) : null;
  if (proxima === null) return null;
  const [fecha, mañana] = [new Date(proxima), new Date(ahora)];
  mañana.setDate(mañana.getDate() + 1);
  const cuando = { [iso(ahora)]: 'hoy', [iso(mañana)]: 'mañana' }[iso(fecha)];
  return `${cuando ?? `el ${DIAS[fecha.getDay()]}`}, ${horaDoce(fecha)}`;
}

export interface PorCorregir {
  /** Lo que falta contestar. */
  faltan: readonly string[];
  /** Ya no le falta nada: se puede corregir. */
  seCorrige: boolean;
  /** Lo que espera el papel. */
  renglon: string;
}

/** Lo que no contesta quien lo lee, y hasta cuándo espera. */
const DE_OTROS = [
  ['encargado', 'al encargado', 'lo decida'],
  ['socio', 'al socio', 'lo decida'],
  ['prueba', 'la prueba del cliente', 'llegue'],
] as const;

/** Sin `rutina` se ve en su copia: lo corrige otra compu, con lo que conteste quien sea. `yo`, el nombre de quien lo lee. */
export function porCorregir(
  papel: Papel,
  pendientes: Pendientes | null,
  rutina: Horario | null,
  ahora: Date,
  deOtro?: DeOtro,
  yo = '',
): PorCorregir {
  const en = (estado: EstadoDeRespuesta) =>
    idsPorCorregir(papel).filter(id => estadoDeRespuesta(id, pendientes, deOtro) === estado);
  const [faltan, contestados] = [en('falta'), en('contestado')];
  const espera = { faltan, seCorrige: false };
  if (faltan.length > 0)
    return {
      ...espera,
      renglon: `Espera ${rutina ? 'tus respuestas' : 'respuestas'}: ${rangoIds(faltan)}.`,
    };
  for (const [estado, que, cuando] of DE_OTROS) {
    const suyos = rangoIds(en(estado));
    if (suyos)
      return { ...espera, renglon: `Espera ${que}: ${suyos}. Se corrige en cuanto ${cuando}.` };
  }
  if (!rutina) return { faltan, seCorrige: true, renglon: 'Lo corrige la compu que la lleva.' };
  const proxima = proximaRevision(rutina, ahora);
  const cuando = proxima
    ? `en la revisión de ${proxima}`.replace(' de el ', ' del ')
    : 'la próxima vez que pidas “Revisar lo nuevo”';
  const loDicho = todasDe(yo, contestados, pendientes?.abiertas)
    ? 'lo que contestaste'
    : 'lo que ya se resolvió';
  const con = contestados.length > 0 ? `, con ${loDicho} (${rangoIds(contestados)})` : '';
  const renglon = `Se corrige solo ${cuando}${con}`;
  return { faltan, seCorrige: true, renglon: renglon.endsWith('.') ? renglon : `${renglon}.` };
}

type Correccion = NonNullable<Papel['corregir']>[number];

/** Una corrección; entre varias, cada una dice de qué respuesta depende. En una copia no se sabe de quién es. */
export function renglonDe(
  correccion: Correccion,
  unica: boolean,
  pendientes: Pendientes | null,
  enCopia = false,
  deOtro?: DeOtro,
  yo = '',
): string {
  const que = textoParaCopiar(correccion.que ?? '').trim();
  const ids = idsDe(correccion);
  if (unica || ids.length === 0) return que;
  const en = (estado: EstadoDeRespuesta) =>
    ids.filter(id => estadoDeRespuesta(id, pendientes, deOtro) === estado);
  const faltan = en('falta');
  const [una, varias] = enCopia
    ? ['la respuesta', 'las respuestas']
    : ['tu respuesta', 'tus respuestas'];
  const tuyas = !enCopia && todasDe(yo, ids, pendientes?.abiertas);
  const contesto = tuyas ? 'lo contestaste en' : 'ya se resolvió en';
  const espera = [
    ...(faltan.length > 0 ? [`${faltan.length === 1 ? una : varias} a ${rangoIds(faltan)}`] : []),
    ...DE_OTROS.flatMap(([estado, que]) => {
      const suyos = rangoIds(en(estado));
      return suyos ? [`${que} en ${suyos}`] : [];
    }),
  ];
  const nota = espera.length > 0 ? `espera ${espera.join(' y ')}` : `${contesto} ${rangoIds(ids)}`;
  return `${que.replace(/\.$/, '')} (${nota}).`;
}
