// Las listas del panel que detienen papeles: cada una dice qué espera y trae su salida ahí mismo. Y «Platicarlo», que
// lleva la tarjeta al chat.

import { preguntaAlPicar } from '../../../photo/antes.ts';
import { TE_ESPERA } from '../../../photo/ejemplo_espera.ts';
import { recorrido } from '../../../photo/marco.ts';
import type { MensajePorMandar } from '../../asistente/sesiones/comun/registros.ts';

const SE_LA_PIDO = '¿Se la pido otra vez al cliente esta semana?';
const igual = (a: unknown, b: unknown) => JSON.stringify(a) === JSON.stringify(b);

export const salidas = recorrido({ nombre: 'salidas', etiqueta: 'q1' }, async marco => {
  const { js, dice, panel, clicEn, hasta, lee, revisa, foto, parte } = marco;
  const traer = (donde: string, block: ScrollLogicalPosition = 'start') =>
    js((cual, a) => document.querySelector(cual)!.scrollIntoView({ block: a }), donde, block);
  const abre = async (lista: string) => {
    await clicEn(`#lista-${lista} .plegable-boton`);
    await traer(`#lista-${lista}`);
  };
  /** Cada renglón de una lista: su nombre, su primera pastilla, sus botones y lo que lleva. */
  const filas = (lista: string) =>
    js(cual => {
      const textos = (donde: Element, que: string) =>
        [...donde.querySelectorAll<HTMLElement>(que)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!.replace(/\s+/g, ' ').trim());
      return [...document.querySelectorAll(`${cual} > .fila-lista`)].map(fila => ({
        nombre: textos(fila, '.nombre-papel')[0],
        chip: textos(fila, '.chip')[0],
        botones: textos(fila, '.bloque-botones button'),
        lleva: textos(fila, '.lleva')[0] ?? '',
        cierre: textos(fila, '.espera-cierre')[0] ?? '',
      }));
    }, lista);
  await panel(TE_ESPERA);

  await parte('«Lo que más destraba»', async () => {
    await abre('destraba');
    const vistas = (await filas('#destraba-filas')).map(
      ({ nombre, chip }) => `${nombre} · ${chip}`,
    );
    dice(
      igual(vistas, [
        'Las balanzas de enero a septiembre · Detiene 3 papeles',
        'Los instructivos que faltan · Detiene 3 papeles',
        'La visita final · Detiene 1 papel',
      ]),
      `lo que más destraba, ordenado por cuántos papeles detiene (${vistas.join('; ')})`,
    );
    await revisa('Lo que más destraba');
    await foto('q1-destraba');
  });

  await parte('«Por instruir»', async () => {
    await abre('instruir');
    const lista = await lee('#cuerpo-instruir');
    const cuantos = (cual: string) => lista?.botones.filter(([texto]) => texto === cual).length;
    dice(
      igual(lista?.botones[0], ['Instruir los 3', 'principal']) &&
        lista?.texto.includes('Lo que gasta, sin medir todavía') &&
        cuantos('Instruir') === 3 &&
        cuantos('Platicarlo') === 3,
      `«Por instruir»: «Instruir los 3» con su costo y, en cada uno, «Instruir» y «Platicarlo» (${lista?.botones.length} botones)`,
    );
    await revisa('Por instruir, con sus botones');
    await foto('q1-instruir');
    await preguntaAlPicar(
      marco,
      '#instruir-todos button',
      '#instruir-todos .pregunta-quita',
      'Instruir los 3',
      {
        dice: ['Son 3 papeles por instruir', 'Le llega al asistente: '],
        sinAsistente: true,
      },
    );
    const pregunta = await lee('#instruir-todos .pregunta-quita.cambia');
    dice(
      pregunta?.texto.includes('¿Instruir los 3?') &&
        pregunta.texto.includes('9 asistentes: 3 por cada uno') &&
        pregunta.botones.some(boton => igual(boton, ['Instruir los 3', 'principal'])),
      'una tanda grande pregunta antes, con cuántos agentes y su costo; su botón, lo principal',
    );
    await revisa('Instruir los 3, con su pregunta');
    await foto('q1-instruir-tanda');
    await clicEn('#instruir-todos .pregunta-quita .boton-texto');
    const UNO = '#instruir-filas [data-pide]';
    const SUYA = '#instruir-filas .pregunta-quita';
    await preguntaAlPicar(marco, UNO, SUYA, 'Instruirlo');
    await clicEn(`${SUYA} .boton-texto`);
  });

  await parte('«Les falta»', async () => {
    await abre('falta');
    await clicEn('#falta-filas .fila-cabeza[aria-expanded="false"]');
    const { grupo, suyos } = await js(() => {
      const botones = (donde: string) =>
        [...document.querySelectorAll<HTMLElement>(`${donde} button`)]
          .filter(uno => uno.checkVisibility())
          .map(uno => uno.textContent!.trim());
      return {
        grupo: botones('#falta-filas .del-grupo > .bloque-botones'),
        suyos: botones('#falta-filas .lista-de-grupo .fila-lista:first-child'),
      };
    });
    dice(
      igual(grupo, ['¿Ya llegó? Revisarlo', 'Pedirlo al cliente', 'Platicarlo']) &&
        igual(suyos, ['Aclarar', 'Platicarlo']),
      `«Les falta», con su salida: ${suyos.join(', ')}; el grupo: ${grupo.join(', ')}`,
    );
    await revisa('Les falta, con sus botones');
    await foto('q1-falta');
    await js(() =>
      [...document.querySelectorAll('#falta-filas button')]
        .find(uno => uno.textContent === 'Pedirlo al cliente')
        ?.setAttribute('data-de-la-escena', 'cliente'),
    );
    await clicEn('[data-de-la-escena="cliente"]');
    const pregunta = await lee('#falta-filas .pregunta-quita');
    dice(
      pregunta?.texto.includes('¿Pedírselo al cliente?') &&
        pregunta.texto.includes('Nunca se envía solo: lo mandas tú.'),
      'lo que cambia algo («Pedirlo al cliente») pregunta antes, con lo que pasa',
    );
    await foto('q1-falta-cliente');
    await clicEn('#falta-filas .pregunta-quita .boton-texto');
  });

  await parte('«Antes de firmar»', async () => {
    await abre('firmar');
    await traer('#firmar-filas');
    const cuentas = await filas('#firmar-filas');
    const cuenta = (cual: string) => cuentas.find(({ nombre }) => nombre === cual);
    const [bancos, ventas] = [cuenta('1105 Bancos'), cuenta('4100 Ventas')];
    dice(
      igual(bancos?.botones, ['Ver sus papeles', 'Platicarlo']) &&
        bancos?.cierre.includes('esperan el cierre') &&
        igual(ventas?.botones, ['Ver sus papeles', 'Hacer lo de la preliminar', 'Platicarlo']) &&
        ventas?.lleva.startsWith('Aprox. '),
      `«Antes de firmar», con su salida en cada cuenta (${cuentas.map(({ nombre, botones }) => `${nombre}: ${botones.join('/')}`).join('; ')})`,
    );
    const enSuLugar = await js(() =>
      [...document.querySelectorAll('#firmar-filas .espera-cierre')].every(nota => {
        const botones = nota.closest('.fila-lista')!.querySelector('.bloque-botones')!;
        const cierre = nota.getBoundingClientRect().bottom;
        return (
          nota.previousElementSibling!.matches('.nota-papel') &&
          cierre <= botones.getBoundingClientRect().top + 1
        );
      }),
    );
    dice(
      bancos?.cierre && enSuLugar,
      `lo que espera el cierre va después de su hueco y antes de los botones (${bancos?.cierre})`,
    );
    await revisa('Antes de firmar, con sus botones');
    await foto('q1-firmar');
    await clicEn('#lista-firmar .plegable-boton');
  });

  await parte('la carta del año pasado', async () => {
    await abre('carta');
    const vistas = (await filas('#carta-filas')).map(({ botones }) => botones.join('/'));
    dice(
      igual(vistas.toSorted(), ['Platicarlo', 'Platicarlo', 'Revisarla/Platicarlo']),
      `«La carta del año pasado»: «Revisarla» en la que está por revisar y «Platicarlo» en todas (${vistas.join('; ')})`,
    );
    await revisa('La carta del año pasado, con sus botones');
    await foto('q1-carta');
  });

  await parte('la carta de encargo', async () => {
    await abre('calendario');
    const carta = (await filas('#calendario-filas')).find(
      ({ nombre }) => nombre === 'La carta de encargo',
    );
    dice(
      igual(carta?.botones, [
        'Ya la firmó',
        'Pedirla al cliente',
        'La carta en Word',
        'Platicarlo',
      ]),
      `la carta de encargo vencida, con su salida: ${JSON.stringify(carta?.botones)}`,
    );
    await revisa('el calendario, con la carta de encargo');
    await foto('q1-calendario');

    await clicEn('#calendario-filas > :first-child .platicar-tarjeta');
    const sobre = await lee('#sobre-chat');
    dice(
      sobre?.seVe && sobre.texto.includes('Sobre: Calendario › La carta de encargo'),
      `«Platicarlo» abre el chat con su tarjeta: ${sobre?.texto}`,
    );
    await js(texto => {
      const entrada = document.querySelector<HTMLTextAreaElement>('#entrada-chat')!;
      entrada.value = texto;
      entrada.dispatchEvent(new Event('input', { bubbles: true }));
    }, SE_LA_PIDO);
    await revisa('Platicarlo, con su tarjeta en el chat');
    await foto('q1-platicarlo');
    await js(`document.getElementById('redactar').requestSubmit()`);
    await hasta('mandadosEnFoto.length > 0', 5000);
    const [mandado] = (await js('mandadosEnFoto')) as MensajePorMandar[];
    dice(
      mandado?.texto?.startsWith(
        '[La persona platica sobre la tarjeta “La carta de encargo” de “Calendario” del visor',
      ) &&
        mandado.visible === `Sobre “La carta de encargo”: ${SE_LA_PIDO}` &&
        !(await lee('#sobre-chat'))?.seVe,
      'al mandarlo, el asistente sabe de qué tarjeta se habla; en la burbuja, sólo de cuál',
    );
  });
});
