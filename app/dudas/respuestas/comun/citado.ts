// Lo que una respuesta trae de los correos de antes no se lee otra vez. Es la misma regla con que el
// plugin la guarda (`plugin/dudas/respuestas/citado.py`).
//
// El encabezado de un correo trae su año, su hora o una dirección. «El almacenista me escribió:» es lo que
// cuenta quien contesta: lo que sigue es suyo.
const DE_CORREO = String.raw`(?=.*(?:\b20\d\d\b|\d:\d\d|@))(?!.*\b(?:me|nos|te|les?) escribi[óo]:)`;
const EMPIEZA = new RegExp(
  String.raw`^\s*(?:(?:el|on) ${DE_CORREO}.{4,160} (?:escribi[óo]|wrote):` +
    String.raw`|-{2,}\s*(?:mensaje original|original message|mensaje reenviado|forwarded message)\s*-{2,}|_{8,})\s*$`,
  'iu',
);

const citado = (renglon: string) => renglon.trimStart().startsWith('>');

export interface LoQueSeLee {
  texto: string;
  /** Se dejó fuera algo que ya se había mandado. */
  quito: boolean;
}

/** Quien contesta debajo de cada pregunta citada con «>» deja ahí sus respuestas: ésas se quedan. */
export function sinCitado(pegado: string): LoQueSeLee {
  let renglones = pegado.split(/\r\n|\r|\n/);
  const n = renglones.findIndex(renglon => EMPIEZA.test(renglon));
  if (n >= 0) {
    const despues = renglones.slice(n + 1);
    renglones = [...renglones.slice(0, n), ...(despues.some(citado) ? despues : [])];
  }
  const texto = renglones
    .filter(renglon => !citado(renglon))
    .join('\n')
    .trim();
  return { texto, quito: texto.length < pegado.trim().length };
}
