// «Tu celular», en «Tu cuenta»: emparejar uno, ver cuáles entran y quitarles el acceso.

import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { avisoCorto } from '../../../cimientos/piezas/renderer/hojas/ayuda.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { PARTES } from '../../../despacho/cuenta/comun/partes.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import { alCambiarLaCopia } from '../../interruptores/renderer/cambio.ts';
import { estado, NOTA_APAGADA, YA_NO_EMPAREJA } from '../comun/textos.ts';
import { panelParaEmparejar } from './emparejar.ts';
import { listaDeCelulares } from './lista.ts';

/** La de la hoja como se armó la última vez: le cambia la copia aunque se prenda en otra parte. */
let ponerCopia: (prendida: boolean) => void = () => {};
alCambiarLaCopia(prendida => ponerCopia(prendida));

const cuantosHay = (n: number) => `${n} ${n === 1 ? 'celular' : 'celulares'}`;

/** Sale sólo si todavía entra alguno: se puede haber perdido. */
function losDeAntes(): Parte {
  const parte = parteHoja('Tu celular de antes', 'celular', nodo('p', 'nota', YA_NO_EMPAREJA));
  parte.hidden = true;
  const { decir, renglon } = mensajeDeForma();
  const lista = listaDeCelulares({
    decir,
    alLeer(hay) {
      if (hay > 0) parte.hidden = false;
      resumenDeParte(parte, hay > 0 ? [{ texto: cuantosHay(hay) }] : []);
    },
  });
  con(parte.parteCuerpo, lista.caja, renglon);
  void lista.pintar();
  return parte;
}

export function bloqueCelular(vista: Cuenta): Parte | null {
  if (vista.sinNube || vista.error) return null;
  const suyo = estado(vista);
  if (!suyo) return losDeAntes();
  let { prendida } = suyo;
  let cuantos: number | null = null;

  const resumir = () => {
    if (!prendida) return resumenDeParte(parte, [{ texto: 'La copia está apagada', tono: '' }]);
    if (cuantos === null) return resumenDeParte(parte, []);
    resumenDeParte(parte, [
      cuantos > 0
        ? { texto: cuantosHay(cuantos), tono: 'ok' }
        : { texto: 'Sin emparejar', tono: '' },
    ]);
  };

  const { decir, renglon } = mensajeDeForma();
  const nota = nodo('p', 'nota chica', NOTA_APAGADA);
  const usar = boton('boton-acento celular-usar', 'Usar desde mi celular', () => abrir());
  const lista = listaDeCelulares({
    decir,
    alLeer(hay) {
      cuantos = hay;
      resumir();
    },
    alCambiarLlave: () => cerrar(),
  });
  const { panel, abrir, cerrar } = panelParaEmparejar({ usar, decir, pintarLista: lista.pintar });
  const parte = parteHoja(
    PARTES.celular,
    'celular',
    nodo('p', 'nota', suyo.texto),
    nota,
    usar,
    avisoCorto(),
    panel,
    lista.caja,
    renglon,
  );
  ponerCopia = ahora => {
    prendida = ahora;
    usar.disabled = !ahora;
    usar.title = ahora ? '' : NOTA_APAGADA;
    ponerOculto(nota, ahora);
    if (!ahora) cerrar();
    resumir();
  };
  ponerCopia(prendida);
  void lista.pintar();
  return parte;
}
