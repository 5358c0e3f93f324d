// Las palabras de Varemo: subrayadas en lo que contesta el asistente, con su globo, y todas en Configuración.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { comoSeVe, copiarDe } from '../../../photo/copiar.ts';
import { conLateral, enHoja, enLasDos, pantalla } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { copiaDe, platicar, ULTIMA } from '../../../photo/respuesta.ts';
import { RAIZ } from '../nucleo/principal/lugares.ts';
import type { Termino } from './comun/glosario.ts';

const RESPUESTA = `Lancé la **prueba desde cero** del papel de bancos con su respuesta esperada; la revisión por programa de la vez pasada quedó en su registro.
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

/** Como se llamaban antes. */
const DE_ANTES =
  /agentes? juez|corridas? en frío|esfuerzo (?:máximo|medio)|sólo ver|copias? para ver|\b(?:agéntic[oa]|portero|anclaje|espejo)/gi;
const DE_HOY = [
  'A fondo',
  'Normal',
  'Asistente revisor',
  'Asistente redactor',
  'Prueba desde cero',
  'Respuesta esperada',
  'Comparación celda por celda',
  'Prueba contra lo aprobado',
  'Filtro de archivos',
  'Guía de fuentes',
  'Copia de la carpeta',
];

const ABIERTO = `document.getElementById('termino-globo').getClientRects().length > 0`;
const PRIMERA = `${ULTIMA}.querySelector('.termino')`;

/** Contesta lo que dice el globo de la primera palabra. */
async function enElChat(marco: Marco): Promise<string> {
  const { js, dice, hasta, mover, centro, foto } = marco;
  await platicar(marco, '¿Cómo va el papel de bancos?', RESPUESTA);
  const [subrayadas, enCodigo, texto] = await js<[string[], number, string]>(
    `[[...${ULTIMA}.querySelectorAll('.termino')].map(t => t.textContent),
      ${ULTIMA}.querySelectorAll('code .termino, .codigo .termino').length, ${ULTIMA}.textContent]`,
  );
  dice(
    subrayadas.join() === SUBRAYADAS.join(),
    `las palabras de Varemo, subrayadas la primera vez: ${subrayadas.join(', ')}`,
  );
  dice(
    enCodigo === 0 && subrayadas.length === 8 && texto.includes('ficha de depósito'),
    'no en lo de entre comillas invertidas ni donde quiere decir otra cosa (la ficha de depósito)',
  );
  // El momento lo mide la página: en una compu ocupada, preguntarle tarda más que él.
  await js(`(() => {
    let llego = 0;
    addEventListener('pointerover', () => { llego = performance.now(); }, true);
    document.getElementById('termino-globo').addEventListener('beforetoggle', () => {
      globalThis.descanso ??= performance.now() - llego;
    });
    const [palabra, lista] = [${PRIMERA}, document.getElementById('mensajes')]
      .map(e => e.getBoundingClientRect());
    if (palabra.top < lista.top + 8 || palabra.bottom > lista.bottom - 8)
      ${PRIMERA}.scrollIntoView({ block: 'center', behavior: 'instant' });
  })()`);
  const pasar = async () => {
    await mover([0, 0]);
    await js('fotografo.esperarPintado()');
    await mover(await centro(PRIMERA));
    return hasta(ABIERTO, 3000);
  };
  // Un desplazamiento que llega tarde lo esconde: se vuelve a pasar, como haría la persona.
  let abrio = await pasar();
  for (let vez = 1; vez < 5 && !abrio; vez++) abrio = await pasar();
  if (!abrio) await marco.decirCursor();
  dice(
    (await js<number>('globalThis.descanso')) > 150,
    'al pasar el cursor no sale de golpe: espera un momento',
  );
  const globo = await js(() => {
    const g = document.getElementById('termino-globo')!;
    const de = document.querySelector('.con-globo')?.getBoundingClientRect();
    const { left, right, top, bottom } = g.getBoundingClientRect();
    const { pointerEvents, userSelect } = getComputedStyle(g);
    return {
      nombre: document.getElementById('termino-nombre')!.textContent ?? '',
      que: document.getElementById('termino-que')!.textContent ?? '',
      junto: Boolean(de && Math.min(Math.abs(de.top - bottom), Math.abs(top - de.bottom)) <= 24),
      adentro: left >= 0 && top >= 0 && right <= innerWidth,
      intocable: pointerEvents === 'none' && userSelect === 'none',
    };
  });
  dice(
    globo.nombre === 'Prueba desde cero' &&
      globo.que.startsWith('La primera corrida de un papel en un ejercicio'),
    `tras un momento sobre la palabra, su globo dice qué es: ${globo.nombre}. ${globo.que}`,
  );
  dice(globo.junto && globo.adentro, 'pegado a la palabra y dentro de la ventana');
  dice(globo.intocable, 'no recibe el mouse ni se selecciona');
  await foto('glosario-chat');
  await mover([0, 0]);
  dice(await hasta(`!(${ABIERTO})`), 'al quitar el cursor se va');

  const copia = await copiarDe(marco, ULTIMA);
  const esperada = copiaDe(RESPUESTA);
  dice(
    copia.texto === esperada.texto &&
      copia.html === esperada.html &&
      (await comoSeVe(marco, ULTIMA, copia.html)),
    '“Copiar” copia lo mismo de siempre, en texto y con formato: el subrayado no viaja',
  );
  return globo.que;
}

export const glosario = recorrido({ nombre: 'glosario' }, async marco => {
  const { js, dice, lee, clicEn } = marco;
  await marco.panel();
  const suGlobo = await enElChat(marco);
  const delPlugin = JSON.parse(await readFile(join(RAIZ, 'plugin', 'glosario.json'), 'utf8'));
  const cuantas = (delPlugin.terminos as Termino[]).length;

  await enLasDos(marco, sufijo =>
    conLateral(marco, () =>
      enHoja(marco, '#glosario-boton', 'glosario', async () => {
        await pantalla(marco, 'glosario', 'Las palabras que usa Varemo.', sufijo);
        if (sufijo) return;
        const { estado, palabras } = await js(() => ({
          estado: document.getElementById('glosario-estado')!.textContent,
          palabras: [...document.querySelectorAll('#glosario-lista > div')].map(una =>
            ['dt', 'dd'].map(que => una.querySelector(que)!.textContent!),
          ) as [string, string][],
        }));
        const terminos = palabras.map(([termino]) => termino);
        const enOrden = terminos.toSorted((a, b) =>
          a.localeCompare(b, 'es', { sensitivity: 'base' }),
        );
        dice(
          terminos[0] === 'A fondo' &&
            terminos.join() === enOrden.join() &&
            terminos.length === cuantas &&
            estado === `${cuantas} palabras de Varemo`,
          `Configuración › Glosario: las ${terminos.length}, en orden alfabético`,
        );
        const deAgentes = palabras.filter(([termino, que]) =>
          /\bagentes?\b/i.test(`${termino} ${que}`.replaceAll('(AGENTE)', '')),
        );
        dice(
          terminos.includes('Asistente que hace el papel') && deAgentes.length === 0,
          `a quien hace un papel le dice asistente, nunca agente (${JSON.stringify(deAgentes)})`,
        );
        const faltan = DE_HOY.filter(una => !terminos.includes(una));
        const deAntes = palabras.flat().join(' ').match(DE_ANTES) ?? [];
        dice(
          terminos.includes('Copia para revisar') && deAntes.length + faltan.length === 0,
          `cada cosa con su nombre de hoy, ninguno de los de antes (${deAntes.join(', ') || 'ninguno'}; faltan: ${faltan.join() || 'ninguno'})`,
        );
        dice(
          palabras.some(([termino, que]) => termino === 'Prueba desde cero' && que === suGlobo),
          'y cada una dice lo mismo que su globo en el chat',
        );
        const cuadros = await js(async () => {
          const { requestAnimationFrame: deVerdad } = window;
          let pedidos = 0;
          window.requestAnimationFrame = alPintar => {
            pedidos++;
            return deVerdad(alPintar);
          };
          await new Promise(listo => setTimeout(listo, 600));
          window.requestAnimationFrame = deVerdad;
          return pedidos;
        });
        dice(
          cuadros <= 3,
          `una hoja abierta y quieta no se vuelve a medir en cada cuadro (${cuadros} en 600 ms)`,
        );
        await clicEn('#glosario .saltos button');
        const porQue = (await lee('#globo'))?.texto ?? '';
        dice(porQue === 'Ya estás hasta arriba.', `un botón apagado dice por qué: ${porQue}`);
        await pantalla(marco, 'globo', 'Ya estás hasta arriba.');
      }),
    ),
  );
});
