/*
 * Runs the panel source of pending items and the handler that answers them, with no real helper
 * program behind either. The first test writes real files in a temporary folder and reads them
 * back through the source, one fresh round at a time. The second replaces account, signer,
 * programs and recorder with fakes driven by mutable variables, so each case sets those variables
 * and then answers. What the handler would have recorded is judged from the JSON it hands to the
 * fake enEsta.
 */
import assert from 'node:assert/strict';
import { appendFileSync, mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import { claveDeLosPendientes } from './clave.ts';
import { crearPendientes } from './crear.ts';

const trabajo = carpetaPasajera();

test('cada respuesta se ve en la siguiente vuelta, aunque su disco no note la hora', async () => {
  const control = join(trabajo, '_control');
  mkdirSync(control);
  const suyo = { id: 'P1', ejercicio: '2026', estado: 'abierta' };
  writeFileSync(join(control, 'pendientes.json'), JSON.stringify({ pendientes: [suyo] }));
  const clave = claveDeLosPendientes(
    async () => null,
    async () => '2026',
  );
  // Each call opens a new round on the same clave, so whatever the source remembers between rounds
  // is put to the test.
  const ver = async () => {
    const dicho = await clave(nuevaVuelta(trabajo, puerta));
    return [dicho, dicho?.abiertas[0]?.contestada?.texto] as const;
  };
  const [antes, nada] = await ver();
  assert.equal(nada, undefined);
  // Sin novedades es el mismo objeto: nada se vuelve a pintar.
  assert.equal((await ver())[0], antes);
  const archivo = join(control, 'respuestas_pendientes.jsonl');
  for (const texto of ['Sí', 'Mejor no']) {
    // The text length becomes the seconds, 02 for “Sí” and 08 for “Mejor no”, so the second answer
    // is also the later one.
    const fecha = `2026-10-09T10:00:0${texto.length}.000Z`;
    appendFileSync(archivo, `${JSON.stringify({ id: 'P1', fecha, texto, quien: 'Ana' })}\n`);
    // Pins the modification time to the same value after both appends, leaving the file size as
    // the only part of the fingerprint that changes.
    utimesSync(archivo, 1000, 1000);
    assert.equal((await ver())[1], texto);
  }
});

test('quien no lo decide no lo acepta por otro: lo que escribe va como información', async () => {
  let cuenta: CuentaLeida | null = null;
  let resuelve = '';
  let activo: boolean | null = true;
  let plantillas: object[] = [];
  let noContesta: { codigo: number; salida: string } | null = null;
  let firma: { persona_id: string } | null = null;
  const pedidos: Record<string, unknown>[] = [];
  const { responderPendiente } = crearPendientes({
    conocida: () => true,
    cuenta: async () => cuenta,
    quienFirma: async () => firma,
    async programa(nombre: string) {
      if (noContesta) return noContesta;
      // With activo at null this yields false, and the fake equipo.py exits with code 1, which
      // stands for not knowing whether several computers share the work.
      const dicho =
        nombre === 'equipo.py' ? activo !== null && { activo } : [{ resuelve, plantillas }];
      return { codigo: dicho ? 0 : 1, salida: JSON.stringify(dicho) };
    },
    async enEsta(_: unknown, _n: string, _a: string[], { entrada }: { entrada: string }) {
      pedidos.push(JSON.parse(entrada));
      return { dicho: { respuesta: {} } };
    },
  } as unknown as Parameters<typeof crearPendientes>[0]);
  const contestar = async (eleccion: 'asi' | 'platicado') => {
    const pedido = {
      trabajo: comoTrabajo(trabajo),
      quien: 'Ana',
      id: 'P1',
      texto: 'No',
      recomendacion: 'Sí',
      vista: null,
    };
    const dicho = await responderPendiente({ ...pedido, eleccion });
    // Gives the first 20 characters of an error, or else the decide flag that was sent. The
    // handler only sends that flag as false, so its absence counts as deciding.
    return 'error' in dicho ? dicho.error.slice(0, 20) : (pedidos.pop()!.decide ?? true);
  };
  const yo = (rol: 'socio' | 'encargado' | null, titular = false) =>
    ({ yo: { rol, titular, sinNube: false, personaId: 'p1' } }) as unknown as CuentaLeida;
  // Columns: account, who resolves it, whether the team is active, then what is expected for “asi”
  // and for “platicado”. A refusal to “asi” pairs with false in the last column: the same person
  // may still write, but only as information.
  const casos = [
    [null, 'socio', null, true, true],
    [yo('socio'), 'socio', true, true, true],
    [yo('encargado'), 'socio', true, 'Lo decide el socio q', false],
    [yo('encargado'), '', true, true, true],
    [yo(null), '', true, 'Lo decide el encarga', false],
    [yo(null), '', false, true, true],
    // Sin saber si la llevan entre varias compus, no se decide.
    [yo(null), '', null, 'Lo decide el encarga', false],
  ] as const;
  for (const [suya, de, enEquipo, asi, platicado] of casos) {
    [cuenta, resuelve, activo] = [suya, de, enEquipo];
    assert.deepEqual([await contestar('asi'), await contestar('platicado')], [asi, platicado]);
  }
  // Otro socio del despacho no decide por el que firma.
  [cuenta, resuelve] = [yo('socio'), 'socio'];
  // The account carries personaId p1, so only the first signer matches it.
  for (const [persona_id, asi] of [
    ['p1', true],
    ['p2', 'Lo decide el socio q'],
  ] as const) {
    firma = { persona_id };
    assert.equal(await contestar('asi'), asi);
  }
  // La plantilla corregida de esta compu la decide quien la usa.
  [cuenta, resuelve, activo, plantillas] = [yo(null), '', true, [{}]];
  assert.equal(await contestar('asi'), true);

  // Sin respuesta no es que ya se haya resuelto.
  for (const [codigo, salida, dice] of [
    [1, 'Esa carpeta no contesta.', 'Esa carpeta no conte'],
    [0, '', 'No se pudo guardar; '],
    [0, '[{"id": "P1", "tit', 'No se pudo guardar; '],
  ] as const) {
    // Replaces the output of every program. The account must still be set here, because with a
    // null one the handler never asks pendientes.py.
    noContesta = { codigo, salida };
    assert.equal(await contestar('platicado'), dice);
  }
});
