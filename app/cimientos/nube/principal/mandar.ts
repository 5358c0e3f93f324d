// Cómo se le manda algo a Varemo: los comentarios por el programa del plugin y los diagnósticos derecho a
// la nube. Lo mismo si sale en el momento que si esperaba la conexión.

import { rm } from 'node:fs/promises';
import { type Anotar, aparte } from '../../nucleo/principal/aparte.ts';
import { leerNegativa, ultimoJson } from '../../programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../programas/principal/tipos.ts';
import { esDeConexion } from '../comun/conexion.ts';
import type { Envio, Hallazgo } from '../comun/envio.ts';
import type { ConfigODireccion } from './cuenta.ts';
import { mandarDiagnostico } from './diagnostico.ts';
import type { Comentario, Diagnostico, Entrada, PiezasDeFila } from './por_mandar.ts';

/** Lo que se le dice a quien escribió un comentario que la nube no recibió. */
const noSalio = (loTiene: boolean) => ({
  titulo: 'Tu comentario no se pudo mandar',
  texto: `Se intentó en cuanto se pudo y la nube de Varemo no lo recibió. ${
    loTiene
      ? 'Lo que escribiste, y por qué no salió, está en “Comentarios”.'
      : 'Escríbelo otra vez en “Comentarios”.'
  }`,
});

/** Se entera de cada diagnóstico que salió de la fila, para avisar de su folio o de que no llegó. */
export type AlSalirDiagnostico = (entrada: Entrada & Diagnostico, envio: Envio) => unknown;

/** Le guarda a la persona lo que escribió y la nube no recibió, con su porqué. */
export type DevolverComentario = (entrada: Entrada & Comentario, envio: Envio) => Promise<void>;

interface Piezas {
  config: () => Promise<ConfigODireccion>;
  programa: CorrerPrograma;
  /** Los argumentos con que ese programa sabe cómo se llaman los clientes. */
  nombres: () => Promise<readonly string[]>;
  anotar: Anotar;
  notificar: (aviso: { titulo: string; texto: string }) => unknown;
  alSalirDiagnostico: AlSalirDiagnostico;
  devolver: DevolverComentario;
}

interface RespuestaDelPrograma {
  ok?: boolean;
  folio?: string;
  quitar?: Hallazgo[];
  /** Lo halló la segunda revisión, la de la nube. */
  nube?: boolean;
  error?: string;
  /** El nombre de lo que falló. */
  por?: string;
  /** La nube pidió esperar. */
  espera?: boolean;
}

const NO_ACEPTO = 'la nube no lo aceptó';

/** Sólo aquí se lee lo que dijo el programa. */
function enQueQuedo(r: RespuestaDelPrograma | null, salida: string): Envio {
  if (r?.ok) return { estado: 'recibido', folio: r.folio ?? null };
  const error = r?.error ?? '';
  if (r?.quitar?.length)
    return {
      estado: 'rechazado',
      error: error || NO_ACEPTO,
      quitar: r.quitar,
      deLaNube: r.nube === true,
    };
  // Sin respuesta suya no se sabe si llegó.
  if (!r || !error) return { estado: 'sin_saber', error: leerNegativa(salida).error };
  if (r.espera) return { estado: 'esperando', porque: 'nube', error };
  return esDeConexion(r.por)
    ? { estado: 'esperando', porque: 'conexion', error }
    : { estado: 'rechazado', error };
}

export function crearMandar(piezas: Piezas): Pick<PiezasDeFila, 'mandar' | 'alSalir'> {
  const { config, programa, nombres, anotar, notificar, alSalirDiagnostico, devolver } = piezas;

  async function comentario({
    id,
    envio: nombre = id,
    pedido,
  }: Entrada & Comentario): Promise<Envio> {
    const { salida } = await programa(
      'comentarios.py',
      ['enviar', '--desde', '-', '--json', ...(await nombres())],
      // Con el mismo nombre de envío, la nube reconoce uno que se repite tras un apagón.
      { entrada: JSON.stringify(pedido), conEntorno: { VAREMO_ENVIO: nombre } },
    );
    const envio = enQueQuedo(ultimoJson(salida) as RespuestaDelPrograma | null, salida);
    if (envio.estado === 'recibido' && pedido.captura)
      await rm(pedido.captura, { force: true }).catch(() => {});
    return envio;
  }

  return {
    mandar: {
      comentario,
      diagnostico: async ({ id, envio = id, diagnostico }) =>
        mandarDiagnostico(await config(), diagnostico, { envio }),
    },
    alSalir: {
      async comentario(entrada, envio) {
        if (envio.estado === 'recibido')
          return anotar('comentario: se mandó al volver el internet');
        anotar(`comentario: no se mandó al volver (${envio.error || NO_ACEPTO})`);
        const loTiene = await devolver(entrada, envio).then(
          () => true,
          () => false,
        );
        notificar(noSalio(loTiene));
      },
      async diagnostico(entrada, envio) {
        anotar(
          envio.estado === 'recibido'
            ? `diagnóstico: se mandó al volver el internet (${envio.folio})`
            : `diagnóstico: no se mandó al volver (${envio.error})`,
        );
        await aparte(() => alSalirDiagnostico(entrada, envio), anotar);
      },
    },
  };
}
