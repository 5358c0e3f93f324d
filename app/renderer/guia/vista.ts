// La vista de los pasos: los primeros de la compu o los del papel de la persona en su despacho.
import { guiaAbierta } from '../../comun/entrada/destino.ts';
import type { EstadoDeGuia } from '../../comun/guia/estado.ts';
import { pintarBotonesEjemplo } from '../ejemplo/ofertas.ts';
import { seguir } from '../entrada/seguir.ts';
import { alCambiarVista, alEntrarEn, mostrar, vistaActual } from '../marco/vistas.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { $ } from '../piezas/nodo.ts';
import { ponerPastilla } from '../piezas/senales/pastillas.ts';
import { alCambiarGuia, guia, leerGuia, marcarGuia } from './estado.ts';
import { pintarInicio } from './inicio.ts';

/** Con tan pocos pasos, basta el de arriba. */
const POCOS = 3;
const NOTA =
  'Unos pasos para dejar Varemo listo en esta compu. Puedes saltar cualquiera y seguir después.';

function pintar(actual: EstadoDeGuia): void {
  const { completo, total } = actual;
  ponerTexto($('#vista-guia-titulo')!, completo ? 'Varemo está listo' : 'Primeros pasos');
  ponerTexto($('#guia-nota')!, completo ? actual.listo : NOTA);
  ponerOculto($('#guia-despues')!, completo);
  ponerOculto($('#guia-despues-abajo')!, completo || total <= POCOS);
  ponerOculto($('#guia-empezar')!, !completo);
  pintarInicio(actual);
}

/** El renglón de arriba que regresa a los pasos que se dejaron para después. */
function pintarAviso(): void {
  const aviso = guia.actual?.aviso;
  const pastilla = $('#aviso-guia')!;
  ponerOculto(pastilla, !aviso || vistaActual !== 'asistente');
  if (!aviso) return;
  ponerPastilla($('#aviso-guia-texto')!, aviso.texto);
  pastilla.setAttribute('aria-description', aviso.detalle);
}

/** Quien se va al panel con pasos pendientes los tiene a la mano arriba. */
let antes = vistaActual;
function alIrse(): void {
  const seFue = antes === 'guia' && vistaActual === 'asistente' && guia.modo === 'inicio';
  antes = vistaActual;
  if (seFue && guiaAbierta(guia.actual) && !guia.actual?.aviso) void marcarGuia({ despues: true });
  pintarAviso();
}

async function despues(): Promise<void> {
  await marcarGuia({ despues: true });
  await seguir();
}

async function empezarATrabajar(): Promise<void> {
  await marcarGuia({ cerrar: true });
  await seguir();
}

export function iniciarGuia(): void {
  alCambiarGuia(actual => {
    if (vistaActual === 'guia') pintar(actual);
    pintarAviso();
  });
  alEntrarEn('guia', () => {
    if (guia.actual) pintar(guia.actual);
    void leerGuia();
    void pintarBotonesEjemplo();
    $('#vista-guia')!.scrollTop = 0;
  });
  alCambiarVista(alIrse);
  $('#guia-despues')!.addEventListener('click', despues);
  $('#guia-despues-abajo')!.addEventListener('click', despues);
  $('#guia-empezar')!.addEventListener('click', empezarATrabajar);
  $('#aviso-guia')!.addEventListener('click', () => {
    guia.modo = 'inicio';
    mostrar('guia');
  });
}
