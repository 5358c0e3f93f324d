import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';

test('con la ventana minimizada o tapada también se sabe cómo va la pila', async t => {
  const dichas: { nivel: number }[] = [];
  const pagina = await abrirPagina({
    seDeja: true,
    varemo: { alEnergia: () => null, pila: (pila: { nivel: number }) => dichas.push(pila) },
    guion: `
      import { iniciarEnergia } from './fila/turnos/renderer/energia.ts';
      const latidos = [];
      window.setInterval = f => latidos.push(f);
      window.pasaUnMinuto = () => latidos.forEach(f => f());
      // Así se queda, pase lo que pase con la pila, la de una página que no se ve.
      navigator.getBattery = async () =>
        Object.assign(new EventTarget(), { level: 0.123, charging: true });
      Object.defineProperty(document, 'visibilityState', { value: 'hidden' });
      iniciarEnergia();`,
  });
  t.after(() => pagina.cerrar());
  await pagina.asienta();
  await pagina.ver('pasaUnMinuto()');
  await pagina.asienta();
  assert.deepEqual(
    dichas.map(({ nivel }) => nivel === 0.123),
    [true, false],
  );
  assert.equal(await pagina.ver(`document.querySelectorAll('iframe').length`), 0);
});

test('la pregunta sin contestar dice cómo va la pila ahora, sin taparle el lugar a otro aviso', async t => {
  const pagina = await abrirPagina({
    seDeja: true,
    varemo: { alEnergia: () => null, pila: () => true, responderEnergia: () => true },
    guion: `
      import { preguntaEnergia } from './fila/turnos/comun/energia.ts';
      import { iniciarEnergia, preguntarEnergia } from './fila/turnos/renderer/energia.ts';
      import { ponerLetrero } from './fila/turnos/renderer/letrero.ts';
      document.body.innerHTML = '<section id="aviso-rutina" hidden></section>';
      const pila = Object.assign(new EventTarget(), { level: 1, charging: false });
      navigator.getBattery = async () => pila;
      window.bajaA = level => Object.assign(pila, { level }).dispatchEvent(new Event('levelchange'));
      window.pregunta = cual => preguntarEnergia({ cual, ...preguntaEnergia(cual, 100) });
      window.avisa = texto => ponerLetrero({ texto });
      iniciarEnergia();`,
  });
  t.after(() => pagina.cerrar());
  await pagina.asienta();
  const tras = (que: string) =>
    pagina.ver<string>(
      `${que}, document.querySelector('#aviso-rutina:not([hidden])')?.innerText ?? ''`,
    );
  const pica = `document.querySelector('button').click()`;
  assert.match(await tras(`pregunta('pila'), bajaA(0.57)`), /va en 57 %/);
  assert.match(await tras(`avisa('Ya corrió.'), bajaA(0.12)`), /^Ya corrió/);
  assert.match(await tras(pica), /va en 12 %/);
  assert.equal(await tras(`${pica}, bajaA(0.11)`), '');
  assert.doesNotMatch(await tras(`pregunta('datos'), bajaA(0.1)`), /pila/);
});
