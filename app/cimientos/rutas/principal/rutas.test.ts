import assert from 'node:assert/strict';
import { execFileSync, spawn } from 'node:child_process';
import {
  appendFileSync,
  chmodSync,
  closeSync,
  existsSync,
  mkdirSync,
  mkdtempSync,
  openSync,
  readdirSync,
  readFileSync,
  renameSync,
  statSync,
  symlinkSync,
  unlinkSync,
  utimesSync,
  writeFileSync,
} from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { basename, join, posix, win32 } from 'node:path';
import { test } from 'node:test';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import { estaAbierto } from './abierto.ts';
import { alPreparar, borrarCopias, copiaCorta, pendientes } from './copias.ts';
import { esDeOtraCompu, estaEn } from './dentro.ts';
import { carpetaDeCopias, hayQueCopiar, nombreDeCopia, noSeCopio } from './largas.ts';

const casa = carpetaPasajera();
const DIA = 24 * 60 * 60_000;

function legajo() {
  const aqui = mkdtempSync(join(casa, 'l-'));
  const carpeta = join(aqui, 'copias para revisar');
  const poner = (nombre: string, texto: string) => {
    const ruta = join(aqui, nombre);
    mkdirSync(join(ruta, '..'), { recursive: true });
    writeFileSync(ruta, texto);
    return ruta;
  };
  return { carpeta, poner, quedan: () => readdirSync(carpeta).sort() };
}

test('la marca que dejó un programa que se cayó no deja el archivo abierto para siempre', async () => {
  const { poner } = legajo();
  const [papel, marca] = [poner('Bancos.xlsx', ''), poner('.~lock.Bancos.xlsx#', '')];
  assert.equal(await estaAbierto(puerta, papel), true);
  const hace = (Date.now() - 3 * DIA) / 1000;
  utimesSync(marca, hace, hace);
  assert.equal(await estaAbierto(puerta, papel), false);
});

test('qué se copia, dónde y con qué nombre', () => {
  const windows = { plataforma: 'win32' as const, entorno: {} as NodeJS.ProcessEnv };
  assert.equal(hayQueCopiar('x'.repeat(218), windows), false);
  assert.equal(hayQueCopiar('x'.repeat(219), windows), true);
  const mac = (desde: string) => ({
    plataforma: 'darwin' as const,
    entorno: { VAREMO_RUTAS_LARGAS_DESDE: desde },
  });
  assert.equal(hayQueCopiar('x'.repeat(101), mac('100')), true);
  assert.equal(hayQueCopiar('x'.repeat(300), mac('100x')), false);

  const nombres = [
    ['C:\\a.b\\Papel C-1.xlsx', 1, 80, 'Papel C-1 (copia para revisar).xlsx'],
    ['/x/Nota v1.final borrador', 2, 80, 'Nota v1.final borrador (copia para revisar 2)'],
    ['/x/ .pdf', 1, 80, 'Archivo (copia para revisar).pdf'],
    ['/x/hola 😀.pdf', 1, 6, 'hola (copia para revisar).pdf'],
  ] as const;
  for (const [origen, numero, largo, nombre] of nombres)
    assert.equal(nombreDeCopia(origen, numero, largo), nombre);

  const perfil = 'C:\\Users\\ana\\AppData';
  const entorno = { APPDATA: `${perfil}\\Roaming`, LOCALAPPDATA: `${perfil}\\Local` };
  const lugares = [
    [`${perfil}\\Roaming\\Varemo`, `${perfil}\\Local\\Varemo\\copias para revisar`],
    [`${perfil}\\Roaming`, `${perfil}\\Roaming\\copias para revisar`],
    ['D:\\datos', 'D:\\datos\\copias para revisar'],
  ] as const;
  for (const [datos, carpeta] of lugares)
    assert.equal(carpetaDeCopias(datos, { plataforma: 'win32', entorno }), carpeta);
});

test('el mismo archivo sin cambios tiene una sola copia, y otro con su nombre tiene la suya', async () => {
  const { carpeta, poner, quedan } = legajo();
  const papel = poner('uno/Pólizas.xlsx', 'a'.repeat(3_000_000));
  const cuentas: number[] = [];
  alPreparar((n: number) => cuentas.push(n));
  const [una, otra] = await Promise.all([copiaCorta(papel, carpeta), copiaCorta(papel, carpeta)]);
  alPreparar(null);
  assert.equal(una, otra);
  assert.deepEqual(cuentas, [1, 1, 0]);
  assert.equal(readFileSync(una, 'utf8'), readFileSync(papel, 'utf8'));
  assert.equal(statSync(una).mode & 0o777, 0o444);

  chmodSync(una, 0o644);
  assert.equal(await copiaCorta(papel, carpeta), una);
  assert.equal(statSync(una).mode & 0o777, 0o444);
  const [nueva, ajena] = await Promise.all([
    copiaCorta(poner('uno/Pólizas.xlsx', 'cambió'), carpeta),
    copiaCorta(poner('dos/Pólizas.xlsx', 'otro'), carpeta),
  ]);
  assert.deepEqual([readFileSync(nueva, 'utf8'), readFileSync(ajena, 'utf8')], ['cambió', 'otro']);
  assert.equal(quedan().length, 3);

  const larga = join(carpeta, 'x'.repeat(160 - carpeta.length));
  const corta = await copiaCorta(poner(`${'n'.repeat(200)}.pdf`, ''), larga);
  assert.equal(corta.length, 218 - ' 99'.length);
  const sinLugar = await copiaCorta(papel, larga, { tope: 190 }).catch(error => error);
  assert.match(noSeCopio('A', sinLugar), /^No se pudo preparar “A” .*no se pudo guardar su copia/);
});

test('la limpieza borra lo suyo y nunca lo que guardó o cambió la persona', async () => {
  const { carpeta, poner, quedan } = legajo();
  const copiar = (nombre: string) => copiaCorta(poner(nombre, nombre), carpeta);
  const [intacta, cambiada] = [await copiar('Año.txt'), await copiar('b.txt')];
  chmodSync(cambiada, 0o644);
  appendFileSync(cambiada, ' con notas');
  writeFileSync(join(carpeta, 'mío.xlsx'), '');
  const parcial = join(carpeta, '123-abc-1.parcial');
  writeFileSync(parcial, '');
  const ayer = (Date.now() - DIA - 1000) / 1000;

  assert.equal(await borrarCopias(carpeta, false), 0);
  utimesSync(parcial, ayer, ayer);
  assert.equal(await borrarCopias(carpeta, false), 1);
  assert.ok(existsSync(intacta));
  assert.equal(await borrarCopias(carpeta, false, Date.now() + DIA + 1000), 1);
  await copiar('Año.txt');
  assert.equal(await borrarCopias(carpeta, true), 1);
  assert.deepEqual(quedan(), [basename(cambiada), 'mío.xlsx']);
  assert.equal(readFileSync(`${carpeta}.json`, 'utf8'), '{}');
});

test('si la lista de las copias no se deja leer un momento, las que ya estaban también se borran; la que nunca se leerá no detiene a las demás', async () => {
  const { carpeta, poner, quedan } = legajo();
  await copiaCorta(poner('Bancos.xlsx', '1'), carpeta);
  const [lista, mientras] = [`${carpeta}.json`, `${carpeta}.otra`];
  renameSync(lista, mientras);
  symlinkSync(lista, lista);
  await assert.rejects(copiaCorta(poner('Ventas.xlsx', '2'), carpeta));
  assert.equal(await borrarCopias(carpeta, true), 0);
  unlinkSync(lista);
  renameSync(mientras, lista);
  await copiaCorta(poner('Ventas.xlsx', '2'), carpeta);
  assert.equal(await borrarCopias(carpeta, true), 2);
  assert.deepEqual(quedan(), []);
  unlinkSync(lista);
  mkdirSync(lista);
  await copiaCorta(poner('Compras.xlsx', '3'), carpeta);
  assert.equal(await borrarCopias(carpeta, true), 1);
});

test('un archivo que no baja se corta, no se vuelve a leer y avisa que sigue atorado', {
  skip: process.platform === 'win32',
}, async () => {
  const { carpeta, quedan } = legajo();
  const atorado = join(carpeta, '..', 'no baja.pdf');
  execFileSync('mkfifo', [atorado]);
  const pedir = (sinDatos: number) =>
    copiaCorta(atorado, carpeta, { sinDatos }).catch(error => error);
  assert.match(noSeCopio('A', await pedir(150)), /lleva 1 segundo sin bajar nada/);
  // La segunda vez contesta sin esperarlo: aquí serían 10 minutos.
  assert.match(noSeCopio('A', await pedir(600_000)), /sigue sin bajar nada/);
  assert.deepEqual([pendientes(), quedan()], [1, []]);

  writeFileSync(atorado, 'ya');
  while (pendientes() > 0) await new Promise(r => setTimeout(r, 10));
  const llega = copiaCorta(atorado, carpeta, { sinDatos: 60_000 });
  await writeFile(atorado, 'ya');
  assert.equal(readFileSync(await llega, 'utf8'), 'ya');
});

test('con varios que no bajan, la aplicación sigue guardando lo suyo', {
  skip: process.platform === 'win32',
}, async () => {
  const { carpeta, poner } = legajo();
  const atorados = [1, 2, 3, 4].map(n => join(carpeta, '..', `no baja ${n}.pdf`));
  execFileSync('mkfifo', atorados);
  const pedir = (ruta: string) =>
    copiaCorta(ruta, carpeta, { sinDatos: 300 }).catch(error => noSeCopio('A', error));
  const contestaron = await aLoMas(20_000, Promise.all(atorados.map(pedir)));
  const guardo = await aLoMas(
    20_000,
    writeFile(join(carpeta, '..', 'chat.json'), '{}').then(() => true),
  );
  while (pendientes() > 0) {
    for (const ruta of atorados) closeSync(openSync(ruta, 'r+'));
    await new Promise(r => setTimeout(r, 10));
  }
  assert.ok(guardo);
  assert.equal(contestaron?.filter(frase => /sin bajar nada/.test(frase)).length, 4);

  // Los que sí bajan esperan su turno, aunque los de antes tarden más de lo que se espera a uno que no baja.
  const lentos = atorados.slice(1).map(ruta => {
    spawn('sh', ['-c', 'for n in 1 2 3 4 5 6 7 8; do printf x; sleep 0.2; done > "$0"', ruta]);
    return copiaCorta(ruta, carpeta, { sinDatos: 600 });
  });
  const buenos = ['a', 'b', 'c', 'd', 'e'];
  const copias = await Promise.all(
    buenos.map(uno => copiaCorta(poner(uno, uno), carpeta, { sinDatos: 600 })),
  );
  assert.deepEqual(
    copias.map(copia => readFileSync(copia, 'utf8')),
    buenos,
  );
  await Promise.all(lentos);
});

test('lo que está en otro disco de Windows no está adentro de la carpeta', () => {
  const casos = [
    [win32, 'C:\\Varemo\\Norte', 'C:\\Varemo\\Norte\\_control', true],
    [win32, 'C:\\Varemo\\Norte', 'C:\\Varemo\\Sur', false],
    [win32, 'D:\\Clientes\\Norte', 'C:\\Varemo\\Norte', false],
    [win32, 'D:\\Clientes\\Norte', '\\\\wsl.localhost\\Varemo\\Norte', false],
    [posix, '/norte', '/norte', true],
    [posix, '/norte', '/norte/..borrador', true],
    [posix, '/norte', '/norte 2', false],
  ] as const;
  for (const [camino, carpeta, ruta, esta] of casos)
    assert.equal(estaEn(carpeta, ruta, camino), esta, `${ruta} en ${carpeta}`);
  // En otra compu ni siquiera se mira, si la carpeta no es de ahí.
  const deRed = ['\\\\srv\\Norte\\a.pdf', '\\\\203.0.113.5\\x\\a.pdf', 'C:\\Norte\\a.pdf'];
  assert.deepEqual(
    deRed.map(ruta => esDeOtraCompu('\\\\SRV\\norte', ruta, win32)),
    [false, true, false],
  );
});
