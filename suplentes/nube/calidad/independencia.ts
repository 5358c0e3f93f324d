// La independencia de cada persona del despacho: la confirma ella, una vez al año, y cuenta en todas sus auditorías.
import { BASE, loQueSeConfirma } from '../../../app/calidad/despacho/comun/base.ts';
import type { Independencia } from '../../../app/calidad/despacho/comun/registros.ts';
import type { Persona } from '../datos.ts';
import { losQueTrabajan } from '../despacho/papel.ts';
import { esHuella, fechaDe, type Pedido, rechazar } from '../pedido.ts';
import { conEstaEmpresa } from './amenazas.ts';
import { anioDe, hoyDe, nombreDe } from './comun.ts';

type DeQuien = Pick<Pedido, 'despacho' | 'ahora'>;

export const confirmo = ({ despacho, ahora }: DeQuien, { id }: Persona): string | null =>
  despacho.independencia?.[anioDe({ ahora })]?.[id] ?? null;

/** De quien ya se fue cuenta lo que alcanzó a confirmar. */
export const personasDelAnio = (pedido: DeQuien) =>
  pedido.despacho.personas
    .filter(una => losQueTrabajan(pedido.despacho).includes(una) || confirmo(pedido, una))
    .map(una => ({ id: una.id, nombre: una.nombre, fecha: confirmo(pedido, una) }));

/** La que una auditoría necesita para fechar su informe. */
export function independencia(pedido: Pedido) {
  const { parametros, persona: yo } = pedido;
  const empresa = parametros.get('empresa');
  if (!esHuella(empresa)) return rechazar(400, 'Falta de qué auditoría se trata.');
  return {
    anio: anioDe(pedido),
    hoy: hoyDe(pedido),
    yo: yo.id,
    personas: personasDelAnio(pedido).map(({ fecha, ...una }) => ({ ...una, confirmo: fecha })),
    ...conEstaEmpresa(pedido, empresa),
  };
}

/** Quién confirmó la de cada año que ya pasó, lo más nuevo primero. */
const deAntes = ({ despacho, ahora }: DeQuien) =>
  Object.entries(despacho.independencia ?? {})
    .filter(([anio]) => anio < anioDe({ ahora }))
    .sort(([una], [otra]) => otra.localeCompare(una))
    .map(([anio, confirmaron]) => ({
      anio,
      personas: Object.entries(confirmaron).map(([id, fecha]) => ({
        id,
        nombre: nombreDe(despacho, id) ?? 'Alguien del despacho',
        fecha,
      })),
    }));

export function verIndependencia(pedido: Pedido): Independencia {
  const { persona: yo } = pedido;
  const anio = anioDe(pedido);
  return {
    anio,
    texto: loQueSeConfirma(BASE, anio),
    mia: confirmo(pedido, yo),
    personas: personasDelAnio(pedido).map(una => ({ ...una, yo: una.id === yo.id })),
    anteriores: deAntes(pedido),
  };
}

export function confirmar(pedido: Pedido): void {
  const { despacho, persona: yo, cuerpo, ahora } = pedido;
  const anio = anioDe(pedido);
  // Quien la leyó el año pasado confirmaría otra cosa.
  if (String(cuerpo.anio) !== anio) rechazar(409, `Ya es ${anio}: lee otra vez lo que confirmas.`);
  despacho.independencia ??= {};
  despacho.independencia[anio] ??= {};
  despacho.independencia[anio][yo.id] ??= fechaDe(ahora);
}
