// Las huellas con las que la nube conoce auditorías y compus sin saber cómo se llaman.
import { createHmac } from 'node:crypto';
import { plano } from '../comun/nombres.ts';
import type { CloudConfig } from '../comun/registros.ts';
import { partes } from './config.ts';

export const huellaDe = (llave: string, tipo: 'empresa' | 'compu', valor: string): string =>
  createHmac('sha256', llave).update(`${tipo}\n${valor}`).digest('hex').slice(0, 32);

/** La huella de esta compu, o null si no está en un despacho o no tiene número. */
export const miHuellaCompu = (config: CloudConfig | null): string | null =>
  config?.compu ? huellaDe(partes(config.licencia)[1], 'compu', config.compu) : null;

/** Las que tuvo antes de que la volvieran a invitar. */
export const huellasDeAntes = (config: CloudConfig | null): string[] =>
  (config?.antes ?? []).map(una => huellaDe(partes(config!.licencia)[1], 'compu', una));

/** Con qué se presenta una petición: el acceso y las huellas, nunca la llave. */
export function encabezados(config: CloudConfig, empresa?: string): Record<string, string> {
  const [acceso, llave] = partes(config.licencia);
  const deEmpresa = plano(empresa);
  const deCompu = miHuellaCompu(config);
  return {
    Authorization: `Bearer ${acceso}`,
    ...(deEmpresa && { 'X-Varemo-Empresa': huellaDe(llave, 'empresa', deEmpresa) }),
    ...(deCompu && { 'X-Varemo-Compu': deCompu }),
  };
}
