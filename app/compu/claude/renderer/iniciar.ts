// La cuenta de Claude en la página: conectarla, su parte en «Tu cuenta» y lo que se avisa de ella.

import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { abrirCuentaEn, cerrarCuenta } from '../../../despacho/cuenta/renderer/hoja.ts';
import { alElegirPlan } from '../../../fila/turnos/renderer/plan.ts';
import { entrarConOtra, iniciarConexion } from './conexion.ts';
import { nombrarPlan, TITULO } from './parte.ts';
import { iniciarAvisoDatos } from './privacidad.ts';
import { iniciarVersionDeClaude } from './version.ts';

export function iniciarClaude(): void {
  iniciarConexion();
  iniciarVersionDeClaude();
  iniciarAvisoDatos();
  alElegirPlan(nombrarPlan);

  const pastilla = $('#aviso-cuenta')!;
  pastilla.addEventListener('click', () => void abrirCuentaEn(TITULO));
  varemo.alCambioCuenta(({ estado }) => ponerOculto(pastilla, estado !== 'esperando'));
  varemo.alSalioClaude(() => {
    ponerOculto(pastilla, true);
    cerrarCuenta();
    entrarConOtra();
  });
}
