import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../de-prueba.ts';

// Cuatro escritores a la vez, cada uno muerto en cualquier instante y repuesto por otro, hasta matar a
// cuatrocientos. Lo que alguno alcanzó a decir que anotó tiene que estar.
const MATAR = `
import os, random, signal, sys, time
from pathlib import Path
from expediente import avance, numeros
from expediente.archivos import agregar, renglones


trabajo = Path(sys.argv[1])
diario = trabajo / "_control" / "diario.jsonl"

def escribir(dicho):
    while True:
        (numero,) = numeros.nuevos(trabajo, "P", [])
        with avance.cambiar(trabajo, "2026") as del_ano:
            avance.agregar_rubro(del_ano, "500", "Bancos")
            avance.agregar_papel(del_ano, "500", numero)
        agregar(diario, {"id": numero, "relleno": "ñ" * random.randrange(3000)})
        os.write(dicho, f"{numero}\\n".encode())

lee, dicho = os.pipe()
def nacer():
    hijo = os.fork()
    if hijo == 0:
        os.close(lee)
        escribir(dicho)
    return hijo

vivos = [nacer() for _ in range(4)]
for _ in range(400):
    time.sleep(random.random() * 0.008)
    muerto = vivos.pop(random.randrange(4))
    os.kill(muerto, signal.SIGKILL)
    os.waitpid(muerto, 0)
    vivos.append(nacer())
for vivo in vivos:
    os.kill(vivo, signal.SIGKILL)
    os.waitpid(vivo, 0)
os.close(dicho)
anotados = os.fdopen(lee).read().split()

antes = time.monotonic()
(ultimo,) = numeros.nuevos(trabajo, "P", [])
assert time.monotonic() - antes < 10, "un muerto dejó puesto el candado"
assert anotados
assert len(set(anotados)) == len(anotados), "un número se dio dos veces"
assert ultimo not in anotados
papeles = [p["nombre"] for p in avance.leer(trabajo, "2026")["papeles"]]
assert len(set(papeles)) == len(papeles)
assert set(anotados) <= set(papeles), "se perdió un papel"
assert set(anotados) <= {r["id"] for r in renglones(diario)}, "se perdió un renglón"
assert not (trabajo / "_control" / "dañados").exists(), "un registro quedó a medias"
`;

test('matar a quien escribe, cientos de veces, no pierde ni daña nada ni deja a nadie esperando', () => {
  const { codigo, salida } = python(['-c', MATAR, carpetaPasajera()]);
  assert.equal(codigo, 0, salida);
});

test('un registro dañado, que dice otra cosa o que desapareció, aunque sea en un año cerrado, se pone aparte y se sigue con el de antes del último cambio', () => {
  const danar = [
    (dicho: string) => dicho.slice(0, 100),
    (dicho: string) => dicho.replace('"viejo"', '"viejo'),
    () => null,
    // Enteros: el de otra auditoría, otro registro, y uno vacío.
    (dicho: string) => dicho.replace(/(?<="registro": "avance.json )\w+/, '0123abcd'),
    (dicho: string) =>
      dicho.replace('"registro": "avance.json', '"registro": "saldos_iniciales.json'),
    () => '{"version": 1, "ejercicios": {}}',
  ];
  for (const comoSeDana of danar) {
    const trabajo = carpetaPasajera();
    const control = join(trabajo, '_control');
    const ruta = join(control, 'avance.json');
    mkdirSync(control);
    // Sin recibirla, uno a medias puede estar todavía copiándose.
    writeFileSync(join(control, 'alta.json'), '{"empresa": "Añil"}');
    assert.equal(programa('sellos.py', ['recibir'], { cwd: trabajo }).falla, null);
    const anotar = (papel: string, ejercicio = '2026') => {
      const guion = `
from expediente import avance
with avance.cambiar("${trabajo}", "${ejercicio}") as del_ano:
    avance.agregar_rubro(del_ano, "500", "Bancos")
    avance.agregar_papel(del_ano, "500", "${papel}")`;
      const { codigo, salida } = python(['-c', guion]);
      assert.equal(codigo, 0, salida);
    };
    const papelesDe = (ejercicio: string) => {
      const dicho = readFileSync(ruta, 'utf8');
      const avance = JSON.parse(dicho);
      assert.equal(
        dicho,
        JSON.stringify(avance, null, 1),
        'se escribe igual entero que por partes',
      );
      return avance.ejercicios[ejercicio].papeles.map((p: { nombre: string }) => p.nombre);
    };
    anotar('viejo', '2025');
    for (const papel of ['uno', 'dos', 'tres']) anotar(papel);
    assert.deepEqual([papelesDe('2025'), papelesDe('2026')], [['viejo'], ['uno', 'dos', 'tres']]);
    const danado = comoSeDana(readFileSync(ruta, 'utf8'));
    if (danado === null) rmSync(ruta);
    else writeFileSync(ruta, danado);
    anotar('cuatro');
    assert.deepEqual([papelesDe('2025'), papelesDe('2026')], [['viejo'], ['uno', 'dos', 'cuatro']]);
    const [aparte] = readdirSync(join(control, 'dañados'));
    assert.equal(readFileSync(join(control, 'dañados', aparte!), 'utf8'), danado ?? '');
  }
});

test('el registro que se escribió una sola vez también tiene de dónde regresar', () => {
  const { codigo, salida } = python([
    '-c',
    `
import sys
from pathlib import Path
from expediente import avance
trabajo = Path(sys.argv[1])
(trabajo / "_control").mkdir()
with avance.cambiar(trabajo, "2026") as del_ano:
    avance.agregar_rubro(del_ano, "500", "Bancos")
(trabajo / "_control/avance.json").unlink()
assert avance.leer(trabajo, "2026")["rubros"]`,
    carpetaPasajera(),
  ]);
  assert.equal(codigo, 0, salida);
});

test('si la carpeta de la auditoría desaparece, lo que se iba a anotar falla y no deja otra vacía en su lugar', () => {
  const trabajo = join(carpetaPasajera(), 'En otro disco');
  const guion = `
from expediente import avance
with avance.cambiar("${trabajo}", "2026"):
    pass`;
  assert.match(python(['-c', guion]).salida, /No encuentro la carpeta de esta auditoría/);
  assert.equal(existsSync(trabajo), false);
});

test('en un disco que no sabe de candados, los de esta compu también esperan su turno', () => {
  const guion = `
import errno, fcntl, os, sys
from pathlib import Path
from expediente import Falla, candado
de_verdad = fcntl.flock
def flock(numero, como):
    if "_control" in os.readlink(f"/proc/self/fd/{numero}"):
        raise OSError(errno.ENOTSUP, "no")
    de_verdad(numero, como)
fcntl.flock = flock
trabajo = Path(sys.argv[1])
with candado.candado(trabajo):
    if os.fork() == 0:
        candado._mios.clear()
        try:
            with candado.candado(trabajo, 0.1):
                os._exit(0)
        except Falla:
            os._exit(7)
    assert os.waitstatus_to_exitcode(os.wait()[1]) == 7
with candado.candado(trabajo, 0.1):
    pass`;
  const { codigo, salida } = python(['-c', guion, carpetaPasajera()]);
  assert.equal(codigo, 0, salida);
});
