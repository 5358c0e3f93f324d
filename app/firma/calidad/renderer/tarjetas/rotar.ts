// «Cambiar quién firma»: los demás socios del despacho, y la pregunta de siempre antes de ponerlo.
import type { VisorRecord } from '../../../../cimientos/panel/comun/registro.ts';
import { repintarVisor, visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo, type Quiza } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import {
  type PanelDePregunta,
  ponerPanel,
  quitarPanel,
} from '../../../../cimientos/piezas/renderer/pregunta/panel.ts';
import { noSePudo, preguntaEn } from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import { conMayuscula } from '../../../../cimientos/texto/comun/fecha.ts';
import { abrirCuentaEn } from '../../../../despacho/cuenta/renderer/hoja.ts';
import type { Socio } from '../../../../despacho/gente/comun/registros.ts';
import type { Familiaridad } from '../../comun/revisor.ts';
import { porQueRota, preguntaRota } from '../../comun/tarjetas/familiaridad.ts';
import { siEsSuRevisor } from '../../comun/tarjetas/quien.ts';
import type { QualityReviewView } from '../../comun/ver.ts';
import { avisoCalidad } from '../caja.ts';
import { traerDespues, traerSocios } from '../elegir.ts';

const PERSONAS = 'Personas del despacho';
const NO_SE_PUSO = 'No se pudo poner quién la firma; intenta otra vez.';
const SIN_OTRO = `No hay otro socio en el despacho. El titular le da el papel de socio a alguien en “${PERSONAS}”; si no, que la revise otro.`;

async function losDemas(firma: string | null) {
  const dicho = await traerSocios({ firma });
  return 'error' in dicho ? dicho : dicho.lista.filter(({ puede }) => puede);
}

/** Pregunta por ese socio en la misma caja, y lo pone en la auditoría donde se picó. */
function opcion(
  suya: Familiaridad,
  { id, nombre }: Socio,
  { trabajo, empresa, ejercicio, correcciones }: VisorRecord,
  caja: PanelDePregunta,
): HTMLElement {
  const esTu = id === correcciones?.yo?.personaId;
  const dice = esTu ? 'Tú' : nombre;
  const titulo = [empresa || 'esta auditoría', ejercicio].filter(Boolean).join(', ');
  const elegir = boton('boton-vidrio', conMayuscula(dice), () => {
    const pregunta = preguntaEn(
      caja,
      preguntaRota(suya, titulo, dice, esTu),
      async () => {
        const razon = porQueRota(suya);
        const dicho = await varemo
          .ponerSocioFirma({ persona: id, trabajo, razon })
          .catch(() => null);
        if (!dicho || 'error' in dicho) throw noSePudo(dicho?.error || NO_SE_PUSO);
        // La tarjeta de los años se va con el cambio.
        avisoCalidad.poner('equipo', `Listo: ahora la ${esTu ? 'firmas tú' : `firma ${dice}`}.`, {
          trabajo,
          ejercicio,
        });
        quitarPanel(caja);
        repintarVisor('calidad');
      },
      { reemplaza: caja.querySelector<HTMLElement>('.calidad-elegir') },
    );
    // Lo que llegue mientras se pone no se lleva la pregunta.
    if (pregunta) pregunta.dataset.escribe = '';
  });
  return elegir;
}

/** `otraSalida`: lo que se ofrece si no hay a quién poner. */
export function cambiarQuienFirma(
  calidad: QualityReviewView,
  fila: HTMLElement,
  botones: HTMLElement,
  otraSalida: Quiza<HTMLElement>,
): void {
  const suya = calidad.familiaridad!;
  const en = visor!;
  const estado = nodo('p', 'mensaje-campo', 'Trayendo a los socios del despacho…');
  estado.role = 'status';
  const opciones = nodo('div', 'bloque-botones');
  const cancelar = boton('boton-texto', 'Cancelar', () => quitarPanel(caja));
  const eleccion = con(
    nodo('div', 'calidad-elegir'),
    nodo('strong', '', '¿Quién la firma ahora?'),
    nodo(
      ...(['p', 'nota'] as const),
      `Con un socio nuevo, la amenaza de familiaridad se quita y esta tarjeta se va. Queda en su alta, con su razón: rota a los ${suya.anos} años.${siEsSuRevisor(calidad)}`,
    ),
    estado,
    opciones,
    con(nodo('div', 'hoja-acciones'), cancelar),
  );
  const caja: PanelDePregunta = con(nodo('div'), eleccion);

  const mostrar = () => caja.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
  async function traer(): Promise<void> {
    const otros = await losDemas(suya.personaId ?? calidad.socioFirma?.personaId ?? null);
    if ('error' in otros) {
      ponerTexto(estado, otros.error);
      return traerDespues(caja, traer);
    }
    ponerTexto(estado, otros.length > 0 ? 'Elige al socio que la firma desde ahora:' : SIN_OTRO);
    opciones.append(...otros.map(uno => opcion(suya, uno, en, caja)));
    if (otros.length > 0) return mostrar();
    con(
      opciones,
      boton('boton-vidrio', PERSONAS, () => abrirCuentaEn(PERSONAS)),
      otraSalida,
    );
    // Antes que lo del botón, que lleva a otro lugar: sin la caja, todo queda más arriba.
    for (const uno of opciones.children)
      uno.addEventListener('click', () => quitarPanel(caja), { capture: true });
    mostrar();
  }

  caja.regresaA = document.activeElement as HTMLElement | null;
  ponerPanel(caja, fila, botones);
  cancelar.focus({ preventScroll: true });
  mostrar();
  void traer();
}
