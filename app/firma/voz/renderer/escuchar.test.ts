import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../escritorio/pagina_de_prueba.ts';

let pagina: Prueba;
before(async () => {
  pagina = await abrirPagina({
    seDeja: true,
    cuerpo: '<main class="visor-secciones"></main>',
    guion: `import { botonEscuchar, iniciarEscuchar } from './firma/voz/renderer/escuchar.ts';
      import { callar } from './firma/voz/renderer/voz.ts';
      window.callar = callar;
      window.dichos = [];
      const sintesis = { getVoices: () => window.voces, speak: uno => dichos.push(uno), cancel() { dichos = []; },
        addEventListener: (_, f) => { window.llegaron = f; } };
      Object.defineProperty(window, 'speechSynthesis', { value: sintesis });
      window.SpeechSynthesisUtterance = class { constructor(texto) { this.text = texto; } };
      window.pintar = (oir = 'Falta el socio.\\nFalta la carta.') => {
        const mensaje = document.createElement('p');
        document.querySelector('main').replaceChildren(botonEscuchar(oir, mensaje), mensaje);
      };
      window.voces = [{ name: 'Paulina', lang: 'es-MX', localService: true, default: true }];
      pintar();
      iniciarEscuchar();`,
  });
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);
/**
 * The click handler awaits the voices even when they are already there, so the page has to settle
 * before its texts are read.
 */
const picar = async () => {
  await ver(`document.querySelector('button').click()`);
  await pagina.asienta();
};
const seVe = () =>
  ver<string[]>(`[...document.querySelector('main').children].map(e => e.textContent)`);
const CALLADO = ['Escucharlo', ''];
const LEYENDO = ['Detener', 'Con la voz de tu compu: el texto no sale de aquí.'];

test('se escucha, se detiene, y al acabar lo dice el botón que esté en la página', async () => {
  assert.deepEqual(await seVe(), CALLADO);
  await picar();
  assert.deepEqual(await seVe(), LEYENDO);
  assert.deepEqual(
    await ver(`dichos.map(d => [d.text, d.voice.name, d.lang])`),
    ['Falta el socio.', 'Falta la carta.'].map(texto => [texto, 'Paulina', 'es-MX']),
  );
  // Stopping empties `dichos`, so the old utterance is kept aside to make it report late.
  await ver(`window.deAntes = dichos.at(-1)`);
  await picar();
  assert.deepEqual(await seVe(), CALLADO);
  assert.equal(await ver('dichos.length'), 0);

  await picar();
  // Lo que avisa tarde una lectura que ya se calló no cambia a la de ahora.
  await ver(`deAntes.onend()`);
  assert.deepEqual(await seVe(), LEYENDO);
  // Repainting replaces the button in mid-reading. The new one is born saying «Detener», and the
  // end has to reach it and not the one that left.
  await ver('pintar()');
  assert.deepEqual(await seVe(), LEYENDO);
  await ver(`dichos.at(-1).onend()`);
  assert.deepEqual(await seVe(), CALLADO);
  // Lo que mientras se dijo de su Word se queda.
  await picar();
  await ver(`document.querySelector('p').textContent = 'Guardado.'; dichos.at(-1).onend()`);
  assert.deepEqual(await seVe(), ['Escucharlo', 'Guardado.']);
});

test('en la lista del despacho, donde no hay cómo detenerlo, ya no se oye', async () => {
  await ver(`pintar()`);
  await picar();
  assert.deepEqual(await seVe(), LEYENDO);
  // Hiding `main` takes its width to 0, which the `ResizeObserver` turns into `parar`. It stays
  // hidden for the following tests, where clicks and `textContent` still work.
  await ver(`document.querySelector('main').hidden = true`);
  await pagina.asienta();
  assert.deepEqual([await ver('dichos.length'), await seVe()], [0, CALLADO]);
});

test('lo que se calla mientras llegan las voces ya no se lee', async () => {
  await ver(`dichos = []; window.deHoy = voces; window.voces = []; pintar()`);
  await picar();
  // `callar` raises `calladas` while `hablar` is waiting, so when the voices arrive it returns
  // `callada` and speaks nothing.
  await ver(`callar(); window.voces = deHoy; llegaron()`);
  await pagina.asienta();
  assert.deepEqual([await ver('dichos.length'), await seVe()], [0, CALLADO]);

  // Si mientras tardan se pica otra vez, se lee una y lo sigue diciendo.
  await ver(`window.voces = []`);
  // Both clicks find no reading and both wait. The first to wake calls `callar` and speaks its two
  // parts; the second sees the count changed and gives up, hence 2 utterances and not 4. The 1700
  // exceeds the 1500 ms that `lasVoces` waits.
  for (const _ of [1, 2]) await picar();
  await ver(`window.voces = deHoy`);
  await pagina.asienta(1700);
  assert.deepEqual([await ver('dichos.length'), await seVe()], [2, LEYENDO]);
  await picar();
});

test('si no se puede leer, dice por qué', async () => {
  await ver(`dichos = []; pintar(' \\n')`);
  await picar();
  assert.deepEqual(await seVe(), ['Escucharlo', 'No hay nada que leer todavía.']);
  // The voice is Mexican but not local, so `elegir` discards it.
  await ver(`window.voces = [{ name: 'Red', lang: 'es-MX', localService: false }]; pintar()`);
  await picar();
  const [boton, porQue] = await seVe();
  assert.equal(boton, 'Escucharlo');
  assert.match(porQue!, /^Esta compu no tiene una voz en español/);
  assert.equal(await ver('dichos.length'), 0);
});
