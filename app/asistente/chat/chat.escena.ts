// Una plática con el asistente: respuestas largas, con tabla y lista, lo que se copia de ellas y las
// comillas que ve la persona.

import { comoSeVe, copiarDe, pegado, sobreLoVisible } from '../../../photo/copiar.ts';
import { conElChatDe, conLetraMasGrande, pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { copiaDe, platicar, ULTIMA } from '../../../photo/respuesta.ts';
import type { VisorRecord } from '../../cimientos/panel/comun/registro.ts';
import { foto as deClaude } from '../../compu/claude/principal/ejemplo.ts';

const LARGA = `Revisé la antigüedad de saldos al 31 de julio. ${'Los saldos de más de 90 días suman lo mismo que la estimación que registró la empresa, y la diferencia contra la balanza es de centavos. '.repeat(3)}`;

const TABLA = `Dejé en la app los papeles del rubro, cada uno con lo que le falta:

| Papel | Estado | Qué falta |
|---|---|---|
| Antigüedad de saldos de clientes | Espera | La cartera con antigüedad al corte. Usa la **predeterminada**. |
| Movimiento posterior | Espera | Auxiliares de 2025 y de 2026 hasta el corte. |

Con dos cosas se destraban casi todos:
1. Pedir al cliente:
   - la cartera con antigüedad al corte;
   - los contratos y pagarés de los préstamos.
2. Que el equipo saque los auxiliares de clientes.`;

const ETIQUETAS = `Para destrabar la revisión de bancos:

1. Pedir al cliente:
   - el contrato del préstamo del 30 de diciembre;
   - la confirmación de Banco Muestra.
2. *Sacar nosotros de su sistema:* el auxiliar de bancos de diciembre.
3. Decide el encargado: si se ajusta la partida de $18,500.

Hoy a las 10:30 reviso lo que haya llegado.`;

const COMILLAS =
  'El renglón «Marcas» de la ficha dice: «Hoy dice «Ok vs estado» en la hoja». Lo vi en `papel «2025».xlsx`.';

const PROPUESTAS: VisorRecord['propuestas'] = {
  porPasar: [
    {
      archivo: 'MAPA_PRUEBA_2026_500 BANCOS.md',
      renglon: 7,
      seccion: '7',
      donde: 'Mapa del rubro 500 BANCOS (2026)',
      papeles: 'Revisión de bancos',
      texto: 'Texto propuesto: «La cartera trae «anticipos» revueltos con los saldos»',
      espera: false,
    },
  ],
  mas: 0,
  enEspera: 0,
};

/** A la mitad de la plática, la flecha flota encima: no le quita alto ni mueve lo que se lee. */
async function flota({ js, crearDice, revisa, foto }: Marco): Promise<void> {
  const dice = crearDice('nav');
  const iba = await js(() => {
    const mensajes = document.getElementById('mensajes')!;
    const mitad = Math.round((mensajes.scrollHeight - mensajes.clientHeight) / 2);
    mensajes.scrollTo({ top: mitad, behavior: 'instant' });
    return mensajes.scrollTop;
  });
  await js('fotografo.esperarPintado()');
  const visto = await js(() => {
    const elemento = document.getElementById('ir-abajo')!;
    const mensajes = document.getElementById('mensajes')!;
    const [flecha, lista, caja] = [elemento, mensajes, document.getElementById('redactar')!].map(
      uno => uno.getBoundingClientRect(),
    );
    const { backdropFilter, boxShadow } = getComputedStyle(elemento);
    return {
      seVe: elemento.checkVisibility(),
      encima: flecha!.top < lista!.bottom - 1 && flecha!.bottom <= lista!.bottom + 1,
      hueco: Math.round(caja!.top - lista!.bottom),
      vidrio: backdropFilter.includes('blur'),
      sombra: boxShadow !== 'none',
      va: mensajes.scrollTop,
    };
  });
  dice(
    visto.seVe && Math.abs(visto.va - iba) <= 60,
    `y el chat se queda donde iba (de ${iba} a ${visto.va})`,
  );
  dice(
    visto.seVe && visto.encima && Math.abs(visto.hueco) <= 2 && visto.vidrio && visto.sombra,
    `la flecha de “Ir al final del chat” flota encima, con su vidrio y su sombra, y la conversación no se acorta (${JSON.stringify(visto)})`,
  );
  await revisa('el chat con la flecha para ir al final');
  await foto('nav-chat-flecha');
}

async function larga(marco: Marco): Promise<void> {
  const { js, dice, hasta, aireTres, controles, foto } = marco;
  const flecha = `document.getElementById('ir-abajo').checkVisibility()`;
  await platicar(marco, '¿Cómo van los saldos de clientes?', LARGA, LARGA, LARGA, LARGA);
  dice(await hasta(`!${flecha}`), 'al final de la plática, la flecha no hace falta');
  await js(`document.getElementById('mensajes').scrollTo({ top: 0, behavior: 'instant' })`);
  dice(await hasta(flecha), 'más arriba, una flecha ofrece ir al final');
  await flota(marco);
  await js(() => window.agrandarChat(true));
  dice(
    await hasta(`!document.getElementById('visor').checkVisibility()`),
    'grande, el chat toma el lugar del panel',
  );
  await platicar(marco, '¿Qué destraba los bancos?', ETIQUETAS);
  const { negritas, cursivas } = await js<{ negritas: string[]; cursivas: number }>(`({
    negritas: [...${ULTIMA}.querySelectorAll('strong, b')].map(una => una.textContent),
    cursivas: ${ULTIMA}.querySelectorAll('em, i').length,
  })`);
  dice(
    negritas.join('|') === 'Pedir al cliente:|Sacar nosotros de su sistema:|Decide el encargado:' &&
      cursivas === 0 &&
      /<(b|strong)>Decide el encargado:<\//.test(copiaDe(ETIQUETAS).html),
    `la etiqueta, en negritas, también la de cursivas y al copiarla; lo que presenta una lista y una hora no lo son (${negritas.join(' ')})`,
  );
  await foto('chat-grande');

  await platicar(marco, '¿Qué le falta a los papeles de clientes?', TABLA);
  await aireTres('una respuesta larga del asistente, con su tabla y su lista');
  await foto('tabla-grande');
  await js(() => window.agrandarChat(false));
  await enLasDos(marco, async sufijo => {
    await pantalla(marco, 'tabla', 'Pedir al cliente:', sufijo);
    await controles(`la tabla de una respuesta${sufijo}`);
  });
}

const PARRAFOTE = Array.from(
  { length: 10 },
  (_, i) =>
    `Revisé la conciliación ${i + 1} contra su estado de cuenta y su auxiliar, y la diferencia que encontré es de centavos, que se explica por el redondeo del banco.`,
).join(' ');
const CON_COMAS =
  'Los papeles se llenan hasta el corte. Esperan a la visita final: Arqueo de caja, Conciliaciones bancarias de cierre, Confirmación de saldos de clientes, Observación de la toma física de inventarios, Pasivos no registrados, Cálculo del ISR diferido y Revisión de la nómina.';

const FRASE =
  'Normal quiere decir que Claude piensa menos en cada paso y, con un papel ya probado, saca las mismas cifras en un tercio del tiempo.';
const OTRA = 'La primera corrida normal de cada papel lleva al asistente revisor.';
const SIN_PUNTO =
  'Comparé la conciliación de octubre con su estado de cuenta, con el auxiliar de bancos, con las pólizas de egresos del mes, con los cheques que seguían en tránsito y con la confirmación que mandó el banco, y la única diferencia que encontré es de centavos, que viene del redondeo con que su sistema pasa a pesos los movimientos en dólares.';

/** Un bloque largo se parte donde acaba una oración, y una lista larga va plegada bajo su título. */
async function partida(marco: Marco): Promise<void> {
  const { js, dice, clicEn, revisa, parrafos, foto } = marco;
  await platicar(marco, '¿Cómo van los bancos?', PARRAFOTE, CON_COMAS);
  const visto = await js(() => {
    const [larga, lista] = [...document.querySelectorAll('#mensajes .burbuja.suya')].slice(-2);
    const trozos = [...larga!.querySelectorAll('p')];
    return {
      renglones: trozos.map(uno =>
        Math.round(uno.offsetHeight / Number.parseFloat(getComputedStyle(uno).lineHeight)),
      ),
      oraciones: trozos.map(uno => uno.textContent!.trim().split(/\.(?:\s|$)/).length - 1),
      titulo: [...lista!.querySelectorAll('.lista-larga > summary > *')].map(
        uno => uno.textContent,
      ),
    };
  });
  dice(
    visto.renglones.length >= 2 &&
      visto.renglones.every((uno, i) => uno <= 5 || visto.oraciones[i] === 1) &&
      visto.oraciones.every(cuantas => cuantas >= 1),
    `un bloque largo se parte donde acaba una oración; sólo una oración sola pasa de cinco renglones ${JSON.stringify(visto)}`,
  );
  dice(
    visto.titulo.join('|') === 'Esperan a la visita final · 7',
    `una lista larga con comas va plegada bajo su título, en una sola pieza (${visto.titulo.join('|')})`,
  );
  await foto('q3-bloque-partido');
  await clicEn('#mensajes > :nth-last-child(1 of .burbuja.suya) .lista-larga > summary');
  await js(
    `${ULTIMA}.querySelector('.lista-larga').scrollIntoView({ block: 'center', behavior: 'instant' })`,
  );
  await revisa('una lista plegada, abierta');
  await foto('q3-lista-plegada');
  await platicar(marco, '¿Qué es normal?', `${FRASE} ${OTRA}`, SIN_PUNTO);
  const enteras = await js(() =>
    [...document.querySelectorAll('#mensajes .burbuja.suya')]
      .slice(-2)
      .map(una => [...una.querySelectorAll('p')].map(uno => uno.textContent!.trim())),
  );
  dice(
    JSON.stringify(enteras) === JSON.stringify([[FRASE, OTRA], [SIN_PUNTO]]),
    `cada frase queda entera en su párrafo, también la muy larga (${JSON.stringify(enteras)})`,
  );

  // La revisión de los párrafos sí halla lo que nadie partió.
  await js(() => {
    const plantado = window.agregar('suya', '');
    for (const texto of [
      'Un bloque que nadie partió. '.repeat(40),
      'Faltan: la balanza, el auxiliar, la conciliación, el estado de cuenta, la póliza, el contrato y el acta.',
    ]) {
      const parrafo = document.createElement('p');
      parrafo.textContent = texto;
      plantado.append(parrafo);
    }
  });
  const hallado = await parrafos('lo plantado', { callado: true });
  dice(
    ['renglones', 'con comas'].every(que => hallado.some(uno => uno.includes(que))),
    `y la revisión halla el que no se partió y la lista que se quedó con comas (${hallado.join('; ')})`,
  );
  await js(() => window.reiniciarChat());
}

async function copiar(marco: Marco): Promise<void> {
  const { js, crearDice, mover, hasta, foto } = marco;
  const revisa = crearDice('copiar');
  const esperada = copiaDe(TABLA);
  await platicar(marco, '¿Qué le falta a los papeles de clientes?', TABLA);
  await mover(await sobreLoVisible(marco, ULTIMA));
  await hasta(
    `getComputedStyle(${ULTIMA}.nextElementSibling.querySelector('.copiar')).opacity === '1'`,
  );
  await foto('copiar');
  await mover([0, 0]);
  const copia = await copiarDe(marco, ULTIMA, 'copiado');
  revisa(
    copia.texto === esperada.texto && /\t/.test(copia.texto) && copia.texto.includes('\n   • '),
    `copia la respuesta completa: ${esperada.texto.split('\n').length} renglones, la tabla con tabuladores y la lista con su sangría`,
  );
  revisa(!/\*\*|\|/.test(copia.texto), 'sin las marcas del Markdown');
  revisa(
    copia.html === esperada.html && (await comoSeVe(marco, ULTIMA, copia.html)),
    `y con formato, como se ve: los dos párrafos, la tabla de verdad (${copia.html.split('<tr>').length - 1} filas, la de títulos con <th>), la lista numerada con su lista adentro y la negrita`,
  );
  revisa(!/\*\*|\|/.test(copia.html), 'tampoco en el formato');
  await pegado(marco, copia.html, 'copiar-formato');
  await js(() => window.reiniciarChat());
}

async function comillas(marco: Marco): Promise<void> {
  const { js, crearDice, panel, clicEn, hasta, foto } = marco;
  const revisa = crearDice('comillas');
  await platicar(marco, '¿Qué dice la ficha?', COMILLAS);
  const [texto, codigo] = await js<[string, string]>(
    `[${ULTIMA}.textContent, ${ULTIMA}.querySelector('.codigo, code').textContent]`,
  );
  revisa(
    texto.startsWith('El renglón “Marcas” de la ficha dice: “Hoy dice ‘Ok vs estado’ en la hoja”.'),
    `en el chat, también anidadas: ${texto.slice(0, 80)}`,
  );
  revisa(
    codigo === 'papel «2025».xlsx',
    'lo de entre comillas invertidas, un nombre de archivo, no se toca',
  );
  const cambiado = await js(async () => {
    const pintado = () => new Promise(requestAnimationFrame);
    const elemento = document.createElement('p');
    elemento.title = 'Abre «Cómo dejarla trabajando»';
    elemento.textContent = 'Texto propuesto: «Una palomita»';
    document.getElementById('tablero')!.append(elemento);
    await pintado();
    elemento.textContent = 'Ahora dice «otra cosa»';
    await pintado();
    elemento.remove();
    return `${elemento.title} | ${elemento.textContent}`;
  });
  revisa(
    cambiado === 'Abre “Cómo dejarla trabajando” | Ahora dice “otra cosa”',
    `en un globo de ayuda y en un texto que cambia después de pintarse: ${cambiado}`,
  );
  const copia = await copiarDe(marco, ULTIMA);
  revisa(
    copia.texto.includes('“Marcas”') &&
      !/[«»]/.test(copia.texto.replace('papel «2025».xlsx', '')) &&
      copia.html.includes('“Marcas”'),
    '“Copiar” copia las mismas comillas que se ven, en texto y con formato',
  );

  await panel({ preguntas: [], entraron: [], propuestas: PROPUESTAS });
  await clicEn('#lista-ficha .plegable-boton');
  await clicEn('#ficha-ver');
  const propuesta = `document.querySelector('#ficha-por-pasar-lista .nota-papel')`;
  await hasta(`${propuesta}?.checkVisibility()`);
  await js(`${propuesta}.scrollIntoView({ block: 'center', behavior: 'instant' })`);
  const dice = await js<string>(`${propuesta}.textContent`);
  revisa(
    dice === 'Texto propuesto: “La cartera trae ‘anticipos’ revueltos con los saldos”',
    `en «Para la ficha», tal como viene del mapa: ${dice}`,
  );
  await foto('comillas');
  const latinas = await js(() => {
    const paseo = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
    const halladas: string[] = [];
    while (paseo.nextNode()) {
      const { data, parentElement: padre } = paseo.currentNode as Text;
      if (/[«»]/.test(data) && !padre?.closest('textarea, input, script, style, .codigo, code'))
        halladas.push(data.slice(0, 60));
    }
    return halladas;
  });
  revisa(
    latinas.length === 0,
    latinas.length === 0
      ? 'en ninguna parte de lo que se ve queda una latina'
      : `quedan latinas en lo que se ve: ${JSON.stringify(latinas.slice(0, 3))}`,
  );
}

/** Lo que cede cuando el chat es angosto, y lo que dice su caja antes de escribir. */
async function angosto(marco: Marco): Promise<void> {
  const { js, crearDice, foto } = marco;
  const dice = crearDice('u');
  const letrero = () =>
    js(() => {
      const caja = document.querySelector<HTMLTextAreaElement>('#entrada-chat')!;
      const { font, paddingLeft, paddingRight } = getComputedStyle(caja);
      const lienzo = document.createElement('canvas').getContext('2d')!;
      lienzo.font = font;
      const libre =
        caja.clientWidth - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight);
      return {
        texto: caja.placeholder,
        mide: Math.round(lienzo.measureText(caja.placeholder).width),
        libre: Math.round(libre),
      };
    });
  const chico = await letrero();
  await js(() => window.agrandarChat(true));
  const grande = await letrero();
  await js(() => window.agrandarChat(false));
  dice(
    chico.mide <= chico.libre &&
      grande.mide <= grande.libre &&
      grande.texto === 'Escribe… (Enter envía)',
    `lo que dice la caja vacía cabe entero ${JSON.stringify([chico, grande])}`,
  );
  await conLetraMasGrande(marco, () =>
    conElChatDe(marco, 236, async () => {
      const cabeza = await js(() => {
        const [chat, cerrar, cabeza] = ['#chat', '#ocultar-asistente', '#chat-cabeza'].map(
          cual => document.querySelector<HTMLElement>(cual)!,
        );
        const titulo = cabeza!.querySelector('h2')!;
        return {
          adentro: cerrar!.getBoundingClientRect().right <= chat!.getBoundingClientRect().right - 4,
          apretada: cabeza!.matches('.apretada'),
          titulo: [titulo.scrollWidth, titulo.clientWidth] as const,
        };
      });
      const [pide, tiene] = cabeza.titulo;
      dice(
        cabeza.adentro && cabeza.apretada && tiene >= 40 && pide <= tiene,
        `angosto y con la letra más grande cede la palabra de en qué va, no el título ni su × ${JSON.stringify(cabeza)}`,
      );
      await foto('u-chat-letra-mas');
    }),
  );
}

/** Lo que escribe el asistente, con las palabras de todos los días; lo de la persona, como lo escribió. */
async function palabras(marco: Marco): Promise<void> {
  const suya = 'Sobre el agente juez: ¿y el diff?';
  await platicar(marco, suya, 'Lancé la corrida en frío con el agente juez, en esfuerzo máximo.');
  const dichos = await marco.js(() =>
    [...document.querySelectorAll('#mensajes > :is(.tuya, .suya):not([hidden])')].map(una =>
      una.textContent!.trim(),
    ),
  );
  marco.crearDice('v')(
    dichos[0]?.startsWith(suya) &&
      dichos[1]?.startsWith('Lancé la prueba desde cero con el asistente revisor, a fondo.'),
    `el chat, con los nombres de hoy; lo que escribió la persona no cambia (${dichos.join(' | ')})`,
  );
}

/** A quien entró sin su cuenta de Claude se le pide ahí mismo. */
async function sinCuenta({ js, pon, crearDice, hasta, lee, foto }: Marco): Promise<void> {
  pon(deClaude, { familia: 'sin_cuenta' });
  await js(() => {
    window.reiniciarChat();
    window.mostrar('asistente');
  });
  await hasta(`document.querySelector('#saludo .boton-acento')`);
  const saludo = await lee('#saludo');
  const visto = await js(() => {
    const [burbuja, boton] = ['#saludo', '#saludo .boton-acento'].map(cual =>
      document.querySelector(cual)!.getBoundingClientRect(),
    );
    return {
      adentro:
        boton!.left >= burbuja!.left &&
        boton!.right <= burbuja!.right &&
        boton!.bottom <= burbuja!.bottom + 1,
      apagada: document.querySelector<HTMLTextAreaElement>('#entrada-chat')!.disabled,
    };
  });
  crearDice('u')(
    saludo?.botones.map(([texto]) => texto).join() === 'Conectar mi cuenta' &&
      visto.adentro &&
      visto.apagada,
    `sin su cuenta de Claude, el chat la pide con su botón adentro de la burbuja, y no se escribe en balde (${saludo?.texto})`,
  );
  await foto('u-chat-sin-cuenta');
}

export const chat = recorrido({ nombre: 'chat' }, async marco => {
  for (const [nombre, pasos] of Object.entries({
    larga,
    partida,
    copiar,
    comillas,
    palabras,
    angosto,
    sinCuenta,
  }))
    await marco.parte(nombre, () => pasos(marco));
});
