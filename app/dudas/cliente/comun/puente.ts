// Lo que la página anota de lo que se le pide al cliente. Al cliente no le llega nada desde aquí.
import type { DeAlguien, EnEsta, Guardado } from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { WeeklyMail } from './ver.ts';

/** Con el correo como queda. */
type ComoQueda = { ok: true; correo?: WeeklyMail | null } | { error: string };

export const cliente = {
  /** `cosas` son los números de lo que llevaba la copia: un área, o el correo entero, aunque algo entrara mientras. */
  correoCopiado: pide<(d: DeAlguien & { cosas: string[] }) => ComoQueda>('solicitudes:copiado'),
  correoMandado: pide<(d: DeAlguien) => ComoQueda>('solicitudes:mandado'),
  /** Lo que esperan del cliente los pendientes. */
  clienteEnWord: pide<(d: EnEsta) => Guardado>('cliente:word'),
  solicitudesEnWord: pide<(d: EnEsta) => Guardado>('solicitudes:word'),
  /** Sólo la revisa: contesta como quedaría. */
  revisarLiga: pide<
    (d: EnEsta & { url: string }) => { ok: true; url: string; sitio: string } | { error: string }
  >('solicitudes:revisar-liga'),
  /** Sin `url`, la quita. */
  guardarLiga: pide<(d: DeAlguien & { url: string | null }) => ComoQueda>('solicitudes:liga'),
};
