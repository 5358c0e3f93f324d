import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, symlinkSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { python } from '../de-prueba.ts';

/** Lo que el gancho le dice al asistente. */
function gancho(nombre: string, entrada: object, entorno: NodeJS.ProcessEnv): string {
  const { salida } = python([join(RAIZ, 'plugin/hooks', nombre)], { entrada, entorno });
  return salida && JSON.parse(salida).hookSpecificOutput.additionalContext;
}

test('cada sesión sabe a qué viene, y un asunto largo no se corta', () => {
  const VAREMO_COMPACT = carpetaPasajera();
  const dice = (entorno: NodeJS.ProcessEnv) =>
    gancho('inicio.py', { source: 'startup' }, { VAREMO_ROL: '', VAREMO_COMPACT, ...entorno });
  const pendiente = JSON.stringify({ id: 'P3', observado: 'ñ'.repeat(25_000) });
  const casos: [NodeJS.ProcessEnv, RegExp][] = [
    [{}, /lanzar_papel[\s\S]*no lo supongas/],
    [{ VAREMO_PERSONA: 'Eva Luna' }, /Te escribe Eva Luna: lo que decida se anota a su nombre/],
    [{ VAREMO_ROL: 'papel' }, /Haces un solo papel/],
    [{ VAREMO_ROL: 'ejemplo' }, /empresa inventada/],
    [{ VAREMO_ROL: 'platica', VAREMO_CORRECCION: '{"id":"C2"}' }, /"C2"[\s\S]*concluir_correccion/],
    [{ VAREMO_ROL: 'platica', VAREMO_CORRECCION: '{"a_distancia":true}' }, /está en otra compu/],
    [{ VAREMO_ROL: 'platica', VAREMO_PENDIENTE: pendiente }, /"P3"[\s\S]*concluir_pendiente/],
  ];
  for (const [entorno, frase] of casos) {
    const dicho = dice(entorno);
    assert.match(dicho, frase);
    // Empieza con un signo para que la plática no lo enseñe como un mensaje.
    assert.match(dicho, /^<varemo>[\s\S]*se usan los nombres de todos los días/);
    assert.ok(dicho.length < 10_000, 'de ahí en adelante Claude Code no lo enseña');
  }
  assert.equal(readFileSync(join(VAREMO_COMPACT, 'asunto.json'), 'utf8'), pendiente);
});

test('quien sólo platica sabe dónde leer los papeles y lo del cliente, si la auditoría está en esta compu, y las normas', () => {
  const VAREMO_TRABAJO = join(carpetaPasajera(), 'Añil');
  const VAREMO_NORMAS = carpetaPasajera();
  const suyo = { VAREMO_TRABAJO, VAREMO_NORMAS, VAREMO_PENDIENTE: '{"id":"P3"}' };
  const dice = (VAREMO_ROL: string) => gancho('inicio.py', {}, { VAREMO_ROL, ...suyo });
  assert.ok(dice('platica').includes(VAREMO_NORMAS));
  assert.doesNotMatch(dice('platica'), /espejos/);
  mkdirSync(`${VAREMO_TRABAJO} (espejos)`);
  for (const rol of ['platica', 'aclaracion', 'ejemplo'])
    assert.match(dice(rol), /Añil\/entregas"[\s\S]*Añil \(espejos\)"/, rol);
});

test('antes de compactarse se le pide guardar por dónde va, y después lo recibe', () => {
  const VAREMO_COMPACT = carpetaPasajera();
  const paso = (miles: number) => {
    writeFileSync(
      join(VAREMO_COMPACT, 'contexto.json'),
      JSON.stringify({ pct: 1, tokens: miles * 1000 }),
    );
    return gancho('espera.py', {}, { VAREMO_COMPACT, VAREMO_ESPERA: '' });
  };
  assert.equal(paso(120), '');
  assert.match(paso(140), /guardar_retomar/);
  assert.equal(paso(250), '');
  assert.match(paso(280), /guardar_retomar/, 'en una ventana más grande sigue creciendo');
  writeFileSync(join(VAREMO_COMPACT, 'retomar.md'), 'Voy en bancos');
  // Quien le escribe pudo cambiar desde que se abrió.
  writeFileSync(join(VAREMO_COMPACT, 'quien.txt'), 'Luis Mora');
  const entorno = { VAREMO_COMPACT, VAREMO_PERSONA: 'Ana Solís', VAREMO_ROL: '' };
  assert.match(
    gancho('inicio.py', { source: 'compact' }, entorno),
    /Te escribe Luis Mora[\s\S]*Voy en bancos/,
  );
  assert.match(paso(140), /guardar_retomar/, 'la siguiente vez se le vuelve a pedir');
});

test('la ayuda de un programa también usa los nombres de todos los días', () => {
  const ayuda = (nombre: string, accion: string) =>
    python([join(RAIZ, 'plugin/programas', nombre), accion, '--help']).salida;
  assert.match(ayuda('pendientes.py', 'cerrar'), /--con\b[\s\S]*copia de la carpeta/);
  assert.doesNotMatch(ayuda('pendientes.py', 'cerrar'), /espejo/i);
  // La guía le dice al asistente que así sepa qué opciones lleva cualquiera.
  assert.match(ayuda('avance.py', 'llego'), /llego --rubro R --nombre N --archivo A/);
});

test('lo que la sesión nombra desde sus borradores es de su auditoría, si ahí está', () => {
  const casa = carpetaPasajera();
  const en = (...partes: string[]) => join(casa, ...partes);
  for (const una of ['Añil', 'de verdad/borradores']) mkdirSync(en(una), { recursive: true });
  // En una Mac, la carpeta de lo temporal es una liga.
  symlinkSync(en('de verdad'), en('tmp'));
  writeFileSync(en('Añil/Balanza.csv'), '');
  writeFileSync(en('de verdad/borradores/prueba.py'), '');
  const entorno = {
    VAREMO_TRABAJO: en('Añil'),
    VAREMO_BORRADORES: en('tmp/borradores'),
    VAREMO_VEDADO: '[]',
    VAREMO_VEDADO_AL_DIA: '',
  };
  const pide = (tool_name: string, tool_input: object) => {
    const entrada = { tool_name, tool_input, cwd: en('de verdad/borradores') };
    const { salida } = python([join(RAIZ, 'plugin/hooks/vedado.py')], { entrada, entorno });
    return salida && JSON.parse(salida).hookSpecificOutput;
  };
  const aqui = (nombre: string) => ({ file_path: en('de verdad/borradores', nombre) });
  const alla = (nombre: string) => ({ file_path: en('Añil', nombre) });
  for (const [herramienta, dicho, queda] of [
    ['Read', aqui('Balanza.csv'), alla('Balanza.csv')],
    ['Write', aqui('ESTADO_ACTUAL.md'), alla('ESTADO_ACTUAL.md')],
    ['Write', aqui('instructivos/Arqueo.md'), alla('instructivos/Arqueo.md')],
    ['Glob', { pattern: '*.csv' }, { pattern: '*.csv', path: en('Añil') }],
    ['Grep', { pattern: 'x', path: '.' }, { pattern: 'x', path: en('Añil') }],
  ] as const)
    assert.deepEqual(pide(herramienta, dicho).updatedInput, queda, JSON.stringify(dicho));
  for (const [herramienta, dicho] of [
    ['Read', aqui('prueba.py')],
    ['Write', aqui('otra.py')],
    ['Write', alla('MAPA_2026_500.md')],
  ] as const)
    assert.equal(pide(herramienta, dicho), '', JSON.stringify(dicho));
  for (const ruta of [
    '_control/avance.json',
    'entregas/Arqueo.xlsx',
    'Programa.xlsx',
    // La ficha sólo cambia por sus herramientas, y nada de lo que se escribe a mano pide algo al abrirse.
    'EMPRESA_Añil.md',
    'empresa_0.md',
    'instructivos/Resumen.doc',
    'instructivos/Arqueo.html',
  ])
    assert.equal(pide('Write', alla(ruta)).permissionDecision, 'deny', ruta);
  const corrida = '20261009-180000';
  const mesa = (nombre: string) => alla(`_control/corridas/${corrida}/mesa/${nombre}`);
  assert.equal(pide('Write', mesa('Nota.md')).permissionDecision, 'deny', 'no hace ese papel');
  Object.assign(entorno, { VAREMO_CORRIDA: corrida, VAREMO_ROL: 'papel' });
  assert.equal(pide('Write', mesa('Nota.md')), '');
  for (const suya of [mesa('Nota.rtf'), alla('instructivos/Arqueo.md')])
    assert.equal(pide('Write', suya).permissionDecision, 'deny', suya.file_path);
});
