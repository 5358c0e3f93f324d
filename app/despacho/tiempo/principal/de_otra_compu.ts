// La nube suma lo que manda cada compu de una auditoría. La que sigue a otra, porque la auditoría regresó de su respaldo
// o alguien se llevó su carpeta, trae adentro lo que aquélla ya mandó: de eso manda sólo lo que lleva de más.
import { join } from 'node:path';
import type { Puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

type Cifras = Record<string, unknown>;

/** Lo demás es de toda la auditoría, o del plan de Claude de esta compu. */
const SE_SUMAN = [
  'revisados',
  'medidos',
  'segundos_revision',
  'segundos_agente',
  'pct_semana',
  'puntos',
];

interface DeQuien {
  /** Como la conoce esa nube: la de otro despacho no tiene nada de ella. */
  empresa: string;
  compu: string | null;
}

const cifra = (suyas: unknown, campo: string) => Number((esRegistro(suyas) && suyas[campo]) || 0);

/** `lleva`: todo lo que dice su carpeta. */
export async function loDeEsta(
  puerta: Puerta,
  trabajo: string,
  { empresa, compu }: DeQuien,
  lleva: Cifras & { ejercicio: string },
): Promise<{ manda: Cifras; llego: () => Promise<void> }> {
  const ruta = join(trabajo, '_control', `tiempo_mandado_${lleva.ejercicio}.json`);
  const dicho = await puerta.leerJson(ruta);
  const mandado = esRegistro(dicho) && dicho.empresa === empresa ? dicho.compus : null;
  // Regresó de un respaldo que no decía cuánto mandó cada una: todo lo que trae ya cuenta.
  const yaConto: Cifras =
    esRegistro(dicho) && dicho.ya_conto === true ? { 'la de antes': lleva } : {};
  const compus = esRegistro(mandado) ? mandado : yaConto;
  const esta = String(compu);
  // La carpeta puede regresar a la compu de antes: lo que ella mandó sigue siendo suyo.
  const deOtras = Object.keys(compus).filter(una => una !== esta);
  const manda: Cifras = { ...lleva };
  for (const campo of SE_SUMAN) {
    const ya = deOtras.reduce((suma, una) => suma + cifra(compus[una], campo), 0);
    if (ya > 0 && typeof lleva[campo] === 'number')
      manda[campo] = Math.max(0, Number((lleva[campo] - ya).toFixed(2)));
  }
  return {
    manda,
    async llego() {
      const suyas = Object.fromEntries(SE_SUMAN.map(campo => [campo, manda[campo]]));
      const queda = { empresa, compus: { ...compus, [esta]: suyas } };
      if (JSON.stringify(queda) !== JSON.stringify(dicho))
        await puerta.escribir(ruta, JSON.stringify(queda));
    },
  };
}
