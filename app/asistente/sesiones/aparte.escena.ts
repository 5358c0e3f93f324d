// Los agentes que el asistente deja trabajando aparte: se ven en «Ahora», siguen aunque se le interrumpa o se
// le detenga, y de uno que se detiene solo se entera la persona, con un botón para volver a lanzarlo.

import { AVANCE_QUIETO } from '../../../photo/ejemplo_panel.ts';
import { recorrido } from '../../../photo/marco.ts';
import { ACABA, EMPIEZA, usa } from './comun/ejemplo.ts';
import type { SessionEvent } from './comun/eventos.ts';
import type { MensajePorMandar } from './comun/registros.ts';

const ENCARGO = 'Ampliar el instructivo de la comparativa de clientes';
const TAREA = 'a_foto_1';
const USO = 'toolu_foto_1';

const sistema = (subtype: string, datos: object): SessionEvent => ({
  type: 'system',
  subtype,
  ...datos,
});
const SUYA = { task_id: TAREA, description: ENCARGO, task_type: 'local_agent' };

const LANZA = [
  usa(
    'Agent',
    {
      description: ENCARGO,
      subagent_type: 'varemo:redactor',
      run_in_background: true,
      prompt: 'x',
    },
    USO,
  ),
  sistema('task_started', { ...SUYA, tool_use_id: USO, is_backgrounded: true }),
  sistema('background_tasks_changed', { tasks: [SUYA] }),
  { ...usa('Read', { file_path: '/x/Comparativa 2025.xlsx' }), parent_tool_use_id: USO },
];
const SE_DETIENE = [
  sistema('task_updated', { task_id: TAREA, patch: { status: 'killed', end_time: Date.now() } }),
  sistema('task_notification', { task_id: TAREA, status: 'stopped', summary: 'x' }),
  sistema('background_tasks_changed', { tasks: [] }),
  // Su sesión ya se lo dijo al asistente.
  {
    type: 'varemo_detenidos',
    varemo_detenidos: [{ id: TAREA, uso: USO, descripcion: ENCARGO, desde: Date.now() }],
  },
  ACABA,
] satisfies SessionEvent[];

export const aparte = recorrido({ nombre: 'aparte' }, async marco => {
  const { app, js, dice, panel, clicEn, hasta, revisa, foto, parte } = marco;
  const cuenta = (...eventos: SessionEvent[]) =>
    js(lista => {
      for (const ev of lista) window.alEventoChat(ev);
    }, eventos);
  const escribe = async (texto: string) => {
    await clicEn('#entrada-chat');
    await app.ventana.escribir(texto);
    await app.ventana.tecla('Enter');
    await hasta(`document.querySelector('.espera-botones button')`);
  };
  /** Lo que salió desde la última vez. */
  const mandados = () => js<MensajePorMandar[]>('mandadosEnFoto.splice(0)');
  const interrumpe = async () => {
    await clicEn('.espera-botones button');
    await clicEn('.espera-mensaje .pregunta-quita .boton-acento');
    return js(() =>
      [...document.querySelectorAll('.espera-estado')].at(-1)!.textContent.replace(/\s+/g, ' '),
    );
  };
  const ahora = async () => {
    await js('fotografo.esperarPintado()');
    return js(() => {
      document.querySelector('#tarjeta-ahora')!.scrollIntoView({ block: 'center' });
      return [...document.querySelectorAll('#ahora-filas > .ahora-fila')].map(fila =>
        fila.textContent.replace(/\s+/g, ' ').trim(),
      );
    });
  };
  const enLaCabeza = () => js(() => document.querySelector('#texto-estado')!.textContent);
  const ultimoAviso = () =>
    js(() => [...document.querySelectorAll('.burbuja.aviso')].at(-1)?.textContent ?? '');

  await panel({ avance: AVANCE_QUIETO, corridas: [] });
  await js(() => {
    document.getElementById('saludo')!.hidden = true;
  });

  await parte('en «Ahora»', async () => {
    await cuenta(EMPIEZA, ...LANZA, ACABA);
    const filas = await ahora();
    dice(
      filas.some(
        fila =>
          fila.startsWith(`Un asistente: ${ENCARGO}`) &&
          fila.includes('Leyendo Comparativa 2025.xlsx') &&
          fila.includes('sigue aunque el asistente esté libre'),
      ),
      `con el asistente libre, “Ahora” dice quién sigue y en qué va: ${filas.join(' | ')}`,
    );
    const estado = await enLaCabeza();
    dice(estado === 'Trabajando', `arriba del chat todavía no dice «Listo» (${estado})`);
    await revisa('un asistente que trabaja aparte, en «Ahora»');
    await foto('aparte-ahora');
  });

  await parte('interrumpir', async () => {
    await cuenta(EMPIEZA);
    await escribe('Mejor revisa primero la cartera de diciembre.');
    const estado = await interrumpe();
    const salieron = (await mandados()).filter(uno => !uno.esperar);
    dice(
      salieron.length === 1 &&
        salieron[0]!.ahora === true &&
        estado ===
          `Enviado · lo lee en cuanto acabe el paso en que va; “${ENCARGO}” sigue trabajando aparte`,
      `interrumpir no corta a quien trabaja aparte: ${estado}`,
    );
    await foto('aparte-interrumpir');
  });

  await parte('detener', async () => {
    await clicEn('#enviar');
    const cabeza = `document.getElementById('texto-estado').textContent`;
    await hasta(`${cabeza}.startsWith('Deteniendo')`);
    const deteniendo = await js<string>(cabeza);
    const pedidos = await mandados();
    await cuenta({ type: 'result', subtype: 'success', result: '' });
    const aviso = await ultimoAviso();
    dice(
      pedidos.length === 1 &&
        /deja lo que estabas haciendo.*No detengas a los agentes/.test(pedidos[0]!.texto ?? '') &&
        deteniendo === 'Deteniendo… en cuanto acabe el paso en que va' &&
        aviso ===
          `Lo detuviste. “${ENCARGO}” sigue trabajando aparte. Escríbele qué quieres que haga.`,
      `detenerlo, tampoco: ${aviso} (${pedidos.length} · ${deteniendo})`,
    );
  });

  await parte('se detiene solo', async () => {
    await cuenta(...SE_DETIENE);
    const aviso = await ultimoAviso();
    const boton = await js(
      () =>
        [...document.querySelectorAll('.burbuja.aviso')]
          .at(-1)
          ?.nextElementSibling?.querySelector('button')?.textContent,
    );
    dice(
      aviso === `Se detuvo “${ENCARGO}”, que corría aparte: no terminó.` &&
        boton === 'Volver a lanzarlo',
      `si se detiene solo, se dice con un botón para volver a lanzarlo: ${aviso}`,
    );
    const filas = await ahora();
    dice(
      filas.some(
        fila =>
          fila.startsWith(`Se detuvo “${ENCARGO}”`) &&
          fila.includes('platícalo: el asistente lo vuelve a lanzar'),
      ) && !filas.some(fila => fila.startsWith('Un asistente:')),
      `y en “Ahora” ya no sale como vivo: ${filas.join(' | ')}`,
    );
    const estado = await enLaCabeza();
    dice(
      estado === 'Listo',
      `y sin nadie más trabajando, arriba del chat ya dice «Listo» (${estado})`,
    );
    await revisa('un asistente aparte que se detuvo');
    await foto('aparte-detenido');
  });

  await parte('quien califica un papel', async () => {
    const { nombre } = AVANCE_QUIETO.papeles.find(({ estado }) => estado === 'calificando')!;
    const [task_id, uso] = ['a_foto_califica', 'toolu_foto_califica'];
    const description = `Calificar ${nombre}`;
    const tarea = { task_id, description, task_type: 'local_agent' };
    await cuenta(
      EMPIEZA,
      usa(
        'Agent',
        {
          description,
          subagent_type: 'general-purpose',
          run_in_background: true,
          prompt: 'x',
        },
        uso,
      ),
      sistema('task_started', { ...tarea, tool_use_id: uso, is_backgrounded: true }),
      sistema('background_tasks_changed', { tasks: [tarea] }),
      ACABA,
    );
    const filas = await ahora();
    const suyas = filas.filter(fila => fila.includes(nombre));
    dice(
      suyas.length === 1 && suyas[0]!.startsWith(`Calificando “${nombre}”`),
      `el que califica un papel sale una sola vez en “Ahora”, aunque no se llame “juez”: ${filas.join(' | ').slice(0, 300)}`,
    );
    await cuenta(sistema('background_tasks_changed', { tasks: [] }));
    await mandados();
  });

  await parte('interrumpir sin nadie aparte', async () => {
    await cuenta(EMPIEZA);
    await escribe('Otra cosa.');
    const estado = await interrumpe();
    const antes = (await mandados()).length;
    await cuenta(ACABA);
    await hasta(`mandadosEnFoto.length > 0`);
    const [sale] = await mandados();
    dice(
      antes === 1 && estado === 'Interrumpiendo…' && sale?.visible === 'Otra cosa.',
      `sin nadie aparte, corta el turno, y el mensaje sale en cuanto acaba: ${estado}`,
    );
  });
});
