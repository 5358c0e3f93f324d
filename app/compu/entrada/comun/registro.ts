// Lo que esta compu recuerda de los primeros pasos.

/** Lo que guarda `primeros_pasos.json`; lo que no se conoce se queda como está. */
export interface PrimerosPasos {
  desde?: string;
  cerrado?: string | true;
  motivo?: string;
  completo?: string;
  despues?: boolean;
  pasos?: Readonly<Record<string, 'saltado'>>;
  avisos?: { pedido: string; ok: boolean; pregunta?: true };
  pruebaLista?: string;
  bienvenida?: string;
  hojaCopia?: string;
  sinCuenta?: string;
  socioVisto?: boolean;
  papelElegido?: string;
  socio?: PasosDeSuPapel;
  encargado?: PasosDeSuPapel;
}

export interface PasosDeSuPapel {
  desde?: string;
  pasos?: Readonly<Record<string, 'visto' | 'saltado'>>;
  cerrado?: string;
}
