// «¿No funcionó?»: tres clics que no hicieron nada se pueden reportar ahí mismo, con uno.
import { yaAbrio } from '../../../../cimientos/piezas/renderer/botones/abrir.ts';
import {
  abrirGlobo,
  aLaVista,
  cerrarGlobo,
} from '../../../../cimientos/piezas/renderer/botones/globo.ts';
import type { Globo } from '../../../../cimientos/piezas/renderer/botones/que_dice.ts';
import { enPantalla } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import { preguntaGlobo } from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { esperaAhi } from '../../../../cimientos/piezas/renderer/senales/esperas.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { BotonFijo, ComentarioEscrito, ResultadoDeComentario } from '../../comun/registros.ts';
import { abrirComentario } from '../hoja.ts';
import { describirPantalla } from '../pantalla.ts';
import type { Contador } from './contador.ts';
import { datosDe } from './controles.ts';
import { montar } from './montar.ts';
import { llave, pantalla, pregunta, texto } from './textos.ts';

/** Donde un control dice en qué va lo que se le pidió. */
const SU_LUGAR = 'section, [role="dialog"], .vista';

/** Por lo que ya se preguntó desde que cargó la página. */
const preguntados = new Set<string>();

/** Revisa y manda de una vez: sólo lleva nombres que la aplicación trae escritos. */
async function mandar(escrito: ComentarioEscrito): Promise<ResultadoDeComentario> {
  const revisado = await varemo.revisarComentario(escrito);
  return revisado.ok ? varemo.enviarComentario(escrito) : revisado;
}

export async function reportarNoFunciono(control: HTMLElement, fijo: BotonFijo): Promise<void> {
  const decir = (globo: Globo) => {
    cerrarGlobo();
    if (aLaVista(control)) abrirGlobo(control, { ...globo, pregunta: true });
  };
  decir({ estado: 'Mandando el reporte…', vivo: true });
  const dicho = await mandar({
    tipo: 'error',
    texto: texto(fijo),
    pantalla: pantalla(describirPantalla(), fijo),
    captura: null,
    diagnostico: false,
    fijo: true,
  }).catch(() => null);
  if (dicho?.ok)
    return decir({
      titulo: dicho.pendiente ? 'Reporte guardado' : 'Reporte mandado',
      que: dicho.texto,
      botones: [['Entendido', true]],
    });
  decir({
    titulo: 'No se pudo mandar solo',
    que: 'Cuéntanos qué pasó en “Reportar un error”: ahí se ve lo que se manda antes de que salga.',
    botones: [
      ['Cancelar', false],
      ['Reportar un error', true, () => abrirComentario('error')],
    ],
  });
}

async function preguntar(control: HTMLElement): Promise<void> {
  // Sí respondió: lo que abrió viene en camino, o algo suyo sigue en marcha y se ve.
  if (yaAbrio(control) || esperaAhi(control.closest(SU_LUGAR) ?? control)) return;
  const fijo = await varemo.botonFijo(datosDe(control)).catch(() => null);
  if (!fijo || !control.isConnected || !enPantalla(control)) return;
  const suya = llave(fijo);
  if (preguntados.has(suya)) return;
  preguntados.add(suya);
  const { titulo, texto: dice, boton } = pregunta(fijo);
  preguntaGlobo(control, { pregunta: titulo, texto: dice, boton }, () =>
    reportarNoFunciono(control, fijo),
  );
}

export let noFunciono: Contador<HTMLElement>;

export function iniciarNoFunciono(): void {
  noFunciono = montar(document, window, control => void preguntar(control));
}
