import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import type { CuentaLeida } from '../comun/registros.ts';
import { esAuxiliar } from '../comun/yo.ts';
import { crearQuien, socioQueFirma } from './quien.ts';

const raiz = carpetaPasajera();
let carpetas = 0;

const con = (rol: string): CuentaLeida => ({ datos: { estado: 'activa', rol } });
const SIN_RED: CuentaLeida = { error: 'No se pudo leer la cuenta' };
const SIN_ACCESO: CuentaLeida = { error: 'Se quitó', noValida: true, sinAcceso: true };
const respiro = () => new Promise(seguir => setImmediate(seguir));

/** Una nube que contesta cuando la prueba quiere. */
function armar(datos = join(raiz, String(++carpetas))) {
  const esperan: ((r: CuentaLeida) => void)[] = [];
  let hora = 0;
  const quien = crearQuien({
    datos,
    configNube: async () => ({ url: '', licencia: '', compu: null }),
    leerCuenta: () => new Promise(contestar => esperan.push(contestar)),
    ahora: () => hora,
    paciencia: 20,
  });
  return {
    datos,
    quien,
    esperan,
    pasan: (minutos: number) => {
      hora += minutos * 60_000;
    },
    async contesta(cual: number, r: CuentaLeida) {
      esperan[cual]!(r);
      await respiro();
    },
  };
}

test('se pregunta una vez cada cinco minutos y nadie espera', async () => {
  const { quien, esperan, pasan, contesta } = armar();
  assert.equal(quien.yoEnElDespacho(), null);
  assert.equal(quien.yoEnElDespacho(), null);
  await respiro();
  assert.equal(esperan.length, 1);
  await contesta(0, con('socio'));
  pasan(5);
  assert.equal(quien.yoEnElDespacho()?.rol, 'socio');
  await respiro();
  assert.equal(esperan.length, 1);
  pasan(1);
  assert.equal(quien.yoEnElDespacho()?.rol, 'socio');
  await respiro();
  assert.equal(esperan.length, 2);
  await contesta(1, SIN_ACCESO);
  assert.equal(quien.yoEnElDespacho(), null);
});

test('sin internet vale el papel de la última vez, menos si se quitó el acceso o es otro despacho', async () => {
  const antes = armar();
  antes.quien.yoEnElDespacho();
  await respiro();
  await antes.contesta(0, con('encargado'));
  for (const [r, rol] of [
    [SIN_RED, 'encargado'],
    [SIN_ACCESO, undefined],
    [SIN_RED, undefined],
  ] as const) {
    const { quien, contesta } = armar(antes.datos);
    const yo = quien.esperarYo();
    await respiro();
    await contesta(0, r);
    assert.equal((await yo)?.rol, rol);
  }
  antes.quien.olvidarCuenta();
  const nuevo = antes.quien.esperarYo();
  await respiro();
  await antes.contesta(1, SIN_RED);
  assert.equal(await nuevo, null);
});

test('leído que se quitó el acceso, esa compu olvida quién era, aunque luego se quede sin internet', async () => {
  const { datos, quien, contesta } = armar();
  const dichos: boolean[] = [];
  quien.alCambiarAcceso(({ noValida }) => dichos.push(noValida === true));
  quien.yoEnElDespacho();
  await respiro();
  await contesta(0, con('socio'));
  const hoja = quien.leerCuenta();
  await respiro();
  await contesta(1, SIN_ACCESO);
  await hoja;
  const sinRed = quien.leerCuenta();
  await respiro();
  await contesta(2, SIN_RED);
  await sinRed;
  assert.deepEqual([quien.yoEnElDespacho(), quien.ultimoYo()], [null, null]);
  assert.equal((await quien.cuentaParaElReparto())?.yo, undefined);
  assert.equal(armar(datos).quien.ultimoYo(), null);
  // Se dice una vez, y otra si se lo regresan.
  const deRegreso = quien.leerCuenta();
  await respiro();
  await contesta(3, con('socio'));
  await deRegreso;
  assert.deepEqual(dichos, [true, false]);
});

test('sin internet, quien hace papeles sigue sin poder autorizarlos', async () => {
  const auxiliar = { datos: { estado: 'activa', titular: false, rol: null } };
  const antes = armar();
  antes.quien.yoEnElDespacho();
  await respiro();
  await antes.contesta(0, auxiliar);
  const { quien, contesta } = armar(antes.datos);
  const cuenta = quien.cuentaParaElReparto();
  await respiro();
  await contesta(0, SIN_RED);
  assert.equal(esAuxiliar(await cuenta), true);
  // También si lo último que se leyó fue la hoja de la cuenta, sin conexión.
  const hoja = quien.leerCuenta();
  await respiro();
  await contesta(1, SIN_RED);
  await hoja;
  assert.equal(esAuxiliar(await quien.cuentaParaElReparto()), true);
});

test('con la nube callada, a quien ya se conoce no se le hace esperar su respuesta', async () => {
  const antes = armar();
  antes.quien.yoEnElDespacho();
  await respiro();
  await antes.contesta(0, con('encargado'));
  const { quien, esperan, contesta } = armar(antes.datos);
  assert.equal(quien.yoEnElDespacho()?.rol, 'encargado');
  assert.equal((await quien.esperarYo())?.rol, 'encargado');
  assert.equal((await quien.cuentaParaElReparto())?.yo?.rol, 'encargado');
  // Lo que contesta al fin es lo que vale, y no se le preguntó de más.
  assert.equal(esperan.length, 2);
  for (const cual of [0, 1]) await contesta(cual, con('socio'));
  assert.equal((await quien.esperarYo())?.rol, 'socio');
  assert.equal((await quien.cuentaParaElReparto())?.datos?.rol, 'socio');
});

test('a quien le dan un papel mientras trabaja le vale sin abrir su cuenta', async () => {
  const { quien, contesta, pasan } = armar();
  let cambios = 0;
  quien.alCambiarAcceso(() => cambios++);
  const antes = quien.cuentaParaElReparto();
  await respiro();
  await contesta(0, { datos: { estado: 'activa', titular: false, rol: null } });
  assert.equal(esAuxiliar(await antes), true);
  quien.yoEnElDespacho();
  await respiro();
  await contesta(1, { datos: { estado: 'activa', titular: false, rol: 'encargado' } });
  assert.equal(esAuxiliar(await quien.cuentaParaElReparto()), false);
  // Y el que vea en su cuenta es el que tiene en el panel, sin esperar a la siguiente vuelta.
  const hoja = quien.leerCuenta();
  await respiro();
  await contesta(2, con('socio'));
  await hoja;
  assert.equal(quien.yoEnElDespacho()?.rol, 'socio');
  // Sin internet, lo que el despacho ya decidió no se vuelve como si no lo hubiera decidido.
  const sinRed = quien.leerCuenta();
  await respiro();
  await contesta(3, SIN_RED);
  assert.deepEqual([await sinRed, quien.ultimaCuenta()], [SIN_RED, con('socio')]);
  // Lo que cambia sin que nadie abra su cuenta se le dice a la página, una vez.
  assert.equal(cambios, 1);
  const apagada = { estado: 'activa', rol: 'socio', copia_socio: false };
  const responde = { ...apagada, responsables: { final: { estado: 'por_aceptar' } } };
  for (const [vez, datos] of [apagada, apagada, responde].entries()) {
    pasan(6);
    quien.yoEnElDespacho();
    await respiro();
    await contesta(4 + vez, { datos });
  }
  assert.equal(cambios, 3);
});

test('una respuesta que llega tarde no pisa a una más nueva', async () => {
  const { quien, esperan, contesta } = armar();
  quien.yoEnElDespacho();
  const vieja = quien.leerCuenta();
  const nueva = quien.leerCuenta();
  await respiro();
  await contesta(2, con('socio'));
  await contesta(1, con('encargado'));
  await contesta(0, con('encargado'));
  assert.deepEqual([await vieja, await nueva], [con('socio'), con('socio')]);
  assert.deepEqual(quien.ultimaCuenta(), con('socio'));
  assert.equal(quien.yoEnElDespacho()?.rol, 'socio');

  // Le cambiaron el papel mientras la nube contestaba: lo que venía en camino se pregunta otra vez.
  const enCamino = quien.leerCuenta();
  await respiro();
  quien.olvidarYo();
  await contesta(3, con('socio'));
  assert.equal(esperan.length, 5);
  await contesta(4, con('encargado'));
  assert.deepEqual(await enCamino, con('encargado'));
});

test('las copias se siguen viendo con la nube caída', () => {
  const { datos, quien } = armar();
  quien.recordarVeCopias({ veVistas: true }, con('socio'));
  const caida = { error: 'no se pudo' };
  armar(datos).quien.recordarVeCopias(caida, SIN_RED);
  assert.deepEqual(caida, { error: 'no se pudo', veVistas: true });
  armar(datos).quien.recordarVeCopias({ error: 'x', sinAcceso: true }, SIN_ACCESO);
  const despues = { error: 'no se pudo' };
  armar(datos).quien.recordarVeCopias(despues, SIN_RED);
  assert.deepEqual(despues, { error: 'no se pudo', veVistas: false });
});

test('quién firma cada año', () => {
  const alta = {
    ejercicios: {
      2026: { socio_firma: { persona_id: 'p1', nombre: '' } },
      2025: { socio_firma: {} },
    },
  };
  assert.deepEqual(socioQueFirma(alta, '2026'), { persona_id: 'p1', nombre: null });
  assert.equal(socioQueFirma(alta, '2025'), null);
  assert.equal(socioQueFirma(null, '2026'), null);
});
