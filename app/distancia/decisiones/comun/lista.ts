// «Lo que decidiste a distancia»: la lista de quien decide, como se ve.
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import {
  CON_SU_RESPUESTA,
  DE_UNA_CORRECCION,
  ESPERAN_A_DISTANCIA,
  SIN_APLICARSE,
  SIN_QUEDAR,
} from './clases.ts';
import { cuandoFue, estadoDe, LE_LLEGAN } from './palabras.ts';
import type {
  Decidido,
  Decision,
  DecisionList,
  DecisionListView,
  DecisionRow,
  DecisionStateText,
  PedidoDeDecidir,
} from './registros.ts';

/** Con sus campos en orden: dos objetos iguales dan el mismo texto, los haya escrito quien los haya escrito. */
const enOrden = (objeto: Readonly<Record<string, unknown>> | null | undefined) =>
  JSON.stringify(Object.entries(objeto ?? {}).sort(([a], [b]) => (a < b ? -1 : 1)));

/** De qué se decidió, con la respuesta que sea: quien no autoriza una corrección también la decide. */
export function queDecide({ tipo, objeto }: Pick<Decision, 'tipo' | 'objeto'>): string {
  if (CON_SU_RESPUESTA.includes(tipo)) return tipo;
  const cual = DE_UNA_CORRECCION.includes(tipo) ? 'correccion' : tipo;
  return `${cual === 'cambio_papel' ? 'aprobar' : cual} ${enOrden(objeto)}`;
}

/** Lo mismo, en la misma auditoría, el mismo año y la misma compu. */
const deQueEs = (una: Decision): string =>
  JSON.stringify([queDecide(una), una.empresa, String(una.ejercicio ?? ''), una.compu]);

/** Las que no quedaron y la persona ya volvió a decidir: vale la nueva. */
function decididasDeNuevo(decisiones: readonly Decision[]): Set<Decision> {
  const ultima = new Map<string, string>();
  for (const una of decisiones) {
    const suya = deQueEs(una);
    if (!SIN_QUEDAR.includes(una.estado) && una.decidida > (ultima.get(suya) ?? ''))
      ultima.set(suya, una.decidida);
  }
  return new Set(
    decisiones.filter(
      una => SIN_APLICARSE.includes(una.estado) && una.decidida < (ultima.get(deQueEs(una)) ?? ''),
    ),
  );
}

export const VALE_LA_NUEVA = 'Esta vez no se aplicó; la decisión que vale es la más nueva.';

const deNuevo = ({ detalle }: DecisionStateText): DecisionStateText => ({
  tono: '',
  chip: 'La volviste a decidir',
  detalle: detalle && VALE_LA_NUEVA,
});

const espera = ({ estado }: { estado: Decision['estado'] }) => ESPERAN_A_DISTANCIA.includes(estado);
const noQuedo = ({ estado }: Pick<Decision, 'estado'>) =>
  estado === 'no_salio' || SIN_APLICARSE.includes(estado);

function pastillasDe(filas: readonly DecisionRow[]): Pastilla[] {
  const esperan = filas.filter(espera).length;
  const aplicadas = filas.filter(({ estado }) => estado === 'aplicada');
  const llegaron = aplicadas.filter(({ tipo }) => LE_LLEGAN[tipo]).length;
  const quedaron = aplicadas.length - llegaron;
  const fallaron = filas.filter(una => !una.sinFalla && noQuedo(una)).length;
  const todas: [cuantas: number, tono: Pastilla['tono'], una: string, varias: string][] = [
    [esperan, 'warn', 'espera', 'esperan'],
    [quedaron, 'ok', 'aplicada', 'aplicadas'],
    [llegaron, 'ok', 'le llegó', 'le llegaron'],
    [fallaron, 'rojo', 'no se aplicó', 'no se aplicaron'],
  ];
  return todas.flatMap(([n, tono, una, varias]) =>
    n > 0 ? [{ tono, texto: `${n} ${n === 1 ? una : varias}` }] : [],
  );
}

/** Lo que tarda en saberlo la nube cuando hay internet. */
const TARDA_LA_NUBE = 10 * 60_000;

/** Un papel que aprobó sin internet lleva el día en que lo aprobó; lo demás, el de la nube. */
const laDecidio = ({ decidida, hora = '', tipo }: Decision): string =>
  tipo === 'aprobar' && Date.parse(decidida) - Date.parse(hora) > TARDA_LA_NUBE ? hora : decidida;

function filaDe(una: Decision, dice: DecisionStateText, ahora: number): DecisionRow {
  const ejercicio = String(una.ejercicio ?? '');
  const escribio = noQuedo(una) && (una.nota || una.texto || una.razon);
  return {
    id: una.id,
    tipo: una.tipo,
    objeto: una.objeto ?? {},
    empresa: una.empresa,
    compu: una.compu,
    ejercicio,
    estado: una.estado,
    decidida: una.decidida,
    titulo: una.titulo || una.tipo,
    auditoria: [una.auditoria, ejercicio].filter(Boolean).join(', '),
    cuando: cuandoFue(laDecidio(una), ahora),
    tono: dice.tono,
    chip: dice.chip,
    detalle: dice.detalle,
    retirar: dice.retirar === true,
    verOtraVez: dice.verOtraVez === true,
    confirmar: dice.confirmar === true,
    sinFalla: dice.tono === '',
    ...(escribio && { escribio }),
  };
}

/** La que acaba de salir, mientras se vuelve a leer la lista: lo que se decidió ya no se ofrece otra vez. */
export function recienMandada(
  { tipo, objeto, copia, compu, titulo, eleccion, borrador }: PedidoDeDecidir,
  { id, decidida, sin_red, quien, en_linea }: Extract<Decidido, { ok: true }>,
): Decision {
  const estado = borrador ? 'por_confirmar' : sin_red ? 'por_mandar' : 'por_aplicar';
  return {
    id,
    tipo,
    objeto: { ...objeto },
    titulo,
    decidida,
    estado,
    quien,
    en_linea,
    ...(eleccion && { eleccion }),
    ...copia,
    ...(compu && { compu }),
  };
}

export const comoFila = (una: Decision, ahora: number): DecisionRow =>
  filaDe(una, estadoDe(una, ahora), ahora);

export function paraLaLista(
  lista: DecisionList | null | undefined,
  ahora: number,
): DecisionListView {
  const decisiones = lista?.decisiones ?? [];
  const yaOtraVez = decididasDeNuevo(decisiones);
  const filas = decisiones.map(una => {
    const suyo = estadoDe(una, ahora);
    return filaDe(una, yaOtraVez.has(una) ? deNuevo(suyo) : suyo, ahora);
  });
  const masNueva = (a: DecisionRow, b: DecisionRow) =>
    Number(espera(b)) - Number(espera(a)) ||
    (a.decidida < b.decidida ? 1 : a.decidida > b.decidida ? -1 : 0);
  const n = filas.length;
  return {
    filas: filas.sort(masNueva),
    pastillas: pastillasDe(filas),
    sinRed: lista?.sin_red === true,
    error: lista?.error || null,
    resumen: n === 0 ? 'Ninguna todavía' : `${n} ${n === 1 ? 'decisión' : 'decisiones'}`,
  };
}
