import assert from 'node:assert/strict';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { programa as correr, python } from '../../../../plugin/de-prueba.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import { crearReglasDeRevision } from './reglas.ts';

/** Lo que nadie leyó no sale: con letras así cabe una cifra. */
const SIN_VERSE = '\u200b\u200c\u{e0039}';

test('cada regla de una revisión sale una vez, un día después de que alguien la vio, a lo más tres al día', async () => {
  const trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  writeFileSync(join(trabajo, '_control', 'alta.json'), JSON.stringify({ empresa: 'Añil' }));
  const propuestas = ['uno', 'dos', 'tres', 'cuatro', 'cinco'].map((regla, i) =>
    JSON.stringify({
      tipo: 'comentario',
      id: `M${i + 1}`,
      via: 'revision',
      causa: 'regla',
      regla: `${regla}${SIN_VERSE}`,
    }),
  );
  writeFileSync(join(trabajo, '_control', 'mejoras.jsonl'), `${propuestas.join('\n')}\n`);
  const mejoras = (...args: string[]) => {
    const { dicho, falla } = correr('mejoras.py', args, { cwd: trabajo });
    assert.equal(falla, null);
    return dicho;
  };

  /** Lo que contesta quien manda, por lo que dice la regla. */
  const contesta: Record<string, object | undefined> = {};
  const salieron: string[] = [];
  let seAnota = true;
  let alSalir = (_: string): unknown => null;
  const programa: CorrerPrograma = async (nombre, args, { cwd, entrada } = {}) => {
    if (nombre === 'mejoras.py') {
      if (args[0] === 'regla_mandada' && !seAnota) return { codigo: 1, salida: '' };
      const { codigo, salida } = python([join(RAIZ, 'plugin/programas', nombre), ...args], { cwd });
      return { codigo: codigo ?? -1, salida };
    }
    const { texto, rotulo } = JSON.parse(entrada!) as Record<string, string>;
    const regla = texto!.slice(rotulo!.length + 1);
    salieron.push(regla);
    alSalir(regla);
    return { codigo: 0, salida: JSON.stringify(contesta[regla] ?? { ok: true, folio: 'C-012' }) };
  };
  let ahora = new Date('2026-10-05T23:59:00Z');
  const mandar = crearReglasDeRevision({
    foto: false,
    programa,
    trabajosDeLaCompu: async () => [],
    anotar: () => {},
    contextoDe: async () => ({ version: '0.1.0', sistema: 'Linux' }),
    ahora: () => ahora,
  });
  // La que nadie ha leído en la lista de mejoras no sale.
  await mandar(trabajo);
  assert.deepEqual(salieron, []);
  const seVio = (id: string, regla: string) => {
    const args = ['regla_vista', `--id=${id}`, '--desde=-'];
    assert.equal(correr('mejoras.py', args, { cwd: trabajo, entrada: { regla } }).falla, null);
  };
  const registro = join(trabajo, '_control', 'mejoras.jsonl');
  const pasaUnDia = () => {
    const ayer = new Date(Date.now() - 24 * 60 * 60_000).toISOString();
    const dicho = readFileSync(registro, 'utf8');
    writeFileSync(registro, dicho.replace(/"fecha": ?"[^"]+"/g, `"fecha":"${ayer}"`));
  };
  for (const [n, regla] of ['uno', 'dos', 'tres', 'cuatro', 'cinco'].entries())
    seVio(`M${n + 1}`, `${regla}${SIN_VERSE}`);
  await mandar(trabajo);
  assert.deepEqual(salieron, []);
  pasaUnDia();
  // Verla otra vez no la detiene otro día.
  seVio('M1', `uno${SIN_VERSE}`);
  const vuelta = async () => {
    salieron.length = 0;
    await mandar(trabajo);
    const quedan = mejoras('reglas_por_mandar').map(({ regla }: { regla: string }) => regla);
    return [salieron.join(' '), quedan.join(' ')];
  };

  // Sin conexión se quedan todas; la que trae algo de un cliente espera a que la escriban otra vez.
  const caida = { ok: false, por: 'sin_conexion' };
  for (const regla of ['uno', 'dos', 'tres', 'cuatro', 'cinco']) contesta[regla] = caida;
  contesta.dos = { ok: false, quitar: [{ que: 'Añil', porque: 'es el nombre de un cliente' }] };
  assert.deepEqual(await vuelta(), ['uno dos tres cuatro cinco', 'uno tres cuatro cinco']);
  const [{ regla_no_salio }] = mejoras('por_hacer').filter(({ id }: { id: string }) => id === 'M2');
  assert.equal(regla_no_salio, 'traía algo de la auditoría (es el nombre de un cliente): no salió');
  mejoras('regla', '--id', 'M2', '--texto', 'otra');
  assert.doesNotMatch(JSON.stringify(mejoras('reglas_por_mandar')), /otra/);
  seVio('M2', 'otra');
  pasaUnDia();

  // Una que tardó pudo llegar: no se repite. Lo que no se pudo anotar se anota después, sin mandarlo otra vez.
  for (const regla of ['tres', 'cuatro', 'cinco']) delete contesta[regla];
  contesta.uno = { ok: false, por: 'nube_tardo' };
  seAnota = false;
  assert.deepEqual(await vuelta(), ['uno otra tres', 'uno otra tres cuatro cinco']);
  seAnota = true;
  assert.deepEqual(await vuelta(), ['', 'cuatro cinco']);
  ahora = new Date('2026-10-06T00:00:00Z');
  // Mientras salía la de antes, alguien dijo que ésta se queda.
  alSalir = regla => regla === 'cuatro' && mejoras('dejar_regla', '--id=M5', '--quien=Ana');
  assert.deepEqual(await vuelta(), ['cuatro', '']);
  const reescribir = correr('mejoras.py', ['regla', '--id', 'M5', '--texto', 'otra'], {
    cwd: trabajo,
  });
  assert.match(String(reescribir.falla), /se queda aquí/);
});
