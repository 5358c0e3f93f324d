import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../de-prueba.ts';

const EN_ORDEN = `
import os, stat
from pathlib import Path
from expediente import archivos
pasos, fsync, replace = [], os.fsync, os.replace
def asienta(numero):
    pasos.append("carpeta" if stat.S_ISDIR(os.fstat(numero).st_mode) else "archivo")
    fsync(numero)
def pone(*args, **otros):
    pasos.append("su lugar")
    replace(*args, **otros)
os.fsync, os.replace = asienta, pone
archivos.escribir(Path("avance.json"), b"{}")
archivos.agregar(Path("sellos.jsonl"), {"que": "aprobar"})
print(", ".join(pasos))`;

test('si se va la luz, lo que se anotó ya está en el disco antes de tomar su lugar', () => {
  const { salida } = python(['-c', EN_ORDEN], { cwd: carpetaPasajera() });
  assert.equal(salida, 'archivo, su lugar, carpeta, archivo\n');
});
