// El alta de una auditoría: el programa de altas del plugin tiene las reglas y es el único que la escribe;
// aquí se agrega lo que sólo la aplicación sabe. Guardada, queda en la lista: la abre la página, si la persona la espera.

import type { Escritorio } from '../../../../escritorio/tipos.ts';
import { NoContesta, puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { plano } from '../../../cimientos/nube/comun/nombres.ts';
import {
  type AltaCheck,
  type AltaForm,
  AUDITO,
  type AvisoDeLigas,
  type CampoCarpeta,
  type DatosDelAlta,
  type DuenoDeCarpeta,
  type EquipoLleva,
  type FirmAuditRow,
  ROLES,
  type TeamNoteCheck,
  type UnionDelAlta,
} from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { mismaRuta } from '../../../cimientos/nucleo/comun/nombres.ts';
import type {
  AuditListEntry,
  ListaDeAuditorias,
} from '../../../cimientos/nucleo/comun/registros.ts';
import { type Anotar, aparte } from '../../../cimientos/nucleo/principal/aparte.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import { aLoMas } from '../../../cimientos/nucleo/principal/plazo.ts';
import type { DeQuien } from '../../../cimientos/onedrive/principal/registro.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { partesDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { esLaEscrita } from '../comun/formulario.ts';
import { auditorias as tabla } from '../comun/puente.ts';
import { deLaCompu, parecidasDe } from './conocidas.ts';
import { crearEnOneDrive } from './en_onedrive.ts';
import { sinEsperar } from './sin_esperar.ts';

export interface PiezasDelAlta {
  foto: boolean;
  estado: Estado;
  escritorio: Pick<Escritorio, 'elegirCarpeta'>;
  programa: CorrerPrograma;
  carpetaAlcanzable: <T>(ruta: T) => T;
  anotar: Anotar;
  auditorias: () => Promise<ListaDeAuditorias>;
  agregarAuditoria: (trabajo: string) => void;
  /** Pone al día lo que ningún asistente de otra auditoría abre. */
  ponerAlDia: () => Promise<void>;
  /** Cuántas personas tiene el despacho; null si no se sabe. */
  personas?: () => Promise<number | null>;
  /** De quién es cada carpeta que sincroniza OneDrive. */
  deQuienSon?: (carpetas: readonly string[]) => Promise<Record<string, DeQuien>>;
  /** Las auditorías que llevan las compus del despacho. */
  delDespacho?: () => Promise<readonly FirmAuditRow[]>;
  /** Lo que a los papeles les va a faltar con esa carpeta de equipo. */
  ligas?: (equipo: string) => Promise<AvisoDeLigas | null>;
  /** Lo que esa carpeta de equipo ya trae de otra compu. */
  loQueLleva?: (equipo: string) => Promise<EquipoLleva[]>;
  buscarNota?: (union: UnionDelAlta, equipo: string) => Promise<TeamNoteCheck>;
  /** Ya quedó guardada y todavía no está en la lista: lo que debe estar anotado antes. */
  alGuardar?: (trabajo: string, datos: DatosDelAlta) => unknown;
  /** A una auditoría que ya estaba se le abrió ese año. */
  alAbrirOtroAno?: (trabajo: string, ejercicio: string) => unknown;
  /** Ya está en la lista: lo que sigue por su cuenta. */
  alAgregar?: (trabajo: string) => unknown;
}

/** Lo más que una revisión espera a una carpeta. */
const PACIENCIA = 800;
/** Los programas del alta contestan en un instante; uno detenido por un disco se termina. */
const LIMITE = 10_000;
/** Lo que vale lo leído de una carpeta de equipo. */
const MEDIO_MINUTO = 30_000;
const CARPETAS: readonly CampoCarpeta[] = [...ROLES, 'trabajo'];
const OPCIONES = ['empresa', 'identidad', 'ejercicio', ...ROLES, 'trabajo'] as const;
const CALLADA = 'Esa carpeta no contesta por ahora. Revisa tu red, o elige otra.';
const FUENTE = 'Lo dijo quien la dio de alta, en la pantalla del alta';
const NO_SABE: DuenoDeCarpeta = { sabe: false, total: 0 };

/** Lo que se escribió, como opciones completas del programa. */
const argumentos = (alta: AltaForm): string[] => [
  ...OPCIONES.flatMap(campo => (alta[campo] ? [`--${campo}`, String(alta[campo])] : [])),
  ...(alta.confirmadas ?? []).flatMap(carpeta => ['--confirmada', carpeta]),
];

/** Una compu muy ocupada no alcanzó a revisar nada: se le vuelve a preguntar. */
const sinContestar = ({ empresa, ejercicio, cliente, equipo, legajo }: AltaForm): AltaCheck => ({
  datos: { empresa, ejercicio, cliente, equipo, legajo, trabajo: null },
  errores: {},
  avisos: {},
  faltan: [],
  listo: false,
  sin_permiso: [],
  porLlegar: true,
});

/** Quién auditó el año anterior, como lo anota el programa de saldos; null si no hay nada que anotar. */
function argumentosDelAnterior(
  alta: AltaForm,
  { datos, anterior_aqui }: AltaCheck,
): string[] | null {
  if (!alta.anterior || !AUDITO.includes(alta.anterior) || alta.union || anterior_aqui) return null;
  const quien = (alta.quien ?? '').replace(/\s+/g, ' ').trim().slice(0, 120);
  return [
    'anterior',
    '--audito',
    alta.anterior,
    '--fuente',
    FUENTE,
    '--quien',
    quien || 'Quien la dio de alta',
    ...(datos.ejercicio ? ['--ejercicio', datos.ejercicio] : []),
  ];
}

const contesta = (ruta: string): Promise<boolean> =>
  puerta.datos(ruta).then(
    () => true,
    error => !(error instanceof NoContesta),
  );

export function crearAlta(piezas: PiezasDelAlta) {
  const { foto, estado, escritorio, programa, anotar } = piezas;
  const decir = (paso: string) => avisar(estado, tabla.alPasoAlta, paso);
  const enOneDrive = crearEnOneDrive(piezas);
  const delDespacho = sinEsperar(async () => (await piezas.delDespacho?.()) ?? []);
  const deEquipos = new Map<
    string,
    () => Promise<{ dato: EquipoLleva[] | null; llega: boolean }>
  >();

  async function loQueLleva(equipo: string): Promise<Partial<AltaCheck>> {
    if (!piezas.loQueLleva) return {};
    const leer =
      deEquipos.get(equipo) ?? sinEsperar(() => piezas.loQueLleva!(equipo), MEDIO_MINUTO);
    deEquipos.set(equipo, leer);
    const [{ dato, llega }, lista] = await Promise.all([leer(), siLlega(piezas.auditorias())]);
    if (llega) return { porLlegar: true };
    // A la que ya está en esta compu no hay que unirse: se le está agregando otro año.
    const propias = deLaCompu(lista?.auditorias ?? []);
    const yaEsta = ({ empresa, identidad, ejercicio }: EquipoLleva) =>
      propias.some(
        una => una.ejercicio === ejercicio && plano(una.identidad) === plano(identidad || empresa),
      );
    return { equipo_lleva: (dato ?? []).filter(una => !yaEsta(una)) };
  }

  /** Corre el programa de altas sin las carpetas que no contestan: lo detendrían. */
  async function correr(
    accion: 'revisar' | 'guardar',
    alta: AltaForm,
    sinCarpetas = false,
  ): Promise<AltaCheck | null> {
    const escogidas = CARPETAS.filter(campo => alta[campo]);
    // Para revisar no se espera a una lenta: se vuelve a preguntar por ella. Para guardar, sí.
    const paciencia = accion === 'guardar' ? LIMITE : PACIENCIA;
    const contestan = await Promise.all(
      escogidas.map(campo => (sinCarpetas ? false : aLoMas(paciencia, contesta(alta[campo]!)))),
    );
    const calladas = escogidas.filter((_, i) => contestan[i] === false);
    const sinLeer = escogidas.filter((_, i) => !contestan[i]);
    const con = <T>(campos: CampoCarpeta[], valor: (campo: CampoCarpeta) => T) =>
      Object.fromEntries(campos.map(campo => [campo, valor(campo)]));
    const args = argumentos({ ...alta, ...con(sinLeer, () => null) });
    const limite = accion === 'guardar' ? 6 * LIMITE : LIMITE;
    const desde = Date.now();
    const { salida } = await programa(
      'alta.py',
      [sinLeer.length > 0 ? 'revisar' : accion, '--json', ...args],
      { limite },
    );
    const leida = ultimoJson(salida);
    if (!esRegistro(leida)) {
      if (Date.now() - desde < limite) return null;
      // Una contestó a la puerta y al programa ya no: se revisa lo demás.
      if (sinLeer.length < escogidas.length) return correr('revisar', alta, true);
      return sinContestar(alta);
    }
    const revision = leida as unknown as AltaCheck;
    // En Windows el programa la nombra como allá adentro: lo que sigue la busca como sale en la lista.
    revision.datos.trabajo = piezas.carpetaAlcanzable(revision.datos.trabajo);
    if (sinLeer.length === 0) return revision;
    return {
      ...revision,
      datos: { ...revision.datos, ...con(sinLeer, campo => alta[campo]) },
      errores: { ...revision.errores, ...con(calladas, () => CALLADA) },
      faltan: revision.faltan.filter(campo => !(sinLeer as string[]).includes(campo)),
      listo: false,
      ...(calladas.length > 0 && { calladas }),
      ...(sinLeer.length > calladas.length && { porLlegar: true }),
    };
  }

  /** Lo que se agrega nunca detiene la revisión: si no llega, se sigue sin ello. */
  const siLlega = <T>(que: Promise<T> | undefined): Promise<T | undefined> =>
    Promise.resolve(que).catch(() => undefined);

  /** Null es que las del despacho todavía vienen en camino. */
  async function parecidas(alta: AltaForm, revision: AltaCheck) {
    const [{ dato, llega }, { auditorias }] = await Promise.all([
      delDespacho(),
      piezas.auditorias(),
    ]);
    return llega ? null : parecidasDe(alta, revision, dato ?? [], deLaCompu(auditorias));
  }

  /** De la empresa a la que se une, esta compu puede llevar ya otro año: todos van en su misma carpeta. */
  async function conLosDemasAnos(alta: AltaForm): Promise<AltaForm> {
    if (!alta.union || alta.trabajo) return alta;
    const cual = plano(alta.union.identidad || alta.union.nombre);
    const propias = deLaCompu((await siLlega(piezas.auditorias()))?.auditorias ?? []);
    const suya = propias.find(una => plano(una.identidad) === cual);
    return suya ? { ...alta, trabajo: suya.trabajo } : alta;
  }

  /**
   * La que trae la carpeta de su equipo es la misma, aunque ya le hayan cambiado el nombre. Falla si no se pudo saber: quedaría
   * como otra, y su equipo no la vería.
   */
  async function conLaDelEquipo(alta: AltaForm): Promise<AltaForm> {
    if (alta.union || alta.identidad || !alta.equipo) return alta;
    const suyas = await piezas.loQueLleva?.(alta.equipo);
    const { identidad } = suyas?.find(una => esLaEscrita(una, alta)) ?? {};
    return identidad && plano(identidad) !== plano(alta.empresa) ? { ...alta, identidad } : alta;
  }

  /**
   * La que la persona dijo que es otra, aunque se llame igual que una de esta compu: con el mismo nombre permanente, la
   * nube y su equipo las tomarían por una sola.
   */
  async function conSuIdentidad(
    alta: AltaForm,
    estaban: readonly AuditListEntry[],
  ): Promise<AltaForm> {
    const iguales = (nombre: string) =>
      deLaCompu(estaban).filter(
        una => una.ejercicio === alta.ejercicio && plano(una.identidad) === plano(nombre),
      );
    const suya = alta.identidad || alta.empresa;
    const otras = alta.union ? [] : iguales(suya);
    if (otras.length === 0) return alta;
    const donde = (await correr('revisar', alta))?.datos.trabajo;
    // La que ya trabaja ahí ya tiene el suyo.
    if (!donde || estaban.some(una => mismaRuta(una.trabajo, donde))) return alta;
    let n = 2;
    while (iguales(`${suya} (${n})`).length > 0) n++;
    return { ...alta, identidad: `${suya} (${n})` };
  }

  /** Con lo que sólo la aplicación sabe. */
  async function completar(alta: AltaForm, revision: AltaCheck): Promise<AltaCheck> {
    const { equipo, union, empresa, ejercicio } = alta;
    const sana = equipo && !revision.calladas?.includes('equipo') ? equipo : null;
    // A media escritura no se sabe si es la misma, ni con cuál año se seguiría.
    const conSuAno = /^\d{4}$/.test(ejercicio);
    const [lugares, ligas, lleva, nota, iguales] = await Promise.all([
      siLlega(enOneDrive(alta)),
      siLlega(sana ? piezas.ligas?.(sana) : undefined),
      siLlega(sana && !union ? loQueLleva(sana) : undefined),
      siLlega(sana && union ? piezas.buscarNota?.(union, sana) : undefined),
      siLlega(conSuAno && !union && empresa.trim() ? parecidas(alta, revision) : undefined),
    ]);
    // La que trae su carpeta del equipo ya es la misma: no se pregunta si lo es.
    const suya = lleva?.equipo_lleva?.find(una => esLaEscrita(una, alta));
    const porPreguntar = iguales?.filter(
      una => una.mia || !suya || plano(una.identidad) !== plano(suya.identidad || suya.empresa),
    );
    return {
      ...revision,
      ...lugares,
      ...(ligas && { ligas }),
      ...lleva,
      ...(nota && { union: nota }),
      ...(porPreguntar && { parecidas: porPreguntar }),
      ...(iguales === null && { porLlegar: true, sinComparar: true }),
    };
  }

  async function revisar(escrita: AltaForm): Promise<AltaCheck | null> {
    const alta = await conLosDemasAnos(escrita);
    const revision = await correr('revisar', alta);
    return revision && completar(alta, revision);
  }

  async function guardar(escrita: AltaForm): Promise<AltaCheck | null> {
    const alta = await conLosDemasAnos(escrita);
    decir(
      alta.union
        ? 'Guardando: uniéndote a la auditoría de tu equipo…'
        : 'Guardando: creando la carpeta donde trabaja Varemo…',
    );
    const estaban = (await siLlega(piezas.auditorias()))?.auditorias ?? [];
    const conNombre = await conSuIdentidad(await conLaDelEquipo(alta), estaban);
    const hecha = await correr('guardar', conNombre);
    if (!hecha?.guardado || !hecha.datos.trabajo) return hecha && completar(alta, hecha);
    const { trabajo, ejercicio } = hecha.datos;
    const suyos = estaban.find(una => partesDe(una.trabajo).carpeta === trabajo)?.ejercicios ?? [];
    if (ejercicio && suyos.length > 0 && !suyos.includes(ejercicio))
      void aparte(() => piezas.alAbrirOtroAno?.(trabajo, ejercicio), anotar);
    if (!foto) {
      // Primero lo que no se puede perder si todo se cierra aquí.
      await aparte(() => piezas.alGuardar?.(trabajo, hecha.datos), anotar);
      const args = argumentosDelAnterior(alta, hecha);
      if (args) await programa('saldos_iniciales.py', args, { cwd: trabajo, limite: LIMITE });
    }
    decir('Abriendo la auditoría…');
    piezas.agregarAuditoria(trabajo);
    // Desde ya, el asistente de ninguna otra auditoría entra a sus carpetas.
    await aparte(piezas.ponerAlDia, anotar);
    void aparte(() => piezas.alAgregar?.(trabajo), anotar);
    return hecha;
  }

  const respuestas: Respuestas<typeof tabla> = {
    revisarAlta: revisar,
    guardarAlta: guardar,
    elegirCarpeta: (titulo, inicio) =>
      escritorio.elegirCarpeta({ titulo, boton: 'Elegir', ...(inicio && { inicio }) }),
    async pareceCarpeta(ruta) {
      if (typeof ruta !== 'string' || !ruta || !(await contesta(ruta))) return NO_SABE;
      const { codigo, salida } = await programa('carpeta_de.py', ['--carpeta', ruta, '--json'], {
        limite: LIMITE,
      });
      const dueno = codigo === 0 && ultimoJson(salida);
      return esRegistro(dueno) ? (dueno as unknown as DuenoDeCarpeta) : NO_SABE;
    },
  };
  return { respuestas };
}
