// Lo que decide el socio que firma: aquí con su programa, y desde una copia a distancia, por el mismo camino.
import { juntarEn } from '../../../asistente/chat/renderer/pedidos/juntas.ts';
import type {
  DesdeUnaCopia,
  Objetos,
  RemoteDecisionType,
  YaDecidido,
} from '../../../cimientos/panel/comun/a_distancia.ts';
import { aDistancia } from '../../../cimientos/panel/renderer/a_distancia.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { QuienFirma } from '../comun/firma.ts';

const NO_SE_PUDO = 'No se pudo; intenta otra vez.';

/** Si quien mira es el socio que firma esa auditoría. */
export const esElQueFirma = (firma: QuienFirma | null | undefined): boolean =>
  Boolean(firma?.persona_id) && firma!.persona_id === visor?.correcciones?.yo?.personaId;

/** Manda la decisión; contesta lo que dijo quien la anotó, o `error` con su frase. Nunca falla. */
export async function decideElSocio<T extends object>(
  aLoLejos: DesdeUnaCopia,
  aqui: () => Promise<T | { error: string }>,
): Promise<T | { error: string } | { mensaje: string }> {
  try {
    if (!soloVer) return await aqui();
    const mensaje = await aDistancia.decidir?.(aLoLejos);
    return mensaje ? { mensaje } : { error: NO_SE_PUDO };
  } catch (error) {
    return { error: (error instanceof Error && error.message) || NO_SE_PUDO };
  }
}

/** Si con lo decidido le toca hacer algo: al de la auditoría donde se decidió, con lo que se lee en el chat. */
export function decirleAlAsistente(
  que: string,
  quedo: { mensaje: string; paraElAsistente?: string },
  { trabajo }: { trabajo: Trabajo },
  visible: string,
): void {
  const { paraElAsistente: mensaje } = quedo;
  // Cada año tiene la suya, y la plática es una.
  if (mensaje) juntarEn(trabajo, { id: `${que}:${trabajo}`, mensaje, visible });
}

/**
 * En una copia, la suya que todavía va en camino: su pastilla toma el lugar de los botones. `es` deja fuera la que la copia
 * ya trae.
 */
export function decisionEnCamino<T extends RemoteDecisionType>(
  tipo: T,
  es?: (objeto: Partial<Objetos[T]>) => boolean,
): YaDecidido | null {
  const suya = soloVer ? (aDistancia.yaDecidio?.(tipo, es) ?? null) : null;
  return suya?.enCamino ? suya : null;
}
