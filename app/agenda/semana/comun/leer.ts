// La semana de una auditoría la escribió el plugin, quizá el de otra compu y de otra versión: lo que no tiene su
// forma cuenta como que no viene.
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { WeekBlock } from './registros.ts';

type Dicho = Record<string, unknown>;

const registro = (valor: unknown): Dicho => (esRegistro(valor) ? valor : {});
const texto = (valor: unknown): string | null =>
  typeof valor === 'string' && valor !== '' ? valor : null;
const cuenta = (valor: unknown, cosas: readonly unknown[]): number =>
  Math.max(cosas.length, Number.isSafeInteger(valor) ? (valor as number) : 0);

/** Una lista con su cuenta, que puede ser mayor. */
const contada = <T, C extends string>(clave: C, cosas: T[], de: Dicho) =>
  ({ [clave]: cosas, [`n_${clave}`]: cuenta(de[`n_${clave}`], cosas) }) as Record<C, T[]> &
    Record<`n_${C}`, number>;

function suFirma(dicha: unknown): WeekBlock['firma'] {
  const de = registro(dicha);
  return {
    informe: texto(de.informe),
    fechado: texto(de.fechado),
    dictamen: texto(de.dictamen),
    ...contada('impide', textos(de.impide), de),
    ...contada('socio', textos(de.socio), de),
    ...contada('revisar', textos(de.revisar), de),
  };
}

export function comoBloque(dicho: unknown): WeekBlock | null {
  if (!esRegistro(dicho)) return null;
  const [socio, por] = [registro(dicho.socio), registro(dicho.n_decidir)];
  const id = socio.persona_id;
  const decidir = registros(dicho.decidir).map(
    ({ apartado, id: suyo, otra, para, texto: que, tipo }) => ({
      para: para === 'socio' ? ('socio' as const) : ('encargado' as const),
      tipo: texto(tipo) ?? 'pendiente',
      texto: texto(que) ?? '',
      ...(texto(suyo) && { id: texto(suyo)! }),
      ...(apartado === true && { apartado }),
      ...(typeof otra === 'number' && { otra }),
    }),
  );
  const de = (para: 'socio' | 'encargado') =>
    cuenta(
      por[para],
      decidir.filter(una => una.para === para),
    );
  return {
    formato: 1,
    hoy: texto(dicho.hoy) ?? '',
    ejercicio: String(dicho.ejercicio ?? ''),
    cerrado: Boolean(dicho.cerrado),
    socio: { persona_id: id ? String(id) : null, nombre: texto(socio.nombre) },
    encargado: textos(dicho.encargado),
    revisor: texto(dicho.revisor),
    firma: suFirma(dicho.firma),
    ...contada(
      'diferencias',
      registros(dicho.diferencias).map(una => ({
        id: texto(una.id) ?? '',
        que: texto(una.que) ?? '',
      })),
      dicho,
    ),
    decidir,
    n_decidir: { socio: de('socio'), encargado: de('encargado') },
    ...contada(
      'vence',
      registros(dicho.vence).map(({ clave, cuantos, fecha, socio: laVe, titulo }) => ({
        clave: texto(clave) ?? '',
        titulo: texto(titulo) ?? '',
        fecha: texto(fecha) ?? '',
        socio: laVe === true,
        ...(typeof cuantos === 'number' && { cuantos }),
      })),
      dicho,
    ),
  };
}
