import assert from 'node:assert/strict';
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

test('un papel cita un documento por su nombre aunque el asistente dé su ruta; si hay varios iguales, con su carpeta', () => {
  const cwd = carpetaPasajera();
  const espejo = join(cwd, 'espejos (2026)');
  const alta = { empresa: 'Añil', ejercicios: { 2026: { espejos: { cliente: espejo } } } };
  for (const una of [
    '_control',
    'espejos (2026)/archivos/Enero',
    'espejos (2026)/archivos/Febrero',
  ])
    mkdirSync(join(cwd, una), { recursive: true });
  writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify(alta));
  for (const uno of ['Enero/Balanza.xlsx', 'Enero/Banco.pdf', 'Febrero/Banco.pdf'])
    writeFileSync(join(espejo, 'archivos', uno), '');
  const dadas = ['Enero/Balanza.xlsx', 'Enero/Banco.pdf', 'No está.pdf'];
  const guion = `
import json, sys
from pathlib import Path
from papeles.hechura.fuentes import como_se_citan
citas = [{"celdas": [{"documento": uno}]} for uno in sys.argv[1:]]
# Todo en una frase también dice su documento y su lugar.
assert como_se_citan(Path.cwd(), "2026", {"fuente": "Enero/Balanza.xlsx, cuenta 1102"}) == {"fuente": {"documento": "Balanza.xlsx", "lugar": "cuenta 1102"}}
assert como_se_citan(Path.cwd(), "2026", {"lugar": "Papel Sumaria, renglón Bancos"}) == {"lugar": "Papel Sumaria, renglón Bancos"}
print(json.dumps([next(iter(una["celdas"][0].values())) for una in como_se_citan(Path.cwd(), "2026", citas)]))`;
  const papeles = ['Papel Sumaria', 'Sumaria (AGENTE).xlsx', 'Materialidad global'];
  papeles.push('IVA ISR retenciones (AGENTE).xlsx', 'Papel Saldo de Aceros, S.A.');
  const suyos = ['IVA/ISR: retenciones', 'Saldo de Aceros, S.A.'].map(nombre => ({ nombre }));
  const avance = { ejercicios: { 2026: { papeles: suyos } } };
  writeFileSync(join(cwd, '_control/avance.json'), JSON.stringify(avance));
  const rutas = dadas.map(uno => join(espejo, 'archivos', uno));
  const { salida } = python(['-c', guion, 'Enero/Balanza.xlsx', ...rutas, ...papeles], { cwd });
  assert.deepEqual(JSON.parse(salida), [
    'Balanza.xlsx',
    'Balanza.xlsx',
    'Enero/Banco.pdf',
    rutas[2],
    // No son documentos: con estas palabras se vigila que sigan iguales.
    'Papel Sumaria',
    'Papel Sumaria',
    'Materialidad global',
    'Papel IVA/ISR: retenciones',
    'Papel Saldo de Aceros, S.A.',
  ]);
});

test('el documento que se cita con su carpeta se halla aunque a ella le cambien el nombre; el que está igual en un respaldo es uno', () => {
  const cwd = carpetaPasajera();
  const espejo = join(cwd, 'espejo');
  const alta = { empresa: 'Añil', ejercicios: { 2026: { espejos: { cliente: espejo } } } };
  const poner = (ruta: string, dicho: string) => {
    mkdirSync(dirname(join(espejo, ruta)), { recursive: true });
    writeFileSync(join(espejo, ruta), dicho);
    utimesSync(join(espejo, ruta), 1e9, 1e9);
  };
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify(alta));
  for (const [mes, dicho] of [
    ['Enero', 'uno'],
    ['Febrero', 'otro'],
  ] as const) {
    poner(`archivos/${mes} 2026/Banco.pdf`, dicho);
    poner(`_control/retirados/2026-12-24T101500.000Z/${mes}/Banco.pdf`, dicho);
  }
  poner('_control/retirados/2026-12-24T101500.000Z/Marzo/Banco.pdf', 'el que se borró');
  for (const carpeta of ['Legal', 'Respaldo']) poner(`archivos/${carpeta}/Acta.pdf`, 'la misma');
  const guion = `
import json, sys
from pathlib import Path
from papeles.hechura.fuentes import en_las_copias
print(json.dumps(en_las_copias(Path.cwd(), "2026", sys.argv[1:])))`;
  const citan = [
    'Año 1/Enero/Banco.pdf',
    'Enero/Banco.pdf',
    'Marzo/Banco.pdf',
    'Acta.pdf',
    'Banco.pdf',
  ];
  assert.deepEqual(JSON.parse(python(['-c', guion, ...citan], { cwd }).salida), {
    [citan[0]!]: [],
    [citan[1]!]: ['cliente/Enero 2026/Banco.pdf'],
    [citan[2]!]: [],
    'Acta.pdf': ['cliente/Legal/Acta.pdf'],
    'Banco.pdf': ['cliente/Enero 2026/Banco.pdf', 'cliente/Febrero 2026/Banco.pdf'],
  });
});

test('de varios que se llaman igual, el papel leyó el que ya estaba, aunque el que llegó después tenga fecha de antes', () => {
  const cwd = carpetaPasajera();
  const [control, espejo] = [join(cwd, '_control'), join(cwd, 'espejo')];
  const dejar = (ruta: string, dicho: object) => {
    mkdirSync(dirname(join(control, ruta)), { recursive: true });
    writeFileSync(join(control, ruta), JSON.stringify(dicho));
  };
  dejar('alta.json', { empresa: 'Añil', ejercicios: { 2026: { espejos: { cliente: espejo } } } });
  dejar('corridas/c1/estado.json', { id: 'c1', fin: '2026-11-20T18:00:00.000Z' });
  for (const [carpeta, fecha, dice = carpeta] of [
    ['Preliminar', '2026-10-05'],
    ['Final', '2027-01-20'],
    ['Respaldo', '2026-02-01'],
    // Igual al que leyó, y antes que él por orden alfabético.
    ['Anexos', '2027-01-20', 'Preliminar'],
  ] as const) {
    const ruta = join(espejo, 'archivos', carpeta, 'Balanza.xlsx');
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, dice);
    utimesSync(ruta, new Date(fecha), new Date(fecha));
  }
  const guion = `
import json
from pathlib import Path
from papeles.hechura.fuentes import en_las_copias
print(json.dumps(en_las_copias(Path.cwd(), "2026", ["Balanza.xlsx"], corrida="c1")["Balanza.xlsx"]))`;
  const leyo = () => JSON.parse(python(['-c', guion], { cwd }).salida);
  assert.deepEqual(leyo(), ['cliente/Preliminar/Balanza.xlsx', 'cliente/Respaldo/Balanza.xlsx']);
  const cita = { 'Balanza.xlsx': ['cliente/Preliminar/Balanza.xlsx'] };
  dejar('citado.json', { 2026: { papeles: { c1: { cita } } } });
  assert.deepEqual(leyo(), ['cliente/Preliminar/Balanza.xlsx']);
});

test('al cerrar un año también se cita lo que la empresa ya dio para el que sigue, sin tomarlo por lo de éste', () => {
  const cwd = carpetaPasajera();
  const copia = (ano: string) => join(cwd, 'espejos', ano, 'cliente');
  const [ejercicios, balanzas]: [Record<string, object>, string[]] = [{}, []];
  for (const [ano, suyos] of [
    ['2026', ['Balanza.xlsx']],
    ['2027', ['Balanza.xlsx', 'Banco enero.pdf']],
  ] as const) {
    ejercicios[ano] = { espejos: { cliente: copia(ano) } };
    mkdirSync(join(copia(ano), 'archivos'), { recursive: true });
    for (const uno of suyos) writeFileSync(join(copia(ano), 'archivos', uno), ano);
    balanzas.push(join(copia(ano), 'archivos/Balanza.xlsx'));
  }
  mkdirSync(join(cwd, '_control'));
  writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify({ empresa: 'Añil', ejercicios }));
  const guion = `
import json, sys
from pathlib import Path
from papeles.hechura.fuentes import como_se_citan, en_las_copias, la_copia
ano, *citas = sys.argv[1:]
citas = [como_se_citan(Path.cwd(), ano, {"documento": una})["documento"] for una in citas]
estan = en_las_copias(Path.cwd(), ano, citas)
assert all(la_copia(Path.cwd(), ano, uno).is_file() for suyos in estan.values() for uno in suyos)
print(json.dumps(estan))`;
  const estan = (ano: string, ...citas: string[]) =>
    JSON.parse(python(['-c', guion, ano, ...citas], { cwd }).salida);
  assert.deepEqual(estan('2026', ...balanzas, 'Banco enero.pdf'), {
    'Balanza.xlsx': ['cliente/Balanza.xlsx'],
    '2027/cliente/archivos/Balanza.xlsx': ['cliente de 2027/Balanza.xlsx'],
    'Banco enero.pdf': ['cliente de 2027/Banco enero.pdf'],
  });
  // Lo del anterior no es evidencia del nuevo.
  assert.deepEqual(estan('2027', balanzas[0]!), { [balanzas[0]!]: [] });
});

test('lo que dejó el auditor del año pasado es evidencia de los saldos iniciales: se pregunta de dónde viene', () => {
  const cwd = carpetaPasajera();
  const espejos = { legajo: join(cwd, 'espejo') };
  for (const una of ['_control', 'espejo/archivos']) mkdirSync(join(cwd, una), { recursive: true });
  const alta = { empresa: 'Añil', ejercicios: { 2026: { espejos } } };
  writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify(alta));
  writeFileSync(join(cwd, 'espejo/archivos/Dictamen.docx'), '');
  const guion = `
from pathlib import Path
from papeles.hechura.fuentes import por_aclarar
print([por_aclarar(Path.cwd(), "2026", papel, ["Dictamen.docx"])[2] for papel in ("Bancos", "Saldos iniciales")])`;
  assert.equal(python(['-c', guion], { cwd }).salida.trim(), "[[], ['Dictamen.docx']]");
});
