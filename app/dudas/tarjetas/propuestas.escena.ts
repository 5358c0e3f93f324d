// Lo que la preparación de una auditoría propone con una pregunta en el chat: si se puede auditar, el papel de los
// proveedores que procesan la información y el del experto que contrata el despacho, ya aceptado en el alcance.

import { AVANCE_QUIETO } from '../../../photo/ejemplo_panel.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import type { Tarjeta } from '../../asistente/sesiones/comun/tarjeta.ts';
import type { Papel } from '../../cimientos/panel/comun/avance.ts';
import { tarjetaDe } from './principal/leer.ts';

/**
 * Goes through the same reader as the stored questions, so the fields use the raw names of the
 * JSON. The data may replace the state or the time, but `id` is spread last and wins.
 */
const una = (id: string, datos: Record<string, unknown>): Tarjeta =>
  tarjetaDe({ estado: 'abierta', t: new Date().toISOString(), ...datos, id });

/**
 * The type `eleccion` is what brings the “Así” and “Platicarlo” buttons checked below.
 */
const SE_PUEDE = una('Q81', {
  tipo: 'eleccion',
  titulo: '¿Se puede auditar?',
  pregunta:
    'El dueño decide todo y casi no hay controles: ¿se acepta la auditoría de este año, y cómo?',
  recomendacion:
    'Aceptarla con un enfoque sólo sustantivo: las ventas y lo que se debe se prueban contra documentos de terceros (estados de cuenta del banco, facturas y confirmaciones).',
  evidencia:
    'El cuestionario de aceptación y las notas de la entrevista: el dueño autoriza y firma todo, y nadie revisa lo que registra el contador. Se cobra por transferencia y casi no hay efectivo.',
  fundamento:
    'Guía de la IFAC para pymes, vol. 2, página 40; NIA 705 (Revisada), párrafo 13; NIA 210, párrafo 7. Lo decide el socio que firma (NIA 220 (Revisada), párrafo 22).',
});

/**
 * With `si_no` the buttons are “Sí” and “No” instead.
 */
const PROVEEDORES = una('Q402', {
  tipo: 'si_no',
  titulo: 'Los proveedores que procesan su información',
  pregunta:
    'Unos terceros procesan información de la empresa. ¿Entra al alcance el papel “Proveedores que procesan información del cliente”?',
  recomendacion:
    'Sí: entra, en Generales. La nómina, la tienda en línea y la facturación en la nube las procesa un tercero, y cada una pasa la materialidad de ejecución.',
  evidencia:
    'Lo dijo el equipo en la reunión inicial, y se ve en sus documentos: el cuestionario de controles de sistemas (tres los opera un tercero), el contrato de la nómina y los depósitos semanales de la plataforma en los estados de cuenta.',
  fundamento:
    'NIA 402, párrafos 9 a 11: se entiende qué hace cada proveedor y cómo afecta el control interno de la empresa. Lo decide el encargado: el alcance del año es suyo.',
});

const EXPERTO = una('Q84', {
  tipo: 'eleccion',
  titulo: 'El experto del despacho',
  pregunta:
    '¿Entra al alcance el papel del actuario que va a contratar el despacho, ligado a “Cálculos actuariales”?',
  recomendacion:
    'Que entre “El experto del despacho: actuario”, en Generales, ligado a “Cálculos actuariales”. Los dos van a la par, y el de los cálculos usa su trabajo sólo cuando éste concluye que sirve.',
  evidencia:
    'La matriz marca las obligaciones laborales como riesgo significativo: $14.6 millones, unas ocho veces la materialidad. Nadie del equipo es actuario, y la tasa de descuento y la rotación piden un cálculo que no podemos rehacer. El actuario de la empresa no cuenta: es un experto de la dirección.',
  fundamento:
    'La necesidad: NIA 620, párrafo 7. Su competencia, su objetividad, su acuerdo por escrito y si su trabajo sirve: párrafos 9 a 13. El actuario de la empresa: NIA 500, párrafo 8. Lo decide el encargado.',
});

/**
 * Also the key for finding the row in the panel, which is matched by its exact text.
 */
const ACTUARIO = 'El experto del despacho: actuario';
const LO_AGREGO = 'Lo agregó Laura Campos.';
const GENERALES = { clave: 'GENERALES', nombre: 'Generales' };
/**
 * What the scope looks like once the proposal is accepted. The note must open with “Lo pidió el
 * plan:”, since the last check expects that stretch as the bold label, and `pendiente` is what
 * shows as “Por hacer”.
 */
const SUYOS: Papel[] = [
  {
    rubro: GENERALES.clave,
    nombre: ACTUARIO,
    estado: 'pendiente',
    nota: `Lo pidió el plan: un experto que contrata el despacho, para “Cálculos actuariales” (NIA 620, párrafo 7). La tasa de descuento y la rotación piden un cálculo que no podemos rehacer, y es un riesgo significativo. ${LO_AGREGO}`,
  },
  { rubro: GENERALES.clave, nombre: 'Materialidad', estado: 'revisado' },
];

/**
 * The inner quotes are double because `propone` places this selector inside a single-quoted
 * string.
 */
const tarjeta = (id: string) => `#mensajes [data-id="${id}"]`;

/** La tarjeta como se lee, con los botones que ofrece y lo que cabe en la parte del chat que se ve. */
const leer = ({ js }: Marco, id: string) =>
  js(cual => {
    // This function runs in the page, where the scene's variables do not exist: the selector has
    // to arrive as an argument.
    const suya = document.querySelector(cual)!;
    const lista = document.querySelector('#mensajes')!.getBoundingClientRect();
    const limpio = (uno?: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
    // Counts only what fits whole, top to bottom, with one pixel of slack for fractional
    // positions. If the list spans 100 to 500, a button ending at 501 is in view and one ending at
    // 502 is not.
    const aLaVista = (uno: Element) => {
      const { top, bottom } = uno.getBoundingClientRect();
      return top >= lista.top - 1 && bottom <= lista.bottom + 1;
    };
    // Hidden buttons stay in the document, so they are filtered out before reading. The accented
    // one gets an asterisk in `botones` but not in `seVen`, which is why the checks look for “Sí*”
    // in one and “Sí” in the other.
    const botones = [...suya.querySelectorAll('button')].filter(uno => uno.checkVisibility());
    const caja = [...suya.querySelectorAll('textarea')].find(uno => uno.checkVisibility());
    return {
      titulo: limpio(suya.querySelector('.pregunta-titulo')),
      texto: limpio(suya),
      botones: botones.map(uno => `${limpio(uno)}${uno.matches('.boton-acento') ? '*' : ''}`),
      seVen: [...botones.filter(aLaVista).map(limpio), ...(caja && aLaVista(caja) ? ['caja'] : [])],
      caja: caja?.placeholder ?? null,
    };
  }, tarjeta(id));

/**
 * Walks through three proposals, one part each, checking and photographing them. Every part starts
 * by replacing the panel's questions with its own card, so what the previous one left open does
 * not carry over. Inside a part the order matters: a button can only be picked while the card is
 * offering it, so “Cancelar” comes before trying another answer.
 */
export const propuestas = recorrido({ nombre: 'propuestas' }, async marco => {
  const { js, crearDice, panel, clicEn, hasta, parte, revisa, foto } = marco;
  // The jump is instant because `leer` measures positions right afterwards, and a smooth scroll
  // would still be moving.
  const ver = (id: string, block: ScrollLogicalPosition) =>
    js(
      (cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a, behavior: 'instant' }),
      tarjeta(id),
      block,
    );
  // The wait goes before scrolling and reading, as both take for granted that the card is already
  // in the document.
  const propone = async (cual: Tarjeta) => {
    await panel({ avance: AVANCE_QUIETO, preguntas: [cual] });
    await hasta(`document.querySelector('${tarjeta(cual.id)}')`);
    await ver(cual.id, 'start');
    return leer(marco, cual.id);
  };
  /** Pica uno de sus botones, por lo que dice. */
  const pica = async (id: string, rotulo: string) => {
    // CSS cannot select by text, so the visible button whose text matches exactly is marked with
    // an attribute and the click is aimed at the mark.
    await js(
      (cual, dice) => {
        const suyo = [...document.querySelectorAll(`${cual} button`)].find(
          uno => uno.checkVisibility() && uno.textContent!.trim() === dice,
        )!;
        suyo.setAttribute('data-pica', '');
      },
      tarjeta(id),
      rotulo,
    );
    await clicEn(`${tarjeta(id)} [data-pica]`);
    // A mark left behind would make the next click's selector match two buttons. The button may be
    // gone after the click, hence the optional call.
    await js(() => document.querySelector('[data-pica]')?.removeAttribute('data-pica'));
  };

  // Gives the cards the enlarged chat without the greeting; the last part shrinks it again before
  // going to the panel.
  await js(() => {
    document.querySelector<HTMLElement>('#saludo')!.hidden = true;
    window.agrandarChat(true);
  });

  await parte('si se puede auditar', async () => {
    const dice = crearDice('controles');
    const { titulo, texto, botones } = await propone(SE_PUEDE);
    dice(
      titulo.includes('¿Se puede auditar?') &&
        botones.includes('Así*') &&
        botones.includes('Platicarlo'),
      `“¿Se puede auditar?” sale como tarjeta, con “Así” y “Platicarlo” (${botones})`,
    );
    // “NIA 705 Revisada” is searched without the parentheses the raw text has, because the card
    // rewrites the citation when showing it.
    dice(
      ['enfoque sólo sustantivo', 'Lo decide el socio que firma', 'NIA 705 Revisada'].every(uno =>
        texto.includes(uno),
      ),
      `trae lo que recomienda, su evidencia y su fundamento, y que lo decide el socio que firma (${texto})`,
    );
    await revisa('¿se puede auditar?');
    await ver('Q81', 'start');
    await foto('controles-se-puede-auditar');
    await pica('Q81', 'Platicarlo');
    // The box opens at the foot of the card, and `seVen` only lists what is within the visible
    // stretch, so the scroll has to come before the reading.
    await ver('Q81', 'end');
    const abierta = await leer(marco, 'Q81');
    dice(
      ['Cancelar', 'Mandar', 'caja'].every(uno => abierta.seVen.includes(uno)),
      `“Platicarlo” abre su caja para decir qué prefiere (${abierta.caja}; ${abierta.seVen})`,
    );
    await revisa('¿se puede auditar?, platicarlo');
    await ver('Q81', 'end');
    await foto('controles-se-puede-auditar-platicarlo');
    // Backs out without answering, so this card is never closed.
    await pica('Q81', 'Cancelar');
  });

  await parte('los proveedores', async () => {
    const dice = crearDice('proveedores');
    const { titulo, texto, botones } = await propone(PROVEEDORES);
    dice(
      titulo.includes('proveedores que procesan su información') &&
        botones.includes('Sí*') &&
        botones.includes('No'),
      `la propuesta sale como tarjeta, con “Sí” recomendado y “No” (${botones})`,
    );
    dice(
      ['Lo dijo el equipo', 'se ve en sus documentos', 'NIA 402', 'Lo decide el encargado'].every(
        uno => texto.includes(uno),
      ),
      `trae de dónde sale (el equipo y sus documentos), su norma y quién lo decide (${texto})`,
    );
    await revisa('la propuesta del papel de proveedores');
    await ver('Q402', 'end');
    // Read again because `propone` measured with the top of the card in view, while the photo is
    // taken from its end.
    const { seVen } = await leer(marco, 'Q402');
    dice(
      seVen.includes('Sí') && seVen.includes('No'),
      `en su foto, “Sí” y “No” se ven dentro del chat (${seVen})`,
    );
    await foto('proveedores-propuesta');

    await pica('Q402', 'Sí');
    await ver('Q402', 'end');
    // The first click on “Sí” does not answer yet: the card swaps “No” for “Cancelar” and asks for
    // confirmation.
    const si = await leer(marco, 'Q402');
    dice(
      si.seVen.includes('Cancelar') && !si.botones.includes('No'),
      `“Sí” pregunta antes, ahí mismo, con “Cancelar” (${si.botones})`,
    );
    await revisa('la propuesta, al contestar “Sí”');
    await ver('Q402', 'end');
    await foto('proveedores-propuesta-si');
    // Brings both buttons back; without it there would be no “No” to pick next.
    await pica('Q402', 'Cancelar');

    await pica('Q402', 'No');
    await ver('Q402', 'end');
    // Unlike “Sí”, this answer asks for a reason, so the text box must be in view as well as the
    // sentence announcing the answer.
    const no = await leer(marco, 'Q402');
    dice(
      no.seVen.includes('caja') && no.texto.includes('Contestas “No”'),
      `“No” abre su cajita para decir por qué (${no.caja})`,
    );
    await revisa('la propuesta, al contestar “No”');
    await ver('Q402', 'end');
    await foto('proveedores-propuesta-no');
    await pica('Q402', 'Cancelar');
  });

  await parte('el experto', async () => {
    const dice = crearDice('experto');
    const { titulo, texto, botones } = await propone(EXPERTO);
    dice(
      titulo.includes('El experto del despacho') &&
        botones.includes('Así*') &&
        botones.includes('Platicarlo'),
      `la preparación lo propone como pregunta, con “Así” y “Platicarlo” (${botones})`,
    );
    dice(
      [
        'ligado a “Cálculos actuariales”',
        'NIA 620, párrafo 7',
        'experto de la dirección',
        'Lo decide el encargado',
      ].every(uno => texto.includes(uno)),
      `trae lo que recomienda, su evidencia y su fundamento, y que el actuario de la empresa no cuenta (${texto})`,
    );
    await revisa('la propuesta del experto del despacho');
    await ver('Q84', 'start');
    await foto('experto-propuesta');
    // The only proposal that is really answered: the first click chooses and the second confirms.
    // The card closes some time later, so the scene waits for its closed class before moving on.
    await pica('Q84', 'Así');
    await pica('Q84', 'Contestar “Así”');
    await hasta(`document.querySelector('${tarjeta('Q84')}').matches('.cerrada')`);

    await js(() => window.agrandarChat(false));
    // The new scope is supplied by the scene itself, not by the click. The lists are copied with
    // the additions at the end, leaving the shared `AVANCE_QUIETO` as it was, and the empty
    // `preguntas` withdraws the card.
    const { rubros, papeles, ...avance } = AVANCE_QUIETO;
    await panel({
      avance: { ...avance, rubros: [...rubros, GENERALES], papeles: [...papeles, ...SUYOS] },
      preguntas: [],
    });
    // The outer fold is opened first and the group inside it second, because the buttons read
    // below only count when visible.
    await clicEn('#visor-rubros .plegable-boton');
    await clicEn(`[data-rubro="${GENERALES.clave}"] > button`);
    // Every step tolerates a missing row: the result would then have no chip and no buttons, and
    // the check would report that instead of the scene breaking halfway.
    const visto = await js(nombre => {
      const fila = [...document.querySelectorAll('#papeles .papel')].find(
        suya => suya.querySelector('.nombre-papel')?.textContent === nombre,
      );
      fila?.scrollIntoView({ block: 'center', behavior: 'instant' });
      const nota = fila?.querySelector('.nota-papel');
      return {
        chip: fila?.querySelector('.chip')?.textContent,
        nota: nota?.textContent ?? '',
        etiqueta: nota?.querySelector('strong')?.textContent,
        botones: [...(fila?.querySelectorAll('.papel-derecha button') ?? [])]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent),
      };
    }, ACTUARIO);
    dice(
      visto.chip === 'Por hacer' && visto.botones.includes('Hacer'),
      `ya aceptado, el papel está en Generales, “Por hacer”, con su salida (${JSON.stringify(visto)})`,
    );
    // `textContent` joins the bold label with the rest, so the whole note can be searched while
    // the label is compared separately.
    dice(
      visto.etiqueta === 'Lo pidió el plan:' &&
        visto.nota.includes('“Cálculos actuariales” (NIA 620, párrafo 7)') &&
        visto.nota.includes(LO_AGREGO),
      'su nota dice para qué papel es, con su norma, y quién lo agregó; la etiqueta, en negritas',
    );
    await revisa('el papel del experto en el alcance');
    await foto('experto-en-el-alcance');
  });
});
