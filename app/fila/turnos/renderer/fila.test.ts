import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { preguntaEnergia } from '../comun/energia.ts';
import { compuChica } from '../comun/memoria/compu_chica.ts';
import type { PlanId } from '../comun/plan/planes.ts';
import { vistaPlan } from '../comun/plan/vista.ts';

let pagina: Prueba;
let elegido: PlanId | null = null;
let sePuede = true;
let arranca: object = {
  arranco: false,
  razon: 'espera a que se renueve tu límite de Claude, a las 6 p. m.',
};
const contestado: unknown[] = [];
const arrancados: unknown[] = [];
const cuenta = { conectado: true, metodo: 'claude.ai', plan: 'max' };
const planClaude = () => vistaPlan(cuenta, elegido, null, null);
before(async () => {
  pagina = await abrirTodo(
    {
      planClaude,
      elegirPlan(id: PlanId) {
        if (!sePuede) throw new Error('sin espacio');
        elegido = id;
        return planClaude();
      },
      arrancarYa(cual: unknown) {
        arrancados.push(cual);
        return { ok: true, ...arranca };
      },
      memoriaChica: () => compuChica(8 * 2 ** 30, 12, true),
      responderEnergia: (respuesta: unknown) => contestado.push(respuesta),
    },
    `import { ponerLetrero } from './fila/turnos/renderer/letrero.ts'; window.ponerLetrero = ponerLetrero;`,
  );
});
after(() => pagina.cerrar());

test('una pregunta sin contestar vuelve cuando se cierra el aviso que tomó su lugar', async () => {
  const { ver, pica } = pagina;
  const dice = () => ver(`seVe('#aviso-rutina') && $('#aviso-rutina strong')?.textContent`);
  const pregunta = { cual: 'pila', ...preguntaEnergia('pila', 62) };
  await ver(`mostrar('asistente')`);
  await ver(`preguntarEnergia(${JSON.stringify(pregunta)})`);
  await ver(`ponerLetrero({ texto: 'La rutina de hoy ya corrió.' })`);
  assert.equal(await dice(), undefined);
  await pica('#aviso-rutina button');
  await pagina.hasta(`$('#aviso-rutina strong')`);
  assert.equal(await dice(), '¿Sigo con pila?');
  await pica('#aviso-rutina button:last-child');
  assert.deepEqual([await dice(), contestado], [false, [{ cual: 'pila', valor: 'pausar' }]]);

  await ver(`preguntarEnergia(${JSON.stringify(pregunta)})`);
  await ver(`ponerLetrero({ texto: 'Otro aviso.' })`);
  await ver(`preguntarEnergia(${JSON.stringify(pregunta)})`);
  assert.equal(await dice(), '¿Sigo con pila?');
  await ver(`preguntarEnergia(null)`);
  assert.equal(await ver(`seVe('#aviso-rutina')`), true, 'el aviso no era de la pila');
  await pica('#aviso-rutina button');
  assert.equal(await dice(), false);
});

test('los papeles que esperan memoria dicen qué cerrar, y uno arranca si la persona lo pide', async () => {
  const { ver, pica } = pagina;
  const memoria = { texto: '“Caja” lleva 7 min', apps: null, reinicia: 'Reinicia.', llave: 'k' };
  const pintar = (dice: object | null) =>
    ver(`pintarVisor({ trabajo: '/a', sinLeer: [], memoria: ${JSON.stringify(dice)} })`);
  await pintar(memoria);
  const texto = `$('#cuerpo-aviso-memoria p').textContent`;
  assert.deepEqual(
    [await ver(`seVe('#cuerpo-aviso-memoria')`), await ver(texto)],
    [false, memoria.texto],
  );
  await pica('#aviso-memoria .aviso-cabeza');
  await pica('#memoria-noche');
  assert.match(
    await ver<string>(`$('#despierta .leyes-cuerpo').innerText`),
    /la compu no se duerme/,
  );
  await pica('#despierta-cerrar');
  await pica('#aviso-memoria .aviso-botones button:last-child');
  await pintar({ ...memoria, texto: '“Bancos” lleva 5 min', llave: 'b' });
  assert.equal(await ver(`seVe('#aviso-memoria .pregunta-quita')`), true, 'la pregunta sigue');
  await pica('#aviso-memoria .pregunta-quita button:last-child');
  await pagina.hasta(
    `/Sigue en la fila: espera a que .* a las\\s6\\sp\\.\\sm\\./.test($('#aviso-memoria .pregunta-quita')?.innerText)`,
  );
  await pica('#aviso-memoria .pregunta-quita .boton-texto');
  assert.deepEqual(arrancados, [{ llave: 'k' }], 'el que la persona leía al picar');

  // Ya arrancó: aunque la fila no haya dado otra vuelta, no se dice que sigue esperando.
  arranca = { arranco: true };
  await pintar({ ...memoria, texto: '“Caja” lleva 9 min' });
  await pica('#aviso-memoria .aviso-botones button:last-child');
  await pica('#aviso-memoria .pregunta-quita button:last-child');
  await pagina.hasta(`${texto}.startsWith('Arrancó:')`);
  await pagina.hasta(`/^Arrancó:/.test($('#globo:popover-open')?.innerText)`);
  await pintar({ ...memoria, texto: '“Caja” lleva 10 min' });
  assert.match(await ver<string>(texto), /^Arrancó:/);
  await pintar({ ...memoria, texto: '“Bancos” lleva 6 min', llave: 'b' });
  assert.equal(await ver(texto), '“Bancos” lleva 6 min');
  await ver('cerrarTodo()');
  assert.equal(await ver(`seVe('#cuerpo-aviso-memoria')`), false);
  await pintar(null);
  assert.equal(await ver(`seVe('#aviso-memoria')`), false);

  // La compu chica se dice una vez, plegada, hasta que la persona dice que ya entendió.
  await pica('#memoria-chica .aviso-cabeza');
  assert.equal(
    await ver(`$('#memoria-chica .aviso-rotulo').textContent`),
    'Tu compu tiene 8 GB de memoria',
  );
  await pica('#memoria-chica .aviso-botones button');
  assert.equal(await ver(`seVe('#memoria-chica')`), false);
});

test('el plan se escoge en la hoja; si no se guarda, sigue el de antes', async () => {
  const { ver, pica, hasta } = pagina;
  await pica('#cuenta-boton');
  await hasta(
    `$('.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) .chip.warn')?.textContent === 'Falta elegirlo'`,
  );
  await pica(
    '.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) > .parte-titulo > .parte-boton',
  );
  const marcado = `$('.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) [aria-checked="true"]')?.textContent`;
  await pica(
    '.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) [data-valor="max_20x"]',
  );
  await hasta(
    `$('.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) .chip')?.textContent === 'Ultra' && !$('.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) [aria-busy]')`,
  );
  sePuede = false;
  await pica(
    '.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) [data-valor="max_5x"]',
  );
  await hasta(`$('.plan-claude .es-error')?.textContent.startsWith('No se pudo guardar')`);
  assert.equal(await ver(marcado), 'Ultra');
  assert.equal(elegido, 'max_20x');
  assert.deepEqual(pagina.errores, []);
  assert.equal(
    await ver(
      `textos('.parte-hoja:has(> .parte-titulo > .parte-boton [data-icono="medidor"]) .como-funciona p').length`,
    ),
    2,
  );
});
