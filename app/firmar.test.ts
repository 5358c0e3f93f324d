/*
 * Drives the whole application through the decisions that belong to whoever signs. Each test opens
 * it on a temporary home, registers a company, feeds the work folder with the same Python programs
 * run from outside, and then clicks through the sections. The first runs against a local cloud
 * server with more than one partner; the second has no cloud and a person who signs alone. The
 * steps depend on each other: the signer is set before deciding, and the scope is recorded before
 * opening the quality section.
 */
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa } from '../plugin/de-prueba.ts';
import { abrirNube } from '../suplentes/nube/servidor.ts';
import { carpetaPasajera } from './cimientos/nucleo/principal/archivos.ts';
import { abrirAplicacion, darDeAlta, irAlAlta } from './de-prueba.ts';

/**
 * The paper points to its item by `clave`, so both must carry the same '500'.
 */
const ALCANCE = {
  rubros: [{ clave: '500', nombre: 'Bancos' }],
  papeles: [{ rubro: '500', nombre: 'Conciliación bancaria' }],
};

// Rosa es la titular del despacho, y el socio que firma.
test('quien firma decide si se puede auditar y quién revisa su calidad, y queda con su nombre', async t => {
  // The cloud's settings are copied into the home's `.varemo` before the application opens, and
  // its address goes in through the environment.
  const raiz = carpetaPasajera();
  const nube = await abrirNube(join(raiz, 'nube'));
  t.after(() => nube.cerrar());
  const casa = join(raiz, 'rosa');
  mkdirSync(join(casa, '.varemo'), { recursive: true });
  copyFileSync(nube.config, join(casa, '.varemo', 'nube.json'));
  const app = await abrirAplicacion(casa, { VAREMO_NUBE_URL: nube.direccion });
  t.after(app.cerrar);
  const { ver, hasta, dice, pica, escribe } = app;
  // The application chooses its first view by itself. Only once it has left 'abriendo' can it be
  // told whether `mostrar` is needed to reach the registration.
  await hasta(`vistaActual && vistaActual !== 'abriendo'`);
  await ver(`vistaActual === 'alta' || mostrar('alta')`);
  const trabajo = await darDeAlta(app, casa);
  const firma = await ver<{ error?: string }>(
    `varemo.ponerSocioFirma({ trabajo: ${JSON.stringify(trabajo)}, persona: 'titular' })`,
  );
  // The call reports a failure in `error` instead of throwing, so without this check the test
  // would go on with no signer and fail much later.
  assert.equal(firma.error, undefined, JSON.stringify(firma));

  // Lo que el asistente vio al conocer la empresa.
  const propuesta = {
    senales: [{ texto: 'El dueño decide todo.', fuente: 'la entrevista' }],
    recomienda: 'sustantivo',
    por_que: 'Con pruebas de detalle se cubre.',
  };
  const como = { cwd: trabajo, entrada: propuesta };
  assert.equal(programa('auditable.py', ['proponer', '--desde', '-'], como).falla, null);

  await pica('[data-seccion="firmar"] .plegable-boton');
  await pica('#firmar-auditable button', 'Decidir');
  await pica('#firmar-auditable .segmento button', 'Se puede');
  await pica('#firmar-auditable textarea');
  // The reason starts with a dash, as a command-line option would, and has to come back whole on
  // the page.
  await escribe('-Se ven todas sus facturas');
  await pica('#firmar-auditable .pregunta-quita .boton-acento');
  await dice('#firmar-auditable', /Lo decidiste tú.*“-Se ven todas sus facturas”/);
  const dicho = JSON.parse(readFileSync(join(trabajo, '_control', 'auditable.json'), 'utf8'));
  // The decisions are grouped by fiscal year; the first value is taken so that the test need not
  // know which year was registered.
  const [{ decision }] = Object.values(dicho.ejercicios) as [{ decision: { nombre: string } }];
  assert.equal(decision.nombre, 'Rosa Peña');

  // Con su alcance, decide también si otro socio revisa la calidad del encargo.
  const conAlcance = { cwd: trabajo, entrada: ALCANCE };
  assert.equal(programa('avance.py', ['alcance', '--desde', '-'], conAlcance).falla, null);
  await pica('[data-seccion="calidad"] .plegable-boton');
  await pica('.calidad-revision button', 'Decidir');
  await pica('.calidad-revision .segmento button', 'Lleva');
  // A reviewer is picked only because the answer was «Lleva»; the other test answers «No lleva»
  // and goes straight to the reason.
  await pica('.calidad-revisores .segmento button', 'Julián');
  await pica('.calidad-revision textarea');
  await escribe('-Conviene otra mirada');
  await pica('.calidad-revision .pregunta-quita .boton-acento');
  await dice('.calidad-revision', /La revisa Julián Ortega.*“-Conviene otra mirada”/);

  // Si desde hoy la firma él, junto a «Listo» ya no se lee la de antes.
  await pica('#calidad-filas button', 'Cambiar quién firma');
  // The new signer is the same partner who had just been named as quality reviewer.
  await pica('#calidad-filas .pregunta-quita .segmento button', 'Julián');
  await pica('#calidad-filas .pregunta-quita textarea');
  await escribe('Rosa está de licencia');
  await pica('#calidad-filas .pregunta-quita .boton-acento');
  await dice('#calidad-filas', /Listo: ahora la firma Julián Ortega/);
  // The text is read once, without waiting, so the cards must already show the new signer when
  // «Listo» appears.
  const tarjetas = await ver<string>(`document.querySelector('#calidad-filas').textContent`);
  assert.match(tarjetas, /Lo confirma Julián Ortega/);
});

test('quien trabaja por su cuenta firma lo suyo, y decide lo que le toca a quien firma', async t => {
  const casa = carpetaPasajera();
  const app = await abrirAplicacion(casa);
  t.after(app.cerrar);
  const { hasta, dice, pica, escribe } = app;
  await irAlAlta(app);
  const trabajo = await darDeAlta(app, casa);
  const como = { cwd: trabajo, entrada: ALCANCE };
  assert.equal(programa('avance.py', ['alcance', '--desde', '-'], como).falla, null);

  await pica('[data-seccion="firmar"] .plegable-boton');
  await pica('#firmar-mas button', 'La firmo yo');
  // Nothing is clicked before typing: the name field has to receive the focus when it opens.
  await escribe('Pedro Ibáñez');
  await pica('#firmar-mas .boton-acento');
  // Waits for the question to go away, since the quality decision is recorded under the name typed
  // here.
  await hasta(`!/quién firma/.test(document.querySelector('#firmar-mas').textContent)`);

  await pica('[data-seccion="calidad"] .plegable-boton');
  await pica('.calidad-revision button', 'Decidir');
  await pica('.calidad-revision .segmento button', 'No lleva');
  await pica('.calidad-revision textarea');
  await escribe('La empresa es chica');
  await pica('.calidad-revision .pregunta-quita .boton-acento');
  await dice('.calidad-revision', /Lo decidió Pedro Ibáñez.*“La empresa es chica”/);
});
