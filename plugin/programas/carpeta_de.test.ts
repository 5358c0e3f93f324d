import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa } from '../de-prueba.ts';

type Persona = readonly [rfc: string, nombre: string];
const ACME: Persona = ['ACM010101AB1', 'ACME &amp; Hijos'];
const RENTERA: Persona = ['REN010101AB1', 'Rentera'];
const PUBLICO: Persona = ['XAXX010101000', 'Público en general'];
const proveedor = (n: number): Persona => [`PRO01010${n}AB1`, `Proveedor ${n}`];

const factura = (emisor: Persona, receptor: Persona) =>
  `<?xml version="1.0"?><cfdi:Comprobante Total="1"><cfdi:Emisor Rfc="${emisor[0]}" Nombre="${emisor[1]}"/>` +
  `<cfdi:Receptor\n nombre='${receptor[1]}' rfc='${receptor[0]}'></cfdi:Receptor></cfdi:Comprobante>`;

function deQuien(facturas: string[]) {
  const carpeta = carpetaPasajera();
  mkdirSync(join(carpeta, 'adentro'));
  for (const [n, texto] of facturas.entries())
    writeFileSync(join(carpeta, n % 2 ? 'adentro' : '', `${n}.XML`), texto);
  return programa('carpeta_de.py', ['--carpeta', carpeta, '--json']).dicho;
}

test('una carpeta es de quien sale en casi todas sus facturas, si sólo es uno', () => {
  const seis = [1, 2, 3, 4, 5, 6];
  const suya = deQuien([
    ...seis.map(n => (n % 2 ? factura(ACME, PUBLICO) : factura(proveedor(n), ACME))),
    factura(proveedor(1), proveedor(2)),
    '<otra cosa/>',
  ]);
  assert.deepEqual(suya, { sabe: true, total: 7, nombre: 'ACME & Hijos', rfc: ACME[0], de: 6 });

  const conApostrofo = seis.map(() => factura([ACME[0], "D'ANGELO FOODS"], PUBLICO));
  assert.equal(deQuien(conApostrofo).nombre, "D'ANGELO FOODS");

  const casos = {
    'pocas facturas': [1, 2].map(n => factura(proveedor(n), ACME)),
    'dos salen en todas': seis.map(() => factura(RENTERA, ACME)),
    'de muchos': seis.map(n => factura(proveedor(n), PUBLICO)),
    'sin facturas': [],
  };
  for (const [caso, facturas] of Object.entries(casos))
    assert.equal(deQuien(facturas).sabe, false, caso);
});
