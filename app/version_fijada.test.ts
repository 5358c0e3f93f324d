import { copyFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { abrirNube } from '../suplentes/nube/servidor.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion, darDeAlta } from './de-prueba.ts';

test('una versión nueva espera a que termine la visita, hasta que un socio la deja pasar', async t => {
  const raiz = carpetaPasajera();
  const nube = await abrirNube(join(raiz, 'nube'));
  t.after(() => nube.cerrar());
  mkdirSync(nube.publicadas, { recursive: true });
  writeFileSync(join(nube.publicadas, 'latest.yml'), 'version: 9.0.0\n');

  const casa = join(raiz, 'julian');
  mkdirSync(join(casa, '.varemo'), { recursive: true });
  const socio = nube.config.replace('nube.json', 'nube-socio.json');
  copyFileSync(socio, join(casa, '.varemo', 'nube.json'));
  const app = await abrirAplicacion(casa, { VAREMO_NUBE_URL: nube.direccion });
  t.after(app.cerrar);
  const { ver, hasta, dice, pica } = app;
  await hasta(`vistaActual && vistaActual !== 'abriendo'`);
  await ver(`vistaActual === 'alta' || mostrar('alta')`);
  const trabajo = await darDeAlta(app, casa);
  // Como quedan al decidirlas.
  const archivo = join(trabajo, '_control', 'avance.json');
  const avance = JSON.parse(readFileSync(archivo, 'utf8'));
  for (const delAnio of Object.values<Record<string, unknown>>(avance.ejercicios))
    delAnio.visitas = {
      decidida: { preliminar: { fecha: '2020-01-01' } },
      abierta: 'preliminar',
    };
  writeFileSync(archivo, JSON.stringify(avance));

  // Al volver la nube se revisa otra vez, sin esperar una hora.
  nube.falla = 'sin-nube';
  await hasta(`varemo.revisarRed().then(red => red?.tipo === 'sin_nube')`);
  nube.falla = 'bien';
  await hasta(`varemo.revisarRed().then(red => red?.tipo !== 'sin_nube')`);
  await dice('#aviso-version-texto', /^Hay una versión nueva$/);
  // La regla vale desde que se pone: al salir ya no se instalaría.
  await ver(`varemo.guardarReglas({ fijar_version: true })`);
  await dice('#letrero-titulo', /^Varemo 9\.0\.0 espera a que termine la visita$/);
  await pica('#letrero-pie button', 'Dejarla pasar');
  await pica('#letrero .pregunta-quita button', 'Dejarla pasar');
  await dice('#aviso-version-texto', /^Hay una versión nueva$/);
  await hasta(`!document.querySelector('#letrero').checkVisibility()`);
});
