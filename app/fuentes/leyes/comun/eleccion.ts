// Qué leyes se quieren, de dónde, y cuándo toca revisarlas.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { ordenados } from './estados.ts';
import type { EstadosElegidos, RegistroDeLeyes, Resumen } from './registros.ts';

/** Una vez al día, aunque hoy se abra la aplicación más temprano que ayer. */
const CADA = 20 * 3_600_000;
/** Si algo no se pudo poner al día, o le falta una parte. */
const SI_FALTAN = 3 * 3_600_000;

/** `uno`: el único estado que guardaban las versiones de antes. */
export function estadosDe(valor: unknown, uno?: unknown): EstadosElegidos {
  if (Array.isArray(valor)) return ordenados(valor);
  return valor === undefined && uno === 'jalisco' ? ['jalisco'] : 'todos';
}

export function normalizar(leido: unknown): RegistroDeLeyes {
  const { eleccion, estados, estado, ultima, escogidas, resumen } = esRegistro(leido) ? leido : {};
  return {
    eleccion:
      eleccion === 'completo'
        ? eleccion
        : eleccion === 'fiscal' || eleccion === 'no'
          ? 'fiscal'
          : null,
    estados: estadosDe(estados, estado),
    ultima: typeof ultima === 'string' ? ultima : null,
    ...(typeof escogidas === 'string' && { escogidas }),
    resumen: esRegistro(resumen) ? (resumen as Resumen) : null,
  };
}

export const activas = ({ eleccion }: Pick<RegistroDeLeyes, 'eleccion'>): boolean =>
  eleccion !== null;

/** Lo que se baja: lo escogido y, siempre, los estados de las empresas que se auditan. */
export const escogidasEn = (registro: RegistroDeLeyes, obligatorios: readonly string[]): string =>
  `${registro.eleccion} ${estadosConObligatorios(registro, obligatorios)}`;

/** Si a lo que se bajó le falta algo de eso: lo que se acaba de escoger, o el estado de una empresa nueva. */
export function faltaBajar(registro: RegistroDeLeyes, obligatorios: readonly string[]): boolean {
  if (!registro.escogidas) return false;
  const [cuales, de = ''] = registro.escogidas.split(' ');
  const [quiere, estados = ''] = escogidasEn(registro, obligatorios).split(' ');
  const ya = de.split(',');
  return (
    (quiere === 'completo' && cuales !== quiere) ||
    !(de === 'todos' || estados.split(',').every(uno => !uno || ya.includes(uno)))
  );
}

export function toca(
  registro: RegistroDeLeyes,
  ahora: number,
  hayBiblioteca: boolean,
  obligatorios: readonly string[] = [],
): boolean {
  if (!activas(registro)) return false;
  if (!hayBiblioteca || registro.ultima === null) return true;
  if (faltaBajar(registro, obligatorios)) return true;
  // La jurisprudencia que ya no se quiere deja de ocupar la compu.
  if (registro.escogidas?.startsWith('completo') && registro.eleccion === 'fiscal') return true;
  const pasaron = ahora - Date.parse(registro.ultima);
  // Una fecha que todavía no llega la dejó un reloj adelantado.
  const { faltan, sigue } = registro.resumen ?? {};
  return !(pasaron >= 0 && pasaron < (faltan?.length || sigue ? SI_FALTAN : CADA));
}

/** La empresa del ejemplo y la de prueba son inventadas. */
export const estadosDeLasAuditorias = (altas: readonly { [otra: string]: unknown }[]): string[] =>
  ordenados(altas.filter(({ prueba }) => !prueba).map(({ entidad }) => entidad));

export const estadosConObligatorios = (
  { estados }: Pick<RegistroDeLeyes, 'estados'>,
  obligatorios: readonly string[],
): EstadosElegidos => (estados === 'todos' ? estados : ordenados([...estados, ...obligatorios]));

/** Lo que se le dice al programa que las baja. */
export function argumentos(
  registro: RegistroDeLeyes,
  biblioteca: string,
  hayBiblioteca: boolean,
  obligatorios: readonly string[],
): string[] {
  const estados = estadosConObligatorios(registro, obligatorios);
  const suyos = estados === 'todos' ? estados : estados.join(',');
  return [
    '--base',
    biblioteca,
    '--perfil',
    registro.eleccion ?? 'fiscal',
    ...(suyos ? ['--estados', suyos] : []),
    '--json',
    ...(hayBiblioteca ? [] : ['--inicial']),
  ];
}
