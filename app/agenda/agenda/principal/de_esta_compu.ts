// Lo que un programa dice de todas las auditorías de esta compu, en una sola corrida. Armarlo cuesta: quienes lo piden
// juntos esperan la misma, y vale un rato mientras sean las mismas auditorías.
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro, registros } from '../../../cimientos/nucleo/comun/formas.ts';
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
  /** Las que cuentan, se hayan podido leer o no. */
  trabajos: readonly string[];
  /** Lo que contestó; null si no contestó, y entonces la siguiente pregunta lo corre otra vez. */
  dicho: Record<string, unknown> | null;
  /** Lo último que contestó de esas mismas, aunque ya no sea de hoy. */
  antes: Record<string, unknown> | null;
}

export interface PiezasDeEstaCompu extends Pick<Base, 'programa'> {
  carpetaAlcanzable<T>(ruta: T): T;
  listaAuditorias: () => Promise<ListaDeAuditorias>;
  contesta?: (trabajo: string) => Promise<boolean>;
  /** Cuántas veces ha cambiado la que se ve. */
  cambios?: () => number;
  ahora?: () => number;
}

const NADA = { auditorias: [] };

/** Los años en que todavía se trabaja: también el de un legajo cerrado al que se le hace un cambio. */
export const abiertos = ({ cerrados, conCambio, ejercicios }: AuditListEntry) =>
  ejercicios.filter(uno => !cerrados[uno] || conCambio?.[uno]);

/** Las que siguen abiertas, sin la del papel de prueba. De una que no se ha podido leer no se sabe ni su año. */
const seCuenta = (una: AuditListEntry) =>
  !una.prueba &&
  (una.ejercicios.length > 0 ? abiertos(una).length > 0 : !una.existe || una.falla !== undefined);

/** Los días que hay para cerrar un legajo: la que se cerró antes puede seguir en el calendario de quien la lleva. */
const PARA_CERRAR = 60 * 24 * 60 * MINUTO;
const seCerroApenas = ({ cerrados, existe, prueba }: AuditListEntry, ahora: number) =>
  existe && !prueba && Object.values(cerrados).some(dia => ahora - Date.parse(dia) < PARA_CERRAR);

/** De una a la que nadie le había preguntado se sabe hasta que se le pregunta. */
async function siContesta(trabajo: string): Promise<boolean> {
  await puerta.datos(trabajo).catch(() => null);
  return !puerta.callada(trabajo);
}

/** Con las que no están o no contestan, dichas como las que el programa no pudo leer y con su nombre. */
const conCalladas = <D extends Record<string, unknown> | null>(
  dicho: D,
  calladas: readonly AuditListEntry[],
): D =>
  dicho &&
  ({
    ...dicho,
    auditorias: [
      ...(dicho.auditorias as unknown[]),
      ...calladas.map(({ empresa, trabajo }) => ({ trabajo, empresa, error: 'No contesta.' })),
    ],
  } as D);

export function crearDeEstaCompu(
  nombre: 'agenda.py' | 'semana.py',
  piezas: PiezasDeEstaCompu,
  cuales: (una: AuditListEntry) => boolean = () => true,
) {
  const { programa, carpetaAlcanzable, listaAuditorias, ahora = Date.now } = piezas;
  const { contesta = siContesta, cambios = () => 0 } = piezas;
  let ultima: {
    t: number;
    van: number;
    firma: string;
    dicho: Record<string, unknown>;
  } | null = null;
  let corriendo: { firma: string; dicho: Promise<Record<string, unknown> | null> } | null = null;

  async function correr(trabajos: readonly string[], firma: string) {
    const van = cambios();
    const args = ['ver', '--json', ...trabajos.flatMap(uno => ['--trabajo', uno])];
    const { codigo, salida } = await programa(nombre, args, { limite: LIMITE });
    const dicho = ultimoJson(salida);
    if (codigo !== 0 || !esRegistro(dicho)) return null;
    // En Windows contesta con la ruta de Linux, y la lista las tiene con la de red.
    const auditorias = registros(dicho.auditorias).map(una => ({
      ...una,
      trabajo: carpetaAlcanzable(una.trabajo),
    }));
    ultima = { t: ahora(), van, firma, dicho: { ...dicho, auditorias } };
    return ultima.dicho;
  }

  /** El último día en que se adelantó. */
  let adelantado = '';
  /**
   * Lo de cada una se arma otra vez cada día, y entre todas tardan: se hace antes de que alguien entre a verlas, de una en
   * una, y quien entre mientras espera sólo a la que va. La que cambie después se arma al pedirla.
   */
  async function adelantar(): Promise<void> {
    // Los programas ven la hora por su lado: ya pasada la medianoche, es el mismo día para todos.
    const dia = new Date(ahora() - 5 * MINUTO).toDateString();
    if (dia === adelantado) return;
    const { auditorias } = await listaAuditorias();
    for (const una of auditorias.filter(({ existe }) => existe).filter(seCuenta)) {
      if (!(await contesta(una.trabajo))) continue;
      while (corriendo) await corriendo.dicho;
      const args = ['ver', '--json', '--trabajo', una.trabajo];
      // Sin firma: a quien las pide todas no le sirve la respuesta de una.
      const suya = programa(nombre, args, { limite: LIMITE }).then(() => null);
      corriendo = {
        firma: '',
        dicho: suya.finally(() => {
          corriendo = null;
        }),
      };
      await corriendo.dicho;
    }
    adelantado = dia;
  }

  async function pedir(forzar = false): Promise<DeEstaCompu> {
    const { auditorias } = await listaAuditorias();
    const sirve = (una: AuditListEntry) =>
      seCuenta(una) || (nombre === 'agenda.py' && seCerroApenas(una, ahora()));
    const suyas = auditorias.filter(una => sirve(una) && cuales(una));
    const trabajos = suyas.map(una => una.trabajo);
    // El programa se quedaría detenido en ella, y las demás sin lo suyo.
    const contestaron = await Promise.all(suyas.map(una => una.existe && contesta(una.trabajo)));
    const contestan = trabajos.filter((_, i) => contestaron[i]);
    const calladas = suyas.filter((una, i) => !contestaron[i] && seCuenta(una));
    const contestar = (dicho: Record<string, unknown> | null, antes = dicho) => ({
      trabajos,
      dicho: conCalladas(dicho, calladas),
      antes: conCalladas(antes, calladas),
    });
    const firma = contestan.join('|');
    const antes = ultima?.firma === firma ? ultima : null;
    // A quien entra a verlas no se le enseña por hacer lo que acaba de hacer.
    const yaEsOtra = forzar && antes?.van !== cambios();
    // Si ya se están leyendo otra vez, lo de antes llegaría después y taparía lo nuevo.
    const seLeen = corriendo?.firma === firma;
    const vale = forzar ? VALE_FORZADA : VALE;
    if (antes && !yaEsOtra && !seLeen && Math.abs(ahora() - antes.t) < vale)
      return contestar(antes.dicho);
    if (contestan.length === 0) return contestar(NADA, null);
    // La que corre por otras auditorías no dice nada de las de ahora, y dos a la vez tardarían más.
    while (corriendo && corriendo.firma !== firma) await corriendo.dicho;
    corriendo ??= {
      firma,
      dicho: correr(contestan, firma).finally(() => {
        corriendo = null;
      }),
    };
    return contestar(await corriendo.dicho, antes?.dicho ?? null);
  }
  return Object.assign(pedir, { adelantar });
}
