// Lo que la nube suplente contesta. Agregar una ruta es agregar un renglón: recibe lo que se pidió y
// regresa los datos, o `rechazar` con la frase para la persona.
import { anunciar, auditorias, socios } from './auditorias.ts';
import type { Despacho, Persona } from './datos.ts';
import * as plantillas from './plantillas.ts';
import { apartar, terminar } from './rutina.ts';

export interface Pedido {
  despacho: Despacho;
  /** Quién pide, según su acceso. */
  persona: Persona;
  /** La huella de su compu, si la dijo. */
  compu: string | null;
  /** El cuerpo en JSON; vacío si no trajo. */
  cuerpo: Record<string, unknown>;
  parametros: URLSearchParams;
  /** El nombre de este envío: uno que se repite no cuenta dos veces. */
  envio: string | null;
}

export class Rechazo extends Error {
  codigo: number;
  constructor(codigo: number, frase: string) {
    super(frase);
    this.codigo = codigo;
  }
}

export function rechazar(codigo: number, frase: string): never {
  throw new Rechazo(codigo, frase);
}

type Ruta<P = Pedido> = (pedido: P) => object;

const hoy = () => new Date().toISOString().slice(0, 10);
const titularDe = ({ personas }: Despacho) => personas[0]!;
const soloAdministra = ({ persona }: Pedido) =>
  persona.administra ||
  rechazar(403, 'Sólo quien administra la cuenta del despacho puede hacerlo.');

function cuenta({ despacho, persona }: Pedido) {
  const titular = persona === titularDe(despacho);
  return {
    estado: 'activa',
    despacho: despacho.nombre,
    titular,
    nombre_titular: titularDe(despacho).nombre,
    ...(!titular && { persona: persona.nombre, persona_id: persona.id }),
    rol: persona.rol,
    rol_por_omision: false,
    rol_asignado: persona.rol,
    decide_a_distancia: persona.rol === 'socio',
    encargado_de: [],
    administra: persona.administra,
    politicas: despacho.politicas,
    politicas_puede: titular || persona.rol === 'socio',
    copia_socio: false,
    ve_vistas: persona.rol === 'socio',
  };
}

function personas(pedido: Pedido) {
  soloAdministra(pedido);
  const [titular, ...gente] = pedido.despacho.personas;
  return {
    titular: { rol: titular!.rol, por_omision: false, asignado: titular!.rol },
    personas: gente.map(({ acceso: _acceso, baja, ...persona }) => ({
      ...persona,
      estado: baja ? 'sin_acceso' : 'activa',
      ...(baja && { baja }),
    })),
  };
}

function quitarPersona(pedido: Pedido) {
  soloAdministra(pedido);
  const persona = pedido.despacho.personas.slice(1).find(p => p.id === pedido.cuerpo.id);
  if (!persona) return rechazar(404, 'Esa persona no está en tu despacho.');
  persona.baja = hoy();
  return { ok: true };
}

function quitarCompu(pedido: Pedido) {
  soloAdministra(pedido);
  const compu = pedido.despacho.compus[String(pedido.cuerpo.compu)];
  if (!compu) return rechazar(404, 'Esa compu no está en tu despacho.');
  compu.quitada = hoy();
  return { ok: true, titular: compu.de === titularDe(pedido.despacho).id };
}

const tiempo = ({ despacho }: Pedido) => ({
  suficiente: false,
  horas_por_auditoria: despacho.horas,
});

function anotarHoras(pedido: Pedido) {
  const horas = Number(pedido.cuerpo.horas);
  if (!Number.isInteger(horas) || horas < 0) return rechazar(400, 'Las horas van en números.');
  pedido.despacho.horas = horas;
  return tiempo(pedido);
}

/** Las que piden el acceso de una persona del despacho. */
export const RUTAS: Readonly<Record<string, Ruta>> = {
  'GET /v1/cuenta': cuenta,
  'GET /v1/personas': personas,
  'POST /v1/personas/baja': quitarPersona,
  'POST /v1/compus/quitar': quitarCompu,
  'GET /v1/auditorias': auditorias,
  'POST /v1/auditorias/anunciar': anunciar,
  'GET /v1/socios': socios,
  'POST /v1/rutina/apartar': apartar,
  'POST /v1/rutina/terminar': terminar,
  'GET /v1/plantillas': plantillas.lista,
  'GET /v1/plantillas/archivo': plantillas.archivo,
  'POST /v1/plantillas/ofrecer': plantillas.ofrecer,
  'GET /v1/equipos': () => ({ equipos: [] }),
  'GET /v1/lo-nuevo': () => ({ lo_nuevo: [] }),
  'GET /v1/tiempo': tiempo,
  'POST /v1/tiempo/horas': anotarHoras,
  'GET /v1/honorarios': () => ({ auditorias: [] }),
};

function recibirDiagnostico({ despacho, cuerpo, envio }: Omit<Pedido, 'persona'>) {
  const { diagnosticos } = despacho;
  let recibido = diagnosticos.find(d => envio !== null && d.envio === envio);
  if (!recibido) {
    const folio = `D-${String(diagnosticos.length + 1).padStart(3, '0')}`;
    recibido = { folio, envio, diagnostico: cuerpo.diagnostico };
    diagnosticos.push(recibido);
  }
  return { ok: true, id: recibido.folio, folio: recibido.folio };
}

/** Las que también contesta a una compu sin despacho. */
export const ABIERTAS: Readonly<Record<string, Ruta<Omit<Pedido, 'persona'>>>> = {
  'HEAD /salud': () => ({}),
  // Hace las veces de internet para una compu de desarrollo.
  'HEAD /internet': () => ({}),
  'GET /v1/version': () => ({
    ...{ minima: '0.0.1', ultima: '0.1.0' },
    claude_code: { minima: '2.1.290', probada: '2.1.300', malas: ['2.1.305'] },
  }),
  'POST /v1/diagnostico': recibirDiagnostico,
};
