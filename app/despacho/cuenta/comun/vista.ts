// Qué enseña la hoja "Tu cuenta" a cada quien, y lo que su botón dice sin abrirla.
import type { AccountView } from '../../../cimientos/nube/comun/registros.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import type { CuentaConectada } from './conectada.ts';
import type { SinResponsable } from './espera.ts';

/** Lo que la hoja lee de la cuenta para acomodarse. */
export interface Cuenta extends AccountView, Partial<CuentaConectada> {
  /** Lo que hay que saber de una compu sin despacho. */
  nota?: string;
  responsables?: {
    porAceptar?: readonly unknown[];
    papeles?: readonly { clave: unknown; titulo: string }[];
    faltan?: number;
    puede?: boolean;
    quedaron?: readonly SinResponsable[];
    losDio?: string | null;
    porElTitular?: boolean;
    sinTi?: readonly { fecha: string; texto: string }[];
  } | null;
  calidadEspera?: {
    anio?: unknown;
    independencia?: unknown;
    inspecciones?: number;
    amenazas?: number;
    evaluacion?: {
      anio?: string;
      fecha: string;
      conclusion: string;
      acciones?: string | null;
    } | null;
  } | null;
}

export type EstadoDeLaHoja = 'ok' | 'sin-nube' | 'sin-acceso' | 'error';

export function estadoDeLaHoja(vista: Cuenta | null | undefined): EstadoDeLaHoja {
  if (vista?.sinAcceso) return 'sin-acceso';
  if (!vista || vista.error) return 'error';
  return vista.sinNube ? 'sin-nube' : 'ok';
}

export type ClaveDeParte =
  | 'noche'
  | 'reglas'
  | 'expediente'
  | 'calidad'
  | 'frases'
  | 'claude'
  | 'plan'
  | 'onedrive'
  | 'disco'
  | 'yo'
  | 'pasos'
  | 'copia'
  | 'celular'
  | 'responsables'
  | 'personas'
  | 'quienLleva'
  | 'quienVe'
  | 'accesos'
  | 'tiempo'
  | 'honorarios'
  | 'capacitacion'
  | 'conectar'
  | 'ayuda';

const DE_LA_COMPU = ['claude', 'plan', 'onedrive', 'disco'] as const;

/** Las partes que le tocan a esta persona, en su orden. `soloRevisa`: aquí no lleva auditorías. */
export function partesDeLaCuenta(
  vista: Cuenta | null | undefined,
  soloRevisa = false,
): ClaveDeParte[] {
  const deLaCompu =
    soloRevisa && !vista?.sinNube
      ? DE_LA_COMPU.filter(parte => parte !== 'plan' && parte !== 'onedrive')
      : DE_LA_COMPU;
  if (estadoDeLaHoja(vista) !== 'ok') {
    // A quien le quitaron el acceso, lo primero es su invitación nueva.
    const primero: ClaveDeParte[] = vista?.sinAcceso ? ['conectar'] : [];
    const sinNube: ClaveDeParte[] = vista?.sinNube ? ['pasos', 'conectar', 'tiempo'] : [];
    return [...primero, ...deLaCompu, ...sinNube, 'ayuda'];
  }
  const { administra, papelCorto } = vista!;
  const deGente: ClaveDeParte[] = administra
    ? ['personas', 'quienLleva', 'quienVe', 'accesos', 'tiempo']
    : ['responsables', ...(papelCorto === 'Socio' ? (['quienLleva'] as const) : [])];
  return [
    'noche',
    'reglas',
    'expediente',
    'calidad',
    'frases',
    ...deLaCompu,
    'yo',
    'pasos',
    'copia',
    'celular',
    ...deGente,
    'honorarios',
    'capacitacion',
    'ayuda',
  ];
}

function siHay(n: number, una: string, varias: string): string | null {
  if (n === 0) return null;
  return n === 1 ? una : `${n} ${varias}`;
}

const papelesPorAceptar = ({ responsables }: Cuenta): string | null =>
  siHay(responsables?.porAceptar?.length ?? 0, 'Un papel por aceptar', 'papeles por aceptar');

/** Lo que el título de «Tu acceso» o «Tu papel» dice cerrado. */
export function resumenDeMiPapel(vista: Cuenta): Pill[] {
  const porAceptar = papelesPorAceptar(vista);
  return [
    { texto: vista.papelCorto ?? '', tono: vista.faltaPapel ? 'espera' : '' },
    ...(porAceptar ? [{ texto: porAceptar, tono: 'espera' }] : []),
  ];
}

/** El renglón bajo el botón de la barra lateral: primero lo que espera a la persona. */
export function renglonDeLaCuenta(vista: Cuenta): { texto: string; espera: boolean } {
  const { independencia, inspecciones = 0, amenazas = 0 } = vista.calidadEspera ?? {};
  const espera =
    papelesPorAceptar(vista) ??
    (independencia ? 'Tu independencia, por confirmar' : null) ??
    siHay(inspecciones, 'Inspección por hacer', 'inspecciones por hacer') ??
    siHay(amenazas, 'Amenaza por decidir', 'amenazas por decidir');
  return { texto: espera ?? vista.resumen ?? '', espera: espera !== null };
}

/** Por qué no está una parte a la que un botón quiso llevar. */
export function porQueNoSalio(titulo: string, estado: EstadoDeLaHoja): string {
  const parte = `“${titulo}”`;
  if (estado === 'sin-nube')
    return `${parte} es de tu despacho, y esta compu todavía no está conectada con él: conéctala abajo, en “Conectar con mi despacho”.`;
  if (estado === 'sin-acceso')
    return `${parte} es de tu despacho, y ya no tienes acceso a él: pega tu invitación nueva abajo, en “Conectar con mi despacho”.`;
  if (estado === 'error')
    return `${parte} no sale ahora: no se pudo revisar la cuenta de tu despacho en su nube. Revisa tu internet y vuelve a revisar.`;
  return `${parte} no sale con tu papel en el despacho: la ve quien administra la cuenta.`;
}
