import assert from 'node:assert/strict';
import { mkdir, rename, rmdir, writeFile } from 'node:fs/promises';
import { test } from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { auditoria, compuDePrueba, cuentaDe } from './de-prueba.ts';
import { huellaCuenta } from './huella.ts';

const MINUTO = 60_000;

test('la fila sabe cómo está la compu, y no arranca nada sin una cuenta lista', async () => {
  let lista = true;
  const aqui = compuDePrueba({ listaParaClientes: () => lista });
  const [una, laOtra] = ['una', 'otra'].map(huellaCuenta);
  // Nadie ha preguntado por la cuenta: no se sabe si hay una.
  assert.equal((await aqui.compu()).cambiar_cuenta, true);

  aqui.auditorias = Array.from({ length: 70 }, (_, n) => auditoria(`/a${n}`));
  aqui.auditorias.unshift(auditoria('/p', { prueba: true }), auditoria('/x', { existe: false }));
  aqui.sinUso = 299;
  await aqui.abierta.vueltaFila();
  const { trabajos, ...compu } = aqui.leer('compu.json');
  assert.deepEqual([trabajos.length, trabajos[0], trabajos[59]], [60, '/a0', '/a59']);
  assert.deepEqual(compu, {
    en_uso: true,
    noche: false,
    tope: 4,
    memoria_gb: 16,
    t: aqui.hora / 1000,
    plan_detectado: 'team',
    metodo: 'claude.ai',
    plan_elegido: null,
    cuenta: una,
    cuenta_legado: una,
  });
  assert.equal(aqui.estado.plan, 'team_estandar', 'y lo saben las sesiones');

  aqui.sinUso = 300;
  aqui.red = { ...aqui.red, sinInternet: true };
  aqui.sinAcceso = true;
  lista = false;
  aqui.auditorias = [];
  aqui.claude = cuentaDe('max', 'otra');
  await aqui.abierta.leerEstadoClaude(true);
  const otra = await aqui.compu();
  assert.deepEqual(
    [otra.en_uso, otra.sin_internet, otra.sin_acceso, otra.cambiar_cuenta],
    [false, true, true, true],
  );
  assert.deepEqual([otra.cuenta, otra.cuenta_legado], [laOtra, una]);
  assert.equal('trabajos' in otra, false);
  aqui.abierta.olvidarEstadoClaude();
  lista = true;
  const sin = await aqui.compu();
  assert.deepEqual([sin.cambiar_cuenta, sin.cuenta, sin.cuenta_legado], [true, undefined, una]);

  // En Windows, Linux se trabó: en cuanto vuelve, los papeles no esperan a la cuenta.
  aqui.claude = { instalado: false, linux: false };
  await aqui.abierta.vueltaFila();
  assert.equal((await aqui.compu()).cambiar_cuenta, true);
  aqui.claude = cuentaDe('team');
  await aqui.abierta.vueltaFila();
  assert.equal((await aqui.compu()).cambiar_cuenta, undefined);
});

test('la auditoría cuyo disco se acaba de conectar se atiende al minuto', async () => {
  const aqui = compuDePrueba();
  aqui.auditorias = [auditoria('/a'), auditoria('/x', { existe: false })];
  const dichas = async () => {
    await aqui.abierta.vueltaFila();
    return aqui.leer('compu.json').trabajos;
  };
  assert.deepEqual(await dichas(), ['/a']);
  aqui.auditorias = ['/a', '/x'].map(una => auditoria(una));
  aqui.hora += MINUTO;
  assert.deepEqual(await dichas(), ['/a', '/x']);
});

test('la que no contesta no se le dice a los programas: se quedarían detenidos en ella', async t => {
  const aqui = compuDePrueba();
  aqui.auditorias = ['/a', '/muda'].map(una => auditoria(una));
  t.mock.method(puerta, 'callada', (una: string) => una === '/muda');
  assert.deepEqual((await aqui.compu()).trabajos, ['/a']);
});

test('recién abierta y sin internet, no se despacha antes de saberlo', async () => {
  const aqui = compuDePrueba();
  aqui.internet = false;
  await aqui.abierta.vueltaFila();
  assert.equal(aqui.leer('compu.json').sin_internet, true);
});

test('no se despacha con lo que se sabía de la compu antes, aunque otro lo esté escribiendo', async () => {
  const contestan: ((segundos: number) => void)[] = [];
  const segundosSinUso = () => new Promise<number>(listo => contestan.push(listo));
  const aqui = compuDePrueba({}, { escritorio: { segundosSinUso } as never });
  const [una] = [aqui.abierta.escribirCompu(), aqui.abierta.escribirCompu()];
  while (contestan.length < 2) await new Promise(r => setTimeout(r, 5));
  contestan[0]!(0);
  setTimeout(() => contestan[1]!(400), 30);
  await una;
  assert.equal(aqui.leer('compu.json').en_uso, false);
});

test('en cuanto cambia lo que detiene a los papeles, la fila da otra vuelta', async () => {
  const aqui = compuDePrueba();
  aqui.poner('p1.json', { id: 'p1', estado: 'en_fila' });
  await aqui.abierta.vueltaFila();
  const { pila, responderEnergia, nocheEquipo } = aqui.abierta.respuestas;
  const pasos = [
    () => pila({ nivel: 0.3, enPila: true, alCargar: false }),
    () => responderEnergia({ cual: 'pila', valor: 'seguir' }),
    // Entró otra vez a su despacho, o le quitaron el acceso.
    () => {
      aqui.sinAcceso = !aqui.sinAcceso;
      return aqui.llegaLaCuenta({});
    },
  ];
  for (const paso of pasos) {
    aqui.pedido = [];
    await paso();
    while (aqui.pedido.length === 0) await new Promise(r => setTimeout(r, 5));
    await aqui.abierta.vueltaFila();
  }
  aqui.pedido = [];
  await nocheEquipo(true);
  await new Promise(r => setTimeout(r, 50));
  assert.deepEqual(aqui.pedido, [], 'lo demás espera a la de cada minuto');
});

test('un archivo de ajustes dañado no cambia de quién es lo ya medido', async () => {
  const aqui = compuDePrueba();
  aqui.poner('../datos/equipo.json', '{"planes":');
  await aqui.abierta.vueltaFila();
  await aqui.abierta.respuestas.nocheEquipo(true);
  const compu = await aqui.compu();
  assert.deepEqual(
    [compu.noche, compu.cuenta, compu.cuenta_legado],
    [true, huellaCuenta('una'), undefined],
  );
});

test('se despacha sólo si hay papeles, de una vuelta a la vez, y se cuenta lo que espera', async () => {
  const aqui = compuDePrueba();
  aqui.poner('programados/1.json', { id: '1' });
  aqui.poner('limites.json', {});
  await aqui.abierta.vueltaFila();
  assert.deepEqual(aqui.pedido, []);

  aqui.poner('p1.json', { id: 'p1', estado: 'espera' });
  const desde = new Date(aqui.hora - 6 * MINUTO).toISOString();
  const espera = { tipo: 'memoria', llave: 'p1', papel: 'Caja', trabajo: '/a', desde };
  let contestar = (_: unknown) => {};
  aqui.contesta = () => new Promise(listo => (contestar = listo));
  const vueltas = [aqui.abierta.vueltaFila(), aqui.abierta.vueltaFila()];
  while (aqui.pedido.length === 0) await new Promise(setImmediate);
  contestar({ esperan: [espera] });
  await Promise.all(vueltas);
  assert.deepEqual(aqui.pedido, ['fila.py despachar --json']);
  const { memoria, memoriaFila } = aqui.abierta.claves;
  assert.match(memoria('/a')!.texto, /^“Caja” lleva 6 min/);
  assert.ok(memoriaFila());

  // Ocupada, no contesta: vale lo de antes. Y al volver a abrir no se notifica otra vez.
  aqui.contesta = async () => null;
  await aqui.abierta.vueltaFila();
  assert.ok(memoria('/a'));
  aqui.abierta = aqui.abrir();
  aqui.contesta = async () => ({ esperan: [espera] });
  await aqui.abierta.vueltaFila();
  assert.deepEqual(aqui.notificado, ['Tu papel espera memoria libre']);
  assert.ok(aqui.abierta.claves.memoria('/a'));

  // El que la persona arranca deja de esperar desde ese momento, no hasta la siguiente vuelta.
  aqui.contesta = async () => ({ ok: true, arranco: true });
  await aqui.abierta.respuestas.arrancarYa({ llave: espera.llave });
  assert.equal(aqui.abierta.claves.memoria('/a'), null);
});

test('lo que ya se notificó no se repite cada minuto aunque no se pueda anotar', async () => {
  const aqui = compuDePrueba();
  aqui.poner('p1.json', { id: 'p1', estado: 'espera' });
  // Como en un disco lleno o dañado.
  aqui.poner('../datos/avisos.json/dentro', '');
  const desde = new Date(aqui.hora - 6 * MINUTO).toISOString();
  const espera = { tipo: 'memoria', llave: 'p1', papel: 'Caja', trabajo: '/a', desde };
  aqui.contesta = async () => ({ esperan: [espera] });
  for (const _ of [1, 2, 3]) await aqui.abierta.vueltaFila();
  assert.deepEqual(aqui.notificado, ['Tu papel espera memoria libre']);
});

test('«Arrancar ya» pide sólo lo que puede estar en la fila', async () => {
  const aqui = compuDePrueba();
  const { arrancarYa } = aqui.abierta.respuestas;
  aqui.contesta = async () => ({ ok: true, arranco: true });
  const no = 'Ese papel ya no está en la fila.';
  const casos: [Parameters<typeof arrancarYa>[0], string | null, string | null][] = [
    [{ llave: 'x'.repeat(201) }, '/a', no],
    [{ llave: '../x' }, '/a', no],
    [{ corrida: 'c1', trabajo: comoTrabajo('/b') }, '/a', no],
    [{ corrida: 'c1', trabajo: comoTrabajo('/a') }, '/a', 'fila.py ya --corrida c1 --json en /a'],
    [{ llave: '500~caja' }, '/a', 'fila.py ya --llave 500~caja --json'],
  ];
  for (const [cual, abierta, que] of casos) {
    aqui.estado.carpeta = abierta;
    aqui.pedido = [];
    const { error } = await arrancarYa(cual);
    assert.equal(error ?? aqui.pedido[0], que);
  }
  aqui.contesta = async () => null;
  assert.match((await arrancarYa({ llave: 'a' })).error!, /^No se pudo arrancar/);
});

test('que Claude rechazó la cuenta se sabe hasta que vuelve a contestar con ella', async () => {
  const { carpeta } = compuDePrueba();
  assert.equal(await carpeta.rechazoLaCuenta(), false);
  // La que no dice cuánto lleva de su límite, en cuanto contesta.
  for (const sirve of [false, true, false]) {
    await carpeta.anotarCuenta(sirve);
    assert.equal(await carpeta.rechazoLaCuenta(), !sirve);
  }
  // A la que se quedó sin saldo no se le pide entrar otra vez.
  await writeFile(carpeta.ruta('.sin_cuenta'), '{"por": "saldo"}');
  assert.equal(await carpeta.rechazoLaCuenta(), false);
  await carpeta.anotarCuenta(false);
  const semana = { pct: 1, renueva: null };
  await carpeta.escribirLimites({ semana, sinCinco: true, t: Date.now() / 1000 + 1 });
  assert.equal(await carpeta.rechazoLaCuenta(), false);
});

test('la copia de los límites conserva lo que la cuenta todavía tiene', async () => {
  const aqui = compuDePrueba();
  const { carpeta } = aqui;
  const ventana = (pct: number) => ({ pct, renueva: null });
  const [semana, cinco] = [ventana(50), ventana(9)];
  aqui.poner('limites.json', { semana: ventana(1), historial: [1], otra: 1 });
  await carpeta.escribirLimites({ semana, cinco, t: 1 });
  assert.deepEqual(aqui.leer('limites.json'), { semana, historial: [1], otra: 1, cinco, t: 1 });
  await Promise.all([
    carpeta.escribirLimites({ semana, cinco, t: 2 }),
    carpeta.escribirLimites({ semana: ventana(60), sinCinco: true, t: 3 }),
  ]);
  assert.deepEqual(aqui.leer('limites.json'), { semana: ventana(60), otra: 1, t: 3 });
  await carpeta.olvidarLimites();
  await carpeta.olvidarLimites();
  assert.throws(() => aqui.leer('limites.json'));

  aqui.poner('p1.json', { id: 'p1', estado: 'corriendo', pid: 7 });
  aqui.poner('p2.json', { id: 'p2', estado: 'espera' });
  aqui.poner('p3.json', '{"id":');
  const corre = { id: 'p1', estado: 'corriendo', pid: 7 };
  assert.deepEqual(await carpeta.corriendoEnLaFila(), [corre]);
  // Un momento no se deja leer, y nada más cambia después: sigue corriendo, y luego se ve que acabó.
  const suyo = carpeta.ruta('p1.json');
  await rename(suyo, `${suyo}.aparte`);
  await mkdir(suyo);
  assert.deepEqual(await carpeta.corriendoEnLaFila(), [corre]);
  await rmdir(suyo);
  aqui.poner('p1.json', { ...corre, estado: 'espera' });
  assert.deepEqual(await carpeta.corriendoEnLaFila(), []);
});

test('mientras se hace un papel, de la auditoría que sea, la compu tiene trabajo y Linux no se apaga', async () => {
  let guardianes = 0;
  let listo = true;
  const mantenerCorridas = async () => void guardianes++;
  const linux = { activo: () => true, listo: () => listo, mantenerCorridas } as never;
  const aqui = compuDePrueba({}, { linux });
  const { contarPapeles, trabajo } = aqui.abierta;
  const cuenta = async () => {
    await contarPapeles();
    return [trabajo().corridas, guardianes];
  };
  assert.deepEqual(await cuenta(), [0, 0]);
  aqui.poner('vive.json', { id: 'p1', estado: 'corriendo', pid: process.pid });
  aqui.poner('murio.json', { id: 'p2', estado: 'corriendo', pid: process.pid + 1 });
  assert.deepEqual(await cuenta(), [1, 1]);
  aqui.poner('nace.json', { id: 'p3', estado: 'corriendo' });
  assert.deepEqual(await cuenta(), [2, 2]);
  // Al que mataron lo regresa la fila sin esperar a su siguiente minuto, y se le pide una vez.
  const pases = () => aqui.pedido.filter(orden => orden.startsWith('fila.py despachar')).length;
  while (pases() === 0) await new Promise(r => setTimeout(r, 20));
  listo = false;
  aqui.poner('otro.json', { id: 'p4', estado: 'corriendo', pid: process.pid + 2 });
  assert.deepEqual(await cuenta(), [2, 2]);
  assert.equal(pases(), 1, 'con Linux apagado, nada lo regresa');
  listo = true;
  await cuenta();
  while (pases() === 1) await new Promise(r => setTimeout(r, 20));
});

test('el plan escogido es de su cuenta, y el asiento de la nube no le gana', async () => {
  const aqui = compuDePrueba();
  const { respuestas, planElegidoParaVer } = aqui.abierta;
  const cuenta = (lugar: string, quien = 'titular') =>
    aqui.llegaLaCuenta({ datos: { estado: 'ok', persona_id: 'p', lugar: { lugar, quien } } });
  assert.deepEqual(await respuestas.elegirPlan('otro' as never), { error: 'Ese plan no existe.' });
  await cuenta('premium', 'p');
  assert.equal(await planElegidoParaVer(), null, 'lo puso la misma persona en otra compu');
  await cuenta('premium');
  assert.equal((await aqui.compu()).plan_elegido, 'team_premium');

  // Sin nube, lo escogido aquí espera para mandarse, y mientras no se toma lo de allá.
  aqui.nubeCaida = true;
  await respuestas.elegirPlan('team_estandar');
  await cuenta('premium');
  assert.equal(await planElegidoParaVer(), 'Team estándar');
  aqui.nubeCaida = false;
  await cuenta('premium');
  assert.deepEqual([await planElegidoParaVer(), aqui.asientos], ['Team estándar', ['estandar']]);
  await cuenta('premium');
  assert.equal(await planElegidoParaVer(), 'Team premium', 'el titular lo corrigió después');

  aqui.claude = cuentaDe('max', 'otra');
  await aqui.abierta.leerEstadoClaude(true);
  assert.equal(await planElegidoParaVer(), null);
});

test('lo que se llevó preparar una auditoría antes de decir el plan no cambia al decirlo', async () => {
  let [estado, pct] = ['en_curso', 10];
  const aqui = compuDePrueba(
    {},
    {
      prepDe: async () => ({ estado, tardo_min: 50 }),
      leerLimites: () => ({ cuando: aqui.hora, semana: { pct, hasta: null } }) as never,
    },
  );
  aqui.auditorias = [auditoria('/a')];
  await aqui.abierta.vueltaFila();
  [estado, pct] = ['lista', 40];
  await aqui.abierta.vueltaFila();
  await aqui.abierta.respuestas.elegirPlan('team_premium');
  assert.equal((await aqui.abierta.claves.prepGasto())?.pct, 30);
});
