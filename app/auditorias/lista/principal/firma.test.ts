/*
 * Checks which audit years still wait for a signing partner, who may name one, and what reaches
 * the program that records it. One firma built over stubs serves both tests. The stubs read the
 * mutable variables declared before it, so a test steers them through cuenta, contesta and lentas,
 * then looks at args and anuncios. That state outlives each test: the second needs cuenta back at
 * null, or the refusal by role would come before the program could answer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { SIN_DESPACHO } from '../../../cimientos/nube/comun/derechos.ts';
import type { CloudConfig, CuentaLeida, WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import type { AuditListEntry } from '../../../cimientos/nucleo/comun/registros.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearFirma } from './firma.ts';

/**
 * Without extras this is an existing audit with 2026 open and unsigned, so it counts as waiting.
 * The cast lets it carry just a few fields.
 */
const una = (empresa: string, mas: Partial<AuditListEntry> = {}) =>
  ({
    trabajo: `/v/${empresa}`,
    empresa,
    existe: true,
    ejercicios: ['2026'],
    cerrados: {},
    firmas: {},
    ...mas,
  }) as unknown as AuditListEntry;
const AUXILIAR = { datos: { estado: 'activa', titular: false, rol: null } } as CuentaLeida;

let cuenta: CuentaLeida | null = null;
let contesta = { codigo: 0, salida: '{"socio_firma":{"persona_id":"p9","nombre":"Ana"}}' };
let args: readonly string[] = [];
let anuncios = 0;
const juntadas: string[] = [];
const lentas: AuditListEntry[] = [];
const firma = crearFirma({
  estado: { ...crearEstado(), carpeta: '/v/Abierta' },
  async programa(_, suyos) {
    // Emptying juntadas onto the end of args makes the order visible: a folder shows up there only
    // if juntar ran before the program.
    args = [...suyos, ...juntadas.splice(0)];
    return contesta;
  },
  auditorias: async () => ({
    actual: null,
    auditorias: [
      una('Abierta', { cerrados: { 2025: '2026-04-01' }, ejercicios: ['2025', '2026'] }),
      una('Con socio', { firmas: { 2026: { persona_id: 'p9', nombre: 'Ana' } } }),
      una('Se fue', { firmas: { 2026: { persona_id: 'p1', nombre: 'Julián' } } }),
      una('Entró', { firmas: { 2026: { persona_id: SIN_DESPACHO, nombre: 'Eva' } } }),
      una('Sellada', { cerrados: { 2026: '2026-04-01' } }),
      una('Con un cambio', { cerrados: { 2026: '2026-04-01' }, conCambio: { 2026: 1 } }),
      ...lentas,
    ],
  }),
  juntar: async trabajo => void juntadas.push(trabajo),
  enOtrasCompus: async () => [],
  configNube: async () => ({}) as CloudConfig,
  // 150 letters, so the cut to 120 has something to remove.
  quien: async () => ({ rol: 'socio', sinNube: false, nombre: 'Ana'.repeat(50) }) as WhoAmI,
  cuenta: async () => cuenta,
  socios: async () => null,
  sigueSiendoSocio: id => id === 'p9',
  persona: async () => '',
  decirDeQuienEs: () => void anuncios++,
  yaSeLee: async () => {},
});

test('quién firma lo pone quien puede, sólo con un socio y en una auditoría de esta compu', async () => {
  const { locales, decide } = await firma.sinSocio();
  const esperan = locales.map(({ titulo, firmaba }) => [titulo, firmaba]);
  // Quien se fue, o ya no es socio, cuenta como nadie.
  assert.deepEqual(esperan, [
    ['Abierta, 2026', undefined],
    ['Se fue, 2026', 'Julián'],
    // La firmaba por su cuenta, y ya puede ser socia.
    ['Entró, 2026', undefined],
    ['Con un cambio, 2026', undefined],
  ]);
  assert.equal(decide, true);
  // La que se acaba de dar de alta en un disco lento todavía no dice ni su año.
  assert.equal((await firma.sinSocio()).porLeer, undefined);
  // With no years it adds nothing to locales; porLeer comes from callada together with an empty
  // ejercicios. The stub spreads lentas on each call, so this push is seen.
  lentas.push(una('Recién hecha', { ejercicios: [], falla: 'callada' }));
  assert.equal((await firma.sinSocio()).porLeer, true);
  // The three accepted shapes: the word titular, p with eight hex digits, and p with decimal
  // digits.
  for (const persona of ['titular', 'p1a2b3c4d', 'p9'])
    assert.ok('ok' in (await firma.ponerSocioFirma({ persona, actual: true })), persona);
  assert.equal(args.at(-1), '/v/Abierta', 'ya con lo que se decidió en las demás compus');
  // Giving a reason skips juntar. The 700 letters lose their outer spaces and are then cut to 600.
  await firma.ponerSocioFirma({
    persona: 'p9',
    trabajo: '/v/Con socio',
    razon: ` ${'x'.repeat(700)} `,
  });
  // The order is socio, --persona, id, --quien, name, --razon, reason, so index 4 is the name and
  // 6 the reason.
  assert.deepEqual([args[4]?.length, args[6]?.length], [120, 600]);
  // Three from the loop plus the one with a reason.
  assert.equal(anuncios, 4, 'la nube se entera de quién firma');

  // Cleared so that a run of the program in the refusals below would leave a trace.
  args = [];
  for (const persona of ['P1A2B3C4', 'p1a2b3', 'p', 'socio', '--json'])
    assert.ok('error' in (await firma.ponerSocioFirma({ persona, actual: true })), persona);
  assert.ok('error' in (await firma.ponerSocioFirma({ persona: 'p9', trabajo: '/otra' })));
  cuenta = AUXILIAR;
  assert.deepEqual(await firma.sinSocio(), { locales: [], otras: [], decide: false });
  assert.ok('error' in (await firma.ponerSocioFirma({ persona: 'p9', actual: true })));
  assert.deepEqual(args, [], 'el programa no corre');
  cuenta = null;
});

test('si no se pudo se dice por qué, sin lo técnico', async () => {
  // A known cause gets its own sentence, a readable sentence passes through, and technical output
  // gives way to the general message.
  for (const [salida, dice] of [
    ['{"error": "No se llegó.", "por": "nube_no_contesta"}', /la nube no contesta/],
    ['Esa persona ya no es socia del despacho: elige otra.', /^Esa persona/],
    ['Traceback: OSError', /intenta otra vez/],
  ] as const) {
    contesta = { codigo: 1, salida };
    const hecho = await firma.ponerSocioFirma({ persona: 'p9', actual: true });
    // If the call succeeded, the empty text would match none of the patterns and the test would
    // fail.
    assert.match('error' in hecho ? hecho.error : '', dice);
  }
});
