// Los ejemplos de las fotos dicen lo que diría el plugin. Si allá cambia una frase o el nombre de un dato, aquí se ve.
import assert from 'node:assert/strict';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { RAIZ } from '../app/cimientos/nucleo/principal/lugares.ts';
import { python } from '../plugin/de-prueba.ts';
import { CORRECCIONES } from './ejemplo_correcciones.ts';
import { CALENDARIO } from './ejemplo_fechas.ts';
import { VISOR } from './ejemplo_firma.ts';
import { SAT, SAT_69B } from './ejemplo_sat.ts';
import { TABLERO } from './ejemplo_tablero.ts';

/** Todo texto del código del plugin, partido donde lleva un dato; lo que lo explica, y su propio ejemplo, no. */
const DICHO = `
import ast, json, sys
from pathlib import Path
plugin, textos, nombres = Path(sys.argv[1]), set(), set()
for ruta in plugin.rglob("*.py"):
    if "ejemplo" in str(ruta.relative_to(plugin)):
        continue
    todo = [*ast.walk(ast.parse(ruta.read_text(encoding="utf-8")))]
    explica = {id(uno.value) for uno in todo if isinstance(uno, ast.Expr)}
    textos |= {uno.value for uno in todo if isinstance(uno, ast.Constant) and isinstance(uno.value, str) and id(uno) not in explica}
    nombres |= {uno.arg for uno in todo if isinstance(uno, ast.keyword)}
    nombres |= {uno.target.id for uno in todo if isinstance(uno, ast.AnnAssign) and isinstance(uno.target, ast.Name)}
print(json.dumps({"textos": [*textos], "nombres": [*textos, *filter(None, nombres)]}))`;

/** Con tantas palabras seguidas iguales, es la misma frase. */
const SEGUIDAS = 5;

const palabras = (texto: string) =>
  texto
    .toLowerCase()
    .replaceAll('\\n', ' ')
    .split(/\s+/)
    .map(una => una.replace(/^[^\p{L}\p{N}$]+|[^\p{L}\p{N}%]+$/gu, ''))
    .filter(Boolean);

interface Lugar {
  frase: string;
  suyas: readonly string[];
  desde: number;
}

/** Dónde dice el plugin esas palabras seguidas. */
function buscador(textos: readonly string[], cuantas: number) {
  const lugares = new Map<string, Lugar[]>();
  for (const frase of textos) {
    const suyas = palabras(frase);
    for (let desde = 0; desde + cuantas <= suyas.length; desde++) {
      const llave = suyas.slice(desde, desde + cuantas).join(' ');
      lugares.set(llave, [...(lugares.get(llave) ?? []), { frase, suyas, desde }]);
    }
  }
  return (dichas: readonly string[], i: number) =>
    lugares.get(dichas.slice(i, i + cuantas).join(' ')) ?? [];
}

interface Escrito {
  texto: string;
  /** De ese lado sigue un dato. */
  sigueAntes: boolean;
  sigueDespues: boolean;
}

/** Lo escrito entre comillas en un archivo. */
function* escritos(fuente: string): Generator<Escrito> {
  const TEXTO =
    /\/\/.*|\/\*[\s\S]*?\*\/|'((?:\\.|[^'\\\n])*)'|"((?:\\.|[^"\\\n])*)"|`((?:\\.|[^`\\])*)`/g;
  for (const [, simple, doble, conDatos] of fuente.matchAll(TEXTO)) {
    const partes = conDatos?.split(/\$\{[^}]*\}?/) ?? [simple ?? doble ?? ''];
    for (const [i, texto] of partes.entries())
      yield { texto, sigueAntes: i > 0, sigueDespues: i < partes.length - 1 };
  }
}

interface Plugin {
  nombres: Set<string>;
  /** Dónde dice esa palabra, y dónde esas palabras seguidas. */
  una: ReturnType<typeof buscador>;
  seguidas: ReturnType<typeof buscador>;
}

let leido: Plugin | null = null;
function elPlugin(): Plugin {
  if (leido) return leido;
  const { textos, nombres } = JSON.parse(python(['-c', DICHO, join(RAIZ, 'plugin')]).salida);
  // Un dato también va en un «{}».
  const frases = (textos as string[]).flatMap(texto => texto.split(/\{\w*\}/));
  leido = {
    nombres: new Set(nombres),
    una: buscador(frases, 1),
    seguidas: buscador(frases, SEGUIDAS),
  };
  return leido;
}

/** La frase del plugin que un ejemplo dice sólo en parte. */
function aMedias({ texto, sigueAntes, sigueDespues }: Escrito): string | null {
  const { una: parecidas, seguidas: iguales } = elPlugin();
  const dichas = palabras(texto);
  /** La dice entera, hasta donde sigue un dato. */
  const entera = (i: number, { suyas, desde }: Lugar) =>
    suyas.every((una, n) => {
      const aqui = i - desde + n;
      if (aqui < 0) return sigueAntes;
      return aqui < dichas.length ? dichas[aqui] === una : sigueDespues;
    });
  const bien = new Set<number>();
  for (const i of dichas.keys())
    for (const lugar of parecidas(dichas, i))
      if (entera(i, lugar)) for (const n of lugar.suyas.keys()) bien.add(i - lugar.desde + n);
  for (const i of dichas.keys()) {
    const [primero] = iguales(dichas, i);
    const suyas = Array.from({ length: SEGUIDAS }, (_, n) => i + n);
    if (primero && !suyas.every(n => bien.has(n))) return primero.frase;
  }
  return null;
}

const EJEMPLOS = ['photo', 'app'].flatMap(carpeta =>
  readdirSync(join(RAIZ, carpeta), { recursive: true, encoding: 'utf8' })
    .filter(ruta => /(?:^|[\\/])ejemplo\w*\.ts$/.test(ruta))
    .map(ruta => join(carpeta, ruta)),
);

test('lo que un ejemplo dice como el plugin, lo dice completo', () => {
  const malos = EJEMPLOS.flatMap(ruta =>
    [...escritos(readFileSync(join(RAIZ, ruta), 'utf8'))].flatMap(escrito => {
      const frase = aMedias(escrito);
      return frase === null ? [] : [`${ruta}\n  dice:   ${escrito.texto}\n  plugin: ${frase}`];
    }),
  );
  // Lo que dice el plugin va igual; lo que es un dato inventado, con otras palabras.
  assert.ok(malos.length === 0, `\n${malos.join('\n')}`);
});

const CONTESTARIA = [
  VISOR,
  CALENDARIO,
  TABLERO,
  CORRECCIONES,
  ...[SAT, SAT_69B].flatMap(cada => Object.values(cada)),
];

/** Cada dato de un registro, con su nombre. */
function* datosDe(registro: object): Generator<readonly [string, unknown]> {
  for (const [nombre, valor] of Object.entries(registro)) {
    yield [nombre, valor];
    if (valor && typeof valor === 'object') yield* datosDe(valor);
  }
}

test('lo que contestaría el plugin tiene los nombres de allá, y lo que dice de cada parte de la firma ahí está', () => {
  const { nombres, seguidas } = elPlugin();
  const otros = [...datosDe(CONTESTARIA)]
    .map(([nombre]) => nombre)
    .filter(n => /^[a-z_]{3,}$/.test(n));
  assert.deepEqual(
    [...new Set(otros)].filter(nombre => !nombres.has(nombre)),
    [],
  );
  // Lo de más adentro lo escribió alguien, o el asistente.
  const dichas = Object.values(VISOR)
    .flatMap(parte => Object.values(parte).flat())
    .filter(dicha => typeof dicha === 'string' && palabras(dicha).length > SEGUIDAS);
  const ajenas = dichas.filter(dicha => {
    const suyas = palabras(dicha);
    return !suyas.some((_, i) => seguidas(suyas, i).length > 0);
  });
  assert.deepEqual(ajenas, []);
});
