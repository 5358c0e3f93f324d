// Cambiar de cuenta de Claude sin cortar nada: se espera a que nadie trabaje o se detiene lo que corre, y
// hasta entonces se sale. Desde que se pide hasta que hay otra cuenta, la fila no arranca papeles.

import type {
  ClaudeCodeStatus,
  Privacidad,
} from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { type LoQueTrabaja, quienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import { avisar, type Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { type ClaudeAccountView, decidir, vista as vistaDe } from '../comun/cuenta.ts';
import { claude as tabla } from '../comun/puente.ts';

const DETENIDO = 'Se detuvo para cambiar de cuenta de Claude; se puede volver a lanzar.';
const DE_LA_TERMINAL =
  'Esta compu usa la cuenta de Claude de la terminal (Varemo sin armar): sal de ella desde ahí.';
const NO_SALIO = 'No se pudo salir de la cuenta de Claude: vuelve a intentarlo.';
const NO_CONTESTO = 'Claude Code no alcanzó a contestar. Vuelve a revisar en un momento.';

const CADA_VEZ = 500;
const VECES = 60;

export interface PiezasDelCambio {
  estado: Estado;
  programa: CorrerPrograma;
  /** La cuenta, recordada; con `true` se le pregunta a Claude Code. */
  leerEstadoClaude: () => Promise<ClaudeCodeStatus | null>;
  /** Claude ya no la acepta, aunque Claude Code la dé por conectada. */
  rechazada: () => Promise<boolean>;
  leerPrivacidad: () => Promise<Privacidad>;
  planElegido: () => Promise<string | null>;
  trabaja: () => Promise<LoQueTrabaja>;
  /** Cuántos papeles de la fila tienen un proceso vivo. */
  corren: () => Promise<number>;
  escribirCompu: () => Promise<void>;
  vueltaFila: () => unknown;
  /** Corta lo que hace cada asistente. */
  detenerAsistentes: () => void;
  /** Cierra todo lo que habla con la cuenta; se vuelve a abrir con la otra. */
  cerrarAsistentes: () => void;
  /** La cuenta es la de la terminal de la persona, no la de la aplicación. */
  esDeLaTerminal: () => boolean;
  salir: () => Promise<boolean>;
  /** Lo que se sabía de la cuenta de antes: quién era y cuánto llevaba de su límite. */
  olvidar: () => void;
  pausa?: (ms: number) => Promise<unknown>;
}

/** Null si algo empezó a trabajar justo antes de salir: no se corta. */
type Hecho = { ok: true } | { error: string } | null;

export function crearCambio(piezas: PiezasDelCambio) {
  const { estado, escribirCompu, pausa = ms => new Promise(r => setTimeout(r, ms)) } = piezas;
  let espera = false;
  /** Va saliendo: nada arranca, y nadie más empieza a salir. */
  let saliendo: Promise<Hecho> | null = null;

  const quien = async () => quienTrabaja(await piezas.trabaja());

  async function vista(): Promise<ClaudeAccountView | { error: string }> {
    const [e, rechazada, trabaja, plan, privacidad] = await Promise.all([
      piezas.leerEstadoClaude(),
      piezas.rechazada(),
      // Mientras va saliendo ya no hay qué dejar de esperar, aunque algo se esté deteniendo.
      saliendo ? quienTrabaja({}) : quien(),
      piezas.planElegido().catch(() => null),
      piezas.leerPrivacidad(),
    ]);
    if (!e) return { error: NO_CONTESTO };
    const sale = espera || saliendo !== null;
    return vistaDe({ e, rechazada, trabaja, espera: sale, plan, privacidad });
  }

  async function avisarCambio(fallo?: string): Promise<void> {
    const suya = await vista();
    if (!('error' in suya))
      avisar(estado, tabla.alCambioCuenta, fallo ? { ...suya, aviso: fallo } : suya);
  }

  /** Contesta si se pudo: sin su cuenta, un papel que sigue corriendo se cortaría a la mitad. */
  async function detener(): Promise<boolean> {
    piezas.detenerAsistentes();
    // Regresan a la fila, que los vuelve a arrancar en cuanto haya otra cuenta.
    const orden = ['detener', '--motivo', DETENIDO, '--seguir', '--json'];
    const { codigo } = await piezas.programa('fila.py', orden);
    for (let vez = 0; vez < VECES && (await piezas.corren()) > 0; vez++) await pausa(CADA_VEZ);
    return codigo === 0 || (await piezas.corren()) === 0;
  }

  async function salir(deteniendo: boolean): Promise<Hecho> {
    await escribirCompu();
    if (deteniendo) {
      if (!(await detener())) return { error: NO_SALIO };
    } else if ((await quien()).ocupado) return null;
    piezas.cerrarAsistentes();
    if (!(await piezas.salir())) return { error: NO_SALIO };
    piezas.olvidar();
    return { ok: true };
  }

  /** Hasta el final, la fila está detenida; después la detiene que no haya cuenta. */
  function empezarASalir(deteniendo = false): Promise<Hecho> {
    // La marca va puesta antes del primer paso.
    saliendo ??= Promise.resolve()
      .then(() => salir(deteniendo))
      .catch(() => ({ error: NO_SALIO }))
      .then(async hecho => {
        saliendo = null;
        if (hecho) espera = false;
        await escribirCompu();
        if (hecho && 'ok' in hecho) {
          avisar(estado, tabla.alSalioClaude);
          // Para que cada papel que regresó a la fila diga que espera la cuenta.
          void piezas.vueltaFila();
        } else await avisarCambio();
        return hecho;
      });
    return saliendo;
  }

  async function preguntarDeNuevo() {
    const suya = await vista();
    return 'error' in suya ? suya : { preguntar: true as const, ...suya };
  }

  const respuestas: Pick<
    Respuestas<typeof tabla>,
    'cuentaClaude' | 'salirClaude' | 'noEsperarCuenta'
  > = {
    cuentaClaude: vista,

    async salirClaude(modo) {
      if (saliendo) return (await saliendo) ?? preguntarDeNuevo();
      // Antes de detener nada: de la cuenta de la terminal no se sale desde aquí.
      if (piezas.esDeLaTerminal()) return { error: DE_LA_TERMINAL };
      const que = decidir(modo, (await quien()).ocupado);
      if (que === 'salir' || que === 'detener')
        return (await empezarASalir(que === 'detener')) ?? preguntarDeNuevo();
      if (que === 'preguntar') return preguntarDeNuevo();
      espera = true;
      await escribirCompu();
      await avisarCambio();
      return vista();
    },

    async noEsperarCuenta() {
      espera = false;
      await escribirCompu();
      await avisarCambio();
      return vista();
    },
  };

  return {
    /** Ningún papel arranca: se va a cambiar de cuenta. */
    cambiaDeCuenta: () => espera || saliendo !== null,
    /** Ninguna sesión se abre con la cuenta que se está dejando. */
    vaSaliendo: () => saliendo !== null,
    /** Si se esperaba a que nadie trabajara y ya nadie trabaja, sale. */
    async revisarCambio(): Promise<void> {
      if (!espera || saliendo || (await quien()).ocupado) return;
      // Mientras se miraba, la persona pudo decidir quedarse.
      const hecho = espera ? await empezarASalir() : null;
      // Ya andaba en otra cosa, y creería que cambió.
      if (hecho && 'error' in hecho) await avisarCambio(hecho.error);
    },
    respuestas,
  };
}
