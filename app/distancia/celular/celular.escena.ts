// «Tu celular», en «Tu cuenta»: emparejar uno con su código, quitarle el acceso y cambiar la llave de las copias.

import { pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as losCelulares } from './principal/ejemplo.ts';

const PARTE = '.parte-hoja:has(> .parte-cuerpo > .celular-usar)';

interface Parte {
  texto: string;
  titulos: string;
  botones: string[];
}

const leer = ({ js }: Marco): Promise<Parte> =>
  js(cual => {
    const parte = document.querySelector<HTMLElement>(cual)!;
    const seVen = (que: string) =>
      [...parte.querySelectorAll<HTMLElement>(`.parte-cuerpo ${que}`)]
        .filter(uno => uno.checkVisibility())
        .map(uno => uno.textContent!);
    return {
      // biome-ignore lint/performance/useDomNodeTextContent: se lee lo que la persona ve.
      texto: parte.innerText,
      titulos: seVen('h4').join(),
      botones: seVen('button'),
    };
  }, PARTE);

const dice = (frase: string) =>
  `document.querySelector('${PARTE}').innerText.includes(${JSON.stringify(frase)})`;

/** El código se ve completo, con sus pasos, y lo que le queda va bajando. */
async function elCodigo(marco: Marco): Promise<void> {
  const { js, clicEn, hasta, diseno } = marco;
  await clicEn('.celular-usar');
  await hasta(`document.querySelector('.celular-qr svg')`);
  const queda = () => js<string>(`document.querySelector('.celular-queda').textContent`);
  const antes = await queda();
  await hasta(`document.querySelector('.celular-queda').textContent !== ${JSON.stringify(antes)}`);
  const luego = await queda();
  const [desde, ahora] = [antes, luego].map(
    uno => /^Vence en (\d:\d\d)\. Sirve una sola vez\.$/.exec(uno)?.[1],
  );
  marco.dice(
    desde && ahora && ahora < desde,
    `el código dice cuánto le queda, segundo a segundo (${antes} ${luego})`,
  );
  const { botones, texto } = await leer(marco);
  const caja = await js(`document.querySelector('.celular-qr svg').getAttribute('viewBox')`);
  marco.dice(
    caja === '0 0 53 53' &&
      texto.includes('pantalla de inicio') &&
      ['Otro código', 'Listo'].every(uno => botones.includes(uno)),
    `el código, completo y con su margen, con los pasos para usarlo (${caja}; ${botones})`,
  );
  await diseno('Tu cuenta, el código del celular');
  await enLasDos(marco, async sufijo => {
    await js(`document.querySelector('.celular-panel').scrollIntoView({ block: 'center' })`);
    await pantalla(marco, 'celular-qr', 'Apunta la cámara a este código.', sufijo);
  });
  await clicEn('.celular-panel .boton-acento');
}

async function quitar(marco: Marco): Promise<void> {
  const { clicEn, hasta, diseno, foto } = marco;
  await clicEn('.celulares-lista .peligro');
  const pregunta = await marco.lee('.celulares-lista .pregunta-quita');
  marco.dice(
    pregunta?.texto.startsWith('¿Quitarle el acceso?') &&
      pregunta.botones.some(
        ([texto, clase]) => texto === 'Quitarle el acceso' && clase === 'quita',
      ),
    `quitar uno pregunta antes, en su renglón (${JSON.stringify(pregunta)})`,
  );
  await diseno('Tu cuenta, quitar un celular');
  await foto('celular-quitar-seguro');
  await clicEn('.celulares-lista .pregunta-quita .peligro');
  await hasta(
    `${dice('Listo: ese celular ya no tiene acceso')} && !${dice('Quitar este celular')}`,
  );
  const { botones, texto } = await leer(marco);
  marco.dice(
    texto.includes('Listo: ese celular ya no tiene acceso') &&
      !botones.includes('Quitar este celular'),
    `quitado: lo dice, y ya no se puede quitar otra vez (${botones})`,
  );
}

async function cambiarLaLlave(marco: Marco): Promise<void> {
  const { clicEn, hasta, diseno, foto } = marco;
  await clicEn('.celular-llave');
  const pregunta = (await marco.lee('.celular-pie .pregunta-quita'))?.texto;
  marco.dice(
    pregunta?.startsWith('¿Cambiar la llave de las copias?') &&
      pregunta.includes('se tienen que emparejar otra vez'),
    `cambiar la llave pregunta antes, con lo que pasa (${pregunta})`,
  );
  await foto('celular-llave-seguro');
  await clicEn('.celular-pie .pregunta-quita .peligro');
  await hasta(`${dice('Listo: la llave cambió')} && ${dice('se cambió la llave de las copias')}`);
  const { texto } = await leer(marco);
  marco.dice(
    texto.includes('Listo: la llave cambió') && texto.includes('se cambió la llave de las copias'),
    'la llave cambió: los que entraban ya no entran, y dicen que fue por eso',
  );
  await diseno('Tu cuenta, la llave cambiada');
  await foto('celular-llave');
}

export const celular = recorrido({ nombre: 'celular' }, async marco => {
  const { controles, diseno, foto, parte, pon } = marco;
  pon(losCelulares, { celulares: null });
  await enSuParte(
    marco,
    'Tu celular',
    'Con acceso',
    async () => {
      const { botones, titulos } = await leer(marco);
      marco.dice(
        botones[0] === 'Usar desde mi celular' &&
          titulos === 'Tus celulares,Los celulares del despacho' &&
          ['Quitar este celular', 'Cambiar la llave de las copias'].every(uno =>
            botones.includes(uno),
          ),
        `los tuyos y los del despacho, con qué quitarles el acceso (${titulos}; ${botones})`,
      );
      await diseno('Tu cuenta, tu celular');
      await controles('Tu cuenta, tu celular');
      await foto('celular-cuenta');
      await parte('el código', () => elCodigo(marco));
      await parte('quitarlo', () => quitar(marco));
      await parte('la llave', () => cambiarLaLlave(marco));
    },
    'copia',
  );
});
