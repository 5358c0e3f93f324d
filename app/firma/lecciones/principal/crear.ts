// Las lecciones y la opinión las guarda el plugin; aquí sólo se llevan y se traen, en la auditoría que la persona ve.
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import type { EnEsta } from '../../../cimientos/panel/principal/en_esta.ts';
import { preguntar } from '../../../cimientos/programas/principal/preguntar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { LARGO, type LessonsRecord, type lecciones } from '../comun/puente.ts';

const PROGRAMA = 'lecciones.py';

type Piezas = Pick<Base, 'conocida' | 'programa'> & { enEsta: EnEsta };

const texto = (valor: unknown) => String(valor ?? '').slice(0, LARGO);
const cuanto = (valor: unknown) => String(typeof valor === 'number' ? valor : 0);

export const crearLecciones = ({
  conocida,
  programa,
  enEsta,
}: Piezas): Respuestas<typeof lecciones> => ({
  async lecciones(pedido) {
    if (!conocida(pedido?.trabajo)) return null;
    const dicho = await preguntar(programa, [PROGRAMA, 'ver', '--json'], pedido.trabajo).catch(
      () => null,
    );
    return dicho as LessonsRecord | null;
  },
  async anotarLecciones(pedido) {
    const dichas =
      pedido?.que === 'respuestas'
        ? [
            'respuestas',
            '--trato',
            cuanto(pedido.trato),
            '--tiempos',
            cuanto(pedido.tiempos),
            '--utilidad',
            cuanto(pedido.utilidad),
            '--comentario',
            texto(pedido.comentario),
          ]
        : pedido?.que === 'copiada'
          ? ['copiada']
          : [
              'anotar',
              '--bien',
              texto(pedido?.bien),
              '--mal',
              texto(pedido?.mal),
              '--cambiar',
              texto(pedido?.cambiar),
            ];
    const args = [...dichas, '--quien', texto(pedido?.quien)];
    const { error } = await enEsta(pedido, PROGRAMA, args, { noSePudo: 'No se pudo anotar.' });
    return error === undefined ? { ok: true } : { error };
  },
});
