// Pedirle algo a la compu que lleva la auditoría, desde su copia: que haga un papel, o que su asistente lo atienda.

import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import { leerVisitas, vaEnLaFinal } from '../../../cimientos/panel/comun/visitas.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import {
  boton,
  nodo,
  parrafoConEtiqueta,
  type Quiza,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { porCorregir } from '../../../papeles/lista/comun/porcorregir.ts';
import { decidirDistancia, type LoQueDecide } from '../../decisiones/renderer/decidir.ts';
import { copiaALaVista, decisionDe } from '../../decisiones/renderer/mias.ts';
import { conSuCompu } from '../comun/donde.ts';
import {
  loQueSePide,
  notaPedidoDistancia,
  PIDE_AL_ASISTENTE,
  pedirHacer,
  quienLaLleva,
  yaCuenta,
} from '../comun/pedir.ts';
import type { PapelDeCopia } from '../comun/registros.ts';
import { chipDecision, chipPedido } from './pastilla.ts';

const SE_LO_PIDE = 'Se lo pide a la compu que la lleva';

/** Lo último que no se pudo mandar, de cada clase: se lee hasta que se vuelva a pedir. */
const errores = new Map<'hacer' | 'asistente', { llave: string; texto: string }>();

/** La misma compu lleva varias auditorías, y el mismo papel se hace cada año. */
const llaveDe = ({ rubro, nombre }: Papel) => {
  const { empresa, ejercicio, compu } = copiaALaVista() ?? {};
  return [empresa, ejercicio, compu, llavePapel(rubro, nombre)].join('|');
};

const esDelPapel = (papel: Papel) => (objeto: { rubro?: string; papel?: string }) =>
  llavePapel(objeto.rubro, objeto.papel) === llavePapel(papel.rubro, papel.nombre);

async function mandar(
  clase: 'hacer' | 'asistente',
  llave: string,
  que: LoQueDecide,
): Promise<void> {
  errores.delete(clase);
  const dicho = await decidirDistancia(que);
  if ('error' in dicho) errores.set(clase, { llave, texto: dicho.error });
  repintarVisor('avance');
}

function errorDe(clase: 'hacer' | 'asistente', llave: string): HTMLElement | null {
  const suyo = errores.get(clase);
  return suyo?.llave === llave ? nodo('p', 'nota-papel copia-nota rojo', suyo.texto) : null;
}

interface Pide {
  dice: Quiza<HTMLElement>;
  hace: Quiza<HTMLElement>[];
}

/** «Pedirlo», de un papel por hacer; o en qué va. */
export function botonPedirHacer(papel: Papel): Pide | null {
  if (!soloVer) return null;
  const decision = yaCuenta(decisionDe('pedir_papel', esDelPapel(papel)), papel, Date.now());
  const final = vaEnLaFinal(leerVisitas(visor?.avance?.visitas), papel);
  const va = pedirHacer(papel, decision, soloVer, final);
  // Con el legajo cerrado, su compu ya no lo haría.
  if (!va || ('boton' in va && yaCerrada())) return null;
  if ('espera' in va) return { dice: null, hace: [chipPedido(va.espera, va.tono)] };
  if ('nota' in va) return { dice: nodo('p', 'nota-papel copia-nota', va.nota), hace: [] };
  const llave = llaveDe(papel);
  const suyo: HTMLElement = conPregunta(
    boton('boton-acento a-distancia', va.boton),
    `pedir-hacer:${llave}`,
    () => {
      const copia = copiaALaVista();
      const { nombre, rubro, corrida = null } = papel;
      const { enLinea, quien, sinRed } = soloVer ?? {};
      return {
        q: preguntaDe('pedirHacer', { papel: nombre, ...(quien && { quien }), enLinea, sinRed }),
        reemplaza: suyo,
        alSi: () =>
          copia &&
          mandar('hacer', llave, {
            copia,
            tipo: 'pedir_papel',
            titulo: `Pedir “${nombre}”`,
            vio: { corrida },
            objeto: { rubro: String(rubro), papel: nombre },
          }),
      };
    },
  );
  suyo.title = SE_LO_PIDE;
  return { dice: errorDe('hacer', llave), hace: [decision && chipDecision(decision), suyo] };
}

export function notaDeLoPedido(papel: Papel): HTMLElement | null {
  const yo = visor?.correcciones?.yo?.personaId;
  const dice = soloVer && notaPedidoDistancia(papel, soloVer, yo);
  return dice ? parrafoConEtiqueta('nota-papel copia-nota', dice) : null;
}

const EN_CAMINO: readonly string[] = ['por_mandar', 'por_aplicar', 'aplicada'];

/** Lo que el encargado le pide al asistente de allá. */
export function botonPedirAlAsistente(
  papel: PapelDeCopia,
): { dice: Quiza<HTMLElement>; hace: HTMLElement } | null {
  const cual = loQueSePide(papel);
  if (soloVer?.papel !== 'encargado' || !cual || yaCerrada()) return null;
  const { compus } = soloVer;
  // Sin la copia de su compu no hay cómo pedírselo.
  if (papel.enCompu?.otra && !compus.some(({ compu }) => compu === papel.enCompu!.compu))
    return null;
  const esEse = esDelPapel(papel);
  const hay = decisionDe('pedir_al_asistente', uno => uno.que === cual && esEse(uno));
  const decision = yaCuenta(hay, papel, Date.now());
  if (decision && EN_CAMINO.includes(decision.estado))
    return { dice: null, hace: chipDecision(decision) };
  // Su renglón dice qué respuesta espera. Del que lleva otra compu, aquí no se sabe.
  const { seCorrige } = porCorregir(papel, visor?.pendientes ?? null, null, new Date());
  if (cual === 'corregir' && !papel.enCompu?.otra && !seCorrige) return null;
  const { boton: rotulo, que } = PIDE_AL_ASISTENTE[cual];
  const llave = `pedir-${cual}-${llaveDe(papel)}`;
  const suyo: HTMLElement = conPregunta(boton('boton-vidrio a-distancia', rotulo), llave, () => {
    const copia = copiaALaVista();
    const { nombre, rubro, corrida = null } = papel;
    const suCompu = conSuCompu(soloVer, papel.enCompu?.compu);
    const { enLinea, sinRed } = suCompu;
    const quien = quienLaLleva(suCompu);
    const apagada = enLinea === false;
    return {
      q: preguntaDe('pedirAlAsistente', { que, papel: nombre, quien, apagada, sinRed }),
      reemplaza: suyo,
      alSi: () =>
        copia &&
        mandar('asistente', llave, {
          copia,
          tipo: 'pedir_al_asistente',
          vio: { corrida },
          objeto: { rubro: String(rubro), papel: nombre, que: cual },
          titulo: `${rotulo}: “${nombre}”`,
        }),
    };
  });
  suyo.title = SE_LO_PIDE;
  return { dice: errorDe('asistente', llave), hace: suyo };
}
