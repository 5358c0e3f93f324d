import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../de-prueba.ts';

test('lo que se lee de un pendiente cambia su huella; en qué va y cuándo se anotó, no', () => {
  const guion = `
import json
from expediente.leido import del_pendiente
p = {"id": "P7", "titulo": "Una partida", "observado": "Un cheque", "monto": 18, "recomendacion": "Cancelarlo", "fecha": "ayer"}
otros = [{"fecha": "hoy", "materialidad": "menor"}, {"platica_socio": []}, {"titulo": "Doce partidas"}, {"observado": "A una parte relacionada"}, {"monto": 18600000}]
print(json.dumps([del_pendiente({**p, **otro}) == del_pendiente(p) for otro in otros]))`;
  assert.deepEqual(JSON.parse(python(['-c', guion]).salida), [true, true, false, false, false]);
});
