// Un barrio sólo usa lo de los que están debajo de él: así, lo de abajo se entiende sin lo de arriba.
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative, sep } from 'node:path';
import test from 'node:test';
import { RAIZ } from './cimientos/nucleo/principal/lugares.ts';

/** De arriba abajo, con los que vienen. */
const BARRIOS = [
  ...['casa', 'soporte', 'distancia', 'calidad', 'firma', 'papeles', 'dudas', 'fuentes', 'equipo'],
  ...['compu', 'despacho', 'auditorias', 'agenda', 'fila', 'asistente', 'cimientos'],
];

/** Las que todavía suben. Esta lista sólo se acorta: la que ya no suba se quita. */
const SUBEN = [
  'agenda/fechas → dudas/cliente',
  'agenda/teespera → dudas/cliente',
  'agenda/teespera → dudas/pendientes',
  'agenda/teespera → papeles/calificacion',
  'auditorias/lista → despacho/cuenta',
  // Los tipos de lo que cruza entre la página y el proceso principal los junta el techo.
  'cimientos/panel → casa/comun',
  'cimientos/puente → casa/comun',
  'compu/guia → casa/comun',
  'dudas/cliente → papeles/lista',
  'dudas/notas → papeles/lista',
  'dudas/tarjetas → papeles/revision',
  'fuentes/leyes → dudas/notas',
];

const APP = join(RAIZ, 'app');
const IMPORTA = /(?:from|import)\s*\(?\s*'(\.[^']+)'/g;

test('las flechas entre barrios van hacia abajo', () => {
  const archivos = readdirSync(APP, { recursive: true, encoding: 'utf8' }).filter(
    ruta => ruta.endsWith('.ts') && !/(?:\.test|de-prueba)\.ts$/.test(ruta) && ruta.includes(sep),
  );
  const alto = (barrio: string | undefined): number => {
    const lugar = BARRIOS.indexOf(barrio ?? '');
    assert.notEqual(lugar, -1, `«${barrio}» no tiene su lugar en BARRIOS`);
    return lugar;
  };
  const suben = new Set<string>();
  for (const archivo of archivos) {
    const de = archivo.split(sep);
    for (const [, ruta] of readFileSync(join(APP, archivo), 'utf8').matchAll(IMPORTA)) {
      const a = relative(APP, join(APP, dirname(archivo), ruta!)).split(sep);
      if (a[0] === '..' || alto(a[0]) >= alto(de[0])) continue;
      suben.add(`${de.slice(0, 2).join('/')} → ${a.slice(0, 2).join('/')}`);
    }
  }
  assert.deepEqual([...suben].sort(), SUBEN);
});
