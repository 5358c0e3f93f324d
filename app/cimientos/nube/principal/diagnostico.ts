// Mandar un diagnóstico a la nube, que contesta con su folio.

import type { Envio } from '../comun/envio.ts';
import type { CloudReply } from '../comun/registros.ts';
import type { ConfigODireccion } from './cuenta.ts';
import { encabezados } from './huellas.ts';
import type { Hacer } from './llevar.ts';
import { contestoLaNube, fallo, loQueDijo, pedir } from './pedir.ts';

/** La nube recién despierta arma su revisión antes de contestar el primero. */
export const ESPERA_DIAGNOSTICO = 90_000;

function enQueQuedo(r: CloudReply): Envio {
  const { codigo } = r;
  const folio = r.datos?.ok && r.datos.folio;
  if (codigo === 200 && typeof folio === 'string') return { estado: 'recibido', folio };
  const muchos = codigo === 429 && 'Ya se mandaron muchos diagnósticos hoy: intenta mañana.';
  const error = loQueDijo(r) || muchos || fallo(r, 'No se pudo mandar el diagnóstico');
  if (r.tardo) return { estado: 'sin_saber', error };
  if (codigo === 429 || codigo >= 500) return { estado: 'esperando', porque: 'nube', error };
  if (codigo >= 400)
    return contestoLaNube(r)
      ? { estado: 'rechazado', error }
      : { estado: 'esperando', porque: 'nube', error };
  // Un portal que pide entrar, o una respuesta que se cortó: la nube no confirmó nada.
  return { estado: 'esperando', porque: 'conexion', error };
}

/** `envio` nombra este envío: si se repite porque la compu se apagó a medias, la nube lo reconoce. */
export async function mandarDiagnostico(
  config: ConfigODireccion,
  diagnostico: unknown,
  { envio, hacer }: { envio?: string; hacer?: Hacer } = {},
): Promise<Envio> {
  const r = await pedir(
    config,
    '/v1/diagnostico',
    {
      method: 'POST',
      headers: {
        ...(config.licencia ? encabezados(config) : {}),
        'Content-Type': 'application/json',
        ...(envio && { 'X-Varemo-Envio': envio }),
      },
      body: JSON.stringify({ diagnostico }),
    },
    hacer,
    ESPERA_DIAGNOSTICO,
  );
  return enQueQuedo(r);
}
