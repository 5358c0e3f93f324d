// «En Word», en el panel: la lista de la auditoría abierta la arma quien la sabe; la de una copia va como se lee.
//
//   const hecho = await enWord(() => varemo.socioWord(enEsta()), { nombre: 'Lo que se sostuvo', texto: markdown });
import { vecinos } from '../../piezas/renderer/vecinos.ts';
import { varemo } from '../../puente/renderer/puente.ts';
import type { Guardado } from '../comun/pedidos.ts';
import { soloVer } from './copia.ts';
import { visor } from './visor.ts';

export async function enWord(
  deLaAbierta: () => Promise<Guardado>,
  deLaCopia: { nombre: string; texto: string | null | undefined },
): Promise<Guardado> {
  const { nombre, texto } = deLaCopia;
  const [empresa, ejercicio] = [visor?.empresa ?? '', String(visor?.ejercicio ?? '')];
  const de = visor?.trabajo;
  const siYaSeFue = vecinos.paraDecirDespues?.();
  const va = soloVer
    ? varemo.copiaEnWord({
        copia: { empresa: soloVer.empresa, compu: soloVer.compu, ejercicio },
        nombre,
        texto: texto ?? '',
        empresa,
      })
    : deLaAbierta();
  const hecho = await va.catch(() => ({ error: 'No se pudo armar el Word.' }));
  if (visor?.trabajo === de) return hecho;
  // Ya se ve otra: que se guardó lo dice la carpeta que se abre.
  if ('error' in hecho) siYaSeFue?.(hecho.error);
  return { cancelado: true };
}
