// El chat en la página completa, con una sesión que contesta lo que diga cada prueba.
import { join } from 'node:path';
import { abrirPagina, type Prueba } from '../../../escritorio/pagina_de_prueba.ts';
import { armarEsqueleto } from '../../../herramientas/esqueleto.mjs';
import type { SessionEvent } from '../../comun/sesiones/eventos.ts';
import type { MensajePorMandar } from '../../comun/sesiones/registros.ts';
import { RAIZ } from '../../principal/nucleo/lugares.ts';

const esqueleto: string = armarEsqueleto(join(RAIZ, 'app/renderer/esqueleto'));
const cuerpo = esqueleto.slice(esqueleto.indexOf('<body>') + 6, esqueleto.indexOf('</body>'));

export const SESION_NUEVA = {
  ok: true,
  retomada: false,
  chat: [],
  preguntas: [],
  ocupada: false,
  aparte: 0,
  eventos: [],
  esperando: [],
};

type Contesta = Record<string, (...argumentos: never[]) => unknown>;

export interface ChatDePrueba extends Prueba {
  ver<T>(expresion: string): Promise<T>;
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
    auditorias: () => ({ actual: null, auditorias: [] }),
    chatGuardado: () => null,
    loEscrito: () => '',
    guardarEscrito: () => true,
    abrirSesion: () => SESION_NUEVA,
    enviar: (mensaje: MensajePorMandar) => (mensaje.esperar ? { espera: true } : true),
    quitarEspera: () => ({ quitado: true }),
    detener: () => true,
    antesDeCambiar: () => null,
    detenerParaCambiar: () => true,
    revisarRed: () => null,
    ...inicial,
  };
  const miembros = Object.keys(contesta).map(nombre => [
    nombre,
    (...argumentos: never[]) => {
      if (nombre === 'enviar') mandados.push(argumentos[0]!);
      return contesta[nombre]!(...argumentos);
    },
  ]);
  const pagina = await abrirPagina({
    cuerpo,
    estilos: '@import "./estilos/estilos.css";',
    guion: `
      import { alEventoChat } from './chat/turno/eventos.ts';
      import { iniciarChat } from './chat/iniciar.ts';
      import { mostrar } from './marco/vistas.ts';
      import { iniciarPiezas } from './piezas/iniciar.ts';
      Object.assign(window, {
        cuenta: eventos => eventos.forEach(alEventoChat),
        $: s => document.querySelector(s),
        $$: s => [...document.querySelectorAll(s)],
        textos: s => $$(s).map(e => e.textContent),
        /** El chat dejó de desplazarse. */
        quieto: async () => {
          const pausa = () => new Promise(listo => setTimeout(listo, 120));
          for (let antes = -1; antes !== $('#mensajes').scrollTop; await pausa())
            antes = $('#mensajes').scrollTop;
        },
        pica: texto => $$('button').find(b => b.textContent === texto && b.checkVisibility()).click(),
      });
      iniciarPiezas();
      iniciarChat();
      mostrar('asistente');
      ${guion}`,
    varemo: {
      alEvento: () => null,
      alEsperandoSesion: () => null,
      alAuditorias: () => null,
      ...Object.fromEntries(miembros),
    },
  });
  const ver = <T>(expresion: string) => pagina.ventana.evaluar<T>(expresion);
  return {
    ...pagina,
    ver,
    mandados,
    contesta,
    async cuenta(...eventos) {
      await ver(`cuenta(${JSON.stringify(eventos)})`);
    },
    async escribe(texto) {
      await ver(`$('#entrada-chat').focus()`);
      await pagina.ventana.escribir(texto);
      await pagina.ventana.tecla('Enter');
    },
  };
}

/** El asistente usa una herramienta. */
export const usa = (name: string, input: object = {}, id = name): SessionEvent => ({
  type: 'assistant',
  message: { content: [{ type: 'tool_use', id, name, input }] },
});
export const dice = (text: string): SessionEvent => ({
  type: 'assistant',
  message: { content: [{ type: 'text', text }] },
});
export const resulta = (tool_use_id: string): SessionEvent => ({
  type: 'user',
  message: { content: [{ type: 'tool_result', tool_use_id }] },
});
export const EMPIEZA: SessionEvent = { type: 'system', subtype: 'init' };
export const ACABA: SessionEvent = { type: 'result' };
