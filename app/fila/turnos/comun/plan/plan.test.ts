/*
 * Checks how a Claude plan is settled and put into words. The first test covers vecesDe, which
 * weighs the detected family against the person's choice, and vecesGuardadas, which reads stored
 * multiples. The others call vistaPlan and look at its options, note, five-hour window, paper and
 * measurement texts. Most cases are table rows whose columns follow the tuple type declared above
 * them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { LimitsView } from '../registros.ts';
import { type PlanId, vecesDe, vecesGuardadas } from './planes.ts';
import { vistaPlan } from './vista.ts';

const cuenta = (plan: string | null, metodo = 'claude.ai') => ({ conectado: true, metodo, plan });
/**
 * sinCinco and cinco are opposites here, so a row sets just one boolean; the cast lets the fixture
 * leave out the rest of LimitsView.
 */
const limites = (cinco: boolean) =>
  ({ sinCinco: !cinco, cinco: cinco ? { pct: 10, renueva: null } : null }) as LimitsView;

test('cuenta lo que la persona escogió sólo si su cuenta puede ser eso', () => {
  // Columns are detected family, choice, expected id and expected supuesto. The last is omitted
  // where vecesDe gives null, since cuenta?.supuesto is then undefined.
  const casos: [string | null, PlanId | null, string | null, boolean?][] = [
    ['max', null, 'max_5x', true],
    ['MAX', 'max_20x', 'max_20x', false],
    ['ultra', 'max_5x', 'max_20x', false],
    ['pro', 'max_20x', 'pro', false],
    ['team', 'max_5x', 'team_estandar', true],
    ['enterprise', 'max_5x', null],
    ['otra', 'max_5x', 'max_5x', false],
    [null, null, null],
  ];
  for (const [detectado, elegido, id, supuesto] of casos) {
    const cuenta = vecesDe({ detectado, metodo: 'claude.ai', elegido });
    assert.deepEqual([cuenta?.id ?? null, cuenta?.supuesto], [id, supuesto], `${detectado}`);
  }
  assert.equal(vecesDe({ detectado: 'max', metodo: 'api_key', elegido: 'max_5x' }), null);
  // With no family detected, any known plan is accepted as chosen, so it is not an assumption.
  assert.equal(vecesDe({ elegido: 'max_5x' })?.supuesto, false);
  // A known id wins over the veces beside it, so the second entry gives 5 and not 1. Without an
  // id, the text '20' is read as a number and becomes 10. Zero, negatives, non-numbers and null
  // give null.
  const guardadas = [20, { id: 'max_5x', veces: 1 }, { veces: '20' }, '6.25', 0, -1, 'x', null];
  assert.deepEqual(guardadas.map(vecesGuardadas), [10, 5, 10, 6.25, null, null, null, null]);
});

test('se ofrece lo que la cuenta puede ser, y se dice lo que esta compu hace con eso', () => {
  const casos: [Parameters<typeof vistaPlan>, string, RegExp, RegExp][] = [
    [
      [cuenta('max'), null, null, null],
      'Max, Ultra',
      /cuenta como Max, el más chico\.$/,
      /hace pap/,
    ],
    [
      [cuenta('team'), 'team_estandar', null, null],
      '*Team estándar, Team premium',
      /6\.25 veces\.$/,
      /revisa/,
    ],
    [[cuenta('pro'), 'max_20x', null, null], '', /^null$/, /revisa/],
    [[cuenta('pro'), null, { efectivo: { hace_papeles: true } }, null], '', /^null$/, /hace pap/],
    [[cuenta('enterprise'), null, null, null], '', /^null$/, /hace papeles/],
    [[cuenta('max', 'api_key'), 'max_5x', null, null], '', /^null$/, /se paga aparte/],
    [
      [null, 'max_5x', null, null],
      'Pro, Team estándar, *Max, Team premium, Ultra',
      /En Team/,
      /hace/,
    ],
  ];
  for (const [datos, opciones, nota, papel] of casos) {
    const vista = vistaPlan(...datos);
    // The asterisk marks the chosen option, so one string checks order, names and selection
    // together.
    const dichas = vista.opciones.map(({ texto, elegido }) => (elegido ? `*${texto}` : texto));
    assert.equal(dichas.join(', '), opciones);
    // String turns a null note into 'null', which lets the same column of patterns cover notes
    // that must be absent.
    assert.match(String(vista.nota), nota);
    assert.match(vista.papel, papel);
  }
});

test('del límite de 5 horas se dice sólo lo que ayuda a escoger', () => {
  const casos: [string, PlanId | null, boolean, RegExp][] = [
    ['max', 'max_20x', false, /sólo cuenta el de la semana/],
    ['max', 'max_5x', false, /Si es tu plan, elígelo/],
    ['max', 'max_5x', true, /^null$/],
    ['ultra', null, true, /al verificarla/],
    ['team', null, false, /^null$/],
  ];
  for (const [plan, elegido, cinco, dice] of casos)
    assert.match(String(vistaPlan(cuenta(plan), elegido, null, limites(cinco)).ventana), dice);
});

test('lo medido se dice con lo que haya', () => {
  const medido = (corridas: number, por_esfuerzo: object) =>
    vistaPlan(null, null, { medido: { corridas, por_esfuerzo } }, null).medido;
  assert.equal(
    medido(7, { max: { pct: 1 }, medium: { pct: 0.52 } }),
    'Medido con 7 corridas tuyas que corrieron solas: un papel a fondo se lleva unos 1 % de tu semana; uno normal, unos 0.5 %. Su revisión gasta casi lo que un papel a fondo. Es lo que usa Varemo para repartir.',
  );
  // One run uses the singular, and without a max figure the sentence starts directly at the normal
  // paper.
  assert.match(
    medido(1, { medium: { pct: 2 } })!,
    /^Medido con 1 corrida tuya .* sola: uno normal/,
  );
  assert.equal(medido(3, {}), null);
});
