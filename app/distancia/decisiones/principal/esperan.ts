// Lo que se hace con una decisión que todavía espera: confirmarla o retirarla.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Firmante } from '../../../cimientos/sellos/principal/persona.ts';
import type { UnaQueEspera } from '../comun/puente.ts';
import type { Piezas as DeMandar } from './mandar.ts';

const LARGO = { confirmar: 1500, retirar: 300 } as const;

type Piezas = Pick<DeMandar, 'distancia'> &
  Pick<Firmante, 'quienFirma'> & { alCambiar: () => void };

export const esDecision = (id: unknown): id is string =>
  typeof id === 'string' && /^[0-9a-f]{32}$/.test(id);

export const NO_LA_ENCONTRE = 'No encontré esa decisión.';

export function crearConLasQueEsperan({ alCambiar, distancia, quienFirma }: Piezas) {
  return async (
    que: 'confirmar' | 'retirar',
    d: UnaQueEspera,
  ): Promise<{ ok: true } | { error: string }> => {
    if (!esDecision(d?.id)) return { error: NO_LA_ENCONTRE };
    const firma = await quienFirma();
    if ('error' in firma) return { error: firma.error };
    const razon = String(d.razon ?? '').slice(0, LARGO[que]);
    const { codigo, salida } = await distancia(
      [que, '--json', '--id', d.id, ...(razon ? ['--razon', razon] : [])],
      { persona: firma.presentacion },
    );
    alCambiar();
    const dicho = ultimoJson(salida);
    if (esRegistro(dicho) && typeof dicho.error === 'string') return { error: dicho.error };
    // Sin respuesta no se sabe si quedó: nunca se da por hecho.
    if (codigo !== 0 || !esRegistro(dicho))
      return { error: porQueNo(salida, `No se pudo ${que}; intenta otra vez.`) };
    return { ok: true };
  };
}
