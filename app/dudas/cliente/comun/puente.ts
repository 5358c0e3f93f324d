// Lo que la página anota de lo que se le pide al cliente. Al cliente no le llega nada desde aquí.
import type { Guardado } from '../../../agenda/fechas/comun/puente.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';

/** La auditoría que la persona está viendo: si ya se abrió otra, no se hace nada. */
export interface EnEsta {
  trabajo: string;
}

/** Quien lo hizo, en la auditoría que está viendo. */
export interface DeAlguien extends EnEsta {
  quien: string;
}

export type Anotado = { ok: true } | { error: string };

export const cliente = {
  /** `cosas` son los números de lo que llevaba la copia: algo pudo entrar mientras. */
  correoCopiado: pide<(d: DeAlguien & { cosas: string[] }) => Anotado>('solicitudes:copiado'),
  correoMandado: pide<(d: DeAlguien) => Anotado>('solicitudes:mandado'),
  /** Lo que esperan del cliente los pendientes. */
  clienteEnWord: pide<(d: EnEsta) => Guardado>('cliente:word'),
  solicitudesEnWord: pide<(d: EnEsta) => Guardado>('solicitudes:word'),
  /** Sólo la revisa: contesta como quedaría. */
  revisarLiga: pide<
    (d: EnEsta & { url: string }) => { ok: true; url: string; sitio: string } | { error: string }
  >('solicitudes:revisar-liga'),
  /** Sin `url`, la quita. */
  guardarLiga: pide<(d: DeAlguien & { url: string | null }) => Anotado>('solicitudes:liga'),
};
