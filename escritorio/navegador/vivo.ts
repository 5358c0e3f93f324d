// Mantiene un navegador encendido con una sola ventana, y avisa cuando se cierra o se cae.
import { lstat, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as espera } from 'node:timers/promises';
import { buscarNavegadores } from './buscar.mjs';
import { type Apariencia, canales } from './perfil.ts';
import { acabarElDeAntes, type Encendido, encender, type Fin, type Navegador } from './proceso.ts';
import type { Datos, Protocolo } from './protocolo.ts';
import { ORIGEN } from './servidor.ts';

/** La ventana del navegador: su sesión y su nombre. */
export interface Marco {
  protocolo: Protocolo;
  sesion: string;
  objetivo: string;
  /** El tamaño que tiene puesto su página. */
  zoom: number;
  /** La cerraron antes de que alguien la vigilara. */
  cerrada?: boolean;
}

export const sigueAbierta = ({ protocolo, objetivo }: Marco): Promise<boolean> =>
  protocolo.pedir('Target.getTargetInfo', { targetId: objetivo }).then(
    () => true,
    () => false,
  );

interface Oyentes {
  alSuceso(metodo: string, datos: Datos): void;
  /** Se cerró la ventana, y con ella el navegador. */
  alCerrarse(): void;
  /** El navegador murió con la ventana abierta. */
  alMorir(fin: Fin): void;
  /** Se cayó su página, y el navegador sigue. */
  alCaerse(estado: string, salida: number): void;
}

const INTENTOS = 10;

/** Lo que se le pide al navegador para enterarse de su ventana. */
const ESCUCHAR: [string, Datos?][] = [
  ['Page.enable'],
  ['Runtime.enable'],
  ['Log.enable'],
  ['Inspector.enable'],
  ['Page.setLifecycleEventsEnabled', { enabled: true }],
];

export interface NavegadorVivo {
  readonly marco: Marco;
  cerrar(): Promise<void>;
}

/** Lo que se espera a una ventana que ya se ve y no obedece. */
const MUDA = 1_000;
/** Un navegador que ni siquiera contesta. Una compu lenta tarda en abrirlo: se le espera según lo que tarde. */
const MUDO = 8_000;

const FALTA = 'Falta un navegador: instala Chromium, Chrome o Edge y vuelve a intentar.';
const NO_ARRANCO = 'No se pudo abrir la ventana de Varemo: el navegador no arrancó.';
const NO_LO_DEJAN =
  'Quien administra esta compu no deja que Varemo use su navegador como ventana. Instala otro (Chromium, Chrome o Edge), o pídele que permita en él “DeveloperToolsAvailability” y “RemoteDebuggingAllowed”.';
const NO_CONTESTA =
  'No se pudo abrir la ventana de Varemo: el navegador no contestó. Espera un momento y abre Varemo otra vez; si sigue igual, instala otro (Chromium, Chrome o Edge).';

type Pedido = Omit<Encendido, 'programa' | 'apariencia'> & { apariencia: Apariencia };
type Estorbo = 'no lo dejan' | 'no contesta';
type Intento = NavegadorVivo | 'se cerró' | Estorbo;

/** El primero de la compu que se deje. El que sirvió la última vez va antes. */
export async function abrirNavegador(como: Pedido, oyentes: Oyentes): Promise<NavegadorVivo> {
  const programas = buscarNavegadores();
  if (programas.length === 0) throw new Error(FALTA);
  const recuerdo = `${como.perfil}.programa`;
  const ultimo = await readFile(recuerdo, 'utf8').catch(() => programas[0]);
  programas.sort((a, b) => Number(b === ultimo) - Number(a === ultimo));
  let frase = NO_ARRANCO;
  for (const programa of programas) {
    const vivo = await insistir({ ...como, programa }, oyentes);
    if (typeof vivo === 'object') {
      if (programa !== ultimo) await writeFile(recuerdo, programa).catch(() => {});
      return vivo;
    }
    if (vivo === 'no lo dejan') frase = NO_LO_DEJAN;
    else if (vivo === 'no contesta' && frase === NO_ARRANCO) frase = NO_CONTESTA;
  }
  throw new Error(frase);
}

/** Uno que todavía se está cerrando no deja entrar a otro en su carpeta: se insiste un poco. */
async function insistir(como: Pedido & Encendido, oyentes: Oyentes): Promise<Intento> {
  for (let intento = 0; intento < INTENTOS; intento++) {
    const navegador = encender(como);
    const marco = await Promise.race([
      primeraVentana(navegador),
      noObedece(navegador, como.perfil),
    ]);
    if (typeof marco === 'string') {
      await navegador.matar();
      return marco;
    }
    if (marco) {
      if (navegador.conZoom) marco.zoom = como.apariencia.zoom;
      if (!como.sinVentana) prepararHoja(marco, como.apariencia.fondo);
      return vigilar(navegador, marco, oyentes);
    }
    await espera(200);
    if (intento === INTENTOS / 2) acabarElDeAntes(como.perfil);
  }
  return 'se cerró';
}

/** En lo que se ve antes de la página no hay guion: ni sus teclas ni el clic derecho abren lo del navegador. */
const QUIETA = `if (location.protocol === 'data:')
  for (const que of ['keydown', 'contextmenu']) addEventListener(que, e => e.preventDefault());`;

function prepararHoja({ protocolo, sesion }: Marco, fondo: string) {
  const pedir = (metodo: string, datos: Datos) =>
    void protocolo.pedir(metodo, datos, sesion).catch(() => {});
  const [r, g, b] = canales(fondo);
  // Entre una página y otra no se ve un blanco.
  pedir('Emulation.setDefaultBackgroundColorOverride', { color: { r, g, b, a: 1 } });
  pedir('Page.addScriptToEvaluateOnNewDocument', { source: QUIETA, runImmediately: true });
}

/** Cuánto tardó el navegador en tomar su carpeta, que es de lo primero que hace. */
async function empezo(perfil: string): Promise<number> {
  const desde = Date.now();
  // Uno que se cayó deja el suyo, que es viejo.
  const esNuevo = async (candado: string) => {
    const datos = await lstat(join(perfil, candado)).catch(() => null);
    return !!datos && datos.mtimeMs > desde - 1000;
  };
  while (!(await esNuevo('SingletonLock')) && !(await esNuevo('lockfile')))
    await espera(100, null, { ref: false });
  return Date.now() - desde;
}

/** Se resuelve si la ventana ya se ve y el navegador no deja tomarla. */
function laNiega({ protocolo }: Navegador): Promise<void> {
  return new Promise(listo => {
    let tomada = false;
    async function probar(targetId: string) {
      await espera(MUDA, null, { ref: false });
      if (tomada) return;
      const quien = { targetId, flatten: true };
      await protocolo.pedir('Target.attachToTarget', quien).catch(({ message }) => {
        if (/not allowed/i.test(message)) listo();
      });
    }
    protocolo.alSuceso(({ metodo, datos }) => {
      if (datos?.targetInfo?.type !== 'page') return;
      if (metodo === 'Target.attachedToTarget') tomada = true;
      else if (metodo === 'Target.targetCreated') void probar(datos.targetInfo.targetId);
    });
  });
}

/** Se resuelve sólo si el navegador no deja que la aplicación tome su ventana, o si ya tardó demasiado en darla. */
async function noObedece(navegador: Navegador, perfil: string): Promise<Estorbo> {
  const callado = empezo(perfil).then(tardo =>
    espera(Math.max(MUDO, 10 * tardo), 'no contesta' as const, { ref: false }),
  );
  const loNiega = Promise.race([navegador.impedido, laNiega(navegador)]);
  return Promise.race([loNiega.then(() => 'no lo dejan' as const), callado]);
}

/** Null si el navegador acabó antes de tenerla. */
export function primeraVentana({ protocolo, acabado }: Navegador): Promise<Marco | null> {
  const conectada = new Promise<Marco>(listo => {
    let marco: Marco | undefined;
    protocolo.alSuceso(({ metodo, datos }) => {
      if (metodo === 'Target.attachedToTarget' && datos.targetInfo.type === 'page') {
        marco ??= {
          protocolo,
          sesion: datos.sessionId,
          objetivo: datos.targetInfo.targetId,
          zoom: 1,
        };
        listo(marco);
      } else if (marco && metodo === 'Target.targetDestroyed' && datos.targetId === marco.objetivo)
        marco.cerrada = true;
    });
  });
  const enganche = { autoAttach: true, waitForDebuggerOnStart: false, flatten: true };
  void protocolo.pedir('Target.setDiscoverTargets', { discover: true }).catch(() => {});
  void protocolo.pedir('Target.setAutoAttach', enganche).catch(() => {});
  return Promise.race([conectada, acabado.then(() => null)]);
}

function vigilar(navegador: Navegador, marco: Marco, oyentes: Oyentes): NavegadorVivo {
  const { protocolo, acabado } = navegador;
  let abierta = true;
  function seCerro() {
    if (!abierta) return;
    abierta = false;
    // Quien la abre todavía puede estar tomándola.
    void navegador.cerrar().then(() => setImmediate(oyentes.alCerrarse));
  }
  // Con la compu ocupada, que se abrió y que la cerraron se saben a la vez.
  if (marco.cerrada) seCerro();

  const pedir = (metodo: string, datos?: Datos, sesion?: string) =>
    void protocolo.pedir(metodo, datos, sesion).catch(() => {});
  for (const [metodo, datos] of ESCUCHAR) pedir(metodo, datos, marco.sesion);
  const permissions = ['clipboardReadWrite', 'clipboardSanitizedWrite'];
  pedir('Browser.grantPermissions', { origin: ORIGEN, permissions });

  protocolo.alSuceso(({ metodo, datos, sesion }) => {
    if (sesion === marco.sesion) oyentes.alSuceso(metodo, datos);
    else if (
      metodo === 'Target.attachedToTarget' &&
      datos.targetInfo.type === 'page' &&
      datos.targetInfo.targetId !== marco.objetivo
    )
      // No hay más ventanas que la suya. Cerrarla mientras nace tumba al navegador: se espera tantito.
      setTimeout(pedir, 300, 'Target.closeTarget', { targetId: datos.targetInfo.targetId });
    else if (metodo === 'Target.targetCrashed' && datos.targetId === marco.objetivo)
      oyentes.alCaerse(datos.status, datos.errorCode);
    else if (metodo === 'Target.targetDestroyed' && datos.targetId === marco.objetivo) seCerro();
  });
  void acabado.then(fin => {
    if (abierta) oyentes.alMorir(fin);
  });
  return {
    marco,
    async cerrar() {
      abierta = false;
      await navegador.cerrar();
    },
  };
}
