// De quién es lo que dice un pendiente: así nadie lee como de una persona lo que escribió el asistente.

/** Los escribe sólo Varemo. El plugin los conoce igual. */
const DE_VAREMO = [
  'lo_dice',
  'sospechoso',
  'plantillas',
  'pasos',
  'indicio_de',
  'hecho_con',
  'cuadre',
  'balanza',
  'papel_nuevo',
  'fondo',
  'origen',
];

export function deQuienEs(dicho: Readonly<Record<string, unknown>>): string {
  const { decision, quien, resuelve } = dicho;
  // Al encargado se lo pide quien revisó el papel de lejos.
  const desde = resuelve === 'encargado' ? ', a distancia' : '';
  if (decision) return `De ${quien || 'una persona'}${desde}`;
  return DE_VAREMO.some(cual => dicho[cual]) ? 'Lo halló Varemo' : 'Lo anotó el asistente';
}
