// Cómo se le habla a `respaldo.py`, que hace todo lo del respaldo menos ponerlo en su lugar en Windows.
import { join } from 'node:path';
import { version } from '../../../../package.json';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type {
  BackupAuditState,
  BackupDrill,
  BackupRunResult,
  DestinoDelRespaldo,
} from '../comun/registros.ts';

export type PiezasDelPrograma = Pick<Base, 'linux' | 'programa' | 'sistema'> & {
  /** La carpeta temporal del sistema. */
  temporal: string;
};

const CORTO = 30_000;
/** El primero, de muchas auditorías y en un disco lento. */
const LARGO = 6 * 3_600_000;
const AL_ARMAR = 'varemo-respaldo';

const lista = <Uno>(dicho: unknown) => (Array.isArray(dicho) ? (dicho as Uno[]) : null);

export function crearPrograma({ linux, programa, sistema, temporal }: PiezasDelPrograma) {
  /** Los programas corren en Linux y no lo ven; el personal nunca se les dice. */
  function argsOneDrive(): string[] {
    const { OneDriveCommercial: suyo } = sistema.entorno;
    return sistema.plataforma === 'win32' && suyo ? ['--onedrive', suyo] : [];
  }
  const carpetaDeArmado = () => join(temporal, AL_ARMAR);
  const armadoDelRespaldo = () => (linux.activo() ? ['--armar-en', carpetaDeArmado()] : []);

  async function correr(args: readonly string[], trabajos: readonly string[], limite = CORTO) {
    const suyos = trabajos.flatMap(trabajo => ['--trabajo', trabajo]);
    const { codigo, salida } = await programa('respaldo.py', [...args, ...suyos], { limite });
    return { codigo, salida, dicho: ultimoJson(salida) };
  }

  return {
    carpetaDeArmado,
    estado: async (trabajos: readonly string[]) =>
      lista<BackupAuditState>(
        (await correr(['estado', '--json', ...argsOneDrive()], trabajos)).dicho,
      ),
    /** Vacío si no contestó. */
    async destino(...trabajos: readonly string[]): Promise<DestinoDelRespaldo> {
      const { dicho } = await correr(['destino', '--json', ...argsOneDrive()], trabajos);
      return esRegistro(dicho) ? (dicho as DestinoDelRespaldo) : {};
    },
    async respaldar(trabajos: readonly string[], forzar: boolean) {
      const como = [...(forzar ? ['--forzar'] : []), ...argsOneDrive(), ...armadoDelRespaldo()];
      const args = ['respaldar', '--json', '--version', version, ...como];
      const { codigo, dicho } = await correr(args, trabajos, LARGO);
      return { codigo, resultados: lista<BackupRunResult>(dicho) };
    },
    async entregado(trabajo: string, fallo: string | null): Promise<BackupRunResult | null> {
      const suyo = ['--trabajo', trabajo, ...(fallo ? ['--fallo', fallo] : [])];
      const { dicho } = await correr(['entregado', '--json', ...suyo], [], LARGO);
      return esRegistro(dicho) ? (dicho as unknown as BackupRunResult) : null;
    },
    async simulacro(trabajos: readonly string[]) {
      const args = ['simulacro', '--json', ...argsOneDrive()];
      const { codigo, salida, dicho } = await correr(args, trabajos, LARGO);
      return { codigo, salida, pruebas: lista<BackupDrill>(dicho) };
    },
    elegir: (carpeta: string) => correr(['destino', '--elegir', carpeta, '--json'], []),
  };
}

export type Programa = ReturnType<typeof crearPrograma>;
