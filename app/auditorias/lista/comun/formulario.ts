// Lo que la persona lleva escrito en el alta, y lo que de ahí se manda a revisar y a guardar.

import type {
  AltaForm,
  Audito,
  DuenoDeCarpeta,
  EquipoLleva,
  Rol,
  UnionDelAlta,
} from '../../../cimientos/nucleo/comun/alta.ts';
import { ejercicioPropuesto } from '../../../cimientos/nucleo/comun/altas.ts';
import { comparar, nombreDeCarpeta } from '../../../cimientos/nucleo/comun/nombres.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';

/** Una auditoría que ya tiene su carpeta de trabajo: se le da otro año, u otras carpetas. */
export interface Fija {
  trabajo: string;
  /** De qué empresa es: en su carpeta no entra ninguna otra. */
  empresa: string;
  /** De la que cambió de lugar, las que tenía y en esta compu no se encuentran. */
  faltan?: readonly Rol[];
}

export interface EstadoAlta extends Record<Rol, string | null> {
  /** Tal como se escribió. */
  empresa: string;
  ejercicio: string;
  /** Dónde se crea la carpeta de la empresa, si la persona escogió otro lugar. */
  base: string | null;
  fija: Fija | null;
  identidad: string | null;
  union: (UnionDelAlta & { personas: string[] }) | null;
  /** Las que ya puso la nota de su equipo: la que la persona quite después se queda sin poner. */
  puestas: string[];
  anterior: Audito | null;
  /** Las carpetas de otro cliente que la persona dijo que también son de esta empresa. */
  confirmadas: string[];
  parece: {
    ruta: string;
    /** Null mientras no se sabe. */
    r: DuenoDeCarpeta | null;
    /** La persona dijo que sí es de esta empresa. */
    confirmada?: boolean;
  } | null;
}

export const altaVacia = (): EstadoAlta => ({
  empresa: '',
  ejercicio: ejercicioPropuesto(),
  cliente: null,
  equipo: null,
  legajo: null,
  base: null,
  fija: null,
  identidad: null,
  union: null,
  puestas: [],
  anterior: null,
  confirmadas: [],
  parece: null,
});

/** Tenía uno que en esta compu no está, y no se ha vuelto a elegir: es la única carpeta sin la que también se guarda. */
export const sinSuLegajo = ({ fija, legajo }: EstadoAlta): boolean =>
  !legajo && fija?.faltan?.includes('legajo') === true;

/** `mudando`: se le dan otra vez sus carpetas a una que cambió de lugar; su nombre no la separa de ella. */
function trabajoDe({ fija, base, empresa }: EstadoAlta, mudando: boolean): string | null {
  if (fija && (mudando || comparar(fija.empresa, empresa))) return fija.trabajo;
  if (!base || !empresa.trim()) return null;
  const separador = base.includes('\\') ? '\\' : '/';
  return base.replace(/[\\/]+$/, '') + separador + nombreDeCarpeta(empresa);
}

export function formulario(
  alta: EstadoAlta,
  { mudando = false, quien = '' }: { mudando?: boolean; quien?: string } = {},
): AltaForm {
  const { empresa, ejercicio, cliente, equipo, legajo, identidad, union, anterior } = alta;
  const { personas: _, ...suya } = union ?? { personas: [] };
  return {
    empresa,
    ejercicio,
    cliente,
    equipo,
    legajo,
    trabajo: trabajoDe(alta, mudando),
    ...(identidad && { identidad }),
    ...(alta.confirmadas.length > 0 && { confirmadas: alta.confirmadas }),
    ...(anterior && !union && { anterior, quien }),
    ...(union && { union: suya as UnionDelAlta }),
  };
}

type Escrita = Pick<AltaForm, 'empresa' | 'ejercicio'>;

/** La que trae la carpeta del equipo es la que se está dando de alta. */
export const esLaEscrita = (una: EquipoLleva, { empresa, ejercicio }: Escrita): boolean =>
  plano(una.empresa) === plano(empresa) && una.ejercicio === ejercicio;
