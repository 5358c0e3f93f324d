// Lo que la nube le contesta al aviso de cada compu: si hay copias, qué le piden y qué se mira de lo suyo.
import { sigueEntrando } from '../despacho/papel.ts';
import { fechaDe, type Pedido } from '../pedido.ts';
import { epocaDe } from './comun.ts';
import { cuantosConteos } from './conteos.ts';
import { hayDecisiones } from './decisiones.ts';
import { lasQueMiran } from './mirando.ts';
import { pedidosDe } from './papeles.ts';

export const avisoDe = (pedido: Pedido) => ({
  copia: pedido.despacho.copia === true,
  epoca: epocaDe(pedido.despacho),
  pedidos: pedidosDe(pedido),
  decisiones: hayDecisiones(pedido),
  ahora: fechaDe(pedido.ahora),
  sin_acceso: Object.entries(pedido.despacho.compus).flatMap(([huella, una]) =>
    sigueEntrando(pedido.despacho, una) ? [] : huella,
  ),
  conteos: cuantosConteos(pedido),
  ver_pronto: lasQueMiran(pedido),
});
