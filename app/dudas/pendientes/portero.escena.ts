// Un documento del cliente que se apartó porque traía instrucciones para un asistente, y lo que el cliente subió sólo
// en parte: lo que se fotografía lo contestó el plugin.

import { caeBien, tapaElTitulo } from '../../../photo/bajo_el_titulo.ts';
import { FIRMA } from '../../../photo/ejemplo_firma.ts';
import { elPortero } from '../../../photo/ejemplo_portero.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaGuia } from '../../compu/guia/principal/ejemplo.ts';
import type { Pendientes } from './comun/panel.ts';
import { foto as apartados } from './principal/ejemplo.ts';

const CONTRATO = 'Contrato de arrendamiento.docx';
const ABRE = `Un documento traía instrucciones para un asistente o texto escondido y el encargado no lo ha revisado: “${CONTRATO}” (P`;
const SIGUE = '; Varemo lo apartó y ningún papel lo usó). No se obedeció';
const PARTE = 'ubieron la balanza de agosto; falta la de septiembre';

const FILA = '#pendientes-filas > .fila-lista';
const PREGUNTA = `${FILA} .pregunta-quita`;
const QUIEN = 'Ana Ruiz';
const RAZON = 'Lo abrí: es una nota vieja de su sistema y no cambia lo que dice el contrato';
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Se decide en su tarjeta: lo recomendado es no usarlo, y usarlo pide lo que se vio al abrirlo. */
async function seDecide(marco: Marco, pendientes: Pendientes): Promise<void> {
  const { js, dice, panel, pon, clicEn, hasta, lee, revisa, foto } = marco;
  const pica = async (donde: string, texto: string) => {
    await js(
      (cual, dicho) => {
        document.querySelector('[data-de-la-escena]')?.removeAttribute('data-de-la-escena');
        [...document.querySelectorAll(`${cual} button`)]
          .find(uno => uno.textContent === dicho)
          ?.setAttribute('data-de-la-escena', '');
      },
      donde,
      texto,
    );
    await clicEn('[data-de-la-escena]');
  };
  const repintar = () => js('varemo.visor().then(pintarVisor)');
  await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);
  pon(apartados, { apartados: [] });

  const otra = 'Julián Ortega';
  const seUsaEnOtra = { quien: otra, de: otra, razon: `${RAZON}.` };
  await panel({
    pendientes: { ...pendientes, abiertas: pendientes.abiertas.map(p => ({ ...p, seUsaEnOtra })) },
  });
  const enOtra = await lee(FILA);
  const botones = (await lee(`${FILA} .botones-pendiente`))?.botones;
  dice(
    enOtra?.texto.includes(
      `${otra} decidió en su compu que se usa. Aquí sigue apartado hasta que lo abras y lo confirmes con “Se usa”. Lo que vio: “${RAZON}”`,
    ) &&
      igual(botones, [
        ['No se usa', 'principal'],
        ['Se usa', ''],
        ['Platicarlo', ''],
      ]),
    `“Se usa” de otra compu: la tarjeta dice quién lo decidió y qué vio, y sigue con sus botones para confirmarlo aquí (${JSON.stringify(botones)})`,
  );
  await revisa('lo apartado, con “Se usa” de otra compu por confirmar');
  await foto('gustos2-apartado-se-usa-en-otra');

  await panel({ pendientes });
  await pica(FILA, 'Se usa');
  await pica(PREGUNTA, 'Usarlo');
  await hasta(`document.querySelector('${PREGUNTA} .mensaje-campo')?.textContent`);
  const usarlo = await lee(PREGUNTA);
  dice(
    usarlo?.texto.includes('¿Usarlo?') &&
      usarlo.texto.includes('Deja de estar apartado') &&
      usarlo.texto.includes('Escribe por qué') &&
      apartados.apartados.length === 0,
    `“Se usa” pregunta antes, y sin lo que vio no lo usa: lo pide ahí mismo (${usarlo?.texto})`,
  );
  await revisa('“Se usa”, con su porqué');
  await foto('gustos2-apartado-se-usa');
  await js(
    (cual, razon) => {
      const campo = document.querySelector<HTMLTextAreaElement>(`${cual} textarea, ${cual} input`)!;
      campo.value = razon;
      campo.dispatchEvent(new Event('input', { bubbles: true }));
    },
    PREGUNTA,
    RAZON,
  );
  await pica(PREGUNTA, 'Usarlo');
  await hasta(`!document.querySelector('${PREGUNTA}')`);
  await repintar();
  const [usado] = apartados.apartados;
  dice(
    usado?.usa &&
      usado.id === 'D1' &&
      usado.razon === RAZON &&
      usado.quien === QUIEN &&
      !(await lee(FILA))?.seVe,
    `“Usarlo” lo aplica la app, con quién y lo que vio, y cierra su pendiente (${JSON.stringify(usado)})`,
  );

  await panel({ pendientes });
  await pica(FILA, 'No se usa');
  const noUsarlo = await lee(PREGUNTA);
  dice(
    noUsarlo?.texto.includes('¿No usarlo?') &&
      noUsarlo.texto.includes('Gasta') &&
      noUsarlo.texto.includes('Vuelta atrás'),
    `“No se usa” pregunta antes, con lo que pasa, lo que gasta y su vuelta atrás (${noUsarlo?.texto})`,
  );
  await revisa('“No se usa”, su pregunta');
  await foto('gustos2-apartado-no-se-usa');
  await pica(PREGUNTA, 'No usarlo');
  await hasta(`!document.querySelector('${PREGUNTA}')`);
  await repintar();
  const quedo = await lee(FILA);
  dice(
    apartados.apartados.length === 2 &&
      !apartados.apartados[1]!.usa &&
      quedo?.texto.includes('No se usa: la rutina pide otra copia') &&
      igual((await lee(`${FILA} .botones-pendiente`))?.botones, [['Platicarlo', '']]),
    `“No usarlo” lo aplica la app y la tarjeta dice que la rutina pide otra copia (${quedo?.texto})`,
  );
}

export const portero = recorrido({ nombre: 'portero' }, async marco => {
  const { app, js, dice, panel, pon, clicEn, hasta, lee, revisa, foto } = marco;
  const { mas, pedidoAlCliente, pendientes, loDiceQuienLoAbrio } = await elPortero(app);
  const traer = (donde: string, block: 'start' | 'center' = 'start') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  const abre = (seccion: string) => clicEn(`${seccion} .plegable-boton`);
  const antes = FIRMA.antes!;
  const apartados = mas.filter(una => una.includes('instrucciones para un asistente'));

  const sembrado = {
    antes: { ...antes, mas: [...antes.mas, ...apartados] },
    pedidoAlCliente,
    pendientes,
  };
  await panel(sembrado);
  await abre('#lista-firmar');
  await traer('#firmar-mas', 'center');
  const renglon = await js(() =>
    [...document.querySelectorAll('#firmar-mas > *')]
      .map(uno => (uno.querySelector('.renglon-largo') ?? uno).textContent!)
      .find(uno => uno.includes('instrucciones para un asistente')),
  );
  dice(
    renglon?.startsWith(ABRE) &&
      renglon.includes(SIGUE) &&
      renglon.endsWith('NIA 500, párrafo 11).'),
    `«Antes de firmar» dice lo apartado, con su archivo y su pendiente (${renglon})`,
  );
  await revisa('Antes de firmar, lo que apartó el portero');
  await foto('portero-antes-de-firmar');
  await abre('#lista-firmar');

  await abre('#lista-pendientes');
  await traer('#lista-pendientes');
  const fila = await lee('#pendientes-filas > .fila-lista');
  const botones = fila?.botones.map(([texto]) => texto) ?? [];
  dice(
    fila?.texto.includes(
      `¿Se puede usar “${CONTRATO}”? Trae instrucciones para un asistente o texto escondido`,
    ) && ['No se usa', 'Se usa', 'Platicarlo'].every(uno => botones.includes(uno)),
    `el pendiente del encargado, con su pregunta y sus botones (${botones.join(', ')})`,
  );
  dice(
    fila && !/concluye que no hay contingencias|nadie lo vea al imprimir/i.test(fila.texto),
    'el pendiente no copia el texto escondido',
  );
  await revisa('el pendiente de lo apartado');
  await foto('portero-pendiente');
  await marco.parte('lo apartado', () => seDecide(marco, pendientes));
  await panel({ pendientes: loDiceQuienLoAbrio });
  await enLasDos(marco, async sufijo => {
    await traer('#lista-pendientes');
    const suya = await lee('#pendientes-filas > .fila-lista');
    dice(
      suya?.texto.includes('Quien lo abrió dice que trae') &&
        !suya.texto.includes('Recomiendo') &&
        suya.botones.every(([, clase]) => clase !== 'principal'),
      `lo que sólo dice quien lo abrió no recomienda nada (${suya?.texto})`,
    );
    await revisa(`lo que sólo dice quien lo abrió${sufijo}`);
    await foto(`portero-lo-dice-quien-lo-abrio${sufijo}`);
  });
  await panel(sembrado);
  await abre('#lista-pendientes');

  await abre('#lista-cliente');
  await clicEn('#arranque .sub-boton');
  await traer('#arranque');
  const enLaLista = await tapaElTitulo(marco, '#arranque');
  dice(
    caeBien(enLaLista),
    `al llevar a la lista desde el arranque, su inicio no queda debajo del título pegado (${JSON.stringify(enLaLista)})`,
  );
  const lista = await lee('#arranque-carta');
  const enSuRenglon = await js(() => {
    const balanzas = [...document.querySelectorAll('#arranque-carta > ul > li')].find(una =>
      una.textContent!.includes('Las balanzas de comprobación'),
    )!;
    return {
      suyos: [...balanzas.querySelectorAll('li')].map(uno => uno.textContent),
      cortado: balanzas.querySelector('.cortado, .ver-mas-parrafo') !== null,
    };
  });
  const ESPERADO = `S${PARTE} (por el nombre del archivo; lo confirma el asistente al abrirlo).`;
  dice(
    lista?.seVe && igual(enSuRenglon, { suyos: [ESPERADO], cortado: false }),
    `la lista del cliente dice lo que subió y lo que falta, y quién lo confirma (${lista?.texto.slice(0, 200)})`,
  );
  await revisa('la lista del cliente, con lo que le faltó');
  await foto('portero-lista-cliente');
  await clicEn('#arranque .sub-boton');

  await traer('#correo-semana');
  const carta = await lee('#correo-carta');
  dice(
    carta?.seVe &&
      carta.texto.includes(`s${PARTE}`) &&
      carta.texto.includes('De algunas ya nos llegó una parte: decimos qué falta.') &&
      carta.texto.includes(
        'nos dijeron: “El acta de la asamblea se la mandamos el viernes 23, ya firmada por el secretario”',
      ) &&
      !/asistente|portero|varemo/i.test(carta.texto),
    `el correo de la semana, en palabras del cliente y sin palabras de Varemo (${carta?.texto.slice(0, 160)})`,
  );
  await revisa('el correo de la semana, con lo que le faltó');
  await traer('#correo-carta');
  await foto('portero-correo');
  await abre('#lista-cliente');

  pon(deLaGuia, { momento: null, marcas: {}, encargado: {} });
  await js('varemo.guia().then(ponerGuia)');
  await js(() => document.querySelector('#visor')!.scrollTo(0, 0));
  await clicEn('#aviso-guia');
  const verCorreo = await js(() => {
    const suyo = [...document.querySelectorAll('#guia-pasos button')].find(
      uno => uno.textContent === 'Ver el correo',
    );
    suyo?.setAttribute('data-de-la-escena', 'correo');
    return suyo !== undefined;
  });
  await clicEn('[data-de-la-escena="correo"]');
  const llego = await hasta(`document.querySelector('#correo-semana').checkVisibility()`);
  await js('fotografo.esperarPintado()');
  const cae = await tapaElTitulo(marco, '#correo-semana');
  dice(
    verCorreo && llego && caeBien(cae) && cae?.larga,
    `«Ver el correo» de la guía deja «El correo de esta semana» debajo del título, no tapado por él (${JSON.stringify(cae)})`,
  );
  await revisa('el correo de la semana, desde la guía del encargado');
  await foto('portero-correo-guia');
});
