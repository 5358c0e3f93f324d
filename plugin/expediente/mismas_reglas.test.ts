import assert from 'node:assert/strict';
import { test } from 'node:test';
import { materialidadPorDecidir } from '../../app/agenda/visitas/comun/materialidad.ts';
import { forma as sinSociedad } from '../../app/cimientos/nucleo/comun/nombres.ts';
import {
  lasUltimas,
  leerInsistidas,
  pendientesDelEjercicio,
} from '../../app/dudas/pendientes/comun/leer.ts';
import { forma } from '../../app/firma/contexto/comun/formas.ts';
import { dinero } from '../../app/firma/cuadre/comun/filas.ts';
import { pythonAparte } from '../de-prueba.ts';

const correr = async (guion: string, entrada: unknown) => {
  const { salida } = await pythonAparte(['-c', `import json, sys\n${guion}`], { entrada });
  return JSON.parse(salida);
};

test('una cantidad se lee igual en la página y en los textos de los programas', async () => {
  // El medio centavo, el medio peso, y lo que en la máquina es un poco menos de lo que se escribió.
  const importes = [1234.565, 0.815, 0.125, -1234.565, 2_500_000, 1e15];
  const indicadores = [
    [2.25, 'veces'],
    [0.0625, 'pct'],
    [0.145, 'pct'],
    [-0.0004, 'pct'],
    [14.5, 'dias'],
    [10.5, 'pesos'],
  ] as const;
  const cifras = { global: 425_000.5, ejecucion: 318_750.5, trivial: 21_250.5 };
  const guion = `
from expediente.dinero import pesos
from expediente.materialidad import en_palabras
from firma.contexto import indicadores
importes, suyos, cifras = json.load(sys.stdin)
print(json.dumps([[*map(pesos, importes)], [indicadores.en_palabras(*uno) for uno in suyos], en_palabras(cifras)]))`;
  const [enPesos, deIndicadores, materialidad] = await correr(guion, [
    importes,
    indicadores,
    cifras,
  ]);
  assert.equal(enPesos[0], '$1,234.57');
  assert.deepEqual(enPesos, importes.map(dinero));
  assert.deepEqual(
    deIndicadores,
    indicadores.map(([valor, como]) => forma(valor, como)),
  );
  const pendientes = { materialidades_recomendadas: { 2026: cifras } };
  const enElPanel = materialidadPorDecidir(pendientes, '2026')!.texto;
  assert.deepEqual(enElPanel.match(/\$[\d,]+/g), materialidad.match(/\$[\d,]+/g));
});

test('lo que se contestó con el redondeo de una versión de antes no se vuelve a pedir', async () => {
  const guion = `
from equipo.en_comun.a_distancia import lo_dice
from papeles.revision.cuadre import _ya_se_pregunto
cifras, tarjetas, una, observados = json.load(sys.stdin)
def decidida(tarjeta):
    decision = {"tipo": "contestar", "eleccion": "asi", "empresa": "e", "ejercicio": "2026", "vio": {"recomendacion": tarjeta}}
    return lo_dice("materialidad/decidida", cifras, decision, "e", "2026")
def preguntado(observado):
    return _ya_se_pregunto({"nombre": "Caja", "rubro": "100"}, una, [{"estado": "resuelta", "observado": observado}])
print(json.dumps([[*map(decidida, tarjetas)], [*map(preguntado, observados)]]))`;
  const tarjetas = ['425,000', '425,001', '425,002'].map(
    global => `$${global} la global, $318,750 la de ejecución y $21,250 la trivial.`,
  );
  tarjetas[1] = '$425,001 la global, $318,751 la de ejecución y $21,251 la trivial.';
  const observados = ['0.12', '0.13', '0.14'].map(
    aqui => `Aquí dice ${aqui}; la de “Bancos” es 9.00.`,
  );
  const cifras = { global: 425_000.5, ejecucion: 318_750.5, trivial: 21_250.5 };
  const una = { renglon: 'Total', de: 'Bancos', aqui: 0.125, alla: 9 };
  const si = [true, true, false];
  assert.deepEqual(await correr(guion, [cifras, tarjetas, una, observados]), [si, si]);
});

test('el tipo de sociedad de una empresa se reconoce igual, con siglas o completo', async () => {
  const tipos = [
    'S.A. de C.V.',
    'Sociedad Anónima de Capital Variable',
    'Sociedad Anónima Promotora de Inversión de Capital Variable',
    'SOCIEDAD DE RESPONSABILIDAD LIMITADA DE CAPITAL VARIABLE',
    'S. de R.L.',
    'S. en C.',
    'I.A.P.',
    'S.A. de C.V., SOFOM, E.N.R.',
  ];
  const empresas = tipos.map(tipo => `Muebles Peñón, ${tipo}`);
  const guion = `
from expediente.nombres import misma_empresa, sin_sociedad
from fuentes.plantillas.de_ejemplo import se_puede_decir
todas = json.load(sys.stdin)
mismas = [[n for n, otra in enumerate(todas) if misma_empresa(una, otra)] for una in todas[:2]]
def sale(una):
    return se_puede_decir("Saldos de La Fuente", (una.replace("Muebles Peñón", "La Fuente"),))
print(json.dumps([[misma_empresa("Muebles Peñón", una), sin_sociedad(una), sale(una)] for una in todas] + mismas))`;
  const dichas = await correr(guion, empresas);
  assert.deepEqual(dichas.slice(0, -2), Array(tipos.length).fill([true, 'muebles penon', false]));
  assert.deepEqual(new Set(empresas.map(sinSociedad)), new Set(['muebles penon']));
  // Una letra suelta no se junta con las de su tipo.
  const cortas = [
    'Plan B, S.A. de C.V.',
    'Plan B S. de R.L.',
    'Casa A.B.C. A.C.',
    'H & S de Reynosa',
  ];
  const suyas = 'print(json.dumps([*map(sin_sociedad, json.load(sys.stdin))]))';
  assert.deepEqual(
    await correr(`from expediente.nombres import sin_sociedad\n${suyas}`, cortas),
    cortas.map(sinSociedad),
  );
  assert.deepEqual(cortas.map(sinSociedad), ['plan b', 'plan b', 'casa abc', 'hs de reynosa']);
  // Con otro tipo es otra; la última sólo dice más del mismo.
  assert.deepEqual(dichas.slice(-2), [
    [0, 1, 7],
    [0, 1, 7],
  ]);
});

test('un pendiente espera a alguien, o ya no, igual en su compu y en las demás', async () => {
  const aviso = (estado: string) => ({ estado, fecha: '2026-10-02', texto: 'Choca' });
  const uno = (id: string, estado: string) => ({
    id,
    ejercicio: '2026',
    estado: 'abierta',
    titulo: id,
    pregunta: '¿Va?',
    aviso: aviso(estado),
  });
  const pendientes = [
    uno('P1', 'espera_socio'),
    uno('P2', 'espera_socio'),
    uno('P3', 'abierto'),
    uno('P4', 'abierto'),
    uno('P5', 'abierto'),
  ];
  const dicha = { fecha: '2026-10-03', texto: 'Así', quien: 'Ana', eleccion: 'asi' };
  const dichas = [
    { ...dicha, id: 'P1' },
    { ...dicha, id: 'P2', decide: false },
    { ...dicha, id: 'P3', fecha: '2026-10-01' },
    { ...dicha, id: 'P3', eleccion: 'platicado', decide: false },
    ...['P4', 'P5'].map(id => ({ ...dicha, id, eleccion: 'platicado', insiste: true })),
  ];
  const insistida = { origen: 'pendiente', estado: 'espera_socio', ejercicio: '2026' };
  const correcciones = [
    { ...insistida, que: 'P4: No', resuelve: { quien: 'encargado' } },
    { ...insistida, que: 'P5: No', resuelve: { quien: 'socio' } },
  ];
  const guion = `
from pathlib import Path
from types import SimpleNamespace
from equipo.publicado import preguntas
from expediente import correcciones, pendientes
suyos, dichas, insistidas = json.load(sys.stdin)
pendientes.PENDIENTES = SimpleNamespace(todas=lambda _: suyos)
pendientes.contestado = lambda _: dichas
preguntas.APARTADOS = SimpleNamespace(todas=lambda _: [])
correcciones.CORRECCIONES = SimpleNamespace(todas=lambda _: insistidas)
a_quien = lambda p: "encargado" if p.get("espera_encargado") else "socio" if p["espera_socio"] else None
print(json.dumps([[a_quien(p), p["aviso_abierto"]] for p in preguntas.pendientes(Path("."), "2026", [])]))`;
  const van = leerInsistidas({ correcciones });
  const suyas = lasUltimas(dichas);
  const enSuCompu = pendientesDelEjercicio({ pendientes }, '2026', suyas, null, van)!;
  const dicen = await correr(guion, [pendientes, dichas, correcciones]);
  assert.deepEqual(dicen, [
    [null, false],
    ['socio', false],
    [null, false],
    ['encargado', false],
    ['socio', false],
  ]);
  assert.deepEqual(
    enSuCompu.abiertas.map(({ espera, aviso }) => [espera, aviso !== null]),
    dicen,
  );
});
