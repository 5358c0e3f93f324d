// La cuenta de Claude en la página: conectarla, su parte en «Tu cuenta» y lo que se avisa de ella.

import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { abrirCuentaEn, cerrarCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import { alElegirPlan } from '../../../fila/turnos/renderer/plan.ts';
import { entrarConOtra, iniciarConexion } from './conexion.ts';
import { nombrarPlan, TITULO } from './parte.ts';
import { iniciarAvisoDatos } from './privacidad.ts';
import { iniciarVersionDeClaude } from './version.ts';

const ESPERA = 'Cambias de cuenta al terminar';
const NO_CAMBIO = 'No se pudo cambiar de cuenta';

export function iniciarClaude(): void {
  iniciarConexion();
  iniciarVersionDeClaude();
  iniciarAvisoDatos();
  alElegirPlan(nombrarPlan);

  const pastilla = $('#aviso-cuenta')!;
  let fallo = false;
  pastilla.addEventListener('click', () => {
    ponerOculto(pastilla, fallo);
    // La pastilla se ve en todas las vistas; «Tu cuenta», sólo en ésta.
    if (vistaActual !== 'asistente') mostrar('asistente');
    void abrirCuentaEn(TITULO);
  });
  varemo.alCambioCuenta(({ estado, aviso }) => {
    const espera = estado === 'esperando';
    fallo = !espera && aviso !== null;
    ponerTexto($('#aviso-cuenta-texto')!, fallo ? NO_CAMBIO : ESPERA);
    pastilla.classList.toggle('azul', !fallo);
    pastilla.classList.toggle('warn', fallo);
    ponerOculto(pastilla, !espera && !fallo);
  });
  varemo.alSalioClaude(() => {
    ponerOculto(pastilla, true);
    cerrarCuenta();
    entrarConOtra();
  });
}
