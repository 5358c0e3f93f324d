// Las plantillas del despacho, al día en esta compu. Nada de esto se ve: lo que salga mal va a la bitácora.
import { existsSync } from 'node:fs';
import { join } from 'node:path';
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../cimientos/nube/principal/config.ts';
import { huellaDe } from '../../../cimientos/nube/principal/huellas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import { LISTA, type Resultado, sincronizar } from './bajar.ts';

/** Una vez al día, aunque mañana la aplicación se abra más temprano. */
const CADA = 20 * 3_600_000;
const REINTENTO = 15 * 60_000;

export interface Estado {
  ultima: string | null;
  intento: string | null;
  huella: string | null;
  archivos: number | null;
  error: string | null;
  /** De cuál despacho son, sin decir cuál. */
  despacho: string | null;
}

const texto = (valor: unknown) => (typeof valor === 'string' ? valor : null);

export function normalizar(leido: unknown): Estado {
  const dicho = esRegistro(leido) ? leido : {};
  return {
    ultima: texto(dicho.ultima),
    intento: texto(dicho.intento),
    huella: texto(dicho.huella),
    archivos: Number.isInteger(dicho.archivos) ? (dicho.archivos as number) : null,
    error: texto(dicho.error),
    despacho: texto(dicho.despacho),
  };
}

/** Cuánto hace; mucho si no se sabe o si la compu tuvo mal su reloj. */
function hace(cuando: string | null, ahora: number): number {
  const paso = ahora - Date.parse(cuando ?? '');
  return paso >= 0 ? paso : Number.POSITIVE_INFINITY;
}

export const toca = ({ ultima, intento, error }: Estado, ahora: number, hay: boolean): boolean =>
  !hay || error !== null ? hace(intento, ahora) >= REINTENTO : hace(ultima, ahora) >= CADA;

export function despues(antes: Estado, hecho: Resultado, despacho: string, ahora: number): Estado {
  const intento = new Date(ahora).toISOString();
  if (!hecho.ok) return { ...antes, despacho, intento, error: hecho.error };
  const { huella, archivos } = hecho;
  return { ultima: intento, intento, huella, archivos, error: null, despacho };
}

type Piezas = Pick<Base, 'anotar' | 'datos' | 'foto'> & {
  sistema: Pick<Base['sistema'], 'entorno'>;
  configNube: () => Promise<CloudConfig | null>;
  /** Llegó o se quitó alguna. */
  alLlegar: () => unknown;
};

export function crearPlantillas(piezas: Piezas) {
  const { anotar, configNube, foto } = piezas;
  const carpeta = piezas.sistema.entorno.VAREMO_PLANTILLAS;
  const cuaderno = crearCuaderno(join(piezas.datos, 'plantillas.json'), normalizar);
  let bajando = false;

  async function revisar(carpeta: string): Promise<void> {
    const config = await configNube();
    if (!config) return;
    const despacho = huellaDe(partes(config.licencia)[1], 'empresa', 'plantillas');
    const leido = await cuaderno.leer();
    // Las de otro despacho no esperan a mañana.
    const antes = leido.despacho === despacho ? leido : normalizar(null);
    if (!toca(antes, Date.now(), existsSync(join(carpeta, LISTA)))) return;
    const hecho = await sincronizar(carpeta, config);
    await cuaderno.cambiar(() => despues(antes, hecho, despacho, Date.now()));
    if (!hecho.ok) anotar(`plantillas: ${hecho.error}`);
    else if (hecho.bajados + hecho.borrados > 0) piezas.alLlegar();
  }

  return {
    async revisarPlantillas(): Promise<void> {
      if (bajando || foto || !carpeta) return;
      bajando = true;
      try {
        await revisar(carpeta);
      } catch (error) {
        anotar(`plantillas: falló (${error instanceof Error ? error.message : error})`);
      } finally {
        bajando = false;
      }
    },
  };
}
