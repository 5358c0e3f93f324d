// En el letrero de la copia, quién lleva la auditoría como encargado; quien puede, lo cambia ahí mismo.
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { VistaDeEncargados } from '../../../despacho/encargados/comun/vista.ts';
import { segmentoEncargado } from '../../../despacho/encargados/renderer/elegir.ts';
import { alCambiarLaGente } from '../../../despacho/gente/renderer/cambios.ts';
import type { SoloVer } from '../comun/registros.ts';

const VALE_MS = 60_000;
/** Lo que se lee que quedó, o por qué no, antes de volver a su línea de siempre. */
const SE_LEE_MS = 6000;

let sabida: { t: number; vista: VistaDeEncargados } | null = null;
let vuelta = 0;

async function encargados(): Promise<VistaDeEncargados | null> {
  if (sabida && Date.now() - sabida.t < VALE_MS) return sabida.vista;
  const dicho = await varemo.encargados().catch(() => null);
  if (!dicho || !('auditorias' in dicho)) return null;
  sabida = { t: Date.now(), vista: dicho };
  return dicho;
}

const linea = () => $('#solo-ver-encargado')!;
const enUso = () => linea().querySelector('.segmento, .pregunta-quita, [data-recien]') !== null;

export async function pintarEncargadoDeLaCopia({ empresa }: Partial<SoloVer>): Promise<void> {
  const caja = linea();
  // Lo que la persona está escogiendo, o leyendo, no se cierra porque llegó una copia más nueva.
  if (caja.dataset.empresa === empresa && enUso()) return;
  vuelta += 1;
  const esta = vuelta;
  if (caja.dataset.empresa !== empresa) {
    // Mientras llega lo de ésta, no se lee lo de la anterior.
    caja.replaceChildren();
    ponerOculto(caja, true);
  }
  caja.dataset.empresa = empresa ?? '';
  const vista = empresa ? await encargados() : null;
  if (esta !== vuelta || soloVer?.empresa !== empresa || enUso()) return;
  const suya = vista?.auditorias.find(({ huella }) => huella === empresa);
  ponerOculto(caja, !suya);
  caja.replaceChildren();
  if (!vista || !suya) return;
  const texto = nodo('span', 'tal-cual', suya.linea.texto);
  const cambiar = boton('boton-texto', suya.encargado ? 'Cambiar' : 'Ponerlo', () =>
    cambiar.replaceWith(
      segmentoEncargado(suya, vista, caja, dice => {
        sabida = null;
        const dicho = nodo('span', 'tal-cual', dice);
        dicho.dataset.recien = '';
        caja.replaceChildren(dicho);
        setTimeout(() => {
          delete dicho.dataset.recien;
          if (soloVer?.empresa === empresa) void pintarEncargadoDeLaCopia({ empresa });
        }, SE_LEE_MS);
      }),
    ),
  );
  const puede = vista.cambia && suya.cambia && vista.personas.length > 0;
  con(caja, texto, puede && cambiar);
}

/** En “Tu cuenta” también se cambia, y ahí se corrige cómo se llama. */
export function iniciarEncargado(): void {
  alCambiarLaGente(linea(), () => {
    sabida = null;
    return soloVer && pintarEncargadoDeLaCopia(soloVer);
  });
}
