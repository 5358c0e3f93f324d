// Copia una carpeta ajena de una auditoría. Quien copia es un programa del plugin; aquí se sigue su
// avance, se le cuenta a la página a un paso que se alcance a leer y se dice cómo acabó.

import { join } from 'node:path';
import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import {
  leerNegativa,
  porQueNo,
  ultimoJson,
} from '../../../cimientos/programas/principal/respuesta.ts';
import type { ProgramResult } from '../../../cimientos/programas/principal/tipos.ts';
import { type AvanceDeCopia, avanceVacio, leerRenglon, sinAvance } from '../comun/avance.ts';
import { copias as tabla } from '../comun/puente.ts';
import type { ComoAcabo, Copiado } from '../comun/registros.ts';

export const PROGRAMA = 'espejo_carpeta.py';
export const NO_SE_PUDO = 'No se pudo copiar esta carpeta: intenta otra vez.';
const OCUPADA = 'Ya se está copiando esta carpeta: espera a que termine.';
/** Lo que la página alcanza a enseñar. */
const CADA = 150;
/** Con lo que el programa dice que no lo dejaron leer, y que otra copia está en marcha. */
const CODIGO = { sinPermiso: 3, ocupada: 4 };

export const fallo = (error: string, como: Partial<ComoAcabo> = {}): ComoAcabo => ({
  ok: false,
  resultado: null,
  error,
  sinPermiso: false,
  ocupada: false,
  ...como,
});

/** `sin_permiso` se dice con su código o en la respuesta. */
export const noDejaLeer = ({ codigo, salida }: ProgramResult): boolean => {
  const dicho = ultimoJson(salida);
  return codigo === CODIGO.sinPermiso || (esRegistro(dicho) && dicho.sin_permiso === true);
};

export type CopiarCarpeta = (
  rol: Rol,
  trabajo?: string | null,
  alAvance?: (va: AvanceDeCopia) => void,
) => Promise<ComoAcabo>;

export function crearCopiar({
  abierta,
  estado,
  mac,
  programa,
}: Pick<Base, 'abierta' | 'estado' | 'mac' | 'programa'>) {
  let enCurso = 0;

  /** Mientras dure, la compu no se duerme y salir se pregunta. */
  async function contando<T>(copia: () => Promise<T>): Promise<T> {
    enCurso++;
    try {
      return await copia();
    } finally {
      enCurso--;
    }
  }

  /** Avisa en el momento o, si acaba de avisar, junta lo que siga en el siguiente aviso. */
  function crearAviso(rol: Rol, trabajo: string, va: AvanceDeCopia) {
    let ultimo = Number.NEGATIVE_INFINITY;
    let reloj: NodeJS.Timeout | undefined;
    const de = enSuAno(trabajo);
    const mandar = () => {
      clearTimeout(reloj);
      reloj = undefined;
      ultimo = performance.now();
      avisar(estado, tabla.alAvanceCopia, { ...va, rol, trabajo: de });
    };
    return {
      pronto() {
        reloj ??= setTimeout(mandar, Math.max(0, ultimo + CADA - performance.now()));
      },
      acabar() {
        if (reloj) mandar();
      },
    };
  }

  function comoAcabo(hecho: ProgramResult): ComoAcabo {
    const dicho = ultimoJson(hecho.salida);
    if (noDejaLeer(hecho))
      return fallo(`${mac ? 'Tu Mac' : 'Esta compu'} no deja que Varemo lea esta carpeta.`, {
        sinPermiso: true,
      });
    if (hecho.codigo === CODIGO.ocupada || (esRegistro(dicho) && dicho.ocupada === true))
      return fallo(OCUPADA, { ocupada: true });
    if (hecho.codigo === 0 && esRegistro(dicho))
      return { ...fallo(''), ok: true, error: null, resultado: dicho as unknown as Copiado };
    const salida = sinAvance(hecho.salida);
    const yaNoEsta = leerNegativa(salida).por === 'ya_no_esta';
    return fallo(porQueNo(salida, NO_SE_PUDO), yaNoEsta ? { yaNoEsta } : {});
  }

  async function correr(
    rol: Rol,
    trabajo: string,
    args: readonly string[],
    alAvance?: (va: AvanceDeCopia) => void,
  ): Promise<ComoAcabo> {
    const va = avanceVacio();
    const aviso = crearAviso(rol, trabajo, va);
    const hecho = await programa(PROGRAMA, [rol, ...args, '--json'], {
      cwd: trabajo,
      alRenglon(renglon) {
        if (!leerRenglon(renglon, va)) return;
        aviso.pronto();
        alAvance?.(va);
      },
    });
    aviso.acabar();
    return comoAcabo(hecho);
  }

  const copiarCarpeta: CopiarCarpeta = (rol, trabajo = abierta(), alAvance) =>
    contando(async () => {
      if (!trabajo) return fallo('No hay una auditoría abierta.');
      if (rol !== 'legajo') return correr(rol, trabajo, [], alAvance);
      // Del legajo se apunta todo lo que hay y se copian sus papeles; lo demás, cuando toque su rubro.
      const lista = join(trabajo, '_control', 'legajo_lista.tsv');
      const listado = await correr(rol, trabajo, ['--solo-listar', lista], alAvance);
      return listado.ok ? correr(rol, trabajo, ['--office-todo'], alAvance) : listado;
    });

  return { copiarCarpeta, comoAcabo, contando, trabajo: () => ({ copia: enCurso > 0 }) };
}
