import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { LessonsRecord, LoQueSeAnota } from '../comun/puente.ts';
import { ejemplo } from '../principal/ejemplo.ts';

let pagina: Prueba;
const anotadas: LoQueSeAnota[] = [];
let tarda: Promise<object> | null = null;
const deCada: Record<string, LessonsRecord> = {};
before(async () => {
  pagina = await abrirTodo(
    {
      lecciones: ({ trabajo }: { trabajo: string }) => deCada[trabajo] ?? null,
      anotarLecciones(dicho: LoQueSeAnota) {
        anotadas.push(dicho);
        if (anotadas.length === 1) return { error: 'No hay lugar en el disco.' };
        if (tarda) return tarda;
        const suyo = deCada[dicho.trabajo]!;
        if (dicho.que === 'copiada') {
          deCada[dicho.trabajo] = { ...suyo, copiada: { quien: 'Ana', fecha: '2027-05-03' } };
          return { ok: true };
        }
        deCada[dicho.trabajo] =
          dicho.que === 'lecciones' ? { ...suyo, lecciones: dicho } : { ...suyo, opinion: dicho };
        return { ok: true };
      },
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     window.llega = recibirCambios;
     window.escribir = (s, dice) => Object.assign($(s), { value: dice }).dispatchEvent(new Event('input', { bubbles: true }));`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

async function llega(trabajo: string, legajo: object, mas = {}) {
  const fechas = { filas: [{ clave: 'x', titulo: 'X', pastilla: {} }], aviso: null, legajo };
  const base = { trabajo, empresa: 'A', ejercicio: '2026', sinLeer: [], fechas, ...mas };
  await ver(`llega(${JSON.stringify(base)})`);
  await pagina.asienta();
}
const cuentas = () =>
  ver<(string | null)[]>(
    `['lecciones', 'opinion'].map(c => $('#' + c).hidden ? null : $('#cuenta-' + c).textContent)`,
  );
const picar = async (cual: string) => {
  await ver(`$('${cual}').click()`);
  await pagina.asienta();
};
const BIEN = '#lecciones textarea';
const TERMINO = { puedeCerrar: true, cambiados: [] };
const EN_CURSO = { puedeCerrar: false, cambiados: [] };
const limpio = async () => ({
  ...(await ejemplo.lecciones({ trabajo: '' as never }))!,
  anterior: null,
});

test('salen al terminar, y lo que se escribe en una no se pierde ni pasa a otra', async () => {
  // La primera vez no se pudieron leer.
  await llega('/a', { ...EN_CURSO, cerrado: '20 de mayo' });
  assert.deepEqual(await cuentas(), [null, null]);
  Object.assign(deCada, { '/a': await limpio(), '/b': await limpio() });
  await llega('/a', EN_CURSO);
  assert.deepEqual(await cuentas(), [null, null]);
  await llega('/a', TERMINO);
  assert.deepEqual(await cuentas(), ['Por anotar', 'Por pedir']);

  await ver(`escribir('${BIEN}', 'El conteo')`);
  await picar('#lecciones .boton-acento');
  const mensaje = () => ver<string>(`$('.lecciones-forma .mensaje-campo').textContent`);
  assert.equal(await mensaje(), 'Escribe las tres y tu nombre.');
  await llega('/a', TERMINO);
  assert.equal(await ver(`$('${BIEN}').value`), 'El conteo');

  // La otra también acaba de terminar y tampoco tiene nada.
  await llega('/b', TERMINO);
  assert.equal(await ver(`$('${BIEN}').value`), '');
  await ver(`document.querySelectorAll('${BIEN}').forEach(c => { c.value = 'Algo, y más' })`);
  await ver(`escribir('#lecciones input', 'Ana')`);
  await picar('#lecciones .boton-acento');
  assert.equal(await mensaje(), 'No hay lugar en el disco.');
  await picar('#lecciones .boton-acento');
  const { trabajo, quien } = anotadas[1]!;
  assert.deepEqual([trabajo, quien], ['/b', 'Ana']);
  assert.deepEqual(await cuentas(), ['Anotadas', 'Por pedir']);
  assert.match(await ver(`$('#lecciones-mensaje').textContent`), /^Guardadas/);
  assert.equal(await ver(`$('#lecciones form').hidden`), true);
  // Una lista escrita renglón por renglón no se lee de corrido.
  assert.equal(await ver(`estilo('#lecciones-cuerpo p .tal-cual', 'whiteSpace')`), 'pre-line');
  await llega('/a', TERMINO);
  assert.equal(await ver(`$('${BIEN}').value`), 'El conteo');
});

test('el cliente contesta del 1 al 5; el año que sigue se lee lo que dejó éste', async () => {
  await llega('/b', TERMINO);
  // Quien copia las preguntas lo dice: a los demás ya no les sale por pedir, y lo que se escribe ahí se queda.
  await ver(`escribir('#opinion input', 'Luis')`);
  await picar('#opinion .boton-acento');
  await llega('/b', TERMINO, { lecciones: 1 });
  assert.deepEqual(await cuentas(), ['Anotadas', 'Pedida']);
  assert.match(await ver(`$('#opinion-copiada').textContent`), /Ana el 3 de mayo de 2027/);
  assert.equal(await ver(`$('#opinion input').value`), 'Luis');
  const enviar = () => picar('#opinion [type="submit"]');
  const nota = (n: number, cual: number) =>
    ver(`document.querySelectorAll('#opinion .segmento')[${n}].children[${cual - 1}].click()`);
  await ver(`escribir('#opinion input', 'Ana')`);
  for (const n of [0, 1, 2]) await nota(n, 4);
  await nota(2, 4);
  await enviar();
  assert.match(await ver(`$('#opinion form .mensaje-campo').textContent`), /del 1 al 5/);
  await nota(2, 5);
  await enviar();
  const { trato, utilidad, comentario } = anotadas.at(-1) as never;
  assert.deepEqual([trato, utilidad, comentario], [4, 5, '']);
  assert.equal(await ver(`$('#opinion form').hidden`), true);
  const dicho = () => ver<string>(`$('#opinion-cuerpo').textContent`);
  assert.match(await dicho(), /Lo que contestó: el trato, 4 de 5; [^.]* 5 de 5\./);

  // La que se anotó mal se corrige, sin volver a llenar las demás.
  await picar('#opinion [aria-expanded]');
  await nota(0, 1);
  await enviar();
  assert.match(
    await dicho(),
    /Lo que contestó: el trato, 1 de 5; los tiempos, 4 de 5; [^.]* 5 de 5\./,
  );

  // Lo que se anota en otra compu se ve sin volver a abrirla, y ya no se le pide otra vez.
  await llega('/a', TERMINO);
  assert.deepEqual(await cuentas(), ['Por anotar', 'Por pedir']);
  deCada['/a'] = { ...deCada['/b']!, ejercicio: '2026' };
  await llega('/a', TERMINO, { lecciones: 2 });
  assert.deepEqual(await cuentas(), ['Anotadas', 'Contestó']);
  // Lo que se escribía aquí sigue a la vista; donde no se llegó a escribir, lo que se anotó allá.
  assert.equal(await ver(`$('#lecciones form').hidden`), false);
  assert.deepEqual(await ver(`[...document.querySelectorAll('${BIEN}')].map(c => c.value)`), [
    'El conteo',
    'Algo, y más',
    'Algo, y más',
  ]);

  deCada['/c'] = { ...(await limpio()), anterior: { ...deCada['/b']!, ejercicio: '2025' } };
  await llega('/c', EN_CURSO);
  assert.deepEqual(await cuentas(), ['Del año pasado', 'Del año pasado']);
  assert.equal(await ver(`$('#lecciones form')`), null);
  deCada['/e'] = { ...(await limpio()), anterior: { ...deCada['/b']!, ejercicio: '2023' } };
  await llega('/e', EN_CURSO);
  assert.match(await ver(`$('#lecciones').textContent`), /Lo que dejó el último año \(2023\)/);
});

test('lo que no se anotó lo sabe también quien se fue a otra y ya regresó', async () => {
  let contestar = (_: object) => {};
  tarda = new Promise(listo => (contestar = listo));
  deCada['/d'] = await limpio();
  await llega('/d', TERMINO);
  await ver(`document.querySelectorAll('${BIEN}').forEach(c => { c.value = 'Algo' })`);
  await ver(`escribir('#lecciones input', 'Ana')`);
  await picar('#lecciones .boton-acento');
  await llega('/a', TERMINO);
  await llega('/d', TERMINO);
  contestar({ error: 'No hay lugar en el disco.' });
  await pagina.hasta(`$('#mensajes').textContent.includes('No quedó anotado lo que escribiste')`);
});
