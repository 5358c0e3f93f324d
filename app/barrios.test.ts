// Un barrio sólo usa lo de los que están debajo de él, y ningún archivo se espera a sí mismo: así, lo de abajo se
// entiende sin lo de arriba. Lo mismo en el plugin, con su propio orden.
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

/** Los del plugin. Un tema que junta lo de los demás tiene aquí su lugar aparte del de su barrio. */
const BARRIOS_DEL_PLUGIN = [
  'servidor',
  'programas',
  'hooks',
  'calidad',
  'asistente',
  'soporte',
  'distancia',
  'equipo/vuelta',
  'equipo/publicado',
  'firma',
  'agenda',
  'dudas/al_equipo',
  'fuentes',
  'equipo',
  'fila',
  'papeles',
  'dudas',
  'auditorias',
  'expediente',
  'cimientos',
];

/** Las que todavía suben en él. También se acorta, y nada más. */
const SUBEN_EN_EL_PLUGIN = [
  'agenda/fechas → firma/independencia',
  'agenda/semana → firma',
  'cimientos → expediente',
  'cimientos/formato → expediente',
  'cimientos/nube → expediente',
  'dudas → fuentes/plantillas',
  'dudas/cliente → equipo/entre_compus',
  'dudas/correcciones → fila/turnos',
  'dudas/correcciones → papeles/revision',
  'dudas/respuestas → equipo',
  'dudas/respuestas → equipo/decisiones',
  'equipo/decisiones → firma',
  'expediente → dudas/cliente',
  'expediente → fila/turnos',
  'fila/capacidad → agenda/fechas',
  'fila/capacidad → equipo/entre_compus',
  'fila/turnos → equipo/entre_compus',
  'firma/cierre → distancia/conteos',
  'firma/legajo → distancia/decisiones',
  'papeles/hechura → asistente',
  'papeles/hechura → equipo/entre_compus',
  'papeles/hechura → fuentes/leyes',
  'papeles/hechura → fuentes/plantillas',
  'papeles/hechura → fuentes/sat',
  'papeles/lista → equipo/entre_compus',
  'papeles/mejoras → fuentes/ligas',
  'papeles/revision → equipo/decisiones',
  'papeles/revision → equipo/en_comun',
  'papeles/revision → firma',
  'papeles/revision → fuentes/ligas',
];

/** Lo que usa cada archivo, desde su carpeta. */
type Usa = Map<string, string[]>;

const archivosDe = (carpeta: string, fin: string, menos: RegExp) =>
  readdirSync(carpeta, { recursive: true, encoding: 'utf8' }).filter(
    ruta => ruta.endsWith(fin) && !menos.test(ruta),
  );

/** La auditoría de ejemplo usa a todos: es como las escenas. */
const EJEMPLO = join('auditorias', 'ejemplo');

const IMPORTA = /(?:from|import)\s*\(?\s*'(\.[^']+)'/g;

const loQueUsa = (carpeta: string): Usa =>
  new Map(
    archivosDe(carpeta, '.ts', /(?:\.test|\.escena|de-prueba)\.ts$/).map(ruta => {
      const usa = readFileSync(join(carpeta, ruta), 'utf8').matchAll(IMPORTA);
      return [ruta, [...usa].map(([, otro]) => join(dirname(ruta), otro!))];
    }),
  );
const USA = loQueUsa(join(RAIZ, 'app'));

const IMPORTA_EN_PYTHON = /^ *(?:from ([\w.]+) import (?:\(([^)]+)\)|(.+))|import ([\w.]+))/gm;

/** También lo que se importa adentro de una función: ahí tarda menos en empezar, y depende igual. */
function loQueUsaElPlugin(): Usa {
  const carpeta = join(RAIZ, 'plugin');
  const archivos = new Set(archivosDe(carpeta, '.py', /__pycache__/));
  const modulo = (...partes: string[]) =>
    [`${join(...partes)}.py`, join(...partes, '__init__.py')].find(uno => archivos.has(uno));
  const usa = (ruta: string) =>
    [...readFileSync(join(carpeta, ruta), 'utf8').matchAll(IMPORTA_EN_PYTHON)].flatMap(
      ([, de, juntos, seguidos, entero]) => {
        const partes = (de ?? entero!).split('.');
        const suyos = (juntos ?? seguidos ?? '').split(',').map(uno => uno.trim().split(' ')[0]!);
        // Un programa también importa a los que están junto a él.
        const hallar = (...mas: string[]) =>
          modulo(...partes, ...mas) ?? modulo(dirname(ruta), ...partes, ...mas);
        return suyos.map(uno => (uno && hallar(uno)) || hallar()).filter(uno => uno !== undefined);
      },
    );
  return new Map([...archivos].map(ruta => [ruta, usa(ruta).filter(otro => otro !== ruta)]));
}
const USA_EL_PLUGIN = loQueUsaElPlugin();

/** Las flechas que suben, de tema a tema. */
function suben(todos: Usa, barrios: string[]): string[] {
  const tema = (ruta: string) => dirname(ruta).split(sep).slice(0, 2).join('/');
  const alto = (ruta: string): number => {
    const partes = ruta.replace(/\.py$/, '').split(sep);
    const aparte = barrios.indexOf(partes.slice(0, 2).join('/'));
    const lugar = aparte < 0 ? barrios.indexOf(partes[0]!) : aparte;
    assert.notEqual(lugar, -1, `«${partes[0]}» no tiene su lugar entre los barrios`);
    return lugar;
  };
  const hallados = new Set<string>();
  for (const [archivo, usa] of todos) {
    if (!archivo.includes(sep)) continue;
    for (const otro of usa)
      if (!otro.startsWith('..') && alto(otro) < alto(archivo))
        hallados.add(`${tema(archivo)} → ${tema(otro)}`);
  }
  return [...hallados].sort();
}

test('las flechas entre barrios van hacia abajo', () => {
  assert.deepEqual(suben(USA, BARRIOS), SUBEN);
  const sinEjemplo = [...USA_EL_PLUGIN].filter(([ruta]) => !ruta.startsWith(EJEMPLO));
  assert.deepEqual(suben(new Map(sinEjemplo), BARRIOS_DEL_PLUGIN), SUBEN_EN_EL_PLUGIN);
});

test('ningún archivo depende de sí mismo por medio de otros', () => {
  const suplentes = [...loQueUsa(join(RAIZ, 'suplentes'))].map(
    ([archivo, usa]) =>
      [`../suplentes/${archivo}`, usa.map(otro => `../suplentes/${otro}`)] as const,
  );
  const delPlugin = [...USA_EL_PLUGIN].map(
    ([archivo, usa]) => [`plugin/${archivo}`, usa.map(otro => `plugin/${otro}`)] as const,
  );
  const todos = new Map([...USA, ...suplentes, ...delPlugin]);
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
