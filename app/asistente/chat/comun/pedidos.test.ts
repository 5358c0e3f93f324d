import assert from 'node:assert/strict';
import { beforeEach, test } from 'node:test';
import type { Almacen } from '../../../cimientos/piezas/comun/almacen.ts';
import * as Detenidos from './detenidos.ts';
import {
  alTerminarTurno,
  fijarCopiaInicial,
  fijarRazonGeneral,
  razonOcupado,
  SIN_CONEXION,
  TRABAJANDO,
} from './enfila.ts';
import * as Guardadas from './juntas.ts';
import { type Grupo, Juntas } from './juntas.ts';

const valores = new Map<string, string>();
const almacen: Almacen = {
  getItem: nombre => valores.get(nombre) ?? null,
  setItem: (nombre, valor) => void valores.set(nombre, valor),
  removeItem: nombre => void valores.delete(nombre),
};
beforeEach(() => valores.clear());

test('lo detenido se dice una sola vez, en su auditoría, con los últimos ocho pedidos', () => {
  const pedidos = Array.from({ length: 10 }, (_, i) => `Pedido ${i}`);
  Detenidos.anotar(almacen, '/a', pedidos);
  Detenidos.anotar(almacen, '/a', [
    'Pedido 9',
    ' dos\n renglones ',
    `${'x'.repeat(198)}${'🙂'.repeat(50)}`,
    '  ',
  ]);
  assert.equal(Detenidos.tomar(almacen, '/b'), null);
  const tomado = Detenidos.tomar(almacen, '/a');
  // Medio emoji al final dejaría sin leer todo el mensaje.
  assert.deepEqual(tomado?.lista, [...pedidos.slice(4), 'dos renglones', `${'x'.repeat(198)}…`]);
  assert.match(
    tomado.texto,
    /^\[Aviso de Varemo, de parte de la persona\] .*antes \(“Pedido 4”; “/,
  );
  assert.equal(Detenidos.tomar(almacen, '/a'), null);
  Detenidos.devolver(almacen, '/a', tomado);
  assert.deepEqual(Detenidos.leer(almacen, '/a')?.lista, tomado.lista);
});

test('detener sin saber qué también se avisa, y un guardado roto cuenta como ninguno', () => {
  Detenidos.anotar(almacen, '/a', []);
  assert.match(Detenidos.tomar(almacen, '/a')!.texto, /Lo que pidió antes lo detuvo: no/);
  for (const roto of ['{', '7', '{"lista":3}']) {
    valores.set(`${Detenidos.LLAVE}/a`, roto);
    assert.equal(Detenidos.tomar(almacen, '/a'), null);
  }
});

function juntas() {
  const grupos: Grupo[] = [];
  const cuentas = new Map<number, () => void>();
  let cuenta = 0;
  const todas = new Juntas({
    alSoltar: grupo => void grupos.push(grupo),
    alCambiar: respuestas => Guardadas.guardar(almacen, '/a', respuestas),
    reloj: {
      poner(f) {
        cuentas.set(++cuenta, f);
        return cuenta;
      },
      quitar: cual => void cuentas.delete(cual as number),
    },
  });
  const pasaElTiempo = () => {
    for (const f of cuentas.values()) f();
  };
  return { todas, grupos, cuentas, pasaElTiempo };
}
const responde = (id: string, dice = id) => ({ id, mensaje: `[${id}] ${dice}`, visible: dice });

test('las respuestas salen juntas, una por tarjeta, cuando la persona deja de contestar', () => {
  const { todas, grupos, cuentas, pasaElTiempo } = juntas();
  for (const r of [responde('Q1', 'No'), responde('Q2', 'Sí'), responde('Q1', 'Sí, mejor')])
    todas.agregar(r);
  todas.posponer();
  assert.equal(cuentas.size, 1);
  pasaElTiempo();
  assert.deepEqual(grupos[0]?.ids, ['Q2', 'Q1']);
  assert.equal(grupos[0].mensaje, '[Q2] Sí\n\n[Q1] Sí, mejor');
  assert.equal(grupos[0].visible, 'Sí\nSí, mejor');
  assert.deepEqual([todas.pendientes(), cuentas.size, valores.size], [[], 0, 0]);
});

test('lo que no pudo salir espera delante de lo nuevo y sobrevive al cierre y al cambio', () => {
  const { todas, grupos, cuentas, pasaElTiempo } = juntas();
  todas.agregar(responde('Q1'));
  pasaElTiempo();
  todas.agregar(responde('Q2'));
  todas.devolver(grupos[0]!);
  assert.deepEqual(todas.pendientes(), ['Q1', 'Q2']);
  // Si mientras se contestó otra cosa, vale la última.
  todas.devolver({ respuestas: [responde('Q1'), responde('Q2', 'La de antes')] });
  assert.match(valores.get(`${Guardadas.LLAVE_JUNTAS}/a`)!, /Q2\] Q2/);
  todas.descartar();
  assert.deepEqual([todas.pendientes(), cuentas.size], [[], 0]);
  const guardadas = JSON.parse(valores.get(`${Guardadas.LLAVE_JUNTAS}/a`)!);
  valores.set(`${Guardadas.LLAVE_JUNTAS}/a`, JSON.stringify([...guardadas, { id: 'Q3' }, null]));
  todas.devolver({ respuestas: Guardadas.leer(almacen, '/a') });
  assert.deepEqual(todas.soltar()?.ids, ['Q1', 'Q2']);
  assert.deepEqual(Guardadas.leer(almacen, '/a'), []);
});

test('al abrir otra vez salen las respuestas que no llegaron, y ninguna dos veces', () => {
  const salio = '2026-10-27T21:05:00.000Z';
  const guardadas = [
    { ...responde('Q1', 'Sí'), salio },
    { ...responde('Q2', 'No'), salio },
    responde('Q3', 'Sí'),
  ];
  const dicho = (texto: string, t: string) => ({ t, quien: 'persona', texto }) as const;
  const chat = [dicho('No', '2026-10-27T20:00:00.000Z'), dicho('Va\nSí', salio)];
  assert.deepEqual(Guardadas.porMandar(guardadas, chat), [
    responde('Q2', 'No'),
    responde('Q3', 'Sí'),
  ]);
});

test('lo que se contestó en otro año dice de cuál es, una vez', () => {
  const en = (mensaje: string) =>
    Guardadas.conSuAno({ id: 'Q1', mensaje, visible: 'Sí', ejercicio: '2026' }, '2027');
  assert.match(en('Sí.'), /^Sí\. Es del ejercicio 2026, .*\(--ejercicio 2026\)\.$/);
  assert.equal(en(en('Sí.')), en('Sí.'));
  assert.equal(Guardadas.conSuAno({ ...responde('Q1'), ejercicio: '2027' }, '2027'), '[Q1] Q1');
});

test('un botón dice la primera razón por la que no puede pedir', () => {
  const razon = (como: object) => razonOcupado({ conectado: true, ocupado: true, ...como });
  assert.equal(razon({}), TRABAJANDO);
  assert.equal(razon({ aunqueTrabaje: true }), null);
  fijarCopiaInicial('Espera la copia');
  assert.equal(razon({ aunqueTrabaje: true }), 'Espera la copia');
  assert.equal(razon({ aunqueTrabaje: true, sinCliente: true }), null);
  assert.equal(razon({ conectado: false }), SIN_CONEXION);
  fijarRazonGeneral('Ya no tienes acceso');
  assert.equal(razon({ conectado: false }), 'Ya no tienes acceso');
  fijarCopiaInicial(null);
  fijarRazonGeneral(null);
});

test('al acabar el turno, lo que está en fila sale, espera o se quita', () => {
  const fin = {
    enFila: 'revisar',
    detenido: false,
    sinRespuesta: false,
    otroTurno: false,
    aplica: true,
  };
  const casos: [Partial<typeof fin> | { enFila: null }, object][] = [
    [{}, { mandar: true }],
    [{ enFila: null }, {}],
    [{ otroTurno: true, aplica: false }, {}],
    [{ aplica: false }, { quitar: 'no_aplica' }],
    [{ detenido: true, otroTurno: true }, { quitar: 'detenido' }],
    [{ sinRespuesta: true }, { quitar: 'sin_respuesta' }],
  ];
  for (const [como, decision] of casos)
    assert.deepEqual(alTerminarTurno({ ...fin, ...como }), decision);
});
