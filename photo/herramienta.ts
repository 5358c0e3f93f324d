// Lo que corren `npm run foto` y `npm run fotos`: piden las fotos y dicen lo que se halló.
import { mkdir, readdir, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { contactos } from './contactos.ts';
import { ORDEN } from './orden.ts';
import { CIELOS, type Cielo, fotoSuelta, repartir, type Suelta, type Tomada } from './repartir.ts';
import { esDeFalla, esFalla, resumen } from './resumen.ts';

const esAviso = (renglon: string) => /^\[(?:orden|forma|colores)-visto\] /.test(renglon);

/** Lo hallado en una foto, sin agrupar. */
const hallado = ({ fotos }: Tomada): string[] =>
  fotos.flatMap(({ hallazgos: { colores, ...listas } }) => Object.values(listas).flat());

/** Lo de cada cielo, dicho como al final de una corrida. */
function resumenDe(cielo: Cielo, tomadas: readonly Tomada[]): string[] {
  const fotos = tomadas.filter(t => t.cielo === cielo).flatMap(t => t.fotos);
  const cuantas = new Set(fotos.map(f => f.nombre)).size;
  return resumen({ fotos, cuantas, enWindows: process.platform === 'win32' });
}

export interface Pedido {
  programa: string;
  carpeta: string;
  /** Los nombres de las escenas, o el inicio de su nombre; ninguno las toma todas. */
  pedidas?: readonly string[];
  cielos?: readonly Cielo[];
}

/** La corrida entera. Contesta 0 si nada falló. */
export async function fotos({ programa, carpeta, pedidas = [], cielos }: Pedido): Promise<number> {
  const escenas = ORDEN.map(({ nombre }) => nombre).filter(
    nombre => pedidas.length === 0 || pedidas.includes(nombre),
  );
  if (escenas.length === 0) {
    console.error(`No hay esa escena. Estas son: ${ORDEN.map(({ nombre }) => nombre).join(', ')}.`);
    return 1;
  }
  const desde = performance.now();
  await mkdir(carpeta, { recursive: true });
  if (pedidas.length === 0)
    for (const nombre of await readdir(carpeta))
      if (/^(?:dia|noche)-.*\.png$/.test(nombre)) await rm(join(carpeta, nombre));
  const tomadas = await repartir({ programa, carpeta, escenas, ...(cielos && { cielos }) });

  let fallas = 0;
  const todos: string[] = [];
  for (const cielo of cielos ?? (Object.keys(CIELOS) as Cielo[])) {
    const renglones = [
      ...tomadas.filter(t => t.cielo === cielo).flatMap(t => t.renglones),
      ...resumenDe(cielo, tomadas),
    ];
    const malos = renglones.filter(esFalla);
    fallas += malos.length;
    todos.push(`— ${cielo} —`, ...renglones);
    console.log(`\n— ${cielo} — ${renglones.filter(r => / OK /.test(r)).length} revisiones bien`);
    for (const renglon of renglones) if (esFalla(renglon) || esAviso(renglon)) console.log(renglon);
  }
  await writeFile(join(carpeta, 'renglones.txt'), `${todos.join('\n')}\n`);
  await writeFile(join(carpeta, 'index.html'), contactos(tomadas));
  const cuantas = tomadas.flatMap(t => t.fotos).length;
  const segundos = ((performance.now() - desde) / 1000).toFixed(1);
  console.log(`\n${cuantas} fotos en ${segundos} s; míralas juntas en fotos/index.html`);
  return fallas === 0 ? 0 : 1;
}

/** Una foto de la página para verla mientras se hace. Contesta 0 si se tomó. */
export async function foto(pedido: Suelta): Promise<number> {
  const tomada = await fotoSuelta(pedido);
  for (const renglon of tomada.renglones) console.log(renglon);
  for (const que of hallado(tomada)) console.log(`${esDeFalla(que) ? 'FALLA' : '     '} ${que}`);
  if (tomada.fotos.length === 0) return 1;
  console.log(join('fotos', `${pedido.nombre}.png`));
  return 0;
}
