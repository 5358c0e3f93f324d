// Un equipo inventado de tres personas, cada una con su compu: lo ven las fotos.
import { ENCARGADA, TITULAR } from '../../entre_compus/comun/ejemplo.ts';
import type { QueueAnswer, SplitSuggestion, TeamBoardAnswer } from './registros.ts';
import { siglasDe } from './siglas.ts';

/**
 * Two of the computers below carry this version and the third has 0.5.0, so the board includes one
 * that lags behind.
 */
export const VERSION_EJEMPLO = '0.6.0';
/**
 * The third computer's name is written out by hand below, so a new name here does not reach it.
 */
const SOCIO = 'Julián Ortega';
/**
 * The reason built on this adds that 59 % of the week is left: 100 less the 41 in the titular's
 * `semana`. Change both together.
 */
const DE_BANCOS = 'va con lo demás de Efectivo en caja y bancos';

/**
 * All times come from `ahora`, not from the clock, so the caller fixes them. The three answers
 * describe one situation and must agree: “Revisión de bancos” starts 12 minutes back both in
 * `apartados` and in `corriendo`, and `en_fila: 2` on the titular's computer matches the two
 * entries in `esperan`.
 */
export function ejemplo(
  ahora: number,
  /** A quiénes no se les sabe lo de sus 5 horas. */
  sinCinco: readonly string[] = [],
): { tablero: TeamBoardAnswer; sugerido: SplitSuggestion; fila: QueueAnswer } {
  // Takes minutes and returns an ISO date, not a phrase like the `hace` used by the painters.
  // `hace(50 * 60)` is 50 hours before `ahora`.
  const hace = (minutos: number) => new Date(ahora - minutos * 60_000).toISOString();
  // These ids tie people to their computers, set-aside papers and suggestions, and are also what
  // `sinCinco` expects. The suggestion spreads each person into a new object to add `siglas`,
  // leaving the board's list without them.
  const personas = [
    { id: 'titular', nombre: TITULAR },
    { id: 'p1', nombre: ENCARGADA },
    { id: 'p2', nombre: SOCIO },
  ];
  // Unknown is null, not 0, which would read as nothing used: with `['p1']`, `cinco('p1', 9)`
  // gives null while `cinco('p2', 4)` still gives 4.
  const cinco = (id: string, puntos: number) => (sinCinco.includes(id) ? null : puntos);
  // Marks who the programme names for “Cobros posteriores al cierre”. That person's week is at 93,
  // past the 90 that counts as having no limit left, so the paper is suggested for `p1` with that
  // reason.
  const dos = siglasDe(SOCIO);
  // The set-aside paper with a null `papel` and no `empresa` stands for an audit this person
  // cannot see. In the queue, `tope` is 2 with only one running, so the waiting papers need their
  // own `razon`: memory for one, another paper's end for the other.
  return {
    tablero: {
      activo: true,
      yo: { persona_id: 'titular' },
      personas,
      compus: [
        {
          compu_nombre: 'Mac de Laura',
          persona_id: 'titular',
          mia: true,
          en_linea: true,
          en_uso: true,
          noche: false,
          semana: 41,
          cinco: cinco('titular', 18),
          en_fila: 2,
          ultimo: hace(1),
          version: VERSION_EJEMPLO,
          claude_code: '2.1.300',
          respaldo: { estado: 'al_dia', ultimo: hace(300) },
        },
        {
          compu_nombre: 'Compu de Ana',
          persona_id: 'p1',
          en_linea: true,
          noche: true,
          semana: 22,
          cinco: cinco('p1', 9),
          en_fila: 0,
          ultimo: hace(2),
          version: VERSION_EJEMPLO,
          claude_code: '2.1.305',
          respaldo: { estado: 'atrasado', ultimo: hace(50 * 60) },
        },
        {
          compu_nombre: 'Laptop de Julián',
          persona_id: 'p2',
          en_linea: false,
          semana: 93,
          cinco: cinco('p2', 4),
          en_fila: 0,
          ultimo: hace(60 * 20),
          version: '0.5.0',
          claude_code: '2.1.280',
          respaldo: { estado: 'falta', ultimo: null },
        },
      ],
      apartados: [
        {
          compu_nombre: 'Mac de Laura',
          persona_id: 'titular',
          estado: 'elaborando',
          desde: hace(12),
          papel: 'Revisión de bancos',
          empresa: 'Empresa Prueba',
        },
        {
          compu_nombre: 'Compu de Ana',
          persona_id: 'p1',
          estado: 'elaborando',
          desde: hace(25),
          papel: 'Antigüedad de saldos',
          empresa: 'Empresa Prueba',
        },
        {
          compu_nombre: 'Compu de Ana',
          persona_id: 'p1',
          estado: 'elaborando',
          desde: hace(8),
          papel: null,
        },
      ],
    },
    sugerido: {
      puede: true,
      aprueban: [TITULAR],
      personas: personas.map(una => ({ ...una, siglas: siglasDe(una.nombre) })),
      papeles: [
        {
          rubro: '1500',
          papel: 'Estimación de cobro dudoso',
          persona_id: 'p1',
          origen: 'programa',
          programa: siglasDe(ENCARGADA),
          relacion: '1500',
        },
        {
          rubro: '500',
          papel: 'Confirmaciones de bancos',
          persona_id: 'titular',
          origen: 'sugerido',
          motivo: `${DE_BANCOS}; le queda 59 % de su semana`,
          relacion: '500',
        },
        {
          rubro: '1500',
          papel: 'Cobros posteriores al cierre',
          persona_id: 'p1',
          origen: 'sugerido',
          motivo: 'se quedó sin límite',
          programa: dos,
          relacion: '1500',
        },
        {
          rubro: '500',
          papel: 'Conciliación de la cuenta en dólares',
          persona_id: 'titular',
          origen: 'sugerido',
          motivo: 'se quedó sin límite',
          relacion: '500',
        },
      ],
    },
    fila: {
      tope: 2,
      frena: null,
      corriendo: [
        { papel: 'Revisión de bancos', trabajo: '/auditorias/Empresa Prueba', inicio: hace(12) },
      ],
      esperan: [
        {
          papel: 'Arqueo de caja',
          trabajo: '/auditorias/Empresa Prueba',
          razon: 'esperando memoria libre: hay mucho abierto en esta compu',
        },
        {
          papel: 'Integración de proveedores',
          trabajo: '/auditorias/Comercial Muestra',
          razon: 'arranca al terminar otro papel',
        },
      ],
    },
  };
}
