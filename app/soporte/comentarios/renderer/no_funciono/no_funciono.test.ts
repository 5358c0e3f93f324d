// «¿No funcionó?» en la página de verdad, con clics de verdad.
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../../casa/renderer/de-prueba.ts';
import type {
  BotonVisto,
  ComentarioEscrito,
  ResultadoDeComentario,
} from '../../comun/registros.ts';

let pagina: Prueba;
let contesta: ResultadoDeComentario;
/**
 * Shared by both tests and not emptied between them: the first needs it empty throughout, so it
 * has to run before the one that does ask.
 */
const vistos: BotonVisto[] = [];
const mandados: ComentarioEscrito[] = [];

/** Cada uno responde a su modo, menos el muerto. */
const BOTONES = `
  import { decirEn } from './cimientos/piezas/renderer/un_momento.ts';
  window.clics = {};
  const mesa = document.createElement('div');
  mesa.style = 'position: fixed; inset: 60px auto auto 300px; z-index: 9; background: white';
  $('#vista-asistente').append(mesa);
  const agregar = (id, alPicar, html = '<button>' + id + '</button>') => {
    const caja = document.createElement('section');
    caja.innerHTML = html;
    const control = caja.querySelector('button, summary');
    control.id = id;
    control.addEventListener('click', () => {
      clics[id] = (clics[id] ?? 0) + 1;
      alPicar(control, caja);
    });
    mesa.append(caja);
  };
  const nada = () => {};
  agregar('muerto', b => b.setAttribute('title', ''), '<button title="">Caja de La Paloma</button>');
  agregar('suma', b => { b.textContent += '1'; });
  agregar('abre', b => { b.dataset.abierto = 'si'; });
  agregar('vacia', (b, caja) => { caja.querySelector('input').value = ''; },
    '<input value="algo"><button>Quitar</button>');
  agregar('pliega', nada, '<details><summary>Más</summary><p>Texto</p></details>');
  agregar('paso', nada, '<div class="stepper"><button>+</button></div>');
  agregar('escogida', nada, '<button aria-checked="true">Una</button>');
  agregar('guarda', (b, caja) => { caja.querySelector('p').textContent ||= 'Guardando…'; },
    '<button>Guardar</button><p></p>');
  agregar('copia', (b, caja) => decirEn(caja.querySelector('p'), 'Copiado.'),
    '<button>Copiar</button><p></p>');`;

before(async () => {
  pagina = await abrirTodo(
    {
      // Keeps what the page sent and answers with fixed names, so the tests can tell the button's
      // own text from what ends up in the report.
      botonFijo: (boton: BotonVisto) => {
        vistos.push(boton);
        return { nombre: null, id: null, dentro: 'visor' };
      },
      revisarComentario: () => ({ ok: true, previa: {} }),
      enviarComentario: (escrito: ComentarioEscrito) => {
        mandados.push(escrito);
        return contesta;
      },
    },
    BOTONES,
  );
});
after(() => pagina.cerrar());

const ver = <T>(expresion: string) => pagina.ver<T>(expresion);
/**
 * Matches while the globe is open; closed, it gives undefined, even if the old title is still in
 * the page.
 */
const TITULO = `$('#globo:popover-open #globo-titulo')?.textContent`;
async function tresVeces(id: string) {
  for (const _ of [1, 2, 3]) await pagina.pica(`#${id}`);
}

test('lo que responde de cualquier modo no pregunta nada', async () => {
  for (const id of [
    'suma',
    'vacia',
    'pliega',
    'paso',
    'escogida',
    'guarda',
    'guarda',
    'copia',
    'copia',
  ]) {
    await tresVeces(id);
    // Longer than the 1200 ms the counter waits after the third click, so a question would have
    // shown up by now.
    await pagina.asienta(1400);
    // The id goes on both sides so that a failure names the button.
    assert.deepEqual([id, vistos], [id, []]);
  }
  // Proves the clicks did arrive: with none lost, the silence above comes from how each button was
  // judged. The two listed twice add up to six.
  assert.deepEqual(await ver('clics'), {
    suma: 3,
    vacia: 3,
    pliega: 3,
    paso: 3,
    escogida: 3,
    guarda: 6,
    copia: 6,
  });
  // Responde al primero; los que siguen de corrido no llegan a él.
  await pagina.pica('#abre', { veces: 4 });
  await pagina.asienta(1400);
  // One click counted out of four: the rest were held back before reaching the button, and they
  // did not start a series either.
  assert.deepEqual([await ver('clics.abre'), vistos], [1, []]);
  // Los que hace la página misma no son de nadie.
  await ver(`$('#muerto').click(), $('#muerto').click(), $('#muerto').click()`);
  await pagina.asienta(1400);
  // Clicks made with click() have isTrusted false, and montar drops them before they reach the
  // counter.
  assert.deepEqual(vistos, []);
  // Ir a otra ventana, o picar otra cosa, empieza la cuenta otra vez.
  for (const enMedio of [
    () => ver(`dispatchEvent(new Event('blur'))`),
    () => pagina.pica('#escogida'),
  ]) {
    // Two clicks, an interruption and one more make three in all, but the interruption sets the
    // count to zero, so the last one counts as the first. The blur does it through its own
    // listener; '#escogida' does it because delBoton gives null for a control already chosen.
    for (const _ of [1, 2]) await pagina.pica('#muerto');
    await enMedio();
    await pagina.pica('#muerto');
    await pagina.asienta(1400);
    assert.deepEqual(vistos, []);
  }
});

test('lo que no hace nada se reporta ahí mismo, con nombres fijos, y sólo se pregunta una vez', async () => {
  contesta = { ok: true, folio: 'C-012', texto: 'Recibido, C-012. Gracias.' };
  // This button writes title="" over the same value on each click. The observer does get a record,
  // but cambioAlgo finds the value equal to the old one and the series goes on.
  await tresVeces('muerto');
  await pagina.hasta(`${TITULO} === '¿No funcionó?'`);
  // The real label reaches botonFijo; further down, the report that is sent must not carry it.
  assert.equal(vistos[0]!.texto, 'Caja de La Paloma');
  assert.match(await ver(`$('#globo-que').textContent`), /a este botón y no cambió nada/);
  // Focus starts on the way out, so a stray Enter does not send a report.
  assert.equal(await ver(`document.activeElement.textContent`), 'Cancelar');
  await pagina.pica('#globo .boton-acento');
  await pagina.hasta(`${TITULO} === 'Reporte mandado'`);
  const [{ fijo, captura, texto, pantalla }] = mandados as [ComentarioEscrito];
  assert.deepEqual([fijo, captura], [true, null]);
  // The ending comes from the 'visor' that botonFijo answered, not from the page's own text.
  assert.match(pantalla, /^Panel de la auditoría › .* › dentro de visor$/);
  assert.doesNotMatch(texto + pantalla, /Paloma/);
  // The globe has to be closed before the second round, or its title would still be found at the
  // end.
  await pagina.ventana.tecla('Escape');
  await pagina.hasta(`!$('#globo:popover-open')`);

  await tresVeces('muerto');
  await pagina.asienta(1400);
  // Three more clicks on the same button open nothing: having been asked about once, it is left
  // alone.
  assert.equal(await ver(`${TITULO} ?? null`), null);
  assert.deepEqual(pagina.errores, []);
});
