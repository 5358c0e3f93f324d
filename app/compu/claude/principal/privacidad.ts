// Lo que la persona confirmó de la privacidad de cada una de sus cuentas de Claude.
import { join } from 'node:path';
import type {
  Privacidad,
  PrivacyConfirmation,
} from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { CuentaConectada } from '../../../fila/turnos/principal/cuenta_de_claude.ts';
import { confirmar } from '../comun/privacidad.ts';
import type { claude } from '../comun/puente.ts';

const PAGINA = 'https://claude.ai/settings/data-privacy-controls';

const esConfirmacion = (una: unknown): una is PrivacyConfirmation =>
  esRegistro(una) && !Number.isNaN(Date.parse(String(una.renovado ?? una.confirmado)));

const formaDe = (leido: unknown): Privacidad =>
  Object.fromEntries(
    Object.entries(esRegistro(leido) ? leido : {}).filter(
      (entrada): entrada is [string, PrivacyConfirmation] => esConfirmacion(entrada[1]),
    ),
  );

const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);

interface Piezas {
  datos: string;
  /** Abre una dirección con el programa del sistema. */
  abrir: (direccion: string) => Promise<boolean>;
  conectada: () => CuentaConectada | null;
  /** Con una cuenta recién confirmada, la fila ya puede arrancar papeles. */
  alConfirmar: () => unknown;
}

export function crearPrivacidad({ datos, abrir, conectada, alConfirmar }: Piezas) {
  const cuaderno = crearCuaderno(join(datos, 'privacidad.json'), formaDe);
  /** Lo que no se deja leer no confirma nada. */
  const leerPrivacidad = (): Promise<Privacidad> => cuaderno.leer().catch(() => ({}));

  const respuestas: Pick<
    Respuestas<typeof claude>,
    'privacidad' | 'abrirPrivacidad' | 'confirmarPrivacidad'
  > = {
    privacidad: leerPrivacidad,
    abrirPrivacidad: () => abrir(PAGINA),
    async confirmarPrivacidad(de) {
      const suya = conectada();
      const cuenta = texto(de?.cuenta) ?? suya?.cuenta ?? null;
      const plan = texto(de?.plan) ?? suya?.plan ?? null;
      const quedo = await cuaderno.cambiar(antes => confirmar(antes, { cuenta, plan }));
      await alConfirmar();
      return quedo;
    },
  };

  return { leerPrivacidad, respuestas };
}
