// A la persona le quitaron el acceso a su despacho: el panel y el chat lo dicen, y la caja de escribir se apaga.
import { enLasDos, recorrido } from '../../../photo/marco.ts';

const PORQUE =
  'Quien administra la cuenta de tu despacho te quitó el acceso el 28 de octubre. Si fue un error, pídele una invitación nueva.';

export const acceso = recorrido({ nombre: 'acceso', etiqueta: 'ak' }, async marco => {
  const { js, dice, foto, lee, panel, revisa } = marco;
  const letrero = () =>
    js(() => document.querySelector<HTMLTextAreaElement>('#entrada-chat')!.placeholder);
  await panel({ preguntas: [] });
  await js(uno => window.pintarSinAcceso(uno), { sinAcceso: true as const, error: PORQUE });
  // Como al abrir: su asistente ya no entra.
  await js("reiniciarChat(), mostrar('asistente')");
  await marco.hasta(`document.querySelector('#saludo').textContent.startsWith('Ya no tienes')`);
  await enLasDos(marco, async sufijo => {
    const aviso = await lee('#aviso-sin-acceso');
    const arriba = await js(() => {
      const lado = (cual: string) => document.querySelector(cual)!.getBoundingClientRect();
      return lado('#aviso-sin-acceso').bottom <= lado('#te-espera').top + 1;
    });
    dice(
      aviso?.seVe &&
        aviso.texto.startsWith('Ya no tienes acceso a Varemo') &&
        aviso.texto.includes(PORQUE) &&
        arriba,
      `“Ya no tienes acceso a Varemo”, con por qué y arriba de “Lo que espera de ti”: detiene el trabajo${sufijo} (${aviso?.botones})`,
    );
    const pide = await js(() =>
      [...document.querySelectorAll('#te-espera [data-pide], #nueva-auditoria')].every(
        uno => uno.ariaDisabled === 'true',
      ),
    );
    dice(pide, `lo que pide trabajo se apaga${sufijo}`);
    const revisar = await lee('#te-espera-filas [data-clave="revisar"]');
    dice(revisar === null, `y no dice que le toca aprobar papeles${sufijo} (${revisar?.texto})`);
    const saludo = await lee('#saludo');
    dice(
      saludo?.texto.startsWith('Ya no tienes acceso a Varemo') &&
        !saludo.texto.includes('falta una cosa') &&
        saludo.botones.length === 0,
      `sin acceso, el chat dice eso primero, no “falta una cosa”${sufijo} (${saludo?.texto})`,
    );
    const caja = await js(() => {
      const suya = document.querySelector<HTMLTextAreaElement>('#entrada-chat')!;
      return {
        apagada: suya.disabled && document.querySelector<HTMLButtonElement>('#enviar')!.disabled,
        seParte: getComputedStyle(suya, '::placeholder').whiteSpace === 'pre-wrap',
        alto: suya.clientHeight,
        renglon: Math.round(Number.parseFloat(getComputedStyle(suya).lineHeight)),
      };
    });
    const dicho = await letrero();
    dice(
      caja.apagada && dicho === 'Vuelve a entrar con tu invitación para escribir',
      `la caja, apagada, dice por qué${sufijo}: “${dicho}”`,
    );
    dice(
      caja.seParte && caja.alto > 1.8 * caja.renglon,
      `y se parte en los renglones que haga falta, sin cortarse${sufijo} (${caja.alto} px de alto; su renglón, ${caja.renglon})`,
    );
    await revisa(`Sin acceso, el panel y el chat${sufijo}`);
    await foto(`ak-sin-acceso-chat${sufijo}`);
  });
  await js(() => {
    window.pintarSinAcceso({});
    window.habilitar(true);
  });
  await marco.hasta(`!document.querySelector('#entrada-chat').placeholder.includes('invitación')`);
  const despues = await letrero();
  dice(
    !despues.includes('invitación'),
    `al regresarle el acceso, la caja vuelve a lo de siempre (“${despues}”)`,
  );
});
