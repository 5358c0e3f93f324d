// Con puro teclado y a paso parejo: la persona contesta, aprueba y va de un lado a otro mientras el panel se pinta, y
// nunca busca dónde se quedó.
import { PANEL } from '../../../photo/ejemplo_panel.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';

/** Dónde está el foco: su parte de la página, su renglón y lo que dice el botón. */
const foco = ({ js }: Marco) =>
  js(() => {
    const suyo = document.activeElement as HTMLElement;
    const parte = suyo.closest('.hoja-fondo, .plegable, .te-espera, #chat, #lateral, .vista');
    const fila = suyo.closest('.fila-lista, .papel')?.querySelector('.nombre-papel');
    const dice = suyo === document.body ? 'nada' : suyo.textContent!.trim().slice(0, 40);
    return { parte: parte?.id ?? '', fila: fila?.textContent ?? '', dice };
  });

/** Lo que tiene el foco está a la vista en el panel. */
const aLaVista = ({ js }: Marco) =>
  js(() => {
    const { top, bottom } = document.activeElement!.getBoundingClientRect();
    const panel = document.querySelector('#visor')!.getBoundingClientRect();
    return top >= panel.top && bottom <= panel.bottom;
  });

/** Oprime Tab hasta llegar al botón que dice eso; contesta cuántas veces. */
async function tabHasta(marco: Marco, rotulo: string, tope: number): Promise<number> {
  for (let van = 0; van <= tope; van++) {
    if ((await foco(marco)).dice === rotulo) return van;
    await marco.app.ventana.tecla('Tab');
  }
  return Number.POSITIVE_INFINITY;
}

export const teclado = recorrido({ nombre: 'teclado' }, async marco => {
  const { js, app, dice, panel, hasta, parte } = marco;
  const oprime = async (...teclas: string[]) => {
    for (const una of teclas) await app.ventana.tecla(una);
    await js('fotografo.esperarPintado()');
  };
  const enfocar = (selector: string) =>
    js(cual => document.querySelector<HTMLElement>(cual)!.focus(), selector);
  await js(() => localStorage.setItem('varemo-quien', 'Ana Ruiz'));

  await parte('los pendientes', async () => {
    const todas = PANEL.pendientes!;
    let abiertas = todas.abiertas.filter(uno => uno.recomendacion && !uno.apartado).slice(0, 4);
    const pintar = () => panel({ pendientes: { ...todas, abiertas } });
    await pintar();
    await enfocar('[data-clave="pendientes"] button');
    await oprime('Enter');
    const llego = await foco(marco);
    dice(
      llego.parte === 'lista-pendientes',
      `«Verlos» lleva el foco a su sección, no sólo la vista (${JSON.stringify(llego)})`,
    );
    const pasos = [await tabHasta(marco, 'Así', 12)];
    const seVe = [await aLaVista(marco)];
    while (abiertas.length > 1) {
      await oprime('Enter', 'Tab', 'Enter');
      // El asistente la aplica y, de paso, cambia las que quedan.
      abiertas = abiertas.slice(1).map(uno => ({ ...uno, cuanto: `${uno.cuanto} ` }));
      await pintar();
      seVe.push(await aLaVista(marco));
      pasos.push(await tabHasta(marco, 'Así', 12));
    }
    dice(
      Math.max(...pasos.slice(1)) <= 2 && !seVe.includes(false),
      `contestado uno, el que sigue queda a la mano y a la vista (Tab: ${pasos.join(', ')}; ${seVe})`,
    );
    await oprime('Enter', 'Tab', 'Enter');
    await panel({ pendientes: { ...todas, abiertas: [] } });
    dice((await foco(marco)).dice !== 'nada', 'y al acabar con todos, el foco sigue en la página');
  });

  await parte('revisar', async () => {
    const avance = PANEL.avance!;
    await panel();
    await enfocar('#lista-revisar .plegable-boton');
    await oprime('Enter');
    await tabHasta(marco, 'Revisar', 20);
    const { fila } = await foco(marco);
    await oprime('Enter');
    await hasta(`document.querySelector('#aprobar').contains(document.activeElement)`);
    await panel({
      avance: { ...avance, papeles: avance.papeles.map(uno => ({ ...uno, nota: 'Otra nota.' })) },
    });
    await oprime('Escape');
    const regreso = await foco(marco);
    await oprime('Enter');
    await panel({
      avance: { ...avance, papeles: avance.papeles.filter(({ nombre }) => nombre !== fila) },
    });
    await oprime('Escape');
    const sigue = await foco(marco);
    dice(
      regreso.fila === fila &&
        regreso.dice === 'Revisar' &&
        sigue.parte === 'lista-revisar' &&
        sigue.fila !== fila &&
        sigue.dice === 'Revisar',
      `la hoja regresa a su papel aunque lo hayan pintado, y ya aprobado, al que sigue (${fila}; ${JSON.stringify([regreso, sigue])})`,
    );
  });

  await parte('las vistas', async () => {
    await enfocar('#nueva-auditoria');
    await oprime('Enter');
    await oprime('Tab');
    const adentro = await foco(marco);
    await enfocar('#alta-cancelar');
    await oprime('Enter');
    const afuera = await foco(marco);
    dice(
      adentro.parte === 'vista-alta' && afuera.dice === 'Nueva auditoría',
      `Tab empieza en la vista nueva, y «Cancelar» regresa a quien la abrió (${JSON.stringify([adentro, afuera])})`,
    );
  });
});
