// Recorrer el panel con todo abierto: que ni el cielo ni los títulos pegados lo hagan más pesado. Sin una
// pantalla, lo que tarda un cuadro sólo dice qué tan ocupada está la compu; por eso se cuenta lo que el
// navegador trabaja en cada uno, entre todos sus hilos: la página, el acomodo y la pintura.
import { readdirSync, readFileSync } from 'node:fs';
import { setTimeout as espera } from 'node:timers/promises';
import { abrirTodo, type Prueba } from '../../app/casa/renderer/de-prueba.ts';
import { PANEL } from '../../photo/ejemplo_panel.ts';
import type { Medida } from '../medida.ts';

const CUADROS = 40;
/** Cuenta la mejor: lo que cuesta de más una vuelta es de la compu. */
const VUELTAS = 3;
const UN_CUADRO = 1000 / 60;

const GUION = `
  import { guardarCielo } from './cimientos/marco/renderer/cielo.ts';
  import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
  import { repasarPegados } from './cimientos/piezas/renderer/largas/pegados.ts';
  import { plegar } from './cimientos/piezas/renderer/pliegues/pliegues.ts';
  recibirCambios(${JSON.stringify(PANEL)});
  const caja = $('#visor');
  for (const una of caja.querySelectorAll('.plegable:not([hidden])')) plegar(una, true);
  const sueltos = document.createElement('style');
  sueltos.textContent = '.plegable-titulo.plegable-titulo { position: static !important; }';
  Object.assign(window, {
    poner(fase, clima, conTitulos) {
      guardarCielo({ fase, clima });
      if (conTitulos) sueltos.remove();
      else document.head.append(sueltos);
      caja.scrollTo({ top: 0, behavior: 'instant' });
    },
    // Cuántos puntos baja la página sola en cada cuadro; con 0, la mueve la rueda.
    recorrer: paso => new Promise(listo => {
      let van = 0;
      requestAnimationFrame(function cuadro() {
        if (paso) caja.scrollBy({ top: paso, behavior: 'instant' });
        if (++van > ${CUADROS}) listo(caja.scrollTop);
        else requestAnimationFrame(cuadro);
      });
    }),
    // Lo que ocupa a la página que un título se pegue o se suelte, ya acomodada.
    pegar() {
      const titulo = $('#visor-rubros .plegable-titulo');
      const { top } = $('#visor-rubros').getBoundingClientRect();
      const orilla = caja.scrollTop + top - caja.getBoundingClientRect().top;
      const tardo = Array.from({ length: 30 }, (_, i) => {
        caja.scrollTo({ top: orilla + (i % 2 ? -20 : 20), behavior: 'instant' });
        caja.getBoundingClientRect();
        const desde = performance.now();
        repasarPegados();
        caja.scrollHeight;
        const hasta = performance.now();
        if (titulo.matches('.pegado') !== (i % 2 === 0)) throw new Error('No se pegó.');
        return hasta - desde;
      });
      return Math.min(...tardo);
    },
  });`;

/** Los milisegundos de procesador del navegador que abrió este proceso. */
function trabajado(): number {
  const padres = new Map<number, { padre: number; ms: number }>();
  for (const pid of readdirSync('/proc').filter(uno => /^\d+$/.test(uno)))
    try {
      const campos = readFileSync(`/proc/${pid}/stat`, 'utf8').split(') ').at(-1)!.split(' ');
      const ms = (Number(campos[11]) + Number(campos[12])) * 10;
      padres.set(Number(pid), { padre: Number(campos[1]), ms });
    } catch {
      // Acabó mientras se miraba.
    }
  const esSuyo = (pid: number): boolean => {
    const padre = padres.get(pid)?.padre;
    return padre !== undefined && (padre === process.pid || esSuyo(padre));
  };
  return [...padres].reduce((total, [pid, { ms }]) => total + (esSuyo(pid) ? ms : 0), 0);
}

/** Acaba cuando el navegador ya no tiene nada que pintar. */
async function quieto(): Promise<void> {
  let antes: number;
  do {
    antes = trabajado();
    await espera(150);
  } while (trabajado() - antes > 10);
}

const MODOS = ['', ', con la rueda'] as const;
const CASOS = {
  'de día': ['dia', 'despejado', true],
  'de día, con lluvia': ['dia', 'lluvia', true],
  'de noche, con estrellas': ['noche', 'despejado', true],
  'de noche, con lluvia': ['noche', 'lluvia', true],
  'sin títulos pegados': ['dia', 'despejado', false],
} as const;
type Caso = keyof typeof CASOS;

async function recorrer({ ver, ventana }: Prueba, caso: Caso, modo: string): Promise<number> {
  await ver(`poner(...${JSON.stringify(CASOS[caso])})`);
  await quieto();
  const antes = trabajado();
  let sigue = true;
  const llego = ver<number>(`recorrer(${modo ? 0 : 14})`).finally(() => {
    sigue = false;
  });
  while (modo && sigue) {
    await ventana.rueda(640, 420, 24);
    await espera(UN_CUADRO);
  }
  if ((await llego) < 100) throw new Error(`El panel no se movió, ${caso}${modo}.`);
  return (trabajado() - antes) / CUADROS;
}

export async function medir(): Promise<Medida[]> {
  if (process.platform !== 'linux') return [];
  const pagina = await abrirTodo({}, GUION);
  try {
    const cuesta = new Map<string, number>();
    // Por turnos, para que lo que pase en la compu les toque a todos; la primera vuelta no cuenta.
    for (let vuelta = 0; vuelta <= VUELTAS; vuelta++)
      for (const modo of MODOS)
        for (const caso of Object.keys(CASOS) as Caso[]) {
          const suyo = await recorrer(pagina, caso, modo);
          const mejor = cuesta.get(caso + modo) ?? Number.POSITIVE_INFINITY;
          if (vuelta > 0) cuesta.set(caso + modo, Math.min(mejor, suyo));
        }
    await pagina.ver(`poner('dia', 'despejado', true)`);
    const pegar = await pagina.ver<number>('pegar()');
    const contra = (caso: Caso, base: Caso, modo: string): Medida => {
      const suya = cuesta.get(base + modo)!;
      return {
        nombre: `Un cuadro al recorrer el panel ${caso}${modo} (${base}: ${suya.toFixed(1)} ms)`,
        valor: cuesta.get(caso + modo)!,
        limite: suya * 1.25 + 2,
        unidad: 'ms de procesador',
      };
    };
    const deCadaModo = MODOS.flatMap(modo => [
      {
        nombre: `Un cuadro al recorrer el panel de día${modo}`,
        valor: cuesta.get(`de día${modo}`)!,
        limite: UN_CUADRO,
        unidad: 'ms de procesador',
      },
      contra('de día, con lluvia', 'de día', modo),
      contra('de noche, con estrellas', 'de día', modo),
      contra('de noche, con lluvia', 'de día', modo),
      contra('de día', 'sin títulos pegados', modo),
    ]);
    return [
      ...deCadaModo,
      {
        nombre: 'Que un título se pegue o se suelte',
        valor: pegar,
        limite: 2,
        unidad: 'ms',
      },
    ];
  } finally {
    await pagina.cerrar();
  }
}
