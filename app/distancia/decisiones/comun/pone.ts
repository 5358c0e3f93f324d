// A quién pone una decisión a firmar la auditoría, o a revisar su calidad: la nube lo tiene que saber, y lo demás que dice no.

/** Vacío si decide otra cosa; null es que nadie (`a_quien_pone`, en `plugin/distancia/decisiones/decision.py`). */
export type AQuienPone = Partial<Record<'firma' | 'revisa', string | null>>;

export function aQuienPone(tipo: string, objeto: Readonly<Record<string, string>>): AQuienPone {
  if (tipo === 'socio_firma') return { firma: objeto.persona ?? null };
  return tipo === 'calidad_decidir'
    ? { revisa: (objeto.lleva === 'si' && objeto.revisor) || null }
    : {};
}
