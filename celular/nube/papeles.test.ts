import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Vista } from '../copia/registros.ts';
import { cifrarPieza, llavesDe } from './cifrado.ts';
import { crearPapeles } from './papeles.ts';
import { type Dicho, Negado, SinSenal } from './pedir.ts';

const COMPU = 'c'.repeat(32);
const una = (version: number) =>
  ({ empresa: 'e'.repeat(32), ejercicio: '2026', compu: COMPU, version }) as Vista;

test('un papel largo sigue bajando de donde iba, y el que cambió se pide otra vez', async () => {
  const llaves = await llavesDe(new Uint8Array(32));
  const pedidos: string[] = [];
  let huella = 'v1';
  let senal = 7;
  const bajadas: unknown[] = [];
  const papeles = crearPapeles(async (_metodo, ruta, cuerpo: Dicho = {}) => {
    const id = String(cuerpo.id);
    if (ruta === '/v1/papeles') {
      pedidos.push(id);
      return { ok: true };
    }
    const { pieza: n } = cuerpo;
    const va = { estado: 'contestado', epoca: 1, compu: COMPU };
    if (n === undefined) {
      const dicho = { estado: 'listo', archivo: 'Bancos.pdf', huella, partes: 2, paginas: 20 };
      const de = { t: 'resultado', e: 1, d: id, c: COMPU } as const;
      const pieza = await cifrarPieza(llaves, de, JSON.stringify({ ...dicho, total: 40 }));
      return { ...va, pieza };
    }
    if (--senal < 0) throw new SinSenal('Sin señal');
    bajadas.push(n);
    const de = { t: 'papel', e: 1, d: id, c: COMPU, n: Number(n) } as const;
    return { ...va, pieza: await cifrarPieza(llaves, de, `parte ${n}`) };
  }, llaves);

  const bancos = { id: 'p'.repeat(32), huella: 'v1' };
  await assert.rejects(papeles.papel(una(1), bancos), SinSenal);
  // Quien salió a hacer otra cosa mientras llegaba, al volver no lo pide otra vez.
  assert.ok(papeles.yaSePidio(una(1), bancos));
  senal = 99;
  const llego = await papeles.papel(una(1), bancos);
  assert.ok(llego.estado === 'listo');
  assert.deepEqual([llego.total, llego.paginas.length, pedidos.length], [40, 20, 1]);
  assert.deepEqual(
    bajadas,
    Array.from({ length: 22 }, (_, n) => n),
  );
  assert.equal(await llego.pdf!.text(), 'parte 0parte 1');

  // La copia que sigue dice que ya es otro: lo leído no es lo que se aprobaría.
  huella = 'v2';
  const otro = { ...bancos, huella };
  assert.deepEqual(
    [papeles.yaSePidio(una(1), bancos), papeles.yaSePidio(una(2), otro)],
    [true, false],
  );
  const nuevo = await papeles.papel(una(2), otro);
  assert.ok(nuevo.estado === 'listo' && nuevo.huella === 'v2');
  assert.equal(pedidos.length, 2);
});

test('lo que la nube niega se dice como es, y no como falta de señal', async () => {
  const llaves = await llavesDe(new Uint8Array(32));
  const papeles = crearPapeles(async () => {
    throw new Negado(403, 'Esa auditoría no es de las tuyas.');
  }, llaves);
  const va = await papeles.papel(una(1), { id: 'p'.repeat(32), huella: 'v1' });
  assert.deepEqual(va, { estado: 'no_esta', razon: 'Esa auditoría no es de las tuyas.' });
});
