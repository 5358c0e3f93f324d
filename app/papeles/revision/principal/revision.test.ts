import assert from 'node:assert/strict';
import { mkdirSync, symlinkSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { beforeEach, test } from 'node:test';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { PedidoDeAprobar } from '../comun/puente.ts';
import { crearRevision } from './crear.ts';

const casa = carpetaPasajera();
const [trabajo, espejo] = [comoTrabajo(join(casa, 'trabajo')), join(casa, 'espejo')];
const dejar = (ruta: string, dice = 'x') => {
  mkdirSync(dirname(ruta), { recursive: true });
  writeFileSync(ruta, dice);
  return ruta;
};
dejar(
  join(trabajo, '_control/alta.json'),
  JSON.stringify({
    ejercicios: {
      2026: { espejos: { cliente: espejo } },
      2027: { espejos: { cliente: join(casa, 'el que sigue') } },
    },
  }),
);

let auxiliar: boolean;
let contesta: Record<string, { codigo: number; salida: string } | undefined>;
const corridos: string[][] = [];
const dichos: unknown[] = [];
const abiertos: string[] = [];
const aprobados: string[] = [];
beforeEach(() => {
  auxiliar = false;
  contesta = {};
  dichos.length = corridos.length = abiertos.length = aprobados.length = 0;
});

const revision = crearRevision({
  conocida: (una: unknown): una is Trabajo => una === trabajo,
  alCambiar: () => {},
  alAprobar: (cual: string) => aprobados.push(cual),
  normal: '/datos/normal.json',
  puerta,
  registro: crearRegistro({ datos: casa, linux: { activo: () => false } as never }),
  quienFirma: async () => ({
    yo: auxiliar ? { titular: false, rol: null } : { sinNube: true },
    vez: 'v1',
    presentacion: 'varemo-persona',
  }),
  abrir: async (ruta: string) => {
    abiertos.push(ruta);
    return { ok: true };
  },
  async programa(
    nombre: string,
    args: string[],
    { cwd, entrada }: { cwd: string; entrada?: string },
  ) {
    corridos.push([nombre, ...args]);
    if (entrada) dichos.push(JSON.parse(entrada));
    assert.equal(cwd, trabajo);
    return contesta[`${nombre} ${args[0]}`] ?? { codigo: -1, salida: '' };
  },
} as unknown as Parameters<typeof crearRevision>[0]);

const dice = (dicho: unknown) => ({ codigo: 0, salida: JSON.stringify(dicho) });
const pedido: PedidoDeAprobar = {
  trabajo,
  rubro: '500',
  papel: '-Bancos',
  corrida: 'c1',
  quien: ' Ana ',
  nota: '-hay que\nver',
  confirmado: false,
  sinAbrir: true,
  sinFuentes: true,
  deTodosModos: false,
  vio: { 'entregas/Bancos.xlsx': 'a1' },
  pendientes: ['P1', 'P2'],
};

test('una fuente se abre por su lugar en la lista: sólo documentos de las copias, y nada de fuera', async () => {
  const rutas = [
    dejar(join(espejo, 'archivos/Bancos/Estado.pdf')),
    dejar(join(espejo, 'archivos/Bancos/Estado.exe')),
    dejar(join(casa, 'ajeno.pdf')),
    join(espejo, 'archivos/liga.pdf'),
    null,
    dejar(join(`${trabajo} (espejos)`, '2026/sat/retirados/2026-12-24/facturas/A1.xml')),
    dejar(join(`${trabajo} (espejos)`, '2026/sat/datos/B.xml')),
    dejar(join(`${trabajo} (espejos)`, '2026/legajo/archivos/Se movió.pdf')),
    // Lo que pasó después del cierre.
    dejar(join(casa, 'el que sigue/archivos/Banco enero.pdf')),
  ];
  symlinkSync(rutas[2]!, rutas[3]!);
  const cual = { trabajo, corrida: 'c1' };
  assert.ok((await revision.abrirFuenteDelPapel({ ...cual, i: 0 })).error);
  assert.equal((await revision.fuentesDelPapel(cual)).sinLeer, true);
  contesta['legajo.py fuentes'] = dice({
    fuentes: rutas.map(ruta => ({ archivo: 'Estado.pdf', de: '', lugar: '', ruta })),
  });
  const { fuentes } = await revision.fuentesDelPapel(cual);
  assert.ok(!JSON.stringify(fuentes).includes(casa));
  const salio = [];
  for (const i of [...rutas.keys(), rutas.length, -1]) {
    const abrir = () => revision.abrirFuenteDelPapel({ ...cual, i });
    if (!(await enElAno(trabajo, '2026', abrir)).error) salio.push(i);
  }
  assert.deepEqual(salio, [0, 1, 5, 7, 8]);
  // De lo que no es un documento se abre su carpeta.
  assert.deepEqual(abiertos, [rutas[0], dirname(rutas[0]!), rutas[5], rutas[7], rutas[8]]);
  assert.deepEqual((await revision.fuentesDelPapel({ trabajo, corrida: '../c1' })).fuentes, []);
  const ajena = { ...cual, trabajo: comoTrabajo(join(casa, 'otra')) };
  assert.ok((await revision.abrirFuenteDelPapel({ ...ajena, i: 0 })).error);
});

test('si no se puede revisar todavía, se dice por qué', async () => {
  const porQue = async () => {
    const dicho = await revision.pendientesDelPapel(pedido);
    return 'error' in dicho ? dicho.error : null;
  };
  contesta['pendientes.py del_papel'] = dice([]);
  assert.match((await porQue())!, /^No se pudo leer lo que tiene abierto/);
  const error = 'No se pudo leer “Bancos”: ciérralo y vuelve a intentarlo.';
  const salida = JSON.stringify({ error, por: 'x' });
  contesta['huellas.py antes_de_aprobar'] = { codigo: 1, salida };
  assert.equal(await porQue(), error);
  contesta['huellas.py antes_de_aprobar'] = dice({ estado: 'igual', vio: {} });
  assert.equal(await porQue(), null);
});

test('lo que escribe la persona llega entero al programa, y sólo a la auditoría que tuvo a la vista', async () => {
  contesta['avance.py aprobar'] = dice({ ok: true, visible: 'Sí' });
  assert.deepEqual(await revision.aprobarPapel(pedido), { ok: true, visible: 'Sí' });
  assert.deepEqual(corridos.pop(), [
    'avance.py',
    'aprobar',
    '--desde=-',
    '--normal=/datos/normal.json',
    '--json',
  ]);
  // Por su entrada: los argumentos de un proceso los lee cualquier cuenta de la compu.
  assert.deepEqual(dichos, [
    {
      rubro: '500',
      nombre: '-Bancos',
      quien: 'Ana',
      nota: '-hay que ver',
      corrida: 'c1',
      vio: { 'entregas/Bancos.xlsx': 'a1' },
      vistos: ['P1', 'P2'],
      sin_abrir: true,
      sin_fuentes: true,
      confirmado: false,
      de_todos_modos: false,
    },
  ]);
  const ajeno = { ...pedido, trabajo: comoTrabajo(join(casa, 'otra')) };
  assert.match(JSON.stringify(await revision.aprobarPapel(ajeno)), /Primero elige una auditoría/);
  auxiliar = true;
  for (const [activo, frase] of [
    [true, /el encargado o el socio/],
    [false, /"ok":true/],
  ] as const) {
    contesta['equipo.py estado'] = dice({ activo });
    assert.match(JSON.stringify(await revision.aprobarPapel(pedido)), frase);
  }
  contesta['equipo.py estado'] = undefined;
  assert.match(JSON.stringify(await revision.aprobarPapel(pedido)), /No se pudo saber/);
  assert.equal(corridos.filter(([, que]) => que === 'aprobar').length, 1);
});

test('si a quien lo anota lo matan, se dice lo que de verdad quedó', async () => {
  // La nota con que se aprobó le llega al asistente aunque no haya contestado quien la anotó.
  contesta['avance.py aprobacion'] = dice({ vez: 'v1', mensaje: 'M', visible: 'V' });
  assert.deepEqual(await revision.aprobarPapel(pedido), { ok: true, mensaje: 'M', visible: 'V' });
  // Con la primera de dos firmas todavía no está aprobado.
  contesta['avance.py aprobacion'] = dice({ vez: 'v1', estado: 'listo' });
  assert.deepEqual(await revision.aprobarPapel(pedido), { ok: true, falta_el_socio: true });
  const casos: [vez: string | null | undefined, frase: RegExp][] = [
    ['v1', /^{"ok":true}$/],
    ['el clic de otra vez', /No se pudo anotar/],
    [null, /No se pudo anotar/],
    [undefined, /No se pudo saber si quedó/],
  ];
  for (const [vez, frase] of casos) {
    contesta['avance.py aprobacion'] = vez === undefined ? undefined : dice({ vez });
    assert.match(JSON.stringify(await revision.aprobarPapel(pedido)), frase);
  }
  contesta['avance.py aprobar'] = {
    codigo: 1,
    salida: '{"error":"No está.","por":"no_esta_el_papel"}',
  };
  assert.match(JSON.stringify(await revision.aprobarPapel(pedido)), /"No encontré ese papel/);
  // Se cuenta cada uno que sí quedó.
  assert.deepEqual(aprobados, [trabajo, trabajo, trabajo]);
});
