// Cómo va cada papel, en las palabras que usan todas las pantallas: sus estados, cómo se cuentan y por
// qué espera uno que está en la fila.
import { citado } from '../../texto/comun/comillas.ts';
import { enumerar } from '../../texto/comun/enumerar.ts';
import type { Corrida, EstadoDePapel, Papel } from './avance.ts';
import { esperaLaFinal, type Visitas } from './visitas.ts';

/** Verde terminado, azul en curso o te toca, amarillo espera, rojo falló o venció; sin tono, por hacer. */
export type Tono = '' | 'ok' | 'azul' | 'warn' | 'rojo';

export interface Pastilla {
  tono: Tono;
  texto: string;
}

/** Una sola y corta va junto al título; lo demás, en su renglón, debajo de dónde va. */
const CABE_JUNTO = 32;
export const vaJunto = ([primera, otra]: readonly Pastilla[]): boolean =>
  primera !== undefined && !otra && primera.texto.length <= CABE_JUNTO;

export const ESTADOS: Readonly<Record<EstadoDePapel, string>> = {
  pendiente: 'Por hacer',
  espera: 'Espera información',
  por_instruir: 'Por instruir',
  en_fila: 'En fila',
  elaborando: 'Elaborando',
  por_calificar: 'Por calificar',
  calificando: 'Calificando',
  por_corregir: 'Por corregir',
  listo: 'Terminado',
  revisado: 'Revisado',
  para_la_final: 'Espera la visita final',
  sin_hacer: 'No se hizo',
};

export const EN_CURSO: readonly string[] = ['elaborando', 'calificando'];
export const POR_CALIFICAR: readonly string[] = ['por_calificar'];
export const POR_CORREGIR: readonly string[] = ['por_corregir'];
export const EN_FILA: readonly string[] = ['en_fila'];
export const TERMINADOS: readonly string[] = ['listo', 'revisado'];
export const ESPERAN: readonly string[] = ['espera', 'por_instruir', 'para_la_final'];
/** No se ha empezado, porque le falta información o su instructivo. */
export const leFaltaAlgo = ({ corregir, estado }: Papel): boolean =>
  (estado === 'espera' || estado === 'por_instruir') && !corregir?.length;

const SIN_EMPEZAR: readonly string[] = ['pendiente', 'espera', 'por_instruir', 'en_fila'];

/**
 * El papel con el estado en que se cuenta y se lee en todas las pantallas. La lista del despacho lo cuenta igual
 * (`plugin/distancia/copias/resumen.py`), y el programa de trabajo y el índice del legajo también lo dicen así (`como_va`,
 * en `plugin/papeles/lista/programa.py`).
 */
export function comoVa<P extends Papel>(papel: P, visitas: Visitas | null, cerrada: boolean): P {
  // Al que ya se hizo le faltó corregirse o completarse, aunque para eso esperara un documento.
  if (cerrada && SIN_EMPEZAR.includes(papel.estado))
    return {
      ...papel,
      estado: papel.corregir?.length || papel.se_entrego ? 'por_corregir' : 'sin_hacer',
    };
  return esperaLaFinal(papel, visitas) ? { ...papel, estado: 'para_la_final' } : papel;
}

export interface Cuenta {
  total: number;
  listos: number;
  curso: number;
  porCalificar: number;
  porCorregir: number;
  enFila: number;
  esperan: number;
  porHacer: number;
  sinHacer: number;
}

const CUBETAS: readonly [keyof Cuenta, readonly string[]][] = [
  ['listos', TERMINADOS],
  ['curso', EN_CURSO],
  ['porCalificar', POR_CALIFICAR],
  ['porCorregir', POR_CORREGIR],
  ['enFila', EN_FILA],
  ['esperan', ESPERAN],
  ['sinHacer', ['sin_hacer']],
];

/** Cada papel cuenta una vez. */
export function contar(papeles: readonly Papel[]): Cuenta {
  const cuenta: Cuenta = {
    total: papeles.length,
    listos: 0,
    curso: 0,
    porCalificar: 0,
    porCorregir: 0,
    enFila: 0,
    esperan: 0,
    porHacer: 0,
    sinHacer: 0,
  };
  for (const { estado } of papeles)
    cuenta[CUBETAS.find(([, suyos]) => suyos.includes(estado))?.[0] ?? 'porHacer']++;
  return cuenta;
}

/** Por qué espera en la fila, dicho corto; `energia`, `relacion` y `cuenta` dependen de su frase. */
const POR_TIPO: Readonly<Record<string, string>> = {
  memoria: 'espera memoria',
  tope: 'espera su turno',
  limite: 'espera tu límite de Claude',
  actualizar: 'espera la actualización',
  cuenta: 'espera tu cuenta de Claude',
  internet: 'espera el internet',
  acceso: 'espera tu acceso al despacho',
  copia: 'espera la copia de la carpeta del cliente',
  encargo: 'no se aceptó el encargo',
  planeacion: 'espera que se apruebe la planeación',
  carpeta: 'espera su carpeta',
  asistente: 'espera a Claude Code',
  abierto: 'espera a que cierres su archivo',
  nombre: 'espera el nombre nuevo de su auditoría',
};

/** Lo que dicen las corridas que no traen su tipo. */
const POR_FRASE: readonly [RegExp, string][] = [
  [/memoria libre/i, 'memoria'],
  [/^ya corren|espera lugar|arranca en un momento/i, 'tope'],
  [/límite/i, 'limite'],
  [/actualizarse/i, 'actualizar'],
  [/cambia de cuenta/i, 'cuenta'],
  [/copia de la carpeta del cliente/i, 'copia'],
  [/internet/i, 'internet'],
];

export function razonCorta(tipo: string | undefined, frase = ''): string {
  const otro = /va después de\s*[«“"](.+)[»”"]/.exec(frase)?.[1];
  if (otro) return `va después de “${otro.trim()}”`;
  if (tipo === 'relacion') return 'va después de otro papel';
  // De uno en uno, la fila sí avanza.
  if (tipo === 'energia' && frase.includes('a la vez')) return POR_TIPO.tope!;
  if (tipo === 'energia')
    return /pila|luz/i.test(frase) ? 'espera la luz' : 'espera el internet de la casa';
  if (tipo === 'cuenta' && frase.includes('otra vez'))
    return 'espera que entres a tu cuenta de Claude';
  const suyo =
    tipo && POR_TIPO[tipo] ? tipo : POR_FRASE.find(([patron]) => patron.test(frase))?.[1];
  return POR_TIPO[suyo ?? 'tope']!;
}

/** Qué espera una corrida en la fila, también las que se guardaron sin decirlo. */
export function tipoDe({ espera_tipo, espera }: Corrida): string {
  if (espera_tipo) return espera_tipo;
  const razon = razonCorta(undefined, espera);
  if (razon.startsWith('va después')) return 'relacion';
  return Object.keys(POR_TIPO).find(tipo => POR_TIPO[tipo] === razon) ?? 'tope';
}

/** La razón de toda la fila, si es una sola. */
export function razonDeLaFila(
  papeles: readonly Papel[],
  corridas: readonly Corrida[],
): string | null {
  const razones = papeles
    .filter(({ estado }) => estado === 'en_fila')
    .map(({ corrida }) => {
      const suya = corridas.find(una => una.id === corrida && una.estado === 'en_fila');
      return suya ? razonCorta(suya.espera_tipo, suya.espera) : null;
    });
  return razones[0] && razones.every(una => una === razones[0]) ? razones[0] : null;
}

/** «esperan memoria» de «espera memoria». */
export const enPlural = (razon: string): string =>
  razon.replace(/^espera /, 'esperan ').replace(/^va después/, 'van después');

/** Las pastillas bajo el avance: una por cada cuenta que no está en cero. */
export function leyenda(cuenta: Cuenta, razon: string | null = null): Pastilla[] {
  const enFila: [string, string] = razon
    ? [`en fila · ${razon}`, `en fila · ${enPlural(razon)}`]
    : ['en fila', 'en fila'];
  const filas: [Tono, number, [string, string]][] = [
    ['ok', cuenta.listos, ['terminado', 'terminados']],
    ['azul', cuenta.curso, ['en curso', 'en curso']],
    ['azul', cuenta.porCalificar, ['por calificar', 'por calificar']],
    ['warn', cuenta.porCorregir, ['por corregir', 'por corregir']],
    ['warn', cuenta.enFila, enFila],
    ['', cuenta.porHacer, ['por hacer', 'por hacer']],
    ['warn', cuenta.esperan, ['espera', 'esperan']],
    ['', cuenta.sinHacer, ['no se hizo', 'no se hicieron']],
  ];
  return filas
    .filter(([, n]) => n > 0)
    .map(([tono, n, [uno, varios]]) => ({ tono, texto: `${n} ${n === 1 ? uno : varios}` }));
}

/** Lo que dice la sección «Para revisar» junto a su nombre. */
export function cuentaRevisar(papeles: readonly Papel[]): Pastilla {
  const listos = papeles.filter(({ estado }) => estado === 'listo').length;
  const porCorregir = papeles.filter(({ estado }) => estado === 'por_corregir').length;
  if (porCorregir === 0) return { tono: 'azul', texto: String(listos) };
  if (listos === 0) return { tono: 'warn', texto: `${porCorregir} por corregir` };
  const suyos = listos === 1 ? '1 listo' : `${listos} listos`;
  return { tono: 'azul', texto: `${suyos} · ${porCorregir} por corregir` };
}

/** Los papeles que menciona una frase: «“Arqueo de caja” e “Inventarios”». */
export const nombrar = (papeles: readonly Pick<Papel, 'nombre'>[]): string =>
  enumerar(papeles.map(({ nombre }) => citado(nombre)));
