// De que el asistente escribe un renglón a que la página lo oye, a 2,000 por segundo, junto a lo que
// tarda un aviso suelto por el mismo puente.
import { setTimeout as pausa } from 'node:timers/promises';
import { sesiones as puente } from '../../app/asistente/sesiones/comun/puente.ts';
import { abrirAplicacion, armarCasa } from '../../app/asistente/sesiones/principal/de-prueba.ts';
import { abrirPagina } from '../../escritorio/pagina_de_prueba.ts';
import type { Medida } from '../medida.ts';

const canal = puente.alEvento.canal;
const ahora = () => performance.timeOrigin + performance.now();

/** La mediana y lo peor de 95 de cada 100. */
function resumir(tiempos: number[]): { mitad: number; casiTodos: number } {
  const orden = tiempos.toSorted((a, b) => a - b);
  return { mitad: orden[orden.length >> 1]!, casiTodos: orden[Math.floor(orden.length * 0.95)]! };
}

export async function medir(): Promise<Medida[]> {
  const casa = await armarCasa();
  const { ventana, cerrar } = await abrirPagina({
    varemo: { carpeta: () => casa.trabajo },
    guion: `
      globalThis.tardaron = [];
      varemo.al(${JSON.stringify(canal)}, ev => {
        const t = ev.event?.t;
        if (t) tardaron.push(performance.timeOrigin + performance.now() - t);
      });`,
  });
  const recoger = () => ventana.evaluar<number[]>('tardaron.splice(0)');
  const { canales, sesiones, ver } = abrirAplicacion(casa, (que, dato) => ventana.decir(que, dato));
  try {
    for (let i = 0; i < 200; i++) {
      ventana.decir(canal, { event: { t: ahora() } });
      await pausa(2);
    }
    const suelto = resumir(await recoger());

    ver(casa.trabajo);
    await canales.abrirSesion();
    await canales.enviar('Manda un torrente');
    const peor = await ventana.evaluar<number>(`(async () => {
      let peor = 0;
      // Los que vienen tarde no se han perdido.
      const faltan = () => tardaron.length < 4000;
      for (const t = performance.now(); performance.now() < t + (faltan() ? 10_000 : 2500); ) {
        const desde = performance.now();
        await varemo.carpeta();
        peor = Math.max(peor, performance.now() - desde);
      }
      return peor;
    })()`);
    const tardaron = await recoger();
    const torrente = resumir(tardaron);
    return [
      {
        nombre: `Un evento del asistente llega a la página, 95 de cada 100 (suelto: ${suelto.mitad.toFixed(1)} ms)`,
        valor: torrente.casiTodos,
        limite: suelto.mitad + 5,
        unidad: 'ms',
      },
      {
        nombre: 'Eventos perdidos de 4,000',
        valor: 4000 - tardaron.length,
        limite: 0,
        unidad: '',
      },
      {
        nombre: 'La ventana contesta mientras llegan, en lo peor',
        valor: peor,
        limite: 50,
        unidad: 'ms',
      },
    ];
  } finally {
    await sesiones.cerrarSesiones();
    await cerrar();
  }
}
