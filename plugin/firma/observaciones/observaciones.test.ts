import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';
import { CONFIRMADA, sinLoDeTodas } from '../de-prueba.ts';

function auditoria(legajo = {}) {
  const cwd = carpetaPasajera();
  mkdirSync(join(cwd, '_control'));
  const dejar = (nombre: string, dicho: object) =>
    writeFileSync(join(cwd, '_control', nombre), JSON.stringify(dicho));
  dejar('alta.json', { empresa: 'Añil', ejercicios: { 2026: {} } });
  dejar('avance.json', {
    version: 1,
    ejercicios: { 2026: { fechas: CONFIRMADA, rubros: [], papeles: [], legajo } },
  });
  const correr = (args: string[], entrada?: unknown) =>
    programa('observaciones.py', args, { cwd, entrada });
  const visor = () => programa('calendario.py', ['visor'], { cwd }).dicho;
  const seguir = (id: string, estado: string, que: string) =>
    correr(['seguimiento', '--id', id, '--estado', estado, '--que', que, '--prueba', 'Papel X']);
  return { cwd, correr, visor, seguir };
}

const una = (titulo: string, mas = {}) => ({ titulo, observado: 'Se vio.', ...mas });

test('cada observación va como dice lo último que se vio de ella', () => {
  const { cwd, correr, visor, seguir } = auditoria();
  assert.equal(visor().observaciones, undefined);
  assert.match(correr(['carta']).falla!, /no tiene observaciones/);

  const carta = [una('Caja'), una('Compras', { significativa: true }), una('Bancos')];
  const anotar = (dichas: object[]) => correr(['anotar', '--desde', '-'], dichas);
  assert.deepEqual(anotar(carta).dicho.ids, ['O1', 'O2', 'O3']);
  assert.match(visor().observaciones.texto, /^Las 3 observaciones .* están por revisar/);
  // Leer la carta otra vez no la duplica ni borra lo que ya se vio.
  assert.equal(seguir('O1', 'parcial', '-ya casi').falla, null);
  assert.deepEqual(anotar([una('CAJA', { area: 'Tesorería' })]).dicho.ids, ['O1']);
  seguir('o1', 'corregida', 'Ya la cuida otra persona.');
  seguir('O2', 'sigue', 'No hay pedidos.');

  for (const mala of [seguir('O9', 'sigue', 'x'), seguir('O3', 'lista', 'x'), anotar([{}])])
    assert.ok(mala.falla);
  assert.ok(correr(['seguimiento', '--id', 'O3', '--estado', 'sigue', '--que', 'x']).falla);

  const { observaciones, antes_de_firmar } = visor();
  assert.equal(
    observaciones.texto,
    'De las 3 observaciones de la carta del año pasado, el cliente corrigió una, una sigue igual y una está por revisar.',
  );
  assert.deepEqual(Object.keys(observaciones.notas), ['O2']);
  assert.match(observaciones.markdown, /## CAJA: corregida\n\n- \*\*Área:\*\* Tesorería\./);
  assert.deepEqual(sinLoDeTodas(antes_de_firmar.impide), []);
  assert.match(antes_de_firmar.mas.join(), /sigue igual: “Compras”.*falta ver/);

  // Lo que se anotó por error: de otra observación, con otro título o de otra carta.
  seguir('O3', 'corregida', 'Ya se compra con pedido.');
  assert.equal(seguir('O3', 'por_revisar', 'Era de O2.').falla, null);
  assert.deepEqual(anotar([{ id: 'o3', titulo: 'Cobranza' }]).dicho.ids, ['O3']);
  assert.match(visor().observaciones.markdown, /## Cobranza: por revisar\n\n- \*\*Se observó:/);
  const deOtra = anotar([una('De otra empresa')]).dicho.ids[0];
  anotar([
    { id: deOtra, ya_no: 'Era de otra empresa.' },
    { id: 'O3', titulo: 'Bancos' },
  ]);
  assert.equal(visor().observaciones.markdown, observaciones.markdown);

  const docx = join(cwd, 'carta.docx');
  assert.equal(correr(['carta', '--docx', docx]).dicho.markdown, observaciones.markdown);
  assert.ok(existsSync(docx));
});

test('la carta del año pasado que se terminó con éste ya preparado no se queda sin seguir', () => {
  const { cwd, correr, visor } = auditoria();
  const [alta, avance] = ['alta', 'avance'].map(cual => join(cwd, '_control', `${cual}.json`));
  const carta = { rubro: 'GENERALES', nombre: 'Carta de observaciones', estado: 'revisado' };
  const cerrado = '2026-12-24T18:00:00.000Z';
  const del2025 = { papeles: [carta], legajo: { fechado: { fecha: '2026-11-05' }, cerrado } };
  writeFileSync(alta!, JSON.stringify({ empresa: 'Añil', ejercicios: { 2025: {}, 2026: {} } }));
  const { ejercicios } = JSON.parse(readFileSync(avance!, 'utf8'));
  writeFileSync(avance!, JSON.stringify({ ejercicios: { ...ejercicios, 2025: del2025 } }));
  const informa = () => visor().antes_de_firmar.mas.join();
  assert.match(
    informa(),
    /falta anotar las observaciones de la carta de 2025 .*: hay que pedírselo/,
  );
  correr(['anotar', '--desde', '-'], [una('Caja')]);
  assert.doesNotMatch(informa(), /carta de 2025/);
  for (const uno of ['observaciones.json', 'anteriores/observaciones.json'])
    rmSync(join(cwd, '_control', uno));
  // La hizo otra compu: aquí nunca se empezó.
  const alla = { ...del2025, papeles: [{ ...carta, estado: 'pendiente' }] };
  writeFileSync(avance!, JSON.stringify({ ejercicios: { ...ejercicios, 2025: alla } }));
  const guion = `
import json, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
papeles.las_demas = lambda _, ejercicio: [{"papeles": json.loads(sys.argv[1])}] if ejercicio == "2025" else []
from firma.caso import Caso
from firma.observaciones import ver
print(ver(Caso(Path("."), "2026", date.today())).mas)`;
  const { salida } = python(['-c', guion, JSON.stringify([carta])], { cwd });
  assert.match(salida, /falta anotar las observaciones de la carta de 2025/);
  // Cerrado sin anotarlas, no se le pide a nadie lo que ya no se puede.
  const sinAnotar = { 2025: del2025, 2026: { ...ejercicios[2026], legajo: del2025.legajo } };
  writeFileSync(avance!, JSON.stringify({ ejercicios: sinAnotar }));
  assert.match(informa(), /no se anotaron las observaciones de la carta de 2025, ni si/);
});

test('lo que se siguió de la carta en otra compu de la auditoría también lo sabe quien firma', () => {
  const alla = auditoria();
  const carta = [una('Caja'), una('Compras', { significativa: true }), una('Bancos')];
  alla.correr(['anotar', '--desde', '-'], carta);
  alla.seguir('O1', 'corregida', 'Ya la cuida otra persona.');
  alla.seguir('O2', 'sigue', 'No hay pedidos.');
  const aqui = auditoria();
  const guion = `
import json, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from expediente.observaciones import para_las_demas
from firma.caso import Caso
from firma.cierre.para_la_empresa import gobierno
from firma.cierre.sabido import Sabido
from firma.observaciones import ver
papeles.las_demas = lambda *_: [{"persona": "Luis", "observaciones": para_las_demas(Path(sys.argv[1]), "2026")}, {}]
caso = Caso(Path("."), "2026", date.today())
print(json.dumps([ver(caso), gobierno(Sabido(caso))["markdown"]], ensure_ascii=False))`;
  const sabe = ({ cwd } = aqui) => python(['-c', guion, alla.cwd], { cwd }).salida;
  assert.match(sabe(), /sigue igual: .*Compras.*falta ver/);
  // Anotada aquí como una de tantas, el asistente la puede dar por corregida: allá es significativa, y sigue.
  const comoUnaMas = auditoria();
  comoUnaMas.correr(['anotar', '--desde', '-'], [{ ...una('Compras'), significativa: false }]);
  comoUnaMas.seguir('O1', 'corregida', 'Ya piden antes de comprar.');
  assert.match(sabe(comoUnaMas), /sigue igual: .*Compras/);
  // A la empresa se le comunica lo mismo desde cualquiera de sus compus.
  const comunica = /sigue sin corregirse:[\\n]+- Compras\./;
  assert.match(sabe(), comunica);
  // Aquí también está la carta, sin revisar, y de una ya se vio otra cosa.
  aqui.correr(['anotar', '--desde', '-'], carta);
  aqui.seguir('O3', 'corregida', 'Ya se concilian.');
  const dicho = sabe();
  assert.match(dicho, /sigue igual: .*Compras/);
  assert.match(dicho, comunica);
  assert.doesNotMatch(dicho, /falta ver|por revisar/);
  assert.match(dicho, /## Caja: corregida[^#]*Así va en la compu de Luis/);
  // La que se vio en las dos va como dice la última vez, se haya visto donde se haya visto.
  alla.seguir('O2', 'corregida', 'Ya piden antes de comprar.');
  aqui.seguir('O1', 'sigue', 'La cuida la misma persona.');
  aqui.seguir('O2', 'sigue', 'No hay pedidos.');
  alla.seguir('O2', 'corregida', 'Ya hay pedidos.');
  assert.match(sabe(), /## Caja: sigue igual.*## Compras: corregida[^#]*Así va en la compu de/);
});

test('con el legajo cerrado, lo que se dijo de la carta ya no cambia', () => {
  const { correr } = auditoria({ cerrado: '2027-05-20T18:00:00.000Z' });
  assert.match(correr(['anotar', '--desde', '-'], [una('Caja')]).falla!, /ya se cerró/);
});
