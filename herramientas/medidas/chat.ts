// El chat de una plática de 5,000 mensajes: cuánto tarda en verse al abrirla, y si la persona puede
// escribir sin atrasos mientras el asistente contesta.
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  abrirChat,
  type ChatDePrueba,
  SESION_NUEVA,
} from '../../app/asistente/chat/renderer/de-prueba.ts';
import { leer, ruta, traer } from '../../app/asistente/sesiones/principal/mensajes/guardado.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import type { Medida } from '../medida.ts';

const MENSAJES = 5000;
/** Cuenta la mejor: lo que tarda de más una vuelta es de la compu. */
const VUELTAS = 5;
const LETRAS = 30;
const CUADRO = 1000 / 60;

const RESPUESTAS = [
  'La conciliación de **Caja y bancos** cuadra con el mayor. Queda un cheque en tránsito del 30 de diciembre, cobrado el 4 de enero.',
  'Faltan:\n\n- la balanza de diciembre\n- los estados de cuenta de *Banco Dos*\n- el contrato de arrendamiento',
  '| Cuenta | Libros | Banco |\n| --- | --- | --- |\n| Banco Uno 4521 | 184,250.00 | 184,250.00 |\n| Banco Dos 0098 | 52,310.40 | 51,110.40 |',
  'Listo: dejé el papel en “Bancos 2025.xlsx”.',
];

const platica = Array.from({ length: MENSAJES }, (_, i) => ({
  t: new Date(Date.now() - (MENSAJES - i) * 300_000).toISOString(),
  quien: i % 2 ? 'asistente' : 'persona',
  texto: i % 2 ? RESPUESTAS[(i >> 1) % RESPUESTAS.length] : `¿Cómo va el papel ${i}?`,
}));

/** Una respuesta de 200 KB. */
const ENORME = `${RESPUESTAS.join('\n\n')}\n\n`.repeat(400);

const GUION = `
  import { pintarConversacion } from './asistente/chat/renderer/mensajes/historia.ts';
  import { respuesta } from './asistente/chat/renderer/mensajes/respuesta.ts';
  import { reiniciarChat } from './asistente/chat/renderer/platica/restaurar.ts';
  const esperar = ms => new Promise(listo => setTimeout(listo, ms));
  // Lo que corre después de un cuadro corre con él ya pintado.
  const pintado = () => new Promise(listo => requestAnimationFrame(() => setTimeout(listo)));
  const mensajes = $('#mensajes');
  const tardanzas = [];
  let tecla = 0;
  addEventListener('keydown', e => { tecla = e.timeStamp; }, true);
  // Lo que ocupa a la página entre la tecla y su letra; esperar al cuadro no es trabajo suyo.
  $('#entrada-chat').addEventListener('input', () => {
    const antes = performance.now() - tecla;
    requestAnimationFrame(() => {
      const desde = performance.now();
      setTimeout(() => tardanzas.push(antes + performance.now() - desde));
    });
  });
  const paso = name => ({ type: 'assistant', message: { content: [{ type: 'tool_use', name }] } });
  const trozo = text => ({
    type: 'stream_event',
    event: { type: 'content_block_delta', delta: { type: 'text_delta', text } },
  });
  Object.assign(window, {
    esperar,
    tardanzas,
    async abrirla() {
      reiniciarChat();
      const desde = performance.now();
      mostrar('asistente');
      while (!$('.burbuja.tuya')) await esperar(0);
      await pintado();
      return performance.now() - desde;
    },
    // Lo más que la página deja de contestar mientras la pinta.
    async responder(texto) {
      let [antes, peor] = [performance.now(), 0];
      const late = setInterval(() => {
        const ahora = performance.now();
        peor = Math.max(peor, ahora - antes);
        antes = ahora;
      });
      const burbuja = respuesta(texto + 'Es todo.');
      while (!burbuja.textContent.endsWith('Es todo.')) await esperar(20);
      await esperar(20);
      clearInterval(late);
      burbuja.remove();
      return peor;
    },
    // Como quien la relee toda y regresa al final.
    async releerla(platica) {
      mensajes.querySelectorAll('.burbuja:not(#saludo)').forEach(burbuja => burbuja.remove());
      pintarConversacion(platica, [], $('#saludo'));
      while ($$('#mensajes .burbuja').length <= platica.length) {
        mensajes.scrollTop = 0;
        await pintado();
      }
      mensajes.scrollTop = mensajes.scrollHeight;
      await esperar(300);
    },
    // Escribe sin parar, con un paso a cada rato y una respuesta de vez en cuando.
    contestar() {
      const empieza = { type: 'system', subtype: 'init' };
      let n = 0;
      cuenta([empieza]);
      setInterval(() => {
        n++;
        cuenta([trozo('palabra ' + n + ' ')]);
        if (n % 20 === 0) cuenta([paso('Glob')]);
        if (n % 400 === 0) cuenta([trozo('Listo.'), { type: 'result' }, empieza]);
      }, 8);
    },
  });`;

/** Lo que tarda en verse una letra, de entre las más lentas. */
async function escribir(chat: ChatDePrueba): Promise<number> {
  await chat.ver('tardanzas.length = 0');
  for (let i = 0; i < LETRAS; i++) {
    await chat.ventana.tecla('a');
    await new Promise(listo => setTimeout(listo, 30));
  }
  await chat.ver('esperar(100)');
  const tardanzas = await chat.ver<number[]>('tardanzas.toSorted((a, b) => a - b)');
  if (tardanzas.length < LETRAS) throw new Error(`Se vieron ${tardanzas.length} letras.`);
  return tardanzas[Math.floor(LETRAS * 0.9)]!;
}

export async function medir(): Promise<Medida[]> {
  const trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  writeFileSync(ruta(trabajo), platica.map(renglon => `${JSON.stringify(renglon)}\n`).join(''));
  await traer(trabajo);
  const guardado = () => ({ trabajo, chat: leer(trabajo), preguntas: [] });
  let hay = false;
  const chat = await abrirChat(
    {
      auditoria: () => (hay ? { trabajo, alta: null } : null),
      chatGuardado: guardado,
      abrirSesion: () => ({ ...SESION_NUEVA, ...guardado() }),
    },
    GUION,
  );
  try {
    hay = true;
    const aperturas: number[] = [];
    while (aperturas.length < VUELTAS) {
      aperturas.push(await chat.ver<number>('abrirla()'));
      await chat.ver('esperar(200)');
    }
    const respuestas: number[] = [];
    while (respuestas.length < VUELTAS)
      respuestas.push(await chat.ver<number>(`responder(${JSON.stringify(ENORME)})`));
    await chat.ver(`releerla(${JSON.stringify(platica)})`);
    await chat.ver(`$('#entrada-chat').focus(), contestar()`);
    const letras: number[] = [];
    while (letras.length < VUELTAS) letras.push(await escribir(chat));
    return [
      {
        nombre: 'Abrir una plática de 5,000 mensajes, con lo último a la vista',
        valor: Math.min(...aperturas),
        limite: 150,
        unidad: 'ms',
      },
      {
        nombre: 'Lo más que la página se detiene al pintar una respuesta de 200 KB',
        valor: Math.min(...respuestas),
        limite: 50,
        unidad: 'ms',
      },
      {
        nombre: 'Ver una letra mientras el asistente contesta en ella',
        valor: Math.min(...letras),
        limite: CUADRO,
        unidad: 'ms',
      },
    ];
  } finally {
    await chat.cerrar();
  }
}
