// El panel de una copia: las mismas claves que el de una auditoría de esta compu, para las mismas pantallas. Si la
// llevan varias compus, junta sus copias en una sola vista.
import { masNueva } from '../../../agenda/agenda/comun/mas_nueva.ts';
import { puedeDecidir } from '../../../cimientos/nube/comun/decide.ts';
import { quienLaFirmaba } from '../../../cimientos/nube/comun/derechos.ts';
import { comoQueDecide } from '../../../cimientos/nube/comun/en_su_copia.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { comoTrabajo } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Rubro } from '../../../cimientos/panel/comun/avance.ts';
import { enumerarCompus } from '../../../cimientos/texto/comun/enumerar.ts';
import { conMayuscula, conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { papelesDe } from '../../../equipo/comparacion/comun/leer.ts';
import { juntoParaElVisor } from '../../../equipo/comparacion/comun/panel.ts';
import { deOtraDe } from '../../../equipo/entre_compus/comun/quien.ts';
import type { DeOtra, DeQuien } from '../../../equipo/entre_compus/comun/registros.ts';
import { verFirma } from '../../../firma/antes/comun/partes.ts';
import { revisaSuCalidad } from '../../../firma/calidad/comun/palabras.ts';
import { juntas } from '../../../papeles/mejoras/comun/juntas.ts';
import { alDia } from '../../copias/comun/al_dia.ts';
import { deCualesSeSabe } from '../../copias/comun/las_que_cuentan.ts';
import { quienLleva } from '../../copias/comun/nombres.ts';
import type { CopyEntry } from '../../copias/comun/registros.ts';
import { entiendePlatica, entiendeSocio } from '../../copias/comun/version.ts';
import type { Decision } from '../../decisiones/comun/registros.ts';
import { calendarioJunto } from '../comun/calendario.ts';
import { comoSeAplica } from '../comun/donde.ts';
import { esperaDeOtras, type LoDeUnaCompu } from '../comun/otras.ts';
import { papelesJuntos, sinLosQueSalieron, sinSuCopia } from '../comun/papeles.ts';
import type { EntregaDeCopia, PapelDeCopia, RegistroDeCopia, SoloVer } from '../comun/registros.ts';
import { formasDelLegajo, tomaDeLaCopia } from '../comun/registros_leidos.ts';
import { type Copia, type Encabezado, leerCopia, leerEncabezado } from './carpeta.ts';
import { notasJuntas } from './notas.ts';

export interface Como {
  ahora: number;
  /** La nube no contestó la última lista. */
  sinRed?: boolean;
  /** La de hoy viene en camino. */
  viene?: boolean;
  /** Las copias que se pueden leer de esa auditoría y ese año, la más nueva primero. */
  compus?: readonly CopyEntry[];
  /** Las compus de otros equipos con el mismo cliente y el mismo año. */
  aparte?: readonly string[];
  yo?: WhoAmI | null;
  /** Las demás que se juntan en la misma vista. */
  otras?: readonly { carpeta?: string; fila?: CopyEntry }[];
  /** Lo que la persona ya decidió a distancia de esa empresa. */
  decisiones?: readonly Decision[];
  /** Hasta donde se sabe hoy. */
  sigueSiendoSocio?: (id: string) => boolean;
}

interface OtraCopia {
  copia: Copia;
  piezas: unknown;
  carpeta: string;
  fila: CopyEntry;
  quien: string;
  de: DeQuien;
}

const deQuien = ({ compu, persona, compu_nombre }: CopyEntry): DeQuien => ({
  compu,
  persona: persona ?? null,
  nombre_compu: compu_nombre ?? null,
});

async function leerOtras(otras: Como['otras'], ejercicio: string): Promise<OtraCopia[]> {
  const leidas = await Promise.all(
    (otras ?? []).map(async ({ carpeta, fila }) => {
      const encabezado = carpeta && fila ? await leerEncabezado(carpeta) : null;
      if (!carpeta || !fila || !encabezado) return [];
      const copia = await leerCopia(carpeta, { ...encabezado, ejercicio });
      const { piezas } = encabezado;
      return [{ copia, piezas, carpeta, fila, quien: quienLleva(fila), de: deQuien(fila) }];
    }),
  );
  return leidas.flat();
}

/** Los de la copia abierta y, de los demás, los que tienen algún papel a la vista. */
function rubrosJuntos(
  [abierta, ...otras]: readonly Copia[],
  papeles: readonly PapelDeCopia[],
): Rubro[] {
  const rubros = new Map(abierta?.avance?.rubros.map(uno => [String(uno.clave), uno]));
  const conPapeles = new Set(papeles.map(({ rubro }) => String(rubro)));
  for (const uno of otras.flatMap(({ avance }) => avance?.rubros ?? [])) {
    const clave = String(uno.clave);
    if (conPapeles.has(clave) && !rubros.has(clave)) rubros.set(clave, uno);
  }
  return [...rubros.values()];
}

function quienLaAplica(fila: CopyEntry): NonNullable<SoloVer['deTodas']> {
  const [quien, enLinea] = [quienLleva(fila), fila.en_linea === true];
  return { quien, enLinea, enLineaTexto: comoSeAplica(quien, enLinea) };
}

/** Lo que el socio lee de una vez antes de firmar: lo de cada compu, que lo numera por su cuenta, bajo su título. */
function loSostenido(copias: readonly Pick<OtraCopia, 'copia' | 'quien'>[]) {
  const conAlgo = copias.filter(({ copia }) => copia.correcciones.socio.length > 0);
  if (copias.length === 1 || conAlgo.length === 0) return {};
  return {
    socio: conAlgo.flatMap(({ copia }) => copia.correcciones.socio),
    socioMarkdown: conAlgo
      .map(({ copia, quien }) =>
        copia.correcciones.socioMarkdown
          .trim()
          .replace(/^# .*/, titulo => `${titulo}, en ${quien}`),
      )
      .join('\n\n'),
  };
}

const entregasDe = ({ entregas }: Copia, compu: string, carpeta: string): EntregaDeCopia[] =>
  entregas.map(({ id, archivo, rubro, papel, huella, nota, fuentes, legajo, le_cambiaron }) => ({
    id: String(id),
    archivo: String(archivo ?? ''),
    rubro: String(rubro ?? ''),
    papel: String(papel ?? ''),
    huella: String(huella ?? ''),
    compu,
    carpeta: comoTrabajo(carpeta),
    nota: typeof nota === 'string' ? nota : null,
    fuentes: Array.isArray(fuentes) ? fuentes : [],
    leCambiaron: textos(le_cambiaron),
    ...(typeof legajo === 'string' && { legajo }),
  }));

function letrero(
  { hora }: Encabezado,
  quien: string,
  otras: readonly OtraCopia[],
  { ahora, sinRed, viene }: Como,
): string {
  const horas = [hora ?? '', ...otras.map(({ fila }) => fila.hora ?? '')].sort();
  const quienes = enumerarCompus([quien, ...otras.map(una => una.quien)]);
  const va = alDia(horas.at(-1), ahora, { sinRed: sinRed && !viene });
  return `${otras.length > 0 ? 'La llevan' : 'La lleva'} ${quienes} · ${va.startsWith('A') ? conMinuscula(va) : va}`;
}

const loQueEspera = ({ copia, de, fila }: OtraCopia): LoDeUnaCompu => ({
  de,
  aMano: copia.aMano,
  hora: fila.hora ?? null,
  preguntas: copia.preguntas,
  papeles: copia.avance?.papeles ?? [],
  pendientes: copia.pendientes?.abiertas ?? [],
  avisos: copia.correcciones.esperaSocio.filter(({ esperaPrueba }) => !esperaPrueba).length,
});

/** Lo que sólo existe en la compu que la lleva: aquí no corre nada ni hay con quién platicar. */
const NADA_QUE_CORRA = {
  corridas: [],
  preguntas: [],
  entraron: [],
  permisos: [],
  calificarPedidas: [],
  prepMedidas: [],
  prepLegajoMb: null,
  prepGasto: null,
  rutinaGasto: null,
  respuestasGasto: null,
  confirmaEspera: null,
  respuestas: null,
  programados: null,
  ficha: null,
  propuestas: null,
  tablero: null,
  memoria: null,
  memoriaFila: null,
  capacidad: null,
  capacidadBoton: null,
  copiaInicial: null,
  copiaCliente: null,
  fuera: null,
  perdidas: null,
  deAntes: null,
  ejemplo: null,
  lecciones: 0,
  ligas: null,
  legajo: null,
  programa: null,
  programaLibro: null,
  pareceDeOtras: null,
  pedirEquipo: null,
  mientras: null,
  tapados: null,
  ensenado: null,
} satisfies Partial<RegistroDeCopia>;

function porQueNoAplica(
  fila: CopyEntry,
  quien: string,
  otras: readonly OtraCopia[],
  sinRed: boolean,
): string | null {
  if (fila.quitada)
    return `A ${quien} se le quitó el acceso: lo que aquí se ve ya no cambia, y nada se decide desde aquí.`;
  const apagadas = [{ fila, quien }, ...otras].filter(una => una.fila.en_linea === false);
  if (apagadas.length === 0 || sinRed) return null;
  const cuales = conMayuscula(enumerarCompus(apagadas.map(una => una.quien)));
  return apagadas.length === 1
    ? `${cuales} está apagada: lo que pidas o decidas le llega cuando se prenda.`
    : `${cuales} están apagadas: lo que pidas o decidas les llega cuando se prendan.`;
}

/** Null si esa carpeta no es una copia. */
export async function paraElVisor(
  carpeta: string,
  fila: CopyEntry,
  como: Como,
): Promise<RegistroDeCopia | null> {
  const encabezado = await leerEncabezado(carpeta, fila.ejercicio);
  if (!encabezado) return null;
  const { ejercicio, empresa, hora } = encabezado;
  const { yo = null, sinRed = false, decisiones = [] } = como;
  const [copia, otras] = await Promise.all([
    leerCopia(carpeta, encabezado),
    leerOtras(como.otras, ejercicio),
  ]);
  const junta = otras.length > 0;
  const quien = quienLleva(fila.persona || fila.compu_nombre ? fila : encabezado.compu);
  // La que perdió su acceso ya no aplica nada: su copia sólo se lee.
  const papel = fila.quitada ? null : comoQueDecide(yo, fila);
  const deLaOtra = ({ de, quien }: OtraCopia): DeOtra => ({ ...deOtraDe(de), compuDe: quien });

  // De una compu sin acceso queda lo que llevaba aprobado: lo demás lo sigue otra, o ella misma si entró otra vez.
  const siguen = otras.filter(una => !una.fila.quitada);
  const queda = (una: OtraCopia) => (papel: PapelDeCopia) =>
    !una.fila.quitada || Boolean(fila.quitada) || papel.estado === 'revisado';
  // Una compu apagada desde ayer no sabe lo que después se decidió en otra.
  const porNuevas = [{ copia, fila, quien }, ...siguen].sort((a, b) => masNueva(a.fila, b.fila));
  const lasQueEstan = deCualesSeSabe([fila, ...(como.compus ?? [])]);
  const faltan = porNuevas.flatMap(una => sinSuCopia(una.copia.enOtras, lasQueEstan));
  const juntos = papelesJuntos([
    { compu: fila.compu, quien, papeles: copia.avance?.papeles ?? [] },
    ...otras.map(una => ({
      compu: una.fila.compu,
      quien: una.quien,
      papeles: (una.copia.avance?.papeles ?? []).filter(queda(una)),
    })),
    ...faltan,
  ]);
  const papeles = sinLosQueSalieron(juntos, porNuevas[0]!.copia.avance);
  const { mejoras, correcciones, contraEquipo, pendientes, cliente } = copia;
  const { copia: deTodas, fila: laNueva } = porNuevas[0]!;
  // La copia dice a quién se puso, y puede llegar antes de que la nube lo sepa: no por eso dejó de ser socio.
  const puesto = deTodas.firma;
  const seFue =
    laNueva.sin_socio && !(puesto && como.sigueSiendoSocio?.(String(puesto.persona_id)));
  const [firma, firmaba] = seFue ? [null, quienLaFirmaba(puesto)] : [puesto, null];
  const comparados = siguen.flatMap(una => {
    const suyos = papelesDe(una.copia.contraEquipo, ejercicio);
    return suyos.length > 0 ? [{ de: deLaOtra(una), datos: { papeles: [...suyos] } }] : [];
  });
  const tomas = [{ copia, quien }, ...siguen].flatMap(una =>
    (tomaDeLaCopia(una.copia.toma) ?? []).map(toma => (junta ? { ...toma, en: una.quien } : toma)),
  );
  const deLaFirma = verFirma(
    calendarioJunto(
      porNuevas.map(una => una.copia.calendario),
      faltan.length === 0 && !papeles.some(({ de_otra }) => de_otra),
    ),
    true,
  );
  const version = fila.version_app ?? encabezado.app;
  const enLinea = fila.en_linea === true;

  const indice = [
    ...entregasDe(copia, fila.compu, carpeta),
    ...otras.flatMap(una => entregasDe(una.copia, una.fila.compu, una.carpeta)),
  ];
  const soloVer: SoloVer = {
    empresa: fila.empresa,
    compu: fila.compu,
    carpeta,
    quien,
    enLinea,
    sinRed,
    ...(como.viene && { viene: true as const }),
    junta,
    texto: letrero(encabezado, quien, siguen, como),
    ...(copia.librosQueFaltan && { librosQueFaltan: copia.librosQueFaltan }),
    ...(copia.aMano && { aMano: true as const }),
    notas: await notasJuntas(
      { compu: fila.compu, carpeta, piezas: encabezado.piezas },
      otras.map(una => ({ ...una, compu: una.fila.compu })),
      indice,
      papeles,
      laNueva.compu,
    ),
    indice,
    compus: (como.compus ?? []).map(una => ({
      compu: una.compu,
      quien: quienLleva(una),
      enLinea: una.en_linea === true,
      actual: una.compu === fila.compu,
      ...(una.quitada && { quitada: true as const }),
    })),
    ...(como.aparte?.length && { aparte: como.aparte }),
    // Quien revisa su calidad no contesta por su equipo: sólo le toca su revisión.
    decide: papel !== null && !revisaSuCalidad(deLaFirma.calidad ?? null, yo?.personaId),
    papel,
    platica: entiendePlatica(version),
    platicaNota: `“Platicarlo” llega cuando ${quien} se ponga al día: su compu tiene una versión de Varemo de antes.`,
    socio: entiendeSocio(version),
    socioNota: `Se podrá desde aquí cuando ${quien} se ponga al día: su compu tiene una versión de Varemo de antes.`,
    enLineaTexto: comoSeAplica(quien, enLinea),
    ...(laNueva !== fila && { deTodas: quienLaAplica(laNueva) }),
    apagada: porQueNoAplica(fila, quien, siguen, sinRed),
    ...(fila.quitada && { quitada: true as const }),
    ...(firmaba && { firmaba }),
  };
  const derecho = puedeDecidir(yo, firma, firmaba);
  // Lo que pregunta su asistente no sale en otra parte, aunque la lleve una sola compu.
  const espera = esperaDeOtras(
    siguen.map(loQueEspera),
    { de: deQuien(fila), hora, preguntas: copia.preguntas },
    ejercicio,
    decisiones,
  );
  return {
    ...NADA_QUE_CORRA,
    trabajo: comoTrabajo(carpeta),
    sinLeer: [],
    falla: null,
    empresa,
    ejercicio,
    soloVer,
    avance: copia.avance && {
      ...(deTodas.avance ?? copia.avance),
      papeles,
      rubros: rubrosJuntos([copia, ...otras.map(una => una.copia)], papeles),
    },
    pendientes: pendientes && {
      ...pendientes,
      vara: deTodas.pendientes?.vara ?? null,
      recomendada: deTodas.pendientes?.recomendada ?? null,
    },
    cliente,
    visitas: deTodas.visitas,
    fechas: deTodas.fechas,
    pedidoAlCliente: deTodas.pedidoAlCliente,
    ...deLaFirma,
    correcciones: {
      ...correcciones,
      ...loSostenido(porNuevas),
      firma,
      yo: papel ? yo : null,
      esEncargado: false,
      decide: papel === 'socio' ? derecho : { puede: false, caso: 'sin_papel', nota: '' },
    },
    equipo:
      junta || espera.activo
        ? { activo: false, papeles: {}, mios: [], solo: null, programa: null, espera }
        : null,
    contraEquipo: juntoParaElVisor(contraEquipo, ejercicio, comparados, { aqui: quien }),
    mejoras: juntas(
      mejoras,
      siguen.map(una => ({ de: deLaOtra(una), lista: una.copia.mejoras })),
      { aqui: quien },
    ),
    aDistancia: [],
    formas: Object.assign(
      {},
      ...[...otras, { copia }].map(una => formasDelLegajo(una.copia.legajo, ejercicio)),
    ),
    toma: tomas.length > 0 ? tomas : null,
  };
}
