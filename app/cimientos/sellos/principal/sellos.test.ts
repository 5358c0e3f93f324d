/*
 * Checks that decisions count as taken by a person when a valid seal backs them, not because the
 * avance says so. The first test and the one on closed legajos write folders under a temporary
 * directory, run the plugin's programs over them and compare the seals with what the TypeScript
 * side reads. The others replace the programs, the cloud, the clock or Linux with small functions
 * whose answers change halfway, so the order of steps inside a test matters. Tests share just the
 * constants and the helper at the top, and build their own folders.
 */
import assert from 'node:assert/strict';
import { createHmac } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { programa, python } from '../../../../plugin/de-prueba.ts';
import { Falta, NoContesta, puerta } from '../../carpetas/principal/puerta.ts';
import type { CuentaLeida } from '../../nube/comun/registros.ts';
import type { Nube } from '../../nube/principal/nube.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import { conPermisos } from '../../nucleo/principal/de-prueba.ts';
import type { Avance } from '../../panel/comun/avance.ts';
import { delEjercicio } from '../../panel/principal/avance.ts';
import { porQueNoSeLee } from '../../panel/principal/falla.ts';
import { nuevaVuelta } from '../../panel/principal/fuentes.ts';
import { contarAprobados } from '../comun/aprobados.ts';
import { crearLegajos } from './cerrados.ts';
import { crearHora } from './hora.ts';
import { crearLlaves } from './llaves.ts';
import { crearConSellos, crearSellados } from './panel.ts';
import { crearPersona } from './persona.ts';
import { crearRecibir } from './recibir.ts';
import { sellosBuenos } from './sellados.ts';
import { sellos } from './tema.ts';

/**
 * Key as 64 hexadecimal digits, 32 bytes once decoded. The plugin's programs run here must sign
 * with this same one: the first test reads their seals with it, and gets none of them with
 * another.
 */
const LLAVE = '5e110'.padEnd(64, '0');
/**
 * The mark that an auditoría was received. From then on an approval without a seal stops counting;
 * before it, what the avance says still holds.
 */
const RECIBIDA = { decide: 'recibir', quien: '', fecha: '', que: { clases: ['aprobar'] } };
/**
 * Looks by name, so with repeated names one approved papel is enough to give true.
 */
const aprobado = ({ papeles }: Avance, nombre: string) =>
  papeles.some(uno => uno.nombre === nombre && uno.estado === 'revisado');

/** Lo que alguien aprobó aquí, diga lo que diga el avance. */
const SELLAR = `
import json, sys
from pathlib import Path
from expediente import sellos
sellos.solo(Path(sys.argv[1]), "aprobar", *json.loads(sys.argv[2]))`;

// Both sides count the same folder after each change, and have to agree on state, note and
// signers.
test('la página cuenta lo aprobado igual que los programas, también con 400 papeles y mientras no se recibe', () => {
  const casa = carpetaPasajera();
  const en = (nombre: string) => join(casa, '_control', nombre);
  mkdirSync(en('.'));
  const fecha = '2026-10-09T18:00:00.000Z';
  // One in seven, 58 of the 400, is listo with a first signature; the other 342 are revisado. Both
  // kinds are needed, because a first signature is sealed too.
  const papeles = Array.from({ length: 400 }, (_, n) => ({
    rubro: '500',
    nombre: `Conciliación ${n}`,
    corrida: `c${n}`,
    desde: fecha,
    ...(n % 7 === 0
      ? { estado: 'listo', primera_firma: { quien: 'Ana', fecha } }
      : { estado: 'revisado', nota: `Lo aprobó ${n}`, aprobacion: { fecha, quien: 'Ana' } }),
  }));
  const ejercicios = { 2026: { rubros: [], papeles } };
  const guardar = () => writeFileSync(en('avance.json'), JSON.stringify({ ejercicios }));
  writeFileSync(en('alta.json'), JSON.stringify({ empresa: 'Añil', ejercicios: { 2026: {} } }));
  guardar();
  // Keeps the four fields that a seal can change, so the two counts can be compared even if they
  // differ in the rest.
  const campos = (suyos: readonly { [campo: string]: unknown }[]) =>
    suyos.map(({ estado, nota, aprobacion, primera_firma }) => [
      estado,
      nota,
      (aprobacion as { quien?: string })?.quien,
      (primera_firma as { quien?: string })?.quien,
    ]);
  function comoCuentan(): Avance {
    // The first key signed nothing here. It shows that a seal counts if one key of the list
    // recognises it, wherever it comes.
    const suyos = sellosBuenos(readFileSync(en('sellos.jsonl'), 'utf8'), ['ab'.repeat(32), LLAVE]);
    const cuenta = contarAprobados(delEjercicio({ ejercicios }, '2026')!, '2026', suyos);
    const { dicho } = programa('avance.py', ['ver'], { cwd: casa });
    assert.deepEqual(campos(cuenta.papeles as never), campos(dicho.papeles));
    return cuenta;
  }
  // The first twelve are sealed by Luis while the avance still says Ana, to see which of the two
  // wins. Numbers 0 and 7 are listo, so theirs go as first signatures.
  const deAqui = papeles.slice(0, 12).map(({ nombre, corrida, estado }) => ({
    ejercicio: '2026',
    aprobacion: { rubro: '500', papel: nombre, corrida, fecha, quien: 'Luis' },
    nota: 'Lo aprobó Luis',
    entregado: {},
    ...(estado === 'listo' && { primera: true }),
  }));
  assert.equal(python(['-c', SELLAR, casa, JSON.stringify(deAqui)]).salida, '');
  const quienes = () =>
    comoCuentan().papeles.map(uno => (uno.aprobacion ?? uno.primera_firma)?.quien);
  const antes = quienes();
  // Numbers 10 and 11 have a seal and show its signer. From 12 on there is none, and as nothing
  // has been received yet, the avance's Ana stands.
  assert.deepEqual(antes.slice(10, 14), ['Luis', 'Luis', 'Ana', 'Ana']);
  // 400 less the twelve that already had a seal: receiving doesn't seal those again.
  assert.equal(programa('sellos.py', ['recibir'], { cwd: casa }).dicho.sellados, 388);
  assert.deepEqual(quienes(), antes);
  // Unos cambian de manos, de versión o de nombre sin que nadie los apruebe.
  for (const [n, papel] of papeles.entries()) {
    // Changes signer and note without touching the state, so the avance still says revisado.
    if (n % 5 === 0)
      Object.assign(papel, { nota: 'Lo aprobó otro', aprobacion: { fecha, quien: 'Otro' } });
    // The seal names the corrida and the papel it approved; with either one changed, it no longer
    // speaks of this papel.
    if (n % 11 === 0) papel.corrida = 'otra';
    if (n % 13 === 0) papel.nombre = 'Otro nombre';
  }
  // A otros se les pidió un cambio, y luego alguien regresó el avance de antes.
  const regresados = papeles.filter(({ estado }, n) => estado === 'revisado' && n % 17 === 0);
  // The order matters: this state has to be on disk when the program below runs. If it were put
  // back before that, nobody would have read that a change was requested.
  for (const papel of regresados) papel.estado = 'por_corregir';
  guardar();
  assert.deepEqual(programa('avance.py', ['cambiados'], { cwd: casa }).dicho.sin_saber, []);
  for (const papel of regresados) papel.estado = 'revisado';
  guardar();

  const avance = comoCuentan();
  // Number 221 is a multiple of both 13 and 17, so it is looked up as «Otro nombre», and none of
  // those renamed may count as approved either.
  assert.ok(regresados.every(({ nombre }) => !aprobado(avance, nombre)));
  const cuantos = avance.papeles.filter(({ estado }) => estado === 'revisado').length;
  // The avance says revisado in 342, so staying under 300 proves that several lost their approval,
  // and passing 200 that the changes didn't drag down the rest.
  assert.ok(cuantos > 200 && cuantos < 300, String(cuantos));
  // With a key that signed none of them, the lines are well formed but their signature doesn't
  // match, so they are dropped.
  assert.deepEqual(sellosBuenos(readFileSync(en('sellos.jsonl'), 'utf8'), ['ab'.repeat(32)]), []);
});

test('sin sello no está aprobado, tampoco en la que se recibió cuando no se decía qué se sellaba', () => {
  const papeles = [{ rubro: '500', nombre: 'Bancos', corrida: 'c1', estado: 'revisado' }];
  // Two ways of having noted the reception: with the classes it sealed, or with just a count. Both
  // must take the approval away from a papel without a seal.
  for (const que of [{ clases: ['aprobar'] }, { sellados: 0 }]) {
    const sellos = [{ ...RECIBIDA, que }];
    const cuenta = contarAprobados({ rubros: [], papeles } as never, '2026', sellos);
    assert.equal(cuenta.papeles[0]!.estado, 'listo');
  }
});

test('el que cambió y alguien aprobó otra vez ya no sale por revisar mientras se revisa su archivo', () => {
  const cual = { rubro: '500', nombre: 'Bancos', corrida: 'c1' };
  const cambiados = [{ ...cual, fecha: '2026-10-09', nota: 'Cambió después.' }];
  // Puts the same approval in the avance and in a seal, so the date is what decides against the
  // change of 2026-10-09. Returns state and note in one text.
  const estadoDe = (fecha: string, mas: object = {}) => {
    const aprobacion = { rubro: '500', papel: 'Bancos', corrida: 'c1', fecha, quien: 'Ana' };
    const sello = {
      decide: 'aprobar',
      quien: 'Ana',
      fecha,
      que: { ejercicio: '2026', aprobacion },
    };
    const papeles = [{ ...cual, estado: 'revisado', aprobacion }];
    const como = { cambiados: cambiados.map(uno => ({ ...uno, ...mas })), sinSaber: [] };
    const avance = { rubros: [], papeles } as never;
    const [papel] = contarAprobados(avance, '2026', [RECIBIDA, sello], como).papeles;
    return `${papel!.estado} ${papel!.nota ?? ''}`.trim();
  };
  // An approval with the same date as the change doesn't settle it; the next one, a day later,
  // does.
  assert.equal(estadoDe('2026-10-09'), 'listo Cambió después.');
  assert.equal(estadoDe('2026-10-10'), 'revisado');
  // Ya cerrado el legajo, nadie lo aprueba otra vez: sólo se dice.
  assert.equal(estadoDe('2026-10-09', { sigue: true }), 'revisado Cambió después.');
});

test('sin respuesta de quien revisa lo aprobado, se dice que no se sabe; lo que se le repuso a la auditoría, también', async () => {
  const casa = carpetaPasajera();
  mkdirSync(join(casa, '_control'));
  const aprobacion = { rubro: '500', papel: 'Bancos', corrida: 'c1', fecha: '2026', quien: 'Ana' };
  const papel = { rubro: '500', nombre: 'Bancos', corrida: 'c1', estado: 'revisado', aprobacion };
  // The signature covers the JSON without its last brace, and the seal is added after it. That is
  // how sellosBuenos cuts the line: what comes before the seal is checked, and the brace is put
  // back to read it.
  const sello = (dato: object) => {
    const dicho = JSON.stringify(dato).slice(0, -1);
    const suyo = createHmac('sha256', Buffer.from(LLAVE, 'hex')).update(dicho).digest('hex');
    return `${dicho}, "sello": "${suyo}"}\n`;
  };
  const fecha = new Date().toISOString();
  const que = { ejercicio: '2026', aprobacion };
  writeFileSync(
    join(casa, '_control', 'sellos.jsonl'),
    [RECIBIDA, { decide: 'aprobar', que }, { fecha, decide: 'reponer', que: { sellos: 1 } }]
      .map(sello)
      .join(''),
  );
  // The program fails until this changes, and the same avance is kept throughout, as it has to
  // recover by itself.
  let contesta = false;
  const avance = crearConSellos({
    sellados: crearSellados({ llaves: async () => [LLAVE], recibir: async () => {} }),
    programa: async () =>
      contesta
        ? { codigo: 0, salida: '{"cambiados":[],"sin_saber":[]}' }
        : { codigo: 1, salida: 'No contestó.' },
    anotar: () => {},
  })(
    async () => ({ rubros: [], papeles: [papel] }) as never,
    async () => '2026',
    () => {},
  );
  // Each reading uses a new vuelta, because failures are noted in it and those of the previous one
  // would still show.
  const ver = async () => {
    const vuelta = nuevaVuelta(casa, puerta);
    const { estado, sin_comprobar } = (await avance(vuelta))!.papeles[0]!;
    return [estado, sin_comprobar, porQueNoSeLee(casa, vuelta.fallas)?.alDia];
  };
  // The first reading doesn't wait for the program, so it can't yet say that the approval is
  // unchecked. The restored seals are already noticed, since they are in the file.
  assert.deepEqual(await ver(), ['revisado', undefined, true]);
  // The answer arrives on its own, after the reading that asked for it; that is why it is read
  // again until it shows.
  while ((await ver())[1] !== true) await pausa(5);
  contesta = true;
  // The same seals without the one for reponer, so the notice about what was restored has to go
  // away too.
  const quedan = [RECIBIDA, { decide: 'aprobar', que }].map(sello).join('');
  writeFileSync(join(casa, '_control', 'sellos.jsonl'), quedan);
  while ((await ver())[1] === true) await pausa(5);
  assert.deepEqual(await ver(), ['revisado', undefined, undefined]);
});

test('lo que trae cada auditoría se sella una vez; de las de antes, sólo lo que entonces no se sellaba', async () => {
  const casa = carpetaPasajera();
  const archivo = join(casa, 'recibidas.json');
  const altas: Record<string, object | undefined> = {};
  // These throw NoContesta, which is not Falta: a folder that doesn't answer can't be taken as
  // moved.
  const calladas = new Set(['lenta', 'no contesta']);
  const corridos: string[] = [];
  const crear = () =>
    crearRecibir({
      archivo,
      persona: async () => '',
      programa: async (nombre, args, { cwd } = {}) => {
        // Notes the folder and the whole command, so the final list proves what was asked, in what
        // order and how many times.
        corridos.push([basename(cwd!), nombre, ...args].join(' '));
        return { codigo: 0, salida: '{"ok":true}' };
      },
      registro: {
        async exigirAlta(una: string) {
          if (calladas.has(basename(una))) throw new NoContesta();
          if (!altas[basename(una)]) throw new Falta();
          return altas[basename(una)];
        },
      } as never,
    });
  for (const una of ['vieja', 'nueva', 'mudada', 'lenta', 'otra']) {
    mkdirSync(join(casa, una));
    altas[una] = { empresa: una === 'mudada' ? 'se mudó' : una };
  }
  // The old format keeps just whose it is, and is read as hasta 1. Being below HASTA, «vieja» is
  // received again, with --ya-recibida. «se mudó» has two earlier places, both gone, and the last
  // one wins.
  const antes = {
    [join(casa, 'vieja')]: 'vieja',
    [join(casa, 'donde empezó')]: 'se mudó',
    [join(casa, 'ya no está')]: 'se mudó',
    [join(casa, 'no contesta')]: 'lenta',
    // Su disco no está conectado, y ésta llegó de otra compu.
    [join(casa, 'disco', 'en su disco')]: 'otra',
  };
  writeFileSync(archivo, JSON.stringify(antes));
  // Al abrir la aplicación otra vez ya no se pide.
  for (const recibir of [crear(), crear()])
    for (const una of ['vieja', 'nueva', 'mudada', 'otra']) await recibir(join(casa, una));
  // La que no contestó se recibe en cuanto contesta.
  const recibir = crear();
  // A failure writes nothing in the notebook and frees the pending call, so the same recibir can
  // try again below.
  await assert.rejects(recibir(join(casa, 'lenta')), NoContesta);
  calladas.delete('lenta');
  await recibir(join(casa, 'lenta'));
  // Donde ya se recibió una se da de alta otra.
  await recibir(join(casa, 'nueva'), true);
  // Six commands for eleven calls. The second recibir finds the four folders already noted and
  // asks nothing, and the failed attempt on «lenta» stopped before reaching the program.
  assert.deepEqual(corridos, [
    'vieja sellos.py recibir --ya-recibida --json',
    'nueva sellos.py recibir --json',
    `mudada sellos.py recibir --ya-recibida --estaba-en ${join(casa, 'ya no está')} --json`,
    'otra sellos.py recibir --json',
    'lenta sellos.py recibir --json',
    'nueva sellos.py recibir --ya-recibida --json',
  ]);
});

test('la llave es privada; al entrar a un despacho es la suya, y se reconoce lo que ya estaba sellado', async () => {
  const archivo = join(carpetaPasajera(), 'nueva', 'sellos.json');
  let licencia: string | null = null;
  const crear = () =>
    crearLlaves({
      casaVaremo: () => '/no/se/usa',
      entorno: { VAREMO_SELLOS: archivo },
      configNube: async () => (licencia === null ? null : { licencia }),
    });
  // Two that start together, with neither folder nor file yet, must end up with the same key: with
  // different ones, neither would recognise the other's seals.
  const [deAntes, otra] = await Promise.all([crear().llaves(), crear().llaves()]);
  assert.deepEqual(deAntes, otra);
  assert.match(deAntes[0]!, /^[0-9a-f]{64}$/);
  conPermisos(archivo, 0o600);
  assert.equal(crear().esDeUnDespacho(), false);
  licencia = 'varemo_acceso.secreto';
  const todas = await crear().llaves();
  assert.equal(todas.length, 2);
  // The despacho's key goes first and the earlier one stays behind it, so what was sealed before
  // is still recognised.
  assert.equal(todas[1], deAntes[0]);
  conPermisos(archivo, 0o600);
  assert.doesNotMatch(readFileSync(archivo, 'utf8'), /secreto/);
  // La misma en otra compu del despacho, aunque cambie su acceso.
  licencia = 'varemo_otro.secreto';
  assert.deepEqual(await crear().llaves(), todas);
  // Sin su configuración sigue siendo de un despacho.
  licencia = null;
  // With no configuration to read, both answers have to come from what the file already keeps.
  assert.deepEqual([await crear().llaves(), crear().esDeUnDespacho()], [todas, true]);
  writeFileSync(archivo, '{');
  // A file that can't be read fails instead of giving way to a new key, which would recognise
  // nothing sealed until then.
  await assert.rejects(crear().llaves());
});

test('en Windows se decide con la llave que está en Linux, aunque apenas esté despertando; mientras, lo aprobado se ve aprobado', async () => {
  const [deLinux, deWindows] = [carpetaPasajera(), carpetaPasajera()];
  let desperto = false;
  // Takes a moment to wake up, and until then casaVaremo points to the Windows folder. Whoever
  // doesn't wait for revisar would create the key there.
  const linux = {
    activo: () => true,
    async revisar() {
      await pausa(10);
      desperto = true;
      return true;
    },
  };
  const datos = carpetaPasajera();
  const base = { datos, sistema: { entorno: {} }, linux } as unknown as Base;
  const casaVaremo = () => (desperto ? deLinux : deWindows);
  const nube = { configNube: async () => null, yoEnElDespacho: () => ({ sinNube: true }) };
  const { persona, sellados } = sellos({
    base: { ...base, casaVaremo, casaConocida: () => desperto },
    nube: nube as unknown as Nube,
  });
  mkdirSync(join(datos, '_control'));
  // Neither line carries a valid signature, and the second isn't even JSON. Without keys the first
  // is accepted as written and the second is dropped, hence the 1.
  const deOtra = `{"decide": "aprobar", "que": {}, "sello": "${LLAVE}"}\n{"de": nadie, "sello": "${LLAVE}"}`;
  writeFileSync(join(datos, '_control', 'sellos.jsonl'), deOtra);
  const cuantos = async () => (await sellados(nuevaVuelta(datos, puerta))).length;
  assert.equal(await cuantos(), 1, 'todavía no se puede comprobar');
  // Asking for the persona waits for Linux, so the key is born in its folder. From here on the
  // keys are within reach too, and the same line goes from 1 to 0.
  const { llave } = JSON.parse((await persona()).replace('varemo-persona ', ''));
  const { llaves } = JSON.parse(readFileSync(join(deLinux, 'sellos.json'), 'utf8'));
  assert.deepEqual(llaves, [llave]);
  assert.equal(await cuantos(), 0);
});

test('quien perdió su acceso no firma, tampoco sin internet; con la nube a la mano, su hora vale', async () => {
  const datos = { estado: 'activa', titular: false, persona: 'Ana', persona_id: 'p1', rol: null };
  const hora = Date.parse('2026-10-09T18:00:00Z');
  // What the cloud answers now; sabida is what was known from before. The test moves them
  // separately to tell a refusal from a silence.
  let leida: CuentaLeida = { datos, hora };
  let sabida: CuentaLeida | null = null;
  let deUnDespacho = true;
  const { persona, quienFirma } = crearPersona({
    llaves: async () => [LLAVE],
    esDeUnDespacho: () => deUnDespacho,
    nube: {
      configNube: async () => ({}) as never,
      leerCuenta: async () => leida,
      cuentaParaElReparto: async () => sabida,
      yoEnElDespacho: () => null,
      esperarYo: async () => null,
    },
  });
  // Gives the text of the error, or the presentation already read without its prefix.
  const presentada = async () => {
    const quien = await quienFirma();
    if ('error' in quien) return quien.error;
    return JSON.parse(quien.presentacion.replace('varemo-persona ', ''));
  };
  const ana = await presentada();
  assert.deepEqual([ana.cuenta.nombre, ana.hora_de], ['Ana', 'nube']);
  assert.ok(Math.abs(Date.parse(ana.hora) - hora) < 1000);
  leida = { error: 'Se quitó tu acceso el 9 de octubre.', noValida: true };
  assert.match(await presentada(), /Se quitó tu acceso/);
  leida = { error: 'no hay conexión' };
  sabida = leida;
  // Without connection, an earlier answer that was also an error doesn't identify anyone; it takes
  // a known yo, as below.
  assert.match(await presentada(), /No se pudo comprobar tu cuenta/);
  sabida = { ...leida, yo: { nombre: 'Ana', personaId: 'p1', sinNube: false } as never };
  assert.equal((await presentada()).cuenta.nombre, 'Ana');
  const quien = await quienFirma();
  assert.ok('callada' in quien && quien.callada, 'no contestó');

  // Quitar el archivo de su cuenta no la vuelve una compu sin despacho: nadie firma con el nombre que escriba.
  leida = { sinNube: true };
  assert.match(await presentada(), /entra otra vez con tu invitación/);
  // Persona still answers, but says there is an account and that it isn't known whose, while
  // quienFirma refuses.
  assert.match(await persona(), /"cuenta":null,"con_cuenta":true/);
  deUnDespacho = false;
  assert.equal((await presentada()).cuenta, null);
});

test('la hora de la nube no se mueve con el reloj de la compu, y no se adivina después de dormir', () => {
  // Two clocks: the one the compu shows, which can be changed, and the time elapsed. The hour
  // holds while both advance alike.
  let [compu, corrido] = [5_000_000, 0];
  const hora = crearHora(
    () => compu,
    () => corrido,
  );
  assert.equal(hora.ahora(), null);
  hora.poner(1_000_000);
  [compu, corrido] = [compu + 60_000, 60_000];
  // 1,000,000 plus the 60,000 that both clocks advanced.
  assert.equal(hora.ahora(), 1_060_000);
  // La nube la dice en segundos: la siguiente respuesta no la regresa.
  hora.poner(1_059_000);
  assert.equal(hora.ahora(), 1_060_000);
  // The compu goes back 400 days and the elapsed time doesn't move: they no longer agree, so there
  // is no hour until the cloud gives another.
  compu -= 400 * 86_400_000;
  assert.equal(hora.ahora(), null);
  hora.poner(1_061_000);
  assert.equal(hora.ahora(), 1_061_000);
});

test('un legajo está cerrado si lo cerró una persona, diga lo que diga el avance', async () => {
  const casa = carpetaPasajera();
  const en = (nombre: string) => join(casa, '_control', nombre);
  mkdirSync(en('.'));
  const legajo = (cerrado: string) => ({ rubros: [], papeles: [], legajo: { cerrado } });
  const decir = (ejercicios: object) =>
    writeFileSync(en('avance.json'), JSON.stringify({ ejercicios }));
  const anos = { 2025: {}, 2026: {} };
  writeFileSync(en('alta.json'), JSON.stringify({ empresa: 'Añil', ejercicios: anos }));
  const legajos = crearLegajos(async () => [LLAVE]);
  // 2025 is closed just in the avance. With nothing received yet that is enough, and the date is
  // given without its time.
  decir({ 2025: legajo('2026-03-30T18:00:00.000Z'), 2026: { rubros: [], papeles: [] } });
  // Lo que ya traía vale como está, y al recibirla se sella.
  const cerrados = { 2025: '2026-03-30' };
  assert.deepEqual(await legajos(casa), { cerrados });
  programa('sellos.py', ['recibir'], { cwd: casa });
  // Another date for 2025 and a closing for 2026, both without a seal: neither may change the
  // answer.
  decir({ 2025: legajo('2026-01-01'), 2026: legajo('2027-03-30') });
  assert.deepEqual(await legajos(casa), { cerrados });
  // Igual el cambio que se le hace: el que sólo está escrito no lo abrió nadie.
  const pide = ['cambio', '--que=Caja', '--razon=Faltó', '--ejercicio=2025'];
  // Asking for the change leaves a question, and it is Ana's yes that opens it; that is why it
  // takes two programs to count 1.
  const { pregunta } = programa('legajo.py', pide, { cwd: casa }).dicho;
  const si = ['contestar', `--id=${pregunta}`, '--eleccion=si', '--quien=Ana'];
  assert.equal(programa('preguntas.py', si, { cwd: casa }).falla, null);
  assert.deepEqual(await legajos(casa), { cerrados, conCambio: { 2025: 1 } });
  // In both cases Ana's change is no longer in the avance and stops being counted, while the
  // closing stands on its seal alone.
  for (const [que, dicho] of Object.entries({
    'el que no abrió nadie': { 2025: { legajo: { cambios: [{ id: 'X2', estado: 'abierto' }] } } },
    'el avance se perdió': {},
  })) {
    decir(dicho);
    assert.deepEqual(await legajos(casa), { cerrados }, que);
  }
});
