// Lo que espera en las otras compus, como lo ve la persona de ésta: qué le toca y qué puede contestar.
import { cualquieraDe, enumerar, enumerarCompus } from '../../../cimientos/texto/comun/enumerar.ts';
import { botonesDe } from './contestar.ts';
import { type EnQueVa, estadoDe } from './estado.ts';
import { compuDe, deOtraDe, lista } from './quien.ts';
import type {
  CompuDelEquipo,
  DeFondo,
  DeOtra,
  DeQuien,
  Espera,
  PendienteDeOtra,
  PorCorregir,
  PreguntaDeOtra,
} from './registros.ts';

export interface Como {
  /** En esta auditoría es auxiliar: lo del encargado no le toca. */
  auxiliar?: boolean;
  /** Decide como socio: también lo que le toca a un socio. */
  socio?: boolean;
  /** Es quien la firma: sólo a esa persona le espera lo que se insistió contra un aviso. */
  firma?: boolean;
  /** Un socio mira la copia: lo que contesta el encargado no lo espera a él. */
  copiaDeSocio?: boolean;
  soloLee?: boolean;
  /** Con el legajo cerrado, su compu ya no toma lo que se decida: sólo lo que pregunta su asistente. */
  cerrada?: boolean;
  /** Quien firma no aceptó el encargo: lo de ese rubro no espera a nadie. */
  noCorre?: (uno: { rubro?: string }) => boolean;
  /** Si acaba de contestar lo que tiene esa llave: se queda en su lugar, y ahí lee que ya va. */
  recien?: (llave: string) => boolean;
}

export type PendienteEnPantalla = Omit<PendienteDeOtra, 'fundamento'> & {
  estado: 'abierta';
  fundamento: { cita?: string; por_que?: string; verificado?: boolean };
  detenidos: string[];
  avisoAbierto: boolean;
  esperaSocio: boolean;
  esperaPrueba: boolean;
  insistio: null;
  sinPapel: false;
  deOtra: DeOtra;
  estadoEquipo: EnQueVa | null;
  puedo: { asi: boolean; escribir: boolean };
  meEspera: boolean;
  recien: boolean;
  socioDecide: boolean;
  dondeSeDecide: string | null;
  /** Con el legajo cerrado: así se quedó, y ya no detiene, se corrige ni espera a nadie. */
  seQuedo: boolean;
  llave: string;
};

export type PreguntaEnPantalla = PreguntaDeOtra & {
  /** Sólo la puede contestar quien está en su compu. */
  soloAhi: boolean;
  deOtra: DeOtra;
  estadoEquipo: EnQueVa | null;
  puedo: boolean;
  paraMi: boolean;
  meEspera: boolean;
  recien: boolean;
  botones: ReturnType<typeof botonesDe>;
  llave: string;
};

export type CorregirEnPantalla = PorCorregir & {
  deOtra: DeOtra;
  seQuedo: boolean;
  espera: string[];
  /** Los que se insistieron y alguien todavía tiene que decidir. */
  porDecidir: string[];
  faltan: string[];
};

export interface CompuEnPantalla extends DeOtra {
  publicado: string | null;
  pendientes: PendienteEnPantalla[];
  preguntas: PreguntaEnPantalla[];
  corregir: CorregirEnPantalla[];
  avisos: number;
  noViajo: string | null;
  cuenta: { pendientes: number; preguntas: number; corregir: number; meEsperan: number };
}

export interface LoDeLasOtras {
  activo: boolean;
  compus: CompuEnPantalla[];
  meEsperan: number;
  mePasaron: number;
  total: number;
  llaves: string[];
}

/** Lo de fondo que puede no caber entero en el viaje. */
const DE_FONDO: Readonly<Record<string, string>> = {
  contra_equipo: 'Contra el equipo',
  mejoras: 'Lo que mejoró el equipo',
  pedir_equipo: 'Lo que se le pide al equipo',
  correcciones: 'Lo que chocó con un aviso',
  semaforo: 'Lo fuerte de la evidencia',
  tablero: 'Cómo trabaja cada papel',
  programa: 'Programa de trabajo',
  tiempo: 'Lo aprobado en muy poco tiempo',
};

export function noViajo(fondo: DeFondo | null | undefined): string | null {
  const partes = lista(fondo?.no_viajo).flatMap(({ que, van, de }) => {
    const nombre = DE_FONDO[que];
    if (!nombre) return [];
    const cuanto =
      van === 1 ? `llegó lo más nuevo de ${de}` : `llegaron los ${van} más nuevos de ${de}`;
    return [`“${nombre}”${van ? ` (${cuanto})` : ''}`];
  });
  if (partes.length === 0) return null;
  const llego = partes.length === 1 ? 'no llegó completo' : 'no llegaron completos';
  return `De su compu ${llego} ${enumerar(partes)}: es demasiado para viajar. Todo se ve en su compu.`;
}

export function dondeSeDecide(de: DeQuien, tambien: readonly DeQuien[] | undefined): string {
  const compus = [de, ...lista(tambien)].map(compuDe);
  if (compus.length === 1)
    return `Se decide en ${compus[0]}: es un archivo de su copia de la carpeta.`;
  return `Se decide en ${enumerarCompus(compus, cualquieraDe)}: cada una tiene el archivo en su copia de la carpeta, y lo que se decida en una se confirma en las demás.`;
}

const RANGO: Readonly<Record<string, number>> = { global: 0, ejecucion: 1 };
const rango = ({ materialidad = '', prioritario }: PendienteDeOtra) =>
  RANGO[materialidad] ?? (prioritario ? 2 : 3);
const numero = ({ id }: { id: string }) => Number(/^\D(\d+)/.exec(id)?.[1] ?? 0);
const primero = (si: boolean) => (si ? 0 : 1);

/** Ya se contestó, o va en camino: no se vuelve a pedir. */
const YA: readonly string[] = ['por_aplicar', 'aplicada'];

/** Al socio que mira la copia sólo lo esperan los que ya traen qué hacer, y los que decide quien firma, si es él. */
const leEspera = (p: PendienteDeOtra, { copiaDeSocio, firma }: Como): boolean =>
  !copiaDeSocio ||
  (p.resuelve !== 'encargado' &&
    (Boolean(p.recomendacion?.trim()) || (p.para === 'socio' && firma === true)));

function pendienteDe(p: PendienteDeOtra, deOtra: DeOtra, como: Como): PendienteEnPantalla {
  const llave = `${deOtra.compu}:pendiente:${p.id}`;
  const estadoEquipo = estadoDe(p, deOtra);
  const sigue = !p.contestada && ![...YA, 'platica'].includes(estadoEquipo?.clave ?? '');
  const sePuede = !como.soloLee && !como.cerrada;
  const mio =
    !como.auxiliar &&
    sePuede &&
    (p.para === 'encargado' || como.socio === true) &&
    !p.solo_ahi &&
    !p.espera_socio &&
    !p.espera_prueba;
  const meEspera = mio && sigue && leEspera(p, como) && !como.noCorre?.(p);
  return {
    ...p,
    estado: 'abierta',
    fundamento: p.fundamento ?? { cita: '', por_que: '', verificado: false },
    detenidos: [...lista(p.detiene)],
    avisoAbierto: Boolean(p.aviso_abierto),
    esperaSocio: Boolean(p.espera_socio),
    esperaPrueba: Boolean(p.espera_prueba),
    insistio: null,
    sinPapel: false,
    deOtra,
    estadoEquipo,
    puedo: {
      asi: mio && sigue && Boolean(p.recomendacion?.trim()),
      escribir: !p.solo_ahi && sePuede,
    },
    meEspera,
    recien: !meEspera && como.recien?.(llave) === true,
    socioDecide: como.socio === true,
    dondeSeDecide: p.solo_ahi ? dondeSeDecide(deOtra, p.tambien_en) : null,
    seQuedo: como.cerrada === true,
    llave,
  };
}

function preguntaDe(
  q: PreguntaDeOtra,
  deOtra: DeOtra,
  como: Como & { soloAhi: boolean },
): PreguntaEnPantalla {
  const llave = `${deOtra.compu}:pregunta:${q.id}`;
  const estadoEquipo = estadoDe(q, deOtra);
  const paraMi = Boolean(q.para_mi);
  const puedo =
    (paraMi || !como.auxiliar) &&
    !como.soloLee &&
    !como.soloAhi &&
    !q.contestada &&
    !YA.includes(estadoEquipo?.clave ?? '');
  const meEspera = puedo && (paraMi || !q.pasada);
  return {
    ...q,
    deOtra,
    soloAhi: como.soloAhi,
    estadoEquipo,
    puedo,
    paraMi,
    meEspera,
    recien: !meEspera && como.recien?.(llave) === true,
    botones: puedo ? botonesDe(q) : [],
    llave,
  };
}

function compuEnPantalla(c: CompuDelEquipo, como: Como & { soloAhi: boolean }): CompuEnPantalla {
  const deOtra = deOtraDe(c);
  const pendientes = lista(c.pendientes)
    .map(p => pendienteDe(p, deOtra, como))
    .sort(
      (a, b) =>
        primero(a.meEspera || a.recien) - primero(b.meEspera || b.recien) ||
        primero(a.detenidos.length + lista(a.corrige).length > 0) -
          primero(b.detenidos.length + lista(b.corrige).length > 0) ||
        rango(a) - rango(b) ||
        numero(a) - numero(b),
    );
  const preguntas = lista(c.preguntas)
    .map(q => preguntaDe(q, deOtra, como))
    .sort(
      (a, b) =>
        primero(a.paraMi) - primero(b.paraMi) ||
        primero(a.meEspera || a.recien) - primero(b.meEspera || b.recien) ||
        numero(a) - numero(b),
    );
  const esperan = new Set(pendientes.filter(p => p.meEspera).map(({ id }) => id));
  const sinDecidir = pendientes.filter(p => p.esperaSocio || p.esperaPrueba).map(({ id }) => id);
  const corregir = lista(c.corregir).map(uno => {
    const ids = lista(uno.corregir).flatMap(una => lista(una.pendientes));
    const espera = [...new Set(ids.map(id => id.toUpperCase()))];
    const faltan = espera.filter(id => esperan.has(id));
    const porDecidir = espera.filter(id => sinDecidir.includes(id));
    return { ...uno, deOtra, espera, porDecidir, faltan, seQuedo: como.cerrada === true };
  });
  const avisos = como.firma && !como.cerrada ? (c.avisos ?? 0) : 0;
  const suyas = [...preguntas, ...pendientes].filter(uno => uno.meEspera);
  return {
    ...deOtra,
    publicado: c.publicado ?? null,
    pendientes,
    preguntas,
    corregir,
    avisos,
    noViajo: noViajo(c.fondo),
    cuenta: {
      pendientes: pendientes.length,
      preguntas: preguntas.length,
      corregir: corregir.length,
      meEsperan: suyas.length + avisos,
    },
  };
}

const NADA: LoDeLasOtras = {
  activo: false,
  compus: [],
  meEsperan: 0,
  mePasaron: 0,
  total: 0,
  llaves: [],
};

export function paraLaPantalla(espera: Espera | null | undefined, como: Como = {}): LoDeLasOtras {
  if (!espera?.activo || !Array.isArray(espera.compus)) return NADA;
  const soloAhi = espera.ya_no_viaja === true;
  const suyo = { ...como, soloAhi, cerrada: como.cerrada || soloAhi };
  const todas = espera.compus.map(c => compuEnPantalla(c, suyo));
  const esperan = todas.flatMap(({ preguntas, pendientes }) =>
    [...preguntas, ...pendientes].filter(uno => uno.meEspera),
  );
  const mePasaron = todas.flatMap(c => c.preguntas).filter(q => q.meEspera && q.paraMi).length;
  const compus = todas.filter(
    ({ cuenta, avisos, noViajo }) =>
      cuenta.pendientes + cuenta.preguntas + cuenta.corregir + avisos > 0 || noViajo !== null,
  );
  const suma = (de: (c: CompuEnPantalla) => number) => compus.reduce((n, c) => n + de(c), 0);
  return {
    activo: true,
    compus,
    meEsperan: esperan.length - mePasaron + suma(c => c.avisos),
    mePasaron,
    total: suma(
      ({ cuenta, avisos }) => cuenta.pendientes + cuenta.preguntas + cuenta.corregir + avisos,
    ),
    llaves: esperan.map(({ llave }) => llave),
  };
}
