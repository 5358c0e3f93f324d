// Lo que le falta a una compu, en la pantalla que sale al abrir y en su aviso de arriba.

import { crearDice, enHoja, hasta, pantalla } from '../../../photo/escena.ts';
import { enLasDos, type Marco, recorrido } from '../../../photo/marco.ts';
import { foto as portapapeles } from '../../asistente/chat/principal/ejemplo.ts';
import { foto as delDisco } from '../disco/principal/ejemplo.ts';
import { foto as deLinux } from '../linux/principal/ejemplo.ts';
import { MAC, revisada, WINDOWS } from './comun/ejemplo.ts';
import { LIGAS } from './comun/ligas.ts';
import { GB, type LoMedido } from './comun/revisar.ts';
import type { ComputerCheck } from './comun/revision.ts';

/** Lo que dice «¿Mi compu sirve?». */
const leer = ({ js }: Marco) =>
  js(() => {
    // Hidden text counts as empty, so a check such as mac.virtualizacion === '' holds when the
    // block is in the page but not shown. Runs of whitespace become one space, which lets the
    // checks compare whole sentences. An id missing from the page throws here.
    const texto = (cual: string) => {
      const uno = document.querySelector<HTMLElement>(cual)!;
      return uno.checkVisibility() ? uno.textContent!.replace(/\s+/g, ' ').trim() : '';
    };
    // Direct children alone, so a list nested inside a row is not counted as another row.
    const filas = [...document.querySelectorAll('#compu-faltas > li')];
    // The rows keep their raw textContent, hidden parts included, while the other fields go
    // through texto. A row without a heading gives '' in titulos, which keeps both arrays the same
    // length.
    return {
      titulo: texto('#vista-compu-titulo'),
      filas: filas.map(una => una.textContent!),
      titulos: filas.map(una => una.querySelector('h2, h3, strong, b')?.textContent ?? ''),
      virtualizacion: texto('#compu-virtualizacion'),
      marca: texto('#compu-marca'),
      mensaje: texto('#compu-mensaje'),
      revisar: texto('#compu-revisar'),
      seguir: texto('#compu-seguir'),
    };
  });

/**
 * Goes through the screen twice in the same window, first with the Mac and then with the Windows
 * computer; ver replaces the check on display without reloading.
 */
async function pantallas(marco: Marco): Promise<void> {
  // This hasta hides the imported one, which wants js as its first argument; the one from marco
  // takes just the condition.
  const { js, dice, clicEn, hasta } = marco;
  const ver = (medido: LoMedido) =>
    js(suya => window.mostrarCompu(suya), revisada(medido)).then(() => leer(marco));
  // Looks for fragments, so wording around them can change without breaking the scene.
  const trae = (texto: string, ...partes: string[]) => partes.every(una => texto.includes(una));

  // MAC lacks nothing, so the two overridden values account for the two rows: memory first, then
  // disk space. The advice to restart comes from its 12 days without one.
  const mac = await ver({ ...MAC, memoria: 4 * GB, libre: 2.4 * GB });
  dice(
    mac.titulo === 'A tu compu le faltan algunas cosas' &&
      mac.filas.length === 2 &&
      trae(mac.filas[0]!, '4 GB de memoria', '8 GB como mínimo', '⌘Q') &&
      trae(mac.filas[0]!, 'Reinicia la compu: lleva 12 días sin reiniciarse') &&
      trae(mac.filas[1]!, '2.4 GB libres', 'Configuración del Sistema', 'Vacía la Papelera') &&
      mac.virtualizacion === '' &&
      mac.revisar === 'Revisar otra vez' &&
      mac.seguir === 'Seguir de todos modos',
    `en una Mac con poca memoria y poco espacio, lo que falta y cómo se arregla: ${mac.titulos.join('; ')}`,
  );
  await enLasDos(marco, sufijo =>
    pantalla(marco, 'compu-faltas', 'Te quedan 2.4 GB libres en el disco', sufijo),
  );
  // revisada sets avisado to false, and with that the button goes on to the welcome screen. With
  // avisado true the same button reads «Volver» and returns to the panel, as suAviso checks.
  await clicEn('#compu-seguir');
  dice(await hasta("vistaActual === 'bienvenida'"), '«Seguir de todos modos» deja entrar');

  // WINDOWS keeps the 16 GB of memory and 120 GB free of MAC, so the switched-off virtualization
  // is its one fault. Comparing the joined titles with a single title also proves that no second
  // row came out.
  const win = await ver(WINDOWS);
  dice(
    win.titulos.join() === 'La virtualización está apagada' &&
      trae(win.virtualizacion, 'Administrador de tareas', 'Rendimiento › CPU', 'Habilitado'),
    `en Windows con la virtualización apagada, cómo comprobarlo (${win.titulos.join()})`,
  );
  dice(
    trae(win.virtualizacion, 'Inicio avanzado', 'Configuración de firmware UEFI', 'VT-x', 'SVM'),
    'cómo se prende, en Intel y en AMD',
  );
  // Worked out again here from the same data, because leer brings the text of the link but not its
  // address.
  const { liga } = revisada(WINDOWS).virtualizacion!;
  dice(
    win.marca === 'Las instrucciones de Dell' && LIGAS.includes(liga!),
    `las instrucciones de su marca, de una página que la aplicación sí abre (${win.marca})`,
  );
  // The tuple made by as const is what lets TypeScript accept the spread: its first element fills
  // texto and the others join partes. A plain string[] would not compile there.
  dice(
    trae(
      ...([win.mensaje, 'Dell Inc. Modelo de ejemplo', 'Intel(R) Core(TM) i5 de ejemplo'] as const),
      'WSL2',
      'Rendimiento › CPU',
    ),
    'y el mensaje para quien ve las compus, con cuál es',
  );
  await enLasDos(marco, sufijo =>
    pantalla(marco, 'compu-virtualizacion', 'La virtualización está apagada', sufijo),
  );
  // Emptied before the click, so that the text found afterwards can come from this copy alone.
  marco.pon(portapapeles, { copiado: null });
  await clicEn('#compu-copiar');
  const copiado = await hasta("document.querySelector('#compu-copiar').textContent === 'Copiado'");
  // Read again without leer, which squeezes whitespace: the copy has to match the message exactly,
  // line breaks included.
  const mensaje = await js(() => document.querySelector('#compu-mensaje')!.textContent);
  dice(
    copiado && portapapeles.copiado?.texto === mensaje,
    '«Copiar el mensaje» lo copia entero, y lo dice',
  );
}

/** Una Mac con datos de clientes y el disco sin proteger: lo dice el panel y lo explica la cuenta. */
async function disco(corrida: Marco) {
  // Inside this function dice is its own, made with another label than the one marco carries.
  const { js, clicEn, lee, pon } = corrida;
  const dice = crearDice('w');
  const AVISO = '#aviso-disco';
  /** Como al volver a la ventana. */
  const alVolver = async (dicho: string, guardaDatos: boolean) => {
    // The order matters: first the simulated disk changes, then the focus event makes the page
    // look. dispatchEvent doesn't wait for asynchronous work, so a full varemo.disco() call goes
    // by before the notice is read.
    pon(delDisco, { dice: dicho, guardaDatos });
    await js(() => dispatchEvent(new Event('focus')));
    await js('varemo.disco()');
    return lee(AVISO);
  };
  await js(() => window.mostrar('asistente'));
  // Two separate reasons for silence: an empty reading with client data present, and an
  // unprotected disk without client data. The notice needs both an unprotected disk and something
  // to protect.
  dice(
    !(await alVolver('', true))?.seVe && !(await alVolver('FileVault is Off.', false))?.seVe,
    'sin saber cómo está el disco, o sin nada de los clientes, no se avisa nada',
  );
  // The text is compared whole, not by fragments, which proves that the folded notice shows its
  // heading and none of the explanation.
  const plegado = await alVolver('FileVault is Off.', true);
  dice(
    plegado?.seVe &&
      plegado.texto === 'Si se pierde esta compu, se podría leer' &&
      (await js(`document.querySelector('${AVISO} .aviso-cabeza svg') !== null`)),
    `con el disco sin proteger, un aviso plegado (${plegado?.texto})`,
  );
  await clicEn(`${AVISO} .aviso-cabeza`);
  const abierto = await lee(AVISO);
  // Takes the last two buttons, since the heading that folds the notice may count as one too.
  // Their order is part of the check: postponing first, FileVault last.
  dice(
    ['se pierde o te la roban', 'Privacidad y seguridad › FileVault'].every(uno =>
      abierto?.texto.includes(uno),
    ) &&
      abierto?.botones
        .slice(-2)
        .map(([texto]) => texto)
        .join() === 'Recordármelo en un mes,Abrir FileVault',
    `abierto, qué pasa y cómo se protege (${abierto?.texto})`,
  );
  // The counter must be exactly 1, so opening the settings twice with one click would fail, and so
  // would an earlier click on this button in the same run.
  await clicEn(`${AVISO} .boton-acento`);
  dice(delDisco.abiertos === 1, '“Abrir FileVault” abre su configuración');
  await enLasDos(corrida, async sufijo => {
    await js(() => document.querySelector('#aviso-disco')!.scrollIntoView());
    await pantalla(corrida, 'disco', 'Recordármelo en un mes', sufijo);
  });
  await enHoja(corrida, '#cuenta-boton', 'cuenta', async () => {
    await hasta(js, `document.getElementById('cuenta').innerText.includes('Sin proteger')`);
    await js(() => {
      const titulos = [...document.querySelectorAll('#cuenta h3')];
      titulos.find(h => h.textContent === 'Si se pierde esta compu')?.scrollIntoView();
    });
    await pantalla(corrida, 'cuenta-disco', 'Sin proteger');
    // Reads one element of the disk section of the account sheet. The selector travels as an
    // argument, as the check does in ver, because the function runs in the page.
    const suParte = (que: string) =>
      js(cual => {
        const suya = [...document.querySelectorAll('#cuenta .parte-hoja')].find(
          una => una.querySelector('h3')!.textContent === 'Si se pierde esta compu',
        )!;
        // null means that the section has no such element; the protected case below relies on it
        // to prove that the accent button is gone.
        return suya.querySelector(cual)?.textContent ?? null;
      }, que);
    dice(
      (await suParte('.nota'))?.includes('quien la tenga podría leer') &&
        (await suParte('.boton-acento')) === 'Abrir FileVault',
      'en «Tu cuenta», siempre, con su botón',
    );
    // Opens the explanations by hand and then returns to the window with the same disk reading.
    // Had the sheet been painted anew, the fresh elements would come out closed.
    await js(() => {
      for (const uno of document.querySelectorAll<HTMLDetailsElement>('#cuenta .como-funciona'))
        uno.open = true;
    });
    await alVolver('FileVault is Off.', true);
    dice(
      await js(`[...document.querySelectorAll('#cuenta .como-funciona')].every(uno => uno.open)`),
      'volver a la ventana sin que nada cambie deja abierto lo que se leía',
    );
    // With the disk protected, the FileVault button stays but goes from accent to glass: that is
    // why one selector must give null and the other the same text as before. «Sin proteger»
    // doesn't contain «Protegida», so the earlier state can't end the wait.
    const protegida = await alVolver('FileVault is On.', true);
    await hasta(js, `document.getElementById('cuenta').innerText.includes('Protegida')`);
    dice(
      !protegida?.seVe &&
        (await suParte('.chip')) === 'Protegida' &&
        (await suParte('.nota'))?.includes('nadie puede leer') &&
        (await suParte('.boton-acento')) === null &&
        (await suParte('.boton-vidrio')) === 'Abrir FileVault',
      'ya protegida, lo dice en verde y no avisa nada',
    );
    await js(() =>
      [...document.querySelectorAll('#cuenta h3')]
        .find(h => h.textContent === 'Si se pierde esta compu')!
        .scrollIntoView(),
    );
    await pantalla(corrida, 'w-disco-cuenta-prendido', 'Protegida');
    // Back to unprotected before the sheet closes; otherwise there would be no notice left to
    // postpone below.
    await alVolver('FileVault is Off.', true);
  });
  await clicEn('#aviso-disco .boton-vidrio');
  crearDice('disco')(
    await hasta(js, `document.getElementById('aviso-disco').hidden`),
    '«Recordármelo en un mes» quita el aviso',
  );
}

/** Mientras falte algo, el aviso de arriba se queda, lleva a arreglarlo y de ahí se regresa. */
async function suAviso(marco: Marco): Promise<void> {
  const { js, clicEn, dice, lee, pon } = marco;
  const AVISO = '#aviso-compu';
  const enVista = (vista: string) => marco.hasta(`vistaActual === '${vista}'`);
  // mostrarCompu stores the check but also shows its own screen, where the notice stays hidden, so
  // the panel has to be shown after it.
  const alPanel = async (que: ComputerCheck) => {
    await js(suya => window.mostrarCompu(suya), que);
    await js("mostrar('asistente')");
  };
  // avisado goes after the spread because revisada already brings it as false.
  await alPanel({ ...revisada({ ...MAC, libre: 2.4 * GB }), avisado: true });
  await enLasDos(marco, sufijo =>
    pantalla(marco, 'aviso-compu', 'A tu compu le falta algo', sufijo),
  );
  // Side by side means tops less than 8 pixels apart and the notice ending before the comments
  // button begins.
  const junto = await js(() => {
    const [aviso, boton] = ['aviso-compu', 'comentarios-boton'].map(id =>
      document.getElementById(id)!.getBoundingClientRect(),
    );
    return Math.abs(aviso!.top - boton!.top) < 8 && aviso!.right <= boton!.left;
  });
  dice(
    junto && (await lee(AVISO))?.texto === 'A tu compu le falta algo',
    'mientras le falte algo, arriba, junto a los comentarios, se queda «A tu compu le falta algo» (aunque ya se haya dicho «Seguir de todos modos»)',
  );
  await clicEn(AVISO);
  dice(
    (await enVista('compu')) &&
      (await lee('#compu-seguir'))?.texto === 'Volver' &&
      !(await lee(AVISO))?.seVe &&
      (await lee('#compu-faltas'))?.texto.includes('2.4 GB libres'),
    'con él se regresa a «¿Mi compu sirve?», con lo que falta y «Volver» (el aviso no sale ahí)',
  );
  await clicEn('#compu-seguir');
  dice(
    (await enVista('asistente')) && (await lee(AVISO))?.seVe,
    '«Volver» regresa al panel, y el aviso sigue',
  );

  // A check with no faults, so the notice that appears now can come from Linux alone. leerLinux
  // has to run again for the page to learn of the changed state.
  await alPanel(revisada(MAC));
  pon(deLinux, { estado: { ...deLinux.estado, activo: true, listo: false } });
  await js("leerLinux().then(() => mostrar('asistente'))");
  // Read before the click, which leaves the panel and takes the notice with it.
  const falta = await lee(AVISO);
  await clicEn(AVISO);
  dice(
    falta?.texto === 'Falta preparar tu compu' &&
      (await enVista('linux')) &&
      (await lee('#linux-principal'))?.texto === 'Preparar mi compu' &&
      (await lee('#linux-volver'))?.texto === 'Ahora no',
    'en Windows, con Linux sin preparar: «Falta preparar tu compu» lleva a «Preparar mi compu», con «Ahora no»',
  );
  await clicEn('#linux-volver');
  dice(await enVista('asistente'), '«Ahora no» regresa al panel');
  // Puts Linux back as ready and has the page read it again, because disco runs next in this same
  // window.
  Object.assign(deLinux.estado, { activo: false, listo: true });
  await js("leerLinux().then(() => mostrar('asistente'))");
}

/**
 * The three share one window, so the order counts: suAviso replaces the Windows check that
 * pantallas leaves on screen, and ends on the panel without pending notices of its own.
 */
export const laCompu = recorrido({ nombre: 'compu', sinAuditoria: true }, async corrida => {
  await pantallas(corrida);
  await suAviso(corrida);
  await disco(corrida);
});
