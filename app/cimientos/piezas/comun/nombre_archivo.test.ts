/*
 * Runs paths through `nombreDeArchivo`, covering both slash styles, marks in either case and
 * endings: `.original` stays because an extension has at most five letters or digits, while a
 * trailing slash leaves nothing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { nombreDeArchivo } from './nombre_archivo.ts';

test('el nombre se enseña sin carpeta, extensión ni marcas', () => {
  const casos: [string | undefined, string][] = [
    ['C:\\Legajo\\10 Caja\\Caja (AGENTE).xlsx', 'Caja'],
    ['/legajo/informe.final.pdf', 'informe.final'],
    ['Bancos (Copia para revisar) 2026 (agente).docx', 'Bancos 2026'],
    ['respaldo.original', 'respaldo.original'],
    ['legajo/', ''],
    [undefined, ''],
  ];
  for (const [ruta, nombre] of casos) assert.equal(nombreDeArchivo(ruta), nombre);
});
