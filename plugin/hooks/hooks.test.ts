import assert from 'node:assert/strict';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { python } from '../de-prueba.ts';

/** Lo que el gancho le dice al asistente. */
function gancho(nombre: string, entrada: object, entorno: NodeJS.ProcessEnv): string {
  const { salida } = python([join(RAIZ, 'plugin/hooks', nombre)], { entrada, entorno });
  return salida && JSON.parse(salida).hookSpecificOutput.additionalContext;
}

test('cada sesión sabe a qué viene, y un asunto largo no se corta', () => {
  const VAREMO_COMPACT = carpetaPasajera();
  const dice = (entorno: NodeJS.ProcessEnv) =>
    gancho('inicio.py', { source: 'startup' }, { VAREMO_ROL: '', VAREMO_COMPACT, ...entorno });
  const pendiente = JSON.stringify({ id: 'P3', observado: 'ñ'.repeat(25_000) });
  const casos: [NodeJS.ProcessEnv, RegExp][] = [
    [{}, /lanzar_papel/],
    [{ VAREMO_ROL: 'papel' }, /Haces un solo papel/],
    [{ VAREMO_ROL: 'ejemplo' }, /empresa inventada/],
    [{ VAREMO_ROL: 'platica', VAREMO_CORRECCION: '{"id":"C2"}' }, /"C2"[\s\S]*concluir_correccion/],
    [{ VAREMO_ROL: 'platica', VAREMO_PENDIENTE: pendiente }, /"P3"[\s\S]*concluir_pendiente/],
  ];
  for (const [entorno, frase] of casos) {
    const dicho = dice(entorno);
    assert.match(dicho, frase);
    // Empieza con un signo para que la plática no lo enseñe como un mensaje.
    assert.match(dicho, /^<varemo>[\s\S]*se usan los nombres de todos los días/);
    assert.ok(dicho.length < 10_000, 'de ahí en adelante Claude Code no lo enseña');
  }
  assert.equal(readFileSync(join(VAREMO_COMPACT, 'asunto.json'), 'utf8'), pendiente);
});

test('antes de compactarse se le pide guardar por dónde va, y después lo recibe', () => {
  const VAREMO_COMPACT = carpetaPasajera();
  const paso = (miles: number) => {
    writeFileSync(
      join(VAREMO_COMPACT, 'contexto.json'),
      JSON.stringify({ pct: 1, tokens: miles * 1000 }),
    );
    return gancho('espera.py', {}, { VAREMO_COMPACT, VAREMO_ESPERA: '' });
  };
  assert.equal(paso(120), '');
  assert.match(paso(140), /guardar_retomar/);
  assert.equal(paso(250), '');
  assert.match(paso(280), /guardar_retomar/, 'en una ventana más grande sigue creciendo');
  writeFileSync(join(VAREMO_COMPACT, 'retomar.md'), 'Voy en bancos');
  assert.match(gancho('inicio.py', { source: 'compact' }, { VAREMO_COMPACT }), /Voy en bancos/);
  assert.match(paso(140), /guardar_retomar/, 'la siguiente vez se le vuelve a pedir');
});

test('la ayuda de un programa también usa los nombres de todos los días', () => {
  const { salida } = python([join(RAIZ, 'plugin/programas/pendientes.py'), 'cerrar', '--help']);
  assert.match(salida, /--con\b[\s\S]*copia de la carpeta/);
  assert.doesNotMatch(salida, /espejo/i);
});
