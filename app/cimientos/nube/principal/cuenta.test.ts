import assert from 'node:assert/strict';
import { writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import type { CloudConfig } from '../comun/registros.ts';
import { conMiNombre, leerConfig, miNombre, partes } from './config.ts';
import {
  baja,
  compuQueSigue,
  cuantasPersonas,
  equipos,
  honorarios,
  leer,
  loNuevo,
  personas,
  quitarCompu,
  tiempo,
  version,
} from './cuenta.ts';
import { mandarDiagnostico } from './diagnostico.ts';
import { miHuellaCompu } from './huellas.ts';
import type { Hacer } from './llevar.ts';
import { conJson, pedir } from './pedir.ts';

const carpeta = carpetaPasajera();
const nube = await abrirNube(join(carpeta, 'nube'));
const config = (await leerConfig(nube.config))!;
const [acceso, llave] = partes(config.licencia);
after(async () => {
  await nube.cerrar();
});

/** Un servidor que anota todo lo que le llega, byte por byte. */
async function oreja() {
  const oido: string[] = [];
  const servidor = createServer((pedido, respuesta) => {
    oido.push(`${pedido.url} ${pedido.rawHeaders.join(' ')}`);
    pedido.on('data', parte => oido.push(String(parte)));
    pedido.on('end', () => respuesta.end('{"estado":"activa"}'));
  });
  await new Promise<void>(listo => servidor.listen(0, '127.0.0.1', listo));
  const url = `http://127.0.0.1:${(servidor.address() as AddressInfo).port}`;
  return { url, oido, cerrar: () => servidor.close() };
}

test('qué configuración sirve', async () => {
  const archivo = join(carpeta, 'prueba.json');
  const con = async (mas: object) => {
    writeFileSync(
      archivo,
      JSON.stringify({ url: 'https://n.example', licencia: 'varemo_a', ...mas }),
    );
    return leerConfig(archivo);
  };
  for (const [url, queda] of [
    ['https://n.example//', 'https://n.example'],
    ['http://localhost:80/', 'http://localhost:80'],
    ['http://127.0.0.1:8', 'http://127.0.0.1:8'],
    ['http://[::1]:8', undefined],
    ['http://n.example', undefined],
    ['ftp://n.example', undefined],
    ['n.example', undefined],
  ] as const)
    assert.equal((await con({ url }))?.url, queda, url);
  assert.equal(await con({ licencia: 'otra_a.b' }), null);
  assert.equal((await con({ compu: '' }))?.compu, null);
  writeFileSync(archivo, '{"url":');
  assert.equal(await leerConfig(archivo), null);
  assert.equal(await miNombre(archivo), '');
  assert.equal(conMiNombre('{}', 'Rosa'), null);
  assert.equal(
    conMiNombre('{"licencia":"x","persona":"Ana","compu":"1"}', '  Rosa   Peña '),
    '{\n "licencia": "x",\n "persona": "Rosa Peña",\n "compu": "1"\n}\n',
  );

  assert.deepEqual(partes('varemo_a.b.c'), ['varemo_a', 'b.c']);
  assert.deepEqual(partes('varemo_a.'), ['varemo_a', 'varemo_a']);
  assert.deepEqual(partes('varemo_a'), ['varemo_a', 'varemo_a']);
});

test('cada falla de la nube termina en una frase para la persona', async () => {
  assert.equal((await leer(config)).datos?.despacho, 'Peña y Asociados');
  for (const [falla, error, noValida] of [
    ['problema', /^No se pudo leer la cuenta.*tuvo un problema/, undefined],
    ['cortada', /^No se pudo leer la cuenta.*tuvo un problema/, undefined],
    ['rara', /^No se pudo leer la cuenta.*tuvo un problema/, undefined],
    ['sin-nube', /^No se pudo leer la cuenta.*no hay conexión con la nube/, undefined],
    ['vencida', /^Esta compu ya no entra con el acceso que tenía/, true],
    ['quitada', /^Se quitó tu acceso el \d+ de [a-z]+ de \d{4}\.$/, true],
  ] as const) {
    nube.falla = falla;
    const r = await leer(config);
    assert.match(r.error!, error, falla);
    assert.equal(r.noValida, noValida, falla);
  }
  nube.falla = 'lenta 500';
  assert.deepEqual(await pedir(config, '/v1/cuenta', {}, undefined, 50), {
    codigo: 0,
    error: 'la nube tardó demasiado en contestar',
    tardo: true,
  });
  nube.falla = 'problema';
  assert.equal(
    (await personas(config)).error,
    'No se pudo leer a tu gente: la nube de Varemo tuvo un problema. Vuelve a intentarlo en un momento.',
  );
  assert.equal(await version(config), null);
  // Intentarlo otra vez no sirve.
  nube.falla = 'vencida';
  assert.equal(
    (await personas(config)).error,
    'La nube del despacho no reconoce el acceso de esta compu.',
  );
  nube.falla = 'bien';
  assert.deepEqual(await leer(null), { sinNube: true });
});

test('la llave nunca viaja y el acceso no sale a otra dirección', async () => {
  const { url, oido, cerrar } = await oreja();
  const aqui: CloudConfig = { ...config, url };
  await leer(aqui);
  await conJson(aqui, '/v1/algo', { a: 1 });
  await version(aqui);
  await quitarCompu(aqui, miHuellaCompu(aqui)!);
  await mandarDiagnostico(aqui, { origen: 'preparar' });
  await compuQueSigue({ compu: config.compu, licencia: config.licencia }, aqui);
  const todo = oido.join('\n');
  assert.ok(todo.includes(acceso) && todo.includes(miHuellaCompu(config)!));
  assert.ok(!todo.includes(llave) && !todo.includes(config.compu!));

  oido.length = 0;
  nube.falla = `desviada ${url}`;
  assert.ok((await leer(config)).error);
  assert.notEqual((await mandarDiagnostico(config, {})).estado, 'recibido');
  nube.falla = 'bien';
  assert.deepEqual(oido, []);

  // Un acceso que no cabe en un encabezado hace fallar a la red con el acceso en su mensaje.
  const rota = await leer({ ...config, licencia: `varemo_se\ncreto.${llave}` });
  assert.doesNotMatch(JSON.stringify(rota), /creto/);
  cerrar();
});

test('una respuesta que no se acaba no llena la memoria', async () => {
  const MB = new Uint8Array(2 ** 20);
  let leidos = 0;
  const sinFin = new ReadableStream({
    pull(cola) {
      if (leidos++ < 200) cola.enqueue(MB);
      else cola.close();
    },
  });
  const hacer: Hacer = async () => new Response(sinFin);
  const r = await pedir({ url: 'https://nube.prueba' }, '/', {}, hacer);
  assert.deepEqual(r, { codigo: 200, datos: null });
  assert.ok(leidos < 10, `se leyeron ${leidos} MB`);
});

test('un diagnóstico sólo cuenta como recibido o rechazado si lo dijo la nube', async () => {
  const con =
    (status: number, texto: string): Hacer =>
    async () =>
      new Response(texto, { status });
  for (const [hacer, como] of [
    [con(200, '{"ok":true,"folio":"D-001"}'), 'recibido'],
    [con(200, '{"ok":true,"fol'), 'esperando conexion'],
    [con(200, '<h1>Entra a la red del despacho</h1>'), 'esperando conexion'],
    [con(302, ''), 'esperando conexion'],
    [() => Promise.reject(new Error('ECONNRESET')), 'esperando conexion'],
    [con(429, '{}'), 'esperando nube'],
    [con(503, ''), 'esperando nube'],
    [con(403, '<h1>Página bloqueada</h1>'), 'esperando nube'],
    [con(400, '{"error":"Le falta su origen."}'), 'rechazado'],
  ] as [Hacer, string][]) {
    const r = await mandarDiagnostico(config, {}, { hacer });
    assert.equal(r.estado === 'esperando' ? `esperando ${r.porque}` : r.estado, como);
  }
});

test('la gente, las compus y las horas del despacho', async () => {
  const gente = (await personas(config)).datos!.personas as { id: string; estado: string }[];
  assert.deepEqual(await baja(config, gente[2]!.id), { ok: true });
  const auxiliar = (await leerConfig(nube.config.replace('nube.json', 'nube-auxiliar.json')))!;
  assert.match((await leer(auxiliar)).error!, /^Se quitó tu acceso el/);
  assert.match((await baja(config, 'nadie')).error!, /no está en tu despacho/);
  const portal: Hacer = async () => new Response('<h1>Bienvenido</h1>');
  assert.match((await baja(config, gente[1]!.id, portal)).error!, /^No se pudo quitar su acceso/);

  const encargada = (await leerConfig(nube.config.replace('nube.json', 'nube-encargada.json')))!;
  assert.equal((await leer(encargada)).datos?.rol, 'encargado');
  // Ella no ve la lista, y sabe que no está sola.
  assert.equal(await cuantasPersonas(encargada), 2);
  assert.ok((await cuantasPersonas(config))! > 2);
  assert.equal((await quitarCompu(config, miHuellaCompu(encargada)!)).ok, true);
  assert.equal((await leer(encargada)).noValida, true);

  assert.equal((await tiempo(config, 120)).horas_por_auditoria, 120);
  assert.equal((await tiempo(config, 0)).horas_por_auditoria, 0);
  assert.equal((await tiempo(config)).horas_por_auditoria, 0);
  const sinRed = { ...config, url: 'http://127.0.0.1:9' };
  assert.match(String((await tiempo(sinRed, 120)).error), /^No se pudieron guardar las horas: /);
});

test('lo que quiere decir cada respuesta', async () => {
  const con =
    (status: number, datos: unknown = {}): Hacer =>
    async () =>
      new Response(JSON.stringify(datos), { status });
  for (const status of [403, 404])
    assert.deepEqual(await equipos(config, con(status)), { noPuede: true });
  assert.deepEqual(await honorarios(config, con(403)), { noPuede: true });
  assert.deepEqual(await honorarios(config, con(404)), { sinServicio: true });
  assert.match((await honorarios(config, con(200))).error!, /^No se pudo leer lo que llevó/);
  // La página con que la red del cliente no deja pasar no le quita a nadie su acceso ni lo que le toca.
  const bloquea =
    (status: number): Hacer =>
    async () =>
      new Response('<h1>Página bloqueada</h1>', { status });
  assert.equal((await leer(config, con(401))).noValida, true);
  assert.equal((await leer(config, bloquea(401))).noValida, undefined);
  assert.match((await equipos(config, bloquea(403))).error!, /^No se pudieron leer los equipos/);
  assert.deepEqual(await loNuevo(config, con(200)), { lista: [] });
  assert.deepEqual(await loNuevo(null), { sinNube: true });
  const alPresente = await personas(config, con(500, { error: 'Vuelve el 2026-11-01.' }));
  assert.equal(alPresente.error, 'Vuelve el 1 de noviembre de 2026.');
});

test('una compu conserva su número sólo al volver a su mismo despacho', async () => {
  const antes = { compu: config.compu, licencia: config.licencia };
  const { url, licencia } = config;
  assert.equal(await compuQueSigue(antes, { url, licencia }), config.compu);
  assert.equal(await compuQueSigue(antes, { url, licencia: `${acceso}.otra` }), null);
  assert.equal(await compuQueSigue(antes, { url, licencia: `varemo_otro.${llave}` }), null);
  assert.equal(await compuQueSigue({ ...antes, compu: '../x' }, { url, licencia }), null);
  assert.equal(await compuQueSigue(null, { url, licencia }), null);
});
