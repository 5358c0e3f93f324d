// La nube suma lo que manda cada compu de una auditoría. La que sigue a otra, porque la auditoría regresó de su respaldo
// o alguien se llevó su carpeta, trae adentro lo que aquélla ya mandó: de eso manda sólo lo que lleva de más.
import { join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

type Cifras = Record<string, unknown>;

/** Lo demás es de toda la auditoría, o del plan de Claude de esta compu. */
const SE_SUMAN = [
  ...['revisados', 'medidos', 'segundos_revision', 'segundos_agente'],
  ...['pct_semana', 'puntos'],
];

const menos = (lleva: Cifras, antes: Cifras): Cifras =>
  Object.fromEntries(
    Object.entries(lleva).map(([campo, valor]) => {
      const ya = antes[campo];
      if (!SE_SUMAN.includes(campo) || typeof valor !== 'number' || typeof ya !== 'number')
        return [campo, valor];
      return [campo, Math.max(0, Number((valor - ya).toFixed(2)))];
    }),
  );

interface DeQuien {
  /** Como la conoce esa nube: la de otro despacho no tiene nada de ella. */
  empresa: string;
  compu: string | null;
}

/** `lleva`: todo lo que dice su carpeta. */
export async function loDeEsta(
  puerta: Puerta,
  trabajo: string,
  { empresa, compu }: DeQuien,
  lleva: Cifras & { ejercicio: string },
): Promise<{ manda: Cifras; llego: () => Promise<void> }> {
  const ruta = join(trabajo, '_control', `tiempo_mandado_${lleva.ejercicio}.json`);
  const dicho = await puerta.leerJson(ruta);
  const mandado = esRegistro(dicho) && dicho.empresa === empresa ? dicho : {};
  const suyo = mandado.compu === compu ? mandado.antes : mandado.lleva;
  const antes = esRegistro(suyo) ? suyo : {};
  return {
    manda: menos(lleva, antes),
    async llego() {
      const queda = { empresa, compu, lleva, antes };
      if (JSON.stringify(queda) !== JSON.stringify(dicho))
        await puerta.escribir(ruta, JSON.stringify(queda));
    },
  };
}
