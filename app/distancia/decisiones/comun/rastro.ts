// Lo que se decidió a distancia en una auditoría de esta compu: quién, qué, cuándo y cómo quedó.
import { queDecide, VALE_LA_NUEVA } from './lista.ts';
import { cuandoFue, porQueCambio, porQueNoSeAplico, yaResuelto } from './palabras.ts';
import type { DelRastro, RemoteDecisionType, RemoteTrailRow, Tono } from './registros.ts';

const TREINTA_DIAS = 30 * 86_400_000;
const A_DISTANCIA = 'a distancia';

type Objeto = Readonly<Record<string, unknown>>;
const texto = (valor: unknown): string => (typeof valor === 'string' ? valor : '');
const papelDe = ({ papel }: Objeto) => `“${texto(papel)}”`;

/** El verbo de cada clase y, después de él, de qué se trata. */
const VERBOS: Partial<Record<RemoteDecisionType, string | ((de: Objeto) => string)>> = {
  platica_pendiente: 'le escribió al asistente sobre',
  aprobar: 'aprobó',
  volver_a_pedir: 'volvió a pedir',
  contestar: 'contestó',
  asi_pendiente: 'le dio “Así” a',
  asi_periodo: 'le dio “Así” al periodo de la auditoría',
  asi_materialidad: 'le dio “Así” a la materialidad',
  autorizar: 'autorizó',
  no_autorizar: 'no autorizó',
  pedir: 'le pidió al cliente la prueba de',
  calidad_terminar: 'terminó la revisión de calidad',
  aprobar_planeacion: 'aprobó la planeación',
  calidad_revisar: 'revisó un punto de la revisión de calidad',
  calidad_equipo: 'confirmó el equipo y su tiempo',
  pedir_papel: 'pidió',
  cambio_papel: 'pidió un cambio en',
  calidad_decidir: ({ lleva }) =>
    `decidió que ${lleva === 'si' ? '' : 'no '}lleva revisión de calidad`,
};

const SALIDAS: Readonly<Record<string, string>> = {
  sustantivo: 'se puede auditar, con un enfoque sólo sustantivo',
  salvedad: 'se acepta, con la salvedad prevista',
  no_aceptar: 'no se acepta el encargo',
};

const PEDIDOS: Readonly<Record<string, string>> = {
  hacer: 'que se haga',
  calificar: 'que se califique',
  corregir: 'que se corrija',
  instruir: 'que se instruya',
  llego: 'que se revise si ya llegó lo que le falta a',
};

/** Las que acabarían raro con su «a distancia» al final. */
const FRASES: Partial<Record<RemoteDecisionType, (de: Objeto, quien?: string | null) => string>> = {
  socio_firma: ({ nombre }, quien) =>
    quien && texto(nombre) === quien
      ? 'decidió a distancia firmarla'
      : `decidió a distancia que la firme ${texto(nombre) || 'otro socio'}`,
  marcha_concluir: ({ como }) =>
    como === 'asi'
      ? 'concluyó a distancia la empresa en funcionamiento, como su papel'
      : 'se apartó a distancia de lo que concluyó el papel de la empresa en funcionamiento',
  incorrecciones_concluir: () => 'concluyó a distancia de las incorrecciones sin corregir',
  auditable: ({ salida }) =>
    `decidió a distancia que ${SALIDAS[texto(salida)] ?? 'se puede auditar'}`,
  pedir_al_asistente(de) {
    const que = texto(de.que);
    if (que === 'aclarar') return `aclaró a distancia lo que le falta a ${papelDe(de)}`;
    return PEDIDOS[que]
      ? `pidió a distancia ${PEDIDOS[que]} ${papelDe(de)}`
      : `le pidió a distancia algo a su asistente sobre ${papelDe(de)}`;
  },
};

const deQue = (objeto: Objeto): string =>
  objeto.papel
    ? papelDe(objeto)
    : texto(objeto.pendiente) || texto(objeto.pregunta) || texto(objeto.correccion);

function queHizo({ tipo, objeto = {}, quien }: DelRastro): string {
  const frase = FRASES[tipo]?.(objeto, quien?.nombre);
  if (frase) return frase;
  const verbo = VERBOS[tipo];
  if (!verbo) return `decidió ${A_DISTANCIA}`;
  const dicho = typeof verbo === 'string' ? verbo : verbo(objeto);
  return [dicho, deQue(objeto), A_DISTANCIA].filter(Boolean).join(' ');
}

const A_LA_FILA: readonly RemoteDecisionType[] = [
  'pedir_papel',
  'volver_a_pedir',
  'pedir_al_asistente',
];

const SE_ESCRIBEN: readonly RemoteDecisionType[] = ['platica_pendiente', 'cambio_papel'];

function comoQuedo(una: DelRastro): [tono: Tono, chip: string] {
  const { clase, resultado, tipo } = una;
  if (resultado === 'aplicada') {
    if (SE_ESCRIBEN.includes(tipo)) return ['ok', 'Le llegó'];
    return ['ok', A_LA_FILA.includes(tipo) ? 'A la fila' : 'Aplicada'];
  }
  if (yaResuelto(una)) return ['', 'Ya estaba resuelto'];
  return ['rojo', clase === 'cambio' ? 'No se aplicó: cambió' : 'No se aplicó'];
}

/** Lo que pregunta o concluye quien revisa su calidad le toca al equipo; lo contestado, también. */
function loQueEscribio({ razon, texto: suyo, tipo, titulo }: DelRastro): string | null {
  if (razon) return `Su razón: “${razon}”`;
  if (tipo === 'calidad_terminar' && suyo) return `Su conclusión: “${suyo}”`;
  if (tipo === 'contestar') return suyo || null;
  if (tipo !== 'calidad_revisar') return null;
  const punto = texto(titulo).replace(/^Revisado(?:: |$)/, '');
  return [punto && `${punto}.`, suyo && `Su nota: “${suyo}”`].filter(Boolean).join(' ') || null;
}

function detalleDe(una: DelRastro): string | null {
  const { clase, por_que, resultado } = una;
  if (resultado === 'aplicada') return loQueEscribio(una);
  const porque = por_que ?? '';
  return (clase === 'cambio' ? porQueCambio(porque) : porQueNoSeAplico(porque)) || null;
}

/** La hora que cuenta para los 30 días: cuándo se aplicó; si no, cuándo se decidió o llegó. */
const suHora = ({ aplicada, fecha, recibida }: DelRastro): number =>
  [aplicada, fecha, recibida].map(una => Date.parse(una ?? '')).find(una => !Number.isNaN(una)) ??
  Number.NaN;

/** Lo que uno le escribe al asistente no toma el lugar de lo que decidió otro, ni al revés. */
const esLoMismo = (una: DelRastro, otra: DelRastro): boolean =>
  deQueEs(una) === deQueEs(otra) &&
  (una.quien?.nombre === otra.quien?.nombre ||
    ![una, otra].some(({ tipo }) => SE_ESCRIBEN.includes(tipo)));

const deQueEs = ({ tipo, objeto = {}, ejercicio }: DelRastro): string =>
  JSON.stringify([queDecide({ tipo, objeto }), ejercicio ?? '']);

/** Si lo que no se aplicó se decidió otra vez, y eso sí quedó: aquí ya no hay nada que ver. */
function seVolvioADecidir(rastro: readonly DelRastro[]): (una: DelRastro) => boolean {
  const quedaron = rastro.filter(({ resultado }) => resultado === 'aplicada');
  return una =>
    una.resultado !== 'aplicada' &&
    quedaron.some(otra => (una.fecha ?? '') < (otra.fecha ?? '') && esLoMismo(una, otra));
}

export function rastroParaElVisor(rastro: readonly DelRastro[], ahora: number): RemoteTrailRow[] {
  const deNuevo = seVolvioADecidir(rastro);
  return rastro
    .filter(una => suHora(una) > ahora - TREINTA_DIAS)
    .sort(({ fecha: a }, { fecha: b }) => ((a ?? '') < (b ?? '') ? 1 : a === b ? 0 : -1))
    .map(una => {
      const otraVez = deNuevo(una);
      const [tono, chip] = otraVez ? (['', 'Se volvió a decidir'] as const) : comoQuedo(una);
      return {
        id: una.id,
        texto: `${una.quien?.nombre || 'El socio'} ${queHizo(una)}`,
        cuando: cuandoFue(una.aplicada || una.fecha, ahora),
        tono,
        chip,
        detalle: otraVez ? VALE_LA_NUEVA : detalleDe(una),
        papel: una.quien?.papel === 'encargado' ? 'encargado' : 'socio',
      };
    });
}

const FIN =
  ', sobre la copia para revisar. Lo que se aplica queda como si aquí se hubiera decidido: con su nombre, la hora y “a distancia”.';

/** De quién son, para el título de su sección. */
export function deQuienDecidio(filas: readonly Pick<RemoteTrailRow, 'papel'>[]): {
  titulo: string;
  nota: string;
} {
  const encargado = filas.some(({ papel }) => papel === 'encargado');
  const socio = !encargado || filas.some(({ papel }) => papel === 'socio');
  if (socio && encargado)
    return {
      titulo: 'Del socio y del encargado, a distancia',
      nota: `Lo que decidieron el socio y el encargado desde su compu o su celular${FIN}`,
    };
  const quien = encargado ? 'el encargado' : 'el socio';
  return {
    titulo: encargado ? 'Del encargado, a distancia' : 'Del socio, a distancia',
    nota: `Lo que ${quien} decidió desde su compu o su celular${FIN}`,
  };
}
