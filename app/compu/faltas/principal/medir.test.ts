import assert from 'node:assert/strict';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Linux } from '../../../cimientos/linux/principal/tipos.ts';
import { compuDePrueba } from './de-prueba.ts';
import { crearMedir } from './medir.ts';

const SIN_PYTHON = { PYTHON: null, adentro: false };

function medirWindows(listo: boolean, vistos: string[] | null = null) {
  const compu = compuDePrueba('win32');
  const anotado: string[] = [];
  const wsl = join(compu.raiz, 'wsl.exe');
  const linux = { activo: () => true, exe: () => wsl, revisar: async () => listo };
  const medir = crearMedir({
    deOtros: { preparandoLinux: null, faltaPaquetes: null },
    ...compu,
    linux: linux as unknown as Linux,
    interprete: SIN_PYTHON,
    anotar: texto => void anotado.push(texto),
    enPausa: () => null,
    antivirus: () => vistos,
    version: async () => '10.0.22631',
  });
  return {
    ...compu,
    anotado,
    async medir() {
      const revision = await medir();
      // El espacio es el que le quede de verdad a la compu donde corre la prueba.
      return { ...revision, faltas: revision.faltas.filter(({ clave }) => clave !== 'espacio') };
    },
  };
}

const PROBADA = {
  hipervisor: true,
  firmware: false,
  arquitectura: 9,
  tipo: 2,
  memoria: 17179869184,
  procesador: 'Intel',
  fabricanteProcesador: 'Intel',
  marca: 'HP',
  modelo: 'ProBook',
  sistema: 'Microsoft Windows 11 Pro',
  antivirus: 'Protección ESET',
};

test('en Windows sin Linux se pregunta todo; con Linux listo y memoria, nada', async () => {
  const sinLinux = medirWindows(false);
  sinLinux.windowsDice(PROBADA);
  const revision = await sinLinux.medir();
  assert.equal(revision.datos.sistema, 'Windows 11 Pro (compilación 22631)');
  assert.equal(revision.antivirusRevisa, 'Protección ESET');
  assert.deepEqual(revision.linux, { activo: true, listo: false, wsl: false });
  // Los dos guiones con que se prepara Linux no están en esta copia.
  assert.deepEqual(
    revision.faltas.map(({ clave, paraLinux }) => [clave, paraLinux]),
    [
      ['archivos', true],
      ['antivirus', undefined],
    ],
  );
  assert.match(sinLinux.anotado.join(), /^compu: faltan archivos de Varemo \(windows\//);

  const conLinux = medirWindows(true, ['Windows Defender', 'Protección ESET']);
  for (const guion of ['preparar_windows.ps1', 'preparar_linux.sh']) {
    mkdirSync(join(conLinux.sistema.recursos, 'windows'), { recursive: true });
    writeFileSync(join(conLinux.sistema.recursos, 'windows', guion), '');
  }
  conLinux.windowsDice(PROBADA);
  const { faltas, antivirus, antivirusRevisa, linux } = await conLinux.medir();
  assert.deepEqual([faltas, antivirus, linux.wsl], [[], null, null]);
  // Ahora toca entrar a Claude, y es el que puede no dejar.
  assert.equal(antivirusRevisa, 'Protección ESET');
  assert.equal(existsSync(join(conLinux.raiz, 'preguntas')), false);
});

test('si Windows no contesta no se inventa nada', async () => {
  const compu = medirWindows(false);
  compu.windowsHace('echo "Acceso denegado"; exit 1');
  const { virtualizacion, sinSaber, sonda } = await compu.medir();
  assert.deepEqual([virtualizacion?.estado, sonda], ['no-se', null]);
  assert.deepEqual(sinSaber, ['procesador', 'virtualizacion', 'antivirus']);
});

test('en la Mac se le pregunta a su Python, y si no contesta no se puede seguir', async () => {
  const compu = compuDePrueba('darwin');
  compu.programa('sw_vers', 'echo 14.6.1');
  const medir = (texto: string, correr = compu.correr) => {
    compu.programa('python3.14', texto);
    return crearMedir({
      deOtros: { preparandoLinux: null, faltaPaquetes: null },
      ...compu,
      correr,
      linux: { activo: () => false, exe: () => '', revisar: async () => true },
      interprete: { PYTHON: '/x/python3.14', adentro: true },
      anotar: () => {},
      enPausa: () => null,
      antivirus: () => null,
    })();
  };
  // El guion corre de verdad, con el Python de esta compu.
  const suya = await medir('exec python3 "$@"');
  assert.equal(suya.datos.sistema, 'macOS 14.6.1');
  assert.ok(suya.python && 'version' in suya.python, JSON.stringify(suya.python));
  assert.match(suya.python.version, /^3\.\d+/);
  assert.ok(suya.python.paquetes);

  const rota = await medir('echo "Library not loaded"; exit 134');
  assert.deepEqual([rota.bloquea, rota.faltas[0]?.titulo], [true, 'Falta Python 3.14']);
  assert.equal(rota.python && 'error' in rota.python && rota.python.error, 'Library not loaded');

  // Con la compu ocupada no alcanza a contestar: no se manda a nadie a instalarla otra vez.
  const tarde = await medir('exec sleep 60', (programa, args) => compu.correr(programa, args, 300));
  assert.deepEqual([tarde.bloquea, tarde.sinSaber.includes('python')], [false, true]);
});
