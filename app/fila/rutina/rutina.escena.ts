// El panel en sus acomodos de todos los días: un rubro, sin el chat, con todo abierto y más grande; su
// título se abre donde se pique. Y la rutina del día, con lo que avisa.

import { preguntaAlPicar } from '../../../photo/antes.ts';
import { DEL_DESPACHO, senaDe } from '../../../photo/ejemplos.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLasAuditorias } from '../../cimientos/nucleo/principal/ejemplo.ts';
import type { AvisoDeRutina } from './comun/puente.ts';

/**
 * Besides filling the notices, it is the text looked for in those that carry no `texto` of their
 * own.
 */
const RENUEVA = 'el 10 de octubre a las 5 a. m.';
/**
 * Each key is also the name of the photo taken of that notice.
 */
const AVISOS: Readonly<Record<string, AvisoDeRutina>> = {
  'q2-rutina-otra': {
    tipo: 'otra',
    texto: 'La revisión de hoy la hace Ana Solís, en su compu. Si no puede, le toca a ésta.',
  },
  'rutina-limite': { tipo: 'pregunta', pct: 94, renueva: RENUEVA },
  'rutina-agotado': { tipo: 'agotado', pct: 100, renueva: RENUEVA },
};

/** Lo que quedó abierto en el panel y en la barra. */
const abierto = ({ js }: Marco) =>
  js(() =>
    [
      ...document.querySelectorAll('.visor .plegable-boton[aria-expanded="true"]'),
      ...document.querySelectorAll('.visor details[open], #lateral details[open]'),
    ]
      .filter(uno => uno.checkVisibility())
      .map(uno => uno.closest('[data-seccion]')?.getAttribute('data-seccion') ?? uno.textContent),
  );

/**
 * Opens what is folded and visible in the panel, and then the help in the sidebar.
 */
const abrirTodo = ({ js }: Marco) =>
  js(() => {
    // The list is fixed when queried, so changing `aria-expanded` does not skip buttons.
    // Visibility is checked at each turn, because an earlier click may have changed it.
    for (const boton of document.querySelectorAll<HTMLElement>(
      '.visor .plegable-boton[aria-expanded="false"]',
    ))
      if (boton.checkVisibility()) boton.click();
    for (const suya of document.querySelectorAll<HTMLElement>('#lateral .como-funciona > summary'))
      if (suya.checkVisibility()) suya.click();
    // Opening sections can leave the panel scrolled; the photos that follow start from the top.
    document.querySelector('#visor')!.scrollTo(0, 0);
  });

/**
 * Goes from the list of rubros to requesting one paper, and leaves the panel closed and at the top
 * for the next part.
 */
async function unRubro(marco: Marco): Promise<void> {
  const { js, clicEn, foto, dice, lee } = marco;
  await clicEn('#visor-rubros .plegable-boton');
  await clicEn('[data-rubro="510"] > button');
  await foto('rubro');
  // The button has no selector of its own, so it is found by its exact text and given an id that
  // the helpers can use. If no paper offers it, the step fails right here.
  await js(() => {
    const hacer = [...document.querySelectorAll('#papeles button')].find(
      uno => uno.textContent === 'Hacer',
    );
    hacer!.id = 'hacer-de-la-escena';
  });
  const HACER = '#papeles .pregunta-quita';
  await preguntaAlPicar(marco, '#hacer-de-la-escena', HACER, 'Hacerlo', { dice: ['¿Hacer “'] });
  await marco.revisa('la pregunta de “Hacer”');
  await foto('t-pregunta-hacer');
  // Picking “Hacer” only asked; this accent button is what makes the request.
  await clicEn(`${HACER} .boton-acento`);
  await marco.hasta(`document.querySelector('#papeles')?.innerText.includes('Pedido')`);
  const lista = await lee('#papeles');
  dice(lista?.texto.includes('Pedido'), 'al pedir un papel, su botón dice «Pedido»');
  await foto('rubro-pedido');
  await clicEn('#papeles-cerrar');
  await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
}

/** Cada botón a la vista que hace algo pregunta, con «Cancelar» a la mano; nada sale por picarlo. */
async function todoPregunta({ js, crearDice }: Marco): Promise<void> {
  // This function runs inside the page, so its helpers are declared within it and only a count and
  // some texts come back.
  const { claves, malos } = await js(async () => {
    const seVe = (uno?: HTMLElement | null) => uno?.checkVisibility() === true;
    const sePuede = (uno: HTMLElement) =>
      seVe(uno) && !uno.matches(':disabled, [aria-disabled="true"]');
    // Buttons with the same key ask the same thing, so the set tries each key once. They are
    // gathered before any click, while nothing has changed yet.
    const claves = new Set(
      [...document.querySelectorAll<HTMLElement>('#visor [data-pregunta]')]
        .filter(sePuede)
        .map(uno => uno.dataset.pregunta!),
    );
    // A question can appear as a box within the panel or as the open popover; either counts if it
    // is visible.
    const abierta = () =>
      [...document.querySelectorAll<HTMLElement>('.pregunta-quita, #globo:popover-open')].find(
        seVe,
      );
    const acomodada = () => new Promise(listo => setTimeout(listo, 50));
    const malos: string[] = [];
    for (const clave of claves) {
      const boton = document.querySelector<HTMLElement>(`[data-pregunta="${CSS.escape(clave)}"]`)!;
      // An earlier click may have hidden or disabled this one since the keys were gathered.
      if (!sePuede(boton)) continue;
      const rotulo = `${boton.textContent} (${clave})`;
      // If this count grows after the click, the button sent something without asking.
      const antes = window.mandadosEnFoto.length;
      boton.click();
      await acomodada();
      const pregunta = abierta();
      // With no main button this is an empty text, which the check below also reports.
      const principal = pregunta?.querySelector('.boton-acento, .peligro')?.textContent ?? '';
      const foco = document.activeElement!.textContent;
      // First, there must be a question and nothing sent. Then its main button must say what it
      // does, so “Aceptar” is reported, and the focus must be on “Cancelar”, so that a stray Enter
      // does nothing.
      if (!pregunta || window.mandadosEnFoto.length !== antes) malos.push(rotulo);
      else if (['', 'Aceptar', 'Sí', 'OK'].includes(principal) || foco !== 'Cancelar')
        malos.push(`su pregunta: ${rotulo}, “${principal}”, con el foco en “${foco}”`);
      // Es el que tiene el foco.
      (document.activeElement as HTMLElement).click();
      await acomodada();
      const queda = abierta();
      if (queda) malos.push(`no se cierra: ${rotulo}, ${queda.textContent}`);
    }
    return { claves: claves.size, malos };
  });
  // The minimum of 8 keeps an almost empty panel from passing: with no buttons found there would
  // be no bad ones either.
  crearDice('t')(
    claves >= 8 && malos.length === 0,
    `los ${claves} botones a la vista que hacen algo preguntan antes: ${malos.join('; ')}`,
  );
}

/** Donde se pique el título de una sección, se abre o se cierra. */
async function suTitulo(marco: Marco): Promise<void> {
  const { js, app, foto } = marco;
  const dice = marco.crearDice('clic');
  // Returns window coordinates, valid only until something moves. That is why it is called again
  // before each click.
  const medir = () =>
    js(() => {
      const seccion = document.querySelector('#visor-rubros')!;
      // Scrolls only if the title starts in the last 90 pixels of the window or below, where it
      // could not be clicked well.
      if (seccion.getBoundingClientRect().top > innerHeight - 90)
        seccion.scrollIntoView({ block: 'start' });
      const centro = (que: string) => {
        const { left, top, width, height } = seccion.querySelector(que)!.getBoundingClientRect();
        return [Math.round(left + width / 2), Math.round(top + height / 2)] as const;
      };
      const { left, right, top, width } = seccion.getBoundingClientRect();
      // The side points use the height of the name, so they fall on the title's row even when the
      // section is open and much taller.
      const [, alto] = centro('.plegable-nombre');
      return {
        'en el nombre': centro('.plegable-nombre'),
        'en la flecha': centro('.flecha'),
        'en la flecha, sosteniendo el clic': centro('.flecha'),
        'junto al borde derecho': [Math.round(right - 6), alto],
        'junto al borde de arriba': [Math.round(left + width / 2), Math.round(top + 6)],
        'junto al borde izquierdo': [Math.round(left + 6), alto],
      } as const;
    });
  const SU_BOTON = `document.querySelector('#visor-rubros .plegable-boton').getAttribute('aria-expanded')`;
  for (const donde of Object.keys(await medir())) {
    // The previous click opened or closed the section, so the earlier coordinates may no longer
    // hold. The cast only serves to index by name.
    const [x, y] = (await medir())[donde as 'en el nombre'];
    // Each click must flip the state, whichever it was: from 'false' it waits for 'true', and the
    // next point expects the reverse.
    const antes = await js<string>(SU_BOTON);
    await app.ventana.mover(x, y);
    // Only the point whose name says so holds the button down, for 700 ms; a long press must also
    // toggle.
    await app.ventana.clic(x, y, { sostiene: donde.includes('sosteniendo') ? 700 : 0 });
    const cambio = await marco.hasta(`${SU_BOTON} !== '${antes}'`, 3000);
    dice(cambio, `${donde} (${x}, ${y})`);
  }
  // The pointer is still over the title, which is what this photo shows; then it is moved away so
  // later ones don't carry the highlight.
  await foto('titulo-resaltado');
  await app.ventana.mover(0, 0);
}

async function masGrande(marco: Marco): Promise<void> {
  const { app, foto, hasta } = marco;
  // The factor in use is kept so the `finally` can restore it even if a photo fails; otherwise the
  // remaining parts would run enlarged.
  const deSiempre = app.letra().factor;
  try {
    for (const factor of [1.25, 1.5, 1.75]) {
      await app.ventana.ponerZoom(factor);
      // The zoom takes a moment to reach the page, and the ratio is a decimal, so it is compared
      // with a margin. The photos are named 125, 150 and 175.
      await hasta(`Math.abs(devicePixelRatio - ${factor}) < 0.001`);
      await foto(`zoom-${factor * 100}`);
    }
  } finally {
    await app.ventana.ponerZoom(deSiempre);
  }
}

async function laRutina(marco: Marco): Promise<void> {
  const { js, clicEn, foto, revisa, lee, dice } = marco;
  // Paints a known schedule and reads it 100 ms later. The pattern demands non-breaking spaces in
  // the hour, which are what keep it on one line.
  const entera = await js(() => {
    const horario = { modo: 'sola', hora: '08:00', dias: [1, 2, 3, 4, 5], pausada: false } as const;
    window.pintarRutina({ ...horario, resumen: 'Lun a vie, 8:00 a. m.' });
    return new Promise<boolean>(listo =>
      setTimeout(() => {
        const dicho = document.querySelector('#rutina-resumen')!.textContent!;
        listo(/8:00\u00a0a\.\u00a0m\./.test(dicho));
      }, 100),
    );
  });
  dice(entera, 'la hora de la rutina nunca se parte en dos renglones');
  await clicEn('#rutina-boton');
  await revisa('la rutina del día');
  await foto('rutina');
  await preguntaAlPicar(marco, '#rutina-listo', '#rutina-panel .pregunta-quita', 'Que corra sola', {
    dice: ['¿Que corra sola?', 'corre sola a las ', 'sin que nadie la pida'],
    sinAsistente: true,
  });
  await foto('rutina-pregunta');
  // The question is dismissed first and then the box, so the schedule is not saved.
  await clicEn('#rutina-panel .pregunta-quita .boton-texto');
  await clicEn('#rutina-cancelar');
  for (const [nombre, aviso] of Object.entries(AVISOS)) {
    // The notice goes as an argument because the function runs in the page and cannot see this
    // file's variables.
    await js(suyo => window.avisarRutina(suyo), aviso);
    await js(() => document.querySelector('#aviso-rutina')!.scrollIntoView({ block: 'nearest' }));
    const visto = await lee('#aviso-rutina');
    dice(
      visto?.seVe && visto.texto.includes(aviso.texto ?? RENUEVA),
      `lo que avisa la rutina: ${visto?.texto}`,
    );
    await foto(nombre);
    // Closes each notice before showing the next.
    await clicEn('#aviso-rutina button');
  }
}

export const rutina = recorrido({ nombre: 'rutina', etiqueta: 'cerrado' }, async marco => {
  const { js, clicEn, foto, panel, dice, revisa, pon } = marco;
  await panel();
  await marco.parte('un rubro', () => unRubro(marco));
  await marco.parte('el título de una sección', () => suTitulo(marco));

  await clicEn('#ocultar-asistente');
  await foto('sin-chat');
  await abrirTodo(marco);
  await foto('secciones-sin-chat');
  await js(() => document.querySelector('#visor')!.scrollTo(0, 700));
  await foto('lanzador');
  await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
  await clicEn('#ver-asistente');
  await marco.aireTres('el visor con todas sus secciones abiertas y el asistente');
  await foto('secciones-con-chat');
  // It goes after opening everything because it only tries visible buttons.
  await marco.parte('todo lo que hace algo', () => todoPregunta(marco));

  // Changes to another audit with sections still open from the previous one, which is what the
  // check below needs.
  pon(deLasAuditorias, { abierta: DEL_DESPACHO[1]!.trabajo });
  await panel({ trabajo: senaDe(DEL_DESPACHO[1]!), empresa: DEL_DESPACHO[1]!.empresa });
  await js('varemo.auditorias().then(pintarAuditorias)');
  await js("mostrar('asistente')");
  // Its result is not used: if something stays open, the following check fails and names it.
  await marco.hasta(
    `!document.querySelector('.visor .plegable-boton[aria-expanded="true"]')`,
    3000,
  );
  const quedo = await abierto(marco);
  dice(
    quedo.length === 0,
    `al cambiar de auditoría, todo cerrado otra vez (abiertas: ${quedo.join(', ')})`,
  );

  await marco.parte('más grande', () => masGrande(marco));
  // The extra review is only for the pass that carries a suffix.
  await enLasDos(marco, async sufijo => {
    if (sufijo) await revisa('el panel en la ventana chica, con la letra más grande');
    await foto(`panel-cerrado${sufijo}`);
  });
  await marco.parte('la rutina', () => laRutina(marco));
});
