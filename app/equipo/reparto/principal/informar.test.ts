import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearInformar, crearSiCambiaLaFila, type PiezasDelAviso } from './informar.ts';
import { reparto } from './tema.ts';

test('un aviso a la vez; lo que puede hacer la compu se dice cuando cambia, y otra vez si no llegó', async () => {
  const corridos: string[] = [];
  const aqui = {
    codigo: 0,
    firma: 'una',
    fila: false,
    hora: 0,
    nube: true,
    falta: false,
    conocidas: ['/a'] as string[] | null,
  };
  const vuelta = crearInformar({
    async programa(nombre: string, args: readonly string[]) {
      const sin =
        args.find(uno => uno.startsWith('--ausente='))?.replace('--ausente=', ' sin ') ?? '';
      corridos.push(`${nombre} ${args[0]}${args.includes('--falta-una') ? ' sin una' : ''}${sin}`);
      return { codigo: nombre === 'capacidad.py' ? aqui.codigo : 0, salida: '' };
    },
    escritorio: { segundosSinUso: async () => 10 },
    hayNube: async () => aqui.nube,
    trabajos: async () => ['/a'],
    conocidas: () => aqui.conocidas,
    faltaUna: async () => aqui.falta,
    noche: async () => true,
    hayFila: async () => aqui.fila,
    version: '0.6.0',
    versionDeClaude: () => null,
    firmaDeCapacidad: () => aqui.firma,
    alContestar: async () => {},
    ahora: () => aqui.hora,
  } as unknown as PiezasDelAviso);
  const corre = async () => {
    corridos.length = 0;
    await Promise.all([vuelta(), vuelta()]);
    return corridos.join(', ');
  };
  aqui.codigo = 1;
  assert.equal(await corre(), 'equipo.py informar, capacidad.py informar');
  aqui.codigo = 0;
  assert.equal(await corre(), 'equipo.py informar, capacidad.py informar');
  aqui.fila = true;
  assert.equal(await corre(), 'equipo.py informar, equipo.py latido');
  aqui.hora = 7 * 3_600_000;
  aqui.conocidas = null;
  assert.doesNotMatch(await corre(), /capacidad\.py/, 'con la lista dañada no se dice nada');
  aqui.conocidas = ['/a', '/b'];
  assert.match(await corre(), /capacidad\.py informar sin \/b$/);
  aqui.falta = true;
  assert.match(await corre(), /^equipo\.py informar sin una/);
  aqui.nube = false;
  assert.equal(await corre(), '');
});

test('lo que empieza o acaba en la fila se avisa una vez, y otra si había un aviso a la mitad', async () => {
  const aqui = { corren: [] as { id: string }[], libre: true, avisos: 0 };
  const revisar = crearSiCambiaLaFila(
    async () => aqui.corren,
    async () => {
      aqui.avisos++;
      return aqui.libre;
    },
  );
  const avisos = async (cambio: Partial<typeof aqui>) => {
    Object.assign(aqui, cambio, { avisos: 0 });
    await revisar();
    await revisar();
    return aqui.avisos;
  };
  assert.equal(await avisos({}), 0);
  assert.equal(await avisos({ corren: [{ id: 'a' }] }), 1);
  assert.equal(await avisos({ corren: [], libre: false }), 2);
  assert.equal(await avisos({ libre: true }), 1);
});

test('en cuanto vuelve la conexión se avisa: lo que se decidió de lejos no espera a la vuelta de siempre', async () => {
  const alVolver: (() => unknown)[] = [];
  const atendidos: unknown[] = [];
  const ninguna = async () => [];
  reparto({
    base: {
      foto: false,
      trabajos: ninguna,
      registro: { leerRegistro: () => ({ recientes: [] }), seLee: () => true, sigueAhi: ninguna },
      escritorio: { segundosSinUso: async () => 0 },
      programa: async () => ({ codigo: 0, salida: '{"copia": true, "decisiones": true}' }),
    },
    nube: {
      alVolverLaConexion: (tarea: () => unknown) => alVolver.push(tarea),
      configNube: async () => ({}),
    },
    capacidad: { firma: () => '' },
    claude: { versionDeClaude: () => null },
    copiasDelDespacho: { atenderAviso: async (dicho: unknown) => atendidos.push(dicho) },
    fila: {
      ajustes: { leer: async () => ({}) },
      carpeta: { hayFila: async () => false },
      contestan: ninguna,
    },
    sellos: {},
  } as unknown as Parameters<typeof reparto>[0]);
  for (const tarea of alVolver) await tarea();
  assert.deepEqual(atendidos, [{ copia: true, decisiones: true }]);
});
