import assert from 'node:assert/strict';
import { cpSync, existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { compuConWindows } from '../app/cimientos/linux/principal/de-prueba.ts';
import { carpetaPasajera } from '../app/cimientos/nucleo/principal/archivos.ts';
import { leerInterruptores } from '../app/cimientos/nucleo/principal/interruptores.ts';
import { escribirLista } from '../app/compu/faltas/principal/archivos.ts';
import { PYTHON } from '../plugin/de-prueba.ts';
import { direccionDelActualizador, humear, loQueFalla, type Piezas, probar } from './humo.ts';
import { deEstaCompu } from './humo_de_la_compu.ts';

const recursos = carpetaPasajera();
mkdirSync(join(recursos, 'plugin', '.claude-plugin'), { recursive: true });
const manifiesto = join(recursos, 'plugin', '.claude-plugin', 'plugin.json');
const ponerPlugin = (version: string) => writeFileSync(manifiesto, JSON.stringify({ version }));
ponerPlugin('1.2.3');
writeFileSync(join(recursos, 'app-update.yml'), 'provider: generic\nurl: "https://x.invalid/v"\n');

const copia = (plataforma: NodeJS.Platform, cambios: Partial<Piezas> = {}): Piezas => ({
  version: '1.2.3',
  sistema: { plataforma, instalada: true, recursos },
  linux: { activo: () => plataforma === 'win32', revisar: async () => true },
  programa: async (_nombre, _args, opciones) => ({
    codigo: 0,
    salida: `leyendo\n{"ok": ${JSON.parse(opciones!.entrada!).datos.varemo === '1.2.3'}}`,
  }),
  claude: async () => '2.1.300 (Claude Code)',
  archivos: async () => ({ en_lista: 40, faltan: [] }),
  paquetesLinux: async () => [],
  python: async () => ({
    python: { version: '3.14.2', certificados: 'sistema', adentro: true, ruta: '/p' },
    paquetes: true,
  }),
  ...cambios,
});

test('una copia entera pasa en cada sistema, con lo que ahí se revisa', async () => {
  const casos = [
    ['linux', []],
    ['win32', ['linux', 'archivos', 'paquetes_linux']],
    ['darwin', ['python', 'paquetes']],
  ] as const;
  for (const [plataforma, suyos] of casos) {
    const hallado = await probar(copia(plataforma));
    assert.equal(hallado.ok, true, plataforma);
    assert.equal(hallado.claude, '2.1.300');
    assert.equal(hallado.actualizador, 'https://x.invalid/v');
    const deSistema = [
      'linux',
      'archivos',
      'paquetes_linux',
      'paquetes_faltan',
      'python',
      'paquetes',
    ];
    assert.deepEqual(
      Object.keys(hallado).filter(k => deSistema.includes(k)),
      suyos,
    );
  }
});

test('lo que no contesta o falla se anota, y lo demás se sigue revisando', async () => {
  const muda = await probar(
    copia('linux', {
      programa: async () => ({ codigo: -1, salida: '' }),
      claude: async () => {
        throw new Error('no está');
      },
    }),
  );
  assert.equal(muda.programas_salida, 'no contestó en 3 minutos');
  assert.deepEqual([muda.ok, loQueFalla(muda)], [false, ['programas', 'claude']]);

  const sinLinux = await probar(
    copia('win32', { linux: { activo: () => true, revisar: async () => false } }),
  );
  assert.deepEqual(loQueFalla(sinLinux), ['linux']);
  assert.equal('paquetes_linux' in sinLinux, false);

  const conFaltas = await probar(copia('win32', { paquetesLinux: async () => ['openpyxl'] }));
  assert.deepEqual(conFaltas.paquetes_faltan, ['openpyxl']);
  assert.deepEqual(loQueFalla(conFaltas), ['paquetes_linux']);
});

test('a esta compu se le pregunta de verdad: sus archivos, y los paquetes de su Python', async () => {
  const { linux, sistema, casa } = compuConWindows();
  writeFileSync(
    join(casa, '.local/share/varemo/python/bin/python3'),
    `#!/bin/sh\nexec "${PYTHON}" "$@"`,
  );
  mkdirSync(join(recursos, 'windows'));
  for (const guion of ['preparar_linux.sh', 'preparar_windows.ps1'])
    writeFileSync(join(recursos, 'windows', guion), '');
  const piden = (...paquetes: string[]) =>
    writeFileSync(join(recursos, 'plugin/requirements.txt'), paquetes.join('\n'));
  piden('openpyxl');
  await escribirLista(recursos);
  const interprete = { PYTHON, adentro: true, SIN_PYTHON: '', PYTHON_ENTORNO: {} };
  const en = (plataforma: NodeJS.Platform) =>
    deEstaCompu({
      sistema: { ...sistema, plataforma, instalada: true, recursos },
      linux,
      interprete,
    });

  const entera = await probar(copia('win32', { ...en('win32'), linux }));
  assert.deepEqual([entera.archivos, loQueFalla(entera)], [{ en_lista: 4, faltan: [] }, []]);
  const enMac = await en('darwin').python();
  assert.deepEqual([enMac?.paquetes, enMac?.python.ruta], [true, PYTHON]);

  rmSync(join(recursos, 'windows/preparar_linux.sh'));
  piden('openpyxl', 'uno-que-no-hay');
  const sin = await probar(
    copia('win32', { ...en('win32'), linux, paquetesLinux: async () => null }),
  );
  assert.deepEqual(sin.archivos?.faltan, ['windows/preparar_linux.sh']);
  assert.equal((await en('darwin').python())?.paquetes, false);
});

test('a una copia instalada le falta un archivo de su paquete: no sirve', async () => {
  const { linux, sistema } = compuConWindows();
  const casa = carpetaPasajera();
  const suya = join(casa, 'versiones', '1.2.3');
  cpSync(recursos, suya, { recursive: true });
  writeFileSync(join(casa, 'abrir.mjs'), '');
  const pagina = join(suya, 'app.js');
  writeFileSync(pagina, 'hola');
  writeFileSync(join(suya, 'contenido.json'), '{"archivos":{"app.js":4}}');
  const instalada = { ...sistema, plataforma: 'linux' as const, recursos: suya };
  const interprete = { PYTHON, adentro: true, SIN_PYTHON: '', PYTHON_ENTORNO: {} };
  const { completa } = deEstaCompu({ sistema: instalada, linux, interprete });
  const falla = async () => loQueFalla(await probar(copia('linux', { completa })));
  assert.deepEqual(await falla(), []);
  rmSync(pagina);
  assert.deepEqual(await falla(), ['completa']);
});

test('el resultado queda en el archivo, también si la versión del plugin es otra', async () => {
  const archivo = join(recursos, 'humo.json');
  ponerPlugin('1.2.2');
  writeFileSync(archivo, '{"ok":true}');
  let habia = true;
  const claude = async () => {
    habia = existsSync(archivo);
    return '2.1.300';
  };
  await humear(archivo, async () => copia('linux', { claude }));
  assert.equal(habia, false, 'mientras se prueba no queda el de la corrida anterior');
  const { ok, plugin, programas } = JSON.parse(readFileSync(archivo, 'utf8'));
  assert.deepEqual([ok, plugin, programas], [false, '1.2.2', true]);
  await humear(archivo, () => import(join(recursos, 'falta.js')));
  const sinUnPedazo = JSON.parse(readFileSync(archivo, 'utf8'));
  assert.equal(sinUnPedazo.ok, false);
  assert.match(sinUnPedazo.error, /falta\.js/);
  await humear(join(recursos, 'no', 'existe.json'), async () => copia('linux'));
});

test('fotografiarse va antes que la prueba de humo, y el actualizador se lee como viene', () => {
  assert.equal(leerInterruptores({ VAREMO_FOTO: '/f/x', VAREMO_HUMO: '/h' }).humo, null);
  assert.equal(leerInterruptores({ VAREMO_HUMO: '/h' }).humo, '/h');
  assert.equal(direccionDelActualizador('provider: "generic"'), 'sin dirección');
  assert.equal(direccionDelActualizador('provider: otro\nurl: x'), 'otro proveedor');
});
