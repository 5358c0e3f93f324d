import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  closeSync,
  existsSync,
  mkdirSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
  writeSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { LawsState } from '../comun/registros.ts';
import { alcanzables, COMPARTIDAS, crearCompartir } from './compartir.ts';
import { crearLeyes } from './crear.ts';
import { crearDelDespacho } from './despacho.ts';
import { crearMias } from './mias.ts';

/** Así acaba un PDF completo. */
const FIN = '\n%%EOF\n';
const idDe = (dice: string) => createHash('sha256').update(dice).digest('hex').slice(0, 12);

function compu() {
  const casa = carpetaPasajera();
  const mias = crearMias(join(casa, 'normas'), puerta);
  const libro = (nombre: string, dice = nombre) => {
    writeFileSync(join(casa, nombre), dice + FIN);
    return join(casa, nombre);
  };
  return { casa, mias, libro, ...crearCompartir(mias, puerta) };
}

test('un libro se sube una vez, y una lista dañada se rehace de sus archivos', async () => {
  const { casa, mias, libro } = compu();
  const subido = await mias.agregar(libro('NIF 2026.pdf'), new Date());
  assert.ok('ok' in subido && subido.mia.tipo === 'nif' && subido.mia.edicion === '2026');
  const aMedias = join(casa, 'NIA 2025.pdf');
  writeFileSync(aMedias, '%PDF-1.7 y hasta aquí bajó');
  const errores = [
    [libro('Otra.pdf', 'NIF 2026.pdf'), '“Otra.pdf” ya estaba en tus normas.'],
    [libro('virus.exe'), '“virus.exe” no es PDF, Word, EPUB ni texto.'],
    [join(casa, 'nada.pdf'), 'No se pudo leer “nada.pdf”.'],
    [aMedias, '“NIA 2025.pdf” está dañado o incompleto: consíguelo otra vez y súbelo.'],
  ] as const;
  for (const [ruta, error] of errores)
    assert.deepEqual(await mias.agregar(ruta, new Date()), { error });

  await mias.agregar(libro('NIA.pdf'), new Date());
  writeFileSync(join(mias.carpeta, 'mias.json'), '[{"id": "');
  assert.deepEqual((await mias.leer()).map(({ nombre }) => nombre).sort(), [
    'NIA.pdf',
    'NIF 2026.pdf',
  ]);
});

test('una lista que ahora no contesta no es que no haya libros, ni que nadie quitara ninguno', async () => {
  const { casa, libro } = compu();
  let contesta = true;
  const siContesta =
    <T>(hacer: (ruta: string) => Promise<T>) =>
    (ruta: string) =>
      contesta || !ruta.endsWith('.json') ? hacer(ruta) : Promise.reject(new Error('No contesta.'));
  const [datos, leerJson] = [siContesta(puerta.datos), siContesta(puerta.leerJson)];
  const mias = crearMias(join(casa, 'normas'), { ...puerta, datos, leerJson });
  await mias.agregar(libro('NIF 2026.pdf'), new Date());
  contesta = false;
  await assert.rejects(mias.leer());
  await assert.rejects(mias.quitadas());
  await assert.rejects(mias.agregar(libro('NIA.pdf'), new Date()));
  contesta = true;
  assert.deepEqual(
    (await mias.leer()).map(({ nombre }) => nombre),
    ['NIF 2026.pdf'],
  );
});

test('un libro dañado que ya estaba, o que llega de otra compu, no cuenta como el del despacho', async () => {
  const despacho = carpetaPasajera();
  const [una, otra] = [compu(), compu()];
  const ruta = una.libro('NIF 2026.pdf');
  const subido = await una.mias.agregar(ruta, new Date());
  assert.ok('ok' in subido);
  const tipos = async () => (await una.mias.leer()).map(({ tipo }) => tipo);
  assert.deepEqual([await una.mias.revisar(), await tipos()], [false, ['nif']]);
  // Se subió cuando su nombre no se reconocía: los programas leen lo que dice la lista.
  const lista = join(una.mias.carpeta, 'mias.json');
  writeFileSync(lista, JSON.stringify([{ ...subido.mia, tipo: 'otro' }]));
  assert.deepEqual([await una.mias.revisar(), await una.mias.revisar()], [true, false]);
  assert.equal(JSON.parse(readFileSync(lista, 'utf8'))[0].tipo, 'nif');
  writeFileSync(join(una.mias.carpeta, subido.mia.archivo), '%PDF-1.7 y hasta aquí');
  assert.deepEqual([await una.mias.revisar(), await tipos()], [true, ['danada']]);
  assert.ok('ok' in (await una.mias.agregar(ruta, new Date())));
  assert.deepEqual([await una.mias.revisar(), await tipos()], [false, ['nif']]);

  mkdirSync(join(despacho, COMPARTIDAS));
  writeFileSync(join(despacho, COMPARTIDAS, `${idDe('a medias')} - NIA.pdf`), 'a medias');
  const { traidos } = await otra.compartir([despacho]);
  assert.deepEqual(
    traidos.map(({ tipo }) => tipo),
    ['danada'],
  );
});

test('el que perdió su archivo se sube otra vez, o llega de las demás compus', async () => {
  const despacho = carpetaPasajera();
  const { mias, libro, compartir } = compu();
  const ruta = libro('NIF 2026.pdf');
  const subido = await mias.agregar(ruta, new Date());
  assert.ok('ok' in subido);
  await compartir([despacho]);
  const suyo = join(mias.carpeta, subido.mia.archivo);
  rmSync(suyo);
  assert.ok('ok' in (await mias.agregar(ruta, new Date())));
  rmSync(suyo);
  assert.deepEqual([await mias.revisar(), await mias.leer()], [true, []]);
  assert.equal((await compartir([despacho])).traidos.length, 1);
  assert.ok(existsSync(suyo));
});

test('uno que está abierto al quitarlo deja de contar, y su archivo se va después', async () => {
  const { casa, libro } = compu();
  let abierto = false;
  const quitar = (ruta: string) =>
    abierto ? Promise.reject(new Error('EBUSY')) : puerta.quitar(ruta);
  const mias = crearMias(join(casa, 'normas'), { ...puerta, quitar });
  const hay = () => readdirSync(mias.carpeta).filter(nombre => nombre.endsWith('.pdf')).length;
  const ruta = libro('NIF 2025.pdf');
  const subido = await mias.agregar(ruta, new Date());
  assert.ok('ok' in subido);
  abierto = true;
  assert.deepEqual(await mias.quitar(subido.mia.id), { ok: true });
  assert.deepEqual([await mias.leer(), hay()], [[], 1]);
  abierto = false;
  await mias.barrer();
  assert.equal(hay(), 0);
  // La que se vuelve a subir se queda.
  await mias.agregar(ruta, new Date());
  await mias.barrer();
  assert.equal(hay(), 1);
});

test('un libro que sólo está en la nube se espera a que baje', {
  skip: process.platform === 'win32',
}, async () => {
  const { casa, mias, libro } = compu();
  const ruta = join(casa, 'NIF 2026.pdf');
  // No se deja leer hasta que alguien escribe en él.
  execFileSync('mkfifo', [ruta]);
  const subido = mias.agregar(ruta, new Date());
  await new Promise(listo => setTimeout(listo, 4500));
  const llega = openSync(ruta, 'r+');
  renameSync(libro('ya bajó', 'nif'), ruta);
  writeSync(llega, `nif${FIN}`);
  closeSync(llega);
  assert.ok('ok' in (await subido));
});

test('los libros llegan a las demás compus; el que alguien quitó no regresa, y uno a medias espera', async () => {
  const despacho = carpetaPasajera();
  const [una, otra] = [compu(), compu()];
  await una.mias.agregar(una.libro('Código de Ética.pdf'), new Date());
  assert.equal((await una.compartir([despacho])).dejados, 1);
  const donde = join(despacho, COMPARTIDAS);
  const [archivo] = readdirSync(donde).filter(nombre => nombre.endsWith('.pdf'));

  // El mismo nombre con sus acentos escritos de otra forma: no se vuelve a copiar.
  const acentos = archivo!.normalize('NFD');
  writeFileSync(join(donde, acentos), readFileSync(join(donde, archivo!)));
  if (acentos !== archivo) rmSync(join(donde, archivo!));
  assert.equal((await una.compartir([despacho])).dejados, 0);

  const aMedias = `${idDe('completo')} - NIA.pdf`;
  writeFileSync(join(donde, aMedias), 'comp');
  writeFileSync(join(donde, `${idDe('x')} - ..`), 'x');
  const { traidos } = await otra.compartir([despacho]);
  assert.deepEqual(
    traidos.map(({ tipo, delEquipo }) => [tipo, delEquipo]),
    [['etica', true]],
  );
  writeFileSync(join(donde, aMedias), 'completo');
  assert.equal((await otra.compartir([despacho])).traidos.length, 1);

  await otra.mias.quitar(traidos[0]!.id);
  assert.equal((await otra.compartir([despacho])).traidos.length, 0);
  assert.deepEqual(alcanzables(['/home/x', 'C:\\Uno', null], true), {
    carpetas: ['C:\\Uno'],
    enLinux: true,
  });
});

test('del lugar de antes sólo se quita lo que ya está a salvo aquí', async () => {
  const { mias, recogerDeAntes, libro } = compu();
  const equipo = carpetaPasajera();
  const antes = join(equipo, 'Varemo (para el equipo)', 'Mis normas');
  mkdirSync(antes, { recursive: true });
  const dejar = (nombre: string, dice: string) =>
    writeFileSync(join(antes, `${idDe(dice)} - ${nombre}`), dice);
  dejar('NIA.pdf', 'nia');
  dejar('Unica copia.zip', 'zip');
  // Está en la lista, pero su archivo se perdió.
  const subido = await mias.agregar(libro('NIF.pdf', 'nif'), new Date());
  assert.ok('ok' in subido);
  rmSync(join(mias.carpeta, subido.mia.archivo));
  dejar('NIF.pdf', `nif${FIN}`);

  // Sin una carpeta del despacho, ésta pudo ser la única copia de las demás compus.
  const traidos = await recogerDeAntes([equipo], { quitar: false });
  assert.deepEqual([traidos.traidos.length, readdirSync(antes).length], [2, 3]);
  assert.equal((await recogerDeAntes([equipo], { quitar: true })).quitados, 2);
  assert.deepEqual(readdirSync(antes), [`${idDe('zip')} - Unica copia.zip`]);
  assert.ok(existsSync(join(mias.carpeta, subido.mia.archivo)));
  rmSync(join(antes, `${idDe('zip')} - Unica copia.zip`));
  writeFileSync(join(antes, 'LEEME.txt'), 'x');
  await recogerDeAntes([equipo], { quitar: true });
  assert.ok(!existsSync(antes), 'vacía, la carpeta se va');
});

test('los libros sólo van y vienen si las compus se pasan lo suyo, y se ve cada vez', async () => {
  const { casa, mias } = compu();
  const candados = join(casa, 'plugin', 'candados.json');
  mkdirSync(join(casa, 'plugin'));
  const entorno: NodeJS.ProcessEnv = {};
  let vueltas = 0;
  const { compartirMisNormas, sinDespacho } = crearDelDespacho({
    mias,
    puerta,
    foto: false,
    anotar: () => {},
    alCambiar: () => {},
    hayNube: async () => true,
    linux: { activo: () => false } as never,
    sistema: { plataforma: 'linux', entorno, recursos: casa } as never,
    registro: {
      // Quien sólo revisa no lleva ninguna, y también los recibe.
      async auditoriasDeLaCompu() {
        vueltas++;
        return [];
      },
    } as never,
    programa: async () => ({ codigo: 0, salida: '{"del_despacho": []}' }),
  });
  const APAGADO = '{"entre_compus": {"prendida": false}}';
  for (const [dice, variable, van] of [
    [APAGADO, '', false],
    [APAGADO, ' Sí ', true],
    [APAGADO, 'quizá', false],
    ['{"entre_compus": {}}', 'APAGADA', false],
    ['{"entre', '', true],
  ] as const) {
    writeFileSync(candados, dice);
    entorno.VAREMO_ENTRE_COMPUS = variable;
    const antes = vueltas;
    await compartirMisNormas();
    const [fueron, seDice] = [vueltas > antes, sinDespacho(1).sinDespacho !== null];
    assert.deepEqual([fueron, seDice], [van, van], `${dice} ${variable}`);
  }
});

test('una revisión a la vez, con lo que se escogió; sólo se abre lo que dicen sus novedades', async t => {
  t.mock.timers.enable({ apis: ['Date'], now: new Date('2026-10-22T17:00') });
  const datos = carpetaPasajera();
  const corridas: (readonly string[])[] = [];
  const abiertas: string[] = [];
  const red = { sinInternet: true };
  const altas = { llegan: Promise.resolve() };
  let contestar = (_: string) => {};
  const estado = crearEstado();
  let contesta = true;
  const leyes = crearLeyes({
    datos,
    foto: false,
    puerta: {
      ...puerta,
      leerJson: ruta => (contesta ? puerta.leerJson(ruta) : Promise.reject(new Error('Ocupado.'))),
    },
    estado,
    anotar: () => {},
    abrir: async () => ({ ok: true }),
    registro: {
      auditoriasDeLaCompu: () =>
        altas.llegan.then(() => [
          { trabajo: '/a', alta: { entidad: 'jalisco' } },
          { trabajo: '/e', alta: { entidad: 'guanajuato', ejemplo: true, prueba: true } },
        ]),
    } as never,
    nube: {
      conexion: () => red,
      configNube: async () => null,
      alCambiarLaRed: () => {},
      alVolverLaConexion: () => {},
    } as never,
    escritorio: { abrirConSuPrograma: async (url: string) => abiertas.push(url) > 0 } as never,
    linux: {} as never,
    sistema: { plataforma: 'darwin', entorno: {} } as never,
    programa: (_, args) => {
      corridas.push(args);
      return new Promise(listo => {
        contestar = salida => listo({ codigo: 0, salida });
      });
    },
  });
  const { respuestas: pedir, revisarLeyes } = leyes;
  await revisarLeyes();
  await pedir.guardarLeyes({ eleccion: 'completo', estados: ['sonora', 'otro'] });
  await revisarLeyes();
  assert.equal(corridas.length, 0, 'sin escoger o sin internet no se baja nada');
  assert.match((await pedir.leyes()).texto, /^Sin internet/);
  // Sí tiene página oficial: es que todavía no llega.
  assert.match(
    JSON.stringify(await pedir.verNorma('LISR, art. 27')),
    /LISR, artículo 27: todavía no/,
  );

  red.sinInternet = false;
  const revision = revisarLeyes();
  while (corridas.length === 0) await new Promise(listo => setTimeout(listo, 10));
  await revisarLeyes();
  assert.equal(corridas.length, 1);
  assert.ok(
    corridas[0]!
      .join(' ')
      .endsWith('completo --estados jalisco,sonora --json --inicial --con-la-app'),
  );
  await pedir.guardarLeyes({ eleccion: 'fiscal' });
  const novedades_md = join(datos, 'n.md');
  writeFileSync(novedades_md, 'https://mala.mx [Verla](https://dof.gob.mx/a)');
  mkdirSync(join(datos, 'normas'));
  writeFileSync(join(datos, 'normas', 'INDICE.json'), '{}');
  contestar(JSON.stringify({ fuentes: {}, novedades_md }));
  // Lo que se escogió mientras corría sigue enseguida.
  while (corridas.length === 1) await new Promise(listo => setTimeout(listo, 10));
  assert.match(corridas[1]!.join(' '), /fiscal --estados jalisco,sonora/);
  contestar(JSON.stringify({ fuentes: {}, novedades_md }));
  await revision;
  const quedo = await pedir.leyes();
  assert.deepEqual([quedo.eleccion, quedo.corto], ['fiscal', 'Al día · hoy 5:00 p. m.']);
  await revisarLeyes();

  // Con la aplicación abierta toda la noche.
  const dichos: string[] = [];
  estado.ventana = { decir: (_: string, dicho: LawsState) => dichos.push(dicho.corto) } as never;
  t.mock.timers.setTime(new Date('2026-10-23T09:00').getTime());
  await revisarLeyes();
  assert.deepEqual([corridas.length, ...dichos], [2, 'Al día · ayer']);

  for (const url of ['https://mala.mx', 'file:///etc/passwd', 'https://dof.gob.mx/a'])
    await pedir.abrirLiga(url);
  assert.deepEqual(abiertas, ['https://dof.gob.mx/a']);

  // Que su lista no se deje leer un momento no es que al despacho le falten sus libros.
  const nif = join(datos, 'NIF.txt');
  writeFileSync(nif, 'NIF');
  await crearMias(join(datos, 'normas'), puerta).agregar(nif, new Date());
  const libros = async () => {
    const { mias, sinNif } = await pedir.leyes();
    return [mias.length, sinNif];
  };
  assert.deepEqual(await libros(), [1, null]);
  contesta = false;
  assert.deepEqual(await libros(), [1, null]);

  // Sin esto, con una auditoría en un disco que no contesta la aplicación tardaría en abrir.
  altas.llegan = new Promise(() => {});
  assert.deepEqual((await pedir.leyes()).obligatorios, ['jalisco']);
});
