// La pastilla de la barra: por dónde va la copia de la carpeta del cliente, en cualquier pantalla.
import { fijarCopiaInicial } from '../../../asistente/chat/comun/enfila.ts';
import { avisarCambio, chat } from '../../../asistente/chat/renderer/estado.ts';
import { ROLES } from '../../../cimientos/nucleo/comun/alta.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import {
  abrirGlobo,
  cerrarGloboDe,
  refrescarGlobo,
} from '../../../cimientos/piezas/renderer/botones/globo.ts';
import type { ConGlobo, Globo } from '../../../cimientos/piezas/renderer/botones/que_dice.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { carpetaDe, type Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { enCualAno, ultimaLista } from '../../lista/renderer/lista.ts';
import { textoAvance, textoFalta } from '../comun/avance.ts';
import {
  type CopiaDeFondo,
  copiando,
  DE_ROL,
  EN_FILA,
  noSeTermino,
  textoArriba,
  textoEspera,
  tieneOtraDelante,
} from '../comun/fondo.ts';
import { copiaDe, copiaEnVista, olvidar, porSegundo, todas } from './estado.ts';
import { quedoSinArrancar, soltarPedidosDe } from './pedidos.ts';
import { enPreparacion } from './preparar.ts';

const NO_SE_PUDO = 'No se pudo copiar esta carpeta: intenta otra vez.';
const A_SALVO = 'Lo que sí se copió quedó a salvo: al volver a copiar sigue donde se quedó.';
const NO_ARRANCA = 'Lo que dejaste pedido ya no arranca solo: pídelo otra vez.';
const SIGUE = 'No salgas de Varemo: si sales, al volver a abrirlo sigue donde se quedó.';

const pastilla = () => $<ConGlobo>('#aviso-copia')!;
let deCual: Pick<CopiaDeFondo, 'trabajo' | 'rol'> | null = null;

/** Su carpeta se queda con el nombre que la empresa tenía al darla de alta. Puede ser otro año de la que se ve. */
function nombreDe(trabajo: Trabajo): string {
  const esa = ultimaLista.auditorias.find(una => carpetaDe(una.trabajo) === carpetaDe(trabajo));
  return esa
    ? [citado(esa.empresa), enCualAno(trabajo)].filter(Boolean).join(' ')
    : 'otra auditoría';
}

/** Mientras se preparan sus carpetas, la nueva: todavía no se entra a ella. Con la copia de otra a la vista, ninguna. */
const enPantalla = () => enPreparacion() ?? (soloVer ? null : chat.auditoria);

/** La de la auditoría en pantalla va antes que las demás. */
function porEnsenar(): CopiaDeFondo | null {
  const conocidas = todas();
  const suyas = ROLES.map(rol => copiaDe(enPantalla(), rol));
  return (
    suyas.find(una => una) ??
    conocidas.find(({ estado }) => estado === 'copiando') ??
    conocidas.find(({ estado }) => estado === 'en_fila') ??
    null
  );
}

function globoDe(copia: CopiaDeFondo | null): Globo {
  const titulo = `Copiando ${DE_ROL[copia?.rol ?? 'cliente']}`;
  if (!copia) return { titulo, estado: 'Ya terminó.' };
  const { trabajo, rol } = copia;
  if (copia.estado === 'fallo') {
    const sinArrancar = rol === 'cliente' && quedoSinArrancar(trabajo);
    const yaLoLeyo = () => sinArrancar && soltarPedidosDe(trabajo);
    return {
      titulo: noSeTermino(rol),
      que: copia.error || NO_SE_PUDO,
      nota: sinArrancar ? `${A_SALVO} ${NO_ARRANCA}` : A_SALVO,
      botones: [
        [
          'Entendido',
          false,
          () => {
            yaLoLeyo();
            olvidar(trabajo, rol);
            pintarPastilla();
          },
        ],
        [
          'Volver a copiar',
          true,
          () => {
            yaLoLeyo();
            return varemo.copiarDeFondo(rol, trabajo);
          },
        ],
      ],
    };
  }
  // De una se pueden haber cortado varias. Mientras ésta espera, las demás quizá van antes.
  const esperan = todas().filter(una => una.estado === 'en_fila' && copia.estado === 'copiando');
  const enFila = new Set(esperan.map(una => una.trabajo));
  enFila.delete(trabajo);
  const siguen =
    enFila.size === 1
      ? 'Después sigue la de otra auditoría.'
      : enFila.size > 1 && `Después siguen las de otras ${enFila.size} auditorías.`;
  const falta = textoFalta(copia, porSegundo());
  return {
    titulo,
    vivo: true,
    estado: textoAvance(copia) ?? (tieneOtraDelante(copia, todas()) ? EN_FILA : 'Está por empezar'),
    que:
      trabajo === enPantalla()
        ? rol === 'cliente'
          ? 'Ya puedes trabajar en lo demás. Lo que necesita esta carpeta lo dice en su lugar y arranca solo al terminar.'
          : 'Puedes seguir trabajando.'
        : `Es la de ${nombreDe(trabajo)}. Sigue sola aunque trabajes en otra auditoría.`,
    nota: [falta && `${falta}.`, siguen, SIGUE].filter(Boolean).join(' '),
  };
}

/** Lo que espera a la copia se apaga, o se vuelve a prender; mientras espera sólo cambia su globo. */
function fijarEspera(): void {
  const esperaba = esperando;
  const razon = textoEspera(copiaEnVista(), todas());
  esperando = razon !== null;
  fijarCopiaInicial(razon);
  if (esperaba !== esperando) avisarCambio();
}
let esperando = false;

export function pintarPastilla(): void {
  const copia = porEnsenar();
  fijarEspera();
  const boton = pastilla();
  deCual = copia;
  ponerOculto(boton, copia === null);
  if (!copia) {
    boton.globo = null;
    cerrarGloboDe(boton);
    return;
  }
  boton.classList.toggle('fallo', !copiando(copia));
  ponerTexto($('#aviso-copia-texto')!, textoArriba(copia) ?? noSeTermino(copia.rol));
  boton.globo = globoDe(copia);
  refrescarGlobo();
}

export function iniciarPastilla(): void {
  pastilla().addEventListener('click', () => {
    if (deCual) abrirGlobo(pastilla(), globoDe(copiaDe(deCual.trabajo, deCual.rol)));
  });
}
