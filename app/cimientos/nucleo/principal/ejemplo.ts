// Lo que contesta la lista de auditorías mientras la aplicación se fotografía.

import type { AuditListEntry } from '../comun/registros.ts';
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

/** Las auditorías que esta compu ya conoce en las fotos; se abre la primera que se pueda leer. */
export async function conocer(registro: Registro, recientes: string[]): Promise<void> {
  const altas = await Promise.all(recientes.map(registro.leerAlta));
  const actual = recientes.find((_, i) => altas[i]) ?? null;
  registro.cambiarRegistro(() => ({ actual, recientes }));
}
