// Mantiene un navegador encendido con una sola ventana, y avisa cuando se cierra o se cae.
import { setTimeout as espera } from 'node:timers/promises';
import { buscarNavegador } from './buscar.mjs';
import { type Encendido, encender, type Navegador } from './proceso.ts';
import type { Datos, Protocolo } from './protocolo.ts';
import { ORIGEN } from './servidor.ts';

/** La ventana del navegador: su sesión y su nombre. */
export interface Marco {
  protocolo: Protocolo;
  sesion: string;
  objetivo: string;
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
  alMorir(): void;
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

/** Un navegador que todavía se está cerrando no deja entrar a otro en su carpeta: se insiste un poco. */
export async function abrirNavegador(
  como: Omit<Encendido, 'programa'>,
  oyentes: Oyentes,
): Promise<NavegadorVivo> {
  const programa = buscarNavegador();
  if (!programa)
    throw new Error('Falta un navegador: instala Chromium, Chrome o Edge y vuelve a intentar.');
  for (let intento = 0; intento < INTENTOS; intento++) {
    const navegador = encender({ programa, ...como });
    const marco = await primeraVentana(navegador);
    if (marco) return vigilar(navegador, marco, oyentes);
    await espera(200);
  }
  throw new Error('No se pudo abrir la ventana de Varemo: el navegador no arrancó.');
}

/** Null si el navegador acabó antes de tenerla. */
export function primeraVentana({ protocolo, acabado }: Navegador): Promise<Marco | null> {
  const conectada = new Promise<Marco>(listo => {
    protocolo.alSuceso(({ metodo, datos }) => {
      if (metodo === 'Target.attachedToTarget' && datos.targetInfo.type === 'page')
        listo({ protocolo, sesion: datos.sessionId, objetivo: datos.targetInfo.targetId });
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

  const pedir = (metodo: string, datos?: Datos, sesion?: string) =>
    void protocolo.pedir(metodo, datos, sesion).catch(() => {});
  for (const [metodo, datos] of ESCUCHAR) pedir(metodo, datos, marco.sesion);
  const permissions = ['clipboardReadWrite', 'clipboardSanitizedWrite'];
  pedir('Browser.grantPermissions', { origin: ORIGEN, permissions });

  protocolo.alSuceso(({ metodo, datos, sesion }) => {
    if (sesion === marco.sesion) oyentes.alSuceso(metodo, datos);
    else if (metodo === 'Target.attachedToTarget' && datos.targetInfo.type === 'page')
      // No hay más ventanas que la suya. Cerrarla mientras nace tumba al navegador: se espera tantito.
      setTimeout(pedir, 300, 'Target.closeTarget', { targetId: datos.targetInfo.targetId });
    else if (metodo === 'Target.targetDestroyed' && datos.targetId === marco.objetivo && abierta) {
      abierta = false;
      void navegador.cerrar().then(oyentes.alCerrarse);
    }
  });
  void acabado.then(() => {
    if (abierta) oyentes.alMorir();
  });
  return {
    marco,
    async cerrar() {
      abierta = false;
      await navegador.cerrar();
    },
  };
}
