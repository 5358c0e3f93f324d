// El registro de calidad como lo lee y lo manda la aplicación, contra la nube suplente.
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, test } from 'node:test';
import { abrirNube } from '../../../../suplentes/nube/servidor.ts';
import { leerConfig, partes } from '../../../cimientos/nube/principal/config.ts';
import { huellaDe } from '../../../cimientos/nube/principal/huellas.ts';
import { cifrarNombre } from '../../../cimientos/nube/principal/nombres.ts';
import { conJson } from '../../../cimientos/nube/principal/pedir.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { BASE } from '../comun/base.ts';
import type { FirmQualityChange } from '../comun/puente.ts';
import { crearCalidad } from './crear.ts';
import { ejemplo } from './ejemplo/registro.ts';
import { crearInspeccion } from './inspeccion.ts';
import { conNombres, paraAmenazas } from './nombres.ts';

const nube = await abrirNube(carpetaPasajera());
after(() => nube.cerrar());
const config = (await leerConfig(nube.config))!;
const llave = partes(config.licencia)[1];
const huella = (nombre: string) => huellaDe(llave, 'empresa', nombre);

function armar(mas: Partial<Parameters<typeof crearCalidad>[0]> = {}) {
  const hechos: string[] = [];
  const suya = crearCalidad({
    configNube: async () => config,
    mandarEscrito: conJson,
    conocidas: async () => [{ huella: huella('norte'), nombre: 'Norte' }],
    hayTutor: () => true,
    version: () => '3.2.1',
    mandarTutor: () => hechos.push('tutor'),
    cambioLaIndependencia: () => hechos.push('independencia'),
    inspeccionar: () => ({ sinCarpeta: true }),
    guardar: async () => ({ cancelado: true }),
    ...mas,
  });
  return { ...suya, hechos };
}

test('cada cambio contesta el registro entero, con sus nombres; la auditoría abierta sabe lo que la detiene', async () => {
  const { calidadDespacho, calidadMandar, hechos } = armar();
  const leida = await calidadDespacho();
  assert.ok('datos' in leida && leida.datos.capacitacion);
  assert.deepEqual(leida.datos.auditorias, [{ empresa: huella('norte'), nombre: 'Norte' }]);

  const texto = 'Su contadora es mi hermana.';
  const amenaza: FirmQualityChange = {
    tipo: 'amenaza',
    clase: 'amenaza',
    categoria: 'familiaridad',
    texto,
    empresa: huella('norte'),
  };
  const hecha = await calidadMandar(amenaza);
  assert.ok('datos' in hecha);
  assert.equal(hecha.datos.amenazas[0]!.auditoria, 'Norte');
  await calidadMandar({ tipo: 'ciclo', anios: 2 });
  const no = await calidadMandar({ ...amenaza, texto: 'Corta' });
  assert.deepEqual(no, { error: 'Escribe qué pasa.' });
  // La pregunta se quedó abierta desde el año pasado: el panel la cambia por la de éste.
  const tarde = await calidadMandar({ tipo: 'independencia', anio: '2025' });
  assert.match(JSON.stringify(tarde), /lee otra vez lo que confirmas/);
  assert.deepEqual(hechos, ['tutor', 'independencia', 'independencia', 'independencia']);

  for (const { id: riesgo } of leida.datos.matriz.componentes.flatMap(uno => uno.riesgos))
    await calidadMandar({ tipo: 'matriz_valorar', riesgo, valor: 'bajo', respuesta: null });
  const valorada = await calidadDespacho();
  assert.ok('datos' in valorada);
  const aprobada = await calidadMandar({
    tipo: 'matriz_aprobar',
    huella: valorada.datos.matriz.huella,
    conclusion: 'Se revisó cada riesgo con los socios.',
  });
  assert.ok('datos' in aprobada);
  assert.equal(aprobada.datos.matriz.aprobaciones[0]!.version, '3.2.1');

  const apagado = await armar({ hayTutor: () => false }).calidadDespacho();
  assert.ok('datos' in apagado && !('capacitacion' in apagado.datos));
  const sinNube = armar({ configNube: async () => null });
  assert.deepEqual(await sinNube.calidadDespacho(), { sinNube: true });
  assert.match(JSON.stringify(await sinNube.calidadMandar(amenaza)), /Sin la nube de tu despacho/);
});

test('cada auditoría se llama como la conoce quien mira, o como la cifró el despacho; nunca por su huella', () => {
  const datos = ejemplo(BASE, new Date('2026-10-09T18:00:00Z'), 'titular', false);
  const [una] = datos.inspecciones;
  const con = (auditoria: string | null, nombres = new Map<string, string>()) =>
    conNombres({ ...datos, inspecciones: [{ ...una!, auditoria }] }, nombres, llave);
  const token = cifrarNombre(llave, 'Sur, S.A.')!;
  const titulo = (...cual: Parameters<typeof con>) => con(...cual).inspecciones[0]!.titulo;
  assert.equal(titulo(token, new Map([['h1', 'Norte']])), 'Norte, 2025');
  assert.equal(titulo(token), 'Sur, S.A., 2025');
  assert.equal(titulo('n1.dañado'), 'Una auditoría de 2025');
  assert.equal(con(null).amenazas[0]!.auditoria, 'otra auditoría del despacho');

  const muchas = ['Zeta', 'Águila', 'Beta', 'Zeta'].map((nombre, n) => ({
    huella: `${n}`,
    nombre,
  }));
  const [dos, primera] = [
    { huella: '0', nombre: 'Otra' },
    { huella: 'x', nombre: 'Mía', local: true },
  ];
  assert.deepEqual(
    paraAmenazas([...muchas, dos!, primera!, { nombre: 'Sin huella' }]).map(({ nombre }) => nombre),
    ['Mía', 'Águila', 'Beta', 'Zeta', 'Zeta'],
  );
  // La que no se ofreciera se anotaría sin auditoría, y su informe se fecharía.
  const treinta = Array.from({ length: 30 }, (_, n) => ({ huella: `${n}`, nombre: `Una ${n}` }));
  assert.equal(paraAmenazas(treinta).length, 30);
});

test('se inspecciona con el legajo de esa empresa y de ese año, y con ningún otro', async () => {
  const casa = carpetaPasajera();
  const dejar = (carpeta: string, dicho: object) => {
    mkdirSync(join(casa, carpeta), { recursive: true });
    writeFileSync(join(casa, carpeta, 'VISTA.json'), JSON.stringify(dicho));
  };
  mkdirSync(join(casa, 'papeles'));
  dejar('copia', { ejercicio: '2025', huellas: { empresa: huella('sur') } });
  const altas: Record<string, Alta> = {
    '/2026': { empresa: 'Norte', ejercicios: { 2026: {} } },
    '/2025': { empresa: 'Norte con otro nombre', identidad: 'Norte', ejercicios: { 2025: {} } },
  };
  let elegida: string | null = null;
  let llega = () => {};
  const corridas: (readonly string[])[] = [];
  const inspeccionar = crearInspeccion({
    registro: {
      carpetaAlcanzable: (una: string) => una,
      leerAlta: async (una: string) => altas[una] ?? null,
      leerRegistro: () => ({ actual: null, recientes: Object.keys(altas) }),
    } as never,
    async programa(_, args) {
      corridas.push(args);
      return { codigo: 0, salida: 'algo\n{"objetividad":{"puede":true,"por_que":[]},"puntos":{}}' };
    },
    escritorio: { elegirCarpeta: async () => elegida },
    copias: () => casa,
    traerCopias: async () => llega(),
    configNube: async () => config,
    yo: () => ({ nombre: 'Ana Solís', personaId: 'p2' }),
  });
  const pedir = (nombre: string, ejercicio: string, elegir = false) =>
    inspeccionar({ empresa: huella(nombre), ejercicio, elegir });
  await pedir('norte', '2025');
  await pedir('sur', '2025');
  assert.deepEqual(corridas[0], [
    'inspeccion',
    '--trabajo=/2025',
    '--json',
    '--ejercicio=2025',
    '--inspector=Ana Solís',
    '--inspector-id=p2',
  ]);
  assert.equal(corridas[1]![1], `--trabajo=${join(casa, 'copia')}`);
  assert.deepEqual(await pedir('sur', '2024'), { sinCarpeta: true });
  // La que se acaba de asignar baja en ese momento.
  llega = () => dejar('nueva', { ejercicio: '2025', huellas: { empresa: huella('este') } });
  assert.ok('puntos' in (await pedir('este', '2025')));
  assert.deepEqual(await pedir('sur', '2024', true), { cancelado: true });
  for (elegida of ['/2026', join(casa, 'copia')])
    assert.deepEqual(await pedir('sur', '2024', true), {
      error: 'Esa carpeta es de otra auditoría.',
    });
  elegida = join(casa, 'papeles');
  assert.ok('puntos' in (await pedir('sur', '2024', true)));
});
