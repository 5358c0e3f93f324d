import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/principal/nucleo/archivos.ts';
import { programa } from '../de-prueba.ts';

const ficha = (texto: string, mas = {}) => ({ seccion: 5, operacion: 'agregar', texto, ...mas });

test('lo que la persona acepta queda en la ficha una sola vez, y lo que se quita se va de ahí', () => {
  const cwd = carpetaPasajera();
  const control = join(cwd, '_control');
  mkdirSync(control);
  writeFileSync(join(control, 'alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const preguntas = [
    { tipo: 'ficha', ficha: ficha('El banco manda dos estados', { papel: 'Bancos' }) },
    { tipo: 'ficha', ficha: ficha('tres estados', { operacion: 'cambiar', antes: 'dos estados' }) },
    { tipo: 'si_no', titulo: 'Confirmar' },
    { tipo: 'aviso', correccion: 'C2' },
  ].map((p, i) => ({ id: `Q${i + 1}`, estado: 'abierta', ...p }));
  writeFileSync(join(control, 'preguntas.json'), JSON.stringify({ preguntas }));
  const correcciones = [1, 2].map(n => ({ id: `C${n}`, estado: 'aviso' }));
  writeFileSync(join(control, 'correcciones.json'), JSON.stringify({ correcciones }));
  const correr = (accion: string, id: string, args: string[] = [], entorno = {}) =>
    programa('preguntas.py', [accion, '--id', id, ...args], { cwd, entorno });
  const contestar = (id: string, eleccion: string, entorno = {}) =>
    correr('contestar', id, ['--eleccion', eleccion, '--quien=Ana', '--texto=-5,000'], entorno);
  const enLaFicha = () => readFileSync(join(cwd, 'EMPRESA_Muestra.md'), 'utf8');

  assert.match(contestar('Q1', 'si', { CLAUDECODE: '1' }).falla!, /lo contesta una persona/);
  assert.equal(
    contestar('Q1', 'si').dicho.visible,
    'Sí, agrégalo a la ficha (sección 5, “Bancos”).',
  );
  assert.match(contestar('Q1', 'no').falla!, /ya se contestó/);
  contestar('Q2', 'si');
  assert.match(
    enLaFicha(),
    /## 5\. Trampas de la empresa\n\n- \*\*Bancos\*\*: El banco manda tres estados\n/,
  );
  assert.match(contestar('Q3', 'asi').falla!, /no le corresponde/);
  assert.equal(contestar('Q3', 'no').dicho.mensaje, '[Q3] Ana contestó: Confirmar: no. -5,000');

  contestar('Q4', 'asi');
  const quedaron = JSON.parse(
    readFileSync(join(control, 'correcciones.json'), 'utf8'),
  ).correcciones;
  assert.deepEqual(
    quedaron.map((c: { estado: string }) => c.estado),
    ['aviso', 'retirada'],
  );

  assert.match(correr('pedir_quitar', 'Q2', ['--quien', 'Ana']).dicho.mensaje, /^\[Q2\]/);
  correr('quitar', 'Q2');
  correr('pedir_quitar', 'Q1', ['--quien', 'Ana']);
  assert.match(enLaFicha(), /dos estados/);
  correr('quitar', 'Q1');
  assert.doesNotMatch(enLaFicha(), /estados/);
});

test('un clic que se repite recibe lo mismo; la respuesta de otra pantalla no cuenta', () => {
  const cwd = carpetaPasajera();
  const control = join(cwd, '_control');
  mkdirSync(control);
  writeFileSync(join(control, 'alta.json'), '{"empresa":"Muestra","ejercicios":{"2026":{}}}');
  const preguntas = [{ id: 'Q1', estado: 'abierta', tipo: 'eleccion', titulo: 'Base' }];
  writeFileSync(join(control, 'preguntas.json'), JSON.stringify({ preguntas }));
  const contestar = (vez: string) =>
    programa(
      'preguntas.py',
      ['contestar', '--id=Q1', '--eleccion=otra', '--quien=Ana', '--texto=a\n\nb', `--vez=${vez}`],
      { cwd },
    );
  const primera = contestar('uno').dicho;
  assert.equal(primera.mensaje, '[Q1] Ana contestó: Base: a\n\nb');
  assert.deepEqual(contestar('uno').dicho, primera);
  assert.match(contestar('dos').falla!, /ya se contestó/);
  assert.equal(
    readFileSync(join(control, 'decisiones.jsonl'), 'utf8').trim().split('\n').length,
    1,
  );
});
