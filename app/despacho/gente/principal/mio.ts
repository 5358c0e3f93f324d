// Lo que es de quien usa esta compu: su nombre, que vive en ella y de aquí llega al despacho, y su lugar en el plan de
// equipo de Claude.
import { readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { nombreLimpio } from '../../../cimientos/nube/comun/palabras.ts';
import type { CuentaLeida } from '../../../cimientos/nube/comun/registros.ts';
import { conMiNombre, miNombre } from '../../../cimientos/nube/principal/config.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { gente as tabla } from '../comun/puente.ts';
import { type ConError, esLugar, type Lugar } from '../comun/registros.ts';
import { cambiarLugar, SIN_NUBE } from './operaciones.ts';

export const SIN_NOMBRE = 'Escribe tu nombre: así te ve tu equipo.';
export const SIN_LUGAR = 'Elige tu lugar.';

export interface PiezasMias {
  /** La carpeta de la aplicación. */
  datos: string;
  nube: Pick<Nube, 'configNube' | 'archivoNube' | 'escribirConfig' | 'olvidarYo'>;
  /** Le dice a la nube quién usa esta compu; contesta si lo recibió. */
  informar: () => Promise<boolean>;
  /** La nube ya la conoce con su nombre de hoy. */
  cambioLaGente: () => void;
  /** El lugar cuenta en esta compu desde que se dice; contesta si la nube lo tomó. */
  ponerAsiento: (lugar: Lugar) => Promise<boolean>;
}

export function crearLoMio({ datos, nube, informar, cambioLaGente, ponerAsiento }: PiezasMias) {
  /** El nombre que se escribió aquí y la nube todavía no tiene: espera también si la aplicación se cierra. */
  const porDecir = crearCuaderno(join(datos, 'mi_nombre.json'), leido => ({
    nombre: esRegistro(leido) ? nombreLimpio(leido.nombre) : '',
  }));
  let informando: Promise<void> | null = null;

  /** Uno a la vez: el nombre que cambie mientras sale en el siguiente. */
  async function mandar(): Promise<void> {
    for (;;) {
      const { nombre } = await porDecir.leer();
      if (!nombre || !(await informar())) return;
      await porDecir.cambiar(antes => (antes.nombre === nombre ? { nombre: '' } : antes));
      cambioLaGente();
    }
  }
  const avisar = () =>
    (informando ??= mandar()
      .catch(() => {})
      .finally(() => {
        informando = null;
      }));

  async function guardarMiNombre(nombre: string): Promise<ConError<{ ok: true }>> {
    const texto = await readFile(nube.archivoNube(), 'utf8').catch(() => '');
    const nuevo = conMiNombre(texto, nombre);
    if (nuevo === null) return { error: SIN_NUBE };
    try {
      await nube.escribirConfig(nuevo);
    } catch {
      return { error: 'No se pudo guardar tu nombre: intenta otra vez.' };
    }
    return { ok: true };
  }

  const respuestas: Pick<Respuestas<typeof tabla>, 'miNombre' | 'miLugar'> = {
    async miNombre(escrito) {
      const nombre = nombreLimpio(escrito);
      if (!nombre) return { error: SIN_NOMBRE };
      const hecho = await guardarMiNombre(nombre);
      if ('error' in hecho) return hecho;
      await porDecir.cambiar(() => ({ nombre }));
      nube.olvidarYo();
      void avisar();
      return { ok: true, nombre };
    },
    async miLugar({ lugar, noSe }) {
      if (esLugar(lugar)) return { ok: true, lugar, nube: await ponerAsiento(lugar) };
      if (!noSe) return { error: SIN_LUGAR };
      nube.olvidarYo();
      return cambiarLugar(await nube.configNube(), { lugar: null, noSe: true });
    },
  };

  return {
    respuestas,
    /** Cada quien se llama igual en todas sus compus: vale el último que escribió el titular, y el que se le puso a quien invitaron. */
    async alLeerCuenta({ datos: cuenta }: CuentaLeida): Promise<void> {
      if ((await porDecir.leer()).nombre) return avisar();
      const { titular, nombre_titular, persona } = cuenta ?? {};
      if (titular === undefined) return;
      const suyo = nombreLimpio(titular ? nombre_titular : persona);
      const aqui = await miNombre(nube.archivoNube());
      if (suyo && suyo !== aqui) await guardarMiNombre(suyo);
      if (titular && !suyo && aqui) {
        await porDecir.cambiar(() => ({ nombre: aqui }));
        await avisar();
      }
    },
  };
}
