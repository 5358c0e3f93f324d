// Quién responde por la calidad del despacho, en palabras.
import { PAPELES_CALIDAD, type PapelDeCalidad } from '../../../cimientos/nube/comun/derechos.ts';
import type { AccountAnswer } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
import { conMinuscula, diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import type { SinResponsable } from '../../../despacho/cuenta/comun/espera.ts';

/** El titular de la cuenta no tiene número: su `id` es esta palabra. */
export const TITULAR = 'titular';

const PAPELES: Readonly<Record<PapelDeCalidad, { titulo: string; como: string }>> = {
  final: {
    titulo: 'Responsable final',
    como: 'Responde del sistema de calidad del despacho y de que funcione; normalmente, el socio director (NIGC 1, párrafo 20, inciso a).',
  },
  operativo: {
    titulo: 'Responsable operativo',
    como: 'Lleva el sistema de calidad día a día: sus políticas, sus respuestas y su documentación (párrafo 20, inciso b).',
  },
  independencia: {
    titulo: 'Responsable de la independencia',
    como: 'Cuida que el despacho y su gente cumplan lo que pide la independencia (párrafo 20, inciso c, punto i).',
  },
  seguimiento: {
    titulo: 'Responsable del seguimiento',
    como: 'Lleva el seguimiento del sistema y la corrección de lo que falle, con su causa (párrafo 20, inciso c, punto ii).',
  },
};

export const RESPONSABLES = PAPELES_CALIDAD.map(clave => ({ clave, ...PAPELES[clave] }));

/** «responsable final», dentro de una frase. */
export const nombreDelPapel = (clave: PapelDeCalidad): string =>
  conMinuscula(PAPELES[clave].titulo);

export interface PapelConQuien {
  clave: PapelDeCalidad;
  titulo: string;
  como: string;
  quien: { id: string; nombre: string } | null;
  /** Qué día lo aceptó. */
  acepto: string | null;
  porAceptar: boolean;
  mio: boolean;
}

export interface VistaDeResponsables {
  papeles: readonly PapelConQuien[];
  registro: readonly { fecha: string; texto: string }[];
  /** Los asigna quien pregunta. */
  puede: boolean;
  /** Los asigna porque el titular ya no tiene acceso. */
  porElTitular: boolean;
  /** Quien pregunta, como lo nombra la nube. */
  yo: string | null;
  /** Los que le dieron y todavía no acepta; `losDio`, quién, si no fue el titular. */
  porAceptar: readonly PapelDeCalidad[];
  losDio: string | null;
  /** Cuántos no tiene nadie, o no los han aceptado. */
  faltan: number;
  /** Los que llevaba alguien y se quedaron sin nadie: mientras, responde el titular. */
  quedaron: readonly SinResponsable[];
  /** Lo que se cambió mientras el titular no tenía acceso: sólo para él. */
  sinTi: readonly { fecha: string; texto: string }[];
}

/** Lo último que pasó con ese papel, si fue quitárselo a alguien. */
function loQueQuedo(
  { clave, quien, titulo }: PapelConQuien,
  registro: readonly Record<string, unknown>[],
): SinResponsable[] {
  const ultimo = quien ? null : registro.find(({ papel }) => papel === clave);
  if (ultimo?.que !== 'quitado') return [];
  const [llevaba, quito, fecha] = [ultimo.a, ultimo.quien, ultimo.fecha].map(palabra);
  return llevaba && quito && fecha ? [{ clave, titulo, llevaba, quito, fecha }] : [];
}

const palabra = (valor: unknown) => (typeof valor === 'string' ? valor : '');

const LE_HIZO: Readonly<Record<string, string>> = {
  asignado: 'le asignó a',
  quitado: 'le quitó a',
};

/** Cuando fue con el suyo. */
const SE_HIZO: Readonly<Record<string, string>> = { asignado: 'tomó', quitado: 'dejó' };

function renglonDe(dicho: Record<string, unknown>): VistaDeResponsables['registro'][number] {
  const [quien, que, papel] = [dicho.quien, dicho.que, dicho.papel].map(palabra) as [
    string,
    string,
    string,
  ];
  const clave = PAPELES_CALIDAD.find(uno => uno === papel);
  const suyo = clave ? nombreDelPapel(clave) : papel;
  const aQuien = palabra(dicho.a) || 'nadie';
  const hizo = (aQuien === quien && SE_HIZO[que]) || `${LE_HIZO[que] ?? 'cambió a'} ${aQuien}`;
  const texto =
    que === 'aceptado' ? `${quien} aceptó ser ${suyo}.` : `${quien} ${hizo} el papel de ${suyo}.`;
  return { fecha: diaEnLetra(dicho.fecha), texto };
}

/** Null con una nube que todavía no sabe de esto. */
export function vistaResponsables(
  datos: Pick<AccountAnswer, 'persona_id' | 'titular'> & Partial<Record<string, unknown>>,
): VistaDeResponsables | null {
  const { responsables } = datos;
  const actuales = esRegistro(responsables) ? responsables.actuales : null;
  if (!esRegistro(responsables) || !esRegistro(actuales)) return null;
  const yo = datos.persona_id ?? (datos.titular === true ? TITULAR : null);
  const papeles = RESPONSABLES.map((papel): PapelConQuien => {
    const dicho = actuales[papel.clave];
    const suyo = esRegistro(dicho) ? dicho : null;
    const mio = suyo !== null && String(suyo.id) === yo;
    const nombre = palabra(suyo?.nombre);
    return {
      ...papel,
      quien: suyo && { id: String(suyo.id), nombre: mio ? `${nombre} (tú)` : nombre },
      acepto: diaEnLetra(suyo?.acepto) || null,
      porAceptar: suyo !== null && !suyo.acepto,
      mio,
    };
  });
  const { registro: dicho } = responsables;
  const registro = registros(dicho);
  const sinElTitular = registro.filter(uno => uno.sin_titular === true);
  const puede = datos.responsables_puede === true;
  const porAceptar = papeles.filter(uno => uno.mio && uno.porAceptar).map(({ clave }) => clave);
  const [dio] = registro.filter(uno => porAceptar.some(clave => clave === uno.papel));
  return {
    papeles,
    registro: registro.map(renglonDe),
    quedaron: papeles.flatMap(uno => loQueQuedo(uno, registro)),
    sinTi: datos.titular === true ? sinElTitular.map(renglonDe) : [],
    puede,
    porElTitular: puede && datos.titular !== true,
    yo,
    porAceptar,
    losDio: dio?.sin_titular === true ? palabra(dio.quien) || null : null,
    faltan: papeles.filter(uno => !uno.quien || uno.porAceptar).length,
  };
}
