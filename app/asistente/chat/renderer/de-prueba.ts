// El chat en la página completa, con una sesión que contesta lo que diga cada prueba.

import { abrirTodo, type Contesta, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { SESION_NUEVA } from '../../sesiones/comun/ejemplo.ts';
import type { SessionEvent } from '../../sesiones/comun/eventos.ts';
import type { MensajePorMandar } from '../../sesiones/comun/registros.ts';

export { ACABA, dice, EMPIEZA, resulta, SESION_NUEVA, usa } from '../../sesiones/comun/ejemplo.ts';

export interface ChatDePrueba extends Prueba {
  /** Lo que cuenta la sesión, en orden. */
  cuenta(...eventos: SessionEvent[]): Promise<void>;
  escribe(texto: string): Promise<void>;
  /** Lo que le llegó a la sesión. */
  mandados: MensajePorMandar[];
  /** Lo que la sesión contesta; cada prueba puede cambiarlo. */
  contesta: Contesta;
}

/** `guion` corre después de encender el chat. */
export async function abrirChat(inicial: Contesta = {}, guion = ''): Promise<ChatDePrueba> {
  const mandados: MensajePorMandar[] = [];
  const contesta: Contesta = {
    auditoria: () => ({
      trabajo: '/casa/norte',
      alta: { empresa: 'Ferretería del Norte, S. A.', ejercicios: { 2025: {} } },
    }),
    chatGuardado: () => null,
    loEscrito: () => null,
    guardarEscrito: () => true,
    abrirSesion: () => SESION_NUEVA,
    enviar: (mensaje: MensajePorMandar) => (mensaje.esperar ? { espera: true } : true),
    quitarEspera: () => ({ quitado: true }),
    elegirArchivos: () => [],
    detener: () => true,
    antesDeCambiar: () => null,
    detenerParaCambiar: () => true,
    revisarRed: () => null,
    releerVisor: () => null,
    ...inicial,
  };
  const miembros = Object.keys(contesta).map(nombre => [
    nombre,
    (...argumentos: never[]) => {
      if (nombre === 'enviar') mandados.push(argumentos[0]!);
      return contesta[nombre]!(...argumentos);
    },
  ]);
  const pagina = await abrirTodo(
    Object.fromEntries(miembros),
    `
      import { alEventoChat } from './asistente/chat/renderer/turno/eventos.ts';
      Object.assign(window, {
        cuenta: eventos => eventos.forEach(alEventoChat),
        $$: s => [...document.querySelectorAll(s)],
        /** El chat dejó de desplazarse. */
        quieto: async () => {
          const lugares = [];
          while (lugares.length < 12 || new Set(lugares.slice(-12)).size > 1) {
            await new Promise(requestAnimationFrame);
            lugares.push($('#mensajes').scrollTop);
          }
        },
        pica: texto => $$('button').find(b => b.textContent === texto && b.checkVisibility()).click(),
      });
      ${guion}`,
  );
  const { ver } = pagina;
  return {
    ...pagina,
    mandados,
    contesta,
    async cuenta(...eventos) {
      await ver(`cuenta(${JSON.stringify(eventos)})`);
    },
    async escribe(texto) {
      // Mientras la sesión abre, la caja no toma el foco.
      await pagina.hasta(
        `($('#entrada-chat').focus(), document.activeElement.id === 'entrada-chat')`,
      );
      await pagina.ventana.escribir(texto);
      await pagina.ventana.tecla('Enter');
    },
  };
}
