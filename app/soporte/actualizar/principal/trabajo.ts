// Lo que trabaja en esta compu, y cuánto le falta: la versión nueva espera a que acabe.
import {
  type LoQueTrabaja,
  type PapelQueCorre,
  type QuienTrabaja,
  quienTrabaja,
} from '../../../cimientos/nucleo/comun/trabaja.ts';
import type { TrabajoEnCurso } from '../../../cimientos/nucleo/principal/despierta.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { minutosDe, minutosQueSuele } from '../../../fila/tablero/comun/corriendo.ts';

/** Un panel que se está leyendo de un disco lento no detiene a nadie: sin él no se dice cuánto falta. */
const PANEL = 1000;

interface Piezas {
  loQueTrabaja: () => Promise<LoQueTrabaja>;
  /** Lo que cada tema perdería si se sale ahora. */
  trabajos: () => readonly (() => Partial<TrabajoEnCurso>)[];
  datosVisor: () => Promise<VisorRecord | null>;
}

function conSusMinutos(una: PapelQueCorre & { id?: string }, visor: VisorRecord | null) {
  const corrida = visor?.corridas?.find(otra => otra.id === una.id);
  const papeles = visor?.tablero?.papeles;
  if (!corrida || !papeles) return una;
  return { ...una, minutos: minutosQueSuele(corrida, minutosDe(papeles, corrida)) };
}

export async function trabajoParaActualizar(piezas: Piezas): Promise<QuienTrabaja> {
  const [suyo, visor] = await Promise.all([
    piezas.loQueTrabaja(),
    aLoMas(PANEL, piezas.datosVisor()).catch(() => null),
  ]);
  const enCurso = piezas.trabajos().map(f => f());
  return quienTrabaja({
    ...suyo,
    corridas: (suyo.corridas ?? []).map(una => conSusMinutos(una, visor)),
    sat: enCurso.some(({ sat }) => sat),
    legajo: enCurso.some(({ legajo }) => legajo),
    sinGuardar: enCurso.some(({ sinGuardar }) => sinGuardar),
  });
}
