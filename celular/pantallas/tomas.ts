// Las listas por contar de una auditoría: cuánto va de cada una y, a quien cuenta, por dónde se empieza.
import { con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import type { Copia, Toma } from '../copia/leer.ts';
import type { Origen, YaContado } from '../copia/registros.ts';
import { botones, pastilla, principal } from '../marco/piezas.ts';
import { abrirToma } from './contar/abrir.ts';
import { memoria } from './memoria.ts';

function cuantoVa({ contados, renglones, tipo, total }: Toma, ya?: YaContado) {
  if (tipo === 'arqueo')
    return contados || ya?.caja
      ? { tono: 'ok', texto: 'Contado' }
      : { tono: 'warn', texto: 'Por contar' };
  const van = contados + renglones.filter(uno => !uno.contado && ya?.renglones[uno.n]).length;
  return { tono: van === total ? 'ok' : 'warn', texto: `${van} de ${total} contados` };
}

/** Lo que se contó desde aquí en sus listas. */
export async function loContado(
  { tomas }: Copia,
  { yaContado }: Origen,
): Promise<Record<string, YaContado>> {
  const suyo = tomas.map(async ({ id }) => [id, await yaContado(id)] as const);
  return Object.fromEntries(await Promise.all(suyo));
}

const hayQueContar = ({ renglones, tipo }: Toma) => tipo === 'arqueo' || renglones.length > 0;

export function tarjetasDeTomas(copia: Copia): HTMLElement[] {
  return copia.tomas.map(toma => {
    const aqui = copia.laCuenta && copia.cuenta && !copia.cerrada && hayQueContar(toma);
    const quien = copia.cerrada
      ? 'Su legajo ya se cerró.'
      : !copia.laCuenta
        ? 'La cuenta el equipo'
        : aqui
          ? 'Sin señal, se guarda aquí y sale solo al volver.'
          : `Se cuenta en ${copia.quien}`;
    // Lo que salió de aquí con el legajo ya cerrado no se anotó.
    const { tono, texto } = cuantoVa(toma, copia.cerrada ? undefined : memoria.contado[toma.id]);
    return con(
      nodo('div', 'tarjeta tarjeta-toma'),
      con(nodo('span', 'pastillas'), pastilla({ tono: tono as 'ok' | 'warn', texto })),
      nodo('strong', '', toma.titulo),
      nodo('p', 'nota', quien),
      aqui && botones(principal('Contar', () => abrirToma(copia, toma))),
    );
  });
}
