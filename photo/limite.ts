// Lo que la cuenta lleva de su límite de Claude, para las escenas: uno vigente cuando sea que se corran, y
// uno guardado hace tiempo.
import { limitesParaVer, registroDe } from '../app/fila/turnos/comun/limites.ts';
import type { LimitsView } from '../app/fila/turnos/comun/registros.ts';
import { textoRenueva } from '../app/fila/turnos/comun/renovacion.ts';

/** Sus ventanas se renuevan siempre después de `ahora`; sin la de 5 horas, la cuenta no la trae. */
export function limiteDeEjemplo(
  deSemana = 11,
  deCinco: number | null = 42,
  ahora = new Date(),
): LimitsView {
  const semana = new Date(ahora);
  semana.setDate(semana.getDate() + 4);
  semana.setHours(18, 0, 0, 0);
  const cinco = new Date(ahora.getTime() + 3 * 3_600_000);
  cinco.setMinutes(0, 0, 0);
  const ventana = (pct: number, hasta: Date) => ({
    pct,
    renueva: textoRenueva(hasta),
    hasta: hasta.getTime(),
  });
  const cuando = ahora.getTime();
  const guardado = {
    cuando,
    semana: ventana(deSemana, semana),
    cinco: deCinco === null ? null : ventana(deCinco, cinco),
  };
  return limitesParaVer(registroDe(guardado), cuando)!;
}

/** El que se guardó un día, visto otro. */
export const limiteGuardado = (
  guardado: Date,
  visto: Date,
  semana: readonly [pct: number, renueva: string],
  cinco: readonly [pct: number, renueva: string],
): LimitsView =>
  limitesParaVer(
    registroDe({
      cuando: guardado.getTime(),
      semana: { pct: semana[0], renueva: semana[1] },
      cinco: { pct: cinco[0], renueva: cinco[1] },
    }),
    visto.getTime(),
  )!;
