import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import type { PlanId } from '../../../fila/turnos/comun/plan/planes.ts';
import { vistaPlan } from '../../../fila/turnos/comun/plan/vista.ts';

test('con un plan de equipo, el panel pregunta qué lugar es y deja de preguntar al saberlo', async t => {
  const equipo = { conectado: true, metodo: 'claude.ai', plan: 'team' };
  let elegido: PlanId | null = null;
  let falla = true;
  const pagina = await abrirTodo(
    {
      planClaude: () => vistaPlan(equipo, elegido, null, null),
      elegirPlan(id: PlanId) {
        if (falla) return { error: 'No hay espacio en la compu.' };
        elegido = id;
        return vistaPlan(equipo, id, null, null);
      },
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     recibirCambios({ trabajo: '/a', sinLeer: [], corridas: [], avance: { rubros: [], papeles: [] } });
     window.picar = (donde, texto) =>
       [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto).click();`,
  );
  t.after(pagina.cerrar);
  const fila = '[data-clave="lugar"]';
  await pagina.hasta(`$('${fila}')`);
  await pagina.ver(`picar('${fila}', 'Premium')`);
  await pagina.ver(`picar('${fila}', 'Guardar el lugar')`);
  await pagina.hasta(`$('${fila}').textContent.includes('No hay espacio en la compu.')`);
  falla = false;
  await pagina.ver(`picar('${fila}', 'Guardar el lugar')`);
  await pagina.hasta(`!$('${fila}')`);
  assert.equal(elegido, 'team_premium');
  assert.deepEqual(pagina.errores, []);
});
