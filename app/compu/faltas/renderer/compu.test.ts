/*
 * Drives the whole page against a pretend main process to test the computer check from opening to
 * fixing. Each test opens its page with one measurement, changes `compu` midway and then makes the
 * page ask again, so the next answer reflects the change. The page is read through expressions
 * evaluated inside it, and steps that depend on an answer wait for a visible sign of it. Pages
 * stay open until all tests end and are then closed together.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { MAC, PIEZAS, revisada, WINDOWS } from '../comun/ejemplo.ts';
import { tuCompu } from '../comun/piezas.ts';
import { GB, type LoMedido } from '../comun/revisar.ts';
import type { ComputerCheck } from '../comun/revision.ts';

const abiertas: Prueba[] = [];
after(() => Promise.all(abiertas.map(pagina => pagina.cerrar())));

/**
 * `compu` is the state the tests may change while the page is open. The answers below read it at
 * each call, so assigning to `compu.medido` is enough to alter the next check.
 */
async function abrir(medido: LoMedido) {
  const compu = {
    medido,
    claude: PIEZAS.claude,
    seguidas: [] as string[],
    fallas: 0,
    tarda: Promise.resolve(),
  };
  const contesta = {
    async revisarCompu(): Promise<ComputerCheck> {
      await compu.tarda;
      // Counts down after the wait: with `fallas` at 1 the next check throws and the one after it
      // answers. It goes on below zero, which does no harm, since a test sets it to 1 again when
      // it wants a failure.
      if (compu.fallas-- > 0) throw new Error('se cortó');
      return { ...revisada(compu.medido), linux: { activo: false, listo: true, wsl: null } };
    },
    // Free space comes from the same measurement as the check, so the sheet and the notice agree:
    // 2.4 GB is given as 2, and an unknown amount as 0.
    piezasCompu: () =>
      tuCompu({
        ...PIEZAS,
        claude: compu.claude,
        libreGB: Math.round((compu.medido.libre ?? 0) / GB),
      }),
    // push returns the new length, so this records the signature and answers true in one step.
    seguirCompu: (firma: string) => compu.seguidas.push(firma) > 0,
    entrada: () => ({ yaVio: false, sinCuenta: false, veCopias: false, hojaCopia: false }),
  };
  const pagina = await abrirTodo(
    contesta,
    `import { refrescarCompu } from './compu/faltas/renderer/iniciar.ts';
     import { leerAlAbrir } from './compu/faltas/renderer/tu_compu.ts';
     import { mostrarClaudeCode } from './compu/claude/renderer/version.ts';
     Object.assign(window, { leerAlAbrir, mostrarClaudeCode, refrescarCompu, verVista });
     verVista('bienvenida');`,
  );
  abiertas.push(pagina);
  const enVista = (vista: string) => pagina.hasta(`$('#vista-${vista}').matches('.activa')`);
  return { ...pagina, pagina, compu, enVista };
}

test('al abrir dice lo que falta; se arregla o se sigue, y el aviso de arriba lleva de regreso', async () => {
  // Both amounts are too low, so two things are missing. Raising only the free space later leaves
  // memory as the single one.
  const { pagina, compu, enVista } = await abrir({ ...MAC, memoria: 4 * GB, libre: 2.4 * GB });
  await enVista('compu');
  assert.deepEqual(await pagina.ver(`textos('#compu-faltas h2')`), [
    'Tu compu tiene 4 GB de memoria',
    'Te quedan 2.4 GB libres en el disco',
  ]);
  // The notice is hidden in the "compu" view itself, where the same faults are already listed.
  assert.equal(await pagina.ver(`seVe('#aviso-compu')`), false);
  // Si no se pudo revisar, se dice y todo queda como estaba.
  compu.fallas = 1;
  await pagina.pica('#compu-revisar');
  await pagina.hasta(`seVe('#compu-aviso')`);
  compu.medido = { ...compu.medido, libre: 50 * GB };
  await pagina.pica('#compu-revisar');
  await pagina.hasta(`textos('#compu-faltas h2').length === 1`);
  assert.equal(await pagina.ver(`seVe('#compu-revisar')`), false, 'la memoria no se arregla aquí');
  await pagina.pica('#compu-seguir');
  await enVista('bienvenida');
  assert.deepEqual(compu.seguidas, ['memoria']);

  await pagina.pica('#aviso-compu');
  await enVista('compu');
  assert.equal(await pagina.ver(`$('#compu-seguir').textContent`), 'Volver');
  await pagina.pica('#compu-seguir');
  await enVista('bienvenida');

  // Mientras se abre todavía se decide por dónde entrar: al volver se decide otra vez.
  await pagina.ver(`verVista('abriendo')`);
  // Opened from "abriendo", the notice keeps no view to return to, so the button decides the way
  // in again and ends in "bienvenida".
  await pagina.pica('#aviso-compu');
  await enVista('compu');
  await pagina.pica('#compu-seguir');
  await enVista('bienvenida');
});

test('lo que se arregló en la configuración de la compu ya no se pide al volver a la ventana', async () => {
  const { pagina, compu, enVista } = await abrir({ ...MAC, libre: 2.4 * GB });
  await enVista('compu');
  await pagina.pica('#compu-seguir');
  await enVista('bienvenida');
  assert.equal(await pagina.ver(`seVe('#aviso-compu')`), true);
  await pagina.ver(`$('#tucompu-boton').click()`);
  await pagina.hasta(`$('#tucompu-estado').textContent === 'Revisa Espacio libre'`);
  compu.medido = { ...MAC, libre: 50 * GB };
  // A return to the window within 60,000 ms of the last check is ignored, so the clock is moved
  // 60,001 ms ahead. Listeners run during dispatchEvent, which is why the real clock can be put
  // back straight after.
  await pagina.ver(`(() => {
    const { now } = Date;
    Date.now = () => now() + 60_001;
    dispatchEvent(new Event('focus'));
    Date.now = now;
  })()`);
  await pagina.hasta(`!seVe('#aviso-compu')`);
  await pagina.hasta(`$('#tucompu-estado').textContent === 'Lo que necesita Varemo'`);

  // The computer check has nothing missing by now, so the new text depends on mostrarClaudeCode
  // causing the pieces to be read again.
  compu.claude = { version: '2.1.305', estado: 'mala' };
  await pagina.ver(
    `mostrarClaudeCode({ clave: 'mala', tono: 'amarillo', titulo: 'Falla', texto: '', botones: [] })`,
  );
  await pagina.hasta(`$('#tucompu-estado').textContent === 'Revisa Claude Code'`);
  compu.claude = PIEZAS.claude;
  await pagina.ver('mostrarClaudeCode(null)');
  await pagina.hasta(`$('#tucompu-estado').textContent === 'Lo que necesita Varemo'`);
});

test('recién abierta, de lo que sólo tarda en contestar no se dice que hay que revisarlo', async () => {
  const { pagina, compu } = await abrir(MAC);
  // `vez` is pasted in as the argument: empty leaves the default number of retries, so the slow
  // answer is put off and the button keeps its text; "0" leaves none, so it is accepted.
  const dice = (vez: string) =>
    pagina.ver(`leerAlAbrir(${vez}).then(() => $('#tucompu-estado').textContent)`);
  compu.claude = { version: null, estado: 'callado' };
  assert.equal(await dice(''), 'Lo que necesita Varemo');
  assert.equal(await dice('0'), 'Revisa Claude Code', 'si nunca contesta, sí');
});

test('lo que faltaba y ya no se pudo revisar no se da por arreglado', async () => {
  const { pagina, compu, enVista } = await abrir(WINDOWS);
  await enVista('compu');
  assert.equal(await pagina.ver(`$('#compu-marca').textContent`), 'Las instrucciones de Dell');
  // A null probe means Windows did not answer. The fault seen earlier must stay on screen, because
  // silence does not prove it was fixed.
  compu.medido = { ...WINDOWS, sonda: null };
  await pagina.pica('#compu-revisar');
  await pagina.hasta(`$('#compu-aviso').textContent.startsWith('Esta vez no se pudo')`);
  assert.equal(await pagina.ver(`$('#compu-marca').textContent`), 'Las instrucciones de Dell');
  compu.medido = { ...WINDOWS, sonda: { ...WINDOWS.sonda!, firmware: true } };
  await pagina.pica('#compu-revisar');
  await enVista('bienvenida');
  assert.deepEqual(compu.seguidas, [], 'nada que recordar: ya está');
});

test('a quien sigue sin que se pudiera revisar todo no se le pregunta otra vez por lo mismo', async () => {
  const { pagina, compu, enVista } = await abrir(WINDOWS);
  await enVista('compu');
  compu.medido = { ...WINDOWS, sonda: null };
  await pagina.pica('#compu-revisar');
  await pagina.hasta(`seVe('#compu-aviso')`);
  await pagina.pica('#compu-seguir');
  await enVista('bienvenida');
  // The last measurement could not see the virtualization fault, yet it is the one remembered,
  // since it was carried over from the check before.
  assert.deepEqual(compu.seguidas, ['virtualizacion']);
});

test('sin Python no se puede seguir: lo principal es arreglarlo', async () => {
  const { pagina, enVista } = await abrir({ ...MAC, python: null });
  await enVista('compu');
  // Hidden buttons are filtered out, so this also proves that there is no visible way to continue.
  assert.deepEqual(
    await pagina.ver(`[...document.querySelectorAll('#vista-compu button')]
      .filter(b => b.checkVisibility()).map(b => [b.textContent, b.matches('.boton-acento')])`),
    [
      ['Revisar otra vez', false],
      ['Bajar Varemo otra vez', true],
    ],
  );
});

test('lo que se arregla mientras se ve regresa a donde se iba; a quien ya se fue no se le cambia la pantalla', async () => {
  // With Linux ready and no probe, the paused antivirus is what remains to report, and clearing
  // `pausa` clears the screen.
  const enPausa: LoMedido = { ...WINDOWS, linuxListo: true, sonda: null, pausa: 'Kaspersky Plus' };
  const { pagina, compu, enVista } = await abrir(enPausa);
  await enVista('compu');
  await pagina.pica('#compu-seguir');
  await enVista('bienvenida');
  await pagina.ver(`verVista('asistente')`);
  await pagina.pica('#aviso-compu');
  await enVista('compu');
  // Lo volvió a prender: ya no hay nada que enseñar.
  compu.medido = { ...enPausa, pausa: null };
  await pagina.ver('refrescarCompu()');
  await enVista('asistente');
  assert.equal(await pagina.ver(`seVe('#aviso-compu')`), false);

  compu.medido = enPausa;
  await pagina.ver('refrescarCompu()');
  await pagina.pica('#aviso-compu');
  await enVista('compu');
  let contesta = () => {};
  // The executor runs at once, so `contesta` already holds the resolver when the check is
  // requested. That keeps the check pending while the person leaves.
  compu.tarda = new Promise(listo => {
    contesta = listo;
  });
  compu.medido = { ...enPausa, pausa: null };
  await pagina.pica('#compu-revisar');
  await pagina.pica('#compu-seguir');
  await enVista('asistente');
  contesta();
  // The button gets its text back when the check ends. Without this wait, the next assertion could
  // pass before the late answer had a chance to change the view.
  await pagina.hasta(`$('#compu-revisar').textContent === 'Revisar otra vez'`);
  assert.equal(await pagina.ver(`$('#vista-asistente').matches('.activa')`), true);
});
