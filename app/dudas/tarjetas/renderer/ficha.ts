// «Para la ficha»: los datos de la empresa que la persona confirma, los que ya entraron y los que siguen en
// los mapas del asistente. Cada tarjeta es la misma mientras se ve: lo que se escribe en ella no se toca.

import { loDicho } from '../../../asistente/chat/comun/juntas.ts';
import type { Conversacion, SavedChatLine } from '../../../asistente/sesiones/comun/registros.ts';
import { porContestar, type Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { type Pintor, repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerCuenta } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { cuantasEnMapas, notasDeLaFicha, paraLaFicha } from '../comun/ficha.ts';
import { pedirLoQueFalto, pintarEntraron } from './entro.ts';
import { pintarMapas } from './mapas.ts';
import { armarTarjeta, type TarjetaViva } from './tarjeta.ts';

/** De la auditoría a la vista. */
const vivas = new Map<string, TarjetaViva>();
let deCual = '';

function laTarjeta(trabajo: Trabajo, pregunta: Tarjeta): HTMLElement {
  let viva = vivas.get(pregunta.id);
  if (viva) {
    viva.poner(pregunta);
    viva.pintar();
  } else {
    viva = armarTarjeta(trabajo, pregunta, { enPanel: true });
    vivas.set(pregunta.id, viva);
  }
  return viva.el;
}

/** Cambió el asistente o lo que espera salir. */
export function refrescarLaFicha(): void {
  for (const viva of vivas.values()) viva.pintar();
}

function pintarTarjetas(trabajo: Trabajo, preguntas: readonly Tarjeta[]): boolean {
  if (trabajo !== deCual) vivas.clear();
  deCual = trabajo;
  const elementos = preguntas.map(una => laTarjeta(trabajo, una));
  // Moverlas le quitaría el cursor a quien escribe en una.
  return ponerFilas(
    $('#ficha-filas')!,
    preguntas.map(({ id }) => id),
    {
      clave: id => id,
      con: trabajo,
      fila: id => elementos[preguntas.findIndex(p => p.id === id)]!,
    },
  );
}

/** Lo que ya se le dijo al asistente de esa auditoría. */
let platicado: { trabajo: Trabajo; lineas: readonly SavedChatLine[] } | null = null;

function revisarLoPedido(): void {
  if (platicado && visor?.trabajo === platicado.trabajo)
    void pedirLoQueFalto(platicado.trabajo, platicado.lineas, visor.entraron ?? []);
}

export function recordarLoPlaticado(
  trabajo: Trabajo,
  conversacion: Pick<Conversacion, 'chat' | 'esperando'>,
): void {
  platicado = { trabajo, lineas: loDicho(conversacion) };
  revisarLoPedido();
}

/** Contesta si dice otra cosa. */
function ponerNota(donde: string, dice: string): boolean {
  const nota = $(donde)!;
  const cambia = nota.textContent !== dice;
  ponerTexto(nota, dice);
  ponerOculto(nota, !dice);
  return cambia;
}

let pintadas = 0;

/** La contestada se va a la hora, aunque nada más cambie. */
export function iniciarLaFicha(): void {
  const seccion = $('#lista-ficha')!;
  seccion.dataset.vivo = '';
  seccion.addEventListener('minuto', () => {
    if (paraLaFicha(visor?.preguntas ?? []).length !== pintadas) repintarVisor('ficha');
  });
}

export const pintores: readonly Pintor[] = [
  {
    de: ['preguntas', 'propuestas', 'ficha', 'entraron'],
    pintar({ trabajo, preguntas, propuestas, ficha, entraron }) {
      revisarLoPedido();
      const suyas = paraLaFicha(preguntas ?? []);
      pintadas = suyas.length;
      const entro = entraron ?? [];
      const esperan = suyas.filter(porContestar).length + cuantasEnMapas(propuestas ?? null);
      ponerCuenta($('#cuenta-ficha'), esperan, esperan > 0 ? 'warn' : '');
      const hay =
        suyas.length + entro.length + esperan > 0 ||
        Boolean(propuestas?.enEspera || ficha?.conElJuez);
      pintarSeccion('#lista-ficha', hay, () => {
        const notas = notasDeLaFicha(ficha ?? null, propuestas ?? null);
        const cambios = [
          pintarTarjetas(trabajo, suyas),
          pintarEntraron(entro),
          pintarMapas(propuestas ?? null, suyas.length + entro.length > 0),
          ponerNota('#ficha-con-el-juez', notas.conElJuez),
          ponerNota('#ficha-en-espera', notas.enEspera),
          ponerNota('#ficha-contestadas', notas.contestadas),
        ];
        ponerOculto($('#ficha-entraron')!, entro.length === 0);
        ponerCuenta($('#cuenta-entraron'), entro.filter(({ quitada }) => !quitada).length, 'ok');
        return cambios.some(Boolean);
      });
    },
  },
];
