import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { nuevoId } from '../comun/espera.ts';
import { abrirAplicacion, armarCasa } from './de-prueba.ts';
import * as guardado from './mensajes/guardado.ts';

const casa = await armarCasa();
const nueva = (nombre: string) => {
  const trabajo = join(casa.raiz, nombre);
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  return comoTrabajo(trabajo);
};
const dichos = (trabajo: string) =>
  guardado.leer(trabajo).flatMap(uno => (uno.quien === 'persona' ? [uno.texto] : []));

test('lo dicho a una auditoría llega a ésa, y lo escrito no se pierde al guardar la caja', async t => {
  const [una, otra] = [nueva('Una'), nueva('Otra')];
  const app = abrirAplicacion(casa, () => {});
  t.after(() => app.sesiones.cerrarSesiones());
  // Quedó de antes, y la página guarda su caja primero que nada.
  writeFileSync(
    join(una, '_control/en_espera.json'),
    JSON.stringify([{ id: nuevoId(), texto: 'De antes', adjuntos: [] }]),
  );
  app.ver(una);
  await app.canales.guardarEscrito({
    trabajo: una,
    cajas: [{ texto: 'A medias', archivos: [] }],
    esperan: [],
  });
  await app.canales.abrirSesion();
  assert.deepEqual(dichos(una), ['De antes']);

  await app.canales.enviar({ texto: 'No me contestes', visible: 'No me contestes' });
  while (!app.sesiones.enVista()!.ocupada) await pausa(10);
  await pausa(300);
  const id = nuevoId();
  await app.canales.enviar({ texto: 'Mejor no', visible: 'Mejor no', esperar: id });
  await app.canales.quitarEspera(id);
  // La página todavía no lo trae en su caja.
  await app.canales.guardarEscrito({ trabajo: una, cajas: [], esperan: [id] });
  assert.equal((await app.canales.loEscrito(una))?.texto, 'Mejor no');
  // Se fue antes de que la página trajera lo guardado.
  const cajas = [{ texto: 'Deprisa', archivos: [] }];
  await app.canales.guardarEscrito({ trabajo: una, cajas, esperan: [], seSuma: true });
  assert.equal((await app.canales.loEscrito(una))?.texto, 'Deprisa\n\nMejor no');

  assert.equal(await app.sesiones.decirle(otra, { texto: 'Sigue', visible: 'Sigue' }), true);
  assert.deepEqual([dichos(una).includes('Sigue'), dichos(otra)], [false, ['Sigue']]);
});

test('al ver otro año de la misma auditoría, lo que el asistente contesta antes de abrir su chat sale una vez', async t => {
  const llego: unknown[] = [];
  const app = abrirAplicacion(casa, (_, dato) => llego.push(dato));
  t.after(() => app.sesiones.cerrarSesiones());
  const trabajo = nueva('Dos años');
  app.ver(trabajo);
  await app.canales.abrirSesion();
  app.ver(trabajo);
  llego.length = 0;
  await app.sesiones.decirle(trabajo, { texto: 'Hola', visible: 'Hola' });
  while (app.sesiones.enVista()!.ocupada) await pausa(10);
  assert.deepEqual(llego, []);
  const abierta = await app.canales.abrirSesion();
  assert.ok(abierta && abierta.chat.at(-1)?.quien === 'asistente');
});
