// Qué se sabe de cada clase de decisión, y en qué estados espera.
import type { EstadoDeDecision, RemoteDecisionType } from './registros.ts';

/** Lo único que manda quien lleva la auditoría como encargado; lo demás es del socio. */
export const DEL_ENCARGADO: readonly RemoteDecisionType[] = [
  ...(['aprobar', 'cambio_papel', 'asi_pendiente', 'platica_pendiente', 'contestar'] as const),
  ...(['volver_a_pedir', 'pedir_papel', 'pedir_al_asistente'] as const),
];

export const DE_UN_PAPEL: readonly RemoteDecisionType[] = [
  ...(['aprobar', 'cambio_papel', 'volver_a_pedir', 'pedir_papel', 'pedir_al_asistente'] as const),
];

export const DE_UNA_CORRECCION: readonly RemoteDecisionType[] = [
  ...(['autorizar', 'no_autorizar', 'pedir'] as const),
];

/** Lo que cada compu numera por su cuenta: el P4 de una no es el P4 de otra. */
export const POR_COMPU: readonly RemoteDecisionType[] = [
  ...(['asi_pendiente', 'platica_pendiente', 'contestar'] as const),
  ...DE_UNA_CORRECCION,
];

/** Se decide una sola vez en cada auditoría: su objeto es lo que se contestó. */
export const CON_SU_RESPUESTA: readonly RemoteDecisionType[] = [
  ...(['auditable', 'calidad_decidir', 'calidad_equipo'] as const),
  ...(['marcha_concluir', 'socio_firma'] as const),
];

/** Todavía no se sabe cómo acaba, y quien la tomó la puede retirar. */
export const ESPERAN_A_DISTANCIA: readonly EstadoDeDecision[] = [
  ...(['por_mandar', 'por_confirmar', 'por_aplicar', 'por_retirar'] as const),
];

/** Ya la mandó, y su compu no la aplica todavía. */
export const EN_CAMINO: readonly EstadoDeDecision[] = ['por_mandar', 'por_aplicar', 'por_retirar'];

/** Lo que la persona hizo y la nube no confirma: se vuelve a mandar hasta que lo sepa. */
export const SIN_SABERSE: readonly EstadoDeDecision[] = ['por_mandar', 'por_retirar'];

/** Lo que decide quien la firma, o quien revisa su calidad, sobre lo que leyó antes de firmarla. */
export const DE_LA_FIRMA: readonly RemoteDecisionType[] = [
  ...(['marcha_concluir', 'auditable', 'incorrecciones_concluir'] as const),
  ...(['aprobar_planeacion', 'calidad_decidir'] as const),
  ...(['calidad_terminar', 'calidad_revisar', 'calidad_equipo'] as const),
];

/** Lo que no se aplicó, y la persona puede volver a decidir. */
export const SIN_APLICARSE: readonly EstadoDeDecision[] = [
  ...(['vencida', 'no_aplicada', 'cancelada'] as const),
];

/** Lo que no quedó. */
export const SIN_QUEDAR: readonly EstadoDeDecision[] = [
  ...(['retirada', 'cancelada', 'vencida', 'no_aplicada', 'no_salio'] as const),
];
