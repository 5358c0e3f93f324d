// Lo que llevó cada auditoría, en palabras. Las cuentas las hace la nube.
import {
  horasTexto,
  pesos,
  plural,
  semanasTexto,
  TAMANOS,
} from '../../../cimientos/nube/comun/palabras.ts';
import type { Lectura } from '../../../cimientos/nube/comun/registros.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import type {
  AuditoriaCobrada,
  AvisoDeHonorarios,
  CostoDelDespacho,
  FeesRow,
  FeesView,
  FirmFees,
} from './registros.ts';
import { AVISOS_HONORARIOS, COMO_COTIZA, OPCIONES } from './textos.ts';

const SIN_NUBE =
  'Sin la nube del despacho nadie lo ve: vive sólo en su nube, con la cuenta de cada quien.';
const NO_LE_TOCA = 'Sólo lo ven los socios y el titular de la cuenta del despacho.';
const SIN_SERVICIO = 'La nube del despacho todavía no trae esto: hay que ponerla al día.';
const PARA_QUE =
  'Lo que llevó cada auditoría contra lo que se cobró, para cotizar la siguiente. Sólo lo ven los socios y el titular de la cuenta: por auditoría, nunca por persona.';
const SIN_OTRAS =
  'Falta anotar las otras horas de tu equipo (las visitas, las juntas, lo que no se hace en Varemo): sin ellas, por hora saldría de más.';
const SIN_PROMEDIO =
  'Todavía no hay una auditoría con lo que se cobró y las otras horas anotadas: sin eso no hay promedio.';
const SIN_COSTO =
  'Para saber lo que costó cada auditoría, anota lo que le cuesta a tu despacho una hora de su equipo y lo que paga por Claude.';

/** « (La carta de encargo)», si se dijo de dónde sale. */
const de = ({ fuente }: { fuente: string }) => (fuente.trim() ? ` (${fuente.trim()})` : '');

const porCiento = (fraccion: number | null | undefined) => Math.round((fraccion ?? 0) * 100);

function loMedido({ compus, horas_revision, horas_agente }: AuditoriaCobrada): string {
  if (compus === 0) return 'Varemo todavía no mide tiempo en ella.';
  const varias = compus > 1 ? ` (de ${compus} compus)` : '';
  return `Varemo midió ${horasTexto(horas_revision)} de revisión de tu equipo y ${horasTexto(horas_agente)} del asistente${varias}.`;
}

function loDeCadaHora(una: AuditoriaCobrada): string | false {
  if (una.por_hora == null) return !!una.honorarios && !una.otras_horas && SIN_OTRAS;
  const contra = porCiento(una.diferencia);
  const lado = contra > 0 ? 'arriba' : 'abajo';
  const promedio = contra === 0 ? '' : `, ${Math.abs(contra)} % ${lado} del promedio del despacho`;
  return `${pesos(una.por_hora)} por hora de tu equipo${promedio}.`;
}

function loQueCosto({ costo, margen }: AuditoriaCobrada): string | false {
  if (!costo) return false;
  const claude = costo.con_claude ? ` y ${pesos(costo.claude)} de Claude` : '';
  const falta = costo.falta_otras ? ', sin las otras horas de tu equipo: sale de menos' : '';
  const queda =
    margen == null
      ? ''
      : margen >= 0
        ? ` Quedan ${pesos(margen)} contra lo que se cobró.`
        : ` Lo que se cobró no alcanza para el costo: faltan ${pesos(-margen)}.`;
  return `Costó unos ${pesos(costo.total)}: ${pesos(costo.gente)} de tu equipo${claude}${falta}.${queda}`;
}

function loPresupuestado({ presupuesto_horas, desvio_horas }: AuditoriaCobrada): string | false {
  if (!presupuesto_horas) return false;
  const desvio = porCiento(desvio_horas);
  const cuanto =
    desvio === 0 ? 'lo mismo' : `${Math.abs(desvio)} % ${desvio > 0 ? 'más' : 'menos'}`;
  const llevo = desvio_horas == null ? '' : `: llevó ${cuanto}`;
  return `Se presupuestaron ${horasTexto(presupuesto_horas.valor)} de tu equipo${de(presupuesto_horas)}${llevo}.`;
}

/** Con las demás cifras en pastillas: qué se cobró y, si algo falta, qué. */
function loCobrado({ honorarios, costo }: AuditoriaCobrada): string {
  const faltan = [
    ...(honorarios ? [] : ['lo que se cobró']),
    ...(costo?.falta_otras ? ['las otras horas de tu equipo'] : []),
  ];
  return [
    ...(honorarios ? [`Se cobraron ${pesos(honorarios.valor)} sin IVA.`] : []),
    ...(faltan.length > 0 ? [`Falta anotar ${faltan.join(' y ')}.`] : []),
  ].join(' ');
}

function renglonesDe(una: AuditoriaCobrada): string[] {
  const { otras_horas: otras, honorarios, semanas } = una;
  const todos = [
    loMedido(una),
    otras && `Otras horas de tu equipo: ${horasTexto(otras.valor)}${de(otras)}.`,
    honorarios && `Se cobraron ${pesos(honorarios.valor)} sin IVA${de(honorarios)}.`,
    loDeCadaHora(una),
    semanas != null &&
      `Sus papeles gastaron lo de ${semanasTexto(semanas)} del límite de Claude de la compu que los hizo.`,
    loQueCosto(una),
    loPresupuestado(una),
  ];
  return todos.filter(renglon => typeof renglon === 'string');
}

function propuesta({ cotizador, cotizar, costo }: AuditoriaCobrada): string | null {
  if (cotizador) {
    const { anio, parecidas, mismo_tamano, monto } = cotizador;
    const cuantas = plural(parecidas, 'auditoría parecida', 'auditorías parecidas');
    const como = mismo_tamano
      ? 'del mismo tamaño y la misma complejidad'
      : 'de la misma complejidad y un tamaño al lado';
    const aCuanto =
      monto == null ? '' : `, a ${pesos(cotizador.por_hora)} la hora: unos ${pesos(monto)}`;
    const costaria = cotizador.costo ? `. Costaría unos ${pesos(cotizador.costo.total)}` : '';
    return `Para cotizar la de ${anio}: con ${cuantas} de tu despacho (${como}), unas ${horasTexto(cotizador.horas)} de tu equipo${aCuanto}${costaria}.`;
  }
  if (!cotizar) return null;
  const { anio, monto } = cotizar;
  const noAlcanza =
    costo && costo.total > monto
      ? `; no alcanza para lo que costó ésta (${pesos(costo.total)})`
      : '';
  return `Para cotizar la de ${anio}: con las mismas horas, al promedio del despacho, unos ${pesos(monto)}${noAlcanza}.`;
}

function avisosDe({ avisos = [], cotizador }: AuditoriaCobrada): AvisoDeHonorarios[] {
  const claves = [...avisos, ...(cotizador?.debajo_del_costo ? ['propuesta_bajo_costo'] : [])];
  return claves
    .filter(clave => Object.hasOwn(AVISOS_HONORARIOS, clave))
    .map(clave => ({ clave, ...AVISOS_HONORARIOS[clave]! }));
}

function chipsDe({ tamano, complejidad, cobro, avisos = [] }: AuditoriaCobrada): Pill[] {
  const sinPagar = { texto: 'Sin pagar', tono: avisos.includes('sin_pagar') ? 'rojo' : 'warn' };
  return [
    ...(tamano ? [{ texto: TAMANOS[tamano] }] : []),
    ...(complejidad ? [{ texto: `Complejidad ${complejidad}` }] : []),
    ...(cobro ? [cobro.estado === 'pagado' ? { texto: 'Pagada', tono: 'ok' } : sinPagar] : []),
  ];
}

function cifrasDe(una: AuditoriaCobrada): Pill[] {
  const { costo, margen, presupuesto_horas, desvio_horas, por_hora } = una;
  const cifras: Pill[] = [];
  // Con horas sin anotar costó eso o más.
  if (costo)
    cifras.push({ texto: `Costó ${costo.falta_otras ? 'al menos ' : ''}${pesos(costo.total)}` });
  if (costo && margen != null)
    cifras.push(
      margen >= 0
        ? { texto: `Quedan ${pesos(margen)}`, tono: 'ok' }
        : { texto: `Faltan ${pesos(-margen)}`, tono: 'rojo' },
    );
  if (presupuesto_horas && desvio_horas != null) {
    const desvio = porCiento(desvio_horas);
    const cuanto = `${Math.abs(desvio)} % ${desvio > 0 ? 'más' : 'menos'} horas de lo presupuestado`;
    cifras.push({
      texto: desvio === 0 ? 'Las horas presupuestadas' : cuanto,
      ...(desvio_horas > 0.25 && { tono: 'warn' }),
    });
  }
  if (por_hora != null) cifras.push({ texto: `${pesos(por_hora)} por hora` });
  return cifras;
}

export interface QuienEsQuien {
  /** El nombre de cada auditoría de esta compu, por la huella de su empresa. */
  nombres: ReadonlyMap<string, string>;
  /** Cómo se llaman hoy las del despacho. */
  delDespacho?: readonly { huella: string; nombre: string }[];
  /** El nombre que cifró otra compu del despacho; null si no se puede leer. */
  descifrar: (nombre: unknown) => string | null;
}

/** Cómo se llama hoy cada empresa: con lo que se anotó de ella va el nombre que tenía entonces. */
function nombresDeOtras(
  auditorias: readonly AuditoriaCobrada[],
  { delDespacho = [], descifrar }: QuienEsQuien,
): ReadonlyMap<string, string> {
  const porAnio = [...auditorias].sort(
    (una, otra) => Number(una.ejercicio) - Number(otra.ejercicio),
  );
  const deEntonces = porAnio.flatMap(({ empresa, nombre }): [string, string][] => {
    const suyo = descifrar(nombre);
    return suyo ? [[empresa, suyo]] : [];
  });
  return new Map([
    ...deEntonces,
    ...delDespacho.map(({ huella, nombre }): [string, string] => [huella, nombre]),
  ]);
}

function filaDe(
  una: AuditoriaCobrada,
  nombres: QuienEsQuien['nombres'],
  deOtras: ReadonlyMap<string, string>,
): FeesRow {
  const { empresa, ejercicio, tamano = null, complejidad = null, cobro } = una;
  const propone = (una.cotizador ?? una.cotizar)?.monto;
  const mio = nombres.get(empresa);
  const deOtra = mio === undefined && deOtras.get(empresa);
  const nombre = mio ?? (deOtra || 'Otra auditoría del despacho');
  return {
    empresa,
    ejercicio,
    titulo: `${nombre}, ${ejercicio}`,
    renglones: [...(deOtra ? ['La lleva otra compu del despacho.'] : []), ...renglonesDe(una)],
    ...(una.por_hora != null && { porHora: pesos(una.por_hora) }),
    chips: chipsDe(una),
    cifras: cifrasDe(una),
    avisos: avisosDe(una),
    cobrado: loCobrado(una),
    cotiza: propuesta(una),
    ...(propone != null && { propone: pesos(propone) }),
    anotado: { tamano, complejidad, cobro: cobro?.estado ?? null },
  };
}

function pieDe({ promedio_por_hora: promedio, auditorias_con_todo: cuantas = 0 }: Despacho) {
  if (promedio == null) return SIN_PROMEDIO;
  const deUna = cuantas === 1 ? ' Con una sola, el promedio es el de ésa.' : '';
  return `Promedio del despacho: ${pesos(promedio)} por hora de tu equipo, de ${plural(cuantas, 'auditoría', 'auditorías')} con todo anotado.${deUna}`;
}
type Despacho = NonNullable<FirmFees['despacho']>;

function loQueLeCuesta({ costo_hora: hora, claude_mes: claude }: CostoDelDespacho): string {
  if (!hora) return SIN_COSTO;
  const lugar = claude
    ? `, y cada lugar de Claude que hace papeles, ${pesos(claude.valor)} al mes${de(claude)}.`
    : '. Falta lo que paga por Claude.';
  return `Una hora de tu equipo le cuesta a tu despacho ${pesos(hora.valor)}${de(hora)}${lugar}`;
}

export function vistaHonorarios(r: Lectura | null, quien: QuienEsQuien): FeesView {
  const vista = (puede: boolean, nota: string) => ({ puede, nota, filas: [], opciones: OPCIONES });
  if (!r || r.sinNube) return vista(false, SIN_NUBE);
  if (r.noPuede) return vista(false, NO_LE_TOCA);
  if (r.sinServicio) return vista(false, SIN_SERVICIO);
  if (r.error || !r.datos) return vista(true, r.error ?? 'No se pudo leer.');
  const { despacho = {}, auditorias } = r.datos as unknown as FirmFees;
  const deOtras = nombresDeOtras(auditorias, quien);
  return {
    ...vista(true, PARA_QUE),
    filas: auditorias.map(una => filaDe(una, quien.nombres, deOtras)),
    pie: pieDe(despacho),
    costo: {
      costoHora: despacho.costo_hora ?? null,
      claudeMes: despacho.claude_mes ?? null,
      texto: loQueLeCuesta(despacho),
    },
    como: COMO_COTIZA,
  };
}

/** Una auditoría que lleva esta compu, con la huella con que la nube la conoce. */
export interface ConHuella {
  huella: string;
  trabajo: string;
  empresa: string;
  /** Del más viejo al más nuevo. */
  ejercicios: readonly string[];
  /** Los que ya tienen cerrado su legajo. */
  cerrados: readonly string[];
}

/** Al final van las de esta compu que la nube todavía no conoce. */
export function deEstaCompu(vista: FeesView, auditorias: readonly ConHuella[]): FeesView {
  if (!vista.puede) return vista;
  const { filas } = vista;
  const estan = new Set(filas.map(({ empresa, ejercicio }) => `${empresa} ${ejercicio}`));
  // Si no se pudo leer, de ninguna se sabe lo que hay.
  const renglones = vista.costo ? ['Todavía no hay tiempo medido ni lo que se cobró.'] : [];
  const nuevas = auditorias.flatMap(({ huella, empresa, ejercicios, cerrados }): FeesRow[] =>
    ejercicios
      .filter(uno => uno === ejercicios.at(-1) || !cerrados.includes(uno))
      .filter(uno => !estan.has(`${huella} ${uno}`))
      .map(ejercicio => ({
        empresa: huella,
        ejercicio,
        titulo: `${empresa}, ${ejercicio}`,
        renglones,
        chips: [],
        cifras: [],
        avisos: [],
        cotiza: null,
        anotado: { tamano: null, complejidad: null, cobro: null },
      })),
  );
  return { ...vista, filas: [...filas, ...nuevas] };
}
