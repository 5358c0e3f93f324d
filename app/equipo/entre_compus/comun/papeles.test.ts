/*
 * Checks how papers, open questions and pending items held on other computers of the same audit
 * are merged into one person's lists and what that person may ask for. The tests take the sample
 * team state, alter one paper or pending item in place, and read it again through papelesDeOtras,
 * since its result is a snapshot. Paper states, past requests and the reader's role together
 * decide the permission flags. Later tests feed those results to the list merging, the choice of a
 * computer and the wording of requests.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { comoLosDeAqui } from '../../../dudas/pendientes/comun/leer.ts';
import { mensajeYa } from '../../../papeles/mejoras/comun/mensajes.ts';
import { ENCARGADA, ejemplo, TITULAR } from './ejemplo.ts';
import { corregirEnPalabras } from './palabras.ts';
import { paraLaPantalla } from './pantalla.ts';
import {
  conLoQueParece,
  conLosDeOtras,
  type PapelEnOtra,
  papelesDeOtras,
  porHacerEn,
  tambienLoHicieron,
} from './papeles.ts';
import { elPedido } from './pedido.ts';
import { preguntaPapel } from './pedir.ts';
import type { Espera, PapelDeOtra, Respondida } from './registros.ts';

/**
 * The papers read through papelesDeOtras get this instant as ahora, so the two-hour wait before
 * something can be asked again doesn't depend on when the tests run.
 */
const AHORA = Date.parse('2026-10-10T12:00:00Z');
const hace = (minutos: number) => new Date(AHORA - minutos * 60_000).toISOString();
/**
 * Names come out in the order enOtra builds puedo, so the joined strings expected below depend on
 * that order.
 */
const loQuePuede = ({ puedo }: PapelEnOtra) =>
  Object.entries(puedo).flatMap(([cual, si]) => (si ? [cual] : []));
/**
 * The final ! only quiets the type: a paper that was filtered out still comes back undefined, and
 * two assertions count on that.
 */
const de = (espera: Espera, nombre: string, como = {}) =>
  papelesDeOtras(espera, { ahora: AHORA, ...como }).find(p => p.nombre === nombre)!;

/** El del arqueo, con algo cambiado. */
function con(mas: Partial<PapelDeOtra>, como = {}): PapelEnOtra {
  const espera = ejemplo(AHORA);
  // This writes into the sample itself, so each call to con asks ejemplo for its own. The lookup
  // that follows is by name, so the first paper must remain the cash count.
  Object.assign(espera.compus[0]!.papeles![0]!, mas);
  return de(espera, 'Arqueo de caja', como);
}

test('a cada papel de otra compu se le pide lo que toca, y no dos veces', () => {
  const espera = ejemplo(AHORA);
  const suyos = papelesDeOtras(espera, { ahora: AHORA });
  // Bank confirmations allow nothing because their correction waits for P7, which nobody has
  // answered; the second test unlocks it by answering.
  assert.deepEqual(
    suyos.map(p => [p.nombre, loQuePuede(p).join()]),
    [
      ['Arqueo de caja', 'aprobar,mejorar,revisar'],
      ['Antigüedad de saldos', 'aprobar,mejorar,revisar'],
      ['Confirmaciones bancarias', ''],
      ['Revisión de bancos', 'llego,aclarar'],
      ['Confirmaciones de clientes', ''],
      ['Estimación de cuentas incobrables', 'instruir'],
    ],
  );
  // Otra compu también hizo el arqueo, y ése ya se aprobó: a nadie le espera el primero.
  const [una] = espera.compus;
  // An approved paper still enters the map, so it can displace the unapproved one with the same
  // key; papelesDeOtras drops approved ones only at the end. Skipping it earlier would leave the
  // first paper waiting.
  const aprobado = { ...una!.papeles![0]!, estado: 'revisado', desde: hace(0) };
  const conOtra = { ...espera, compus: [una!, { ...una!, compu: 'f', papeles: [aprobado] }] };
  assert.equal(de(conOtra, 'Arqueo de caja'), undefined);
  const auxiliar = papelesDeOtras(espera, { ahora: AHORA, auxiliar: true });
  // For an assistant, en() is false in every state, and revisar is the one permission that doesn't
  // go through it. The two entries come from the two papers in 'listo'.
  assert.deepEqual(auxiliar.flatMap(loQuePuede), ['revisar', 'revisar']);

  // Sin encargo se puede aprobar lo que ya está, y no se pide nada más.
  const sinEncargo = papelesDeOtras(espera, { ahora: AHORA, noCorre: () => true });
  // noCorre is consulted by sePide but not by aprobar or revisar. The Set folds together the
  // repeats from both finished papers.
  assert.deepEqual(new Set(sinEncargo.flatMap(loQuePuede)), new Set(['aprobar', 'revisar']));

  // With no aplicada time given, the elapsed time is counted from fecha, 30 minutes ago.
  const pedido = (mas: Partial<Respondida>): { respondida: Respondida } => ({
    respondida: { rid: 'r', fecha: hace(30), eleccion: 'mejorar', estado: 'aplicada', ...mas },
  });
  // The paper dates from 300 minutes ago. Applied 60 minutes ago is under the 120-minute limit, so
  // it is blocked; 180 is over it, so it is free. A paper changed 10 minutes ago is newer than the
  // request applied at 60, so that request counts as done.
  const casos: [string, Partial<PapelDeOtra>, boolean][] = [
    ['va en camino', pedido({ estado: 'por_aplicar' }), false],
    ['lo hace desde hace una hora', pedido({ aplicada: hace(60) }), false],
    ['lo tomó hace tres, y sigue igual', pedido({ aplicada: hace(180) }), true],
    ['ya lo hizo', { ...pedido({ aplicada: hace(60) }), desde: hace(10) }, true],
    ['no se aplicó', pedido({ estado: 'no_aplicada', razon: 'cambió' }), true],
  ];
  for (const [cual, mas, libre] of casos)
    assert.equal(con({ desde: hace(300), ...mas }).puedo.aprobar, libre, cual);
  assert.equal(con({ ...pedido({ aplicada: hace(60) }), desde: hace(10) }).estadoEquipo, null);

  // Se revisó lo que espera y sigue faltando: ya se le puede decir más.
  const falta = { ...pedido({ eleccion: 'llego', aplicada: hace(60) }), estado: 'espera' };
  // Without mirado, the paper's own date (300 minutes ago) is compared with the request applied 60
  // minutes ago, so it is still under way. Looked at 10 minutes ago, it is past: aclarar opens and
  // the status becomes null.
  assert.deepEqual(
    [{}, { mirado: hace(10) }].map(mas => {
      const suyo = con({ desde: hace(300), ...falta, ...mas });
      return [suyo.puedo.aclarar, suyo.estadoEquipo?.clave];
    }),
    [
      [false, 'aplicada'],
      [true, undefined],
    ],
  );

  // Alguien lo cambió después de que se aprobó desde aquí: ya no está aprobado.
  assert.equal(con({ desde: hace(40), ...pedido({ eleccion: 'aprobar' }) }).estadoEquipo, null);

  // Con la primera firma le toca al socio que firma, aunque la encargada la acabe de dar.
  const firmado = { ...pedido({ eleccion: 'aprobar' }), primera_firma: ENCARGADA };
  // An applied approval never counts as under way, so the first signature alone decides here: it
  // blocks everyone except whoever signs the audit.
  assert.deepEqual(
    [con(firmado).puedo.aprobar, con(firmado, { firma: true }).puedo.aprobar],
    [false, true],
  );
});

test('lo que espera una respuesta no se corrige sin ella: escribirle a su asistente no es contestar', () => {
  const espera = ejemplo(AHORA);
  const p7 = espera.compus[0]!.pendientes!.find(({ id }) => id === 'P7')!;
  const cual = () => de(espera, 'Confirmaciones bancarias');
  const va = { rid: 'r', fecha: hace(5), estado: 'por_aplicar' } as const;
  p7.respondida = { ...va, eleccion: 'platica' };
  assert.deepEqual([cual().faltan, cual().puedo.corregir], [['P7'], false]);
  p7.respondida = { ...va, eleccion: 'asi' };
  assert.deepEqual([cual().faltan, cual().puedo.corregir], [[], true]);
  // Lo que alguien insistió no se aplica hasta que se decida.
  Object.assign(p7, { respondida: null, contestada: { quien: 'Ana' }, espera_socio: true });
  // espera_socio is tested before contestada, so P7 stays unanswered for the correction even
  // though it has a reply.
  assert.deepEqual([cual().faltan, cual().puedo.corregir], [['P7'], false]);
  const [compu] = paraLaPantalla(espera).compus;
  assert.equal(
    corregirEnPalabras(compu!.corregir[0]!, cual()).espera,
    'Espera a que se decida P7: entonces se corrige solo, en la compu de Laura Medina.',
  );
  // The screen version leaves insistio null; the sheet must still name who insisted, the same name
  // stored in contestada.
  const enSuHoja = comoLosDeAqui(compu!.pendientes.find(({ id }) => id === 'P7')!);
  assert.deepEqual([enSuHoja.espera, enSuHoja.insistio.quien], ['socio', 'Ana']);
});

test('en las listas va lo de aquí como está aquí, y lo de otra compu como va allá', () => {
  const espera = ejemplo(AHORA);
  // A deep copy, so later changes to the first computer's papers don't reach this one.
  const otra = structuredClone(espera.compus[0]!);
  const masNuevo = { ...otra.papeles![0]!, estado: 'listo', desde: hace(1) };
  Object.assign(otra, { compu: 'b'.repeat(12), persona: 'Luis', papeles: [masNuevo] });
  // Lo que llega a medias no detiene a lo demás.
  const rota = { compu: 'd'.repeat(12), papeles: 'x', pendientes: null } as never;
  espera.compus.push(otra, rota);
  const papel = (nombre: string, estado: string, mas = {}) =>
    ({ rubro: '500', nombre, estado, ...mas }) as Papel;
  const juntos = conLosDeOtras(
    [
      papel('ARQUEO DE CAJA', 'pendiente'),
      papel('Revisión de bancos', 'elaborando'),
      papel('Fondos fijos de caja', 'espera', { nota: 'Lo lleva Laura.', de_otra: 'c0' }),
    ],
    papelesDeOtras(espera, { ahora: AHORA }),
  );
  // Matching ignores upper and lower case but keeps the local spelling. Only a local 'pendiente'
  // gives way to another computer's paper, so the one already being prepared stays as it is here.
  assert.deepEqual(
    juntos.slice(0, 4).map(p => [p.nombre, p.estado, p.suyo?.deOtra.quien]),
    [
      ['ARQUEO DE CAJA', 'listo', 'Luis'],
      ['Revisión de bancos', 'elaborando', undefined],
      ['Fondos fijos de caja', 'pendiente', undefined],
      ['Antigüedad de saldos', 'listo', TITULAR],
    ],
  );
  // Three local papers plus four of the six sample ones: the cash count and the bank review were
  // matched by key and removed from the leftovers, even though the second kept its local version.
  assert.equal(juntos.length, 7);
  // El que ya se aprobó en una no espera a nadie, aunque otra lo acabara después.
  espera.compus[0]!.papeles![0]!.estado = 'revisado';
  assert.equal(de(espera, masNuevo.nombre), undefined);

  const copia = { lugar: '500 EFECTIVO/Arqueo de caja.xlsx' };
  assert.match(conLosDeOtras([], [con({ copia })])[0]!.nota!, /falta comprobar quién lo aprobó/);

  const parece = { archivo: 'Cartera.xlsx', ruta: 'c', de: 'cliente', mas: 0, en_copia: true };
  const [cartera] = conLoQueParece(conLosDeOtras([], [de(espera, 'Revisión de bancos')]), {
    '500|Revisión de bancos': parece,
  });
  // Strict equality on an object: the very same finding must be attached. Its key is the exact
  // rubro and name joined by a bar.
  assert.equal(cartera!.parece, parece);

  // De los dos que hicieron el mismo se escoge uno, también si éste espera algo para corregirse.
  const quienMas = (mas = {}) =>
    tambienLoHicieron(ejemplo(AHORA), papel('Arqueo de caja', 'espera', mas)).length;
  // 'espera' alone doesn't mean the paper was made; with something to correct it does, and then
  // the other computer's copy is listed.
  assert.deepEqual([quienMas(), quienMas({ corregir: [{ que: 'El saldo' }] })], [0, 1]);
});

test('el que le toca a alguien se le pide a su compu mientras no lo empiece', () => {
  const espera = ejemplo(AHORA);
  const corte = { id: 'K0', rubro: '500', nombre: 'Corte de cheques' };
  espera.compus[0]!.por_hacer = [corte];
  assert.equal(porHacerEn(espera, TITULAR, corte)?.puedo.hacer, true);
  assert.equal(porHacerEn(espera, TITULAR, corte, { auxiliar: true })?.puedo.hacer, false);
  assert.equal(porHacerEn(espera, 'Otra persona', corte), null);
  // Su otra compu lleva semanas apagada.
  const [una] = espera.compus;
  const vieja = { ...una!, compu: 'f'.repeat(12), publicado: '2020-01-01T00:00:00.000Z' };
  const conDos = { ...espera, compus: [vieja, una!] };
  // Neither computer has a request for it, so the latest publicado wins. The old one is placed
  // first so that array order can't give the right answer by chance.
  assert.equal(porHacerEn(conDos, TITULAR, corte)?.deOtra.compu, una!.compu);
  espera.compus[0]!.por_hacer = [];
  assert.equal(porHacerEn(espera, TITULAR, corte), null);
  const bancos = de(espera, 'Revisión de bancos');
  const { texto, renglones } = preguntaPapel(bancos, 'llego', { archivo: 'Edo.pdf' });
  assert.match(texto, /^El asistente de Laura Medina abre “Edo\.pdf”/);
  assert.equal(renglones![0]!.texto, 'Del límite de la compu de Laura Medina, no del tuyo.');
  // Laura lo pide desde su otra compu.
  const [gasta] = preguntaPapel(bancos, 'llego', { suya: true }).renglones!;
  assert.equal(gasta!.texto, 'Del límite de la compu de Laura Medina.');
  const mejorar = {
    ...corte,
    papel: corte.nombre,
    que: 'mejorar',
    texto: 'Sepáralo',
    mejora: 'M1',
  };
  assert.match(
    elPedido('Ana', mejorar, mensajeYa).mensaje,
    /^\[Mejora M1\] Ana, desde su compu, pide/,
  );
});
