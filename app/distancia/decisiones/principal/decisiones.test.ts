import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { nuevaVuelta } from '../../../cimientos/panel/principal/fuentes.ts';
import type { OpcionesPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { CopyEntry, PaperRequest } from '../../copias/comun/registros.ts';
import type { Decidido, PedidoDeDecidir } from '../comun/registros.ts';
import { crearDecisiones } from './crear.ts';
import { claveDelRastro, leerRastro } from './panel.ts';

const EMPRESA = 'e'.repeat(32);
const COMPU = 'c'.repeat(32);
const PAPEL = 'a'.repeat(32);
const ID = '1'.repeat(32);
const destino: CopyEntry = {
  empresa: EMPRESA,
  ejercicio: '2026',
  compu: COMPU,
  persona: 'Ana',
  en_linea: false,
  carpeta: '/vistas/una',
  nombre: 'Añil Nuevo',
};
const pedido: PaperRequest = {
  id: 'r1',
  empresa: EMPRESA,
  compu: COMPU,
  papel: PAPEL,
  archivo: 'Bancos.xlsx',
  quien: 'la compu de Ana',
  estado: 'listo',
  huella: 'h1',
};

let segundos: number;
let contesta: Record<string, { codigo: number; salida: string } | undefined>;
let mostradas: number;
let pasos: string[];
let avisos: string[];
let corridos: { args: string[]; opciones: OpcionesPrograma }[];
const dice = (dicho: unknown, codigo = 0) => ({
  codigo,
  salida: `avance\n${JSON.stringify(dicho)}`,
});
const copia = { empresa: EMPRESA, ejercicio: '2026', compu: COMPU };

const nuevas = () =>
  crearDecisiones({
    async programa(nombre, args, opciones = {}) {
      corridos.push({ args: [nombre, ...args], opciones });
      return contesta[`${nombre} ${args[0]}`] ?? { codigo: -1, salida: '' };
    },
    copias: {
      carpeta: () => '/vistas',
      ultimas: () => [destino],
      pedidos: async () => [pedido],
      copiaParaDecidir: async d => (d.compu === 'ninguna' ? null : destino),
      segundosDe: id => (id === 'r1' ? segundos : 0),
      async volverAMostrar() {
        mostradas += 1;
      },
    },
    quienFirma: async () => ({
      yo: {} as never,
      vez: 'v',
      presentacion: 'varemo-persona {}\n',
      callada: false,
    }),
    hayNube: async () => true,
    decirNoSeAplico: async unas => void avisos.push(...unas.map(({ que }) => que)),
    normal: '/datos/normal.json',
    platicas: null,
    pasoHecho: paso => pasos.push(paso),
  });
let suyas: ReturnType<typeof nuevas>;
beforeEach(() => {
  segundos = 120.4;
  contesta = {
    'distancia.py decidir': dice({ id: ID, decidida: '2026-11-01T10:00:00Z' }),
    'tiempo.py de_copia': dice({ rapido: false, pregunta: null }),
    'tiempo.py aprender': dice({ ok: true }),
  };
  mostradas = 0;
  [pasos, corridos, avisos] = [[], [], []];
  suyas = nuevas();
});
const mandado = () => {
  const suyo = corridos.find(({ args }) => args[1] === 'decidir');
  return suyo && JSON.parse(suyo.opciones.entrada!);
};
const aprobar: PedidoDeDecidir = {
  tipo: 'aprobar',
  objeto: { rubro: '500', papel: '-Bancos' },
  copia,
  papelId: PAPEL,
  nota: 'Bien',
  vio: { corrida: 'c1' },
};

test('aprobar lleva la versión que se abrió y cuánto; si fue muy poco, antes se pregunta', async () => {
  const pregunta = { confirmar: true, texto: '¿Ya revisaste?', boton: 'Sí' };
  contesta['tiempo.py de_copia'] = dice({ rapido: true, pregunta });
  assert.deepEqual(await suyas.decidir(aprobar), pregunta);
  assert.equal(mandado(), undefined);
  assert.deepEqual(await suyas.decidir({ ...aprobar, confirmado: true }), {
    ok: true,
    id: ID,
    decidida: '2026-11-01T10:00:00Z',
    quien: 'la compu de Ana',
    en_linea: false,
  });
  assert.deepEqual(mandado(), {
    copia: '/vistas/una',
    tipo: 'aprobar',
    objeto: { rubro: '500', papel: '-Bancos' },
    razon: '',
    nota: 'Bien',
    segundos: 120,
    rapido: true,
    confirmado: true,
    vio: { corrida: 'c1', entrega: 'h1' },
  });
  const aprendio = corridos.at(-1)!.args;
  assert.deepEqual(aprendio.slice(1, 4), ['aprender', '--papel=-Bancos', '--segundos=120']);
  assert.deepEqual(pasos, ['aprobar']);
  // Menos de un minuto no dice lo que suele tomar.
  segundos = 45;
  await suyas.decidir({ ...aprobar, confirmado: true });
  assert.equal(corridos.at(-1)!.args[1], 'decidir');
  assert.deepEqual(corridos.at(-1)!.opciones.conEntorno, { VAREMO_VISTAS: '/vistas' });
  assert.match(corridos.at(-1)!.opciones.persona!, /^varemo-persona/);
});

test('lo que no se mandó nunca se da por hecho', async () => {
  const asi = { tipo: 'asi_materialidad', objeto: {}, copia } as const;
  const casos: [PedidoDeDecidir, RegExp][] = [
    [{} as PedidoDeDecidir, /No entendí/],
    [{ ...asi, compu: 'ninguna' }, /Vuelve a abrir la copia[^.]+\.$/],
    [{ ...asi, compu: 'ninguna', texto: 'Es un traspaso' }, /Antes copia lo que escribiste/],
    // Se ve otra: lo decidido no es de ésa.
    [{ ...asi, copia: { ...copia, ejercicio: '2025' } }, /Vuelve a abrir la copia/],
  ];
  for (const [d, frase] of casos) assert.match(falla(await suyas.decidir(d)), frase);
  assert.deepEqual(corridos, []);
  contesta['distancia.py decidir'] = { codigo: 1, salida: 'Traceback\nKeyError: 1' };
  assert.match(falla(await suyas.decidir(asi)), /No se pudo mandar/);
  contesta['distancia.py decidir'] = dice({ error: 'El papel cambió.', otra_version: true });
  assert.equal(falla(await suyas.decidir(aprobar)), 'El papel cambió.');
  assert.equal(mostradas, 1);
  assert.deepEqual([pasos, suyas.sabidas()], [[], []]);
  // Lo que sí salió se sabe sin volver a preguntar: la copia que se vuelve a enseñar ya no lo ofrece.
  contesta['distancia.py decidir'] = dice({ id: ID, decidida: '2026-11-01T10:00:00Z' });
  await suyas.decidir(asi);
  assert.deepEqual(
    suyas.sabidas().map(({ tipo, estado, compu }) => [tipo, estado, compu]),
    [['asi_materialidad', 'por_aplicar', COMPU]],
  );
});
const falla = (dicho: Decidido) => ('error' in dicho ? dicho.error : JSON.stringify(dicho));

test('confirmar y retirar: sin respuesta no se sabe si quedó', async () => {
  const { confirmarDecision: confirmar, retirarDecision: retirar } = suyas.respuestas;
  assert.match(JSON.stringify(await retirar({ id: '../x' })), /No encontré/);
  assert.match(JSON.stringify(await retirar({ id: ID, razon: '-no' })), /No se pudo retirar/);
  contesta['distancia.py confirmar'] = { codigo: 2, salida: 'Eso ya se aplicó.' };
  assert.deepEqual(await confirmar({ id: ID }), { error: 'Eso ya se aplicó.' });
  contesta['distancia.py confirmar'] = dice({ ok: true });
  corridos = [];
  assert.deepEqual(await confirmar({ id: ID, razon: 'x'.repeat(2000) }), { ok: true });
  await confirmar({ id: ID, razon: '' });
  const [con, sin] = corridos.map(({ args }) => args);
  assert.deepEqual(con!.slice(0, 6), [
    'distancia.py',
    'confirmar',
    '--json',
    '--id',
    ID,
    '--razon',
  ]);
  assert.equal(con!.at(-1)!.length, 1500);
  assert.equal(sin!.includes('--razon'), false);
});

test('la lista se recuerda un rato, y un programa que calla no borra lo que se sabía', async () => {
  const como = { estado: 'por_mandar', en_linea: true, auditoria: 'Añil' };
  const suya = { id: ID, tipo: 'aprobar', ...copia, ...como };
  contesta['distancia.py mias'] = dice({ decisiones: [suya, 'otra cosa'], sin_red: true });
  const mias = async (forzar: boolean) => (await suyas.respuestas.misDecisiones({ forzar })).filas;
  assert.equal((await mias(false)).length, 1);
  assert.equal(suyas.porMandar(), 1);
  await mias(false);
  assert.equal(corridos.length, 1);
  for (const nada of [undefined, dice({ ok: false, error: 'No se pudo leer decisiones.json.' })]) {
    contesta['distancia.py mias'] = nada;
    assert.equal((await mias(true)).length, 1);
  }
  assert.equal(corridos.length, 3);
  // Después de mandar algo, se vuelve a preguntar; y quién la lleva lo dice su copia.
  contesta['distancia.py mias'] = dice({ decisiones: [{ ...suya, estado: 'por_aplicar' }] });
  await suyas.decidir({ tipo: 'asi_periodo', objeto: {}, copia });
  assert.match((await mias(false))[0]!.detalle, /^Llega cuando se prenda la compu de Ana/);
  // A la empresa le corrigieron el nombre después de decidir.
  assert.equal((await mias(false))[0]!.auditoria, 'Añil Nuevo, 2026');
});

test('del rastro vale el último renglón de cada una, y uno cortado no se lleva a los demás', () => {
  const renglones = [
    '{"id":"a","resultado":"no_aplicada"}',
    '{"id":"b"}',
    '{"id":',
    '{"id":"a","resultado":"aplicada"}',
  ];
  assert.deepEqual(
    leerRastro(renglones.join('\n')).map(({ id, resultado }) => [id, resultado]),
    [
      ['a', 'aplicada'],
      ['b', undefined],
    ],
  );
});

test('con dos años abiertos, cada uno enseña lo que se decidió en él', async () => {
  const fecha = new Date().toISOString();
  const renglones = [
    { id: 'a', tipo: 'aprobar', ejercicio: '2026', fecha },
    { id: 'b', tipo: 'aprobar', ejercicio: '2027', fecha },
    { id: 'de antes', tipo: 'aprobar', fecha },
  ].map(una => JSON.stringify(una));
  const puerta = {
    datos: async () => ({ bytes: 1, cambio: 1 }),
    leer: async () => renglones.join('\n'),
  } as unknown as Puerta;
  const leer = claveDelRastro();
  const en = async (ejercicio: string | null) =>
    (await leer(nuevaVuelta('/a', puerta, ejercicio))).map(({ id }) => id);
  assert.deepEqual(await en('2026'), ['a', 'de antes']);
  assert.deepEqual(await en('2027'), ['b', 'de antes']);
  assert.equal((await en(null)).length, 3);
});
