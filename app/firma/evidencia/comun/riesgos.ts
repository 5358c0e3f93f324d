// «Los riesgos y lo que les respondió»: cada uno con los papeles que lo prueban y lo que se concluyó.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { type Fila, type Registro, type Renglon, texto } from '../../piezas/comun/fila.ts';
import { cuantosDe, estadoDelRiesgo } from './filas.ts';
import { type Indicios, verIndicios } from './indicios.ts';

const EVIDENCIA: Readonly<Record<string, string>> = {
  fuerte: ', evidencia fuerte',
  media: ', evidencia media',
  debil: ', evidencia débil',
};

const NOTA: Readonly<Record<string, string>> = {
  sin_respuesta:
    'Un riesgo sin papel que lo pruebe es un hueco de la auditoría: falta su respuesta.',
  en_curso: 'Su conclusión se escribe cuando sus papeles estén aprobados.',
  sin_conclusion: 'Sus papeles ya están aprobados: falta escribir lo que se concluyó.',
};

/** Con el legajo cerrado, nadie va a responderlo ni a concluirlo. */
const AL_CIERRE: typeof NOTA = {
  sin_respuesta: 'Un riesgo sin papel que lo pruebe es un hueco de la auditoría.',
  sin_conclusion: 'Sus papeles se aprobaron, y no se escribió lo que se concluyó.',
};

export interface FilaDeRiesgo extends Fila {
  /** «R3», «RN1»… */
  id: string;
  riesgo: string;
  estado: string;
  /** Una persona ya puede escribir su conclusión, o escribirla otra vez. */
  concluir: boolean;
  /** Lo que se concluyó, para corregirlo; vacío si no se ha concluido. */
  conclusion: string;
  /** La de sus papeles como están: con ella se sabe si cambiaron mientras alguien escribía. */
  huella: string;
}

export interface LosRiesgos {
  filas: readonly FilaDeRiesgo[];
  sinRespuesta: number;
  sinConclusion: number;
  enCurso: number;
  concluidos: number;
  markdown: string;
  indicios: Indicios | null;
}

const responde = ({ papel, aprobado, evidencia }: Registro): string =>
  `“${texto(papel)}” (${aprobado === true ? 'aprobado' : 'sin aprobar'}${EVIDENCIA[texto(evidencia)] ?? ''})`;

function renglonesDe(uno: Registro, cerrado: boolean): Renglon[] {
  const respuesta = registros(uno.respuesta);
  const afirmacion = texto(uno.afirmacion);
  const conclusion = esRegistro(uno.conclusion) ? uno.conclusion : {};
  const quien = texto(conclusion.quien);
  const polizas = texto(uno.polizas);
  const fraude = texto(uno.posible_fraude);
  const significativo = uno.significativo === true ? ' Es significativo.' : '';
  return [
    ['De dónde sale', `${conPunto(texto(uno.donde))}${significativo}`],
    ...(afirmacion ? [['Afirmación', conPunto(conMayuscula(afirmacion))] as const] : []),
    [
      'Lo que le responde',
      respuesta.length > 0
        ? `${respuesta.map(responde).join('; ')}.`
        : `Ningún papel del alcance lo prueba${cerrado ? '' : ' todavía'}.`,
    ],
    ...(texto(conclusion.texto)
      ? [['Se concluyó', `${conPunto(texto(conclusion.texto))}${quien && ` (${quien})`}`] as const]
      : []),
    ...(polizas ? [['Lo que señalan las pólizas', conPunto(polizas)] as const] : []),
    ...(fraude ? [['Posible fraude sin decidir', conPunto(fraude)] as const] : []),
  ];
}

function notaDe({ cambio, es_otro: esOtro }: Registro, estado: string, cerrado: boolean) {
  if (cambio !== true) return (cerrado ? AL_CIERRE : NOTA)[estado] ?? null;
  const que = esOtro === true ? 'El riesgo' : 'Uno de sus papeles';
  const luego = cerrado ? ', y no se volvió a concluir' : ': hay que volver a verla';
  return `${que} cambió después de la conclusión${luego}.`;
}

function filaDe(uno: Registro, cerrado: boolean): FilaDeRiesgo[] {
  const riesgo = texto(uno.riesgo);
  if (!riesgo) return [];
  const estado = texto(uno.estado);
  const [tono, chip] = estadoDelRiesgo(estado, cerrado);
  const cambio = uno.cambio === true;
  const aprobados = registros(uno.respuesta).every(({ aprobado }) => aprobado === true);
  return [
    {
      id: texto(uno.id),
      riesgo: conMayuscula(riesgo),
      tono,
      chip,
      estado,
      renglones: renglonesDe(uno, cerrado),
      nota: notaDe(uno, estado, cerrado),
      concluir: estado === 'sin_conclusion' || (estado === 'concluido' && cambio && aprobados),
      conclusion: esRegistro(uno.conclusion) ? texto(uno.conclusion.texto) : '',
      huella: texto(uno.huella),
    },
  ];
}

export function verRiesgos(dicho: unknown, cerrado: boolean): LosRiesgos | null {
  if (!esRegistro(dicho) || registros(dicho.riesgos).length === 0) return null;
  const cuantos = cuantosDe(dicho.cuantos);
  return {
    filas: registros(dicho.riesgos).flatMap(uno => filaDe(uno, cerrado)),
    sinRespuesta: cuantos('sin_respuesta'),
    sinConclusion: cuantos('sin_conclusion'),
    enCurso: cuantos('en_curso'),
    concluidos: cuantos('concluido'),
    markdown: texto(dicho.markdown),
    indicios: verIndicios(dicho.indicios, cerrado),
  };
}
