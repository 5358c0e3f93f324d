// «Tu cuenta»: sus partes en orden, el plan de Claude de esta compu, y cómo se ve sin despacho.

import { conLateral, enHoja, enLasDos, forma, pantalla } from '../../../photo/escena.ts';
import { limiteDeEjemplo } from '../../../photo/limite.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';
import { foto as deClaude } from '../../compu/claude/principal/ejemplo.ts';
import type { PlanId } from '../../fila/turnos/comun/plan/planes.ts';
import { foto as deLaFila } from '../../fila/turnos/principal/ejemplo.ts';

/**
 * These are compared as one joined string, so a title missing, added or out of place fails the
 * check. A part whose `checkVisibility()` is false doesn't count as present and has no place here.
 */
const DEL_TITULAR = [
  'La actualización de noche',
  'Las reglas de tu despacho',
  'El expediente de Varemo',
  'La calidad del despacho',
  'Las frases de tu despacho',
  'Tu cuenta de Claude',
  'Tu plan de Claude',
  'OneDrive del despacho',
  'Tu papel',
  'La copia para el socio',
  'Tu celular',
  'Personas del despacho',
  'Quién lleva cada auditoría',
  'Quién ve qué auditoría',
  'Quién abrió cada auditoría',
  'El tiempo que ahorra Varemo',
  'Lo que llevó cada auditoría',
  'La capacitación de tu gente',
  'Ayuda',
];
/**
 * Without the cloud, `partesDeLaCuenta` puts 'conectar' and 'tiempo' after the computer's own
 * parts and leaves out those of the office, such as the rules or the people.
 */
const SIN_NUBE = [
  'Tu cuenta de Claude',
  'Tu plan de Claude',
  'OneDrive del despacho',
  'Conectar con mi despacho',
  'El tiempo que ahorra Varemo',
  'Ayuda',
];

/**
 * This is source text, not a function, so that it can be evaluated alone or set inside a longer
 * condition. It takes direct children of the sheet's body, and each visible one must have an `h3`.
 */
const TITULOS = `[...document.querySelectorAll('#cuenta-cuerpo > .parte-hoja')]
  .filter(una => una.checkVisibility()).map(una => una.querySelector('h3').textContent)`;

/** Espera a que estén esas partes, que llegan cada una a su hora, y dice las que hay. */
async function conEsasPartes({ js, hasta }: Marco, titulos: readonly string[]) {
  // Both sides are joined with commas in order, so the wait ends only when the whole list matches,
  // not when the last part arrives.
  const estan = await hasta(`${TITULOS}.join() === ${JSON.stringify(titulos.join())}`);
  // Read after the wait whether it succeeded or not, so a failed check can show the titles that
  // were really there.
  return { estan, hay: (await js<string[]>(TITULOS)).join(', ') };
}

/**
 * It gets pasted between single quotes inside page expressions, so the selector itself can't
 * contain one.
 */
const PLAN = '#cuenta-cuerpo .plan-claude';

interface Esperado {
  opciones: [texto: string, elegida: boolean][];
  /**
   * The first phrase is also the signal `elPlan` waits for. There must be at least one, and it
   * works best when the previous state of the page didn't say it; otherwise the reading may come
   * too soon.
   */
  dice: string[];
}

/** Espera a que el plan se lea como se espera, con la parte a la vista, y dice en qué no. */
async function elPlan({ js, hasta }: Marco, { opciones, dice }: Esperado): Promise<string> {
  const leer = () =>
    js(cual => {
      // The callback works on the page's document, so the selector goes in as an argument. If the
      // part isn't there, the result is an empty list and an empty text.
      const parte = document.querySelector(cual);
      const botones = [...(parte?.querySelectorAll('.segmento button') ?? [])];
      return {
        opciones: botones.map((b): [string, boolean] => [b.textContent!, b.ariaChecked === 'true']),
        texto: parte?.textContent ?? '',
      };
    }, PLAN);
  // The outcome of this wait is not kept: if the phrase didn't arrive, the reading below reports
  // it as missing.
  await hasta(
    `document.querySelector('${PLAN}')?.textContent.includes(${JSON.stringify(dice[0])})`,
  );
  await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), PLAN);
  const hay = await leer();
  // An empty string means that all is as expected, which is why callers test `!falta`. The buttons
  // must match in text, order and selection; the phrases may appear anywhere in the part. One
  // absent phrase gives `no dice “…”`.
  return [
    JSON.stringify(hay.opciones) === JSON.stringify(opciones) ? '' : JSON.stringify(hay.opciones),
    ...dice.filter(frase => !hay.texto.includes(frase)).map(frase => `no dice “${frase}”`),
  ]
    .filter(Boolean)
    .join('; ');
}

/** La nota de su límite de 5 horas, lo que dice su cuenta de Claude y si hay qué elegir. */
interface SinCinco {
  elegido: PlanId | null;
  familia?: string;
  /**
   * Left out, it means there is no 5-hour limit; `familia` left out means 'max'. Both defaults are
   * filled in by the loop that goes through the cases.
   */
  sinCinco?: boolean;
  opciones: Esperado['opciones'];
  /**
   * Null means that no note about the 5 hours may appear, not that the note goes unchecked.
   */
  nota: string | null;
  cuenta: string;
  foto: string;
}
const DE_ULTRA = 'Tu cuenta no trae límite de 5 horas: sólo cuenta el de la semana.';
/**
 * The order matters. The 'max_20x' case sets up no data of its own: it clicks the second button on
 * the sheet that the case before it left open, with Max and Ultra offered and neither chosen.
 */
const CASOS_SIN_CINCO: readonly SinCinco[] = [
  {
    elegido: null,
    opciones: [
      ['Max', false],
      ['Ultra', false],
    ],
    nota: 'Tu cuenta no trae límite de 5 horas: según Anthropic, eso sólo pasa con Ultra. Si es tu plan, elígelo.',
    cuenta: 'Max o Ultra',
    foto: 'zz-cuenta-sin-elegir-sin-5-horas',
  },
  {
    elegido: 'max_20x',
    opciones: [
      ['Max', false],
      ['Ultra', true],
    ],
    nota: DE_ULTRA,
    cuenta: 'Ultra',
    foto: 'zz-cuenta-ultra-sin-5-horas',
  },
  {
    elegido: 'max_5x',
    sinCinco: false,
    opciones: [
      ['Max', true],
      ['Ultra', false],
    ],
    nota: null,
    cuenta: 'Max',
    foto: 'zz-cuenta-max-con-5-horas',
  },
  {
    elegido: null,
    familia: 'ultra',
    opciones: [],
    nota: DE_ULTRA,
    cuenta: 'Ultra',
    foto: 'zz-cuenta-detecta-ultra',
  },
];

/** Cada plan con y sin límite de 5 horas: qué se dice de él, y el mismo plan en «Tu cuenta de Claude». */
async function sinCincoHoras(marco: Marco): Promise<void> {
  const { js, pon, hasta, clicEn, diseno, foto } = marco;
  const dice = marco.crearDice('zz');
  for (const { familia = 'max', sinCinco = true, ...caso } of CASOS_SIN_CINCO) {
    const { elegido, opciones, nota, cuenta: plan } = caso;
    // The second value is the one that tells the cases apart: null for an account without the
    // 5-hour limit, 42 for one that has it.
    const limites = limiteDeEjemplo(31, sinCinco ? null : 42);
    // Ultra is chosen by hand, so the click itself gets tested too. The other cases put their data
    // in place and open the account again to have it drawn.
    if (elegido === 'max_20x') await clicEn(`${PLAN} .segmento button:nth-child(2)`);
    else {
      pon(deLaFila, { familia, elegido, limites });
      pon(deClaude, { familia });
      await js('abrirCuenta()');
    }
    // The full stop closes the match: "plan Max o Ultra." doesn't contain "plan Max.", so one plan
    // can't pass for the other.
    const suya = `Conectada con tu cuenta de Claude, plan ${plan}.`;
    const nombra = await hasta(
      `document.querySelector('#cuenta-cuerpo').textContent.includes(${JSON.stringify(suya)})`,
    );
    // With no note expected there is still a phrase to wait for: the one that says this computer
    // makes papers.
    const falta = await elPlan(marco, { opciones, dice: [nota ?? HACE] });
    // Keeps the notes that begin with "Tu cuenta" and mention the 5 hours; others in the part are
    // ignored. They are joined below, so a repeated note fails as surely as a missing one, and a
    // null `nota` demands an empty result.
    const ventanas = await js(
      cual =>
        [...document.querySelectorAll(`${cual} .nota`)]
          .map(una => una.textContent!)
          .filter(texto => texto.startsWith('Tu cuenta') && texto.includes('5 horas')),
      PLAN,
    );
    dice(
      nombra && !falta && ventanas.join() === (nota ?? ''),
      `${suya} ${ventanas.join() || 'Sin nota de las 5 horas.'} (${falta})`,
    );
    await diseno(`Tu cuenta, plan ${plan}, ${sinCinco ? 'sin' : 'con'} 5 horas`);
    await foto(caso.foto);
  }
}

/**
 * With the next phrase, it tells what this computer does under a plan. Here Pro and Team without a
 * chosen seat expect this one; Ultra and Team premium expect the other.
 */
const REVISA = 'revisa, aprueba y le pregunta al asistente';
const HACE = 'esta compu hace papeles';

async function losPlanes(marco: Marco): Promise<void> {
  const { js, pon, clicEn, diseno, controles, lee, foto } = marco;
  const dice = marco.crearDice('plan');
  // Counts from 1, as `nth-child` does: 2 is Ultra in a Max account and Team premium in a Team
  // one.
  const opcion = (n: number) => clicEn(`${PLAN} .segmento button:nth-child(${n})`);
  // The family goes to both examples, the queue's and Claude's, because the sheet names the plan
  // in two parts that must agree. `elegido: null` clears the choice made in an earlier step.
  const conElDe = async (familia: string) => {
    pon(deLaFila, { familia, elegido: null });
    pon(deClaude, { familia });
    await js('abrirCuenta()');
  };

  // Nothing is put in place before this first reading: it counts on the run starting with a "max"
  // account and no plan chosen.
  let falta = await elPlan(marco, {
    opciones: [
      ['Max', false],
      ['Ultra', false],
    ],
    dice: [
      'Claude Code no distingue Max de Ultra: elige el tuyo.',
      'Mientras no lo elijas, Varemo cuenta como Max, el más chico.',
    ],
  });
  dice(
    !falta,
    `una cuenta “max”: ofrece Max y Ultra, y mientras cuenta como el más chico (${falta})`,
  );
  const texto = await js<string>(`document.querySelector('${PLAN}').textContent`);
  // The price pattern catches a dollar sign followed by a digit, with or without a space between
  // them, so "$20" and "$ 20" both fail. Web addresses and angled quotes are refused as well.
  dice(
    /según Anthropic.*31 de octubre de 2026/.test(texto) &&
      texto.includes('Tu cuenta de Claude es sólo tuya') &&
      !/support\.|https?:|\$\s?\d|dólar|US\$|[«»]/.test(texto),
    'sin precios, con la fuente de las veces y su fecha, y que la cuenta es de cada quien',
  );
  await foto('tu-cuenta-plan');

  await opcion(2);
  falta = await elPlan(marco, {
    opciones: [
      ['Max', false],
      ['Ultra', true],
    ],
    dice: [
      'Medido con 7 corridas tuyas que corrieron solas',
      'Tu cuenta todavía trae un límite de 5 horas: Anthropic lo quita solo al verificarla. No tienes que hacer nada.',
      HACE,
    ],
  });
  // `elPlan` can tell that a phrase is missing but not that one is left over, so the warning that
  // should go away needs its own reading.
  const sigue = await js<boolean>(
    `document.querySelector('${PLAN}').textContent.includes('Mientras no lo elijas')`,
  );
  dice(
    !falta && !sigue,
    `al elegir Ultra queda elegido, esta compu hace papeles y dice lo medido en sus corridas (${falta})`,
  );
  await foto('tu-cuenta-plan-elegido');

  // It starts from the sheet as it stands but sets its own family and limits, and ends with an
  // Ultra account. The Pro step that follows therefore puts its own family again.
  await sinCincoHoras(marco);

  // Here the empty `opciones` is a check in itself: one button in the plan's selector would make
  // it fail.
  await conElDe('pro');
  falta = await elPlan(marco, {
    opciones: [],
    dice: ['Claude Code dice que tu cuenta es Pro.', REVISA, 'la décima parte de tu semana'],
  });
  dice(
    !falta,
    `una cuenta Pro: no hay nada que elegir, y esta compu revisa, aprueba y pregunta (${falta})`,
  );
  await foto('tu-cuenta-plan-pro');

  await conElDe('team');
  falta = await elPlan(marco, {
    opciones: [
      ['Team estándar', false],
      ['Team premium', false],
    ],
    dice: [
      'Claude Code dice que tu cuenta es de un plan Team, pero no qué asiento: elige el tuyo.',
      'Mientras no lo elijas, Varemo cuenta como Team estándar, el más chico.',
      REVISA,
    ],
  });
  dice(
    !falta,
    `un plan Team sin asiento elegido: ofrece los dos y cuenta como el estándar (${falta})`,
  );
  // The sentence says "Team" without the seat, even though the plan part asks for one. It belongs
  // to another part of the sheet, so it is waited for separately from what `elPlan` read.
  const suya = 'Conectada con tu cuenta de Claude, plan Team.';
  await marco.hasta(`document.querySelector('#cuenta-cuerpo').textContent.includes('${suya}')`);
  dice(
    (await lee('#cuenta-cuerpo'))?.texto.includes(suya),
    '“Tu cuenta de Claude” dice el mismo plan, Team',
  );
  await diseno('Tu cuenta con el plan Team');
  await foto('tu-cuenta-plan-team');

  // Continues on the Team sheet left open above. Choosing the larger seat changes what the
  // computer does, from reviewing to making papers.
  await opcion(2);
  falta = await elPlan(marco, {
    opciones: [
      ['Team estándar', false],
      ['Team premium', true],
    ],
    dice: [HACE],
  });
  dice(!falta, `al elegir Team premium queda elegido, y esta compu hace papeles (${falta})`);
  await foto('tu-cuenta-plan-team-premium');
  await controles('Tu cuenta con el plan de Claude');
}

const DATOS = '#cuenta-cuerpo .conexion-datos-fila';
const DE_EMPRESA = 'Tu plan es de empresa: Anthropic no entrena con lo que trabajas.';

/** Lo que protege los datos de los clientes, en «Tu cuenta de Claude»: dice cómo está y se confirma ahí. */
async function susDatos(marco: Marco): Promise<void> {
  const { js, pon, hasta, lee, clicEn, revisa, foto } = marco;
  const dice = marco.crearDice('v');
  // Puts the data, opens the account again and waits for `texto` before reading. That text must
  // belong to the new state, or the row could be read as it was before.
  const con = async (cambio: Partial<typeof deClaude>, texto: string) => {
    pon(deClaude, cambio);
    await js('abrirCuenta()');
    await hasta(
      `document.querySelector('${DATOS}')?.textContent.includes(${JSON.stringify(texto)})`,
    );
    await js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'center' }), DATOS);
    return como();
  };
  // Writes the row as its text followed by its buttons in brackets, like `… [Abrir Privacidad]`.
  // With no buttons it ends in `[]`, so `endsWith` can check both cases.
  const como = async () => {
    const visto = await lee(DATOS);
    return `${visto?.texto} [${visto?.botones.map(([texto]) => texto)}]`;
  };
  // The confirmation is kept under an organization and names its plan. At 18:00 UTC it is still 7
  // October throughout the Americas, the day the text must show.
  const confirmado = { 'org-ejemplo-max': { confirmado: '2026-10-07T18:00:00.000Z', plan: 'max' } };
  // The family is set again because the steps on the plan end with a Team account, whose text here
  // is a different one.
  const ya = await con({ familia: 'max', privacidad: confirmado }, 'Confirmaste');
  dice(
    ya.startsWith(
      'Los datos de tus clientes Confirmaste el 7 de octubre de 2026 que apagaste “Ayudar a mejorar Claude”.',
    ) && ya.endsWith('[Abrir Privacidad]'),
    `los datos de tus clientes: cuándo se confirmó, con su botón (${ya})`,
  );
  const falta = await con({ privacidad: {} }, 'Tu plan es personal');
  dice(
    falta.includes('apaga “Ayudar a mejorar Claude”') && falta.endsWith('[Abrir Privacidad]'),
    `sin confirmar, qué apagar (${falta})`,
  );
  await revisa('los datos de tus clientes, en Tu cuenta');
  await foto('v-datos-sin-confirmar');
  // The same button is clicked twice. The first click turns it into “Ya lo apagué”; the second
  // confirms, and once the date appears it goes back to “Abrir Privacidad”.
  await clicEn(`${DATOS} button`);
  const abierta = await como();
  await clicEn(`${DATOS} button`);
  await hasta(`document.querySelector('${DATOS}').textContent.includes('Confirmaste el')`);
  const despues = await como();
  dice(
    abierta.endsWith('[Ya lo apagué]') && despues.endsWith('[Abrir Privacidad]'),
    `abierta su página, el mismo botón lo confirma (${despues})`,
  );
  // With `privacidad` empty too, what removes the button is the kind of plan and not an earlier
  // confirmation.
  const empresa = await con({ familia: 'team', privacidad: {} }, DE_EMPRESA);
  dice(
    empresa.endsWith(`${DE_EMPRESA} []`),
    `con un plan de empresa no hay qué apagar (${empresa})`,
  );
  await foto('v-datos-empresa');
}

export const cuenta = recorrido({ nombre: 'cuenta' }, async marco => {
  const { js, pon, dice, lee, foto, aireTres, parte } = marco;
  // Each call opens the sheet from the sidebar and runs its steps inside, so the steps can take
  // for granted that the account is in view.
  const enLaCuenta = (pasos: () => Promise<unknown>) =>
    conLateral(marco, () => enHoja(marco, '#cuenta-boton', 'cuenta', pasos));

  const renglon = (await lee('#cuenta-boton'))?.texto ?? '';
  dice(
    renglon === 'Tu cuenta Despacho Ejemplo',
    `“Tu cuenta” va en Configuración, con su renglón: ${renglon}`,
  );
  // The parts are waited for again in each window. The spacing check runs just once, in the pass
  // with no suffix.
  await enLasDos(marco, sufijo =>
    enLaCuenta(async () => {
      const { estan, hay } = await conEsasPartes(marco, DEL_TITULAR);
      dice(estan, `las partes de Tu cuenta, en su orden: ${hay}`);
      if (!sufijo) await aireTres('Tu cuenta');
      await pantalla(marco, 'tu-cuenta', 'Las reglas de tu despacho', sufijo);
    }),
  );
  await enLaCuenta(async () => {
    await conEsasPartes(marco, DEL_TITULAR);
    const evalua = (
      await js<{ etiqueta: string; suya: boolean; junto: boolean }[]>(
        `fotografo.etiquetasJunto('#cuenta-cuerpo b, #cuenta-cuerpo strong')`,
      )
    ).filter(({ etiqueta }) => etiqueta.startsWith('Lo que evalúa el despacho:'));
    // The length is checked first because `every` is true for an empty list: without it, a label
    // that disappeared would pass.
    dice(
      evalua.length > 0 && evalua.every(({ suya, junto }) => suya && junto),
      `“Lo que evalúa el despacho:”, en su renglón, con su texto ${JSON.stringify(evalua)}`,
    );
    await parte('todas sus partes abiertas', async () => {
      // Opening marks each part it touches, and closing looks only for that mark, so those that
      // were open beforehand stay open. `querySelectorAll` gives a fixed list, so changing the
      // attributes midway doesn't skip any.
      const abre = (que: boolean) =>
        js(cerrada => {
          const cuales = cerrada ? '[aria-expanded="false"]' : '[data-de-la-escena]';
          for (const uno of document.querySelectorAll<HTMLElement>(
            `#cuenta-cuerpo .parte-boton${cuales}`,
          )) {
            uno.toggleAttribute('data-de-la-escena', cerrada);
            uno.click();
          }
        }, que);
      await abre(true);
      const sueltas = await forma(js, /etiqueta sin negritas/);
      const negritas = await js(() =>
        [...document.querySelectorAll('#cuenta-cuerpo :is(b, strong)')].map(
          una => una.textContent!,
        ),
      );
      // These two labels serve as proof that the parts really opened. Without them, finding no
      // loose labels could just mean that there was nothing to look at.
      const suyas = ['Tu papel en el despacho:', 'Promedio del despacho:'].filter(una =>
        negritas.includes(una),
      );
      marco.crearDice('forma2')(
        sueltas.length === 0 && suyas.length === 2,
        `con todas sus partes abiertas, cada etiqueta “…:” que abre un párrafo o un punto, en negritas (${suyas.join(' ')} ${sueltas.join('; ')})`,
      );
      await abre(false);
    });
    await parte('el plan', () => losPlanes(marco));
    await parte('los datos de los clientes', () => susDatos(marco));

    // Goes last within the sheet: from here on the account has no office, and the earlier steps
    // needed its parts.
    pon(deLaNube, { cuenta: 'sin-nube' });
    await js('abrirCuenta()');
    const { estan, hay } = await conEsasPartes(marco, SIN_NUBE);
    const estado = (await lee('#cuenta-estado'))?.texto;
    dice(
      estan && estado === 'Sin despacho conectado',
      `sin la conexión del despacho, lo dice y ofrece conectarse con una invitación: ${hay} (${estado})`,
    );
    await foto('tu-cuenta-sin-nube');
  });
  // Read after the steps are over. A sheet that no longer exists counts as closed, the same as one
  // that is hidden.
  dice(!(await lee('#cuenta'))?.seVe, 'y se cierra');
});
