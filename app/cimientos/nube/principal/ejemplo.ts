// Lo que contesta la nube mientras la aplicación se fotografía: nada sale de la compu.

import type { Respuestas } from '../../puente/comun/tabla.ts';
import { aviso, type PorSalir } from '../comun/aviso.ts';
import { INICIAL } from '../comun/conexion.ts';
import type { nube as tabla } from '../comun/puente.ts';
import type { AccountView, ConnectivityState, Papel, WhoAmI } from '../comun/registros.ts';
import type { Nube } from './nube.ts';

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  conexionFoto: null as (PorSalir & { estado: Partial<ConnectivityState> }) | null,
  cuenta: { resumen: 'Despacho Ejemplo', veVistas: false, calidadEspera: null } as AccountView,
};

const SOCIA = { persona_id: 'p1', nombre: 'Laura Medina' };

const vistaRed = () =>
  foto.conexionFoto && aviso({ ...INICIAL, ...foto.conexionFoto.estado }, foto.conexionFoto);

export const ejemplo: Respuestas<typeof tabla> = {
  cuenta: () => ({ ...foto.cuenta }),
  red: vistaRed,
  revisarRed: vistaRed,
};

/** La misma nube sin preguntarle a nadie ni escribir en las auditorías. */
export function nubeDeFoto(nube: Nube, entorno: NodeJS.ProcessEnv): Nube {
  const yo = (): WhoAmI => ({
    rol: (entorno.VAREMO_FOTO_ROL || 'socio') as Papel,
    porOmision: false,
    sinNube: false,
    titular: true,
    nombre: SOCIA.nombre,
    personaId: SOCIA.persona_id,
  });
  return {
    ...nube,
    yoEnElDespacho: yo,
    esperarYo: async () => yo(),
    socioQueFirma: () => ({ ...SOCIA }),
    cuentaParaElReparto: async () => null,
    recordarVeCopias: () => {},
    anotarReglas: async () => {},
    ponerReglasEnLaAuditoria: async () => {},
    vistaRed,
    revisarRed: async () => vistaRed(),
    guardarPorMandar: () => true,
    mandarPendientes: async () => {},
    respuestas: ejemplo,
  };
}
