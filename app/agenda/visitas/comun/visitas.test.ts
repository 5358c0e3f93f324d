/*
 * Checks how raw visit data turns into what the panel shows, and when a recommended materiality
 * still counts as undecided. The visit cases pass plain objects through `leerVisitas` and then
 * read the result with `paraVer` or ask which visit a paper belongs to. They share one decided
 * plan, which cases spread into variants instead of changing it.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { fechaVisitaDe, leerVisitas, vaEnLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import { materialidadPorDecidir } from './materialidad.ts';
import { paraVer } from './ver.ts';

const decidida = {
  preliminar: { desde: '2026-01', hasta: '2026-09', fecha: '2026-10-05' },
  final: { desde: '2026-10', hasta: '2026-12', cierre: '2026-12-31', fecha: '2027-02-20' },
  papeles: [{ rubro: '800', papel: 'Hechos posteriores', visita: 'final' }],
  fecha: '2026-08-01',
};

test('las visitas en palabras, según cuál está abierta', () => {
  const ver = (dichas: unknown) => paraVer(leerVisitas(dichas));
  const previa = ver({ decidida, abierta: 'preliminar' })!;
  assert.equal(
    previa.texto,
    'Visita preliminar: de enero de 2026 a septiembre de 2026; su corte, el 30 de septiembre de 2026.',
  );
  assert.deepEqual(
    previa.lista.map(({ nombre, estado, papeles }) => [nombre, estado, papeles.length]),
    [
      ['Visita preliminar', 'abierta', 0],
      ['Visita final', 'despues', 1],
    ],
  );
  // El que salió del alcance ya no va en ninguna.
  const sinEl = [{ rubro: '500', nombre: 'Caja', estado: 'pendiente' }] as const;
  // The scope holds only a paper from 500, so the one the plan reserves for the final visit, from
  // 800, drops out of the list.
  const quedan = paraVer(leerVisitas({ decidida }), false, sinEl)!;
  assert.deepEqual(quedan.lista[1]!.papeles, []);
  // Decididas y sin ninguna marcada, va la final.
  const final = ver({ decidida })!;
  assert.deepEqual([final.estado, final.hasta, final.puedeAbrirFinal], ['final', '2026-12', false]);
  assert.equal(final.lista[0]!.estado, 'terminada');
  // Decided on 2026-08-01 and recommended again on 2026-09-01: the later recommendation wins even
  // with a visit open, and its rows are all proposals.
  const otra = ver({
    decidida,
    recomendada: { ...decidida, fecha: '2026-09-01' },
    abierta: 'preliminar',
  })!;
  assert.equal(otra.estado, 'recomendada');
  assert.ok(otra.lista.every(({ estado }) => estado === 'propuesta'));
  const unaSola = ver({ decidida: { ...decidida, preliminar: null } })!.lista[0]!;
  assert.deepEqual([unaSola.nombre, unaSola.papeles], ['Una sola visita', []]);
  assert.equal(ver({}), null);
  // Fechado el informe, ninguna sigue en curso ni se abre: el calendario ya las da por hechas.
  const fechado = paraVer(leerVisitas({ decidida, abierta: 'preliminar' }), true)!;
  const estados = fechado.lista.map(({ estado }) => estado);
  assert.deepEqual(estados, ['terminada', 'sin_abrir']);
  assert.equal(fechado.puedeAbrirFinal, false);
});

test('dos papeles con el mismo nombre no van por eso a la misma visita', () => {
  const visitas = leerVisitas({ decidida, abierta: 'preliminar' });
  // The capitals differ from the plan's on purpose of the case: the name matches regardless of
  // them, so only the category, 800 against 500, separates the two papers.
  const [suyo, otro] = ['800', '500'].map(rubro => ({ rubro, nombre: 'HECHOS posteriores' }));
  assert.deepEqual([vaEnLaFinal(visitas, suyo!), vaEnLaFinal(visitas, otro!)], [true, false]);
  assert.deepEqual(
    [fechaVisitaDe(visitas, suyo!), fechaVisitaDe(visitas, otro!)],
    ['2027-02-20', '2026-10-05'],
  );
  // Once the final visit is open, its own paper no longer has to wait for it.
  assert.equal(vaEnLaFinal(leerVisitas({ decidida, abierta: 'final' }), suyo!), false);
});

test('la materialidad recomendada se va al decidirse, salvo que sea posterior', () => {
  const recomendada = {
    global: 1_500_000,
    ejecucion: 1_037_450,
    trivial: 45_000,
    fecha: '2026-05-02',
  };
  const ver = (desde?: string) =>
    materialidadPorDecidir(
      {
        materialidades_recomendadas: { 2026: recomendada },
        ...(desde !== undefined && { materialidades: { 2026: { desde } } }),
      },
      '2026',
    )?.texto;
  const texto = 'Global $1.5 millones · de ejecución $1,037,450 · trivial $45,000';
  // The recommendation dates from 2026-05-02. A decision from the day before leaves it standing;
  // one from the same day removes it, because the comparison is strict.
  assert.deepEqual(
    [ver(), ver('2026-05-01'), ver('2026-05-02'), ver('')],
    [texto, texto, undefined, undefined],
  );
});
