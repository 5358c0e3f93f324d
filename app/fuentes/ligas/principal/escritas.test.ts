import assert from 'node:assert/strict';
import test from 'node:test';
import { crearEscritas } from './escritas.ts';

test('una dirección que escribió el asistente se abre sola si es oficial o del OneDrive de la auditoría; las demás, cuando alguien la leyó', async () => {
  const abiertas: string[] = [];
  const suyo = 'https://x-my.sharepoint.com/personal/ana_x_mx/Documents/';
  const escritas = crearEscritas(
    async () => ({ codigo: 0, salida: JSON.stringify({ ligas: [suyo] }) }) as never,
    async url => abiertas.push(url) > 0,
  );
  const casos: [string, boolean][] = [
    ['https://www.sat.gob.mx/consulta?re=X', true],
    ['https://www.banxico.org.mx/tipcamb/', true],
    [`${suyo}Legajo/Bancos.xlsx?web=1`, true],
    ['https://x-my.sharepoint.com/:x:/g/personal/ana_x_mx/Exyz', true],
    ['https://sitio.mx/Acta.pdf?saldo=960000', false],
    ['https://sat.gob.mx@sitio.mx/', false],
    ['https://sat.gob.mx.sitio.mx/', false],
    ['https://nogob.mx/', false],
    ['http://www.sat.gob.mx/', false],
    ['https://www.sat.gob.mx:8443/', false],
    ['https://x-my.sharepoint.com/personal/otro_x_mx/a', false],
    ['https://otro-my.sharepoint.com/personal/ana_x_mx/a', false],
    ['https://x-my.sharepoint.com.sitio.mx/personal/ana_x_mx/a', false],
  ];
  for (const [direccion, sola] of casos) {
    abiertas.length = 0;
    const dicho = await escritas.abrir(direccion, '/a');
    assert.deepEqual([!!dicho.ok, abiertas], [sola, sola ? [direccion] : []], direccion);
    if (sola) continue;
    assert.equal(dicho.porConfirmar?.direccion, direccion);
    // Con el sí a otra, no.
    assert.ok(!(await escritas.abrir(direccion, '/a', 'https://sitio.mx/')).ok);
    assert.ok((await escritas.abrir(direccion, '/a', direccion)).ok);
  }
  // De la que lleva otra compu no se sabe cuál es su OneDrive.
  assert.ok(!(await escritas.abrir(suyo, null)).ok);
  assert.equal((await escritas.abrir('https://www.a.mx/x', '/a')).porConfirmar?.sitio, 'a.mx');
});
