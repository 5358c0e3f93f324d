// Lo que se halla al instalar Varemo en una compu con Windows: un antivirus que estorba, que apartó un archivo
// o que se quedó en pausa, y lo nuevo de una versión, que se baja aparte.

import { conLateral, enHoja } from '../../../photo/escena.ts';
import { type Marco, recorrido } from '../../../photo/marco.ts';
import { leerCompu } from '../../../photo/parte_compu.ts';
import { foto as deLinux } from '../linux/principal/ejemplo.ts';
import { faltaPaquetes } from '../paquetes/principal/falta.ts';
import { revisada, WINDOWS } from './comun/ejemplo.ts';
import { GB, type LoMedido } from './comun/revisar.ts';
import { foto as deLaCompu } from './principal/ejemplo.ts';

const KASPERSKY = 'Kaspersky Plus';
/**
 * Windows Defender comes first on purpose: the scenes expect the screen to name the second entry,
 * so they fail if the text simply takes the first antivirus in the list.
 */
const ANTIVIRUS = ['Windows Defender', KASPERSKY];
/** Puede con todo, y falta preparar su Linux. */
const NUEVA: LoMedido = {
  ...WINDOWS,
  version: '10.0.26100',
  memoria: 15.7 * GB,
  sonda: { ...WINDOWS.sonda!, hipervisor: true, firmware: true },
};
/** La misma, ya preparada: a Windows casi no se le pregunta nada. */
const PREPARADA: LoMedido = { ...NUEVA, linuxListo: true, sonda: null };
/**
 * The screen may speak of this file but not name it: the check in unArchivoApartado rejects both
 * `preparar_windows` and `.ps1` anywhere in its text.
 */
const APARTADO = { archivos: ['windows/preparar_windows.ps1'] };
const BAJANDO = 'Bajando lo nuevo de esta versión…';

/**
 * Turns the measurements into a revision, has the page paint it and returns what can be read on
 * screen, so the checks compare visible text and not the revision itself. It passes no second
 * argument, so the screen takes the form it has on opening.
 */
const ver = async (marco: Marco, medido: LoMedido) => {
  await marco.js(una => window.mostrarCompu(una), revisada(medido));
  return leerCompu(marco);
};

async function elAntivirus(marco: Marco): Promise<void> {
  const { dice, hasta, pon, lee, revisa, foto, js } = marco;
  // In `sonda` the antivirus names travel as one string joined by " | ", while the prepared
  // computer, whose `sonda` is null, receives them as a list.
  const sonda = { ...NUEVA.sonda!, antivirus: ANTIVIRUS.join(' | ') };
  const estorba = await ver(marco, { ...NUEVA, sonda });
  const [suya] = estorba.faltas;
  dice(
    estorba.titulo === `${KASPERSKY} revisa las conexiones cifradas` &&
      estorba.nota.includes('no le falta nada') &&
      estorba.faltas.length === 1 &&
      suya!.nota.includes('No se pudo verificar tu navegador') &&
      suya!.pasos.join().includes('pausa el antivirus unos minutos') &&
      estorba.pie === 'Seguir*',
    `un antivirus que revisa las conexiones cifradas: a la compu no le falta nada, y se puede seguir (${estorba.titulo}; ${estorba.pie})`,
  );
  await revisa('¿Mi compu sirve?, con un antivirus que revisa las conexiones cifradas');
  await foto('win14-compu-antivirus');

  await js("mostrar('asistente')");
  // Spreading the previous `piezas` first keeps the ones this scene doesn't care about; only the
  // four listed here change.
  pon(deLaCompu, {
    piezas: {
      ...deLaCompu.piezas,
      plataforma: 'win32',
      antivirus: ANTIVIRUS,
      necesitaGB: 8,
      sistema: 'Windows 11 Pro (compilación 26100)',
    },
  });
  await conLateral(marco, () =>
    enHoja(marco, '#tucompu-boton', 'tucompu', async () => {
      // The pieces are painted after the sheet opens, so reading before one exists would give
      // nothing to check.
      await hasta("document.querySelector('#tucompu .compu-pieza')");
      const pieza = await lee('#tucompu .compu-pieza');
      dice(
        pieza?.texto.startsWith(`Antivirus · ${KASPERSKY}`) &&
          pieza.texto.includes('Revisa las conexiones cifradas'),
        `«Tu compu» también lo dice, y primero (${pieza?.texto})`,
      );
      await foto('win14-tu-compu-antivirus');
    }),
  );
}

/**
 * Goes through the same fault twice: on a prepared computer, where one can go on, and before
 * preparing Linux, where it stops that step. The second half changes the shared examples, so it
 * must put them back before the next part runs.
 */
async function unArchivoApartado(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, pon, revisa, foto } = marco;
  const falta = await ver(marco, { ...PREPARADA, ...APARTADO, antivirus: ANTIVIRUS });
  const [suya] = falta.faltas;
  dice(
    falta.titulo === 'A tu compu le falta algo' &&
      falta.faltas.length === 1 &&
      suya!.titulo === 'Parece que tu antivirus apartó un archivo de Varemo' &&
      suya!.nota.includes(`tu antivirus es ${KASPERSKY}`) &&
      suya!.pasos.length === 2 &&
      suya!.pasos[0]!.includes('cuarentena') &&
      suya!.pasos[1]!.includes('vuelve a instalar Varemo encima') &&
      suya!.botones === 'Bajar Varemo otra vez' &&
      falta.pie === 'Seguir de todos modos | Revisar otra vez*' &&
      !/preparar_windows|\.ps1/.test(falta.todo),
    `un archivo que apartó el antivirus: cómo recuperarlo, sin nombres de archivos (${JSON.stringify(suya)})`,
  );
  await revisa('¿Mi compu sirve?, con un archivo de Varemo que apartó el antivirus');
  await foto('win14b-compu-archivo');

  // Kept so that the shared example can be restored at the end of this part.
  const antes = deLaCompu.compu;
  // It starts from NUEVA because detienenALinux lets an `archivos` fault through only when it
  // carries `paraLinux`; on a computer with Linux ready it would not hold anything back.
  pon(deLaCompu, { compu: revisada({ ...NUEVA, ...APARTADO }) });
  pon(deLinux, { estado: { ...deLinux.estado, activo: true, listo: false } });
  // The view is shown only once leerLinux has finished, so that the main button is clicked with
  // the state just put in place.
  await js("leerLinux().then(() => mostrar('linux'))");
  await clicEn('#linux-principal');
  const llego = await hasta("vistaActual === 'compu'");
  const detiene = await leerCompu(marco);
  dice(
    llego &&
      detiene.nota.includes('Antes de preparar Linux') &&
      detiene.faltas.length === 1 &&
      detiene.faltas[0]!.nota.endsWith('Sin él no se puede preparar tu compu.') &&
      detiene.pie.startsWith('Intentar de todos modos'),
    `si es con lo que se prepara Linux, se dice antes de intentarlo (${detiene.faltas[0]?.nota})`,
  );
  await foto('win14b-compu-archivo-antes-de-preparar');
  Object.assign(deLinux.estado, { activo: false, listo: true });
  deLaCompu.compu = antes;
  // Putting the examples back doesn't change what the page already remembers. Showing a revision
  // without this fault replaces the last one it keeps, and the following line leaves the assistant
  // in view.
  await ver(marco, PREPARADA);
  await js("leerLinux().then(() => mostrar('asistente'))");
}

async function loNuevo(marco: Marco): Promise<void> {
  const { js, dice, revisa, foto } = marco;
  // Runs pintarPaquetes inside the page. `supo` is added to both states, and the text defaults to
  // empty because "bien" has nothing to announce.
  const pintar = (estado: 'instalando' | 'bien', texto = '') =>
    js(suyo => window.pintarPaquetes({ ...suyo, supo: true }), { estado, texto });
  await pintar('instalando', BAJANDO);
  const aviso = await js(() => {
    const [suyo, boton] = ['#aviso-paquetes', '#comentarios-boton'].map(
      cual => document.querySelector<HTMLElement>(cual)!,
    );
    // Both boxes are measured in the same call, so they belong to the same layout. `junto` asks
    // that the notice start inside the window and end before the button begins. `desnivel`
    // compares vertical centres: a top of 10 and height of 20 gives 20, a top of 8 and height of
    // 26 gives 21, so the difference is 1 and passes the limit of 2.
    const [a, b] = [suyo!.getBoundingClientRect(), boton!.getBoundingClientRect()];
    return {
      texto: suyo!.checkVisibility() ? suyo!.textContent!.trim() : '',
      gira: suyo!.getAnimations({ subtree: true }).length > 0,
      quieta: matchMedia('(prefers-reduced-motion: reduce)').matches,
      junto: a.left >= 0 && a.right <= b.left,
      desnivel: Math.round(Math.abs(a.top + a.height / 2 - b.top - b.height / 2)),
      boton: getComputedStyle(suyo!).cursor === 'pointer',
    };
  });
  // With reduced motion there may be no animation to find, so either one spinning or that
  // preference is enough.
  dice(
    aviso.texto === BAJANDO &&
      (aviso.gira || aviso.quieta) &&
      aviso.junto &&
      aviso.desnivel <= 2 &&
      !aviso.boton,
    `lo nuevo de la versión se baja con un aviso arriba, que no se pica (${JSON.stringify(aviso)})`,
  );
  await revisa('el aviso de lo nuevo de esta versión, bajándose');
  await foto('win14b-paquetes-bajando');
  await pintar('bien');
  dice(await js("document.querySelector('#aviso-paquetes').hidden"), 'y se va cuando acaba');

  // `tiene: null` stands for a package that isn't installed at all, unlike one with another
  // version.
  const paquetes = faltaPaquetes(
    [{ nombre: 'paquete-de-ejemplo', version: '1.0', tiene: null }],
    'win32',
  );
  const sin = await ver(marco, { ...PREPARADA, paquetes });
  const [suya] = sin.faltas;
  // "Revisar otra vez" is the main button because a `paquetes` fault with `revisar` makes it
  // download again before measuring. Here only the wording and the buttons are checked; the retry
  // itself isn't clicked.
  dice(
    sin.faltas.length === 1 &&
      suya!.titulo === 'No se pudo bajar lo nuevo de esta versión' &&
      suya!.nota.includes('pide un programa nuevo y no se pudo bajar') &&
      suya!.pasos[0]!.includes('Revisa tu internet y pica “Revisar otra vez”') &&
      sin.pie === 'Seguir de todos modos | Revisar otra vez*',
    `si no se pudo bajar, «Revisar otra vez» lo vuelve a intentar (${suya?.titulo}; ${sin.pie})`,
  );
  await revisa('¿Mi compu sirve?, sin lo nuevo de esta versión');
  await foto('win14b-paquetes-no-se-pudo');
}

async function enPausa(marco: Marco): Promise<void> {
  const { js, dice, clicEn, hasta, lee, revisa, foto } = marco;
  const titulo = `${KASPERSKY} sigue en pausa`;
  // Showing the revision is what makes the page remember the pause; leaving for the assistant then
  // allows the notice to be checked away from this screen.
  await ver(marco, { ...PREPARADA, pausa: KASPERSKY });
  await js("mostrar('asistente')");
  const aviso = await lee('#aviso-compu');
  dice(aviso?.seVe && aviso.texto === titulo, `arriba, en toda la aplicación: ${aviso?.texto}`);
  await foto('win14b-antivirus-pausa-aviso');
  await clicEn('#aviso-compu');
  const visto = await leerCompu(marco);
  const [suya] = visto.faltas;
  // Entering through the notice changes the form: the button says "Volver", where the same
  // revision shown on opening would say "Seguir".
  dice(
    visto.titulo === titulo &&
      visto.nota.includes('no le falta nada') &&
      visto.faltas.length === 1 &&
      suya!.nota.includes('ya puedes prenderlo') &&
      suya!.pasos[0]!.includes('junto al reloj') &&
      visto.pie === 'Volver | Revisar otra vez*',
    `el antivirus que se quedó en pausa: dónde se prende (${visto.titulo}; ${visto.pie})`,
  );
  await revisa('¿Mi compu sirve?, con el antivirus en pausa');
  await foto('win14b-antivirus-pausa');
  // The pause was only handed to the page by `ver`, so measuring anew no longer finds it. With no
  // faults left the screen closes by itself and returns to the view it was opened from.
  await clicEn('#compu-revisar');
  dice(
    (await hasta("vistaActual === 'asistente'")) && !(await lee('#aviso-compu'))?.seVe,
    'ya prendido, «Revisar otra vez» regresa a donde se estaba y quita el aviso',
  );
}

export const enWindows = recorrido(
  { nombre: 'windows', etiqueta: 'win14b', sinAuditoria: true },
  async marco => {
    // The Windows styles hang from this class, and `replace` changes nothing if `mac` isn't there.
    // It goes before the parts so that every photo is taken with it.
    await marco.js(() => document.body.classList.replace('mac', 'win'));
    // The four parts share one page and the same examples, so they run one after another, and what
    // one leaves changed reaches the next.
    await marco.parte('el antivirus', () => elAntivirus(marco));
    await marco.parte('un archivo apartado', () => unArchivoApartado(marco));
    await marco.parte('lo nuevo', () => loNuevo(marco));
    await marco.parte('en pausa', () => enPausa(marco));
  },
);
