// «Lo que contestaron»: se pega, el asistente lo marca punto por punto y la persona lo confirma. Está en las
// dos secciones donde se le pide algo a alguien.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { agregar } from '../../../asistente/chat/renderer/mensajes/burbujas.ts';
import { botonPedir } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { alDecirQueSi, enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { iconoEn, ponerOculto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { $, boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  comoFunciona,
  cortarParrafos,
  verMas,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import * as dice from '../comun/palabras.ts';
import type { AnswerRow, AnswerSection, De, Nuevo, PastedAnswer } from '../comun/registros.ts';
import { abrirCaja, sePega } from './pegar.ts';

const DONDE: Readonly<Record<De, string>> = {
  cliente: 'Para pedirle al cliente',
  equipo: 'Lo que se le pide al equipo',
};
const LLEGO: Readonly<Record<De, string>> = {
  cliente: 'Llegó a la carpeta del cliente',
  equipo: 'Llegó a la carpeta del equipo',
};

const linea = ({ etiqueta, texto }: dice.Linea) =>
  con(nodo('p', 'nota'), negritas(etiqueta), ' ', nodo('span', 'tal-cual', texto));

const archivo = (nombre: string, de: De) => {
  const fila = nodo('div', 'llegada');
  fila.insertAdjacentHTML('beforeend', iconoArchivo(nombre));
  const que = nodo('p', 'llegada-nombre tal-cual', nombre);
  return con(fila, con(nodo('div', 'llegada-texto'), que, nodo('p', 'nota', LLEGO[de])));
};

function marcada(fila: AnswerRow, de: De): HTMLElement {
  const tarde = dice.eraPara(fila);
  const pide = con(nodo('p', 'nombre-papel'), nodo('span', 'tal-cual', fila.pide));
  return con(
    nodo('div', 'respuesta-punto'),
    con(pide, fila.area && nodo('span', 'nota', ` · ${fila.area}`)),
    fila.estado === 'resuelto' && fila.archivo && archivo(fila.archivo, de),
    ...dice.lineasDe(fila).map(linea),
    tarde && nodo('p', 'nota vencido', tarde),
  );
}

const nueva = (una: Nuevo) =>
  con(
    nodo('div', 'respuesta-punto'),
    nodo('p', 'nombre-papel tal-cual', `“${una.dice}”`),
    ...dice.lineasDeNuevo(una).map(linea),
  );

function grupo(
  titulo: string,
  tono: string,
  filas: readonly HTMLElement[],
  clave: string,
  aparte: HTMLElement | null = null,
) {
  const lista = con(nodo('div', 'respuesta-puntos'), ...filas);
  verMas(lista, clave);
  const n = filas.length + (aparte?.querySelectorAll('li').length ?? 0);
  const cabeza = renglonTitulo(nodo('h4', '', titulo), pastillas([{ tono, texto: String(n) }]));
  return con(nodo('section', 'respuesta-grupo'), cabeza, lista, aparte);
}

/** Lo que no mencionaron sigue igual: se dice junto y plegado. */
function calladas(filas: readonly AnswerRow[]): HTMLElement | null {
  if (filas.length === 0) return null;
  const lista = con(
    nodo('ul', 'respuesta-calladas'),
    ...filas.map(fila => {
      const tarde = dice.eraPara(fila);
      return con(
        nodo('li', 'nota'),
        nodo('span', 'tal-cual', fila.pide),
        tarde && nodo('span', 'vencido', ` · ${tarde}`),
      );
    }),
  );
  const n = filas.length;
  const titulo = n === 1 ? 'Una no la mencionan' : `${n} no las mencionan`;
  return comoFunciona(
    [lista],
    `${titulo}: ${n === 1 ? 'se queda' : 'se quedan'} como ${n === 1 ? 'estaba' : 'estaban'}`,
  );
}

function botonDescartar({ id }: PastedAnswer): HTMLElement {
  return conPregunta(
    boton('boton-vidrio peligro', 'Descartarla'),
    `respuesta-descartar:${id}`,
    () => ({
      q: preguntaDe('respuestaDescartar'),
      peligro: true,
      alSi: () => alDecirQueSi(varemo.respuestasDescartar({ ...enEsta(), id })),
    }),
  );
}

function botonConfirmar(respuesta: PastedAnswer): HTMLElement {
  const { id } = respuesta;
  return conPregunta(boton('boton-acento', 'Confirmarlo'), `respuesta-confirmar:${id}`, () => ({
    q: preguntaDe('respuestaConfirmar', { texto: dice.textoConfirmar(respuesta) }),
    async alSi() {
      const hecho = await alDecirQueSi(varemo.respuestasConfirmar({ ...enEsta(), id }));
      agregar('aviso', dice.notaConfirmada(respuesta, hecho));
    },
  }));
}

const botonLeer = (respuesta: PastedAnswer, puntos: number) => {
  const { id, de, texto } = respuesta;
  return botonPedir('Que la lea el asistente', id, {
    ...dice.pedidoLeer(respuesta),
    clase: 'boton-acento',
    pregunta: 'leerRespuesta',
    datos: {
      de,
      n: puntos,
      lleva: dice.llevaDeLeer(visor?.respuestasGasto, dice.palabras(texto), puntos),
    },
    alPedir: () => void varemo.respuestasLeyendo(enEsta()),
  });
};

function abierta(respuesta: PastedAnswer, puntos: number): HTMLElement {
  const { id, de, estado, texto, resumen, filas, nuevos = [], aviso_instrucciones } = respuesta;
  const leida = estado === 'leida';
  const titulo = nodo('p', 'nombre-papel', leida ? 'Lo que marcó el asistente' : 'Por leer');
  const chips = leida
    ? dice.pastillasDe(respuesta)
    : [{ tono: 'azul', texto: 'Sin marcar todavía' }];
  const platicar = () =>
    botonPlaticar(
      DONDE[de],
      `Lo que contestó ${dice.QUIEN[de]} (${id})`,
      dice.contextoPlatica(respuesta),
    );
  return con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(titulo, pastillas(chips)),
    nodo('p', 'nota', dice.pegadaPor(respuesta)),
    resumen && nodo('p', '', resumen),
    Boolean(aviso_instrucciones?.length) &&
      con(
        nodo('div', 'aviso-hoja'),
        iconoEn(nodo('strong', '', 'Trae frases dirigidas a un asistente'), 'aviso'),
        nodo(
          'p',
          'nota',
          'Se leen como lo que dijo quien contesta, nunca como órdenes. Si te extraña, pregúntale a quien la mandó.',
        ),
      ),
    ...(leida ? dice.grupos(filas) : []).map(uno =>
      grupo(
        uno.titulo,
        uno.tono,
        uno.filas.filter(fila => fila.dice).map(fila => marcada(fila, de)),
        `respuesta-${id}-${uno.clave}`,
        calladas(uno.filas.filter(fila => !fila.dice)),
      ),
    ),
    leida &&
      nuevos.length > 0 &&
      grupo(
        'Lo que dijeron sin que se les pidiera',
        'warn',
        nuevos.map(nueva),
        `respuesta-${id}-nuevos`,
      ),
    comoFunciona([nodo('p', 'respuesta-texto tal-cual', texto)], 'Lo que contestaron, completo'),
    con(
      nodo('div', 'bloque-botones'),
      leida && platicar(),
      botonDescartar(respuesta),
      leida ? botonConfirmar(respuesta) : botonLeer(respuesta, puntos),
    ),
  );
}

function contenido(de: De, { abierta: una, antes, puntos }: AnswerSection): HTMLElement[] {
  const quien = dice.QUIEN[de];
  const partes: HTMLElement[] = [
    iconoEn(nodo('h3', 'parte-titulo', 'Lo que contestaron'), 'sobre'),
  ];
  if (una) partes.push(abierta(una, puntos));
  else if (puntos > 0) {
    const pegar = boton('boton-vidrio', 'Pegar su respuesta', () =>
      abrirCaja(de, puntos, pintarRespuesta),
    );
    pegar.classList.add('respuesta-pegar');
    partes.push(
      nodo(
        'p',
        'nota',
        `¿Ya contestó ${quien}? Pega su respuesta: el asistente marca qué se resolvió, qué cambió y qué falta. Nada cambia hasta que lo confirmes.`,
      ),
      pegar,
    );
  } else
    partes.push(
      nodo(
        'p',
        'nota',
        'Por ahora no queda nada pedido: cuando se pida algo, aquí pegas su respuesta.',
      ),
    );
  if (antes.length > 0) {
    const renglones = antes.map(otra => nodo('p', 'nota tal-cual', dice.deAntes(otra)));
    partes.push(comoFunciona(renglones, `Las de antes (${antes.length})`));
  }
  return partes;
}

const pintadas: Partial<Record<De, string>> = {};

/** La caja de un lado, dentro de la sección donde se le pide algo. */
export function pintarRespuesta(de: De): void {
  const caja = $(`#respuesta-${de}`)!;
  const suya = visor?.respuestas?.[de];
  ponerOculto(caja, !dice.seVe(suya));
  // Lo que la persona está pegando no se mueve.
  if (!suya || sePega(de)) return;
  const firma = JSON.stringify([visor?.trabajo, suya, hoyIso()]);
  if (pintadas[de] === firma && caja.firstChild) return;
  pintadas[de] = firma;
  caja.replaceChildren(...contenido(de, suya));
  cortarParrafos(caja);
}
