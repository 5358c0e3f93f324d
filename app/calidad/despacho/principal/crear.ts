// El registro de calidad del despacho, que vive entero en su nube: aquí se lee cada vez y se le ponen sus nombres.
import type { CloudConfig, CloudReply } from '../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import type { MandarEscrito } from '../../../cimientos/nube/principal/escrito.ts';
import { conJson, fallo } from '../../../cimientos/nube/principal/pedir.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enUnRenglon } from '../../../cimientos/panel/principal/en_esta.ts';
import { enWord, type Guardar } from '../../../cimientos/panel/principal/guardar.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type {
  CalidadLeida,
  CalidadMandada,
  calidad,
  FirmQuality,
  FirmQualityChange,
} from '../comun/puente.ts';
import { type Conocida, conNombres, paraAmenazas } from './nombres.ts';

const RUTA = '/v1/despacho/calidad';

const datosDe = ({ codigo, datos }: CloudReply): FirmQuality | null =>
  codigo === 200 && esRegistro(datos?.matriz) ? (datos as unknown as FirmQuality) : null;

export async function leer(config: CloudConfig | null): Promise<CalidadLeida> {
  if (!config) return { sinNube: true };
  const r = await conJson(config, RUTA);
  const datos = datosDe(r);
  if (datos) return { datos };
  if (r.codigo === 404) return { sinRuta: true };
  return { error: fallo(r, 'No se pudo leer la calidad del despacho') };
}

export async function mandar(
  config: CloudConfig | null,
  cambio: FirmQualityChange,
  mandarEscrito: MandarEscrito,
): Promise<CalidadMandada> {
  if (!config)
    return { error: 'Sin la nube de tu despacho no se anota nada de la calidad del despacho.' };
  const r = await mandarEscrito(config, RUTA, cambio);
  const datos = datosDe(r);
  return datos ? { ok: true, datos } : { error: fallo(r, 'No se pudo guardar') };
}

interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  mandarEscrito: MandarEscrito;
  /** Las auditorías que conoce quien mira. */
  conocidas: () => Promise<readonly Conocida[]>;
  /** Con el modo tutor apagado, tampoco se ve lo que alguien contestó. */
  hayTutor: () => boolean;
  /** La versión de lo que se aprueba. */
  version: () => string;
  /** Lo que se contestó en la auditoría abierta y no ha llegado a la nube. */
  mandarTutor: () => unknown;
  /** La auditoría abierta lo sabe sin esperar a su siguiente vuelta. */
  cambioLaIndependencia: () => unknown;
  inspeccionar: Respuestas<typeof calidad>['calidadInspeccion'];
  guardar: Guardar;
}

/** Lo que puede cambiar si una auditoría se deja fechar. */
const DE_INDEPENDENCIA: readonly string[] = ['independencia', 'amenaza', 'amenaza_decidir'];

export function crearCalidad(piezas: Piezas): Respuestas<typeof calidad> {
  const { configNube, conocidas, hayTutor } = piezas;

  async function paraVer(config: CloudConfig | null, datos: FirmQuality): Promise<FirmQuality> {
    const lista = await conocidas().catch(() => []);
    const nombres = new Map<string, string>();
    for (const { huella, nombre } of lista)
      if (huella && nombre && !nombres.has(huella)) nombres.set(huella, nombre);
    const { capacitacion: _, ...sinTutor } = datos;
    const llave = config && partes(config.licencia)[1];
    return {
      ...conNombres(hayTutor() ? datos : sinTutor, nombres, llave),
      auditorias: paraAmenazas(lista),
    };
  }

  return {
    async calidadDespacho() {
      const config = await configNube();
      if (config) piezas.mandarTutor();
      const leida = await leer(config);
      return 'datos' in leida ? { datos: await paraVer(config, leida.datos) } : leida;
    },
    async calidadMandar(pedido) {
      if (!esRegistro(pedido) || typeof pedido.tipo !== 'string')
        return { error: 'No entendí qué se anota.' };
      const cambio =
        pedido.tipo === 'matriz_aprobar' ? { ...pedido, version: piezas.version() } : pedido;
      const config = await configNube();
      const hecho = await mandar(config, cambio, piezas.mandarEscrito);
      // También si no quedó: en la nube ya puede ser otro año, y la auditoría pregunta todavía por el de antes.
      if (DE_INDEPENDENCIA.includes(pedido.tipo)) piezas.cambioLaIndependencia();
      if ('error' in hecho) return hecho;
      return { ok: true, datos: await paraVer(config, hecho.datos) };
    },
    async calidadEnWord({ anio, texto }) {
      const { dicho: _, ...hecho } = await piezas.guardar(null, {
        titulo: 'Guardar la evaluación en Word',
        nombre: enWord(`La evaluación de la calidad de ${enUnRenglon(anio, 4)}`),
        programa: 'nota_word.py',
        args: ruta => ['--desde', '-', '--docx', ruta],
        entrada: String(texto),
        noSePudo: 'No se pudo armar el Word.',
      });
      return hecho;
    },
    calidadInspeccion: piezas.inspeccionar,
  };
}
