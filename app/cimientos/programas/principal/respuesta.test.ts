import assert from 'node:assert/strict';
import { test } from 'node:test';
import { leerNegativa, porQueNo, ultimoJson } from './respuesta.ts';

test('de un programa que no pudo se leen su frase y su nombre, nunca lo técnico', () => {
  const no = '{"error": "Ese papel ya está aprobado.", "por": "ya_aprobado"}';
  const rastro = 'Traceback (most recent call last):\n  File "x.py", line 1\nOSError: [Errno 28]';
  const casos: [string, string, string][] = [
    [no, 'Ese papel ya está aprobado.', 'ya_aprobado'],
    // Lo técnico llega por otro tubo, antes o después.
    [`${no}\n${rastro}\n`, 'Ese papel ya está aprobado.', 'ya_aprobado'],
    [`{"va": 1}\n${no}`, 'Ese papel ya está aprobado.', 'ya_aprobado'],
    // El que no llegó a correr dice por qué; el que se cortó, nada que sirva.
    ['Falta Python en esta compu.', 'Falta Python en esta compu.', ''],
    [rastro, 'De reserva.', ''],
    ['{"va": 1}', 'De reserva.', ''],
    ['', 'De reserva.', ''],
  ];
  for (const [salida, frase, por] of casos) {
    assert.equal(porQueNo(salida, 'De reserva.'), frase, salida);
    assert.equal(leerNegativa(salida).por, por, salida);
  }
  // Una negativa no es su respuesta; lo que un programa contesta con su error, sí.
  assert.equal(ultimoJson(no), null);
  assert.deepEqual(ultimoJson('{"ok": false, "error": "No."}'), { ok: false, error: 'No.' });
});
