// Todo lo que se platica es de un cliente: antes, la cuenta de Claude tiene que poder recibirlo. Si no, la
// hoja o el chat dicen qué falta y llevan a arreglarlo.
import {
  FALTA_DE_LA_CUENTA,
  type FaltaDeCuenta,
  loQueLeFalta,
} from '../../comun/platicas/cuenta.ts';
import { ponerEstado } from '../chat/columna/cabeza.ts';
import { abrirAsistente } from '../chat/platica/abrir.ts';
import { ponerVecinosDelChat } from '../chat/vecinos.ts';
import { alEntrarEn, mostrar } from '../marco/vistas.ts';
import { FOTO } from '../pagina.ts';
import { pilaHojas } from '../piezas/hojas/pila.ts';
import { $, boton } from '../piezas/nodo.ts';
import { varemo } from '../puente.ts';

export async function cuentaClaudeFalta(): Promise<FaltaDeCuenta | null> {
  if (FOTO) return null;
  return Promise.all([varemo.estado(), varemo.privacidad()]).then(
    ([e, privacidad]) => loQueLeFalta(e, privacidad),
    () => null,
  );
}

export const botonConectarCuenta = (falta: FaltaDeCuenta): HTMLElement =>
  boton('boton-acento', FALTA_DE_LA_CUENTA[falta].boton, () => {
    pilaHojas.cerrarTodas();
    mostrar('conexion');
  });

let pedidaEnElChat = false;

export function pedirCuentaEnChat(falta: FaltaDeCuenta): void {
  const { texto, estado } = FALTA_DE_LA_CUENTA[falta];
  pedidaEnElChat = true;
  ponerEstado(estado);
  const saludo = $('#saludo')!;
  saludo.hidden = false;
  saludo.replaceChildren(texto, botonConectarCuenta(falta));
}

export function iniciarCuentaDePlaticas(): void {
  ponerVecinosDelChat({
    async pidioCuenta() {
      const falta = await cuentaClaudeFalta();
      if (falta) pedirCuentaEnChat(falta);
      return falta !== null;
    },
  });
  // Al volver de conectarla, el asistente abre solo.
  alEntrarEn('asistente', () => {
    if (pedidaEnElChat) void abrirAsistente();
    pedidaEnElChat = false;
  });
}
