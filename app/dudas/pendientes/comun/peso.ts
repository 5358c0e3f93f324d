// Qué pendientes van primero: los que detienen trabajo, luego los que pesan. Los demás, por rubro.
import type { Rubro } from '../../../cimientos/panel/comun/avance.ts';
import { plano } from '../../../cimientos/texto/comun/orden.ts';
import type { Pendiente, Vence } from './panel.ts';

const ANTES = /\bantes de (?:que )?(?:se )?(?:corran?|correr(?:l[oa]s?)?|lanzar(?:los?)?)\b/;
const DETIENE =
  /(?<!\bno )\bdetienen? (?:(?:a |al |el |la |(?:a )?l[oa]s ))?(?:trabajo|papel(?:es)?|corridas?|rubros?)\b/;

/** Hay pendientes que lo dicen sólo con sus palabras. */
export function diceQueDetiene(...textos: readonly string[]): boolean {
  const dicho = plano(textos.join(' '));
  return ANTES.test(dicho) || DETIENE.test(dicho);
}

export const pasaLaMaterialidad = (materialidad: string | undefined): boolean =>
  materialidad === 'global' || materialidad === 'ejecucion';

/** Con menos que esto no se esconde nada: abrirlo costaría más que leerlo. */
const MUCHOS = 8;
const RESTO = 4;

export interface GrupoDeRubro {
  clave: string;
  nombre: string;
  /** Los suyos que ya salen arriba. */
  arriba: Pendiente[];
  lista: Pendiente[];
}

export interface PorPeso {
  primero: Pendiente[];
  porRubro: GrupoDeRubro[];
}

export function porPeso(abiertas: readonly Pendiente[], rubros: readonly Rubro[]): PorPeso {
  const pesa = (p: Pendiente) => pasaLaMaterialidad(p.materialidad) || p.prioritario;
  const primero = [
    ...abiertas.filter(p => p.detiene),
    ...abiertas.filter(p => !p.detiene && pesa(p)),
  ];
  const resto = abiertas.filter(p => !p.detiene && !pesa(p));
  if (abiertas.length < MUCHOS || resto.length < RESTO)
    return { primero: [...primero, ...resto], porRubro: [] };

  const lugares = new Map(rubros.map(({ clave }, i) => [String(clave), i]));
  const nombres = new Map(rubros.map(({ clave, nombre }) => [String(clave), nombre]));
  const grupos = new Map<string, GrupoDeRubro & { lugar: number }>();
  const grupoDe = ({ rubro, delPrograma }: Pendiente) => {
    const clave = rubro || (delPrograma ? 'programa' : 'sin-rubro');
    const suyo = grupos.get(clave);
    if (suyo) return suyo;
    const [nombre, lugar] = rubro
      ? [nombres.get(rubro) ?? rubro, lugares.get(rubro) ?? (Number(rubro) || 100_000)]
      : delPrograma
        ? ['Del programa de trabajo', Number.MAX_SAFE_INTEGER - 1]
        : ['Sin rubro', Number.MAX_SAFE_INTEGER];
    const nuevo = { clave, nombre, lugar, arriba: [], lista: [] };
    grupos.set(clave, nuevo);
    return nuevo;
  };
  for (const p of primero) grupoDe(p).arriba.push(p);
  for (const p of resto) grupoDe(p).lista.push(p);
  // Con todos en el mismo, abrirlo es lo único que se puede hacer.
  if (primero.length === 0 && grupos.size === 1) return { primero: resto, porRubro: [] };
  const porRubro = [...grupos.values()]
    .sort((a, b) => a.lugar - b.lugar)
    .map(({ lugar: _, ...grupo }) => grupo);
  return { primero, porRubro };
}

/** Lo que casi todos dicen se dice una sola vez, arriba. */
export interface Repetido {
  vence: (Vence & { n: number }) | null;
  /** Cuántos no dicen cuánto. */
  sinCuanto: number | null;
}

export const SIN_CUANTO = 'Falta saber cuánto';
export const claveVence = (vence: Vence | null): string =>
  vence ? `${vence.fecha ?? ''}|${vence.por}` : '';

export function repetidos(abiertas: readonly Pendiente[]): Repetido {
  const casiTodos = (n: number) => n >= 4 && n >= abiertas.length * 0.75;
  const veces = new Map<string, { vence: Vence; n: number }>();
  for (const { vence } of abiertas) {
    if (!vence) continue;
    const suyo = veces.get(claveVence(vence)) ?? { vence, n: 0 };
    suyo.n++;
    veces.set(claveVence(vence), suyo);
  }
  const comun = [...veces.values()].find(({ n }) => casiTodos(n));
  const sin = abiertas.filter(({ cuanto }) => cuanto === SIN_CUANTO).length;
  return {
    vence: comun ? { ...comun.vence, n: comun.n } : null,
    sinCuanto: casiTodos(sin) ? sin : null,
  };
}
