import assert from 'node:assert/strict';
import test from 'node:test';
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import { armar } from '../../diagnostico/comun/armar.ts';
import { ejemplo } from './ejemplo.ts';
import { deAsistente, deCierre, dePapel, deParte } from './hallar.ts';
import { diagnosticoDe, loQuePaso, minutos } from './palabras.ts';
import {
  alAbrir,
  anotar,
  cabe,
  cambiarAviso,
  conAviso,
  empezar,
  formaDe,
  loMandado,
  mandadasDe,
  paraLaTarjeta,
  porVer,
  VECES,
} from './registro.ts';
import type { AppFailure, RegistroDeFallas } from './registros.ts';

const HOY = Date.UTC(2026, 9, 14, 20);
const DIA = 86_400_000;
const VACIO = formaDe(null);
const cierre = (n: number, ahora = HOY) =>
  deCierre({ inicio: `${n}`, latido: '2026-10-14T10:00:00Z' }, ahora);
const previa = { filas: [] } as never;
const contada = (r: RegistroDeFallas, falla: AppFailure, envio: Envio, ahora = HOY) =>
  conAviso(anotar(r, falla, '', ahora), falla.clave, { origen: 'cierre', previa, envio }, ahora);
const RECIBIDO: Envio = { estado: 'recibido', folio: 'D-7F3A9C' };

test('cada falla se cuenta una vez, hasta el tope del día; lo que no cupo sale al siguiente', () => {
  let r = VACIO;
  for (let n = 0; n < 5; n++) {
    assert.ok(cabe(r, cierre(n), HOY));
    r = anotar(r, cierre(n), '', HOY);
    assert.ok(!cabe(r, cierre(n), HOY));
  }
  assert.ok(!cabe(r, cierre(5), HOY));
  assert.ok(cabe(r, cierre(5), Date.UTC(2026, 9, 15)));
  assert.ok(cabe(r, ejemplo('papel'), HOY), 'el tope es de cada tipo');
  assert.ok(!cabe({ ...VACIO, quitadas: { 'cierre:0': true } }, cierre(0), HOY));

  const luego = anotar({ ...r, porContar: [] }, cierre(9), '', HOY + 8 * DIA);
  assert.deepEqual(
    [Object.keys(luego.vistos), Object.keys(luego.dias)],
    [['cierre:9'], ['2026-10-22']],
  );
});

test('la misma ventana que se cae varias veces en un minuto es una falla; si la mató el sistema, ninguna', () => {
  const caida = (razon: string, ms = 0) => deParte({ razon, salida: 11 }, HOY + ms)?.clave;
  assert.equal(caida('crashed'), caida('crashed', 59_000));
  assert.notEqual(caida('crashed'), caida('crashed', 60_000));
  for (const razon of ['killed', 'clean-exit', 'toString']) assert.equal(caida(razon), undefined);
});

test('de lo que halló el asistente nunca salen sus palabras, y un renglón sin nombre no es nada', () => {
  const que = 'La balanza de Comercial del Añil no abre';
  const falla = deAsistente({ id: 7, que: que.repeat(20), programa: 'leer', renglones: ['x', 3] })!;
  assert.equal(falla.que.length, 300);
  assert.doesNotMatch(JSON.stringify(diagnosticoDe(falla)), /Añil/);
  for (const nada of [null, {}, { id: '' }, []])
    assert.deepEqual([deAsistente(nada), dePapel(nada)], [null, null]);
  const papel = dePapel({ id: 'c1', codigo: 0, papel: 'Bancos' })!;
  assert.equal(diagnosticoDe(papel).falla, 'Un papel no pudo terminar: no terminó.');
  assert.equal(diagnosticoDe(papel).datos!.salida, 0);
  assert.match(loQuePaso(papel).texto, /y regresó a pendiente:/);
  const hecho = dePapel({ id: 'c1', papel: 'Bancos', sigue: true })!;
  assert.match(loQuePaso(hecho).texto, /y sigue como estaba:/);
});

test('el código con que Windows tira la ventana no se toma por una cuenta', () => {
  for (const salida of [3221225477, -1073741819]) {
    const { diagnostico } = armar(diagnosticoDe(deParte({ razon: 'crashed', salida })!));
    assert.equal(diagnostico.datos.salida, '0xc0000005');
  }
});

test('cuándo fue lo último que se supo se lee igual cualquier día', () => {
  const { ultima } = diagnosticoDe(cierre(1)).datos!;
  assert.match(String(ultima), /^el 14 de octubre de 2026 a las? \d+:00 [ap]\. m\.$/);
});

test('la tarjeta dice en qué quedó su diagnóstico, también si cambia después', () => {
  const falla = cierre(1);
  const casos: readonly [Envio, RegExp, readonly unknown[]][] = [
    [RECIBIDO, /Se mandó a Varemo/, ['D-7F3A9C', false, false, false]],
    [
      { estado: 'esperando', porque: 'conexion', error: '' },
      /en cuanto vuelva el internet\.$/,
      [null, true, false, false],
    ],
    [
      { estado: 'esperando', porque: 'nube', error: '' },
      /en cuanto se pueda\.$/,
      [null, true, true, false],
    ],
    [{ estado: 'rechazado', error: 'no' }, /no se pudo mandar/, [null, false, false, true]],
    [{ estado: 'sin_saber', error: 'tardó' }, /no se pudo mandar/, [null, false, false, true]],
  ];
  let r = contada(VACIO, falla, { estado: 'esperando', porque: 'conexion', error: '' });
  for (const [envio, texto, mandado] of casos) {
    r = cambiarAviso(r, falla.clave, { envio });
    assert.match(porVer(r)!.texto, texto);
    const { folio, pendiente, porTope, noSalio } = loMandado(r, falla.clave)!;
    assert.deepEqual([folio, pendiente, porTope, noSalio], mandado);
  }
  assert.equal(porVer(cambiarAviso(r, falla.clave, { visto: true })), null);
  assert.equal(loMandado(r, 'constructor'), null);
});

test('quedan los 20 avisos más nuevos, y los de una versión mientras sirvan para no repetirla', () => {
  const version = ejemplo('no_se_instalo');
  let r = contada(VACIO, version, RECIBIDO, HOY - 80 * DIA);
  for (let n = 0; n < 21; n++) r = contada(r, cierre(n), RECIBIDO, HOY + n);
  assert.equal(Object.keys(r.avisos).length, 21);
  assert.ok(!r.avisos['cierre:0']);
  assert.ok(!cabe(r, version, HOY));
  assert.ok(cabe(contada(r, cierre(30), RECIBIDO, HOY + 11 * DIA), version, HOY + 11 * DIA));
});

test('la tarjeta de una versión que no llegaba se quita cuando llega', () => {
  const r = contada(VACIO, ejemplo('no_se_instalo'), RECIBIDO);
  assert.equal(porVer(alAbrir(r, '0.0.4', HOY))!.titulo, 'No se instaló Varemo 0.0.5');
  assert.equal(porVer(alAbrir(r, '0.0.5', HOY)), null);
  const otra = contada(VACIO, cierre(1), RECIBIDO);
  assert.ok(porVer(alAbrir(otra, '0.0.5', HOY)));
});

test('se cuentan desde la primera vez que se abrió, aunque entonces el reloj estuviera adelantado', () => {
  const desde = (base: number) =>
    Date.parse(alAbrir({ ...VACIO, base: new Date(base).toISOString() }, '0.0.4', HOY).base!);
  assert.deepEqual([HOY - 1, HOY + 400 * 86_400_000].map(desde), [HOY - 1, HOY]);
});

test('«Mientras no estabas» cuenta las del asistente de esa auditoría que nadie ha visto', () => {
  const de = (id: string, trabajo: string | null) => deAsistente({ id, trabajo, que: 'No abre' })!;
  let r = contada(VACIO, de('2', '/a'), RECIBIDO, HOY + 1);
  r = contada(r, de('1', null), { estado: 'rechazado', error: 'no' }, HOY);
  r = contada(r, de('3', '/b'), RECIBIDO, HOY);
  r = contada(r, cierre(1), RECIBIDO, HOY);
  assert.deepEqual(
    mandadasDe(r, '/a').map(({ falla }) => [falla!.clave, falla!.noSalio]),
    [
      ['asistente:1', true],
      ['asistente:2', false],
    ],
  );
  assert.equal(porVer(r)!.clave, 'cierre:1');
});

test('la que cierra a la aplicación cada vez que se junta deja de intentarse', () => {
  let r = anotar(VACIO, cierre(1), '', HOY);
  for (let vez = 0; vez < VECES; vez++) r = empezar(r, 'cierre:1');
  assert.equal(r.porContar.length, 1);
  assert.equal(empezar(r, 'cierre:1').porContar.length, 0);
});

test('cuánto llevaba abierta, en palabras', () => {
  const casos = [
    [-5, '0 min'],
    [59, '59 min'],
    [61, '1 h 1 min'],
    [2879, '47 h 59 min'],
    [2880, '2 días'],
  ] as const;
  for (const [cuantos, dice] of casos) assert.equal(minutos(cuantos * 60_000), dice);
  assert.match(
    paraLaTarjeta('x', contada(VACIO, cierre(1), RECIBIDO).avisos['cierre:1']!).texto,
    /Se mandó/,
  );
});
