// Lo que se le pide al cliente: el correo de la semana y todo lo pedido desde el arranque.

import type { CorreoDeLaSemana } from '../../../agenda/teespera/comun/teespera.ts';
import { esRegistro, registros, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { diaEnLetra } from '../../../cimientos/texto/comun/fecha.ts';

export interface GrupoDelCorreo {
  area: string;
  /** Su propia carta. */
  markdown: string;
  cosas: string[];
}

export interface ClientLink {
  url: string;
  sitio: string;
  quien: string | null;
  fecha: string | null;
}

/** Nada de esto lo cambia la página: se lee y se copia como está. */
export interface WeeklyMail extends CorreoDeLaSemana {
  asunto: string;
  markdown: string;
  whatsapp: string;
  grupos: GrupoDelCorreo[];
  /** Los números de lo que pide. */
  ids: string[];
  liga: ClientLink | null;
  /** Esta versión la trae. */
  ligaPrendida: boolean;
  copiado: { quien: string; cuando: string } | null;
  /** El día en que se mandó el de esta semana. */
  mandado: { quien: string; dia: string } | null;
  /** Lo que no llevaba el que se mandó. */
  sinMandar: number;
  /** Algo de eso ya se pedía: se mandaron sólo unas áreas. */
  yaSePedian?: boolean;
  /** Lo que ya no pide sólo porque lo dijo el asistente. Nunca va en lo que se copia. */
  segunElAsistente?: string[];
}

export interface PedidoAlCliente {
  correo: WeeklyMail;
  lista: { total: number; faltan: number; markdown: string };
  /** Ya se cerró su legajo: no hay nada que mandarle. */
  cerrada?: boolean;
  /** El socio no aceptó el encargo: tampoco. */
  sinEncargo?: boolean;
}

const palabra = (valor: unknown) => (typeof valor === 'string' ? valor.trim() : '');
const numero = (valor: unknown) => (typeof valor === 'number' ? valor : 0);

function ligaDe(dicha: unknown): ClientLink | null {
  if (!esRegistro(dicha) || !palabra(dicha.url)) return null;
  return {
    url: palabra(dicha.url),
    sitio: palabra(dicha.sitio) || 'internet',
    quien: palabra(dicha.quien) || null,
    fecha: diaEnLetra(dicha.fecha) || null,
  };
}

function correoDe(dicho: Record<string, unknown>): WeeklyMail {
  const grupos = registros(dicho.grupos);
  const cosas = grupos.flatMap(grupo => (Array.isArray(grupo.cosas) ? grupo.cosas : []));
  const { copiado } = dicho;
  const mandado = diaEnLetra(dicho.mandado);
  return {
    total: numero(dicho.total),
    vencidas: numero(dicho.vencidas),
    asunto: palabra(dicho.asunto),
    markdown: palabra(dicho.markdown),
    contesto: palabra(dicho.contesto),
    whatsapp: palabra(dicho.whatsapp),
    grupos: grupos.map(({ area, markdown, cosas }) => ({
      area: palabra(area),
      markdown: palabra(markdown),
      cosas: Array.isArray(cosas) ? cosas.filter(esRegistro).map(una => palabra(una.texto)) : [],
    })),
    ids: cosas.filter(esRegistro).map(({ id }) => palabra(id)),
    liga: ligaDe(dicho.liga),
    ligaPrendida: dicho.liga_prendida !== false,
    copiado: esRegistro(copiado)
      ? { quien: palabra(copiado.quien), cuando: palabra(copiado.copiado) }
      : null,
    mandado: mandado ? { quien: palabra(dicho.mandado_quien), dia: mandado } : null,
    sinMandar: numero(dicho.sin_mandar),
    yaSePedian: dicho.ya_se_pedian === true,
    segunElAsistente: textos(dicho.segun_el_asistente),
  };
}

/** El que contesta quien acaba de anotar algo que lo cambia; sin él, el panel lo lee después. */
export const comoQueda = ({ correo }: Readonly<Record<string, unknown>>): WeeklyMail | null =>
  esRegistro(correo) ? correoDe(correo) : null;

export function paraVer(dicho: Readonly<Record<string, unknown>> | null): PedidoAlCliente | null {
  if (!esRegistro(dicho?.correo) || !esRegistro(dicho.solicitudes)) return null;
  const { total, faltan, markdown } = dicho.solicitudes;
  const sinEncargo = esRegistro(dicho.auditable) && dicho.auditable.frena_pruebas === true;
  return {
    correo: correoDe(dicho.correo),
    lista: { total: numero(total), faltan: numero(faltan), markdown: palabra(markdown) },
    ...(esRegistro(dicho.legajo) && dicho.legajo.cerrado ? { cerrada: true } : {}),
    ...(sinEncargo ? { sinEncargo } : {}),
  };
}

/** De dónde sale lo que pide, si trae además lo de los pendientes: su carta no se manda aparte. */
export function deDondeSale({ ids }: Pick<WeeklyMail, 'ids'>): string {
  const deLosPendientes = ids.filter(id => id.startsWith('P')).length;
  const deLaVisita = ids.length - deLosPendientes;
  return deLosPendientes > 0 && deLaVisita > 0
    ? `${ids.length} cosas: ${deLaVisita} de lo que se le pide para esta visita y ${deLosPendientes} de lo que preguntan los pendientes.`
    : '';
}

/**
 * El que espera a que alguien lo mande: ni copiado ni mandado todavía. Con lo que contestó el cliente por confirmar
 * `aqui`, espera eso, aunque ya se haya mandado.
 */
export function correoPorMandar(
  pedido: PedidoAlCliente | null,
  aqui: boolean,
): CorreoDeLaSemana | null {
  const correo = pedido?.correo;
  if (!correo || pedido.cerrada || correo.total === 0) return null;
  const yaSalio = correo.copiado !== null || correo.mandado !== null;
  return yaSalio && !(aqui && correo.contesto) ? null : correo;
}
