import assert from 'node:assert/strict';
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { after, test } from 'node:test';
import { juntar } from '../../../../suplentes/nube/despacho/tiempo.ts';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { leerConfig, partes } from '../../../cimientos/nube/principal/config.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearTiempoAhorrado } from './crear.ts';

const HORA = 3_600_000;
const casa = carpetaPasajera();
const nube = await abrirNube(join(casa, 'nube'));
after(() => nube.cerrar());

/** Una auditoría con dos papeles aprobados de tres, y corridas de esas horas. */
function auditoria(nombre: string, mas: Alta = {}, horas = [2, 49, -1]) {
  const trabajo = join(casa, nombre);
  const dejar = (ruta: string, dato: unknown) => {
    const completa = join(trabajo, '_control', ruta);
    mkdirSync(dirname(completa), { recursive: true });
    writeFileSync(completa, typeof dato === 'string' ? dato : JSON.stringify(dato));
  };
  const alta: Alta = { empresa: nombre, ejercicios: { 2026: {} }, ...mas };
  const papeles = ['revisado', 'revisado', 'listo'].map(estado => ({ estado }));
  dejar('avance.json', { ejercicios: { 2026: { rubros: [], papeles } } });
  dejar('tiempo.json', { 2026: { papeles: { x: 9 }, medidos: 5, segundos: 3e8 } });
  for (const [n, dura] of horas.entries()) {
    // La compu durmió una más mientras tanto.
    const [inicio, fin] = [0, (dura + 1) * HORA].map(ms => new Date(ms).toISOString());
    dejar(`corridas/${n}/estado.json`, { ejercicio: 2026, inicio, fin, durmio: 60 });
  }
  dejar('corridas/a-medias/estado.json', '{');
  return { trabajo, alta, dejar };
}

const norte = auditoria('Norte');
const deEjemplo = auditoria('Ejemplo', { ejemplo: true, prueba: true });
const dePrueba = auditoria('Prueba', { prueba: true });
const todas = [norte, deEjemplo, dePrueba];
let config: CloudConfig | null = null;
let gasto = '{"ejercicio":"2026","pct_semana":38.5,"veces":10,"puntos":385}';
let quitada: string | null = null;
const abrir = () =>
  crearTiempoAhorrado({
    conocida: (cual): cual is string => cual !== quitada,
    datos: casa,
    puerta,
    configNube: async () => config,
    programa: async () => ({ codigo: 0, salida: gasto }),
    registro: {
      leerAlta: async (cual: string) => todas.find(una => una.trabajo === cual)?.alta ?? null,
      auditoriasDeLaCompu: async () => todas,
    } as never,
  });
const { mandarTiempo, respuestas } = abrir();

test('sin nube, el informe es de las auditorías de esta compu, sin la empresa de prueba, y las horas se guardan en ella', async () => {
  const vista = await respuestas.tiempo();
  assert.deepEqual(vista.cifras?.[0], ['Papeles revisados', '4 de 6']);
  assert.deepEqual(vista.cifras?.[2], ['Trabajo del asistente', '4 h']);
  assert.equal(vista.horas, null);
  for (const no of [0, 20_001, Number.NaN])
    assert.match((await respuestas.horasPorAuditoria(no)).error!, /^Escribe cuántas horas/);
  assert.equal((await respuestas.horasPorAuditoria(20_000)).horas, 20_000);
  assert.equal((await respuestas.tiempo()).horas, 20_000);
  assert.equal(await mandarTiempo(norte.trabajo), false);
});

test('a la nube va lo de cada auditoría de verdad, sin su nombre; lo que no se pudo leer no va en cero', async () => {
  config = await leerConfig(nube.config);
  assert.equal(await mandarTiempo(deEjemplo.trabajo), false);
  assert.equal(await mandarTiempo(dePrueba.trabajo), false);
  assert.equal(await mandarTiempo(norte.trabajo), true);
  const recibido = () => Object.values(nube.datos.despacho.tiempos);
  const suyo = {
    papeles: 3,
    revisados: 2,
    medidos: 2,
    segundos_revision: 1e8,
    segundos_agente: 7200,
  };
  assert.deepEqual(
    recibido().map(({ ultimo }) => ultimo),
    [{ ...suyo, pct_semana: 38.5 }],
  );
  assert.doesNotMatch(JSON.stringify(recibido()), /norte/i);
  // Lo que se aprueba sin internet llega después, aunque la aplicación se haya cerrado.
  nube.falla = 'sin-internet';
  assert.equal(await mandarTiempo(norte.trabajo), false);
  nube.falla = 'bien';
  nube.datos.despacho.tiempos = {};
  for (let vez = 0; vez < 2; vez++) {
    await abrir().mandarLoQueFalta();
    assert.equal(recibido().length, 1 - vez, 'una sola vez');
    nube.datos.despacho.tiempos = {};
  }
  // Con dos años abiertos, que llegue lo de uno no da por mandado lo del otro.
  norte.alta.ejercicios = { 2025: {}, 2026: {} };
  const aprobarEn = (ano: string) => enElAno(norte.trabajo, ano, () => mandarTiempo(norte.trabajo));
  nube.falla = 'sin-internet';
  await aprobarEn('2025');
  nube.falla = 'bien';
  await aprobarEn('2026');
  await abrir().mandarLoQueFalta();
  assert.deepEqual(
    recibido()
      .map(({ ejercicio }) => ejercicio)
      .sort(),
    ['2025', '2026'],
  );
  norte.alta.ejercicios = { 2026: {} };
  nube.datos.despacho.tiempos = {};
  // De otro año no es su gasto.
  gasto = gasto.replace('2026', '2025');
  // Un registro que ya no está se sigue de como estaba antes de su último cambio.
  const avance = (...donde: string[]) => join(norte.trabajo, '_control', ...donde, 'avance.json');
  mkdirSync(dirname(avance('anteriores')));
  renameSync(avance(), avance('anteriores'));
  await mandarTiempo(norte.trabajo);
  // Una corrida que está y no se deja leer.
  norte.dejar('corridas/callada/estado.json/x', '');
  await assert.rejects(mandarTiempo(norte.trabajo));
  rmSync(join(norte.trabajo, '_control/corridas/callada'), { recursive: true });
  norte.dejar('tiempo.json', '{"2026": {');
  await assert.rejects(mandarTiempo(norte.trabajo));
  assert.deepEqual(
    recibido().map(({ ultimo }) => ultimo),
    [suyo],
  );
});

test('lo que faltaba de mandar de una auditoría llega aunque cambie de carpeta, y no si se quitó de la lista', async () => {
  const suya = auditoria('Sur');
  todas.push(suya);
  nube.datos.despacho.tiempos = {};
  nube.falla = 'sin-internet';
  const enSuAno = () => mandarTiempo(suya.trabajo);
  await enElAno(suya.trabajo, '2026', enSuAno);
  nube.falla = 'bien';
  const deAntes = suya.trabajo;
  suya.trabajo = join(casa, 'Otro disco');
  renameSync(deAntes, suya.trabajo);
  const despues = abrir();
  await despues.mudar(deAntes, suya.trabajo);
  // Esta compu pudo cambiar de despacho.
  quitada = suya.trabajo;
  await despues.mandarLoQueFalta();
  assert.deepEqual(nube.datos.despacho.tiempos, {});
  quitada = null;
  await despues.mandarLoQueFalta();
  assert.equal(Object.keys(nube.datos.despacho.tiempos).length, 1);
});

test('el nombre de una empresa que ya cerró todos sus años también llega a la nube', async () => {
  const cerrada = auditoria('Oriente', { ejercicios: { 2025: {}, 2026: {} } });
  const legajo = { cerrado: '2027-03-30T18:00:00.000Z' };
  cerrada.dejar('avance.json', { ejercicios: { 2025: { legajo }, 2026: { legajo } } });
  todas.push(cerrada);
  nube.datos.despacho.tiempos = {};
  assert.equal(await mandarTiempo(cerrada.trabajo), true);
  const [suyo, ...mas] = Object.values(nube.datos.despacho.tiempos);
  assert.deepEqual([suyo?.ejercicio, mas], ['2026', []]);
});

test('la auditoría que regresó de su respaldo en otra compu no cuenta dos veces lo que la de antes ya mandó', async () => {
  const suya = auditoria('Poniente', {}, [2]);
  const midio = (segundos: number) =>
    suya.dejar('tiempo.json', { 2026: { papeles: {}, medidos: 2, segundos } });
  todas.push(suya);
  gasto = '{"ejercicio":"2026","pct_semana":38.5}';
  nube.datos.despacho.tiempos = {};
  const enTodas = () => {
    const dichos = Object.values(nube.datos.despacho.tiempos).map(({ ultimo }) => ultimo);
    return [dichos.length, juntar(dichos)] as const;
  };
  const lleva = { papeles: 3, revisados: 2, medidos: 2, segundos_agente: 7200, pct_semana: 38.5 };
  const dice = (compus: number, segundos: number) =>
    assert.deepEqual(enTodas(), [compus, { ...lleva, segundos_revision: segundos }]);
  midio(3600);
  await mandarTiempo(suya.trabajo);
  dice(1, 3600);
  const [laDeAntes, laNueva] = [config!, { ...config!, compu: 'la nueva' }];
  config = laNueva;
  for (const segundos of [3600, 5400, 6000]) {
    midio(segundos);
    await mandarTiempo(suya.trabajo);
    dice(2, segundos);
  }
  // De vuelta en la de antes, lo que se hizo en cada una sigue contando una vez.
  config = laDeAntes;
  for (const segundos of [6000, 7000]) {
    midio(segundos);
    await mandarTiempo(suya.trabajo);
    dice(2, segundos);
  }
  // De un respaldo de antes, que no decía cuánto mandó cada una (`regresar.py`).
  config = { ...laDeAntes, compu: 'otra más' };
  suya.dejar('tiempo_mandado_2026.json', '{"ya_conto":true}');
  for (const segundos of [7000, 7600]) {
    midio(segundos);
    await mandarTiempo(suya.trabajo);
    dice(3, segundos);
  }
  // En la nube de otro despacho no hay nada de ella.
  const [acceso] = partes(laNueva.licencia);
  config = { ...laNueva, licencia: `${acceso}.otra-llave` };
  nube.datos.despacho.tiempos = {};
  await mandarTiempo(suya.trabajo);
  dice(1, 7600);
  config = laDeAntes;
});
