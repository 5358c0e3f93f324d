// Con qué cuenta de Claude trabaja Varemo, y qué se pregunta antes de cambiarla: nada se corta a la mitad.
import {
  type ClaudeCodeStatus,
  conectada,
  type Privacidad,
} from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import type { QuienTrabaja } from '../../../cimientos/nucleo/comun/trabaja.ts';
import { type ClientDataView, datosClientes } from './privacidad.ts';

export interface AccountSwitchQuestion {
  tipo: 'seguro' | 'trabaja';
  titulo: string;
  texto: string;
  principal: string;
  /** Detener lo que corre; null si nada corre. */
  detener: string | null;
  ayuda: readonly string[] | null;
}

export interface ClaudeAccountView {
  /** `sin_linux`: en Windows, mientras él no conteste no se sabe si la hay. */
  estado: 'sin_linux' | 'sin_claude' | 'sin_cuenta' | 'esperando' | 'conectada';
  texto: string;
  aviso: string | null;
  /** Lo que dice; lo que hace lo dice `estado`. */
  boton: string | null;
  pregunta: AccountSwitchQuestion;
  datos: ClientDataView | null;
}

export type ModoDeSalir = 'ahora' | 'esperar' | 'detener';

/** Donde no hay Claude Code, contesta un programa de Varemo; siempre se dice. */
export const esSuplente = (e: ClaudeCodeStatus): boolean =>
  e.instalado && e.version.includes('suplente');
export const CUENTA_DE_PRUEBA = 'la cuenta de prueba del asistente suplente';

const METODOS: Readonly<Record<string, string>> = {
  'claude.ai': 'tu cuenta de Claude',
  oauth_token: 'tu cuenta de Claude',
  api_key: 'una clave de API',
};
/** Claude Code no distingue Max de Ultra. */
const FAMILIAS: Readonly<Record<string, string>> = {
  pro: 'Pro',
  max: 'Max o Ultra',
  ultra: 'Ultra',
  team: 'Team',
  enterprise: 'Enterprise',
};

export function pregunta({ ocupado, lista, plural }: QuienTrabaja): AccountSwitchQuestion {
  if (!ocupado)
    return {
      tipo: 'seguro',
      titulo: '¿Cambiar de cuenta?',
      texto:
        'Varemo sale de esta cuenta de Claude y entras con la otra en la página de Anthropic. Lo que ya hiciste se queda como está.',
      principal: 'Salir y entrar con otra',
      detener: null,
      ayuda: null,
    };
  return {
    tipo: 'trabaja',
    titulo: 'Varemo está trabajando',
    texto: `Ahora ${plural ? 'trabajan' : 'trabaja'} ${lista}. Cambiar de cuenta a media tarea lo cortaría: espera a que termine o detenlo.`,
    principal: 'Esperar a que termine',
    detener: 'Detener y cambiar',
    ayuda: [
      'Al esperar, termina lo que corre, no arranca otro papel y en cuanto nada trabaja Varemo sale de esta cuenta. Lo que espera en la fila arranca con la cuenta nueva.',
      'Al detener, cada papel que corre regresa a pendiente, con su razón, y se vuelve a lanzar con la cuenta nueva; el asistente deja lo que hacía. Nada queda a medias.',
    ],
  };
}

interface LoQueSeSabe {
  e: ClaudeCodeStatus | null;
  /** Claude ya no la acepta, aunque Claude Code la dé por conectada. */
  rechazada?: boolean;
  trabaja: QuienTrabaja;
  /** Se espera a que nada trabaje para salir de la cuenta. */
  espera: boolean;
  /** El nombre del plan que la persona escogió. */
  plan: string | null;
  privacidad: Privacidad;
}

export function vista(sabido: LoQueSeSabe): ClaudeAccountView {
  const { e, rechazada, trabaja, espera, plan, privacidad } = sabido;
  const comun = { aviso: null, pregunta: pregunta(trabaja), datos: datosClientes(e, privacidad) };
  if (e?.instalado === false && e.linux === false)
    return {
      ...comun,
      estado: 'sin_linux',
      texto: 'El asistente trabaja dentro de Linux, que todavía no está listo en esta compu.',
      boton: null,
    };
  if (!e?.instalado)
    return {
      ...comun,
      estado: 'sin_claude',
      texto: 'Claude Code todavía no está en esta compu.',
      boton: null,
    };
  if (!conectada(e))
    return {
      ...comun,
      estado: 'sin_cuenta',
      texto: 'Sin cuenta de Claude: entra con la tuya para que Varemo trabaje.',
      boton: 'Entrar con Anthropic',
    };
  if (rechazada && !espera)
    return {
      ...comun,
      estado: 'sin_cuenta',
      texto: 'Claude ya no reconoce tu cuenta: entra otra vez para que Varemo trabaje.',
      boton: 'Entrar con Anthropic',
    };
  const suPlan = plan ?? FAMILIAS[e.plan ?? ''];
  const conQue = esSuplente(e) ? CUENTA_DE_PRUEBA : (METODOS[e.metodo ?? ''] ?? 'tu cuenta');
  const texto = `Conectada con ${conQue}${suPlan ? `, plan ${suPlan}` : ''}.`;
  if (!espera) return { ...comun, estado: 'conectada', texto, boton: 'Cambiar de cuenta' };
  const { ocupado, plural, lista } = trabaja;
  return {
    ...comun,
    estado: 'esperando',
    texto,
    aviso: ocupado
      ? `Cambias de cuenta en cuanto ${plural ? 'terminen' : 'termine'} ${lista}. Mientras, no arranca otro papel.`
      : 'Saliendo de esta cuenta…',
    boton: ocupado ? 'No esperar' : null,
  };
}

export function decidir(
  modo: unknown,
  ocupado: boolean,
): 'detener' | 'salir' | 'esperar' | 'preguntar' {
  if (modo === 'detener') return 'detener';
  if (!ocupado) return 'salir';
  return modo === 'esperar' ? 'esperar' : 'preguntar';
}
