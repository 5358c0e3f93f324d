import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../de-prueba.ts';

const DANARLO = `
import json
from pathlib import Path
from expediente.por_renglones import agregar, reponer, todos
ruta = Path("_control", "mejoras.jsonl")
ruta.parent.mkdir()
agregar(ruta, *({"id": f"M{n}", "texto": "añade la firma"} for n in range(1, 8)))
entero, aparte = ruta.read_bytes(), Path("_control", "dañados")
def cuales():
    return [int(uno["id"][1:]) for uno in todos(ruta)]
queda = []
for danado in (entero[: len(entero) // 2], b"", entero[-90:], b'{\\n "version": 1\\n}', None):
    ruta.unlink() if danado is None else ruta.write_bytes(danado)
    ya = cuales()
    reponer(ruta)
    queda.append(ya == cuales() == [*range(1, 8)] and ruta.read_bytes() == entero)
# Lo que se agrega al dañado tampoco se pierde, ni lo que una versión de antes escribió sin su copia.
ruta.write_bytes(entero[:40])
agregar(ruta, {"id": "M8"})
with ruta.open("ab") as otra:
    otra.write(b'{"id": "M9"}\\n{"id": "M')
print(json.dumps([queda, cuales(), len([*aparte.iterdir()])]))`;

test('lo que se anotó en un registro que sólo crece sigue ahí aunque el archivo se dañe o desaparezca', () => {
  const { salida } = python(['-c', DANARLO], { cwd: carpetaPasajera() });
  const [queda, cuales, apartados] = JSON.parse(salida);
  assert.deepEqual(queda, [true, true, true, true, true]);
  assert.deepEqual(cuales, [1, 2, 3, 4, 5, 6, 7, 8, 9]);
  assert.ok(apartados >= 1);
});
