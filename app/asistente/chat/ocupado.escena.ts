// Los botones que le piden trabajo largo al asistente mientras trabaja: se ven apagados, dicen por qué y se
// dejan en fila, que sale sola al acabar o se quita si se detiene.

import { GLOBO, leerPregunta, preguntaAlPicar } from '../../../photo/antes.ts';
import { recienDadaDeAlta } from '../../../photo/ejemplo_panel.ts';
import { platicaNueva } from '../../../photo/ejemplos.ts';
import { recorrido } from '../../../photo/marco.ts';
import { ACABA, EMPIEZA, usa } from '../sesiones/comun/ejemplo.ts';
import type { SessionEvent } from '../sesiones/comun/eventos.ts';
import type { MensajePorMandar } from '../sesiones/comun/registros.ts';

const PIDE = 'Revisa lo nuevo y dime qué llegó, qué papeles están listos y qué falta pedir.';
const PASOS = [
  usa('mcp__plugin_varemo_reglas__reglas_sistema'),
  usa('Read', { file_path: '/ejemplo/Arqueo de caja 2025.xlsx' }),
  usa('Bash', { description: 'Lanzando “Arqueo de caja”' }),
];
const BOTON = '#revisar-nuevo';

export const ocupado = recorrido({ nombre: 'ocupado', etiqueta: 'apagado' }, async marco => {
  const { app, js, dice, panel, clicEn, hasta, lee, revisa, foto } = marco;
  const cuenta = (...eventos: SessionEvent[]) =>
    js(lista => {
      for (const ev of lista) window.alEventoChat(ev);
    }, eventos);
  const trabaja = () => cuenta({ ...EMPIEZA, varemo_t: Date.now() - 4 * 60_000 }, ...PASOS);
  const elBoton = () =>
    js(cual => {
      const boton = document.querySelector<HTMLElement>(cual)!;
      return {
        texto: boton.textContent!.trim(),
        apagado: boton.getAttribute('aria-disabled'),
        opacidad: getComputedStyle(boton).opacity,
        title: boton.title,
      };
    }, BOTON);
  const abierto = () => js<boolean>(`!!document.querySelector('#globo:popover-open')`);
  const pedidos = async () =>
    ((await js('mandadosEnFoto')) as MensajePorMandar[]).map(({ visible }) => visible);

  /** El globo, pegado abajo de su botón y dentro de la ventana. */
  const pegado = () =>
    js(cual => {
      const suyo = document.querySelector(cual)!.getBoundingClientRect();
      const { top, left, right, bottom } = document
        .querySelector('#globo')!
        .getBoundingClientRect();
      const junto = top >= suyo.bottom - 1 && top - suyo.bottom < 30;
      return junto && left >= 0 && right <= innerWidth && bottom <= innerHeight;
    }, BOTON);

  // Sin saber qué se pidió, nada se le pide solo al asistente.
  await panel({ calificarPedidas: undefined });
  await preguntaAlPicar(marco, BOTON, GLOBO, 'Revisar lo nuevo', {
    dice: ['¿Revisar lo nuevo?', 'Le llega al asistente: Revisa lo nuevo'],
  });
  dice(await pegado(), 'libre, “Revisar lo nuevo” pregunta en su globo, pegado abajo del botón');
  await revisa('la pregunta de “Revisar lo nuevo”');
  await foto('t-globo-revisar');
  await js('varemo.visor().then(pintarVisor)');
  dice(
    (await leerPregunta(marco, GLOBO))?.foco === 'Cancelar',
    'al volver a pintar el panel sigue abierta, con “Cancelar” a la mano',
  );
  await clicEn(`${GLOBO} .boton-vidrio`);
  await clicEn('#ocultar-asistente');
  await clicEn(BOTON);
  dice((await abierto()) && (await pegado()), 'sin el chat, igual');
  await foto('t-globo-revisar-ancho');
  await clicEn(`${GLOBO} .boton-vidrio`);
  dice(!(await abierto()) && (await pedidos()).length === 0, '“Cancelar” lo cierra y no sale nada');
  await clicEn('#ver-asistente');

  await platicaNueva(js);
  await js(() => {
    document.getElementById('saludo')!.hidden = true;
    window.agregar('tuya', 'Haz el papel “Arqueo de caja” del rubro 500.');
  });
  await trabaja();
  const apagado = await elBoton();
  dice(
    apagado.apagado === 'true' && apagado.opacidad === '0.45',
    'mientras trabaja, “Revisar lo nuevo” se ve apagado',
  );
  dice(apagado.title === 'El asistente está trabajando.', 'y al pasar el cursor dice por qué');

  await clicEn(BOTON);
  const globo = await lee('#globo');
  const cabe = await pegado();
  dice(await abierto(), 'al picarle sale su globo');
  dice(
    globo?.texto.includes(
      'Baja lo que llegó a las carpetas del cliente y del equipo, lo acomoda por rubro y papel',
    ),
    `que dice qué hace (${globo?.texto})`,
  );
  dice(globo?.texto.includes('El asistente está trabajando.'), 'y por qué está apagado');
  dice(
    globo?.botones.map(([texto]) => texto).join() === 'Ahora no,Lo reviso al terminar',
    'con “Lo reviso al terminar” para ponerlo en fila',
  );
  dice(cabe, 'pegado abajo del botón y dentro de la ventana');
  dice((await pedidos()).length === 0, 'sin pedirle nada al asistente');
  await revisa('el globo de un botón apagado');
  await foto('revisar-ocupado');
  await clicEn(BOTON);
  dice(!(await abierto()), 'otro clic en el botón lo cierra');

  const enFila = async () => {
    await clicEn(BOTON);
    await clicEn('#globo-botones .boton-acento');
  };
  await enFila();
  const espera = await elBoton();
  dice(
    espera.texto === 'Revisión en fila' && espera.apagado === null && !(await abierto()),
    'con “Lo reviso al terminar”, el botón dice “Revisión en fila” y el globo se cierra',
  );
  await foto('revisar-en-fila');
  await clicEn(BOTON);
  const cuando = await lee('#globo');
  dice(
    cuando?.texto.includes('En fila: se manda en cuanto el asistente termine') &&
      cuando.texto.includes('Quitar de la fila'),
    'en fila, al picarle dice cuándo corre y deja quitarlo',
  );
  await app.ventana.tecla('Escape');
  dice(await hasta(`!document.querySelector('#globo:popover-open')`, 5000), 'Escape lo cierra');

  await cuenta({ ...ACABA, subtype: 'success' });
  await hasta('mandadosEnFoto.length > 0', 5000);
  const libre = await elBoton();
  const salio = await pedidos();
  dice(
    salio.length === 1 && salio[0] === PIDE,
    `al acabar el turno se pide solo, una vez: ${salio.join(' · ')}`,
  );
  dice(libre.texto === 'Revisar lo nuevo', 'y el botón vuelve a decir “Revisar lo nuevo”');

  await trabaja();
  await enFila();
  await clicEn('#enviar');
  await cuenta({ ...ACABA, subtype: 'error_during_execution' });
  const aviso = await lee('#mensajes > :nth-last-child(1 of .burbuja.aviso)');
  dice(
    aviso?.texto.includes('“Revisar lo nuevo” ya no va en fila') &&
      (await pedidos()).length === 1 &&
      (await elBoton()).texto === 'Revisar lo nuevo',
    `si lo detienes, se quita de la fila y lo dice: ${aviso?.texto}`,
  );

  await trabaja();
  await panel(recienDadaDeAlta({ estado: 'pendiente' }));
  await clicEn('#preparar-auditoria');
  const preparar = await lee('#globo');
  dice(
    ['Preparar la auditoría', 'El asistente está trabajando.', 'La preparo al terminar'].every(
      parte => preparar?.texto.includes(parte),
    ),
    '“Preparar la auditoría”, igual: apagado, dice por qué y se pone en fila',
  );
  await revisa('«Preparar la auditoría», mientras trabaja');
  await foto('preparar-ocupado');
});
