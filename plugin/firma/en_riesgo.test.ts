/*
 * Checks what the person who signs is told before signing about overdue questions and about
 * documents carrying instructions. The helper writes the report date, the questions and the
 * documents as control records, runs the calendar program on a fixed day and keeps the phrases on
 * these two subjects. The tests then match the wording, the counts and the order. The test with a
 * second computer skips that command and calls ver from inline Python.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../de-prueba.ts';
import { auditoriaPorFirmar, type Dicho } from './de-prueba.ts';

/**
 * The overrides are spread last, so a test can add fields or replace a default. Without vence a
 * question has no deadline.
 */
const pendiente = (id: string, suyo: object) => ({
  id,
  ejercicio: '2026',
  estado: 'abierta',
  fecha: '2026-10-09T18:00:00.000Z',
  titulo: 'Duda',
  observado: 'Algo.',
  pregunta: '¿Y eso?',
  ...suyo,
});
const ORDEN = { archivo: 'Auxiliar.xlsx', donde: 'hoja Enero', dice: 'pedía no decir un ajuste' };

/** Con el informe prometido para ese día; contesta lo que quien firma sabe antes, el 15 de octubre. */
function antesDeFirmar(informe: string, pendientes: object[], documentos: object[] = []): string[] {
  const { correr, dejar } = auditoriaPorFirmar();
  dejar('avance', {
    version: 1,
    ejercicios: { 2026: { rubros: [], papeles: [], fechas: { informe: { fecha: informe } } } },
  });
  dejar('pendientes', { version: 1, materialidades: {}, pendientes });
  dejar('sospechosos', { version: 1, documentos });
  // Pinning the day to 15 October keeps the result independent of the clock: deadlines of the 12th
  // and 13th have passed, that of the 30th has not.
  const { dicho } = correr('calendario.py', ['visor', '--hoy', '2026-10-15']) as { dicho: Dicho };
  const { mas }: { mas: string[] } = dicho.antes_de_firmar;
  return mas.filter(frase => /en riesgo el informe|instrucciones/.test(frase));
}

test('con el informe cerca se dice lo que no ha llegado ni se ha contestado', () => {
  const tarde = (fecha: string) => ({ vence: { fecha, por: 'antes de bancos' } });
  const suyos = [
    pendiente('P3', {
      ...tarde('2026-10-12'),
      para_el_cliente: { area: 'Banco', pide: 'El contrato' },
    }),
    pendiente('P4', tarde('2026-10-13')),
    pendiente('P5', tarde('2026-10-30')),
  ];
  // P3 was asked of the client and P4 was not, so they give separate phrases, client first. P5 is
  // not yet due, and demas would catch a third phrase.
  const [cliente, equipo, ...demas] = antesDeFirmar('2026-10-28', suyos);
  assert.match(
    cliente!,
    /^1 cosa que se le pidió al cliente no ha llegado y pone en riesgo el informe \(lo primero, desde el 12 de octubre de 2026\): ¿limita/,
  );
  assert.match(equipo!, /^1 pendiente vencido sin respuesta pone en riesgo el informe \(P4\)/);
  assert.deepEqual(demas, []);
  // The same overdue questions say nothing when the report is more than five months away.
  assert.deepEqual(antesDeFirmar('2027-03-31', suyos), []);
});

test('lo vencido que nadie ha contestado en otra compu también lo sabe quien firma', () => {
  const alla = auditoriaPorFirmar();
  const vence = { fecha: '2026-10-12', por: 'antes de bancos' };
  const pendientes = [pendiente('P4', { vence }), pendiente('P5', {})];
  alla.dejar('pendientes', { version: 1, materialidades: {}, pendientes });
  const aqui = auditoriaPorFirmar();
  const fechas = { informe: { fecha: '2026-10-28' } };
  aqui.dejar('avance', {
    version: 1,
    ejercicios: { 2026: { rubros: [], papeles: [], fechas } },
  });
  // las_demas is replaced before ver runs. The empty second record must neither fail nor add a
  // phrase.
  const guion = `
import json, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from equipo.publicado.preguntas import pendientes
from firma.caso import Caso
from firma.en_riesgo import ver
alla = {"compu": "a", "persona": "Ana Solís", "pendientes": pendientes(Path(sys.argv[1]), "2026", [])}
papeles.las_demas = lambda *_: [alla, {}]
print(json.dumps(ver(Caso(Path("."), "2026", date(2026, 10, 15))).mas))`;
  const { salida } = python(['-c', guion, alla.cwd], { cwd: aqui.cwd });
  const mas: string[] = JSON.parse(salida.trim().split('\n').at(-1)!);
  assert.match(
    mas.join(),
    /^en la compu de Ana Solís, 1 pendiente vencido sin respuesta pone en riesgo el informe \(P4\)/,
  );
});

test('los documentos con instrucciones van juntos, y primero el que se apartó', () => {
  const hallado = pendiente('P9', { orden_en_documento: ORDEN });
  const apartado = { id: 'D1', nombre: 'Contrato.docx', estado: 'apartado', ejercicio: '2026' };
  const [uno, ...nada] = antesDeFirmar('2027-03-31', [hallado]);
  assert.match(
    uno!,
    /^un documento traía instrucciones .* no lo ha revisado: “Auxiliar\.xlsx” \(P9; lo encontró quien lo abrió\)\. No se obedeció/,
  );
  assert.deepEqual(nada, []);
  // P12 and D1 point at each other and count once, so the total is 2, not 3. D1 leads although P9
  // comes first in the list.
  const [dos] = antesDeFirmar(
    '2027-03-31',
    [hallado, pendiente('P12', { sospechoso: 'D1' })],
    [{ ...apartado, archivo: '/cliente/Contrato.docx', pendiente: 'P12' }],
  );
  assert.match(
    dos!,
    /^2 documentos traían .* no los ha revisado: “Contrato\.docx” \(P12; Varemo lo apartó y ningún papel lo usó\) y “Auxiliar\.xlsx” \(P9; lo encontró quien lo abrió\)\. No se obedecieron.*NIA 240, párrafos 13 y 14, y NIA 500, párrafo 11/,
  );
});
