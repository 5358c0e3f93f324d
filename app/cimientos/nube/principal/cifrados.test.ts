import assert from 'node:assert/strict';
import { createHmac, randomBytes } from 'node:crypto';
import { test } from 'node:test';
import { createDeflate, deflateSync } from 'node:zlib';
import type { EncabezadoPieza } from '../comun/encabezado.ts';
import { plano } from '../comun/nombres.ts';
import { cifrar } from './corriente.ts';
import { huellaDe } from './huellas.ts';
import { cifrarNombre, descifrarNombre, NOMBRE_LARGO_MAX } from './nombres.ts';
import { basePieza, cifrarPieza, descifrarPieza, nombrePieza, PIEZA_PEDAZO } from './piezas.ts';
// Hechos con otro programa: si uno de estos deja de abrir, tampoco abre lo que ya guardó la nube.
import vectores from './vectores.json';

const base = basePieza('llave', 1);
const nota: EncabezadoPieza = { t: 'nota', e: 1 };

/** Una pieza bien firmada con lo que sea por dentro, como la haría alguien del despacho. */
function armar(encabezado: string, cuerpo: Buffer): Buffer {
  const hmac = (llave: Buffer, dato: string | Buffer) =>
    createHmac('sha256', llave).update(dato).digest();
  const numero = randomBytes(16);
  const medida = Buffer.from([encabezado.length >> 8, encabezado.length & 255]);
  const cifrado = cuerpo.length ? cifrar(hmac(base, 'cifrar'), numero, cuerpo) : cuerpo;
  const todo = Buffer.concat([
    Buffer.from('PZA1'),
    medida,
    Buffer.from(encabezado),
    numero,
    cifrado,
  ]);
  return Buffer.concat([todo, hmac(hmac(base, 'firmar'), todo)]);
}

function cuerpo(comprimido: Buffer, bloque = 4096): Buffer {
  const lleno = Buffer.alloc(Math.ceil((4 + comprimido.length) / bloque) * bloque);
  lleno.writeUInt32BE(comprimido.length);
  comprimido.copy(lleno, 4);
  return lleno;
}

// Va primero: mide lo más que ha ocupado el proceso.
test('una pieza que se infla sin fin se rechaza sin ocupar más que el tope', async () => {
  const inflada = createDeflate();
  const partes: Buffer[] = [];
  inflada.on('data', parte => partes.push(parte));
  const ceros = Buffer.alloc(1024 * 1024);
  for (let i = 0; i < 256; i++)
    if (!inflada.write(ceros)) await new Promise(r => inflada.once('drain', r));
  await new Promise<void>(r => inflada.end(r));
  const pieza = armar('{"e":1,"t":"nota"}', cuerpo(Buffer.concat(partes)));
  const antes = process.resourceUsage().maxRSS;
  assert.throws(() => descifrarPieza(base, pieza), /^Error: contenido raro$/);
  assert.ok(process.resourceUsage().maxRSS - antes < 32 * 1024, 'ocupó de más');
});

test('lo cifrado con la llave de siempre se sigue abriendo', () => {
  const { llave, nombres, pieza, huella } = vectores;
  const numero = Buffer.from(vectores.numero, 'hex');
  for (const [nombre, token] of nombres) {
    assert.equal(descifrarNombre(llave, token), nombre);
    assert.equal(cifrarNombre(llave, nombre, numero), token);
  }
  assert.equal(huellaDe(llave, 'empresa', plano(huella.empresa)), huella.es);

  const suBase = basePieza(llave, pieza.epoca, 'decision');
  const abierta = descifrarPieza(suBase, Buffer.from(pieza.bytes, 'base64'), { t: 'decision' });
  assert.deepEqual(abierta.encabezado, pieza.encabezado);
  assert.equal(abierta.contenido.toString(), pieza.contenido);
  const encabezado = pieza.encabezado as EncabezadoPieza;
  assert.equal(nombrePieza(suBase, encabezado, pieza.contenido), pieza.nombre);
  assert.equal(nombrePieza(suBase, { ...encabezado, v: 9 }, pieza.contenido), pieza.nombre);
});

test('un nombre sólo se abre con su llave y sin un solo cambio', () => {
  const token = cifrarNombre('llave', `  Peña \n e   Hijos ${'x'.repeat(60)}`)!;
  assert.equal(descifrarNombre('llave', token), `Peña e Hijos ${'x'.repeat(60)}`);
  assert.equal(descifrarNombre('otra', token), null);
  for (let i = 0; i < token.length; i++) {
    const otra = token[i] === 'A' ? 'B' : 'A';
    assert.equal(descifrarNombre('llave', token.slice(0, i) + otra + token.slice(i + 1)), null);
  }
  for (const malo of [null, '', 'n1.', 'n1.AAAA', `${token}A`, `n2${token.slice(2)}`])
    assert.equal(descifrarNombre('llave', malo), null);
  const largo = cifrarNombre('llave', '🏗'.repeat(300))!;
  assert.equal(largo.length, NOMBRE_LARGO_MAX);
  assert.equal(descifrarNombre('llave', largo), '🏗'.repeat(200));
  assert.equal(cifrarNombre('llave', ' \n '), null);
  assert.equal(cifrarNombre('', 'Peña'), null);
  assert.notEqual(cifrarNombre('llave', 'Peña'), cifrarNombre('llave', 'Peña'));
});

test('una pieza cambiada, cortada o de otra llave no se abre', () => {
  const pieza = cifrarPieza(base, { ...nota, t: 'decision' }, 'contenido');
  for (let i = 0; i < pieza.length; i++) {
    const otra = Buffer.from(pieza);
    otra[i]! ^= 1;
    assert.throws(
      () => descifrarPieza(base, otra),
      /^Error: (no es una pieza|pieza cortada|la firma)/,
    );
    assert.throws(
      () => descifrarPieza(base, pieza.subarray(0, i)),
      /^Error: (no es una pieza|pieza cortada|la firma)/,
    );
  }
  for (const ajena of [
    basePieza('otra', 1),
    basePieza('llave', 2),
    basePieza('llave', 1, 'decision'),
  ])
    assert.throws(() => descifrarPieza(ajena, pieza), /la firma no es de esta llave/);
  assert.throws(() => descifrarPieza(base, pieza, { t: 'nota' }), {
    message: 'no es la pieza que se esperaba (t)',
  });
});

test('aunque la firma sea buena, lo de adentro tiene que estar en regla', () => {
  const bien = cuerpo(deflateSync('hola'));
  const conBasura = Buffer.from(bien);
  conBasura[bien.length - 1] = 1;
  const sinFin = Buffer.from(bien);
  sinFin.writeUInt32BE(bien.length);
  const escrito = '{"e":1,"t":"nota"}';
  assert.equal(descifrarPieza(base, armar(escrito, bien)).contenido.toString(), 'hola');
  for (const [encabezado, dentro, frase] of [
    ['{"t":"nota","e":1}', bien, 'encabezado raro'],
    ['{"e":1, "t":"nota"}', bien, 'encabezado raro'],
    ['{"e":1,"t":"otro"}', bien, 'encabezado raro'],
    ['no es json', bien, 'encabezado raro'],
    [escrito, Buffer.alloc(0), 'el relleno no es el de su tipo'],
    [escrito, bien.subarray(0, 1024), 'el relleno no es el de su tipo'],
    [escrito, conBasura, 'el relleno no es el de su tipo'],
    [escrito, sinFin, 'el relleno no es el de su tipo'],
    [escrito, cuerpo(Buffer.from('esto no se descomprime')), 'contenido raro'],
  ] as const)
    assert.throws(() => descifrarPieza(base, armar(encabezado, dentro)), { message: frase });
});

test('una pieza lleva hasta 4 MiB y un encabezado en regla', () => {
  const lleno = randomBytes(PIEZA_PEDAZO);
  const papel: EncabezadoPieza = { t: 'papel', e: 1 };
  assert.ok(descifrarPieza(base, cifrarPieza(base, papel, lleno)).contenido.equals(lleno));
  const cifrarCon = (encabezado: object, contenido: string | Buffer = '') =>
    cifrarPieza(base, encabezado as EncabezadoPieza, contenido);
  assert.throws(() => cifrarCon(papel, Buffer.alloc(PIEZA_PEDAZO + 1)), /pasa de 4 MiB/);
  for (const [encabezado, frase] of [
    [{ t: 'nota' }, 'encabezado sin tipo o sin época'],
    [{ t: 'toString', e: 1 }, 'encabezado sin tipo o sin época'],
    [{ t: 'nota', e: -1 }, 'encabezado con un valor raro'],
    [{ t: 'nota', e: 1, x: 'ñ' }, 'encabezado con un valor raro'],
    [{ t: 'nota', e: 1, Xx: 1 }, 'encabezado con una llave rara'],
    [
      Object.fromEntries([
        ['t', 'nota'],
        ['e', 1],
        ...'abcdfghi'.split('').map(k => [k, 'x'.repeat(64)]),
      ]),
      'encabezado demasiado largo',
    ],
  ] as const)
    assert.throws(() => cifrarCon(encabezado), { message: frase });
});
