// Con qué se contesta algo de otra compu, qué se pregunta antes y quién puede contestar lo de ésta.

import { seAnota } from '../../../cimientos/preguntas/comun/acciones/respuestas.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { loQueSeAcepta } from '../../../cimientos/texto/comun/aceptar.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { compuDe, lista } from './quien.ts';
import type { DeOtra, DeQuien, Pasada, PendienteDeOtra, PreguntaDeOtra } from './registros.ts';

type Boton = readonly [eleccion: string, texto: string];

const BOTONES: Readonly<Record<string, readonly Boton[]>> = {
  eleccion: [
    ['asi', 'Así'],
    ['otra', 'Platicarlo'],
  ],
  si_no: [
    ['si', 'Sí'],
    ['no', 'No'],
  ],
  ficha: [
    ['si', 'Sí'],
    ['no', 'No'],
  ],
  agregada: [
    ['bien', 'Está bien'],
    ['corregir', 'Corregir'],
  ],
};

/** Las que van con palabras. */
const CON_CAJA: Readonly<Record<string, string>> = {
  otra: 'Lo que prefieres, o tu duda: su asistente lo revisa antes de seguir',
  corregir: 'Qué se quita o qué se cambia: todo o sólo una parte',
};
const POR_QUE = '¿Por qué? Si quieres decirlo: su asistente lo revisa antes de seguir';

function recomendadaDe({ tipo, recomendacion = '', duda }: PreguntaDeOtra): string | null {
  if (tipo === 'si_no') return recomendacion && (/^\s*no\b/i.test(recomendacion) ? 'no' : 'si');
  if (tipo === 'ficha' && duda) return null;
  return BOTONES[tipo]?.[0]?.[0] ?? null;
}

export function botonesDe(q: PreguntaDeOtra) {
  const recomendada = recomendadaDe(q);
  // Sin nada recomendado, «Así» no dice a qué.
  const suyos = (BOTONES[q.tipo] ?? []).filter(([una]) => una !== 'asi' || q.recomendacion);
  return suyos.map(([eleccion, texto]) => {
    const conPorQue = q.tipo === 'si_no' && recomendada && eleccion !== recomendada;
    return {
      eleccion,
      texto,
      recomendada: eleccion === recomendada,
      caja: CON_CAJA[eleccion] ?? (conPorQue ? POR_QUE : null),
      opcional: !(eleccion in CON_CAJA),
    };
  });
}

type Contestable = (PendienteDeOtra | PreguntaDeOtra) & { deOtra?: DeOtra };

export function pregunta(x: Contestable, eleccion: string): ActionQuestion {
  const donde = x.deOtra ? compuDe(x.deOtra) : 'su compu';
  const renglones = [
    { etiqueta: 'Regresa a', texto: `${donde}, que lo aplica; si está apagada, al prenderse.` },
    {
      etiqueta: 'Vuelta atrás',
      texto: 'Queda con tu nombre. Para cambiarla después, escríbele a su asistente.',
    },
  ];
  if (x.clase === 'pendiente')
    return {
      pregunta: '¿Contestar “Así”?',
      boton: 'Contestar “Así”',
      texto: `Queda como tu respuesta a ${x.id}, con tu nombre: ${loQueSeAcepta(x.recomendacion)}`,
      renglones,
    };
  // La de la ficha no trae otra pregunta que lo que diría.
  const [pregunto, que] = x.ficha
    ? ['preguntó si va en la ficha de la empresa', x.ficha.texto]
    : ['preguntó', x.pregunta];
  const rotulo = BOTONES[x.tipo]?.find(([cual]) => cual === eleccion)?.[1] ?? eleccion;
  const recomienda = eleccion === 'asi' ? loQueSeAcepta(x.recomendacion) : '';
  if (x.se_anota && recomienda)
    return {
      ...seAnota(recomienda.split('\n')),
      texto: `En ${donde}, con tu nombre:`,
      renglones,
    };
  const llega = `Le llega al asistente que ${pregunto}: ${conPunto(loQueSeAcepta(que))}`;
  return {
    pregunta: `¿Contestar “${rotulo}” a ${x.id}?`,
    boton: `Contestar “${rotulo}”`,
    texto: `${llega}${recomienda && ` Aceptas lo que recomienda: ${recomienda}`}`,
    renglones,
  };
}

/** Quién puede contestar una pregunta del asistente de esta compu; null si sólo quien está aquí. `tuya`: le toca a quien la lee. */
export function quienPuede(
  pasada: Pasada | null | undefined,
  gente: readonly DeQuien[] = [],
  tuya = true,
) {
  const nombre = (de: DeQuien) => de.persona || de.nombre_compu || 'otra persona';
  // Quien tiene dos compus es una sola persona, y le llega a las dos.
  const esLaMisma = (una: DeQuien, otra: DeQuien) =>
    una.compu === otra.compu || Boolean(una.persona && una.persona === otra.persona);
  const otras = lista(gente)
    .filter(({ compu }) => compu)
    .filter((de, i, todas) => todas.findIndex(una => esLaMisma(una, de)) === i)
    .map(de => ({ ...de, nombre: nombre(de) }));
  if (otras.length === 0) return null;
  if (!pasada?.a)
    return {
      texto: tuya
        ? 'La puedes contestar tú, o quien dirige la auditoría desde su compu.'
        : 'La contesta quien dirige la auditoría, desde su compu.',
      pasar: otras,
      quitar: false,
      a: null,
    };
  const a = nombre(pasada.a);
  return {
    texto: `Se la pasaste a ${a}: su respuesta llega aquí.${tuya ? ' También la puedes contestar tú.' : ''}`,
    pasar: otras.filter(una => !esLaMisma(una, pasada.a!)),
    quitar: true,
    a,
  };
}
