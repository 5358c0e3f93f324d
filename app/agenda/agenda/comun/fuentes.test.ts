import assert from 'node:assert/strict';
import { test } from 'node:test';
import {
  avanceDe,
  type CopiaDeAgenda,
  deQuienDecide,
  desdeCopias,
  desdeLocales,
  versionAntesDe,
} from './fuentes.ts';
import { armar } from './hoja.ts';
import type { AuditoriaLegible } from './registros.ts';

const HOY = new Date('2027-03-08T09:00');
const informe = (f: string) => ({ fechas: [{ c: 'informe', f }] });

test('el avance sólo dice 100 % si todos están terminados', () => {
  const casos: [unknown, string, string][] = [
    [undefined, 'Sin papeles todavía', ''],
    [{ papeles: 100, terminados: 29 }, '29 % terminado', ''],
    [{ papeles: 400, terminados: 399 }, '99 % terminado', ''],
    [{ papeles: 40, terminados: 45 }, '100 % terminado', 'ok'],
  ];
  for (const [cuentas, texto, tono] of casos) assert.deepEqual(avanceDe(cuentas), { texto, tono });
});

test('a quien no firma se le dice que decide el socio', () => {
  const dicho = (texto: string, firma: boolean) =>
    deQuienDecide([{ tono: 'warn', texto }], firma)[0]!.texto;
  assert.equal(dicho('10 para decidir', true), '10 para decidir con “Así”');
  assert.equal(dicho('10 para decidir', false), '10 los decide el socio');
  assert.equal(dicho('1 para decidir', false), '1 lo decide el socio');
  assert.equal(dicho('10 por decidir', false), '10 por decidir');
});

test('de esta compu sale una auditoría por cada año abierto, y la que no se leyó', () => {
  const dicho = desdeLocales({
    auditorias: [
      { trabajo: '/a', empresa: 'A', bloque: { ejercicio: '2025', ...informe('2027-04-01') } },
      { trabajo: '/a', empresa: 'A', bloque: { ejercicio: '2026', fechas: 'no' } },
      { trabajo: '/b', empresa: 'B' },
      { trabajo: '/c', ejercicio: '2026', error: 'dañada' },
    ],
  });
  assert.deepEqual(
    dicho.map(una => ('error' in una ? una : [una.clave, una.titulo, una.fechas.length])),
    [
      ['local:/a:2025', 'A, 2025', 1],
      ['local:/a:2026', 'A, 2026', 0],
      { clave: 'local:/c:2026', error: 'dañada', local: true },
    ],
  );
  assert.deepEqual(desdeLocales(null), []);
});

test('de varias copias de una auditoría vale la que trae agenda; luego, donde todavía se decide; luego, la más nueva', () => {
  const copia = (compu: string, hora: string, resumen: object): CopiaDeAgenda => ({
    empresa: 'e1',
    ejercicio: '2026',
    compu,
    hora,
    persona: `De ${compu}`,
    resumen: { empresa: 'Uno', ejercicio: '2026', avance: { papeles: 10 }, ...resumen },
  });
  const una = (...copias: CopiaDeAgenda[]) =>
    desdeCopias(copias, {
      hoy: HOY,
      juntar: todas => ({ avance: { papeles: 10, terminados: todas.length } }),
    }) as AuditoriaLegible[];
  const [vieja, nueva, sinAgenda] = [
    copia('a', '2027-03-06T23:59:00', { agenda: informe('2027-04-01') }),
    copia('b', '2027-03-07T00:01:00', { agenda: informe('2027-04-02') }),
    copia('c', '2027-03-08T08:00:00', {}),
  ];
  const [elegida, ...otras] = una(sinAgenda, vieja);
  assert.equal(otras.length, 0);
  assert.deepEqual(
    [elegida!.lleva, elegida!.vieja, elegida!.deAntes, elegida!.avance?.texto],
    ['De a', 'De su copia de hace 2 días', false, '20 % terminado'],
  );
  assert.deepEqual([una(vieja, nueva)[0]!.lleva, una(vieja, nueva)[0]!.vieja], ['De b', null]);
  const quitada = { ...nueva, quitada: '2027-03-07' };
  assert.equal(una(vieja, quitada)[0]!.lleva, 'De a');
  // Es de las dos, mande quien mande la última copia; no de quien ya no entra.
  const personas = (...copias: CopiaDeAgenda[]) =>
    armar(una(...copias), HOY).personas.map(({ nombre }) => nombre);
  assert.deepEqual([personas(vieja, nueva), personas(vieja, quitada)], [['De a', 'De b'], []]);
  assert.deepEqual(desdeCopias([nueva], { mias: { 'e1:2026': '/a' } }), []);
  assert.deepEqual(
    desdeCopias([null, { ...nueva, error: 'x' }, { ...nueva, resumen: undefined }]),
    [],
  );
});

test('de una copia sin agenda se toman sus próximas fechas', () => {
  const [suya] = desdeCopias([
    {
      empresa: 'e1',
      ejercicio: '2026',
      compu: 'a',
      version_app: '0.0.12',
      resumen: {
        fechas: [
          { titulo: 'Se entrega el informe', fecha: '2027-03-31T00:00', estado: 'lejana' },
          { titulo: 'El informe de la cena', fecha: '' },
          { titulo: 'La cena', fecha: '2027-03-01' },
        ],
        semana: { firma: { informe: '2027-01-01', dictamen: '2027-07-15' } },
      },
    },
  ]) as AuditoriaLegible[];
  assert.deepEqual(suya!.fechas, [
    { c: 'informe', f: '2027-03-31', e: 'lejana' },
    { c: 'dictamen', f: '2027-07-15', e: '' },
  ]);
  assert.deepEqual(
    [suya!.titulo, suya!.deAntes, suya!.compuDeAntes],
    ['Otra auditoría del despacho, 2026', true, true],
  );
  const viejas = ['0.0.12', '1.0', undefined, '0.0.13', '0.1.0', '1.0.0'].filter(v =>
    versionAntesDe(v),
  );
  assert.deepEqual(viejas, ['0.0.12', '1.0', undefined]);
});
