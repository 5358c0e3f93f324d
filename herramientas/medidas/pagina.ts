// La página: cuánto tarda en estar lista, y si desplazar un panel largo se siente como una hoja simple.
import { join } from 'node:path';
import { abrirTodo } from '../../app/casa/renderer/de-prueba.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { ARMADO } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { crearEscritorio } from '../../escritorio/escritorio.ts';
import { abrirPagina } from '../../escritorio/pagina_de_prueba.ts';
import { enMedio, type Medida } from '../medida.ts';

const CARGAS = 12;
const VUELTAS = 5;

/** De pedir el estilo y el guion a que ya cargaron y corrieron, en la carga más rápida. */
async function abrirse(): Promise<number> {
  const datos = carpetaPasajera();
  const escritorio = crearEscritorio({
    datos,
    piezas: join(ARMADO, 'escritorio'),
    sinVentana: true,
    alFallar(frase) {
      throw new Error(frase);
    },
  });
  try {
    let cargada: () => void;
    let cargo = new Promise<void>(listo => {
      cargada = listo;
    });
    const ventana = await escritorio.abrirVentana({
      titulo: 'Medida',
      ancho: 1280,
      alto: 840,
      minimo: { ancho: 200, alto: 200 },
      fondo: '#FFFFFF',
      direccion: 'index.html?so=win',
      carpeta: join(ARMADO, 'pagina'),
      // Nadie contesta: así sólo se mide la página.
      guion: 'globalThis.varemo=new Proxy({},{get:()=>()=>new Promise(()=>{})});',
      alNacer: v => v.alCargar(() => cargada()),
    });
    const tardaron: number[] = [];
    for (let i = 0; i < CARGAS; i++) {
      await cargo;
      tardaron.push(
        await ventana.evaluar<number>(`(() => {
          const pedidos = performance.getEntriesByType('resource').map(r => r.startTime);
          const [{ domContentLoadedEventEnd }] = performance.getEntriesByType('navigation');
          return domContentLoadedEventEnd - Math.min(...pedidos);
        })()`),
      );
      cargo = new Promise(listo => {
        cargada = listo;
      });
      await ventana.recargar();
    }
    return Math.min(...tardaron);
  } finally {
    await escritorio.cerrar();
  }
}

/** Recorre una caja de arriba a abajo; contesta el cuadro que más tardó. */
const RECORRER = (caja: string) => `new Promise(listo => {
  const caja = document.querySelector('${caja}');
  let peor = 0, antes = 0;
  caja.scrollTop = 0;
  requestAnimationFrame(function paso(ahora) {
    if (antes) peor = Math.max(peor, ahora - antes);
    antes = ahora;
    const lugar = caja.scrollTop;
    caja.scrollTo({ top: lugar + 90, behavior: 'instant' });
    if (caja.scrollTop === lugar) listo(peor);
    else requestAnimationFrame(paso);
  });
})`;

/** 300 renglones como los del panel, en sus secciones abiertas. */
const PANEL = `
  import { filaPlegable, plegar, ponerCuenta } from './cimientos/piezas/renderer/pliegues/pliegues.ts';
  import { pastillas } from './cimientos/piezas/renderer/senales/pastillas.ts';
  const secciones = [...document.querySelectorAll('.visor-secciones .plegable')].slice(0, 6);
  for (const [n, seccion] of secciones.entries()) {
    seccion.hidden = false;
    const filas = document.createElement('div');
    filas.className = 'filas';
    for (let i = 0; i < 50; i++)
      filas.append(filaPlegable(n + '-' + i, 'Conciliación de bancos, cuenta ' + i,
        pastillas([{ texto: 'Por revisar', tono: 'azul' }]), ['Falta: el estado de cuenta de diciembre.']));
    seccion.querySelector('.plegable-cuerpo').append(filas);
    plegar(seccion, true);
  }`;

async function desplazarse(): Promise<{ nuestro: number; simple: number }> {
  const panel = await abrirTodo({}, PANEL);
  const alto = await panel.ver<number>(`$('#visor').scrollHeight`);
  const renglon = `<p style="height:${Math.round(alto / 300)}px;margin:0">Conciliación de bancos</p>`;
  const simple = await abrirPagina({
    cuerpo: `<div id="caja" style="height:100vh;overflow:auto">${renglon.repeat(300)}</div>`,
    estilos: 'body{margin:0}',
  });
  try {
    const tiempos = { nuestro: [] as number[], simple: [] as number[] };
    // Por turnos, para que lo que pase en la compu les toque a las dos; la primera vuelta no cuenta.
    for (let i = 0; i <= VUELTAS; i++) {
      const suyo = await panel.ver<number>(RECORRER('#visor'));
      const otro = await simple.ventana.evaluar<number>(RECORRER('#caja'));
      if (i === 0) continue;
      tiempos.nuestro.push(suyo);
      tiempos.simple.push(otro);
    }
    return { nuestro: enMedio(tiempos.nuestro), simple: enMedio(tiempos.simple) };
  } finally {
    await Promise.all([panel.cerrar(), simple.cerrar()]);
  }
}

export async function medir(): Promise<Medida[]> {
  const lista = await abrirse();
  const { nuestro, simple } = await desplazarse();
  return [
    { nombre: 'El guion y el estilo de la página', valor: lista, limite: 50, unidad: 'ms' },
    {
      nombre: `El cuadro más lento al desplazar 300 renglones (hoja simple: ${simple.toFixed(1)} ms)`,
      valor: nuestro,
      limite: simple * 2,
      unidad: 'ms',
    },
  ];
}
