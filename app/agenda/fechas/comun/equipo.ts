// La independencia de cada persona del equipo, en palabras.
import { NOMBRE_TITULAR } from '../../../cimientos/nube/comun/palabras.ts';
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { conMayuscula, diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';

export interface PersonaDelEquipo {
  nombre: string;
  /** Su nombre, como lo vería la compu que lleva la auditoría. */
  visto: string;
  id: string | null;
  /** Lo que hace en esta auditoría. */
  papel: string;
  estado: string;
  tono: string;
  chip: string;
  yo: boolean;
  /** Por qué le falta su parte. */
  porQue: string | null;
  /** Qué día la confirmó. */
  confirmo: string | null;
}

export interface TeamIndependenceView {
  anio: string;
  personas: PersonaDelEquipo[];
  cubiertas: number;
  faltan: number;
  amenazas: number;
  completa: boolean;
  deciden: string[];
  puedeDecidir: boolean;
  declaraciones: boolean;
  /** A quien la mira le falta confirmar la suya. */
  meToca: boolean;
  /** Alguien no tiene cuenta en la nube del despacho. */
  sinCuenta: boolean;
}

export const ESTADO: Readonly<Record<string, Pill>> = {
  cubierta: { tono: 'listo', texto: 'Cubierta' },
  sin_confirmar: { tono: 'espera', texto: 'Por confirmar' },
  amenaza: { tono: 'rojo', texto: 'Amenaza por decidir' },
  sin_cuenta: { tono: '', texto: 'Sin cuenta en la nube' },
};

const SIN_SU_NOMBRE = /^(el titular|quien administra .*)$/i;

export function comoSeVe(nombre: string, esQuienMira: boolean): string {
  if (SIN_SU_NOMBRE.test(nombre.trim())) return esQuienMira ? 'Tú' : conMayuscula(NOMBRE_TITULAR);
  return esQuienMira ? `${nombre} (tú)` : nombre;
}

const palabra = (valor: unknown) => (typeof valor === 'string' ? valor : '');
const cuantas = (valor: unknown) => (typeof valor === 'number' ? valor : 0);

function personaDe(dicha: Record<string, unknown>): PersonaDelEquipo {
  const [nombre, estado] = [palabra(dicha.nombre), palabra(dicha.estado)];
  const { tono = '', texto } = (Object.hasOwn(ESTADO, estado) && ESTADO[estado]) || {
    texto: estado,
  };
  const yo = dicha.yo === true;
  return {
    nombre,
    visto: comoSeVe(nombre, yo),
    id: palabra(dicha.id) || null,
    papel: palabra(dicha.papel),
    estado,
    tono,
    chip: String(texto),
    yo,
    porQue: palabra(dicha.por_que) || null,
    confirmo: diaEnLetra(dicha.confirmo) || null,
  };
}

export function paraVer(dicho: unknown): TeamIndependenceView | null {
  if (!esRegistro(dicho) || !Array.isArray(dicho.personas)) return null;
  const personas = dicho.personas.filter(esRegistro).flatMap(una => {
    const suya = personaDe(una);
    return suya.nombre ? suya : [];
  });
  return {
    anio: String(dicho.anio ?? ''),
    personas,
    cubiertas: cuantas(dicho.cubiertas),
    faltan: cuantas(dicho.faltan),
    amenazas: cuantas(dicho.amenazas),
    completa: dicho.completa === true,
    deciden: textos(dicho.deciden),
    puedeDecidir: dicho.puede_decidir === true,
    declaraciones: dicho.declaraciones === true,
    // Que se decida su amenaza no la confirma.
    meToca: personas.some(
      ({ yo, estado, confirmo }) =>
        yo && (estado === 'sin_confirmar' || (estado === 'amenaza' && !confirmo)),
    ),
    sinCuenta: personas.some(({ estado }) => estado === 'sin_cuenta'),
  };
}

const CON_SU_LISTA =
  /(Faltan? \d+ de \d+|Hay [^:.]* con esta empresa sin decidir): .*?\. (?=Cada quien|Las? pueden? decidir|Mientras)/g;

const QUIENES_DECIDEN = /(?<=pueden? decidir ).*?(?=\. Mientras)/;

/** Junto a la lista de personas, el texto no repite sus nombres. Queda el de quien decide: si es `quienMira`, se le dice. */
export const resumenSinLista = (texto: string, quienMira?: string | null): string =>
  texto.replace(CON_SU_LISTA, '$1. ').replace(QUIENES_DECIDEN, quienes =>
    quienes
      .split(/(, | [ye] )/)
      .map(uno => (uno === quienMira ? comoSeVe(uno, true) : uno))
      .join(''),
  );
