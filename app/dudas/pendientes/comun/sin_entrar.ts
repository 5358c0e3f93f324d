// Lo que una persona ya contestó de un papel y todavía no entra en él: lo aplica la rutina, o el asistente si
// se lo piden.
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import type { Pendiente } from './panel.ts';

type Suyo = Pick<Papel, 'nombre' | 'rubro'>;
export type DeUnPapel = Pick<Pendiente, 'papel' | 'papeles' | 'rubro'>;
export type PideCambio = DeUnPapel & Pick<Pendiente, 'pideCambio'>;

export const esDelPapel = ({ papel, papeles, rubro }: DeUnPapel, suyo: Suyo): boolean =>
  (plano(papel) === plano(suyo.nombre) && (!rubro || plano(rubro) === plano(String(suyo.rubro)))) ||
  papeles.some(otro => plano(otro) === plano(suyo.nombre));

/** Se le pidió de lejos un cambio que todavía no lleva, y nadie lo ha firmado después. */
export const sePidioCambio = (
  papel: Suyo & Pick<Papel, 'primera_firma'>,
  abiertas: readonly PideCambio[] = [],
): boolean =>
  abiertas.some(
    p =>
      p.pideCambio &&
      (!papel.primera_firma || p.pideCambio === papel.primera_firma.fecha) &&
      esDelPapel(p, papel),
  );

/** Lo que espera al socio o al cliente no entra hasta que se decida. */
export const respuestasSinEntrar = (papel: Suyo, abiertas: readonly Pendiente[]): string[] =>
  abiertas
    .filter(
      p =>
        p.contestada &&
        !p.espera &&
        (esDelPapel(p, papel) || p.corrige.some(otro => plano(otro) === plano(papel.nombre))),
    )
    .map(({ id }) => id);

/** Si todas las contestó esa persona: lo demás lo contestó alguien más, o se cerró con su prueba. */
export const todasDe = (
  quien: string,
  ids: readonly string[],
  abiertas: readonly Pendiente[] = [],
): boolean => {
  const suyas = abiertas.filter(p => quien && plano(p.contestada?.quien) === plano(quien));
  return ids.every(id => suyas.some(p => p.id === id));
};

export const rotuloAplicar = (tuyas: boolean): string =>
  tuyas ? 'Aplicar mis respuestas' : 'Aplicar las respuestas';
