// Con una cuenta personal, Anthropic puede entrenar con lo que se trabaja mientras la persona no lo
// apague. Nadie más que ella lo puede ver: aquí está lo que confirma, y cuándo se le vuelve a preguntar.
import {
  type ClaudeCodeStatus,
  conectada,
  deEmpresa,
  type Privacidad,
  SIN_CUENTA,
} from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { iso, texto } from '../../../cimientos/texto/comun/fecha.ts';

export const DIAS_RECORDAR = 90;
const DIA = 86_400_000;

export const DE_EMPRESA = 'Tu plan es de empresa: Anthropic no entrena con lo que trabajas.';
export const POR_APAGAR =
  'Tu plan es personal: apaga “Ayudar a mejorar Claude” en Configuración › Privacidad, para que Anthropic no entrene con los datos de tus clientes.';

export interface ClientDataView {
  estado: 'empresa' | 'sin_confirmar' | 'confirmado';
  texto: string;
  /** Ya pasaron tres meses: conviene que lo vuelva a ver. */
  recordar?: true;
}

/** Null sin una cuenta conectada. */
export function datosClientes(
  e: ClaudeCodeStatus | null,
  privacidad: Privacidad,
  ahora = Date.now(),
): ClientDataView | null {
  if (!conectada(e)) return null;
  if (deEmpresa(e)) return { estado: 'empresa', texto: DE_EMPRESA };
  const llave = e.cuenta || SIN_CUENTA;
  const suya = Object.hasOwn(privacidad, llave) ? privacidad[llave] : undefined;
  if (!suya) return { estado: 'sin_confirmar', texto: POR_APAGAR };
  const cuando = new Date(suya.renovado ?? suya.confirmado);
  return {
    estado: 'confirmado',
    texto: `Confirmaste el ${texto(iso(cuando))} que apagaste “Ayudar a mejorar Claude”.`,
    ...(ahora - cuando.getTime() >= DIAS_RECORDAR * DIA && { recordar: true }),
  };
}

/** Lo que queda anotado al confirmar: la primera vez no se pierde, y un plan que no se sabe no borra el de antes. */
export function confirmar(
  privacidad: Privacidad,
  { cuenta, plan = null }: { cuenta?: string | null; plan?: string | null },
  ahora = new Date(),
): Privacidad {
  const llave = cuenta || SIN_CUENTA;
  const antes = Object.hasOwn(privacidad, llave) ? privacidad[llave] : undefined;
  const cuando = ahora.toISOString();
  const nueva = antes
    ? { ...antes, renovado: cuando, plan: plan ?? antes.plan }
    : { confirmado: cuando, plan };
  return { ...privacidad, [llave]: nueva };
}
