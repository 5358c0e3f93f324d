// Lo que imprime la preparación de Linux, puesto en palabras para la persona. Los guiones anuncian lo
// suyo en renglones que empiezan con «varemo: »; los demás son de Windows y de Linux.
import { enFrase } from '../comun/pasos.ts';
import type { EstadoDeLinux } from '../comun/puente.ts';

export interface Anuncio {
  paso?: number;
  permiso?: boolean;
  error?: string;
  /** Lo que la revisión del final no encontró. */
  falta?: string;
}

const SUYO = 'varemo: ';

export function leer(renglon: string): Anuncio | null {
  if (!renglon.startsWith(SUYO)) return null;
  const dicho = renglon.slice(SUYO.length).trim();
  const paso = /^paso ([1-7])( permiso)?$/.exec(dicho);
  if (paso) return { paso: Number(paso[1]), permiso: paso[2] !== undefined };
  const otro = /^(error|falta): (.+)$/.exec(dicho);
  return otro && { [otro[1]!]: otro[2]! };
}

/** Un renglón como se vería en la terminal: lo que se reescribe sobre sí mismo deja sólo lo último. */
export const limpiar = (renglon: string): string =>
  renglon.replaceAll('\0', '').trimEnd().split('\r').at(-1)!;

const CUANTOS = 6;

export const ultimos = (salida: readonly string[]): string[] =>
  salida
    .filter(renglon => renglon.trim() && !renglon.startsWith(SUYO))
    .map(renglon => renglon.trim())
    .filter((renglon, i, todos) => renglon !== todos[i - 1])
    .slice(-CUANTOS);

const algunoDice = (salida: readonly string[], que: RegExp) =>
  salida.some(renglon => que.test(renglon));

const SIN_VIRTUALIZACION =
  /HCS_E_HYPERV_NOT_INSTALLED|HCS_E_SERVICE_NOT_AVAILABLE|VIRTUAL_MACHINE_PLATFORM_REQUIRED|0x80370102|0x80370114|aka\.ms\/enablevirtualization/i;

export const sinVirtualizacion = (salida: readonly string[]): boolean =>
  algunoDice(salida, SIN_VIRTUALIZACION);

export const SIN_INTERNET = 'Revisa tu internet y vuelve a intentarlo.';

/** Lo que la persona puede arreglar, por lo que dijeron Windows o Linux. */
const CONSEJOS: readonly [RegExp, string][] = [
  // Va antes que el internet: quien no reconoce a la página también dice que no se conectó.
  [
    /certificate[ _]verify[ _]failed|unable to get local issuer|SSL certificate problem|curl: \(60\)/i,
    'Algo revisa las conexiones cifradas de tu compu, casi siempre el antivirus: páusalo unos minutos (desde su ícono, junto al reloj) y vuelve a intentarlo. Al acabar, préndelo otra vez.',
  ],
  [
    /could not resolve|temporary failure (?:in name )?resol|failed to fetch|network is unreachable|connection (?:timed out|refused|reset)|read timed out|newconnectionerror|curl: \((?:5|6|7|18|28|35|52|56)\)|0x80072e[ef]|WININET_E|ERROR_INTERNET/i,
    SIN_INTERNET,
  ],
  [
    /no space left on device|enough free space|0x80070070|ERROR_DISK_FULL/i,
    'El disco está lleno: libera espacio y vuelve a intentarlo.',
  ],
  // Windows sólo instala un programa a la vez, y un Ubuntu que se actualiza solo tampoco deja.
  [
    /ERROR_INSTALL_ALREADY_RUNNING|0x80070652|: 1618$|could not get lock|unable to acquire the dpkg/i,
    'Se está instalando otra cosa en tu compu: espera a que termine y vuelve a intentarlo.',
  ],
];

/** Qué no dejó instalar algo, si se reconoce. */
export const consejo = (salida: readonly string[]): string | undefined =>
  CONSEJOS.find(([que]) => algunoDice(salida, que))?.[1];

const ERRORES: Readonly<Record<string, string>> = {
  permiso: 'Windows no recibió el permiso: vuelve a intentarlo y, en su aviso, elige “Sí”.',
  ubuntu:
    'El Ubuntu que ya tenía tu compu es muy viejo para los programas de Varemo: hace falta el 22.04 o uno más nuevo. Pide ayuda a quien lo instaló, o manda el diagnóstico: con su folio te ayudamos en soporte.',
};

interface LoQuePaso {
  paso: number;
  falta: string | null;
  salida: readonly string[];
}

/** En qué paso se detuvo y qué se puede hacer. */
export function errorLlano(error: string | null, { paso, falta, salida }: LoQuePaso): string {
  return [
    paso
      ? `No se pudo terminar en el paso ${paso}, “${enFrase(paso)}”.`
      : 'No se pudo empezar a preparar tu compu.',
    falta && `Falta ${falta}.`,
    ERRORES[error ?? ''] ?? consejo(salida) ?? 'Vuelve a intentarlo: sigue donde se quedó.',
    ultimos(salida).length > 0 && 'Abajo, lo último que dijeron Windows y Linux.',
  ]
    .filter(Boolean)
    .join(' ');
}

export interface Marca {
  estado: 'preparando' | 'reiniciar';
  desde: string;
}

/** Qué quiere decir, al abrir, la marca de una preparación que no acabó. `arranque`: cuándo prendió la compu. */
export function alAbrir(
  marca: Marca | null,
  { listo, arranque }: { listo: boolean; arranque: number },
): EstadoDeLinux['pendiente'] {
  if (listo || !marca) return null;
  // Sin una fecha que se entienda se sigue: si todavía falta reiniciar, el guion lo vuelve a pedir.
  return marca.estado === 'reiniciar' && arranque <= Date.parse(marca.desde)
    ? 'reiniciar'
    : 'seguir';
}
