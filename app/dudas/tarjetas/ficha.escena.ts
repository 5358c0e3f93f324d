// «Para la ficha»: lo que la persona contesta de la empresa, lo que se agregó solo, lo que duda el asistente
// revisor, lo que ya entró y lo que sigue en los mapas.

import { preguntaAlPicar } from '../../../photo/antes.ts';
import {
  abiertas,
  agregadas,
  cuenta,
  dudosa,
  EN_MAPAS,
  entraron,
} from '../../../photo/ejemplo_ficha.ts';
import { recorrido } from '../../../photo/marco.ts';
import type { Js } from '../../../photo/pagina.ts';
import { foto as deTarjetas } from './principal/ejemplo.ts';

const QUIEN = 'Ana Ruiz';
const LUEGO = ' · se lo paso al asistente en unos segundos';
const POR_QUE =
  '¿Por qué? Una línea: el asistente la revisa contra la evidencia y la norma antes de seguir…';
const NADA = { porPasar: [], mas: 0, enEspera: 0 };

const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

/** Las tarjetas que se ven en un lugar, como se leen. */
const tarjetasEn = (js: Js, donde: string) =>
  js(cual => {
    const lee = (en: Element, que: string) =>
      [...en.querySelectorAll<HTMLElement>(que)].filter(uno => uno.checkVisibility());
    const textos = (en: Element, que: string) =>
      lee(en, que).map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
    return [...document.querySelectorAll(`${cual} .pregunta`)].map(una => {
      const [titulo, numero] = [lee(una, '.pregunta-titulo')[0], lee(una, '.pregunta-numero')[0]];
      const aLaDerecha =
        titulo &&
        numero &&
        numero.getBoundingClientRect().left >= titulo.getBoundingClientRect().right;
      return {
        id: (una as HTMLElement).dataset.id!,
        rotulo: textos(una, '.pregunta-rotulo')[0] ?? '',
        titulo: textos(una, '.pregunta-titulo')[0] ?? '',
        numero: aLaDerecha ? textos(una, '.pregunta-numero')[0]! : '',
        texto: textos(una, '.pregunta-texto')[0] ?? '',
        partes: textos(una, 'dt').map(uno => uno.replace(/:$/, '')),
        botones: textos(una, '.pregunta-botones > button'),
        principales: lee(una, '.pregunta-botones > .boton-acento').length,
        cerrada: una.classList.contains('cerrada'),
        hecha: textos(una, '.pregunta-hecha')[0] ?? '',
      };
    });
  }, donde);

/** Cuánto se ha platicado y dónde va quien lo lee. */
const elChat = (js: Js) =>
  js(() => {
    const tuyas = [...document.querySelectorAll('#mensajes .burbuja.tuya')];
    return {
      baja: document.getElementById('mensajes')!.scrollTop,
      tuyas: tuyas.length,
      ultima: tuyas.at(-1)?.textContent ?? '',
    };
  });

export const ficha = recorrido({ nombre: 'ficha' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto, pon, parte, crearDice } = marco;
  const EN = '#ficha-filas';
  const ver = (donde: string, block: ScrollLogicalPosition = 'start') =>
    js((cual, como) => document.querySelector(cual)!.scrollIntoView({ block: como }), donde, block);
  const boton = (id: string, texto: string) =>
    js(
      (donde, cual, dice) => {
        const botones = [...document.querySelectorAll(`${donde} [data-id="${cual}"] button`)];
        const suyo = botones.find(uno => uno.textContent === dice && uno.checkVisibility());
        for (const otro of document.querySelectorAll('[data-picar]'))
          otro.removeAttribute('data-picar');
        suyo?.setAttribute('data-picar', '');
      },
      EN,
      id,
      texto,
    ).then(() => clicEn('[data-picar]'));
  const escribir = (donde: string, texto: string) =>
    js(
      (cual, que) => {
        const campo = [...document.querySelectorAll<HTMLTextAreaElement>(`${cual} textarea`)].find(
          uno => uno.checkVisibility(),
        )!;
        campo.value = que;
        campo.dispatchEvent(new Event('input', { bubbles: true }));
        campo.focus();
      },
      donde,
      texto,
    );
  const una = async (id: string, donde = EN) =>
    (await tarjetasEn(js, donde)).find(suya => suya.id === id)!;
  const hora = /^\d{1,2}:\d{2}/;
  await js(quien => localStorage.setItem('varemo-quien', quien), QUIEN);

  await parte('las que decide la persona', async () => {
    const propuestas = { propuestas: EN_MAPAS, entraron: [] };
    const ABIERTAS = abiertas();
    const pintar = () =>
      panel({
        ...propuestas,
        preguntas: ABIERTAS,
        ficha: cuenta({ contestadas: 2, aceptadas: 1 }),
      });
    await pintar();
    await clicEn('#lista-ficha .plegable-boton');
    await ver('#lista-ficha');
    const orden = await js(() =>
      [...document.querySelectorAll('#visor .plegable')]
        .filter(uno => uno.checkVisibility())
        .map(uno => uno.id),
    );
    const cuantas = await lee('#cuenta-ficha');
    dice(
      orden.join().includes('lista-pendientes,lista-cliente,lista-pedir-equipo,lista-ficha') &&
        cuantas?.texto === '6',
      `“Para la ficha” sale junto a los pendientes para el encargado (después de lo del cliente y de lo que se le pide al equipo), como lista aparte, con ${cuantas?.texto} (tres en la app y tres en los mapas)`,
    );
    const tarjetas = await tarjetasEn(js, EN);
    dice(
      igual(
        tarjetas.map(t => t.titulo),
        [
          'Sección 7, lo permanente de cada papel · Revisión de bancos (rubro 500) · renglón “Marcas”',
          'Sección 5, trampas de la empresa',
          'Sección 2, cómo llega la información',
        ],
      ),
      'cada una dice a qué parte de la ficha va',
    );
    const numeros = tarjetas.map(t => t.numero);
    dice(
      igual(numeros, ['Q11', 'Q12', 'Q13']),
      `y lleva su número, a la derecha de a dónde va, como en el chat: ${numeros.join(', ')}`,
    );
    dice(
      tarjetas[0]?.texto.startsWith('Una palomita verde') &&
        igual(tarjetas[0].partes, ['Prueba', 'Fuente']) &&
        igual(tarjetas[2]?.partes, ['Cambia lo que hoy dice', 'Prueba']),
      'qué dice, su prueba y su fuente, y lo que hoy dice si lo cambia',
    );
    dice(
      tarjetas.length === 3 && tarjetas.every(t => igual(t.botones, ['Sí', 'No'])),
      'con su “Sí” y su “No” ahí mismo',
    );
    const siguen = await lee('#ficha-por-pasar-titulo');
    const lista = () => lee('#ficha-por-pasar-lista');
    dice(
      siguen?.texto === '3 más siguen en 2 mapas, sin pasar a la app.' &&
        (await lista())?.seVe === false,
      'las de los mapas, cuántas y en cuántos mapas, sin abrir la lista',
    );
    const ya = await lee('#ficha-contestadas');
    dice(
      ya?.texto === 'Ya contestaste 2: 1 quedó en la ficha.',
      'y cuántas ya se contestaron y cuántas entraron',
    );
    await revisa('«Para la ficha»');
    await foto('para-la-ficha');

    await boton('Q12', 'No');
    await escribir(`${EN} [data-id="Q12"]`, 'Sólo fue un año.');
    await pintar();
    const escrito = await js(() => {
      const campo = document.activeElement as HTMLTextAreaElement;
      return [campo.value, campo.placeholder];
    });
    dice(
      igual(escrito, ['Sólo fue un año.', POR_QUE]),
      '“No” abre su caja (con su porqué: se recomendaba “Sí”), y lo escrito y el foco siguen aunque el visor se vuelva a pintar',
    );
    await boton('Q12', 'Cancelar');
    dice(igual((await una('Q12')).botones, ['Sí', 'No']), 'y “Cancelar” regresa sus botones');

    const antes = await elChat(js);
    await boton('Q11', 'Sí');
    await clicEn(`${EN} [data-id="Q11"] .pregunta-quita .boton-acento`);
    await hasta(`document.querySelector('${EN} [data-id="Q11"].cerrada')`);
    await pintar();
    const si = await una('Q11');
    const luego = await elChat(js);
    const [queda, cuando = ''] = si.hecha.split(`${QUIEN} · `);
    dice(
      si.cerrada &&
        si.botones.length === 0 &&
        queda === '✓ Sí: ya está en la ficha · ' &&
        hora.test(cuando) &&
        cuando.endsWith(LUEGO) &&
        (await una('Q11', '#mensajes')).cerrada &&
        luego.tuyas === antes.tuyas &&
        luego.baja === antes.baja,
      `“Sí” la deja contestada ahí, con quién y cuándo, aunque el visor se vuelva a pintar; la respuesta espera unos segundos y el chat no se mueve: ${si.hecha}`,
    );

    await clicEn('#ficha-ver');
    await ver('#ficha-por-pasar', 'center');
    const mapas = await js(() => {
      const textos = (que: string) =>
        [...document.querySelectorAll<HTMLElement>(`#ficha-por-pasar-lista ${que}`)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!.trim());
      return {
        nombres: textos('.ficha-mapa-nombre'),
        filas: textos('.fila-lista').length,
        esperan: textos('.chip.espera'),
        donde: textos('.rubro-papel')[0],
        boton: document.getElementById('ficha-ver')!.textContent,
      };
    });
    dice(
      igual(mapas, {
        nombres: [
          'Mapa del rubro 1500 CUENTAS POR COBRAR (2026) · 2',
          'Mapa del rubro 10000 REVISIÓN FISCAL (2026) · 1',
        ],
        filas: 3,
        esperan: ['Espera su prueba desde cero'],
        donde: 'Sección 4, cuentas que usan los papeles · toca: Antigüedad de saldos',
        boton: 'Ocultarlas',
      }),
      '“Ver cuáles” las enseña por mapa, cada una con su sección, y la que espera su corrida en frío lo dice',
    );
    await foto('para-la-ficha-mapas');

    await hasta(`document.querySelectorAll('#mensajes .burbuja.tuya').length > ${antes.tuyas}`);
    const despues = await elChat(js);
    dice(
      despues.ultima ===
        'Sí, agrégalo a la ficha (sección 7, “Revisión de bancos (rubro 500)”, renglón “Marcas”).' &&
        despues.tuyas === antes.tuyas + 1 &&
        despues.baja === antes.baja &&
        !(await una('Q11')).hecha.includes('se lo paso'),
      'y unos segundos después va al chat, abajo y sin moverlo; la tarjeta ya no dice que espera',
    );
    await ver('#lista-ficha');
    await foto('para-la-ficha-contestada');

    await js(() => window.alEventoChat({ type: 'system', subtype: 'init' }));
    const apagado = await lee('#ficha-pedir');
    await preguntaAlPicar(marco, '#ficha-pedir', '#ficha-por-pasar .pregunta-quita', 'Pedírselas');
    await foto('t-pregunta-ficha');
    await clicEn('#ficha-por-pasar .pregunta-quita .boton-acento');
    await hasta(`document.getElementById('ficha-pedir')?.disabled`);
    const pedidas = await lee('#ficha-pedir');
    const pidio = await js(() => (window.mandadosEnFoto as { visible?: string }[]).at(-1)?.visible);
    dice(
      apagado?.texto === 'Pedírselas al asistente' &&
        pedidas?.texto === 'Pedidas' &&
        pidio === 'Revisa las propuestas para la ficha que siguen en los mapas.',
      `“Pedírselas al asistente” se las pide aunque esté trabajando, y dice “Pedidas”: ${pidio}`,
    );
    // Acaba ése y el que leyó lo que se le pidió.
    await js(() => {
      window.alEventoChat({ type: 'result' });
      window.alEventoChat({ type: 'system', subtype: 'init' });
      window.alEventoChat({ type: 'result' });
    });

    await panel({ preguntas: [], propuestas: NADA, ficha: null, entraron: [] });
    dice((await lee('#lista-ficha'))?.seVe === false, 'sin propuestas, la sección no sale');
  });

  await parte('las que se agregaron solas', async () => {
    await panel({
      preguntas: agregadas(),
      propuestas: NADA,
      entraron: [],
      ficha: cuenta({ agregadas: 2 }),
    });
    await ver('#lista-ficha');
    const sola = await una('Q21');
    const enElChat = await una('Q21', '#mensajes');
    const cuantas = await lee('#cuenta-ficha');
    dice(
      sola.rotulo === 'Agregado solo · sin confirmar' &&
        sola.titulo === 'Sección 4, cuentas que usan los papeles · renglón “1-1-02-003-00”' &&
        igual(sola.botones, ['Está bien', 'Corregir']) &&
        enElChat?.titulo === 'Agregué esto a la ficha' &&
        igual([sola.numero, enElChat.numero, cuantas?.texto], ['Q21', 'Q21', '2']),
      `lo que se agregó solo sale “sin confirmar”, con “Está bien” y “Corregir”, en el visor y en el chat: ${sola.rotulo} · ${enElChat?.titulo}`,
    );
    const faltan = await lee('#ficha-contestadas');
    dice(
      faltan?.texto ===
        'Se agregaron solas 2 antes del asistente revisor (faltan revisar 2: también las revisa él).',
      `y el pie dice cuántas faltan por revisar: ${faltan?.texto}`,
    );
    await ver('#mensajes [data-id="Q21"]');
    await foto('para-la-ficha-agregada');

    await boton('Q21', 'Está bien');
    await clicEn(`${EN} [data-id="Q21"] .pregunta-quita .boton-acento`);
    await hasta(`document.querySelector('${EN} [data-id="Q21"].cerrada')`);
    const bien = await una('Q21');
    const bienEnElChat = await una('Q21', '#mensajes');
    dice(
      bien.hecha.startsWith(`✓ Está bien: quedó confirmado en la ficha · ${QUIEN} · `) &&
        !bien.hecha.includes('se lo paso') &&
        bien.cerrada &&
        bienEnElChat.hecha.startsWith('✓ Está bien'),
      `“Está bien” la confirma en los dos lugares, sin mandarle nada al asistente: ${bien.hecha}`,
    );

    await boton('Q22', 'Corregir');
    const letrero = await js(() => (document.activeElement as HTMLTextAreaElement).placeholder);
    await escribir(`${EN} [data-id="Q22"]`, 'Quita lo del resumen al frente.');
    await boton('Q22', 'Mandar');
    await hasta(`document.querySelector('${EN} [data-id="Q22"].cerrada')`);
    const corrige = (await una('Q22')).hecha;
    const [queda, cuando = ''] = corrige.split(`${QUIEN} · `);
    dice(
      letrero === 'Qué quito o qué cambio: todo o sólo una parte…' &&
        queda === '✓ Pediste corregirlo: “Quita lo del resumen al frente.” · ' &&
        hora.test(cuando) &&
        cuando.endsWith(LUEGO),
      `“Corregir” pide qué quitar o cambiar y se lo pasa al asistente: ${corrige}`,
    );
  });

  const juez = crearDice('juez');
  await parte('lo que duda el asistente revisor', async () => {
    pon(deTarjetas, { quitadas: [] });
    await panel({
      preguntas: [dudosa()],
      propuestas: NADA,
      entraron: entraron(),
      ficha: cuenta({ contestadas: 1, aceptadas: 1, conElJuez: 2 }),
    });
    await ver('#lista-ficha');
    const duda = await una('Q31');
    const enElChat = await una('Q31', '#mensajes');
    juez(
      duda.rotulo === 'El asistente revisor duda' &&
        duda.partes.includes('Duda del asistente revisor') &&
        enElChat?.titulo === 'El asistente revisor duda',
      `su duda llega como tarjeta, en el panel y en el chat, y dice cuál es: ${duda.rotulo}`,
    );
    juez(
      igual(duda.botones, ['Sí', 'No']) && duda.principales === 0,
      '“Sí” y “No”, ninguno recomendado: decide la persona',
    );
    const esperan = await lee('#ficha-con-el-juez');
    juez(
      esperan?.texto.startsWith('2 esperan al asistente revisor'),
      `cuántas lo esperan: ${esperan?.texto}`,
    );
    const entro = await js(() => {
      const filas = [...document.querySelectorAll<HTMLElement>('#ficha-entraron-filas > *')];
      return filas.map(fila => ({
        id: fila.dataset.entro,
        quien: fila.querySelector('.nota-papel')!.textContent!,
        dice: fila.querySelector('.nombre-papel')!.textContent!,
      }));
    });
    const cuantas = await lee('#cuenta-entraron');
    juez(
      cuantas?.texto === '3' &&
        entro[0]?.quien.startsWith('Lo confirmó el asistente revisor · ') &&
        entro[2]?.quien.startsWith('Lo confirmó Diego Ramos · ') &&
        entro.find(({ id }) => id === 'Q27')?.dice.startsWith('Cambió “El cliente sube'),
      `lo que entró, quién lo confirmó y, de un cambio, qué cambió: ${entro[0]?.quien}`,
    );
    await ver('#mensajes [data-id="Q31"]');
    await foto('para-la-ficha-juez');
    await ver('#ficha-entraron');
    await revisa('«Lo que entró a la ficha»');
    await foto('para-la-ficha-entraron');

    const Q30 = '#ficha-entraron-filas [data-entro="Q30"]';
    await clicEn(`${Q30} .bloque-botones button`);
    const letrero = await js(() => (document.activeElement as HTMLTextAreaElement).placeholder);
    await escribir(Q30, 'Esa cuenta ya se canceló.');
    await clicEn(`${Q30} .pregunta-caja .peligro`);
    await hasta(`!document.querySelector('${Q30} button')`);
    const quitada = await lee(`${Q30} .nota-papel`);
    juez(
      letrero === '¿Por qué lo quitas? Una línea…' &&
        igual(
          deTarjetas.quitadas.map(una => una.razon),
          ['Esa cuenta ya se canceló.'],
        ) &&
        quitada?.texto.startsWith('Pediste quitarlo · el asistente lo revisa antes'),
      `“Quitar” pide por qué y se lo pasa al asistente, que lo revisa antes: ${quitada?.texto}`,
    );
    await foto('para-la-ficha-quitar');

    // Salen juntas, unos segundos después de la última.
    await hasta(`JSON.stringify(mandadosEnFoto).includes('[Q30]')`);
    const mandado = await js(() =>
      (window.mandadosEnFoto as { texto: string }[]).map(({ texto }) => texto).join('\n'),
    );
    dice(
      mandado.includes('[Q22]') && !mandado.includes('[Q21]'),
      'al asistente le llega sólo lo que hay que corregir',
    );
    juez(/\[Q30\].*pidió quitar/.test(mandado), 'y lo que se pide quitar, para que lo revise');
  });
});
