// Cómo sale de la fila lo que esperaba la conexión: los comentarios por el programa del plugin y los
// diagnósticos derecho a la nube.
import { rm } from 'node:fs/promises';
import { type Anotar, aparte } from '../../nucleo/principal/aparte.ts';
import { ultimoJson } from '../../programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import { esDeConexion } from '../comun/conexion.ts';
import type { ConfigODireccion } from './cuenta.ts';
import { mandarDiagnostico, type Recibido } from './diagnostico.ts';
import type { Comentario, Diagnostico, Entrada, PiezasDeFila, Salida } from './por_mandar.ts';

/** Lo que se le dice a quien escribió un comentario que la nube no recibió. */
export const NO_SALIO = {
  titulo: 'Tu comentario no se pudo mandar',
  texto:
    'Se intentó al volver el internet y la nube de Varemo no lo recibió. Escríbelo otra vez en “Comentarios”.',
};

/** Se entera de cada diagnóstico que salió de la fila, para avisar de su folio o de que no llegó. */
export type AlSalirDiagnostico = (entrada: Entrada & Diagnostico, r: Recibido) => unknown;

interface Piezas {
  config: () => Promise<ConfigODireccion>;
  programa: CorrerPrograma;
  /** Las carpetas de trabajo de las auditorías de esta compu. */
  trabajos: () => readonly string[] | Promise<readonly string[]>;
  anotar: Anotar;
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  alSalirDiagnostico: AlSalirDiagnostico;
}

interface RespuestaDelPrograma {
  ok?: boolean;
  quitar?: unknown[];
  error?: string;
  /** La nube pidió esperar. */
  espera?: boolean;
}

/** Sólo aquí se lee lo que dijo el programa: sin respuesta suya no se sabe si llegó. */
function salidaDe(r: RespuestaDelPrograma | null): Salida {
  if (r?.ok || r?.quitar?.length) return 'salió';
  if (!r?.error || r.espera) return 'espera';
  return esDeConexion(r.error) ? 'sin conexión' : 'salió';
}

const NO_ACEPTO = 'la nube no lo aceptó';

export function crearMandar(piezas: Piezas): PiezasDeFila['mandar'] {
  const { config, programa, trabajos, anotar, notificar, alSalirDiagnostico } = piezas;

  async function comentario({ id, pedido }: Entrada & Comentario): Promise<Salida> {
    const deAuditorias = (await trabajos()).flatMap(trabajo => ['--trabajo', trabajo]);
    const { salida } = await programa(
      'comentarios.py',
      ['enviar', '--desde', '-', '--json', ...deAuditorias],
      // Con el mismo nombre de envío, la nube reconoce uno que se repite tras un apagón.
      { entrada: JSON.stringify(pedido), conEntorno: { VAREMO_ENVIO: id } },
    );
    const r = ultimoJson(salida) as RespuestaDelPrograma | null;
    const como = salidaDe(r);
    if (como !== 'salió') return como;
    if (r?.ok) {
      if (pedido.captura) await rm(pedido.captura, { force: true }).catch(() => {});
      anotar('comentario: se mandó al volver el internet');
    } else {
      anotar(`comentario: no se mandó al volver (${r?.error || NO_ACEPTO})`);
      notificar(NO_SALIO);
    }
    return como;
  }

  async function diagnostico(entrada: Entrada & Diagnostico): Promise<Salida> {
    const r = await mandarDiagnostico(await config(), entrada.diagnostico, { envio: entrada.id });
    if (!r.ok && r.falla !== 'rechazado') return r.falla;
    anotar(
      r.ok
        ? `diagnóstico: se mandó al volver el internet (${r.folio})`
        : `diagnóstico: no se mandó al volver (${r.error})`,
    );
    await aparte(() => alSalirDiagnostico(entrada, r), anotar);
    return 'salió';
  }

  return { comentario, diagnostico };
}
