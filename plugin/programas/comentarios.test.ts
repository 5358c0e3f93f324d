import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa } from '../de-prueba.ts';

const casa = carpetaPasajera();

test('un diagnóstico sale sin los nombres de las auditorías de esta compu', () => {
  const trabajos = ['Comercial Muestra', 'Comercial Muestra del Norte'].flatMap((empresa, i) => {
    const control = join(casa, String(i), '_control');
    mkdirSync(control, { recursive: true });
    writeFileSync(join(control, 'alta.json'), JSON.stringify({ empresa, identidad: `RFC${i}` }));
    return ['--trabajo', join(casa, String(i))];
  });
  const pedido = { datos: { memoria: 8 }, falla: ['No abrió Comercial Muestra del Norte (RFC0)'] };
  const args = ['diagnostico', '--desde', '-', '--json', ...trabajos];
  const { dicho } = programa('comentarios.py', args, { entrada: pedido });
  assert.deepEqual(dicho, {
    ok: true,
    diagnostico: { datos: { memoria: 8 }, falla: ['No abrió (quitado) ((quitado))'] },
    quitados: 1,
  });
});
