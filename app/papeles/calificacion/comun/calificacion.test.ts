import assert from 'node:assert/strict';
import { test } from 'node:test';
import { teEspera } from '../../../agenda/teespera/comun/teespera.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { cortadas, notaDeCorte, SE_DETUVO, SI_SIGUE } from './cortada.ts';
import { cambios, noticia } from './noticia.ts';
import { mensajeCalificar, porPedir } from './pedir.ts';

const papel = (nombre: string, estado: string, mas: Partial<Papel> = {}) =>
  ({ rubro: '500', nombre, estado, corrida: `c-${nombre}`, ...mas }) as Papel;

test('cada corrida se pide sola una vez', () => {
  const papeles = [
    papel('Caja', 'por_calificar'),
    papel('Bancos', 'por_calificar'),
    papel('Clientes', 'por_calificar'),
    papel('IVA', 'por_calificar', { corrida: undefined }),
    papel('ISR', 'calificando'),
  ];
  const pide = porPedir(papeles, ['c-Caja', 'sola-no:c-Clientes']);
  assert.deepEqual(pide.map(({ nombre }) => nombre).join(), 'Bancos');
});

test('una calificación está viva mientras su asistente pueda estar en ella', () => {
  const ahora = 1_000_000_000;
  const hace = (segundos: number) => new Date(ahora - segundos * 1000).toISOString();
  const sesion = (segundos: number, trabaja = false) => ({
    desde: ahora - segundos * 1000,
    trabaja,
  });
  const casos: [string, string | undefined, ReturnType<typeof sesion> | null, boolean][] = [
    ['sin sesión, hace poco', hace(90), null, false],
    ['sin sesión, hace rato', hace(120), null, true],
    ['de antes de abrir la aplicación', hace(700), sesion(650, true), true],
    ['su sesión es de antes', hace(300), sesion(400), false],
    ['otra sesión, que no hace nada', hace(300), sesion(200), true],
    ['otra sesión, que trabaja', hace(300), sesion(200, true), false],
    ['no se sabe desde cuándo', undefined, null, false],
  ];
  for (const [que, desde, asistente, corto] of casos) {
    const halladas = cortadas([papel('Caja', 'calificando', { desde })], {
      asistente,
      ahora,
      arranque: ahora - 600_000,
    });
    assert.equal(halladas.length === 1, corto, que);
  }
});

test('lo que se cortó se pide completo otra vez, y lo demás sin repetirlo', () => {
  const nota = notaDeCorte(1, { sola: true });
  const papeles = [
    papel('Caja', 'por_calificar', { nota }),
    papel('Bancos', 'por_calificar'),
    papel('Inventarios', 'por_calificar'),
  ];
  const { texto, visible } = mensajeCalificar(papeles, [], { sola: true });
  assert.equal(
    texto,
    'Califica los papeles que ya terminaron: “Caja” del rubro 500, “Bancos” del rubro 500 e “Inventarios” del rubro 500. Lo pide Varemo solo: la calificación de “Caja” se cortó de golpe y no terminó; hazla otra vez, completa, aunque ya la hubieras empezado. De los otros: si ya los estás calificando o ya los calificaste, no lo repitas.',
  );
  assert.equal(visible, 'Califica “Caja”, “Bancos” e “Inventarios”, que ya terminaron.');
  assert.equal(
    mensajeCalificar([papeles[1]!], [{ clave: '500', nombre: 'Efectivo' }]).texto,
    'Califica el papel “Bancos” del rubro 500 (Efectivo): ya terminó.',
  );
  assert.match(notaDeCorte(2, { sola: false }), /2 veces seguidas .*: ya no se pide sola\./);
  assert.ok(notaDeCorte(1, { sola: false, puedeSeguir: true }).endsWith(SI_SIGUE));
});

test('la que espera a la persona dice por qué no terminó', () => {
  const dice = (nota: string) =>
    teEspera({
      papeles: [papel('Caja', 'por_calificar', { nota })],
      pedidas: ['sola-no:c-Caja'],
    })[0]!.detalle;
  assert.match(dice(notaDeCorte(2, { sola: false })), /“Caja” se cortó de golpe: pídela/);
  assert.match(dice(SE_DETUVO), /“Caja” no terminó: pídela/);
  // Del pendiente que sólo pregunta no se dice que trae lo que recomienda.
  const [{ detalle } = { detalle: '' }] = teEspera({ pendientes: [{ recomendacion: '' }] });
  assert.equal(detalle, 'Te lo pregunta el asistente.');
});

test('una sola notificación dice lo que cambió, y primero lo que espera a la persona', () => {
  const casos: [antes: string, ahora: [string, Partial<Papel>?], titulo: string | null][] = [
    ['en_fila', ['por_calificar'], 'Terminó “Caja”'],
    ['elaborando', ['listo'], '“Caja”, listo para revisar'],
    // Se detuvo, y vuelve a estar como lo dejó una de antes.
    ['elaborando', ['listo', { corrida: 'a-Caja' }], null],
    ['en_fila', ['por_calificar', { corrida: 'a-Caja' }], null],
    ['por_corregir', ['listo', { corregido: {} }], '“Caja”, ya corregido'],
    ['por_corregir', ['listo', { corregido: { sin_cambios: true } }], '“Caja”, listo para revisar'],
    ['calificando', ['por_corregir'], '“Caja”: algo por corregir'],
    ['elaborando', ['pendiente', { nota_por: 'gastaba' }], 'Se pausó “Caja”'],
    ['elaborando', ['pendiente'], null],
    ['elaborando', ['listo', { nota_por: 'sigue_igual' }], '“Caja” sigue como estaba'],
    ['elaborando', ['revisado', { nota_por: 'sigue_igual' }], '“Caja” sigue como estaba'],
    ['calificando', ['por_calificar'], null],
    ['listo', ['revisado'], null],
  ];
  for (const [antes, [ahora, mas], titulo] of casos) {
    const hubo = cambios(
      [papel('Caja', antes)],
      [papel('Caja', ahora, mas), papel('Nuevo', 'listo')],
    );
    assert.equal(noticia(hubo, 'Norte')?.titulo ?? null, titulo, `${antes} → ${ahora}`);
  }
  // Sólo se le pide contestar a quien le toca, y si hay qué.
  const porCorregir = (pendientes: string[], deOtro: boolean) => {
    const corregir = [{ que: 'El total', pendientes }];
    const hubo = cambios(
      [papel('Caja', 'calificando')],
      [papel('Caja', 'por_corregir', { corregir })],
    );
    return noticia(hubo, null, { deOtro })!.texto.split('papel. ')[1];
  };
  assert.deepEqual(
    [porCorregir([], false), porCorregir(['P4'], false), porCorregir(['P4'], true)],
    [
      'Lo corrige el asistente; después te toca aprobarlo.',
      'Contesta sus pendientes para que se corrija; después te toca aprobarlo.',
      'El encargado o el socio contesta sus pendientes para que se corrija, y después lo aprueba.',
    ],
  );
  const nombres = ['A', 'B', 'C'];
  const hubo = cambios(
    nombres.map(nombre => papel(nombre, 'elaborando')),
    nombres.map(nombre => papel(nombre, nombre === 'A' ? 'por_calificar' : 'listo')),
  );
  assert.deepEqual(noticia(hubo, 'Norte'), {
    titulo: 'Terminaron 3 papeles',
    texto: '2 están listos para revisar y 1 espera su revisión (Norte).',
  });
});
