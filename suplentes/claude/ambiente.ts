// Lo que se le puede pedir al suplente desde fuera, para ver a la aplicación en apuros.

const { env } = process;

/** La carpeta de la auditoría: él empieza en sus borradores. */
export const AUDITORIA = env.VAREMO_TRABAJO ?? process.cwd();

/** Cuántos milisegundos tarda en escribir cada pedazo; un paso de trabajo tarda veinte veces más. */
export const RITMO = Number(env.VAREMO_SUPLENTE_RITMO ?? 25);

/** Un archivo donde apunta cada mensaje que recibe, en cuanto lo recibe. */
export const OIDO = env.VAREMO_SUPLENTE_OIDO;

/** La versión que dice ser mientras nadie le instale otra. */
export const VERSION = env.VAREMO_SUPLENTE_VERSION ?? '2.1.300';

/** La cuenta con que empieza: `team`, `enterprise`, `pro`, `max`, `ultra`, `api_key` o `ninguna`. */
export const CUENTA = env.VAREMO_SUPLENTE_CUENTA ?? 'team';

/** Los comandos cortos que no puede hacer, separados por comas: `login,logout,update,install`. */
export const NO_PUEDE = (env.VAREMO_SUPLENTE_NO_PUEDE ?? '').split(',');

/**
 * Lo que sale mal en cada turno: una clave de `FALLAS`. O lo que hace distinto sin fallar: `negada` pide una
 * herramienta que no le permiten, `aparte` deja a un agente que acaba después del turno, `retomar` ya no halla
 * ninguna plática, `una_ventana` sólo dice un límite a la vez y `sin_ganchos` no corre los de ningún plugin, como donde
 * quien administra las compus sólo permite los suyos.
 */
export const FALLA = env.VAREMO_SUPLENTE_FALLA;

/** También se le puede pedir en el mensaje mismo. */
export const FALLAS = {
  limite: /lleg(a|ue|ó) al l[ií]mite/i,
  red: /pierde la conexi[oó]n/i,
  cuenta: /se sale de la cuenta/i,
  ocupado: /est[aá] muy ocupado/i,
  largo: /ya no le cabe/i,
  pesado: /ya pesa demasiado/i,
  truena: /truena a la mitad/i,
  calla: /no (me )?contestes/i,
  ruido: /manda ruido/i,
  torrente: /manda un torrente/i,
} as const;

export type Falla = keyof typeof FALLAS;

export function fallaDe(texto: string): Falla | null {
  const claves = Object.keys(FALLAS) as Falla[];
  return claves.find(clave => clave === FALLA || FALLAS[clave].test(texto)) ?? null;
}
