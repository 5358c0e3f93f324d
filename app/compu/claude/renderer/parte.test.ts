import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { quienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import { vista } from '../comun/cuenta.ts';

const e: ClaudeCodeStatus = {
  instalado: true,
  version: '2.1.310 (Claude Code)',
  conectado: true,
  metodo: 'claude.ai',
  plan: 'team',
  cuenta: 'una',
};

test('cambiar de cuenta vuelve a preguntar si algo empezó a trabajar, y se puede dejar de esperar', async t => {
  const compu = { trabaja: {}, espera: false };
  const suVista = () =>
    vista({
      e,
      plan: null,
      privacidad: {},
      trabaja: quienTrabaja(compu.trabaja),
      espera: compu.espera,
    });
  const pedido: string[] = [];
  const pagina = await abrirTodo({
    cuentaClaude: suVista,
    salirClaude(modo: string) {
      pedido.push(modo);
      if (modo === 'detener') return { error: 'No se pudo salir de la cuenta de Claude.' };
      if (modo === 'ahora') {
        compu.trabaja = { corridas: [{ papel: 'Caja' }] };
        return { preguntar: true, ...suVista() };
      }
      compu.espera = true;
      return suVista();
    },
    noEsperarCuenta() {
      compu.espera = false;
      return suVista();
    },
  });
  t.after(pagina.cerrar);
  const parte = '#cuenta-cuerpo .parte-hoja:first-child .parte-cuerpo';
  const boton = (texto: string) =>
    pagina.ver(
      `[...document.querySelectorAll('${parte} button')].find(b => b.textContent === '${texto}').click()`,
    );
  const dice = (texto: string) => pagina.hasta(`$('${parte}')?.textContent.includes('${texto}')`);

  await pagina.ver(`abrirCuentaEn('Tu cuenta de Claude')`);
  await dice('Conectada con tu cuenta de Claude, plan Team.');
  await boton('Cambiar de cuenta');
  await dice('¿Cambiar de cuenta?');
  await boton('Salir y entrar con otra');
  await dice('Ahora trabaja “Caja”.');
  await boton('Detener y cambiar');
  await dice('No se pudo salir de la cuenta de Claude.');
  await boton('Cambiar de cuenta');
  await dice('Varemo está trabajando');
  await boton('Esperar a que termine');
  await dice('Cambias de cuenta en cuanto termine “Caja”.');
  await boton('No esperar');
  await dice('¿Ya no esperar?');
  await boton('Ya no esperar');
  await pagina.hasta(`!$('${parte}').textContent.includes('Cambias de cuenta')`);
  assert.deepEqual(pedido, ['ahora', 'detener', 'esperar']);
  // El aviso de arriba también lleva a ella desde otra vista.
  await pagina.ver(`$('#cuenta-cerrar').click(), mostrar('guia'), $('#aviso-cuenta').click()`);
  await pagina.hasta(`seVe('#cuenta')`);
  assert.deepEqual(pagina.errores, []);
});

test('sin Claude Code, o con Linux sin contestar, desde “Tu cuenta” se va a donde se arregla', async t => {
  let suyo: ClaudeCodeStatus = { instalado: false };
  const pagina = await abrirTodo({
    cuentaClaude: () =>
      vista({ e: suyo, plan: null, privacidad: {}, trabaja: quienTrabaja({}), espera: false }),
    estado: () => suyo,
    privacidad: () => ({}),
  });
  t.after(pagina.cerrar);
  const parte = '#cuenta-cuerpo .parte-hoja:first-child';
  const casos: [ClaudeCodeStatus, string, string][] = [
    [{ instalado: false }, 'Claude Code todavía no está en esta compu.', 'Conectar mi cuenta'],
    [{ instalado: false, linux: false }, 'Linux no está listo', 'Ver qué falta'],
  ];
  for (const [e, dice, boton] of casos) {
    suyo = e;
    await pagina.ver(`abrirCuentaEn('Tu cuenta de Claude')`);
    await pagina.hasta(`$('${parte}')?.textContent.includes('${dice}')`);
    assert.equal(await pagina.ver(`$('${parte} .pide-cuenta').textContent`), boton);
    await pagina.pica(`${parte} .pide-cuenta button`);
    await pagina.hasta(`seVe('#vista-conexion') && !seVe('#cuenta')`);
  }
  assert.deepEqual(pagina.errores, []);
});
