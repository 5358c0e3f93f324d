// Lo que se contesta de las auditorías del despacho mientras la aplicación se fotografía.
import { filasDelDespacho } from '../../comun/auditorias/despacho.ts';
import type { despacho, onedrive } from '../../comun/auditorias/puente.ts';
import type { FirmAuditRow } from '../../comun/auditorias/registros.ts';
import type { Respuestas } from '../../comun/puente/tabla.ts';
import { lineaDeWindows } from './onedrive/cuentas.ts';

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  delDespacho: [] as FirmAuditRow[],
  propias: [] as FirmAuditRow[],
  /** La del equipo que parece estar en OneDrive. */
  equipo: null as string | null,
};

export const ejemplo: Respuestas<typeof despacho & typeof onedrive> = {
  auditoriasDelDespacho: () => filasDelDespacho(foto.delDespacho, foto.propias, 2026),
  cuentasOneDrive: () =>
    lineaDeWindows([
      { correo: 'laura@despacho-ejemplo.mx', tipo: 'trabajo' },
      { correo: 'laura.ejemplo@correo.mx', tipo: 'personal' },
    ]),
  deQuienEsCarpeta: rutas => Object.fromEntries(rutas.map(ruta => [ruta, null])),
  carpetaDelEquipo: () => foto.equipo,
};
