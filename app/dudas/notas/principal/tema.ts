import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { AbrirArchivo } from '../../../cimientos/rutas/principal/abrir.ts';
import { crearEscritas } from '../../../fuentes/ligas/principal/escritas.ts';
import { contestarNotas, crearNotas, type ParaContestar } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  leyes: { textoNovedades: ParaContestar['novedades'] };
  /** De la copia de una auditoría que lleva otra compu sólo se leen sus notas. */
  mirar: {
    esCopia: (trabajo: unknown) => trabajo is string;
    guardarNota: (carpeta: string) => Guardar;
  };
  panel: ElPanel;
  rutas: { abrirArchivo: AbrirArchivo };
}

export function notas(casa: Necesita) {
  const { base, panel, rutas } = casa;
  const escritas = crearEscritas(base.programa, base.escritorio.abrirConSuPrograma);
  const suyas = crearNotas({ ...base, puerta, escritas });
  const abrir = suyas.leerOAbrir(rutas.abrirArchivo);
  return {
    /** Abre cualquier archivo de la auditoría; si es una nota, la lee. */
    abrir,
    da: {
      respuestas: contestarNotas({
        ...base,
        esCopia: una => casa.mirar.esCopia(una),
        notas: suyas,
        novedades: (...cuales) => casa.leyes.textoNovedades(...cuales),
        puerta,
        guardarDe: una => (casa.mirar.esCopia(una) ? casa.mirar.guardarNota(una) : panel.guardar),
        abrir,
        escritas,
      }),
      ejemplo: ejemplo({ base, notas: suyas, esCopia: una => casa.mirar.esCopia(una) }),
    } satisfies Da,
  };
}
