// Trae lo que falte para arrancar: los paquetes del candado y un navegador de la familia Chromium.
// Cuando ya está todo, sólo compara dos textos cortos: no instala ni tarda.
import { createHash } from 'node:crypto';
import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import { buscarNavegador } from '../escritorio/navegador/buscar.mjs';
import { correr, en, terminar } from './comun.mjs';

const [mayor] = process.versions.node.split('.').map(Number);

async function paquetes() {
  const huella = createHash('sha256')
    .update(readFileSync(en('package-lock.json')))
    .digest('hex');
  const sello = en('node_modules', '.varemo-candado');
  if (existsSync(sello) && readFileSync(sello, 'utf8') === huella) return;
  console.log('Trayendo los paquetes…');
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  const codigo = await correr(npm, ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    shell: process.platform === 'win32',
  });
  if (codigo !== 0)
    terminar('No se pudieron traer los paquetes: revisa tu conexión y vuelve a intentar.');
  writeFileSync(sello, huella);
}

async function navegador() {
  if (buscarNavegador()) return;
  const debianConPermiso = existsSync('/etc/debian_version') && process.getuid?.() === 0;
  if (debianConPermiso) {
    console.log('Instalando Chromium…');
    const entorno = { env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' } };
    await correr('apt-get', ['update', '-qq'], entorno);
    // Con zenity se escogen las carpetas, y los programas del plugin son de Python.
    const faltan = ['chromium', 'zenity', 'python3', 'procps'];
    await correr('apt-get', ['install', '-y', '-qq', ...faltan], entorno);
  }
  if (!buscarNavegador())
    terminar('Falta un navegador: instala Chromium, Chrome o Edge y vuelve a intentar.');
}

export async function preparar() {
  if (mayor < 20) terminar('Varemo necesita Node 20 o más nuevo.');
  await paquetes();
  await navegador();
}
