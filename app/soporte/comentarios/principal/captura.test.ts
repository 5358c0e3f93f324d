// De la ventana sólo se guarda lo que la aplicación trae escrito; lo demás, en cuadros.
import assert from 'node:assert/strict';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { ARMADO } from '../../../cimientos/nucleo/principal/lugares.ts';
import type { ImagenGuardada, Zona } from '../comun/registros.ts';
import { crearCapturas } from './captura.ts';
import { botonFijo, crearFuentes, fijoEn } from './fijos.ts';
import { pixelar } from './pixelar.ts';
import { abrirPng } from './png.ts';
import { comentarios } from './tema.ts';

test('cada cuadro es el promedio de sus píxeles, desde la orilla de su zona', () => {
  const [ancho, alto] = [40, 12];
  /** Cada columna de un gris distinto. */
  const columnas = () => Uint8Array.from({ length: ancho * alto * 4 }, (_, i) => (i >> 2) % ancho);
  // Returns the first channel of the top row after pixelating. The zone covers the whole 40 by 12
  // picture unless a field is overridden, and `como` passes the optional scale on.
  const fila = (zona: Partial<Zona>, ...como: number[]) => {
    const zonas = [{ x: 0, y: 0, ancho: 40, alto: 12, ...zona }];
    const mapa = pixelar(columnas(), ancho, alto, zonas, ...como);
    return Array.from({ length: ancho }, (_, x) => mapa[x * 4]);
  };
  // Lists each x whose grey differs from its left neighbour, which is where a new square, or an
  // untouched column, begins.
  const cambian = (grises: (number | undefined)[]) =>
    grises.flatMap((gris, x) => (x > 0 && gris !== grises[x - 1] ? [x] : []));
  // The zone spans columns 3 to 27. Squares start at 3, 13 and 23, the last one cut to five
  // columns, while columns 0 to 2 and 28 onwards keep their own greys and so change at each step.
  assert.deepEqual(
    cambian(fila({ x: 3, ancho: 25 })),
    [1, 2, 3, 13, 23, 28, 29, 30, 31, 32, 33, 34, 35, 36, 37, 38, 39],
  );
  // With scale 2 the squares are 20 pixels wide, so a 40 pixel row has a single edge, at 20.
  assert.deepEqual(cambian(fila({}, 2)), [20], 'en una pantalla fina miden el doble');
  assert.deepEqual(
    cambian(fila({ ancho: 200 }, 0.3)).slice(0, 3),
    [4, 8, 12],
    'y nunca menos de 4',
  );
  // One zone ends at x = -10 and the other starts at row 12, just below the last row, 11. Neither
  // touches the picture, so both rows must come out equal.
  assert.deepEqual(fila({ x: -30, ancho: 20 }), fila({ y: 12 }), 'lo de afuera no cambia nada');
  assert.deepEqual(cambian(fila({ lisa: true })), [], 'de un código no queda nada');
});

test('la captura tapa lo que no es de la aplicación, antes de guardarse', {
  skip: process.platform === 'win32',
}, async () => {
  const casa = carpetaPasajera();
  const carpeta = join(casa, 'comentarios');
  // Three cases to tell apart: a button whose label is in the app's source, one whose label the
  // script joins at run time, and a heading.
  const pagina = await abrirPagina({
    ancho: 600,
    alto: 300,
    estilos: 'body { margin: 0; font: 16px sans-serif } * { position: absolute; margin: 0 }',
    cuerpo: `
      <button style="left: 20px; top: 20px">
        Comentarios
      </button>
      <button style="left: 20px; top: 80px" id="archivo"></button><h1 style="left: 20px; top: 140px">Hoteles Vista</h1>`,
    guion: "document.querySelector('#archivo').textContent = ['Nómina', 'Pérez.xlsx'].join(' ')",
  });
  const { escritorio, ventana, ver, cerrar } = pagina;
  writeFileSync(join(casa, 'index.html'), '<button id="abrir">\n  Comentarios\n</button>');
  writeFileSync(join(casa, 'app.js'), 'a="Ver la norma",b=`Hoteles $`');
  // The same array is handed over through `enEspera`, so a path pushed later in the test is seen
  // by the next cleanup.
  const enEspera: string[] = [];
  const { respuestas, capturaDeArchivo } = crearCapturas({
    carpeta,
    escritorio,
    ventana: () => ventana,
    enEspera: () => enEspera,
    alTomarla() {},
    fuentes: crearFuentes(casa),
  });
  const guardada = (imagen: ImagenGuardada) => {
    assert.ok('ruta' in imagen, JSON.stringify(imagen));
    return imagen;
  };
  try {
    // The heading is sent without `texto`, so it is covered without being looked up in the
    // sources.
    const zonas = await ver<Zona[]>(`[...document.querySelectorAll('button, h1')].map(uno => {
      const { x, y, width: ancho, height: alto } = uno.getBoundingClientRect();
      return { x, y, ancho, alto, ...(uno.matches('button') && { texto: uno.textContent }) };
    })`);
    const antes = await abrirPng(await ventana.foto());
    const { ruta, vista } = guardada(await respuestas.capturaComentario({ zonas, ancho: 600 }));
    assert.match(vista, /^data:image\/png;base64,/);
    const despues = await abrirPng(readFileSync(ruta));
    assert.deepEqual([despues.ancho, despues.alto], [antes.ancho, antes.alto]);
    // Compares the photo before and after, row by row, over the whole pixels inside the zone. Zone
    // coordinates index the image directly, which needs one image pixel for each CSS pixel.
    const igual = ({ x, y, ancho, alto }: Zona) => {
      for (let fila = Math.ceil(y); fila < y + alto - 1; fila++) {
        const [de, a] = [Math.ceil(x), Math.floor(x + ancho)].map(
          c => (fila * antes.ancho + c) * 4,
        );
        if (Buffer.compare(antes.datos.subarray(de, a), despues.datos.subarray(de, a)))
          return false;
      }
      return true;
    };
    // The label found in the sources stays identical; the file name and the heading must have
    // changed.
    assert.deepEqual(zonas.map(igual), [true, false, false]);

    // Una que espera la conexión se queda, por vieja que sea.
    const [vieja, espera] = ['captura-1.png', 'captura-2.png'].map(nombre =>
      join(carpeta, nombre),
    ) as [string, string];
    enEspera.push(espera);
    // A modification time of one second after the epoch makes both files far older than a day.
    // What sets them apart is that `espera` is on the waiting list.
    for (const una of [vieja, espera]) {
      writeFileSync(una, '');
      utimesSync(una, 1, 1);
    }
    // PNG bytes under a `.gif` name: the image is accepted by its first bytes, not by its
    // extension.
    const foto = join(casa, 'foto.gif');
    writeFileSync(foto, await ventana.foto());
    const suya = guardada(await capturaDeArchivo(foto));
    assert.deepEqual(
      [existsSync(vieja), existsSync(espera), existsSync(suya.ruta)],
      [false, true, true],
    );
    // The working copy, named `elegida-…`, must be gone once the image is saved.
    assert.ok(readdirSync(carpeta).every(nombre => nombre.startsWith('captura-')));

    // From here the same path holds a GIF header and is refused. A folder gets the message about
    // weight, and a relative path the same one as a missing file.
    writeFileSync(foto, 'GIF89a');
    mkdirSync(join(casa, 'una'));
    for (const [cual, error] of [
      [foto, 'La imagen va en PNG o JPG.'],
      [join(casa, 'una'), 'Esa imagen pesa demasiado.'],
      [join(casa, 'no está.png'), 'No encontré esa imagen.'],
      ['foto.png', 'No encontré esa imagen.'],
    ] as const)
      assert.deepEqual(await capturaDeArchivo(cual), { error });
  } finally {
    await cerrar();
  }
});

test('la imagen que no se mandó se quita al abrir, aunque nadie vuelva a comentar', async () => {
  const casa = carpetaPasajera();
  const temas = {
    base: { datos: casa },
    nube: { leerPorMandar: () => [], devolverComentarios() {}, revisarComentariosCon() {} },
  };
  const { da } = comentarios({ ...temas, diagnostico: {}, todos: {} } as never);
  const alAbrir = () => Promise.all(da.limpiezas.map(quitar => quitar()));
  // This first pass runs before the `comentarios` folder exists, so a missing folder must not make
  // the cleanup fail.
  await alAbrir();
  const vieja = join(casa, 'comentarios', 'captura-1.png');
  mkdirSync(join(casa, 'comentarios'));
  writeFileSync(vieja, '');
  utimesSync(vieja, 1, 1);
  await alAbrir();
  assert.equal(existsSync(vieja), false);
});

test('un nombre es fijo sólo si la aplicación lo trae escrito completo', async () => {
  // The second source ends in a template literal cut at its variable. `Abrir ` is written there
  // but `Abrir Nómina.xlsx` is not, so that name must give null.
  const fuentes = [
    '<section id="visor-papeles"><button>Ver la norma</button>',
    "x('Tu cuenta',`Abrir $",
  ];
  const casos: [string, string | null][] = [
    ['Ver \n la norma ', 'Ver la norma'],
    ['Tu cuenta', 'Tu cuenta'],
    ['la norma', null],
    ['Abrir Nómina.xlsx', null],
    ['', null],
    ['a'.repeat(81), null],
  ];
  for (const [texto, fijo] of casos) assert.equal(fijoEn(texto, fuentes), fijo, texto);
  // Even written whole in a source, 81 letters are too many: length alone rules the name out.
  assert.equal(fijoEn('a'.repeat(81), [`"${'a'.repeat(81)}"`]), null);
  // The visible text is not in the sources, so the name comes from `aria`. The id is unknown and
  // gives null, and `dentro` skips its first entry to reach the one that is written there.
  const boton = {
    texto: 'Nómina.xlsx',
    aria: 'Tu cuenta',
    id: 'fila-3',
    dentro: ['x"', 'visor-papeles'],
  };
  assert.deepEqual(botonFijo(boton, fuentes), {
    nombre: 'Tu cuenta',
    id: null,
    dentro: 'visor-papeles',
  });
  // La página ya armada lleva de otro modo sus acentos.
  const armadas = await crearFuentes(join(ARMADO, 'pagina'))();
  assert.equal(fijoEn('Ver lo que se mandó', armadas), 'Ver lo que se mandó');
});
