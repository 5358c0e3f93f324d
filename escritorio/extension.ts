// La extensión propia, que hace lo que el protocolo del navegador no sabe. Se carga cuando algo la
// necesita: el primer cuadro no la espera.
import { setTimeout as espera } from 'node:timers/promises';
import type { Protocolo } from './navegador/protocolo.ts';

export interface Extension {
  correr(expresion: string): Promise<unknown>;
}

interface Blanco {
  targetId: string;
  type: string;
  url: string;
}

interface Oyentes {
  /** Recibe el nombre del aviso del sistema que la persona picó. */
  avisoPicado(aviso: string): void;
  /** La persona dejó de usar la compu, o volvió a usarla. */
  cambioElUso(hay: 'si' | 'no'): void;
}

/** En una compu muy ocupada tarda en encenderse. */
const PACIENCIA = 30_000;
const CADA = 20;
/** Con lo que tarda en cargar: a la que se cayó mientras se le esperaría para siempre. */
const CONTESTA = 3 * PACIENCIA;

function aTiempo<T>(pedido: Promise<T>): Promise<T> {
  return new Promise((bien, mal) => {
    const falla = new Error('La extensión del escritorio no contesta.');
    const reloj = setTimeout(mal, CONTESTA, falla);
    pedido.then(bien, mal).finally(() => clearTimeout(reloj));
  });
}

/** `alCaerse`: la compu se quedó sin memoria, por ejemplo, y lo que se le había pedido ya no vale. */
export function crearExtension(
  protocolo: Protocolo,
  carpeta: string,
  oyentes: Oyentes,
  alCaerse: () => void,
): Extension {
  let sesion: Promise<string> | null = null;
  let encendida = '';

  /** En una compu ocupada, la extensión ya está y su guion todavía no corre. */
  async function suGuion(suya: string): Promise<void> {
    const expression = `'escritorio' in globalThis`;
    for (const desde = Date.now(); Date.now() - desde < PACIENCIA; ) {
      const { result } = await protocolo.pedir('Runtime.evaluate', { expression }, suya);
      if (result.value) return;
      await espera(CADA);
    }
  }

  async function cargar(): Promise<string> {
    encendida = '';
    const { targetInfos: deAntes } = await protocolo.pedir('Target.getTargets');
    const { id } = await protocolo.pedir('Extensions.loadUnpacked', { path: carpeta });
    for (const desde = Date.now(); Date.now() - desde < PACIENCIA; ) {
      const { targetInfos } = await protocolo.pedir('Target.getTargets');
      // Al cargarla otra vez, la de antes sigue ahí un momento.
      const fondo = targetInfos.find(
        (t: Blanco) =>
          t.type === 'service_worker' &&
          t.url.includes(id) &&
          !deAntes.some(({ targetId }: Blanco) => targetId === t.targetId),
      );
      if (fondo) {
        const quien = { targetId: fondo.targetId, flatten: true };
        const { sessionId } = await protocolo.pedir('Target.attachToTarget', quien);
        encendida = sessionId;
        protocolo.alSuceso(({ metodo, datos, sesion: de }) => {
          if (de !== sessionId) return;
          if (metodo === 'Runtime.bindingCalled')
            oyentes[datos.name as keyof Oyentes]?.(datos.payload);
          if (metodo !== 'Inspector.targetCrashed') return;
          // La que no contestaba se cae al cargarla otra vez, y la nueva ya está.
          if (encendida === sessionId) sesion = null;
          alCaerse();
        });
        await protocolo.pedir('Runtime.enable', {}, sessionId);
        for (const name of Object.keys(oyentes))
          await protocolo.pedir('Runtime.addBinding', { name }, sessionId);
        await suGuion(sessionId);
        return sessionId;
      }
      await espera(CADA);
    }
    throw new Error('El navegador no cargó la extensión del escritorio.');
  }

  return {
    async correr(expression) {
      sesion ??= cargar();
      const esta = sesion;
      const que = { expression, awaitPromise: true, returnByValue: true };
      const pedido = esta.then(suya => protocolo.pedir('Runtime.evaluate', que, suya));
      const { result, exceptionDetails: falla } = await aTiempo(pedido).catch(error => {
        // Lo que sigue la vuelve a cargar: sin ella no hay avisos, y la compu se duerme con trabajo.
        if (sesion === esta) sesion = null;
        throw error;
      });
      if (falla) throw new Error(falla.exception?.description ?? falla.text);
      return result.value;
    },
  };
}
