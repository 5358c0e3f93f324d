// La primera pantalla del celular, en uno seis veces más lento que esta compu.
import { join } from 'node:path';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirCelular } from '../../celular/de_mentira/navegador.ts';
import { abrirNube } from '../../suplentes/nube/servidor.ts';
import { enMedio, type Medida } from '../medida.ts';

const VECES = 7;
const LENTO = 6;

/** Cuándo se pintó lo último de la primera pantalla, desde que se abrió. */
const LO_ULTIMO = `new Promise(listo =>
  new PerformanceObserver(vistos => listo(vistos.getEntries().at(-1).startTime))
    .observe({ type: 'largest-contentful-paint', buffered: true }))`;

export async function medir(): Promise<Medida[]> {
  const nube = await abrirNube(join(carpetaPasajera(), 'nube'));
  const pagina = `${nube.direccion}/celular/`;
  const celular = await abrirCelular({ direccion: `${pagina}icono.svg` });
  const tardo: number[] = [];
  try {
    await celular.pedir('Emulation.setCPUThrottlingRate', { rate: LENTO });
    for (let i = 0; i < VECES; i++) {
      await celular.pedir('Page.navigate', { url: `${pagina}?${i}` });
      await celular.hasta(`document.querySelector('#p-inicio')?.checkVisibility()`);
      await new Promise(listo => setTimeout(listo, 1000));
      tardo.push(await celular.ver<number>(LO_ULTIMO));
    }
  } finally {
    await celular.cerrar();
    await nube.cerrar();
  }
  return [
    {
      nombre: 'La primera pantalla del celular',
      valor: enMedio(tardo),
      limite: 1000,
      unidad: 'ms',
    },
  ];
}
