import assert from 'node:assert/strict';
import { mkdirSync, rmSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { copiasDelLegajo } from './copias.ts';
import { crearTiempo } from './tiempo.ts';

test('cuenta el papel que está abierto en su programa, mientras alguien usa la compu', async () => {
  const trabajo = carpetaPasajera();
  const dejar = (ruta: string, dice = '') => {
    mkdirSync(dirname(join(trabajo, ruta)), { recursive: true });
    writeFileSync(join(trabajo, ruta), dice);
  };
  const quitar = (ruta: string) => rmSync(join(trabajo, ruta));
  const archivos = {
    a: 'Bancos (AGENTE).xlsx',
    b: 'Informe (AGENTE).docx',
    c: 'Caja (AGENTE).xlsx',
  };
  const entregas = Object.fromEntries(
    Object.entries(archivos).map(([corrida, archivo]) => [corrida, `entregas/${archivo}`]),
  );
  for (const archivo of Object.values(entregas)) dejar(archivo);
  let vista = trabajo;
  let [hora, sinUso, codigo] = [1_000_000, 0, 0];
  let anotado: Record<string, number>[] = [];
  const tiempo = crearTiempo({
    foto: false,
    puerta,
    registro: { ejercicioEnVista: async () => null },
    abierta: () => vista,
    ahora: () => hora,
    sinUso: async () => sinUso,
    hayAlguien: () => true,
    copias: async () =>
      copiasDelLegajo(
        { 2026: { 'Por aprobar/Caja.xlsx': { tipo: 'papel', de: 'c (5)' } } },
        { ejercicios: { 2026: { carpetas: { equipo: join(trabajo, 'equipo') } } } },
        '2026',
      ),
    deOtrasCompus: async cual =>
      cual === trabajo
        ? [{ id: 'k', corrida: 'z', copias: [join(trabajo, 'equipo/De Luis.docx')] }]
        : [],
    aLaVista: () => undefined,
    papeles: async cual =>
      (cual === trabajo ? ['a', 'b', 'c'] : []).map(corrida => ({
        rubro: '5',
        nombre: corrida,
        estado: 'listo',
        corrida,
      })),
    async programa(nombre, _, como) {
      if (nombre === 'legajo.py') return { codigo: 0, salida: JSON.stringify({ entregas }) };
      anotado.push(JSON.parse(como!.entrada!));
      return { codigo, salida: '{}' };
    },
  });
  const pasan = async (segundos: number) => {
    hora += segundos * 1000;
    await tiempo.vuelta();
  };

  dejar('entregas/~$Bancos (AGENTE).xlsx');
  await pasan(10);
  await pasan(10);
  // Dos a la vez se reparten el rato; dormida la compu, cuenta lo de una vuelta.
  dejar('entregas/~$forme (AGENTE).docx');
  await pasan(3600);
  sinUso = 300;
  await pasan(10);
  sinUso = 0;
  assert.deepEqual(anotado, []);
  // Si no se pudo anotar, no se pierde.
  quitar('entregas/~$Bancos (AGENTE).xlsx');
  quitar('entregas/~$forme (AGENTE).docx');
  codigo = 1;
  await pasan(10);
  codigo = 0;
  await pasan(10);
  assert.deepEqual(anotado, [
    { a: 25, b: 15 },
    { a: 25, b: 15 },
  ]);
  anotado = [];
  await tiempo.anotar(trabajo);
  assert.deepEqual(anotado, []);
  // En su copia del legajo es el mismo papel: abierto en los dos lados cuenta una vez.
  dejar('entregas/.~lock.Caja (AGENTE).xlsx#');
  dejar('equipo/Legajo 2026 (Varemo)/Por aprobar/~$Caja.xlsx');
  await pasan(10);
  quitar('entregas/.~lock.Caja (AGENTE).xlsx#');
  await pasan(10);
  // Uno de otra compu se cuenta aparte.
  quitar('equipo/Legajo 2026 (Varemo)/Por aprobar/~$Caja.xlsx');
  dejar('equipo/~$ Luis.docx');
  await pasan(5);
  vista = join(trabajo, 'otra auditoría');
  await pasan(10);
  assert.deepEqual(anotado, [{ c: 20, 'k|z': 5 }]);
});

test('con todos cerrados se mira con una sola pregunta, y el que se abre empieza a contar', async t => {
  const trabajo = carpetaPasajera();
  const entregas = join(trabajo, 'entregas');
  mkdirSync(entregas);
  writeFileSync(join(entregas, 'Caja.xlsx'), '');
  const papeles: Papel[] = [{ rubro: '5', nombre: 'Caja', estado: 'listo', corrida: 'c' }];
  const anotado: unknown[] = [];
  let [hora, hayAlguien] = [1_000_000, true];
  const tiempo = crearTiempo({
    foto: false,
    puerta,
    registro: { ejercicioEnVista: async () => null },
    abierta: () => trabajo,
    ahora: () => hora,
    sinUso: async () => 0,
    hayAlguien: () => hayAlguien,
    copias: async () => new Map(),
    deOtrasCompus: null,
    papeles: async () => papeles,
    aLaVista: () => papeles,
    async programa(nombre, _, como) {
      if (nombre !== 'legajo.py') anotado.push(JSON.parse(como!.entrada!));
      return { codigo: 0, salida: JSON.stringify({ entregas: { c: 'entregas/Caja.xlsx' } }) };
    },
  });
  const pasan = async (veces: number) => {
    for (; veces > 0; veces--) {
      hora += 10_000;
      await tiempo.vuelta();
    }
  };
  await pasan(2);
  const preguntas = (['datos', 'listar', 'repasar'] as const).map(que =>
    t.mock.method(puerta, que),
  );
  await pasan(6);
  // Sin nadie en la compu, ni ésa.
  hayAlguien = false;
  await pasan(6);
  assert.deepEqual(
    preguntas.map(({ mock }) => mock.callCount()),
    [0, 0, 6],
  );
  hayAlguien = true;
  writeFileSync(join(entregas, '~$Caja.xlsx'), '');
  await pasan(6);
  assert.deepEqual(anotado, [{ c: 60 }]);
});
