import assert from 'node:assert/strict';
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from './archivos.ts';
import { type Cierre, type Cierres, MOTIVOS, paraVer, resumen } from './cierres.ts';
import { crearEstado } from './estado.ts';
import { crearMarca } from './marca.ts';

const DIA = Date.parse('2026-01-05T15:00:00.000Z');
const SEGUNDO = 1000;
const HORA = 3600 * SEGUNDO;

/** Una compu con su carpeta de datos, en la que la aplicación abre varias veces. */
function compu() {
  const datos = carpetaPasajera();
  const reloj = { ahora: DIA, prendidaDesde: DIA - HORA };
  const leer = (archivo: string) => {
    const ruta = join(datos, archivo);
    return existsSync(ruta) ? JSON.parse(readFileSync(ruta, 'utf8')) : null;
  };
  return {
    datos,
    reloj,
    abrir(vigila = true, enSesionDesde?: () => Promise<number | null>) {
      const estado = crearEstado();
      const marca = crearMarca({
        datos,
        version: '1.2.3',
        vigila,
        estado,
        anotar: () => {},
        seInstala: () => true,
        ahora: () => reloj.ahora,
        prendida: () => reloj.ahora - reloj.prendidaDesde,
        enSesionDesde,
      });
      marca.abrirSesion();
      return { estado, marca };
    },
    leer,
    motivos: () => ((leer('cierres.json') as Cierres)?.cierres ?? []).map(c => c.motivo),
  };
}

test('al abrir se sabe si la vez anterior salió bien, se cayó o se apagó la compu', () => {
  const { datos, reloj, abrir, leer, motivos } = compu();

  const { marca } = abrir();
  reloj.ahora += 89.6 * SEGUNDO;
  marca.latido();
  // La matan aquí.
  reloj.ahora += HORA;
  const { marca: segunda, estado } = abrir();
  assert.deepEqual(leer('cierres.json').cierres, [
    {
      cuando: new Date(DIA + 89.6 * SEGUNDO).toISOString(),
      motivo: 'falla',
      version: '1.2.3',
      abierta: 90,
    },
  ]);

  estado.motivoSalida = 'ventana';
  segunda.cerrar();
  segunda.latido();
  abrir();
  assert.deepEqual(motivos(), ['ventana', 'falla']);
  assert.deepEqual(
    leer('cierres.json').cierres.map((c: Cierre) => c.actualiza),
    [true, undefined],
  );

  // Se va la luz: al volver, la compu arrancó después del último latido.
  reloj.ahora += HORA;
  reloj.prendidaDesde = reloj.ahora - SEGUNDO;
  const { marca: cuarta } = abrir();
  assert.deepEqual(motivos(), ['compu', 'ventana', 'falla']);

  // Al apagarse puede no haber tiempo para más que la marca.
  cuarta.seApaga('apagado');
  assert.deepEqual([leer('sesion.json').limpia, leer('sesion.json').apagado], [true, true]);
  abrir();
  assert.equal(motivos().length, 3);

  for (const rota of ['{"inicio":', '[]', '{"inicio":"x","latido":"ayer","limpia":false}']) {
    writeFileSync(join(datos, 'sesion.json'), rota);
    abrir();
  }
  assert.equal(motivos().length, 3);
  for (let n = 0; n < 30; n++) abrir().marca.cerrar();
  assert.deepEqual([motivos().length, motivos().includes('falla')], [30, false]);
});

test('salir con el disco lleno no es haberse caído', t => {
  const { datos, abrir, motivos } = compu();
  if (spawnSync('mount', ['-t', 'tmpfs', '-o', 'size=64k', 'tmpfs', datos]).status !== 0)
    return t.skip('aquí no se puede montar un disco');
  const relleno = join(datos, 'relleno');
  try {
    const { marca } = abrir();
    assert.throws(() => writeFileSync(relleno, Buffer.alloc(100_000)), /ENOSPC/);
    marca.cerrar();
    rmSync(relleno);
    abrir();
    assert.equal(motivos().includes('falla'), false);
  } finally {
    spawnSync('umount', [datos]);
  }
});

test('en Windows, apagar la compu con la aplicación abierta no es que se haya caído', async () => {
  for (const [desde, error, motivo] of [
    [DIA + HORA, 'x', 'sesion'],
    [DIA - HORA, '', 'falla'],
    [null, '', 'sesion'],
    [null, 'x', 'falla'],
  ] as const) {
    const { reloj, abrir, motivos } = compu();
    const { marca } = abrir();
    if (error) marca.error(error);
    // Lleva días prendida: «Apagar» no lo cambia.
    reloj.ahora += 2 * HORA;
    const { estado } = abrir(true, async () => desde);
    assert.equal((await estado.seCayo) !== null, motivo === 'falla');
    assert.deepEqual(motivos(), [motivo]);
  }
});

test('en desarrollo sólo se recuerda que ya se explicó la X', () => {
  const { abrir, leer } = compu();
  const { marca } = abrir(false);
  marca.latido();
  marca.cerrar();
  assert.deepEqual([leer('sesion.json'), leer('cierres.json')], [null, null]);
  assert.equal(marca.faltaAvisarLaX(), true);
  marca.xVista();
  assert.equal(abrir(false).marca.faltaAvisarLaX(), false);
});

test('los cierres se cuentan con fecha a la persona y sin ella al diagnóstico', () => {
  const registro: Cierres = {
    cierres: [
      { cuando: '2026-01-05T15:00:00.000Z', motivo: 'actualizacion', version: '', abierta: 90 },
      { cuando: '2026-01-04T15:00:00.000Z', motivo: 'otro', version: '1' },
      { cuando: '2026-01-03T15:00:00.000Z', motivo: 'persona', version: '1', actualiza: true },
    ],
  };
  assert.deepEqual(paraVer(registro), [
    `2026-01-05 15:00 · sin versión · ${MOTIVOS.actualizacion} · abierta 2 min`,
    '2026-01-04 15:00 · 1 · otro',
    `2026-01-03 15:00 · 1 · ${MOTIVOS.persona} (se instaló la versión nueva)`,
  ]);
  assert.equal(
    resumen(registro),
    `De la más reciente a la más vieja: ${MOTIVOS.actualizacion}; ${MOTIVOS.persona}, y se instaló la versión nueva.`,
  );
  assert.equal(resumen(null), '');
});
