// El Python con que se revisa lo que es de Python: el de la compu que trae los paquetes del plugin.
import { spawnSync } from 'node:child_process';
import { buscarPython } from '../app/cimientos/programas/principal/paquetes.mjs';
import { en } from './comun.mjs';

export const python = () =>
  process.env.VAREMO_PYTHON || buscarPython(process.env.PATH ?? '').completo || 'python3';

const COMPARAR = `
import re, sys
from importlib.metadata import PackageNotFoundError, version
def hay(nombre):
    try: return version(nombre)
    except PackageNotFoundError: return "ninguno"
pide = re.findall(r"^([\\w-]+)==([\\d.]+)$", open(sys.argv[1], encoding="utf-8").read(), re.M)
print(", ".join(f"{uno} {hay(uno)}" for uno, cual in pide if hay(uno) != cual))`;

/** Lo último que dice una revisión, si no corrió con las versiones de la lista: de otras no se sabe qué harían en un despacho. */
export function decirOtrasVersiones() {
  const lista = en('plugin', 'requirements.txt');
  const { stdout } = spawnSync(python(), ['-c', COMPARAR, lista], { encoding: 'utf8' });
  const otras = stdout === null ? 'sin Python' : stdout.trim();
  if (otras)
    console.log(
      `\n⚠ El plugin no corrió con las versiones de plugin/requirements.txt, que son las de un despacho, sino con: ${otras}`,
    );
}
