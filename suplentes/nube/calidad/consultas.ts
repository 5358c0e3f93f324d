// Lo difícil o discutible que alguien consultó. Lo anota cualquiera del despacho.
import type { FirmQuality } from '../../../app/calidad/despacho/comun/registros.ts';
import type { Despacho } from '../datos.ts';
import type { Pedido } from '../pedido.ts';
import { type Anotado, anotado, escrito, idNuevo, nombreDe } from './comun.ts';
import { calidadDe } from './guardado.ts';

declare module './guardado.ts' {
  interface Calidad {
    consultas: Consulta[];
  }
}

export interface Consulta extends Anotado {
  id: string;
  tema: string;
  a_quien: string;
  conclusion: string;
  implementacion: string;
}

export const verConsultas = (despacho: Despacho): FirmQuality['consultas'] =>
  calidadDe(despacho).consultas.map(una => ({
    ...una,
    quien: nombreDe(despacho, una.quien) ?? '',
  }));

export function anotarConsulta(pedido: Pedido): void {
  const { tema, a_quien, conclusion, implementacion } = pedido.cuerpo;
  const { consultas } = calidadDe(pedido.despacho);
  consultas.push({
    id: idNuevo('c', consultas),
    ...anotado(pedido),
    tema: escrito(tema, 10, 'Escribe qué se consultó.'),
    a_quien: escrito(a_quien, 3, 'Escribe a quién se consultó.'),
    conclusion: escrito(conclusion, 10, 'Escribe qué se concluyó.'),
    implementacion: escrito(implementacion, 10, 'Escribe cómo se puso en práctica.'),
  });
}
