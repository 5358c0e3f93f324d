import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SEGUIR } from '../../../fila/preparacion/comun/tiempo.ts';
import { mensajeCalificar } from '../../../papeles/calificacion/comun/pedir.ts';
import { corregirAhora, hacer, instruir } from '../../../papeles/lista/comun/pedidos.ts';
import { mensajeYa } from '../../../papeles/mejoras/comun/mensajes.ts';
import { notaDe, POR_LA_RUTINA } from '../../sesiones/comun/nota.ts';
import { avisoDeCambio, diaDelChat, saludoDeRegreso } from './guardado.ts';

test('el día se dice como lo cuenta quien lo lee', () => {
  const ahora = new Date(2025, 10, 10, 0, 30);
  const casos: [Date | string, string][] = [
    [new Date(2025, 10, 10, 0, 5), 'Hoy'],
    [new Date(2025, 10, 12), 'Hoy'],
    [new Date(2025, 10, 9, 23, 59), 'Ayer'],
    [new Date(2025, 10, 3, 9), 'Lunes 3 de noviembre'],
    ['no es fecha', ''],
  ];
  for (const [momento, dia] of casos)
    assert.equal(
      diaDelChat(typeof momento === 'string' ? momento : momento.toISOString(), ahora),
      dia,
    );
});

test('al volver, el saludo sabe si algo se quedó sin respuesta', () => {
  const t = '2025-11-10T12:00:00Z';
  const contestado = [
    { t, quien: 'persona', texto: 'Hola' },
    { t, quien: 'asistente', texto: 'Listo' },
    { t, quien: 'tarjeta', id: 'Q1' },
  ] as const;
  const empresa = 'Ferretería del Norte, S. A. de C. V.';
  assert.equal(
    saludoDeRegreso(empresa, contestado),
    'Hola de nuevo. Estás en Ferretería del Norte, S. A. de C. V. Arriba está lo que ya platicamos; pregúntame por el avance o pídeme un papel.',
  );
  assert.match(saludoDeRegreso(empresa, contestado, { ejemplo: true }), /auditoría de ejemplo/);
  const [pregunta, , tarjeta] = contestado;
  assert.match(saludoDeRegreso(empresa, [pregunta]), /se quedó sin respuesta: si/);
  assert.match(
    saludoDeRegreso(empresa, [pregunta], { cortada: true }),
    /sin respuesta porque Varemo se cerró: si/,
  );
  assert.match(
    saludoDeRegreso(empresa, [...contestado, pregunta, pregunta], { cortada: true }),
    /Tus últimos 2 mensajes se quedaron sin respuesta porque Varemo se cerró: los/,
  );
  // Lo que alcanzó a decir antes de que lo detuvieran no lo contesta.
  for (const chat of [[pregunta], contestado])
    assert.match(saludoDeRegreso(empresa, chat, { detenido: true }), /mensaje lo detuviste: si/);
  // El papel ya pudo entrar a la fila: pedirlo otra vez lo haría dos veces.
  const caja = { nombre: 'Caja', rubro: '500', estado: 'por_corregir' } as const;
  const mejora = { id: 'M1', rubro: '500', papel: 'Caja', quien: 'Ana', texto: 'Ya' };
  const suyos = [hacer, instruir, corregirAhora].map(pide => pide(caja, 'Efectivo'));
  for (const { visible: texto } of [...suyos, mensajeYa(mejora)])
    assert.match(
      saludoDeRegreso(empresa, [{ ...pregunta, texto }], { cortada: true }),
      /se cerró: mira en “Rubros” cómo va el papel/,
    );
  assert.match(saludoDeRegreso(empresa, [pregunta, tarjeta]), /Arriba está/);
  // Su tarjeta ya se cerró: no hay cómo contestarla otra vez.
  const juntas = { ...pregunta, texto: 'Gastos: así.\nCaja: no.\nSon dos.' };
  const respuestas = ['Gastos: así.', 'Caja: no.\nSon dos.'];
  assert.match(saludoDeRegreso(empresa, [juntas], { respuestas }), /quedó anotado/);
  for (const chat of [[juntas], [juntas, contestado[1]]])
    assert.match(saludoDeRegreso(empresa, chat, { respuestas, detenido: true }), /quedó anotado/);
  assert.match(
    saludoDeRegreso(empresa, [pregunta, juntas], { respuestas }),
    /mensajes se quedaron sin respuesta/,
  );
  // Sólo mandó archivos.
  assert.match(saludoDeRegreso(empresa, [{ ...pregunta, texto: '' }]), /sin respuesta: si/);
  for (const como of [{ cortada: true }, { aMedias: true }])
    assert.match(saludoDeRegreso(empresa, contestado, como), /a media tarea/);
  assert.match(
    saludoDeRegreso(empresa, contestado, { leFalta: true }),
    /se dañó.*faltar lo último/,
  );
  // Lo que Varemo vuelve a pedir solo no se le encarga a la persona.
  const papel = { rubro: '500', nombre: 'Caja', estado: 'por_calificar' } as const;
  for (const papeles of [[papel], [papel, papel]]) {
    const { visible: texto } = mensajeCalificar(papeles, []);
    assert.match(saludoDeRegreso(empresa, [{ ...pregunta, texto }]), /Arriba está/);
  }
  const con = (dice: string | null) => ({ ...pregunta, nota: notaDe(dice, '2026')! });
  const alVolver = (dice: string | null) =>
    saludoDeRegreso(empresa, [tarjeta, con(dice)], { cortada: true });
  assert.match(alVolver('Cualquiera que diga quién lo pidió'), /Arriba está/);
  assert.match(alVolver(null), /Tu último mensaje se quedó/, 'sólo dice de qué año es');
  // Lo suyo de antes sí se le dice.
  const deLaRutina = con(POR_LA_RUTINA);
  assert.match(saludoDeRegreso(empresa, [pregunta, deLaRutina]), /Tu último mensaje se quedó/);
  for (const como of [{ cortada: true }, { aMedias: true }])
    assert.match(saludoDeRegreso(empresa, [deLaRutina], como), /Arriba está/);
  for (const texto of ['Prepara la auditoría.', SEGUIR.visible])
    assert.match(
      saludoDeRegreso(empresa, [{ ...pregunta, texto }, tarjeta], { cortada: true }),
      /Arriba está/,
    );
});

test('al dejar una auditoría se dice qué pasa con su asistente', () => {
  const cabe = avisoDeCambio({ lleno: false, aqui: 'Norte, S. A.', detras: [], maximo: 1 });
  assert.deepEqual([cabe.cambiar, cabe.nota], ['Cambiar', null]);
  assert.match(cabe.texto, /trabajando en Norte, S\. A\. Si cambias/);
  const lleno = (detras: string[], maximo: number) =>
    avisoDeCambio({ lleno: true, aqui: null, detras, maximo }).texto;
  assert.match(lleno(['Sur'], 1), /en esta auditoría, .* el de Sur\. .* cabe una auditoría/);
  assert.match(lleno(['A', 'B', 'C'], 3), /ya trabajan los de A, B y C\. .* caben 3 auditorías/);
  assert.match(lleno([], 2), /ya trabaja otra auditoría\./);
});
