// Las corridas de una auditoría: una carpeta por cada vez que se hizo, o se pidió, un papel.
import { uptime } from 'node:os';
import { join } from 'node:path';
import type { Puerta } from '../../carpetas/principal/puerta.ts';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import type { Corrida } from '../comun/avance.ts';
import { compartida, type Fuente } from './fuentes.ts';

const CARPETA = join('_control', 'corridas');
/** Las que todavía pueden cambiar solas. Las demás se vuelven a mirar de vez en cuando. */
const VIVAS = new Set(['preparando', 'corriendo', 'en_fila']);
const TODAS_CADA = 30_000;
/** Las que acabaron hace más de un día ya casi no cambian: en cinco años son miles. */
const VIEJA = 24 * 3_600_000;
const VIEJAS_CADA = 600_000;
const JUNTAS = 512;
/** La hora de la compu se pudo ajustar desde que se encendió. */
const MARGEN = 60_000;

interface Leida {
  cambio: number;
  corrida: Corrida | null;
}

async function leer(puerta: Puerta, ruta: string, antes: Leida | undefined): Promise<Leida> {
  const datos = await puerta.datos(ruta);
  if (!datos) return { cambio: 0, corrida: null };
  if (antes?.cambio === datos.cambio) return antes;
  const dicho = await puerta.leerJson(ruta);
  // A medio escribir: se lee en la siguiente vuelta.
  if (!esRegistro(dicho) || typeof dicho.id !== 'string')
    return antes ?? { cambio: 0, corrida: null };
  return { cambio: datos.cambio, corrida: dicho as unknown as Corrida };
}

/** Todavía corre, o espera su turno. */
export const sigue = ({ estado }: Pick<Corrida, 'estado'>): boolean => VIVAS.has(estado);

/** Todas, la más nueva primero. `vive` dice si el proceso de una sigue. */
export function crearCorridas(vive: (pid: number) => boolean): Fuente<Corrida[]> {
  let trabajo = '';
  let leidas = new Map<string, Leida>();
  let carpeta = 0;
  let completa = 0;
  let viejas = 0;
  let ultimas: Corrida[] = [];

  return compartida(async vuelta => {
    const { puerta } = vuelta;
    const casa = join(vuelta.trabajo, CARPETA);
    if (trabajo !== vuelta.trabajo) {
      trabajo = vuelta.trabajo;
      leidas = new Map();
      ultimas = [];
      carpeta = completa = viejas = 0;
    }
    const cambio = (await puerta.datos(casa))?.cambio ?? 0;
    const todas = cambio !== carpeta || Date.now() - completa > TODAS_CADA;
    const nombres = todas
      ? cambio === 0
        ? []
        : (await puerta.listar(casa)).filter(una => una.carpeta).map(una => una.nombre)
      : [...leidas].filter(([, { corrida }]) => !corrida || sigue(corrida)).map(([id]) => id);

    const conViejas = todas && Date.now() - viejas > VIEJAS_CADA;
    const yaNoCambia = (suya: Leida | undefined): suya is Leida =>
      !conViejas &&
      suya?.corrida != null &&
      !sigue(suya.corrida) &&
      Date.now() - suya.cambio > VIEJA;
    const nuevas = todas ? new Map<string, Leida>() : new Map(leidas);
    for (let i = 0; i < nombres.length; i += JUNTAS)
      await Promise.all(
        nombres.slice(i, i + JUNTAS).map(async id => {
          const antes = leidas.get(id);
          const suya = yaNoCambia(antes)
            ? antes
            : await leer(puerta, join(casa, id, 'estado.json'), antes);
          nuevas.set(id, suya);
        }),
      );
    if (todas) [carpeta, completa] = [cambio, Date.now()];
    if (conViejas) viejas = Date.now();
    leidas = nuevas;

    const encendida = Date.now() - uptime() * 1000 - MARGEN;
    const ahora = [...nuevas.values()].flatMap(({ corrida, cambio: escrita }) => {
      if (!corrida) return [];
      const { estado, pid } = corrida;
      // Después de apagarse la compu, otro proceso puede tener su número.
      const cortada = estado === 'corriendo' && pid && (escrita < encendida || !vive(pid));
      return cortada ? [conEstado(corrida, 'interrumpida')] : [corrida];
    });
    ahora.sort((a, b) => String(b.inicio ?? '').localeCompare(String(a.inicio ?? '')));
    const igual = ahora.length === ultimas.length && ahora.every((una, i) => una === ultimas[i]);
    if (!igual) ultimas = ahora;
    return ultimas;
  });
}

const conOtroEstado = new WeakMap<Corrida, Corrida>();

/** La misma corrida con el estado que de verdad tiene; siempre el mismo objeto, para no parecer un cambio. */
function conEstado(corrida: Corrida, estado: string): Corrida {
  const otra = conOtroEstado.get(corrida) ?? { ...corrida, estado };
  conOtroEstado.set(corrida, otra);
  return otra;
}

/** Las que el panel enseña: las más nuevas y todas las que siguen o esperan, por viejas que sean. */
export const paraElPanel = (corridas: readonly Corrida[]): Corrida[] =>
  corridas.filter((una, i) => i < 12 || sigue(una));
