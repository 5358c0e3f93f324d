// Los equipos: gente que ve ciertas auditorías además de las suyas. Su nombre viene cifrado.
import { puede } from '../../../app/cimientos/nube/comun/derechos.ts';
import { esHuella, exigirCifrado, type Pedido, rechazar } from '../pedido.ts';
import { exigir, quienEs } from './quien.ts';

declare module '../datos.ts' {
  interface Despacho {
    equipos: Equipo[];
  }
}

export interface Equipo {
  id: string;
  nombre: string;
  personas: string[];
  empresas: string[];
}

export function equipos(pedido: Pedido) {
  exigir(pedido, 'llevar_a_la_gente');
  return { equipos: pedido.despacho.equipos };
}

export function guardarEquipo(pedido: Pedido) {
  exigir(pedido, 'llevar_a_la_gente');
  const { despacho, cuerpo } = pedido;
  const lugar = despacho.equipos.findIndex(({ id }) => id === cuerpo.id);
  if (cuerpo.id !== undefined && lugar < 0) return rechazar(404, 'Ese equipo ya no está.');
  if (cuerpo.quitar === true) {
    const [quitado] = lugar < 0 ? [] : despacho.equipos.splice(lugar, 1);
    return quitado ? { ok: true, id: quitado.id } : rechazar(400, 'Elige el equipo.');
  }
  const lista = (valor: unknown) => (Array.isArray(valor) ? [...new Set(valor.map(String))] : []);
  // Un auxiliar trabaja en su compu y no ve copias, si no administra la cuenta.
  const deEquipo = despacho.personas
    .filter(una => !una.baja && puede('ver_auditoria', quienEs(despacho, una), ['equipo']))
    .map(({ id }) => id);
  const personas = lista(cuerpo.personas);
  if (personas.length === 0 || !personas.every(id => deEquipo.includes(id)))
    return rechazar(400, 'Elige a la gente del equipo entre los socios y los encargados.');
  const empresas = lista(cuerpo.empresas);
  if (empresas.length === 0 || !empresas.every(esHuella))
    return rechazar(400, 'Elige sus auditorías.');
  const id = despacho.equipos[lugar]?.id ?? `e${crypto.randomUUID().slice(0, 8)}`;
  const equipo = { id, nombre: exigirCifrado(cuerpo.nombre), personas, empresas };
  despacho.equipos.splice(lugar < 0 ? despacho.equipos.length : lugar, 1, equipo);
  return { ok: true, id };
}
