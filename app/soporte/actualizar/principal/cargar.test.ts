/*
 * Installs a small copy in a temporary folder and checks when cargarActualizador gives an updater
 * and when it gives null. The steps share that copy and build on each other: the origin file, the
 * unwritable folder and version.json are changed in turn, so their order matters. The last step
 * checks that a version that failed to open is both reported and logged.
 */
import assert from 'node:assert/strict';
import { rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { Actualizador } from './actualizador.ts';
import { cargarActualizador } from './cargar.ts';
import { LLAVE, publicar } from './instalador/de-prueba.ts';
import { instalarEn, origenEnTexto } from './instalador/publicar.ts';
import { Registro } from './registro.ts';

test('sólo una copia instalada tiene actualizador, y dice si la nueva no abrió', async () => {
  const raiz = carpetaPasajera();
  const copia = join(raiz, 'Varemo');
  await instalarEn(copia, raiz, await publicar(raiz, '0.1.0'));
  const recursos = join(copia, 'versiones', '0.1.0');
  const registro = new Registro(join(raiz, 'actualizador.log'));
  // Both callbacks write here, so one list shows which was called and in what order.
  const regresos: string[] = [];
  const cargar = (mas: object = {}, foto = false) =>
    cargarActualizador({
      actual: '0.1.0',
      foto,
      actualizador: new Actualizador(),
      registro,
      sistema: { instalada: true, plataforma: 'linux', recursos, ...mas },
      salir() {},
      reabrirAlAcabar() {},
      alSalir() {},
      alEsperar: () => regresos.push('espera'),
      alRegresar: ({ version }) => regresos.push(version),
    });
  // Sin saber de dónde vienen ni con qué llave, no se baja ninguna.
  assert.equal(await cargar(), null);
  writeFileSync(join(recursos, 'app-update.yml'), origenEnTexto('http://127.0.0.1:9', LLAVE));
  // Each case breaks one condition while the origin file is already there, so a null can't come
  // from lacking it.
  for (const nada of [{ instalada: false }, { recursos: raiz }, { plataforma: 'darwin' as const }])
    assert.equal(await cargar(nada), null);
  assert.equal(await cargar({}, true), null);
  assert.deepEqual(regresos, []);

  // Donde no se puede escribir la renueva quien la puso ahí.
  const provisional = join(copia, 'provisional');
  rmSync(provisional, { recursive: true });
  // A plain file where the folder belongs makes the copy impossible to change, whatever
  // permissions the user running the test has.
  writeFileSync(provisional, '');
  assert.equal(await cargar(), null);
  rmSync(provisional);

  const fallo = { version: '0.2.0', veces: 1, porque: 'acabó con 1' };
  // The same shape the launcher writes on going back to the earlier version. Since abre equals the
  // running 0.1.0, alEsperar isn't called and only 0.2.0 lands in regresos.
  writeFileSync(join(copia, 'version.json'), JSON.stringify({ abre: '0.1.0', fallo }));
  const updater = await cargar();
  assert.deepEqual([updater?.registro, regresos], [registro, ['0.2.0']]);
  assert.match(
    registro.ultimos(1)[0]!,
    /warn La 0\.2\.0 no abrió \(acabó con 1\): sigue la 0\.1\.0$/,
  );
});
