import assert from 'node:assert/strict';
import { createHash } from 'node:crypto';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { leerConfig } from '../../../cimientos/nube/principal/config.ts';
import { type Hacer, llevar } from '../../../cimientos/nube/principal/llevar.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { LISTA, leerLista, sincronizar } from './bajar.ts';
import { crearPlantillas, normalizar, toca } from './crear.ts';

const casa = carpetaPasajera();
const nube = await abrirNube(join(casa, 'nube'));
after(() => nube.cerrar());
const deLaNube = join(casa, 'del despacho');
nube.datos.despacho.plantillas = deLaNube;
const poner = (ruta: string, dice: string) => {
  mkdirSync(join(deLaNube, ruta, '..'), { recursive: true });
  writeFileSync(join(deLaNube, ruta), dice);
};
const ARQUEO = '500 EFECTIVO/Arqueo de cajá.xlsx';
poner(LISTA, 'la lista, uno');
poner(ARQUEO, 'arqueo, uno');
poner('510/Clientes.xlsx', 'clientes');
const config = (await leerConfig(nube.config))!;

test('llega completa y revisada, o se queda la que había', async () => {
  const carpeta = join(casa, 'plantillas');
  const bajar = () => sincronizar(carpeta, config);
  const dice = (ruta: string) => readFileSync(join(carpeta, ruta), 'utf8');
  mkdirSync(carpeta);
  writeFileSync(join(carpeta, 'mío.txt'), 'de la persona');
  assert.match(JSON.stringify(await bajar()), /ya tiene otras cosas/);
  assert.deepEqual(readdirSync(carpeta), ['mío.txt']);
  rmSync(join(carpeta, 'mío.txt'));

  const primera = await bajar();
  assert.deepEqual(primera.ok && [primera.bajados, primera.borrados], [3, 0]);
  poner(LISTA, 'la lista, dos');
  poner(ARQUEO, 'arqueo, dos');
  rmSync(join(deLaNube, '510'), { recursive: true });
  for (const [falla, frase] of [
    ['alterada', /no llegó igual a su huella/],
    ['cortada', /no se pudo leer la lista/],
    ['rara', /no llegó completa: no se tocó nada/],
    ['problema', /la nube contestó 500/],
  ] as const) {
    nube.falla = falla;
    const hecho = await bajar();
    assert.match(hecho.ok ? 'bien' : hecho.error, frase);
    assert.deepEqual([dice(ARQUEO), dice(LISTA)], ['arqueo, uno', 'la lista, uno'], falla);
    assert.ok(existsSync(join(carpeta, '510/Clientes.xlsx')), falla);
  }
  nube.falla = 'bien';
  // Lo que dice la nube se lee aunque sea más largo que el archivo.
  const sinArchivos: Hacer = (direccion, como) =>
    direccion.includes('/archivo?')
      ? Promise.resolve(Response.json({ error: 'La nube descansa.' }, { status: 503 }))
      : llevar(direccion, como);
  assert.match(JSON.stringify(await sincronizar(carpeta, config, sinArchivos)), /La nube descansa/);
  // En Mac y en Windows, uno que sólo cambió de mayúsculas conserva su nombre de antes.
  renameSync(join(carpeta, LISTA), join(carpeta, LISTA.toLowerCase()));
  const otra = await bajar();
  assert.deepEqual(otra.ok && [otra.bajados, otra.borrados], [2, 1]);
  assert.deepEqual([dice(ARQUEO), dice(LISTA)], ['arqueo, dos', 'la lista, dos']);
  assert.ok(!existsSync(join(carpeta, '510')));
  assert.ok(existsSync(join(carpeta, LISTA.toLowerCase())));
});

test('una lista que escribiría fuera de su carpeta, o que no está completa, no se toma', () => {
  const sha256 = createHash('sha256').digest('hex');
  const con = (...rutas: string[]) =>
    leerLista(
      Buffer.from(
        JSON.stringify({
          huella: sha256,
          archivos: rutas.map(ruta => ({ ruta, sha256, bytes: 0 })),
        }),
      ),
    );
  assert.ok(con(LISTA, 'Á/b.xlsx'));
  for (const mala of [
    '../x',
    '/x',
    'a//b',
    'a/..',
    '.oculto',
    'a\\..\\b',
    'C:x',
    'a /b',
    'a.',
    'Á'.normalize('NFD'),
    LISTA.toLowerCase(),
  ])
    assert.equal(con(LISTA, mala), null, mala);
  assert.equal(con('a.xlsx'), null);
});

test('se baja una vez al día, antes si falló o si la compu entró a otro despacho', async () => {
  const ahora = Date.parse('2026-05-02T12:00:00Z');
  const hace = (horas: number) => new Date(ahora - horas * 3_600_000).toISOString();
  for (const [estado, hay, esperado] of [
    [{}, false, true],
    [{ intento: hace(0.1) }, false, false],
    [{ intento: hace(0.1), ultima: hace(21) }, true, true],
    [{ intento: hace(1), ultima: hace(1) }, true, false],
    [{ intento: hace(0.3), ultima: hace(1), error: 'no' }, true, true],
    // El reloj estaba adelantado.
    [{ intento: hace(-900), ultima: hace(-900) }, true, true],
  ] as const)
    assert.equal(toca(normalizar(estado), ahora, hay), esperado, JSON.stringify(estado));

  const llegadas: string[] = [];
  const anotado: string[] = [];
  const otro = await abrirNube(join(casa, 'otra nube'));
  after(() => otro.cerrar());
  let de = nube.config;
  const { revisarPlantillas } = crearPlantillas({
    foto: false,
    datos: join(casa, 'datos'),
    anotar: texto => anotado.push(texto),
    sistema: { entorno: { VAREMO_PLANTILLAS: join(casa, 'datos', 'plantillas') } },
    configNube: () => leerConfig(de),
    alLlegar: () => llegadas.push(de),
  });
  await revisarPlantillas();
  await revisarPlantillas();
  de = otro.config;
  await revisarPlantillas();
  assert.deepEqual(llegadas, [nube.config, otro.config]);
  assert.deepEqual(anotado, []);
});
