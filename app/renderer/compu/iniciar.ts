// Al cargar la página se revisa la compu, una vez; por dónde se entra espera a que se sepa.
import { alCambiarVista, enLaEntrada, vistaActual } from '../marco/vistas.ts';
import { FOTO } from '../pagina.ts';
import { $ } from '../piezas/nodo.ts';
import { varemo } from '../puente.ts';
import { pintarAvisoCompu } from './aviso.ts';
import { compu } from './estado.ts';
import { vecinos } from './vecinos.ts';
import { iniciarVistaCompu, mostrarCompu } from './vista.ts';

async function alAbrirCompu(): Promise<void> {
  try {
    if (await vecinos.retomarLinux?.()) return;
    const revision = await varemo.revisarCompu();
    compu.ultima = revision;
    pintarAvisoCompu();
    const { faltas, avisado, bloquea } = revision;
    if (faltas.length > 0 && !avisado && (enLaEntrada() || bloquea)) mostrarCompu(revision);
  } catch {
    // Sin revisión se entra igual, y no se dice nada de la compu.
  }
}

let alAbrir: Promise<void> = Promise.resolve();

/** Acaba cuando ya se sabe cómo está la compu; puede haber tomado la pantalla. */
export const revisionAlAbrir = (): Promise<void> => alAbrir;

export function iniciarCompu(): void {
  iniciarVistaCompu();
  alCambiarVista(pintarAvisoCompu);
  $('#aviso-compu')!.addEventListener('click', () => {
    if (vecinos.avisoDeLinux?.()) return vecinos.irALinux?.();
    if (!compu.ultima) return;
    compu.volverA = vistaActual;
    mostrarCompu(compu.ultima, 'desde-aviso');
  });
  if (!FOTO) alAbrir = alAbrirCompu();
}
