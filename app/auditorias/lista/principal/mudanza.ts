// Si una auditoría cambió de lugar: la llevaron a otra compu o a otra carpeta, y su alta todavía nombra
// las de antes. Lo hecho sigue en su carpeta de trabajo; las otras se escogen otra vez.
import { basename, dirname, join, resolve } from 'node:path';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { type Mudanza, ROLES, type Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { ejerciciosDe } from '../../../cimientos/nucleo/comun/altas.ts';
import type { Alta } from '../../../cimientos/nucleo/comun/registros.ts';
import {
  abiertosDe,
  anoPedido,
  enElAno,
  yaCerro,
} from '../../../cimientos/nucleo/principal/ano.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';

/** Una que tarda más sigue en su lugar: sólo no contesta. */
const PACIENCIA = 1500;

/** Sólo falta la que el sistema dice que no está: sin permiso o sin respuesta, ahí sigue. */
async function falta(carpeta: string): Promise<boolean> {
  const esta = puerta.datos(carpeta).then(
    datos => datos !== null,
    () => true,
  );
  return (await aLoMas(PACIENCIA, esta)) === false;
}

/** Mac y Windows no distinguen mayúsculas, y la Mac separa los acentos. */
const pareja = (ruta: string) =>
  `${ruta
    .normalize('NFC')
    .toLowerCase()
    .replace(/[\\/]+/g, '/')
    .replace(/\/$/, '')}/`;

/** La ruta como está escrita y a donde llega de verdad. */
async function lugares(ruta: string): Promise<string[]> {
  const real = await aLoMas(
    PACIENCIA,
    puerta.lugar(ruta).catch(() => null),
  );
  return [...new Set([resolve(ruta), real ?? resolve(ruta)])];
}

/** Las copias de una auditoría van junto a su carpeta de trabajo. */
export async function juntoA(trabajo: string, espejos: readonly string[]): Promise<boolean> {
  const casas = (await lugares(trabajo)).map(lugar =>
    pareja(join(dirname(lugar), `${basename(lugar)} (espejos)`)),
  );
  const suyos = await Promise.all(espejos.map(lugares));
  return suyos.every(uno => uno.some(ruta => casas.some(casa => pareja(ruta).startsWith(casa))));
}

/** El que se ve o, si ya no se trabaja en él, el último que sí: de uno con su legajo cerrado ya no se escogen carpetas. */
async function ejercicioPorRevisar(trabajo: string, alta: Alta | null): Promise<string | null> {
  const abiertos = await abiertosDe(trabajo, alta).catch(() => ejerciciosDe(alta));
  const suyo = abiertos.find(uno => uno === anoPedido(trabajo)) ?? abiertos.at(-1) ?? null;
  // La que sólo lleva uno también pudo cerrarlo.
  const cerrado = enElAno(trabajo, suyo, () => yaCerro(trabajo)).catch(() => false);
  return (await cerrado) ? null : suyo;
}

export async function revisarMudanza(trabajo: string, alta: Alta | null): Promise<Mudanza | null> {
  const ejercicio = await ejercicioPorRevisar(trabajo, alta);
  if (!trabajo || !ejercicio) return null;
  const { carpetas = {}, espejos = {} } = alta?.ejercicios?.[ejercicio] ?? {};
  const nombradas = ROLES.filter(rol => carpetas[rol]);
  const perdidas = await Promise.all(nombradas.map(rol => falta(carpetas[rol]!)));
  const faltan = nombradas.filter((_, i) => perdidas[i]);
  // A la que sólo le falta una carpeta, o no contesta, su panel le dice cuál: se abre igual.
  if (await juntoA(trabajo, Object.values(espejos))) return null;
  const siguen = (rol: Rol) => (faltan.includes(rol) ? null : (carpetas[rol] ?? null));
  return {
    empresa: alta?.empresa || basename(trabajo),
    ejercicio,
    faltan,
    carpetas: { cliente: siguen('cliente'), equipo: siguen('equipo'), legajo: siguen('legajo') },
  };
}
