// Cuánto tarda la página en estar lista.
import { cpSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { ARMADO } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { crearEscritorio } from '../../escritorio/escritorio.ts';
import type { Medida } from '../medida.ts';

const CARGAS = 12;
const PAGINA = join(ARMADO, 'pagina');

/** La misma, con todo lo que hay que leer y nada que correr: lo mejor que da esta compu. */
function sinCorrer(): string {
  const carpeta = carpetaPasajera();
  cpSync(PAGINA, carpeta, { recursive: true });
  const guion = join(carpeta, 'app.js');
  writeFileSync(guion, `function nadieLaLlama() {${readFileSync(guion, 'utf8')}\n}`);
  return carpeta;
}

/** De pedir el estilo y el guion a que ya cargaron y corrieron, en la carga más rápida. */
async function abrirse(carpeta: string): Promise<number> {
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
      carpeta,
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

export async function medir(): Promise<Medida[]> {
  const leerla = await abrirse(sinCorrer());
  return [
    {
      nombre: `El guion y el estilo de la página (sin correr el guion: ${leerla.toFixed(1)} ms)`,
      valor: await abrirse(PAGINA),
      limite: leerla * 1.5,
      unidad: 'ms',
    },
  ];
}
