// Un antivirus que se quedó en pausa: estaba prendido hace poco, dos miradas lo vieron apagado y ningún
// otro cuida la compu.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { esDeWindows } from './antivirus.ts';

const HORA = 3_600_000;
const PAUSA_HORAS = 24;
/** Entre la primera mirada y la que lo confirma. */
export const PAUSA_CONFIRMA = 120_000;
/** La protección en tiempo real, en el estado que da el Centro de seguridad. */
const PRENDIDO = 0x1000;

export interface EstadoAntivirus {
  nombre: string;
  prendido: boolean;
}

/** Cuándo se vio prendido cada uno por última vez. */
export type Vistos = Readonly<Record<string, string>>;

export interface Sospecha {
  nombre: string;
  desde: number;
}

/** Null si no se pudo leer, que no es lo mismo que no tener antivirus. */
export function estadosAntivirus(salida: string): EstadoAntivirus[] | null {
  const renglon = salida
    .replaceAll('\0', '')
    .split('\n')
    .findLast(uno => /^\s*[[{]/.test(uno));
  try {
    const dicho: unknown = JSON.parse(renglon ?? '');
    return (Array.isArray(dicho) ? dicho : [dicho]).filter(esRegistro).flatMap(uno => {
      const { nombre, estado } = uno;
      if (typeof nombre !== 'string' || nombre.trim() === '' || !Number.isFinite(estado)) return [];
      return { nombre, prendido: (Number(estado) & PRENDIDO) !== 0 };
    });
  } catch {
    return null;
  }
}

/** El que parece en pausa, si alguno, y lo que se recuerda para la siguiente mirada. */
export function pausaAntivirus(
  estados: readonly EstadoAntivirus[],
  vistos: Vistos,
  ahora: number,
  enPausa: string | null,
): { vistos: Vistos; enPausa: string | null } {
  // El Centro de seguridad deja renglones viejos del mismo: con uno prendido, está prendido.
  const suyos = new Map<string, boolean>();
  for (const { nombre, prendido } of estados)
    if (!esDeWindows(nombre)) suyos.set(nombre, prendido || suyos.get(nombre) === true);
  const hayPrendido = [...suyos.values()].includes(true);
  const hacePoco = (nombre: string) =>
    Object.hasOwn(vistos, nombre) && ahora - Date.parse(vistos[nombre]!) < PAUSA_HORAS * HORA;
  // Al que ya se sabe en pausa no lo quita el tiempo: sigue apagado.
  const sigue = enPausa !== null && suyos.has(enPausa);
  const candidato = sigue ? enPausa : [...suyos.keys()].find(hacePoco);
  const cuando = new Date(ahora).toISOString();
  return {
    enPausa: hayPrendido ? null : (candidato ?? null),
    vistos: Object.fromEntries(
      [...suyos].flatMap(([nombre, prendido]) => {
        const visto = prendido ? cuando : Object.hasOwn(vistos, nombre) && vistos[nombre];
        return visto ? [[nombre, visto]] : [];
      }),
    ),
  };
}

export interface Confirmacion {
  pausa: string | null;
  sospecha: Sospecha | null;
  /** En cuántos milisegundos hay que volver a mirar. */
  otraVez: number | null;
}

export function confirmarPausa(
  visto: string | null,
  pausa: string | null,
  sospecha: Sospecha | null,
  ahora: number,
): Confirmacion {
  if (visto === null || visto === pausa) return { pausa: visto, sospecha: null, otraVez: null };
  const suya = sospecha?.nombre === visto ? sospecha : { nombre: visto, desde: ahora };
  const falta = PAUSA_CONFIRMA - (ahora - suya.desde);
  if (falta <= 0) return { pausa: visto, sospecha: null, otraVez: null };
  return { pausa: null, sospecha: suya, otraVez: falta };
}

export const AVISO_PAUSA = (nombre: string) => ({
  titulo: 'Tu antivirus sigue en pausa',
  texto: `Vuelve a prender ${nombre}: mientras siga en pausa, no cuida tu compu.`,
});

export interface AvisoCarpeta {
  titulo: string;
  texto: string;
}

/** Donde se escoge la carpeta del cliente: el antivirus puede no dejar que llegue. */
export const avisoCarpetaCliente = (revisa: string | null): AvisoCarpeta | null =>
  revisa === null
    ? null
    : {
        titulo: `${revisa} revisa las conexiones cifradas:`,
        texto:
          'puede frenar a OneDrive al entrar a la carpeta de tu cliente, y a Claude. Si “Sincronizar” no avanza, páusalo unos minutos (desde su ícono, junto al reloj) y vuelve a prenderlo.',
      };
