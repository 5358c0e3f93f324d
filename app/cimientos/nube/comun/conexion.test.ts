import assert from 'node:assert/strict';
import { test } from 'node:test';
import { aviso, distanciaEspera } from './aviso.ts';
import { CADA, CADA_SIN, evaluar, INICIAL, siguiente } from './conexion.ts';
import type { ConnectivityState } from './registros.ts';

const bien = { anthropic: true, nube: true };
const sinClaude = { anthropic: false, nube: null };

test('se va el internet, vuelve sin la nube y al final vuelve todo', () => {
  const vistos: unknown[] = [];
  let estado: ConnectivityState = INICIAL;
  const revisar = (senales: Parameters<typeof evaluar>[1], ahora: number) => {
    estado = evaluar(estado, senales, ahora);
    vistos.push([aviso(estado, {}, ahora)?.tipo ?? null, estado.desde, siguiente(estado)]);
  };
  revisar(bien, 1_000);
  revisar(sinClaude, 2_000); // una sola falla todavía no dice nada
  revisar(bien, 3_000);
  revisar(sinClaude, 4_000);
  revisar(sinClaude, 5_000);
  revisar({ sistema: false, anthropic: null, nube: null }, 6_000);
  revisar({ anthropic: true, nube: false }, 7_000); // que falte la nube pesa más que «volvió»
  revisar(sinClaude, 7_500); // a la nube no se le preguntó: sigue sin contestar
  revisar(bien, 8_000);
  revisar(bien, 17_001);
  revisar({ sistema: false, anthropic: null, nube: null }, 18_000); // al sistema se le cree a la primera
  assert.deepEqual(vistos, [
    [null, null, CADA],
    [null, null, CADA_SIN],
    [null, null, CADA],
    [null, null, CADA_SIN],
    ['sin_internet', 5_000, CADA_SIN],
    ['sin_internet', 5_000, CADA_SIN],
    ['sin_nube', null, CADA_SIN],
    ['sin_nube', null, CADA_SIN],
    ['volvio', null, CADA],
    [null, null, CADA],
    ['sin_internet', 18_000, CADA_SIN],
  ]);
});

test('el aviso cuenta lo que espera y dice desde cuándo', () => {
  const alas = (hora: number, minuto: number) => new Date(2027, 2, 28, hora, minuto).getTime();
  const sin = (
    desde: number,
    porMandar = 0,
    decisiones: number | null = 0,
    ahora = alas(22, 0),
  ) => {
    const dicho = aviso({ ...INICIAL, sinInternet: true, desde }, { porMandar, decisiones }, ahora);
    assert.equal(dicho?.tipo, 'sin_internet');
    return dicho as Extract<typeof dicho, { espera: string[] }>;
  };
  assert.match(sin(alas(13, 5)).detalle, /^Desde la 1:05 p\. m\. Lo que necesita/);
  assert.match(sin(alas(21, 31)).detalle, /^Desde las 9:31 p\. m\. Lo que necesita/);
  const pasadaLaMedianoche = sin(alas(21, 31), 0, 0, alas(24, 5)).detalle;
  assert.match(pasadaLaMedianoche, /^Desde el 28 de marzo a las 9:31 p\. m\. Lo que necesita/);
  assert.equal(sin(0, 1).espera[2], 'Una cosa espera en tu compu para mandarse; se manda sola.');
  assert.equal(
    sin(0, 3, 2).espera[2],
    '3 cosas esperan en tu compu para mandarse; se mandan solas.',
  );
  assert.equal(sin(0, 3, 2).espera[3], distanciaEspera(2));
  assert.doesNotMatch(sin(0, 3, null).espera.join(' '), /socio/, 'sin despacho');
  assert.equal(
    distanciaEspera(1),
    'Lo que decides a distancia como socio: una decisión espera en tu compu, con la hora de tu compu, y sale sola cuando vuelva.',
  );
  assert.match(distanciaEspera(2), /: 2 decisiones esperan .* y salen solas cuando vuelva\.$/);
  const volvio = { ...INICIAL, volvio: 1_000 };
  assert.match(aviso(volvio, { porMandar: 1 }, 2_000)!.detalle, /^Mandando/);
  assert.equal(aviso(volvio, {}, 2_000)!.detalle, 'Todo sigue solo.');
  assert.equal(aviso(volvio, {}, -180_000), null, 'la compu atrasó su reloj al volver');
});
