import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import { confirmarPausa, estadosAntivirus, pausaAntivirus } from '../comun/pausa.ts';
import { compuDePrueba } from './de-prueba.ts';
import { crearPausa } from './pausa.ts';
import { compu as tema } from './tema.ts';

const PRENDIDO = 0x41000;
const APAGADO = 0x40000;
const MINUTO = 60_000;
const HORA = 60 * MINUTO;
const AHORA = Date.parse('2026-10-04T15:00:00Z');
const hace = (horas: number) => new Date(AHORA - horas * HORA).toISOString();
const si = (nombre: string) => ({ nombre, prendido: true });
const no = (nombre: string) => ({ nombre, prendido: false });

test('sólo está en pausa el que estaba prendido hace poco y dejó a la compu sin nadie', () => {
  const casos: [ReturnType<typeof si>[], string | null, string | null][] = [
    [[no('ESET')], null, 'ESET'],
    [[no('ESET'), si('ESET')], null, null],
    [[no('ESET'), si('Norton')], null, null],
    [[no('ESET'), si('Windows Defender')], null, 'ESET'],
    [[no('Windows Defender')], null, null],
    // Bitdefender no es el de Windows.
    [[no('Bitdefender Antivirus'), no('Windows Defender')], null, 'Bitdefender Antivirus'],
    [[no('ESET'), si('Bitdefender Antivirus')], null, null],
    [[no('Viejo')], null, null],
    // Ya se sabía en pausa: pasar un día abierta no lo prende.
    [[no('ESET'), no('Viejo')], 'Viejo', 'Viejo'],
  ];
  for (const [estados, enPausa, esperado] of casos) {
    const vistos = {
      ESET: hace(23),
      Viejo: hace(25),
      'Windows Defender': hace(1),
      'Bitdefender Antivirus': hace(1),
    };
    assert.equal(pausaAntivirus(estados, vistos, AHORA, enPausa).enPausa, esperado);
  }
  assert.equal(estadosAntivirus('Acceso denegado'), null);
  const desde = AHORA - MINUTO;
  assert.equal(
    confirmarPausa('ESET', null, { nombre: 'ESET', desde }, AHORA).otraVez,
    MINUTO,
    'una mirada antes de tiempo no la confirma',
  );
});

test('se confirma en una segunda mirada, se avisa una vez y se quita al volver a prenderlo', async () => {
  const compu = compuDePrueba('win32');
  const paso: string[] = [];
  const citas: [ms: number, tarea: () => void][] = [];
  let ahora = AHORA;
  const { mirar, enPausa } = crearPausa({
    ...compu,
    foto: false,
    anotar: texto => void paso.push(texto),
    decir: cual => void paso.push(`página: ${cual}`),
    notificar: ({ titulo }) => void paso.push(titulo),
    ahora: () => ahora,
    despues(ms, tarea) {
      citas.push([ms, tarea]);
      return () => {};
    },
  });
  const miraCon = (estado: number) => {
    compu.windowsDice([{ nombre: 'ESET', estado }]);
    return mirar();
  };
  await miraCon(PRENDIDO);
  assert.equal(await miraCon(APAGADO), null);
  // La que la iba a confirmar no pudo mirar: hay otra.
  compu.windowsHace('exit 1');
  ahora += 2 * MINUTO + 2000;
  assert.equal(await mirar(), null);
  assert.deepEqual(
    citas.map(([ms]) => ms),
    [2 * MINUTO + 2000, 2 * MINUTO + 2000],
  );
  ahora += 2 * MINUTO + 2000;
  assert.equal(await miraCon(APAGADO), 'ESET');
  assert.deepEqual(paso.splice(0), [
    'antivirus: sigue en pausa',
    'página: ESET',
    'Tu antivirus sigue en pausa',
  ]);
  // Si Windows no contesta, nada cambia; y pasado un día sigue en pausa.
  compu.windowsHace('exit 1');
  assert.equal(await mirar(), 'ESET');
  ahora += 30 * HORA;
  assert.equal(await miraCon(APAGADO), 'ESET');
  assert.deepEqual(paso, []);
  assert.equal(await miraCon(PRENDIDO), null);
  assert.deepEqual([enPausa(), paso], [null, ['antivirus: ya está prendido', 'página: null']]);
});

test('quien no ha cerrado Varemo en días también sabe que su antivirus se quedó en pausa', async t => {
  const windows = compuDePrueba('win32');
  const avisos: string[] = [];
  const base = {
    ...windows,
    estado: crearEstado(),
    foto: false,
    anotar() {},
    notificar: ({ titulo }: { titulo: string }) => void avisos.push(titulo),
  };
  t.mock.timers.enable({ apis: ['Date'], now: AHORA });
  const { da, revisarPausaAntivirus } = tema({ base, fila: {} } as never);
  windows.windowsDice([{ nombre: 'ESET', estado: PRENDIDO }]);
  for (const [, mirar] of da.ritmo.alAbrir) await mirar();
  for (let dia = 0; dia < 3; dia++) {
    t.mock.timers.tick(24 * HORA);
    for (const [, mirar] of da.ritmo.cada) await mirar();
  }
  windows.windowsDice([{ nombre: 'ESET', estado: APAGADO }]);
  await revisarPausaAntivirus();
  t.mock.timers.tick(3 * MINUTO);
  assert.equal(await revisarPausaAntivirus(), 'ESET');
  assert.deepEqual(avisos, ['Tu antivirus sigue en pausa']);
});
