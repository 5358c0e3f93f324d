// Volver a una auditoría cuyo chat guardado es muy largo: cuánto tarda en verse lo último que se dijo, y si
// la memoria crece con lo largo que sea.
import { execFileSync } from 'node:child_process';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import {
  leer,
  ruta,
  TOPE_ENTRADAS,
  traer,
} from '../../app/asistente/sesiones/principal/mensajes/guardado.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { abrirPagina } from '../../escritorio/pagina_de_prueba.ts';
import { armarEsqueleto } from '../esqueleto.mjs';
import type { Medida } from '../medida.ts';

const HORA = 60 * 60_000;
const RESPUESTA =
  'La conciliación de **Caja y bancos** cuadra con el mayor. Queda un cheque en tránsito del 30 de diciembre, cobrado el 4 de enero. ';

/** Una plática de esos renglones que acaba ahora; la mitad ya tiene más de un mes. */
function platicar(casa: string, renglones: number): string {
  const trabajo = join(casa, String(renglones));
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  const cada = (62 * 24 * HORA) / renglones;
  const texto = Array.from({ length: renglones }, (_, i) =>
    JSON.stringify({
      t: new Date(Date.now() - (renglones - i) * cada).toISOString(),
      quien: i % 2 ? 'asistente' : 'persona',
      texto: i % 2 ? RESPUESTA.repeat(1 + (i % 9)) : `¿Cómo va el papel ${i}?`,
    }),
  ).join('\n');
  writeFileSync(ruta(trabajo), `${texto}\n`);
  return trabajo;
}

/** Los MB que llega a ocupar un proceso que sólo lee ese chat. */
const memoria = (trabajo: string): number =>
  Number(
    execFileSync(process.execPath, [fileURLToPath(import.meta.url)], {
      env: { ...process.env, MEDIR_CHAT: trabajo },
    }),
  );

if (process.env.MEDIR_CHAT) {
  await traer(process.env.MEDIR_CHAT);
  leer(process.env.MEDIR_CHAT);
  console.log(process.resourceUsage().maxRSS / 1024);
}

export async function medir(): Promise<Medida[]> {
  const casa = carpetaPasajera();
  const { ventana, cerrar } = await abrirPagina({
    cuerpo: armarEsqueleto(join(RAIZ, 'app/casa/renderer/esqueleto')).split(/<body>|<\/body>/)[1],
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    guion: `
      import { pintarConversacion } from './asistente/chat/renderer/mensajes/historia.ts';
      import { mostrar } from './cimientos/marco/renderer/vistas.ts';
      mostrar('asistente');
      globalThis.volver = async trabajo => {
        const desde = performance.now();
        const chat = await varemo.chatGuardado(trabajo);
        pintarConversacion(chat, [], document.querySelector('#saludo'));
        // Lo que corre después de un cuadro corre con él ya pintado.
        await new Promise(listo => requestAnimationFrame(() => setTimeout(listo)));
        return { tardo: performance.now() - desde, entradas: chat.length };
      };`,
    varemo: { chatGuardado: (trabajo: string) => traer(trabajo).then(() => leer(trabajo)) },
  });
  try {
    // Quien lee las carpetas ya está despierto desde que abre la aplicación.
    await traer(platicar(casa, 10));
    const largo = platicar(casa, 20_000);
    const { tardo, entradas } = await ventana.evaluar<{ tardo: number; entradas: number }>(
      `volver(${JSON.stringify(largo)})`,
    );
    if (entradas !== TOPE_ENTRADAS) throw new Error(`Llegaron ${entradas} entradas.`);
    return [
      {
        nombre: 'Lo último de un chat de 20,000 renglones, ya pintado',
        valor: tardo,
        limite: 100,
        unidad: 'ms',
      },
      {
        nombre: 'Memoria de más al leer uno de 200,000 renglones que uno de 2,000',
        valor: Math.max(0, memoria(platicar(casa, 200_000)) - memoria(platicar(casa, 2000))),
        limite: 10,
        unidad: 'MB',
      },
    ];
  } finally {
    await cerrar();
  }
}
