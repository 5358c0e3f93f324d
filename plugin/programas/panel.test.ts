import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { python } from '../de-prueba.ts';
import { auditoriaPorFirmar } from '../firma/de-prueba.ts';

/** Cada uno tarda tanto en cargarse como el programa en contestar. */
const PESADOS = /\| +(openpyxl|docx|lxml|zipfile|decimal|ssl|http\.client|email|subprocess)$/gm;

test('lo que el panel pregunta a cada rato no carga lo que sólo hace falta para abrir un documento o hablar con la nube', () => {
  const { cwd } = auditoriaPorFirmar();
  for (const orden of [
    ['calendario.py', 'visor'],
    ['correcciones.py', 'socio'],
    ['equipo.py', 'estado'],
    ['fila.py', 'ver'],
    ['pedir_al_equipo.py', 'mensaje'],
    ['respuestas.py', 'lista'],
    ['sellos.py', 'asentar'],
    ['tablero.py', 'ver'],
  ]) {
    const [nombre = '', ...args] = orden;
    const programa = join(RAIZ, 'plugin/programas', nombre);
    const { codigo, salida } = python(['-X', 'importtime', programa, ...args, '--json'], { cwd });
    assert.deepEqual([codigo, salida.match(PESADOS)], [0, null], nombre);
  }
});
