// La hoja «Revisar» de un papel que hizo esta compu.

import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { firmaEsta } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { miNombre } from '../../../cimientos/panel/renderer/en_esta.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { quienAplica } from '../../../cimientos/preguntas/comun/acciones/frases.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import {
  respuestasSinEntrar,
  rotuloAplicar,
  todasDe,
} from '../../../dudas/pendientes/comun/sin_entrar.ts';
import { correSola } from '../../../dudas/pendientes/renderer/responder.ts';
import { abrirMejora } from '../../mejoras/renderer/hoja.ts';
import { enEstaCompu } from './fuentes.ts';
import type { ComoSigue, Leido, Origen } from './origen.ts';
import { pendientesDeAqui } from './pendientes.ts';

const HACIENDOSE = ['en_fila', 'elaborando', 'por_calificar', 'calificando', 'por_corregir'];
export const NO_SE_ABRIO = 'No se pudo abrir: vuelve a intentarlo.';

const YA_SE_CERRO = 'El legajo ya se cerró: para aprobarlo, pídele antes un cambio al asistente.';

const NOTA = 'Nota de tu revisión (si quieres): lo que viste o lo que hay que cambiar';

export const PALOMITA =
  'Lo que abres desde aquí queda con su palomita, para no perder el hilo: es sólo tuya y no se anota como evidencia.';

const COMO_FUNCIONA = [
  'Queda anotado quién lo revisó, cuándo, en qué versión y con qué pendientes abiertos.',
  PALOMITA,
  'Tu nota le llega al asistente: si pide un cambio, lo revisa antes contra la evidencia y la norma.',
];

export const conPendientes = (n: number): string =>
  n === 0 ? 'Aprobar' : `Aprobar con ${n} ${n === 1 ? 'pendiente' : 'pendientes'}`;

/** El botón de su renglón que las aplica. */
function aplicarlas(papel: Papel): string {
  const abiertas = visor?.pendientes?.abiertas ?? [];
  return rotuloAplicar(todasDe(miNombre(), respuestasSinEntrar(papel, abiertas), abiertas));
}

async function leer(
  trabajo: Trabajo,
  { corrida, nombre, rubro }: Papel,
): Promise<Leido | { error: string }> {
  const cual = String(corrida);
  const [abierto, dichas] = await Promise.all([
    varemo
      .pendientesDelPapel({ trabajo, rubro, papel: nombre })
      .catch(() => ({ error: NO_SE_ABRIO })),
    varemo
      .fuentesDelPapel({ trabajo, corrida: cual })
      .catch(() => ({ entrega: null, demas: [], sinAprobar: [], fuentes: [], sinLeer: true })),
  ]);
  if ('error' in abierto) return abierto;
  const noPuede = yaCerrada() ? YA_SE_CERRO : abierto.noPuede;
  return { ...dichas, ...abierto, noPuede, donde: enEstaCompu(trabajo, cual) };
}

/** Como lo dice el panel a la vista, sea de esta compu o de una copia. */
export function comoSigueEnElPanel({ rubro, nombre, corrida, primera_firma }: Papel): ComoSigue {
  const hoy = visor?.avance?.papeles.find(
    uno => String(uno.rubro) === String(rubro) && uno.nombre === nombre,
  );
  // Con la primera de dos firmas, sólo le toca al socio.
  const faltaElSocio = hoy?.primera_firma && !primera_firma && !firmaEsta();
  if (!hoy || (hoy.estado === 'listo' && hoy.corrida === corrida && !faltaElSocio)) return {};
  if (hoy.estado === 'revisado' || faltaElSocio) return { aprobado: hoy.nota ?? '' };
  return { cambio: HACIENDOSE.includes(hoy.estado) ? 'se corrige' : 'es otro' };
}

export const deAqui = (trabajo: Trabajo, papel: Papel): Origen => ({
  donde: nombreDeRubro(papel.rubro),
  titulo: `Revisar “${papel.nombre}”`,
  leer: () => leer(trabajo, papel),
  pendientes: ({ pendientes }) => pendientesDeAqui(pendientes, String(papel.rubro)),
  ayuda: '',
  campo: NOTA,
  rotulo: conPendientes,
  conCuenta: false,
  enEstePanel: true,
  aqui: true,
  comoFunciona: COMO_FUNCIONA,
  sinEntrar: {
    titulo: 'Hay respuestas que todavía no entran a este papel',
    // Quizá lo contestó otra persona, o desde su celular.
    texto: ids =>
      `Ya se contestó ${ids}. Si lo apruebas ahora, se aprueba sin eso: primero que lo aplique el asistente, con “${aplicarlas(papel)}”${correSola() ? ', o espera a la rutina' : ` o ${quienAplica(correSola())}`}.`,
  },
  mejorar: yaCerrada() ? null : (_, borrador) => abrirMejora(papel, borrador),
  aprobar: pedido => varemo.aprobarPapel(pedido),
  comoSigue: () => comoSigueEnElPanel(papel),
});
