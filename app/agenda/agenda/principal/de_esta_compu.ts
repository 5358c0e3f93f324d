// Lo que un programa dice de todas las auditorías de esta compu, en una sola corrida. Armarlo cuesta: quienes lo piden
// juntos esperan la misma, y vale un rato mientras sean las mismas auditorías.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type {
  AuditListEntry,
  ListaDeAuditorias,
} from '../../../cimientos/nucleo/comun/registros.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';

const VALE = 2 * MINUTO;
const VALE_FORZADA = 20 * SEGUNDO;
const LIMITE = 3 * MINUTO;

export interface DeEstaCompu {
  /** Las que se le preguntaron. */
  trabajos: readonly string[];
  /** Lo que contestó; null si no contestó, y entonces la siguiente pregunta lo corre otra vez. */
  dicho: Record<string, unknown> | null;
  /** Lo último que contestó de esas mismas, aunque ya no sea de hoy. */
  antes: Record<string, unknown> | null;
}

export interface PiezasDeEstaCompu extends Pick<Base, 'programa'> {
  carpetaAlcanzable<T>(ruta: T): T;
  listaAuditorias: () => Promise<ListaDeAuditorias>;
  ahora?: () => number;
}

const NADA = { auditorias: [] };

/** Las que siguen abiertas, sin la del papel de prueba. */
const seCuenta = ({ cerrados, ejercicios, existe, prueba }: AuditListEntry) =>
  existe && !prueba && !ejercicios.every(uno => cerrados[uno]);

export function crearDeEstaCompu(
  nombre: 'agenda.py' | 'semana.py',
  { programa, carpetaAlcanzable, listaAuditorias, ahora = Date.now }: PiezasDeEstaCompu,
  cuales: (una: AuditListEntry) => boolean = () => true,
) {
  let ultima: { t: number; firma: string; dicho: Record<string, unknown> } | null = null;
  let corriendo: { firma: string; dicho: Promise<Record<string, unknown> | null> } | null = null;

  async function correr(trabajos: readonly string[], firma: string) {
    const args = ['ver', '--json', ...trabajos.flatMap(uno => ['--trabajo', uno])];
    const { codigo, salida } = await programa(nombre, args, { limite: LIMITE });
    const dicho = ultimoJson(salida);
    if (codigo !== 0 || !esRegistro(dicho)) return null;
    // En Windows contesta con la ruta de Linux, y la lista las tiene con la de red.
    const auditorias = (Array.isArray(dicho.auditorias) ? dicho.auditorias : [])
      .filter(esRegistro)
      .map(una => ({ ...una, trabajo: carpetaAlcanzable(una.trabajo) }));
    ultima = { t: ahora(), firma, dicho: { ...dicho, auditorias } };
    return ultima.dicho;
  }

  return async (forzar = false): Promise<DeEstaCompu> => {
    const { auditorias } = await listaAuditorias();
    const trabajos = auditorias.filter(una => seCuenta(una) && cuales(una)).map(una => una.trabajo);
    const firma = trabajos.join('|');
    const antes = ultima?.firma === firma ? ultima : null;
    if (antes && Math.abs(ahora() - antes.t) < (forzar ? VALE_FORZADA : VALE))
      return { trabajos, dicho: antes.dicho, antes: antes.dicho };
    if (trabajos.length === 0) return { trabajos, dicho: NADA, antes: null };
    // La que corre por otras auditorías no dice nada de las de ahora, y dos a la vez tardarían más.
    while (corriendo && corriendo.firma !== firma) await corriendo.dicho;
    corriendo ??= {
      firma,
      dicho: correr(trabajos, firma).finally(() => {
        corriendo = null;
      }),
    };
    return { trabajos, dicho: await corriendo.dicho, antes: antes?.dicho ?? null };
  };
}
