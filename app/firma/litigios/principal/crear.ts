// Lo de las cartas a los abogados lo anota y lo escribe el plugin. La página escoge una carta, un día y un medio; nunca un programa.
import { type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord, type Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { type litigios, MEDIOS_CARTA } from '../comun/puente.ts';

const PROGRAMA = 'litigios.py';
const NO_ESTA = 'No se encontró esa carta.';
const CARTA = /^L\d+$/;
const DIA = /^\d{4}-\d{2}-\d{2}$/;
const LARGO_DEL_ABOGADO = 160;
const LARGO_DEL_NOMBRE = 120;

const casa = (forma: RegExp, valor: unknown) => typeof valor === 'string' && forma.test(valor);

export const crearLitigios = ({
  enEsta,
  guardar,
}: {
  enEsta: EnEsta;
  guardar: Guardar;
}): Respuestas<typeof litigios> => ({
  async litigiosEnWord(pedido) {
    if (!casa(CARTA, pedido?.id)) return { error: NO_ESTA };
    const { id, ejercicio } = pedido;
    const { dicho: _, ...hecho } = await guardar(pedido, {
      titulo: 'Guardar en Word',
      nombre: enWord(`Carta al abogado (${id})`),
      programa: PROGRAMA,
      args: ruta => ['carta', '--abogado', id, '--docx', ruta, `--ejercicio=${ejercicio}`],
      noSePudo: 'No se pudo armar el Word.',
    });
    return hecho;
  },

  async litigiosMandada(pedido) {
    const { id, fecha, medio, ejercicio } = pedido ?? {};
    const hay = MEDIOS_CARTA.some(({ valor }) => valor === medio);
    if (!casa(CARTA, id) || !casa(DIA, fecha) || !hay) return { error: NO_ESTA };
    const abogado = enUnRenglon(pedido.abogado, LARGO_DEL_ABOGADO);
    const quien = enUnRenglon(pedido.quien, LARGO_DEL_NOMBRE) || 'quien usa esta compu';
    const { dicho, error } = await enEsta(pedido, PROGRAMA, [
      'mandada',
      '--abogado',
      id,
      '--fecha',
      fecha,
      '--medio',
      medio,
      '--quien',
      quien,
      ...(abogado ? ['--nombre', abogado] : []),
      `--ejercicio=${ejercicio}`,
    ]);
    return error === undefined ? { texto: String(dicho.texto || 'Anotada.') } : { error };
  },
});
