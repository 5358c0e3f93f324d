// El asistente puede dejar ligas en su carpeta; los programas de la aplicación alcanzan lo que él no.
import assert from 'node:assert/strict';
import { mkdirSync, readdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../de-prueba.ts';

const SECRETO = 'lo que nadie más lee';

test('por una liga, un programa de la aplicación no trae la llave ni lo de otro cliente, ni se lo cambia', () => {
  const casa = carpetaPasajera();
  const [suya, otra] = [join(casa, 'Añil'), join(casa, 'Otro cliente')];
  const control = join(otra, '_control');
  const rubros = [{ clave: '500', nombre: SECRETO }];
  const ejercicios = { 2026: { rubros, papeles: [] } };
  for (const una of [suya, otra]) {
    mkdirSync(join(una, '_control'), { recursive: true });
    const alta = { empresa: 'Añil', ejercicios: { 2026: {} } };
    writeFileSync(join(una, '_control', 'alta.json'), JSON.stringify(alta));
  }
  writeFileSync(join(control, 'avance.json'), JSON.stringify({ version: 1, ejercicios }));
  writeFileSync(join(casa, 'nube.json'), SECRETO);
  const comoEstaba = () =>
    readdirSync(control).map(uno => [uno, readFileSync(join(control, uno), 'utf8')]);
  const antes = comoEstaba();

  symlinkSync(join(casa, 'nube.json'), join(suya, 'EMPRESA_0.md'));
  assert.match(programa('ficha.py', ['encabezado'], { cwd: suya }).falla!, /es una liga/);
  // Con el suyo dañado se sigue de como estaba antes.
  symlinkSync(control, join(suya, '_control', 'anteriores'));
  const avance = join(suya, '_control', 'avance.json');
  writeFileSync(avance, '{');
  assert.match(programa('avance.py', ['ver'], { cwd: suya }).falla!, /lleva a otro lugar/);
  // Y el anterior de cada cambio se guarda ahí.
  writeFileSync(avance, JSON.stringify({ version: 1, ejercicios: {} }));
  const alcance = { rubros: [{ clave: '500', nombre: 'Bancos' }], papeles: [] };
  const cambia = { cwd: suya, entrada: alcance };
  assert.equal(programa('avance.py', ['alcance', '--desde', '-'], cambia).falla, null);
  assert.deepEqual(comoEstaba(), antes);
  assert.doesNotMatch(readFileSync(avance, 'utf8'), new RegExp(SECRETO));
});

test('lo que un registro nombra tampoco sube a la carpeta de otro cliente', () => {
  const casa = carpetaPasajera();
  const otra = join(casa, 'Otro cliente', '_control', 'corridas', 'c1');
  const suya = join(casa, 'Añil', '_control', 'corridas', 'c1');
  for (const [una, dice] of [
    [otra, SECRETO],
    [suya, 'lo suyo'],
  ] as const) {
    mkdirSync(una, { recursive: true });
    writeFileSync(join(una, 'estado.json'), JSON.stringify({ procedimiento: [dice] }));
  }
  const guion = `
import json, sys
from pathlib import Path
from expediente import Falla
from expediente.archivos import escribir, leer
from papeles.hechura import corridas
trabajo = Path(sys.argv[1], "Añil")
afuera = "../../../Otro cliente/_control/corridas/c1"
def intenta(que):
    try: return str(que())
    except Falla as falla: return falla.por
print(json.dumps([
    corridas.leer(trabajo, "c1"), corridas.leer(trabajo, afuera), corridas.leer(trabajo, ".."),
    intenta(lambda: corridas.anotar(trabajo, afuera, nota="x")),
    intenta(lambda: leer(trabajo / "../Otro cliente/_control/corridas/c1/estado.json", trabajo)),
    intenta(lambda: leer(trabajo / "_control" / "corridas" / afuera / "estado.json")),
    intenta(lambda: escribir(trabajo / "_control" / "corridas" / afuera / "estado.json", b"{}")),
]))`;
  const dicho = JSON.parse(python(['-c', guion, casa]).salida);
  const fuera = ['fuera', 'fuera', 'fuera'];
  assert.deepEqual(dicho, [{ procedimiento: ['lo suyo'] }, {}, {}, 'corrida', ...fuera]);
  assert.match(readFileSync(join(otra, 'estado.json'), 'utf8'), new RegExp(SECRETO));
});
