// Lo que se anota en una foto: cambia el despacho inventado hasta donde se ve.
import { contarMatriz, faltaParaAprobar } from '../../comun/matriz.ts';
import type { FirmQuality, FirmQualityChange } from '../../comun/puente.ts';
import type { Deficiencia } from '../../comun/registros.ts';
import { LAURA } from './registro.ts';

type Resultado = FirmQuality | { error: string };
type De<Tipo extends FirmQualityChange['tipo']> = Extract<FirmQualityChange, { tipo: Tipo }>;

interface Cuando {
  fecha: string;
  quien: string;
}

const idNuevo = (letra: string, lista: readonly unknown[]) => `${letra}${lista.length + 2}`;

const cambiar = <Uno extends { id: string }>(
  lista: readonly Uno[],
  id: string,
  con: (uno: Uno) => Partial<Uno>,
): Uno[] => lista.map(uno => (uno.id === id ? { ...uno, ...con(uno) } : uno));

function valorar(datos: FirmQuality, { riesgo, valor, respuesta }: De<'matriz_valorar'>) {
  const { componentes } = datos.matriz;
  if (!componentes.some(({ riesgos }) => riesgos.some(({ id }) => id === riesgo)))
    return { error: 'No encontré ese riesgo en la matriz.' };
  const quedan = componentes.map(objetivo => ({
    ...objetivo,
    riesgos: cambiar(objetivo.riesgos, riesgo, () => ({ valor, respuesta })),
  }));
  return {
    ...datos,
    matriz: { ...datos.matriz, componentes: quedan, ...contarMatriz(quedan) },
  };
}

function aprobar(
  datos: FirmQuality,
  { conclusion, version = '' }: De<'matriz_aprobar'>,
  cuando: Cuando,
): Resultado {
  const { matriz } = datos;
  const falta = faltaParaAprobar(matriz);
  if (falta) return { error: falta };
  const aprobaciones = [...matriz.aprobaciones, { ...cuando, version, conclusion }];
  return { ...datos, matriz: { ...matriz, estado: 'aprobada', porque: [], aprobaciones } };
}

function concluir(
  datos: FirmQuality,
  { id, respuestas, hallazgos, conclusion }: De<'inspeccion_concluir'>,
  { fecha, quien }: Cuando,
): FirmQuality {
  const nuevas = hallazgos
    .filter(({ deficiencia }) => deficiencia)
    .map(({ texto }, n): Deficiencia => {
      const suyo = `d${datos.deficiencias.length + 2 + n}`;
      return {
        id: suyo,
        origen: 'inspeccion',
        inspeccion: id,
        texto,
        fecha,
        quien,
        estado: 'sin_causa',
        causa: null,
        acciones: [],
        pruebas: [],
      };
    });
  return {
    ...datos,
    inspecciones: cambiar(datos.inspecciones, id, () => ({
      concluida: fecha,
      mia: false,
      respuestas,
      hallazgos,
      conclusion,
    })),
    deficiencias: [...datos.deficiencias, ...nuevas],
  };
}

function confirmar(datos: FirmQuality, fecha: string): FirmQuality {
  const { independencia } = datos;
  const personas = independencia.personas.map(una => (una.yo ? { ...una, fecha } : una));
  return { ...datos, independencia: { ...independencia, mia: fecha, personas } };
}

function conAmenaza(
  datos: FirmQuality,
  { clase, categoria, texto, empresa }: De<'amenaza'>,
  cuando: Cuando,
): FirmQuality {
  const una = {
    id: idNuevo('a', datos.amenazas),
    clase,
    categoria,
    texto,
    ...cuando,
    ...(empresa && { empresa }),
    decision: null,
    decidio: null,
  };
  return { ...datos, amenazas: [...datos.amenazas, una] };
}

/** Lo que no cambia nada de lo que se ve contesta igual. */
export function anotar(
  datos: FirmQuality,
  cambio: FirmQualityChange,
  ahora = new Date(),
): Resultado {
  const fecha = `${ahora.toISOString().slice(0, 19)}Z`;
  const cuando = { fecha, quien: LAURA.nombre };
  switch (cambio.tipo) {
    case 'matriz_valorar':
      return valorar(datos, cambio);
    case 'matriz_aprobar':
      return aprobar(datos, cambio, cuando);
    case 'inspeccion_asignar': {
      const suyo = datos.gente.find(({ id }) => id === cambio.inspector);
      const inspecciones = datos.inspecciones.map(una => {
        if (una.id !== cambio.id) return una;
        const { elegibles: _, ...demas } = una;
        const mia = cambio.inspector === datos.yo;
        return { ...demas, asignada: fecha, inspector: suyo?.nombre ?? 'Una persona', mia };
      });
      return { ...datos, inspecciones };
    }
    case 'inspeccion_concluir':
      return concluir(datos, cambio, cuando);
    case 'deficiencia_prueba': {
      const { id, texto, funciono } = cambio;
      const deficiencias = cambiar<Deficiencia>(datos.deficiencias, id, ({ pruebas }) => ({
        estado: funciono ? 'corregida' : 'no_funciono',
        pruebas: [...pruebas, { texto, funciono, fecha }],
      }));
      return { ...datos, deficiencias };
    }
    case 'consulta': {
      const { tipo: _, ...dicha } = cambio;
      const una = { id: idNuevo('c', datos.consultas), ...cuando, ...dicha };
      return { ...datos, consultas: [...datos.consultas, una] };
    }
    case 'independencia':
      return confirmar(datos, fecha);
    case 'amenaza':
      return conAmenaza(datos, cambio, cuando);
    case 'amenaza_decidir': {
      const { id, decision, texto } = cambio;
      const decidida = { decision: { decision, texto, fecha }, decidio: cuando.quien };
      return { ...datos, amenazas: cambiar(datos.amenazas, id, () => decidida) };
    }
    case 'evaluacion': {
      const { tipo: _, ...dicha } = cambio;
      const una = { ...dicha, ...cuando, propuesta: datos.borrador.propuesta };
      return { ...datos, evaluaciones: [...datos.evaluaciones, una] };
    }
    default:
      return datos;
  }
}
