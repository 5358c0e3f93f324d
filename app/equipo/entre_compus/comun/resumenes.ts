// Las copias, las filas y lo ya decidido en cada compu de la auditoría.

import { razonCorta } from '../../../cimientos/panel/comun/estados.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { compuDe, compuDeConMayuscula, lista } from './quien.ts';
import type { Carpeta, CopiasDe, DeQuien, Espera } from './registros.ts';

const CARPETAS: readonly (readonly [Carpeta, string])[] = [
  ['cliente', 'La del cliente'],
  ['equipo', 'La del equipo'],
  ['legajo', 'El legajo'],
];

/** Dicho para quien no está en esa compu; lo que no viene aquí se dice como en la fila de ésta. */
const POR_QUE_ESPERA: Readonly<Record<string, string>> = {
  memoria: 'espera memoria libre',
  limite: 'espera el límite de Claude',
  actualizar: 'espera a que Varemo se actualice',
  cuenta: 'espera la cuenta de Claude',
  acceso: 'espera el acceso de su persona al despacho',
  energia: 'su compu cuida la pila o los datos del celular',
  abierto: 'espera a que cierren su archivo',
};

const porQueEspera = (por: string | null | undefined): string =>
  por ? (POR_QUE_ESPERA[por] ?? razonCorta(por)) : 'arranca en un momento';

const activas = (espera: Espera | null | undefined) => (espera?.activo ? lista(espera.compus) : []);

export function copias(espera: Espera | null | undefined) {
  if (!espera?.activo) return [];
  const fila = (quien: string, mia: boolean, suyas: CopiasDe | undefined) => ({
    quien,
    mia,
    cuales: CARPETAS.flatMap(([clave, cual]) => {
      const { fecha, sin_revisar } = suyas?.[clave] ?? {};
      return fecha ? [{ cual, clave, fecha, sinRevisar: sin_revisar ?? 0 }] : [];
    }),
  });
  return [
    fila('Esta compu', true, espera.copias),
    ...activas(espera).map(c => fila(compuDeConMayuscula(c), false, c.copias)),
  ].filter(({ cuales }) => cuales.length > 0);
}

export function filas(espera: Espera | null | undefined) {
  return activas(espera).flatMap(c => {
    const corren = lista(c.fila?.corren).filter(({ papel }) => papel);
    const esperan = lista(c.fila?.esperan)
      .filter(({ papel }) => papel)
      .map(una => ({ ...una, porque: porQueEspera(una.por) }));
    const programados = lista(c.fila?.programados).filter(({ que }) => que);
    const total = corren.length + esperan.length + programados.length;
    const de = { compu: c.compu, quien: compuDeConMayuscula(c) };
    const deOtras = Number(c.fila?.de_otras) || 0;
    return total > 0 ? [{ ...de, corren, esperan, programados, deOtras, total }] : [];
  });
}

export function resumenFilas(suyas: ReturnType<typeof filas>): string {
  const papeles = suyas.reduce((n, { corren, esperan }) => n + corren.length + esperan.length, 0);
  const programados = suyas.reduce((n, una) => n + una.programados.length, 0);
  return [
    papeles > 0 && `${papeles} ${papeles === 1 ? 'papel' : 'papeles'}`,
    programados > 0 && `${programados} ${programados === 1 ? 'programado' : 'programados'}`,
  ]
    .filter(Boolean)
    .join(', ');
}

export function contestado(espera: Espera | null | undefined) {
  return activas(espera).flatMap(c => {
    const cosas = lista(c.decidido).flatMap(({ id, titulo, respuesta, quien, fecha, tema }) =>
      titulo && respuesta
        ? [
            {
              id: id ?? '',
              titulo: conPunto(titulo),
              respuesta: conPunto(respuesta),
              por: quien ?? null,
              fecha: fecha ?? null,
              tema: tema ?? null,
            },
          ]
        : [],
    );
    return cosas.length > 0 ? [{ compu: c.compu, quien: compuDeConMayuscula(c), cosas }] : [];
  });
}

export function programaDeOtra(de: DeQuien | null | undefined) {
  const quien = de ? compuDe(de) : 'otra compu de tu equipo';
  return {
    rotulo: 'Programa de trabajo · para verlo',
    detalle: `El que lleva ${quien}, con el avance de cada papel. Es para verlo: lo que cambies aquí no regresa.`,
    aviso: {
      titulo: 'Es para verlo',
      nota: `Es el que lleva ${quien}, con el avance de cada papel. Lo que cambies en esta copia no regresa: los cambios se hacen en su compu.`,
    },
  };
}
