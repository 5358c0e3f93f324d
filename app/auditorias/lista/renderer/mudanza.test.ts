import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, auditoria, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { AltaForm } from '../../../cimientos/nucleo/comun/alta.ts';

const MUDADA = auditoria('Añil', '2026');
const mudanza = {
  empresa: 'Añil',
  ejercicio: '2026',
  faltan: ['equipo', 'legajo'],
  carpetas: { cliente: '/casa/cliente', equipo: null, legajo: null },
};
let actual: string | null = MUDADA.trabajo;
const revisadas: AltaForm[] = [];
const pedidos: string[] = [];
let reelegida: object = { ok: true, misma: false, cambio: true, puede: true, ruta: '' };
let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    {
      auditorias: () => ({ actual, auditorias: [MUDADA] }),
      auditoria: () => actual && { trabajo: actual, alta: { empresa: 'Añil' }, mudanza },
      abrirSesion: () => pedidos.push('sesión'),
      reelegirCarpeta: () => reelegida,
      revisarAlta(alta: AltaForm) {
        revisadas.push(alta);
        const datos = { ...alta, trabajo: alta.trabajo };
        return {
          datos,
          errores: {},
          avisos: {},
          faltan: ['equipo'],
          listo: false,
          sin_permiso: [],
        };
      },
      soltarAuditoria() {
        pedidos.push('soltar');
        actual = null;
        return true;
      },
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.pintarVisor = pintarVisor;`,
  );
});
after(() => pagina.cerrar());

test('una que cambió de lugar pide sus carpetas sin abrir a su asistente, y salir no la quita de la lista', async () => {
  await pagina.hasta(
    `$('#vista-alta').checkVisibility() && $('#alta-estado').textContent.startsWith('Falta')`,
  );
  assert.equal(
    await pagina.ver(`$('#vista-alta-titulo').textContent`),
    'Esta auditoría cambió de lugar.',
  );
  const { trabajo, cliente, equipo, union } = revisadas.at(-1)!;
  assert.deepEqual(
    [trabajo, cliente, equipo, union],
    [MUDADA.trabajo, '/casa/cliente', null, undefined],
  );
  // Ni cómo se llama, ni de qué año es, ni dónde trabaja, ni lo que ya contestó se le vuelve a preguntar.
  const sabidas = ['#alta-nota-nombre', '[data-campo="trabajo"] .elegir', '#alta-anterior'];
  for (const cual of [...sabidas, '#alta-anio-mas'])
    assert.equal(await pagina.ver(`$('${cual}').checkVisibility()`), false, cual);
  assert.equal(await pagina.ver(`$('#alta-ejercicio').disabled`), true);
  // Sin el legajo que tenía también se guarda: se le dice antes.
  const delLegajo = `$('[data-campo="legajo"] .mensaje-campo').textContent`;
  assert.match(String(await pagina.ver(delLegajo)), /^Esta auditoría tenía uno/);
  await pagina.ver(`$('#alta-cancelar').click()`);
  await pagina.hasta(`$('#vista-asistente').checkVisibility()`);
  assert.deepEqual(pedidos, ['soltar']);
  assert.equal(await pagina.ver(`textos('#auditorias .nombre-auditoria').join()`), 'Añil');
});

test('la carpeta que no se encuentra se vuelve a elegir, salvo la de un año cerrado', async () => {
  const seDice = (legajo: object) => {
    const avance = { papeles: [], legajo };
    const suyo = {
      trabajo: '/otra//2025',
      empresa: 'Otra',
      ejercicio: '2025',
      sinLeer: [],
      avance,
    };
    const registro = JSON.stringify({ ...suyo, perdidas: [{ rol: 'cliente' }] });
    return pagina.ver(`pintarVisor(${registro}), !$('#aviso-perdidas').hidden`);
  };
  assert.equal(await seDice({}), true);
  assert.equal(await seDice({ cerrado: '2026-05-20' }), false);
  // La que se acaba de elegir ya no falta, aunque el panel tarde en volver a buscarla.
  await seDice({});
  await pagina.ver(`$('#aviso-perdidas .aviso-botones button').click()`);
  await pagina.asienta();
  assert.equal(await pagina.ver(`$('#aviso-perdidas').hidden`), true);

  // La caja de elegir no detiene lo demás: quien ya ve otra auditoría también se entera de que no se cambió.
  await seDice({});
  let contestar = (_: object) => {};
  reelegida = new Promise<object>(listo => {
    contestar = listo;
  });
  await pagina.ver(`$('#aviso-perdidas .aviso-botones button').click()`);
  await pagina.ver(`pintarVisor({ trabajo: '/tercera//2025', empresa: 'Tercera', sinLeer: [] })`);
  contestar({ error: 'Es la de “Añil”.' });
  await pagina.hasta(
    `document.body.textContent.includes('En “Otra”, ejercicio 2025: “Volver a elegirla”: Es la de “Añil”.')`,
  );
});
