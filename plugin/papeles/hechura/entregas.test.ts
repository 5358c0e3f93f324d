// Cuál archivo es un papel: una sola respuesta para abrirlo, compararlo, aprobarlo y sellarlo.
import assert from 'node:assert/strict';
import { mkdirSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';

/**
 * The first two tests write into this same folder and the runs add up there, so each uses its own
 * run ids; the one about the full disk makes its own.
 */
const trabajo = carpetaPasajera();
function dejar(ruta: string, dice: unknown = 'x', dias = 0): string {
  const toda = join(trabajo, ruta);
  mkdirSync(dirname(toda), { recursive: true });
  writeFileSync(toda, typeof dice === 'string' ? dice : JSON.stringify(dice));
  // utimesSync takes seconds, not milliseconds. With dias = 2 the file looks 172,800 seconds old,
  // which lets a test make the right paper older than a wrong one.
  const cuando = Date.now() / 1000 - dias * 86_400;
  utimesSync(toda, cuando, cuando);
  return ruta;
}
const corrida = (id: string, estado: object, reporte?: string) => {
  dejar(`_control/corridas/${id}/estado.json`, { id, ...estado });
  if (reporte) dejar(`_control/corridas/${id}/reporte.md`, reporte);
};
dejar('_control/alta.json', { empresa: 'Añil', ejercicios: { 2026: {} } });
const correr = (nombre: string, ...args: string[]) => {
  const { falla, dicho } = programa(nombre, args, { cwd: trabajo });
  assert.equal(falla, null);
  return dicho;
};
const cuales = (...ids: string[]) =>
  correr('legajo.py', 'entregas', `--corridas=${ids.join(',')}`).entregas;

test('la que entregó su corrida; de una de antes, la que nombra su reporte o su plantilla', () => {
  const entrega = (ruta: string, dias = 0) => dejar(`entregas/${ruta}`, 'x', dias);
  entrega('2025/Bancos (AGENTE).xlsx');
  entrega('2026/viejo/Bancos (AGENTE).xlsx', 3);
  const bancos = entrega('2026/Bancos (AGENTE).xlsx', 1);
  const caja = entrega('2026/Caja chica (AGENTE).docx');
  const suma = entrega('500 EFECTIVO/2026/Sumaria (AGENTE).xlsx', 2);
  entrega('510 CLIENTES/2026/Sumaria (AGENTE).xlsx');
  const del2026 = { ejercicio: '2026' };
  // The report spells the name in capitals and the file on disk does not, yet it must be found.
  // The copy under 2025 is newer, so taking the latest Bancos would fail here.
  corrida('a', del2026, 'Quedó en `entregas/2026/BANCOS (AGENTE).xlsx`.');
  // No report here: the template's name, Caja chica, leads to “Caja chica (AGENTE).docx”. The next
  // run has neither report nor template, and gives null.
  corrida('b', { ...del2026, plantilla: 'plantillas/Caja chica.docx' });
  corrida('c', del2026);
  // También nombra otro papel, más nuevo, y otro rubro tiene uno que se llama igual.
  corrida('d', { ...del2026, rubro: '500' }, 'Sumaria (AGENTE).xlsx y Bancos (AGENTE).xlsx');
  // What the run delivered outranks its report, which names Bancos. The REVISION file comes first
  // in the list but is not the paper, so the answer is caja, the next one.
  corrida('e', { entrega: ['entregas/REVISION_x.md', caja, bancos] }, 'Bancos (AGENTE).xlsx');
  // Si su papel ya no está, otro que también entregó no es él.
  corrida('f', { entrega: ['entregas/No está (AGENTE).xlsx', bancos] });
  // En negritas, no es el que se llama como su final.
  const revision = entrega('2026/Revisión de bancos (AGENTE).xlsx', 4);
  corrida('h', del2026, '- **Revisión de bancos (AGENTE).xlsx**: lista para revisar');
  // Nine ids go in and eight values come out: of the last two, which have no run, one gives null
  // and the other has no entry at all.
  const son = cuales('a', 'b', 'c', 'd', 'e', 'f', 'h', 'no-hay', '..');
  assert.deepEqual(Object.values(son), [bancos, caja, null, suma, caja, null, revision, null]);
});

test('de un papel aprobado, la que nombra su sello, diga lo que diga después su corrida', () => {
  const [aprobada, otra] = ['Arqueo (AGENTE).xlsx', 'Otro arqueo (AGENTE).xlsx'].map(nombre =>
    dejar(`entregas/${nombre}`, nombre),
  );
  const papel = { rubro: '500', nombre: 'Arqueo', estado: 'listo', corrida: 'g' };
  const ejercicios = { 2026: { rubros: [], papeles: [papel] } };
  dejar('_control/avance.json', { version: 1, ejercicios });
  corrida('g', { entrega: [aprobada] });
  const cual = ['--rubro=500', '--nombre=Arqueo', '--quien=Ana', '--confirmado'];
  assert.deepEqual(correr('avance.py', 'aprobar', ...cual), { ok: true });
  // Approval came before this, so both the delivery list and the report now point to the other
  // file, and the approved one must still be the answer.
  corrida('g', { entrega: [otra] }, 'Otro arqueo (AGENTE).xlsx');
  assert.deepEqual(cuales('g'), { g: aprobada });
  assert.equal(correr('legajo.py', 'copia', '--corrida=g').entrega, aprobada);
  // The other file is still on disk and the run still names it, but it must not stand in for the
  // approved one: the answer is null.
  rmSync(join(trabajo, aprobada!));
  assert.deepEqual(cuales('g'), { g: null });
  // Quien lo movió sabe a dónde regresarlo.
  assert.deepEqual(correr('legajo.py', 'copia', '--corrida=g'), {
    entrega: null,
    estaba: 'entregas',
  });
});

test('si el papel no cabe en el disco, no deja nada a medias y al haber lugar se entrega', () => {
  const casa = carpetaPasajera();
  // Ignoring SIGXFSZ turns a write past the limit into an OSError instead of killing Python. The
  // 9,000 bytes are written before the limit drops to 6,000, so it is the delivery that fails.
  // Only the soft limit is lowered, which is why it can be raised again for the second try.
  const guion = `
import json, resource, signal, sys
from pathlib import Path
from papeles.hechura import entregas
signal.signal(signal.SIGXFSZ, signal.SIG_IGN)
casa, nombre = Path(sys.argv[1]), "Bancos (AGENTE).xlsx"
mesa = entregas.mesa(casa, "20261009-170000")
mesa.mkdir(parents=True)
(mesa / nombre).write_bytes(b"x" * 9000)
entregar = lambda: entregas.entregar(casa, "20261009-170000", [nombre], "entregas")
resource.setrlimit(resource.RLIMIT_FSIZE, (6000, resource.RLIM_INFINITY))
try:
    entregar()
except OSError:
    quedo = [una.name for una in casa.rglob("Bancos*")]
resource.setrlimit(resource.RLIMIT_FSIZE, (resource.RLIM_INFINITY, resource.RLIM_INFINITY))
entregar()
print(json.dumps([quedo, (casa / "entregas" / nombre).stat().st_size]))`;
  const { salida } = python(['-c', guion, casa]);
  // One name after the failure means no partial copy was left beside the original; 9000 is the
  // full size once delivered. If the first try did not fail, quedo would never be set and the
  // script would end before printing.
  assert.deepEqual(JSON.parse(salida), [['Bancos (AGENTE).xlsx'], 9000], salida);
});
