// «Primeros pasos», de no tener nada a estar listo, y el renglón de arriba de quien los deja para después.

import { conSuAviso, loQueSeAbrio } from '../../../photo/ayuda.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as deLaGuia, type MOMENTOS } from './principal/ejemplo.ts';

/**
 * Same comma-joined form as `ids` in `leer`, so one comparison proves which steps are there, their
 * order and that no other has slipped in.
 */
const PASOS = 'cuenta,despacho,avisos,prueba,carpetas';

/**
 * One step card as read from the painted page. `nota` has its runs of whitespace collapsed, and
 * `apagados` holds the labels of those `botones` that are disabled, whether by `aria-disabled` or
 * by the real attribute.
 */
interface PasoVisto {
  id: string;
  actual: boolean;
  hecho: boolean;
  nota: string;
  botones: string[];
  apagados: string[];
  /** Sus botones, debajo de lo que dice, que no pasa de tres renglones. */
  acomodado: boolean;
}

/** Abre los primeros pasos en ese momento, y lee lo que se ve cuando ya se pintó. */
async function en(marco: Marco, momento: keyof typeof MOMENTOS, actual: string | null) {
  const { js, hasta } = marco;
  // The moment is set on the shared example before the guide is shown. Passing through 'asistente'
  // makes the guide be entered again even when the previous call left it on screen.
  deLaGuia.momento = momento;
  await js("mostrar('asistente'), mostrar('guia')");
  // With `actual`, waits until that step is the current one; with null no step is expected to be
  // current, so the closing button is the signal. Two moments in a row with the same `actual`
  // could be satisfied by the earlier paint, so keep neighbours different.
  await hasta(
    actual
      ? `document.querySelector('.paso-guia.actual')?.dataset.paso === '${actual}'`
      : `document.querySelector('#guia-empezar').checkVisibility()`,
  );
  return leer(marco);
}

async function leer({ js }: Marco) {
  const visto = await js(() => {
    const limpio = (uno: Element | null) => (uno?.textContent ?? '').replace(/\s+/g, ' ').trim();
    // Throws if the element is not in the page at all, whereas `limpio` turns a missing one into
    // an empty string.
    const seVe = (cual: string) => document.querySelector(cual)!.checkVisibility();
    return {
      titulo: limpio(document.querySelector('#vista-guia-titulo')),
      despues: seVe('#guia-despues') || seVe('#guia-despues-abajo'),
      empezar: seVe('#guia-empezar'),
      pasos: [...document.querySelectorAll<HTMLElement>('.paso-guia')].map((uno): PasoVisto => {
        const botones = [...uno.querySelectorAll('.paso-accion button')];
        const nota = uno.querySelector<HTMLElement>('.nota');
        // Height of one line of the note, used to count its lines: with a 20px line, a 60px note
        // gives 3 and passes, an 80px one gives 4 and does not. Without a note this is null and
        // the line check is skipped.
        const alto = nota && Number.parseFloat(getComputedStyle(nota).lineHeight);
        // Bottom edge of the note. A button has to start no higher than one pixel above it, which
        // leaves room for fractional layout positions; with no note the edge counts as 0.
        const abajo = nota?.getBoundingClientRect().bottom ?? 0;
        return {
          id: uno.dataset.paso!,
          actual: uno.matches('.actual'),
          hecho: uno.matches('.hecho'),
          nota: limpio(uno.querySelector('.nota')),
          botones: botones.map(limpio),
          apagados: botones.filter(b => b.matches('[aria-disabled="true"], :disabled')).map(limpio),
          acomodado:
            botones.every(b => b.getBoundingClientRect().top >= abajo - 1) &&
            (!alto || Math.round(nota.offsetHeight / alto) <= 3),
        };
      }),
    };
  });
  // An id that is not on the page gives an empty object, so checks read undefined and fail with
  // their message instead of throwing. A negated check such as `!botones?.includes(...)` would
  // pass on that undefined, so pair it with a positive one.
  const paso = (id: string): Partial<PasoVisto> => visto.pasos.find(uno => uno.id === id) ?? {};
  const lista = visto.pasos.map(({ id, botones }) => `${id} [${botones.join(', ')}]`).join(' · ');
  return { ...visto, paso, ids: visto.pasos.map(({ id }) => id).join(), lista };
}

export const guia = recorrido({ nombre: 'guia', sinAuditoria: true }, async marco => {
  const { js, pon, dice, clicEn, hasta, lee, revisa, foto } = marco;
  // Lo que la escena le cambia al ejemplo se queda en ella.
  pon(deLaGuia, { momento: null, marcas: {} });

  // A reading is a snapshot: what later clicks change does not show in it, and has to be read
  // again.
  const inicio = await en(marco, 'inicio', 'cuenta');
  dice(
    inicio.titulo === 'Primeros pasos' &&
      inicio.ids === PASOS &&
      inicio.paso('cuenta').botones?.[0] === 'Conectar' &&
      inicio.pasos.every(({ botones }) => botones.includes('Saltar')) &&
      inicio.despues,
    `la primera vez, los cinco pasos en su orden, cada uno con su «Saltar», y «Terminar después» (${inicio.lista})`,
  );
  // The joined list must equal this one label, so it also proves that the step's «Saltar» stays
  // enabled.
  dice(
    inicio.paso('prueba').apagados?.join() === 'Hacer la prueba',
    `el papel de prueba espera a la cuenta de Claude (apagados: ${inicio.paso('prueba').apagados})`,
  );
  const despues = await js(() => {
    const [titulo, arriba, abajo, paso] = [
      '#vista-guia-titulo',
      '#guia-despues',
      '#guia-despues-abajo',
      '.paso-guia',
    ].map(cual => document.querySelector(cual)!);
    // Boxes in the order title, upper button, lower button, first step card. `desnivel` compares
    // vertical centres: a title at top 10 and height 40 has its centre at 30, a button at top 16
    // and height 30 has it at 31, so the result is 1, within the 2 allowed.
    const [t, a, b, p] = [titulo, arriba, abajo, paso].map(uno => uno!.getBoundingClientRect());
    return {
      desnivel: Math.abs(t!.top + t!.height / 2 - a!.top - a!.height / 2),
      aUnLado: a!.left > t!.right && a!.height > 0 && a!.bottom <= p!.top,
      abajo: b!.height > 0 && b!.top > p!.bottom,
      iguales: arriba!.textContent === abajo!.textContent && arriba!.className === abajo!.className,
    };
  });
  dice(
    despues.desnivel <= 2 && despues.aUnLado && despues.abajo && despues.iguales,
    `«Terminar después» está junto al título y, otra vez, al final (${JSON.stringify(despues)})`,
  );
  // Keeps the ids of the badly laid out steps, not just a yes or no, so the message can name them.
  const mal = inicio.pasos.filter(({ acomodado }) => !acomodado).map(({ id }) => id);
  dice(
    mal.length === 0,
    `cada uno con sus botones debajo de lo que dice, en tres renglones a lo más (no: ${mal.join() || 'ninguno'})`,
  );
  // The suffix goes into both the check's name and the photo's, which keeps the runs of this
  // callback apart.
  await enLasDos(marco, async sufijo => {
    await revisa(`el primer arranque${sufijo}`);
    await foto(`guia-inicio${sufijo}`);
  });

  const enWindows = await en(marco, 'windows', 'linux');
  // Taken by position on purpose: preparing the computer has to be the first card and the account
  // the second.
  const [linux, cuenta] = enWindows.pasos;
  // Equality on the joined buttons is what proves there is no «Saltar» in this step; `includes`
  // would let one through.
  dice(
    linux?.id === 'linux' &&
      linux.actual &&
      linux.nota.includes('copias de las auditorías') &&
      linux.botones.join() === 'Preparar' &&
      cuenta?.apagados.join() === 'Conectar',
    `en Windows primero se prepara la compu, sin saltarlo, y la cuenta la espera (${enWindows.lista})`,
  );
  await foto('guia-windows');

  const despacho = await en(marco, 'despacho', 'despacho');
  // The invitation field's placeholder and the label of the accent button are not part of
  // `PasoVisto`, so they are read separately while this step is the current one.
  const suyo = await js(() => {
    const paso = document.querySelector('[data-paso="despacho"]')!;
    return {
      pista: paso.querySelector('input')?.placeholder ?? '',
      conecta: paso.querySelector('.boton-acento')?.textContent,
    };
  });
  dice(
    suyo.pista.includes('invitación') && suyo.conecta === 'Conectar',
    `su despacho se conecta con la invitación (${JSON.stringify(suyo)})`,
  );
  await conSuAviso(marco, '[data-paso="despacho"]', 'al conectar el despacho');
  // This result is dropped; the one that counts is read after the click below, so that it speaks
  // of that click.
  loQueSeAbrio();
  await clicEn('[data-paso="despacho"] .aviso-privacidad .boton-texto');
  const abierto = loQueSeAbrio();
  dice(abierto === 'aviso', `«Ver el aviso completo» lo abre (${abierto})`);
  // Still uses the reading made when this moment was opened, before the privacy notice was
  // clicked.
  dice(
    despacho.paso('cuenta').hecho && despacho.paso('cuenta').nota?.includes('plan Max'),
    `la cuenta ya conectada dice su plan (${despacho.paso('cuenta').nota})`,
  );
  await enLasDos(marco, async sufijo => {
    await revisa(`el primer arranque, con la invitación${sufijo}`);
    await foto(`j-aviso-guia${sufijo}`);
  });

  const avisos = (await en(marco, 'avisos', 'avisos')).paso('avisos');
  dice(
    avisos.nota?.includes(
      'cuando un papel termina, cuando el asistente te pregunta algo o si algo falla',
    ) && avisos.botones?.[0] === 'Permitir los avisos',
    `que Varemo te avise, y de qué (${avisos.nota})`,
  );
  await revisa('el primer arranque, los avisos');
  await foto('q3-guia-avisos');
  await clicEn('[data-paso="avisos"] .boton-acento');
  // The click has to turn the step into a done one without setting another moment. The card is
  // then read again, because `avisos` holds its text from before the click.
  await hasta(`document.querySelector('[data-paso="avisos"]').matches('.hecho')`);
  const permitidos = await lee('[data-paso="avisos"]');
  dice(
    permitidos?.texto.includes('escoge “Permitir”'),
    `pedidos, el paso queda hecho y dice qué escoger (${permitidos?.texto})`,
  );
  await foto('q3-guia-avisos-pedido');

  const copia = (await en(marco, 'copia', 'copia')).paso('copia');
  dice(
    copia.nota?.includes('Se prende una vez, en Tu cuenta') &&
      copia.botones?.join() === 'Ver la copia,Saltar',
    `a quien administra la cuenta le toca además la copia para el socio (${copia.nota}; ${copia.botones})`,
  );
  await revisa('el primer arranque, la copia para el socio');
  await foto('r-guia-copia');
  await clicEn('[data-paso="copia"] .boton-acento');
  // Evaluated in the page on each try. Until the sheet and its part exist `caja` is undefined and
  // the wait goes on; after that the top of the part must lie in the upper half of the window, for
  // example between 0 and 399 when it is 800 high.
  const aLaVista = `(caja => caja && caja.top >= 0 && caja.top < innerHeight / 2)(
    document.querySelector('#cuenta .copia-mia')?.closest('.parte-hoja').getBoundingClientRect())`;
  dice(await hasta(aLaVista), '«Ver la copia» abre Tu cuenta en esa parte');
  // Closes the account sheet before the next moment is opened and photographed.
  await clicEn('#cuenta .hoja-cabeza [aria-label="Cerrar"]');

  // The step is still the current one while it runs; what changes is its note and that «Saltar»
  // goes away.
  const corriendo = (await en(marco, 'corriendo', 'prueba')).paso('prueba');
  dice(
    corriendo.nota?.includes('Haciendo el papel de prueba') &&
      !corriendo.botones?.includes('Saltar'),
    `mientras se hace el papel de prueba lo dice, y ya no se salta (${corriendo.nota})`,
  );
  await foto('guia-prueba-corriendo');

  const carpetas = await en(marco, 'carpetas', 'carpetas');
  // Both cards come from the same reading: the finished test and the step that follows it must be
  // right at the same time.
  const prueba = carpetas.paso('prueba');
  dice(
    prueba.hecho &&
      prueba.nota?.includes('Varemo funciona en esta compu') &&
      prueba.botones?.includes('Ver el papel') &&
      carpetas.paso('carpetas').botones?.[0] === 'Dar de alta',
    `al acabar dice que funciona y deja ver el papel; sigue la primera auditoría (${carpetas.lista})`,
  );
  // The explanation sits in a `details` element, so it is unfolded before its text is read.
  await clicEn('[data-paso="carpetas"] summary');
  const porque = (await lee('[data-paso="carpetas"] details'))?.texto;
  dice(
    ['¿Por qué desde OneDrive?', 'misma carpeta del equipo', 'disco de tu compu'].every(frase =>
      porque?.includes(frase),
    ),
    `«¿Por qué desde OneDrive?» lo explica (${porque?.slice(0, 60)}…)`,
  );
  await enLasDos(marco, async sufijo => {
    // Scrolled inside the callback, so that the card is centred again for each photo and not just
    // for the first.
    await js(() =>
      document.querySelector('[data-paso="carpetas"]')!.scrollIntoView({ block: 'center' }),
    );
    await revisa(`el primer arranque, la primera auditoría${sufijo}`);
    await foto(`guia-carpetas${sufijo}`);
  });

  const lista = await en(marco, 'listo', null);
  dice(
    lista.titulo === 'Varemo está listo' &&
      lista.empezar &&
      !lista.despues &&
      lista.pasos.every(({ hecho }) => hecho),
    `con todo hecho, «Empezar a trabajar» y ya nada que dejar para después (${lista.titulo})`,
  );
  await foto('guia-lista');

  // Goes back to a moment where just the account is done, now with the mark for leaving the steps
  // for later. That one finished step out of five is the «1 de 5» expected below.
  pon(deLaGuia, { momento: 'despacho', marcas: { despues: true } });
  // Asks for the guide's state again and hands it to `ponerGuia` from the panel, since the example
  // was changed directly and the row has to be painted from the new values.
  await js("mostrar('asistente'), varemo.guia().then(ponerGuia)");
  await hasta(`document.querySelector('#aviso-guia').checkVisibility()`);
  const aviso = await lee('#aviso-guia-texto');
  dice(
    aviso?.seVe && aviso.texto === 'Primeros pasos · 1 de 5',
    `quien los deja para después los tiene arriba, con cuántos lleva (${aviso?.texto})`,
  );
  await foto('guia-aviso');
});
