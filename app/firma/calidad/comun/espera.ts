// Lo que espera de la persona en «La calidad del encargo», para «Lo que espera de ti».
import type { ClaveDeEspera, Espera } from '../../../agenda/teespera/comun/teespera.ts';
import type { RemoteDecisionType } from '../../../cimientos/panel/comun/a_distancia.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import type { QuienMira } from './palabras.ts';
import { type QualityReviewView, sigueLaRevision } from './ver.ts';

/** Con qué se decide cada una desde una copia: lo que ya se mandó no le espera, aunque todavía no llegue. */
export const CON_QUE: Partial<Record<ClaveDeEspera, readonly RemoteDecisionType[]>> = {
  calidad: ['calidad_decidir', 'calidad_terminar'],
  equipoCalidad: ['calidad_equipo'],
  planeacion: ['aprobar_planeacion'],
};

type Fila = Pick<Espera, 'clave' | 'titulo' | 'boton' | 'detalle'>;

const REVISION = { clave: 'calidad', titulo: 'Revisión de calidad' } as const;
const laRevisa = (antes: string): Fila => ({
  ...REVISION,
  boton: 'Verla',
  detalle: `Te toca revisarla y terminarla, con tu conclusión: ${antes} antes.`,
});
const laDecide = ({ razones }: QualityReviewView['propuesta'], antes: string): Fila => ({
  ...REVISION,
  boton: 'Decidir',
  detalle:
    razones.length > 0
      ? `Varemo propone que la lleve: lo decides tú, como socio que firma. Mientras, ${antes}.`
      : `Quien la revisaba ya no puede: decide otra vez si la lleva y con quién. Mientras, ${antes}.`,
});
const laPlaneacion = (cambio: boolean): Fila => ({
  clave: 'planeacion',
  titulo: 'La planeación',
  boton: 'Verla',
  detalle: cambio
    ? 'Cambió desde que se aprobó: los papeles de pruebas esperan a que la apruebes otra vez.'
    : 'Tu despacho pide que la apruebes antes de las pruebas: mientras, sólo corren los generales de la planeación.',
});
/** `cambio`: desde que esta persona lo confirmó. */
const equipo = (cambio: boolean): Fila => ({
  clave: 'equipoCalidad',
  titulo: 'El equipo y su tiempo',
  boton: 'Verlo',
  detalle: cambio
    ? 'Cambió el equipo o la fecha del informe desde que lo confirmaste: confírmalo otra vez.'
    : 'Confirma que el equipo tiene la competencia y el tiempo para esta auditoría.',
});

export function loQueEspera(calidad: QualityReviewView, { socio, revisor }: QuienMira): Espera[] {
  const { situacion, propuesta, planeacion, equipo: suyo, socioFirma } = calidad;
  const { fechado } = calidad;
  if (!sigueLaRevision(calidad) || calidad.sinEncargo) return [];
  const antes = fechado ? 'el legajo no se cierra' : 'el informe no se fecha';
  // Lo pudo confirmar quien la firmaba antes.
  const loConfirmo = plano(suyo?.confirmado?.quien) === plano(socioFirma?.nombre);
  const { politica, vigente, cambio, falta } = planeacion;
  const filas = [
    revisor && situacion === 'en_revision' && laRevisa(antes),
    socio && situacion === 'por_decidir' && propuesta.lleva && laDecide(propuesta, antes),
    socio && !fechado && suyo && !suyo.vigente && equipo(suyo.cambio && loConfirmo),
    socio && !fechado && politica && !vigente && falta.length === 0 && laPlaneacion(cambio),
  ];
  return filas.flatMap(fila => (fila ? [{ ...fila, tono: 'warn' as const, n: 1 }] : []));
}
