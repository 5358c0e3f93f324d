// El correo de la semana: la persona lo copia y lo manda a quien quiera. Cada cosa va una sola vez.
import { ver } from '../../../cimientos/texto/comun/comillas.ts';
import { enumerar } from '../../../cimientos/texto/comun/enumerar.ts';
import { fechaLarga } from '../../../cimientos/texto/comun/fecha.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { contadas } from './palabras.ts';
import type { Correo, WeekItem, WeekSheet, Yo } from './registros.ts';

/** «El informe vence hoy», «Los estados financieros, para la asamblea, vencieron el…»: `cuando` habla de una sola cosa. */
function conCuando(texto: string, cuando: string): string {
  if (!cuando) return texto;
  const dicho = /^(?:Los|Las) /.test(texto)
    ? cuando.replace(/^venció(?= )/, 'vencieron').replace(/^vence(?= )/, 'vencen')
    : cuando;
  return `${texto}${texto.includes(',') ? ',' : ''} ${dicho}`;
}

/** Se copia como se lee en la hoja. */
const renglon = ({ auditoria, cuando, detalle, texto }: WeekItem): string =>
  ver(
    `- ${conPunto(`${auditoria}: ${conCuando(texto, cuando)}`)} ${detalle}`
      .replace(/\s+/g, ' ')
      .trim(),
  );

export function correo(hoja: Omit<WeekSheet, 'correo'>, { nombre }: Yo, hoy: Date): Correo {
  const de = nombre?.trim();
  const asunto = `Lo de la semana${de ? ` de ${de}` : ''}, ${hoja.rango}`;
  if (hoja.vacia) {
    const nota = hoja.nota ?? 'Esta semana no hay nada pendiente.';
    return { asunto, cuerpo: `${asunto}.\n\n${nota}\n` };
  }
  const escritas = new Set<string>();
  const parte = (titulo: string, cosas: readonly WeekItem[]): string[] => {
    const nuevas = cosas.filter(({ clave }) => !escritas.has(clave));
    for (const { clave } of nuevas) escritas.add(clave);
    return nuevas.length > 0 ? [titulo, ...nuevas.map(renglon), ''] : [];
  };
  const chips = enumerar(hoja.pastillas.map(({ texto }) => texto));
  const renglones = [
    `${asunto}: ${chips}; de ${contadas(hoja.auditorias, 'auditoría', 'auditorías')}.`,
    '',
    ...parte('Lo urgente', hoja.urgente),
    ...hoja.secciones.flatMap(seccion => parte(seccion.correo, seccion.cosas)),
    ...(hoja.nota ? [hoja.nota, ''] : []),
    `Armado el ${fechaLarga(hoja.hoy, hoy)}; lo de las auditorías de otras compus, de su última copia.`,
  ];
  return { asunto, cuerpo: `${renglones.join('\n')}\n` };
}
