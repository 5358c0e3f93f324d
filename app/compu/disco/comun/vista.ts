// Lo que se dice de la protección del disco: si se pierde la compu, quién podría leer lo que guarda.

export type EstadoDelDisco = 'prendido' | 'apagado' | 'no_se';

export interface VistaDelDisco {
  /** En Windows no se revisa: sólo se dice dónde verlo. */
  estado: 'prendido' | 'apagado' | 'windows';
  boton: string;
  pastilla?: string;
  tono: 'listo' | 'espera' | '';
  /** Sale también arriba del panel. */
  avisar: boolean;
  texto: string;
  como: readonly [string, string];
  aviso?: readonly [string, string];
}

const EN_MAC = 'Configuración del Sistema › Privacidad y seguridad › FileVault';
const EN_WINDOWS = 'Configuración › Privacidad y seguridad › Cifrado de dispositivo';

const AJUSTES: Readonly<Record<string, string>> = {
  darwin: 'x-apple.systempreferences:com.apple.preference.security?FileVault',
  win32: 'ms-settings:deviceencryption',
};
/** La pantalla del sistema donde se prende, o null si no se sabe. */
export const ajustes = (plataforma: string): string | null => AJUSTES[plataforma] ?? null;

const DIAS_POSPONER = 30;
export const posponer = (ahora: number): string =>
  new Date(ahora + DIAS_POSPONER * 86_400_000).toISOString();

/** Lo que contesta `fdesetup status`. */
export function deFdesetup(salida: string): EstadoDelDisco {
  if (/^FileVault is On\b/m.test(salida)) return 'prendido';
  if (!/^FileVault is Off\b/m.test(salida)) return 'no_se';
  // Ya se pidió prenderlo: espera a que la persona salga de su cuenta.
  return /Deferred enablement/i.test(salida) ? 'no_se' : 'apagado';
}

const WINDOWS: VistaDelDisco = {
  estado: 'windows',
  boton: 'Abrir Cifrado',
  tono: '',
  avisar: false,
  texto:
    'Si se pierde o te la roban, quien la tenga podría leer lo que guarda si su disco no está cifrado. Varemo no lo puede revisar en Windows: míralo en su configuración.',
  como: [
    `Se revisa en ${EN_WINDOWS}. Varemo sólo te lleva ahí y nunca lo cambia.`,
    'Si tu Windows no trae esa pantalla, búscala como “BitLocker” en el Panel de control. Al prenderlo, guarda aparte su clave de recuperación.',
  ],
};

export function vista(
  plataforma: string,
  estado: EstadoDelDisco,
  {
    guardaDatos,
    hasta,
    ahora,
  }: {
    /** En esta compu hay datos de clientes. */
    guardaDatos: boolean;
    /** Hasta cuándo se pospuso el aviso. */
    hasta: string | null;
    ahora: number;
  },
): VistaDelDisco | null {
  if (plataforma === 'win32') return WINDOWS;
  if (estado === 'no_se') return null;
  const prendido = estado === 'prendido';
  return {
    estado,
    boton: 'Abrir FileVault',
    pastilla: prendido ? 'Protegida' : 'Sin proteger',
    tono: prendido ? 'listo' : 'espera',
    // Una fecha que no se entiende no pospone nada.
    avisar: !prendido && guardaDatos && !(Date.parse(hasta ?? '') > ahora),
    texto: prendido
      ? 'FileVault está prendido: si se pierde o te la roban, nadie puede leer lo que guarda sin tu contraseña.'
      : 'FileVault está apagado: si se pierde o te la roban, quien la tenga podría leer lo que guarda sin tu contraseña.',
    como: [
      `Varemo sólo lo revisa y nunca lo cambia: se prende o se apaga en ${EN_MAC}.`,
      'Al prenderlo, tu Mac te da una clave de recuperación: guárdala aparte. Sin ella y sin tu contraseña, nadie puede abrir el disco, ni tú.',
    ],
    aviso: [
      'Esta compu guarda datos de tus clientes y tiene apagado FileVault, lo que protege su disco. Si se pierde o te la roban, quien la tenga podría leerlos sin tu contraseña.',
      `Se prende una sola vez, en ${EN_MAC}, y sigues trabajando igual. Puedes seguir trabajando sin contestar.`,
    ],
  };
}
