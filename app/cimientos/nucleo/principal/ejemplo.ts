// Lo que contesta la lista de auditorías mientras la aplicación se fotografía.

import type { Respuestas } from '../../puente/comun/tabla.ts';
import type { nucleo } from '../comun/puente.ts';
import type { AuditListEntry } from '../comun/registros.ts';
import { comoTrabajo } from './estado.ts';
import { ordenar } from './lista.ts';
import type { Registro } from './registro.ts';

/** Lo que una escena de fotos puede cambiar o leer. */
export const foto = {
  sinAuditorias: false,
  /** Se ven junto a las de verdad. */
  otras: [] as AuditListEntry[],
  /** La que se ve abierta, si la compu no tiene una. */
  abierta: null as string | null,
  notificaciones: [] as { titulo: string; texto: string }[],
};

/** `deVerdad` contesta lo de esta compu. */
export const ejemplo = (
  deVerdad: Pick<Respuestas<typeof nucleo>, 'auditoria' | 'auditorias'>,
): typeof deVerdad => ({
  async auditorias() {
    if (foto.sinAuditorias) return { actual: null, auditorias: [] };
    const { actual, auditorias } = await deVerdad.auditorias();
    const abierta = actual ?? (foto.abierta === null ? null : comoTrabajo(foto.abierta));
    return { actual: abierta, auditorias: ordenar([...auditorias, ...foto.otras]) };
  },
  async auditoria() {
    const una = foto.otras.find(otra => otra.trabajo === foto.abierta);
    const { trabajo, empresa, ejercicio } = una ?? {};
    return trabajo
      ? { trabajo: comoTrabajo(trabajo), alta: { empresa, ejercicios: { [ejercicio!]: {} } } }
      : deVerdad.auditoria();
  },
});

/** Las auditorías que esta compu ya conoce en las fotos; se abre la primera que se pueda leer. */
export async function conocer(registro: Registro, recientes: string[]): Promise<void> {
  const altas = await Promise.all(recientes.map(registro.leerAlta));
  const actual = recientes.find((_, i) => altas[i]) ?? null;
  registro.cambiarRegistro(() => ({ actual, recientes }));
}
