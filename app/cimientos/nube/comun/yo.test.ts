import assert from 'node:assert/strict';
import { test } from 'node:test';
import { queCodigo, sacarCodigo } from './invitacion.ts';
import {
  fechaLarga,
  fechasEnLetra,
  horasTexto,
  numeroDe,
  pesos,
  semanasTexto,
} from './palabras.ts';
import type { AccountAnswer, CuentaLeida } from './registros.ts';
import { esAuxiliar, veCopiasDe, yoDe } from './yo.ts';

const cuenta = (datos: Partial<AccountAnswer>): CuentaLeida => ({
  datos: { estado: 'activa', ...datos },
});

test('quién es la persona según la cuenta', () => {
  assert.deepEqual(yoDe(cuenta({ nombre_titular: 'Rosa' })), {
    rol: null,
    porOmision: false,
    sinNube: false,
    titular: true,
    nombre: 'Rosa',
    personaId: 'titular',
  });
  assert.deepEqual(
    yoDe(
      cuenta({
        titular: false,
        persona: 'Luis',
        nombre_titular: 'Rosa',
        rol: 'auxiliar',
        rol_asignado: 'encargado',
        decide_a_distancia: false,
        encargado_de: ['ab', 'cd'],
        administra: true,
      }),
    ),
    {
      rol: null,
      porOmision: false,
      sinNube: false,
      titular: false,
      nombre: 'Luis',
      personaId: null,
      asignado: 'encargado',
      decide: false,
      encargadoDe: ['ab', 'cd'],
      administra: true,
    },
  );
  assert.equal(yoDe({ sinNube: true })?.sinNube, true);
  assert.equal(yoDe({ error: 'no se pudo' }), null);
  assert.equal(yoDe(null), null);
});

test('sólo una persona invitada y sin papel es auxiliar', () => {
  const casos: [CuentaLeida | null, boolean][] = [
    [cuenta({ titular: false, rol: null }), true],
    [cuenta({ titular: false, rol: 'auxiliar' }), true],
    [cuenta({ titular: false, rol: 'encargado' }), false],
    [cuenta({ titular: false, rol: null, administra: true }), false],
    [cuenta({ titular: false }), false], // una nube anterior no dice papeles
    [cuenta({ rol: null }), false],
    [{ sinNube: true }, false],
    [{ error: 'no se pudo' }, false],
    [{ error: 'no se pudo', yo: yoDe(cuenta({ titular: false, rol: null }))! }, true],
    [{ error: 'no se pudo', yo: yoDe(cuenta({ rol: null }))! }, false],
    [null, false],
  ];
  for (const [r, si] of casos) assert.equal(esAuxiliar(r), si, JSON.stringify(r));
});

test('sin respuesta de la nube se siguen viendo las copias; sin acceso, no', () => {
  const error = { error: 'no se pudo' };
  assert.equal(veCopiasDe({ veVistas: true }, cuenta({})), true);
  assert.equal(veCopiasDe(error, error, true), true);
  assert.equal(veCopiasDe(error, { ...error, noValida: true }, true), false);
  assert.equal(veCopiasDe({ sinNube: true }, { sinNube: true }, true), false);
});

test('la invitación sale de lo que se haya pegado', () => {
  const codigo = `inv_${'a1_-'.repeat(6)}.llave.con-puntos`;
  const frase = `Pégala tal cual: ${codigo}. Sirve una vez.`;
  // De un correo citado, entre comillas, en negritas, con algo que no se ve.
  const rodeada = [
    `>${codigo}\n>`,
    `“${codigo}”`,
    `*${codigo}*`,
    `<${codigo}>`,
    `\u200b${codigo}!`,
  ];
  for (const pegado of [codigo, ` ${codigo}\n`, frase, ...rodeada])
    assert.equal(sacarCodigo(pegado), codigo);
  assert.equal(sacarCodigo(`x${codigo}`), `x${codigo}`);
  assert.equal(queCodigo(`Hola ${codigo.replace('inv_', 'INV_')}`), 'invitacion');
  assert.equal(sacarCodigo('  otra cosa '), 'otra cosa');
  assert.equal(queCodigo('otra cosa'), null);
  assert.equal(queCodigo('inv_corta'), 'invitacion');
});

test('fechas y números en palabras', () => {
  assert.equal(fechasEnLetra('Se quitó el 2026-11-01.'), 'Se quitó el 1 de noviembre de 2026.');
  assert.equal(fechaLarga('2026-10-12'), '12 de octubre de 2026');
  assert.equal(fechaLarga('2026-00-12'), '');
  const cifras = ['$1,185,000.50', '12,5', '450.000,50', '1,5000', ''].map(numeroDe);
  assert.deepEqual(cifras, [1_185_000.5, Number.NaN, Number.NaN, Number.NaN, Number.NaN]);
  assert.equal(pesos('1234567.6'), '$1,234,568');
  assert.equal(pesos('nada'), '$0');
  assert.equal(horasTexto(1234.56), '1,234.6 h');
  assert.deepEqual([1, 1.25].map(semanasTexto), ['1 semana', '1.25 semanas']);
});
