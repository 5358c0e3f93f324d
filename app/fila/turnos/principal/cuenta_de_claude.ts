// La cuenta de Claude de esta compu, recordada: preguntársela a Claude Code abre dos programas.
import type { ClaudeCodeStatus } from '../../../asistente/sesiones/principal/programa/claude.ts';

const HORA = 3_600_000;
const DURA = 6 * HORA;
/** Sin cuenta no arranca ningún papel, y la persona puede conectarla por su lado. */
const DURA_SIN_CUENTA = HORA / 12;

export type CuentaConectada = Extract<ClaudeCodeStatus, { instalado: true }>;

interface Piezas {
  /** Null si Claude Code no contestó. */
  preguntar: () => Promise<ClaudeCodeStatus | null>;
  ahora: () => number;
}

export type Cuenta = ReturnType<typeof crearCuenta>;

export function crearCuenta({ preguntar, ahora }: Piezas) {
  let sabido: { t: number; estado: ClaudeCodeStatus } | null = null;
  let preguntando: Promise<void> | null = null;
  /** Cuántas preguntas han salido y hasta cuál ya no cuentan: una lenta no tapa a la que salió después. */
  let empezadas = 0;
  let ultima = 0;

  const conectada = (): CuentaConectada | null =>
    sabido?.estado.instalado && sabido.estado.conectado ? sabido.estado : null;

  /** En Windows, con Linux apagado o trabado no se sabe de la cuenta: se pregunta en cuanto vuelva. */
  const sinLinux = () => sabido?.estado.instalado === false && sabido.estado.linux === false;

  const vale = () =>
    sabido !== null &&
    !sinLinux() &&
    Math.abs(ahora() - sabido.t) < (conectada() ? DURA : DURA_SIN_CUENTA);

  function volverAPreguntar(): Promise<void> {
    const orden = ++empezadas;
    const esta = preguntar().then(
      estado => {
        if (orden <= ultima) return;
        if (estado) {
          ultima = orden;
          sabido = { t: ahora(), estado };
        }
        // Lo que faltaba pudo dejar de faltar: se acaba de instalar, o de entrar.
        else if (!conectada()) sabido = null;
      },
      () => {},
    );
    preguntando = esta;
    return esta.finally(() => {
      if (preguntando === esta) preguntando = null;
    });
  }

  return {
    /** Lo último que se supo, sin preguntar; null si no hay cuenta conectada. */
    conectada,
    /** Lo que Claude Code dice de la cuenta, preguntándoselo si ya es viejo o si se `forza`. */
    async leerEstadoClaude(forza = false): Promise<ClaudeCodeStatus | null> {
      if (forza) await volverAPreguntar();
      else if (!vale()) await (preguntando ?? volverAPreguntar());
      return sabido?.estado ?? null;
    },
    /** La persona salió de su cuenta. */
    olvidarEstadoClaude(): void {
      sabido = null;
      preguntando = null;
      // Lo que venga en camino era de la otra cuenta.
      ultima = empezadas;
    },
  };
}
