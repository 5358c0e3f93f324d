import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { mock, test } from 'node:test';
import { anoPedido } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import type { ClaveDelPanel, VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { crearEquipo } from './equipo.ts';

test('lo que cambia aquí sale de una vez, de uno en uno, y con la auditoría ocupada se intenta más tarde', async () => {
  mock.timers.enable({ apis: ['setTimeout'] });
  const corridos: string[] = [];
  const bitacora: string[] = [];
  let refrescos = 0;
  let firmas = 0;
  let contesta: object = { ok: true };
  let antes: object | undefined;
  let soltar = () => {};
  const equipo = crearEquipo({
    estado: { carpeta: '/añil' },
    registro: {
      ejercicioEnVista: async () => null,
      leerAlta: async () => ({}),
      leerRegistro: () => ({ recientes: ['/añil'] }),
    },
    configNube: async () => ({}),
    persona: async () => '',
    trabaja: () => false,
    avisarAuditorias: () => {},
    refrescar: () => void refrescos++,
    decirDeQuienEs: () => void firmas++,
    anotar: (frase: string) => bitacora.push(frase),
    programaConCarpetas: async (_: string, [que]: string[], { cwd }: { cwd: string }) => {
      corridos.push(`${que} ${cwd}`);
      await new Promise<void>(listo => {
        soltar = listo;
      });
      return { codigo: 0, salida: JSON.stringify(contesta), antes: JSON.stringify(antes) };
    },
  } as never);
  const asienta = async () => {
    for (let n = 0; n < 40; n++) await Promise.resolve();
  };
  const acabar = async () => {
    soltar();
    await asienta();
  };
  const cambia = async (clave: ClaveDelPanel, trabajo = '/añil') => {
    equipo.siguePanel({ trabajo } as VisorRecord, new Set([clave]));
    await asienta();
  };

  await cambia('corridas');
  assert.deepEqual(corridos, [], 'lo que no se comparte no corre nada');
  await cambia('avance');
  await cambia('pendientes');
  await cambia('avance');
  await cambia('contexto', '/otra');
  await acabar();
  await acabar();
  await acabar();
  assert.deepEqual(corridos.splice(0), ['publicar /añil', 'publicar /añil', 'publicar /otra']);

  contesta = { ok: false, razon: 'ocupada' };
  void equipo.alDia();
  await asienta();
  await acabar();
  await cambia('avance');
  assert.deepEqual(corridos.splice(0), ['traer /añil']);
  contesta = { ok: true, conflicto: ['a (1).json', 'b (1).json'] };
  mock.timers.tick(20_000);
  await asienta();
  await acabar();
  void equipo.alDia();
  await asienta();
  await acabar();
  assert.deepEqual(corridos, ['traer /añil', 'traer /añil']);
  assert.deepEqual(bitacora, [
    'equipo: hay 2 copias en conflicto en la carpeta del equipo; Varemo no las usa ni las toca',
  ]);

  // Quien se acaba de unir ve lo que llegó sin esperar otra vuelta, aunque haya corrido otra vez para dejar lo suyo.
  contesta = { ok: true, traido: [] };
  antes = { ok: true, traido: ['avance', 'firma'], cambio_de_quien_es: true, por_crear: ['/e'] };
  const llega = equipo.respuestas.traerEquipo('/añil' as Trabajo);
  await asienta();
  await acabar();
  assert.deepEqual([(await llega).traido, refrescos, firmas], [['avance', 'firma'], 1, 1]);
  mock.timers.reset();
});

test('lo de las demás compus se trae de cada año abierto, y del que se ve aunque esté cerrado', async () => {
  const trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  const pedidos: (string | null)[] = [];
  let enVista = '2025';
  let alTraer = () => ({});
  const equipo = crearEquipo({
    estado: { carpeta: trabajo },
    registro: {
      ejercicioEnVista: async () => enVista,
      leerAlta: async () => ({ ejercicios: { 2025: {}, 2026: {} } }),
    },
    configNube: async () => ({}),
    persona: async () => '',
    trabaja: () => false,
    programaConCarpetas: async (_: string, [que]: string[]) => {
      pedidos.push(`${que} ${anoPedido(trabajo)}`);
      return { codigo: 0, salida: JSON.stringify({ ok: true, ...alTraer() }) };
    },
    alAbrirOtroAno: (_: string, ano: string) => pedidos.push(`se abrió ${ano}`),
  } as never);
  await equipo.alDia();
  assert.deepEqual(pedidos.splice(0), ['traer 2025', 'traer 2026']);
  const legajo = { cerrado: '2026-05-20' };
  const escribir = (suyo: object) =>
    writeFileSync(
      join(trabajo, '_control', 'avance.json'),
      JSON.stringify({ ejercicios: { 2025: { legajo: suyo } } }),
    );
  escribir(legajo);
  await equipo.alDia();
  assert.deepEqual(pedidos.splice(0), ['traer 2026', 'traer 2025']);
  // Si en otra compu se le abrió un cambio, se vuelve por él aunque ya no se vea.
  enVista = '2026';
  alTraer = () => {
    if (anoPedido(trabajo) === '2026') return { con_un_cambio: ['2025'] };
    escribir({ ...legajo, cambios: [{ estado: 'abierto' }] });
    return {};
  };
  await equipo.alDia();
  assert.deepEqual(pedidos, ['traer 2026', 'traer 2025', 'se abrió 2025']);
});

test('la carpeta del equipo se reconoce por su camino o, en una biblioteca, por cómo se llama', async () => {
  let pedido: readonly string[] = [];
  const { buscarNota } = crearEquipo({
    async programa(_: string, args: readonly string[]) {
      pedido = args;
      return { codigo: 0, salida: '{"estado": "no_llega"}' };
    },
  } as never);
  const carpetas = [
    { rel: 'Equipo/Añil', nombre: 'Añil', lugar: 'OneDrive › Equipo' },
    { rel: '', nombre: 'Equipo', lugar: 'Clientes - Documentos › Añil' },
    { rel: '', nombre: 'Añil', lugar: 'Añil' },
  ];
  await buscarNota(
    { huella: 'abc', ejercicio: '2026', nombre: 'Añil', identidad: 'Añil', carpetas },
    '/e',
  );
  const suyas = pedido.slice(pedido.indexOf('--carpeta')).filter(uno => uno !== '--carpeta');
  assert.deepEqual(suyas, ['Equipo/Añil', 'Añil/Equipo', 'Añil']);
});

test('que el programa no conteste no quiere decir que nadie lleve la carpeta del equipo', async () => {
  let salida = '';
  const { loQueLleva } = crearEquipo({ programa: async () => ({ codigo: 0, salida }) } as never);
  await assert.rejects(loQueLleva('/e'));
  salida = '[]';
  assert.deepEqual(await loQueLleva('/e'), []);
});
