import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { leerVisitas } from '../../../cimientos/panel/comun/visitas.ts';
import { paraVer } from '../comun/ver.ts';

const decidida = {
  preliminar: { desde: '2026-01', hasta: '2026-09', fecha: '2026-10-05' },
  final: { desde: '2026-10', hasta: '2026-12' },
};

test('abrir la visita final pide un nombre, dice por qué no se pudo y conserva lo escrito', async t => {
  const pedidas: unknown[] = [];
  const respuestas: unknown[] = [{ error: 'La carpeta no contesta.' }, { ok: true, mensaje: null }];
  const pagina = await abrirTodo(
    {
      abrirVisitaFinal: (dicho: unknown) => {
        pedidas.push(dicho);
        return respuestas.shift();
      },
    },
    `import { recibirCambios, repintarVisor } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { repintarVisor });
     window.llega = abierta => recibirCambios({ trabajo: '/a', sinLeer: [], visitas: abierta });`,
  );
  t.after(pagina.cerrar);
  const { ver } = pagina;
  const llega = (abierta: string) =>
    ver(`llega(${JSON.stringify(paraVer(leerVisitas({ decidida, abierta })))})`);
  await llega('preliminar');
  await ver(`$('#lista-visitas .plegable-boton').click()`);
  await ver(`$('#abrir-final').click()`);
  await ver(`$('#visita-si').click()`);
  assert.match(await ver<string>(`$('#visita-mensaje').textContent`), /Escribe tu nombre/);
  await ver(`$('#visita-quien').value = ' Ana '`);
  // Lo que llegue mientras tanto no cierra la forma ni borra su nombre.
  await llega('preliminar');
  await ver(`$('#visita-si').click()`);
  await pagina.asienta();
  assert.equal(await ver(`$('#visita-mensaje').textContent`), 'La carpeta no contesta.');
  await ver(`$('#visita-si').click()`);
  await pagina.asienta();
  assert.deepEqual(pedidas, [{ quien: 'Ana' }, { quien: 'Ana' }]);
  // Aunque se pinte otra vez antes de que el panel la vuelva a leer.
  await ver(`repintarVisor('visitas')`);
  assert.equal(await ver(`seVe('#abrir-final')`), false);
  await llega('final');
  assert.deepEqual(
    [await ver(`seVe('#visita-forma')`), await ver(`seVe('#abrir-final')`)],
    [false, false],
  );
  assert.deepEqual(await ver(`textos('#visitas-filas .chip')`), ['Terminada', 'En curso']);
  // Antes de su día no está en curso: el calendario dice cuánto falta.
  decidida.preliminar.fecha = '2999-10-05';
  await llega('preliminar');
  assert.deepEqual(await ver(`textos('#visitas-filas .chip')`), [
    'Empieza el 5 de octubre de 2999',
    'Después',
  ]);
});

test('con el legajo cerrado, o sin encargo, ya no se ofrece decidir la materialidad', async t => {
  const pagina = await abrirTodo({});
  t.after(pagina.cerrar);
  const recomendada = {
    texto: 'Global $2 · de ejecución $1 · trivial $0',
    base: null,
    cuando: null,
  };
  const pendientes = { abiertas: [], resueltas: 0, cerradas: [], vara: null, recomendada };
  const correo = { total: 0 };
  const sinEncargo = { correo, lista: { total: 0, faltan: 0, markdown: '' }, sinEncargo: true };
  for (const [cerrado, pedidoAlCliente] of [
    [null, null],
    ['2027-04-01', null],
    [null, sinEncargo],
  ] as const) {
    const suyo = { pendientes, fechas: { legajo: { cerrado } }, pedidoAlCliente };
    await pagina.ver(`pintarVisor(${JSON.stringify({ trabajo: '/a', sinLeer: [], ...suyo })})`);
    assert.equal(
      await pagina.ver(`seVe('#aviso-materialidad')`),
      cerrado === null && pedidoAlCliente === null,
    );
  }
  // A quien pidió otras cifras no se le manda a un chat donde ya no hay qué decidir.
  for (const [estado, dice] of [
    ['abierta', /decidas en el chat\.$/],
    ['contestada', /otra vez al asistente en “Antes de firmar”\.$/],
  ] as const) {
    const preguntas = [{ id: 'Q1', estado, materialidadDe: '2026' }];
    const suyo = { trabajo: '/b', sinLeer: [], ejercicio: '2026', pendientes, preguntas };
    await pagina.ver(`pintarVisor(${JSON.stringify(suyo)})`);
    assert.match(await pagina.ver<string>(`$('#aviso-materialidad-nota').textContent`), dice);
  }
});

test('a quien no decide las visitas se le dice quién lo hace', async t => {
  const pagina = await abrirTodo({});
  t.after(pagina.cerrar);
  const visitas = paraVer(leerVisitas({ recomendada: decidida }));
  for (const [rol, dice] of [
    [null, /Las decide el encargado o el socio de la auditoría\.$/],
    ['encargado', /falta que lo decidas en el chat\.$/],
  ] as const) {
    const correcciones = { avisos: [], socio: [], decide: {}, yo: { rol } };
    const equipo = { activo: true, papeles: {}, compus: [] };
    await pagina.ver(
      `pintarVisor(${JSON.stringify({ trabajo: '/a', sinLeer: [], visitas, correcciones, equipo })})`,
    );
    await pagina.ver(`$('#lista-visitas .plegable-boton[aria-expanded="false"]')?.click()`);
    assert.match(await pagina.ver<string>(`$('#aviso-visita-texto').textContent`), dice);
    // Su pregunta pudo no llegar al chat de esta compu: aquí se pide.
    assert.deepEqual(await pagina.ver(`textos('#visita-decidir button')`), ['Decidir las visitas']);
  }
});
