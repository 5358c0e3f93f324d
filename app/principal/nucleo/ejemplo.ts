// Lo que contesta la lista de auditorías mientras la aplicación se fotografía.
import type { nucleo } from '../../comun/nucleo/puente.ts';
import type { AuditListEntry } from '../../comun/nucleo/registros.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import type { ListaDeAuditorias } from './auditorias.ts';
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

/** `deVerdad` es la lista de esta compu. */
export const ejemplo = (
  deVerdad: () => Promise<ListaDeAuditorias> | ListaDeAuditorias,
): Pick<Respuestas<typeof nucleo>, 'auditorias'> => ({
  async auditorias() {
    if (foto.sinAuditorias) return { actual: null, auditorias: [] };
    const { actual, auditorias } = await deVerdad();
    return { actual: actual ?? foto.abierta, auditorias: ordenar([...auditorias, ...foto.otras]) };
  },
});

/** Las auditorías que esta compu ya conoce en las fotos; se abre la primera que se pueda leer. */
export async function conocer(registro: Registro, recientes: string[]): Promise<void> {
  const altas = await Promise.all(recientes.map(registro.leerAlta));
  const actual = recientes.find((_, i) => altas[i]) ?? null;
  registro.cambiarRegistro(() => ({ actual, recientes }));
}
