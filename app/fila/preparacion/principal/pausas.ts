// Vigila las preparaciones de todas las auditorías: las pausa cuando la cuenta llega a la reserva de
// su límite, las sigue cuando se renueva y retoma las que se cortaron.

import type { SesionesDeLaApp } from '../../../asistente/sesiones/principal/crear.ts';
import { crearReintentos } from '../../../asistente/sesiones/principal/registro/reintentos.ts';
import type { Anotar } from '../../../cimientos/nucleo/principal/aparte.ts';
import type { Estado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { Registro } from '../../../cimientos/nucleo/principal/registro.ts';
import {
  decidir,
  enReserva,
  esperaOtraCuenta,
  mensajePausa,
  mensajeRetomar,
  mensajeSeguir,
  type QueSeSabe,
  type ReserveState,
  type UsoDeClaude,
} from './pausa.ts';
import type { Preparaciones } from './preparacion.ts';

const DIEZ_MINUTOS = 10 * 60_000;
/** Cuántas veces más se le pide seguir si no lo hizo: Claude pudo no contestar a esa hora. */
const REPETIR = 3;

export interface PiezasDePausas {
  foto: boolean;
  estado: Pick<Estado, 'carpeta'>;
  registro: Pick<Registro, 'leerRegistro'>;
  preparaciones: Pick<Preparaciones, 'prepDe'>;
  sesiones: Pick<
    SesionesDeLaApp,
    'asistentes' | 'trabaja' | 'quedoAMedias' | 'cuentaListaParaClientes'
  >;
  anotar: Anotar;
  /** Lo que se sabe del límite de uso; con null, sólo se retoma lo que se cortó. */
  limites: {
    leer(): UsoDeClaude | null;
    /** Lo mismo, preguntándolo antes si tiene más de esa edad. */
    alDia(edad: number): Promise<UsoDeClaude | null>;
    /** Cuándo se cambió de cuenta, si se cambió desde que abrió la aplicación. */
    cuentaDesde(): number | null;
  } | null;
  ahora?(): number;
}

/** Ya se le pidió seguir tras esa pausa. */
interface Seguir {
  pausa: string;
  veces: number;
  /** Cuándo se le pidió, o se le vio trabajar por última vez. */
  cuando: number;
}

/** Dos lecturas de la misma renovación pueden decirla con unos minutos de diferencia. */
const esLaMisma = (una: ReserveState | undefined, otra: ReserveState) =>
  una?.ventana === otra.ventana && Math.abs((una.hasta ?? 0) - (otra.hasta ?? 0)) <= DIEZ_MINUTOS;

export function crearPausas(piezas: PiezasDePausas) {
  const { estado, limites, sesiones, ahora = Date.now } = piezas;
  const { prepDe } = piezas.preparaciones;
  /** El último aviso a cada auditoría, para no repetirlo. */
  const avisadas = new Map<string, { pausa?: ReserveState; sigue?: Seguir }>();
  /** Las que ya se vieron desde que abrió la aplicación. */
  const vistas = new Set<string>();
  const reintentos = crearReintentos({ ...sesiones, ahora });
  let revisando: Promise<void> | null = null;

  const viva = (trabajo: string) => {
    const entrada = sesiones.asistentes.de(trabajo);
    return Boolean(entrada?.sesion && !entrada.cerrando);
  };

  /** Le habla al asistente; si no tiene sesión y no es la que se ve, se abre una por detrás. */
  async function decir(trabajo: string, mensaje: string): Promise<boolean> {
    if (!(await sesiones.cuentaListaParaClientes())) return false;
    if (!viva(trabajo)) {
      const seVe = trabajo === estado.carpeta;
      // La de la pantalla la abre la pantalla: se le dice en otra vuelta. Si se cayó, quizá nadie la ve.
      if (seVe && !sesiones.quedoAMedias(trabajo)) return false;
      if (!(await sesiones.asistentes.abrir(trabajo, { detras: !seVe }))) return false;
    }
    return sesiones.asistentes.enviar(trabajo, mensaje);
  }

  function pausar(trabajo: string, reserva: ReserveState): void {
    if (esLaMisma(avisadas.get(trabajo)?.pausa, reserva)) return;
    const mensaje = mensajePausa(reserva, ahora());
    if (sesiones.asistentes.enviar(trabajo, mensaje, { ahora: true }))
      avisadas.set(trabajo, { pausa: reserva });
  }

  async function seguir(trabajo: string, como: QueSeSabe): Promise<void> {
    const pausa = String(como.prep?.pausa?.desde);
    const previo = avisadas.get(trabajo)?.sigue;
    const yaSePidio = previo?.pausa === pausa ? previo : null;
    if (yaSePidio && como.trabaja) yaSePidio.cuando = ahora();
    const espera =
      yaSePidio && (yaSePidio.veces > REPETIR || ahora() - yaSePidio.cuando < DIEZ_MINUTOS);
    if (!limites || espera || !(await sesiones.cuentaListaParaClientes())) return;
    // El dato puede ser de antes de la renovación, y la persona pudo pausarla mientras tanto.
    const uso = await limites.alDia(DIEZ_MINUTOS);
    const prep = await prepDe(trabajo);
    if (decidir({ ...como, prep, uso, ahora: ahora() }) !== 'seguir') return;
    if (await decir(trabajo, mensajeSeguir({ otraCuenta: esperaOtraCuenta(como) })))
      avisadas.set(trabajo, {
        sigue: { pausa, veces: (yaSePidio?.veces ?? 0) + 1, cuando: ahora() },
      });
  }

  async function revisar(trabajo: string): Promise<void> {
    const prep = await prepDe(trabajo);
    if (prep?.estado !== 'en_curso') {
      vistas.add(trabajo);
      return;
    }
    const recienAbierta = !vistas.has(trabajo);
    const como = {
      prep,
      trabaja: sesiones.trabaja(trabajo),
      uso: limites?.leer() ?? null,
      cuentaDesde: limites?.cuentaDesde() ?? null,
      ahora: ahora(),
      seCorto: reintentos.toca(trabajo) || recienAbierta,
    };
    const que = decidir(como);
    const reserva = enReserva(como.uso, como.ahora);
    if (que === 'retomar') {
      if (!(await decir(trabajo, mensajeRetomar({ recienAbierta })))) return;
      vistas.add(trabajo);
      reintentos.pedido(trabajo);
      piezas.anotar(
        'preparación: quedó en curso sin pausa (se cortó); se le pidió seguir donde quedó',
      );
      return;
    }
    // Una que se cortó con la cuenta en su reserva se retoma cuando se renueve.
    if (viva(trabajo) && (que || como.trabaja || !reserva)) vistas.add(trabajo);
    if (que === 'pausar' && reserva) pausar(trabajo, reserva);
    if (que === 'seguir') await seguir(trabajo, como);
  }

  async function revisarTodas(): Promise<void> {
    // Lo que falle con una no detiene a las demás; se intenta en la siguiente vuelta.
    for (const trabajo of piezas.registro.leerRegistro().recientes)
      await revisar(trabajo).catch(() => {});
  }

  return {
    /** Una vuelta a la vez: quien la pide a la mitad espera la misma. */
    revisarPausas(): Promise<void> {
      if (piezas.foto) return Promise.resolve();
      revisando ??= revisarTodas().finally(() => {
        revisando = null;
      });
      return revisando;
    },
  };
}
