import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { python } from '../de-prueba.ts';

test('si Windows no deja guardar porque alguien lo tiene abierto, dice cuál cerrar', () => {
  const dice = (nombre: string) =>
    python([
      '-c',
      `from programas.comun import correr_sola
def accion(_):
    raise PermissionError(13, "", "algo.tmp", None, ${JSON.stringify(nombre)})
correr_sola(accion, [])`,
    ]).salida;
  assert.match(
    dice('/a/Cédula.docx'),
    /"error": "Cierra “Cédula.docx” y vuelve a intentarlo.*"por": "abierto"/,
  );
  assert.match(dice('avance.json'), /revisa que haya lugar y permiso/);
});

test('cada programa dice cómo se usa, también el que sólo hace una cosa', () => {
  for (const cual of ['avance', 'nota_word'])
    assert.match(
      python([join(RAIZ, `plugin/programas/${cual}.py`), '--help']).salida,
      RegExp(`\n${cual}\\.py `),
    );
});

test('con el disco lleno no manda a revisar el permiso: dice que está lleno', () => {
  const { salida } = python([
    '-c',
    `from programas.comun import correr_sola
def accion(_):
    with open("/dev/full", "w") as lleno:
        lleno.write("x")
correr_sola(accion, [])`,
  ]);
  assert.match(salida, /"error": "El disco está lleno.*libera espacio.*"por": "carpeta"/);
});

test('si un libro no cabe en el disco, lo dice en lugar de “vuelve a intentarlo”', () => {
  const { salida } = python([
    '-c',
    `from lxml import etree
from programas.comun import correr_sola
def accion(_):
    with etree.xmlfile("/dev/full") as libro, libro.element("hoja"):
        libro.write("x" * 100_000)
correr_sola(accion, [])`,
  ]);
  assert.match(salida, /revisa que haya lugar y permiso/);
});

test('si a la compu le falta un paquete, dice cómo se instala en lugar de “vuelve a intentarlo”', () => {
  const en = (sistema: string) =>
    python([
      '-c',
      `import sys
sys.platform = "${sistema}"
from programas.comun import correr_sola
def accion(_):
    import paquete_que_no_esta
correr_sola(accion, [])`,
    ]).salida;
  assert.match(en('linux'), /vuelve a abrirlo para que la instale/);
  assert.match(en('darwin'), /vuelve a instalarlo/);
});

test('al asistente se le contesta con acentos, menos donde no se pueden escribir', () => {
  const dice = (dato: string) =>
    python(['-c', `from programas.comun import responder; responder([${dato}])`], {
      entorno: { VAREMO_TRABAJO: '/una' },
    }).salida.trim();
  assert.equal(dice('"Añil"'), '["Añil"]');
  assert.equal(dice(String.raw`"Añil \udcff"`), String.raw`["A\u00f1il \udcff"]`);
});

test('si sólo se lee el principio de lo que contesta un programa, no dice que algo falló', () => {
  const { salida } = python([
    '-c',
    `import subprocess, sys
contesta = "from programas.comun import correr_sola, responder; correr_sola(lambda _: responder('x' * 1_000_000), [])"
hijo = subprocess.Popen([sys.executable, "-c", contesta], stdout=subprocess.PIPE, stderr=subprocess.PIPE)
hijo.stdout.read(10)
hijo.stdout.close()
print([hijo.stderr.read(), hijo.wait()])`,
  ]);
  assert.equal(salida.trim(), "[b'', 0]");
});

test('el año que dice el asistente vale desde sus borradores, también para lo que no lo recibe', () => {
  const VAREMO_TRABAJO = carpetaPasajera();
  mkdirSync(join(VAREMO_TRABAJO, '_control'));
  const alta = { empresa: 'Añil', ejercicios: { 2026: {}, 2027: {} } };
  writeFileSync(join(VAREMO_TRABAJO, '_control/alta.json'), JSON.stringify(alta));
  const guion = `from programas.comun import donde, opciones
opciones(["--ejercicio", "2026"], [])
print(donde({})[1])`;
  const de = { cwd: carpetaPasajera(), entorno: { VAREMO_TRABAJO } };
  assert.equal(python(['-c', guion], de).salida.trim(), '2026');
});
