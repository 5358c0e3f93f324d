// Una plática con el asistente: respuestas largas, con tabla y lista, lo que se copia de ellas, las
// comillas que ve la persona y las palabras de Varemo con su globo.
import { comoSeLee } from '../../app/asistente/chat/comun/bloques.ts';
import { paraCopiar } from '../../app/asistente/chat/comun/copiar.ts';
import type { VisorRecord } from '../../app/cimientos/panel/comun/registro.ts';
import { comoSeVe, copiarDe, pegado, sobreLoVisible } from '../copiar.ts';
import { pantalla } from '../escena.ts';
import { enLasDos, type Marco, recorrido } from '../marco.ts';
import type { Punto } from '../raton.ts';

const ULTIMA = `[...document.querySelectorAll('#mensajes .burbuja.suya')].at(-1)`;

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

const COMILLAS =
  'El renglón «Marcas» de la ficha dice: «Hoy dice «Ok vs estado» en la hoja». Lo vi en `papel «2025».xlsx`.';

const PROPUESTAS: VisorRecord['propuestas'] = {
  porPasar: [
    {
      ...{ archivo: 'MAPA_PRUEBA_2026_500 BANCOS.md', renglon: 7, seccion: '7' },
      ...{ donde: 'Mapa del rubro 500 BANCOS (2026)', papeles: 'Revisión de bancos' },
      texto: 'Texto propuesto: «La cartera trae «anticipos» revueltos con los saldos»',
      espera: false,
    },
  ],
  ...{ mas: 0, enEspera: 0 },
};

const ABIERTO = `document.getElementById('termino-globo').getClientRects().length > 0`;

const GLOSARIO_EJEMPLO = `Lancé la **prueba desde cero** del papel de bancos con su respuesta esperada; la revisión por programa de la vez pasada quedó en su registro.
Mientras, el filtro de archivos dejó pasar la ficha de depósito de julio a la carpeta que ve el asistente que hace el papel, y el mapa del rubro ya la trae.

Cuando termine, la ficha y la guía de fuentes siguen igual: lo que cambie te lo propongo, y la ficha sólo cambia con tu sí.
El papel queda en \`Revisión de bancos (AGENTE).xlsx\`.`;
const SUBRAYADAS = [
  'prueba desde cero',
  'respuesta esperada',
  'revisión por programa',
  'filtro de archivos',
  'asistente que hace el papel',
  'mapa del rubro',
  'ficha',
  'guía de fuentes',
];

/** Una plática nueva con esas respuestas, vista por su final. */
const platicar = ({ js }: Marco, pregunta: string, ...respuestas: string[]) =>
  js(
    (dice, contesta) => {
      window.reiniciarChat();
      window.habilitar(true);
      document.getElementById('saludo')!.hidden = true;
      window.agregar('tuya', dice);
      for (const texto of contesta) window.respuesta(texto);
      const mensajes = document.getElementById('mensajes')!;
      mensajes.scrollTop = mensajes.scrollHeight;
    },
    pregunta,
    respuestas,
  );

/** Lo que deja en el portapapeles: lo mismo que se ve, con las comillas que se ven. */
const copiaDe = (respuesta: string) => paraCopiar(comoSeLee(respuesta));

async function larga(marco: Marco): Promise<void> {
  const { js, dice, hasta, aireTres, controles, foto } = marco;
  const flecha = `document.getElementById('ir-abajo').checkVisibility()`;
  await platicar(marco, '¿Cómo van los saldos de clientes?', LARGA, LARGA, LARGA, LARGA);
  dice(await hasta(`!${flecha}`), 'al final de la plática, la flecha no hace falta');
  await js(`document.getElementById('mensajes').scrollTo({ top: 0, behavior: 'instant' })`);
  dice(await hasta(flecha), 'más arriba, una flecha ofrece ir al final');
  await foto('flecha');
  await js(() => window.agrandarChat(true));
  dice(
    await hasta(`!document.getElementById('visor').checkVisibility()`),
    'grande, el chat toma el lugar del panel',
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

async function palabras(marco: Marco): Promise<void> {
  const { js, crearDice, mover, centro, hasta, foto } = marco;
  const revisa = crearDice('glosario');
  const termino = (i: number) => `${ULTIMA}.querySelectorAll('.termino')[${i}]`;
  const globo = () =>
    js(() => {
      const g = document.getElementById('termino-globo')!;
      const de = document.querySelector('.con-globo')?.getBoundingClientRect();
      const { left, right, top, bottom } = g.getBoundingClientRect();
      const { pointerEvents, userSelect } = getComputedStyle(g);
      return {
        abierto: g.getClientRects().length > 0,
        nombre: document.getElementById('termino-nombre')!.textContent ?? '',
        que: document.getElementById('termino-que')!.textContent ?? '',
        junto: Boolean(de && Math.min(Math.abs(de.top - bottom), Math.abs(top - de.bottom)) <= 24),
        adentro: left >= 0 && top >= 0 && right <= innerWidth,
        intocable: pointerEvents === 'none' && userSelect === 'none',
      };
    });

  await platicar(marco, '¿Cómo va el papel de bancos?', GLOSARIO_EJEMPLO);
  const [subrayadas, enCodigo, dice] = await js<[string[], number, string]>(
    `[[...${ULTIMA}.querySelectorAll('.termino')].map(t => t.textContent),
      ${ULTIMA}.querySelectorAll('code .termino, .codigo .termino').length, ${ULTIMA}.textContent]`,
  );
  revisa(
    subrayadas.join() === SUBRAYADAS.join(),
    `las palabras de Varemo, subrayadas la primera vez: ${subrayadas.join(', ')}`,
  );
  revisa(
    enCodigo === 0 && subrayadas.length === 8 && dice.includes('ficha de depósito'),
    'no en lo de entre comillas invertidas ni donde quiere decir otra cosa (la ficha de depósito)',
  );
  /** El cursor sobre una de las subrayadas, a la vista. */
  const sobre = async (i: number): Promise<Punto> => {
    await js(`(() => {
      const [palabra, lista] = [${termino(i)}, document.getElementById('mensajes')]
        .map(e => e.getBoundingClientRect());
      if (palabra.top < lista.top + 8 || palabra.bottom > lista.bottom - 8)
        ${termino(i)}.scrollIntoView({ block: 'center', behavior: 'instant' });
    })()`);
    await js('fotografo.esperarPintado()');
    const punto = await centro(termino(i));
    await mover(punto);
    return punto;
  };
  // El momento lo mide la página: en una compu ocupada, preguntarle tarda más que él.
  await js(`(() => {
    let llego = 0;
    addEventListener('pointerover', () => { llego = performance.now(); }, true);
    document.getElementById('termino-globo').addEventListener('beforetoggle', () => {
      globalThis.descanso ??= performance.now() - llego;
    });
  })()`);
  const pasar = async () => {
    await mover([0, 0]);
    await sobre(0);
    return hasta(ABIERTO, 3000);
  };
  // Un desplazamiento que llega tarde lo esconde: se vuelve a pasar, como haría la persona.
  for (let vez = 0; vez < 5 && !(await pasar()); vez++);
  revisa(
    (await js<number>('globalThis.descanso')) > 150,
    'al pasar el cursor no sale de golpe: espera un momento',
  );
  const g = await globo();
  revisa(
    g.abierto &&
      g.nombre === 'Prueba desde cero' &&
      g.que.startsWith('La primera corrida de un papel en un ejercicio'),
    'tras un momento sobre la palabra, su globo dice qué es, con lo mismo que el glosario',
  );
  revisa(g.junto && g.adentro, 'pegado a la palabra y dentro de la ventana');
  revisa(g.intocable, 'no recibe el mouse ni se selecciona');
  await foto('glosario-chat');
  await mover([0, 0]);
  revisa(await hasta(`!(${ABIERTO})`), 'al quitar el cursor se va');

  const copia = await copiarDe(marco, ULTIMA);
  const esperada = copiaDe(GLOSARIO_EJEMPLO);
  revisa(
    copia.texto === esperada.texto &&
      copia.html === esperada.html &&
      (await comoSeVe(marco, ULTIMA, copia.html)),
    '“Copiar” copia lo mismo de siempre, en texto y con formato: el subrayado no viaja',
  );
}

export const chat = recorrido({ nombre: 'chat' }, async marco => {
  for (const [nombre, pasos] of Object.entries({ larga, copiar, comillas, palabras }))
    await marco.parte(nombre, () => pasos(marco));
});
