// Cómo sale de la fila lo que esperaba la conexión: los comentarios por el programa del plugin y los
// diagnósticos derecho a la nube.
import { rm } from 'node:fs/promises';
import { esDeConexion } from '../../comun/nube/conexion.ts';
import type { Anotar } from '../nucleo/aparte.ts';
import { ultimoJson } from '../programas/respuesta.ts';
import type { CorrerPrograma } from '../programas/tipos.ts';
import type { ConfigODireccion } from './cuenta.ts';
import { mandarDiagnostico, type Recibido } from './diagnostico.ts';
import type { Comentario, Diagnostico, Entrada, PiezasDeFila } from './por_mandar.ts';

/** Lo que se le dice a quien escribió un comentario que la nube no recibió. */
export const NO_SALIO = {
  titulo: 'Tu comentario no se pudo mandar',
  texto:
    'Se intentó al volver el internet y la nube de Varemo no lo recibió. Escríbelo otra vez en “Comentarios”.',
};

/** La nube tardó en contestar: pudo haberlo recibido. */
export const sinRespuesta = (r: Recibido): boolean =>
  !r.ok && /tard[oó] demasiado/i.test(r.error ?? '');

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
}

const NO_ACEPTO = 'la nube no lo aceptó';

export function crearMandar(piezas: Piezas): PiezasDeFila['mandar'] {
  const { config, programa, trabajos, anotar, notificar, alSalirDiagnostico } = piezas;

  async function comentario({ id, pedido }: Entrada & Comentario): Promise<boolean> {
    const deAuditorias = (await trabajos()).flatMap(trabajo => ['--trabajo', trabajo]);
    const { salida } = await programa(
      'comentarios.py',
      ['enviar', '--desde', '-', '--json', ...deAuditorias],
      // Con el mismo nombre de envío, la nube reconoce uno que se repite tras un apagón.
      { entrada: JSON.stringify(pedido), conEntorno: { VAREMO_ENVIO: id } },
    );
    const r = (ultimoJson(salida) ?? {}) as RespuestaDelPrograma;
    if (!r.ok && !r.quitar?.length && esDeConexion(r.error)) return false;
    if (r.ok) {
      if (pedido.captura) await rm(pedido.captura, { force: true }).catch(() => {});
      anotar('comentario: se mandó al volver el internet');
    } else {
      anotar(`comentario: no se mandó al volver (${r.error || NO_ACEPTO})`);
      notificar(NO_SALIO);
    }
    return true;
  }

  async function diagnostico(entrada: Entrada & Diagnostico): Promise<boolean> {
    const r = await mandarDiagnostico(await config(), entrada.diagnostico, { envio: entrada.id });
    // Si tardó, pudo llegar: no se manda dos veces.
    if (!r.ok && !sinRespuesta(r) && (r.espera || esDeConexion(r.error))) return false;
    anotar(
      r.ok
        ? `diagnóstico: se mandó al volver el internet (${r.folio})`
        : `diagnóstico: no se mandó al volver (${r.error || NO_ACEPTO})`,
    );
    await alSalirDiagnostico(entrada, r);
    return true;
  }

  return { comentario, diagnostico };
}
