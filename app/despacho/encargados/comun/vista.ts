// Quién lleva cada auditoría como encargado, en palabras. Si alguien lo puede cambiar lo decide la nube, otra vez al
// guardarlo.
import { NOMBRE_TITULAR, plural } from '../../../cimientos/nube/comun/palabras.ts';
import type { Datos, Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { alfabetico } from '../../../cimientos/texto/comun/orden.ts';

/** Una auditoría del despacho que esta persona conoce por su nombre. */
export interface AuditoriaConocida {
  /** La de su empresa: así la conoce la nube. */
  huella: string;
  nombre: string;
  /** La lleva esta compu. */
  local?: true;
  /** Ya no está en ninguna: quién la tenía y cómo vuelve. */
  sinCompu?: string;
}

export interface Encargado {
  id: string;
  nombre: string;
}

/** Lo que se dice de quién la lleva. */
export interface LineaDeEncargado {
  texto: string;
  tono?: 'warn';
  id?: string;
}

export interface AuditoriaConEncargado {
  huella: string;
  nombre: string;
  encargado: Encargado | null;
  /** Esta persona lo puede cambiar. */
  cambia: boolean;
  /** Quién sí, si ella no. */
  laCambia?: string;
  linea: LineaDeEncargado;
  sinCompu?: string;
}

export interface VistaDeEncargados {
  auditorias: AuditoriaConEncargado[];
  /** Quienes la pueden llevar. */
  personas: Encargado[];
  /** De la huella de cada auditoría, quién la lleva: también de las que ya no están en ninguna compu. */
  encargados: Readonly<Record<string, string>>;
  /** Cuántas lleva cada quien, en una frase. */
  lleva: Record<string, string>;
  cambia: boolean;
  /** La nube dice en cuáles puede: las demás las cambia alguien más. */
  soloLasSuyas: boolean;
  sinEncargado: number;
  resumen: string;
  nota: string | null;
  yo: string | null;
}

/** La nube de ese despacho es de antes. */
export interface SinServicio {
  sinServicio: true;
  nota: string;
}

/** Que no se conozca ninguna no es que no las haya. */
export const NO_SE_LEYERON =
  'No se pudieron leer las auditorías del despacho: vuelve a abrir “Tu cuenta” en un momento.';
const LA_CAMBIAN = 'La cambian quien la firma y el titular';
const enDosEquipos = (titular: string) =>
  `La cambia ${titular}: la llevan dos equipos, con distinto socio`;
const SIN_ENCARGADOS =
  'Para elegir quién lleva cada auditoría, primero dale a alguien el papel de encargado en “Personas del despacho”.';
const NUBE_DE_ANTES =
  'La nube de tu despacho todavía no guarda quién lleva cada auditoría: en cuanto se ponga al día, lo pones aquí.';

/** Cada una una vez, con el primer nombre que se le conozca. */
export function auditoriasQueVe(
  ...listas: readonly (readonly Partial<AuditoriaConocida>[])[]
): AuditoriaConocida[] {
  const todas = new Map<string, AuditoriaConocida>();
  for (const { huella, nombre, local, sinCompu } of listas.flat())
    if (huella && nombre && !todas.has(huella))
      todas.set(huella, { huella, nombre, ...(local && { local }), ...(sinCompu && { sinCompu }) });
  return [...todas.values()];
}

export const porNombre = <T extends { nombre: string }>(lista: readonly T[]): T[] =>
  [...lista].sort((una, otra) => alfabetico(una.nombre, otra.nombre));

export function lineaDe(
  huella: string,
  { encargados, personas }: Pick<VistaDeEncargados, 'encargados' | 'personas'>,
): LineaDeEncargado {
  const id = encargados[huella];
  if (!id) return { texto: 'Sin encargado todavía', tono: 'warn' };
  const nombre = personas.find(una => una.id === id)?.nombre ?? 'alguien del despacho';
  return { texto: `Su encargado: ${nombre}`, id };
}

/** `elige`: quien lo lee tiene con qué. */
export const textoLleva = (cuantas: number, elige = true): string =>
  cuantas === 0
    ? `Todavía no lleva ninguna auditoría como encargado${elige ? ': elige cuáles' : ''}.`
    : `Lleva como encargado ${plural(cuantas, 'auditoría', 'auditorías')}.`;

export const lasPersonas = ({ personas }: Datos): Encargado[] =>
  registros(personas).flatMap(({ id, nombre }) =>
    id ? { id: String(id), nombre: nombre ? String(nombre) : 'Alguien del despacho' } : [],
  );

const resumenDe = (cuantas: number, sinEncargado: number) => {
  if (cuantas === 0) return 'Sin auditorías todavía';
  return sinEncargado > 0 ? `${sinEncargado} sin encargado` : 'Todas con encargado';
};

export function vista(
  { datos, error, sinServicio }: Lectura,
  conocidas: readonly AuditoriaConocida[],
  seConocenTodas = true,
): VistaDeEncargados | SinServicio | { error: string } | null {
  if (sinServicio) return { sinServicio, nota: NUBE_DE_ANTES };
  if (error) return { error };
  if (!datos) return null;
  if (conocidas.length === 0 && !seConocenTodas) return { error: NO_SE_LEYERON };
  const encargados = Object.fromEntries(
    Object.entries(esRegistro(datos.encargados) ? datos.encargados : {}).flatMap(([huella, id]) =>
      id ? [[huella, String(id)]] : [],
    ),
  );
  const personas = lasPersonas(datos);
  const cambiaEn = Array.isArray(datos.cambia_en) ? new Set(textos(datos.cambia_en)) : null;
  const { quien: titular, empresas } = esRegistro(datos.del_titular) ? datos.del_titular : {};
  const delTitular = textos(empresas);
  const auditorias = porNombre(auditoriasQueVe(conocidas)).map(({ huella, nombre, sinCompu }) => {
    const id = encargados[huella];
    const quien = personas.find(una => una.id === id)?.nombre ?? 'Alguien del despacho';
    const cambia = datos.cambia === true && cambiaEn?.has(huella) !== false;
    const laCambia = delTitular.includes(huella)
      ? enDosEquipos(String(titular || NOMBRE_TITULAR))
      : LA_CAMBIAN;
    return {
      huella,
      nombre,
      encargado: id ? { id, nombre: quien } : null,
      cambia,
      ...(cambiaEn && !cambia && { laCambia }),
      linea: lineaDe(huella, { encargados, personas }),
      ...(sinCompu && { sinCompu }),
    };
  });
  const cuantas = (suya: string) => Object.values(encargados).filter(id => id === suya).length;
  const sinEncargado = auditorias.filter(una => !una.encargado).length;
  return {
    auditorias,
    personas,
    encargados,
    sinEncargado,
    lleva: Object.fromEntries(personas.map(({ id }) => [id, textoLleva(cuantas(id))])),
    cambia: datos.cambia === true && (!cambiaEn || auditorias.some(una => una.cambia)),
    soloLasSuyas: cambiaEn !== null,
    resumen: resumenDe(auditorias.length, sinEncargado),
    nota: personas.length === 0 ? SIN_ENCARGADOS : null,
    yo: datos.yo ? String(datos.yo) : null,
  };
}
