/*
 * Runs the assistant code in a separate Python process and compares what it prints: paths reduced
 * to whole folders, and the exit code given for a process that keeps its output open.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

test('de lo que hizo el equipo, la carpeta donde no abre nada se cierra entera', () => {
  const archivos = join(carpetaPasajera(), 'archivos');
  const en = (ruta: string) => join(archivos, ruta);
  const suyos = ['Papeles/500/Arqueo.xlsx', 'Papeles/500/Bancos.xlsx', 'Papeles/510/Clientes.xlsx'];
  const mezclados = ['Varios/Nota.docx', 'Suelto.xlsx'];
  // The PDF is written but not passed as the team's, so Varios stays open and just its Nota.docx
  // is listed; the .DS_Store does not stop Papeles from closing whole.
  for (const una of [...suyos, ...mezclados, 'Varios/Del cliente.pdf', 'Papeles/.DS_Store']) {
    mkdirSync(dirname(en(una)), { recursive: true });
    writeFileSync(en(una), '');
  }
  const guion = `
import json, sys
from papeles.hechura.asistente import por_carpetas
print(json.dumps(por_carpetas(sys.argv[1:])))`;
  const cerrar = (cuales: string[]): string[] =>
    JSON.parse(python(['-c', guion, ...cuales.map(en)]).salida).map((una: string) =>
      relative(archivos, una),
    );
  assert.deepEqual(cerrar([...suyos, ...mezclados]), [
    'Papeles',
    'Suelto.xlsx',
    'Varios/Nota.docx',
  ]);
  // Aunque todo sea suyo: ahí llega también lo del cliente.
  assert.deepEqual(cerrar(['Suelto.xlsx']), ['Suelto.xlsx']);
});

test('al que ya dijo cómo acabó y no cierra no se le toma por cortado: su papel se haría otra vez', () => {
  // __new__ skips the constructor, so the fields are set by hand. With exec, sleep replaces the
  // shell and holds the pipe itself, so a kill reaches it. After a result line the code is 0;
  // after an assistant line it is -9, killed by SIGKILL.
  const guion = `
import subprocess, sys
from pathlib import Path
from papeles.hechura import asistente
asistente.AL_ACABAR = asistente.SILENCIO = 1
for dice in ('{"type": "result"}', '{"type": "assistant"}'):
    uno = asistente.Asistente.__new__(asistente.Asistente)
    uno._proceso = subprocess.Popen(["sh", "-c", f"echo '{dice}'; exec sleep 60"], stdout=subprocess.PIPE)
    uno._cuidado, uno._dijo_como_acabo, uno._no_cerro, uno._errores = True, False, False, Path("no hay")
    list(uno.eventos())
    print(uno.acabo())`;
  assert.equal(python(['-c', guion]).salida, '0\n-9\n');
});
