// El plugin y la aplicación abren las piezas uno del otro, y las rechazan por lo mismo.
import assert from 'node:assert/strict';
import { randomBytes } from 'node:crypto';
import { readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { deflateSync } from 'node:zlib';
import type { EncabezadoPieza } from '../../../app/cimientos/nube/comun/encabezado.ts';
import {
  basePieza,
  cifrarPieza,
  descifrarPieza,
  nombrePieza,
  PIEZA_PEDAZO,
} from '../../../app/cimientos/nube/principal/piezas.ts';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

/**
 * The value is pasted between double quotes inside the Python text below, so it can hold dots but
 * no double quote or backslash.
 */
const LLAVE = 'llave-de-prueba.con.puntos';

// Abre cada pieza que le dejan y la vuelve a hacer a su manera; de la que no abre dice la frase.
const GUION = `
import json, sys
from pathlib import Path
from cimientos.nube.piezas import PiezaMala, base_pieza, cifrar_pieza, descifrar_pieza, nombre_pieza
casa, dicho = Path(sys.argv[1]), []
for caso in json.load(sys.stdin):
    base = base_pieza("${LLAVE}", caso["epoca"], caso["uso"])
    try:
        abierta = descifrar_pieza(base, (casa / caso["archivo"]).read_bytes(), caso["espera"])
        (casa / caso["archivo"]).write_bytes(cifrar_pieza(base, abierta.encabezado, abierta.contenido))
        dicho.append(nombre_pieza(base, abierta.encabezado, abierta.contenido))
    except PiezaMala as falla:
        dicho.append(str(falla))
print(json.dumps(dicho))
`;

/**
 * What is left out is filled in by `enElPlugin`: nothing expected, epoch 3 and use `vista`, the
 * same epoch that `base` is built with.
 */
interface Caso {
  pieza: Buffer;
  espera?: object;
  epoca?: number;
  uso?: 'vista' | 'decision';
}

/**
 * Each piece goes to a file named after its index, one Python process handles them all, and
 * results come back in the same order. A piece that opens is overwritten with the plugin's own
 * version and `frase` is its name; one that is rejected leaves its file as it was, and `frase` is
 * the reason.
 */
function enElPlugin(casos: Caso[]) {
  const casa = carpetaPasajera();
  const entrada = casos.map(({ pieza, espera = {}, epoca = 3, uso = 'vista' }, i) => {
    writeFileSync(join(casa, `${i}`), pieza);
    return { archivo: `${i}`, espera, epoca, uso };
  });
  const { codigo, salida } = python(['-c', GUION, casa], { entrada });
  assert.equal(codigo, 0, salida);
  // `salida` joins stdout and stderr, so only the last line is parsed and anything printed earlier
  // is ignored.
  const dicho: string[] = JSON.parse(salida.trim().split('\n').at(-1)!);
  return dicho.map((frase, i) => ({ frase, rehecha: readFileSync(join(casa, `${i}`)) }));
}

const base = basePieza(LLAVE, 3);
const nota: EncabezadoPieza = { t: 'nota', e: 3, v: 7, id: 'a-1:b' };

test('cada lado abre lo que hizo el otro, con el mismo nombre', () => {
  // La de 4092 bytes comprimidos llena su bloque justo, sin relleno.
  let justo = randomBytes(4092 - 11);
  // Random bytes barely compress, so deflate normally stores them with 11 bytes of wrapping: 4081
  // + 11 = 4092, and 4 more make 4096. A draw that comes out at another length is replaced.
  while (4 + deflateSync(justo, { level: 6 }).length !== 4096) justo = randomBytes(4092 - 11);
  const casos: [EncabezadoPieza, Buffer][] = [
    [nota, Buffer.from('{"decisión":"aprobar","papel":"P1"}')],
    [nota, Buffer.alloc(0)],
    [nota, justo],
    [{ t: 'papel', e: 3 }, randomBytes(PIEZA_PEDAZO)],
    [{ t: 'papel', e: 3 }, Buffer.alloc(PIEZA_PEDAZO)],
  ];
  const vueltas = enElPlugin(casos.map(caso => ({ pieza: cifrarPieza(base, ...caso) })));
  for (const [i, [encabezado, contenido]] of casos.entries()) {
    const { frase, rehecha } = vueltas[i]!;
    assert.equal(frase, nombrePieza(base, encabezado, contenido));
    // These bytes were encrypted by Python, so this checks the opposite direction from the name
    // above.
    const abierta = descifrarPieza(base, rehecha);
    assert.deepEqual(abierta.encabezado, encabezado);
    assert.ok(abierta.contenido.equals(contenido));
  }
});

test('el plugin no abre una pieza alterada, cortada, de otra llave o que no es la que se espera', () => {
  const pieza = cifrarPieza(base, nota, 'contenido');
  const alterada = Buffer.from(pieza);
  // One flipped bit is enough to spoil the signature; `Buffer.from` copied the bytes, so `pieza`
  // stays intact for the other cases.
  alterada[12]! ^= 1;
  const ajena = 'la firma no es de esta llave o la pieza se alteró';
  // A wrong epoch or use derives another base, which is why those cases fail with the same phrase
  // as an altered piece. In the last case the signature holds and `t` matches, but `v` is 7 where
  // 8 is expected, so the phrase names `v`.
  const casos: [Caso, string][] = [
    [{ pieza: alterada }, ajena],
    [{ pieza, epoca: 4 }, ajena],
    [{ pieza, uso: 'decision' }, ajena],
    [{ pieza: pieza.subarray(0, 60) }, 'pieza cortada'],
    [{ pieza: Buffer.from('PK') }, 'no es una pieza de Varemo'],
    [{ pieza, espera: { t: 'nota', v: 8 } }, 'no es la pieza que se esperaba (v)'],
  ];
  const dichas = enElPlugin(casos.map(([caso]) => caso)).map(({ frase }) => frase);
  assert.deepEqual(
    dichas,
    casos.map(([, frase]) => frase),
  );
});
