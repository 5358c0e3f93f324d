// El asistente trabajando: sus pasos y su plan, lo que espera, sus agentes, detenerlo, el límite de uso y
// dejar su auditoría.

import { ACABA, dice, EMPIEZA, usa } from '../../app/asistente/sesiones/comun/ejemplo.ts';
import type { SessionEvent } from '../../app/asistente/sesiones/comun/eventos.ts';
import {
  foto as deSesiones,
  NADIE_TRABAJA,
} from '../../app/asistente/sesiones/principal/ejemplo.ts';
import type { LimitsView } from '../../app/fila/turnos/comun/registros.ts';
import { DEL_DESPACHO } from '../ejemplos.ts';
import { conLateral, crearDice, type Escena, enLasDos, lee, pantalla } from '../escena.ts';
import { limiteDeEjemplo, limiteGuardado } from '../limite.ts';
import type { Js } from '../pagina.ts';

const sistema = (subtype: string, datos: object = {}): SessionEvent => ({
  type: 'system',
  subtype,
  ...datos,
});

const PLAN = [
  { content: 'Leer la balanza y los auxiliares', status: 'completed' },
  {
    content: 'Cuadrar contra los estados de cuenta',
    activeForm: 'Cuadrando contra los estados de cuenta',
    status: 'in_progress',
  },
  { content: 'Escribir el papel y terminar hacia las 11:40 p. m.', status: 'pending' },
];
const TRABAJANDO = [
  EMPIEZA,
  usa('TodoWrite', { todos: PLAN }),
  dice('Abro la balanza de diciembre para cuadrar los saldos.'),
  usa('Read', { file_path: '/ejemplo/Balanza diciembre 2026.xlsx' }),
  usa('mcp__plugin_varemo_reglas__reglas_sistema', {}),
];
const agente = (task_id: string, description: string) =>
  sistema('task_started', {
    task_id,
    description,
    task_type: 'local_agent',
    is_backgrounded: true,
  });

const SE_CAMBIA = {
  trabaja: true,
  lleno: false,
  detras: ['Comercial Muestra'],
  aqui: 'Distribuidora Ejemplo, S. A. de C. V.',
  gb: 8,
  maximo: 1,
};

/** De una ventana que ya se renovó no se dice cuánto iba, y de lo que sigue vigente, de cuándo es. */
async function conElLimite(js: Js): Promise<void> {
  const dia = (cual: number, hora: number, minutos = 0) => new Date(2026, 9, cual, hora, minutos);
  const casos: [LimitsView, dice: string][] = [
    [
      limiteGuardado(
        ...[dia(14, 1, 53), dia(20, 19)],
        ...([
          [85, 'Oct 14 at 6pm'],
          [0, 'Oct 14 at 6:50am'],
        ] as const),
      ),
      'sin dato | sin dato | Sin dato reciente de tu cuenta: Varemo lo vuelve a preguntar solo.',
    ],
    [
      limiteGuardado(
        ...[dia(21, 3), dia(21, 6, 5)],
        ...([
          [81, 'Oct 21 at 5:59pm'],
          [12, 'Oct 21 at 5:39am'],
        ] as const),
      ),
      '81 % | sin dato | Dato de hace 3 horas. La semana se renueva el 21 de octubre a las 5:59 p. m.',
    ],
  ];
  for (const [limite, dice] of casos) {
    await js(suyo => window.pintarLimites(suyo), limite);
    const leido = await js<string>(
      `['semana', 'cinco', 'renueva'].map(cual => document.getElementById('limite-' + cual).textContent).join(' | ')`,
    );
    crearDice('limite')(
      leido.replace(/\s/g, ' ') === dice,
      `lo guardado se dice como está: ${leido}`,
    );
  }
  await js(suyo => window.pintarLimites(suyo), limiteDeEjemplo());
}

export const turno: Escena = {
  nombre: 'turno',
  tomar: corrida =>
    enLasDos(corrida, async sufijo => {
      const { app, clicEn, js } = corrida;
      const revisa = crearDice('turno');
      const cuenta = (...eventos: SessionEvent[]) =>
        js(lista => {
          for (const ev of lista) window.alEventoChat(ev);
        }, eventos);
      const escribe = (texto: string) =>
        corrida
          .clicEn('#entrada-chat')
          .then(() => app.ventana.escribir(texto))
          .then(() => app.ventana.tecla('Enter'));
      const empezar = () =>
        js(() => {
          window.reiniciarChat();
          window.habilitar(true);
        });

      await empezar();
      await escribe('Hazme el papel de bancos');
      await cuenta(...TRABAJANDO);
      revisa((await lee(js, '.plan'))?.texto.includes('1 de 3'), 'el plan va con sus pasos');
      await pantalla(corrida, 'turno-plan', 'Leer la balanza y los auxiliares', sufijo);

      await escribe('Usa también el estado de cuenta de enero');
      await pantalla(corrida, 'turno-espera', 'Usa también el estado de cuenta de enero', sufijo);
      await clicEn('.espera-botones button');
      await pantalla(corrida, 'turno-interrumpir', '¿Interrumpirlo?', sufijo);
      await js(() => window.reiniciarChat());

      await empezar();
      await escribe('Juzga los papeles de bancos y de clientes');
      await cuenta(EMPIEZA, agente('a', 'Juzgar bancos'), agente('b', 'Juzgar clientes'));
      await clicEn('#enviar');
      const estado = await js<string>(`document.querySelector('#estado-chat').title`);
      revisa(estado.startsWith('Deteniendo…'), `la cabeza dice que se está deteniendo: ${estado}`);
      await cuenta(ACABA, sistema('task_notification', { task_id: 'a', status: 'stopped' }));
      await pantalla(corrida, 'turno-agentes', 'Lo detuviste.', sufijo);

      await empezar();
      await escribe('¿Cómo vamos?');
      await cuenta(EMPIEZA, sistema('api_retry', { error_status: 429, error: 'rate_limit' }), {
        ...dice('API Error: usage limit reached'),
        message: { model: '<synthetic>', content: [{ type: 'text', text: 'API Error: limit' }] },
        varemo_aviso: 'Llegaste al límite de tu plan de Claude. Sigue solo cuando se renueve.',
      });
      await cuenta(ACABA);
      await pantalla(corrida, 'turno-limite', 'Llegaste al límite de tu plan de Claude.', sufijo);
      await conElLimite(js);
      await js('varemo.limites().then(pintarLimites)');

      for (const lleno of [false, true]) {
        deSesiones.antes = { ...SE_CAMBIA, lleno };
        await conLateral(corrida, async () => {
          await clicEn(`[data-trabajo="${DEL_DESPACHO[2]!.trabajo}"]`);
          const nombre = lleno ? 'turno-detener-y-cambiar' : 'turno-cambiar';
          await pantalla(corrida, nombre, SE_CAMBIA.aqui, sufijo);
          await clicEn('#cambiar-quedarme');
        });
      }
      deSesiones.antes = NADIE_TRABAJA;
      await js(() => window.reiniciarChat());
    }),
};
