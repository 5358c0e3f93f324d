// Mandar una decisión tomada desde una copia: a la compu que lo tiene, con lo que la persona vio al picar.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { porQueNo, ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { CorrerPrograma } from '../../../cimientos/programas/principal/tipos.ts';
import type { Firmante } from '../../../cimientos/sellos/principal/persona.ts';
import type { CopyEntry } from '../../copias/comun/registros.ts';
import type {
  Decidido,
  PedidoDeDecidir,
  PorConfirmar,
  RemoteDecisionType,
} from '../comun/registros.ts';
import { laQueLlego, loQueVio } from '../comun/vio.ts';
import type { CopiasParaDecidir } from './copias.ts';
import type { CorrerDistancia } from './mias.ts';
import type { Platicas } from './platica.ts';

/** El paso de «Lo tuyo» que enseña cada una. */
const PASOS: Partial<Record<RemoteDecisionType, string>> = {
  asi_pendiente: 'asi',
  asi_periodo: 'asi',
  asi_materialidad: 'asi',
  aprobar: 'aprobar',
  autorizar: 'insistio',
  no_autorizar: 'insistio',
};

/** La que se deja para confirmarla desde el celular todavía no cumple ninguno. */
export const pasoQueCumple = ({ tipo, borrador }: PedidoDeDecidir): string | undefined =>
  borrador ? undefined : PASOS[tipo];

const NO_SE_MANDO = 'No se pudo mandar; intenta otra vez.';
const TEXTO = 2000;
const CON_TEXTO: readonly RemoteDecisionType[] = [
  ...(['platica_pendiente', 'calidad_terminar', 'calidad_revisar', 'contestar'] as const),
  // Lo que se le pide al cliente, como se leyó.
  'pedir',
];
/** Con esto abierto, lo que se tardó dice lo que suele tomar ese papel. */
const MUESTRA_S = 60;

export interface Piezas {
  programa: CorrerPrograma;
  distancia: CorrerDistancia;
  copias: CopiasParaDecidir;
  quienFirma: Firmante['quienFirma'];
  quienLleva: (copia: CopyEntry) => string;
  /** El archivo con lo que suele tomar revisar cada papel en esta compu. */
  normal: string;
  /** Las pláticas abiertas en esta compu: la carpeta de una, y acabarla. */
  platicas: Pick<Platicas, 'carpetaDe' | 'leidoDe' | 'mandarCon' | 'acabar'> | null;
  pasoHecho: (paso: string) => unknown;
  /** La lista de decisiones ya es otra. */
  alCambiar: () => void;
}

interface Revisado {
  segundos: number;
  rapido: boolean;
  confirmado: boolean;
}

export function crearMandar(piezas: Piezas) {
  const { copias, distancia, normal, programa } = piezas;

  /** Cuánto estuvo abierta la copia del papel, y la pregunta si fue muy poco. */
  async function loReviso(
    d: PedidoDeDecidir & { tipo: 'aprobar' },
    destino: CopyEntry,
  ): Promise<Revisado | PorConfirmar | { error: string }> {
    const pedido = laQueLlego(await copias.pedidos(), destino, d.papelId);
    const segundos = Math.round(pedido ? copias.segundosDe(pedido.id) : 0);
    const args = [`--papel=${d.objeto.papel}`, `--segundos=${segundos}`, `--normal=${normal}`];
    if (d.sinFuentes) args.push('--sin-fuentes');
    if (d.abierta) args.push('--abierta');
    const { salida } = await programa('tiempo.py', ['de_copia', ...args, '--json']);
    const dicho = ultimoJson(salida);
    if (!esRegistro(dicho)) return { error: porQueNo(salida, NO_SE_MANDO) };
    if (dicho.pregunta && !d.confirmado) return dicho.pregunta as PorConfirmar;
    return { segundos, rapido: dicho.rapido === true, confirmado: d.confirmado === true };
  }

  /** Ya salió: lo que falle aquí no la deshace. */
  function yaSalio(d: PedidoDeDecidir, revisado: Revisado | null): void {
    if (d.tipo === 'aprobar' && revisado && revisado.segundos >= MUESTRA_S)
      void programa('tiempo.py', [
        'aprender',
        `--papel=${d.objeto.papel}`,
        `--segundos=${revisado.segundos}`,
        `--normal=${normal}`,
        '--json',
      ]);
    if (d.platica) piezas.platicas?.acabar(d.platica);
    const paso = pasoQueCumple(d);
    if (paso) piezas.pasoHecho(paso);
  }

  async function mandar(d: PedidoDeDecidir): Promise<Decidido> {
    const destino = await copias.copiaParaDecidir(d);
    // La que se ve ahora puede ser otra: lo decidido es de la que la persona tuvo enfrente.
    const esEsa =
      destino?.empresa === d.copia?.empresa && String(destino?.ejercicio) === d.copia?.ejercicio;
    if (!destino?.carpeta || !esEsa) {
      // La auditoría pasó a otra compu: no todo lo escrito regresa con la de hoy.
      const escrito = d.texto ? ' Antes copia lo que escribiste, por si ahí ya no sale.' : '';
      return { error: `Vuelve a abrir la copia de esa auditoría.${escrito}` };
    }
    const revisado = d.tipo === 'aprobar' ? await loReviso(d, destino) : null;
    if (revisado && !('segundos' in revisado)) return revisado;
    const firma = await piezas.quienFirma();
    if ('error' in firma) return { error: firma.error };

    // De una corrección, lo que decía al empezar a platicarla.
    const leido = d.platica && piezas.platicas?.leidoDe(d.platica);
    const visto = leido ? { ...d, vio: { ...d.vio, leido } } : d;
    const vio = loQueVio(visto, await copias.pedidos(), destino);
    const platica = d.platica ? piezas.platicas?.carpetaDe(d.platica) : null;
    const texto = String(d.texto ?? '').slice(0, TEXTO);
    const decision = {
      copia: destino.carpeta,
      tipo: d.tipo,
      objeto: esRegistro(d.objeto) ? d.objeto : {},
      razon: d.razon ?? '',
      nota: d.nota ?? '',
      ...revisado,
      ...(vio && { vio }),
      ...(CON_TEXTO.includes(d.tipo) && { texto }),
      ...(d.tipo === 'contestar' && { eleccion: String(d.eleccion ?? '').slice(0, 10) }),
      ...(platica && { platica }),
      ...(d.borrador && { borrador: true }),
    };
    const { salida } = await distancia(['decidir', '--desde', '-', '--json'], {
      entrada: JSON.stringify(decision),
      persona: firma.presentacion,
    });
    // También sin respuesta: pudo haber salido, y entonces la lista lo dice.
    piezas.alCambiar();
    const dicho = ultimoJson(salida);
    if (!esRegistro(dicho)) return { error: porQueNo(salida, NO_SE_MANDO) };
    if (typeof dicho.error === 'string') {
      // Que lo que se ve ya no ofrezca lo de antes, sin esperar a la siguiente vuelta.
      if (dicho.otra_version === true) void copias.volverAMostrar();
      return { error: dicho.error, ...(dicho.otra_version === true && { otra_version: true }) };
    }
    if (typeof dicho.id !== 'string') return { error: NO_SE_MANDO };
    yaSalio(d, revisado);
    return {
      ok: true,
      id: dicho.id,
      decidida: String(dicho.decidida ?? ''),
      ...(dicho.sin_red === true && { sin_red: true }),
      quien: piezas.quienLleva(destino),
      en_linea: destino.en_linea === true,
    };
  }

  return async function decidir(d: PedidoDeDecidir): Promise<Decidido> {
    if (!esRegistro(d) || !d.tipo) return { error: 'No entendí qué decides.' };
    const { platicas } = piezas;
    return d.platica && platicas ? platicas.mandarCon(d.platica, () => mandar(d)) : mandar(d);
  };
}
