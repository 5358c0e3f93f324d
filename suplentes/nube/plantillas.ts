// Las plantillas del despacho, tal como están en `plantillas/`: son de Excel y se cambian en Excel.
import { createHash } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { type Pedido, rechazar } from './pedido.ts';

const LAS_SUYAS = join(RAIZ, 'suplentes', 'nube', 'plantillas');

const huella = (dicho: string | Uint8Array) => createHash('sha256').update(dicho).digest('hex');

function todas(carpeta: string): Map<string, Buffer> {
  const archivos = readdirSync(carpeta, { recursive: true, withFileTypes: true })
    .filter(uno => uno.isFile() && !uno.name.startsWith('.') && !uno.name.startsWith('~$'))
    .map(uno => join(uno.parentPath, uno.name));
  const suya = (lugar: string) =>
    lugar
      .slice(carpeta.length + 1)
      .replaceAll('\\', '/')
      .normalize('NFC');
  return new Map(archivos.sort().map(lugar => [suya(lugar), readFileSync(lugar)]));
}

export function lista({ despacho }: Pedido) {
  const archivos = [...todas(despacho.plantillas ?? LAS_SUYAS)].map(([ruta, dicho]) => ({
    ruta,
    sha256: huella(dicho),
    bytes: dicho.length,
  }));
  return { huella: huella(JSON.stringify(archivos)), archivos };
}

export const archivo = ({ despacho, parametros }: Pedido): Buffer =>
  todas(despacho.plantillas ?? LAS_SUYAS).get(parametros.get('ruta') ?? '') ??
  rechazar(404, 'Esa plantilla ya no está.');

/** Una que ya se tiene no cuenta dos veces. */
export function ofrecer({ despacho, cuerpo }: Pedido) {
  const [papel, rubro, forma, ejemplo] = ['papel', 'rubro', 'forma', 'ejemplo'].map(campo =>
    String(cuerpo[campo] ?? ''),
  ) as [string, string, string, string];
  if (!papel || !ejemplo) return rechazar(400, 'Falta la plantilla.');
  despacho.ofrecidas ??= [];
  if (!despacho.ofrecidas.some(una => una.forma === forma))
    despacho.ofrecidas.push({ papel, rubro, forma, ejemplo });
  return { ok: true };
}
