import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../app/cimientos/nucleo/principal/lugares.ts';
import { programa, python } from '../../de-prueba.ts';

const cwd = carpetaPasajera();
const dejar = (ruta: string, dicho: unknown) => {
  mkdirSync(dirname(join(cwd, ruta)), { recursive: true });
  writeFileSync(join(cwd, ruta), typeof dicho === 'string' ? dicho : JSON.stringify(dicho));
};

const DE_VAREMO = readdirSync(join(RAIZ, 'plugin/instructivos')).length;

test('el expediente cuenta lo que ya se vio, dice de qué versión y no nombra a ningún cliente', () => {
  dejar('una/_control/alta.json', { empresa: 'Panificadora La Espiga, S.A. de C.V.' });
  const papeles = [
    { nombre: 'Conciliación bancaria', estado: 'revisado', corregido: { quien: 'Ana' } },
    { nombre: 'Ventas de la Espiga', estado: 'revisado' },
    { nombre: 'Nómina_espiga', estado: 'revisado' },
    { nombre: 'Compras a OXO', estado: 'revisado' },
    { nombre: 'Préstamo a Juan Quexpil', estado: 'revisado' },
    { nombre: 'Costo de ventas', estado: 'listo' },
  ];
  dejar('una/_control/avance.json', { ejercicios: { 2026: { papeles }, 2025: 'roto' } });
  dejar(
    'una/instructivos/Conciliación bancaria.md',
    '- **Qué comprueba:** que cada saldo existe.\n- **Normas:** NIA 505',
  );
  const comparacion = { estado: 'iguales', diferencias: [], solo_uno: [] };
  const suyos = [{ papel: 'Conciliación bancaria', comparacion }, { papel: 'Costo de ventas' }];
  dejar('copia/_control/contra_equipo.json', { ejercicios: { 2026: { papeles: suyos } } });
  dejar('rota/_control/avance.json', '{"ejer');
  const antes = { identidad: 'Oxo, S. A. P. I. de C. V.' };
  dejar('rota/_control/alta.json', { empresa: 'Tiendas del Centro, S.A.', ...antes });
  dejar(
    'una/instructivos/Ventas.md',
    '- **Qué comprueba:** que la venta de $4,250 existe.\n- **Normas:** NIF D-1',
  );
  const decidido = (version: string, decision = 'aprobada') => ({
    version,
    decision,
    quien: 'Rosa',
  });
  // La primera, como la manda la otra compu que también la lleva.
  dejar('otra/_control/alta.json', { empresa: 'Panificadora La Espiga, S.A. de C.V.' });
  dejar('otra/_control/avance.json', { ejercicios: { 2026: { papeles } } });
  // De la que no se sabe cómo se llama su empresa no se nombra ningún papel.
  dejar('hash-2026/_control/alta.json', '{"empresa": "Lavandería El Cis');
  const delCisne = [{ nombre: 'Ventas Cisne', estado: 'revisado' }];
  dejar('hash-2026/_control/avance.json', { ejercicios: { 2026: { papeles: delCisne } } });
  const donde = ['--trabajo', 'una', '--trabajo', 'rota', '--ausente=en otro disco'].concat(
    ['copia', 'otra', 'hash-2026'].flatMap(una => ['--vista', una]),
  );

  const casos: [object[], string][] = [
    [[], 'sin_aprobar'],
    [[decidido('0.0.9')], 'otra_version'],
    [[decidido('0.0.9'), decidido('0.0.9', 'no_aprobada')], 'sin_aprobar'],
    [[decidido('0.1.0'), decidido('0.1.0', 'no_aprobada')], 'no_aprobada'],
    [[decidido('0.1.0', 'no_aprobada'), decidido('0.1.0')], 'aprobada'],
  ];
  for (const [aprobaciones, estado] of casos) {
    dejar('aprobacion.json', { aprobaciones, quien_aprueba: 'Rosa o Luis' });
    const args = ['ver', '--json', ...donde, '--aprobacion', 'aprobacion.json'];
    const { dicho, falla } = programa('expediente.py', args, { cwd });
    assert.equal(falla, null);
    assert.deepEqual(
      [dicho.estado, dicho.version, dicho.cuenta],
      [estado, '0.1.0', { papeles: DE_VAREMO + 2, proveedor: 0, despacho: 1 }],
    );
  }

  // Quien la aprueba puede no llevar ninguna auditoría.
  const { dicho } = programa('expediente.py', ['ver', '--json'], { cwd });
  assert.equal(dicho.cuenta.papeles, DE_VAREMO);

  const conclusion = 'Lo usé en La Espiga y llegó a lo mismo.';
  dejar('aprobacion.json', { aprobaciones: [{ ...decidido('0.1.0'), conclusion }] });
  const con = ['word', '--docx', 'suyo.docx', ...donde, '--aprobacion', 'aprobacion.json'];
  const word = programa('expediente.py', con, { cwd });
  assert.equal(word.falla, null);
  const { salida } = python(
    [
      '-c',
      `from docx import Document
suyo = Document("suyo.docx")
print(*(p.text for p in suyo.paragraphs), *("|".join(c.text for c in f.cells) for t in suyo.tables for f in t.rows), sep="\\n")`,
    ],
    { cwd },
  );
  assert.match(salida, /Conciliación bancaria\|Que cada saldo existe\.?\|NIA 505/);
  assert.match(salida, /Conciliación bancaria\|1\|1\|1\|1/);
  assert.match(salida, /ya vio, en 1 auditoría$/m);
  assert.match(salida, /Otro papel no se nombra/);
  assert.match(salida, /Otros 4 papeles no se nombran/);
  assert.match(salida, /^3 auditorías no se pudieron leer al armar este expediente/m);
  assert.doesNotMatch(salida, /espiga|oxo|4,250|cisne|quexpil/i);
});
