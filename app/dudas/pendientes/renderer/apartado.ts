// Un documento que nadie usa porque le hablaba a un asistente: la persona lo abre y decide.

import { alDecirQueSi, enEsta } from '../../../cimientos/panel/renderer/en_esta.ts';
import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { campoTexto } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import { boton, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  conPregunta,
  preguntaConCampo,
  preguntaDe,
  preguntaPorque,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Pendiente } from '../comun/panel.ts';
import { abrirPendiente } from './hoja.ts';
import { correSola, yaSeVe } from './responder.ts';

/** Lo que ya decidió alguien más; lo último es lo que vio, que puede ser largo. */
export function seUsaEnOtra({ seUsaEnOtra: suyo }: Pendiente): HTMLElement | null {
  if (!suyo) return null;
  const { de, quien, razon } = suyo;
  const donde = de && de !== quien ? `en la compu de ${de}` : 'en su compu';
  const vio = razon ? ` Lo que vio: “${razon.replace(/[.\s]+$/, '')}”` : '';
  return nodo(
    'p',
    'nota nota-papel',
    `${quien} decidió ${donde} que se usa. Aquí sigue apartado hasta que lo abras y lo confirmes con “Se usa”.${vio}`,
  );
}

/**
 * Lo recomendado es no usarlo, si Varemo halló lo que trae; si sólo lo dice quien lo abrió, nada se recomienda. Usarlo pide lo que se
 * vio al abrirlo.
 */
export function botonesDeApartado(p: Pendiente, id: string): HTMLElement[] {
  const deQuienDecide = () => campoTexto('Quién lo decide', 'Quién lo decide', 120);
  async function resolver(en: ReturnType<typeof enEsta>, usa: boolean, razon = '') {
    const pedido = { ...en, id, pendiente: p.id, usa, razon };
    const { respuesta } = await alDecirQueSi(varemo.resolverApartado(pedido), 'anotar');
    almacen.setItem('varemo-quien', en.quien);
    if (respuesta) yaSeVe(en.trabajo, p.id, respuesta);
  }
  const clase = p.recomendacion ? 'boton-acento' : 'boton-vidrio';
  const noSeUsa = conPregunta(boton(clase, 'No se usa'), `apartado:${id}`, () => {
    const en = enEsta();
    const q = preguntaDe('apartadoNoSeUsa', { id: p.id, sola: correSola() })!;
    if (en.quien) return { q, alSi: () => resolver(en, false) };
    if (p.recomendacion) {
      abrirPendiente(p);
      return null;
    }
    const [botones, nombre] = [noSeUsa.parentElement!, deQuienDecide()];
    const quien = () => nombre.value.trim();
    preguntaConCampo(
      botones.parentElement,
      q,
      { elemento: nombre, falta: () => (quien() ? null : 'Escribe quién lo decide.') },
      () => resolver({ ...en, quien: quien() }, false),
      { reemplaza: botones },
    );
    return null;
  });
  const seUsa = boton('boton-vidrio', 'Se usa', () => {
    const en = enEsta();
    const botones = seUsa.parentElement!;
    // Su hoja sólo acepta lo recomendado, que es no usarlo: el nombre que falte se escribe aquí.
    const nombre = deQuienDecide();
    preguntaPorque(
      botones.parentElement,
      llaveDe('apartado', en.trabajo, p.id),
      'usarApartado',
      razon => resolver({ ...en, quien: en.quien || nombre.value.trim() }, true, razon),
      { reemplaza: botones, partes: en.quien ? [] : [nombre] },
    );
  });
  return [noSeUsa, seUsa];
}
