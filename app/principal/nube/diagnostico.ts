// Mandar un diagnóstico a la nube, que contesta con su folio.

import type { ConfigODireccion } from './cuenta.ts';
import { encabezados } from './huellas.ts';
import type { Hacer } from './llevar.ts';
import { fallo, loQueDijo, pedir } from './pedir.ts';

/** La nube recién despierta arma su revisión antes de contestar el primero. */
export const ESPERA_DIAGNOSTICO = 90_000;

export interface Recibido {
  ok: boolean;
  id?: string;
  folio?: string;
  error?: string;
  /** La nube pide esperar: se puede mandar más tarde. */
  espera?: true;
}

/** `envio` nombra este envío: si se repite porque la compu se apagó a medias, la nube lo reconoce. */
export async function mandarDiagnostico(
  config: ConfigODireccion,
  diagnostico: unknown,
  { envio, hacer }: { envio?: string; hacer?: Hacer } = {},
): Promise<Recibido> {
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
  if (r.codigo === 200 && r.datos?.ok && r.datos.folio) return r.datos as unknown as Recibido;
  const muchos = r.codigo === 429 && !loQueDijo(r);
  return {
    ok: false,
    ...((r.codigo === 429 || r.codigo >= 500) && { espera: true }),
    error: muchos
      ? 'Ya se mandaron muchos diagnósticos hoy: intenta mañana.'
      : fallo(r, 'No se pudo mandar el diagnóstico'),
  };
}
