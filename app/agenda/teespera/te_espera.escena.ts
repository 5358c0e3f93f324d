// Todo lo que espera a la persona en una auditoría, a la vista y con su salida: arriba de la portada, en «Ahora», lo
// que terminó y se manda a calificar solo, lo que pasó mientras no estaba, y lo que espera cada rubro y cada papel.

import { leerPregunta, preguntaAlPicar } from '../../../photo/antes.ts';
import { NUEVE_HORAS, TE_ESPERA } from '../../../photo/ejemplo_espera.ts';
import { forma } from '../../../photo/escena.ts';
import { recorrido } from '../../../photo/marco.ts';
import type { MensajePorMandar } from '../../asistente/sesiones/comun/registros.ts';

/**
 * Compares by JSON text, so the order of items and of object keys counts. A missing left side
 * gives undefined, which never equals the text of an expected list, so an absent row fails a check
 * instead of throwing.
 */
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/**
 * The parts run in order on one page and lean on what earlier ones left: each question opened is
 * cancelled before its part ends, «Mientras no estabas» finishes by painting the plain example
 * again, and the papers part clicks inside the section that the «los rubros» part unfolded. Moving
 * or dropping a part means restoring that state by hand.
 */
export const teEspera = recorrido({ nombre: 'te-espera', etiqueta: 'q1' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto, parte } = marco;
  // The selector and alignment travel as arguments because the callback works on the page's
  // document, not on this scenario's variables. A selector that matches nothing throws there.
  const traer = (donde: string, block: ScrollLogicalPosition = 'start') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  const mandados = () => js('mandadosEnFoto') as Promise<MensajePorMandar[]>;
  const [pregunta] = TE_ESPERA.preguntas;
  // Repeating the evidence nine times makes the question card outgrow the chat. Without that,
  // arriving at its start could not be told apart from simply showing the whole card.
  await panel({
    ...TE_ESPERA,
    // Más alta que el chat.
    preguntas: [{ ...pregunta!, evidencia: `${pregunta!.evidencia}\n\n`.repeat(9) }],
    // Que ya se haya pedido una vez no deja «Pedido» lo que nadie atiende.
    calificarPedidas: ['q1-arqueo', 'q1-estimacion'],
  });

  /** Dónde queda el botón de cada renglón de «Lo que espera de ti». */
  const medidas = () =>
    js(() =>
      [...document.querySelectorAll('#te-espera-filas > .te-espera-fila')].map(fila => {
        const caja = (cual: string) => fila.querySelector(cual)!.getBoundingClientRect();
        // `:scope > button` takes only the button that hangs directly from the row, so one nested
        // deeper, such as those of an open question, is not measured by mistake.
        const [suya, textos, boton] = [
          fila.getBoundingClientRect(),
          caja('.textos'),
          caja(':scope > button'),
        ];
        // Positions are relative to the row itself, so rows can be compared with each other: a row
        // ending at 400 px with its button ending at 388 gives `der` 12. The two edge tests allow
        // 1 px of overlap for fractional layout, and `der` and `texto` are rounded for the same
        // reason.
        return {
          abajo: boton.top >= textos.bottom - 1,
          alLado: boton.left >= textos.right - 1,
          der: Math.round(suya.right - boton.right),
          texto: Math.round(caja('.textos > *').left - suya.left),
          aLaDerecha: boton.left >= suya.left + suya.width / 2,
        };
      }),
    );

  await parte('la portada', async () => {
    const tarjeta = await lee('#te-espera');
    // «Verlo» is left out so that the exact comparison below covers just the other three buttons,
    // in order and with their style. The unfiltered first button is still tested, so no «Verlo»
    // may come before «Verla».
    const botones = tarjeta?.botones.filter(([texto]) => texto !== 'Verlo') ?? [];
    dice(
      tarjeta?.seVe &&
        ['Lo que espera de ti', 'Por calificar · 2', 'Para revisar · 2', 'Por contestar · 1'].every(
          texto => tarjeta.texto.includes(texto),
        ) &&
        igual(botones, [
          ['Verla', ''],
          ['Calificar', 'principal'],
          ['Verlos', ''],
        ]) &&
        tarjeta.botones[0]?.[0] === 'Verla',
      `arriba de la portada, lo que espera de ti con su botón: ${tarjeta?.botones.map(([texto]) => texto).join(', ')}`,
    );
    // Both tops are read in the same call, so the page's scroll position shifts them equally and
    // does not affect the comparison.
    dice(
      await js(() => {
        const arriba = (id: string) => document.getElementById(id)!.getBoundingClientRect().top;
        return arriba('te-espera') < arriba('visor-tarjetas');
      }),
      'va arriba del avance: nunca hay que entrar a buscarlo',
    );
    const carta = await lee('#aviso-fechas > .aviso-cabeza');
    const urge = await js(
      () => document.querySelector('#aviso-fechas .aviso-cabeza .chip.rojo')?.textContent,
    );
    dice(
      carta?.texto.startsWith('La carta de encargo') && urge === 'Venció hace 12 días',
      `y en los avisos, lo que ya venció, en rojo (${carta?.texto})`,
    );
    // Computed colours are compared as strings: the title and the detail line must resolve to the
    // same colour, whatever rule each one gets it from.
    const { icono, colores } = await js(() => {
      const titulo = document.querySelector('#te-espera-titulo')!;
      const frase = document.querySelector('.te-espera-fila > .detalle')!;
      return {
        icono: titulo.querySelector<SVGElement>('svg.icono')?.dataset.icono,
        colores: [titulo, frase].map(uno => getComputedStyle(uno).color),
      };
    });
    marco.crearDice('forma')(
      icono && colores[0] === colores[1],
      `con su símbolo, y lo que se lee en el color fuerte (${icono}; ${colores.join(' ')})`,
    );
    const iconos = await js(() =>
      [...document.querySelectorAll<HTMLElement>('#te-espera-filas > .te-espera-fila')].map(
        fila => {
          const [icono, chip] = ['svg.icono', '.te-espera-cabeza .chip'].map(
            cual => fila.querySelector<HTMLElement>(cual)!,
          );
          const [i, c] = [icono!, chip!].map(uno => uno.getBoundingClientRect());
          // Inside this callback `igual` is a boolean that hides the comparison function declared
          // at the top.
          const igual = getComputedStyle(icono!).color === getComputedStyle(chip!).color;
          // Side by side means the icon ends no more than 1 px past the chip's left edge and their
          // vertical centres differ by 3 px at most. An icon at top 10 and 16 high has its centre
          // at 18; a chip at top 8 and 24 high, at 20: 2 px apart, so it passes.
          const junto =
            i!.right <= c!.left + 1 &&
            Math.abs(i!.top + i!.height / 2 - c!.top - c!.height / 2) <= 3;
          return [fila.dataset.clave, icono!.dataset.icono, junto && igual] as const;
        },
      ),
    );
    // The set drops repeated icons, so its size matches the number of rows only when no two rows
    // share one.
    dice(
      iconos.every(([, icono, bien]) => icono && bien) &&
        new Set(iconos.map(([, icono]) => icono)).size === iconos.length,
      `cada una con su símbolo a la izquierda, a su altura y de su color (${iconos.join(' · ')})`,
    );
    await revisa('Lo que espera de ti, arriba de la portada');
    // Measured while the assistant still takes up its share of the width; hiding it further down
    // gives the wide layout, where the button must sit beside the text instead of under it.
    const angosto = await medidas();
    const [primera] = angosto;
    // Every row is held against the first one, so the test asks for alignment between rows and not
    // for a fixed number of pixels. The minimum of three rows keeps a nearly empty list from
    // passing.
    dice(
      angosto.length >= 3 &&
        angosto.every(
          ({ abajo, aLaDerecha, der, texto }) =>
            abajo && aLaDerecha && der === primera!.der && texto === primera!.texto,
        ),
      `“Lo que espera de ti”, angosto: en todas las filas el texto a la izquierda y su botón abajo, a la derecha, en el mismo lugar (${JSON.stringify(angosto)})`,
    );
    await foto('q1-te-espera');
    await clicEn('#ocultar-asistente');
    const ancho = await medidas();
    dice(
      ancho.length >= 3 && ancho.every(({ alLado, der }) => alLado && der === ancho[0]!.der),
      `“Lo que espera de ti”, a todo lo ancho: en todas las filas el botón al lado, a la derecha, en el mismo lugar (${JSON.stringify(ancho)})`,
    );
    await foto('q1-te-espera-ancho');
    // The chat has to be back before the next steps, which scroll it and measure the question
    // inside it.
    await clicEn('#ver-asistente');

    // The browser clamps the huge offset to the end of the chat. Starting from the bottom means
    // that the card's beginning can only come into view if the button moves the chat.
    await js(() => document.querySelector('#mensajes')!.scrollTo(0, 1e9));
    await clicEn('#te-espera-filas [data-clave="contestar"] button');
    // Subtracts the chat's top from the question's top and accepts 0 to 40 px. A card at 130 in a
    // chat at 110 gives 20 and passes; one scrolled to its end has its top above the chat, gives a
    // negative number and does not.
    const llega = await hasta(
      `(lugar => lugar >= 0 && lugar <= 40)(document.querySelector('#mensajes .pregunta').getBoundingClientRect().top - document.querySelector('#mensajes').getBoundingClientRect().top)`,
      5000,
    );
    // A positive difference proves that the card does not fit in the chat, which is what gives the
    // arrival check its meaning.
    const deMas = await js(
      () =>
        document.querySelector<HTMLElement>('#mensajes .pregunta')!.offsetHeight -
        document.querySelector('#mensajes')!.clientHeight,
    );
    dice(
      llega && deMas > 0,
      `“Verla” lleva al principio de su tarjeta, más alta que el chat (${deMas} px)`,
    );
    await foto('t-verla-inicio');

    const CALIFICAR = '#te-espera-filas [data-clave="calificar"]';
    const PREGUNTA = '#te-espera-filas .pregunta-quita';
    await preguntaAlPicar(marco, `${CALIFICAR} button`, PREGUNTA, 'Calificar los 2');
    await revisa('la pregunta de “Calificar”');
    await foto('t-pregunta-te-espera');
    const abierta = await leerPregunta(marco, PREGUNTA);
    // Repaints the panel from freshly fetched data while the question is open; the readings taken
    // before and after must match, so a repaint that closed or changed it would show up here.
    await js('varemo.visor().then(pintarVisor)');
    dice(
      igual(await leerPregunta(marco, PREGUNTA), abierta),
      'al volver a pintar el panel, la pregunta sigue abierta, con “Cancelar” a la mano',
    );
    await clicEn(`${PREGUNTA} .boton-texto`);
    // Both halves matter: the question must be gone from the page, and the button it replaced must
    // be visible again.
    dice(
      (await lee(PREGUNTA)) === null && (await lee(`${CALIFICAR} button`))?.seVe,
      '“Cancelar” la cierra y regresa su botón',
    );
  });

  await parte('«Ahora»', async () => {
    const AHORA = '#tarjeta-ahora';
    const FILA = `${AHORA} .fila-espera`;
    const pastillas = await js(() =>
      [...document.querySelectorAll('#avance-leyenda > .leyenda-fila')].map(una => {
        // Skips the first class, the row's own, and takes the next as its tone, giving texts such
        // as “azul:2 por calificar”. The order of the classes in the markup therefore matters.
        const [, ...tonos] = una.classList;
        return `${tonos[0]}:${una.textContent}`;
      }),
    );
    const tarjeta = await lee(AHORA);
    dice(
      !pastillas.some(una => una.includes('en curso')) &&
        ['azul:2 por calificar', 'warn:1 en fila · espera memoria', 'ok:2 terminados'].every(una =>
          pastillas.includes(una),
        ) &&
        tarjeta?.texto.includes('En fila “Conciliaciones bancarias”') &&
        !tarjeta.texto.includes('Nada en curso'),
      `el avance: nada «en curso» si nada corre; por calificar y en fila aparte (${pastillas.join(', ')})`,
    );
    await traer('#visor-tarjetas');
    await foto('q1-avance');

    // A label here is bold text that ends in a colon and has text right after it in the next node;
    // a bold heading alone on its line is not counted. Each one is returned with its own font size
    // and its parent's, so that they can be compared.
    const etiquetas = (dentro: string) =>
      js(
        cual =>
          [...document.querySelectorAll(cual)]
            .filter(
              una => /:$/.test(una.textContent!.trim()) && una.nextSibling?.textContent?.trim(),
            )
            .map(una => {
              const [suyo, fuera] = [getComputedStyle(una), getComputedStyle(una.parentElement!)];
              return {
                etiqueta: una.textContent!.trim(),
                enSuRenglon: suyo.display.startsWith('inline'),
                letra: Number.parseFloat(suyo.fontSize),
                laDeSuTexto: Number.parseFloat(fuera.fontSize),
              };
            }),
        `${dentro} :is(b, strong)`,
      );
    type Etiquetas = Awaited<ReturnType<typeof etiquetas>>;
    // The expected labels must all be present, and every label found, expected or not, must be
    // inline and within half a pixel of its surrounding text: 13.3 against 13 passes, 15 against
    // 13 does not.
    const bien = (todas: Etiquetas, ...esperadas: string[]) =>
      esperadas.every(una => todas.some(({ etiqueta }) => etiqueta === una)) &&
      todas.every(
        ({ enSuRenglon, letra, laDeSuTexto }) => enSuRenglon && Math.abs(letra - laDeSuTexto) < 0.5,
      );

    const fila = await lee(FILA);
    dice(
      fila?.texto.includes(
        'Lo que más ocupa ahora: Google Chrome (2.1 GB) y Microsoft Excel (1.2 GB). Si cierras una de esas apps, arranca solo en uno o dos minutos: la compu tarda en soltar la memoria.',
      ) &&
        igual(
          fila.botones.map(([texto]) => texto),
          ['Arrancar ya'],
        ),
      `el renglón «En fila» de «Ahora», en amarillo, con lo que más ocupa y «Arrancar ya» (${fila?.botones.map(([texto]) => texto).join(', ')})`,
    );
    const deLaFila = await etiquetas(AHORA);
    dice(
      bien(deLaFila, 'Esperando memoria libre:', 'Lo que más ocupa ahora:'),
      `en «Ahora», las etiquetas en negritas siguen en su renglón y del tamaño de su texto (${JSON.stringify(deLaFila)})`,
    );
    await revisa('el renglón «En fila» de «Ahora», con su salida');
    await foto('q1-ahora-memoria');

    await clicEn(`${FILA} .ahora-botones button`);
    // Forces a repaint between opening the question and reading it, so the check fails if painting
    // «Ahora» closes it.
    await js('pintarAhora()');
    const pregunta = await lee(`${AHORA} .pregunta-quita`);
    dice(
      pregunta?.texto.includes('¿Arrancarlo ya?') &&
        pregunta.texto.includes('la compu puede ir lenta mientras corre') &&
        igual(pregunta.botones, [
          ['Cancelar', ''],
          ['Arrancar ya', 'principal'],
        ]),
      '«Arrancar ya» pregunta antes, ahí mismo, y la pregunta no se cierra sola cuando «Ahora» se vuelve a pintar',
    );
    // Measured again because the open question adds a label that was not there in the first
    // reading.
    const deLaPregunta = await etiquetas(AHORA);
    dice(
      bien(deLaPregunta, 'Arranca una vez aunque falte memoria:'),
      `y la etiqueta de su pregunta, igual: en su renglón y del tamaño de su texto (${JSON.stringify(deLaPregunta.filter(({ etiqueta }) => etiqueta.includes('Arranca')))})`,
    );
    await foto('q1-ahora-memoria-pregunta');
    await clicEn(`${AHORA} .pregunta-quita .boton-texto`);
    dice(
      (await lee(`${AHORA} .pregunta-quita`)) === null &&
        (await lee(`${AHORA} .ahora-botones`))?.seVe,
      '«Cancelar» la cierra y regresa su botón',
    );
  });

  await parte('lo que se califica solo', async () => {
    const porCalificar = () =>
      js(() => {
        const fila = document.querySelector('#te-espera [data-clave="calificar"]')!;
        const boton = fila.querySelector('button')!;
        return {
          boton: boton.textContent,
          apagado: boton.disabled,
          principal: boton.matches('.boton-acento'),
          detalle: fila.querySelector('.detalle')!.textContent,
        };
      });
    // Unlike the panel at the start, this one begins with no paper already asked for, so the
    // automatic request can go out. The same array goes into both paintings below.
    const pedidas: string[] = [];
    await panel({ ...TE_ESPERA, calificarPedidas: pedidas });
    // The request goes out after the panel is painted, so the list is read only once it holds
    // something or the wait runs out; in that case `primero` is undefined and the check fails.
    await hasta('mandadosEnFoto.length > 0', 5000);
    const [primero, ...otros] = await mandados();
    const marcas = await js(() =>
      [...document.querySelectorAll('#mensajes .marca')].map(una => una.textContent),
    );
    // One message has to cover both papers, hence the empty `otros`. What the assistant receives
    // is compared only by its beginning, while the sentence shown to the person must match whole.
    dice(
      otros.length === 0 &&
        primero?.texto?.startsWith(
          'Califica los papeles que ya terminaron: “Arqueo de caja” del rubro 500 y “Estimación de cuentas incobrables” del rubro 1500. Lo pide Varemo solo',
        ) &&
        primero.visible ===
          'Califica “Arqueo de caja” y “Estimación de cuentas incobrables”, que ya terminaron.' &&
        marcas.includes('Lo pidió Varemo solo, al terminar el papel') &&
        igual(await porCalificar(), {
          boton: 'Ya se lo pedí',
          apagado: true,
          principal: false,
          detalle: 'Los califica el asistente al terminar el paso en que va.',
        }),
      `lo terminado se le pide solo al asistente que lo califique, en un mensaje, con su marca; arriba, «Ya se lo pedí» (${otros.length + Number(Boolean(primero))}, ${JSON.stringify(await porCalificar())})`,
    );
    // Paints again with the same requests; the list must still hold exactly one message, the one
    // sent before.
    await panel({ ...TE_ESPERA, calificarPedidas: pedidas, mientras: null });
    dice(
      (await mandados()).length === 1,
      'una sola vez: al volver a pintar el panel no se pide otra vez',
    );
    await traer('#te-espera');
    await js(() => {
      const mensajes = document.getElementById('mensajes')!;
      mensajes.scrollTop = mensajes.scrollHeight;
    });
    await revisa('lo terminado, pedido solo al asistente');
    await foto('q1-calificar-solo');
  });

  await parte('«Mientras no estabas»', async () => {
    await panel({ ...TE_ESPERA, mientras: NUEVE_HORAS });
    await traer('#mientras');
    const tarjeta = await lee('#mientras');
    // The spending line is a difference between two readings of the week: from 34 % to 46 % makes
    // 12 points. The button list is compared whole, so «Entendido» must be the only one and carry
    // no accent.
    dice(
      tarjeta?.seVe &&
        [
          'Mientras no estabas',
          'Desde hace 9 horas',
          '1 terminó y pasó su revisión',
          '2 terminaron y esperan su revisión',
          '1 no terminó',
          'Se gastó: 12 puntos de tu semana de Claude (de 34 % a 46 %)',
        ].every(texto => tarjeta.texto.includes(texto)) &&
        igual(tarjeta.botones, [['Entendido', '']]),
      `«Mientras no estabas», al volver: ${tarjeta?.texto.slice(0, 120)}…`,
    );
    const sinSimbolo = await forma(js, /sin su símbolo/);
    marco.crearDice('forma')(
      sinSimbolo.length === 0,
      `las dos tarjetas de arriba, con su símbolo (${sinSimbolo.join('; ')})`,
    );
    await revisa('Mientras no estabas');
    await foto('q1-mientras');
    await clicEn('#mientras-entendido');
    // Accepts both ways of going away: the card removed from the page, or still there but hidden.
    dice(!(await lee('#mientras'))?.seVe, '«Entendido» lo quita');
    await panel(TE_ESPERA);
  });

  await parte('los rubros', async () => {
    await clicEn('#visor-rubros .plegable-boton');
    await traer('#visor-rubros');
    // A category counts as active when the box itself has the class or when something inside it
    // does, hence the `:has`.
    const rubros = await js(() =>
      [...document.querySelectorAll('#rubros-lista .rubro-caja')].map(caja => ({
        nombre: caja.querySelector('b')!.textContent!,
        activo: caja.matches('.activo, :has(.activo)'),
        pastillas: [...caja.querySelectorAll('.rubro-que .chip')].map(una => una.textContent!),
      })),
    );
    const rubro = (cual: string) => rubros.find(({ nombre }) => nombre === cual);
    const [cobrar, efectivo, ingresos] = [
      rubro('Cuentas por cobrar'),
      rubro('Efectivo en caja y bancos'),
      rubro('Ingresos'),
    ];
    // `activo === false` is strict on purpose of the comparison: a category that is not found
    // yields undefined and fails, where a plain negation would let it through.
    dice(
      cobrar?.pastillas.includes('2 esperan las balanzas de enero a septiembre') &&
        cobrar.pastillas.includes('1 por calificar') &&
        efectivo?.activo &&
        efectivo.pastillas.includes('1 en fila · espera memoria') &&
        ingresos?.activo === false &&
        ingresos.pastillas.includes('1 por hacer'),
      `cada rubro dice qué espera y por qué; el de la fila, distinto (${cobrar?.pastillas.join(' · ')})`,
    );
    await revisa('Rubros: qué espera cada uno');
    await foto('q1-rubros');
  });

  await parte('los papeles de un rubro', async () => {
    // `#papeles` shows the papers of whichever category was opened last, so this must run before
    // each reading of `papeles`.
    const abre = async (clave: string) => {
      await clicEn(`[data-rubro="${clave}"] > .rubro`);
      await traer('#papeles');
    };
    const papeles = () =>
      js(() => {
        // Only visible text counts, with runs of whitespace collapsed to one space; a button that
        // is in the page but hidden is not reported as offered.
        const textos = (donde: Element, que: string) =>
          [...donde.querySelectorAll<HTMLElement>(que)]
            .filter(uno => uno.checkVisibility())
            .map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
        // Keyed by the paper's name, so two papers with the same name in one category would leave
        // only the last. A missing duration becomes an empty text, which keeps the key present
        // when whole records are compared.
        return Object.fromEntries(
          [...document.querySelectorAll('#papeles .papel')].map(fila => [
            textos(fila, '.nombre-papel')[0],
            {
              chip: textos(fila, '.chip')[0],
              botones: textos(fila, '.papel-derecha button'),
              notas: textos(fila, '.nota-papel'),
              lleva: textos(fila, '.lleva')[0] ?? '',
            },
          ]),
        );
      });
    await abre('500');
    const deCaja = await papeles();
    const [fijo, enFila] = [deCaja['Arqueo de fondo fijo'], deCaja['Conciliaciones bancarias']];
    dice(
      fijo?.lleva === 'Aprox. 25 min · 1 % de tu semana' &&
        igual(enFila?.botones, ['Arrancar ya', 'Quitar de la fila']) &&
        igual(deCaja['Arqueo de caja']?.botones, ['Pedido']),
      `«Hacer» con su aproximado (${fijo?.lleva}); el que espera memoria, «Arrancar ya» y «Quitar de la fila»; el que se pidió solo, «Pedido» (${JSON.stringify(enFila?.botones)})`,
    );
    await revisa('los papeles de un rubro, con su salida');
    await foto('q1-rubro-papeles');

    const EN_FILA = '#papeles .papel[data-estado="en_fila"]';
    await clicEn(`${EN_FILA} .papel-derecha .peligro`);
    const pregunta = await lee('#papeles .pregunta-quita');
    // The row's usual buttons must exist and be hidden while the question is open; the comparison
    // with false also rejects a row that is not found.
    dice(
      pregunta?.texto.includes('¿Quitarlo de la fila?') &&
        pregunta.texto.includes(
          'Pierde su lugar en la fila y regresa a “Por hacer”. Lo puedes volver a pedir.',
        ) &&
        igual(pregunta.botones, [
          ['Cancelar', ''],
          ['Quitar de la fila', 'quita'],
        ]) &&
        (await lee(`${EN_FILA} .papel-derecha`))?.seVe === false,
      '«Quitar de la fila» pregunta antes, en el mismo renglón, con lo que pasa; su botón en rojo bajito',
    );
    await revisa('«Quitar de la fila», con su pregunta');
    await foto('q1-quitar-fila');
    // Cancelling leaves the paper in the queue and closes the question before another category is
    // opened.
    await clicEn('#papeles .pregunta-quita .boton-texto');

    await abre('2000');
    const medido = (await papeles())['Pasivos no registrados']?.lleva;
    dice(
      medido === 'Unos 8 min · unos 0.5 % de tu semana',
      `«Hacer», con cuánto tarda y gasta, de lo medido (${medido})`,
    );
    await foto('q1-hacer-medido');

    await abre('8000');
    const deOtras = (await papeles())['Pruebas de ingresos']?.lleva;
    dice(
      deOtras === 'Aprox. 31 min · 1.25 % de tu semana',
      `«Hacer» de uno que aquí no se ha medido, con lo que llevó en las demás auditorías (${deOtras})`,
    );

    await abre('1500');
    const deClientes = await papeles();
    const deLaFinal = deClientes['Confirmación de saldos de clientes'];
    dice(
      deLaFinal?.chip === 'Espera la visita final' && igual(deLaFinal.botones, ['Adelantarlo']),
      `el que espera la visita final, con «Adelantarlo» (${deLaFinal?.chip})`,
    );
    await foto('q1-adelantarlo');
    const porInstruir = deClientes['Confirmaciones de clientes'];
    // The whole record is compared, so its keys must follow the order in which `papeles` builds
    // them. The empty `lleva` and the single button are what prove that neither a time nor «Hacer»
    // is offered.
    dice(
      igual(porInstruir, {
        chip: 'Por instruir',
        botones: ['Instruir'],
        notas: [
          'Su plantilla trae una hoja que el instructivo no cubre.',
          'Varemo todavía no sabe hacer este papel. “Instruir” le enseña: escribe o completa su instructivo y lo prueba; después ya se puede hacer.',
        ],
        lleva: '',
      }),
      `el que Varemo todavía no sabe hacer, en su rubro: su porqué, qué sigue e «Instruir»; sin «Hacer» ni un tiempo (${JSON.stringify(porInstruir)})`,
    );
    await revisa('un papel por instruir, en su rubro');
  });
});
