import assert from 'node:assert/strict';
import { mkdirSync, renameSync, symlinkSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import type { Ejercicio } from '../../../cimientos/nucleo/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { revisarMudanza } from './mudanza.ts';

const casa = carpetaPasajera();
const carpeta = (...partes: string[]) => {
  const ruta = join(casa, ...partes);
  mkdirSync(ruta, { recursive: true });
  return ruta;
};
const trabajo = carpeta('Varemo', 'Añil');
const cliente = carpeta('Clientes', 'Añil');
const equipo = carpeta('Equipo', 'Añil');
const espejos = (de: string) => ({ cliente: join(`${de} (espejos)`, '2026', 'cliente') });
const alta = (suyo: Ejercicio, empresa?: string) => ({
  ...(empresa && { empresa }),
  ejercicios: {
    '2025': { carpetas: { cliente: '/no está' }, espejos: espejos('/otra compu/Añil') },
    '2026': suyo,
  },
});

test('sólo cambió de lugar si sus copias no están junto a ella: la que perdió una carpeta se abre igual', async () => {
  symlinkSync(join(casa, 'Varemo'), join(casa, 'por aquí'));
  const porLiga = join(casa, 'por aquí', 'Añil');
  const sanas = { cliente, equipo };
  const perdida = join(casa, 'otra compu');
  const casos: [string, string, Ejercicio, null | { faltan: string[] }][] = [
    ['todo en su lugar', trabajo, { carpetas: sanas, espejos: espejos(trabajo) }, null],
    [
      'otro acento y mayúsculas',
      trabajo,
      { espejos: espejos(trabajo.normalize('NFD').toUpperCase()) },
      null,
    ],
    ['se llega por una liga', porLiga, { espejos: espejos(trabajo) }, null],
    ['se dio de alta por una liga', porLiga, { espejos: espejos(porLiga) }, null],
    ['nunca tuvo legajo', trabajo, { carpetas: sanas }, null],
    [
      'copias de otra compu',
      trabajo,
      { carpetas: sanas, espejos: espejos('/Users/ana/Añil') },
      { faltan: [] },
    ],
    ['una que se llama casi igual', trabajo, { espejos: espejos(`${trabajo} 2`) }, { faltan: [] }],
    [
      'sin la del equipo',
      trabajo,
      { carpetas: { cliente, equipo: perdida }, espejos: espejos(trabajo) },
      null,
    ],
    [
      'de otra compu, y sin la del equipo',
      trabajo,
      { carpetas: { cliente, equipo: perdida }, espejos: espejos('/Users/ana/Añil') },
      { faltan: ['equipo'] },
    ],
  ];
  for (const [que, donde, suyo, esperado] of casos) {
    const hay = await revisarMudanza(donde, alta(suyo, 'Añil, S.A.'));
    assert.deepEqual(hay && { faltan: hay.faltan }, esperado, que);
  }
  assert.deepEqual(
    await revisarMudanza(
      trabajo,
      alta({ carpetas: { cliente, equipo: perdida }, espejos: espejos('/Users/ana/Añil') }),
    ),
    {
      empresa: 'Añil',
      ejercicio: '2026',
      faltan: ['equipo'],
      carpetas: { cliente, equipo: null, legajo: null },
    },
  );
  assert.equal(await revisarMudanza(trabajo, { empresa: 'Añil' }), null);
  renameSync(trabajo, `${trabajo} movida`);
  const movida = await revisarMudanza(
    `${trabajo} movida`,
    alta({ carpetas: sanas, espejos: espejos(trabajo) }),
  );
  assert.deepEqual(movida?.carpetas, { ...sanas, legajo: null });
});
