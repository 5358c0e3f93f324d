// Quién decide. La aplicación es quien vio su clic: se la presenta al programa del plugin en el primer renglón de
// su entrada, con la llave para sellarlo. No pasa por sus argumentos ni por su entorno.
import { randomUUID } from 'node:crypto';
import type { CuentaLeida, WhoAmI } from '../../nube/comun/registros.ts';
import { yoDe } from '../../nube/comun/yo.ts';
import type { Nube } from '../../nube/principal/nube.ts';
import { aLoMas, paciencia } from '../../nucleo/principal/plazo.ts';
import { crearHora } from './hora.ts';

/** Lo más que se espera a la nube: después vale lo último que dijo. */
const PACIENCIA = 4000;
const NO_SE_SABE =
  'No se pudo comprobar tu cuenta del despacho: revisa tu internet y vuelve a intentarlo.';

const SIN_SU_CUENTA =
  'Esta compu es de un despacho, y no halló tu cuenta: entra otra vez con tu invitación para decidir.';

export interface Persona {
  /** Quién es en su despacho; `sinNube` en una compu sin cuenta. */
  yo: WhoAmI;
  /** Distingue este clic de los demás. */
  vez: string;
  /** Lo que lee el programa. */
  presentacion: string;
  /** La nube no contestó ahora: en este clic ya no se le espera otra vez. */
  callada: boolean;
}

const suCuenta = ({ personaId: id, nombre, rol, titular, administra }: WhoAmI) => ({
  id,
  nombre,
  rol,
  titular,
  ...(administra && { administra }),
});

interface Piezas {
  llaves: () => Promise<string[]>;
  /** Aquí se ha sellado con la llave de un despacho. */
  esDeUnDespacho: () => boolean;
  nube: Pick<
    Nube,
    'configNube' | 'leerCuenta' | 'cuentaParaElReparto' | 'yoEnElDespacho' | 'esperarYo'
  >;
}

const noSeSupo = ({ error, noValida }: CuentaLeida) => Boolean(error) && !noValida;

export function crearPersona({ esDeUnDespacho, llaves, nube }: Piezas) {
  const hora = crearHora();
  const siContesta = paciencia(PACIENCIA);

  async function presentar(yo: WhoAmI | null): Promise<Omit<Persona, 'yo' | 'callada'>> {
    const [llave] = await llaves();
    const conNube = (await nube.configNube()) !== null;
    const deLaNube = conNube ? hora.ahora() : null;
    const vez = randomUUID();
    const dicho = {
      llave,
      vez,
      cuenta: yo && !yo.sinNube ? suCuenta(yo) : null,
      // Sin ella, lo que alguien decida con la llave del despacho no se sella.
      con_cuenta: esDeUnDespacho(),
      hora: deLaNube === null ? null : new Date(deLaNube).toISOString(),
      hora_de: deLaNube !== null ? 'nube' : conNube ? 'compu_sin_red' : 'compu',
    };
    return { vez, presentacion: `varemo-persona ${JSON.stringify(dicho)}\n` };
  }

  /** Quien firma: se le pregunta a la nube en ese momento, porque su acceso se pudo quitar hace un minuto. */
  async function quienFirma(): Promise<Persona | { error: string }> {
    // Lo que conteste tarde cuenta para el siguiente clic: si se le quitó el acceso, esta compu ya no sabe quién es.
    const leida = await siContesta(nube.leerCuenta().then(r => (noSeSupo(r) ? null : r)));
    if (leida?.hora) hora.poner(leida.hora);
    const sabida = leida ?? (await nube.cuentaParaElReparto());
    if (sabida?.noValida) return { error: sabida.error ?? NO_SE_SABE };
    const yo = sabida?.yo ?? yoDe(sabida ?? { sinNube: true });
    if (!yo) return { error: NO_SE_SABE };
    const quien = { yo, callada: !leida, ...(await presentar(yo)) };
    return yo.sinNube && esDeUnDespacho() ? { error: SIN_SU_CUENTA } : quien;
  }

  return {
    quienFirma,
    /** Para lo que se anota a cada rato: lo que se sabe de ella, sin esperar a la nube. */
    persona: async (): Promise<string> => {
      const sabido = nube.yoEnElDespacho();
      // Apenas entró a su despacho: sin saber quién es, lo que decida no se sella.
      const yo = sabido ?? (esDeUnDespacho() ? await aLoMas(PACIENCIA, nube.esperarYo()) : null);
      return (await presentar(yo)).presentacion;
    },
  };
}

export type Firmante = ReturnType<typeof crearPersona>;
