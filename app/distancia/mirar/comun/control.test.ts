import assert from 'node:assert/strict';
import test from 'node:test';
import { copiaCon, PEDIDOS } from '../../../../photo/ejemplo_copia.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { PaperRequestView } from '../../copias/comun/registros.ts';
import type { DecisionRow } from '../../decisiones/comun/registros.ts';
import { controlDe, entregaVista, esDeAntes, pedidoDe, sinCopiaDelPapel } from './control.ts';
import { sociosDeLaCopia } from './firma.ts';
import { loQueSePide, notaPedidoDistancia, pedirHacer, yaCuenta } from './pedir.ts';

const AYER = '2026-11-05T18:00:00Z';
const HOY = '2026-11-06T18:00:00Z';
const { soloVer } = copiaCon({ quien: 'la compu de Ana' });
const papel = (mas: Partial<Papel> = {}): Papel => ({
  rubro: '500',
  nombre: 'Conciliacion bancaria',
  estado: 'listo',
  ...mas,
});
const entrada = entregaVista(papel({ nombre: 'CONCILIACIÓN BANCARIA' }), soloVer)!;
const [llego] = PEDIDOS as [PaperRequestView];
const decision = (mas: Partial<DecisionRow> = {}) =>
  ({ estado: 'por_aplicar', decidida: HOY, verOtraVez: false, ...mas }) as DecisionRow;

test('el papel se halla en la copia aunque cambien sus acentos; el de otro rubro, no', () => {
  assert.equal(entrada.papel, 'Conciliación bancaria');
  assert.equal(entregaVista(papel({ rubro: '510' }), soloVer), null);
  assert.equal(entregaVista(papel(), {}), null);
  // El equipo se quedó con el de otra compu, cuya copia no está: el de ésta ya no es el papel.
  const enCompu = { compu: 'otra', quien: 'la compu de Luis', otra: true };
  assert.equal(entregaVista({ ...papel(), enCompu }, soloVer), null);
});

test('lo que se ofrece de un papel va de pedirlo a decidirlo', () => {
  const sin = {
    entrada,
    pedido: null,
    vieja: false,
    decision: null,
    abierta: false,
    leToca: true,
    error: null,
  };
  const pedido = { ...llego, estado: 'pedido' } as const;
  const dice = (mas: Partial<typeof sin> | object, copia = {}) => {
    const c = controlDe({ ...sin, ...mas }, { ...soloVer, ...copia });
    return [
      c.decision && 'decidida',
      c.nota?.texto,
      c.espera,
      c.boton?.texto,
      c.revisar && 'Revisar',
    ]
      .filter(Boolean)
      .join(' · ');
  };
  assert.equal(dice({}), 'Abrir');
  assert.match(dice({}, { quitada: true }), /^Ya no se puede pedir: a .+ el acceso\.$/);
  // La nota viene en la copia: se lee y se decide sin pedirla.
  const nota = { entrada: { ...entrada, nota: 'a.md' } };
  assert.equal(dice(nota), 'Leer · Revisar');
  assert.equal(dice({ ...nota, leToca: false }), 'Leer');
  assert.equal(dice({ ...nota, decision: decision() }), 'decidida · Leer');
  assert.equal(dice({ pedido }), 'Pedido; llega en unos minutos');
  // Como está ahora su compu, no como estaba al pedirlo.
  assert.equal(
    dice({ pedido }, { enLinea: false }),
    'Pedido; llega cuando se prenda la compu de Ana',
  );
  assert.equal(dice({ pedido }, { sinRed: true }), 'Pedido; llega en cuanto vuelva la nube');
  const vencido = { ...pedido, vencido: true, texto: 'No ha contestado.' };
  assert.equal(dice({ pedido: vencido }), 'No ha contestado. · Volver a pedir');
  const noEsta = { ...pedido, estado: 'no_esta', texto: 'Ese papel ya no está.' } as const;
  assert.equal(dice({ pedido: noEsta }), 'Ese papel ya no está. · Abrir');
  assert.equal(dice({ pedido: llego }), 'Abrir la copia');
  assert.equal(dice({ pedido: llego, abierta: true }), 'Abrir la copia · Revisar');
  assert.equal(dice({ pedido: llego, abierta: true }, { decide: false }), 'Abrir la copia');
  // Ya lo aprobó el encargado: falta el socio que la firma.
  assert.equal(dice({ pedido: llego, abierta: true, leToca: false }), 'Abrir la copia');
  assert.equal(
    dice({ pedido: llego, abierta: true, decision: decision() }),
    'decidida · Abrir la copia',
  );
  assert.equal(dice({ decision: decision() }), 'decidida');
  // Si no quedó, por lo que haya sido, se puede volver a aprobar.
  for (const estado of ['vencida', 'no_aplicada', 'no_salio'] as const)
    assert.equal(dice({ decision: decision({ estado }) }), 'decidida · Abrir');
  assert.match(dice({ vieja: true }), /^Cambió desde que lo abriste.* · Abrir$/);
  assert.equal(dice({ error: 'Sin espacio.' }), 'Sin espacio. · Abrir');
});

test('la copia de una versión anterior ya no es la suya, ni lo que se aprobó de ella', () => {
  assert.equal(pedidoDe(PEDIDOS, entrada, soloVer).pedido, llego);
  const otra = pedidoDe(PEDIDOS, { ...entrada, huella: 'v2' }, soloVer);
  assert.deepEqual(otra, { pedido: null, vieja: true });
  // No lo hallaron ayer, y hoy se volvió a terminar.
  const noEsta = { ...llego, estado: 'no_esta', t: Date.parse(AYER) } as const;
  const laDe = (desde: string) => pedidoDe([noEsta], entrada, soloVer, papel({ desde })).pedido;
  assert.deepEqual([laDe('2026-11-01T18:00:00Z'), laDe(HOY)], [noEsta, null]);
  const aplicada = decision({ estado: 'aplicada', decidida: AYER });
  assert.ok(esDeAntes(aplicada, { desde: HOY }));
  assert.ok(!esDeAntes(aplicada, { desde: '2026-11-01T18:00:00Z' }));
  assert.ok(!esDeAntes(aplicada, {}));
  assert.match(sinCopiaDelPapel('listo', soloVer) ?? '', /se abre en la compu de Ana\.$/);
  assert.equal(sinCopiaDelPapel('pendiente', soloVer), null);
});

test('lo que se pidió hacer gana a la lista que todavía no se lee, y se puede volver a pedir', () => {
  const porHacer = papel({ estado: 'pendiente' });
  const dice = (d: DecisionRow | null, copia = {}, uno = porHacer) =>
    Object.values(pedirHacer(uno, d, { ...soloVer, ...copia }) ?? {})[0];
  assert.equal(dice(null), 'Pedirlo');
  assert.equal(dice(decision(), { enLinea: false }), 'Pedido; esa compu está apagada');
  assert.equal(dice(decision({ estado: 'vencida' })), 'Pedirlo otra vez');
  const llego = { ...porHacer, pedido_distancia: { persona_id: 'p1' } };
  assert.equal(dice(decision(), {}, llego), 'Pedido; ya está en su fila');
  // Desde hace días, y nadie lo empezó.
  const seQuedo = { ...porHacer, pedido_distancia: { fecha: '2020-01-01T18:00:00Z' } };
  assert.equal(dice(null, {}, seQuedo), 'Pedirlo');
  assert.equal(notaPedidoDistancia(seQuedo, soloVer), null);
  assert.ok(notaPedidoDistancia({ ...seQuedo, estado: 'elaborando' }, soloVer));
  assert.equal(dice(null, { decide: false }), undefined);
  // El que espera la visita final no se pide antes, ni le falta nada que pueda llegar; el ya pedido dice cómo va.
  assert.equal(pedirHacer(porHacer, null, soloVer, true), null);
  assert.ok(pedirHacer(llego, null, soloVer, true));
  const alCierre = papel({ estado: 'espera', nota: 'Va en la visita final (corte a septiembre)' });
  assert.equal(loQueSePide(alCierre), null);
  assert.equal(dice(null, { socio: false, socioNota: 'Se podrá.' }), 'Se podrá.');
  assert.match(
    notaPedidoDistancia(llego, soloVer, 'p1') ?? '',
    /^Lo pediste a distancia: le llegó a/,
  );
  const enOtra = { ...llego, enCompu: { compu: 'c2', quien: 'la compu de Beto', otra: true } };
  assert.match(notaPedidoDistancia(enOtra, soloVer) ?? '', /le llegó a la compu de Beto/);
  const aplicada = decision({ estado: 'aplicada' });
  const enUnaHora = Date.parse(HOY) + 3_600_000;
  assert.equal(yaCuenta(aplicada, porHacer, enUnaHora), aplicada);
  assert.equal(yaCuenta(aplicada, porHacer, enUnaHora + 24 * 3_600_000), null);
  // Ya se revisó, y sigue faltando.
  const mirado = new Date(enUnaHora).toISOString();
  assert.equal(yaCuenta(aplicada, { ...porHacer, mirado }, enUnaHora), null);
  assert.equal(loQueSePide(papel({ estado: 'espera', llego: { archivo: 'a' } })), null);
});

test('el titular sin nombre se manda como lo conoce la otra compu', () => {
  const lista = [{ id: 'titular', nombre: '' }, { id: 'p2', nombre: 'Ana' }, { id: '' }];
  const yo = { personaId: 'p2', titular: false };
  assert.deepEqual(
    sociosDeLaCopia(lista, yo).map(({ nombre, real }) => [nombre, real]),
    [
      ['Quien administra la licencia', 'quien administra la licencia'],
      ['Tú', 'Ana'],
    ],
  );
});
