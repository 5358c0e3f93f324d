// «Preparando tus carpetas»: primero lo que pesa menos, y con eso ya se puede entrar; la carpeta del cliente
// se sigue copiando sola. Cada paso es de una auditoría y lo dice: la persona puede abrir otra mientras.

import { entrarALaAuditoria } from '../../../cimientos/marco/renderer/despacho.ts';
import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { esMac, ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, boton, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import type { AvanceDeCopia } from '../comun/avance.ts';
import { avisoWindows } from '../comun/espacio.ts';
import { type CopiaDeFondo, copiando, EN_FILA, tieneOtraDelante } from '../comun/fondo.ts';
import type { ComoAcabo, PorPreparar } from '../comun/registros.ts';
import { pintarEspacio, siMideOtraVez } from './espacio.ts';
import { copiaDe, todas } from './estado.ts';
import { crearFila } from './fila.ts';
import { tarjetaPermiso } from './permisos.ts';
import { vecinosDeLasCopias } from './vecinos.ts';

const FILAS = {
  equipo: crearFila('equipo'),
  legajo: crearFila('legajo'),
  comun: crearFila('comun'),
  cliente: crearFila('cliente'),
};
const ROLES = ['equipo', 'legajo', 'cliente'] as const;
const SIN_CARPETA: Record<Rol, string> = {
  legajo:
    'Sin legajo: cada papel sigue el que se haya hecho aquí el año pasado; si no hay, se te ofrecerá la plantilla predeterminada.',
  cliente: 'Sin carpeta: no hay nada que copiar.',
  equipo: 'Sin carpeta: no hay nada que copiar.',
};
const FALLO: ComoAcabo = {
  ok: false,
  resultado: null,
  error: 'intenta otra vez.',
  sinPermiso: false,
  ocupada: false,
};

interface Preparacion extends PorPreparar {
  sinPermiso: Set<Rol>;
  /** Las veces que una de sus copias ha dicho por dónde va. */
  noticias: number;
  /** Quien espera a que acabe la copia de fondo. */
  alAcabar?: ((como: ComoAcabo) => void) | undefined;
}

/** Lo que se espera a saber cuánto pesan, y a una copia que no dice nada. */
const PESAR = 20_000;
const CALLA = 30_000;
const enUnRato = (ms: number) => new Promise<null>(listo => setTimeout(listo, ms, null));

/** La que se ve. Una anterior sigue copiando lo suyo, sin pintar. */
let actual: Preparacion | null = null;

/** La auditoría cuyas carpetas se ven preparándose. */
export const enPreparacion = (): Trabajo | null =>
  vistaActual === 'preparar' ? (actual?.trabajo ?? null) : null;

const entrar = () => $<HTMLButtonElement>('#preparar-entrar')!;
const poner = (id: string, seVe: boolean) => ponerOculto($(`#preparar-${id}`)!, !seVe);

function cuantoSeCopio(rol: Rol, n: number, completa: boolean): string {
  if (rol === 'legajo') {
    const papeles =
      n === 0
        ? 'Todavía no trae papeles (Excel o Word)'
        : n === 1
          ? '1 papel (Excel o Word) copiado'
          : `${conComas(n)} papeles (Excel y Word) copiados`;
    return `${papeles}; lo demás se copia cuando toque su rubro.`;
  }
  if (n === 0 && completa) return 'Está vacía: todavía no hay nada que copiar.';
  const copiados = n === 1 ? '1 archivo copiado' : `${conComas(n)} archivos copiados`;
  return completa ? `${copiados}: no falta ${n === 1 ? 'nada' : 'ninguno'}.` : `${copiados}.`;
}

async function reelegir(suya: Preparacion, rol: Rol, decir: (frase: string) => void) {
  const hecho = await varemo.reelegirCarpeta(rol, suya.trabajo);
  if ('error' in hecho) decir(hecho.error);
  if (!('ruta' in hecho)) return;
  suya[rol] = hecho.ruta;
  await copiarFila(suya, rol);
}

function pintarFin(suya: Preparacion, rol: Rol, como: ComoAcabo): void {
  const fila = FILAS[rol];
  fila.quieta();
  fila.punto(como.ok ? 'si' : 'no');
  fila.permiso(null);
  suya.sinPermiso.delete(rol);
  if (como.ok) {
    const { archivos = 0, no_van = [] } = como.resultado ?? {};
    fila.peso(null);
    fila.copiada(cuantoSeCopio(rol, archivos, no_van.length === 0), no_van);
    // Ya copiada la que más pesa, lo que se midió antes de copiar no es lo que queda libre.
    if (rol === 'cliente') poner('espacio', false);
  } else if (como.sinPermiso && esMac()) {
    suya.sinPermiso.add(rol);
    fila.detalle('Tu Mac no deja que Varemo la lea: abajo, cómo darle permiso.');
    fila.permiso(tarjetaPermiso(rol, suya[rol] ?? '', decir => reelegir(suya, rol, decir)));
  } else {
    const error = como.error ?? '';
    // Algunos ya lo dicen.
    const yaLoDice = como.ocupada || error.startsWith('No se pudo');
    fila.detalle(yaLoDice ? error : `No se pudo copiar: ${conMinuscula(error)}`);
    const elegir = () => reelegir(suya, rol, fila.detalle);
    fila.permiso(
      con(
        nodo('div', 'bloque-botones'),
        boton('boton-vidrio', 'Volver a copiar', () => void copiarFila(suya, rol)),
        como.yaNoEsta && boton('boton-vidrio', 'Volver a elegir la carpeta', elegir),
      ),
    );
  }
}

/** Se pide y ya va sola; `alPedir` corre cuando quedó apuntada. Puede tener otras delante. */
async function copiarDeFondo(suya: Preparacion, alPedir?: () => void): Promise<ComoAcabo> {
  const acabo = new Promise<ComoAcabo>(listo => {
    suya.alAcabar = listo;
  });
  const copia = await varemo.copiarDeFondo('cliente', suya.trabajo).catch(() => null);
  alPedir?.();
  if (!copia) return FALLO;
  // En Windows, la misma carpeta puede escribirse de otra manera.
  suya.trabajo = copia.trabajo;
  if (actual === suya) pintarTurno(copia);
  return acabo;
}

function pintarCopiando(rol: Rol): void {
  FILAS[rol].punto('trabajando');
  if (!actual?.sinPermiso.has(rol)) FILAS[rol].permiso(null);
  FILAS[rol].detalle(rol === 'legajo' ? 'Listando el legajo…' : 'Copiando…');
  FILAS[rol].aLaVista();
}

async function copiarFila(suya: Preparacion, rol: Rol, alPedir?: () => void): Promise<void> {
  const hay = Boolean(suya[rol]);
  if (actual === suya) {
    if (hay) pintarCopiando(rol);
    else {
      FILAS[rol].punto('si');
      FILAS[rol].detalle(SIN_CARPETA[rol]);
    }
  }
  if (!hay) {
    alPedir?.();
    return;
  }
  const como = await (rol === 'cliente'
    ? copiarDeFondo(suya, alPedir)
    : varemo.copiar(rol, suya.trabajo).catch(() => FALLO));
  // La de fondo se le adelantó: al acabar, ella lo dice.
  if (como.ocupada && copiando(copiaDe(suya.trabajo, rol))) return;
  if (actual === suya) pintarFin(suya, rol, como);
}

async function revisarEspacio(suya: Preparacion): Promise<void> {
  const conCarpeta = ROLES.filter(rol => suya[rol]);
  do {
    for (const rol of conCarpeta) FILAS[rol].detalle('Midiendo cuánto pesa…');
    // Una carpeta que no contesta no se acaba de pesar nunca: sin saberlo, se copia igual.
    const espacio = await Promise.race([
      varemo.pesarCarpetas(suya.trabajo).catch(() => null),
      enUnRato(PESAR),
    ]);
    if (actual !== suya) return;
    for (const rol of conCarpeta) FILAS[rol].detalle('En espera');
    pintarEspacio(espacio, FILAS);
    if (!espacio || espacio.cabe) return;
  } while (await siMideOtraVez());
}

async function traerDecisiones(suya: Preparacion): Promise<void> {
  const trajo = await vecinosDeLasCopias.traerDecisiones?.(suya.trabajo).catch(() => null);
  if (actual !== suya || !trajo) return;
  ponerOculto(FILAS.comun.caja(), false);
  FILAS.comun.punto('si');
  FILAS.comun.detalle(trajo);
}

function pintarWindows(suya: Preparacion, nube: AvanceDeCopia['nube'] = null): void {
  const rutas = ROLES.map(rol => suya[rol] ?? '');
  const dice = avisoWindows(!esMac(), nube, rutas);
  const renglon = $('#preparar-windows')!;
  renglon.replaceChildren();
  if (dice) con(renglon, negritas(dice.etiqueta), ` ${dice.texto}`);
  poner('windows', dice !== null);
}

function limpiar(suya: Preparacion, retoma: boolean): void {
  entrar().disabled = true;
  poner('tarde', false);
  for (const rol of ROLES) {
    FILAS[rol].quieta();
    FILAS[rol].punto('');
    FILAS[rol].detalle('En espera');
    FILAS[rol].peso(null);
    FILAS[rol].permiso(null);
  }
  ponerOculto(FILAS.comun.caja(), true);
  poner('ya', false);
  poner('espacio', false);
  poner('tarda', true);
  poner('retoma', retoma);
  ponerTexto(
    $('#preparar-mientras')!,
    esMac()
      ? 'Puedes cerrar esta ventana (Varemo sigue en el Dock) o usar otras apps; sólo no salgas de Varemo.'
      : 'Puedes minimizar esta ventana o usar otras apps; sólo no salgas de Varemo.',
  );
  pintarWindows(suya);
  const conectar = vecinosDeLasCopias.conectarOneDrive?.();
  $('#preparar-conectar')!.replaceChildren(...(conectar ? [conectar] : []));
  poner('conectar', Boolean(conectar));
}

const nueva = (datos: PorPreparar): Preparacion => ({
  ...datos,
  sinPermiso: new Set(),
  noticias: 0,
});

export async function preparar(datos: PorPreparar, retoma = false): Promise<void> {
  const suya = nueva(datos);
  actual = suya;
  mostrar('preparar');
  limpiar(suya, retoma);
  await varemo.empiezaPreparacion(datos).catch(() => {});
  await revisarEspacio(suya);
  await copiarTodo(suya);
}

/** La persona está en otra: se copia igual, sin llevarla ahí ni preguntarle por el espacio. */
export const prepararSinVerla = (datos: PorPreparar): Promise<void> => copiarTodo(nueva(datos));

async function copiarTodo(suya: Preparacion): Promise<void> {
  const loPrimero = copiarLoPrimero(suya).catch(() => {});
  const calla = await Promise.race([loPrimero, callan(suya)]);
  await dejarEntrar(suya, loPrimero, calla === true);
}

/** Lo que pesa menos. */
async function copiarLoPrimero(suya: Preparacion): Promise<void> {
  await copiarFila(suya, 'equipo');
  await copiarFila(suya, 'legajo');
  await traerDecisiones(suya);
}

/** En un buen rato ninguna de sus copias dice nada. */
async function callan(suya: Preparacion): Promise<true> {
  let antes: number;
  do {
    antes = suya.noticias;
    await enUnRato(CALLA);
  } while (suya.noticias !== antes);
  return true;
}

/** Sigue la que no acabó al cerrar la aplicación o su ventana; contesta si había una. */
export async function retomarPreparacion(): Promise<boolean> {
  const cortada = await varemo.preparacionCortada().catch(() => null);
  if (cortada) void preparar(cortada, !cortada.sigue);
  return cortada !== null;
}

/**
 * Pase lo que pase con las primeras, la persona entra y la carpeta del cliente se copia. `callan`: alguna no contesta, y se
 * sigue esperando.
 */
async function dejarEntrar(
  suya: Preparacion,
  loPrimero: Promise<void>,
  callan: boolean,
): Promise<void> {
  // Hasta que las primeras acaben y la del cliente quede apuntada, la preparación no ha terminado.
  const terminar = async () => {
    await loPrimero;
    await varemo.terminaPreparacion(suya.trabajo).catch(() => {});
  };
  const cliente = copiarFila(suya, 'cliente', terminar);
  const pintar = (tarde: boolean) => {
    if (actual !== suya) return;
    entrar().disabled = false;
    poner('tarde', tarde);
    poner('ya', !tarde && Boolean(suya.cliente));
  };
  pintar(callan);
  await loPrimero;
  pintar(false);
  await cliente;
  if (actual !== suya) return;
  poner('tarda', false);
  poner('ya', false);
}

// --- Lo que llega del proceso principal

export function avanzo(va: AvanceDeCopia & { rol: Rol; trabajo: string }): void {
  // La que se preparaba antes puede seguir copiando sus carpetas.
  if (actual?.trabajo !== va.trabajo) return;
  actual.noticias++;
  FILAS[va.rol]?.avanzar(va, actual[va.rol] ?? '');
  if (va.nube?.archivos) pintarWindows(actual, va.nube);
}

/** En fila se dice a quién espera; en cuanto empieza, su avance toma ese lugar. */
function pintarTurno(copia: CopiaDeFondo): void {
  if (copia.total) return;
  FILAS.cliente.detalle(tieneOtraDelante(copia, todas()) ? EN_FILA : 'Copiando…');
}

export function cambioLaDeFondo(copia: CopiaDeFondo): void {
  if (actual?.trabajo !== copia.trabajo) return;
  const { ok = false, resultado = null, error = null, sinPermiso = false } = copia;
  const { ocupada = false, yaNoEsta = false } = copia;
  const como = { ok, resultado, error, sinPermiso, ocupada, yaNoEsta };
  if (copia.rol === 'cliente' && actual.alAcabar) {
    if (copiando(copia)) pintarTurno(copia);
    else {
      actual.alAcabar(como);
      actual.alAcabar = undefined;
    }
    // No se había terminado y la persona la pidió otra vez.
  } else if (copia.estado === 'copiando') pintarCopiando(copia.rol);
  else if (!copiando(copia)) pintarFin(actual, copia.rol, como);
}

/** La Mac ya pudo dar permiso. */
export function copiarLasSinPermiso(): void {
  if (vistaActual !== 'preparar' || !actual) return;
  for (const rol of actual.sinPermiso) void copiarFila(actual, rol);
}

export function iniciarPreparar(): void {
  entrar().addEventListener('click', entrarALaAuditoria);
  setInterval(() => {
    if (vistaActual === 'preparar') for (const rol of ROLES) FILAS[rol].alDia();
  }, 1000);
}
