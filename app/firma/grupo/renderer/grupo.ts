// «El grupo»: cada componente con quién lo audita y qué falta de él. Sólo sale si la empresa encabeza un grupo.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import type { VisorRecord } from '../../../cimientos/panel/comun/registro.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, negritas, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  comoFunciona,
  ponerCuenta,
  ponerLista,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { renglonContexto } from '../../piezas/renderer/renglon.ts';
import type { Componente, Grupo, Renglon } from '../comun/ver.ts';

const DONDE = 'El grupo';
const SEIS = 6;
const COLORES = ['rojo', 'warn', 'ok'] as const;

type Tarjeta = Pick<Componente, 'id' | 'titulo' | 'chip' | 'tono' | 'porQue' | 'contexto'> & {
  renglones: readonly Renglon[];
};

const AHI_QUEDA =
  'dónde se trabaja y por qué, la materialidad de cada componente y la consolidación.';
const deVarias = { id: '', porQue: null, contexto: '' } as const;
const SIN_COMPONENTES: Tarjeta = {
  ...deVarias,
  titulo: 'Sus componentes',
  chip: 'Por anotar',
  tono: 'espera',
  renglones: [
    [
      'Qué falta',
      'Cada empresa que entra a los estados consolidados y quién la audita. El asistente las toma de la consolidación.',
    ],
  ],
  contexto: 'es de grupo y todavía sin componentes',
};
const sinPapel = (falta: string): Tarjeta => ({
  ...deVarias,
  titulo: 'El papel “Auditoría de grupo”',
  chip: 'Sin papel',
  tono: 'espera',
  renglones: [['Qué falta', falta]],
  contexto: 'no está en el alcance',
});

/** Lo que falta del grupo entero o, en una copia, cómo va su papel. */
function deTodos({ sinComponentes, papel }: Grupo): Tarjeta | null {
  // Con el legajo cerrado ya nadie lo anota, ni entra al alcance.
  if (yaCerrada() && !(soloVer && papel?.listo)) return null;
  if (!soloVer) {
    if (sinComponentes) return SIN_COMPONENTES;
    return papel ? null : sinPapel(`Que entre al alcance: ahí queda ${AHI_QUEDA}`);
  }
  if (papel)
    return {
      ...deVarias,
      titulo: `El papel “${papel.nombre}”`,
      ...(papel.listo ? { chip: 'Listo', tono: 'listo' } : { chip: 'Por hacer', tono: '' }),
      renglones: [['Dónde está', 'En «Rubros», con los demás papeles de la auditoría.']],
    };
  return sinComponentes
    ? null
    : sinPapel(`Que entre al alcance (lo pone ${soloVer.quien}). Ahí queda ${AHI_QUEDA}`);
}

function filaGrupo({ id, titulo, chip, tono, renglones, porQue, contexto }: Tarjeta): HTMLElement {
  const textos = con(
    nodo('div', 'textos'),
    renglonTitulo(
      nodo('span', 'nombre-papel tal-cual', titulo),
      pastillas([{ texto: chip, tono }]),
    ),
    ...renglones.map(renglonContexto),
    porQue && comoFunciona([porQue], '¿Por qué?'),
  );
  const botones =
    !soloVer && con(nodo('div', 'bloque-botones'), botonPlaticar(DONDE, titulo, contexto));
  const fila = con(nodo('div', 'fila-lista fila-papel grupo-fila'), textos, botones);
  if (id) fila.dataset.componente = id;
  return fila;
}

export function pintarGrupo({ grupo }: Pick<VisorRecord, 'grupo'>): void {
  pintarSeccion('#lista-grupo', Boolean(grupo), () => {
    const { texto, subsidiarias, componentes } = grupo!;
    const nota = con(nodo('p'), texto);
    if (subsidiarias) con(nota, ' ', negritas('Sus subsidiarias:'), ` ${subsidiarias}`);
    if ($('#grupo-nota')!.textContent !== nota.textContent)
      $('#grupo-nota')!.replaceChildren(...nota.childNodes);
    const suya = deTodos(grupo!);
    const tarjetas: Tarjeta[] = suya ? [...componentes, suya] : componentes;
    const como = {
      clave: ({ id, titulo }: Tarjeta) => id || titulo,
      fila: filaGrupo,
      // Lo del grupo entero va al final, y se ve aunque sean muchos.
      siempre: ({ id }: Tarjeta) => !id,
    };
    const copia = { ...como, con: Boolean(soloVer) };
    return ponerLista($('#grupo-filas')!, tarjetas, copia, 'grupo', SEIS);
  });
  if (!grupo) return;
  const color = COLORES.find(tono => tono === grupo.tono);
  ponerCuenta($('#cuenta-grupo'), grupo.cuenta, color);
}

export const pintores: readonly Pintor[] = [{ de: ['grupo', 'fechas'], pintar: pintarGrupo }];
