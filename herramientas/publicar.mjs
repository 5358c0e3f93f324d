// Publica esta versión, para que la bajen las copias instaladas en Windows, Mac y Linux:
//   npm run publicar                              donde la entrega la nube suplente
//   npm run publicar -- --version 0.2.0           como si fuera ésa
//   npm run publicar -- --canal pruebas           sólo para los despachos que prueban
//   npm run publicar -- --instalar ~/Varemo       y deja ahí una copia instalada: se abre con `node abrir.mjs`
//   npm run publicar -- --llave llave.pem --carpeta CARPETA --url https://…
import { createPrivateKey, generateKeyPairSync } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join, relative, resolve } from 'node:path';
import { parseArgs } from 'node:util';
import { buscarPython } from '../app/cimientos/programas/principal/paquetes.mjs';
import { correr, en, RAIZ, seCorrio } from './comun.mjs';
import { armarAplicacion, construir } from './construir.mjs';
import { DATOS } from './nube.mjs';
import { preparar } from './preparar.mjs';

const leer = ruta => JSON.parse(readFileSync(en(ruta), 'utf8'));
const SISTEMAS = ['win32', 'darwin', 'linux'];
const MANIFIESTOS = ['package.json', 'plugin/.claude-plugin/plugin.json'];

/** La de quien publica, que nunca va en el proyecto; para probar se hace una. */
function llaveDe(archivo) {
  if (!existsSync(archivo)) {
    const { privateKey } = generateKeyPairSync('ed25519');
    mkdirSync(dirname(archivo), { recursive: true });
    writeFileSync(archivo, privateKey.export({ format: 'pem', type: 'pkcs8' }), { mode: 0o600 });
    console.log(`Se hizo una llave nueva: ${archivo}`);
  }
  return createPrivateKey(readFileSync(archivo));
}

/** Lo que sabe su versión dice la que se publica. */
const conVersion = version => ({
  name: 'version',
  setup: armado =>
    armado.onLoad({ filter: /[\\/]package\.json$/ }, ({ path }) =>
      path === en('package.json')
        ? { contents: JSON.stringify({ ...leer('package.json'), version }), loader: 'json' }
        : null,
    ),
});

/** Lo que Python tradujo del plugin: en la copia instalada no lo guarda él. */
async function traducido() {
  const { completo, primero } = buscarPython(process.env.PATH ?? '');
  const python = completo ?? primero;
  const aparte = mkdtempSync(join(tmpdir(), 'varemo-'));
  const guardar = ['-X', `pycache_prefix=${aparte}`, '-m', 'compileall', '-qq'];
  // No llevan la fecha ni el lugar de esta compu.
  const igual = ['--invalidation-mode', 'unchecked-hash', '-s', RAIZ, en('plugin')];
  try {
    if (python) await correr(python, [...guardar, ...igual]);
    const raiz = join(aparte, RAIZ);
    if (!existsSync(raiz)) return [];
    return readdirSync(raiz, { recursive: true, withFileTypes: true })
      .filter(uno => uno.isFile())
      .map(({ parentPath, name }) => [
        `${relative(raiz, parentPath)}/__pycache__/${name}`,
        readFileSync(join(parentPath, name)),
      ]);
  } finally {
    rmSync(aparte, { recursive: true, force: true });
  }
}

export async function publicar({
  version = leer('package.json').version,
  canal = 'latest',
  carpeta = join(DATOS, 'versiones'),
  llave: archivo = en('dist', 'llave-de-versiones.pem'),
  url = `${leer('package.json').varemo.nube}/versiones`,
  instalar,
  anterior = false,
} = {}) {
  await construir();
  const { delDisco, exigirMasNueva, instalarEn, origenEnTexto, publicarPara, yaPublicada } =
    await import('../dist/programas/publicar.js');
  const llave = llaveDe(archivo);
  const antes = await yaPublicada({ canal, llave, carpeta });
  if (!anterior) exigirMasNueva(version, antes);
  const archivos = new Map([...(await delDisco()), ...(await traducido())]);
  for (const { path, contents } of await armarAplicacion({ plugins: [conVersion(version)] }))
    archivos.set(relative(RAIZ, path).replaceAll('\\', '/'), Buffer.from(contents));
  for (const manifiesto of MANIFIESTOS)
    archivos.set(
      manifiesto,
      Buffer.from(JSON.stringify({ ...leer(manifiesto), version }, null, 2)),
    );
  archivos.set('app-update.yml', Buffer.from(origenEnTexto(url, llave)));
  const publicadas = await publicarPara(SISTEMAS, { version, canal, llave, carpeta, archivos });
  const publicada = publicadas.find(({ sistema }) => sistema === process.platform);
  if (antes?.version === version && antes.sha512 !== publicada.sha512)
    console.log(
      `Ya había una ${version} distinta: quien la tenga no baja ésta. Ponle otro número.`,
    );
  if (instalar) await instalarEn(resolve(instalar), carpeta, publicada);
  return publicada;
}

if (seCorrio(import.meta.url)) {
  const nombres = ['version', 'canal', 'carpeta', 'llave', 'url', 'instalar'];
  const options = Object.fromEntries(nombres.map(nombre => [nombre, { type: 'string' }]));
  const { values } = parseArgs({ options: { ...options, anterior: { type: 'boolean' } } });
  await preparar();
  const { version, archivo, medida } = await publicar(values);
  console.log(`Publicada la ${version}: ${archivo}, ${(medida / 2 ** 20).toFixed(1)} MB`);
  if (values.instalar) console.log(`Instalada en ${values.instalar}`);
}
