import assert from 'node:assert/strict';
import { test } from 'node:test';
import { fijada, letreroFijada, textoFijada, visitasEnCurso } from './fijada.ts';

const HOY = '2026-11-09';

test('una visita empieza su día y termina al abrirse la final o al fecharse el informe', () => {
  const [hoy, manana] = [{ fecha: HOY }, { fecha: '2026-11-10' }];
  const casos: [delAnio: object, visita: string | null][] = [
    [{ visitas: { decidida: { preliminar: hoy, final: manana } } }, 'preliminar'],
    [{ visitas: { decidida: { preliminar: manana, final: manana } } }, null],
    [{ visitas: { decidida: { final: hoy }, abierta: 'final' } }, 'final'],
    [{ visitas: { decidida: { final: manana }, abierta: 'final' } }, null],
    [{ visitas: { decidida: { preliminar: hoy, final: manana }, abierta: 'final' } }, 'final'],
    [{ visitas: { decidida: { preliminar: {}, final: {} }, abierta: 'final' } }, 'final'],
    [{ visitas: { decidida: { final: hoy } }, legajo: { fechado: { fecha: HOY } } }, null],
    [{ visitas: { decidida: { final: hoy } }, legajo: { cerrado: HOY } }, null],
    [{ visitas: { recomendada: { final: hoy } } }, null],
  ];
  for (const [delAnio, visita] of casos) {
    const suyas = visitasEnCurso([{ avance: { ejercicios: { 2026: delAnio } } }], HOY);
    assert.equal(suyas[0]?.visita ?? null, visita, JSON.stringify(delAnio));
  }
  assert.deepEqual(visitasEnCurso([{ avance: null }, { avance: { ejercicios: [] } }], HOY), []);
});

test('la versión espera sólo si el despacho lo pidió y nadie la dejó pasar', () => {
  const avance = { ejercicios: { 2026: { visitas: { decidida: { final: { fecha: HOY } } } } } };
  const visitas = visitasEnCurso(
    ['Comercial del Añil', 'Otra', 'Otra más'].map(empresa => ({ empresa, avance })),
    HOY,
  );
  const nueva = { estado: 'nueva', ultima: '0.0.15' } as const;
  const casos: [typeof nueva | object, unknown, boolean][] = [
    [{}, { fijar_version: true }, true],
    [{}, { fijar_version: true, pasa: '0.0.14' }, true],
    [{}, { fijar_version: true, pasa: '0.0.15' }, false],
    [{}, { fijar_version: true, pasa: '0.1.0' }, false],
    [{}, { fijar_version: false }, false],
    [{}, undefined, false],
    [{ estado: 'obligatoria' }, { fijar_version: true }, false],
  ];
  for (const [r, reglas, espera] of casos)
    assert.equal(
      fijada({ ...nueva, ...r }, reglas, visitas) !== null,
      espera,
      JSON.stringify(reglas),
    );
  assert.equal(fijada(nueva, { fijar_version: true }, []), null);

  assert.match(
    textoFijada({ version: '0.0.15', visitas }),
    /la 0\.0\.15 espera a que termine la visita final de Comercial del Añil \(y 2 más\), al fecharse el informe\.$/,
  );
  const acciones = (puede: boolean) =>
    letreroFijada({ version: '0.0.15', visitas }, puede).botones.map(({ accion }) => accion);
  assert.deepEqual([acciones(true), acciones(false)], [['dejar_pasar', 'cerrar'], ['cerrar']]);
});
