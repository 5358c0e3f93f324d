// La respuesta que falta confirmar: el asistente la lee y la persona la confirma, la platica o la descarta.

import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { chat } from '../../../asistente/chat/renderer/estado.ts';
import { agregar } from '../../../asistente/chat/renderer/mensajes/burbujas.ts';
import { botonPedir, pedidosTarjeta } from '../../../asistente/chat/renderer/pedidos/pedir.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { alDecirQueSi, enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { iconoEn, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { loQueSeAcepta } from '../../../cimientos/texto/comun/aceptar.ts';
import { yaQuedo as quedoElCorreo } from '../../cliente/renderer/quedo.ts';
import * as dice from '../comun/palabras.ts';
import type { De, PastedAnswer } from '../comun/registros.ts';
import { loMarcado } from './marcado.ts';
import { yaQuedo } from './quedo.ts';

const DONDE: Readonly<Record<De, string>> = {
  cliente: 'Para pedirle al cliente',
  equipo: 'Lo que se le pide al equipo',
};

/** Las que el asistente acaba de leer, mientras el panel trae lo que marcó. */
const porLlegar = new Set<string>();
const suLlave = (id: string) => `${visor?.trabajo}|${id}`;
const MIENTRAS_LLEGA = 10_000;

/** Ya se le pidió al asistente, y lo que marque todavía no está aquí: la lee, o acaba de leerla. */
export const comoSeLee = (id: string): 'leyendo' | 'leida' | null =>
  pedidosTarjeta.has(id) ? 'leyendo' : porLlegar.has(suLlave(id)) ? 'leida' : null;

/** Acabó de leerla; `siNoLlega`, si en un rato no hay nada que enseñar. */
export function acaboDeLeer(id: string, siNoLlega: () => void): void {
  const llave = suLlave(id);
  porLlegar.add(llave);
  setTimeout(() => {
    porLlegar.delete(llave);
    siNoLlega();
  }, MIENTRAS_LLEGA);
}

function botonDescartar(respuesta: PastedAnswer): HTMLElement {
  const { id, de } = respuesta;
  return conPregunta(
    boton('boton-vidrio peligro', 'Descartarla'),
    `respuesta-descartar:${id}`,
    () => {
      const en = enEsta();
      return {
        q: preguntaDe('respuestaDescartar'),
        peligro: true,
        async alSi() {
          await alDecirQueSi(varemo.respuestasDescartar({ ...en, id }));
          const descartada = { quien: en.quien, fecha: new Date().toISOString() };
          const deAntes = { ...respuesta, estado: 'descartada', descartada } as const;
          yaQuedo(en.trabajo, de, { abierta: null, deAntes });
        },
      };
    },
  );
}

/** De cada una, lo que se leía al picar «Confirmarlo»: si el asistente la marca otra vez, ya no es eso. */
const leidas = new Map<string, string | undefined>();

function botonConfirmar(respuesta: PastedAnswer): HTMLElement {
  const { id, de, huella } = respuesta;
  const confirmar = boton('boton-acento', 'Confirmarlo', () => void leidas.set(id, huella));
  return conPregunta(confirmar, `respuesta-confirmar:${id}`, () => {
    const en = enEsta();
    return {
      q: preguntaDe('respuestaConfirmar', { texto: dice.textoConfirmar(respuesta) }),
      async alSi() {
        const vio = leidas.get(id);
        // Si se marcó otra vez, el plugin lo dice; quien la vuelve a confirmar ya leyó la de ahora.
        leidas.set(id, huella);
        const dicho = await alDecirQueSi(varemo.respuestasConfirmar({ ...en, id, vio }));
        const { correo, ...hecho } = dicho;
        if (correo) quedoElCorreo(en.trabajo, correo);
        const confirmada = { quien: en.quien, fecha: new Date().toISOString(), hecho };
        const deAntes = { ...respuesta, estado: 'confirmada', confirmada } as const;
        yaQuedo(en.trabajo, de, { abierta: null, deAntes });
        if (chat.auditoria === en.trabajo) agregar('aviso', dice.notaConfirmada(respuesta, hecho));
      },
    };
  });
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
    alPedir: trabajo => void varemo.respuestasLeyendo({ trabajo }),
  });
};

export function respuestaAbierta(respuesta: PastedAnswer, puntos: number): HTMLElement {
  const { id, de, estado, texto, resumen, aviso_instrucciones } = respuesta;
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
    nodo(
      'p',
      'nota',
      leida ? dice.pegadaPor(respuesta) : dice.porLeer(respuesta, comoSeLee(id) !== null),
    ),
    resumen && con(nodo('p', 'respuesta-resumen'), loQueSeAcepta(resumen)),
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
    ...(leida ? loMarcado(respuesta) : []),
    comoFunciona([nodo('p', 'respuesta-texto tal-cual', texto)], 'Lo que contestaron, completo'),
    con(
      nodo('div', 'bloque-botones'),
      leida && platicar(),
      botonDescartar(respuesta),
      // Lo que se confirma cambia los papeles: con el legajo cerrado sólo se puede platicar o descartar.
      leida && !yaCerrada() && botonConfirmar(respuesta),
      !leida && comoSeLee(id) !== 'leida' && botonLeer(respuesta, puntos),
    ),
  );
}
