import assert from 'node:assert/strict';
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { iso } from '../../../app/cimientos/texto/comun/fecha.ts';
import { programa, python } from '../../de-prueba.ts';
import { auditoriaPorFirmar, type Dicho } from '../../firma/de-prueba.ts';

const en = (dias: number) => {
  const fecha = new Date();
  fecha.setDate(fecha.getDate() + dias);
  return iso(fecha);
};
const ver = (...trabajos: string[]): Dicho[] =>
  programa('semana.py', ['ver', '--json', ...trabajos.flatMap(una => ['--trabajo', una])]).dicho
    .auditorias;

test('la semana de una auditoría dice lo mismo que su panel y que su copia', () => {
  const firma1 = { quien: 'Ana Solís', fecha: '2026-10-09T18:00:00.000Z' };
  const suyos: Dicho[] = [
    { nombre: 'Bancos', estado: 'listo' },
    { nombre: 'Ventas', estado: 'listo', corrida: 'v', primera_firma: firma1 },
    { nombre: 'Caja', estado: 'listo', corrida: 'c', primera_firma: firma1 },
    { nombre: 'Inventarios', estado: 'listo', de_otra: { persona: 'Luis' } },
    { nombre: 'Pasivos', estado: 'por_corregir', corregir: [{ n: 1, pendientes: ['P3'] }] },
  ];
  const { correr, cwd, dejar, leer } = auditoriaPorFirmar(suyos);
  mkdirSync(join(cwd, '_control/corridas/v'), { recursive: true });
  writeFileSync(join(cwd, '_control/corridas/v/estado.json'), '{"id":"v","estado":"terminada"}');
  const sellar = `
import json, sys
from pathlib import Path
from papeles.revision.aprobados import sellar
sellar(Path(sys.argv[1]), "2026", {**json.loads(sys.argv[2]), "fecha_de": "nube"}, "", {}, primera=True)`;
  const deVentas = { ...firma1, rubro: '100', papel: 'Ventas', corrida: 'v' };
  assert.equal(python(['-c', sellar, cwd, JSON.stringify(deVentas)]).codigo, 0);
  const avance = leer('avance');
  avance.ejercicios[2026].fechas.informe = { fecha: en(3), quien: 'Ana' };
  dejar('avance', avance);
  const correccion = {
    ejercicio: '2026',
    origen: 'papel',
    clase: 'choca',
    que: 'Cambiar el saldo',
  };
  dejar('correcciones', {
    correcciones: [
      { ...correccion, id: 'C1', estado: 'espera_socio' },
      { ...correccion, id: 'C2', estado: 'aplicada', diferencia: { estado: 'abierta' } },
      { ...correccion, id: 'C3', estado: 'espera_socio', resuelve: { quien: 'encargado' } },
    ],
  });
  const pide = (pide: string, para: string) => ({ area: 'Bancos', pide, para, visita: 'final' });
  const pedidos = [
    pide('Marzo', en(-9)),
    pide('Abril', en(-2)),
    pide('Mayo', en(2)),
    pide('Junio', en(40)),
  ];
  correr('solicitudes.py', ['pedir', '--quien', 'Ana', '--desde', '-'], pedidos);
  const pendiente = { ejercicio: '2026', estado: 'abierta', fecha: '2026-10-09T18:00:00.000Z' };
  dejar('pendientes', {
    version: 1,
    materialidades: {},
    materialidades_recomendadas: {},
    pendientes: [
      { ...pendiente, id: 'P1', titulo: 'De todos los días', materialidad: 'menor' },
      { ...pendiente, id: 'P2', titulo: 'La provisión', materialidad: 'global' },
      { ...pendiente, id: 'P3', titulo: 'El recibo que no deja corregir', materialidad: 'menor' },
    ],
  });

  // Ya se recibió: desde entonces lo aprobado lleva el sello de alguien.
  correr('sellos.py', ['recibir', '--ya-recibida']);
  const [{ bloque, empresa, trabajo }] = ver(cwd);
  assert.deepEqual([empresa, trabajo, bloque.cerrado], ['Muestra', cwd, false]);
  assert.equal(bloque.socio.persona_id, 'p1');
  const { firma } = bloque;
  // La firma de «Caja» no lleva el sello de nadie.
  assert.deepEqual(
    [firma.revisar, firma.socio, firma.informe],
    [['Bancos', 'Caja'], ['Ventas'], en(3)],
  );
  const { antes_de_firmar: antes } = correr('calendario.py', ['visor']).dicho;
  assert.equal(firma.n_impide, antes.impide.length + 1, 'lo del panel, y lo que espera al socio');
  assert.match(firma.impide[0], /^[A-Z0-9]/);
  assert.deepEqual(bloque.diferencias, [{ id: 'C2', que: 'Cambiar el saldo' }]);
  assert.deepEqual(
    bloque.decidir
      .map(({ id, para, tipo }: Dicho) => [para, tipo, id])
      .filter(([, , id]: string[]) => id),
    [
      ['socio', 'autorizar', 'C1'],
      ['encargado', 'autorizar', 'C3'],
      ['encargado', 'pendiente', 'P2'],
      ['encargado', 'pendiente', 'P3'],
    ],
  );
  assert.deepEqual(
    bloque.vence.map(({ clave, cuantos, fecha }: Dicho) => [clave, fecha, cuantos]),
    [
      ['cliente_atrasado', en(-9), 2],
      ['cliente', en(2), 1],
      ['informe', en(3), undefined],
    ],
  );
  const salida = carpetaPasajera();
  const enSuCopia = () =>
    programa('vista.py', ['ejemplo', '--json', '--salida', salida, '--trabajo', cwd]).dicho
      .vistas[0].resumen;
  const { avance: cuenta, semana, te_espera } = enSuCopia();
  assert.deepEqual(semana, bloque);
  assert.equal(cuenta.por_aprobar, firma.n_revisar + firma.n_socio);
  assert.equal(te_espera.autorizar, 2);

  // El socio le pidió un cambio a «Ventas»: mientras no lo lleve, no espera su firma.
  const pendientes = leer('pendientes');
  const cambio = { titulo: 'Pide un cambio', papel: 'Ventas', rubro: '100' };
  // El de antes de la primera firma no cuenta: el encargado ya lo vio.
  for (const [pide_cambio, esperan] of [
    ['sin firma', ['Ventas']],
    [firma1.fecha, []],
  ]) {
    pendientes.pendientes[3] = { ...pendiente, id: 'P4', ...cambio, pide_cambio };
    dejar('pendientes', pendientes);
    const { decidir, firma } = ver(cwd)[0].bloque;
    assert.deepEqual(firma.socio, esperan);
    // A alguien le sale: sin su respuesta el papel no sigue.
    assert.ok(decidir.some(({ id, para }: Dicho) => id === 'P4' && para === 'encargado'));
  }
  // Tampoco a la encargada, que ya lo firmó, le cuenta como uno para revisar.
  const { avance: hoy, semana: suya } = enSuCopia();
  assert.equal(hoy.por_aprobar, suya.firma.n_revisar);
  // El que nadie ha firmado le sigue tocando a quien no lo pidió: la copia dice con cuál decisión se pidió.
  const sinFirma = { papel: suya.firma.revisar[0], pide_cambio: 'sin firma', decision: 'd1' };
  pendientes.pendientes[3] = { ...pendiente, id: 'P4', titulo: 'Pide un cambio', ...sinFirma };
  dejar('pendientes', pendientes);
  const { avance: sigue, empezados } = enSuCopia();
  assert.equal(sigue.por_aprobar, suya.firma.n_revisar + 1);
  const conCambios = empezados.filter(({ cambios }: Dicho) => cambios);
  assert.deepEqual(
    conCambios.map(({ nombre, cambios }: Dicho) => [nombre, cambios]),
    [[sinFirma.papel, ['d1']]],
  );
});

test('nada se vuelve a leer mientras nada cambie, y una dañada no deja a las demás sin su semana', () => {
  const una = auditoriaPorFirmar([{ nombre: 'Bancos', estado: 'listo' }]);
  const otra = auditoriaPorFirmar();
  const cuantos = () => ver(una.cwd, otra.cwd).map(({ bloque }) => bloque?.firma.n_revisar);
  assert.deepEqual(cuantos(), [1, 0]);
  const avance = una.leer('avance');
  avance.ejercicios[2026].papeles[0].estado = 'por_corregir';
  una.dejar('avance', avance);
  // Aunque alguien le ponga la hora de antes.
  utimesSync(join(una.cwd, '_control', 'avance.json'), 0, 0);
  writeFileSync(join(otra.cwd, '_control', 'alta.json'), '{');
  const [primera, segunda] = ver(una.cwd, otra.cwd);
  assert.equal(primera.bloque.firma.n_revisar, 0);
  assert.ok(segunda.error && !segunda.bloque);
});

test('la carta sin firmar espera a la primera visita, como en la agenda; una visita no se vence', () => {
  const { cwd, dejar, leer } = auditoriaPorFirmar();
  const { fechas, ...del2026 } = leer('avance').ejercicios[2026];
  const visita = (fecha: string) => ({ desde: '2026-01', hasta: '2026-12', fecha });
  const decidida = { preliminar: visita(en(-9)), final: visita(en(-2)) };
  dejar('avance', {
    ejercicios: { 2026: { ...del2026, visitas: { decidida, abierta: 'preliminar' } } },
  });
  const [{ bloque }] = ver(cwd);
  assert.deepEqual(
    bloque.vence.map(({ clave, fecha, socio }: Dicho) => [clave, fecha, socio]),
    [['carta', en(-9), true]],
  );
});

test('lo que otra compu le pidió al cliente también vence aquí, y lo que piden las dos es una cosa', () => {
  const { correr, cwd } = auditoriaPorFirmar();
  const pide = [{ area: 'Bancos', pide: 'Marzo', para: en(2), visita: 'final' }];
  correr('solicitudes.py', ['pedir', '--quien', 'Ana', '--desde', '-'], pide);
  const alla = [
    ['P1', 'Marzo', en(2)],
    ['P2', 'El contrato', en(4)],
  ].map(([id, pide, fecha]) => ({ id, para_el_cliente: { pide }, vence: { fecha } }));
  const guion = `
import json, sys
from pathlib import Path
from distancia.copias.contenido import solo_el_resumen
from equipo.entre_compus import papeles
papeles.las_demas = lambda *_: [{"compu": "a", "pendientes": json.loads(sys.argv[1])}]
print(json.dumps(solo_el_resumen(Path("."), "2026")["semana"]["vence"]))`;
  const { salida } = python(['-c', guion, JSON.stringify(alla)], { cwd });
  const vence: Dicho[] = JSON.parse(salida.trim().split('\n').at(-1)!);
  assert.deepEqual(
    vence.map(({ cuantos, fecha }) => [fecha, cuantos]),
    [
      [en(2), 1],
      [en(4), 1],
    ],
  );
});
