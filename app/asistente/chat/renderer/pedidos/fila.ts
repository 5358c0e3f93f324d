// Los botones del panel que piden trabajo largo. Mientras el asistente trabaja no lo interrumpen:
// ofrecen quedarse en fila, de un solo lugar, y salen solos al acabar el turno.

import { soloVer } from '../../../../cimientos/panel/renderer/copia.ts';
import { abierta, visor } from '../../../../cimientos/panel/renderer/visor.ts';
import { apagar } from '../../../../cimientos/piezas/renderer/botones/apagar.ts';
import {
  abrirGlobo,
  cerrarGloboDe,
  refrescarGlobo,
} from '../../../../cimientos/piezas/renderer/botones/globo.ts';
import type { ConGlobo, Globo } from '../../../../cimientos/piezas/renderer/botones/que_dice.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import {
  conPregunta,
  preguntaDe,
  preguntar,
} from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pregunta } from '../../../../cimientos/preguntas/comun/pregunta.ts';
import type { Trabajo } from '../../../../cimientos/puente/comun/tabla.ts';
import { razonOcupado, TRABAJANDO } from '../../comun/enfila.ts';
import { type Enviada, enviar } from '../envio/enviar.ts';
import { yaEspera } from '../envio/espera.ts';
import { alCambiarChat, alReiniciar, chat, conectado } from '../estado.ts';
import { deSuAno, vecinosDelChat } from '../vecinos.ts';
import { marcarPedidos, pedidosTarjeta, pedir, seAcepta, siSale } from './pedir.ts';

interface Pide {
  boton: string;
  rotulo: string;
  titulo: string;
  enFila: string;
  esperando: string;
  pregunta: 'revisarNuevo' | 'prepararAuditoria' | 'decidirVisitas' | 'cerrarPreparacion';
  /** Dónde pregunta; sin esto, en su globo. */
  lugar?: string;
  texto: string;
  visible: string;
  loNuevo?: 'copiar' | 'revisar';
}

const PIDE = {
  revisar: {
    boton: '#revisar-nuevo',
    rotulo: 'Revisar lo nuevo',
    titulo: 'Revisar lo nuevo',
    enFila: 'Lo reviso al terminar',
    esperando: 'Revisión en fila',
    pregunta: 'revisarNuevo',
    texto:
      'Revisa lo nuevo (la rutina del día): baja lo que llegó a las carpetas, pasa por el portero lo del equipo, pon al día los mapas y el anclaje, y dime qué llegó, qué papeles están listos y qué falta pedir.',
    visible: 'Revisa lo nuevo y dime qué llegó, qué papeles están listos y qué falta pedir.',
    loNuevo: 'revisar',
  },
  preparar: {
    boton: '#preparar-auditoria',
    rotulo: 'Preparar la auditoría',
    titulo: 'Preparar la auditoría',
    enFila: 'La preparo al terminar',
    esperando: 'Preparación en fila',
    pregunta: 'prepararAuditoria',
    lugar: '#visor-preparar',
    texto:
      'Prepara la auditoría (apartado J): revisa el legajo y las carpetas, propónme los rubros y arma la ficha de la empresa y el anclaje del ejercicio. Pregúntame sólo lo que falte y lleva la preparación en el avance.',
    visible: 'Prepara la auditoría.',
    // La primera copia pudo fallar, y su aviso ya no se ve.
    loNuevo: 'copiar',
  },
  visitas: {
    boton: '#firmar-visitas',
    rotulo: 'Decidir las visitas',
    titulo: 'Decidir las visitas',
    enFila: 'Las decido al terminar',
    esperando: 'Visitas en fila',
    pregunta: 'decidirVisitas',
    lugar: '#firmar-sin-visitas',
    texto:
      'Las visitas de la auditoría todavía no están decididas. Si la auditoría no está preparada, prepárala (apartado J); si ya lo está, recomiéndame el periodo de la visita preliminar y el de la final, como al prepararla («El periodo de la auditoría», apartado J), y pregúntamelo.',
    visible: 'Decide las visitas de la auditoría.',
  },
  cerrar: {
    boton: '#cerrar-preparacion',
    rotulo: 'Cerrarla con el asistente',
    titulo: 'Cerrar la preparación',
    enFila: 'La cierro al terminar',
    esperando: 'Cierre en fila',
    pregunta: 'cerrarPreparacion',
    lugar: '#aviso-preparacion .aviso-cuerpo',
    texto:
      'Revisa qué falta para dejar lista la preparación de la auditoría y ciérrala si ya no falta nada importante; lo que dependa de mí, pregúntamelo.',
    visible: 'Cierra la preparación de la auditoría.',
  },
} as const satisfies Record<string, Pide>;

export type ClaveDePide = keyof typeof PIDE;

/** Lo que recibe el asistente y lo que enseña la burbuja, para quien pide lo mismo sin el botón. */
export function loQuePide(clave: ClaveDePide): Pick<Pide, 'texto' | 'visible' | 'loNuevo'> {
  const { texto, visible, loNuevo }: Pide = PIDE[clave];
  return { texto, visible, ...(loNuevo && { loNuevo }) };
}

const TODAS = Object.entries(PIDE) as [ClaveDePide, Pide][];

let enFila: ClaveDePide | null = null;

export const laDeLaFila = (): ClaveDePide | null => enFila;
export const tituloDeLaFila = (): string => (enFila ? PIDE[enFila].titulo : '');

const alPedir: Partial<Record<ClaveDePide, (en: Trabajo) => void>> = {
  // La tarjeta del calendario pide lo mismo con la misma clave.
  visitas: en => marcarPedidos(en, ['visitas']),
};

/** Lo que otro tema hace cuando uno de estos botones ya pidió lo suyo. */
export function alPedirDelPanel(clave: ClaveDePide, f: (en: Trabajo) => void): void {
  alPedir[clave] = f;
}

function rotular(boton: HTMLElement, texto: string): void {
  // Con icono, sólo cambia su palabra.
  const palabra = [...boton.childNodes].find(hijo => hijo instanceof Text && hijo.data.trim());
  if (palabra) {
    if (palabra.textContent !== texto) palabra.textContent = texto;
  } else ponerTexto(boton, texto);
}

const queHace = (pide: Pide) => pregunta(pide.pregunta)?.texto ?? '';

const EN_FILA = 'En fila: se manda en cuanto el asistente termine, sin interrumpirlo.';

/** El globo del botón que está en fila. */
function globoEnFila(boton: ConGlobo, { titulo, ...pide }: Pide): Globo {
  const quitar = pregunta('pedido')!;
  return {
    titulo,
    que: queHace({ titulo, ...pide }),
    vivo: true,
    estado: EN_FILA,
    botones: [
      [
        'Quitar de la fila',
        'peligro',
        () =>
          abrirGlobo(boton, {
            titulo: quitar.pregunta,
            que: quitar.texto,
            vivo: true,
            seQueda: true,
            estado: 'En fila: se manda en cuanto el asistente termine.',
            botones: [
              ['Cancelar', null, pintarPide],
              [quitar.boton, 'peligro', quitarDeFila],
            ],
          }),
      ],
    ],
  };
}

function pintarUno(clave: ClaveDePide, pide: Pide, razon: string | null): void {
  const boton = $<HTMLButtonElement & ConGlobo>(pide.boton);
  if (!boton) return;
  const { titulo } = pide;
  const espera = clave === enFila;
  // Se puso en fila antes de ir a otra auditoría y volver: pedirlo otra vez lo haría dos veces.
  const enElChat = yaEspera(pide.visible, deSuAno(chat.auditoria));
  // O se pidió desde su tarjeta, que pide lo mismo.
  const pedida = pedidosTarjeta.has(clave) && !enElChat;
  rotular(boton, pedida ? 'Pedido' : espera || enElChat ? pide.esperando : pide.rotulo);
  boton.disabled = pedida;
  const noLeToca = vecinosDelChat.noLeToca?.(clave);
  if (noLeToca) {
    apagar(boton, { titulo, estado: noLeToca });
  } else if (pedida) {
    apagar(boton);
  } else if (espera) {
    apagar(boton);
    boton.globo = globoEnFila(boton, pide);
    boton.title = `${titulo}: en fila`;
  } else if (enElChat) {
    apagar(boton, {
      titulo,
      que: queHace(pide),
      vivo: true,
      estado: EN_FILA,
      nota: 'Si ya no lo quieres, quítalo en el chat.',
    });
  } else if (razon) {
    apagar(boton, {
      titulo,
      que: queHace(pide),
      estado: razon,
      ...(razon === TRABAJANDO && {
        vivo: true,
        nota: 'Si lo pones en fila, se manda en cuanto termine, sin interrumpirlo.',
        botones: [
          ['Ahora no', null],
          [pide.enFila, true, () => ponerEnFila(clave)],
        ],
      }),
    });
  } else {
    apagar(boton);
    boton.title = queHace(pide);
  }
}

export function pintarPide(): void {
  const razon = razonOcupado({ conectado: conectado(), ocupado: chat.ocupado });
  for (const [clave, pide] of TODAS) pintarUno(clave, pide, razon);
  refrescarGlobo();
}

export function ponerEnFila(clave: ClaveDePide): void {
  enFila = clave;
  pintarPide();
}

/** Contesta lo que estaba en fila. Lo que se preguntaba de él ya no tiene caso. */
function vaciarFila(): ClaveDePide | null {
  const clave = enFila;
  enFila = null;
  const boton = clave && $<ConGlobo>(PIDE[clave].boton);
  if (boton) cerrarGloboDe(boton);
  return clave;
}

export function quitarDeFila(): void {
  vaciarFila();
  pintarPide();
}

function pedirDelPanel(clave: ClaveDePide, en: Trabajo | null): Enviada | null {
  const { texto, visible, loNuevo } = loQuePide(clave);
  const enviada = pedir(texto, { en, visible, loNuevo });
  if (enviada && en) siSale(enviada, () => alPedir[clave]?.(en));
  return enviada;
}

/** El turno acabó y el asistente está libre: sale lo que estaba en fila. */
export function mandarFila(): void {
  const clave = vaciarFila();
  if (clave) pedirDelPanel(clave, chat.auditoria);
  pintarPide();
}

/** La persona se va a otra: lo que estaba en fila espera allá a que su asistente termine, como lo que se le escribe. */
export function dejarFila(): void {
  const [clave, en] = [enFila, chat.auditoria];
  quitarDeFila();
  if (!clave || pedidosTarjeta.has(clave) || !en || !chat.ocupado || chat.deteniendo) return;
  const { texto, visible, loNuevo } = loQuePide(clave);
  const enviada = enviar(texto, visible, [], {
    decidir: true,
    alFinal: true,
    loNuevo,
    nota: deSuAno(en),
  });
  siSale(enviada, () => alPedir[clave]?.(en));
  pintarPide();
}

/** Lo que está en fila sigue teniendo sentido: su botón, o el aviso plegado que lo guarda, se ve. */
export function aplicaAun(): boolean {
  // Mientras, se pidió desde su tarjeta.
  if (enFila && pedidosTarjeta.has(enFila)) return false;
  // Su sección sólo se pinta mientras está abierta.
  if (enFila === 'visitas') return Boolean(abierta?.cobertura?.sinVisitas);
  // Con la copia de otra a la vista, los botones son de ella.
  if (enFila && soloVer) return true;
  const boton = enFila && $(PIDE[enFila].boton);
  if (!boton) return false;
  const plegado = boton.closest('.aviso-cuerpo[hidden]');
  const aLaVista = plegado?.parentElement ?? boton;
  return aLaVista.isConnected && !aLaVista.closest('[hidden]');
}

function montar(clave: ClaveDePide, pide: Pide): void {
  const boton = $(pide.boton);
  if (!boton) return;
  conPregunta(boton, `pide:${clave}`, () => {
    const en = visor?.trabajo ?? chat.auditoria;
    return {
      cont: pide.lugar ? $(pide.lugar) : null,
      reemplaza: boton,
      q: preguntaDe(pide.pregunta, {
        visible: pide.visible,
        lleva: vecinosDelChat.loQueLleva?.(clave) ?? null,
      }),
      alSi() {
        // Empezó a trabajar mientras se preguntaba: se queda en fila, como ofrece el botón apagado.
        const razon = razonOcupado({ conectado: conectado(), ocupado: chat.ocupado });
        if (razon === TRABAJANDO && en === chat.auditoria) ponerEnFila(clave);
        else return seAcepta(pedirDelPanel(clave, en));
        return true;
      },
    };
  });
  boton.onclick = clic => {
    clic.preventDefault();
    if (clave === enFila) abrirGlobo(boton);
    else preguntar(boton);
  };
}

export function iniciarPide(): void {
  for (const [clave, pide] of TODAS) montar(clave, pide);
  alCambiarChat(pintarPide);
  alReiniciar(quitarDeFila);
  pintarPide();
}
