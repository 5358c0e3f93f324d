import assert from 'node:assert/strict';
import test from 'node:test';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { deLaCuenta, type LoQueHay, preguntaQuienFirma } from './espera.ts';
import type { Relevo } from './relevos.ts';

const hoy = new Date(2026, 9, 14, 23);
const persona = (nombre: string, estado: string, vence: string | null, noSe = false) => ({
  id: nombre,
  nombre,
  estado,
  vence,
  lugar: noSe ? { lugar: null, noSe, texto: '' } : null,
  yo: false,
});
const dice = (hay: LoQueHay) =>
  deLaCuenta({ hoy, ...hay }).map(({ tono, titulo, n, detalle }) => [tono, titulo, n, detalle]);

test('las invitaciones por vencer y vencidas salen hasta que se dejan ir, y la nueva sale otra vez', () => {
  const personas = [
    persona('Paola', 'invitada', '2026-10-16'),
    persona('Irene', 'invitada', '2026-10-15'),
    persona('Luis', 'invitada', '2026-10-17'),
    persona('Ana', 'invitacion_vencida', '2026-10-10'),
    persona('Eva', 'activa', null, true),
    { ...persona('Julián', 'activa', null, true), yo: true },
  ];
  const todas = deLaCuenta({ hoy, personas });
  assert.deepEqual(dice({ personas, esTitular: true }), [
    [
      'warn',
      'Invitaciones por vencer',
      2,
      'Paola (el 16 de octubre) e Irene (mañana) todavía no entran.',
    ],
    [
      'rojo',
      'Invitación vencida',
      1,
      'Ana no entró a tiempo: su invitación ya no sirve. Mándale otra.',
    ],
    [
      'warn',
      'Su lugar en el plan, por poner',
      1,
      'Eva no sabe qué lugar tiene en el plan de equipo de Claude: tú compraste los lugares.',
    ],
  ]);
  const dejadas = todas.flatMap(({ hecha = [] }) => hecha);
  personas[0] = persona('Paola', 'invitada', '2026-10-14');
  personas[3] = persona('Ana', 'invitacion_vencida', '2026-10-13');
  assert.deepEqual(
    dice({ personas, dejadas }).map(([, titulo, , detalle]) => `${titulo}: ${detalle}`),
    [
      'Invitación por vencer: La de Paola vence hoy y todavía no entra. Si se le perdió, mándale otra.',
      'Invitación vencida: Ana no entró a tiempo: su invitación ya no sirve. Mándale otra.',
      'Su lugar en el plan, por poner: Eva no sabe qué lugar tiene en el plan de equipo de Claude: el titular compró los lugares.',
    ],
  );
});

test('el titular sabe quién dejó de responder por la calidad, y que mientras responde él', () => {
  const fecha = '2026-10-14T16:42:00.000Z';
  const suyo = { llevaba: 'Luis Mora', quito: 'Ana Solís', fecha };
  const sinResponsable = [
    { clave: 'final', titulo: 'Responsable final', ...suyo },
    { clave: 'operativo', titulo: 'Responsable operativo', ...suyo },
  ];
  const [{ detalle, hecha }, ...demas] = deLaCuenta({ hoy, sinResponsable }) as [
    ReturnType<typeof deLaCuenta>[0],
  ];
  assert.equal(
    detalle,
    'Luis Mora ya no es responsable final y responsable operativo del sistema de calidad: lo cambió Ana Solís. Mientras no se lo asignes a alguien más, respondes tú.',
  );
  assert.deepEqual([demas, deLaCuenta({ hoy, sinResponsable, dejadas: hecha! })], [[], []]);
  const deEl = sinResponsable.slice(1).map(uno => ({ ...uno, quito: '' }));
  const [suya] = deLaCuenta({ hoy, sinResponsable: deEl });
  assert.match(suya!.detalle, /sistema de calidad: lo cambiaste tú\. Mientras/);
  const [deOtro] = deLaCuenta({ hoy, sinResponsable, porElTitular: true });
  assert.match(deOtro!.detalle, /no responde nadie\.$/);

  const asignadosSinTi = [{ fecha: '14 de octubre', texto: 'Ana le asignó a Luis el papel.' }];
  const [sinEl] = deLaCuenta({ hoy, asignadosSinTi });
  assert.match(sinEl!.detalle, /no tenías acceso: el 14 de octubre, Ana le asignó a Luis/);
  assert.deepEqual(deLaCuenta({ hoy, asignadosSinTi, dejadas: sinEl!.hecha! }), []);
});

test('otra compu con el nombre de la persona sale hasta que dice que es suya', () => {
  const otrasCompus = [{ compu: 'c1', entro: '2026-10-14T16:42:00Z', invito: 'Rosa Peña' }];
  const [fila] = deLaCuenta({ hoy, otrasCompus });
  assert.equal(fila!.titulo, 'Entró otra compu con tu nombre');
  assert.match(fila!.detalle, /^El 14 de octubre a las .*una invitación que hizo Rosa Peña\./);
  assert.deepEqual(deLaCuenta({ hoy, otrasCompus, dejadas: fila!.hecha! }), []);
  const [sola] = deLaCuenta({ hoy, otrasCompus: [{ compu: 'c1', entro: '2026-10-14T16:42:00Z' }] });
  assert.match(sola!.detalle, / [ap]\.\sm\. Desde ella/);

  const compusQuitadas = [{ compu: 'c2', cuando: '2026-10-12', quien: 'Ana Solís' }];
  const [quitada] = deLaCuenta({ hoy, compusQuitadas });
  assert.match(quitada!.detalle, /^Se lo quitó Ana Solís el 12 de octubre\./);
  assert.deepEqual(deLaCuenta({ hoy, compusQuitadas, dejadas: quitada!.hecha! }), []);
});

test('a quien dejó de firmar o de llevar algo se le dice qué, quién y por qué, una vez; también a quien lo toma', () => {
  const suyo: Relevo = {
    id: '1',
    que: 'firma',
    titulo: 'Norte, 2027',
    ejercicio: '2027',
    deja: true,
    antes: 'Julián Ortega',
    ahora: 'Rosa Peña',
    quien: 'Ana Solís',
    razon: 'Julián ya no lleva a este cliente',
    cuando: '2026-10-12T16:00:00Z',
  };
  const dice = (...relevos: Relevo[]) => {
    const filas = deLaCuenta({ hoy, relevos });
    return filas.map(({ titulo, n, detalle }) => `${titulo} · ${n}: ${detalle}`);
  };
  assert.deepEqual(dice(suyo), [
    'Ya no te toca · 1: Ya no firmas “Norte, 2027”: la firma Rosa Peña. Lo cambió Ana Solís el 12 de octubre: “Julián ya no lleva a este cliente”.',
  ]);
  const sinAutor = { ...suyo, id: '2', quien: null, razon: null };
  assert.deepEqual(dice({ ...sinAutor, deja: false }), [
    'Ahora te toca · 1: Ahora firmas “Norte, 2027”: antes la firmaba Julián Ortega. Cambió el 12 de octubre.',
  ]);
  // Las que dejó por la misma razón van juntas.
  const encargada: Relevo = { ...sinAutor, que: 'encargado', titulo: 'Norte' };
  const varias = [encargada, { ...encargada, id: '3', titulo: 'Sur' }];
  assert.deepEqual(dice(...varias, { ...sinAutor, id: '4', que: 'revisa', deja: false }), [
    'Ya no te toca · 2: Ya no llevas como encargado “Norte” y “Sur”: las lleva Rosa Peña. Cambió el 12 de octubre.',
    'Ahora te toca · 1: Ahora revisas la calidad de “Norte, 2027”: antes la revisaba Julián Ortega. Cambió el 12 de octubre.',
  ]);
  const [fila] = deLaCuenta({ hoy, relevos: [suyo] });
  assert.deepEqual(deLaCuenta({ hoy, relevos: [suyo], dejadas: fila!.hecha! }), []);
});

test('antes de poner quién la firma se pregunta por su nombre, o por lo que hace si no lo ha dicho', () => {
  const casos: [nombre: string, esTu: boolean, pregunta: string][] = [
    ['Ana Ruiz', false, '¿Ana Ruiz firma “Norte, 2026”?'],
    [
      'Quien administra la licencia',
      false,
      '¿La firma quien administra la licencia: “Norte, 2026”?',
    ],
    ['Tú', true, '¿La firmas tú: “Norte, 2026”?'],
  ];
  for (const [nombre, esTu, pregunta] of casos)
    assert.equal(preguntaQuienFirma('Norte, 2026', nombre, esTu).pregunta, pregunta);
});

test('de las que no dicen quién las firma se pone la primera, con los socios que haya', () => {
  const socios = [{ id: 'titular', nombre: 'Tú', real: 'Rosa Peña' }];
  const sinFirma = ['Norte, 2026', 'Sur, 2026'].map(titulo => ({
    titulo,
    trabajo: comoTrabajo(titulo),
  }));
  const [fila] = deLaCuenta({ sinFirma, socios });
  assert.deepEqual(fila?.opciones, [['titular', 'Tú']]);
  assert.match(fila!.detalle, /¿Quién la firma\? Falta también otra: “Sur, 2026”\.$/);
  // Con muchas, los botones no se van abajo de todos sus nombres.
  const muchas = ['A', 'B', 'C', 'D', 'E', 'F'].map(titulo => ({ ...sinFirma[0]!, titulo }));
  const [deMuchas] = deLaCuenta({ sinFirma: muchas, socios });
  assert.match(deMuchas!.detalle, /Faltan también otras 5: “B”, “C”, “D” y 2 más\.$/);
  const copia = { empresa: 'e', ejercicio: '2026', compu: 'c' };
  const alla = [
    {
      clave: 'e:2026',
      titulo: 'Este, 2026',
      lleva: 'la compu de Ana',
      copia,
      enLinea: false,
      entiende: true,
    },
  ];
  const muchasAlla = muchas.map(({ titulo }) => ({ ...alla[0]!, titulo }));
  const [soloAlla] = deLaCuenta({ sinFirmaAlla: muchasAlla });
  assert.match(soloAlla!.detalle, /^A “A”, “B”, “C” y 3 más les falta/);
  const [conOtra] = deLaCuenta({ sinFirma: [sinFirma[0]!], sinFirmaAlla: alla });
  assert.equal(conOtra!.n, 2);
  assert.match(conOtra!.detalle, /Falta también otra: “Este, 2026”\.$/);
  const [deOtra] = deLaCuenta({ sinFirmaAlla: alla });
  assert.match(deOtra!.detalle, /^“Este, 2026” la lleva la compu de Ana y no dice/);
  assert.deepEqual(deLaCuenta({ sinFirmaAlla: alla, dejadas: deOtra!.hecha! }), []);
  const seFue = alla.map(una => ({ ...una, firmaba: 'Iván Paz' }));
  assert.equal(deLaCuenta({ sinFirmaAlla: seFue, dejadas: deOtra!.hecha! }).length, 1);
  // Quien decide en ella se lo manda desde aquí, con el nombre que va en el alta de allá.
  const [seManda] = deLaCuenta({ sinFirmaAlla: alla, socios, decideAlla: true });
  assert.deepEqual(seManda!.opciones, [['titular', 'Tú']]);
  assert.deepEqual(seManda!.copia, {
    titulo: 'Este, 2026',
    en: copia,
    reales: { titular: 'Rosa Peña' },
  });
  assert.match(seManda!.detalle, /está apagada, así que le llega cuando se prenda\.$/);
  const [sinRed] = deLaCuenta({
    sinFirmaAlla: [{ ...alla[0]!, enLinea: null }],
    socios,
    decideAlla: true,
  });
  assert.match(sinRed!.detalle, /que lo pone en su alta\.$/, 'no se sabe si está prendida');
  const [deAntes] = deLaCuenta({
    sinFirmaAlla: [{ ...alla[0]!, entiende: false }],
    socios,
    decideAlla: true,
  });
  assert.equal(deAntes!.copia, undefined, 'su compu todavía no lo entiende');
  const [sola] = dice({ sinFirma: [sinFirma[0]!] });
  assert.match(
    String(sola),
    /^warn,Quién la firma, por poner,1,.*vuelve a intentarlo con internet/,
  );
});
