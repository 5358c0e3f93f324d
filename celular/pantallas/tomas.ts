// Las listas por contar de una auditoría: cuánto va de cada una y, a quien cuenta, por dónde se empieza.
import { con, nodo } from '../../app/cimientos/piezas/renderer/nodo.ts';
import type { Copia, Toma } from '../copia/leer.ts';
import { botones, pastilla, principal } from '../marco/piezas.ts';
import { abrirToma } from './contar/abrir.ts';

const cuantoVa = ({ contados, tipo, total }: Toma) =>
  tipo === 'arqueo'
    ? { tono: contados ? 'ok' : 'warn', texto: contados ? 'Contado' : 'Por contar' }
    : { tono: contados === total ? 'ok' : 'warn', texto: `${contados} de ${total} contados` };

const hayQueContar = ({ renglones, tipo }: Toma) => tipo === 'arqueo' || renglones.length > 0;

export function tarjetasDeTomas(copia: Copia, cuenta: boolean): HTMLElement[] {
  return copia.tomas.map(toma => {
    const aqui = cuenta && copia.papel !== null && hayQueContar(toma);
    const quien = !copia.laCuenta
      ? 'La cuenta el equipo'
      : aqui
        ? 'Sin señal, se guarda aquí y sale solo al volver.'
        : `Se cuenta en ${copia.quien}`;
    const { tono, texto } = cuantoVa(toma);
    return con(
      nodo('div', 'tarjeta tarjeta-toma'),
      con(nodo('span', 'pastillas'), pastilla({ tono: tono as 'ok' | 'warn', texto })),
      nodo('strong', '', toma.titulo),
      nodo('p', 'nota', quien),
      aqui && botones(principal('Contar', () => abrirToma(copia, toma))),
    );
  });
}
