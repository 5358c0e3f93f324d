// La carta del año pasado la sigue el plugin; aquí sólo se lleva a Word.
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord } from '../../../cimientos/panel/principal/guardar.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { observaciones as tabla } from '../comun/puente.ts';

const ejemplo: Respuestas<typeof tabla> = { cartaEnWord: () => ({ cancelado: true }) };

export const observaciones = ({ panel }: { panel: Pick<ElPanel, 'guardar'> }) => ({
  da: {
    ejemplo,
    respuestas: {
      async cartaEnWord(pedido) {
        const { dicho: _, ...hecho } = await panel.guardar(pedido, {
          titulo: 'Guardar en Word',
          nombre: enWord('El seguimiento de la carta del año pasado'),
          programa: 'observaciones.py',
          args: ruta => [
            'carta',
            '--docx',
            ruta,
            `--ejercicio=${enUnRenglon(pedido?.ejercicio, 10)}`,
          ],
          noSePudo: 'No se pudo armar el Word.',
        });
        return hecho;
      },
    } satisfies Respuestas<typeof tabla>,
  } satisfies Da,
});
