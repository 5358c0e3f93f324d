// Lo que se puede hacer con un papel en la copia de su auditoría: leerlo, pedírselo a su compu, revisarlo.
import {
  faltaQueEscojan,
  leTocaAprobar,
  type Papel,
} from '../../../cimientos/panel/comun/avance.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { firmaEsta } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { noSeAbrio } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { boton, parrafoConEtiqueta } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { VecinosDeLosPapeles } from '../../../papeles/lista/renderer/vecinos.ts';
import { aprobacionDe, copiaALaVista, pidioCambio } from '../../decisiones/renderer/mias.ts';
import {
  abrirAprobarDistancia,
  anotarAbierta,
  comoSeAbre,
} from '../../decisiones/renderer/revisar.ts';
import {
  type Control,
  controlDe,
  entregaVista,
  pedidoDe,
  sinCopiaDelPapel,
} from '../comun/control.ts';
import { conSuCompu } from '../comun/donde.ts';
import type { EntregaDeCopia, PapelDeCopia } from '../comun/registros.ts';
import { abrirCopiaPapel } from './abrir_copia.ts';
import { botonLeer } from './leer_nota.ts';
import { chipDecision, chipPedido } from './pastilla.ts';
import { copiasVistas, pedidosVista, ponerPedidos } from './pedidos.ts';
import { botonPedirAlAsistente, botonPedirHacer, notaDeLoPedido } from './pedir.ts';
import { type Partes, viva } from './viva.ts';

const NO_SE_PIDIO = 'No se pudo pedir su copia; intenta otra vez.';

/** La última copia que no se pudo pedir. */
let errorVista: { papel: string; texto: string } | null = null;

/** El índice de dos copias puede usar el mismo número. */
const llaveDe = ({ id, compu }: Pick<EntregaDeCopia, 'id' | 'compu'>) =>
  `${copiaALaVista()?.empresa}:${compu}:${id}`;

const nota = (texto: string, tono: 'warn' | 'rojo' | '' = '') =>
  parrafoConEtiqueta(`nota-papel copia-nota ${tono}`.trim(), texto);

function sabeDe(papel: Papel) {
  if (!soloVer) return null;
  const entrada = entregaVista(papel, soloVer);
  if (!entrada) return null;
  const suyo = pedidoDe(pedidosVista, entrada, soloVer, papel);
  return {
    entrada,
    ...suyo,
    decision: aprobacionDe(papel),
    abierta: suyo.pedido !== null && copiasVistas.has(suyo.pedido.id),
    leToca: leTocaAprobar(papel, firmaEsta()) && !faltaQueEscojan(papel),
    error: errorVista?.papel === llaveDe(entrada) ? errorVista.texto : null,
  };
}

async function pedir(
  { id, compu, archivo }: EntregaDeCopia,
  copia: ReturnType<typeof copiaALaVista>,
) {
  if (!copia) return;
  errorVista = null;
  const cual = llaveDe({ id, compu });
  const { empresa, ejercicio } = copia;
  const pedido = {
    copia: { empresa, ejercicio, compu: copia.compu },
    compu: compu || copia.compu,
    papel: id,
    archivo,
  };
  const dicho = await varemo.pedirPapel(pedido);
  if ('error' in dicho) errorVista = { papel: cual, texto: dicho.error || NO_SE_PIDIO };
  ponerPedidos('pedidos' in dicho ? dicho.pedidos : pedidosVista);
}

/** La de una nota puede ser otra desde que se pintó su renglón: se ve igual, y no se hace otra vez. */
const laDeHoy = (papel: Papel, entrada: EntregaDeCopia): EntregaDeCopia =>
  (entrada.nota && sabeDe(papel)?.entrada) || entrada;

function botonDe(
  papel: Papel,
  { boton: dice }: Control,
  entrada: EntregaDeCopia,
  /** El mismo papel sale en varias: la pregunta se abre en la que se picó. */
  lista: string,
): HTMLElement | null {
  if (!dice) return null;
  const { que, texto, titulo } = dice;
  if (que === 'leer')
    return botonLeer(entrada.nota!, entrada.carpeta, () => anotarAbierta(laDeHoy(papel, entrada)));
  const suyo = boton(que === 'abrir' ? 'boton-acento ver' : 'boton-vidrio ver', texto);
  suyo.title = titulo;
  if (que === 'abrir') {
    suyo.addEventListener('click', () => {
      const pedido = sabeDe(papel)?.pedido;
      if (pedido) void abrirCopiaPapel(pedido);
    });
    return suyo;
  }
  return conPregunta(suyo, `vista:${lista}:${llaveDe(entrada)}`, () => {
    const copia = copiaALaVista();
    return { q: preguntaDe('pedirPapel'), reemplaza: suyo, alSi: () => pedir(entrada, copia) };
  });
}

/** Se aprueba, o se le pide un cambio. `pedido`: con el que llegó su copia; el que es una nota viene en la que se ve. */
function botonRevisar(papel: Papel, entrada: EntregaDeCopia, pedido?: string): HTMLElement {
  const suyo = boton('boton-acento a-distancia', 'Revisar', async () => {
    const hoy = laDeHoy(papel, entrada);
    const error = await abrirAprobarDistancia(papel, hoy, comoSeAbre(hoy, pedido));
    if (error) noSeAbrio(suyo, error);
  });
  return suyo;
}

/** Lo suyo de la copia: leerlo, pedirlo, abrir lo que llegó. Vacío si su archivo no viene. */
function deSuArchivo(papel: Papel, deApoyo: boolean | undefined, lista: string): Partes | null {
  const sabe = sabeDe(papel);
  if (!sabe || !soloVer) return null;
  const suCompu = conSuCompu(soloVer, sabe.entrada.compu);
  const control = controlDe(sabe, suCompu);
  const { decision, espera, nota: dice, revisar } = control;
  const abrir = botonDe(papel, control, sabe.entrada, lista);
  if (revisar || deApoyo) abrir?.classList.replace('boton-acento', 'boton-vidrio');
  return {
    dice: [
      dice && nota(dice.texto, dice.tono),
      !decision && pidioCambio(papel) && nota('Ya pediste un cambio en él.'),
    ],
    hace: [
      decision && chipDecision(decision),
      espera && chipPedido(espera),
      abrir,
      revisar && botonRevisar(papel, sabe.entrada, sabe.pedido?.id),
    ],
  };
}

type Como = Parameters<VecinosDeLosPapeles['enLaCopia']>[1];

/** El aprobado, en el legajo del despacho. */
function botonLegajoVista(papel: Papel): HTMLElement | null {
  const liga = soloVer && papel.estado === 'revisado' && entregaVista(papel, soloVer)?.legajo;
  if (!liga) return null;
  const suyo = boton('boton-vidrio ver', 'Ver en el legajo', async () => {
    const dicho = await varemo
      .abrirLigaDeFuente(liga)
      .catch(() => ({ error: 'No se pudo abrir tu navegador.' }));
    if (dicho.error) noSeAbrio(suyo, dicho.error);
  });
  return suyo;
}

const sinArchivo = ({ enCompu, estado }: PapelDeCopia): HTMLElement | null => {
  // También si la copia de esa compu no está.
  const dice = soloVer && sinCopiaDelPapel(estado, enCompu ?? soloVer);
  return dice ? nota(dice) : null;
};

function partesDe(papel: PapelDeCopia, { entero, deApoyo }: Como): Partes {
  const suyo = deSuArchivo(papel, deApoyo, entero ? 'rubro' : 'lista');
  if (!entero) {
    const pide = botonPedirAlAsistente(papel);
    return {
      dice: [pide?.dice, ...(suyo?.dice ?? [!pide && sinArchivo(papel)])],
      hace: [pide?.hace, ...(suyo?.hace ?? [])],
    };
  }
  const hacer = botonPedirHacer(papel);
  const { enCompu, nota: propia } = papel;
  return {
    dice: [
      hacer?.dice,
      notaDeLoPedido(papel),
      ...(suyo?.dice ?? [!propia && sinArchivo(papel)]),
      enCompu?.otra && nota(`Está en ${enCompu.quien}.`),
    ],
    hace: [...(hacer?.hace ?? []), ...(suyo?.hace ?? []), botonLegajoVista(papel)],
  };
}

export const enLaCopia = (papel: Papel, como: Como) =>
  viva(como.entero ? 'papel-derecha' : 'botones-tarjeta', () => partesDe(papel, como));
