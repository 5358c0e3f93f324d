// Cambiar de cuenta de Claude desde «Tu cuenta»: nada se corta a la mitad, y se acaba donde se entra con la otra.

import { type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaFila } from '../../fila/turnos/principal/ejemplo.ts';
import { foto as deClaude } from './principal/ejemplo.ts';

const TRABAJAN = { asistente: true, corridas: [{ papel: 'Revisión de bancos' }] };

/** La parte «Tu cuenta de Claude», a la mitad de la hoja, cuando ya dice eso. */
async function leer({ js, hasta }: Marco, dice: string) {
  const PARTE = `[...document.querySelectorAll('#cuenta-cuerpo > .parte-hoja')]
    .find(una => una.querySelector('h3').textContent === 'Tu cuenta de Claude')`;
  await hasta(`(${PARTE})?.textContent.includes(${JSON.stringify(dice)})`);
  await js(`(${PARTE}).scrollIntoView({ block: 'center' })`);
  return js(() => {
    const parte = [...document.querySelectorAll('#cuenta-cuerpo > .parte-hoja')].find(
      una => una.querySelector('h3')!.textContent === 'Tu cuenta de Claude',
    )!;
    const cuerpo = parte.querySelector('.parte-cuerpo')!;
    return {
      nota: cuerpo.querySelector('p')!.textContent!,
      pregunta: cuerpo.querySelector('.pregunta-quita-titulo')?.textContent ?? null,
      espera: cuerpo.querySelector('p.nota')?.textContent ?? '',
      plegada: cuerpo.querySelector('details')?.open === false,
      botones: [...cuerpo.querySelectorAll('button')].map(uno => uno.textContent),
      texto: cuerpo.textContent!,
    };
  });
}

const ACEPTAR = '#cuenta-cuerpo .pregunta-quita .boton-acento';
const CANCELAR = '#cuenta-cuerpo .pregunta-quita .boton-texto';

export const cambiarCuenta = recorrido(
  { nombre: 'cambiar-cuenta', etiqueta: 'cambiar-cuenta' },
  async marco => {
    const { pon, dice, clicEn, hasta, lee, revisa, diseno, foto } = marco;
    const cambiar = () => clicEn('#claude-cambiar');
    const pastilla = async () => (await lee('#aviso-cuenta'))?.seVe;
    pon(deLaFila, { familia: 'max', elegido: null });
    pon(deClaude, { familia: 'max', estado: null, privacidad: {}, trabaja: {}, espera: false });

    await clicEn('#cuenta-boton');
    const suya = await leer(marco, 'Cambiar de cuenta');
    dice(
      suya.nota === 'Conectada con tu cuenta de Claude, plan Max o Ultra.' &&
        suya.botones[0] === 'Cambiar de cuenta',
      `con qué cuenta trabaja, y cómo cambiarla (${suya.nota})`,
    );
    await foto('cuenta-claude');

    await cambiar();
    const seguro = await leer(marco, '¿Cambiar de cuenta?');
    dice(
      seguro.pregunta === '¿Cambiar de cuenta?' &&
        seguro.botones.join() === 'Cancelar,Salir y entrar con otra' &&
        !/\bnull\b|undefined/.test(seguro.texto),
      `sin nada trabajando, sólo se confirma (${seguro.botones})`,
    );
    await diseno('Tu cuenta, cambiar de cuenta');
    await foto('cuenta-claude-seguro');
    await clicEn(CANCELAR);

    pon(deClaude, { trabaja: TRABAJAN });
    await cambiar();
    const trabaja = await leer(marco, 'Varemo está trabajando');
    dice(
      trabaja.pregunta === 'Varemo está trabajando' &&
        trabaja.botones.join() === 'Cancelar,Detener y cambiar,Esperar a que termine' &&
        trabaja.plegada,
      `con algo trabajando se ofrece esperar o detenerlo, nunca cortarlo (${trabaja.botones})`,
    );
    await revisa('Tu cuenta, cambiar de cuenta con algo trabajando');
    await foto('cuenta-claude-trabaja');

    await clicEn(ACEPTAR);
    const espera = await leer(marco, 'Cambias de cuenta en cuanto');
    dice(
      espera.espera.startsWith(
        'Cambias de cuenta en cuanto terminen el asistente y “Revisión de bancos”',
      ) &&
        espera.botones.filter(uno => uno !== 'Abrir Privacidad').join() === 'No esperar' &&
        (await pastilla()),
      `al esperar dice a quién, arriba también, y se puede dejar de esperar (${espera.espera})`,
    );
    await foto('cuenta-claude-esperando');

    // Con la persona arrepentida y ya sin nada trabajando, sale de una vez.
    await clicEn('#claude-no-esperar');
    await revisa('Tu cuenta, ya no esperar');
    await foto('cuenta-claude-no-esperar');
    await clicEn(ACEPTAR);
    await leer(marco, 'Cambiar de cuenta');
    dice(!(await pastilla()), '«No esperar» quita la pastilla de arriba');
    pon(deClaude, { trabaja: {} });
    await cambiar();
    await leer(marco, 'Salir y entrar con otra');
    await clicEn(ACEPTAR);
    await hasta("document.querySelector('#vista-conexion').checkVisibility()");
    const titulo = (await lee('#vista-conexion-titulo'))?.texto;
    const entra = await lee('#vista-conexion');
    dice(
      titulo === 'Entra con tu otra cuenta' &&
        entra?.texto.includes('lo que ya hiciste se queda') &&
        !(await lee('#cuenta'))?.seVe &&
        !(await pastilla()),
      `y al salir se entra con la otra (${titulo})`,
    );
    await foto('cuenta-claude-entrar');
  },
);
