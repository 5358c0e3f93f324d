// De qué tamaño es la empresa: su renglón y, mientras no se sepa o se esté cambiando, una sola pregunta.
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { iconoEn, ponerOculto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { deHoy } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerTextoCortable } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { enCual } from '../../piezas/renderer/caja.ts';
import { renglonContexto } from '../../piezas/renderer/renglon.ts';
import type { Tamano } from '../comun/sector.ts';

/** Lo que el calendario tarda en traer lo que se acaba de guardar. */
const SE_ESPERA = 120_000;
const GUARDADO = 'Guardado: la sección se pone al día con su tamaño.';
const NO_SE_PUDO = 'No se pudo guardar: vuelve a elegirlo.';

/** La pregunta de una auditoría, un año y un giro: de otra no se sabe nada. */
const nueva = (de: string) => ({
  de,
  /** La persona picó «Cambiar». */
  cambiando: false,
  /** Lo que acaba de contestar, hasta que llega con el calendario. */
  pendiente: null as { estrato: string; t: number } | null,
});
let suya = nueva('');

/** Se vuelve a pintar la sección con lo último que llegó. */
let pintar = () => {};
export const alCambiarTamano = (f: () => void): void => {
  pintar = f;
};

export function ponerseAlDia(de: string, tamano: Tamano | null): void {
  if (suya.de !== de) suya = nueva(de);
  const { pendiente } = suya;
  const llego = tamano?.sabido && tamano.estrato === pendiente?.estrato;
  if (pendiente && (llego || Date.now() - pendiente.t > SE_ESPERA)) suya = nueva(de);
}

const seContesta = () => !soloVer && !yaCerrada();

export interface Pregunta {
  tamano: Tamano;
  cambiando: boolean;
  guardado: string | null;
}

/** Null si no hay nada que preguntar. */
export function laPregunta(tamano: Tamano | null): Pregunta | null {
  if (!tamano || tamano.opciones.length === 0 || !seContesta()) return null;
  const { cambiando, pendiente } = suya;
  if (tamano.sabido && !pendiente && !cambiando) return null;
  return { tamano, cambiando, guardado: pendiente?.estrato ?? null };
}

export function pintarTamano(tamano: Tamano | null): void {
  ponerOculto($('#contexto-tamano-como')!, !tamano);
  const renglon = $('#contexto-tamano')!;
  ponerOculto(renglon, !tamano?.sabido);
  const aviso = tamano?.sabido ? tamano.aviso : '';
  ponerOculto($('#contexto-tamano-aviso')!, !aviso);
  ponerTextoCortable($('#contexto-tamano-aviso'), aviso);
  if (!tamano?.sabido) return;
  const cambia = tamano.cambiar && seContesta() && !suya.cambiando && !suya.pendiente;
  const dice = ` empresas ${tamano.palabras} (${tamano.de}). `;
  const firma = JSON.stringify([dice, cambia]);
  if (renglon.dataset.firma === firma) return;
  renglon.dataset.firma = firma;
  const cambiar = () => {
    suya.cambiando = true;
    pintar();
    $<HTMLElement>('.contexto-tamano-opciones [tabindex="0"]')?.focus({ preventScroll: true });
  };
  renglon.replaceChildren();
  con(
    renglon,
    negritas('Su tamaño:'),
    dice,
    cambia && iconoEn(boton('liga contexto-tamano-cambiar', 'Cambiar', cambiar), 'corregir'),
  );
}

/** “Hasta 10” es “1 a 10”; “De 11 a 50”, “11 a 50”. */
export const textoCorto = (texto: string): string =>
  texto.replace(/^Hasta (?=\d[\d,]*$)/, '1 a ').replace(/^De (?=\d[\d,]* a \d[\d,]*$)/, '');

/** Si no caben en un renglón van de dos en dos: ninguna se queda sola. */
function acomodar(riel: Element): void {
  riel.classList.remove('en-rejilla');
  const tops = [...riel.children].map(uno => uno.getBoundingClientRect().top);
  riel.classList.toggle('en-rejilla', Math.max(...tops) - Math.min(...tops) > 4);
}
export const acomodarRielesTamano = (): void => {
  for (const riel of document.querySelectorAll('.contexto-tamano-opciones')) acomodar(riel);
};
const anchos = new ResizeObserver(cambios => {
  for (const { target } of cambios)
    if (target.isConnected) for (const riel of target.querySelectorAll('.segmento')) acomodar(riel);
    else anchos.unobserve(target);
});

export function filaTamano({ tamano, cambiando, guardado }: Pregunta): HTMLElement {
  const anterior = cambiando && tamano.sabido ? tamano.estrato : '';
  const opciones = tamano.opciones.map(({ estrato, texto }) => ({
    valor: estrato,
    texto: textoCorto(texto),
  }));
  const riel = nodo('div', 'segmento contexto-tamano-opciones');
  riel.role = 'radiogroup';
  riel.dataset.recorre = '';
  riel.ariaLabel = 'Cuántas personas trabajan en la empresa';
  const mensaje = nodo('p', 'mensaje-campo contexto-tamano-mensaje', guardado ? GUARDADO : '');
  mensaje.role = 'status';
  let marcado = guardado ?? anterior;

  function marcar(estrato: string) {
    marcado = estrato;
    // Picar la marcada también contesta: el mismo tamaño se queda como estaba.
    const escoger = (cual: string) => void guardar(cual || marcado);
    pintarOpciones(riel, opciones, estrato, escoger, true);
  }
  const apagar = (si: boolean) => {
    for (const opcion of riel.querySelectorAll('button')) opcion.disabled = si;
  };

  async function guardar(estrato: string): Promise<void> {
    if (anterior && estrato === anterior && !suya.pendiente) {
      suya.cambiando = false;
      pintar();
      return;
    }
    const [antes, laDeAhora] = [marcado, suya];
    marcar(estrato);
    apagar(true);
    mensaje.textContent = 'Guardando…';
    const siYaSeFue = paraDecirDespues();
    const dicho = await varemo
      .ponerTamano({ ...enCual(), estrato })
      .catch(() => ({ error: NO_SE_PUDO }));
    // Lo de una auditoría no se dice en otra.
    if (suya.de !== laDeAhora.de) {
      if ('error' in dicho) siYaSeFue(`Su tamaño no se guardó. ${dicho.error || NO_SE_PUDO}`);
      return;
    }
    if ('error' in dicho) {
      apagar(false);
      marcar(antes);
      const porque = dicho.error || NO_SE_PUDO;
      const hoy = deHoy(mensaje);
      if (hoy) hoy.textContent = porque;
      else siYaSeFue(`Su tamaño no se guardó. ${porque}`);
      return;
    }
    suya.pendiente = { estrato, t: Date.now() };
    pintar();
  }

  marcar(marcado);
  const [chip, tono] = guardado
    ? ['Guardado', 'listo' as const]
    : [cambiando ? 'Por cambiar' : 'Sin su tamaño', 'espera' as const];
  const fila = con(
    nodo('div', 'fila-lista fila-papel contexto-tamano-fila'),
    con(
      nodo('div', 'textos'),
      renglonTitulo(nodo('span', 'nombre-papel', 'Su tamaño'), pastillas([{ texto: chip, tono }])),
      renglonContexto(
        cambiando
          ? [
              'Qué cambia',
              'Elige cuántas personas trabajan en la empresa; si es el mismo, se queda como estaba.',
            ]
          : [
              'Qué falta',
              '¿Cuántas personas trabajan en la empresa? Con eso, cada indicador se compara también con las empresas de su tamaño.',
            ],
      ),
      riel,
      mensaje,
    ),
  );
  anchos.observe(fila);
  return fila;
}

/** De quién es lo que se pregunta. */
export const deQuien = (giro: string): string =>
  JSON.stringify([visor?.trabajo, visor?.empresa, visor?.ejercicio, giro]);
