/*
 * Drives the whole page against faked answers from the main process, to follow a person through
 * preparing Linux. `abrir` builds those answers around a mutable `compu` object: a test changes
 * its fields to decide what the page hears next, and reads its counters to learn what the page
 * asked for. A preparation stays running until the test calls `compu.acaba`, so the order is
 * click, wait for the running title, then finish it. Each test opens its own page, and all the
 * pages are closed together at the end.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { VistaPaquetes } from '../../paquetes/comun/puente.ts';
import type { EstadoDeLinux, PreparacionDeLinux } from '../comun/puente.ts';

/**
 * The starting point the tests override: Linux applies to this computer, is not ready, and nothing
 * is pending or running, so the page neither resumes nor starts anything by itself.
 */
const SIN_LINUX: EstadoDeLinux = {
  activo: true,
  listo: false,
  pendiente: null,
  corriendo: false,
  avance: null,
};
/**
 * The key doubles as the title, so a test can tell which faults are shown by reading the `h2`
 * texts.
 */
const falta = (clave: string) => ({ clave, titulo: clave, texto: '', haz: [], revisar: true });

const abiertas: Prueba[] = [];
after(() => Promise.all(abiertas.map(pagina => pagina.cerrar())));

/** La página en una compu con Windows; cada preparación espera a que la prueba diga cómo acabó. */
async function abrir(estado: Partial<EstadoDeLinux>, guion = '') {
  const compu = {
    faltas: [] as unknown[],
    noSeRevisa: false,
    preparadas: 0,
    // Does nothing until `prepararLinux` replaces it with the resolver of its promise. Each new
    // preparation replaces it again, so it finishes the latest one, and must be called after the
    // page has started it.
    acaba: (_: PreparacionDeLinux) => {},
    paquetes: 0,
    /** Las veces que cada pantalla preguntó lo suyo. */
    preguntas: { guia: 0, conexion: 0 },
  };
  const contesta = {
    // `estado` is spread anew on every call, so a test that keeps the object and changes `listo`
    // changes the next answer.
    linuxEstado: () => ({ ...SIN_LINUX, ...estado }),
    revisarCompu() {
      if (compu.noSeRevisa) throw new Error('No contestó.');
      return { faltas: compu.faltas, firma: '', sinSaber: [], linux: { wsl: true } };
    },
    prepararLinux() {
      compu.preparadas++;
      // Left unresolved on purpose: the page stays in the running moment while the test looks
      // around or moves to another view.
      return new Promise<PreparacionDeLinux>(listo => {
        compu.acaba = listo;
      });
    },
    guia: () => void compu.preguntas.guia++,
    estado() {
      compu.preguntas.conexion++;
      return { instalado: false, linux: false };
    },
    // Refusing the restart makes the page show its instructions for doing it by hand, which the
    // resume test waits for.
    reiniciarCompu: () => false,
    bitacoraLinux: () => ({ error: 'Todavía no hay nada escrito.' }),
    revisarPaquetes: (): VistaPaquetes => {
      compu.paquetes++;
      return { estado: 'bien', texto: '', supo: true };
    },
  };
  const pagina = await abrirTodo(contesta, guion);
  abiertas.push(pagina);
  // Checks the active view as well as the title, because the title's text is there even while
  // another view is shown. `dice` lands inside single quotes, so it must not contain one.
  const titulo = (dice: string) =>
    pagina.hasta(`$('#vista-linux').matches('.activa')
      && $('#vista-linux-titulo').textContent === '${dice}'`);
  // Visible buttons only, in document order, which is why the expected lists put the secondary
  // ones before the main one.
  const botones = () =>
    pagina.ver(`[...document.querySelectorAll('#vista-linux button')]
      .filter(b => b.checkVisibility()).map(b => b.textContent)`);
  return { ...pagina, compu, titulo, botones };
}

test('del aviso de arriba se prepara, se ve en qué va y se regresa; lo que falla se vuelve a intentar', async () => {
  const { pica, hasta, ver, compu, titulo, botones } = await abrir({});
  await hasta(`$('#aviso-compu-texto').textContent === 'Falta preparar tu compu'`);
  await pica('#aviso-compu');
  await titulo('Preparemos tu compu');
  assert.deepEqual(await botones(), ['Ahora no', 'Preparar mi compu']);

  // Lo que detiene a Linux se dice antes; la memoria no.
  compu.faltas = [falta('memoria'), falta('espacio')];
  // The main button reviews the computer first. `espacio` stops Linux and `memoria` does not, so
  // the fault view opens with one entry and the preparation counter stays at 0.
  await pica('#linux-principal');
  await hasta(`$('#vista-compu').matches('.activa')`);
  assert.deepEqual(await ver(`textos('#compu-faltas h2')`), ['espacio']);
  assert.equal(compu.preparadas, 0);
  // Going on from the faults skips the review; otherwise the same `espacio` fault would stop it
  // again.
  await pica('#compu-seguir');
  await titulo('Preparando tu compu');
  await hasta(`textos('#linux-paso')[0] === 'Paso 1 de 7: activar Linux en Windows'`);

  // Mientras corre se puede seguir en lo de antes.
  await pica('#linux-volver');
  await hasta(`$('#vista-asistente').matches('.activa')`);
  assert.equal(await ver(`$('#aviso-compu-texto').textContent`), 'Preparando tu compu…');
  // The person is in another view by now, so the failure must only change the notice above, not
  // bring the Linux view back.
  compu.acaba({ error: 'No se pudo en el paso 4.', paso: 4, ultimos: ['E: <b>algo</b>'] });
  await hasta(`$('#aviso-compu-texto').textContent === 'Falta preparar tu compu'`);
  await pica('#aviso-compu');
  await titulo('No se pudo preparar tu compu');
  // A failure at step 4 of 7 leaves steps 1 to 3 done, marks the 4th as failed and leaves the last
  // three blank.
  assert.deepEqual(
    await ver(`[...document.querySelectorAll('#linux-pasos > li')].map(li => li.dataset.marca)`),
    ['hecho', 'hecho', 'hecho', 'fallo', '', '', ''],
  );
  // Reading the tags back as plain characters proves that the output was written as text and not
  // parsed as markup.
  assert.equal(await ver(`$('#linux-renglones').textContent`), 'E: <b>algo</b>');
  assert.deepEqual(await botones(), [
    'Verlo',
    'Ahora no',
    'Mandar diagnóstico',
    'Volver a intentar',
  ]);
  await pica('#linux-verlo');
  await hasta(`$('#linux-aviso').textContent === 'Todavía no hay nada escrito.'`);

  compu.faltas = [];
  await pica('#linux-principal');
  await titulo('Preparando tu compu');
  // Windows dice que no hay virtualización: se enseña cómo prenderla, aunque la compu no se pueda revisar otra vez.
  compu.noSeRevisa = true;
  // This failure triggers a second review, which throws here. The page falls back on the last
  // review it has and puts its own virtualization fault first.
  compu.acaba({ error: 'x', virtualizacion: true });
  await hasta(`textos('#compu-faltas h2')[0] === 'Linux no pudo arrancar'`);
  await pica('#compu-seguir');
  await titulo('Preparando tu compu');
  compu.noSeRevisa = false;
  // Con Linux ya listo se pide menos espacio: lo que faltaba para prepararlo no se sigue diciendo.
  compu.faltas = [];
  compu.acaba({ ok: true });
  await titulo('Tu compu está lista');
  assert.deepEqual(await botones(), ['Continuar']);
  await pica('#linux-principal');
  await hasta(`$('#vista-conexion').matches('.activa')`);
  assert.equal(await ver(`seVe('#aviso-compu')`), false);
  // Three starts: going on past `espacio`, the retry after step 4 failed, and going on past the
  // virtualization fault. The click that was stopped by the review does not count.
  assert.equal(compu.preparadas, 3);
});

// Each view asks twice: once when it is shown during the preparation, and again when Linux becomes
// ready with that view still in front.
test('lo que esperaba a que acabara de prepararse se pone al día donde esté la persona', async () => {
  for (const vista of ['guia', 'conexion'] as const) {
    const { pica, ver, compu, titulo } = await abrir({});
    const vuelveAPreguntar = async (cuando: () => unknown) => {
      // The count is taken before acting, so a question asked while `cuando` is still running is
      // noticed too. After that it looks again every 20 ms.
      const antes = compu.preguntas[vista];
      await cuando();
      while (compu.preguntas[vista] === antes) await new Promise(listo => setTimeout(listo, 20));
    };
    await ver(`mostrar('linux')`);
    await pica('#linux-principal');
    await titulo('Preparando tu compu');
    await vuelveAPreguntar(() => ver(`mostrar('${vista}')`));
    await vuelveAPreguntar(() => compu.acaba({ ok: true }));
  }
});

test('al abrir sigue la que se quedó a medias, y la que espera un reinicio lo dice', async () => {
  // The script puts `entrada` on `window`, so the test can later pretend that the person came from
  // the guide.
  const seguida = await abrir(
    { pendiente: 'seguir' },
    `import { entrada } from './compu/entrada/renderer/estado.ts'; Object.assign(window, { entrada });`,
  );
  await seguida.titulo('Preparando tu compu');
  // Already 1 without a click: a pending `seguir` starts on opening, with no review before it.
  assert.equal(seguida.compu.preparadas, 1);
  seguida.compu.acaba({ reiniciar: true });
  await seguida.titulo('Falta reiniciar una vez');
  await seguida.pica('#linux-principal');
  await seguida.hasta(`$('#linux-nota').textContent.startsWith('No se pudo reiniciar')`);
  // This button starts again without restarting, so the counter goes to 2.
  await seguida.pica('#linux-ya');
  await seguida.titulo('Preparando tu compu');
  assert.equal(seguida.compu.preparadas, 2);
  // Lo que se abrió desde los primeros pasos regresa a ellos.
  await seguida.ver('entrada.volverAGuia = true');
  seguida.compu.acaba({ ok: true });
  await seguida.titulo('Tu compu está lista');
  await seguida.pica('#linux-principal');
  await seguida.hasta(`$('#vista-guia').matches('.activa')`);

  const esperando = await abrir({ pendiente: 'reiniciar' });
  await esperando.titulo('Falta reiniciar una vez');
  // A pending restart is only announced; starting the preparation is left to the person.
  assert.equal(esperando.compu.preparadas, 0);
});

test('si Linux no contestó al prender la compu, en cuanto contesta se sigue sin preparar nada', async () => {
  // Kept in a variable because the fake answers read this same object each time; flipping `listo`
  // is how Linux comes up and goes down below.
  const estado = { listo: false };
  const { ver, hasta, pica, compu } = await abrir(
    estado,
    `import { paraLaEntrada, volverAVerLinux } from './compu/linux/renderer/iniciar.ts';
     Object.assign(window, { paraLaEntrada, volverAVerLinux });`,
  );
  await hasta(`$('#aviso-compu-texto').textContent === 'Falta preparar tu compu'`);
  // Called directly, so the test need not wait for the five-second timer. Linux still does not
  // answer, so nothing changes and the notice stays.
  await ver('volverAVerLinux()');
  assert.equal(await ver(`seVe('#aviso-compu')`), true);
  // Lo que ya hay en la compu se puede ver mientras.
  await ver(`paraLaEntrada.pintarLinux(true), mostrar('linux')`);
  assert.equal(await ver(`$('#vista-linux-titulo').textContent`), 'Linux todavía no contesta');
  await pica('#linux-volver');
  await hasta(`vistaActual === 'asistente'`);
  assert.equal(await ver(`$('#aviso-compu-texto').textContent`), 'Linux todavía no contesta');
  await ver(`mostrar('linux')`);
  estado.listo = true;
  await ver('volverAVerLinux()');
  // Which view comes next is decided elsewhere; what matters is having left the preparation and
  // the opening view.
  await hasta(`!['linux', 'abriendo'].includes(vistaActual)`);
  assert.equal(await ver(`seVe('#aviso-compu')`), false);
  // Se cae mientras se trabaja.
  estado.listo = false;
  // Readiness going from true to false returns the moment to `antes` with `hayTrabajo` set, hence
  // a notice about waiting and not about preparing.
  await ver('volverAVerLinux()');
  assert.equal(await ver(`$('#aviso-compu-texto').textContent`), 'Linux todavía no contesta');
  assert.equal(await ver(`seVe('#aviso-compu')`), true);
  assert.equal(compu.preparadas, 0);
});

test('la pastilla de lo que se baja sale mientras se baja, y al acabar se revisa la compu', async () => {
  const { ver, hasta, pica, compu } = await abrir(
    { listo: true },
    `import { pintarPaquetes } from './compu/paquetes/renderer/iniciar.ts';
     Object.assign(window, { pintarPaquetes });`,
  );
  await ver(`pintarPaquetes({ estado: 'instalando', texto: 'Bajando lo nuevo…', supo: false })`);
  assert.equal(await ver(`seVe('#aviso-paquetes')`), true);
  compu.faltas = [falta('paquetes')];
  // The end of the download, even a failed one, hides the pill and reviews the computer again,
  // which now finds the `paquetes` fault.
  await ver(`pintarPaquetes({ estado: 'fallo', texto: '', supo: true })`);
  await hasta(`seVe('#aviso-compu') && !seVe('#aviso-paquetes')`);
  await pica('#aviso-compu');
  compu.faltas = [];
  await pica('#compu-revisar');
  await hasta(`$('#vista-asistente').matches('.activa')`);
  assert.equal(compu.paquetes, 1, 'antes de revisar se vuelven a bajar');
});
