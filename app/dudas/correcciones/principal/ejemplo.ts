// En qué queda lo que chocó con un aviso mientras la aplicación se fotografía: nada se anota.
import type { Llega, Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { AclaracionQueChoca, Concluida, correcciones } from '../comun/puente.ts';

/** Lo que se habría anotado, en orden: una escena lo lee. */
export const foto = {
  concluidas: [] as Llega<Concluida>[],
  aclaraciones: [] as Llega<AclaracionQueChoca>[],
};

export const ejemplo: Respuestas<typeof correcciones> = {
  concluirCorreccion(pedido) {
    foto.concluidas.push(pedido);
    const { id, resultado } = pedido;
    return { ok: true, id, estado: resultado, mensaje: `[${id}] ${resultado}` };
  },
  confirmarAclaracion(pedido) {
    foto.aclaraciones.push(pedido);
    const estado = pedido.fundamento ? 'con_fundamento' : 'espera_socio';
    return { ok: true, id: 'C20', estado, mensaje: '' };
  },
  socioWord: () => ({ cancelado: true }),
};
