// Una compu que se queda sola de noche, con una versión nueva ya bajada.
import assert from 'node:assert/strict';
import { mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { type TestContext, test } from 'node:test';
import { crearActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { type LoQueTrabaja, quienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Fijada } from '../comun/fijada.ts';
import { estadoDe } from '../comun/revisada.ts';
import { Actualizador } from './actualizador.ts';
import { UpdaterDePrueba } from './de-prueba.ts';
import { crearReinicio } from './reinicio.ts';

const ACTUAL = '0.0.14';
const NUEVA = '0.0.15';
const VISITA: Fijada = {
  version: NUEVA,
  visitas: [{ auditoria: 'Añil', ejercicio: '2026', visita: 'final', cierra: '' }],
};

const aLas = (dia: number, hora: number, minuto = 0) =>
  new Date(2026, 10, dia, hora, minuto).getTime();

/** `datos`: los de una aplicación que se cerró; así es la misma compu, que se abre otra vez. */
function abrir(t: TestContext, datos = carpetaPasajera()) {
  const estado = crearEstado();
  const updater = new UpdaterDePrueba();
  const actualizador = new Actualizador({ updater });
  actualizador.iniciar();
  updater.emit('bajada', { version: NUEVA });
  const actualizacion = crearActualizacion(datos);
  const compu = {
    datos,
    estado,
    updater,
    actualizacion,
    trabaja: {} as LoQueTrabaja,
    /** Nadie la toca desde hace tantos segundos. */
    sinUso: 3600,
    /** Quedó un texto sin mandar. */
    escrito: false as boolean | null,
    fijada: null as Fijada | null,
    fallas: 0,
  };
  const reinicio = crearReinicio({
    actual: ACTUAL,
    foto: false,
    estado,
    actualizador,
    actualizacion,
    revisada: () => estadoDe(ACTUAL, { ultima: NUEVA }),
    versionFijada: () => compu.fijada,
    trabajo: async () => quienTrabaja(compu.trabaja),
    segundosSinUso: async () => compu.sinUso,
    hayAlgoEscrito: async () => compu.escrito,
    escribirCompu: async () => {},
    avisarVersion: async () => {},
    vistaQueSeVe: async () => 'asistente',
    revisarFalla: async () => compu.fallas++,
    anotar: () => {},
    ahora: () => new Date(),
  });
  return {
    ...reinicio,
    compu,
    seReinicio: () => updater.pedido.length > 0,
    /** Pasa el tiempo, con su vigilancia de cada 10 segundos. */
    async pasan(segundos: number): Promise<void> {
      for (let van = 0; van < segundos; van += 10) {
        await reinicio.vigilarActualizacion();
        t.mock.timers.tick(10_000);
        // Lo que el reloj echó a andar.
        for (let i = 0; i < 20; i++) await null;
      }
    },
  };
}

const alReloj = (t: TestContext, now: number) =>
  t.mock.timers.enable({ apis: ['Date', 'setTimeout'], now });

test('de noche espera a la bajada del SAT, y si la versión no llegó no lo intenta otra vez', async t => {
  alReloj(t, aLas(9, 2, 59));
  const { compu, pasan, seReinicio, hasta, filaRetenida } = abrir(t);
  compu.trabaja = { sat: true };
  await pasan(50);
  assert.equal(filaRetenida(), false);
  await pasan(3600);
  assert.deepEqual([filaRetenida(), hasta(), seReinicio()], [true, null, false]);
  compu.trabaja = {};
  await pasan(10);
  assert.notEqual(hasta(), null);
  await pasan(20);
  assert.deepEqual([seReinicio(), compu.estado.motivoSalida], [true, 'actualizacion']);

  // El instalador falló y abrió la de antes; nadie ha tocado la compu.
  const otra = abrir(t, compu.datos);
  assert.deepEqual(otra.reanudar(), { vista: 'asistente', motivo: 'noche' });
  assert.equal(otra.reanudar(), null);
  await otra.pasan(3600);
  assert.deepEqual([otra.seReinicio(), otra.filaRetenida()], [false, false]);
  t.mock.timers.setTime(aLas(10, 3));
  await otra.pasan(40);
  assert.equal(otra.seReinicio(), true);
});

test('si no se puede anotar que ya se intentó, no se reinicia solo: lo haría toda la noche', async t => {
  alReloj(t, aLas(9, 3));
  const { compu, pasan, seReinicio, reiniciarParaActualizar, filaRetenida } = abrir(t);
  // Con una carpeta en su lugar no se escribe.
  mkdirSync(join(compu.datos, 'actualizacion.json'));
  await pasan(600);
  assert.deepEqual([seReinicio(), filaRetenida(), compu.estado.saliendo], [false, false, false]);
  assert.equal(compu.actualizacion.leer().intento, null);
  assert.equal(await reiniciarParaActualizar('ahora'), true);
});

test('una visita que empieza detiene la cuenta, y nadie se la salta', async t => {
  alReloj(t, aLas(9, 3, 30));
  const { compu, pasan, seReinicio, hasta, reiniciarParaActualizar, filaRetenida } = abrir(t);
  await pasan(10);
  assert.notEqual(hasta(), null);
  compu.fijada = VISITA;
  await pasan(600);
  assert.deepEqual([hasta(), filaRetenida(), seReinicio()], [null, false, false]);
  assert.equal(await reiniciarParaActualizar('ahora'), false);
  assert.equal(seReinicio(), false);
});

test('con la persona ahí no se reinicia, salvo que lo haya pedido al terminar', async t => {
  alReloj(t, aLas(9, 3, 30));
  const { compu, pasan, seReinicio, hasta, esperar } = abrir(t);
  compu.sinUso = 599;
  await pasan(60);
  assert.equal(hasta(), null);
  compu.sinUso = 600;
  await pasan(10);
  // «Esperar», aunque la cuenta acabe de llegar a cero: hasta la siguiente noche.
  t.mock.timers.tick(10_000);
  esperar();
  await pasan(600);
  assert.deepEqual([hasta(), seReinicio()], [null, false]);

  compu.sinUso = 0;
  compu.trabaja = { corridas: [{ papel: 'Bancos' }] };
  compu.actualizacion.guardar({ alTerminar: { version: NUEVA } });
  await pasan(600);
  compu.trabaja = {};
  await pasan(10);
  // Algo empezó durante la cuenta: se espera a que también acabe.
  compu.trabaja = { asistente: true };
  await pasan(600);
  assert.deepEqual([hasta(), seReinicio()], [null, false]);
  compu.trabaja = {};
  await pasan(30);
  assert.equal(seReinicio(), true);
});

test('ni lo que se quedó a medio escribir ni a quien despierta la compu los corta un reinicio', async t => {
  alReloj(t, aLas(9, 3, 30));
  const { compu, pasan, seReinicio, hasta, filaRetenida, vigilarActualizacion } = abrir(t);
  // Si la página no contesta, puede haberlo.
  for (const escrito of [true, null]) {
    compu.escrito = escrito;
    await pasan(600);
    assert.deepEqual([hasta(), filaRetenida()], [null, false]);
  }
  compu.escrito = false;
  await pasan(10);
  assert.notEqual(hasta(), null);
  // Lo que se empieza a escribir en los últimos segundos de la cuenta.
  await vigilarActualizacion();
  compu.escrito = true;
  t.mock.timers.tick(10_000);
  await pasan(10);
  assert.deepEqual([hasta(), seReinicio()], [null, false]);
  compu.escrito = false;
  await pasan(10);
  assert.notEqual(hasta(), null);
  // Se durmió a media cuenta, y en la mañana la abren.
  t.mock.timers.setTime(aLas(9, 9));
  compu.sinUso = 0;
  await pasan(60);
  assert.deepEqual([hasta(), seReinicio()], [null, false]);
});

test('a quien pidió actualizar al terminar no le empieza otro papel mientras escribe', async t => {
  alReloj(t, aLas(9, 12));
  const { compu, pasan, seReinicio, hasta, filaRetenida } = abrir(t);
  Object.assign(compu, { sinUso: 0, escrito: true, trabaja: { corridas: [{ papel: 'Bancos' }] } });
  compu.actualizacion.guardar({ alTerminar: { version: NUEVA } });
  await pasan(1200);
  assert.equal(filaRetenida(), true);
  compu.trabaja = {};
  await pasan(300);
  assert.deepEqual([filaRetenida(), hasta()], [true, null]);
  // Un texto que se quedó ahí no detiene a los papeles toda la noche, tampoco a los que siguen.
  await pasan(600);
  assert.equal(filaRetenida(), false);
  compu.trabaja = { corridas: [{ papel: 'Clientes' }] };
  await pasan(60);
  assert.equal(filaRetenida(), false);
  compu.escrito = false;
  await pasan(60);
  assert.equal(filaRetenida(), true);
  compu.trabaja = {};
  await pasan(30);
  assert.equal(seReinicio(), true);
});

test('si el actualizador no puede, la aplicación sigue como estaba y se cuenta', async t => {
  alReloj(t, aLas(9, 12));
  const { compu, reiniciarParaActualizar, anotarAlSalir, reanudar, noAbrio } = abrir(t);
  const falla = () =>
    compu.updater.emit('error', Object.assign(new Error('No abre'), { code: 'ERR_INSTALADOR' }));
  assert.equal(await reiniciarParaActualizar('ahora'), true);
  falla();
  // También cuando lo dice en el momento.
  compu.updater.instalar = falla;
  assert.equal(await reiniciarParaActualizar('ahora'), false);
  const { saliendo, motivoSalida } = compu.estado;
  assert.deepEqual([saliendo, motivoSalida, compu.fallas, reanudar()], [false, null, 2, null]);
  const { cuando: _, ...intento } = compu.actualizacion.leer().intento as Record<string, unknown>;
  assert.deepEqual(intento, {
    de: ACTUAL,
    a: NUEVA,
    por: 'ahora',
    no_se_pudo: true,
    codigo: 'ERR_INSTALADOR',
    mensaje: 'No abre',
  });
  // Al salir después, se intenta otra vez.
  anotarAlSalir();
  const elIntento = () => compu.actualizacion.leer().intento as Record<string, unknown>;
  assert.deepEqual([elIntento().por, elIntento().no_se_pudo], ['al_salir', undefined]);
  // Se instaló, pero no llegó a abrir y se regresó a ésta.
  noAbrio('0.0.1', 'otra');
  noAbrio(NUEVA, 'acabó con 1');
  assert.deepEqual([elIntento().por, elIntento().mensaje], ['al_salir', 'acabó con 1']);
});
