// Al cargar la página se revisa la compu, una vez; por dónde se entra espera a que se sepa.

import {
  alCambiarVista,
  alEntrarEn,
  enLaEntrada,
  vistaActual,
} from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, negritas } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { pintarAvisoCompu } from './aviso.ts';
import { compu } from './estado.ts';
import { iniciarTuCompu, ponerAlDiaTuCompu } from './tu_compu.ts';
import { vecinos } from './vecinos.ts';
import { conLoQueNoSeSupo, iniciarVistaCompu, mostrarCompu, repintarDesdeAviso } from './vista.ts';

const MINUTO = 60_000;
let revisada = 0;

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

/** Algo de la compu cambió solo: el aviso y la pantalla, si se abrió desde él, lo siguen. */
export async function refrescarCompu(): Promise<void> {
  const medida = await varemo.revisarCompu().catch(() => null);
  if (!medida) return;
  const revision = compu.ultima ? conLoQueNoSeSupo(compu.ultima, medida) : medida;
  compu.ultima = revision;
  pintarAvisoCompu();
  ponerAlDiaTuCompu();
  repintarDesdeAviso(revision);
}

/** De regreso de la configuración de la compu, lo que se podía arreglar ya pudo quedar: el aviso no lo sigue pidiendo. */
function alVolverALaVentana(): void {
  if (!compu.ultima?.faltas.some(({ revisar }) => revisar) || Date.now() - revisada < MINUTO)
    return;
  revisada = Date.now();
  void refrescarCompu();
}

/** Donde se escoge la carpeta del cliente, lo que el antivirus puede detener. */
async function avisarEnElAlta(): Promise<void> {
  const aviso = await varemo.antivirusCarpeta().catch(() => null);
  const parrafo = $('#cliente-antivirus')!;
  ponerOculto(parrafo, !aviso);
  parrafo.replaceChildren();
  if (aviso) con(parrafo, negritas(aviso.titulo), ` ${aviso.texto}`);
}

let alAbrir: Promise<void> = Promise.resolve();

/** Acaba cuando ya se sabe cómo está la compu; puede haber tomado la pantalla. */
export const revisionAlAbrir = (): Promise<void> => alAbrir;

/** El antivirus que revisa las conexiones cifradas de esta compu, si se sabe. */
export const antivirusQueRevisa = () => compu.ultima?.antivirusRevisa ?? null;

export function iniciarCompu(): void {
  iniciarVistaCompu();
  iniciarTuCompu();
  alCambiarVista(pintarAvisoCompu);
  $('#aviso-compu')!.addEventListener('click', () => {
    if (vecinos.avisoDeLinux?.()) return vecinos.irALinux?.();
    if (!compu.ultima) return;
    // A la que decide por dónde entrar no se regresa: se vuelve a decidir.
    compu.volverA = vistaActual === 'abriendo' ? null : vistaActual;
    mostrarCompu(compu.ultima, 'desde-aviso');
  });
  alEntrarEn('alta', avisarEnElAlta);
  varemo.alPausaAntivirus(refrescarCompu);
  revisada = Date.now();
  addEventListener('focus', alVolverALaVentana);
  alAbrir = alAbrirCompu();
}
