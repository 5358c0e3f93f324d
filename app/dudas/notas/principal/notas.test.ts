import assert from 'node:assert/strict';
import { mkdirSync, renameSync, symlinkSync, truncateSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import test from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { crearTraduccion } from '../../../cimientos/linux/principal/traducir.ts';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import { contestarNotas, crearNotas, type ParaContestar } from './crear.ts';
import { alcanceDeCopia, crearLugares } from './lugares.ts';

const casa = carpetaPasajera();
const [trabajo, cliente, ajena] = [join(casa, 'trabajo'), join(casa, 'espejo'), join(casa, 'suya')];

function dejar(ruta: string, dice = 'x'): string {
  mkdirSync(dirname(ruta), { recursive: true });
  writeFileSync(ruta, dice);
  return ruta;
}

const alta = { ejercicios: { 2026: { espejos: { cliente }, carpetas: { cliente: ajena } } } };
dejar(join(trabajo, '_control/alta.json'), JSON.stringify(alta));
const notas = crearNotas({
  puerta,
  abierta: () => trabajo,
  registro: crearRegistro({ datos: casa, linux: { activo: () => false } as never }),
  sistema: { plataforma: process.platform },
  linux: { activo: () => false },
  escritas: { seConoce: async (url: string) => !url.includes('sitio.mx') },
} as unknown as Parameters<typeof crearNotas>[0]);
const pedir = async (ruta: string, desde?: string) =>
  notas.hallar(await notas.alcance(trabajo), ruta, desde);

test('de una nota se sigue sólo lo que cita, dentro de la auditoría y que no sea un programa', async () => {
  const secreto = dejar(join(casa, 'secreto.pdf'));
  dejar(join(ajena, 'estado.pdf'));
  dejar(join(cliente, 'archivos/Bancos/Estado (1).pdf'));
  dejar(join(cliente, 'archivos/Balanza.xlsx'));
  dejar(join(trabajo, 'entregas/Papel.xlsx'));
  dejar(join(trabajo, 'Papel.xlsx'));
  for (const nombre of ['corre.py', 'todo.zip', 'Contrato.pdf.exe'])
    dejar(join(trabajo, 'entregas', nombre));
  dejar(join(trabajo, 'Informe.app/dentro.pdf'));
  dejar(join(trabajo, 'Respaldo.2025/dentro.pdf'));
  dejar(join(trabajo, 'Norte, S.A. de C.V/dentro.pdf'));
  symlinkSync(secreto, join(trabajo, 'liga.pdf'));
  symlinkSync(join(trabajo, 'entregas/corre.py'), join(trabajo, 'disfrazado.pdf'));
  const casos: [string, string | null][] = [
    ['Papel.xlsx', join(trabajo, 'entregas/Papel.xlsx')],
    ['cliente: Bancos/Estado%20(1).pdf', join(cliente, 'archivos/Bancos/Estado (1).pdf')],
    ['Bancos/Estado (1).pdf', join(cliente, 'archivos/Bancos/Estado (1).pdf')],
    ['cliente: Balanza.xlsx', join(cliente, 'archivos/Balanza.xlsx')],
    [`file://${trabajo}/Papel.xlsx`, join(trabajo, 'Papel.xlsx')],
    ['Respaldo.2025', join(trabajo, 'Respaldo.2025')],
    ['Norte, S.A. de C.V', join(trabajo, 'Norte, S.A. de C.V')],
    ['https://www.sat.gob.mx/x', 'https://www.sat.gob.mx/x'],
    ['https://www.sitio.mx/x', 'https://www.sitio.mx/x'],
    ...[
      join(ajena, 'estado.pdf'),
      secreto,
      '../../secreto.pdf',
      'liga.pdf',
      'disfrazado.pdf',
      'corre.py',
      'todo.zip',
      'Contrato.pdf.exe',
      'Informe.app',
      'no hay.pdf',
      'a%00.pdf',
    ].map((cita): [string, null] => [cita, null]),
  ];
  const nota = dejar(
    join(trabajo, 'entregas/REVISION_Bancos.md'),
    `\ufeff# **Bancos** — \`a/2026.xlsx\`\r\n\r\n${casos.map(([cita]) => `- **Ver** \`${cita}\``).join('\r\n')}\n`,
  );
  const leida = await pedir('entregas/REVISION_Bancos.md (§2)');
  assert.ok('nota' in leida);
  const { titulo, ubicacion, apartado, citas } = leida.nota;
  assert.deepEqual([titulo, ubicacion, apartado], ['Bancos: 2026.xlsx', 'en entregas', '§2']);
  assert.deepEqual(
    citas.map(({ texto }) => texto),
    casos.flatMap(([cita, lleva]) => (lleva ? [cita] : [])),
  );
  assert.deepEqual(
    citas.flatMap(({ sitio }) => sitio ?? []),
    ['sitio.mx'],
  );
  for (const [cita, lleva] of casos) {
    const hallado = await pedir(cita, nota);
    const a = 'url' in hallado ? hallado.url : 'abrir' in hallado ? hallado.abrir : null;
    assert.equal(a, lleva, cita);
  }
  const error = async (...pedido: Parameters<typeof pedir>) =>
    ((await pedir(...pedido)) as { error: string }).error;
  assert.match(await error('Papel.xlsx (otra)', nota), /no cita eso/);
  assert.match(
    await error('Papel.xlsx', join(trabajo, 'entregas/../Papel.xlsx')),
    /de donde viene/,
  );
  assert.match(await error('https://www.sat.gob.mx/x'), /No encontré la nota/);
  truncateSync(dejar(join(trabajo, 'grande.md')), 5 * 1024 * 1024 + 1);
  assert.match(await error('grande.md'), /demasiado grande/);
  const llevada = await notas.paraLlevar(await notas.alcance(trabajo), nota);
  assert.match(llevada!, /`Estado \(1\)`.*`Balanza`/s);
});

test('de la copia que lleva otra compu sólo se leen las notas', async () => {
  const copia = join(casa, 'copia');
  dejar(join(copia, 'entregas/500/otra.md'));
  dejar(join(copia, '_control/avance.json'));
  const cita = 'Ver `otra.md`, `entregas/500` y `_control/avance.json`.';
  dejar(join(copia, 'entregas/500/REVISION.md'), cita);
  const leida = await notas.hallar(alcanceDeCopia(copia), 'entregas/500/REVISION.md');
  const sinVenir = await notas.hallar(alcanceDeCopia(copia), 'entregas/500/De antes.md');
  assert.match('error' in sinVenir ? sinVenir.error : '', /no viene en la copia/);
  assert.ok('nota' in leida);
  assert.deepEqual(leida.nota.citas, [{ texto: 'otra.md', tipo: 'nota' }]);
  // Esa carpeta la tiene la otra compu: aquí nadie la hallaría.
  assert.equal(leida.nota.ubicacion, 'Del despacho · una copia para revisar');
});

test('con el disco de la auditoría desconectado se dice eso, y no que la nota no está', async () => {
  const disco = join(casa, 'disco');
  const suya = comoTrabajo(join(disco, 'trabajo'));
  dejar(join(suya, '_control/alta.json'));
  const piezas = { notas, puerta, conocida: () => true, esCopia: () => false };
  const { abrirNota } = contestarNotas(piezas as unknown as ParaContestar);
  const error = async () =>
    ((await abrirNota({ trabajo: suya, ruta: 'Nota.md' })) as { error: string }).error;
  assert.match(await error(), /^No encontré la nota/);
  renameSync(disco, `${disco} quitado`);
  assert.match(await error(), /si vive en otro disco, conéctalo/);
});

test('lo que se llama igual cada año se abre del año que se ve', async () => {
  const otro = join(casa, 'varios');
  const copia = (ejercicio: string) => join(casa, 'copias', ejercicio);
  const ejercicios = Object.fromEntries(
    ['2024', '2025', '2026'].map(uno => [uno, { espejos: { cliente: copia(uno) } }]),
  );
  dejar(join(otro, '_control/alta.json'), JSON.stringify({ ejercicios }));
  const nota = dejar(join(otro, 'entregas/REVISION.md'), 'Contra `cliente: Bancos/Enero.pdf`.');
  for (const uno of ['2025', '2026']) dejar(join(copia(uno), 'archivos/Bancos/Enero.pdf'));
  const abre = (ejercicio: string) =>
    enElAno(otro, ejercicio, async () =>
      notas.hallar(await notas.alcance(otro), 'cliente: Bancos/Enero.pdf', nota),
    );
  for (const [seVe, es] of [
    ['2026', '2026'],
    ['2025', '2025'],
    ['2024', '2026'],
  ] as const)
    assert.deepEqual(await abre(seVe), {
      abrir: join(copia(es), 'archivos/Bancos/Enero.pdf'),
      tipo: 'archivo',
    });
});

test('en Windows, lo que dice un documento no manda la cuenta de la persona a otra compu', () => {
  const { candidatas } = crearLugares({
    puerta,
    sistema: { plataforma: 'win32' },
    linux: { activo: () => false, casa: () => '', aWindows: uno => uno },
  });
  const deRed = { trabajo: '\\\\Servidor\\Auditorias\\Añil', copias: [], ajenas: [] };
  const casos: [string, number][] = [
    ['\\\\203.0.113.5\\x\\a.pdf', 0],
    ['file://203.0.113.5/x/a.pdf', 0],
    ['//203.0.113.5/x/a.pdf', 0],
    ['\\\\servidor\\auditorias\\añil\\..\\..\\Otra\\a.pdf', 0],
    ['\\\\servidor\\auditorias\\añil\\a.pdf', 1],
    ['C:\\x\\a.pdf', 1],
    ['a.pdf', 1],
  ];
  for (const [cita, cuantas] of casos)
    assert.equal(candidatas(cita, deRed, null).length, cuantas, cita);
  // El asistente las dice como se llaman adentro de Linux, donde trabaja.
  const { aWindows } = crearTraduccion('Ubuntu');
  const enLinux = { puerta, sistema: { plataforma: 'win32' as const } };
  const suyas = crearLugares({
    ...enLinux,
    linux: { activo: () => true, casa: () => '', aWindows },
  });
  const trabajo = '\\\\wsl.localhost\\Ubuntu\\home\\ana\\Añil';
  assert.deepEqual(suyas.candidatas('/home/ana/Añil/a.pdf', { ...deRed, trabajo }, null), [
    `${trabajo}\\a.pdf`,
  ]);
});
