// «La copia para el socio», en «Tu cuenta»: el interruptor del despacho y el de cada auditoría de esta compu.

import { mensajeDeForma } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { traer } from '../../../cimientos/piezas/renderer/desplazar.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { enDosCuadros } from '../../../cimientos/piezas/renderer/pregunta/acomodo.ts';
import {
  noSePudo,
  preguntaDe,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { PARTES } from '../../../despacho/cuenta/comun/partes.ts';
import type { Cuenta } from '../../../despacho/cuenta/comun/vista.ts';
import { AVISO_COPIA, comoQuedo, type EstadoDeLaCopia, estadoCopia } from '../comun/estado.ts';
import type { MiAuditoria } from '../comun/puente.ts';
import { cambioLaCopia } from './cambio.ts';

const PARA_QUE =
  'Para que el titular y los socios vean, desde su compu, todas las auditorías, y cada encargado las que le tocan.';
const NO_SE_PUDO = 'No se pudo cambiar.';

type Decir = (frase: string, esError?: boolean) => void;

/** Cómo está la del despacho, que se cambia en la misma parte. */
let delDespachoPrendida = false;

/** Cambia hasta que se contesta su pregunta. Apagado dice por qué. */
function interruptor(
  rotulo: Node | string,
  { prendido, razon, alPicar }: { prendido: boolean; razon: string | null; alPicar: () => void },
): HTMLElement {
  const casilla = nodo('input');
  casilla.type = 'checkbox';
  casilla.setAttribute('role', 'switch');
  casilla.checked = prendido;
  casilla.disabled = razon !== null;
  casilla.addEventListener('click', clic => {
    clic.preventDefault();
    alPicar();
  });
  const caja = con(nodo('label'), casilla, rotulo);
  if (razon) caja.title = razon;
  return caja;
}

function delDespacho(caja: HTMLElement, suyo: EstadoDeLaCopia, vista: Cuenta, decir: Decir): void {
  const { estado, nota, prendida, seguro } = suyo;
  delDespachoPrendida = prendida;
  const pregunta = nodo('div', 'copia-seguro');
  const cambiar = async () => {
    const dicho = await varemo.cambiarCopia(!prendida).catch(() => null);
    if (!dicho || 'error' in dicho) throw noSePudo(dicho?.error || NO_SE_PUDO);
    const { copia } = dicho;
    decir(
      copia
        ? 'Listo: la copia está prendida. Cada compu manda la suya en unos minutos.'
        : 'Listo: la copia está apagada y se borró de la nube.',
    );
    const deHoy = { ...vista, copia: { ...vista.copia!, prendida: copia } };
    delDespacho(caja, estadoCopia(deHoy)!, deHoy, decir);
    cambioLaCopia(copia);
  };
  const suInterruptor = interruptor('Que se vean desde otras compus', {
    prendido: prendida,
    razon: nota,
    alPicar: () => {
      decir('');
      preguntaEn(pregunta, seguro, cambiar, { peligro: prendida });
    },
  });
  suInterruptor.classList.add('copia-interruptor');
  caja.replaceChildren();
  con(
    caja,
    suInterruptor,
    nodo('p', 'nota', estado),
    nota && nodo('p', 'nota chica', nota),
    pregunta,
  );
  resumenDeParte(caja.closest<Parte>('.parte-hoja')!, [
    prendida ? { texto: 'Prendida', tono: 'ok' } : { texto: 'Apagada', tono: '' },
  ]);
}

function deUna(una: MiAuditoria, razon: string | null, decir: Decir): HTMLElement {
  const { ejercicio, empresa, trabajo } = una;
  const fila = nodo('div', 'copia-mia');
  const pintar = (manda: boolean) => {
    const cambiar = async () => {
      const dicho = await varemo.mandarCopia(!manda, trabajo).catch(() => null);
      if (!dicho || 'error' in dicho) throw noSePudo(dicho?.error || NO_SE_PUDO);
      pintar(dicho.manda);
      decir(comoQuedo(empresa, dicho));
    };
    const rotulo = con(nodo('span'), talCual(`${empresa}, ${ejercicio}`));
    fila.replaceChildren(
      interruptor(rotulo, {
        prendido: manda,
        razon,
        alPicar: () => {
          const q = preguntaDe('mandarCopia', {
            empresa,
            si: !manda,
            apagada: !delDespachoPrendida,
          });
          preguntaEn(fila, q, cambiar, { peligro: manda });
        },
      }),
    );
  };
  pintar(una.manda);
  return fila;
}

async function lasDeAqui(caja: HTMLElement, suyo: EstadoDeLaCopia, decir: Decir): Promise<void> {
  const todas = await varemo.vistasMias().catch(() => []);
  const mias = todas.filter(({ prueba }) => !prueba);
  ponerOculto(caja, mias.length === 0);
  const { auditorias, nota, notaAuditorias } = suyo;
  const razon = auditorias ? null : (notaAuditorias ?? nota);
  caja.replaceChildren();
  con(
    caja,
    nodo('h4', '', 'Las auditorías de esta compu'),
    notaAuditorias && nodo('p', 'nota chica', notaAuditorias),
    ...mias.map(una => deUna(una, razon, decir)),
  );
}

export function bloqueCopia(vista: Cuenta): Parte | null {
  const suyo = estadoCopia(vista);
  if (!suyo) return null;
  const { decir, renglon } = mensajeDeForma();
  const delTodo = nodo('div', 'copia-despacho');
  const mias = nodo('div', 'copia-mias');
  mias.hidden = true;
  const parte = parteHoja(
    PARTES.copia,
    'copia',
    nodo('p', 'nota', PARA_QUE),
    delTodo,
    comoFunciona(AVISO_COPIA),
    mias,
    renglon,
  );
  const alDia: Decir = (frase, esError) => {
    if (frase !== renglon.textContent) ponerTexto(renglon, '');
    decir(frase, esError);
  };
  delDespacho(delTodo, suyo, vista, alDia);
  // Con muchas auditorías el renglón queda lejos de la que se picó, y dice si otra compu la sigue mandando.
  void lasDeAqui(mias, suyo, frase => {
    decir(frase);
    enDosCuadros(() => traer(renglon));
  });
  return parte;
}
