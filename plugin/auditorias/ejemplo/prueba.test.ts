import assert from 'node:assert/strict';
import {
  chmodSync,
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa } from '../../de-prueba.ts';
import { hasta } from '../../fila/turnos/de-prueba.ts';

const ENTREGA = `cp "$0" "$VAREMO_TRABAJO/_control/corridas/$VAREMO_CORRIDA/mesa/Arqueo de prueba (AGENTE).md"
echo '{"type":"result","result":"Listo"}'`;

test('el papel de prueba se hace de punta a punta con el modelo más chico, y se puede repetir', async () => {
  const casa = carpetaPasajera();
  const en = (...partes: string[]) => join(casa, ...partes);
  const asistente = (hace: string) => {
    writeFileSync(
      en('asistente'),
      `#!/bin/sh\necho "$@" > '${en('pedido')}'\ncat > /dev/null\n${hace}\n`,
    );
    chmodSync(en('asistente'), 0o755);
  };
  mkdirSync(en('fila'));
  const entorno = {
    VAREMO_FILA: en('fila'),
    VAREMO_CLAUDE: en('asistente'),
    VAREMO_VEDADO_AL_DIA: en('vedado.json'),
  };
  const crear = () => programa('prueba.py', ['crear', '--base', en('Varemo')], { entorno }).dicho;

  // Algo lo cortó a la mitad: se termina de armar.
  const { trabajo } = crear();
  for (const uno of ['avance.json', 'anteriores/avance.json'])
    rmSync(join(trabajo, '_control', uno));
  assert.equal(crear().trabajo, trabajo);
  const alta = JSON.parse(readFileSync(join(trabajo, '_control', 'alta.json'), 'utf8'));
  assert.deepEqual([alta.prueba, alta.ejemplo], [true, undefined]);

  const sesion = { ajustes: { sandbox: {} }, entorno: { VAREMO_TRABAJO: trabajo } };
  const auditorias = [{ trabajo, carpetas: [], propias: [trabajo], sesion }];
  writeFileSync(en('vedado.json'), JSON.stringify({ aplicacion: [], auditorias }));
  const correr = (que: string) => programa('prueba.py', [que], { cwd: trabajo, entorno }).dicho;
  const acabar = () =>
    hasta(() => [correr('ver')].find(({ estado }) => /listo|error/.test(estado)));

  asistente('exit 3');
  assert.equal(correr('lanzar').ok, true);
  assert.equal((await acabar()).estado, 'error');

  // Se corta siempre, o nunca contesta: no se queda intentándolo sin decirlo.
  asistente('kill -9 $$');
  correr('lanzar');
  const despachar = () => programa('fila.py', ['despachar', '--json'], { entorno });
  assert.ok(await hasta(() => despachar() && correr('ver').estado === 'error'));
  asistente('exec sleep 600');
  correr('lanzar');
  const [llave = ''] = await hasta(() => {
    const suyas = readdirSync(en('fila')).filter(uno => /^arqueo.*\.json$/.test(uno));
    return suyas.length > 0 && correr('ver').estado === 'elaborando' ? suyas : null;
  });
  const entrada = JSON.parse(readFileSync(en('fila', llave), 'utf8'));
  const hace = new Date(Date.now() - 11 * 60_000).toISOString();
  writeFileSync(en('fila', llave), JSON.stringify({ ...entrada, inicio: hace }));
  assert.equal(correr('ver').estado, 'error');
  assert.equal(existsSync(en('fila', llave)), false);

  asistente(ENTREGA);
  correr('lanzar');
  const { estado, minutos } = await acabar();
  assert.deepEqual([estado, typeof minutos], ['listo', 'number']);
  assert.match(readFileSync(en('pedido'), 'utf8'), /--model haiku/);
  assert.ok(existsSync(join(trabajo, 'entregas')));
  // Quien practica en ella le empezó otro año: su papel sigue siendo el mismo.
  const suAlta = join(trabajo, '_control', 'alta.json');
  const { ejercicios, ...lleva } = JSON.parse(readFileSync(suAlta, 'utf8'));
  const [[ano, uno]] = Object.entries(ejercicios) as [[string, object]];
  const conOtro = { ...lleva, ejercicios: { ...ejercicios, [Number(ano) + 1]: uno } };
  writeFileSync(suAlta, JSON.stringify(conOtro));
  assert.equal(correr('ver').estado, 'listo');
  correr('lanzar');
  assert.equal((await acabar()).estado, 'listo');
});

test('nunca toca una auditoría que no es de prueba', () => {
  const casa = carpetaPasajera();
  const trabajo = join(casa, 'Empresa de prueba');
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  const alta = JSON.stringify({ empresa: 'Empresa de prueba', ejercicios: { 2026: {} } });
  writeFileSync(join(trabajo, '_control', 'alta.json'), alta);
  assert.match(programa('prueba.py', ['crear', '--base', casa]).falla!, /cámbiale el nombre/);
  assert.match(
    programa('prueba.py', ['lanzar'], { cwd: trabajo }).falla!,
    /sólo se hace en la empresa/,
  );
  assert.equal(readFileSync(join(trabajo, '_control', 'alta.json'), 'utf8'), alta);
});
