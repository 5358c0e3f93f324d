// «Quién hace qué»: cada persona del despacho, con sus compus y lo que están haciendo.
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import {
  type Parte,
  parteHoja,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { adorno, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona, ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { CompuDelEquipo, PersonaDelEquipo, TeamBoard } from '../comun/registros.ts';

const COMO = [
  'Cada quien con sus compus y cuánto lleva usado de su límite de Claude esta semana y, si su plan las trae, en sus 5 horas: sólo el porcentaje.',
  'En el legajo de la carpeta del equipo, lo que está en “Por aprobar” todavía no lo aprueba nadie: al aprobarlo, pasa a su rubro.',
];
const LAS_PRIMERAS = 6;
const AYUDA_RESPALDO =
  'El respaldo de sus auditorías: se ve en Configuración › Respaldo de esa compu.';

/**
 * An empty `tono` adds no dot, and the trim drops the space it would leave in the class. With
 * 'version' and 'espera' the class is “chip version espera”; with no tone it is “chip version”.
 */
const chip = (clase: string, texto: string, ayuda: string, tono = ''): HTMLElement => {
  const suyo = nodo('span', `chip ${clase} ${tono}`.trim());
  suyo.title = ayuda;
  return con(suyo, tono && adorno('punto'), texto);
};

/**
 * Translates the backup's colours into the tone names that the chip puts in its class. A new
 * colour in the record needs an entry here.
 */
const TONOS = { verde: 'listo', amarillo: 'espera', rojo: 'rojo' } as const;

function compuDe(una: CompuDelEquipo) {
  const { nombre, mia, prendida, chips, version, claudeCode, respaldo, detalle } = una;
  const cabeza = con(
    nodo('div', 'equipo-compu-cabeza'),
    con(nodo('span'), talCual(nombre), mia && ' (esta)'),
    pastillas(chips.map((texto, i) => ({ texto, tono: prendida && i === 0 ? 'ok' : '' }))),
    version && chip('version', version.texto, version.ayuda, version.atras ? 'espera' : ''),
    claudeCode &&
      chip('claude-code', String(claudeCode.texto), claudeCode.ayuda, claudeCode.tono ?? ''),
    respaldo && chip('respaldo', respaldo.texto, AYUDA_RESPALDO, TONOS[respaldo.tono]),
  );
  // Lo que va en rojo dice por qué sin que haya que buscarlo.
  const falla = claudeCode?.tono === 'rojo' && nodo('p', 'nota', claudeCode.ayuda);
  return con(nodo('div', 'equipo-compu'), cabeza, falla, nodo('p', 'nota', detalle));
}

/**
 * One person with all their computers nested under them; someone with no computers still gets the
 * heading row.
 */
function filaDe({ nombre, siglas, yo, cifras, sinLimite, compus }: PersonaDelEquipo) {
  const quien = con(
    nodo('strong', 'nombre-papel'),
    talCual(nombre),
    siglas && ` (${siglas})`,
    yo && ' · tú',
  );
  return con(
    nodo('div', `fila-lista equipo-persona${sinLimite ? ' sin-limite' : ''}`),
    con(nodo('div', 'equipo-persona-cabeza'), quien, pastillas(cifras)),
    ...compus.map(compuDe),
  );
}

/**
 * Boils the whole list down to the pills of the closed part. The head count is there even at 0 (“0
 * personas”), while the warnings appear only above 0.
 */
export function resumenDeQuienHace(personas: readonly PersonaDelEquipo[]): Pill[] {
  const compus = personas.flatMap(una => una.compus);
  const sinLimite = personas.filter(una => una.sinLimite).length;
  // Counts computers, not reasons: one with an old version and also a toned claudeCode adds 1. Any
  // non-empty claudeCode tone is enough, not just red.
  const atras = compus.filter(una => una.version?.atras || una.claudeCode?.tono).length;
  // A computer that reports no backup at all is left out; amber and red both count. With one
  // green, one amber, one red and one without the field, this gives 2.
  const sinRespaldo = compus.filter(una => una.respaldo && una.respaldo.tono !== 'verde').length;
  const n = personas.length;
  return [
    { texto: `${n} ${n === 1 ? 'persona' : 'personas'}` },
    ...(sinLimite > 0 ? [{ texto: `${sinLimite} sin límite`, tono: 'warn' }] : []),
    ...(atras > 0
      ? [{ texto: `${atras} ${atras === 1 ? 'compu' : 'compus'} por actualizar`, tono: 'warn' }]
      : []),
    ...(sinRespaldo > 0 ? [{ texto: `${sinRespaldo} sin respaldo al día`, tono: 'warn' }] : []),
  ];
}

/**
 * `personas` falls back to an empty list, so a board without it still yields a part. Rows are
 * keyed by the person's id because two people can share a name.
 */
export function quienHaceQue({ personas = [], versiones }: TeamBoard): Parte {
  const lista = nodo('div', 'filas');
  ponerLista(
    lista,
    personas,
    { clave: una => una.id, fila: filaDe },
    'quien-hace-que',
    LAS_PRIMERAS,
  );
  // The versions line becomes a warning when the board marks it as behind, and otherwise stays a
  // plain note.
  const suyas = versiones?.atras ? 'aviso-hoja cuenta-aviso' : 'nota';
  const parte = parteHoja(
    'Quién hace qué',
    'equipo',
    versiones && nodo('p', `${suyas} equipo-versiones`, versiones.texto),
    lista,
    comoFunciona(COMO),
  );
  resumenDeParte(parte, resumenDeQuienHace(personas));
  return parte;
}
