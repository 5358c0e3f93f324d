// Lo que dice de verdad la auditoría de ejemplo, puesto en todo lo que puede llevar un diagnóstico, y
// pasado por las dos revisiones de la compu.
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa } from '../../../../plugin/de-prueba.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { armar } from '../comun/armar.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import { nombresDe } from '../comun/nombres.ts';

const DICHOS = [
  'Comercializadora Ejemplo, S.A. de C.V.',
  'CEJ140318AB1',
  'Av. de los Ejemplos 100',
  'Laura Campos',
  'Jorge Medina',
  // Con quién trata, que sólo el plugin lo conoce.
  'Fletes Imaginados del Bajío, S.A. de C.V.',
  '1,234,567.89',
];
/**
 * Each entry of DICHOS must match some fragment here, or its leak would go unnoticed. Case is
 * ignored and "bajío" is accepted with or without its accent, because the lines below also carry
 * the facts in capitals and without accents.
 */
const SECRETO = /ejemplo|CEJ14|laura|campos|jorge|medina|fletes|imaginados|baj[ií]o|\d,\d{3}/i;

test('de la auditoría de ejemplo no sale una palabra', () => {
  const base = carpetaPasajera();
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', base]).dicho;
  const leer = (...donde: string[]) => readFileSync(join(trabajo, ...donde), 'utf8');
  const fichas = readdirSync(trabajo)
    .filter(uno => uno.startsWith('EMPRESA_'))
    .map(nombre => ({ nombre, texto: leer(nombre) }));
  // The names come from the sample's own alta and fichas, through the same nombresDe that the
  // application uses.
  const nombres = nombresDe([{ alta: JSON.parse(leer('_control', 'alta.json')), fichas }]);

  // Seven facts, three spellings and four sentence shapes give 84 lines. The padded shape is
  // always 300 characters long: 285 less the fact, the fact itself, and 15 for the words around
  // it.
  const renglones = DICHOS.flatMap(dicho =>
    [dicho, dicho.toUpperCase(), dicho.normalize('NFD').replace(/[\u0300-\u036f]/g, '')].flatMap(
      uno => [
        `KeyError: ${uno} no está en la hoja`,
        `could not convert '${uno}' to float`,
        `No such file: C:\\Users\\Ana\\OneDrive\\${uno} (copia)\\Nómina ${uno}.xlsx`,
        `${'x'.repeat(285 - uno.length)} abre ${uno} otra vez`,
      ],
    ),
  );
  for (let i = 0; i < renglones.length; i += 40) {
    const suyos = ['empieza', ...renglones.slice(i, i + 39)];
    // The planted lines go into the failure, the data and each list, so a field that skips the
    // cleaning shows up in the final text.
    const { diagnostico } = armar({
      origen: 'papel',
      nombres,
      falla: suyos[1]!,
      datos: { mensaje: suyos[2], motivo: suyos[3] },
      app: suyos,
      preparar: suyos.join('\n'),
      corrida: suyos,
      actualizador: suyos,
    });
    const args = ['diagnostico', '--desde', '-', '--json', '--trabajo', trabajo];
    const { dicho } = programa('comentarios.py', args, { entrada: diagnostico });
    assert.equal(dicho.ok, true);
    assert.doesNotMatch(JSON.stringify(dicho.diagnostico), SECRETO);
    // Without this, a cleaning that deleted everything would also pass the check above.
    assert.ok(dicho.diagnostico.app.includes('empieza'), 'lo que no es de nadie se queda');
  }
});

// With no folder or client given, the result must equal the input field by field, with a count of
// zero removed.
test('a lo que no es de nadie el revisor no le quita nada', () => {
  for (const origen of ['preparar', 'respaldo', 'actualizacion'] as const) {
    const { diagnostico } = ejemplo(origen);
    const args = ['diagnostico', '--desde', '-', '--json'];
    const { dicho } = programa('comentarios.py', args, { entrada: diagnostico });
    assert.deepEqual(dicho, { ok: true, diagnostico, quitados: 0 });
  }
});
