// Quién es la persona de esta compu en su despacho: lo último que dijo la nube, para no preguntarle
// a cada rato y para saberlo también sin internet.
import { join } from 'node:path';
import type { Alta } from '../../nucleo/comun/registros.ts';
import { escribirSiSePuede, leerJsonYa } from '../../nucleo/principal/archivos.ts';
import { aLoMas } from '../../nucleo/principal/plazo.ts';
import type {
  AccountAnswer,
  AccountView,
  CloudConfig,
  CuentaLeida,
  WhoAmI,
} from '../comun/registros.ts';
import { veCopiasDe, yoDe } from '../comun/yo.ts';
import { leer } from './cuenta.ts';

/** Cada cuánto se le vuelve a preguntar a la nube. */
const CADA = 5 * 60_000;
/** Lo más que se espera a una nube lenta si ya se sabe quién es: después vale lo último que dijo. */
const PACIENCIA = 3000;
const TARDA: CuentaLeida = {
  error: 'No se pudo leer la cuenta de tu despacho: la nube tarda en contestar.',
};

interface Piezas {
  /** La carpeta de datos de la aplicación. */
  datos: string;
  configNube: () => Promise<CloudConfig | null>;
  /** Es de un despacho, y todavía no se puede leer cuál es su nube: por qué. */
  sinLeerla?: () => string | null;
  leerCuenta?: (config: CloudConfig | null) => Promise<CuentaLeida>;
  ahora?: () => number;
  paciencia?: number;
}

interface EnCamino<T> {
  llega: Promise<T>;
  pronto: Promise<T | null>;
}

/** Recibe cada cuenta que se lee, para guardar de ella lo que le toca a cada tema. */
export type AlLeerCuenta = (r: CuentaLeida) => unknown;

export interface Quien {
  /** Lo que se sabe ahora, sin esperar a la nube: al abrir, lo de la última vez. Null si no se sabe nada. */
  yoEnElDespacho(): WhoAmI | null;
  /** Lo mismo, sin preguntarle nada a la nube. */
  ultimoYo(): WhoAmI | null;
  /** Lo mismo, esperando la primera respuesta; si tarda, quién era la última vez. */
  esperarYo(): Promise<WhoAmI | null>;
  /** Lee la cuenta. Si mientras llegó una respuesta más nueva, contesta esa. */
  leerCuenta(): Promise<CuentaLeida>;
  /** La última cuenta leída, preguntando sólo si no hay; sin respuesta, o si tarda, con quién era. Null sin nube. */
  cuentaParaElReparto(): Promise<CuentaLeida | null>;
  /** La última que contestó la nube; la falla, si todavía no ha contestado ninguna. */
  ultimaCuenta(): CuentaLeida | null;
  /** Algo cambió en la cuenta: la próxima vez se pregunta otra vez, aunque sea pronto. */
  olvidarYo(): void;
  /** Esta compu entró a un despacho: nada de lo que se sabía vale. */
  olvidarCuenta(): void;
  /** Con la nube caída, a la vista le pone lo último que se supo. */
  recordarVeCopias(vista: AccountView, r: CuentaLeida): void;
  /** Lo último que se supo de si ve las copias del despacho. */
  veCopias(): boolean;
  alLeerCuenta(f: AlLeerCuenta): void;
  /** Se supo que la nube ya le da o le pide otra cosa a la persona: otro papel, las copias prendidas o apagadas, ningún acceso. */
  alCambiarAcceso(f: AlLeerCuenta): void;
}

export function crearQuien(piezas: Piezas): Quien {
  const { datos, configNube, leerCuenta: preguntar = leer, ahora = Date.now } = piezas;
  const { paciencia = PACIENCIA, sinLeerla = () => null } = piezas;
  const archivoYo = join(datos, 'yo.json');
  const archivoVeCopias = join(datos, 've_copias.json');
  const oyentes: AlLeerCuenta[] = [];
  const deSuAcceso: AlLeerCuenta[] = [];
  /** Cómo estaba eso la última vez que contestó; sin definir, en esta corrida no ha contestado. */
  let leDaba: string | undefined;

  // Las lecturas se numeran al salir: la que salió antes no pisa a la que salió después.
  let salieron = 0;
  let vigente: { turno: number; r: CuentaLeida | null } = { turno: 0, r: null };
  let ultima: CuentaLeida | null = null;
  /** Sin definir, está en su archivo. */
  let yo: WhoAmI | null | undefined;
  /** Null pide preguntar otra vez. */
  let leidoEn: number | null = null;
  let leyendo: EnCamino<void> | null = null;
  let primera: EnCamino<CuentaLeida> | null = null;

  /** `pronto` deja de esperar a lo que tarda: quien pregunta después ya no lo espera otra vez. */
  const enCamino = <T>(llega: Promise<T>): EnCamino<T> => ({
    llega,
    pronto: aLoMas(paciencia, llega).catch(() => null),
  });
  const loQueAlcance = <T>({ llega, pronto }: EnCamino<T>) => (ultimoYo() ? pronto : llega);

  async function leerEnOrden(): Promise<CuentaLeida> {
    const turno = ++salieron;
    const config = await configNube();
    const falta = config ? null : sinLeerla();
    const r = falta === null ? await preguntar(config) : { error: falta };
    if (turno < vigente.turno) return vigente.r ?? leerEnOrden();
    // Quedarse sin respuesta no vuelve vieja a una que todavía viene en camino.
    if (contesto(r)) vigente = { turno, r };
    // Quien lo haya leído: el papel que «Tu cuenta» dice es el que vale en el panel.
    yo = yoDeLaNube(r);
    // Desde aquí nadie decide como esa persona, tampoco al quedarse sin internet.
    if (r.noValida) olvidarQuienEra();
    return r;
  }

  const guardar = (archivo: string, valor: unknown) =>
    escribirSiSePuede(archivo, JSON.stringify(valor));

  function olvidarQuienEra() {
    yo = null;
    guardar(archivoYo, null);
  }

  /** Con la nube caída vale lo último que se supo; si quitó el acceso, nada. */
  function yoDeLaNube(r: CuentaLeida): WhoAmI | null {
    const nuevo = yoDe(r);
    if (nuevo && !nuevo.sinNube) guardar(archivoYo, nuevo);
    if (nuevo || r.noValida) return nuevo;
    return ultimoYo();
  }

  function ultimoYo(): WhoAmI | null {
    if (yo === undefined) yo = leerJsonYa(archivoYo) as WhoAmI | null;
    return yo;
  }

  function avisar(r: CuentaLeida) {
    decirles(oyentes, r);
    // Sin respuesta, vale lo último que se supo.
    if (!contesto(r)) return;
    const {
      ve_vistas,
      copia_socio,
      responsables,
      calidad_espera,
      relevos,
    }: Partial<AccountAnswer> = r.datos ?? {};
    const suyo = [ve_vistas, copia_socio, responsables, calidad_espera, relevos];
    const leDa = JSON.stringify([yoDe(r), ...suyo]);
    // Lo primero que contesta lo lee la página sola, menos que ya no tiene acceso.
    const cambio = leDa !== leDaba && (leDaba !== undefined || r.noValida === true);
    leDaba = leDa;
    if (cambio) decirles(deSuAcceso, r);
  }

  async function refrescar(): Promise<void> {
    try {
      const r = await leerEnOrden();
      if (contesto(r)) ultima = r;
      avisar(r);
    } catch {
      // Se queda lo que se sabía, hasta la siguiente vuelta.
    }
    leidoEn = ahora();
    leyendo = null;
  }

  function yoEnElDespacho(): WhoAmI | null {
    // Un reloj que se corrigió hacia atrás no la deja sin preguntar hasta esa hora.
    if (leidoEn === null || Math.abs(ahora() - leidoEn) > CADA) leyendo ??= enCamino(refrescar());
    return ultimoYo();
  }

  async function esperarYo(): Promise<WhoAmI | null> {
    yoEnElDespacho();
    if (leidoEn === null && leyendo) await loQueAlcance(leyendo);
    return ultimoYo();
  }

  async function leerCuenta(): Promise<CuentaLeida> {
    const r = await leerEnOrden();
    // Sin respuesta, lo que el despacho decidió sigue siendo lo último que se supo.
    if (contesto(r) || !ultima) ultima = r;
    avisar(r);
    return r;
  }

  async function leerLaPrimera(): Promise<CuentaLeida> {
    try {
      const r = await leerEnOrden();
      if (contesto(r)) ultima = r;
      return r;
    } finally {
      primera = null;
    }
  }

  async function cuentaParaElReparto(): Promise<CuentaLeida | null> {
    if (!(await configNube()) && sinLeerla() === null) return null;
    if (!ultima) primera ??= enCamino(leerLaPrimera());
    const r = ultima ?? (primera && (await loQueAlcance(primera))) ?? TARDA;
    if (contesto(r)) return r;
    const antes = ultimoYo();
    return antes ? { ...r, yo: antes } : r;
  }

  /** Lo que venga en camino ya es viejo: al llegar, se pregunta otra vez. */
  function olvidarYo() {
    vigente = { turno: salieron + 1, r: null };
    leidoEn = null;
  }

  function olvidarCuenta() {
    olvidarYo();
    ultima = null;
    // El papel que tenía en otro despacho no vale en éste.
    olvidarQuienEra();
  }

  const veCopias = () =>
    (leerJsonYa(archivoVeCopias) as { veVistas?: unknown } | null)?.veVistas === true;

  function recordarVeCopias(vista: AccountView, r: CuentaLeida) {
    const antes = veCopias();
    const ve = veCopiasDe(vista, r, antes);
    if (vista.error) vista.veVistas = ve;
    if (ve !== antes) guardar(archivoVeCopias, { veVistas: ve });
  }

  return {
    yoEnElDespacho,
    ultimoYo,
    esperarYo,
    leerCuenta,
    cuentaParaElReparto,
    ultimaCuenta: () => ultima,
    olvidarYo,
    olvidarCuenta,
    recordarVeCopias,
    veCopias,
    alLeerCuenta: f => void oyentes.push(f),
    alCambiarAcceso: f => void deSuAcceso.push(f),
  };
}

/** La falla de uno no detiene a los demás, ni a quien lo cuenta. */
function decirles(oyentes: readonly AlLeerCuenta[], dicho: CuentaLeida): void {
  for (const f of oyentes)
    Promise.resolve(dicho)
      .then(f)
      .catch(() => {});
}

/** La nube contestó, aunque fuera para decir que ya no hay acceso. */
const contesto = (r: CuentaLeida) => !r.error || r.noValida === true;

/** Quién firma la auditoría de ese año, o null si no se ha dicho. */
export function socioQueFirma(
  alta: Alta | null | undefined,
  ejercicio: string,
): { persona_id: string; nombre: string | null } | null {
  const socio = alta?.ejercicios?.[ejercicio]?.socio_firma;
  if (!socio?.persona_id) return null;
  return { persona_id: String(socio.persona_id), nombre: (socio.nombre as string) || null };
}
