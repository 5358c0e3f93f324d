// Las compus del despacho, con cómo quitarle el acceso a la que se perdió.
import { ponerOculto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import {
  conPregunta,
  noSePudo,
  seLeeCon,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { QUITA } from '../../../cimientos/preguntas/comun/fijas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { leerAlHaberRed } from '../../cuenta/renderer/hoja.ts';
import type { ComputerRow } from '../comun/registros.ts';
import { siguenEntrando, TU_SIGUES } from '../comun/textos.ts';
import type { Bloque } from './bloque.ts';

/** Quien sólo la cambia por una nueva todavía la tiene a la mano. */
const SOLO_AHI = [
  {
    etiqueta: 'Los papeles que ahí faltan de aprobar',
    texto: 'Se hacen otra vez en otra compu. Si ésa todavía sirve, apruébenlos antes.',
  },
  {
    etiqueta: 'Lo que se contó en ella',
    texto:
      'En las demás se leen sus cifras. Si ésa todavía sirve, guárdenlo antes en Excel en la carpeta del equipo.',
  },
];

function botonQuitar(
  bloque: Bloque,
  { compu, delTitular, tuya, sinFirma, soloAhi }: ComputerRow,
): HTMLElement {
  const suyo = boton('boton-texto peligro quitar-compu', 'Se perdió: quitarle el acceso');
  return conPregunta(suyo, `quitar-compu:${compu}`, () => ({
    q: {
      ...QUITA[delTitular ? 'compuDelTitular' : 'compu'],
      ...(tuya && { texto: TU_SIGUES }),
      renglones: [
        ...(sinFirma ? [{ etiqueta: 'Lo que firma', texto: sinFirma }] : []),
        ...(soloAhi ? [{ etiqueta: 'Lo que no lleva ninguna otra', texto: soloAhi }] : []),
        ...SOLO_AHI,
      ],
    },
    peligro: true,
    reemplaza: suyo,
    async alSi() {
      const dicho = await varemo.quitarCompu(compu);
      if (!('error' in dicho)) {
        const otra =
          dicho.titular || tuya
            ? ''
            : ' Si la persona sigue trabajando, invítala otra vez en su compu nueva.';
        const celulares = dicho.celulares ? siguenEntrando(dicho.celulares) : '';
        bloque.decir(`Listo: esa compu ya no tiene acceso a Varemo.${otra}${celulares}`);
      }
      // Las invitaciones que se hicieron en ella tampoco sirven ya.
      await Promise.all([bloque.pintar(), bloque.pintarCompus()]);
      if ('error' in dicho) throw noSePudo(dicho.error);
    },
  }));
}

const fila = (bloque: Bloque, una: ComputerRow) => {
  const { titulo, detalle, quitada, puedeQuitar } = una;
  return con(
    nodo('div', 'persona-fila compu-fila'),
    renglonTitulo(
      nodo('strong', 'tal-cual', titulo),
      quitada && pastillas([{ texto: 'Sin acceso', tono: 'espera' }]),
    ),
    nodo('p', 'detalle', detalle),
    puedeQuitar && con(nodo('div', 'bloque-botones'), botonQuitar(bloque, una)),
  );
};

export function seccionCompus(bloque: Bloque) {
  const lista = nodo('div', 'filas');
  const seccion = con(
    nodo('section', 'compus-despacho'),
    nodo('h4', '', 'Las compus del despacho'),
    nodo('p', 'nota', 'Si alguien pierde su compu o se la roban, quítale el acceso aquí.'),
    comoFunciona([
      'Desde ese momento la nube no le contesta nada a esa compu. La persona sigue en sus otras compus; si no tiene otra, se le invita en la nueva.',
    ]),
    lista,
  );
  seccion.hidden = true;
  let ultima = 0;
  async function pintar(): Promise<void> {
    const esta = ++ultima;
    const compus = await varemo.compus().catch(() => null);
    if (esta !== ultima) return;
    // Lo último que se vio se queda, con lo que se preguntaba ahí.
    if (!compus) return leerAlHaberRed(seccion, pintar);
    ponerOculto(seccion, compus.length === 0);
    ponerFilas(lista, compus, {
      clave: ({ compu }) => compu,
      fila: una => fila(bloque, una),
    });
    verMas(lista, 'compus');
  }
  seLeeCon(seccion, pintar);
  return { seccion, pintar };
}
