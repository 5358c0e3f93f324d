// Lo que cuesta pedir algo por el puente, junto al hilo pelón del navegador, y si la ventana sigue
// contestando mientras un programa habla sin parar.
import { PUENTE } from '../../app/casa/comun/puente.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { Bitacora } from '../../app/cimientos/nucleo/principal/bitacora.ts';
import { atenderPeticiones } from '../../app/cimientos/nucleo/principal/peticiones.ts';
import { lanzar } from '../../app/cimientos/programas/principal/lanzar.ts';
import { porRenglones } from '../../app/cimientos/programas/principal/renglones.ts';
import { buscarNavegador } from '../../escritorio/navegador/buscar.mjs';
import { encender } from '../../escritorio/navegador/proceso.ts';
import { primeraVentana } from '../../escritorio/navegador/vivo.ts';
import { abrirPagina } from '../../escritorio/pagina_de_prueba.ts';
import type { Medida } from '../medida.ts';

/**
 * Measures round trips between page and main process, first over the browser's bare protocol and
 * then over the app's bridge, with the same two answers, one small and one of about 1 MB. The bare
 * times set the limits of the bridge, so hiloPelon runs first and closes its browser before the
 * other opens. Both sides use the same loop, repetir, inside the page. At the end a child process
 * floods the main one with lines while the page keeps asking, to count lost lines and find the
 * slowest answer.
 */
const CHICA = '/casa/trabajo';
/** Un MB de renglones como los del panel. */
const GRANDE = Array.from({ length: 5000 }, (_, n) => ({
  papel: `Bancos y conciliación ${n}`,
  nota: 'x'.repeat(160),
}));

/** Corre en la página: la mediana de pedir muchas veces lo mismo, en milisegundos. */
const repetir = (pedir: string, veces: number) => `(async () => {
  const tiempos = [];
  for (let i = 0; i < ${veces}; i++) {
    const desde = performance.now();
    await (${pedir});
    tiempos.push(performance.now() - desde);
  }
  return tiempos.sort((a, b) => a - b)[${veces} >> 1];
})()`;

/** El hilo del navegador sin nada nuestro: la página llama, el proceso contesta con una expresión. */
async function hiloPelon(): Promise<{ chica: number; grande: number }> {
  const perfil = carpetaPasajera();
  const navegador = encender({
    programa: buscarNavegador()!,
    perfil,
    direccion: 'data:text/html,x',
    ancho: 800,
    alto: 600,
    sinVentana: true,
  });
  try {
    const { protocolo, sesion } = (await primeraVentana(navegador))!;
    // The page's call arrives here as an event, and the answer goes back as an expression that
    // calls llego. Nobody waits for that evaluation: the page's own promise says when it arrived.
    protocolo.alSuceso(({ metodo, datos }) => {
      if (metodo !== 'Runtime.bindingCalled') return;
      const valor = JSON.stringify(datos.payload === 'grande' ? GRANDE : CHICA);
      void protocolo.pedir('Runtime.evaluate', { expression: `llego(${valor})` }, sesion);
    });
    await protocolo.pedir('Runtime.enable', {}, sesion);
    // Leaves a global function pide in the page; what it is called with arrives as payload in the
    // event above.
    await protocolo.pedir('Runtime.addBinding', { name: 'pide' }, sesion);
    const medir = async (que: string, veces: number): Promise<number> => {
      // There is a single llego, replaced on each request. That works because repetir waits for
      // each answer before asking again; two requests at once would lose one.
      const expression = repetir(
        `new Promise(r => { globalThis.llego = r; pide('${que}'); })`,
        veces,
      );
      // awaitPromise holds the reply until the whole loop ends, and returnByValue brings the
      // number itself instead of a reference to it.
      return (
        await protocolo.pedir(
          'Runtime.evaluate',
          { expression, awaitPromise: true, returnByValue: true },
          sesion,
        )
      ).result.value;
    };
    // These 200 are thrown away, so the browser's warm-up stays out of the median.
    await medir('chica', 200);
    return { chica: await medir('chica', 1000), grande: await medir('grande', 30) };
  } finally {
    await navegador.cerrar();
  }
}

export async function medir(): Promise<Medida[]> {
  const pelon = await hiloPelon();
  const miembro = { chica: PUENTE.carpeta.canal, grande: PUENTE.auditorias.canal };
  // Answers for whatever name the table holds, without writing one function per member: 'carpeta'
  // gives the short text and any other name the large list.
  const respuestas = new Proxy(
    {},
    {
      get: (_, nombre) => () => (nombre === 'carpeta' ? CHICA : GRANDE),
      // The target is empty, so without these two traps listing the members would find none. The
      // descriptor has to say configurable, or the language rejects a property that the target
      // lacks.
      ownKeys: () => Object.keys(PUENTE),
      getOwnPropertyDescriptor: (_, nombre) => ({
        enumerable: true,
        configurable: true,
        value: () => (nombre === 'carpeta' ? CHICA : GRANDE),
      }),
    },
  );
  const atender = atenderPeticiones({
    tabla: PUENTE,
    respuestas: respuestas as never,
    bitacora: new Bitacora(),
    // Every window passes as known and Linux is ready at once, so neither adds waiting to the
    // times.
    conocida: () => true,
    esperarLinux: async () => {},
  });
  const { ventana, cerrar } = await abrirPagina({
    varemo: { [miembro.chica]: () => 0, [miembro.grande]: () => 0 },
  });
  try {
    // Goes before the first pedir, because the measured requests must pass through
    // atenderPeticiones.
    ventana.atender(atender);
    const pedir = (canal: string, veces: number) =>
      ventana.evaluar<number>(repetir(`varemo['${canal}']()`, veces));
    // Same warm-up and same counts as in hiloPelon, so the medians can be compared.
    await pedir(miembro.chica, 200);
    const chica = await pedir(miembro.chica, 1000);
    const grande = await pedir(miembro.grande, 30);

    // Un programa que dice 200 000 renglones mientras la página sigue preguntando.
    let renglones = 0;
    const programa =
      'for (let i = 0; i < 200000; i++) console.log("renglón " + i + " de la balanza, revisado");';
    const hijo = lanzar(process.execPath, ['-e', programa], {});
    const desde = performance.now();
    // Listens for 'close' and not 'exit': a process can exit with output still in the pipe, and
    // those last lines would look lost.
    const acabo = new Promise<number>(listo => {
      porRenglones(hijo.stdout!, () => {
        renglones++;
      });
      hijo.once('close', () => listo(performance.now() - desde));
    });
    // Not awaited here, so the page asks while the lines are coming in. It keeps the longest wait,
    // not the median, because a single stall is what someone at the window would notice.
    const peor = ventana.evaluar<number>(`(async () => {
      let peor = 0;
      for (const hasta = performance.now() + 1000; performance.now() < hasta; ) {
        const desde = performance.now();
        await varemo['${miembro.chica}']();
        peor = Math.max(peor, performance.now() - desde);
      }
      return peor;
    })()`);
    // The count is final only after this: 199,998 lines received would report 2 lost, and the
    // limit is 0.
    await acabo;

    return [
      {
        nombre: `Una petición por el puente (hilo pelón: ${pelon.chica.toFixed(2)} ms)`,
        valor: chica,
        limite: pelon.chica * 2,
        unidad: 'ms',
      },
      {
        nombre: `Una respuesta de 1 MB (hilo pelón: ${pelon.grande.toFixed(1)} ms)`,
        valor: grande,
        limite: pelon.grande * 2,
        unidad: 'ms',
      },
      {
        nombre: 'Renglones perdidos de 200 000',
        valor: 200_000 - renglones,
        limite: 0,
        unidad: '',
      },
      {
        nombre: 'La ventana contesta mientras tanto, en lo peor',
        valor: await peor,
        limite: 50,
        unidad: 'ms',
      },
    ];
  } finally {
    await cerrar();
  }
}
