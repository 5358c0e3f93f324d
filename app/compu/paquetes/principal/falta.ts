// Lo que la revisión de la compu dice cuando falta algún paquete. No detiene a nadie: la comparación se
// puede equivocar.
import { BAJAR_OTRA_VEZ } from '../../faltas/comun/faltas.ts';
import type { ComputerFault } from '../../faltas/comun/revision.ts';
import type { Falta } from './lista.ts';

export function faltaPaquetes(
  cuales: readonly Falta[],
  plataforma: NodeJS.Platform,
  /** Lo que no dejó, si no fue el internet. */
  porque: string | null = null,
): ComputerFault | null {
  if (cuales.length === 0) return null;
  const suya = {
    ...({ clave: 'paquetes', bloquea: false, aviso: false } as const),
    paquetes: cuales.slice(0, 20).map(({ nombre }) => nombre),
  };
  if (plataforma === 'darwin')
    return {
      ...suya,
      titulo: 'A Varemo le falta parte de esta versión',
      texto:
        'Su Python no trae todo lo que piden los programas de esta versión. Sin eso, algunos papeles pueden fallar.',
      haz: [
        'Vuelve a instalar Varemo: bájalo otra vez y arrástralo a Aplicaciones, encima del de antes. Lo tuyo no se toca.',
      ],
      revisar: false,
      boton: BAJAR_OTRA_VEZ,
    };
  const [programas, pudo, sin] =
    cuales.length === 1
      ? ['un programa nuevo', 'pudo', 'él']
      : [`${cuales.length} programas nuevos`, 'pudieron', 'ellos'];
  return {
    ...suya,
    titulo: 'No se pudo bajar lo nuevo de esta versión',
    texto: `Esta versión de Varemo pide ${programas} y no se ${pudo} bajar. Sin ${sin}, algunos papeles pueden fallar.`,
    haz: porque
      ? [porque, 'Con “Revisar otra vez”, Varemo lo baja solo.']
      : ['Revisa tu internet y pica “Revisar otra vez”: Varemo lo baja solo.'],
    revisar: true,
  };
}
