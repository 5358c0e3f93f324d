// La flecha del chat: se ve apagada cuando no hay qué mandar; con una tarjeta arriba manda que la explique, también
// mientras el asistente trabaja. Nunca se pica en balde.

import { AVANCE_QUIETO } from '../../../photo/ejemplo_panel.ts';
import { PENDIENTES } from '../../../photo/ejemplo_pendientes.ts';
import { platicaNueva } from '../../../photo/ejemplos.ts';
import { escribir } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { yaSePlatico } from '../../../photo/platica.ts';
import { EMPIEZA } from '../sesiones/comun/ejemplo.ts';
import type { MensajePorMandar } from '../sesiones/comun/registros.ts';
import { foto as delChat } from '../sesiones/principal/ejemplo.ts';

const CAJA = '#entrada-chat';

const leer = ({ js }: Marco, boton = '#enviar', caja = CAJA) =>
  js(
    (cual, donde) => {
      const flecha = document.querySelector<HTMLButtonElement>(cual)!;
      const campo = document.querySelector<HTMLTextAreaElement>(donde)!;
      const como = getComputedStyle(campo);
      const lienzo = document.createElement('canvas').getContext('2d')!;
      lienzo.font = `${como.fontStyle} ${como.fontWeight} ${como.fontSize} ${como.fontFamily}`;
      const adentro = Number.parseFloat(como.paddingLeft) + Number.parseFloat(como.paddingRight);
      return {
        apagada: flecha.disabled,
        opacidad: Number(getComputedStyle(flecha).opacity),
        nombre: flecha.ariaLabel,
        letrero: campo.placeholder,
        cabe: lienzo.measureText(campo.placeholder).width <= campo.clientWidth - adentro + 1,
        escrito: campo.value,
      };
    },
    boton,
    caja,
  );
const apagada = (una: Awaited<ReturnType<typeof leer>>) => una.apagada && una.opacidad <= 0.5;
const prendida = (una: Awaited<ReturnType<typeof leer>>) => !una.apagada && una.opacidad === 1;

/** Pica donde está, aunque esté apagada. */
const picarla = (marco: Marco) => marco.picar(`document.querySelector('#enviar')`);

async function sinTarjeta(marco: Marco): Promise<void> {
  const { js, dice, pon, clicEn, hasta } = marco;
  const nada = await leer(marco);
  dice(
    apagada(nada) && nada.nombre === 'Enviar',
    `sin nada que mandar, la flecha se ve apagada (${JSON.stringify(nada)})`,
  );
  await picarla(marco);
  dice((await js<number>('mandadosEnFoto.length')) === 0, 'y picarla no manda nada');
  await escribir(js, CAJA, 'Hola');
  const escrito = await leer(marco);
  await escribir(js, CAJA, '');
  dice(
    prendida(escrito) && apagada(await leer(marco)),
    'con algo escrito se prende, y al borrarlo se apaga',
  );
  pon(delChat, { archivos: ['/ejemplo/Estado de cuenta.pdf'] });
  await clicEn('#adjuntar');
  const conArchivo = await hasta(`!document.querySelector('#enviar').disabled`, 5000);
  await clicEn('.adjunto-quitar');
  dice(conArchivo && apagada(await leer(marco)), 'también con puro archivo');
}

async function conTarjeta(marco: Marco): Promise<void> {
  const { js, dice, clicEn, lee, hasta, revisa, foto } = marco;
  const PRIMERA = '#carta-filas > .fila-lista:first-child';
  const titulo = (await lee(`${PRIMERA} .nombre-papel`))!.texto;
  const platicarla = () => clicEn(`${PRIMERA} .platicar-tarjeta`);
  await platicarla();
  await enLasDos(marco, async sufijo => {
    const visto = await leer(marco);
    dice(
      prendida(visto) &&
        visto.nombre === 'Enviar' &&
        /manda así/i.test(visto.letrero) &&
        visto.cabe,
      `con una tarjeta y la caja vacía, la flecha manda así, y el letrero lo dice entero${sufijo} (${JSON.stringify(visto)})`,
    );
    await revisa(`la tarjeta arriba de la caja, con la caja vacía${sufijo}`);
    await foto(`v-flecha-tarjeta${sufijo}`);
  });
  await clicEn('#enviar');
  await hasta('mandadosEnFoto.length > 0', 5000);
  const [uno, ...mas] = (await js('mandadosEnFoto')) as MensajePorMandar[];
  const burbuja = await lee('#mensajes > :nth-last-child(1 of .burbuja.tuya)');
  dice(
    mas.length === 0 &&
      uno?.texto?.includes(`tarjeta “${titulo}”`) &&
      uno.texto.includes('Explícame esta tarjeta: qué es, qué falta y qué recomiendas') &&
      uno.visible === `Sobre “${titulo}”: explícamela` &&
      burbuja?.texto.includes('explícamela') &&
      !(await lee('#sobre-chat'))?.seVe &&
      !(await leer(marco)).letrero.includes('manda así'),
    `picarla pide que la explique, una vez, y suelta la tarjeta (${uno?.visible})`,
  );

  await js(ev => window.alEventoChat(ev), EMPIEZA);
  const trabaja = await leer(marco);
  await platicarla();
  const otra = await leer(marco);
  dice(
    trabaja.nombre === 'Detener' && prendida(otra) && otra.nombre === 'Enviar',
    `mientras trabaja lo detiene; con una tarjeta, manda (${trabaja.nombre}, ${otra.nombre})`,
  );
  await foto('v-flecha-tarjeta-trabajando');
  await clicEn('#enviar');
  await hasta(`document.querySelector('.espera-mensaje')`);
  const espera = await js(() => ({
    cuantas: document.querySelectorAll('#mensajes .espera-mensaje').length,
    dice: document.querySelector('.espera-estado')!.textContent,
    apretada: document.querySelector('#chat-cabeza')!.matches('.apretada'),
    estado: document.querySelector('#texto-estado')!.textContent,
  }));
  dice(
    espera.cuantas === 1 &&
      espera.dice.includes('En espera') &&
      !espera.apretada &&
      !espera.estado.startsWith('Deteniendo'),
    `y lo mandado espera su turno, sin detenerlo (${JSON.stringify(espera)})`,
  );
  await foto('v-flecha-en-espera');
  await js(() =>
    [...document.querySelectorAll('.espera-botones button')]
      .find(uno => uno.textContent === 'Quitar')!
      .setAttribute('data-quitar', ''),
  );
  await clicEn('[data-quitar]');
  await clicEn('.espera-mensaje .pregunta-quita :is(.boton-acento, .peligro)');
  await hasta(`!document.querySelector('.espera-mensaje')`);
  const regreso = await lee('#sobre-chat');
  dice(
    regreso?.seVe && regreso.texto.includes(titulo) && (await leer(marco)).escrito === '',
    `“Quitar” regresa la tarjeta, no el texto de su burbuja (${regreso?.texto})`,
  );
}

async function enSuHoja(marco: Marco): Promise<void> {
  const { app, js, dice, hasta, lee, clicEn, esperaHoja } = marco;
  const [boton, caja] = ['#aclaracion-enviar', '#aclaracion-texto'] as const;
  yaSePlatico(marco, []);
  await js(pendiente => window.platicar({ pendiente }), PENDIENTES!.abiertas[0]!);
  await esperaHoja('aclaracion');
  const nada = await leer(marco, boton, caja);
  await clicEn(caja);
  await app.ventana.escribir('Ya lo subí.');
  const escrito = await leer(marco, boton, caja);
  await app.ventana.tecla('Enter');
  await hasta(`document.querySelector('#aclaracion-mensajes .tuya')`);
  await app.ventana.escribir('¿Ya lo viste?');
  const ocupada = await leer(marco, boton, caja);
  await app.ventana.tecla('Enter');
  const dicho = await lee('#aclaracion-mensajes');
  const queda = await leer(marco, boton, caja);
  dice(
    apagada(nada) &&
      prendida(escrito) &&
      apagada(ocupada) &&
      dicho?.texto.includes('Todavía te está contestando') &&
      queda.escrito === '¿Ya lo viste?',
    `en una plática aparte, igual; mientras contesta, lo escrito se queda y lo dice (${JSON.stringify([nada.apagada, escrito.apagada, ocupada.apagada, queda.escrito])})`,
  );
}

export const flecha = recorrido({ nombre: 'flecha' }, async marco => {
  const { js, panel, clicEn, parte } = marco;
  await panel({ avance: AVANCE_QUIETO, corridas: [], preguntas: [] });
  await platicaNueva(js);
  await js("document.getElementById('saludo').hidden = true");
  await clicEn('#lista-carta .plegable-boton');
  await parte('sin tarjeta', () => sinTarjeta(marco));
  await parte('con una tarjeta', () => conTarjeta(marco));
  await parte('en su hoja', () => enSuHoja(marco));
});
