// Lo que «Conecta tu cuenta» les pide a otros temas sin conocerlos.
import { vecindad } from '../../../cimientos/piezas/renderer/vecindad.ts';

export interface VecinosDeConexion {
  /** La cuenta ya está lista: por dónde se sigue. */
  continuar(): unknown;
  /** Al panel sin cuenta de Claude, como la persona escogió. */
  seguirSinCuenta(): unknown;
  /** Escogió ver las auditorías sin cuenta, o ya tiene una y eso se olvida. */
  recordarSinCuenta(si: boolean): unknown;
  recordoSinCuenta(): boolean;
  /** Aquí hay auditorías, o ve las copias de las del despacho: eso no necesita la cuenta de Claude. */
  hayQueVer(): Promise<boolean>;
  /** Ya siguió una vez sin cuenta, aunque todavía no haya nada que ver. */
  siguioSinCuenta(): boolean;
  /** Se llegó desde los primeros pasos, y `regresarAGuia` vuelve a ellos. */
  desdeGuia(): boolean;
  regresarAGuia(): unknown;
  /** Muestra la preparación de Linux. */
  prepararLinux(): unknown;
  /** El antivirus que revisa las conexiones cifradas de esta compu, si se sabe. */
  antivirusQueRevisa(): string | null;
  /** Abre la hoja con que se manda el diagnóstico de lo que falló. */
  mandarDiagnostico(falla: string): unknown;
  /** Ya entró: un antivirus que haya pausado para eso no se queda así. */
  alEntrar(): unknown;
}

export const { vecinos: vecinosDeConexion, poner: ponerVecinosDeConexion } =
  vecindad<VecinosDeConexion>();
