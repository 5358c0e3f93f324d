// Lo que ahorra Varemo, sumado de varias auditorías y nunca por persona. La nube lo saca del despacho entero; una compu
// sin nube, de las suyas: con la misma cuenta.

/** Lo que llevó una auditoría en un ejercicio. */
export interface ResumenDeTiempo {
  papeles: number;
  revisados: number;
  /** Los aprobados con su revisión medida, y lo que llevó. */
  medidos: number;
  segundos_revision: number;
  segundos_agente: number;
}

export const CAMPOS_DE_TIEMPO = [
  ...(['papeles', 'revisados', 'medidos', 'segundos_revision', 'segundos_agente'] as const),
] satisfies (keyof ResumenDeTiempo)[];

/** `null` es lo que todavía no se puede saber. */
export interface InformeDeTiempo {
  suficiente: boolean;
  horas_por_auditoria: number | null;
  auditorias: number;
  completas: number;
  papeles: number;
  revisados: number;
  medidos: number;
  horas_revision: number;
  horas_agente: number;
  minutos_por_papel: number | null;
  revision_por_auditoria: number | null;
  ahorro: number | null;
  /** Hasta qué día sumó la nube. */
  hasta?: string;
}

const HORA = 3600;
const redondo = (n: number, decimales: number) => Number(n.toFixed(decimales));

export function informe(
  registros: readonly ResumenDeTiempo[],
  horas: number | null,
): InformeDeTiempo {
  const suma = (campo: keyof ResumenDeTiempo) =>
    registros.reduce((total, uno) => total + (Number(uno[campo]) || 0), 0);
  const medidos = suma('medidos');
  const segundos = suma('segundos_revision');
  const completas = registros.filter(
    uno => uno.papeles > 0 && uno.revisados >= uno.papeles && uno.medidos > 0,
  );
  // Lo medido por papel, llevado a todos los suyos.
  const deCadaUna = completas.map(uno => (uno.segundos_revision / uno.medidos) * uno.papeles);
  const revision =
    deCadaUna.length > 0
      ? deCadaUna.reduce((total, una) => total + una, 0) / deCadaUna.length / HORA
      : null;
  return {
    suficiente: true,
    horas_por_auditoria: horas,
    auditorias: registros.length,
    completas: completas.length,
    papeles: suma('papeles'),
    revisados: suma('revisados'),
    medidos,
    horas_revision: Math.round(segundos / HORA),
    horas_agente: Math.round(suma('segundos_agente') / HORA),
    minutos_por_papel: medidos > 0 ? Math.round(segundos / medidos / 60) : null,
    revision_por_auditoria: revision === null ? null : redondo(revision, 1),
    ahorro: revision === null || !horas ? null : redondo(1 - revision / horas, 2),
  };
}
