// Las auditorías de esta compu, como las nombra la nube: con la huella de su empresa y la de la compu.
import { identidad, plano } from '../../../../cimientos/nube/comun/nombres.ts';
import type { CloudConfig } from '../../../../cimientos/nube/comun/registros.ts';
import { partes } from '../../../../cimientos/nube/principal/config.ts';
import { huellaDe, miHuellaCompu } from '../../../../cimientos/nube/principal/huellas.ts';
import type { FirmAuditRow } from '../../../../cimientos/nucleo/comun/alta.ts';
import type {
  Alta,
  AuditListEntry,
  ListaDeAuditorias,
} from '../../../../cimientos/nucleo/comun/registros.ts';
import { comoTrabajo, type Trabajo } from '../../../../cimientos/puente/comun/trabajo.ts';
import type { QuienMiraLaTabla } from '../../comun/registros.ts';

interface Piezas {
  configNube: () => Promise<CloudConfig | null>;
  listaAuditorias: () => Promise<ListaDeAuditorias>;
  /** Las que anunciaron las demás compus, como se leyeron la última vez. */
  anunciadas: () => readonly FirmAuditRow[];
}

export const huellaDeEmpresa = (
  config: CloudConfig,
  suya: Pick<Alta, 'identidad' | 'empresa'>,
): string => huellaDe(partes(config.licencia)[1], 'empresa', plano(identidad(suya)));

const deUnCliente = ({ existe, prueba, ejemplo }: AuditListEntry) => existe && !prueba && !ejemplo;

/** Lo de esta compu que necesita la tabla: sus auditorías se abren ellas, no su copia. */
export const crearConocidas =
  ({ configNube, listaAuditorias, anunciadas }: Piezas) =>
  async (): Promise<Pick<QuienMiraLaTabla, 'cerradas' | 'mias' | 'compu' | 'nombres'>> => {
    const config = await configNube();
    if (!config) return {};
    const nombres: Record<string, string> = {};
    for (const { huella, nombre } of anunciadas()) if (huella && nombre) nombres[huella] = nombre;
    const mias: Record<string, Trabajo> = {};
    const cerradas = new Set<string>();
    const { auditorias } = await listaAuditorias();
    for (const una of auditorias.filter(deUnCliente)) {
      const { empresa, ejercicios, trabajo } = una;
      const huella = huellaDeEmpresa(config, { empresa, identidad: una.identidad ?? '' });
      nombres[huella] = empresa;
      for (const ejercicio of ejercicios)
        mias[`${huella}:${ejercicio}`] = comoTrabajo(trabajo, ejercicio);
      for (const ejercicio of Object.keys(una.cerrados)) cerradas.add(`${huella}:${ejercicio}`);
    }
    return { mias, cerradas, nombres, compu: miHuellaCompu(config) };
  };
