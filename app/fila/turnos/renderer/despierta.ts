// La hoja «Dejarlo trabajando»: qué mantiene despierta a la compu, qué la pausa y qué se le ajusta.
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { esMac } from '../../../cimientos/piezas/renderer/pagina.ts';

const AJUSTES = {
  mac: [
    'Déjala conectada a la corriente y con la tapa abierta.',
    'En Configuración del Sistema › Batería › Opciones, evita que entre en reposo con la pantalla apagada mientras está conectada.',
  ],
  windows: [
    'Déjala conectada a la corriente.',
    'Para poder cerrar la tapa: en Panel de control › Opciones de energía › “Elegir el comportamiento del cierre de la tapa”, escoge “No hacer nada” para cuando está conectada.',
    'En Configuración › Windows Update, revisa que no vaya a reiniciarse esta noche.',
  ],
};

let hoja: Hoja | null = null;

function armar(): Hoja {
  const bloque = (titulo: string, ...dentro: HTMLElement[]) =>
    con(nodo('section', 'leyes-bloque'), nodo('h3', '', titulo), ...dentro);
  const pasos = AJUSTES[esMac() ? 'mac' : 'windows'].map(paso => nodo('p', 'nota', paso));
  $('#despierta .leyes-cuerpo')!.replaceChildren(
    bloque(
      'Se queda despierta sola',
      nodo(
        'p',
        'nota',
        'Mientras el asistente trabaja, la compu no se duerme. La pantalla sí se apaga, y no detiene nada.',
      ),
    ),
    bloque(
      'Lo que lo pausa',
      nodo(
        'p',
        'nota',
        'Cerrar la tapa o dormirla lo pausa: sigue cuando la abres. Apagarla, o salir de Varemo, lo detiene; lo que ya guardó se queda.',
      ),
    ),
    bloque('Para dejarlo toda la noche', ...pasos),
  );
  return hojaDe('despierta');
}

export function abrirDespierta(): void {
  hoja ??= armar();
  hoja.abrir();
}
