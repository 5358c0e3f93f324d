// Lo que se guarda de lo que contestó una revisión de las leyes.
import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import type { RegistroDeLeyes, Resumen } from './registros.ts';

const NO_ENTENDIDA = 'la revisión no contestó lo esperado';
const NADIE_CONTESTO = 'ninguna página oficial contestó';

const lista = (valor: unknown): unknown[] => (Array.isArray(valor) ? valor : []);
const texto = (valor: unknown) => (typeof valor === 'string' ? valor : null);

function tipoDeCambio(dicho: unknown): Resumen['tipo_de_cambio'] {
  const ultimo = esRegistro(dicho) && esRegistro(dicho.ultimo) ? dicho.ultimo : {};
  const { tc, publicado, desde } = ultimo;
  return typeof tc === 'string' && /^\d+\.\d{4}$/.test(tc) && typeof publicado === 'string'
    ? { tc, publicado, desde: texto(desde) }
    : null;
}

export function resumir(dicho: unknown, ahora: Date): Resumen {
  if (!esRegistro(dicho)) return { error: NO_ENTENDIDA };
  if (!esRegistro(dicho.fuentes)) return { error: texto(dicho.sin_revisar) ?? NO_ENTENDIDA };
  const fuentes = Object.values(dicho.fuentes).filter(esRegistro);
  const nuevas = fuentes.flatMap(({ novedades }) => lista(novedades));
  const { ocupa, podado, peticiones, contestadas } = dicho;
  const bytes = esRegistro(ocupa) ? ocupa.bytes : null;
  const error =
    Number(peticiones) > 0 && contestadas === 0 ? NADIE_CONTESTO : texto(dicho.sin_revisar);
  return {
    fecha: ahora.toISOString(),
    novedades: nuevas.filter(una => !(esRegistro(una) && una.inicial === true)).length,
    avisos: fuentes.reduce((van, { avisos }) => van + lista(avisos).length, 0),
    faltan: fuentes.flatMap(({ faltan }) => textos(faltan)),
    ...(fuentes.some(({ sigue }) => sigue === true) && { sigue: true }),
    bajados: Number(dicho.documentos_bajados) || 0,
    archivo: texto(dicho.novedades_md),
    ocupa: typeof bytes === 'number' && Number.isFinite(bytes) ? bytes : null,
    podado:
      esRegistro(podado) && Number(podado.versiones) > 0
        ? { versiones: Number(podado.versiones), bytes: Number(podado.bytes) || 0 }
        : null,
    tipo_de_cambio: tipoDeCambio(dicho.tipo_de_cambio),
    ...(error && { error }),
  };
}

/** De la que no contestó nada queda sólo su error: lo que dijo la anterior se sigue viendo. */
export const trasRevisar = (
  antes: RegistroDeLeyes,
  resumen: Resumen,
  ahora: Date,
  escogidas?: string,
): RegistroDeLeyes => ({
  ...antes,
  resumen: resumen.fecha ? resumen : { ...antes.resumen, ...resumen },
  ...(!resumen.error && { ultima: ahora.toISOString(), escogidas }),
});
