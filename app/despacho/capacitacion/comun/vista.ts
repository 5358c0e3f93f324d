// La capacitación de la gente del despacho, en palabras. Sólo se suman las horas que se anotaron.
import { mesLargo, TEMAS_CAPACITACION } from '../../../cimientos/nube/comun/palabras.ts';
import type { Lectura } from '../../../cimientos/nube/comun/registros.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';
import type {
  Curso,
  CursoEnPalabras,
  FirmTraining,
  PersonaCapacitada,
  PersonaEnPalabras,
  TrainingView,
} from './registros.ts';

const SIN_SERVICIO =
  'La nube del despacho todavía no guarda la capacitación: se pone al día con la siguiente versión.';

const temaDe = (clave: string, siNo: string): string =>
  Object.hasOwn(TEMAS_CAPACITACION, clave)
    ? TEMAS_CAPACITACION[clave as keyof typeof TEMAS_CAPACITACION]
    : siNo;

const cursoEnPalabras = ({ id, fecha, horas, tema, curso, de }: Curso): CursoEnPalabras => ({
  id,
  fecha: mesLargo(fecha),
  ano: String(fecha ?? '').slice(0, 4),
  horas: horas ?? 0,
  tema: temaDe(tema, TEMAS_CAPACITACION.otro),
  curso: curso ?? '',
  de: de ?? '',
});

function personaEnPalabras(
  persona: PersonaCapacitada,
  { ano, veTodos }: { ano: string; veTodos: boolean },
): PersonaEnPalabras {
  const { id, nombre = '', rol = null, horas = {}, cursos = [], competencia } = persona;
  return {
    id,
    nombre,
    yo: persona.yo === true,
    rol,
    horasAno: horas[ano] ?? 0,
    cursos: cursos.map(cursoEnPalabras),
    // Se escribe para quien administra la cuenta y los socios: quien sólo ve lo suyo no la lee.
    competencia:
      competencia && veTodos
        ? { texto: competencia.texto, fecha: diaEnLetra(competencia.fecha) }
        : null,
  };
}

export function vistaCapacitacion(
  r: Lectura | null,
  ano = String(new Date().getFullYear()),
): TrainingView {
  if (!r || r.sinNube) return { sinNube: true };
  if (r.sinServicio) return { sinServicio: true, nota: SIN_SERVICIO };
  if (r.error || !r.datos) return { error: r.error ?? 'No se pudo leer la capacitación.' };
  const { personas, ve_todos, evalua, anota_de_todos, temas } = r.datos as unknown as FirmTraining;
  const veTodos = ve_todos === true;
  return {
    ano,
    personas: personas.map(una => personaEnPalabras(una, { ano, veTodos })),
    veTodos,
    evalua: evalua === true,
    anotaDeTodos: anota_de_todos === true,
    temas: (temas ?? Object.keys(TEMAS_CAPACITACION)).map(valor => ({
      valor,
      texto: temaDe(valor, valor),
    })),
  };
}
