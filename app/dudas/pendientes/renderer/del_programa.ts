// Los pendientes del programa de trabajo, en su hoja: se contestan como los demás, y desde ahí se abre el libro.

import { TERMINADOS } from '../../../cimientos/panel/comun/estados.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import type { Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import { programaDeOtra } from '../../../equipo/entre_compus/comun/resumenes.ts';
import { deUnaVez } from '../comun/corregir.ts';
import type { Pendiente } from '../comun/panel.ts';
import { filaCorta } from './corta.ts';
import { abrirDeUnaVez } from './de_una_vez.ts';
import { comoSeLeen, loDecideOtro } from './responder.ts';

let hoja: Hoja | undefined;

const suyos = (): Pendiente[] =>
  (visor?.pendientes?.abiertas ?? []).filter(({ delPrograma }) => delPrograma);
const ids = () => suyos().map(({ id }) => id);

/** Sin libro, el papel terminado que se llama así. */
const elPapel = () =>
  visor?.programaLibro
    ? undefined
    : visor?.avance?.papeles.find(
        ({ corrida, estado, nombre }) =>
          corrida && TERMINADOS.includes(estado) && plano(nombre).includes('programa de trabajo'),
      );

/** El que lleva otra compu de la auditoría, si ésta no tiene el suyo. */
const elDeOtra = () => (visor?.programaLibro || elPapel() ? null : visor?.equipo?.programa) ?? null;

function abrirElLibro() {
  const papel = elPapel();
  if (papel) return varemo.abrirPapel(papel.corrida!, laQueSeVe());
  return elDeOtra() ? varemo.abrirProgramaEquipo(laQueSeVe()) : varemo.abrirPrograma(laQueSeVe());
}

function pintar(): void {
  const todos = suyos();
  const n = todos.length;

  const cuantos = n === 0 ? '' : n === 1 ? ' · 1 pendiente' : ` · ${n} pendientes`;
  const deOtra = elDeOtra();
  const paraVerlo = deOtra && n === 0 ? programaDeOtra(deOtra) : null;
  const texto = $('#ver-programa-texto')!;
  const hayLibro = Boolean(visor?.programaLibro || elPapel() || deOtra);
  ponerTexto(texto, paraVerlo?.rotulo ?? `Programa de trabajo${cuantos}`);
  texto.title = paraVerlo?.detalle ?? '';
  // Sin libro, lo que se pregunta de él se contesta igual.
  ponerOculto($('#ver-programa')!, !hayLibro && n === 0);
  ponerOculto($('#programa-abrir')!, !hayLibro);
  if ($('#programa-hoja')!.hidden) return;
  if (n === 0) {
    hoja?.cerrar();
    return;
  }
  ponerTexto(
    $('#programa-ayuda')!,
    `${n === 1 ? 'Tiene 1 abierto' : `Tiene ${n} abiertos`}. Se contestan como los demás pendientes: un clic abre el suyo.`,
  );
  ponerFilas($('#programa-filas')!, todos, {
    clave: ({ id }) => id,
    fila: filaCorta,
    con: comoSeLeen(),
  });
  const juntos = deUnaVez(todos, ids(), loDecideOtro).asi.length;
  ponerOculto($('#programa-de-una-vez-boton')!, juntos < 2);
  ponerOculto($('#programa-hoja .hoja-pie')!, !hayLibro && juntos < 2);
  ponerTexto($('#programa-de-una-vez-boton')!, `Contestar los ${juntos} del programa de trabajo`);
}

export const pintores: readonly Pintor[] = [
  { de: ['avance', 'pendientes', 'programaLibro', 'equipo'], pintar },
];

export function iniciarDelPrograma(): void {
  const abrirLibro = $<HTMLButtonElement>('#programa-abrir')!;
  abrirLibro.addEventListener('click', () => void abrirDesde(abrirLibro, abrirElLibro()));
  $('#programa-de-una-vez-boton')!.addEventListener('click', () =>
    abrirDeUnaVez(ids(), 'Contestar los pendientes del programa de trabajo', 'Programa de trabajo'),
  );
  const boton = $('#ver-programa')!;
  boton.addEventListener('click', () => {
    if (suyos().length === 0) return void abrirDesde(boton, abrirElLibro());
    hoja ??= hojaDe('programa-hoja', 'programa');
    hoja.abrir();
    pintar();
  });
}
