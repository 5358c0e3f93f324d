// De una pantalla de la entrada a la que sigue, hasta el panel o el alta.

import { retomarPreparacion } from '../../../auditorias/copias/renderer/preparar.ts';
import { abrirNueva } from '../../../auditorias/lista/renderer/alta/iniciar.ts';
import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import type { AccountView } from '../../../cimientos/nube/comun/registros.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { guia, leerGuia } from '../../guia/renderer/estado.ts';
import { entrada } from './estado.ts';
import { vecinosDeLaEntrada as vecinos } from './vecinos.ts';

const NUBE_LENTA = 5000;
/** Lo que tarda una nube que sí contesta. */
const NUBE_PRONTA = 300;

/** Lo que llegue en ese tiempo; si no, lo otro. */
export const enTiempo = <T>(
  ms: number,
  llega: Promise<T>,
  siNo: () => T | Promise<T>,
): Promise<T> =>
  new Promise(listo => {
    const reloj = setTimeout(() => listo(siNo()), ms);
    const acabar = (valor: T | Promise<T>) => {
      clearTimeout(reloj);
      listo(valor);
    };
    llega.then(acabar, () => acabar(siNo()));
  });

let leyendo: Promise<AccountView> | null = null;

/** La cuenta del despacho; quienes la piden juntos esperan la misma respuesta. */
function cuenta(): Promise<AccountView> {
  leyendo ??= varemo.cuenta().finally(() => {
    leyendo = null;
  });
  return leyendo;
}

let callada = false;

/** Lo que se saca de la cuenta, si llega a tiempo. A una nube que ya hizo esperar no se le espera en cada pantalla. */
const deLaCuenta = (
  ms: number,
  que: (cuenta: AccountView) => boolean | Promise<boolean>,
  siNo: () => boolean | Promise<boolean>,
): Promise<boolean> =>
  enTiempo(
    callada ? NUBE_PRONTA : ms,
    cuenta().then(llego => {
      if (!llego.error) callada = false;
      return que(llego);
    }),
    () => {
      callada = true;
      return siNo();
    },
  );

export const hayAuditorias = async (): Promise<boolean> =>
  (await varemo.auditorias()).auditorias.length > 0;

/** Ve las copias del despacho. Con la nube lenta o caída vale lo último que se supo. */
export function veLasCopias(): Promise<boolean> {
  const recordado = () =>
    varemo.entrada().then(
      ({ veCopias }) => veCopias === true,
      () => false,
    );
  return deLaCuenta(
    NUBE_LENTA,
    ({ error, veVistas }) => (error ? recordado() : veVistas === true),
    recordado,
  );
}

export const leQuitaronElAcceso = (ms = NUBE_LENTA): Promise<boolean> =>
  deLaCuenta(
    ms,
    ({ sinAcceso }) => sinAcceso === true,
    () => false,
  );

/** Pregunta una vez de dónde son las leyes; contesta si lo preguntó. */
export async function preguntarLeyes({ desdeGuia = false } = {}): Promise<boolean> {
  const { faltanLeyes, pintarLeyes } = vecinos;
  const desde = vistaActual;
  if (!faltanLeyes || !pintarLeyes || !(await faltanLeyes().catch(() => false))) return false;
  await leerGuia();
  // Desde los primeros pasos se pregunta hasta que se sabe de qué despacho es.
  if (desdeGuia && !guia.actual?.despacho) return false;
  await pintarLeyes();
  if (vistaActual === desde) mostrar('leyes');
  return true;
}

/** Ve sus copias o ya no tiene acceso. Mientras el despacho no contesta no se sabe: el panel vuelve a preguntar. */
async function hayQueVerDelDespacho(): Promise<boolean> {
  const { delDespacho } = await varemo.entrada();
  return (
    delDespacho &&
    deLaCuenta(
      NUBE_LENTA,
      ({ error, veVistas }) => !!error || veVistas === true,
      () => true,
    )
  );
}

/** Lo último antes de trabajar: el panel o, en una compu sin nada que ver, su primera alta. */
export async function seguir(): Promise<void> {
  let desde = vistaActual;
  if ((await retomarPreparacion()) || (await preguntarLeyes())) return;
  // Con la nube lenta, quien picó ve que ya se abre.
  const tarda = setTimeout(() => {
    if (vistaActual !== desde) return;
    desde = 'abriendo';
    mostrar(desde);
  }, NUBE_PRONTA);
  const hayQueVer = await hayAuditorias()
    .then(hay => hay || hayQueVerDelDespacho())
    .catch(() => true);
  clearTimeout(tarda);
  const { iba } = entrada;
  entrada.iba = null;
  // La nube pudo tardar, y la persona irse a otra cosa.
  if (vistaActual !== desde) return;
  if (hayQueVer && iba !== 'alta') mostrar('asistente');
  else abrirNueva();
}

/** El «Continuar» de la cuenta de Claude. */
export async function continuarEntrada(): Promise<void> {
  void leerGuia();
  if (await preguntarLeyes({ desdeGuia: entrada.volverAGuia })) return;
  if (entrada.volverAGuia) regresarALaGuia();
  else await seguir();
}

/** Lo que se abrió desde los primeros pasos regresa a ellos. */
export function regresarALaGuia(): void {
  guia.modo = 'inicio';
  mostrar('guia');
}
