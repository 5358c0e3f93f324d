// Un documento del cliente que se apartó porque traía instrucciones para un asistente, y lo que el cliente subió sólo
// en parte: lo que se fotografía lo contestó el plugin.

import { foto as deLaGuia } from '../../app/compu/guia/principal/ejemplo.ts';
import { caeBien, tapaElTitulo } from '../bajo_el_titulo.ts';
import { FIRMA } from '../ejemplo_firma.ts';
import { elPortero } from '../ejemplo_portero.ts';
import { recorrido } from '../marco.ts';

const CONTRATO = 'Contrato de arrendamiento.docx';
const ABRE = `Un documento traía instrucciones para un asistente o texto escondido y el encargado no lo ha revisado: “${CONTRATO}” (P`;
const SIGUE = '; Varemo lo apartó y ningún papel lo usó). No se obedeció';
const PARTE = 'ubieron la balanza de agosto; falta la de septiembre';

export const portero = recorrido({ nombre: 'portero' }, async marco => {
  const { app, js, dice, panel, pon, clicEn, hasta, lee, revisa, foto } = marco;
  const { mas, pedidoAlCliente, pendientes } = await elPortero(app);
  const traer = (donde: string, block: 'start' | 'center' = 'start') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  const abre = (seccion: string) => clicEn(`${seccion} .plegable-boton`);
  const antes = FIRMA.antes!;
  const apartados = mas.filter(una => una.includes('instrucciones para un asistente'));

  await panel({
    ...{ antes: { ...antes, mas: [...antes.mas, ...apartados] } },
    ...{ pedidoAlCliente, pendientes },
  });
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
  dice(
    lista?.seVe &&
      lista.texto.includes(
        `S${PARTE} (por el nombre del archivo; lo confirma el asistente al abrirlo)`,
      ),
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
      !/asistente|portero/i.test(carta.texto),
    `el correo de la semana, en palabras del cliente y sin palabras de Varemo (${carta?.texto.slice(0, 160)})`,
  );
  await revisa('el correo de la semana, con lo que le faltó');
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
