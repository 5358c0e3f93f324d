// Lo que la página pide y escucha de la cuenta de Claude de la persona y de su privacidad.
import type {
  ClaudeCodeStatus,
  Privacidad,
} from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { avisa, pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { CodigoPegado } from './codigo.ts';
import type { ClaudeAccountView, ModoDeSalir } from './cuenta.ts';
import type { AccionDeTarjeta, ClaudeCodeCard } from './version/tarjeta.ts';

/** Sin saber de cuál se trata, es la cuenta con que se entró. */
export interface PorConfirmar {
  cuenta?: string | null;
  plan?: string | null;
}

type Falla = { error: string };
type AlSalir =
  | { ok: true }
  | Falla
  /** Algo empezó a trabajar mientras tanto: hay que volver a preguntar. */
  | ({ preguntar: true } & ClaudeAccountView)
  | ClaudeAccountView;

export const claude = {
  /** Null si Claude Code no alcanzó a contestar: no es lo mismo que no tener cuenta. */
  estado: pide<() => ClaudeCodeStatus | null>('claude:estado', { callada: true }),
  instalar: pide<() => { ok: true } | Falla>('claude:instalar'),
  /** Contesta cuando la persona acabó de entrar, o ya no va a entrar. */
  entrar: pide<() => boolean>('claude:entrar'),
  pegarCodigo: pide<(texto: string) => CodigoPegado>('claude:codigo'),
  abrirPaginaCodigo: pide<() => boolean>('claude:pagina-codigo'),
  /** Al código que se pasó le faltaba su segunda parte. */
  alEntrando: avisa<'incompleto'>('claude:entrando'),
  cuentaClaude: pide<() => ClaudeAccountView | Falla>('claude:cuenta', { callada: true }),
  salirClaude: pide<(modo: ModoDeSalir) => AlSalir>('claude:salir'),
  noEsperarCuenta: pide<() => ClaudeAccountView | Falla>('claude:no-esperar'),
  /** La espera para cambiar de cuenta empezó o acabó; conectada y con un aviso, no se pudo cambiar. */
  alCambioCuenta: avisa<ClaudeAccountView>('claude:cambio'),
  alSalioClaude: avisa('claude:salio'),
  privacidad: pide<() => Privacidad>('privacidad:leer', { callada: true }),
  /** Falso si el sistema no pudo abrir el navegador. */
  abrirPrivacidad: pide<() => boolean>('privacidad:abrir'),
  confirmarPrivacidad: pide<(de?: PorConfirmar) => Privacidad>('privacidad:confirmar'),
};

export const claudeCode = {
  /** La tarjeta que se ve de la versión de Claude Code, o null. */
  claudeCode: pide<() => ClaudeCodeCard | null>('claude-code:leer'),
  alClaudeCode: avisa<ClaudeCodeCard | null>('claude-code:aviso'),
  /** Contesta la que sigue; null la esconde. */
  accionClaudeCode:
    pide<(de: { accion: AccionDeTarjeta; clave: string }) => ClaudeCodeCard | null>(
      'claude-code:accion',
    ),
};
