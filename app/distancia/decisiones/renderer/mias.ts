// Lo que la persona decidió a distancia, como lo sabe la página: de aquí sale su lista, y en cada copia cómo va lo
// que ya decidió.
import {
  faltaQueEscojan,
  leTocaAprobar,
  llavePapel,
  type Papel,
} from '../../../cimientos/panel/comun/avance.ts';
import { enDespacho, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { firmaEsta } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { PideCambio } from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { esDeAntes } from '../../mirar/comun/control.ts';
import { ESPERAN_A_DISTANCIA, SIN_QUEDAR } from '../comun/clases.ts';
import { type CopiaALaVista, decisionEn, esperaElCambio } from '../comun/de_la_copia.ts';
import type {
  DecisionListView,
  DecisionRow,
  Objetos,
  RemoteDecisionType,
} from '../comun/registros.ts';

const CADA_MS = 60_000;

/** Null mientras no se lean. */
export let misDecisiones: DecisionListView | null = null;

const SIN_LEER: DecisionListView = {
  filas: [],
  pastillas: [],
  sinRed: false,
  error: null,
  resumen: '',
};

const alCambiar: (() => void)[] = [];

/** Cuántas veces ha cambiado. */
let vez = 0;
export const vezDeLasDecisiones = (): number => vez;
const avisar = () => {
  vez += 1;
  for (const f of alCambiar) f();
};

/** Corre cuando la lista ya es otra: quien enseñe algo decidido se pone al día. */
export const alCambiarDecisiones = (f: () => void): void => void alCambiar.push(f);

/** La copia que se ve; null si lo que se ve es una auditoría de esta compu. */
export function copiaALaVista(): CopiaALaVista | null {
  if (!soloVer) return null;
  const { empresa, compu, junta, aparte = [] } = soloVer;
  return { empresa, compu, junta, aparte, ejercicio: String(visor?.ejercicio ?? '') };
}

/** Lo que la persona ya decidió de eso en la copia que se ve. */
export function decisionDe<T extends RemoteDecisionType>(
  tipo: T,
  es: (objeto: Partial<Objetos[T]>) => boolean = () => true,
): DecisionRow | null {
  const copia = copiaALaVista();
  return copia && misDecisiones ? decisionEn(misDecisiones.filas, copia, tipo, es) : null;
}

const quedo = ({ estado }: DecisionRow) => !SIN_QUEDAR.includes(estado);

/** Lo último que decidió del que espera revisión. */
function decididoDe(tipo: 'aprobar' | 'cambio_papel', papel: Papel): DecisionRow | null {
  const llave = llavePapel(papel.rubro, papel.nombre);
  const es = (uno: { rubro?: string; papel?: string }) =>
    llavePapel(uno.rubro, uno.papel) === llave;
  return papel.estado === 'listo' ? decisionDe(tipo, es) : null;
}

/** Su aprobación, si sigue siendo de la versión que se ve. La que no quedó ya no cuenta si después le pidió un cambio. */
export function aprobacionDe(papel: Papel): DecisionRow | null {
  const [suya, cambio] = [decididoDe('aprobar', papel), decididoDe('cambio_papel', papel)];
  if (!suya || esDeAntes(suya, papel)) return null;
  return cambio && !quedo(suya) && quedo(cambio) && suya.decidida < cambio.decidida ? null : suya;
}

function cambioDe(papel: Papel): DecisionRow | null {
  const suyo = decididoDe('cambio_papel', papel);
  return suyo && quedo(suyo) && !esDeAntes(suyo, papel) ? suyo : null;
}

/** Le pidió un cambio, y el papel sigue como estaba. */
export const pidioCambio = (papel: Papel): boolean => cambioDe(papel) !== null;

/** Ya lo aprobó desde la copia que se ve, donde sigue como estaba hasta que se vuelva a subir. */
function yaLoAprobo(papel: Papel): boolean {
  const ya = aprobacionDe(papel);
  return ya !== null && quedo(ya);
}

/** Los cambios que se pidieron de lejos, en todas las compus que la llevan. */
function cambiosPedidos(): PideCambio[] {
  const otras = visor?.equipo?.espera?.compus ?? [];
  const deOtras = otras.flatMap(({ pendientes = [] }) =>
    pendientes.flatMap(({ papel = '', papeles = [], pideCambio, rubro = '' }) =>
      pideCambio ? [{ papel, papeles, pideCambio, rubro }] : [],
    ),
  );
  return [...(visor?.pendientes?.abiertas ?? []), ...deOtras];
}

const seRegreso = (papel: Papel): boolean =>
  esperaElCambio(papel, cambioDe(papel), cambiosPedidos());

/** Lo aprobó, o le pidió un cambio que todavía no lleva. */
export const yaLoDecidio = (papel: Papel): boolean =>
  yaLoAprobo(papel) || (pidioCambio(papel) && seRegreso(papel));

/** Le toca aprobarlo a quien mira la copia, y todavía no lo hace. El que se regresó con un cambio espera al encargado. */
export const faltaQueLoApruebe = (papel: Papel): boolean =>
  leTocaAprobar(papel, firmaEsta()) &&
  !faltaQueEscojan(papel) &&
  !yaLoAprobo(papel) &&
  !seRegreso(papel);

/** Si algo se ve distinto: dos listas con la misma firma se pintan igual. */
const firma = (lista: DecisionListView | null): string =>
  JSON.stringify([lista?.sinRed, lista?.filas]);

let ultima = 0;

/** Contesta si llegó una lista distinta. La que se pidió después manda, aunque otra tarde más. */
async function leer(forzar: boolean, sabidas = false): Promise<boolean> {
  ultima += 1;
  const esta = ultima;
  // Sin respuesta no se sabe nada nuevo: lo decidido sigue diciendo lo último que se supo.
  const lista = await varemo.misDecisiones({ forzar, sabidas }).catch(() => null);
  if (!lista || esta !== ultima) return false;
  const cambio = firma(lista) !== firma(misDecisiones);
  misDecisiones = lista;
  return cambio;
}

export async function refrescarDecisiones(forzar = false): Promise<void> {
  await leer(forzar);
  avisar();
}

/** Una que acaba de salir se ve en ese momento; lo demás llega al volver a leer la lista. */
export function anotarMandada(fila: DecisionRow): void {
  const { filas, ...lista } = misDecisiones ?? SIN_LEER;
  misDecisiones = { ...lista, filas: [fila, ...filas] };
  avisar();
  void refrescarDecisiones(true);
}

/** Ya se confirmó o se retiró: mientras la nube dice cómo quedó, no se ofrece otra vez. */
export function yaNoEspera(id: string): void {
  const { filas, ...lista } = misDecisiones ?? SIN_LEER;
  const sinOfrecerse = { confirmar: false, retirar: false };
  misDecisiones = {
    ...lista,
    filas: filas.map(una => (una.id === id ? { ...una, ...sinOfrecerse } : una)),
  };
}

let preguntando = false;

/**
 * Mientras algo espera, o la nube no contesta, se pregunta cómo va; si no, sólo se pone al día cuánto hace de cada una.
 * Contesta si hubo que volver a pintar.
 */
export async function vueltaDeLasDecisiones(): Promise<boolean> {
  const { filas = [], sinRed = false } = misDecisiones ?? {};
  if (preguntando || !enDespacho || filas.length === 0) return false;
  const espera = sinRed || filas.some(({ estado }) => ESPERAN_A_DISTANCIA.includes(estado));
  preguntando = true;
  const cambio = await leer(espera, !espera);
  preguntando = false;
  if (cambio) avisar();
  return cambio;
}

/** Al volver a la ventana: mientras, la persona pudo decidir lo mismo en su celular. */
async function alVolver(): Promise<void> {
  if (enDespacho && (await leer(false))) avisar();
}

export function iniciarMisDecisiones(): void {
  addEventListener('focus', () => void alVolver());
  setInterval(() => {
    if (document.visibilityState === 'visible') void vueltaDeLasDecisiones();
  }, CADA_MS);
}
