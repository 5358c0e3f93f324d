// Lo que falló en el sistema de calidad: su causa, lo que se hace para corregirlo y la prueba de que funcionó.
import { plural } from '../../../cimientos/nube/comun/palabras.ts';
import { conmigo } from '../../../cimientos/panel/renderer/en_esta.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { diaEnLetra, iso } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import type { FirmQuality } from '../comun/puente.ts';
import type { Deficiencia, OrigenDeDeficiencia } from '../comun/registros.ts';
import { abrirCaja, escoger, escribir, opcionesDe, SI_NO } from './caja.ts';
import { mandar } from './marco.ts';
import {
  bloque,
  boton,
  botones,
  chips,
  etiquetado,
  fila,
  listaCorta,
  loAbiertoPrimero,
} from './piezas.ts';

type Estado = Deficiencia['estado'];

const ESTADOS: Readonly<Record<Estado, { texto: string; tono: string }>> = {
  sin_causa: { texto: 'Sin su causa', tono: 'espera' },
  sin_accion: { texto: 'Sin acción', tono: 'espera' },
  en_curso: { texto: 'En curso', tono: 'azul' },
  no_funciono: { texto: 'No funcionó', tono: 'rojo' },
  corregida: { texto: 'Corregida', tono: 'ok' },
};
const ORIGENES: Readonly<Record<OrigenDeDeficiencia, string>> = {
  inspeccion: 'De una inspección del despacho',
  inspeccion_externa: 'De una inspección de fuera',
  queja: 'De una queja',
  seguimiento: 'Del seguimiento',
  proveedor: 'Del proveedor',
  red: 'De la red',
};
const DE_DONDE = opcionesDe<Exclude<OrigenDeDeficiencia, 'inspeccion'>>({
  inspeccion_externa: 'Una inspección de fuera',
  queja: 'Una queja',
  seguimiento: 'El seguimiento',
  proveedor: 'El proveedor',
  red: 'La red',
});

/** Un día que ese mes no tiene cae en el siguiente. */
export const enMeses = (cuantos: number, hoy = new Date()): string =>
  iso(new Date(hoy.getFullYear(), hoy.getMonth() + cuantos, hoy.getDate(), 12));

const PLAZOS = [
  { valor: 1, texto: 'En un mes' },
  { valor: 3, texto: 'En tres meses' },
  { valor: 6, texto: 'En seis meses' },
];

function anotarCausa(renglon: HTMLElement, id: string): void {
  const causa = escribir('Por qué pasó', { minimo: 10, falta: 'Escribe por qué pasó.' });
  const aqui = escribir('Por qué aquí y no en otras auditorías parecidas', {
    minimo: 10,
    falta: 'Escribe por qué aquí y no en otras.',
  });
  const grave = escoger('¿Es grave?', SI_NO, 'no');
  const generalizada = escoger('¿Es generalizada (toca a todo el sistema)?', SI_NO, 'no');
  abrirCaja(renglon, {
    pregunta: 'Su causa de origen',
    texto:
      'Por qué pasó, no sólo qué pasó; y por qué aquí y no en otras auditorías parecidas (NIGC 1, párrafo 41 y A167).',
    boton: 'Guardar',
    campos: [causa, aqui, grave, generalizada],
    alGuardar: () =>
      mandar(
        {
          tipo: 'deficiencia_causa',
          id,
          causa: causa.valor(),
          por_que_aqui: aqui.valor(),
          grave: grave.valor() === 'si',
          generalizada: generalizada.valor() === 'si',
        },
        'deficiencias',
      ),
  });
}

function anotarAccion(renglon: HTMLElement, id: string, { gente, yo }: FirmQuality): void {
  const texto = escribir('Qué se va a hacer', {
    minimo: 10,
    falta: 'Escribe qué se va a hacer.',
  });
  const personas = gente.map(una => ({
    valor: una.id,
    texto: una.id === yo ? 'Tú' : una.nombre,
  }));
  const responsable = escoger('Quién la lleva', personas, yo);
  const para = escoger('Para cuándo', PLAZOS, 3);
  abrirCaja(renglon, {
    pregunta: 'La acción que la corrige',
    texto: 'Le responde a su causa de origen (NIGC 1, párrafo 42).',
    boton: 'Guardar',
    campos: [texto, responsable, para],
    alGuardar: () =>
      mandar(
        {
          tipo: 'deficiencia_accion',
          id,
          texto: texto.valor(),
          responsable: responsable.valor(),
          para: enMeses(para.valor()),
        },
        'deficiencias',
      ),
  });
}

function anotarPrueba(renglon: HTMLElement, id: string): void {
  const texto = escribir('Qué se revisó y qué se vio', {
    minimo: 10,
    falta: 'Escribe qué se revisó y qué se vio.',
  });
  const funciono = escoger('¿Funcionó?', SI_NO, 'si');
  abrirCaja(renglon, {
    pregunta: '¿Funcionó?',
    texto:
      'Qué se revisó para saber si la acción corrigió la deficiencia (NIGC 1, párrafo 43). Si no funcionó, pide otra acción (párrafo 44).',
    boton: 'Guardar',
    campos: [texto, funciono],
    alGuardar: () =>
      mandar(
        {
          tipo: 'deficiencia_prueba',
          id,
          texto: texto.valor(),
          funciono: funciono.valor() === 'si',
        },
        'deficiencias',
      ),
  });
}

/** Quien llevaba lo que se está haciendo ya se fue del despacho: nadie más sabe que ahora es suyo. */
const seQuedoSola = ({ estado, acciones }: Deficiencia, { gente }: FirmQuality): boolean =>
  estado === 'en_curso' && !gente.some(({ nombre }) => nombre === acciones.at(-1)?.responsable);

/** Lo que sigue con cada una. */
function siguiente(renglon: HTMLElement, { id, estado }: Deficiencia, datos: FirmQuality) {
  if (estado === 'corregida') return null;
  if (estado === 'sin_causa') return boton('Anotar su causa', () => anotarCausa(renglon, id));
  if (estado === 'sin_accion' || estado === 'no_funciono') {
    const rotulo = estado === 'sin_accion' ? 'Agregar una acción' : 'Otra acción';
    return boton(rotulo, () => anotarAccion(renglon, id, datos));
  }
  return boton('Anotar la prueba', () => anotarPrueba(renglon, id));
}

function filaDeDeficiencia(una: Deficiencia, datos: FirmQuality): HTMLElement {
  const { id, texto, estado, causa, acciones, pruebas, origen, quien, fecha } = una;
  const sola = seQuedoSola(una, datos);
  const grave = causa?.generalizada ? 'Grave y generalizada' : 'Grave';
  const renglon = fila(
    id,
    texto,
    [ESTADOS[estado] ?? { texto: estado }, causa?.grave && { texto: grave, tono: 'rojo' }],
    nodo(
      ...(['p', 'detalle'] as const),
      `${ORIGENES[origen] ?? 'Del despacho'}; la anotó ${quien} el ${diaEnLetra(fecha)}.`,
    ),
    causa && etiquetado('Su causa de origen', causa.texto),
    causa && etiquetado('Por qué aquí y no en otras', causa.por_que_aqui),
    ...acciones.map(({ texto: que, responsable, para }) =>
      etiquetado(
        'Acción',
        `${conPunto(que)} ${conmigo(`La lleva ${responsable}`)}, para el ${diaEnLetra(para)}.`,
      ),
    ),
    sola &&
      nodo(
        ...(['p', 'detalle'] as const),
        `${acciones.at(-1)!.responsable} ya no está en el despacho: falta quien siga con esto.`,
      ),
    ...pruebas.map(({ texto: que, funciono }) =>
      etiquetado(funciono ? 'Funcionó' : 'No funcionó', que),
    ),
  );
  const otra = sola && boton('Otra acción', () => anotarAccion(renglon, id, datos));
  return con(renglon, datos.puede.seguimiento && botones(siguiente(renglon, una, datos), otra));
}

function anotarDeficiencia(suyo: HTMLElement): void {
  const texto = escribir('Qué falló', { minimo: 10, falta: 'Escribe qué falló.' });
  const origen = escoger('De dónde salió', DE_DONDE, 'seguimiento');
  abrirCaja(suyo, {
    pregunta: 'Una deficiencia',
    texto:
      'Lo que salió de una inspección de fuera, una queja, el seguimiento, el proveedor o la red. Sin datos del cliente.',
    boton: 'Anotarla',
    campos: [texto, origen],
    alGuardar: () =>
      mandar({ tipo: 'deficiencia', texto: texto.valor(), origen: origen.valor() }, 'deficiencias'),
  });
}

const yaSeCorrigio = ({ estado }: Deficiencia) => estado === 'corregida';

export function bloqueDeficiencias(datos: FirmQuality): HTMLElement {
  const { deficiencias, puede } = datos;
  const corregidas = deficiencias.filter(yaSeCorrigio).length;
  const abiertas = deficiencias.length - corregidas;
  const suyo: HTMLElement = bloque(
    'deficiencias',
    'Deficiencias',
    'Lo que falló en el sistema de calidad, con su causa de origen, lo que se hace para corregirlo y la prueba de que funcionó (NIGC 1, párrafos 40 a 44).',
    chips(
      abiertas > 0 && { texto: plural(abiertas, 'abierta', 'abiertas'), tono: 'espera' },
      corregidas > 0 && { texto: plural(corregidas, 'corregida', 'corregidas'), tono: 'ok' },
    ),
    deficiencias.length > 0
      ? listaCorta('deficiencias', loAbiertoPrimero(deficiencias, yaSeCorrigio), una =>
          filaDeDeficiencia(una, datos),
        )
      : nodo('p', 'nota', 'Ninguna anotada.'),
    puede.seguimiento && botones(boton('Anotar una deficiencia', () => anotarDeficiencia(suyo))),
  );
  return suyo;
}
