import assert from 'node:assert/strict';
import test from 'node:test';
import { normales, ver } from './comillas.ts';
import { horaDoce } from './hora.ts';

/** El espacio que no se parte. */
const D = '\u00a0';

/** Su número va en UTC: se lee con el día y la hora que eran aquí. */
const aqui = new Date('2027-01-01T01:30:00Z');
const FUE = `${aqui.getDate()}-${aqui.getMonth() ? 'dic' : 'ene'}, ${String(aqui.getHours()).padStart(2, '0')}:${String(aqui.getMinutes()).padStart(2, '0')}`;

test('lo que dicen la aplicación y el asistente se lee en palabras de hoy', () => {
  const casos = [
    [
      'El renglón «Marcas» dice: «Hoy dice «Ok vs estado» en la hoja».',
      'El renglón “Marcas” dice: “Hoy dice ‘Ok vs estado’ en la hoja”.',
    ],
    // El nombre que ya trae las suyas.
    ['¿Aprobar “Bar “El Sol””, de «Bar «El Sol»»?', '¿Aprobar “Bar ‘El Sol’”, de “Bar ‘El Sol’”?'],
    ['“Tubo de 3” PVC”, “L’Étoile” y “Caja”', '“Tubo de 3” PVC”, “L’Étoile” y “Caja”'],
    // La que se quedó abierta, porque se cortó lo que dijo alguien, no se lleva a las que siguen.
    [
      'Dijo: “Pedir “la pól…\n\nVi “Caja” y “L‘Etoile”.',
      'Dijo: “Pedir “la pól…\n\nVi “Caja” y “L‘Etoile”.',
    ],
    ['suelta» y «a «b «c»»»', 'suelta” y “a ‘b “c”’”'],
    ['La NIA 530 ¶5, 25 partidas', 'La NIA 530, párrafo 5, 25 partidas'],
    ['(NIA 570 (Revisada) ¶16)', '(NIA 570 Revisada, párrafo 16)'],
    ['a las 7:03 a. m.', `a las 7:03${D}a.${D}m.`],
    [
      '5 % en 3 días, 2 veces; 5 diarios y 4 diálogos',
      `5${D}% en 3${D}días, 2${D}veces; 5 diarios y 4 diálogos`,
    ],
    [
      'El 2026-03-04 se recibió; se firma el 2026-11-01.',
      'El 4 de marzo de 2026 se recibió; se firma el 1 de noviembre de 2026.',
    ],
    [
      'Se revisó el 2026-10-09T18:00:00Z.',
      `Se revisó el 9 de octubre de 2026, ${horaDoce(new Date('2026-10-09T18:00:00Z')).replaceAll(' ', D)}`,
    ],
    ['Saldos al 2026-03-04', 'Saldos al 4 de marzo de 2026'],
    [
      'Saldos al 2026-03-04. Corte: 2026-03-05 (2026-03-06); del 2026-01-01 al 2026-01-31',
      'Saldos al 4 de marzo de 2026. Corte: 5 de marzo de 2026 (6 de marzo de 2026); del 1 de enero de 2026 al 31 de enero de 2026',
    ],
    ['La corrida 20270101-013000 (2 papeles) terminó', `La corrida ${FUE} (2 papeles) terminó`],
    ['Corrida `20260704-091500-caja-y-bancos` (4-jul, 9:15) lista', 'Corrida 4-jul, 9:15 lista'],
    ['20261009-093100 (9 de octubre, de 9:31 a 9:58)', '9 de octubre, de 9:31 a 9:58'],
    ['CORRIDA  EN FRÍO con el agente juez', 'PRUEBA DESDE CERO con el asistente revisor'],
    ['El papel se prueba en frío, en esfuerzo máximo', 'El papel se prueba desde cero, a fondo'],
    ['Corrió con esfuerzo medio', 'Corrió normal'],
    ['La ficha y el anclaje del ejercicio', 'La ficha y la guía de fuentes del ejercicio'],
    ['Abre «Varemo › Ajustes › Respaldo»', 'Abre “Varemo › Configuración › Respaldo”'],
    ['Ajustes, «Modo tutor»', 'Configuración, “Modo tutor”'],
    ['«Abre `x «1» 5 %` ya» en 5 %', `“Abre \`x «1» 5 %\` ya” en 5${D}%`],
  ] as const;
  for (const [guardado, visto] of casos) {
    assert.equal(ver(guardado), visto);
    // Si verlo dos veces lo cambiara, la página lo escribiría sin fin.
    assert.equal(ver(visto), visto);
  }
});

test('lo que es del cliente no cambia aunque se parezca a algo de la aplicación', () => {
  const casos = [
    'Nómina: Portero, $8,400.00; Redactor, $12,300.00',
    'El contrato del portero vence en marzo',
    'El agente pagador cobró su comisión y los agentes aduanales, la suya',
    'Juez: Lic. Pedro Sánchez',
    'El anclaje de la nave se capitalizó',
    'La regresión de ventas contra el tipo de cambio',
    'El horno se prueba en frío antes de encenderlo',
    'SPEI 20251231-101500 y referencia 20251231-654321',
    'La corrida no halló el depósito 20251231-101500',
    'Referencia 20251231-101500 (31 de diciembre)',
    'La corrida 20261304-091500 y la corrida 20260704-251500',
    'La cuenta 1102-001 tiene $1,234,567.89 al cierre',
    'Según el artículo 27, fracción III, de la LISR',
    'Aceros El Diff.xlsx, diff.py y a/el diff/b',
    'ACME › Ajustes › Respaldo y la cédula de ajustes',
    'El correo dice “el agente juez citó el 2026-11-01, NIA 330 ¶18”',
    '`diff = 10 % 3` y `el diff de «2025».xlsx`',
    '<code>el\ndiff</code> <a title="el diff">[x](ver el diff)</a>',
    'Balanza al 2026-03-04 final.xlsx y Acta (2026-03-04).pdf',
    'el 2026-11-01.xlsx, del 2026-11-01 y el 2026-02-31',
  ];
  for (const texto of casos) assert.equal(ver(texto), texto);
  for (const valor of [undefined, null, 7]) assert.equal(ver(valor), valor);
  assert.equal(normales(''), '');
});
