// La independencia del año la confirma cada quien en la nube del despacho; de ahí se trae a la auditoría, donde se sabe
// si ya se puede fechar su informe.
import type { CloudConfig } from '../../../cimientos/nube/comun/registros.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import type { independencia } from '../comun/puente.ts';

type Piezas = Pick<Base, 'abierta' | 'conocida' | 'programa'> & {
  registro: Pick<Base['registro'], 'anoSabido'>;
  configNube: () => Promise<CloudConfig | null>;
  persona: () => Promise<string>;
  /** Ya se trajo: el panel no espera a su siguiente vuelta para decirlo. */
  alTraer: () => void;
};

interface Traida {
  ok?: boolean;
  sin_nube?: boolean;
  sin_ruta?: boolean;
  /** Algo no se pudo saber: conviene preguntar pronto. */
  otra_vez?: boolean;
  error?: string;
}

/** Cada cuánto se pregunta por una auditoría. */
export const CADA = 10 * 60_000;
/** Cada cuánto, por una que nadie ve. */
const CADA_DE_LAS_DEMAS = 60 * 60_000;
const LIMITE = 60_000;
const NO_SE_PUDO = 'No se pudo traer la independencia del año; intenta otra vez.';

export function crearIndependencia({ abierta, conocida, programa, ...piezas }: Piezas) {
  const { alTraer, configNube, persona, registro } = piezas;
  /** De cada año: de uno con su informe fechado ya no se trae nada, y del que se abre después sí. */
  const preguntadas = new Map<string, number>();
  const deLasDemas = new Map<string, number>();
  const enCurso = new Map<string, Promise<Traida>>();

  async function traer(trabajo: string): Promise<Traida> {
    // En cuanto esta compu entre a su despacho, ya hay a quién preguntarle.
    if (!(await configNube())) return { sin_nube: true, otra_vez: true };
    const { codigo, salida } = await programa('independencia.py', ['traer', '--json'], {
      cwd: trabajo,
      limite: LIMITE,
      persona: await persona(),
    });
    const dicho = ultimoJson(salida);
    if (codigo === 0 && esRegistro(dicho)) return dicho;
    return { error: porQueNo(salida, NO_SE_PUDO) };
  }

  /** Nunca falla. `forzar`: se pregunta aunque se acabe de preguntar. */
  function ponerIndependenciaEnLaAuditoria(
    trabajo: string | null = abierta(),
    forzar = false,
  ): Promise<Traida> {
    if (!trabajo) return Promise.resolve({ ok: true });
    const cual = comoTrabajo(trabajo, registro.anoSabido(trabajo));
    const hace = Math.abs(Date.now() - (preguntadas.get(cual) ?? 0));
    if (!forzar && hace < CADA) return Promise.resolve({ ok: true });
    preguntadas.set(cual, Date.now());
    // Una después de otra: la respuesta de antes, si tarda, no le quita a la auditoría lo que ya se supo.
    const esta = (enCurso.get(trabajo) ?? Promise.resolve())
      .then(() => traer(trabajo))
      .catch((): Traida => ({ error: NO_SE_PUDO }))
      .then(traida => {
        if (traida.otra_vez || (forzar && !traida.ok)) preguntadas.delete(cual);
        if (enCurso.get(trabajo) === esta) enCurso.delete(trabajo);
        alTraer();
        return traida;
      });
    enCurso.set(trabajo, esta);
    return esta;
  }

  /** Una a la vez: la semana de cada quien y su copia también dicen si ya se puede fechar el informe de las que nadie ve. */
  async function ponerlaEnOtra(trabajos: readonly string[]): Promise<void> {
    const hace = (uno: string) => Math.abs(Date.now() - (deLasDemas.get(uno) ?? 0));
    const [otra] = trabajos
      .filter(uno => uno !== abierta() && hace(uno) >= CADA_DE_LAS_DEMAS)
      .toSorted((una, otra) => hace(otra) - hace(una));
    if (!otra) return;
    deLasDemas.set(otra, Date.now());
    await ponerIndependenciaEnLaAuditoria(otra);
  }

  /** Una amenaza pudo ser con cualquiera: se pregunta ya por la abierta, y por otra en cuanto se abra o le toque. */
  function cambioLaIndependencia(): void {
    preguntadas.clear();
    deLasDemas.clear();
    void ponerIndependenciaEnLaAuditoria(undefined, true);
  }

  const respuestas: Respuestas<typeof independencia> = {
    async independenciaRevisar(pedido) {
      if (!conocida(pedido?.trabajo)) return { error: 'Primero elige una auditoría.' };
      const { error, sin_nube, sin_ruta } = await ponerIndependenciaEnLaAuditoria(
        pedido.trabajo,
        true,
      );
      if (error) return { error };
      if (sin_nube)
        return {
          error:
            'Sin la nube de tu despacho no se puede revisar la independencia del año de cada quien.',
        };
      if (sin_ruta)
        return {
          error:
            'La nube de tu despacho todavía no trae la independencia del año: hay que ponerla al día.',
        };
      return { ok: true };
    },
  };
  return {
    ponerIndependenciaEnLaAuditoria,
    ponerlaEnOtra,
    cambioLaIndependencia,
    respuestas,
  };
}
