// Lo que se contesta de las auditorías del despacho mientras la aplicación se fotografía.
import { filasDelDespacho } from '../../comun/auditorias/despacho.ts';
import type { despacho } from '../../comun/auditorias/puente.ts';
import type { FirmAuditRow } from '../../comun/auditorias/registros.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';

/** Lo que una escena de fotos puede cambiar. */
export const foto = { delDespacho: [] as FirmAuditRow[], propias: [] as FirmAuditRow[] };

export const ejemplo: Respuestas<typeof despacho> = {
  auditoriasDelDespacho: () => filasDelDespacho(foto.delDespacho, foto.propias, 2026),
};
