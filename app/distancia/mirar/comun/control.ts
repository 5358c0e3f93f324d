// Lo que se ve de un papel en la copia de su auditoría: si se lee aquí, si se le pide a su compu, en qué va lo pedido y
// lo que ya se decidió de él.
import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { EntregaDeCopia, SoloVer } from '../../../cimientos/panel/comun/copia.ts';
import type { PaperRequestView } from '../../copias/comun/registros.ts';
import { SIN_QUEDAR } from '../../decisiones/comun/clases.ts';
import type { DecisionRow } from '../../decisiones/comun/registros.ts';
import type { PapelDeCopia } from './registros.ts';

const LA_QUE_LA_LLEVA = 'la compu que lleva la auditoría';
const CON_ARCHIVO: readonly string[] = ['listo', 'por_corregir', 'revisado'];

type CualPapel = Pick<PapelDeCopia, 'rubro' | 'nombre' | 'enCompu'>;

/** Lo entregado de ese papel que trae la copia. */
export const entregaVista = (
  { rubro, nombre, enCompu }: CualPapel,
  { indice = [] }: Partial<Pick<SoloVer, 'indice'>>,
): EntregaDeCopia | null => {
  const suyas = indice.filter(
    una => llavePapel(una.rubro, una.papel) === llavePapel(rubro, nombre),
  );
  // Si lo tienen varias compus, vale el de la que lo lleva; el de otra es una versión que ya no cuenta.
  return (enCompu ? suyas.find(({ compu }) => compu === enCompu.compu) : suyas[0]) ?? null;
};

/** No lo hallaron, y después se volvió a terminar: lo que contestaron ya no dice nada de éste. */
const deOtraVez = ({ estado, t = 0 }: PaperRequestView, desde: string | undefined): boolean =>
  estado === 'no_esta' && Date.parse(desde ?? '') > t;

/** Lo que se le pidió a su compu. `vieja`: la copia que llegó es de otra versión. */
export function pedidoDe(
  pedidos: readonly PaperRequestView[],
  { id, compu, huella }: EntregaDeCopia,
  copia: Pick<SoloVer, 'empresa' | 'compu'>,
  { desde }: Pick<Papel, 'desde'> = {},
): { pedido: PaperRequestView | null; vieja: boolean } {
  const suyo = pedidos.find(
    uno =>
      uno.papel === id && uno.empresa === copia.empresa && uno.compu === (compu || copia.compu),
  );
  const { estado, huella: llego } = suyo ?? {};
  const vieja = estado === 'listo' && Boolean(llego && huella) && llego !== huella;
  const cuenta = suyo && !vieja && !deOtraVez(suyo, desde);
  return { pedido: cuenta ? suyo : null, vieja };
}

/** Después de decidir, el papel se volvió a hacer, o se revisó y se quedó como estaba. */
export const esDeAntes = (
  { estado, decidida }: Pick<DecisionRow, 'estado' | 'decidida'>,
  { desde, mirado = desde }: Pick<Papel, 'desde' | 'mirado'>,
): boolean => estado === 'aplicada' && Date.parse(decidida) < Date.parse(mirado ?? '');

export type QueHaceConEl = 'leer' | 'abrir' | 'pedir';

export interface Control {
  /** Lo decidido, primero. */
  decision: DecisionRow | null;
  /** Lo que hay que saber antes de picar. */
  nota: { texto: string; tono: 'warn' | 'rojo' | '' } | null;
  /** Ya se pidió: cómo llega. */
  espera: string | null;
  boton: { que: QueHaceConEl; texto: string; titulo: string } | null;
  /** Ya se abrió aquí, o es una nota, y falta decidir. */
  revisar: boolean;
}

const NADA: Control = { decision: null, nota: null, espera: null, boton: null, revisar: false };

export interface LoQueSeSabe {
  entrada: EntregaDeCopia;
  pedido: PaperRequestView | null;
  vieja: boolean;
  /** Su aprobación, mientras siga siendo de esta versión. */
  decision: DecisionRow | null;
  /** Su copia ya se abrió en esta compu. */
  abierta: boolean;
  /** Está terminado, y le toca aprobarlo a quien mira. */
  leToca: boolean;
  /** Por qué no se pudo pedir la última vez. */
  error: string | null;
}

type Copia = Partial<Pick<SoloVer, 'quien' | 'enLinea' | 'sinRed' | 'decide' | 'quitada'>>;

function comoLlega({ quien, enLinea, sinRed }: Copia): string {
  if (sinRed) return 'Pedido; llega en cuanto vuelva la nube';
  return enLinea
    ? 'Pedido; llega en unos minutos'
    : `Pedido; llega cuando se prenda ${quien || LA_QUE_LA_LLEVA}`;
}

function paraPedir(sabe: LoQueSeSabe): Control {
  const { pedido, vieja, decision, error } = sabe;
  const vencido = pedido?.vencido === true;
  const razon = pedido && (vencido || pedido.estado === 'no_esta') ? pedido.texto : null;
  const boton = {
    que: 'pedir' as const,
    texto: vencido ? 'Volver a pedir' : 'Abrir',
    titulo: error ?? razon ?? 'Se pide a la compu que la lleva',
  };
  if (error) return { ...NADA, boton, nota: { texto: error, tono: 'rojo' } };
  if (vencido) return { ...NADA, boton, nota: { texto: pedido.texto, tono: 'warn' } };
  const cambio = vieja ? 'Cambió desde que lo abriste: pide la versión nueva.' : null;
  // Lo que no llegó dice por qué: si no, parece que nadie lo pidió.
  const texto = cambio ?? razon;
  return { ...NADA, boton, decision, nota: texto ? { texto, tono: 'warn' } : null };
}

export function controlDe(sabe: LoQueSeSabe, copia: Copia): Control {
  const { entrada, pedido, decision, abierta, leToca } = sabe;
  const firme = decision !== null && !SIN_QUEDAR.includes(decision.estado);
  const porDecidir = copia.decide === true && leToca && !firme;
  // Viene en la copia: no hay qué pedir antes de revisarla.
  if (entrada.nota) {
    const boton = { que: 'leer' as const, texto: 'Leer', titulo: 'Leer esta nota aquí' };
    return { ...NADA, decision, revisar: porDecidir, boton };
  }
  if (pedido?.estado === 'listo') {
    const revisar = porDecidir && abierta;
    const titulo = 'De sólo lectura';
    return { ...NADA, decision, revisar, boton: { que: 'abrir', texto: 'Abrir la copia', titulo } };
  }
  if (copia.quitada) {
    const texto = `Ya no se puede pedir: a ${copia.quien || LA_QUE_LA_LLEVA} se le quitó el acceso.`;
    return { ...NADA, decision, nota: { texto, tono: '' } };
  }
  if (firme) return { ...NADA, decision };
  if (pedido?.estado === 'pedido' && !pedido.vencido && !pedido.error)
    return { ...NADA, espera: comoLlega(copia) };
  return paraPedir(sabe);
}

/** Está terminado y su archivo no viene. */
export const sinCopiaDelPapel = (estado: Papel['estado'], { quien }: Copia): string | null =>
  CON_ARCHIVO.includes(estado)
    ? `Este papel no viene en la copia: se abre en ${quien || LA_QUE_LA_LLEVA}.`
    : null;
