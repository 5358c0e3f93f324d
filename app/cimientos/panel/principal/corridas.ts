// Las corridas de una auditoría: una carpeta por cada vez que se hizo, o se pidió, un papel.
import { uptime } from 'node:os';
import { join } from 'node:path';
import type { Entrada, Puerta } from '../../carpetas/principal/puerta.ts';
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
/** Listarlas mira miles de fechas: mientras su carpeta no cambie, adentro están las mismas. */
const LISTA_CADA = 300_000;
/** Dos que empiezan juntas pueden dejarle la misma hora. */
const ASIENTA = 60_000;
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
  const dicho = await puerta.leerJsonJuntos(ruta);
  // A medio escribir: se lee en la siguiente vuelta.
  if (!esRegistro(dicho) || typeof dicho.id !== 'string')
    return antes ?? { cambio: 0, corrida: null };
  return { cambio: datos.cambio, corrida: dicho as unknown as Corrida };
}

/** Acabó hace más de un día. */
const yaNoCambia = ({ cambio, corrida }: Leida): boolean =>
  corrida !== null && !sigue(corrida) && Date.now() - cambio > VIEJA;

/** Todavía corre, o espera su turno. */
export const sigue = ({ estado }: Pick<Corrida, 'estado'>): boolean => VIVAS.has(estado);

const NINGUNA: readonly Entrada[] = [];

/** Todas, la más nueva primero. `vive` dice si el proceso de una sigue. */
export function crearCorridas(vive: (pid: number) => boolean): Fuente<Corrida[]> {
  let trabajo = '';
  let lista = NINGUNA;
  let leidas = new Map<string, Leida>();
  /** Las que todavía pueden cambiar solas, y las que alguien pudo cambiar hace poco. */
  let vivas: string[] = [];
  let recientes: string[] = [];
  let carpeta = 0;
  /** Cuándo cambió su carpeta, por el reloj de aquí, y cuándo se listó. */
  let cambiada = 0;
  let listada = 0;
  let completa = 0;
  let viejas = 0;
  let ultimas: Corrida[] = [];

  return compartida(async vuelta => {
    const { puerta } = vuelta;
    const casa = join(vuelta.trabajo, CARPETA);
    if (trabajo !== vuelta.trabajo) {
      trabajo = vuelta.trabajo;
      lista = NINGUNA;
      leidas = new Map();
      vivas = [];
      recientes = [];
      ultimas = [];
      carpeta = cambiada = listada = completa = viejas = 0;
    }
    const cambio = (await puerta.datos(casa))?.cambio ?? 0;
    const t = Date.now();
    if (cambio !== carpeta) cambiada = t;
    const toca = cambio !== carpeta || t - completa > TODAS_CADA;
    const seLista = toca && (t - cambiada < ASIENTA || t - listada > LISTA_CADA);
    const hay = !seLista ? lista : cambio === 0 ? NINGUNA : await puerta.listar(casa);
    if (seLista) listada = t;
    const todas = hay !== lista || (toca && Date.now() - viejas > VIEJAS_CADA);
    const nombres = todas
      ? hay.filter(una => una.carpeta).map(una => una.nombre)
      : toca
        ? recientes
        : vivas;

    const nuevas = todas ? new Map<string, Leida>() : leidas;
    const conViejas = Date.now() - viejas > VIEJAS_CADA;
    let igual = !todas;
    for (let i = 0; i < nombres.length; i += JUNTAS)
      await Promise.all(
        nombres.slice(i, i + JUNTAS).map(async id => {
          const antes = leidas.get(id);
          const suya =
            antes && !conViejas && yaNoCambia(antes)
              ? antes
              : await leer(puerta, join(casa, id, 'estado.json'), antes);
          igual &&= suya === antes;
          nuevas.set(id, suya);
        }),
      );
    if (toca) [carpeta, completa, lista] = [cambio, Date.now(), hay];
    if (todas && conViejas) viejas = Date.now();
    if (igual && vivas.length === 0) return ultimas;
    leidas = nuevas;
    const cuales = (son: (una: Leida) => boolean) =>
      [...leidas].filter(([, una]) => son(una)).map(([id]) => id);
    vivas = cuales(({ corrida }) => !corrida || sigue(corrida));
    recientes = cuales(una => !yaNoCambia(una));

    const encendida = Date.now() - uptime() * 1000 - MARGEN;
    const ahora = [...leidas.values()].flatMap(({ corrida, cambio: escrita }) => {
      if (!corrida) return [];
      const { estado, pid } = corrida;
      // Después de apagarse la compu, otro proceso puede tener su número.
      const cortada = estado === 'corriendo' && pid && (escrita < encendida || !vive(pid));
      return cortada ? [conEstado(corrida, 'interrumpida')] : [corrida];
    });
    ahora.sort((a, b) => String(b.inicio ?? '').localeCompare(String(a.inicio ?? '')));
    if (ahora.length !== ultimas.length || ahora.some((una, i) => una !== ultimas[i]))
      ultimas = ahora;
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
