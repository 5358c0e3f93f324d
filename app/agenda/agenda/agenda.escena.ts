// La agenda de auditorías, con fechas en todos sus grupos: cerrada, con uno abierto y con las de una sola persona.

import {
  type Corrida,
  crearDice,
  type Escena,
  enLasDos,
  hasta,
  pantalla,
  type Sufijo,
} from '../../../photo/escena.ts';
import { ejemplo } from './comun/ejemplo.ts';
import { deQuienDecide } from './comun/fuentes.ts';
import { armar } from './comun/hoja.ts';
import { foto } from './principal/ejemplo.ts';

const revisa = crearDice('agenda');
const decide = crearDice('arreglos4d');

/** La primera tiene cosas por decidir, que le tocan al socio que la firma. */
const conQueDecidir = () =>
  ejemplo({ n: 15 }).map((una, i) =>
    i === 0 && 'espera' in una
      ? {
          ...una,
          espera: deQuienDecide(
            [...(una.espera ?? []), { tono: 'warn', texto: '10 para decidir' }],
            false,
          ),
        }
      : una,
  );

async function comoSeLee({ js }: Corrida): Promise<void> {
  const { sinFecha, deciden } = await js(() => {
    const chips = [...document.querySelectorAll('#despacho-agenda .chip')];
    return {
      sinFecha: [...document.querySelectorAll('#agenda-resumen .cuenta')].find(una =>
        una.textContent!.includes('sin fecha'),
      )?.className,
      deciden: chips.map(uno => uno.textContent!).filter(texto => texto.includes('decid')),
    };
  });
  decide(
    sinFecha?.split(' ').includes('warn'),
    `en la agenda, «sin fecha» en amarillo, no en gris (${sinFecha})`,
  );
  decide(
    deciden.includes('10 los decide el socio') &&
      !deciden.some(texto => texto.endsWith('para decidir')),
    `en la agenda, lo de “Así” dice de quién es la decisión (${JSON.stringify(deciden)})`,
  );
}

/** El filtro ofrece a cada quien; escogida una persona, sólo quedan sus fechas. */
async function deUnaPersona({ js, clicEn }: Corrida): Promise<void> {
  const leer = () =>
    js(() => {
      const filtro = document.querySelector('#agenda-filtro')!;
      const orilla = document.querySelector('#despacho-agenda')!.getBoundingClientRect().right;
      const opciones = [...filtro.querySelectorAll('button')];
      return {
        opciones: opciones.map(una => una.textContent!),
        escogida: opciones.find(una => una.ariaChecked === 'true')?.textContent,
        cabe: opciones.every(una => una.getBoundingClientRect().right <= orilla + 0.5),
        grupos: [...document.querySelectorAll<HTMLElement>('.agenda-grupo')].map(grupo => [
          grupo.dataset.grupo!,
          grupo.querySelector('.fila-cabeza .cuenta')!.textContent,
        ]),
        resumen: document.querySelector('#agenda-resumen .cuenta')!.textContent,
      };
    });
  const todas = await leer();
  const [primera, ...gente] = todas.opciones;
  const suyas = gente.slice(0, -1);
  revisa(
    primera === 'Todas' &&
      todas.escogida === primera &&
      gente.at(-1) === 'Las de esta compu' &&
      suyas.length === 4 &&
      suyas.join() === suyas.toSorted((a, b) => a.localeCompare(b, 'es')).join() &&
      todas.cabe,
    `el filtro por persona: “Todas”, elegida, y cada quien que las lleva (${todas.opciones.join(', ')})`,
  );
  const [suya] = suyas;
  await clicEn('#agenda-filtro > :nth-child(2)');
  const esperada = armar(foto.auditorias!, new Date(), {
    quien: `p:${suya!.slice('Las de '.length)}`,
  });
  const grupos = JSON.stringify(esperada.grupos.map(({ clave, cuenta }) => [clave, cuenta]));
  await hasta(js, `document.querySelector('#agenda-resumen .cuenta').textContent === '${suya}'`);
  const deElla = await leer();
  revisa(
    JSON.stringify(deElla.grupos) === grupos && deElla.escogida === suya && deElla.resumen === suya,
    `“${suya}”: sólo sus fechas, y el título dice de quién son (${JSON.stringify(deElla.grupos)}; esperaba ${grupos})`,
  );
}

export const agenda: Escena = {
  nombre: 'agenda',
  abierta: true,
  async tomar(corrida) {
    const { clicEn, js } = corrida;
    const cabeza = '#despacho-agenda .plegable-boton';
    const grupo = (clave: string) => `.agenda-grupo[data-grupo="${clave}"] > .fila-cabeza`;
    const detalle = await js(() => document.querySelector('#del-despacho-detalle')!.textContent);
    foto.auditorias = conQueDecidir();
    await js('abrirDespacho().then(() => null)');
    const todas = async (sufijo: Sufijo) => {
      await hasta(js, `document.querySelector('${cabeza}').checkVisibility()`);
      await pantalla(corrida, 'agenda-cerrada', 'Agenda de auditorías', sufijo);
      await clicEn(cabeza);
      await pantalla(corrida, 'agenda', 'Ya vencidas', sufijo);
      await clicEn(grupo('vencidas'));
      await clicEn(grupo('semana'));
      await pantalla(corrida, 'agenda-semana', 'Venció hace 4 días', sufijo);
      if (!sufijo) await comoSeLee(corrida);
      await clicEn(grupo('semana'));
      await clicEn(grupo('vencidas'));
      await clicEn(cabeza);
    };
    await enLasDos(corrida, todas, todas);

    await clicEn(cabeza);
    await deUnaPersona(corrida);
    await clicEn('#agenda-filtro > :last-child');
    await pantalla(corrida, 'agenda-de-esta-compu', 'Las de esta compu');
    await clicEn('#agenda-ics');
    await pantalla(corrida, 'agenda-guardada', 'Listo:');
    revisa(foto.ics?.startsWith('BEGIN:VCALENDAR\r\n'), 'el archivo se armó');
    await clicEn(cabeza);
    foto.auditorias = null;
    await js('refrescarAgenda()');
    await js('salirDelDespacho()');
    await js(antes => {
      document.querySelector('#del-despacho-detalle')!.textContent = antes;
    }, detalle);
  },
};
