// Lo que ninguna pantalla atrapó no interrumpe a nadie: queda en la bitácora.
import { varemo } from '../../puente/renderer/puente.ts';

function anotar(que: unknown): void {
  try {
    varemo.anotar(`error en la pantalla: ${que}`);
  } catch {
    // Sin bitácora no hay dónde decirlo.
  }
}

export function iniciarErrores(): void {
  addEventListener('error', e => anotar(e.message));
  addEventListener('unhandledrejection', e => anotar(e.reason?.message ?? e.reason));
}
