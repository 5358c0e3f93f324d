import assert from 'node:assert/strict';
import { test } from 'node:test';
import { parrafosDeCerrado, verLegajo } from './legajo.ts';
import { contadoDesdeHoy, paraVer } from './ver.ts';

test('en la copia que otra compu mandó hace días, cuánto falta se cuenta desde hoy', () => {
  const del20 = (clave: string, fecha: string, estado: string, cuando: string, mas = {}) => ({
    clave,
    titulo: clave,
    texto: '',
    fecha,
    estado,
    cuando,
    ...mas,
  });
  const calendario = [
    del20('informe', '2026-12-23', 'proxima', 'en 3 días'),
    del20('dictamen', '2027-01-05', 'lejana', 'en 16 días'),
    del20('visita_final', '2026-12-20', 'hoy', 'hoy'),
    del20('asamblea', '2027-01-04', 'lejana', 'en 15 días'),
    del20('carta', '2026-12-01', 'hecho', 'hace 19 días'),
  ];
  const avisos = [
    del20('solicitudes', '2026-12-18', 'vencida', 'hace 2 días', {
      cuando_aviso: 'lo primero venció hace 2 días',
    }),
  ];
  const hoy = new Date(2027, 0, 4, 9);
  const { filas, aviso } = paraVer(contadoDesdeHoy({ calendario, avisos }, hoy))!;
  assert.deepEqual(
    filas.map(({ pastilla }) => pastilla.texto),
    ['Ya pasó', 'Mañana', 'Hace 15 días', 'Hoy', 'Hecho'],
  );
  assert.equal(aviso?.pastilla.texto, 'Lo primero venció hace 17 días');
  // Tampoco vence lo que la ponía en riesgo.
  const riesgo = del20('riesgo_visita', '2027-01-02', 'proxima', 'en 13 días');
  const { aviso: deLaVisita } = paraVer(
    contadoDesdeHoy({ calendario: [], avisos: [riesgo] }, hoy),
  )!;
  assert.deepEqual(deLaVisita?.pastilla, { tono: 'warn', texto: 'Hace 2 días' });
});

test('del cambio que se le hizo al legajo ya cerrado se lee si sólo lo dice el asistente', () => {
  const deCerrado = (termino: string) => {
    const hechos = [{ id: 'C1', que: 'La conclusión', termino }];
    return parrafosDeCerrado(verLegajo({ cerrado: '2027-05-20', hechos }, null), '2026', false)[1];
  };
  assert.deepEqual(['Ana', 'el asistente'].map(deCerrado), [
    ' Ya cerrado se le hizo un cambio: La conclusión.',
    ' Ya cerrado se le hizo un cambio, lo dice el asistente: La conclusión.',
  ]);
});
