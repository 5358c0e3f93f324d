/*
 * Runs the OneDrive code against a fake Windows: a shell script takes the place of reg.exe and
 * prints text files kept beside it. Each test gets its own temporary home, and the first two
 * change those answers between calls. The environment object is shared with the code under test,
 * so what either side sets the other sees.
 */
import assert from 'node:assert/strict';
import { chmodSync, mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { crearOneDrive } from './crear.ts';
import { deCarpetas, lineaDeMac } from './cuentas.ts';
import { deQuienEs, deRegistro, sitioDe } from './registro.ts';

const LLAVE = 'HKEY_CURRENT_USER\\Software\\Microsoft\\OneDrive\\Accounts';
const MOTOR = 'HKEY_CURRENT_USER\\Software\\SyncEngines\\Providers\\OneDrive';
const CORREOS = `
${LLAVE}\\Personal
    UserEmail    REG_SZ    ana@casa.mx

${LLAVE}\\Business1
    UserEmail    REG_SZ    ANA@casa.mx
${LLAVE}\\Business2
    UserEmail    REG_SZ    sin arroba
`;
const CUENTAS = `
${LLAVE}\\Business1
    UserFolder    REG_SZ    C:\\Users\\ana\\OneDrive - Pe?a
    SPOResourceId    REG_SZ    https://penia-my.sharepoint.com/
    TeamSiteSPOResourceId    REG_SZ    https://penia.sharepoint.com/
${LLAVE}\\Business1\\Tenants\\Pe?a y Asociados
    C:\\Users\\ana\\OneDrive - Pe?a    REG_SZ
${LLAVE}\\Business1\\Tenants\\Acme
    C:\\Users\\ana\\Acme\\Compartida    REG_SZ    uno
`;
const SINCRONIZADAS = `
${MOTOR}\\a
    MountPoint    REG_SZ    C:\\Users\\ana\\Biblioteca
    UrlNamespace    REG_SZ    https://penia.sharepoint.com/sites/x
${MOTOR}\\b
    MountPoint    REG_SZ    C:\\Users\\ana\\Biblioteca\\De otra
    UrlNamespace    REG_SZ    https://otra.sharepoint.com/sites/x
${MOTOR}\\c
    MountPoint    REG_SZ    C:\\
`;

/** Una compu con Windows cuyo registro dice lo que haya en esos archivos. */
function conWindows() {
  const casa = carpetaPasajera();
  const system32 = join(casa, 'Windows', 'System32');
  mkdirSync(system32, { recursive: true });
  const reg = join(system32, 'reg.exe');
  // UserEmail is matched first because that query also names the accounts key and would otherwise
  // get cuentas. A missing file exits 1, like an absent key; the text muere makes the script kill
  // itself, so the query is cut short.
  writeFileSync(
    reg,
    `#!/bin/sh
cd "$(dirname "$0")"
case "$*" in *UserEmail) que=correos ;; *SyncEngines*) que=motor ;; *) que=cuentas ;; esac
[ -f "$que" ] || exit 1
[ "$(cat "$que")" = muere ] && kill -9 $$
cat "$que"`,
  );
  chmodSync(reg, 0o755);
  const entorno: NodeJS.ProcessEnv = { SystemRoot: join(casa, 'Windows') };
  const decir = (que: string, texto: string | null) =>
    texto === null ? rmSync(join(system32, que)) : writeFileSync(join(system32, que), texto);
  return {
    casa,
    entorno,
    decir,
    abrir: () => crearOneDrive({ plataforma: 'win32', entorno, casa }),
  };
}

test('en Windows se sabe de quién es cada carpeta, y los programas reciben lo que sincroniza', async t => {
  // Only Date is mocked: the test controls the age of the cached reading while real timers keep
  // running.
  t.mock.timers.enable({ apis: ['Date'], now: 1e12 });
  const { entorno, decir, abrir } = conWindows();
  decir('cuentas', CUENTAS);
  decir('motor', SINCRONIZADAS);
  const onedrive = abrir();
  onedrive.empezar();
  await onedrive.primeraLectura();
  assert.equal(onedrive.primeraLectura(), null);
  const lista = () => JSON.parse(entorno.VAREMO_ONEDRIVE_SINCRONIZA!).length;
  // Two folders come from the accounts and two from the sync engine; the mount at C:\ is left out.
  assert.equal(lista(), 4, 'sin el disco entero');
  const casa = 'C:\\Users\\ana';
  // Peña must match the Pe?a of the registry output, whatever the case or slashes. The nested De
  // otra wins over Biblioteca, and Bibliotecas merely shares a prefix, so it gets null.
  assert.deepEqual(
    Object.values(
      await onedrive.deQuienSon([
        `${casa}\\OneDrive - Peña\\Clientes`,
        `${casa}/acme/compartida/2026`,
        `${casa}\\Biblioteca\\2026`,
        `${casa}\\Biblioteca\\De otra\\2026`,
        `${casa}\\Bibliotecas`,
      ]),
    ),
    ['propia', 'ajena', 'propia', 'ajena', null],
  );

  // Una consulta que se corta no borra lo que ya se sabía; una llave que ya no está, sí.
  decir('motor', 'muere');
  // A reading lasts 60 seconds, so at 61 the registry is asked again.
  t.mock.timers.setTime(1e12 + 61_000);
  await onedrive.leer();
  assert.equal(lista(), 4);
  decir('motor', null);
  t.mock.timers.setTime(1e12 + 122_000);
  await onedrive.leer();
  // Exit 1 counts as an empty key: the two mounts go and the two account folders stay.
  assert.equal(lista(), 2);
});

test('la tarjeta del cliente dice a qué correo compartir; si no se pudo leer, no dice que no hay', async () => {
  const { entorno, decir, abrir } = conWindows();
  const { cuentasOneDrive } = abrir().respuestas;
  assert.match((await cuentasOneDrive())!.texto, /^sin ninguna cuenta/);
  entorno.OneDriveConsumer = 'C:\\Users\\ana\\OneDrive';
  // The query still fails, but the environment now names a OneDrive folder, so claiming there is
  // no account would be wrong.
  assert.equal(await cuentasOneDrive(), null);
  decir('correos', CORREOS);
  assert.match((await cuentasOneDrive())!.texto, /^ana@casa.mx \(personal\)\. .* a ese correo\.$/);
  assert.deepEqual(deRegistro(CORREOS), [{ correo: 'ana@casa.mx', tipo: 'personal' }]);

  const enMac = [
    'OneDrive',
    'OneDrive-Personal',
    'OneDrive-PeñayAsociados',
    'OneDrive - Peña y Asociados',
    'OneDrive-SharedLibraries-Peña',
    'OneDrive-Bibliotecascompartidas:Peña',
    'OneDriveTemp',
  ];
  // Spaced and unspaced names share one key and the longer is kept; shared libraries and
  // OneDriveTemp are not accounts.
  assert.deepEqual(
    deCarpetas(enMac).map(({ nombre }) => nombre),
    ['Personal', 'Peña y Asociados'],
  );
  assert.match(lineaDeMac(deCarpetas(enMac)).texto, /^la personal, la de Peña y Asociados\. /);
  assert.equal(sitioDe('HTTPS://Acme-My.SharePoint.com/x'), 'acme.sharepoint.com');
  const sinPropias = {
    cuentas: { carpetas: [], sitios: [], empresas: [{ nombre: 'x', carpetas: ['C:\\x'] }] },
    sincronizadas: [],
  };
  assert.equal(deQuienEs('C:\\x\\y', sinPropias), null);
});

test('la carpeta del equipo se halla en el mismo lugar de OneDrive, y un camino que se sale no lleva a nada', async () => {
  const { casa, abrir } = conWindows();
  const equipo = join(casa, 'OneDrive - Peña', 'Equipo', 'Añil');
  // Otra really exists beside the OneDrive folder, so a null for ../Otra shows the path was
  // refused, not missing.
  for (const carpeta of [equipo, join(casa, 'Otra')]) mkdirSync(carpeta, { recursive: true });
  const { carpetaDelEquipo } = abrir().respuestas;
  // Equipo exists too, but the first path found wins.
  assert.equal(await carpetaDelEquipo(['No/está', 'Equipo/Añil', 'Equipo']), equipo);
  for (const rel of ['../Otra', 'Equipo/..\\..\\Otra', '..\\Otra', '', '.', '/'])
    assert.equal(await carpetaDelEquipo([rel]), null, rel);
});
