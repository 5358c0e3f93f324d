// Mientras al despacho le falta el libro de las NIA o el de las NIF, cada cita suya en una tarjeta dice «(por
// verificar)» y lleva a su norma. Las leyes, no; en el chat la marca la pone el asistente.

import { AVANCE_QUIETO } from '../../../photo/ejemplo_panel.ts';
import { enLasDos, recorrido } from '../../../photo/marco.ts';
import { foto as delChat } from '../../asistente/chat/principal/ejemplo.ts';
import { entraron, tarjetaDe } from '../../dudas/tarjetas/principal/leer.ts';
import type { LawsState } from './comun/registros.ts';
import { foto as abierto } from './principal/ejemplo.ts';

const QUIEN = 'Ana Ruiz';
const hoy = new Date().toISOString();

const PREGUNTA = {
  id: 'Q301',
  tipo: 'eleccion',
  estado: 'abierta',
  t: hoy,
  titulo: 'Confirmaciones de saldos',
  pregunta: '¿Mando la confirmación a los diez clientes más grandes, como pide la NIA 505?',
  recomendacion: 'Mandarla a los diez; lo que no conteste, como dice la NIF C-3, párrafo 42.',
  evidencia: 'La antigüedad de saldos de septiembre.',
  fundamento:
    'NIA 505, párrafo 7: controla las solicitudes. NIA 330, párrafo 18 (por verificar). LISR, art. 27.',
};
const PROPUESTA = {
  id: 'Q302',
  tipo: 'ficha',
  estado: 'abierta',
  t: hoy,
  titulo: 'Para la ficha',
  evidencia: 'Las confirmaciones de 2025, todas mandadas por el despacho.',
  ficha: {
    seccion: 5,
    papel: 'Revisión de clientes',
    operacion: 'agregar',
    que: 'confirmaciones',
    texto:
      'Las confirmaciones se mandan desde el despacho, como piden la NIA 505, párrafo 7, y la NIF C-3, párrafo 42.',
  },
};
const ENTRO = {
  id: 'Q303',
  tipo: 'ficha',
  estado: 'contestada',
  t: hoy,
  respuesta: { eleccion: 'si', quien: QUIEN, t: hoy },
  ficha: {
    seccion: 5,
    papel: 'Revisión de clientes',
    operacion: 'agregar',
    que: 'muestreo',
    texto: 'La muestra de clientes sigue la NIA 530, párrafo 7.',
  },
};

const Q301 = '#mensajes [data-id="Q301"]';
const Q302 = '#mensajes [data-id="Q302"]';
const MARCA = '(por verificar)';

export const citasPorVerificar = recorrido(
  { nombre: 'por-verificar', etiqueta: 'am' },
  async marco => {
    const { js, dice, panel, pon, clicEn, hasta, lee, revisa, foto, parte } = marco;
    const traer = (donde: string) =>
      js(cual => document.querySelector(cual)!.scrollIntoView({ block: 'start' }), donde);
    const deEstaCompu = await js<LawsState>('varemo.leyes()');
    /** Los libros que le faltan al despacho. */
    const sinLibros = ({ nia = false, nif = false }) =>
      js(estado => window.pintarLeyes(estado), {
        ...deEstaCompu,
        sinNia: nia ? 'Sin el libro de las NIA' : null,
        sinNif: nif ? 'Sin el libro de las NIF' : null,
      });
    /** Cada parte de una tarjeta: lo que dice sin sus botones, y cuáles lleva para ver la norma. */
    const tarjeta = (cual = Q301) =>
      js(donde => {
        const suya = document.querySelector(donde)!;
        const parte = (caja: Element | null | undefined) => {
          const copia = (caja ?? document.createElement('p')).cloneNode(true) as Element;
          const botones = [...copia.querySelectorAll('.ver-norma')].map(una => una.textContent!);
          for (const boton of copia.querySelectorAll('button, .nota-norma')) boton.remove();
          const texto = copia.textContent!.replace(/\s+/g, ' ').trim();
          const parrafos = copia.querySelectorAll(':scope > .parrafo-siguiente').length + 1;
          return { texto, botones, parrafos };
        };
        const renglones = [...suya.querySelectorAll('.pregunta-detalle > div')];
        const de = (etiqueta: string) =>
          parte(
            renglones.find(una => una.firstElementChild!.textContent === `${etiqueta}:`)
              ?.lastElementChild,
          );
        return {
          pregunta: parte(suya.querySelector('.pregunta-texto')),
          recomiendo: de('Recomiendo'),
          fundamento: de('Fundamento'),
          porQue: de('Por qué'),
          queDice: de('Qué dice'),
          // Después de cada botón no sigue nada escrito.
          alFinal: [...suya.querySelectorAll('.ver-norma')].every(
            ({ nextSibling }) => !nextSibling || nextSibling instanceof Element,
          ),
          limpia: !suya.textContent!.includes('\uE000'),
        };
      }, cual);
    const entre = (caja: string) => lee(`${caja} .pregunta-quita`);

    await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);
    await js(() => {
      document.getElementById('saludo')!.hidden = true;
      window.respuesta('La NIA 505, párrafo 7, pide que el auditor controle las solicitudes.');
    });
    await sinLibros({ nia: true, nif: true });
    await panel({
      avance: AVANCE_QUIETO,
      preguntas: [tarjetaDe(PREGUNTA), tarjetaDe(PROPUESTA)],
      entraron: entraron([ENTRO]),
    });
    await hasta(`document.querySelector('${Q302}')`);

    await parte('la tarjeta', async () => {
      const { pregunta, recomiendo, fundamento, porQue, alFinal, limpia } = await tarjeta();
      dice(
        pregunta.texto ===
          `¿Mando la confirmación a los diez clientes más grandes, como pide la NIA 505 ${MARCA}?` &&
          pregunta.botones.length === 1,
        `la pregunta: su NIA lleva “(por verificar)” y su “Ver la norma” (“${pregunta.texto}”)`,
      );
      dice(
        recomiendo.texto.endsWith(`como dice la NIF C-3, párrafo 42 ${MARCA}.`) &&
          recomiendo.botones.length === 1,
        `“Recomiendo”: sin el libro de las NIF, su NIF también (“${recomiendo.texto}”)`,
      );
      dice(
        fundamento.texto ===
          `NIA 505, párrafo 7 ${MARCA}: controla las solicitudes. NIA 330, párrafo 18 ${MARCA}. LISR, art. 27.` &&
          fundamento.botones.length === 2,
        `“Fundamento”: la que no la traía la lleva, la que ya la traía no la repite, y la ley no (“${fundamento.texto}”; ${fundamento.botones.length} botones)`,
      );
      const todos = [pregunta, recomiendo, fundamento].flatMap(({ botones }) => botones);
      dice(
        todos.length === 4 &&
          todos.every(uno => uno === 'Ver la norma') &&
          alFinal &&
          fundamento.parrafos === 3,
        `cada “Ver la norma”, al final de la oración de su cita, que cierra su párrafo (${JSON.stringify(todos)}; el fundamento, en ${fundamento.parrafos} párrafos)`,
      );
      dice(
        porQue.texto === 'La antigüedad de saldos de septiembre.',
        'lo que no cita una norma se queda igual',
      );
      pon(delChat, { copiado: null });
      await js(cual => {
        const { nextElementSibling } = document.querySelector(cual)!;
        nextElementSibling!.querySelector<HTMLElement>('.copiar')!.click();
      }, Q301);
      await js('fotografo.esperarPintado()');
      const copia = delChat.copiado?.texto ?? '';
      dice(
        copia.includes(`NIA 505, párrafo 7 ${MARCA}`) &&
          copia.includes(`como pide la NIA 505 ${MARCA}?`) &&
          !/Ver la (?:norma|NI[AF])/.test(copia) &&
          limpia,
        `“Copiar” copia la marca y no “Ver la norma”; nada de la marca de en medio se ve (${copia.slice(0, 160)})`,
      );
      await enLasDos(marco, async sufijo => {
        await traer(Q301);
        await revisa(`La tarjeta, con la marca de la app${sufijo}`);
        await foto(`am-tarjeta-por-verificar${sufijo}`);
      });
    });

    await parte('sus botones', async () => {
      await clicEn(`${Q301} .pregunta-botones .boton-acento`);
      const antes = await entre(Q301);
      dice(
        /Aceptas lo que recomienda: .*NIF C-3, párrafo 42 \(por verificar\)/.test(
          antes?.texto ?? '',
        ),
        `la pregunta de “Así” dice lo recomendado con su marca (${antes?.texto.slice(0, 160)})`,
      );
      await clicEn(`${Q301} .pregunta-quita .boton-texto`);
      pon(abierto, { abiertas: [] });
      await clicEn(`${Q301} .parrafo-siguiente .ver-norma`);
      await hasta(`fotografo.seLeeAhi('Se abrió en tu navegador')`, 5000);
      dice(
        abierto.abiertas.some(una => una.endsWith('isa-nz-330/#18')),
        `cada “Ver la norma” abre la suya: el segundo del fundamento, la NIA 330 (${JSON.stringify(abierto.abiertas)})`,
      );
    });

    await parte('los libros', async () => {
      await sinLibros({});
      const con = await tarjeta();
      const cuantos = [con.pregunta, con.recomiendo, con.fundamento].map(
        ({ botones }) => botones.length,
      );
      dice(
        con.pregunta.texto === PREGUNTA.pregunta &&
          !con.recomiendo.texto.includes(MARCA) &&
          con.fundamento.texto === PREGUNTA.fundamento &&
          cuantos.join() === '0,0,1',
        `con los dos libros, se vuelve a marcar sola: sólo lo que dijo el asistente, con su “Ver la norma” (${JSON.stringify(cuantos)})`,
      );
      await sinLibros({ nia: true });
      const sinNia = await tarjeta();
      dice(
        sinNia.pregunta.texto.endsWith(`NIA 505 ${MARCA}?`) &&
          !sinNia.recomiendo.texto.includes(MARCA),
        'sin el de las NIA y con el de las NIF: sólo las NIA',
      );
      await sinLibros({ nia: true, nif: true });
    });

    await parte('la ficha', async () => {
      const { queDice } = await tarjeta(Q302);
      dice(
        queDice.texto.endsWith(
          `la NIA 505, párrafo 7 ${MARCA}, y la NIF C-3, párrafo 42 ${MARCA}.`,
        ) && queDice.botones.join() === 'Ver la NIA 505,Ver la NIF C-3',
        `la propuesta a la ficha; con dos en una oración, cada botón dice cuál (“${queDice.texto}”; ${JSON.stringify(queDice.botones)})`,
      );
      await clicEn('#lista-ficha .plegable-boton');
      const entro = await lee('#ficha-entraron-filas .nombre-papel');
      dice(
        entro?.texto.startsWith(`La muestra de clientes sigue la NIA 530, párrafo 7 ${MARCA}.`) &&
          entro.botones.length === 1,
        `lo que entró a la ficha (“${entro?.texto}”)`,
      );
      await traer(Q302);
      await revisa('La propuesta a la ficha, con la marca');
      await foto('am-ficha-por-verificar');
    });

    const burbuja = await js(
      () => [...document.querySelectorAll('#mensajes .burbuja.suya')].at(-1)?.textContent ?? '',
    );
    dice(
      burbuja.includes('NIA 505, párrafo 7, pide') && !burbuja.includes('por verificar'),
      `el chat no lleva la marca de la app: ahí la pone el asistente (${burbuja.slice(0, 80)})`,
    );
  },
);
