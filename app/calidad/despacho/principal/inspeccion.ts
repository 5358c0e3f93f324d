// Lo que el legajo de una auditoría ya dice de cada punto de su inspección. Sólo se lee.
import type { Escritorio } from '../../../../escritorio/tipos.ts';
import type { CloudConfig, WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import { SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { InspectionPrefill, PorInspeccionar } from '../comun/puente.ts';
import { carpetaDeLaHuella, esDeOtra } from './carpeta.ts';

/** Lo más que se espera a que baje su copia: sin ella, la lista también se contesta. */
const PACIENCIA = 20 * SEGUNDO;
const NO_SE_LEYO = 'No se pudo leer el legajo de esa auditoría.';

export type Inspector = Pick<WhoAmI, 'nombre' | 'personaId'> | null;

export async function leerLegajo(
  programa: CorrerPrograma,
  carpeta: string,
  ejercicio: string,
  yo: Inspector,
): Promise<InspectionPrefill> {
  const { codigo, salida } = await programa('calidad_despacho.py', [
    'inspeccion',
    `--trabajo=${carpeta}`,
    '--json',
    ...(ejercicio ? [`--ejercicio=${ejercicio}`] : []),
    ...(yo?.nombre ? [`--inspector=${yo.nombre}`] : []),
    ...(yo?.personaId ? [`--inspector-id=${yo.personaId}`] : []),
  ]);
  if (codigo !== 0) return { error: porQueNo(salida, NO_SE_LEYO) };
  const dicho = ultimoJson(salida);
  return esRegistro(dicho) ? (dicho as InspectionPrefill) : { error: NO_SE_LEYO };
}

interface Piezas {
  registro: Pick<Registro, 'carpetaAlcanzable' | 'leerAlta' | 'leerRegistro'>;
  programa: CorrerPrograma;
  escritorio: Pick<Escritorio, 'elegirCarpeta'>;
  copias: () => string;
  /** Baja las de hoy. */
  traerCopias: () => Promise<unknown>;
  configNube: () => Promise<CloudConfig | null>;
  yo: () => Inspector;
}

export function crearInspeccion(piezas: Piezas) {
  const { registro, programa, escritorio, copias, traerCopias, configNube, yo } = piezas;
  return async (pedido: PorInspeccionar): Promise<InspectionPrefill> => {
    const cual = {
      empresa: String(pedido?.empresa ?? ''),
      ejercicio: String(pedido?.ejercicio ?? ''),
    };
    const config = await configNube();
    const llave = config && partes(config.licencia)[1];
    const buscar = async () => llave && carpetaDeLaHuella({ registro, copias, llave }, cual);
    let suya = await buscar();
    if (!suya && pedido?.elegir !== true) {
      // A quien se la acaban de asignar todavía no le llega.
      await aLoMas(PACIENCIA, traerCopias()).catch(() => null);
      suya = await buscar();
    }
    if (suya) return leerLegajo(programa, suya, cual.ejercicio, yo());
    if (pedido?.elegir !== true) return { sinCarpeta: true };
    const elegida = await escritorio.elegirCarpeta({
      titulo: 'La carpeta de la auditoría que inspeccionas',
      boton: 'Elegir',
    });
    if (elegida === null) return { cancelado: true };
    const carpeta = registro.carpetaAlcanzable(elegida);
    if (llave && (await esDeOtra({ registro, llave }, carpeta, cual)))
      return { error: 'Esa carpeta es de otra auditoría.' };
    return leerLegajo(programa, carpeta, cual.ejercicio, yo());
  };
}
