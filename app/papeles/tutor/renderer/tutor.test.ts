import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { estadoDeLeyes } from '../../../fuentes/leyes/renderer/de-prueba.ts';
import type { Contestada, Tarjeta } from '../comun/puente.ts';

const TARJETA: Tarjeta = {
  hay: true,
  probo: 'Que hay dinero.',
  norma: 'La NIA 505',
  normas: ['NIA 505'],
  por_verificar: false,
  de_donde: 'ficha',
  pregunta: { id: 'q', texto: '¿Qué pide?', opciones: ['Uno', 'Dos', 'Tres'] },
};

test('al revisar un papel se aprende de él sin que nada frene: contestar, saltar, apagarlo y prenderlo', async t => {
  let prendido = true;
  let contesta: Contestada = { error: 'No hay lugar en el disco.' };
  const dichas: (number | null)[] = [];
  let soltar: (() => void) | null = null;
  const pagina = await abrirTodo(
    {
      leyes: () => estadoDeLeyes(),
      tutorAjuste: () => ({ candado: true, prendido }),
      tutorCambiar: (d: { prendido: boolean }) => {
        prendido = d.prendido;
        return { ok: true, prendido };
      },
      async tutorDelPapel({ papel }: { papel: string }) {
        if (papel === 'Lento') await new Promise<void>(listo => (soltar = listo));
        return prendido ? { ...TARJETA, probo: `De ${papel}.` } : { hay: false };
      },
      tutorContestar({ opcion }: { opcion: number | null }) {
        dichas.push(opcion);
        return contesta;
      },
    },
    `import { pedirTutor, pintarTutor, quitarTutor } from './papeles/tutor/renderer/tarjeta.ts';
     import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     $('#aprobar').hidden = false;
     window.sinDespacho = () =>
       pintarVisor({ trabajo: '/a', ejercicio: '2026', sinLeer: [], corridas: [], correcciones: { yo: { sinNube: true } } });
     window.abrir = nombre => void pintarTutor(pedirTutor('/a', { rubro: '500', nombre }));
     window.boton = texto => [...document.querySelectorAll('#aprobar-tutor button')].find(b => b.textContent === texto);`,
  );
  t.after(pagina.cerrar);
  const { ver, hasta } = pagina;
  const dice = () => ver<string>(`$('#aprobar-tutor').textContent`);

  // La de un papel anterior, tarde, no se pinta.
  await ver(`abrir('Lento')`);
  await pagina.asienta();
  await ver(`abrir('Bancos')`);
  await hasta(`seVe('#aprobar-tutor')`);
  soltar!();
  await pagina.asienta();
  assert.match(await dice(), /De Bancos.*La NIA 505 \(por verificar\)\..*calidad del despacho/s);
  // Quien trabaja sin despacho no tiene a quién le llegue.
  await ver(`sinDespacho(); abrir('Bancos')`);
  await hasta(`!/calidad del despacho/.test($('#aprobar-tutor').textContent)`);

  assert.equal(await ver(`boton('Comprobar').disabled`), true);
  await ver(`boton('Uno').click(); boton('Comprobar').click()`);
  await hasta(`/No hay lugar/.test($('#aprobar-tutor').textContent)`);
  contesta = { ok: true, resultado: 'fallo', buena: 1, explicacion: 'Pide dos.' };
  await ver(`boton('Comprobar').click(); boton('Comprobar').click()`);
  await hasta(`/No exactamente.*Pide dos/s.test($('#aprobar-tutor').textContent)`);
  assert.deepEqual(dichas, [0, 0]);
  assert.deepEqual(
    await ver(`[...$('.tutor-opciones').children].map(b => [b.className, b.disabled].join())`),
    ['press no-era,true', 'press es-buena,true', 'press,true'],
  );
  await ver(`abrir('Caja')`);
  await hasta(`boton('Saltar')`);
  contesta = { ok: true, resultado: 'salto', buena: 1, explicacion: '' };
  await ver(`boton('Saltar').click()`);
  await hasta(`/La saltaste/.test($('#aprobar-tutor').textContent)`);

  await ver(`boton('Ya no me lo enseñes').click()`);
  await ver(`boton('Apagarlo').click()`);
  await hasta(`!seVe('#aprobar-tutor')`);
  await hasta(`$('#tutor-estado').textContent === 'Apagado'`);
  await ver(`$('#aprobar').hidden = true; $('#tutor-boton').click()`);
  await hasta(`seVe('#tutor-casilla')`);
  await ver(`$('#tutor-casilla').click()`);
  await hasta(`/^Prendido/.test($('#tutor-ajuste-mensaje').textContent)`);
  assert.equal(prendido, true);
});
