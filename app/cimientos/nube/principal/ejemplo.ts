// Lo que contesta la nube mientras la aplicación se fotografía: nada sale de la compu.

import type { Respuestas } from '../../puente/comun/tabla.ts';
import { aviso, type PorSalir } from '../comun/aviso.ts';
import { INICIAL } from '../comun/conexion.ts';
import type { nube as tabla } from '../comun/puente.ts';
import type {
  AccountAnswer,
  ConnectivityState,
  CuentaLeida,
  Papel,
  RelevoDeLaNube,
  WhoAmI,
} from '../comun/registros.ts';
import type { Nube } from './nube.ts';

/** Lo que una escena de fotos puede cambiar. */
export const foto = {
  conexionFoto: null as (PorSalir & { estado: Partial<ConnectivityState> }) | null,
  cuenta: 'titular' as CasoDeCuenta,
  /** Cómo quedó la copia para el socio, si alguien la cambió. */
  copia: null as boolean | null,
  /** Con los nombres sin cifrar. */
  relevos: [] as readonly RelevoDeLaNube[],
  /** La hora de la noche que escogió el despacho, si escogió alguna. */
  noche: null as number | null,
};

const SOCIA = { persona_id: 'p1', nombre: 'Laura Medina' };

/** De quién es la cuenta que se ve; `copia` es la del titular con las copias para el socio prendidas. */
export type CasoDeCuenta = 'sin-nube' | 'titular' | 'copia' | 'persona' | 'socio' | 'auxiliar';

/** Lo que la nube contesta de la cuenta de cada quien, en un despacho inventado. */
export function cuentaDeEjemplo(caso: CasoDeCuenta): CuentaLeida {
  if (caso === 'sin-nube') return { sinNube: true };
  const invitada = caso !== 'titular' && caso !== 'copia';
  const prendida = foto.copia ?? (caso !== 'titular' && caso !== 'persona');
  const [administra, esSocio] = [!invitada, caso === 'socio'];
  const datos: AccountAnswer = {
    estado: 'activa',
    despacho: 'Despacho Ejemplo',
    titular: !invitada,
    administra,
    nombre_titular: SOCIA.nombre,
    invita: administra,
    copia_socio: prendida,
    copia_cambia: administra || esSocio,
    copia_auditorias: administra || esSocio,
    ve_vistas: administra || esSocio,
    ve_todas: administra || esSocio,
    rol: null,
    rol_por_omision: false,
    rol_asignado: null,
    relevos: foto.relevos,
    noche_actualizar: { desde: foto.noche ?? 3, por_omision: foto.noche === null },
    noche_puede: administra || esSocio,
  };
  const suya = {
    persona: {
      persona_id: 'p1',
      persona: 'Ana Solís',
      rol: 'encargado',
      rol_asignado: 'encargado',
    },
    socio: { persona_id: 'p2', persona: 'Julián Ortega', rol: 'socio', rol_asignado: 'socio' },
    auxiliar: { persona_id: 'p5', persona: 'Luis Mora' },
  };
  return { datos: { ...datos, ...(invitada && suya[caso]) } };
}

const vistaRed = () =>
  foto.conexionFoto && aviso({ ...INICIAL, ...foto.conexionFoto.estado }, foto.conexionFoto);

export const ejemplo: Omit<Respuestas<typeof tabla>, 'cuenta'> = {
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
    socios: async () => ({ lista: [] }),
    sociosDeHoy: () => null,
    sigueSiendoSocio: () => true,
    socioQueFirma: () => ({ ...SOCIA }),
    cuentaParaElReparto: async () => null,
    recordarVeCopias: () => {},
    anotarReglas: async () => {},
    ponerReglasEnLaAuditoria: async () => {},
    vistaRed,
    revisarRed: async () => vistaRed(),
    guardarPorMandar: () => true,
    enviar: async () => ({ estado: 'recibido', folio: null }),
    mandarPendientes: async () => {},
    respuestas: {
      ...ejemplo,
      cuenta: () => nube.vistaDeLaCuenta(cuentaDeEjemplo(foto.cuenta)),
    },
  };
}
