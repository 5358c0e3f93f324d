import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { AbrirDeUna } from '../../../cimientos/rutas/principal/abrir.ts';
import { crearAbrirPapeles } from './abrir.ts';
import { clavesDeLosPapeles } from './crear.ts';
import { ejemplo } from './ejemplo.ts';

interface Necesita {
  base: Base;
  notas: { abrir: AbrirDeUna };
  panel: ElPanel;
  entreCompus: { queEsperan(trabajo: string): string };
}

export const papeles = ({ base, notas, panel, entreCompus }: Necesita) => ({
  da: {
    respuestas: crearAbrirPapeles({
      ...base,
      puerta,
      abrir: notas.abrir,
      abrirDireccion: base.escritorio.abrirConSuPrograma,
    }),
    ejemplo,
    claves: clavesDeLosPapeles({
      ...base,
      alAcabar: panel.otraVueltaPronto,
      avance: panel.fuentes.avance,
      corridas: panel.fuentes.corridas,
      alta: panel.fuentes.alta,
      esperanEnOtras: trabajo => entreCompus.queEsperan(trabajo),
    }),
  } satisfies Da,
});
