// Lo que se decide de la evidencia y de los riesgos lo anota el plugin, que lo vuelve a revisar.
import { type EnEsta, enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord, type Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { type evidencia, LARGO_CONCLUSION, LARGO_PORQUE } from '../comun/puente.ts';

const SIN_AUDITORIA = 'Primero elige una auditoría.';
const SIN_NOMBRE = 'Escribe tu nombre.';
const LARGO_DEL_NOMBRE = 120;
const LARGO_DE_LA_HUELLA = 64;
const MINIMO = 20;
const RIESGO = /^R\w{1,12}$/;
const INDICIO = /^[^|]{1,160}\|[^|]{3,40}$/;
const PORQUE_MINIMO = 15;

/** Nada que mande la página escoge otro programa. */
const LISTAS = new Map([
  ['semaforo', { nombre: 'Lo fuerte de la evidencia', programa: 'semaforo.py' }],
  ['riesgos', { nombre: 'Los riesgos y lo que les respondió', programa: 'riesgos.py' }],
]);

interface Piezas {
  enEsta: EnEsta;
  guardar: Guardar;
}

const ejercicioDe = (pedido: { ejercicio?: unknown }) => enUnRenglon(pedido?.ejercicio, 10);

export function crearEvidencia({ enEsta, guardar }: Piezas): Respuestas<typeof evidencia> {
  return {
    async concluirRiesgo(pedido) {
      const ejercicio = ejercicioDe(pedido);
      const conclusion = enUnRenglon(pedido?.conclusion, LARGO_CONCLUSION);
      const quien = enUnRenglon(pedido?.quien, LARGO_DEL_NOMBRE);
      if (!ejercicio) return { error: SIN_AUDITORIA };
      if (typeof pedido.id !== 'string' || !RIESGO.test(pedido.id))
        return { error: 'No se encontró ese riesgo.' };
      if (conclusion.length < MINIMO)
        return { error: 'Escribe la conclusión en una o dos frases, con lo que se probó.' };
      if (!quien) return { error: SIN_NOMBRE };
      // Con «=» un texto puede empezar con guion.
      const dicho = [`--id=${pedido.id}`, `--conclusion=${conclusion}`, `--quien=${quien}`];
      const vio = `--vio=${enUnRenglon(pedido.vio, LARGO_DE_LA_HUELLA)}`;
      const args = ['concluir', ...dicho, vio, `--ejercicio=${ejercicio}`];
      const { error } = await enEsta(pedido, 'riesgos.py', args, { firma: true });
      return error === undefined ? { ok: true } : { error };
    },

    async decidirIndicio(pedido) {
      const ejercicio = ejercicioDe(pedido);
      const clave = String(pedido?.clave ?? '')
        .trim()
        .slice(0, 200);
      const porque = enUnRenglon(pedido?.porque, LARGO_PORQUE);
      const quien = enUnRenglon(pedido?.quien, LARGO_DEL_NOMBRE);
      const descarta = pedido?.accion === 'descartar';
      if (!ejercicio) return { error: SIN_AUDITORIA };
      if (!INDICIO.test(clave)) return { error: 'No se encontró esa propuesta.' };
      if (!quien) return { error: SIN_NOMBRE };
      if (descarta && porque.length < PORQUE_MINIMO)
        return { error: 'Escribe por qué no va a la matriz, en una frase.' };
      const args = [
        ...(descarta ? ['descartar', `--porque=${porque}`] : ['anotar']),
        `--indicio=${clave}`,
        `--quien=${quien}`,
        `--vio=${enUnRenglon(pedido.vio, LARGO_DE_LA_HUELLA)}`,
        `--ejercicio=${ejercicio}`,
      ];
      const { error } = await enEsta(pedido, 'riesgos.py', args, { firma: true });
      return error === undefined ? { ok: true } : { error };
    },

    async evidenciaEnWord(pedido) {
      const lista = LISTAS.get(pedido?.cual);
      if (!lista) return { error: 'No se encontró esa lista.' };
      const { dicho: _, ...hecho } = await guardar(pedido, {
        titulo: 'Guardar en Word',
        nombre: enWord(lista.nombre),
        programa: lista.programa,
        args: ruta => ['markdown', '--docx', ruta, `--ejercicio=${ejercicioDe(pedido)}`],
        noSePudo: 'No se pudo armar el Word.',
      });
      return hecho;
    },
  };
}
