import assert from 'node:assert/strict';
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearPreparaciones } from './preparacion.ts';

test('cómo va la preparación de cada ejercicio, cuánto tardaron otras y cuánto pesa el legajo', async () => {
  const [trabajo, ilegible] = [carpetaPasajera(), carpetaPasajera()];
  mkdirSync(join(ilegible, '_control', 'avance.json'), { recursive: true });
  let ejemplo = false;
  const escribir = (nombre: string, texto: string) =>
    writeFileSync(join(trabajo, '_control', nombre), texto);
  mkdirSync(join(trabajo, '_control'));
  const { prepDe, medidasPreparacion, legajoMb } = crearPreparaciones({
    leerRegistro: () => ({ actual: null, recientes: ['/no está', ilegible, trabajo] }),
    leerAlta: async t =>
      t === '/no está' ? null : { ejemplo, ejercicios: { 2025: {}, 2024: {} } },
  });
  assert.deepEqual([await prepDe(trabajo), await legajoMb(trabajo)], [null, null]);
  const lista = { estado: 'lista', tardo_min: 270, medida: { legajo: { mb: 120.5 } } };
  const ejercicios = {
    2024: { preparacion: { estado: 'pendiente' } },
    2025: { preparacion: lista },
  };
  escribir('avance.json', JSON.stringify({ ejercicios }));
  assert.deepEqual(await prepDe(trabajo), lista);
  assert.deepEqual(
    await enElAno(trabajo, '2024', () => prepDe(trabajo)),
    ejercicios[2024].preparacion,
  );
  assert.deepEqual(await medidasPreparacion(), [{ tardo_min: 270, legajo_mb: 120.5 }]);

  escribir('legajo_lista.tsv', 'ruta\tocteto\n');
  assert.equal(await legajoMb(trabajo), 0);
  escribir('legajo_lista.tsv', 'ruta\toctetos\na\t1240000\nb\tno sé\n\nc\t20000\n');
  utimesSync(join(trabajo, '_control', 'legajo_lista.tsv'), 1, 1);
  assert.equal(await legajoMb(trabajo), 1.3);
  escribir(
    'avance.json',
    JSON.stringify({ ejercicios: { 2025: { preparacion: { estado: 'lista', tardo_min: 90 } } } }),
  );
  assert.deepEqual(await medidasPreparacion(Date.now() + 60_001), [
    { tardo_min: 90, legajo_mb: 1.3 },
  ]);
  ejemplo = true;
  assert.deepEqual(await medidasPreparacion(Date.now() + 120_002), []);
});
