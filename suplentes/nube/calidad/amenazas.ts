// Lo que pudiera amenazar la independencia o la ética, y lo que ya se incumplió. Con una auditoría, su informe espera a
// que se decida.
import type {
  CategoriaDeAmenaza,
  DecisionDeAmenaza,
  FirmQuality,
  Amenaza as Vista,
} from '../../../app/calidad/despacho/comun/registros.ts';
import { juntosEn } from '../despacho/auditorias.ts';
import { juntasDe, laDelDespacho } from '../despacho/juntas.ts';
import { leToca, porQueEsSuya } from '../despacho/quien.ts';
import { esHuella, type Pedido, rechazar } from '../pedido.ts';
import {
  type Anotado,
  anotado,
  elDeId,
  escrito,
  exigirQueResponda,
  idNuevo,
  nombreDe,
  respondePor,
  unoDe,
} from './comun.ts';
import { calidadDe } from './guardado.ts';

declare module './guardado.ts' {
  interface Calidad {
    amenazas: Amenaza[];
  }
}

export interface Amenaza extends Anotado {
  id: string;
  clase: Vista['clase'];
  categoria: CategoriaDeAmenaza | null;
  texto: string;
  empresa?: string;
  decision?: Anotado & { decision: DecisionDeAmenaza; texto: string };
}

const CLASES = ['amenaza', 'incumplimiento'] as const;
const CATEGORIAS = [
  ...(['interes_propio', 'autorrevision', 'interceder', 'familiaridad', 'intimidacion'] as const),
];
const DECISIONES: Readonly<Record<Vista['clase'], readonly DecisionDeAmenaza[]>> = {
  amenaza: ['aceptable', 'salvaguarda', 'no_seguir'],
  incumplimiento: ['atendido', 'no_seguir'],
};

/** Todas las ve quien responde por la independencia, y el responsable final o, mientras nadie, el titular. */
const DE_TODAS = ['ver_amenazas', 'decidir_amenazas', 'concluir_la_evaluacion'] as const;

/** Cada quien ve las suyas. */
export function verAmenazas(
  pedido: Pedido,
): Pick<FirmQuality, 'amenazas'> & { amenazas_de_otros: number } {
  const { despacho, persona: yo } = pedido;
  const { amenazas } = calidadDe(despacho);
  const todas = DE_TODAS.some(decision => respondePor(pedido, decision));
  const ve = amenazas.filter(({ quien }) => todas || quien === yo.id);
  return {
    amenazas: ve.map(({ decision, ...una }) => ({
      ...una,
      quien: nombreDe(despacho, una.quien) ?? '',
      decision: decision
        ? { decision: decision.decision, texto: decision.texto, fecha: decision.fecha }
        : null,
      decidio: decision ? nombreDe(despacho, decision.quien) : null,
    })),
    amenazas_de_otros: amenazas.length - ve.length,
  };
}

/** Cuántas esperan a quien pregunta, si él las decide. */
export const porDecidir = (pedido: Pedido): number =>
  respondePor(pedido, 'decidir_amenazas')
    ? calidadDe(pedido.despacho).amenazas.filter(({ decision }) => !decision).length
    : 0;

export function anotarAmenaza(pedido: Pedido): void {
  const { cuerpo, despacho } = pedido;
  const { amenazas } = calidadDe(despacho);
  const clase = unoDe(CLASES, cuerpo.clase, 'Falta qué es.');
  const { empresa } = cuerpo;
  if (empresa && !esHuella(empresa)) rechazar(400, 'Falta con qué auditoría.');
  amenazas.push({
    id: idNuevo('a', amenazas),
    clase,
    ...anotado(pedido),
    categoria:
      clase === 'amenaza' ? unoDe(CATEGORIAS, cuerpo.categoria, 'Falta de qué tipo es.') : null,
    texto: escrito(cuerpo.texto, 10, 'Escribe qué pasa.'),
    ...(esHuella(empresa) && { empresa }),
  });
}

export function decidirAmenaza(pedido: Pedido): void {
  exigirQueResponda(pedido, 'decidir_amenazas');
  const { cuerpo, despacho } = pedido;
  const una = elDeId(calidadDe(despacho).amenazas, cuerpo.id, 'No encontré esa amenaza.');
  if (una.decision) rechazar(409, `Ya la decidió ${nombreDe(despacho, una.decision.quien)}.`);
  const decision = unoDe(DECISIONES[una.clase], cuerpo.decision, 'Falta lo que se decide.');
  const texto = escrito(cuerpo.texto, 10, 'Escribe por qué, y qué se hace.');
  una.decision = { decision, texto, ...anotado(pedido) };
}

function trabajaEnElla(pedido: Pedido, empresa: string): boolean {
  const { despacho, persona } = pedido;
  const primera = laDelDespacho(despacho, { empresa });
  // Quien empezó una aparte, solo, nada más dice que la lleva.
  const suya = juntasDe(despacho, { empresa })
    .filter(una => una === primera || juntosEn(despacho, una).length > 1)
    .flatMap(una => porQueEsSuya(despacho, persona, una));
  return (
    suya.some(razon => razon !== 'sin_socio') ||
    leToca(pedido, 'ver_auditoria') ||
    respondePor(pedido, 'ver_amenazas')
  );
}

/** Las que detienen el informe de esa empresa: de quién es cada una, cuántas, y quién las decide. */
export function conEstaEmpresa(pedido: Pedido, empresa: string) {
  const { despacho, persona: yo } = pedido;
  const abiertas = calidadDe(despacho).amenazas.filter(
    una => una.empresa === empresa && !una.decision,
  );
  // Quien no trabaja en ella sabe que la hay, porque detiene el informe, y no de quién es.
  const sabeDeQuien = (quien: string) => quien === yo.id || trabajaEnElla(pedido, empresa);
  return {
    abiertas: [...new Set(abiertas.map(({ quien }) => quien))].map(persona => {
      const suyas = abiertas.filter(({ quien }) => quien === persona);
      return {
        persona: sabeDeQuien(persona) ? persona : 'otra',
        nombre: sabeDeQuien(persona) ? nombreDe(despacho, persona) : null,
        cuantas: suyas.length,
        clases: [...new Set(suyas.map(({ clase }) => clase))],
      };
    }),
    deciden: despacho.personas
      .filter(persona => respondePor({ despacho, persona }, 'decidir_amenazas'))
      .map(({ nombre }) => nombre),
    puede_decidir: respondePor(pedido, 'decidir_amenazas'),
  };
}
