// Lo que el socio decidió de una corrección al platicarla, viendo su copia.
import type { DecididoEnUnaCopia } from '../../../dudas/platicas/renderer/vecinos.ts';
import { decidirDistancia } from './decidir.ts';

/** Contesta por qué no salió, o null. */
export async function decidirDeSuPlatica(d: DecididoEnUnaCopia): Promise<string | null> {
  const { correccion, platica, ...suya } = d;
  const dicho = await decidirDistancia({
    ...suya,
    objeto: { correccion },
    ...(platica && { platica }),
  });
  if ('error' in dicho) return dicho.error;
  return 'yaVa' in dicho ? 'Esa decisión ya va en camino.' : null;
}
