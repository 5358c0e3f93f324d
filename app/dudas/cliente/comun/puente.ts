// Lo que la página anota de lo que se le pide al cliente. Al cliente no le llega nada desde aquí.
import type {
  Anotado,
  DeAlguien,
  EnEsta,
  Guardado,
} from '../../../cimientos/panel/comun/pedidos.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { WeeklyMail } from './ver.ts';

type ComoQueda = { ok: true; correo?: WeeklyMail | null } | { error: string };

export const cliente = {
  /** `cosas` son los números de lo que llevaba la copia: algo pudo entrar mientras. */
  correoCopiado: pide<(d: DeAlguien & { cosas: string[] }) => Anotado>('solicitudes:copiado'),
  /** Contesta el correo como queda. */
  correoMandado: pide<(d: DeAlguien) => ComoQueda>('solicitudes:mandado'),
  /** Lo que esperan del cliente los pendientes. */
  clienteEnWord: pide<(d: EnEsta) => Guardado>('cliente:word'),
  solicitudesEnWord: pide<(d: EnEsta) => Guardado>('solicitudes:word'),
  /** Sólo la revisa: contesta como quedaría. */
  revisarLiga: pide<
    (d: EnEsta & { url: string }) => { ok: true; url: string; sitio: string } | { error: string }
  >('solicitudes:revisar-liga'),
  /** Sin `url`, la quita. Contesta el correo como queda. */
  guardarLiga: pide<(d: DeAlguien & { url: string | null }) => ComoQueda>('solicitudes:liga'),
};
