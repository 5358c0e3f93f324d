import assert from 'node:assert/strict';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as espera } from 'node:timers/promises';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { crearLetra } from './letra.ts';

const casa = carpetaPasajera();

function ventanaDePrueba() {
  const hecho: unknown[] = [];
  return {
    hecho,
    destruida: false,
    async ponerZoom(factor: number) {
      hecho.push(factor);
    },
    decir(canal: string, dato?: unknown) {
      hecho.push([canal, (dato as { letra: string }).letra, (dato as { texto: string }).texto]);
    },
  };
}

async function guardado(archivo: string, esperado: string) {
  for (
    let i = 0;
    i < 1000 && !(existsSync(archivo) && readFileSync(archivo, 'utf8') === esperado);
    i++
  )
    await espera(10);
  assert.equal(readFileSync(archivo, 'utf8'), esperado);
}

test('cada cambio llega a la ventana y al disco, y la próxima vez empieza ahí', async () => {
  const archivo = join(casa, 'datos', 'apariencia.json');
  const ventana = ventanaDePrueba();
  const letra = crearLetra({ archivo, ventana: () => ventana });
  assert.deepEqual([letra.leerLetra(), letra.leerTexto()], ['grande', 'normal']);
  letra.atajo('menos');
  letra.atajo('mas');
  letra.atajo('mas');
  assert.equal(letra.ponerTexto('mas').escala, 1.2);
  assert.deepEqual(ventana.hecho, [
    1,
    ['letra:cambio', 'normal', 'normal'],
    1.15,
    ['letra:cambio', 'grande', 'normal'],
    1.3,
    ['letra:cambio', 'mas', 'normal'],
    // Sólo la letra: la ventana no cambia de tamaño.
    ['letra:cambio', 'mas', 'mas'],
  ]);
  await guardado(archivo, '{"letra":"mas","texto":"mas"}');
  assert.equal(crearLetra({ archivo, ventana: () => null }).leerLetra(), 'mas');
});

test('un archivo roto no estorba, y al fotografiarse ni se lee ni se escribe', async () => {
  const archivo = join(casa, 'roto.json');
  writeFileSync(archivo, '[1,');
  assert.equal(crearLetra({ archivo, ventana: () => null }).leerLetra(), 'grande');
  const foto = crearLetra({ archivo: null, inicial: { letra: 'mas' }, ventana: () => null });
  assert.deepEqual([foto.leerLetra(), foto.leerTexto()], ['mas', 'normal']);
  assert.equal(foto.ponerLetra('normal').letra, 'normal');
});
