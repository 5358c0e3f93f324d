// Lo que se explica de los honorarios, y cuándo pueden amenazar la independencia del despacho.
import {
  COMPLEJIDADES,
  IESBA,
  IESBA_VENCIDOS,
  MAS_CHICO,
  TAMANOS,
} from '../../../cimientos/nube/comun/palabras.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { AvisoDeHonorarios, FeesView, Tamano } from './registros.ts';

export const AVISOS_HONORARIOS: Readonly<Record<string, Omit<AvisoDeHonorarios, 'clave'>>> = {
  bajo_costo: {
    titulo: 'No alcanza para el costo',
    tono: 'rojo',
    texto: `Lo que se cobró no alcanza para lo que costó. Unos honorarios tan bajos pueden ser una amenaza de interés propio a la independencia (${IESBA}): revisa que alcance para hacerla bien y anota por qué. ${MAS_CHICO}`,
  },
  muy_abajo: {
    titulo: 'Muy abajo del promedio',
    tono: 'warn',
    texto: `Por hora, muy abajo del promedio de tu despacho. Revisa que alcance para hacerla bien (${IESBA}). ${MAS_CHICO}`,
  },
  sin_pagar: {
    titulo: 'Sin pagar',
    tono: 'rojo',
    texto: `Sus honorarios siguen sin pagarse y ya va la auditoría del año siguiente. Unos honorarios vencidos son una amenaza de interés propio a la independencia (${IESBA_VENCIDOS}): cóbralos antes de su informe. Si siguen mucho tiempo sin pagarse, decide si equivalen a un préstamo al cliente y si conviene seguir con la auditoría.`,
  },
  propuesta_bajo_costo: {
    titulo: 'La propuesta no alcanza',
    tono: 'warn',
    texto: `Con lo que cobran las parecidas, la propuesta queda debajo de lo que costaría. Unos honorarios tan bajos pueden ser una amenaza a la independencia (${IESBA}). ${MAS_CHICO}`,
  },
};

export const COMO_COTIZA = [
  'Lo que costó cada auditoría son las horas de tu equipo (las que mide Varemo y las que anotas) por lo que le cuesta una hora a tu despacho, más el límite de Claude que gastaron sus papeles por lo que pagas por cada lugar.',
  'El cotizador propone los honorarios de la siguiente con tus auditorías parecidas: las del mismo tamaño y la misma complejidad (o, si no hay, las de un tamaño al lado), con sus horas y lo que cobraron por hora. Sale sólo del trabajo, nunca de quién es el cliente ni de dónde llegó: el mismo precio por el mismo trabajo.',
  'Te avisa si lo que se cobró no alcanza para el costo, si queda muy abajo del promedio de tu despacho o si los honorarios del año pasado siguen sin pagarse: las tres son una amenaza de interés propio a la independencia (Código de Ética del IESBA, 410.5, 330.3 y 410.12). Lo decides tú.',
] as const;

export const OPCIONES: FeesView['opciones'] = {
  tamanos: ([1, 2, 3, 4] satisfies Tamano[]).map(valor => ({
    valor,
    texto: conMayuscula(TAMANOS[valor].replace(/^Ventas (?:de (?=más))?/, '')),
  })),
  complejidades: COMPLEJIDADES.map(valor => ({ valor, texto: conMayuscula(valor) })),
};
