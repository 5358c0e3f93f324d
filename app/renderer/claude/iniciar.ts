// La cuenta de Claude en la página: conectarla, su parte en «Tu cuenta» y lo que se avisa de ella.
import { abrirCuentaEn, cerrarCuenta } from '../cuenta/hoja.ts';
import { FOTO } from '../pagina.ts';
import { ponerOculto } from '../piezas/comunes.ts';
import { $ } from '../piezas/nodo.ts';
import { varemo } from '../puente.ts';
import { entrarConOtra, iniciarConexion } from './conexion.ts';
import { ofrecerCuentaClaude, TITULO } from './parte.ts';
import { iniciarAvisoDatos } from './privacidad.ts';
import { iniciarVersionDeClaude } from './version.ts';

export function iniciarClaude(): void {
  iniciarConexion();
  ofrecerCuentaClaude();
  iniciarVersionDeClaude();
  if (!FOTO) iniciarAvisoDatos();

  const pastilla = $('#aviso-cuenta')!;
  pastilla.addEventListener('click', () => void abrirCuentaEn(TITULO));
  varemo.alCambioCuenta(({ estado }) => ponerOculto(pastilla, estado !== 'esperando'));
  varemo.alSalioClaude(() => {
    ponerOculto(pastilla, true);
    cerrarCuenta();
    entrarConOtra();
  });
}
