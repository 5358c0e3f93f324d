// Lo copiado de la carpeta que se cambió por otra: la persona dice si era de otro cliente, y sólo entonces se borra.
import { armarAviso } from '../../../cimientos/panel/renderer/avisos.ts';
import { alDecirQueSi, laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { cabezaAviso } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  avisoDeAntes,
  BORRAR_DE_ANTES,
  type CopiaDeAntes,
  DEJAR_DE_ANTES,
} from '../comun/panel.ts';

const ID = 'aviso-de-antes';

function botones({ rol }: CopiaDeAntes): HTMLElement {
  const caja = nodo('div', 'aviso-botones');
  const decir = (rotulo: string, q: typeof BORRAR_DE_ANTES, deOtro: boolean) =>
    conPregunta(boton('boton-vidrio', rotulo), `de-antes:${deOtro}`, () => {
      const trabajo = laQueSeVe();
      return {
        cont: caja.parentElement,
        reemplaza: caja,
        q,
        peligro: deOtro,
        async alSi() {
          await alDecirQueSi(varemo.copiaDeAntes({ rol, deOtro }, trabajo));
          if (laQueSeVe() === trabajo) ponerOculto($(`#${ID}`)!, true);
        },
      };
    });
  return con(
    caja,
    decir('Se queda', DEJAR_DE_ANTES, false),
    decir('Era de otro cliente', BORRAR_DE_ANTES, true),
  );
}

export const pintores: readonly Pintor[] = [
  {
    de: ['deAntes'],
    pintar({ deAntes }) {
      ponerOculto($(`#${ID}`)!, !deAntes);
      if (!deAntes) return;
      const { titulo, texto } = avisoDeAntes(deAntes);
      armarAviso(ID, 'carpeta', titulo, nodo('p', '', texto), botones(deAntes));
      cabezaAviso(ID, { titulo });
    },
  },
];
