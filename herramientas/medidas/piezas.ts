// Cifrar y abrir 100 MB en piezas, contra lo que la compu tarda en comprimir y cifrar eso a secas.
import { pbkdf2Sync, randomBytes } from 'node:crypto';
import { deflateSync, inflateSync } from 'node:zlib';
import type { EncabezadoPieza } from '../../app/cimientos/nube/comun/encabezado.ts';
import {
  basePieza,
  cifrarPieza,
  descifrarPieza,
  PIEZA_PEDAZO,
} from '../../app/cimientos/nube/principal/piezas.ts';
import type { Medida } from '../medida.ts';

/**
 * Times encryption and opening of a piece against the same work done with plain zlib and a key
 * stream, and reports ratios, so the limits hold on slow and fast computers alike. One piece is
 * prepared beforehand, and each round adds to four totals: ours and the bare one, in both
 * directions. The highest memory growth is noted along the way.
 */
const PEDAZOS = 25;

/** Medio papel de texto y medio de lo que ya viene comprimido (fotos, Excel). */
function papel(): Buffer {
  // The amounts jump about so the text is not one repeated line: row 1 gives 79.19 and row 200
  // gives 5838.
  const renglones = Array.from(
    { length: 80_000 },
    (_, i) => `${i},Cliente ${i % 977},${((i * 7919) % 1e6) / 100}\n`,
  ).join('');
  // If the text came out shorter than half, random bytes would fill the gap, so the size is
  // PIEZA_PEDAZO in any case.
  const mitad = Buffer.from(renglones).subarray(0, PIEZA_PEDAZO / 2);
  return Buffer.concat([mitad, randomBytes(PIEZA_PEDAZO - mitad.length)]);
}

function cronometrar(f: () => void): number {
  const inicio = performance.now();
  f();
  return performance.now() - inicio;
}

export async function medir(): Promise<Medida[]> {
  const base = basePieza('llave', 1);
  const encabezado: EncabezadoPieza = { t: 'papel', e: 1 };
  const contenido = papel();
  const pieza = cifrarPieza(base, encabezado, contenido);
  const comprimido = deflateSync(contenido, { level: 6 });
  // With a single iteration, the cost grows with the bytes requested, here as many as the
  // compressed content has.
  const corriente = () => pbkdf2Sync(base, randomBytes(16), 1, comprimido.length, 'sha256');

  const tardo = { cifrar: 0, cifrarASecas: 0, abrir: 0, abrirASecas: 0 };
  const memoriaAntes = process.memoryUsage().rss;
  let memoria = 0;
  // Por turnos, para que lo que pase en la compu les toque a todos.
  for (let i = 0; i < PEDAZOS; i++) {
    tardo.cifrar += cronometrar(() => cifrarPieza(base, encabezado, contenido));
    tardo.abrir += cronometrar(() => descifrarPieza(base, pieza));
    // Taken before this round's bare work, which reserves memory of its own.
    memoria = Math.max(memoria, process.memoryUsage().rss - memoriaAntes);
    tardo.cifrarASecas += cronometrar(() => {
      deflateSync(contenido, { level: 6 });
      corriente();
    });
    tardo.abrirASecas += cronometrar(() => {
      corriente();
      inflateSync(comprimido);
    });
  }
  return [
    {
      nombre: 'Cifrar 100 MB en piezas',
      valor: tardo.cifrar / tardo.cifrarASecas,
      limite: 2,
      unidad: 'veces lo que tarda la compu a secas',
    },
    {
      nombre: 'Abrir 100 MB en piezas',
      valor: tardo.abrir / tardo.abrirASecas,
      limite: 2,
      unidad: 'veces lo que tarda la compu a secas',
    },
    {
      nombre: 'Memoria de más al cifrar y abrir 100 MB en piezas',
      valor: memoria / 1024 / 1024,
      limite: 100,
      unidad: 'MB',
    },
  ];
}
