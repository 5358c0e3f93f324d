import assert from 'node:assert/strict';
import { mkdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/principal/nucleo/archivos.ts';
import { programa } from '../de-prueba.ts';

/** Una auditoría con esas corridas: papel, minutos, esfuerzo y lo que dijo su revisión. */
function auditoria(corridas: readonly [string, number, string, string?, object?][], anio = '2026') {
  const trabajo = carpetaPasajera();
  const guardar = (nombre: string, dato: object) =>
    writeFileSync(join(trabajo, '_control', nombre), JSON.stringify(dato));
  const anotar = (n: number, [papel, minutos, esfuerzo, resultado, mas]: (typeof corridas)[0]) => {
    const id = `20261009-${String(n).padStart(6, '0')}`;
    mkdirSync(join(trabajo, '_control/corridas', id), { recursive: true });
    const inicio = Date.UTC(2026, 9, 9, 12);
    guardar(`corridas/${id}/estado.json`, {
      ...{ id, papel, rubro: '500', ejercicio: anio, esfuerzo, estado: 'terminada' },
      inicio: new Date(inicio).toISOString(),
      fin: new Date(inicio + minutos * 60_000).toISOString(),
      ...mas,
    });
    if (resultado) guardar(`corridas/${id}/calificacion.json`, { resultado, por: 'juez' });
    return id;
  };
  const ids = corridas.map((una, n) => [una[0], anotar(n, una)] as const);
  const papeles = [...new Map(ids)].map(([nombre, corrida]) => ({
    ...{ rubro: '500', nombre, estado: 'listo', corrida },
  }));
  guardar('alta.json', { empresa: 'Añil', ejercicios: { 2025: {}, 2026: {} } });
  guardar('avance.json', { version: 1, ejercicios: { 2026: { rubros: [], papeles } } });
  return { trabajo, anotar };
}

const ver = (trabajo: string, ...otras: string[]) => {
  const args = ['ver', '--json', ...otras.flatMap(una => ['--otras', una])];
  const { falla, dicho } = programa('tablero.py', args, {
    cwd: trabajo,
    entorno: { VAREMO_FILA: join(trabajo, 'sin-fila') },
  });
  assert.equal(falla, null);
  return dicho;
};

test('cómo va un papel sale de lo que encontró su revisión', () => {
  const normal = (papel: string, ...resultados: string[]) =>
    resultados.map(
      resultado => [papel, 8, 'medium', resultado] as [string, number, string, string],
    );
  const { trabajo, anotar } = auditoria([
    ['Nunca normal', 25, 'max', 'limpio'],
    ['Sin calificar', 25, 'max'],
    ...normal('Firme', 'limpio', 'salvedad', 'limpio'),
    ...normal('Falló', 'limpio', 'metodo'),
    ...normal('Va bien', 'cifra', 'limpio'),
  ]);
  const estados = () =>
    Object.fromEntries(
      ver(trabajo).papeles.map((p: { papel: string; estado: string; hoy: object }) => [
        p.papel,
        [p.estado, (p.hoy as { motivo_esfuerzo: string }).motivo_esfuerzo],
      ]),
    );
  const esperados = {
    'Nunca normal': ['medio_a_prueba', 'modelo'],
    'Sin calificar': ['nuevo', 'modelo'],
    Firme: ['firme', 'modelo'],
    Falló: ['regresa_maximo', 'regresa'],
    'Va bien': ['medio', 'modelo'],
  };
  assert.deepEqual(estados(), esperados);
  // Lo ya leído se guarda junto; lo que se califica después se nota.
  assert.ok(statSync(join(trabajo, '_control/historia.json')).size > 0);
  anotar(1, ['Sin calificar', 25, 'max', 'limpio']);
  assert.deepEqual(estados(), { ...esperados, 'Sin calificar': ['medio_a_prueba', 'modelo'] });
});

test('lo que lleva un papel se mide solo, y se compara con lo que llevó antes', () => {
  const uso = (semanal: number, sola = true) => ({ uso: { semanal, cinco: 3, sola } });
  const { trabajo } = auditoria([
    ['Caja', 30, 'max', 'limpio', { ...uso(1), ejercicio: '2025' }],
    ['Caja', 60, 'max', 'limpio', uso(2)],
    ['Caja', 10, 'max', 'limpio', { ...uso(9, false), corrige: { de: 'x' } }],
    ['Bancos', 20, 'max', undefined, uso(9, false)],
  ]);
  const otra = auditoria([['bancos', 40, 'max', 'limpio']]);
  const { consumo, costo, despacho } = ver(trabajo, otra.trabajo);
  assert.deepEqual(consumo, {
    max: { semanal: { pct: 1.5, corridas: 2 }, cinco: { pct: 3, corridas: 2 } },
  });
  const [caja, bancos] = costo.papeles;
  assert.deepEqual(
    [caja.real.horas.toFixed(2), caja.presupuesto, caja.arriba],
    ['2.33', { horas: 1, de: 'anterior', ejercicio: '2025' }, true],
  );
  assert.deepEqual(
    [bancos.real.horas.toFixed(2), bancos.presupuesto.de, bancos.arriba],
    ['0.33', 'despacho', false],
  );
  assert.deepEqual([despacho[0].papel, despacho[0].tiempos.max.minutos], ['bancos', 40]);
});
