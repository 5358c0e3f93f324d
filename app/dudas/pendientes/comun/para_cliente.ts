// Lo que esperan del cliente los pendientes, en sus palabras y sin nada del despacho: una carta por área.

import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import type { CartaDePendientes, Pendiente } from './panel.ts';

const llave = (texto: string) => plano(texto).replace(/\s+/g, ' ');
const esDelCliente = ({ a_quien, callado, cierra_con, paraElCliente }: Pendiente) =>
  !callado && (paraElCliente || (cierra_con !== '' && /\bcliente\b/.test(plano(a_quien))));

interface DeQuien {
  empresa: string | null;
  ejercicio: string;
  hasta: string | null;
}

export function cartaDePendientes(
  todos: readonly Pendiente[],
  { empresa, ejercicio, hasta }: DeQuien,
): CartaDePendientes {
  const suyos = todos.filter(esDelCliente);
  const luego = suyos.filter(({ periodo }) => hasta !== null && periodo > hasta);
  const ahora = suyos.filter(p => !luego.includes(p));
  const pedidas = new Set<string>();
  const areas = new Map<string, { area: string; pide: string[] }>();
  for (const { paraElCliente } of ahora) {
    if (!paraElCliente || pedidas.has(llave(paraElCliente.pide))) continue;
    const { area, pide } = paraElCliente;
    pedidas.add(llave(pide));
    const suya = areas.get(llave(area)) ?? { area, pide: [] };
    // Lo que se escribió en varios renglones partiría la lista.
    suya.pide.push(conPunto(pide.replace(/\s+/g, ' ')));
    areas.set(llave(area), suya);
  }
  const grupos = [...areas].sort(([a], [b]) => (a < b ? -1 : 1)).map(([, grupo]) => grupo);
  const carta = [
    `# Lo que necesitamos${empresa ? ` de ${empresa}` : ''}`,
    `Para avanzar con la auditoría del ejercicio ${ejercicio}, les pedimos lo siguiente. Si algo ya nos lo enviaron, avísennos dónde quedó para no pedirlo dos veces.`,
    ...grupos.flatMap(({ area, pide }) => [`## ${area}`, pide.map(una => `- ${una}`).join('\n')]),
  ];
  return {
    total: pedidas.size,
    markdown: carta.join('\n\n'),
    sinTexto: ahora.filter(p => !p.paraElCliente).map(({ id }) => id),
    despues: luego.map(({ id }) => id),
    hasta,
  };
}
