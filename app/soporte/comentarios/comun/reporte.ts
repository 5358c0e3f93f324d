// Lo que la aplicación agrega a un reporte, en palabras. Lo que sale nunca cambia: lo que aquí se lee de
// otro modo se puede ver, tal como sale, en `tecnico`.
import { horaDeTexto, laHora } from '../../../cimientos/texto/comun/hora.ts';
import { nombreSistema } from '../../../compu/faltas/comun/windows.ts';
import type { Fila } from './registros.ts';

export const PANTALLA = 'En qué pantalla';
export const SISTEMA = 'Sistema';
export const ULTIMO = 'Lo último que pasó';

/** Lo más que sale de en qué pantalla se estaba. */
export const LARGO_DE_PANTALLA = 300;

const SECCIONES = 'secciones abiertas: ';

function parteDeLaPantalla(parte: string): string {
  if (parte.startsWith('hoja ')) return 'con una hoja abierta';
  if (!parte.startsWith(SECCIONES)) return parte;
  const cuantas = parte.slice(SECCIONES.length).split(', ').length;
  return cuantas === 1 ? 'una sección abierta' : `${cuantas} secciones abiertas`;
}

const pantalla = (valor: string) => valor.split(' › ').map(parteDeLaPantalla).join(' › ');

/** El programa donde vive la ventana: a quien lee el reporte le sirve, a la persona no. */
const NAVEGADOR = /^(?:Chrome|Edge) /;

const sistema = (valor: string) =>
  valor
    // El 11 también dice ser «10.0».
    .replace(/^Windows (10\.0\.\d+)/, (_, version: string) => nombreSistema('win32', version, null))
    .replace(/\s*\([^)]*\)/g, '')
    .split(' · ')
    .filter(parte => !NAVEGADOR.test(parte))
    .join(' · ');

function ultimo(valor: string): string {
  const renglones = valor.split('\n').flatMap(renglon => renglon.trim() || []);
  const horas = renglones.flatMap(renglon => /^\d{1,2}:\d\d/.exec(renglon)?.[0] ?? []);
  if (horas.length === 0) return valor;
  const pasos = renglones.length === 1 ? '1 paso de la app' : `${renglones.length} pasos de la app`;
  const [desde, hasta] = [horas[0]!, horas.at(-1)!].map(hora => laHora(horaDeTexto(hora)));
  return desde === hasta ? `${pasos}, a ${desde}` : `${pasos}, de ${desde} a ${hasta}`;
}

const EN_PALABRAS = new Map([
  [PANTALLA, pantalla],
  [SISTEMA, sistema],
  [ULTIMO, ultimo],
]);

/** Las filas en palabras y, aparte, las que cambiaron, tal como salen. */
export function separar(filas: readonly Fila[] = []): { resumen: Fila[]; tecnico: string } {
  const tecnico: string[] = [];
  const resumen = filas.map(([rotulo, valor]): Fila => {
    const dicho = EN_PALABRAS.get(rotulo)?.(valor) ?? valor;
    if (dicho !== valor) tecnico.push(`${rotulo}:${valor.includes('\n') ? '\n' : ' '}${valor}`);
    return [rotulo, dicho];
  });
  return { resumen, tecnico: tecnico.join('\n\n') };
}
