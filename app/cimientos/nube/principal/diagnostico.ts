// Mandar un diagnóstico a la nube, que contesta con su folio.

import type { CloudReply } from '../comun/registros.ts';
import type { ConfigODireccion } from './cuenta.ts';
import { encabezados } from './huellas.ts';
import type { Hacer } from './llevar.ts';
import { contestoLaNube, fallo, loQueDijo, pedir } from './pedir.ts';

/** La nube recién despierta arma su revisión antes de contestar el primero. */
export const ESPERA_DIAGNOSTICO = 90_000;

/**
 * Por qué no hay folio: no se llegó a la nube; hay que mandarlo más tarde (ella lo pide, o tardó tanto que
 * no se sabe si lo recibió); o lo rechazó.
 */
export type FallaAlMandar = 'sin conexión' | 'espera' | 'rechazado';

export type Recibido =
  { ok: true; id: string; folio: string } | { ok: false; error: string; falla: FallaAlMandar };

function porQue(r: CloudReply): FallaAlMandar {
  const { codigo } = r;
  if (r.tardo || codigo === 429 || codigo >= 500) return 'espera';
  if (codigo >= 400) return contestoLaNube(r) ? 'rechazado' : 'espera';
  // Un portal que pide entrar, o una respuesta que se cortó: la nube no confirmó nada.
  return 'sin conexión';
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
    falla: porQue(r),
    error: muchos
      ? 'Ya se mandaron muchos diagnósticos hoy: intenta mañana.'
      : fallo(r, 'No se pudo mandar el diagnóstico'),
  };
}
