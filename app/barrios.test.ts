// Un barrio sólo usa lo de los que están debajo de él, y ningún archivo se espera a sí mismo: así, lo de abajo se
// entiende sin lo de arriba.
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, sep } from 'node:path';
import test from 'node:test';
import { RAIZ } from './cimientos/nucleo/principal/lugares.ts';

/** De arriba abajo, con los que vienen. */
const BARRIOS = [
  'casa',
  'soporte',
  'distancia',
  'calidad',
  'firma',
  'papeles',
  'dudas',
  'fuentes',
  'equipo',
  'compu',
  'despacho',
  'auditorias',
  'agenda',
  'fila',
  'asistente',
  'cimientos',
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

/** Lo que usa cada archivo de una carpeta, desde ella. */
const loQueUsa = (carpeta: string) =>
  new Map(
    readdirSync(carpeta, { recursive: true, encoding: 'utf8' })
      .filter(ruta => ruta.endsWith('.ts') && !/(?:\.test|\.escena|de-prueba)\.ts$/.test(ruta))
      .map(ruta => {
        const usa = readFileSync(join(carpeta, ruta), 'utf8').matchAll(IMPORTA);
        return [ruta, [...usa].map(([, otro]) => join(dirname(ruta), otro!))];
      }),
  );
const USA = loQueUsa(APP);

test('las flechas entre barrios van hacia abajo', () => {
  const alto = (barrio: string | undefined): number => {
    const lugar = BARRIOS.indexOf(barrio ?? '');
    assert.notEqual(lugar, -1, `«${barrio}» no tiene su lugar en BARRIOS`);
    return lugar;
  };
  const suben = new Set<string>();
  for (const [archivo, usa] of USA) {
    const de = archivo.split(sep);
    if (de.length === 1) continue;
    for (const a of usa.map(otro => otro.split(sep))) {
      if (a[0] === '..' || alto(a[0]) >= alto(de[0])) continue;
      suben.add(`${de.slice(0, 2).join('/')} → ${a.slice(0, 2).join('/')}`);
    }
  }
  assert.deepEqual([...suben].sort(), SUBEN);
});

test('ningún archivo depende de sí mismo por medio de otros', () => {
  const suplentes = [...loQueUsa(join(RAIZ, 'suplentes'))].map(
    ([archivo, usa]) =>
      [`../suplentes/${archivo}`, usa.map(otro => `../suplentes/${otro}`)] as const,
  );
  const todos = new Map([...USA, ...suplentes]);
  const quedan = new Set(todos.keys());
  const quitar = (quienes: () => (archivo: string) => boolean) => {
    for (let antes = -1; antes !== quedan.size; ) {
      antes = quedan.size;
      const sobra = quienes();
      for (const archivo of quedan) if (sobra(archivo)) quedan.delete(archivo);
    }
  };
  // Sin quien no usa a ninguno de los que quedan, y luego sin quien nadie usa, sólo quedan los círculos.
  quitar(() => archivo => !todos.get(archivo)!.some(otro => quedan.has(otro)));
  quitar(() => {
    const usados = new Set([...quedan].flatMap(archivo => todos.get(archivo)!));
    return archivo => !usados.has(archivo);
  });
  assert.deepEqual([...quedan], []);
});
