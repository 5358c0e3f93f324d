// Lo que se cambia en la cuenta, contra la nube suplente.
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { leer } from '../../../cimientos/nube/principal/cuenta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { vistaConectada } from '../comun/conectada.ts';
import { problemaDeCopias } from '../comun/copias.ts';
import { abrioCopia, cambiarCopia, cambiarNoche, hora, mandarEstadoCompu } from './operaciones.ts';

const nube = await abrirNube(carpetaPasajera());
after(() => nube.cerrar());
const titular = (await leerConfig(nube.config))!;
const auxiliar = (await leerConfig(nube.config.replace('nube.json', 'nube-auxiliar.json')))!;

test('lo que se cambia en la cuenta se ve en la de todos, y sólo lo cambia a quien le toca', async () => {
  assert.deepEqual(await cambiarCopia(titular, true), { ok: true, copia: true });
  await cambiarNoche(titular, 23);
  for (const quien of [cambiarCopia(auxiliar, false), cambiarNoche(auxiliar, 1)])
    assert.match(((await quien) as { error: string }).error, /no te toca/);
  const { copia, noche } = vistaConectada((await leer(auxiliar)).datos!, true);
  assert.deepEqual([copia.prendida, copia.puede, noche?.puede], [true, false, false]);
  assert.equal(noche?.texto, 'de 11 de la noche a 1 de la mañana');
  await cambiarNoche(titular, null);
  const deSiempre = vistaConectada((await leer(titular)).datos!, true).noche!;
  assert.deepEqual([deSiempre.texto, deSiempre.porOmision], ['de 3 a 5 de la mañana', true]);
});

test('la compu dice por qué no le llegan las copias, sin rutas ni nombres', async () => {
  const casos: [
    salida: string,
    respuesta: Parameters<typeof problemaDeCopias>[1],
    string | null,
  ][] = [
    ['', {}, null],
    ['python3: command not found\nCERTIFICATE_VERIFY_FAILED', { error: 'x' }, 'certificados'],
    ['Varemo necesita Python 3.14 (éste es 3.9)', { error: 'x' }, 'python_viejo'],
    ['spawn python3 ENOENT', { error: 'x' }, 'sin_python'],
    // Un Python que corrió y no halló su carpeta no es un Python que falte.
    ['Traceback…\nFileNotFoundError: [Errno 2] No such file or directory', { error: 'x' }, 'otro'],
    ['', { sin_red: true }, 'sin_red'],
    ['', { sin_red: true, certificados: true }, 'certificados'],
    ['', { sin_red: true, sinLinux: true }, 'sin_python'],
  ];
  for (const [salida, respuesta, clave] of casos)
    assert.equal(problemaDeCopias(salida, respuesta), clave, salida);

  const problema = { problema: 'sin_red', desde: '2026-11-10T12:00:00.000Z' } as const;
  assert.deepEqual(await mandarEstadoCompu(auxiliar, { app: '1', ...problema }), { ok: true });
  const suya = () => Object.values(nube.datos.despacho.compus).find(una => una.de !== 'titular');
  assert.deepEqual(suya()?.problema, problema);
  await mandarEstadoCompu(auxiliar, { app: '1' });
  assert.equal(suya()?.problema, undefined);
  assert.deepEqual(await abrioCopia(titular, 'A'.repeat(32), 'b'.repeat(32)), { sinNube: true });
  assert.deepEqual(await abrioCopia(titular, 'a'.repeat(32), 'b'.repeat(32)), { ok: true });
});

test('la hora la pone la nube; a quien perdió el acceso no se le da la de su compu', async () => {
  const de = async (config: Parameters<typeof hora>[0]) => {
    const dicha = await hora(config);
    return 'de' in dicha ? dicha.de : dicha.error;
  };
  assert.deepEqual([await de(titular), await de(null)], ['nube', 'compu']);
  assert.match(await de({ ...titular, licencia: 'varemo_otra.llave' }), /ya no se aprueba/);
  nube.falla = 'sin-internet';
  assert.equal(await de(titular), 'compu_sin_red');
});
