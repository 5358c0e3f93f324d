// Los discos que se conectan con Linux ya prendido. WSL le da los fijos que hay al arrancar y ninguno más, y el
// que se desconecta y regresa se le queda muerto: para los programas «no está», aunque Windows lo vea.
import type { Anotar } from '../../nucleo/principal/aparte.ts';
import { correrCorto } from '../../programas/principal/corto.ts';
import type { Corto } from './tipos.ts';

const ENTRE_VISTAZOS = 30_000;
/** El que no está conectado se espera: la persona lo conecta y vuelve a picar. */
const MIENTRAS_NO_ESTA = 3_000;

// Le da a la cuenta cada disco que no alcanza, y dice cuáles no pudo. El que sólo tarda en despertar se deja
// como está. El que no se pudo dar no deja su carpeta: vacía, parecería un disco sin nada.
const GUION = [
  'de=uid=$1,gid=$(getent passwd $1 | cut -d: -f4)',
  'shift',
  've() { timeout 9 ls $en > /dev/null && mountpoint -q $en; }',
  'for disco; do en=/mnt/$(echo $disco | tr A-Z a-z)',
  've',
  'case $? in 0 | 124) continue ;; esac',
  'umount -l $en',
  'mkdir -p $en',
  'timeout 20 mount -t drvfs $disco: $en -o $de >&2 && ve && continue',
  'umount -l $en',
  'rmdir $en',
  'echo $disco',
  'done',
  'exit 0',
].join('; ');

interface Piezas {
  /** Dónde está mountvol.exe, que dice los discos de esta compu (no los de red) sin tocarlos. */
  mountvol: string;
  /** Corre un programa dentro de Linux, como su administrador. */
  comoRoot: (...orden: string[]) => Promise<Corto>;
  uid: () => number;
  /** Las letras de los discos que Varemo usa. A Linux no se le da ningún otro: Windows no deja expulsar los suyos. */
  usados: ReadonlySet<string>;
  anotar: Anotar;
}

/** Contesta cuando Linux ya alcanza los discos conectados que Varemo usa, o no se pudo. Nunca falla. */
export function crearDiscos({ mountvol, comoRoot, uid, usados, anotar }: Piezas) {
  /** Hasta cuándo vale lo último que se vio de cada uno. */
  const vale = new Map<string, number>();
  const fallaron = new Set<string>();
  let va: Promise<unknown> = Promise.resolve();

  async function revisar(ahora: number) {
    const tocan = [...usados].filter(disco => ahora >= (vale.get(disco) ?? 0));
    if (tocan.length === 0) return;
    const { salida } = await correrCorto(mountvol, []);
    const conectados = new Set(Array.from(salida.matchAll(/^\s*([A-Z]):\\\s*$/gm), ([, d]) => d!));
    const estan = tocan.filter(disco => conectados.has(disco));
    const dicho =
      estan.length > 0 ? await comoRoot('/bin/sh', '-c', GUION, 'sh', `${uid()}`, ...estan) : null;
    const malos = dicho?.codigo === 0 ? dicho.salida.split('\n') : estan;
    for (const disco of tocan) {
      vale.set(disco, ahora + (estan.includes(disco) ? ENTRE_VISTAZOS : MIENTRAS_NO_ESTA));
      if (!malos.includes(disco)) fallaron.delete(disco);
      else if (!fallaron.has(disco)) {
        fallaron.add(disco);
        anotar(`linux: no alcanza el disco ${disco}:`);
      }
    }
  }

  return (ahora = performance.now()): Promise<unknown> => {
    va = va.then(() => revisar(ahora)).catch(() => {});
    return va;
  };
}
