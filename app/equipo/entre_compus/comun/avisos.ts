// Lo que se le avisa a la persona: que algo le espera en otra compu, y que aquí quedó lo que contestó su equipo.

import { textoParaCopiar } from '../../../asistente/chat/comun/copiar.ts';
import { enumerar, enumerarCompus } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { porQueNo } from './estado.ts';
import type { LoDeLasOtras } from './pantalla.ts';
import type { DeOtra, Pasada } from './registros.ts';

export interface Aviso {
  titulo: string;
  texto: string;
}

const distintos = (nombres: readonly string[]): string[] => [...new Set(nombres)];
const uno = (n: number, singular: string, plural: string) => (n === 1 ? singular : plural);
const en = (empresa: string) => (empresa ? `${empresa}: ` : '');

/** Las tarjetas de «Lo que espera de ti». */
export function tarjetas({ activo, compus, mePasaron, meEsperan }: LoDeLasOtras) {
  if (!activo) return [];
  const hechas = [];
  if (mePasaron > 0) {
    const suyas = compus.flatMap(c => c.preguntas).filter(q => q.paraMi && q.meEspera);
    const quienes = distintos(suyas.map(q => q.pasada?.por || q.deOtra.quien));
    const que = uno(
      mePasaron,
      'una pregunta de su asistente: tu respuesta le regresa.',
      'preguntas de su asistente: tu respuesta le regresa.',
    );
    hechas.push({
      clave: 'pasada' as const,
      tono: 'warn' as const,
      titulo: uno(mePasaron, 'Te pasaron una pregunta', 'Te pasaron preguntas'),
      n: mePasaron,
      boton: uno(mePasaron, 'Verla', 'Verlas'),
      detalle: `${conMayuscula(enumerar(quienes))} te ${uno(quienes.length, 'pasó', 'pasaron')} ${que}`,
    });
  }
  if (meEsperan > 0) {
    const donde = enumerarCompus(compus.filter(c => c.cuenta.meEsperan > 0).map(c => c.compuDe));
    hechas.push({
      clave: 'deEquipo' as const,
      tono: 'warn' as const,
      titulo: 'De tu equipo',
      n: meEsperan,
      boton: uno(meEsperan, 'Verlo', 'Verlos'),
      detalle: `${uno(meEsperan, 'Espera', 'Esperan')} tu respuesta en ${donde}: lo que contestes regresa allá.`,
    });
  }
  return hechas;
}

/** Lo que acaba de llegar para esta persona. */
export interface Llegado {
  clase?: string;
  id: string;
  nombre?: string;
  titulo?: string;
  pregunta?: string;
  paraMi?: boolean;
  pasada?: Pasada | null;
  deOtra: Pick<DeOtra, 'quien'>;
}

const cuantos = (nuevos: readonly Llegado[], clase: string, uno_: string, varios: string) => {
  const n = nuevos.filter(x => x.clase === clase).length;
  return n > 0 ? [`${n} ${uno(n, uno_, varios)}`] : [];
};

const queDice = ({ titulo, pregunta = '' }: Pick<Llegado, 'titulo' | 'pregunta'>): string =>
  conPunto(textoParaCopiar(titulo || pregunta));

export function avisoLlego(nuevos: readonly Llegado[], empresa = ''): Aviso | null {
  const [primero] = nuevos;
  if (!primero) return null;
  const deQuien = ({ deOtra }: Llegado) => deOtra.quien || 'tu equipo';
  if (nuevos.length > 1) {
    const partes = [
      ...cuantos(nuevos, 'pendiente', 'pendiente', 'pendientes'),
      ...cuantos(nuevos, 'pregunta', 'pregunta', 'preguntas'),
      ...cuantos(nuevos, 'papel', 'papel para revisar', 'papeles para revisar'),
    ];
    return {
      titulo: `Te esperan ${nuevos.length} cosas de tu equipo`,
      texto: `${en(empresa)}${enumerar(partes)} de ${enumerar(distintos(nuevos.map(deQuien)))}.`,
    };
  }
  if (primero.clase === 'papel')
    return {
      titulo: `Te espera un papel para revisar de ${deQuien(primero)}`,
      texto: `${en(empresa)}“${primero.nombre}”.`,
    };
  const que = primero.clase === 'pregunta' ? 'una pregunta' : 'un pendiente';
  const titulo = primero.paraMi
    ? `${conMayuscula(primero.pasada?.por || deQuien(primero))} te pasó una pregunta`
    : `Te espera ${que} de ${deQuien(primero)}`;
  return { titulo, texto: `${en(empresa)}${primero.id} · ${queDice(primero)}` };
}

/** A quien le escribió al asistente de otra compu: ya está su respuesta, en el mismo pendiente. */
export function avisoContesto(
  nuevos: readonly Pick<Llegado, 'id' | 'titulo' | 'pregunta' | 'deOtra'>[],
  empresa = '',
): Aviso | null {
  const [primero] = nuevos;
  if (!primero) return null;
  const todos = distintos(nuevos.map(({ deOtra }) => deOtra.quien));
  const quienes = enumerar(todos);
  const asistentes = uno(todos.length, 'Te contestó el asistente', 'Te contestaron los asistentes');
  const cuales =
    nuevos.length === 1
      ? `${primero.id} · ${queDice(primero)}`
      : `${enumerar(distintos(nuevos.map(({ id }) => id)))}.`;
  return { titulo: `${asistentes} de ${quienes}`, texto: `${en(empresa)}${cuales}` };
}

/** Una respuesta de otra compu que se acaba de aplicar aquí. */
export interface Aplicada {
  id?: string;
  clase?: string;
  estado?: string;
  quien?: string | null;
  eleccion?: string;
  papel?: string | null;
  /** Lleva dos firmas, y ésa fue la primera. */
  falta_el_socio?: boolean;
  razon?: string | null;
}

const DE_UN_PAPEL: Readonly<Record<string, string>> = {
  aprobar: 'aprobó',
  corregir: 'pidió corregir',
  instruir: 'pidió instruir',
  calificar: 'pidió calificar',
  llego: 'pidió revisar si ya llegó lo de',
  aclarar: 'aclaró lo que le falta a',
  hacer: 'pidió hacer',
  mejorar: 'pidió mejorar',
};

const elPapel = ({ papel }: Aplicada) => (papel ? `“${papel}”` : 'un papel');

function deUnaSola(una: Aplicada): { titulo: string; quedo: string } {
  const { id, clase, eleccion = '', falta_el_socio: falta, quien } = una;
  const alguien = quien || 'Tu equipo';
  if (clase === 'papel')
    return {
      titulo: `${alguien} ${DE_UN_PAPEL[eleccion] ?? 'pidió algo de'} ${elPapel(una)}`,
      quedo:
        eleccion === 'aprobar'
          ? `ya quedó ${falta ? 'aquí, y falta la firma del socio' : 'aprobado aquí'}`
          : 'está en la fila de esta compu: lo hace tu asistente',
    };
  if (eleccion === 'platica')
    return {
      titulo: `${alguien} le escribió a tu asistente sobre ${id}`,
      quedo: 'tu asistente le contesta en cuanto pueda',
    };
  return {
    titulo: `${alguien} contestó ${id}`,
    quedo:
      clase === 'pregunta'
        ? 'se le pasa a tu asistente'
        : 'ya quedó aquí, para la rutina o “Revisar lo nuevo”',
  };
}

export function avisoAplicado(dichas: readonly Aplicada[], empresa = ''): Aviso | null {
  const hechas = dichas.filter(({ id }) => id);
  const [primera] = hechas;
  if (!primera) return null;
  if (hechas.length === 1) {
    const { titulo, quedo } = deUnaSola(primera);
    const texto =
      primera.estado === 'aplicada' ? quedo : `no se aplicó: ${porQueNo(primera.razon, 'cambió')}`;
    return { titulo, texto: `${en(empresa)}${texto}.` };
  }
  const quienes = distintos(hechas.map(({ quien }) => quien || 'tu equipo'));
  // Dos personas, o una dos veces, pudieron contestar lo mismo.
  const cuales = distintos(hechas.map(una => (una.clase === 'papel' ? elPapel(una) : una.id!)));
  const [delMismo, lista] =
    cuales.length === 1 ? [` de ${cuales[0]}`, ''] : ['', `: ${enumerar(cuales)}`];
  const bien = hechas.filter(({ estado }) => estado === 'aplicada').length;
  const mal = hechas.length - bien;
  const como =
    mal === 0
      ? 'ya quedaron aquí'
      : bien === 0
        ? 'no se aplicaron'
        : `${bien} ya ${uno(bien, 'quedó', 'quedaron')} aquí y ${mal} no se ${uno(mal, 'aplicó', 'aplicaron')}`;
  return {
    titulo: `${conMayuscula(enumerar(quienes))} ${uno(quienes.length, 'contestó', 'contestaron')} ${hechas.length} cosas${delMismo}`,
    texto: `${en(empresa)}${como}${lista}.`,
  };
}
