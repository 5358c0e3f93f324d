// «En Word», en el panel: la lista de la auditoría abierta la arma quien la sabe; la de una copia va como se lee.
// En `mensaje` se dice cómo salió.
//
//   await enWord(mensaje, () => varemo.socioWord(en), { nombre: 'Lo que se sostuvo', texto: markdown });
import { varemo } from '../../puente/renderer/puente.ts';
import type { Guardado } from '../comun/pedidos.ts';
import { decirAqui } from './aqui.ts';
import { soloVer } from './copia.ts';
import { visor } from './visor.ts';

export async function enWord(
  mensaje: HTMLElement,
  deLaAbierta: () => Promise<Guardado>,
  deLaCopia: { nombre: string; texto: string | null | undefined },
  listo = 'Guardado en Word.',
): Promise<void> {
  const { nombre, texto } = deLaCopia;
  const [empresa, ejercicio] = [visor?.empresa ?? '', String(visor?.ejercicio ?? '')];
  const decir = decirAqui(mensaje);
  const va = soloVer
    ? varemo.copiaEnWord({
        copia: { empresa: soloVer.empresa, compu: soloVer.compu, ejercicio },
        nombre,
        texto: texto ?? '',
        empresa,
      })
    : deLaAbierta();
  const hecho = await va.catch(() => ({ error: 'No se pudo armar el Word.' }));
  if ('error' in hecho) decir(hecho.error, { falla: true });
  else decir('ok' in hecho ? listo : '');
}
