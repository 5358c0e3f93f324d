// Dos empresas inventadas con su respaldo en cada caso, para las fotos.
import { SIN_ONEDRIVE } from './palabras.ts';
import type { BackupAuditState, BackupDrill } from './registros.ts';

export type CasoDeRespaldo = 'al_dia' | 'atrasado' | 'sin_escribir' | 'ya_no_esta' | 'sin_onedrive';

const HORA = 3_600_000;
const MINUTO = 60_000;
const NUBE = 'OneDrive-Despacho Ejemplo';
const texto = (instante: number) => new Date(instante).toISOString();

/**
 * Today at 3:10 local time, unless that is still to come. At 02:00 it gives 01:59 instead, so the
 * example backup is never dated in the future.
 */
function estaMadrugada(ahora: number): number {
  const alas310 = new Date(ahora).setHours(3, 10, 0, 0);
  return alas310 < ahora ? alas310 : ahora - MINUTO;
}

/**
 * The named cases return early; 'al_dia' matches none of them and reaches the final return with
 * both audits up to date. Passing ahora keeps the dates fixed relative to a chosen moment.
 */
export function ejemplo(caso: CasoDeRespaldo = 'al_dia', ahora = Date.now()): BackupAuditState[] {
  const una = (empresa: string, guardadas: number, bytes: number): BackupAuditState => ({
    trabajo: `/auditorias/${empresa}`,
    empresa,
    estado: 'al_dia',
    ultimo: {
      fecha: texto(estaMadrugada(ahora)),
      guardadas,
      bytes,
      donde: NUBE,
      destino: `/Users/laura/Library/CloudStorage/${NUBE}/Varemo (respaldos)/Mac de Laura/${guardadas}`,
    },
  });
  const primera = una('Empresa Prueba', 14, 212_000_000);
  const segunda = una('Comercial Muestra', 9, 98_000_000);
  // Changes only the date and keeps the count, size and place of the second audit. With 77 hours
  // the backup is three days and five hours old.
  const deHace = (horas: number) => ({ ...segunda.ultimo!, fecha: texto(ahora - horas * HORA) });
  if (caso === 'sin_onedrive')
    return [
      {
        trabajo: primera.trabajo!,
        empresa: primera.empresa!,
        estado: 'falta',
        razon: 'sin_onedrive',
        texto: SIN_ONEDRIVE,
      },
    ];
  if (caso === 'atrasado') return [primera, { ...segunda, estado: 'atrasado', ultimo: deHace(77) }];
  if (caso === 'sin_escribir')
    return [
      primera,
      {
        ...segunda,
        estado: 'falta',
        razon: 'sin_escribir',
        detalle: 'EPERM al crear',
        texto:
          'No se pudo guardar el respaldo en su carpeta: revisa que tu OneDrive esté abierto y con espacio.',
        ultimo: deHace(31),
      },
    ];
  if (caso === 'ya_no_esta') {
    // The audit itself stays 'al_dia'; the missing backup shows only in this failed drill from 30
    // seconds ago.
    const simulacro = { fecha: texto(ahora - 30_000), ok: false, razon: 'sin_respaldo' };
    return [{ ...primera, simulacro }, segunda];
  }
  return [primera, segunda];
}

/**
 * Both outcomes share date and file count. A pass reports 2 changed and 1 new, which the text adds
 * up to 3; a failure lists one problem, which picks the singular wording.
 */
export const ejemploSimulacro = (paso: boolean, ahora = Date.now()): BackupDrill => ({
  fecha: texto(ahora - MINUTO),
  de: texto(estaMadrugada(ahora)),
  ok: paso,
  archivos: 412,
  ...(paso
    ? { problemas: [], despues: { cambiaron: 2, nuevos: 1 } }
    : { problemas: ['papel.xlsx: no salió igual'] }),
});
