// «Copia para revisar», arriba del panel: quién lleva la auditoría, qué tan al día está y cómo se regresa.
import { trabajarlaEnMiCompu } from '../../../auditorias/lista/renderer/despacho/trabajarla.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { alCambiarCopia, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { alPintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { abrirDespacho, abrirVistaDe, filaVista } from '../../copias/renderer/abrir.ts';
import type { SoloVer } from '../comun/registros.ts';
import { pintarEncargadoDeLaCopia } from './encargado.ts';

/** «la compu de Ana Ruiz» es «La de Ana Ruiz» entre otras compus. */
const enCorto = (quien: string) => conMayuscula(quien.replace(/^la compu de /, 'la de '));

function pintarCompus({ compus = [], junta, compu }: Partial<SoloVer>): void {
  const riel = $('#solo-ver-compus')!;
  const hay = compus.length > 1 && !junta;
  ponerOculto(riel, !hay);
  const cuales = JSON.stringify(compus.map(una => [una.compu, una.quien]));
  if (!hay) return;
  if (riel.dataset.cuales !== cuales) riel.replaceChildren();
  riel.dataset.cuales = cuales;
  const actual = compus.find(una => una.actual)?.compu ?? compu ?? '';
  const opciones = compus.map(una => ({ valor: una.compu, texto: enCorto(una.quien) }));
  pintarOpciones(riel, opciones, actual, otra => {
    if (filaVista) void abrirVistaDe(filaVista, otra);
  });
}

/** Su encargado, y a quien le tocó uno de sus papeles, mientras no esté en esta compu. Cerrada, ya no se trabaja. */
function seTrabajaAqui({ papel, empresa }: Partial<SoloVer>): boolean {
  const leToca = papel === 'encargado' || filaVista?.porqueClave === 'papel';
  return Boolean(empresa) && leToca && !filaVista?.trabajo && !yaCerrada();
}

export function pintarSoloVer(): void {
  const copia: Partial<SoloVer> | null = soloVer;
  ponerOculto($('#letrero-solo-ver')!, !copia);
  if (!copia) return;
  const { texto = '', apagada } = copia;
  ponerTexto($('#solo-ver-texto')!, texto);
  ponerTexto($('#solo-ver-apagada')!, apagada ?? '');
  ponerOculto($('#solo-ver-apagada')!, !apagada);
  void pintarEncargadoDeLaCopia(copia);
  pintarCompus(copia);
}

export function iniciarLetrero(): void {
  alCambiarCopia(pintarSoloVer);
  // Si ya se cerró lo dice su panel, que se pinta después.
  alPintarVisor(() => ponerOculto($('#solo-ver-trabajarla')!, !seTrabajaAqui(soloVer ?? {})));
  $('#solo-ver-volver')!.addEventListener('click', () => void abrirDespacho());
  $('#solo-ver-trabajarla')!.addEventListener('click', () => {
    const ejercicio = visor?.ejercicio ?? filaVista?.ejercicio ?? '';
    if (soloVer?.empresa) void trabajarlaEnMiCompu(soloVer.empresa, String(ejercicio));
  });
}
