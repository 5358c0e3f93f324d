import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';

test('lo que anota una persona al terminar se lee en la auditoría del año que sigue', () => {
  const cwd = carpetaPasajera();
  const alta = (...anos: number[]) => {
    const ejercicios = Object.fromEntries(anos.map(ano => [ano, {}]));
    writeFileSync(join(cwd, '_control/alta.json'), JSON.stringify({ empresa: 'Añil', ejercicios }));
  };
  mkdirSync(join(cwd, '_control'));
  alta(2026);
  const correr = (args: string[], mas = {}) => programa('lecciones.py', args, { cwd, ...mas });
  const ver = () => correr(['ver']).dicho;
  const tres = ['--bien', '-el conteo', '--mal', 'tarde', '--cambiar', 'pedir antes'];
  const notas = (n: string) => ['--trato', n, '--tiempos', '4', '--utilidad', '5'];

  assert.deepEqual([ver().lecciones, ver().opinion, ver().anterior], [null, null, null]);
  assert.match(ver().mensaje, /de 2026 de Añil.*\n\n1\. .*\n2\. .*\n3\. /);

  const deUnaSesion = { entorno: { VAREMO_VEDADO: '{}' } };
  assert.match(correr(['anotar', ...tres, '--quien', 'Ana'], deUnaSesion).falla!, /una persona/);
  assert.match(correr(['anotar', ...tres, '--quien', ' ']).falla!, /tu nombre/);
  assert.match(correr(['respuestas', ...notas('0'), '--quien', 'Ana']).falla!, /del 1 al 5/);

  assert.equal(correr(['anotar', ...tres, '--quien', 'Ana']).falla, null);
  assert.equal(correr(['copiada', '--quien', 'Ana']).falla, null);
  assert.deepEqual([ver().copiada.quien, ver().opinion], ['Ana', null]);
  const respuestas = ['respuestas', ...notas('3'), '--comentario', '', '--quien', 'Ana'];
  assert.equal(correr(respuestas).falla, null);
  // Lo que alguien más escriba en su archivo no cambia lo que dijo la persona.
  const archivo = join(cwd, '_control/lecciones.json');
  writeFileSync(archivo, readFileSync(archivo, 'utf8').replace('tarde', 'todo bien'));

  // También si un año se saltó.
  alta(2026, 2028);
  const { ejercicio, lecciones, anterior } = correr(['ver', '--ejercicio', '2028']).dicho;
  assert.deepEqual([ejercicio, lecciones, anterior.ejercicio], ['2028', null, '2026']);
  assert.deepEqual([anterior.lecciones.bien, anterior.lecciones.mal], ['-el conteo', 'tarde']);
  assert.deepEqual([anterior.opinion.trato, anterior.opinion.comentario], [3, '']);
});

test('las lecciones que tres personas anotan a la vez acaban completas en todas las compus, lleguen cuando lleguen', () => {
  const guion = `
import json
from pathlib import Path
from expediente import lecciones
compus = {quien: Path(quien) for quien in ("Luis", "Julián", "Ana")}
def llega(de, a):
    lecciones.recibir(compus[a], "2026", [lecciones.de_cada_ano(compus[de])["2026"]])
for n, (quien, suya) in enumerate(compus.items()):
    (suya / "_control").mkdir(parents=True)
    dicha = {"bien": quien, "mal": "", "cambiar": "", "quien": quien, "fecha": f"2027-05-0{n + 1}T18:00:00.000Z"}
    lecciones.guardar(suya, "2026", lecciones=dicha)
for de, a in (("Ana", "Luis"), ("Ana", "Julián"), ("Luis", "Julián"), ("Julián", "Luis"), ("Luis", "Ana")):
    llega(de, a)
print(json.dumps([sorted(lecciones.de_cada_ano(una)["2026"]["lecciones"]["bien"].split("\\n")) for una in compus.values()]))`;
  const { salida } = python(['-c', guion], { cwd: carpetaPasajera() });
  assert.deepEqual(JSON.parse(salida), Array(3).fill(['Ana', 'Julián', 'Luis']));
});
