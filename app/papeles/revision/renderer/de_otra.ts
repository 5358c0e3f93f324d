// La hoja «Revisar» de un papel que lleva otra compu: se revisa con su copia en el legajo del equipo, y lo que se
// decide viaja a quien lo tiene.

import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { abrirDeOtraCompu } from '../../../dudas/pendientes/renderer/hoja.ts';
import { estadoDePapel } from '../../../equipo/entre_compus/comun/estado.ts';
import { pastillasDePendiente } from '../../../equipo/entre_compus/comun/palabras.ts';
import type { PendienteEnPantalla } from '../../../equipo/entre_compus/comun/pantalla.ts';
import type { PapelEnOtra } from '../../../equipo/entre_compus/comun/papeles.ts';
import { lista } from '../../../equipo/entre_compus/comun/quien.ts';
import type { PapelDeOtra } from '../../../equipo/entre_compus/comun/registros.ts';
import { paraRevisar } from '../../../equipo/entre_compus/comun/revisar.ts';
import { pedirConPalabras } from '../../../equipo/entre_compus/renderer/papeles.ts';
import {
  esperaDeEquipo,
  loDeLasOtras,
  pedirAlEquipo,
} from '../../../equipo/entre_compus/renderer/responder.ts';
import { claveDeOtra } from '../comun/abiertas.ts';
import type { Aprobado, PedidoDeAprobar } from '../comun/puente.ts';
import { conPendientes, PALOMITA } from './de_aqui.ts';
import type { ComoSigue, Leido, Origen } from './origen.ts';
import type { PendienteALaVista } from './pendientes.ts';

const COMO_FUNCIONA = [
  `El papel y sus fuentes se abren de su copia en el legajo del equipo. ${PALOMITA}`,
  'Se aplica sólo si el papel sigue como lo viste; si se volvió a hacer o alguien ya lo aprobó, no se aplica y te dice qué cambió. Tu nota de revisión le llega al asistente de esa compu, que la revisa antes contra la evidencia y la norma.',
];

const suyosDe = ({ deOtra }: PapelEnOtra): readonly PendienteEnPantalla[] =>
  loDeLasOtras().compus.find(({ compu }) => compu === deOtra.compu)?.pendientes ?? [];

/** Lo lee también quien la lleva, con otra compu. */
export const YA_SE_CERRO =
  'El legajo ya se cerró: para aprobarlo, quien lleva la auditoría le pide antes un cambio a su asistente.';

function noPuede({ primera_firma, puedo, soloVer }: PapelEnOtra): string | null {
  if (yaCerrada()) return YA_SE_CERRO;
  if (soloVer) return 'Lo aprueba el encargado o el socio de la auditoría.';
  return primera_firma && !puedo.aprobar ? 'Lo firma el socio que firma, desde su cuenta.' : null;
}

export const deOtraALaVista = (p: PendienteEnPantalla): PendienteALaVista => ({
  id: p.id,
  titulo: p.titulo ?? '',
  cuanto: p.cuanto,
  aQuien: p.a_quien,
  chips: pastillasDePendiente(p),
  abrir: () => abrirDeOtraCompu(p),
});

const pendientesDeOtra = (suyo: PapelEnOtra) => {
  const { pendientes, delRubro } = paraRevisar(suyo, suyosDe(suyo));
  return { suyos: pendientes.map(deOtraALaVista), demas: delRubro.map(deOtraALaVista) };
};

/** Lo mismo que se sabe de uno de esta compu, de lo que publicó la otra. */
function leer(trabajo: Trabajo, suyo: PapelEnOtra): Leido {
  const { archivo, fuentes, notaFuentes, pendientes } = paraRevisar(suyo, suyosDe(suyo));
  const cual = { compu: suyo.deOtra.compu, id: suyo.id };
  return {
    entrega: archivo,
    demas: lista(suyo.anexos),
    sinAprobar: [],
    fuentes,
    donde: {
      clave: claveDeOtra(trabajo, suyo),
      sinCopia: null,
      notaFuentes,
      nota: null,
      papel: () => varemo.abrirPapelEquipo(cual, trabajo),
      fuente: i => varemo.abrirFuenteEquipo({ ...cual, i: fuentes[i]!.i }, trabajo),
      anexo: (_, anexo) => varemo.abrirPapelEquipo({ ...cual, anexo }, trabajo),
    },
    pendientes: pendientes.map(({ id, titulo = '', contestada, estadoEquipo }) => ({
      id,
      titulo,
      contestado: Boolean(contestada) || estadoEquipo?.clave === 'por_aplicar',
    })),
    cambio: suyo.cambio ? { id: suyo.id, texto: suyo.cambio } : null,
    revisado: lista(suyo.revisado),
    noPuede: noPuede(suyo),
    vio: {},
    quien: visor?.correcciones?.yo?.nombre ?? null,
  };
}

async function aprobar(
  suyo: PapelEnOtra,
  { confirmado, nota, sinAbrir, sinFuentes, trabajo }: PedidoDeAprobar,
): Promise<Aprobado> {
  const pedido = { eleccion: 'aprobar', texto: nota, confirmado, sinAbrir, sinFuentes };
  const dicho = await pedirAlEquipo(suyo, pedido, trabajo);
  return 'ok' in dicho ? { ok: true } : dicho;
}

/** Alguien le cambió un archivo a mano: la corrida es la misma, y lo que se aprobaría ya no. */
const seCambioAMano = (antes: PapelEnOtra, hoy: PapelDeOtra): boolean =>
  Boolean(antes.entregado && hoy.entregado) &&
  JSON.stringify(antes.entregado) !== JSON.stringify(hoy.entregado);

function comoSigue(suyo: PapelEnOtra): ComoSigue {
  const deEsa = esperaDeEquipo()?.compus.find(({ compu }) => compu === suyo.deOtra.compu);
  const hoy = lista(deEsa?.papeles).find(({ id }) => id === suyo.id);
  if (hoy?.estado === 'revisado')
    return { aprobado: `Lo aprobó ${hoy.aprobo || 'alguien de tu equipo'}.` };
  if (!hoy || hoy.huella !== suyo.huella || seCambioAMano(suyo, hoy)) return { cambio: 'es otro' };
  if (hoy.respondida?.estado !== 'por_aplicar') return {};
  const enQueVa = `${estadoDePapel(hoy, suyo.deOtra)!.texto}.`;
  return hoy.respondida.eleccion === 'aprobar' ? { aprobado: enQueVa } : { pidio: enQueVa };
}

export const deOtra = (trabajo: Trabajo, suyo: PapelEnOtra): Origen => ({
  donde: `${nombreDeRubro(suyo.rubro)} · en ${suyo.deOtra.compuDe}`,
  titulo: `Revisar “${suyo.nombre}”`,
  leer: () => leer(trabajo, suyo),
  pendientes: () => pendientesDeOtra(suyo),
  ayuda: paraRevisar(suyo, []).ayuda,
  campo: 'Nota de tu revisión (si quieres): le llega a su asistente',
  rotulo: conPendientes,
  conCuenta: true,
  enEstePanel: false,
  aqui: false,
  comoFunciona: COMO_FUNCIONA,
  sinEntrar: {
    titulo: 'Hay respuestas que todavía no entran a este papel',
    texto: ids =>
      `Ya se contestó ${ids}, y todavía no se aplica en ${suyo.deOtra.compuDe}. Si lo apruebas ahora, se aprueba sin eso.`,
  },
  mejorar: suyo.puedo.mejorar
    ? (donde, borrador) => pedirConPalabras(suyo, 'mejorar', donde, borrador)
    : null,
  aprobar: pedido => aprobar(suyo, pedido),
  comoSigue: () => comoSigue(suyo),
});
