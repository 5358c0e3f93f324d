// El panel de una auditoría a medias, con nombres largos: todo cerrado, con un rubro abierto y sus listas.

import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { enHoja, pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido, type Sufijo } from '../../../photo/marco.ts';
import { foto as deLaGuia } from '../../compu/guia/principal/ejemplo.ts';
import { foto as abierto } from '../../papeles/lista/principal/ejemplo.ts';
import { Repuesto, SinCarpeta } from '../carpetas/principal/fallas.ts';
import { SIN_SABER } from '../sellos/comun/aprobados.ts';

/** Cada sección y cada botón de arriba lleva su icono junto a su nombre, de su mismo color. */
async function losIconos({ js, pon, dice, hasta }: Marco): Promise<void> {
  // The example guide is changed before the page asks for it, because the next line draws whatever
  // `varemo.guia()` answers at that moment.
  pon(deLaGuia, { momento: 'despacho', marcas: { despues: true } });
  await js('varemo.guia().then(ponerGuia)');
  await hasta(`document.querySelector('#aviso-guia').checkVisibility()`);
  // Las pastillas toman su lugar un cuadro después, y con ellas el título.
  await js('fotografo.esperarPintado()');
  // The callback works on the page's own `document`, so it hands back plain strings: section keys
  // for the message and, in `mal`, the selectors that failed.
  const { secciones, mal } = await js(() => {
    const seVen = (cuales: string) =>
      [...document.querySelectorAll<HTMLElement>(cuales)].filter(uno => uno.checkVisibility());
    const secciones = seVen('#visor .plegable');
    const botones = ['#ver-programa', '#revisar-nuevo', '#aviso-guia', '#rutina-boton'];
    // Sections enter this list when visible, but the four buttons are fixed: one that is hidden or
    // absent has no visible icon and counts as wrong. Each section needs an `id`, since its
    // selector is built from it.
    const mal = [...secciones.map(una => `#${una.id} .plegable-boton`), ...botones].filter(cual => {
      const icono = document.querySelector(`${cual} > svg.icono`);
      // The name may be an element or bare text beside the icon. An element sibling wins; the next
      // node is the fallback.
      const nombre = icono?.nextElementSibling ?? icono?.nextSibling;
      if (!icono?.checkVisibility() || !nombre) return true;
      // A range measures the letters themselves, without the padding of their box, and works for a
      // text node too, which has no `getBoundingClientRect` of its own.
      const letras = document.createRange();
      letras.selectNodeContents(nombre);
      const [i, n] = [icono, letras].map(uno => uno.getBoundingClientRect());
      // Distance between vertical centres. An icon at top 10, height 16 has its centre at 18;
      // letters at top 9, height 20 have theirs at 19: the result is -1, within the 2 px allowed.
      const desnivel = i!.top + i!.height / 2 - n!.top - n!.height / 2;
      // A text node has no computed style, so its colour is read from its parent.
      const suyo = nombre instanceof Element ? nombre : nombre.parentElement!;
      const deSuColor = getComputedStyle(icono).color === getComputedStyle(suyo).color;
      return !deSuColor || Math.abs(desnivel) > 2 || i!.right > n!.left + 1;
    });
    return { secciones: secciones.map(una => una.dataset.seccion), mal };
  });
  // The minimum of five sections keeps a page that drew nothing from passing with an empty `mal`.
  dice(
    secciones.length >= 5 && mal.length === 0,
    `cada sección y cada botón de arriba, con su icono a la izquierda y de su color: ${secciones.join(', ')}${mal.length ? ` (mal: ${mal.join(', ')})` : ''}`,
  );
}

/** En la ventana de siempre, cada una ya se ve en su escena. */
const SOLO_EN_LA_CHICA = [
  ['pedir-equipo', 'Hola, equipo:'],
  ['destraba', 'Lo que más destraba'],
  ['visitas', 'Visitas'],
  ['calendario', 'Calendario'],
  ['cliente', 'El correo de esta semana'],
  ['ficha', 'Las asambleas son en abril'],
] as const;

export const panel = recorrido({ nombre: 'panel' }, async marco => {
  const { js, clicEn, panel: poner, dice, lee, pon } = marco;
  const arriba = () => js(() => document.querySelector('#visor')!.scrollTo(0, 0));
  await poner();
  await losIconos(marco);
  // Here `dice` is the text expected on screen and hides the check function of the same name. The
  // same button opens and closes the section, so it must start closed, and it ends closed for the
  // next one.
  const lista = async ([clave, dice]: readonly [clave: string, dice: string], sufijo: Sufijo) => {
    const boton = `[data-seccion="${clave}"] .plegable-boton`;
    await clicEn(boton);
    await js(cual => document.querySelector(`[data-seccion="${cual}"]`)!.scrollIntoView(), clave);
    await pantalla(marco, `panel-${clave}`, dice, sufijo);
    await clicEn(boton);
  };
  // Closes in the reverse order of opening, the papers first and then the rubros section, so that
  // the next call finds everything closed and its first click opens again.
  const enUnRubro = async (nombre: string, dice: string, sufijo: Sufijo = '') => {
    await clicEn('#visor-rubros .plegable-boton');
    await clicEn('[data-rubro="500"] > button');
    await pantalla(marco, nombre, dice, sufijo);
    await clicEn('#papeles-cerrar');
    await clicEn('#visor-rubros .plegable-boton');
  };

  /** Lo que ofrece un papel de un rubro, y qué dice si no se pudo. */
  const renglon = (papel: string) =>
    js(nombre => {
      const suyo = [...document.querySelectorAll('#papeles .papel')].find(
        uno => uno.querySelector('.nombre-papel')?.textContent === nombre,
      );
      // If the paper isn't found the list is empty, and `every` then makes `secundarios` true.
      // Callers must therefore look at `botones` or `hay` as well.
      const botones = [...(suyo?.querySelectorAll('.papel-derecha button') ?? [])];
      return {
        hay: suyo !== undefined,
        botones: botones.map(uno => uno.textContent),
        secundarios: botones.every(uno => uno.matches('.boton-vidrio')),
        error: suyo?.querySelector('.es-error')?.textContent ?? '',
      };
    }, papel);
  const enElLegajo = async () => {
    await clicEn('#visor-rubros .plegable-boton');
    await clicEn('[data-rubro="500"] > button');
    const aprobado = await renglon('Cédula sumaria de bancos');
    dice(
      aprobado.botones.join() === 'Abrir,Ver en el legajo',
      `el papel revisado, con “Abrir” y “Ver en el legajo” (${JSON.stringify(aprobado.botones)})`,
    );
    dice(aprobado.secundarios, 'los dos, secundarios (azul bajito): no compiten con lo principal');
    const listo = await renglon('Conciliación bancaria');
    // `hay` is needed because a paper that isn't on screen would also lack the button.
    dice(
      listo.hay && !listo.botones.includes('Ver en el legajo'),
      `el que todavía no se aprueba no lo trae: su copia sigue en “Por aprobar” (${JSON.stringify(listo.botones)})`,
    );
    await pantalla(marco, 'am-ver-en-el-legajo', 'Arqueo de caja');
    // Cleared first, so that the value compared below can only come from the click that follows.
    pon(abierto, { enLegajo: null });
    // The last button is “Ver en el legajo”, as the exact order checked above guarantees for the
    // approved paper. The selector goes by state, not by name, so the `corrida` comparison also
    // confirms that the right paper was clicked.
    await clicEn('#papeles .papel[data-estado="revisado"] .papel-derecha > :last-child');
    const despues = await renglon('Cédula sumaria de bancos');
    const pregunta = await lee('#papeles .pregunta-quita');
    const { corrida } = PANEL.avance!.papeles.find(
      ({ nombre }) => nombre === 'Cédula sumaria de bancos',
    )!;
    // Each `renglon` call builds a new object, so before and after are compared as JSON; that
    // covers the buttons and any error text.
    dice(
      abierto.enLegajo === corrida &&
        pregunta === null &&
        JSON.stringify(despues) === JSON.stringify(aprobado),
      `picarlo abre su copia en el legajo, sin preguntar y sin cambiar la pantalla (${abierto.enLegajo}, ${JSON.stringify(despues.error)})`,
    );
    await clicEn('#papeles-cerrar');
    await clicEn('#visor-rubros .plegable-boton');
  };

  /** Los botones de arriba que no caben junto al título empiezan donde él. */
  const losDeArriba = async () => {
    // Keeps the leftmost edge of each row below the title. With the title at left 24 and bottom
    // 60, buttons at top 72 with lefts 140 and 24 leave 24, an offset of 0; one at top 20 is
    // skipped, as are those with no width.
    const renglones = await js(() => {
      const titulo = document.querySelector('#visor-titulo')!.getBoundingClientRect();
      const porAltura = new Map<number, number>();
      for (const boton of document.querySelector('.visor-botones')!.children) {
        const { left, top, width } = boton.getBoundingClientRect();
        const alto = Math.round(top);
        if (width > 0 && top >= titulo.bottom - 1)
          porAltura.set(alto, Math.min(left, porAltura.get(alto) ?? left));
      }
      return [...porAltura.values()].map(left => Math.round(left - titulo.left));
    });
    // At least one row must have dropped below the title, or the check would pass without
    // measuring anything.
    dice(
      renglones.length > 0 && renglones.every(corrido => Math.abs(corrido) <= 2),
      `los botones de arriba que bajan de renglón empiezan donde el título (a ${renglones} px)`,
    );
  };

  await enLasDos(
    marco,
    async sufijo => {
      // The suffix is empty in the usual window, so this runs where the buttons have less room.
      if (sufijo) await losDeArriba();
      // En la de siempre, la portada es la foto de cuando se abre la aplicación.
      if (sufijo) await pantalla(marco, 'panel', 'Lo que espera de ti', sufijo);
      if (sufijo) await enUnRubro('panel-rubro', 'Arqueo de caja', sufijo);
      else await enElLegajo();
      // One at a time, since each opens, scrolls and closes a section of the same page.
      for (const una of sufijo ? SOLO_EN_LA_CHICA : []) await lista(una, sufijo);
      await enHoja(marco, '#ver-programa', 'programa-hoja', () =>
        pantalla(marco, 'programa', 'Tiene 2 abiertos', sufijo),
      );
      await arriba();
    },
    async sufijo => {
      await pantalla(marco, 'panel', 'Lo que espera de ti', sufijo);
      await enUnRubro('panel-rubro', 'Arqueo de caja', sufijo);
    },
  );

  await arriba();
  // The phrase comes from the error class itself, so the photo shows its current wording.
  await poner({ falla: { frase: new SinCarpeta().message, sinCarpeta: true } });
  await pantalla(marco, 'panel-sin-carpeta', 'No encuentro la carpeta');
  // Lo aprobado que no se pudo comprobar, en una a la que se le repuso lo que le faltaba.
  const papeles = PANEL.avance!.papeles.map(papel =>
    papel.estado === 'revisado'
      ? { ...papel, sin_comprobar: true as const, nota: `${SIN_SABER} ${papel.nota ?? ''}` }
      : papel,
  );
  // The changed papers go in copies, which leaves `PANEL` with its original ones.
  await poner({
    avance: { ...PANEL.avance!, papeles },
    falla: { frase: new Repuesto().message, sinCarpeta: false, alDia: true },
  });
  await pantalla(marco, 'panel-repuesto', 'no se perdió nada');
  await enUnRubro('panel-sin-comprobar', 'Revisado, sin comprobar');
});
