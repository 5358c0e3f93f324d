// «Lo tuyo»: los pasos del papel de la persona en su despacho, en una sola tarjeta.

import type { AccountAnswer, WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { esAuxiliar } from '../../../cimientos/nube/comun/yo.ts';
import type { PasosDeSuPapel, PrimerosPasos } from '../../entrada/comun/registro.ts';
import {
  DE_CADA_PAPEL,
  DESPACHO_DE_LAS_SUYAS,
  DESPACHO_DE_TODAS,
  type PasoDelPapel,
} from './catalogo.ts';
import { contar, cuantosVan } from './contar.ts';
import type { EstadoDePaso, LoTuyoState, PasoTuyo } from './estado.ts';

export interface DelSocio {
  /** Ve las copias de las auditorías del despacho, y están prendidas. No el auxiliar, que sólo ve donde le toca un papel. */
  ve: boolean;
  decide: boolean;
  /** Ve las de todo el despacho, no sólo las suyas. */
  todas: boolean;
  /** Null mientras no se sabe. */
  celular: boolean | null;
}

export interface DelEncargado {
  lleva: boolean;
  /** El titular todavía no dice qué papel tiene. */
  sinElegir: boolean;
  conNube: boolean;
  hayAbierta: boolean;
}

export function delSocio(
  datos: AccountAnswer | null | undefined,
  celular: boolean | null = false,
): DelSocio {
  return {
    ve: datos?.ve_vistas === true && datos.copia_socio === true && !esAuxiliar({ datos }),
    decide: datos?.decide_a_distancia !== false,
    todas: 've_todas' in (datos ?? {}) ? datos?.ve_todas === true : datos?.titular !== false,
    celular,
  };
}

/** Quien trabaja solo es su propio encargado. */
export function delEncargado(
  yo: WhoAmI | null,
  { papelElegido }: PrimerosPasos,
  hayAbierta: boolean,
): DelEncargado {
  const sinElegir =
    !!yo?.titular && !yo.sinNube && yo.asignado === null && !papelElegido && yo.rol !== 'encargado';
  return {
    lleva:
      !!yo && (yo.sinNube || yo.rol === 'encargado' || yo.asignado === 'encargado' || sinElegir),
    sinElegir,
    conNube: !!yo && !yo.sinNube,
    hayAbierta,
  };
}

type SinContar = Omit<PasoTuyo, 'actual'>;

const MARCADO = { visto: 'hecho', saltado: 'saltado' } as const;
const enQueVa = ({ pasos = {} }: PasosDeSuPapel, id: string): EstadoDePaso => {
  const marca = pasos[id];
  return marca ? MARCADO[marca] : 'falta';
};

const sinReglas = ({ id, titulo, texto, boton }: PasoDelPapel) => ({ id, titulo, texto, boton });

function pasosDelSocio({ decide, todas, celular }: DelSocio, suyo: PasosDeSuPapel): SinContar[] {
  return DE_CADA_PAPEL.socio
    .filter(paso => decide || !paso.decide)
    .map(paso => ({
      ...sinReglas(paso),
      ...(paso.id === 'despacho' && !todas && DESPACHO_DE_LAS_SUYAS),
      de: 'socio',
      // Picar su botón no conecta el celular.
      estado:
        paso.id !== 'celular'
          ? enQueVa(suyo, paso.id)
          : celular
            ? 'hecho'
            : suyo.pasos?.celular === 'saltado'
              ? 'saltado'
              : 'falta',
    }));
}

const pasosDelEncargado = (
  { conNube, hayAbierta }: DelEncargado,
  suyo: PasosDeSuPapel,
): SinContar[] =>
  DE_CADA_PAPEL.encargado
    .filter(paso => conNube || !paso.equipo)
    .map(paso => ({
      ...sinReglas(paso),
      de: 'encargado',
      estado: enQueVa(suyo, paso.id),
      bloqueo: hayAbierta ? null : 'Primero abre una auditoría.',
    }));

/** Lo del socio que sigue saliendo cuando también lleva auditorías. */
const DEL_SOCIO_JUNTOS = ['despacho', 'insistio', 'celular'];
const DESDE_AHI =
  'Lo que te espera de las que llevan otras (aprobar un papel o decidir con “Así”) lo haces desde ahí.';
const HASTA_LOS_DOS_PUNTOS = /:.*$/;

const conDesdeAhi = (paso: SinContar, todas: boolean): SinContar => {
  if (paso.id !== 'despacho') return paso;
  const { texto } = todas ? DESPACHO_DE_TODAS : DESPACHO_DE_LAS_SUYAS;
  return { ...paso, texto: `${texto.replace(HASTA_LOS_DOS_PUNTOS, '.')} ${DESDE_AHI}` };
};

interface LoQueSeSabe {
  socio: DelSocio;
  encargado: DelEncargado;
  registro: PrimerosPasos;
}

/** La tarjeta que le toca a la persona, o null. */
export function loTuyo({ socio, encargado, registro }: LoQueSeSabe): LoTuyoState | null {
  const suyos = registro.socio ?? {};
  const deSocio = socio.ve ? pasosDelSocio(socio, suyos) : [];
  const deEncargado = encargado.lleva ? pasosDelEncargado(encargado, registro.encargado ?? {}) : [];
  const juntos = deSocio.length > 0 && deEncargado.length > 0;
  const modo = juntos ? 'juntos' : deEncargado.length > 0 ? 'encargado' : 'socio';
  const lista = juntos
    ? [
        ...deEncargado,
        ...deSocio
          .filter(({ id }) => DEL_SOCIO_JUNTOS.includes(id))
          .map(paso => conDesdeAhi(paso, socio.todas)),
      ]
    : [...deEncargado, ...deSocio];
  if (lista.length === 0) return null;

  const cerrados = { socio: !!registro.socio?.cerrado, encargado: !!registro.encargado?.cerrado };
  const cerrado = modo === 'juntos' ? cerrados.socio && cerrados.encargado : cerrados[modo];
  const cuenta = contar<PasoTuyo>(lista);
  const titulo = tituloDe(modo, socio, encargado);
  const detalle = DETALLES[modo][socio.todas ? 0 : 1];
  // Sólo falta su celular, y todavía no se sabe si lo tiene.
  const quizaCompleto = cuenta.actual === 'celular' && socio.celular === null;
  return {
    ...cuenta,
    modo,
    todas: socio.todas,
    titulo,
    detalle,
    cerrado,
    aviso:
      cuenta.completo || cerrado || quizaCompleto
        ? null
        : { texto: cuantosVan(titulo, cuenta), detalle },
  };
}

function tituloDe(
  modo: LoTuyoState['modo'],
  { decide }: DelSocio,
  { sinElegir, conNube }: DelEncargado,
): string {
  if (modo === 'socio') return decide ? 'Lo tuyo como socio' : 'Lo tuyo en “Del despacho”';
  if (sinElegir || !conNube) return 'Lo tuyo al llevar tus auditorías';
  return modo === 'juntos' && decide ? 'Lo tuyo como encargado y socio' : 'Lo tuyo como encargado';
}

const LLEVAR = 'Unos pasos para llevar tus auditorías: contestar, pedirle al cliente y aprobar.';
/** Para quien ve las de todo el despacho y para quien sólo ve las suyas. */
const DETALLES: Readonly<Record<LoTuyoState['modo'], readonly [string, string]>> = {
  socio: [
    'Unos pasos para ver y decidir lo de todas las auditorías del despacho.',
    'Unos pasos para ver y decidir lo de tus auditorías, aunque las lleve otra compu.',
  ],
  encargado: [LLEVAR, LLEVAR],
  juntos: [
    'Unos pasos para llevar tus auditorías y ver las de todo el despacho.',
    'Unos pasos para llevar tus auditorías y ver las que te tocan de otras compus.',
  ],
};
