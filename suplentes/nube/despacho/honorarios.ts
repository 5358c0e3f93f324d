// Lo que llevó cada auditoría contra lo que se cobró. Lo que nadie anotó falta: nunca cuenta como cero.
import { COMPLEJIDADES } from '../../../app/cimientos/nube/comun/palabras.ts';
import type {
  Anotado,
  Complejidad,
  CostoDelDespacho,
  EstadoDelCobro,
} from '../../../app/despacho/honorarios/comun/registros.ts';
import type { Despacho } from '../datos.ts';
import { esHuella, exigirCifrado, type Pedido, rechazar } from '../pedido.ts';
import { auditoriasDe } from './auditorias.ts';
import { exigir } from './quien.ts';
import { juntar, porAuditoria, type TiempoDeCompu } from './tiempo.ts';

declare module '../datos.ts' {
  interface Despacho {
    cobrado: Record<string, LoCobrado>;
  }
}

export interface LoCobrado {
  empresa: string;
  ejercicio: string;
  nombre: string;
  honorarios?: Anotado;
  otras_horas?: Anotado;
  presupuesto_horas?: Anotado;
  tamano?: number;
  complejidad?: Complejidad;
  cobro?: { estado: EstadoDelCobro };
}

const HORA = 3600;
const SEMANAS_DEL_MES = 52 / 12;
/** Desde aquí, unos honorarios por hora están muy abajo del promedio. */
const MUY_ABAJO = -0.3;

const centavos = (n: number) => Math.round(n * 100) / 100;
const proporcion = (a: number, b: number) => Math.round((a / b - 1) * 100) / 100;
const sumar = (valores: readonly number[]) => valores.reduce((total, uno) => total + uno, 0);

function anotado(cuerpo: Pedido['cuerpo'], campo: string, fuente: string): Anotado | undefined {
  if (cuerpo[campo] === undefined) return undefined;
  const valor = cuerpo[campo];
  if (typeof valor !== 'number' || !(valor >= 0 && valor < 1e12))
    return rechazar(400, 'Las cifras van en números.');
  return { valor, fuente: String(cuerpo[fuente] ?? '').slice(0, 300) };
}

/** Sólo cambia lo que se dijo. */
const loDicho = <T extends object>(campos: T): Partial<T> =>
  Object.fromEntries(Object.entries(campos).filter(([, valor]) => valor !== undefined)) as T;

export function anotarHonorarios(pedido: Pedido) {
  exigir(pedido, 'ver_honorarios');
  const { despacho, cuerpo } = pedido;
  if (cuerpo.del_despacho === true) {
    const costo_hora = anotado(cuerpo, 'costo_hora', 'fuente_costo');
    const claude_mes = anotado(cuerpo, 'claude_mes', 'fuente_claude');
    Object.assign(despacho.costo, loDicho({ costo_hora, claude_mes }));
    return { ok: true };
  }
  const { empresa, nombre } = cuerpo;
  const ejercicio = String(cuerpo.ejercicio);
  if (!esHuella(empresa) || !/^\d{4}$/.test(ejercicio))
    return rechazar(400, 'Falta de qué auditoría se trata.');
  const estado = (cuerpo.cobro as LoCobrado['cobro'] | undefined)?.estado;
  const clave = `${empresa} ${ejercicio}`;
  despacho.cobrado[clave] = {
    ...despacho.cobrado[clave],
    empresa,
    ejercicio,
    nombre: exigirCifrado(nombre),
    ...loDicho({
      honorarios: anotado(cuerpo, 'monto', 'fuente'),
      otras_horas: anotado(cuerpo, 'otras_horas', 'fuente_horas'),
      presupuesto_horas: anotado(cuerpo, 'presupuesto_horas', 'fuente_presupuesto'),
      tamano: [1, 2, 3, 4].find(uno => uno === cuerpo.tamano),
      complejidad: COMPLEJIDADES.find(una => una === cuerpo.complejidad),
      cobro: estado === 'pagado' || estado === 'pendiente' ? { estado } : undefined,
    }),
  };
  return { ok: true };
}

/** Una auditoría con lo medido y lo anotado, y lo que sale de ella sola. */
function laAuditoria(compus: readonly TiempoDeCompu[], suyo: LoCobrado, costo: CostoDelDespacho) {
  const medido = compus.length > 0 ? juntar(compus.map(({ ultimo }) => ultimo)) : null;
  const revision = (medido?.segundos_revision ?? 0) / HORA;
  const { honorarios, otras_horas: otras, presupuesto_horas: presupuesto } = suyo;
  /** Las de su gente; sin las que Varemo no mide, no se sabe cuántas fueron. */
  const horas = otras ? revision + otras.valor : null;
  const semanas = medido?.pct_semana === undefined ? null : medido.pct_semana / 100;
  const { costo_hora, claude_mes } = costo;
  const claude =
    semanas === null || !claude_mes
      ? null
      : centavos((semanas * claude_mes.valor) / SEMANAS_DEL_MES);
  // Sin medir ni anotar ninguna, no costó cero: no se sabe.
  const lasQueSeSaben = horas ?? (revision || null);
  const gente =
    costo_hora && lasQueSeSaben !== null ? centavos(lasQueSeSaben * costo_hora.valor) : null;
  const total = gente === null ? null : centavos(gente + (claude ?? 0));
  const resta = honorarios && total !== null ? centavos(honorarios.valor - total) : null;
  return {
    ...suyo,
    medido,
    revision,
    horas,
    semanas,
    gente,
    claude,
    total,
    porHora: honorarios && horas ? honorarios.valor / horas : null,
    // Con horas sin anotar costó más que eso: sólo es seguro que no alcanza.
    margen: resta !== null && (otras || resta < 0) ? resta : null,
    desvio: horas !== null && presupuesto?.valor ? proporcion(horas, presupuesto.valor) : null,
    compus: compus.length,
  };
}

type Auditoria = ReturnType<typeof laAuditoria>;
type Completa = Auditoria & { horas: number; honorarios: Anotado; porHora: number };
const estaCompleta = (una: Auditoria): una is Completa => una.porHora !== null;

/** Lo que se cobró entre lo que llevó, en todas ellas. */
const promedioDe = (todas: readonly Completa[]): number | null =>
  todas.length > 0
    ? sumar(todas.map(una => una.honorarios.valor)) / sumar(todas.map(una => una.horas))
    : null;

/** Los honorarios de la siguiente, por lo que llevaron y cobraron las parecidas. */
function cotizar(
  una: Auditoria,
  completas: readonly Completa[],
  promedio: number | null,
  costo: CostoDelDespacho,
) {
  const anio = Number(una.ejercicio) + 1;
  const parecidas = (lejos: number) =>
    completas.filter(
      otra =>
        una.complejidad === otra.complejidad &&
        Math.abs((una.tamano ?? Number.NaN) - (otra.tamano ?? Number.NaN)) === lejos,
    );
  const iguales = parecidas(0);
  const mismo_tamano = iguales.some(otra => otra.empresa !== una.empresa);
  const suyas = mismo_tamano ? iguales : parecidas(1);
  const por_hora = promedioDe(suyas);
  if (una.complejidad && por_hora !== null) {
    const horas = sumar(suyas.map(otra => otra.horas)) / suyas.length;
    const monto = centavos(horas * por_hora);
    const deClaude = suyas.flatMap(otra => otra.claude ?? []);
    const claude = sumar(deClaude) / (deClaude.length || 1);
    const total = costo.costo_hora ? centavos(horas * costo.costo_hora.valor + claude) : null;
    return {
      cotizador: {
        anio,
        parecidas: suyas.length,
        mismo_tamano,
        horas,
        por_hora: centavos(por_hora),
        monto,
        ...(total !== null && { costo: { total }, debajo_del_costo: monto < total }),
      },
    };
  }
  if (una.horas === null || promedio === null) return {};
  return { cotizar: { anio, monto: centavos(una.horas * promedio) } };
}

export function honorarios(pedido: Pedido) {
  exigir(pedido, 'ver_honorarios');
  const { despacho } = pedido;
  const { costo, cobrado, nombres = {} } = despacho;
  const tiempos = porAuditoria(despacho);
  const todas = [...new Set([...tiempos.keys(), ...Object.keys(cobrado)])].map(clave => {
    const compus = tiempos.get(clave) ?? [];
    const { empresa, ejercicio, nombre: dicho } = cobrado[clave] ?? compus[0]!;
    // Quien mandó sus horas, o anotó lo cobrado, pudo decir otro nombre.
    const nombre = nombres[empresa] ?? dicho;
    return laAuditoria(compus, { ...cobrado[clave], empresa, ejercicio, nombre }, costo);
  });
  const completas = todas.filter(estaCompleta);
  const promedio = promedioDe(completas);
  const ultimos = ultimoEjercicio(despacho, todas);

  const fila = (una: Auditoria) => {
    const { porHora, total, margen, horas } = una;
    const diferencia = porHora && promedio ? proporcion(porHora, promedio) : null;
    const esLaUltima = ultimos.get(una.empresa) === una.ejercicio;
    const avisos = {
      bajo_costo: margen !== null && margen < 0,
      muy_abajo: diferencia !== null && diferencia <= MUY_ABAJO,
      sin_pagar: una.cobro?.estado === 'pendiente' && !esLaUltima,
    };
    return {
      empresa: una.empresa,
      ejercicio: una.ejercicio,
      nombre: una.nombre,
      horas_revision: una.revision,
      horas_agente: (una.medido?.segundos_agente ?? 0) / HORA,
      compus: una.compus,
      otras_horas: una.otras_horas ?? null,
      honorarios: una.honorarios ?? null,
      por_hora: porHora === null ? null : centavos(porHora),
      diferencia,
      semanas: una.semanas,
      costo:
        total === null
          ? null
          : {
              gente: una.gente,
              claude: una.claude ?? 0,
              total,
              con_claude: una.claude !== null,
              falta_otras: horas === null,
            },
      margen,
      presupuesto_horas: una.presupuesto_horas ?? null,
      desvio_horas: una.desvio,
      tamano: una.tamano ?? null,
      complejidad: una.complejidad ?? null,
      cobro: una.cobro ?? null,
      avisos: Object.entries(avisos).flatMap(([aviso, si]) => (si ? aviso : [])),
      ...(esLaUltima && cotizar(una, completas, promedio, costo)),
    };
  };
  return {
    despacho: {
      promedio_por_hora: promedio === null ? null : centavos(promedio),
      auditorias_con_todo: completas.length,
      costo_hora: costo.costo_hora ?? null,
      claude_mes: costo.claude_mes ?? null,
    },
    // Primero las que piden algo, y luego las de este año: de una lista larga se ven las primeras.
    auditorias: todas
      .map(fila)
      .sort(
        (a, b) =>
          Number(b.avisos.length > 0) - Number(a.avisos.length > 0) ||
          b.ejercicio.localeCompare(a.ejercicio),
      ),
  };
}

/** De cada empresa, el año que ya va: también lo dicen las compus que la llevan. */
function ultimoEjercicio(despacho: Despacho, todas: readonly Auditoria[]): Map<string, string> {
  const ultimos = new Map<string, string>();
  const anunciadas = [...auditoriasDe(despacho).values()].map(({ huella, ejercicio }) => ({
    empresa: huella,
    ejercicio,
  }));
  for (const { empresa, ejercicio } of [...todas, ...anunciadas])
    if (ejercicio > (ultimos.get(empresa) ?? '')) ultimos.set(empresa, ejercicio);
  return ultimos;
}
