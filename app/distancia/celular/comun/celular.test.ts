import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cuentaAtras, qrSvg } from './codigo.ts';
import { paraLaLista } from './lista.ts';
import { estado } from './textos.ts';

const AHORA = Date.parse('2027-03-20T18:00:00Z');
const hace = (dias: number) => new Date(AHORA - dias * 86_400_000).toISOString();

test('una cuadrícula mal hecha no se dibuja a medias', () => {
  const filas = Array.from({ length: 21 }, () => '10'.repeat(11).slice(0, 21));
  assert.match(qrSvg(filas)!, /viewBox="0 0 29 29"/);
  for (const mala of [
    [],
    [...filas.slice(1), '1'.repeat(20)],
    [...filas.slice(1), '2'.repeat(21)],
    null,
  ])
    assert.equal(qrSvg(mala), null);
});

test('el código dice lo que le queda, y cuándo ya no sirve', () => {
  for (const [segundos, texto, tono] of [
    [61, 'Vence en 1:01. Sirve una sola vez.', ''],
    [59, 'Vence en 0:59. Sirve una sola vez.', 'warn'],
    [0, 'Este código ya venció: pide otro.', 'rojo'],
  ] as const) {
    const vence = new Date(AHORA + segundos * 1000).toISOString();
    assert.deepEqual(cuentaAtras(vence, AHORA), { texto, tono, vencido: segundos === 0 });
  }
  assert.equal(cuentaAtras('pronto').texto, 'Sirve una sola vez, por 10 minutos.');
});

test('la lista pone primero los que entran, y olvida los que dejaron de entrar hace un mes', () => {
  const quitado = (dias: number, razon = 'persona') => ({ fecha: hace(dias), razon });
  const { mios, otros } = paraLaLista(
    {
      celulares: [
        { id: 'viejo', mio: true, alta: hace(90), quitado: quitado(31) },
        { id: 'perdido', mio: true, alta: hace(90), quitado: quitado(29, 'cambio_llave') },
        { id: 'nuevo', mio: true, aparato: 'iPhone', alta: hace(8) },
        { id: 'otro', nombre: 'Ana', alta: hace(3), ultimo: hace(1) },
      ],
    },
    AHORA,
  );
  assert.deepEqual(
    mios.map(({ id, detalle }) => [id, detalle]),
    [
      ['nuevo', 'Emparejado el 12 de marzo · todavía no se usa'],
      ['perdido', 'Sin acceso desde el 19 de febrero: se cambió la llave de las copias'],
    ],
  );
  // El que apenas entró dice a qué hora: si otro usó el código antes, se distinguen.
  assert.equal(otros[0]!.titulo, 'Un celular de Ana');
  assert.match(
    otros[0]!.detalle,
    /^Emparejado el 17 de marzo a las? \d+:\d\d [ap]\. m\. · se usó ayer$/,
  );
  assert.equal(paraLaLista(null).error, 'No se pudo leer.');
});

test('a quien no ve las copias no se le ofrece un celular', () => {
  assert.equal(estado({ veVistas: false }), null);
  // Ve la auditoría en que le toca un papel, y la nube no le da un código.
  assert.equal(estado({ veVistas: true, auxiliar: true }), null);
  assert.match(estado({ veVistas: true, veTodas: false })!.texto, /^Ve las auditorías que firmas/);
});
