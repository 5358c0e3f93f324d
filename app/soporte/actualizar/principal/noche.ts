// La hora de la noche la escoge el despacho en su nube; esta compu guarda copia de la que vale.
import type { CloudConfig, CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import type { RegistroDeActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import { esInicioDeNoche } from '../../../despacho/cuenta/comun/noche.ts';
import { cambiarNoche } from '../../../despacho/cuenta/principal/operaciones.ts';
import { copiaNoche } from '../comun/noche.ts';

interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  actualizacion: RegistroDeActualizacion;
  /** La cuenta que venga en camino trae la hora de antes. */
  olvidarYo: () => void;
  ahora: () => Date;
}

export const NO_ES_HORA = { error: 'Elige una hora de las 8 de la noche a las 5 de la mañana.' };

/** La hora que se pidió, null por la de siempre, o undefined si no es una que se pueda escoger. */
export function horaPedida(dicha: unknown): number | null | undefined {
  if (dicha === null) return null;
  // Un texto vacío también sería el cero.
  const hora = typeof dicha === 'string' && dicha.trim() === '' ? Number.NaN : Number(dicha);
  return esInicioDeNoche(hora) ? hora : undefined;
}

export function crearNoche({ configNube, actualizacion, olvidarYo, ahora }: Piezas) {
  function anotar(datos: unknown): void {
    const noche = copiaNoche(datos, actualizacion.leer().noche, ahora());
    if (noche) actualizacion.guardar({ noche });
  }
  return {
    anotarNoche: ({ datos }: CuentaLeida): void => anotar(datos),

    async guardarNoche(dicha: unknown): Promise<{ ok: true } | { error: string }> {
      const desde = horaPedida(dicha);
      if (desde === undefined) return NO_ES_HORA;
      const hecho = await cambiarNoche(await configNube(), desde);
      if ('error' in hecho) return hecho;
      olvidarYo();
      anotar({ noche_actualizar: hecho });
      return { ok: true };
    },
  };
}
