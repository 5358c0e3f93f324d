import assert from 'node:assert/strict';
import { chmodSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { firmadaEnMac } from './mac.ts';
import { Registro, ultimosRenglones } from './registro.ts';

const carpeta = carpetaPasajera();
const ahora = () => new Date(2026, 10, 2, 3, 4, 5);
const HORA = '2026-11-02 03:04:05';

test('cada cosa es un renglón, como se lee', () => {
  const archivo = join(carpeta, 'nueva', 'actualizador.log');
  const registro = new Registro(archivo, { ahora });
  const redondo: Record<string, unknown> = {};
  redondo.el = redondo;
  registro.info('busca\n  la', { version: '0.0.5' }, undefined);
  registro.error(Object.assign(new Error('no está'), { code: 'HTTP_ERROR_404' }));
  registro.warn(redondo);
  registro.debug(' \n ', '');
  registro.info('x'.repeat(700));
  const dichos = [
    `${HORA} info busca la {"version":"0.0.5"} undefined`,
    `${HORA} error HTTP_ERROR_404 no está`,
    `${HORA} warn [object Object]`,
    `${HORA} info ${'x'.repeat(600)}`,
  ];
  assert.equal(readFileSync(archivo, 'utf8'), `${dichos.join('\n')}\n`);
  assert.deepEqual(new Registro(archivo).ultimos(), dichos);
  assert.deepEqual(registro.ultimos(1), dichos.slice(-1));
});

test('no crece sin fin, y sin disco sigue en la memoria', () => {
  const archivo = join(carpeta, 'lleno.log');
  writeFileSync(archivo, Array.from({ length: 600 }, (_, i) => `${i}\n`).join(''));
  const registro = new Registro(archivo, { ahora });
  registro.info('otro');
  const quedan = readFileSync(archivo, 'utf8').trimEnd().split('\n');
  assert.deepEqual([quedan.length, quedan[0], quedan.at(-1)], [300, '301', `${HORA} info otro`]);

  const sinDisco = new Registro(join(archivo, 'adentro.log'), { ahora });
  sinDisco.info('uno');
  assert.deepEqual(sinDisco.ultimos(), [`${HORA} info uno`]);
});

test('del instalador de la Mac, los últimos renglones con algo; de su firma, lo que diga codesign', {
  skip: process.platform === 'win32',
}, async () => {
  const archivo = join(carpeta, 'ShipIt_stderr.log');
  writeFileSync(archivo, 'uno\r\n\r\n  \r\ndos\r\ntres\r\n');
  assert.deepEqual(ultimosRenglones(archivo, 2), ['dos', 'tres']);
  assert.deepEqual(ultimosRenglones(join(carpeta, 'no está'), 2), []);

  const codesign = join(carpeta, 'codesign');
  const firma = async (quien: string) => {
    writeFileSync(codesign, `#!/bin/sh\necho "$3 Authority=${quien}" >&2\n`);
    chmodSync(codesign, 0o755);
    return firmadaEnMac('/Applications/Varemo.app/Contents/MacOS/Varemo', codesign);
  };
  assert.equal(await firma('Developer ID Application: Varemo'), true);
  assert.equal(await firma('Apple Development: alguien'), false);
  assert.equal(await firmadaEnMac('/x', join(carpeta, 'falta')), false);
});
