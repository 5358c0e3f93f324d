import assert from 'node:assert/strict';
import { test } from 'node:test';
import { comoSocio, leerCopia } from './leer.ts';
import { lasQueSeLeen, porSuLlave, type Vista, type Yo } from './registros.ts';

test('de la que se mandó con la llave de antes se dice cuándo se verá, o que ya no llega otra', () => {
  const yo = { epoca: 2 };
  assert.equal(porSuLlave({ epoca: 2 }, yo), null);
  assert.match(porSuLlave({ epoca: 1, en_linea: false }, yo)!, /en cuanto se prenda su compu/);
  const quitada = { epoca: 1, en_linea: false, quitada: '2026-10-12' };
  assert.match(porSuLlave(quitada, yo)!, /sólo se abre en tu compu/);
});

test('la de una compu sin acceso sale mientras alguna de sus notas sólo se lea en ella', () => {
  const [empresa, ejercicio] = ['e', '2026'];
  const resumen = { avance: { ya_cuenta: ['luis'] } };
  const sigue: Vista = { empresa, ejercicio, compu: 'ana', notas: ['caja.md'], resumen };
  const salen = (notas: string[]) =>
    lasQueSeLeen([sigue, { empresa, ejercicio, compu: 'luis', notas, quitada: '2026-10-12' }])
      .length;
  // La que regresó de su respaldo trae las mismas; a la del equipo sólo le llega lo aprobado.
  assert.deepEqual([salen(['caja.md']), salen(['caja.md', 'bancos.md'])], [1, 2]);
});

test('lo de quien firma no se le pide a quien ya no tiene papel en el despacho', () => {
  const yo = { persona: { id: 'p1', nombre: 'Ana' } } as Yo;
  const roles = [undefined, 'socio', 'encargado', null] as const;
  assert.deepEqual(
    roles.map(rol => comoSocio({ ...yo, rol })),
    ['p1', 'p1', null, null],
  );
});

test('sin encargo ya no se pide decidir el periodo ni la materialidad; ya fechado el informe, el periodo tampoco', () => {
  const yo = { persona: { id: 'p1', nombre: 'Ana' } } as Yo;
  const vista: Vista = { empresa: 'e', ejercicio: '2026', compu: 'luis' };
  const visitas = { recomendada: { final: { desde: '2026-01', hasta: '2026-12' } } };
  const cifras = { global: 3, ejecucion: 2, trivial: 1 };
  const pide = (auditable: object, legajo = {}) => {
    const { periodo, materialidad } = leerCopia(
      vista,
      {
        '_control/avance.json': JSON.stringify({ ejercicios: { 2026: { visitas, legajo } } }),
        '_control/pendientes.json': JSON.stringify({
          pendientes: [],
          materialidades_recomendadas: { 2026: cifras },
        }),
        'calculado/calendario.json': JSON.stringify({ auditable }),
      },
      yo,
    );
    return [periodo !== null, materialidad !== null];
  };
  assert.deepEqual(pide({}), [true, true]);
  assert.deepEqual(pide({ frena_pruebas: true }), [false, false]);
  assert.deepEqual(pide({}, { fechado: '2027-03-01' }), [false, true]);
});
