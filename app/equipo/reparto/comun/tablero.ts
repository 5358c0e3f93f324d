// «Tu equipo» en palabras: la gente del despacho, lo que hacen sus compus y a quién le toca cada papel.

import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { conMayuscula, iso, MESES } from '../../../cimientos/texto/comun/fecha.ts';
import { sinPunto } from '../../../cimientos/texto/comun/frases.ts';
import { horaDoce, laHora } from '../../../cimientos/texto/comun/hora.ts';
import { comparar, partes } from '../../../cimientos/texto/comun/numeros.ts';
import { paraElEquipo, type Rango } from '../../../compu/claude/comun/version/rango.ts';
import type {
  ApartadoDelTablero,
  CompuDelEquipo,
  CompuDelTablero,
  FilaDeEstaCompu,
  PapelEnLaFila,
  PersonaDelEquipo,
  QueueAnswer,
  RenglonDelReparto,
  SplitSuggestion,
  TeamBoard,
  TeamBoardAnswer,
  TeamModeState,
} from './registros.ts';
import { pastilla } from './respaldo.ts';
import { siglasDe } from './siglas.ts';

const SIN_LIMITE = 90;
const POCO = 75;
const SE_QUEDO = 'se quedó sin límite';
const SIN_NUBE =
  'Esta compu trabaja sola: no tiene la nube de Varemo. Para trabajar en equipo, conéctala con tu despacho en Configuración › Tu cuenta.';
const SIN_LLEGAR =
  'Varemo no pudo llegar a su nube: revisa tu internet. Cuando regrese, aquí ves a tu equipo y el reparto; tus papeles siguen en tu compu.';

/** «las 9:31 p. m.» o, de otro día, «el 4 de noviembre a las 9:31 p. m.»; vacío si no es una hora. */
export function hora(valor: string | null | undefined, ahora: number): string {
  const fecha = new Date(valor ?? '');
  if (Number.isNaN(fecha.getTime())) return '';
  const suya = laHora(horaDoce(fecha));
  if (iso(fecha) === iso(new Date(ahora))) return suya;
  return `el ${fecha.getDate()} de ${MESES[fecha.getMonth()]} a ${suya}`;
}

export interface ComoSeDice {
  ahora: number;
  /** La de esta aplicación. */
  version: string;
  /** La más nueva que anuncia la nube. */
  ultima?: string | null;
  /** Espera a que termine una visita. */
  fijada?: boolean;
  claude?: Rango | null;
  estado?: TeamModeState | null;
  soloAuxiliar?: boolean;
  sinInternet?: boolean;
}

const nombreDe = (carpeta: string): string =>
  carpeta
    .split(/[\\/]+/)
    .filter(Boolean)
    .at(-1) ?? '';

function laFila(
  { tope = 1, frena, actualiza, corriendo = [], esperan = [] }: QueueAnswer,
  la: string | null,
  { ahora, version, sinInternet }: ComoSeDice,
): FilaDeEstaCompu {
  const tiene = `Tiene Varemo ${version}`;
  const laVersion = () => {
    if (!partes(version)) return null;
    if (la && comparar(version, la) === -1) return `${tiene}; la más nueva es la ${la}.`;
    if (sinInternet) return `${tiene}. Sin internet no se sabe si ya salió otra.`;
    return la ? `${tiene}, la versión más nueva.` : `${tiene}.`;
  };
  const porque = actualiza
    ? 'Varemo se reinicia para actualizarse en cuanto termine lo que corre'
    : frena && sinPunto(frena);
  // Los papeles de cada año se llaman igual.
  const cual = ({ papel, trabajo, ejercicio }: PapelEnLaFila) => {
    const varios = [...corriendo, ...esperan].some(
      otro => otro.trabajo === trabajo && otro.ejercicio !== ejercicio,
    );
    return `“${papel}” (${nombreDe(trabajo)}${varios ? `, ${ejercicio}` : ''})`;
  };
  return {
    tope: `Corre hasta ${tope} ${tope === 1 ? 'papel' : 'papeles'} a la vez, de día y de noche: lo que aguanta su memoria.`,
    version: laVersion(),
    frena: porque ? `No arranca otro: ${porque}.` : null,
    corriendo: corriendo.map(uno => {
      const desde = hora(uno.inicio, ahora);
      return `${cual(uno)}${desde && ` desde ${desde}`}`;
    }),
    esperan: esperan.map(uno => `${cual(uno)}${uno.razon ? ` · ${conMayuscula(uno.razon)}` : ''}`),
  };
}

function loQueHace({ papel, empresa, estado, desde }: ApartadoDelTablero, ahora: number): string {
  const cual = papel ? `“${papel}”${empresa ? ` (${empresa})` : ''}` : 'un papel de otra auditoría';
  const cuando = hora(desde, ahora);
  if (estado === 'en_fila') return `${cual} en su fila`;
  return cuando ? `${cual} desde ${cuando}` : cual;
}

function laCompu(
  una: CompuDelTablero,
  apartados: readonly ApartadoDelTablero[],
  la: string | null,
  { ahora, claude }: ComoSeDice,
  fila: FilaDeEstaCompu | null,
): CompuDelEquipo {
  const { compu_nombre: nombre, en_linea: prendida = false, version } = una;
  const suyos = apartados.filter(
    ({ compu_nombre, persona_id, estado }) =>
      compu_nombre === nombre && persona_id === una.persona_id && estado !== 'terminado',
  );
  // De ésta se sabe lo de ahora; la nube sólo sabe lo de su último aviso.
  const aqui = una.mia ? fila : null;
  const hace = aqui?.corriendo ?? suyos.map(uno => loQueHace(uno, ahora));
  const enFila = aqui?.esperan.length ?? una.en_fila ?? 0;
  const ultimo = hora(una.ultimo, ahora);
  const callada = `Avisó por última vez ${ultimo.startsWith('la') ? 'a ' : ''}${ultimo}`;
  const detalle = [
    // La nube se los guarda medio día: apagada no los está haciendo.
    hace.length > 0 && `${prendida ? 'Haciendo' : 'Tenía'} ${hace.join(', ')}`,
    hace.length === 0 && prendida && 'Sin papeles ahora',
    !prendida && ultimo && callada,
    enFila > 0 && `${enFila} en su fila`,
  ];
  const atras = la !== null && comparar(version, la) === -1;
  return {
    nombre,
    prendida,
    mia: una.mia === true,
    chips: [
      prendida ? 'Prendida' : 'Apagada',
      ...(prendida && una.en_uso ? ['En uso'] : []),
      ...(una.noche ? ['Se queda en la noche'] : []),
    ],
    detalle: detalle.filter(Boolean).join(' · '),
    version: partes(version)
      ? {
          texto: `Varemo ${version}`,
          atras,
          ayuda: atras
            ? `Se quedó atrás: la más nueva es la ${la}.`
            : 'Tiene la versión más nueva.',
        }
      : null,
    claudeCode: paraElEquipo(una.claude_code, claude ?? null),
    respaldo: pastilla(una.respaldo, ahora),
  };
}

const mayor = (valores: readonly (number | null | undefined)[]): number | null => {
  const dichos = valores.filter(valor => typeof valor === 'number');
  return dichos.length > 0 ? Math.max(...dichos) : null;
};

const cifra = (que: string, puntos: number | null): Pill[] => {
  if (puntos === null) return [];
  const tono = puntos >= SIN_LIMITE ? 'rojo' : puntos >= POCO ? 'warn' : '';
  return [{ texto: `${que} ${Math.round(puntos)} %`, ...(tono && { tono }) }];
};

/** Quien administra y todavía no dice su nombre llega de la nube con unas palabras en su lugar. */
const SIN_NOMBRE = /^quien administra/i;

function laPersona(
  { id, nombre }: { id: string; nombre: string },
  { yo, compus = [], apartados = [] }: TeamBoardAnswer,
  la: string | null,
  como: ComoSeDice,
  fila: FilaDeEstaCompu | null,
): PersonaDelEquipo {
  const suyas = compus.filter(una => una.persona_id === id);
  const semana = mayor(suyas.map(una => una.semana));
  const cifras = [
    ...cifra('Semana', semana),
    ...cifra('5 horas', mayor(suyas.map(una => una.cinco))),
  ];
  const sinCifras = suyas.length > 0 ? 'Sin dato de su límite' : 'Todavía no conecta su compu';
  const sinNombre = SIN_NOMBRE.test(nombre);
  return {
    id,
    nombre: sinNombre ? conMayuscula(nombre) : nombre,
    siglas: sinNombre ? '' : siglasDe(nombre),
    yo: yo?.persona_id === id,
    cifras: cifras.length > 0 ? cifras : [{ texto: sinCifras }],
    sinLimite: (semana ?? 0) >= SIN_LIMITE,
    compus: suyas.map(una => laCompu(una, apartados, la, como, fila)),
  };
}

function lasVersiones(
  compus: readonly CompuDelTablero[],
  la: string | null,
  { fijada, sinInternet }: ComoSeDice,
): TeamBoard['versiones'] {
  if (!la || !compus.some(({ version }) => partes(version))) return null;
  const atras = compus.filter(({ version }) => comparar(version, la) === -1);
  if (atras.length > 0) {
    const cuales = atras.map(una => `${una.compu_nombre} (${una.version})`).join(', ');
    return {
      atras: true,
      texto: `${atras.length === 1 ? 'Se quedó' : 'Se quedaron'} en una versión de antes: ${cuales}. La más nueva es la ${la}: se instala sola al ${fijada ? 'terminar la visita' : 'cerrar Varemo y volverlo a abrir'}.`,
    };
  }
  return {
    atras: false,
    texto: sinInternet
      ? `Todas las compus tienen Varemo ${la}. Sin internet no se sabe si ya salió otra.`
      : `Todas las compus tienen la versión más nueva de Varemo (${la}).`,
  };
}

type PapelSugerido = NonNullable<SplitSuggestion['papeles']>[number];

function porque({ origen, motivo, programa }: PapelSugerido): string {
  if (origen === 'programa') return 'del programa de trabajo';
  if (origen === 'reparto') return 'del reparto aprobado';
  if (origen === 'sin_nadie') return motivo || 'esta semana ya no le alcanza el límite a nadie';
  if (motivo === SE_QUEDO && programa) return `el programa decía ${programa}: ${SE_QUEDO}`;
  if (motivo && motivo !== 'sugerida') return motivo;
  return 'sugerido: le alcanza el límite y su compu aguanta';
}

function elReparto(
  { error, personas = [], papeles = [], puede = false, aprueban = [], visto }: SplitSuggestion,
  soloAuxiliar = false,
  yo = '',
): Partial<TeamBoard> {
  if (error) return { repartoError: porQueNo(error) };
  // Quien la lleva en su compu también lo aprueba, aunque nadie la haya puesto de encargada.
  const puedeAprobar = puede && !soloAuxiliar;
  const quienes = puedeAprobar && yo && !aprueban.includes(yo) ? [...aprueban, yo] : aprueban;
  const reparto = papeles.map(
    (uno): RenglonDelReparto => ({
      rubro: uno.rubro,
      papel: uno.papel,
      origen: uno.origen,
      porque: porque(uno),
      relacion: uno.relacion ?? null,
      persona: uno.persona_id ?? null,
    }),
  );
  return {
    reparto,
    porRepartir: reparto.filter(({ origen }) => origen !== 'reparto').length,
    opciones: personas.map(({ id, nombre, siglas }) => ({
      id,
      nombre,
      siglas: SIN_NOMBRE.test(nombre) ? '' : (siglas ?? ''),
    })),
    puedeAprobar,
    quienAprueba:
      aprueban.length > 0
        ? `Lo aprueba el encargado o el socio de esta auditoría: ${quienes.join(', ')}.`
        : 'Lo aprueba el encargado de la auditoría.',
    ...(visto !== undefined && { visto }),
  };
}

/** La razón sola: quien la dice ya empieza con que no se pudo. */
const porQueNo = (error: string) => sinPunto(error).replace(/^No se pudo: /, '');

function laFalla({ error: dicha = '', por }: TeamBoardAnswer): string {
  const error = porQueNo(dicha);
  if (por === 'sin_conexion') return SIN_LLEGAR;
  if (por === 'sin_acceso') return `${error}.`;
  return `No se pudo leer el tablero: ${error}.`;
}

type SinLoDeLaCompu = Omit<TeamBoard, 'noche' | 'trabajo'>;

export function paraElTablero(
  dicho: TeamBoardAnswer | null,
  sugerido: SplitSuggestion | null,
  fila: QueueAnswer | null,
  como: ComoSeDice,
): SinLoDeLaCompu {
  const { personas = [], compus = [] } = dicho ?? {};
  const versiones = compus.map(({ version }) => version).filter(una => partes(una));
  const yo = personas.find(({ id }) => id === dicho?.yo?.persona_id)?.nombre;
  const la = partes(como.ultima)
    ? como.ultima!
    : (versiones.toSorted((una, otra) => comparar(una, otra) ?? 0).at(-1) ?? null);
  const estaCompu = fila && laFila(fila, la, como);
  if (!dicho || dicho.activo === false) return { sinNube: true, nota: SIN_NUBE, estaCompu };
  if (dicho.error) return { error: laFalla(dicho), estaCompu };
  return {
    personas: personas.map(una => laPersona(una, dicho, la, como, estaCompu)),
    estado: como.estado ?? null,
    versiones: lasVersiones(compus, la, como),
    estaCompu,
    // Quien trabaja solo en su despacho no tiene con quién repartir.
    ...(sugerido && personas.length > 1 && elReparto(sugerido, como.soloAuxiliar, yo)),
  };
}
