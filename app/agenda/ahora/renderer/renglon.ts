// Un renglón de «Ahora»: un punto que dice si corre, qué es, en qué va y sus botones. Mientras sólo
// cambie lo que lleva, es el mismo renglón: lo que la persona tenga abierto en él no se mueve.

import { platicarSobre } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { paraDecirDespues } from '../../../asistente/chat/renderer/mensajes/despues.ts';
import { subrayar } from '../../../cimientos/glosario/renderer/glosario.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { adorno, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta, preguntaDe } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { conPunto } from '../../../cimientos/texto/comun/frases.ts';
import { arrancarYa } from '../../../fila/turnos/renderer/arrancar.ts';
import { conQue, type RenglonDeAhora } from '../comun/renglones.ts';
import { botonesDelProgramado, type Lugar } from './programados.ts';

async function arrancar(corrida: string, trabajo: Trabajo): Promise<void> {
  const decirlo = paraDecirDespues();
  const { arranco, razon, error } = await arrancarYa(corrida, trabajo);
  if (arranco) return;
  const sigue = razon && conPunto(`“Arrancar ya”: sigue en la fila, ${razon}`);
  decirlo(sigue || (error ?? 'Ese papel ya no está en la fila.'));
}

function botonesDe({ salida, programado, platicar }: RenglonDeAhora, lugar: Lugar): HTMLElement[] {
  if (salida)
    return [
      conPregunta(
        boton('boton-vidrio', 'Arrancar ya'),
        `${lugar.clave}arrancar:${salida.corrida}`,
        () => {
          const trabajo = laQueSeVe();
          return { q: preguntaDe('arrancar'), alSi: () => arrancar(salida.corrida, trabajo) };
        },
      ),
    ];
  if (programado) return botonesDelProgramado(programado, lugar);
  if (!platicar) return [];
  return [
    boton('boton-vidrio', 'Platicarlo', () => {
      lugar.alIrAlChat?.();
      platicarSobre({ donde: 'Ahora', ...platicar });
    }),
  ];
}

function filaAhora(fila: RenglonDeAhora, lugar: Lugar): HTMLElement {
  const { viva, tono, pasa, con: nombre, porque, salida } = fila;
  const titulo = con(
    nodo('p', 'ahora-titulo'),
    pasa,
    nombre && ' ',
    nombre && talCual(conQue(fila)),
  );
  const explica = porque && nodo('p', 'ahora-porque con-glosario', porque);
  if (explica) subrayar(explica);
  const botones = botonesDe(fila, lugar);
  return con(
    nodo('div', `fila-lista ahora-fila ${viva ? 'viva' : tono}`),
    adorno('ahora-punto'),
    titulo,
    nodo('p', 'ahora-detalle'),
    explica,
    salida && nodo('p', 'ahora-porque', salida.texto),
    botones.length > 0 && con(nodo('div', 'ahora-botones'), ...botones),
  );
}

export function ponerRenglones(
  caja: HTMLElement,
  filas: readonly RenglonDeAhora[],
  lugar: Lugar,
): void {
  ponerFilas(
    caja,
    filas.map(fila => ({ ...fila, detalle: '' })),
    { clave: ({ clave }) => clave, fila: una => filaAhora(una, lugar) },
  );
  for (const [i, { detalle }] of filas.entries())
    ponerTexto(caja.children[i]!.querySelector('.ahora-detalle')!, detalle);
}
