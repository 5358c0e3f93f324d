import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { abrirNube } from '../suplentes/nube/servidor.ts';
import { crearSincronizador } from '../suplentes/sincronizador/sincronizador.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import {
  abrirAplicacion,
  altaConSuPapel,
  carpetaDelDespacho,
  entrarDesdeElAlta,
  escogerCarpetas,
  irAlAlta,
} from './de-prueba.ts';
import { hastaQue } from './equipo/de-prueba.ts';

const QUIENES = { luis: 'auxiliar', ana: 'encargada', julian: 'socio' };

// Tres compus de verdad, cada una con su carpeta del equipo, y entre ellas un sincronizador que se porta mal.
test('quien se une a una auditoría de su equipo ve lo que ya se hizo, y nadie lo repite', async t => {
  const raiz = carpetaPasajera();
  const nube = await abrirNube(join(raiz, 'nube'));
  t.after(() => nube.cerrar());
  const abrir = async ([quien, suya]: [string, string]) => {
    const casa = join(raiz, quien);
    mkdirSync(join(casa, '.varemo'), { recursive: true });
    copyFileSync(join(raiz, 'nube', `nube-${suya}.json`), join(casa, '.varemo', 'nube.json'));
    const app = await abrirAplicacion(casa, { VAREMO_NUBE_URL: nube.direccion });
    t.after(app.cerrar);
    return { casa, app };
  };
  const equipos = Object.keys(QUIENES).map(quien =>
    carpetaDelDespacho(join(raiz, quien), 'equipo'),
  );
  const sincronizador = crearSincronizador(equipos, 5);
  const reloj = setInterval(sincronizador.paso, 500);
  t.after(() => clearInterval(reloj));

  const [suya, ...otras] = Object.entries(QUIENES);
  const luis = await abrir(suya!);
  await irAlAlta(luis.app);
  await altaConSuPapel(luis.app, luis.casa);

  for (const { app, casa } of await Promise.all(otras.map(abrir))) {
    await irAlAlta(app);
    await app.escribe('Comercial del Añil, S.A. de C.V.');
    await app.pica('#alta button', 'Unirme');
    await escogerCarpetas(app, casa);
    // Con la compu ocupada, lo de Luis llega a su carpeta después de que ella la escoge.
    await app.hasta(`(boton => {
      if (boton?.textContent === 'Reintentar') boton.click();
      return document.querySelector('#alta-continuar').ariaDisabled !== 'true';
    })(document.querySelector('#alta-union .boton-acento'))`);
    await entrarDesdeElAlta(app);
    await app.dice('#mientras-filas', /1 terminó en la compu de Luis Mora: espera revisión/);
    const trabajo = await app.ver<string>('varemo.carpeta()');
    // El alcance puede llegar después que el aviso: se junta solo.
    const elPapel = () => {
      const avance = JSON.parse(readFileSync(join(trabajo, '_control/avance.json'), 'utf8'));
      return Object.values<{ papeles: { estado: string; nota: string }[] }>(avance.ejercicios)[0]
        ?.papeles[0];
    };
    await hastaQue(() => elPapel()?.estado === 'espera', 'el alcance no llegó');
    assert.equal(elPapel()?.nota, 'Lo lleva Luis Mora.');
  }
});
