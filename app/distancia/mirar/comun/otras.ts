// Lo que espera en las demás compus de una auditoría, de sus copias: se ve donde se ve lo de un equipo, y lo que
// se conteste viaja a la compu que lo tiene.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Pendiente } from '../../../dudas/pendientes/comun/panel.ts';
import type {
  CompuDelEquipo,
  DeQuien,
  Espera,
  PendienteDeOtra,
  PreguntaDeOtra,
  Respondida,
} from '../../../equipo/entre_compus/comun/registros.ts';
import { SIN_QUEDAR } from '../../decisiones/comun/clases.ts';
import type { Decision } from '../../decisiones/comun/registros.ts';
import { esDeAntes } from './control.ts';
import type { PapelDeCopia } from './registros.ts';

/** Una copia, ya leída. */
export interface LoDeUnaCompu {
  de: DeQuien;
  /** Ahí la rutina no corre sola. */
  aMano?: boolean;
  hora: string | null;
  papeles: readonly PapelDeCopia[];
  pendientes: readonly Pendiente[];
  /** `calculado/preguntas.json`. */
  preguntas: unknown;
  /** Correcciones que esperan al socio: se deciden en esa copia. */
  avisos: number;
}

const DE_UN_PENDIENTE: readonly string[] = ['asi_pendiente', 'platica_pendiente'];
const SE_CONTESTAN: readonly unknown[] = ['eleccion', 'si_no', 'ficha'];
const ELECCION: Partial<Record<Decision['tipo'], string>> = {
  asi_pendiente: 'asi',
  platica_pendiente: 'platica',
};
const ESTADO: Partial<Record<Decision['estado'], Respondida['estado']>> = {
  aplicada: 'aplicada',
  no_aplicada: 'no_aplicada',
  vencida: 'no_aplicada',
};

function porQueNoSeAplico({ estado, resultado, razon_estado }: Decision): string {
  const dicho = resultado?.por_que || resultado?.texto || razon_estado || '';
  const suya = dicho.replace(/^No se aplicó:\s*/, '').replace(/^cambió\.\s*/, '');
  return suya || (estado === 'vencida' ? 'venció sin aplicarse' : 'cambió en su compu');
}

/** La más nueva; lo que se le escribió al asistente no tapa lo que ya se contestó. */
function laQueVale(
  decisiones: readonly Decision[],
  es: (una: Decision) => boolean,
  desde?: string,
): Decision | undefined {
  const suyas = decisiones
    .filter(una => es(una) && !esDeAntes(una, { desde }))
    .sort((una, otra) => otra.decidida.localeCompare(una.decidida));
  const contesta = ({ estado, tipo }: Decision) =>
    tipo !== 'platica_pendiente' && !SIN_QUEDAR.includes(estado);
  return suyas.find(contesta) ?? suyas[0];
}

function respondidaDe(decision: Decision | undefined): { respondida?: Respondida } {
  if (!decision) return {};
  const estado = ESTADO[decision.estado] ?? 'por_aplicar';
  return {
    respondida: {
      rid: decision.id,
      quien: null,
      fecha: decision.decidida,
      mia: true,
      estado,
      eleccion: ELECCION[decision.tipo] ?? decision.eleccion ?? 'asi',
      ...(estado === 'no_aplicada' && { razon: porQueNoSeAplico(decision) }),
      ...(decision.estado === 'por_mandar' && { sin_nube: true }),
    },
  };
}

function pendienteDe(p: Pendiente, decisiones: readonly Decision[]): PendienteDeOtra {
  const { atendida, aviso, apartado, contestada, delSocio, detenidos, escritos, espera, ...suyo } =
    p;
  const { id, titulo, pregunta, recomendacion, fundamento, observado, comprobado, leido } = suyo;
  const { materialidad, prioritario, condicional, cuanto, rubro, papel, papeles } = suyo;
  const { tema, a_quien } = suyo;
  return {
    id,
    clase: 'pendiente',
    ...(leido && { huella: leido }),
    titulo,
    pregunta,
    recomendacion,
    fundamento,
    observado,
    comprobado,
    materialidad,
    prioritario,
    condicional,
    cuanto,
    rubro,
    papel,
    papeles,
    tema,
    a_quien,
    para: delSocio || espera === 'socio' ? 'socio' : 'encargado',
    ...(suyo.delEncargado && { resuelve: 'encargado' }),
    ...(suyo.pideCambio && { pideCambio: suyo.pideCambio }),
    espera_socio: espera === 'socio' || espera === 'encargado',
    ...(espera === 'encargado' && { espera_encargado: true }),
    espera_prueba: espera === 'prueba',
    aviso_abierto: aviso !== null,
    solo_ahi: apartado !== null,
    detiene: detenidos,
    corrige: suyo.corrige,
    contestada,
    platica_socio: escritos.map(({ delEquipo, respuesta, ...uno }) => ({
      ...uno,
      del_equipo: delEquipo,
      ...(respuesta && { respuesta }),
    })),
    ...respondidaDe(
      laQueVale(
        decisiones,
        ({ objeto, tipo }) => DE_UN_PENDIENTE.includes(tipo) && String(objeto?.pendiente) === id,
        atendida,
      ),
    ),
  };
}

function preguntasDe(dicho: unknown, decisiones: readonly Decision[]): PreguntaDeOtra[] {
  const abiertas = esRegistro(dicho) && Array.isArray(dicho.abiertas) ? dicho.abiertas : [];
  const texto = (valor: unknown) => (typeof valor === 'string' ? valor : '');
  return abiertas.filter(esRegistro).flatMap(una => {
    const { id, tipo, titulo, pregunta, recomendacion, evidencia } = una;
    const { fundamento, ficha, duda, leido } = una;
    if (!id || !SE_CONTESTAN.includes(tipo)) return [];
    const suya = laQueVale(
      decisiones,
      uno => uno.tipo === 'contestar' && String(uno.objeto?.pregunta) === String(id),
    );
    return [
      {
        ...({ id: String(id), clase: 'pregunta', tipo: String(tipo), estado: 'abierta' } as const),
        // La de una versión de antes trae sólo su título.
        titulo: texto(titulo),
        pregunta: texto(pregunta) || texto(titulo),
        ...(texto(recomendacion) && { recomendacion: texto(recomendacion) }),
        ...(texto(evidencia) && { evidencia: texto(evidencia) }),
        ...(texto(fundamento) && { fundamento: texto(fundamento) }),
        ...(esRegistro(ficha) && {
          ficha: { texto: texto(ficha.texto), seccion: ficha.seccion, antes: texto(ficha.antes) },
        }),
        ...(texto(duda) && { duda: texto(duda) }),
        ...(una.se_anota === true && { se_anota: true }),
        ...(texto(leido) && { huella: texto(leido) }),
        ...respondidaDe(suya),
      },
    ];
  });
}

const porCorregir = (papeles: readonly PapelDeCopia[]): CompuDelEquipo['corregir'] =>
  papeles
    .filter(({ estado, nombre }) => estado === 'por_corregir' && nombre)
    .map(({ rubro, nombre, desde, corregir }) => ({
      rubro: String(rubro),
      nombre,
      ...(desde && { desde }),
      corregir: (corregir ?? []).map(({ que = '', ...una }) => ({ que, ...una })),
    }));

function compuDe(una: LoDeUnaCompu, todas: readonly Decision[]): CompuDelEquipo {
  const { de, aMano, hora, papeles, pendientes, preguntas, avisos } = una;
  const decisiones = todas.filter(
    ({ compu, estado }) => compu === de.compu && estado !== 'retirada' && estado !== 'cancelada',
  );
  return {
    ...de,
    ...(hora && { publicado: hora }),
    ...(aMano && { fila: { a_mano: true } }),
    pendientes: pendientes.map(uno => pendienteDe(uno, decisiones)),
    preguntas: preguntasDe(preguntas, decisiones),
    corregir: porCorregir(papeles),
    avisos,
  };
}

/** De la copia que se ve sólo salen sus preguntas: lo demás ya está en las listas de siempre. */
export function esperaDeOtras(
  otras: readonly LoDeUnaCompu[],
  abierta: Pick<LoDeUnaCompu, 'de' | 'hora' | 'preguntas'>,
  ejercicio: string,
  decisiones: readonly Decision[],
): Espera {
  const alFrente = compuDe({ ...abierta, papeles: [], pendientes: [], avisos: 0 }, decisiones);
  const compus = otras.map(una => compuDe(una, decisiones));
  if (alFrente.preguntas?.length) compus.push({ ...alFrente, alFrente: true });
  return { activo: compus.length > 0, ejercicio, compus, aDistancia: true };
}
