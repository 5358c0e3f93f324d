// Los comandos cortos de Claude Code y la entrada a la cuenta, con el suplente.
import assert from 'node:assert/strict';
import { readdirSync, realpathSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { test } from 'node:test';
import { crearLinux } from '../../../../cimientos/linux/principal/crear.ts';
import { lanzar } from '../../../../cimientos/programas/principal/lanzar.ts';
import { armarCasa, sistemaDePrueba } from '../de-prueba.ts';
import * as claude from './claude.ts';
import * as entrar from './entrar.ts';
import type { Equipo } from './equipo.ts';
import { porLaCuenta } from './terminal.ts';

const casa = await armarCasa();
const sistema = sistemaDePrueba(casa, { TMPDIR: casa.raiz });
const equipo: Equipo = { sistema, linux: crearLinux(sistema) };
const { entorno } = sistema;

test('el suplente dice su estado, se actualiza, instala una versión y cuenta su límite', async () => {
  assert.deepEqual(await claude.estado(equipo, entorno), {
    instalado: true,
    version: '2.1.300 (Claude Code, suplente de Varemo)',
    conectado: true,
    metodo: 'claude.ai',
    plan: 'team',
    cuenta: 'suplente',
  });
  assert.equal((await claude.ponerAlDia(equipo, entorno)).codigo, 0);
  for (const mala of ['2.1', 'v2.1.3', '2.1.3; rm -rf x'])
    assert.deepEqual(await claude.instalarVersion(equipo, entorno, mala), {
      codigo: null,
      salida: '',
      tarde: false,
    });
  assert.equal((await claude.instalarVersion(equipo, entorno, '2.1.305')).codigo, 0);
  assert.match((await claude.version(equipo, entorno))!, /^2\.1\.305 /);
  const uso = await claude.uso(equipo, entorno);
  assert.ok(
    uso?.type === 'uso_texto' && String(uso.texto).includes('Current week (all models): 31%'),
  );

  // En el camino de búsqueda puede haber algo que no es una carpeta.
  const PATH = [casa.suplente, casa.raiz].join(delimiter);
  const sin = { ...equipo, sistema: { ...equipo.sistema, entorno: { PATH } } };
  assert.deepEqual(await claude.estado(sin, entorno), { instalado: false });
  assert.equal(await claude.uso(sin, entorno), null);
});

test('un comando que no acaba se termina, y contesta lo que alcanzó a decir', async () => {
  const lento = await claude.correr(equipo, '/bin/sh', ['-c', 'echo va; sleep 30'], entorno, 200);
  assert.deepEqual(lento, { codigo: null, salida: 'va\n', tarde: true });
  const orden = { programa: '/bin/sh', args: ['-c', 'sleep 30'], entorno };
  assert.deepEqual(await porLaCuenta(orden, 100), { codigo: -1, tarde: true, shell: 'sh' });
});

test('lo que dice un Claude Code descompuesto no pasa por su versión', async () => {
  const roto = join(casa.raiz, 'roto.sh');
  const VAREMO_CLAUDE = roto;
  const aqui = { ...equipo, sistema: { ...sistema, entorno: { ...entorno, VAREMO_CLAUDE } } };
  for (const [dice, version] of [
    ['2.1.310 (Claude Code)', '2.1.310 (Claude Code)'],
    ['Error: {"version": 2.1}', ''],
    ['', ''],
  ]) {
    writeFileSync(roto, `#!/bin/sh\nprintf '${dice}\\n'; exit 1\n`, { mode: 0o755 });
    const estado = await claude.estado(aqui, entorno);
    assert.deepEqual(estado, {
      instalado: true,
      version,
      conectado: false,
      metodo: null,
      plan: null,
      cuenta: null,
    });
  }
});

test('si Claude Code no alcanza a contestar, no se da por hecho que no hay cuenta, y entrar otra vez suelta lo anterior', async () => {
  const lento = join(casa.raiz, 'lento.sh');
  writeFileSync(lento, '#!/bin/sh\n[ "$1" = --version ] || exec sleep 60\n', { mode: 0o755 });
  const suyo = { ...sistema, entorno: { ...entorno, VAREMO_CLAUDE: lento } };
  const aqui = { ...equipo, sistema: suyo };
  assert.equal(await claude.estado(aqui, entorno, 200), null);
  const dormido = {
    activo: () => true,
    listo: () => true,
    revisar: async () => true,
    cuenta: () => ({ casa: casa.raiz }),
    correr: () => lanzar(lento, [], { stdio: 'pipe' }),
  } as never;
  assert.equal(await claude.estado({ sistema, linux: dormido }, entorno, 200), null);

  const primera = entrar.iniciarSesion(aqui, entorno);
  const segunda = entrar.iniciarSesion(aqui, entorno);
  assert.equal(await primera, false);
  entrar.cancelarEntrar();
  assert.equal(await segunda, false);

  // Sin memoria, el sistema lo termina antes de que conteste.
  for (const muere of ['kill -9 $$', 'exit 137']) {
    writeFileSync(lento, `#!/bin/sh\n[ "$1" = --version ] || ${muere}\n`, { mode: 0o755 });
    assert.equal(await claude.estado(aqui, entorno), null, muere);
  }
  // El dañado no arranca para nada, y así lo termina una Mac; el vacío acaba bien. Esperarlos no los compone.
  for (const dice of ['#!/bin/sh\nkill -9 $$\n', '']) {
    writeFileSync(lento, dice, { mode: 0o755 });
    const danado = await claude.estado(aqui, entorno);
    assert.deepEqual(danado?.instalado && [danado.version, danado.conectado], ['', false]);
  }
});

test('un comando corto no corre en la carpeta que otra cuenta le preparó', async t => {
  const { TMPDIR = tmpdir() } = process.env;
  const ajena = join(casa.raiz, `varemo-${process.getuid?.()}`);
  t.after(() => {
    process.env.TMPDIR = TMPDIR;
    for (const una of [ajena, `${ajena}-1`]) rmSync(una, { recursive: true, force: true });
  });
  process.env.TMPDIR = casa.raiz;
  symlinkSync(casa.trabajo, ajena);
  assert.equal(
    (await claude.correr(equipo, '/bin/pwd', [], entorno)).salida,
    `${realpathSync(`${ajena}-1`)}/sin-carpeta\n`,
  );
  assert.deepEqual(readdirSync(casa.trabajo), ['_control']);
});

test('dentro de Linux se entra con la página que regresa o con el código, y no queda nada', async () => {
  const abiertas: string[] = [];
  const avisos: string[] = [];
  const entrarAhora = () => {
    const args = ['-c', entrar.ENTRAR_WSL, 'sh', casa.suplente, 'auth', 'login'];
    const proc = lanzar('/bin/sh', args, { entorno });
    let avisar = () => {};
    const aviso = new Promise<void>(r => {
      avisar = r;
    });
    const entro = entrar.entrarConCodigo(proc, {
      abrir: direccion => abiertas.push(direccion),
      avisar: que => {
        avisos.push(que);
        avisar();
      },
    });
    return { entro, aviso };
  };
  const pegar = async (codigo: string) => {
    while (!abiertas.length) await new Promise(r => setTimeout(r, 10));
    return entrar.pegarCodigo(codigo);
  };

  assert.equal(entrar.pegarCodigo('abc#def'), false, 'nadie lo espera');
  const { entro, aviso } = entrarAhora();
  await pegar('sólo la mitad');
  await aviso;
  assert.match(entrar.paginaCodigo()!, /\?codigo$/);
  assert.equal(entrar.pegarCodigo(' abc#\n def '), true);
  assert.equal(await entro, true);
  assert.deepEqual([abiertas, avisos], [['https://claude.invalid/entrar?regresa'], ['incompleto']]);

  abiertas.length = 0;
  const otra = entrarAhora();
  while (!abiertas.length) await new Promise(r => setTimeout(r, 10));
  entrar.cancelarEntrar();
  assert.equal(await otra.entro, false);
  assert.equal(entrar.paginaCodigo(), null);
  assert.deepEqual(
    readdirSync(casa.raiz).filter(n => n.startsWith('tmp.')),
    [],
  );
});

test('sólo se sale de la cuenta de la aplicación, nunca de la de la terminal', async () => {
  const { CLAUDE_CONFIG_DIR: _, ...deLaTerminal } = entorno;
  assert.equal(await entrar.salir(equipo, deLaTerminal), false);
  assert.equal(await entrar.salir(equipo, entorno), true);
  const estado = await claude.estado(equipo, entorno);
  assert.ok(estado?.instalado && !estado.conectado);
  assert.equal(await entrar.iniciarSesion(equipo, entorno), true);
  for (const [codigo, si] of [
    ['a#b', true],
    ['a # b', true],
    ['ab', false],
    ['a#b#c', false],
  ] as const)
    assert.equal(entrar.codigoCompleto(codigo), si, codigo);
});
