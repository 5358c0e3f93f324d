import assert from 'node:assert/strict';
import { test } from 'node:test';
import { limpiar } from './limpiar.ts';

test('de un renglón no sale nada que diga de quién es un archivo', () => {
  const casos: [unknown, string][] = [
    ['no abre C:\\Users\\Ana Ruiz\\Grupo Roca SA\\alta.json por permisos', 'no abre «ruta»'],
    ['falló (/home/ana/Grupo Roca/x.xlsx) dos veces', 'falló («ruta») dos veces'],
    ['en \\\\servidor\\clientes\\Roca\ny otra vez', 'en «ruta» y otra vez'],
    ['le escribió a ana.ruiz+sat@grupo-roca.com.mx ayer', 'le escribió a «correo» ayer'],
    ['abrió «Grupo Roca», "Caja", \'Bancos\' y “Clientes”', 'abrió «…», «…», «…» y «…»'],
    ["no abre D:\\Clientes\\D'Angelo SA\\x", 'no abre «ruta»'],
    ["ENOENT, open '/mnt/c/D'Angelo SA/x' y 'Caja'", 'ENOENT, open «…» y «…»'],
    ['{"error": "no abre /mnt/d/Clientes/Roca/x y ya', '{«…»: "no abre «ruta»'],
    ['no abre D:/Clientes/Roca SA/x', 'no abre «ruta»'],
    ['no abre (C:\\Roca (Norte)\\Nómina (1) Ana.xlsx) y ya', 'no abre («ruta») y ya'],
    ['no abre (D:\\Roca\\1) Bancos\\a) Finiquito de Ana.txt) y ya', 'no abre («ruta») y ya'],
    ['no abre /run/media/ana/USB/Finiquito de Ana.txt', 'no abre «ruta»'],
    ['no abre /media/ana/USB/Finiquito de Ana.txt', 'no abre «ruta»'],
    ['le escribió a josé.muñoz@peñoles.com.mx ayer', 'le escribió a «correo» ayer'],
    ['no contesta https://nube.mx/v1', 'no contesta «dirección»'],
    [
      'ni comercialanil.sharepoint.com ni elguero.com.mx: sat.py',
      'ni «dirección» ni «dirección» sat.py',
    ],
    ['ya estaba «ruta» y «correo»', 'ya estaba «ruta» y «correo»'],
    [`  mucho \n\t aire  ${'a'.repeat(500)}`, `mucho aire ${'a'.repeat(289)}`],
    [null, ''],
    [Object.create(null), ''],
  ];
  for (const [texto, limpio] of casos) assert.equal(limpiar(texto), limpio);
  assert.doesNotMatch(limpiar(`dijo "${'Grupo Roca '.repeat(5000)}" y ya`), /Roca/);
  const antes = process.cpuUsage();
  for (const letra of ['a', "'a", '«', '“', '/home/', 'a@a.', 'a.']) limpiar(letra.repeat(1e6));
  assert.ok(process.cpuUsage(antes).user < 500_000, 'un texto enorme no detiene a la aplicación');
});
