// «La copia para el socio», en «Tu cuenta»: prenderla para el despacho, dejar de mandar la de una auditoría, con quién
// administra la cuenta el titular, y cómo la ve quien no la administra.

import { type Marco, recorrido } from '../../../photo/marco.ts';
import { enSuParte } from '../../../photo/parte_cuenta.ts';
import { foto as deLaNube } from '../../cimientos/nube/principal/ejemplo.ts';

const COPIA = 'La copia para el socio';
const LO_DECIDEN = 'Lo deciden el titular, el socio o el encargado.';
const LA_APAGAN = '.copia-mia .pregunta-quita';

/** Cómo está la parte: su interruptor, lo que pregunta y los de cada auditoría de esta compu. */
const leerla = ({ js }: Marco) =>
  js(titulo => {
    const parte = [...document.querySelectorAll('#cuenta-cuerpo .parte-hoja')].find(
      una => una.querySelector('h3')?.textContent === titulo,
    )!;
    const casilla = parte.querySelector<HTMLInputElement>('.copia-interruptor input')!;
    const seguro = parte.querySelector('.copia-seguro')!;
    return {
      texto: parte.textContent!,
      prendido: casilla.checked,
      puede: !casilla.disabled,
      plegado: parte.querySelector('details')?.open === false,
      seguro: seguro.textContent!,
      botones: [...seguro.querySelectorAll('button')].map(uno => uno.textContent).join(),
      mias: [...parte.querySelectorAll('.copia-mias label')].map(
        una => [una.textContent, una.querySelector('input')!.checked] as const,
      ),
    };
  }, COPIA);

async function prenderla(marco: Marco): Promise<void> {
  const { clicEn, hasta, dice, foto, diseno, aire, controles } = marco;
  const apagada = await leerla(marco);
  dice(
    !apagada.prendido &&
      apagada.puede &&
      apagada.plegado &&
      apagada.texto.includes('Apagada: ninguna compu manda su copia'),
    `Tu cuenta: «Que se vean desde otras compus», apagada al empezar, con lo que se guarda en su «¿Cómo funciona?» (${apagada.texto.slice(0, 160)})`,
  );
  await diseno('Tu cuenta, la copia para el socio');
  await controles('Tu cuenta, la copia para el socio');
  await foto('cuenta-copia');

  await clicEn('.copia-interruptor input');
  const pregunta = await leerla(marco);
  dice(
    !pregunta.prendido &&
      pregunta.seguro.includes('¿Prenderla?') &&
      pregunta.seguro.includes('copia de sus auditorías') &&
      pregunta.botones === 'Cancelar,Prenderla',
    `prenderla pregunta antes, con lo que se guarda en la nube: «Prenderla» o «Cancelar» (${pregunta.botones})`,
  );
  await aire('Tu cuenta, prender la copia');
  await foto('cuenta-copia-seguro');

  await clicEn('.copia-seguro .boton-acento');
  await hasta(`document.querySelector('.copia-interruptor input').checked`);
  const prendida = await leerla(marco);
  dice(
    prendida.prendido &&
      prendida.texto.includes('Prendida: las compus mandan su copia, cifrada') &&
      prendida.texto.includes('Listo: la copia está prendida') &&
      prendida.mias.length > 0 &&
      prendida.mias.every(([, manda]) => manda),
    `prendida: lo dice, y cada auditoría de esta compu con su interruptor (${JSON.stringify(prendida.mias)})`,
  );
  dice(
    await marco.js(`!document.querySelector('.celular-usar').disabled`),
    'y el celular se puede emparejar sin abrir otra vez la hoja',
  );
  await foto('cuenta-copia-prendida');

  await clicEn('.copia-mia input');
  await hasta(`document.querySelector('${LA_APAGAN}')`);
  const una = (await marco.lee(LA_APAGAN))?.texto;
  dice(una?.includes('deje de mandar su copia?'), `apagar la de una pregunta antes (${una})`);
  await foto('cuenta-copia-una');
  await clicEn(`${LA_APAGAN} .boton-texto`);
}

/** El titular le da a cada persona administrar con él la cuenta. */
async function administran({ js, dice, hasta, foto, diseno }: Marco): Promise<void> {
  await hasta(`document.querySelector('#cuenta-cuerpo .persona-administra')`);
  const personas = await js(() => {
    const casillas = document.querySelectorAll<HTMLInputElement>(
      '#cuenta-cuerpo .persona-administra input',
    );
    const cerrada = '.fila-cabeza[aria-expanded="false"]';
    for (const una of casillas)
      una.closest('.persona-fila')!.querySelector<HTMLElement>(cerrada)?.click();
    casillas[0]?.closest('.persona-fila')?.scrollIntoView({ block: 'start' });
    return [...casillas].map(una => [
      una.closest('.persona-fila')!.querySelector('strong')!.textContent,
      una.checked,
    ]);
  });
  const dichas = JSON.stringify(personas);
  dice(
    dichas === '[["Ana Solís",false],["Julián Ortega",true]]',
    `en «Personas del despacho», el titular le da a cada persona administrar con él la cuenta del despacho (${dichas})`,
  );
  await diseno('Tu cuenta, quién administra la cuenta del despacho');
  await foto('cuenta-administra');
}

export const copiaDelSocio = recorrido(
  { nombre: 'copia-del-socio', etiqueta: 'copia' },
  async marco => {
    const { js, dice, foto, pon, parte } = marco;
    pon(deLaNube, { copia: false });
    await parte('prenderla', () =>
      enSuParte(marco, COPIA, 'Apagada: ninguna', async () => {
        await prenderla(marco);
        await administran(marco);
      }),
    );

    pon(deLaNube, { copia: null });
    const laSocia = async () => {
      const { puede, prendido, texto } = await leerla(marco);
      const partes = await js(() =>
        [...document.querySelectorAll('#cuenta-cuerpo .parte-hoja h3')].map(
          una => una.textContent!,
        ),
      );
      dice(
        puede &&
          prendido &&
          !texto.includes('Lo deciden el titular, el socio o el encargado') &&
          !partes.includes('Personas del despacho'),
        `a la socia que no administra: ya prendida alguna vez, la puede cambiar, sin lo de administrar (${partes.join(', ')})`,
      );
      await foto('cuenta-copia-socia');
    };
    await parte('la socia', () => enSuParte(marco, COPIA, 'Prendida: las', laSocia, 'socio'));
    const elAuxiliar = async () => {
      const { prendido, puede, texto } = await leerla(marco);
      const suyas = await js(() =>
        [...document.querySelectorAll<HTMLLabelElement>('.copia-mias label')].map(
          una => [una.title, una.querySelector('input')!.disabled] as const,
        ),
      );
      dice(
        prendido && !puede && texto.split(LO_DECIDEN).length === 2,
        `el auxiliar la ve prendida, sin poder cambiarla; quién lo decide se dice una vez (${texto.slice(0, 240)})`,
      );
      dice(
        suyas.length > 0 && suyas.every(([razon, apagado]) => razon && apagado),
        `cada interruptor que no le toca dice quién lo decide (${suyas[0]})`,
      );
      const cuenta = await js<string>(`document.querySelector('#cuenta-cuerpo').innerText`);
      const papel = /Tu papel en el despacho[^.]*/.exec(cuenta)?.[0] ?? '';
      dice(/auxiliar/i.test(papel), `y su papel, con su nombre (${papel})`);
      await foto('cuenta-copia-auxiliar');
    };
    await parte('el auxiliar', () =>
      enSuParte(marco, COPIA, 'Lo deciden el titular', elAuxiliar, 'auxiliar'),
    );
  },
);
