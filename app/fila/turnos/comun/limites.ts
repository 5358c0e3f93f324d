// Lo último que se supo del límite de uso de Claude: cuándo ya no sirve y cómo lo toma cada quien.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { LimitsRecord, LimitsView, Sample, UsageWindow, VentanaVista } from './registros.ts';
import { fechaRenueva, renuevaEnEspanol } from './renovacion.ts';

const MINUTO = 60_000;
const HORA = 60 * MINUTO;

/** Un dato con menos edad que esta se enseña sin decirla. */
export const FRESCO = HORA;

const numero = (valor: unknown): number | null => (typeof valor === 'number' ? valor : null);

/** El registro guardado en un archivo, o null si no lo es. */
export function registroDe(valor: unknown): LimitsRecord | null {
  if (!esRegistro(valor) || typeof valor.cuando !== 'number') return null;
  const { cuando, historial } = valor;
  const ventana = (dato: unknown): UsageWindow | null => {
    if (!esRegistro(dato) || typeof dato.pct !== 'number') return null;
    const renueva = typeof dato.renueva === 'string' ? dato.renueva : null;
    return { pct: dato.pct, renueva, hasta: numero(dato.hasta) ?? fechaRenueva(renueva, cuando) };
  };
  const muestras = (Array.isArray(historial) ? historial : []).flatMap((una): Sample[] =>
    typeof una?.t === 'number' && typeof una.pct === 'number'
      ? [{ t: una.t, pct: una.pct, hasta: numero(una.hasta) }]
      : [],
  );
  const semana = ventana(valor.semana);
  return semana && { semana, cinco: ventana(valor.cinco), cuando, historial: muestras };
}

const seRenovo = ({ hasta }: UsageWindow, ahora: number) => hasta !== null && hasta <= ahora;

/** Hay que volver a preguntar: no hay dato, ya tiene esa edad o es de una ventana que se renovó. */
export function limitesViejos(limites: LimitsRecord | null, ahora: number, edad: number): boolean {
  if (!limites || ahora - limites.cuando >= edad) return true;
  const { semana, cinco, cuando, historial } = limites;
  // Un evento puede decir sólo la semana.
  const deCinco = historial.at(-1)?.t ?? cuando;
  // De antes de corregirse el reloj: no se sabe qué edad tiene.
  if (cuando > ahora || (cinco && deCinco > ahora)) return true;
  if (seRenovo(semana, ahora)) return true;
  if (cinco && !seRenovo(cinco, ahora) && ahora - deCinco >= edad) return true;
  // Sin nadie trabajando no empieza otra de cinco horas: la que ya había acabado al leer no se pregunta otra vez.
  return cinco !== null && seRenovo(cinco, ahora) && !seRenovo(cinco, cuando);
}

export function haceTexto(ms: number): string {
  const minutos = Math.max(1, Math.round(ms / MINUTO));
  if (minutos < 60) return `hace ${minutos} min`;
  const horas = Math.round(ms / HORA);
  if (horas <= 1) return 'hace una hora';
  return horas < 48 ? `hace ${horas} horas` : `hace ${Math.round(ms / (24 * HORA))} días`;
}

/** Lo que se enseña: nunca el porcentaje de una ventana que ya se renovó. */
export function limitesParaVer(limites: LimitsRecord | null, ahora: number): LimitsView | null {
  if (!limites) return null;
  const vista = (ventana: UsageWindow | null): VentanaVista | null =>
    ventana && !seRenovo(ventana, ahora)
      ? { pct: ventana.pct, renueva: renuevaEnEspanol(ventana.renueva) }
      : null;
  const semana = vista(limites.semana);
  const cinco = vista(limites.cinco);
  const sinDato = !semana && !cinco;
  const edad = ahora - limites.cuando;
  return {
    cuando: limites.cuando,
    semana,
    cinco,
    sinCinco: !limites.cinco,
    sinDato,
    hace: !sinDato && edad >= FRESCO ? haceTexto(edad) : null,
    ritmo: null,
  };
}

/** Con sus momentos en segundos, como los leen los programas del plugin. */
export function paraLaFila(limites: LimitsRecord, ahora: number) {
  const enSegundos = ({ pct, hasta }: UsageWindow) => ({
    pct,
    renueva: hasta === null ? null : hasta / 1000,
  });
  return {
    semana: enSegundos(limites.semana),
    ...(limites.cinco ? { cinco: enSegundos(limites.cinco) } : { sinCinco: true }),
    t: ahora / 1000,
  };
}
