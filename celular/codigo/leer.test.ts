import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../../plugin/de-prueba.ts';
import { type Gris, leerCodigo } from './leer.ts';

const dibujar = (textos: readonly string[]): string[][] => {
  const guion = `import json, sys
from distancia.celular.qr import matriz
print(json.dumps([matriz(uno) for uno in json.load(sys.stdin)]))`;
  return JSON.parse(python(['-c', guion], { entrada: textos }).salida);
};

interface Toma {
  /** Puntos de la cámara por cuadrito. */
  modulo?: number;
  grados?: number;
  /** Cuánto se aleja de un lado, por no estar de frente. */
  lejos?: number;
  /** Un reflejo que borra una parte. */
  reflejo?: boolean;
  sombra?: boolean;
  ruido?: number;
}

/** Lo que vería una cámara: la pantalla de la compu girada, de lado, con poca luz y con grano. */
function tomar(filas: readonly string[], toma: Toma = {}): Gris {
  const { grados = 0, lejos = 0, modulo = 5, reflejo, ruido = 12, sombra } = toma;
  const [ancho, alto] = [640, 640];
  const puntos = new Uint8Array(ancho * alto);
  const giro = (grados * Math.PI) / 180;
  const [seno, coseno] = [Math.sin(giro), Math.cos(giro)];
  let azar = 7;
  for (let y = 0; y < alto; y++)
    for (let x = 0; x < ancho; x++) {
      const [dx, dy] = [(x - ancho / 2) / modulo, (y - alto / 2) / modulo];
      const [u, v] = [dx * coseno + dy * seno, dy * coseno - dx * seno];
      const hondo = 1 + (lejos * u) / filas.length;
      const [i, j] = [u / hondo + filas.length / 2, v / hondo + filas.length / 2].map(Math.floor);
      const oscura =
        filas[j!]?.[i!] === '1' && !(reflejo && i! > 14 && i! < 18 && j! > 14 && j! < 19);
      azar = (azar * 1_103_515_245 + 12_345) % 2 ** 31;
      const luz = (oscura ? 40 : 215) * (sombra ? 0.35 + (0.65 * x) / ancho : 1);
      puntos[y * ancho + x] = Math.max(0, Math.min(255, luz + (azar / 2 ** 31 - 0.5) * 2 * ruido));
    }
  return { ancho, alto, puntos };
}

const LIGA = 'https://nube.varemo.invalid/celular#p3Yk0VfQx1mZ8s2LrT7uWg.Aa9-_bQd5eRf6Gh7Ij8KlM';

test('se lee como lo ve una cámara: girado, de lado, con sombra y con un reflejo', () => {
  const [filas] = dibujar([LIGA]);
  const casos: Record<string, Toma> = {
    'de frente': {},
    'de cabeza': { grados: 180 },
    girado: { grados: 27 },
    'a la mitad': { grados: 45, modulo: 6 },
    lejos: { modulo: 3, ruido: 6 },
    'de lado': { grados: 8, lejos: 0.25, modulo: 7 },
    'con sombra': { sombra: true },
    'con un reflejo': { reflejo: true, grados: 12 },
  };
  for (const [que, toma] of Object.entries(casos))
    assert.equal(leerCodigo(tomar(filas!, toma)), LIGA, que);
});

test('de cualquier tamaño, y sin código no inventa uno', () => {
  const textos = ['a', 'Añil', 'x'.repeat(60), 'y'.repeat(130), 'z'.repeat(200)];
  for (const [i, filas] of dibujar(textos).entries())
    assert.equal(leerCodigo(tomar(filas, { grados: 5, modulo: 7 })), textos[i]);
  assert.equal(leerCodigo(tomar(['0'])), null);
  const roto = dibujar([LIGA])[0]!.map((fila, y) =>
    y > 12 && y < 26 ? '0'.repeat(fila.length) : fila,
  );
  assert.equal(leerCodigo(tomar(roto)), null);
});
