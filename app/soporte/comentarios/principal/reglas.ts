// Lo que una revisión aprendió y serviría en cualquier auditoría se le manda solo a Varemo, como sugerencia,
// por el mismo camino y con el mismo revisor que lo que escribe una persona.
import { createHash } from 'node:crypto';
import type { Hallazgo } from '../../../cimientos/nube/comun/envio.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Anotar } from '../../../cimientos/nucleo/principal/aparte.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { CommentRequest } from '../comun/registros.ts';
import type { ContextoDe } from './contexto.ts';

interface Piezas {
  /** La aplicación se fotografía: nada sale. */
  foto: boolean;
  programa: CorrerPrograma;
  /** Los argumentos con que un programa sabe cómo se llaman las auditorías de esta compu. */
  trabajosDeLaCompu: () => Promise<readonly string[]>;
  contextoDe: ContextoDe;
  anotar: Anotar;
  ahora?: () => Date;
}

interface Dicho {
  ok?: boolean;
  id?: string;
  folio?: string;
  quitar?: Hallazgo[];
  /** El nombre de lo que falló. */
  por?: string;
}

/** Con esto empieza lo que manda sola: así se distingue de lo que escribió una persona. */
export const DE_UNA_REVISION = '[Regla general que propone una revisión de Varemo]';
const AL_DIA = 3;
const SIN_FOLIO = 'enviada';

export function crearReglasDeRevision(piezas: Piezas) {
  const { foto, programa, trabajosDeLaCompu, contextoDe, anotar } = piezas;
  const { ahora = () => new Date() } = piezas;
  let cuenta = { dia: '', van: 0 };
  /** Las que ya salieron, con su folio: si no se pudo anotar, sólo eso se repite. */
  const salieron = new Map<string, string>();

  const hoy = () => {
    const dia = ahora().toISOString().slice(0, 10);
    if (dia !== cuenta.dia) cuenta = { dia, van: 0 };
    return cuenta;
  };

  async function porMandar(cwd: string): Promise<{ id: string; regla: string }[]> {
    const { salida } = await programa('mejoras.py', ['reglas_por_mandar', '--json'], { cwd });
    const lista = ultimoJson(salida);
    return (Array.isArray(lista) ? lista : []).filter(
      una => esRegistro(una) && typeof una.id === 'string' && typeof una.regla === 'string',
    );
  }

  async function enviar(regla: string, envio: string): Promise<Dicho> {
    const pedido: CommentRequest = {
      tipo: 'sugerencia',
      texto: `${DE_UNA_REVISION} ${regla}`,
      captura: null,
      sola: true,
      rotulo: DE_UNA_REVISION,
      contexto: await contextoDe('sugerencia', ''),
    };
    const { salida } = await programa(
      'comentarios.py',
      ['enviar', '--desde', '-', '--json', ...(await trabajosDeLaCompu())],
      { entrada: JSON.stringify(pedido), conEntorno: { VAREMO_ENVIO: envio } },
    );
    return (ultimoJson(salida) as Dicho | null) ?? {};
  }

  /** Lo que no salió por falta de conexión se queda por mandar: no entra a la fila de salida. */
  return async function mandarReglasDeRevision(trabajo: string | null): Promise<void> {
    if (foto || !trabajo) return;
    const quedo = (id: string, ...como: [string, string]) =>
      programa('mejoras.py', ['regla_mandada', '--id', id, ...como], { cwd: trabajo });

    const intentadas = new Set<string>();
    /** Se pregunta antes de cada una: mientras salía la anterior, alguien pudo decir que ésta se queda. */
    const laQueSigue = async () => (await porMandar(trabajo)).find(una => !intentadas.has(una.id));

    for (let una = await laQueSigue(); una; una = await laQueSigue()) {
      const { id, regla } = una;
      intentadas.add(id);
      const envio = createHash('sha256').update(`${trabajo}\n${id}\n${regla}`).digest('hex');
      const suyo = salieron.get(envio);
      if (suyo) {
        await quedo(id, '--folio', suyo);
        continue;
      }
      if (hoy().van >= AL_DIA) return;
      const { ok, quitar, por, ...r } = await enviar(regla, envio.slice(0, 12));
      // Si tardó, salió y no se supo si llegó.
      if (ok || por === 'nube_tardo') {
        const folio = r.folio ?? r.id ?? SIN_FOLIO;
        salieron.set(envio, folio);
        hoy().van++;
        await quedo(id, '--folio', folio);
        anotar(`regla de una revisión mandada a Varemo (${id})`);
      } else if (quitar?.length) {
        const razones = quitar.map(({ porque, que }) => porque || que).join('; ');
        const porque = `traía algo de la auditoría (${razones.slice(0, 300)}): no salió`;
        await quedo(id, '--no-salio', porque);
      }
    }
  };
}
