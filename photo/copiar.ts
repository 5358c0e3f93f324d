// El botón «Copiar» bajo cada mensaje: sale con el cursor, copia y lo dice.
import { writeFile } from 'node:fs/promises';
import { foto as portapapeles } from '../app/asistente/chat/principal/ejemplo.ts';
import { crearDice } from './decir.ts';
import type { Corrida } from './escena.ts';
import { hasta, sinDurosFoto } from './pagina.ts';
import type { Punto } from './raton.ts';

export interface Copia {
  texto: string;
  html: string;
}

/** Un punto sobre la parte del mensaje que se ve, lejos de la flecha que lleva al final. */
export const sobreLoVisible = ({ js }: Pick<Corrida, 'js'>, elemento: string): Promise<Punto> =>
  js<Punto>(`(() => {
    const elemento = ${elemento};
    const { left, top, bottom, width, height } = elemento.getBoundingClientRect();
    let lista = elemento.parentElement;
    while (lista !== document.body && !/auto|scroll/.test(getComputedStyle(lista).overflowY))
      lista = lista.parentElement;
    const banda = lista === document.body
      ? { top: 0, bottom: innerHeight }
      : lista.getBoundingClientRect();
    const alto = Math.max(top, banda.top) + 8;
    const bajo = Math.min(bottom, banda.bottom) - 12;
    return [
      Math.round(left + Math.min(40, width / 2)),
      Math.round(bajo > alto ? bajo : top + height / 2),
    ];
  })()`);

/** Copia un mensaje como una persona y contesta lo que se copió; `nombre` es el de su foto. */
export async function copiarDe(
  corrida: Corrida,
  elemento: string,
  nombre?: string,
): Promise<Copia> {
  const { js, foto, mover, picar, decirCursor } = corrida;
  const revisa = crearDice('copiar');
  const boton = `(${elemento}).nextElementSibling.querySelector('.copiar')`;
  const seVe = (opacidad: 0 | 1) =>
    hasta(js, `getComputedStyle(${boton}).opacity === '${opacidad}'`);
  const dice = (que: string) => hasta(js, `${boton}.textContent.trim() === '${que}'`);

  revisa(await seVe(0), 'escondido mientras el cursor no pasa por el mensaje');
  await js(`${boton}.scrollIntoView({ block: 'nearest', behavior: 'instant' })`);
  const pasar = async () => {
    await mover(await sobreLoVisible(corrida, elemento));
    return seVe(1);
  };
  // Si la plática se recorrió mientras llegaba, el cursor quedó en otro lado: una persona lo pasa otra vez.
  const salio = (await pasar()) || (await pasar());
  revisa(salio, 'sale al pasar el cursor por el mensaje');
  if (!salio) await decirCursor();
  portapapeles.copiado = null;
  await picar(boton);
  revisa(await dice('Copiado'), 'dice “Copiado” al picarle');
  if (nombre) await foto(nombre);
  revisa(await dice('Copiar'), 'luego vuelve a decir “Copiar”');
  await mover([10, 10]);
  revisa(await seVe(0), 'se esconde al quitar el cursor');
  return sinDurosFoto({
    texto: '',
    html: '',
    ...(portapapeles.copiado as Partial<Copia> | null),
  });
}

/** Contesta si lo copiado con formato tiene los mismos párrafos, tablas, listas y negritas que se ven. */
export const comoSeVe = ({ js }: Pick<Corrida, 'js'>, elemento: string, html: string) =>
  js<boolean>(`(() => {
    const escrito = nodo => {
      const copia = nodo.cloneNode(true);
      for (const salto of copia.querySelectorAll('br')) salto.replaceWith('\\n');
      return copia.textContent;
    };
    const partes = raiz => {
      const parrafos = [];
      for (const p of raiz.querySelectorAll('p')) {
        // Un párrafo que la pantalla partió sigue siendo uno.
        if (p.dataset.sigue === undefined) parrafos.push(escrito(p));
        else parrafos.push(parrafos.pop() + p.dataset.sigue + escrito(p));
      }
      const celdas = [...raiz.querySelectorAll('tr > *')].map(c => c.localName + ' ' + c.textContent);
      const cosas = [...raiz.querySelectorAll('li')].map(li => {
        const propio = li.cloneNode(true);
        for (const lista of propio.querySelectorAll('ul, ol')) lista.remove();
        return [li.parentElement.localName, li.parentElement.start ?? 1, propio.textContent.trim()].join(' ');
      });
      const negritas = [...raiz.querySelectorAll('strong, b')].map(n => n.textContent);
      return JSON.stringify([parrafos, celdas, cosas, negritas]);
    };
    const pegado = new DOMParser().parseFromString(${JSON.stringify(html)}, 'text/html');
    return partes(${elemento}) === partes(pegado.body);
  })()`);

/** Lo que dice lo copiado al pegarlo con su formato, renglón por renglón, y qué queda en negritas. */
export const comoSePega = ({ js }: Pick<Corrida, 'js'>, html: string) =>
  js(contenido => {
    const { body } = new DOMParser().parseFromString(contenido, 'text/html');
    for (const salto of body.querySelectorAll('br')) salto.replaceWith('\n');
    return {
      texto: body.querySelector('p')?.textContent ?? '',
      negritas: [...body.querySelectorAll('strong, b')].map(una => una.textContent),
    };
  }, html);

/** Fotografía lo copiado como lo recibe otro programa: solo, en una hoja blanca. */
export async function pegado({ js, app }: Corrida, html: string, nombre: string): Promise<void> {
  const { factor } = app.letra();
  const hoja = { x: 0, y: 0, ancho: 820 * factor, alto: 380 * factor };
  await js(contenido => {
    const papel = document.createElement('div');
    papel.id = 'pegado';
    // Aparte de los estilos de la página.
    papel.attachShadow({ mode: 'open' }).innerHTML = contenido;
    Object.assign(papel.style, {
      all: 'initial',
      display: 'block',
      colorScheme: 'light',
      background: '#fff',
      position: 'fixed',
      inset: '0 auto auto 0',
      zIndex: '99',
      boxSizing: 'border-box',
      padding: '32px',
      width: '820px',
      height: '380px',
    });
    document.body.append(papel);
  }, html);
  await js('fotografo.esperarPintado()');
  await writeFile(`${app.prefijo}-${nombre}.png`, await app.ventana.foto(hoja));
  await js(`document.getElementById('pegado').remove()`);
}
