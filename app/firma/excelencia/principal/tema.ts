// Las revisiones las hace y las anota el asistente; aquí sólo se lleva a Word lo que se supuso.
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord } from '../../../cimientos/panel/principal/guardar.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { excelencia as tabla } from '../comun/puente.ts';

/** En las fotos nada se guarda. */
const ejemplo: Respuestas<typeof tabla> = { supuestosEnWord: async () => ({ cancelado: true }) };

export const excelencia = ({ panel }: { panel: Pick<ElPanel, 'guardar'> }) => ({
  da: {
    ejemplo,
    respuestas: {
      async supuestosEnWord(pedido) {
        const { dicho: _, ...hecho } = await panel.guardar(pedido, {
          titulo: 'Guardar en Word',
          nombre: enWord('Lo que se supuso sin evidencia'),
          programa: 'supuestos.py',
          args: ruta => [
            'markdown',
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
