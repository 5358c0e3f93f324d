import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import type { CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import { crearActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { crearQuien } from '../../../cimientos/nube/principal/quien.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearNoche } from './noche.ts';

test('la hora que se acaba de guardar no la regresa una cuenta que ya venía en camino', async () => {
  const datos = carpetaPasajera();
  const nube = await abrirNube(join(datos, 'nube'));
  const cuenta = (desde: number) =>
    ({ datos: { noche_actualizar: { desde } } }) as unknown as CuentaLeida;
  let llega = (_: CuentaLeida) => {};
  const lecturas = [new Promise<CuentaLeida>(listo => (llega = listo)), cuenta(5)];
  const actualizacion = crearActualizacion(datos);
  const configNube = () => leerConfig(nube.config);
  const quien = crearQuien({ datos, configNube, leerCuenta: async () => lecturas.shift()! });
  const noche = crearNoche({ ...quien, configNube, actualizacion, ahora: () => new Date() });
  const anotadas = new Promise<void>(listo =>
    quien.alLeerCuenta(leida => {
      noche.anotarNoche(leida);
      listo();
    }),
  );
  const enCamino = quien.leerCuenta();
  assert.deepEqual(await noche.guardarNoche(5), { ok: true });
  llega(cuenta(3));
  await Promise.all([enCamino, anotadas]);
  assert.equal((actualizacion.leer().noche as { desde: number }).desde, 5);
  await nube.cerrar();
});
