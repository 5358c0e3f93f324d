/*
 * Checks with tables of cases which parts of the account sheet a person gets and what the sidebar
 * button says. Each row pairs a partial view of the account with the exact result expected, so the
 * order of the parts is fixed here as much as their choice. The functions are called directly,
 * with no page or cloud behind them.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type Cuenta, partesDeLaCuenta, porQueNoSalio, renglonDeLaCuenta } from './vista.ts';

test('cada quien ve las partes que le tocan, en su orden', () => {
  const deLaCompu = 'claude plan onedrive disco';
  const delDespacho = 'noche reglas expediente calidad frases';
  const fin = 'honorarios capacitacion ayuda';
  // With `soloRevisa`, 'plan' and 'onedrive' drop out, except under `sinNube`, where the whole
  // computer group stays. That is why the two rows with `true` and no working account differ.
  const casos: [vista: Cuenta | null, soloRevisa: boolean, partes: string][] = [
    [null, false, `${deLaCompu} ayuda`],
    [{ error: 'No contesta.' }, false, `${deLaCompu} ayuda`],
    [{ error: 'No contesta.' }, true, 'claude disco ayuda'],
    [{ error: 'Ya no.', sinAcceso: true }, false, `conectar ${deLaCompu} ayuda`],
    [{ sinNube: true }, true, `${deLaCompu} pasos conectar tiempo ayuda`],
    [
      { administra: true, papelCorto: 'Socio' },
      false,
      `${delDespacho} ${deLaCompu} yo pasos copia celular personas quienLleva quienVe accesos tiempo ${fin}`,
    ],
    [
      { papelCorto: 'Socio' },
      true,
      `${delDespacho} claude disco yo pasos copia celular responsables quienLleva ${fin}`,
    ],
    [
      { papelCorto: 'Auxiliar' },
      false,
      `${delDespacho} ${deLaCompu} yo pasos copia celular responsables ${fin}`,
    ],
  ];
  for (const [vista, soloRevisa, partes] of casos)
    assert.equal(partesDeLaCuenta(vista, soloRevisa).join(' '), partes);
  // A un socio que no administra tampoco le sale.
  assert.match(
    porQueNoSalio('Personas del despacho', 'ok'),
    /: la ve quien administra la cuenta\.$/,
  );
});

test('el botón de la cuenta dice primero lo que espera a la persona', () => {
  // Both matters wait at once, so the second row proves that independence goes before inspections.
  // The first row adds three roles to accept, which go before both.
  const pendientes = { independencia: true, inspecciones: 2 };
  const casos: [vista: Cuenta, texto: string, espera: boolean][] = [
    [
      { resumen: 'Norte', responsables: { porAceptar: [1, 2, 3] }, calidadEspera: pendientes },
      '3 papeles por aceptar',
      true,
    ],
    [{ resumen: 'Norte', calidadEspera: pendientes }, 'Tu independencia, por confirmar', true],
    [{ resumen: 'Norte', calidadEspera: { inspecciones: 1 } }, 'Inspección por hacer', true],
    [{ resumen: 'Norte', calidadEspera: { amenazas: 2 } }, '2 amenazas por decidir', true],
    [{ resumen: 'Norte', calidadEspera: { inspecciones: 0 } }, 'Norte', false],
    [{}, '', false],
  ];
  for (const [vista, texto, espera] of casos)
    assert.deepEqual(renglonDeLaCuenta(vista), { texto, espera });
});
