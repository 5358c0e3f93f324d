// «Lo que proponen las pólizas»: dónde se juntan las de puntaje alto, y qué se decidió de cada propuesta.
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto, sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import {
  type Estados,
  type Fila,
  numero,
  type Registro,
  type Renglon,
  texto,
} from '../../piezas/comun/fila.ts';
import { estadoDelRiesgo } from './filas.ts';

export const ESTADO_INDICIO = {
  propuesto: ['espera', 'Por decidir'],
  ya_nombrado: ['espera', 'Por decidir'],
  en_la_matriz: ['listo', 'En la matriz'],
  descartado: ['', 'Descartado'],
} as const satisfies Estados;

/** Con el legajo cerrado ya no espera a nadie. */
const SIN_DECIDIR = ['', 'Sin decidir'] as const;

const NOTA: Readonly<Record<string, string>> = {
  propuesto:
    'Lo propone Varemo con el puntaje de las pólizas: tú decides si va a la matriz de riesgos.',
  ya_nombrado: 'Un riesgo de la matriz ya nombra esa cuenta: decide si basta o si va aparte.',
};

export interface FilaDeIndicio extends Fila {
  /** «4101|corte». */
  clave: string;
  riesgo: string;
  propuesta: string;
  /** Cuántas pólizas dice, y hasta qué puntaje. */
  vio: string;
  estado: string;
  /** Espera que una persona decida. */
  decidir: boolean;
}

export interface Indicios {
  filas: readonly FilaDeIndicio[];
  nota: string;
  /** El puntaje desde el que es alto: el del despacho puede ser otro. */
  desde: number;
  /** Cuántas faltan de decidir. */
  esperan: number;
}

const ALTO = 40;
const EN_PESOS = new Intl.NumberFormat('es-MX', {
  minimumFractionDigits: 2,
  maximumFractionDigits: 2,
});
const polizas = (n: number) => `${conComas(n)} ${n === 1 ? 'póliza' : 'pólizas'}`;

/** Con lo que vale cada señal, y sin su puntaje, que ya va antes. */
const desglose = (porQue: string) =>
  porQue.replace(/^\d+ de 100: /, '').replace(/ \((\d+)\)/g, ' $1');

/** Las pólizas, o sólo el puntaje de las mismas. */
function loQueCrecio(hoy: Registro, antes: Registro): string {
  const [son, eran] = [numero(hoy.polizas), numero(antes.polizas)];
  return son > eran
    ? `con ${polizas(eran)}; ahora son ${conComas(son)}`
    : `con puntaje de hasta ${numero(antes.puntaje_max)}; ahora es de hasta ${numero(hoy.puntaje_max)}`;
}

function renglonesDe(uno: Registro, estado: string, cerrado: boolean): Renglon[] {
  const n = numero(uno.polizas);
  const decision = esRegistro(uno.decision) ? uno.decision : null;
  const riesgo = esRegistro(uno.riesgo) ? uno.riesgo : null;
  const quien = texto(decision?.quien);
  const [mayor] = registros(uno.ejemplos);
  const senales = Array.isArray(uno.senales) ? uno.senales.map(texto) : [];
  const renglones: (Renglon | false)[] = [
    [
      'Por qué',
      `${polizas(n)} de puntaje alto (hasta ${numero(uno.puntaje_max)} de 100) que ${n === 1 ? 'mueve' : 'mueven'} $${EN_PESOS.format(numero(uno.importe))}.`,
    ],
    ['Sus señales', conPunto(enumerar(senales))],
    mayor !== undefined && [
      'La que más suma',
      `${texto(mayor.poliza)}, con ${numero(mayor.puntaje)} de 100 (${desglose(texto(mayor.por_que))}).`,
    ],
    estado === 'ya_nombrado' &&
      riesgo !== null && [
        'Ya lo nombra',
        `“${texto(riesgo.riesgo)}” (${estadoDelRiesgo(riesgo.estado, cerrado)[1].toLowerCase()}).`,
      ],
    estado === 'en_la_matriz' && [
      'En la matriz',
      `lo llevó ${quien || 'alguien del equipo'}; lo que le responde y su conclusión, como en cualquier riesgo.`,
    ],
    uno.crecio === true &&
      decision !== null && [
        'Creció',
        `${decision.decision === 'matriz' ? 'se llevó a la matriz' : `${quien || 'Alguien del equipo'} lo descartó`} ${loQueCrecio(uno, decision)}.`,
      ],
    decision?.decision === 'descartado' && [
      'Se descartó',
      `${sinPunto(texto(decision.porque))} (${quien || 'alguien del equipo'}).`,
    ],
  ];
  return renglones.filter(uno => uno !== false);
}

function filaDe(uno: Registro, cerrado: boolean): FilaDeIndicio[] {
  const clave = texto(uno.clave);
  if (!clave) return [];
  const estado = texto(uno.estado);
  const suyo = ESTADO_INDICIO[estado as keyof typeof ESTADO_INDICIO] ?? ESTADO_INDICIO.propuesto;
  const decidir = estado === 'propuesto' || estado === 'ya_nombrado';
  const [tono, chip] = decidir && cerrado ? SIN_DECIDIR : suyo;
  const cuenta = [texto(uno.cuenta), texto(uno.nombre)].filter(Boolean).join(' ');
  return [
    {
      clave,
      riesgo: `${cuenta} · ${texto(uno.aseveracion)}`,
      tono,
      chip,
      estado,
      propuesta: texto(uno.propuesta),
      vio: `${numero(uno.polizas)}|${numero(uno.puntaje_max)}`,
      renglones: renglonesDe(uno, estado, cerrado),
      nota: NOTA[estado] ?? null,
      decidir,
    },
  ];
}

/** Con los de Varemo no se dice nada. */
function deQuienSonLosPesos(pesos: unknown): string[] {
  if (!esRegistro(pesos)) return [];
  const cuando = diaEnLetra(pesos.desde);
  const quien = texto(pesos.quien) || 'alguien del despacho';
  return [`Los pesos son los de tu despacho: los puso ${quien}${cuando && ` el ${cuando}`}.`];
}

/** Sólo se proponen las que más pesan; lo ya decidido les deja su lugar, hasta que se cierra el legajo. */
function lasDemas(mas: number, cerrado: boolean): string[] {
  if (mas <= 0) return [];
  const salen = mas === 1 ? 'falta otra, que sale' : `faltan otras ${conComas(mas)}, que salen`;
  const luego = `; ${salen} cuando se decidan éstas y el asistente vuelva a leer las pólizas`;
  return [`Son las que más pesan${cerrado ? '' : luego}.`];
}

export function verIndicios(dicho: unknown, cerrado: boolean): Indicios | null {
  if (!esRegistro(dicho) || registros(dicho.indicios).length === 0) return null;
  const filas = registros(dicho.indicios).flatMap(uno => filaDe(uno, cerrado));
  const [altas, umbral] = [numero(dicho.altas), numero(dicho.umbral)];
  const desde = Number.isInteger(umbral) && umbral > 0 ? umbral : ALTO;
  const tienen = altas === 1 ? 'tiene' : 'tienen';
  return {
    filas,
    desde,
    nota: [
      `${conComas(altas)} de las ${conComas(numero(dicho.poblacion))} pólizas del año ${tienen} puntaje alto (${desde} de 100 o más).`,
      ...[texto(dicho.hasta_donde)].filter(Boolean),
      'Aquí sale dónde se juntan, por cuenta y aseveración.',
      ...lasDemas(numero(dicho.mas), cerrado),
      ...deQuienSonLosPesos(dicho.pesos),
    ].join(' '),
    esperan: filas.filter(({ decidir }) => decidir).length,
  };
}

/** `leToca`: a quien lo lee. */
export function notaDeIndicios({ nota, esperan }: Indicios, leToca: boolean): string {
  if (esperan === 0) return nota;
  const [una, varias] = leToca
    ? ['espera que decidas', 'esperan que decidas']
    : ['sigue sin decidirse', 'siguen sin decidirse'];
  return `${nota} ${esperan} ${esperan === 1 ? una : varias}.`;
}
