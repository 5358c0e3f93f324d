import assert from 'node:assert/strict';
import { test } from 'node:test';
import { programa } from '../../de-prueba.ts';
import { armarFila, hasta } from '../../fila/turnos/de-prueba.ts';

const papeles = (trabajo: string, desde = '2026') =>
  programa('fallas.py', ['papeles', '--desde', desde, '--json', '--trabajo', trabajo]).dicho
    .papeles;

/** Lo que dijeron varios programas al fallar, con lo del cliente adentro. */
const QUEJA = `cat >&2 <<'FIN'
bugambiliasdelbajio
Traceback (most recent call last):
  File "/opt/varemo/plugin/papeles/hechura/escribir.py", line 40, in escribir_documento
  File "/opt/varemo/plugin/papeles/hechura/escribir.py", line 96000, in escribir_documento
  File "/home/ana/Bugambilias/nomina.py", line 4, in marta
    raise KeyError(marta)
KeyError: 'corrida'
ValueError: could not convert string to float: 'Aceros Tepeyac'
expediente.Falla: No hay nada con el número P35000.
Proveedor Aceros Tepeyac debe 35000
no existe la hoja Sueldos Rentería
marta cobra los cheques de proveedores que no existen
FIN
exit 3`;

test('de un papel que no terminó se cuenta lo de Varemo, con lo último que dijo', async () => {
  const casos = [
    [QUEJA, 'la sesión terminó con el código 3'],
    [`echo '{"type": "result", "result": "Listo."}'`, 'el asistente acabó sin dejar el papel'],
    // No es de Varemo: es más de lo que cabe.
    [
      `echo '{"type": "result", "is_error": true, "terminal_reason": "prompt_too_long"}'; exit 1`,
      undefined,
    ],
    [`echo algo > "{mesa}/Uno (AGENTE).md"; echo '{"type": "result", "result": "Va."}'`, undefined],
  ] as const;
  for (const [asistente, motivo] of casos) {
    const una = armarFila(['Uno'], asistente);
    una.fila('lanzar', '--papel', 'Uno');
    await hasta(() => una.vacia());
    const [falla, ...otras] = papeles(una.trabajo);
    assert.deepEqual([falla?.motivo, otras], [motivo, []], asistente);
    if (asistente !== QUEJA) continue;
    const { papel, rubro, codigo, renglones } = falla;
    assert.deepEqual([papel, rubro, codigo], ['Uno', '500', 3]);
    assert.deepEqual(renglones, [
      'papeles/hechura/escribir.py, renglón 40, en escribir_documento',
      'KeyError: corrida',
      'ValueError: could not convert string to float: «…»',
      'Falla: No hay nada con el número «…».',
    ]);
    assert.ok(falla.modelo);
    assert.deepEqual(papeles(una.trabajo, '9999'), []);
  }
});

test('del nombre de un papel sólo sale lo que no es de nadie', async () => {
  const una = armarFila(['Conciliación bancaria Lomelí 4521'], 'exit 3');
  una.fila('lanzar', '--papel', 'Conciliación bancaria Lomelí 4521');
  await hasta(() => una.vacia());
  const [{ papel, instructivo, sigue }] = papeles(una.trabajo);
  assert.deepEqual(
    [papel, instructivo, sigue],
    ['Conciliación bancaria Lomelí 4521', 'Conciliación bancaria «…» «…»', false],
  );
});

test('el que ya estaba hecho y sólo se le iba a cambiar algo no regresó a pendiente', async () => {
  const una = armarFila(
    ['Uno'],
    `[ -e hecho ] && exit 3
touch hecho
echo algo > "{mesa}/Uno (AGENTE).md"
echo '{"type": "result", "result": "Va."}'`,
  );
  una.fila('lanzar', '--papel', 'Uno');
  await hasta(() => una.vacia());
  una.calificar('Uno', { resultado: 'metodo', corregir: [{ que: 'Falta el total' }] });
  una.fila('lanzar', '--papel', 'Uno', '--corregir');
  await hasta(() => una.vacia());
  assert.notEqual(una.papel('Uno').estado, 'pendiente');
  assert.deepEqual(
    papeles(una.trabajo).map(({ sigue }: { sigue: boolean }) => sigue),
    [true],
  );
});
