// «Lo tuyo»: los pasos del papel de cada quien en su despacho, del renglón de arriba a la tarjeta completa. Cada botón
// tiene que llevar al lugar de verdad, o decir por qué hoy no hay nada ahí.

import { enVariasCompus, LA_ENCARGADA } from '../../../photo/ejemplo_equipo.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { foto as deLosCelulares, losDeEjemplo } from '../../distancia/celular/principal/ejemplo.ts';
import { foto as deLasDecisiones } from '../../distancia/decisiones/principal/ejemplo.ts';
import { ejemplo as loDeOtraCompu } from '../../equipo/entre_compus/comun/ejemplo.ts';
import type { Parte } from './comun/estado.ts';
import { foto as deLaGuia } from './principal/ejemplo.ts';

/**
 * Matches exactly one ordinary button followed by «Saltar» as text: 'Ver una auditoría,(Saltar)'
 * does, 'Ver una auditoría*,(Saltar)' does not because of the accent mark, and two ordinary
 * buttons do not because of the extra comma.
 */
const UNO_Y_SALTAR = /^[^*(),]+,\(Saltar\)$/;

/** La tarjeta, como se lee: de cada botón, `*` si va lleno y entre paréntesis si es sólo texto. */
const leer = ({ js }: Marco) =>
  js(() => {
    const limpio = (uno: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
    // The accent class is tested first and whatever has neither class falls into the parentheses,
    // so a button that loses its style shows up as a different string in the checks.
    const boton = (uno: Element) =>
      uno.matches('.boton-acento')
        ? `${limpio(uno)}*`
        : uno.matches('.boton-vidrio')
          ? limpio(uno)
          : `(${limpio(uno)})`;
    // A step counts as `hecho` only when its card has the class and its chip also says «Listo», so
    // the look and the words have to agree.
    const pasos = [...document.querySelectorAll<HTMLElement>('.paso-guia')].map(uno => ({
      id: uno.dataset.paso!,
      titulo: limpio(uno.querySelector('h2')),
      nota: limpio(uno.querySelector('.nota')),
      actual: uno.matches('.actual'),
      hecho: uno.matches('.hecho') && limpio(uno.querySelector('.chip')) === 'Listo',
      botones: [...uno.querySelectorAll('.paso-accion button')].map(boton).join(),
    }));
    const seVe = (cual: string) => document.querySelector(cual)!.checkVisibility();
    // `cierra` is false while the closing button is hidden and its label once it shows, which lets
    // one field serve both `!tarjeta.cierra` and the comparison with 'Entendido'.
    return {
      titulo: limpio(document.querySelector('#vista-guia-titulo')),
      nota: limpio(document.querySelector('#guia-nota')),
      arriba: document.querySelector('#vista-guia')!.scrollTop === 0,
      despues: seVe('#guia-despues-abajo'),
      cierra: seVe('#guia-empezar') && limpio(document.querySelector('#guia-empezar')),
      pasos,
      ids: pasos.map(({ id }) => id).join(),
      titulos: pasos.map(({ titulo }) => titulo).join(' · '),
    };
  });

/** Pone al día el renglón de arriba y dice qué se lee en él; nada si no está. */
async function aviso({ js, lee }: Marco): Promise<string> {
  // Leaves whatever screen was open and asks for the state again, so it can be called at any point
  // of the walk, also after the example has been changed with `pon`.
  await js("mostrar('asistente'), varemo.guia().then(ponerGuia)");
  const suyo = await lee('#aviso-guia');
  // A row that is absent and one that is hidden both give the empty string, which is what the
  // checks for a finished card compare with.
  return suyo?.seVe ? suyo.texto : '';
}

/** La abre como la persona, desde el renglón de arriba. */
async function abrir(marco: Marco) {
  // Needs the row on screen, so callers run `aviso` first. With every step done there is no row to
  // click, and `desdeLaCuenta` or `enLaCuenta` is the way in.
  await marco.clicEn('#aviso-guia');
  await marco.hasta("document.querySelector('.paso-guia')?.checkVisibility()");
  return leer(marco);
}

/**
 * The selector also fits «Saltar», but the step's own button comes first in the card, an order
 * that the button checks on the freshly opened cards confirm.
 */
const hacer = ({ clicEn }: Marco, id: string) => clicEn(`[data-paso="${id}"] .paso-accion button`);
/**
 * Looks at the marks kept by the example and not at the page, so it proves that the click was
 * recorded. Missing marks at any level give false.
 */
const visto = (parte: Parte, id: string) => deLaGuia.marcas[parte]?.pasos?.[id] === 'visto';

/** Pica el botón de un paso y espera a que se abra la copia a la que lleva. */
async function enSuCopia(marco: Marco, id: string, seccion = '') {
  const { js, hasta, lee } = marco;
  // Starts from the panel each time, so one call can follow another even though the previous one
  // ended inside a copy.
  await aviso(marco);
  await abrir(marco);
  await hacer(marco, id);
  const lista = seccion && `#${seccion}`;
  // `lista` is pasted in as a string literal. When empty, `!''` is true and the query after it
  // never runs, which matters because `querySelector('')` throws; with '#lista-revisar' the left
  // side is false and the section must be unfolded.
  await hasta(`document.body.matches('.solo-ver') && !document.querySelector('[aria-busy="true"]')
    && (!'${lista}' || document.querySelector('${lista} .plegable-boton').ariaExpanded === 'true')`);
  // Without a section `abierta` is false by construction, so it means something only to callers
  // that pass one. `foco` is there for the messages.
  return {
    copia: (await lee('#visor-titulo'))?.texto ?? '',
    soloVer: await js<boolean>("document.body.matches('.solo-ver')"),
    abierta:
      !!lista &&
      (await js<boolean>(
        `document.querySelector('${lista} .plegable-boton').checkVisibility() &&
          document.querySelector('${lista} .plegable-boton').ariaExpanded === 'true'`,
      )),
    foco: await js(() => {
      const suyo = document.activeElement!;
      return `${suyo.textContent!.trim()}${suyo.matches('.a-distancia') ? ', a distancia' : ''}`;
    }),
  };
}

/** Con todo hecho no hay renglón arriba: la tarjeta se repasa desde «Tu cuenta». */
async function desdeLaCuenta({ clicEn, hasta }: Marco): Promise<void> {
  await clicEn('#cuenta-boton');
  await hasta("document.querySelector('#ver-los-pasos')?.checkVisibility()");
  await clicEn('#ver-los-pasos');
  // The closing button stays hidden while steps are pending, so this route is only for a finished
  // card; with an unfinished one the wait would not be met.
  await hasta("document.querySelector('#guia-empezar').checkVisibility()");
}

export const loTuyoSocio = recorrido({ nombre: 'lo-tuyo-socio', etiqueta: 'j' }, async marco => {
  const { js, pon, dice, clicEn, hasta, lee, revisa, diseno, foto, panel } = marco;
  pon(deLaNube, { cuenta: 'copia' });
  pon(deLaGuia, { momento: null, marcas: {}, socio: {} });
  // Keeps the rest of the phones example and empties its list. With no marks either, all five
  // steps start out pending.
  pon(deLosCelulares, { celulares: { ...losDeEjemplo(), celulares: [] } });
  await panel();

  const primero = await aviso(marco);
  dice(
    primero === 'Lo tuyo como socio · 0 de 5' &&
      !(await js("document.querySelector('#vista-guia').checkVisibility()")),
    `arriba, cuántos lleva; la tarjeta no se abre sola (${primero})`,
  );
  await foto('j-socio-aviso');

  // The exact ids fix both the five steps and their order. The accent button belongs to the first
  // step alone, and each of the others must fit `UNO_Y_SALTAR`.
  const tarjeta = await abrir(marco);
  const [uno, ...demas] = tarjeta.pasos;
  dice(
    tarjeta.arriba &&
      tarjeta.titulo === 'Lo tuyo como socio' &&
      tarjeta.ids === 'despacho,asi,aprobar,insistio,celular' &&
      uno!.actual &&
      uno!.botones === 'Abrir “Del despacho”*,(Saltar)' &&
      demas.every(({ botones }) => UNO_Y_SALTAR.test(botones)) &&
      tarjeta.despues &&
      !tarjeta.cierra,
    `sus cinco pasos, con el botón lleno en el que sigue: ${tarjeta.titulos}`,
  );
  await revisa('lo tuyo como socio');
  await foto('j-socio-pasos');

  await hacer(marco, 'despacho');
  // The table is waited for through its first visible row, so that the count below is not taken
  // from an empty one.
  await hasta("document.querySelector('#despacho-tabla .fila-despacho')?.checkVisibility()");
  const titulo = (await lee('#visor-titulo'))?.texto;
  const filas = await js(() => document.querySelectorAll('.fila-despacho').length);
  dice(
    titulo === 'Todas las auditorías' && filas >= 2 && visto('socio', 'despacho'),
    `“Abrir “Del despacho”” lleva a la tabla de todas (${titulo}: ${filas})`,
  );
  const van = await aviso(marco);
  const avanza = await abrir(marco);
  // Beyond the count, the accent mark has to move on to the second step, which shows that the
  // current step is the next pending one.
  dice(
    van === 'Lo tuyo como socio · 1 de 5' &&
      avanza.pasos[0]!.hecho &&
      avanza.pasos[1]!.actual &&
      avanza.pasos[1]!.botones.startsWith('Ver una auditoría*'),
    `al volver, ese paso está listo y sigue el otro (${van})`,
  );
  await foto('j-socio-avanza');

  // Taken ahead of 'asi', which is the current step: a step can be done out of turn and is still
  // recorded.
  const aprobar = await enSuCopia(marco, 'aprobar', 'lista-revisar');
  dice(
    aprobar.soloVer && aprobar.abierta && visto('socio', 'aprobar'),
    `“Ver qué revisar” abre la copia que lo espera, en «Para revisar» (${JSON.stringify(aprobar)})`,
  );
  await diseno('lo que espera tu aprobación');
  await foto('j-socio-aprobar');

  const insistio = await enSuCopia(marco, 'insistio', 'lista-sostenido');
  dice(
    insistio.soloVer &&
      insistio.abierta &&
      visto('socio', 'insistio') &&
      (await lee('#sostenido-espera'))?.seVe,
    `“Ver qué autorizar”, en «Lo que chocó con un aviso» (${JSON.stringify(insistio)})`,
  );
  await diseno('lo que espera al socio');
  await foto('j-socio-insistio');

  const asi = await enSuCopia(marco, 'asi');
  // `enSuCopia` waits for the copy but not for the focus, which may arrive later. That is why the
  // focus is waited for and read again here, instead of trusting `asi.foco`.
  await hasta("document.activeElement.textContent.trim() === 'Así'");
  const enfocado = (await js<string>('document.activeElement.textContent')).trim();
  dice(
    asi.soloVer && enfocado === 'Así' && visto('socio', 'asi'),
    `“Ver una auditoría” llega a una con un “Así” por decidir, y lo deja a la mano (${asi.copia}: ${enfocado})`,
  );
  await diseno('decidir con Así');
  await foto('j-socio-asi');

  await aviso(marco);
  await abrir(marco);
  // This step opens the account sheet and not a copy, so `enSuCopia`, which waits for `.solo-ver`,
  // does not fit.
  await hacer(marco, 'celular');
  await hasta("document.activeElement.textContent.trim() === 'Usar desde mi celular'");
  const celular = await js(() => {
    const suyo = document.activeElement!;
    // If the focused button is outside a sheet part, top becomes -1 and the check fails. Otherwise
    // the part must start at least 120 pixels above the bottom edge: above 680 in a window 800
    // high.
    const { top } = suyo.closest('.parte-hoja')?.getBoundingClientRect() ?? { top: -1 };
    return { foco: suyo.textContent!.trim(), aLaVista: top >= 0 && top < innerHeight - 120 };
  });
  // Four are done by now: despacho, aprobar, insistio and asi. The button just clicked adds
  // nothing, because `pasosDelSocio` takes this step's state from the phone and from a skip mark,
  // never from having been seen.
  const sigue = (await js('varemo.guia()')) as { tuyo: { hechos: number } };
  dice(
    celular.foco === 'Usar desde mi celular' && celular.aLaVista && sigue.tuyo.hechos === 4,
    `“Conectar mi celular” abre su parte en Tu cuenta, y no cuenta hasta que se conecte uno (${JSON.stringify(celular)}, ${sigue.tuyo.hechos} de 5)`,
  );
  await foto('j-socio-celular');
  await clicEn('#cuenta .hoja-cabeza [aria-label="Cerrar"]');

  // The marks are left alone: four seen steps plus a connected phone complete the five.
  pon(deLaGuia, { socio: { celular: true } });
  await js('salirDelDespacho()');
  const ninguno = await aviso(marco);
  await desdeLaCuenta(marco);
  const completa = await leer(marco);
  dice(
    ninguno === '' &&
      completa.titulo === 'Ya conoces lo tuyo' &&
      completa.pasos.every(({ hecho }) => hecho) &&
      !completa.despues &&
      completa.cierra === 'Entendido' &&
      completa.nota.includes('Configuración › Tu cuenta'),
    `con todos hechos ya no hay renglón arriba, y la tarjeta dice dónde repasarlos (${completa.nota})`,
  );
  await diseno('lo tuyo como socio, completo');
  await foto('j-socio-listo');
  await clicEn('#guia-empezar');
  // The wait comes first in the condition, so the row is looked for only once the panel is back.
  dice(
    (await hasta("document.querySelector('#vista-asistente').checkVisibility()")) &&
      !(await lee('#aviso-guia'))?.seVe,
    '«Entendido» regresa al panel',
  );

  // Starts over with a single step seen, to give the decisions below a known count of 1 to raise.
  pon(deLaGuia, { marcas: { socio: { pasos: { despacho: 'visto' } } }, socio: {} });
  pon(deLasDecisiones, { aprisa: false, decisiones: null });
  const antes = await aviso(marco);
  // Four decisions that must add just two steps: the second 'aprobar' finds its step already done
  // and 'platica_pendiente' adds none of its own to the count, so it goes from 1 to 3.
  for (const tipo of ['asi_pendiente', 'aprobar', 'aprobar', 'platica_pendiente'])
    await js(`varemo.decidirDistancia({ tipo: '${tipo}', objeto: {}, copia: {} })`);
  // `aviso` is not called here, because it would ask for the state itself. The row has to change
  // on its own while the panel is open.
  await hasta("document.querySelector('#aviso-guia').textContent.includes('3 de 5')");
  const despues = (await lee('#aviso-guia'))?.texto;
  dice(
    antes === 'Lo tuyo como socio · 1 de 5' &&
      despues === 'Lo tuyo como socio · 3 de 5' &&
      visto('socio', 'asi') &&
      visto('socio', 'aprobar'),
    `lo que se decide desde una copia cumple su paso, una sola vez (${antes} → ${despues})`,
  );
  await foto('fixapp14-lo-tuyo-como-socio-cuenta');
});

/** A dónde lleva cada paso del encargado: la sección que abre y lo que deja a la mano, o lo que dice si hoy no hay nada. */
const LLEVAN = [
  ['nuevo', '', 'Revisar lo nuevo', 'Aquí arriba está “Revisar lo nuevo”'],
  ['revisar', '#lista-revisar', '', ''],
  ['pendientes', '#lista-pendientes', 'Así', ''],
  ['correo', '#lista-cliente', 'Copiar el correo', ''],
  ['contra', '#lista-equipo', '', 'Todavía no hay papeles del equipo para comparar'],
] as const;

/**
 * Also the first part of the joint card's order, so a step added to this role has to be added here
 * for both checks, and the counts of six and nine change with it.
 */
const SUYOS = 'nuevo,pendientes,correo,revisar,reparto,contra';

/** Las partes de «Tu cuenta» que hablan de sus pasos. */
async function enLaCuenta({ js, clicEn, hasta }: Marco) {
  // Leaves the account sheet open, and callers rely on it: they photograph it or go on to click
  // «Ver los pasos».
  await clicEn('#cuenta-boton');
  await hasta("document.querySelector('#ver-los-pasos')?.checkVisibility()");
  return js(() => {
    const partes = [...document.querySelectorAll<HTMLElement>('#cuenta-cuerpo > .parte-hoja')]
      .filter(
        una => una.checkVisibility() && una.querySelector('h3')!.textContent!.startsWith('Lo tuyo'),
      )
      .map(una => {
        // Brings the part to the middle of the sheet, so that it is in view for the photo taken
        // after the call.
        una.scrollIntoView({ block: 'center' });
        const botones = [...una.querySelectorAll('.parte-cuerpo button')].map(b => b.textContent);
        // The array of labels turns into comma-separated text inside the template, as in 'Lo tuyo
        // como encargado [Ver los pasos]'.
        return `${una.querySelector('h3')!.textContent} [${botones}]`;
      });
    // Two parts would come out joined by a comma, so comparing with the text of one also proves
    // that there is no second.
    return partes.join();
  });
}

export const loTuyoEncargado = recorrido(
  { nombre: 'lo-tuyo-encargado', etiqueta: 'm' },
  async marco => {
    const { js, pon, dice, clicEn, hasta, lee, revisa, diseno, foto, panel } = marco;
    pon(deLaNube, { cuenta: 'copia' });
    // Only `encargado` is given, without `socio`, so the card holds this role's six steps and none
    // from the other.
    pon(deLaGuia, { momento: null, marcas: {}, encargado: {} });
    await panel();
    const primero = await aviso(marco);
    dice(primero === 'Lo tuyo como encargado · 0 de 6', `arriba, cuántos lleva (${primero})`);
    await foto('m-encargado-aviso');

    const tarjeta = await abrir(marco);
    const [uno, ...demas] = tarjeta.pasos;
    dice(
      tarjeta.titulo === 'Lo tuyo como encargado' &&
        tarjeta.ids === SUYOS &&
        uno!.botones === 'Ver dónde está*,(Saltar)' &&
        demas.every(({ botones }) => UNO_Y_SALTAR.test(botones)) &&
        tarjeta.despues &&
        !tarjeta.cierra &&
        tarjeta.nota.includes('en la que tienes abierta'),
      `sus seis pasos, cada uno en la auditoría abierta: ${tarjeta.titulos}`,
    );
    await revisa('lo tuyo como encargado');
    await foto('m-encargado-pasos');

    // The holder of the account who has not said which role is theirs gets the same six steps,
    // because in `delEncargado` `sinElegir` is enough for `lleva`; `tituloDe` then chooses the
    // title that does not name the role.
    pon(deLaGuia, { encargado: { sinElegir: true } });
    const sinPapel = await aviso(marco);
    const suya = await abrir(marco);
    dice(
      sinPapel === 'Lo tuyo al llevar tus auditorías · 0 de 6' &&
        suya.titulo === 'Lo tuyo al llevar tus auditorías' &&
        suya.ids === SUYOS,
      `al titular que no ha dicho su papel no lo llama encargado (${sinPapel})`,
    );
    await foto('fixchico14-titular-sin-papel-guia');
    // Puts the plain role back, since the rest of the walk expects its title.
    pon(deLaGuia, { encargado: {} });

    for (const [id, seccion, foco, nota] of LLEVAN) {
      await aviso(marco);
      await abrir(marco);
      await hacer(marco, id);
      // A step with a `nota` is one that explains itself in the row, so the note is the signal;
      // the others are ready when their section unfolds. The note is asked about first, as 'nuevo'
      // has no section to build a selector from.
      await hasta(
        nota
          ? `document.querySelector('#aviso-guia-nota').checkVisibility()`
          : `document.querySelector('${seccion} .plegable-boton').ariaExpanded === 'true'`,
      );
      // Gives an empty string when the focus is not on a button. In the check below an empty
      // `foco` accepts anything, since every string starts with the empty one; that is the case
      // for 'revisar' and 'contra'.
      const llego = await js(() =>
        document.activeElement!.matches('button')
          ? document.activeElement!.textContent!.trim()
          : '',
      );
      const dicho = await lee('#aviso-guia-nota');
      // La nota habla de los botones del título: no los esconde por enseñarse ella.
      const arriba = await js(() => document.querySelector('#visor')!.scrollTop === 0);
      // The note must appear with the expected words when the row of `LLEVAN` has one, and must
      // stay hidden when it has none.
      dice(
        visto('encargado', id) &&
          (id !== 'nuevo' || arriba) &&
          llego.startsWith(foco) &&
          (nota ? dicho?.seVe && dicho.texto.startsWith(nota) : !dicho?.seVe),
        `“${tarjeta.pasos.find(paso => paso.id === id)?.titulo}” lleva a su lugar (${dicho?.seVe ? dicho.texto : seccion}${llego && `; a la mano, «${llego}»`})`,
      );
      await diseno(`lo tuyo como encargado, «${id}»`);
      await foto(`m-encargado-${id}`);
      // Closes what this step opened, so that the next turn does not take a section left unfolded
      // for its own.
      await js('cerrarTodo()');
    }

    // Keeps the five marks won in the loop while this detour runs with none. They are put back
    // afterwards, because together with 'reparto' they make the six that finish the card.
    const { marcas } = deLaGuia;
    pon(deLaGuia, { marcas: {} });
    await panel(enVariasCompus(LA_ENCARGADA, [], { espera: loDeOtraCompu() }));
    await aviso(marco);
    await abrir(marco);
    // The same step as in the loop, with another example behind it: what is pending now sits on
    // another computer, so a different section has to unfold.
    await hacer(marco, 'pendientes');
    const enOtra = await hasta(
      "document.querySelector('#lista-de-equipo .plegable-boton').ariaExpanded === 'true'",
    );
    dice(enOtra, 'si lo que espera está en otra compu, sus pendientes llevan a «De tu equipo»');
    await js('cerrarTodo()');
    pon(deLaGuia, { marcas });
    await panel();

    await aviso(marco);
    await abrir(marco);
    // Not in `LLEVAN` because it opens the team sheet, with neither a section of the copy nor a
    // note to wait for.
    await hacer(marco, 'reparto');
    await hasta("document.querySelector('#equipo .reparto-lista')?.checkVisibility()");
    const reparto = await js(() => {
      const parte = document.querySelector('#equipo .reparto-lista')?.closest('.parte-hoja');
      // With no such part the top is -1, which fails the `top > 0` test instead of throwing.
      const { top } = parte?.getBoundingClientRect() ?? { top: -1 };
      return {
        titulo: parte?.querySelector('h3')?.textContent,
        aLaVista: top > 0 && top < innerHeight / 2,
      };
    });
    dice(
      reparto.titulo === 'El reparto de esta auditoría' &&
        reparto.aLaVista &&
        visto('encargado', 'reparto'),
      `“Abrir Tu equipo” lo abre en ${reparto.titulo} (${reparto.aLaVista})`,
    );
    await foto('m-encargado-reparto');
    await clicEn('#equipo .hoja-cabeza [aria-label="Cerrar"]');

    // 'reparto' was the sixth and last step, so the row must be gone.
    const ninguno = await aviso(marco);
    const parte = await enLaCuenta(marco);
    dice(
      parte === 'Lo tuyo como encargado [Ver los pasos]',
      `en Tu cuenta, sólo lo suyo como encargado (${parte})`,
    );
    await diseno('Tu cuenta, lo tuyo como encargado');
    await foto('m-cuenta-encargado');
    // Clicked directly, because `enLaCuenta` has left the sheet open.
    await clicEn('#ver-los-pasos');
    await hasta("document.querySelector('#guia-empezar').checkVisibility()");
    const completa = await leer(marco);
    dice(
      ninguno === '' &&
        completa.titulo === 'Ya conoces lo tuyo' &&
        completa.cierra === 'Entendido' &&
        completa.pasos.every(({ hecho }) => hecho),
      `con los seis vistos ya no hay renglón arriba, y la tarjeta se repasa desde ahí (${completa.titulo})`,
    );
    await foto('m-encargado-listo');
    await clicEn('#guia-empezar');

    // With both roles present and no marks the two lists merge into one card.
    pon(deLaGuia, { marcas: {}, socio: {}, encargado: {} });
    const juntos = await aviso(marco);
    const los = await abrir(marco);
    // Nine is the six of `SUYOS` plus despacho, insistio and celular, the ones `DEL_SOCIO_JUNTOS`
    // lets through; asi and aprobar drop out. Index 6 is therefore despacho, whose note gains the
    // sentence that `conDesdeAhi` adds about deciding from there.
    dice(
      juntos === 'Lo tuyo como encargado y socio · 0 de 9' &&
        los.titulo === 'Lo tuyo como encargado y socio' &&
        los.ids === `${SUYOS},despacho,insistio,celular` &&
        los.pasos[6]!.nota.includes('aprobar un papel o decidir con “Así”'),
      `quien es las dos cosas tiene una sola tarjeta: ${los.titulos}`,
    );
    await enLasDos(marco, async sufijo => {
      await revisa(`lo tuyo como encargado y socio${sufijo}`);
      await foto(`m-juntos-pasos${sufijo}`);
    });
    // Leaves the card for the panel before the account is opened from its button.
    await js("mostrar('asistente')");
    const unaParte = await enLaCuenta(marco);
    dice(
      unaParte === 'Lo tuyo como encargado y socio [Ver los pasos]',
      `y en Tu cuenta, una sola parte (${unaParte})`,
    );
    await foto('m-cuenta-juntos');
  },
);
