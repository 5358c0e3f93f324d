// Después de decidir uno a distancia: cómo va su aprobación y el que sigue, si su copia ya llegó o para pedirla.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import type { EntregaDeCopia, SoloVer } from '../../../cimientos/panel/comun/copia.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { nombreDeRubro } from '../../../cimientos/panel/renderer/rubro.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { enEspera } from '../../../cimientos/piezas/renderer/botones/espera.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conMinuscula } from '../../../cimientos/texto/comun/fecha.ts';
import { pintarSiguiente } from '../../../papeles/revision/renderer/el_que_sigue.ts';
import type { Siguiente } from '../../../papeles/revision/renderer/origen.ts';
import { entregaVista, pedidoDe } from '../../mirar/comun/control.ts';
import { conSuCompu } from '../../mirar/comun/donde.ts';
import type { PapelDeCopia } from '../../mirar/comun/registros.ts';
import { pedidosVista, ponerPedidos } from '../../mirar/renderer/pedidos.ts';
import { ESPERAN_A_DISTANCIA } from '../comun/clases.ts';
import type { DecisionRow } from '../comun/registros.ts';
import { copiaALaVista, decisionDe, faltaQueLoApruebe, pidioCambio } from './mias.ts';

const NO_SE_PIDIO = 'No se pudo pedir el papel: vuelve a intentarlo.';

/** Lo último que no se pudo pedir. */
let error: { papel: string; texto: string } | null = null;

/** Dos copias, o dos compus, pueden usar el mismo número. */
const llaveDe = ({ empresa }: Pick<SoloVer, 'empresa'>, { compu, id }: EntregaDeCopia) =>
  [empresa, compu, id].join(':');

const esEse = (papel: Papel) => (objeto: { rubro?: string; papel?: string }) =>
  llavePapel(objeto.rubro, objeto.papel) === llavePapel(papel.rubro, papel.nombre);

function porRevisar(papel: Papel, copia: SoloVer): EntregaDeCopia | null {
  return faltaQueLoApruebe(papel) && !pidioCambio(papel) ? entregaVista(papel, copia) : null;
}

/** El primero después del aprobado y, si no hay, el primero de la lista. */
function elQueSigue(aprobado: Papel, copia: SoloVer) {
  const papeles = visor?.avance?.papeles ?? [];
  const lugar = papeles.findIndex(
    uno => llavePapel(uno.rubro, uno.nombre) === llavePapel(aprobado.rubro, aprobado.nombre),
  );
  for (const papel of [...papeles.slice(lugar + 1), ...papeles.slice(0, Math.max(lugar, 0))]) {
    const entrega = porRevisar(papel, copia);
    if (entrega) return { papel, entrega };
  }
  return null;
}

const noQuedo = (suya: DecisionRow | null): suya is DecisionRow =>
  suya !== null && suya.estado !== 'aplicada' && !ESPERAN_A_DISTANCIA.includes(suya.estado);

function comoVa(suya: DecisionRow | null, aprobado: PapelDeCopia, copia: SoloVer): string {
  const { enLinea, quien } = conSuCompu(copia, aprobado.enCompu?.compu);
  if (suya?.estado === 'aplicada') return `Tu aprobación ya se aplicó en ${quien}.`;
  if (suya?.estado === 'por_mandar')
    return 'Tu aprobación queda por mandar: sale sola en cuanto vuelva la nube.';
  if (noQuedo(suya))
    return `Tu aprobación no quedó: ${conMinuscula(suya.chip)}. ${suya.detalle}`.trim();
  return enLinea
    ? `Tu aprobación ya salió: la aplica ${quien} en cuanto la reciba.`
    : `Tu aprobación ya salió: se aplica cuando se prenda ${quien}.`;
}

function comoLlega({ enLinea, quien, sinRed }: Partial<SoloVer>): string {
  if (sinRed) return 'llega en cuanto vuelva la nube';
  return enLinea ? 'llega en unos minutos' : `llega cuando se prenda ${quien}`;
}

async function pedir(entrega: EntregaDeCopia, boton: HTMLButtonElement) {
  const { archivo, compu, id } = entrega;
  const copia = copiaALaVista();
  if (!copia) return;
  error = null;
  const yaContesto = enEspera(boton);
  const { empresa, ejercicio } = copia;
  const dicho = await varemo
    .pedirPapel({
      copia: { empresa, ejercicio, compu: copia.compu },
      compu: compu || copia.compu,
      papel: id,
      archivo,
    })
    .catch(() => ({ error: NO_SE_PIDIO }));
  yaContesto();
  if ('error' in dicho)
    error = { papel: llaveDe(copia, entrega), texto: dicho.error || NO_SE_PIDIO };
  else ponerPedidos(dicho.pedidos);
  pintarSiguiente();
}

/** `revisar` abre la hoja de otro papel de la misma copia. Si en lugar de aprobarlo se le pidió un cambio (`conCambio`), su hoja ya dijo cómo salió. */
export function siguienteADistancia(
  aprobado: PapelDeCopia,
  conCambio: boolean,
  revisar: (
    boton: HTMLButtonElement,
    papel: Papel,
    entrega: EntregaDeCopia,
    pedido?: string,
  ) => unknown,
): Siguiente | null {
  const copia = soloVer;
  const sigue = copia && elQueSigue(aprobado, copia);
  if (!sigue) return null;
  const { papel, entrega } = sigue;
  const { pedido } = pedidoDe(pedidosVista, entrega, copia, papel);
  const enCamino = pedido?.estado === 'pedido' && !pedido.vencido;
  const suya = conCambio ? null : decisionDe('aprobar', esEse(aprobado));
  const dice = [
    !conCambio && comoVa(suya, aprobado, copia),
    `Sigue “${papel.nombre}”, de ${nombreDeRubro(papel.rubro)}.`,
    enCamino && `Ya lo pediste: ${comoLlega(conSuCompu(copia, entrega.compu))}.`,
    pedido?.estado === 'no_esta' && pedido.texto,
    error?.papel === llaveDe(copia, entrega) && error.texto,
  ];
  const comun = { texto: dice.filter(Boolean).join(' '), noQuedo: noQuedo(suya) };
  // Una nota se lee sin pedirla.
  if (entrega.nota || pedido?.estado === 'listo')
    return {
      ...comun,
      boton: 'Revisar el siguiente',
      ir: boton => revisar(boton, papel, entrega, pedido?.id),
    };
  return {
    ...comun,
    boton: enCamino ? null : 'Pedir el siguiente',
    ir: boton => pedir(entrega, boton),
  };
}
