// Lo que Claude Code dice de sí y de la cuenta, y si esa cuenta puede recibir datos de clientes.

export type ClaudeCodeStatus =
  | { instalado: false; linux?: boolean }
  | {
      instalado: true;
      version: string;
      conectado: boolean;
      metodo: string | null;
      plan: string | null;
      cuenta: string | null;
    };

/** Cuándo se confirmó que una cuenta personal no entrena con lo que se trabaja. */
export interface PrivacyConfirmation {
  confirmado: string;
  renovado?: string;
  plan: string | null;
}

/** Por cuenta; lo que se confirmó sin saber cuál era está en `SIN_CUENTA`. */
export type Privacidad = Readonly<Record<string, PrivacyConfirmation>>;

export const SIN_CUENTA = 'sin-cuenta';

type Estado = ClaudeCodeStatus | null | undefined;
type Conectada = Extract<ClaudeCodeStatus, { instalado: true }>;

export const conectada = (e: Estado): e is Conectada => e?.instalado === true && e.conectado;

/** Con un plan de empresa, o con una clave de API, nada de lo que se trabaja sirve para entrenar. */
export const deEmpresa = (e: Estado): boolean =>
  e?.instalado === true && (e.plan === 'team' || e.plan === 'enterprise' || e.metodo === 'api_key');

export const confirmada = (e: Estado, privacidad: Privacidad): boolean =>
  e?.instalado === true && Object.hasOwn(privacidad, e.cuenta || SIN_CUENTA);

/** La única regla de si esta cuenta puede recibir datos de clientes. */
export const lista = (e: Estado, privacidad: Privacidad): boolean =>
  conectada(e) && (deEmpresa(e) || confirmada(e, privacidad));
