// Lo que se le pide al asistente cuando hay diferencias que nadie ha visto contra su fuente.

export interface PorRevisar {
  id: string;
  rubro: string;
  papel: string;
  /** Los números de sus diferencias. */
  cuales: readonly number[];
}

export function mensajeRevisar(papeles: readonly PorRevisar[]) {
  const n = papeles.reduce((suma, { cuales }) => suma + cuales.length, 0);
  const renglones = papeles.map(
    ({ rubro, papel, cuales }) => `- “${papel}” del rubro ${rubro}: ${cuales.length}`,
  );
  const cuantas = n === 1 ? 'la diferencia' : `las ${n} diferencias`;
  return {
    texto: [
      '[Contra el equipo] Hay diferencias entre el papel de Varemo y el que hizo el equipo. Revísalas contra su fuente (SISTEMA, C.10):',
      ...renglones,
    ].join('\n'),
    visible: `Revisa contra su fuente ${cuantas} con los papeles del equipo.`,
    nota: 'Lo pidió Varemo solo, al comparar los papeles',
  };
}
