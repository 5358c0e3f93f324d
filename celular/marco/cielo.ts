// El mismo cielo de la aplicación, en un solo fondo: un celular lo pinta una vez y no lo vuelve a tocar.
import {
  AJUSTES_DE_FABRICA,
  type AjustesCielo,
  CIELOS,
  CLIMAS,
  type Clima,
  degradado,
  esOscuro,
  FASES,
  type Fase,
  faseDeLaHora,
} from '../../app/cimientos/marco/comun/cielo.ts';
import { TEXTOS, type Texto } from '../../app/cimientos/marco/comun/letra.ts';
import {
  estrellas,
  gotas,
  nubes,
  sol,
  TINTE_NUBES,
} from '../../app/cimientos/marco/comun/piezas_cielo.ts';
import {
  dibujoDeEstrellas,
  dibujoDeLluvia,
} from '../../app/cimientos/marco/renderer/dibujos_cielo.ts';
import { almacen } from '../../app/cimientos/piezas/renderer/almacen.ts';

const LLAVE = 'varemo-celular-apariencia';
const raiz = document.documentElement;
/** La que dice la dirección, en las fotos; ahí mismo la cambian. */
const horaFija = () => Number.parseInt(new URLSearchParams(location.search).get('hora') ?? '', 10);

export interface Apariencia extends AjustesCielo {
  letra: Texto;
}

/**
 * Saved values are spread over the factory ones, so a missing key keeps its default: a stored
 * {"letra":"grande"} changes only the letter size. Nothing stored, a failed read or broken JSON
 * gives the defaults.
 */
function leer(): Apariencia {
  const deFabrica: Apariencia = { ...AJUSTES_DE_FABRICA, letra: 'normal' };
  try {
    return { ...deFabrica, ...JSON.parse(almacen.getItem(LLAVE) ?? '{}') };
  } catch {
    return deFabrica;
  }
}

/**
 * Read once, at load. LLAVE has to be declared above: otherwise the catch in leer would hide the
 * error and every load would start with the defaults.
 */
let escogida = leer();
/**
 * Hands out a copy, so changes go through guardarApariencia, which also stores and repaints.
 */
export const apariencia = (): Apariencia => ({ ...escogida });

/**
 * A choice not found in FASES falls through to the hour. The NaN check, rather than a plain ||,
 * lets hora=0 count as midnight.
 */
const faseDeAhora = (): Fase =>
  FASES.find(una => una === escogida.fase) ??
  faseDeLaHora(Number.isNaN(horaFija()) ? new Date().getHours() : horaFija());

/** Las nubes van en un celular a la mitad de lo que miden en una compu. */
const CHICA = 0.5;

function lasNubes(fase: Fase, clima: Clima): string[] {
  const tinte = TINTE_NUBES[clima][fase];
  return nubes(fase, clima).map(({ izquierda, arriba, ancho, alto }) => {
    const [x, y] = [izquierda + 18, arriba + 6];
    // CSS wants radii, hence the halving after CHICA: an ancho of 200 gives 200 × 0.5 / 2 = 50px.
    return `radial-gradient(${Math.round((ancho * CHICA) / 2)}px ${Math.round((alto * CHICA) / 2)}px at ${x.toFixed(1)}% ${y.toFixed(1)}%, ${tinte}, transparent)`;
  });
}

function elSol(fase: Fase, clima: Clima): string[] {
  const suyo = sol(fase, clima);
  // An empty list spreads to nothing in pintarCielo, leaving no stray comma in the background.
  if (!suyo) return [];
  // Asoma por una esquina: de frente deslumbraría a lo que se lee.
  const lugar = fase === 'dia' ? '88% 3%' : '80% 62%';
  return [`radial-gradient(${Math.round(suyo.radio * 0.55)}px at ${lugar}, ${suyo.brillo})`];
}

export function pintarCielo(): void {
  const [fase, clima] = [faseDeAhora(), CLIMAS.find(c => c === escogida.clima) ?? 'despejado'];
  const oscuro = esOscuro(fase, clima);
  const [ancho, alto] = [innerWidth || 390, innerHeight || 844];
  const [deNoche, deLluvia] = [estrellas(fase, clima), gotas(clima)];
  // CSS paints the first background on top: rain covers clouds, clouds cover the sun, and the full
  // gradient must stay last or it would hide the rest.
  const fondos = [
    ...(deLluvia.length > 0 ? [`${dibujoDeLluvia(deLluvia, ancho, alto)} center / cover`] : []),
    ...lasNubes(fase, clima),
    ...elSol(fase, clima),
    ...(deNoche.length > 0 ? [`${dibujoDeEstrellas(deNoche, ancho, alto)} center / cover`] : []),
    degradado(CIELOS[clima][fase]),
  ];
  // dataset.fase holds the resolved phase, which seguirLaHora compares to decide whether to
  // repaint.
  Object.assign(raiz.dataset, { fase, clima, tema: oscuro ? 'noche' : 'dia' });
  raiz.dataset.letra = escogida.letra;
  raiz.classList.toggle('dark', oscuro);
  raiz.style.setProperty('--cielo', fondos.join(', '));
  raiz.style.setProperty('--horizonte', CIELOS[clima][fase][3]);
  const orilla = document.querySelector('meta[name="theme-color"]');
  orilla?.setAttribute('content', CIELOS[clima][fase][0]);
}

export function guardarApariencia(cambios: Partial<Apariencia>): void {
  // Must come before pintarCielo, which reads escogida. Fields absent from cambios keep their
  // value.
  escogida = { ...escogida, ...cambios };
  almacen.setItem(LLAVE, JSON.stringify(escogida));
  pintarCielo();
}

export const NOMBRES = {
  fase: {
    auto: 'Automático',
    amanecer: 'Amanecer',
    dia: 'Día',
    atardecer: 'Atardecer',
    noche: 'Noche',
  },
  clima: { despejado: 'Despejado', nublado: 'Nublado', lluvia: 'Lluvia' },
  letra: {
    normal: TEXTOS.normal.texto,
    grande: TEXTOS.grande.texto,
    mas: TEXTOS.mas.texto,
  },
} as const satisfies { [K in keyof Apariencia]: Record<Apariencia[K], string> };

export function comoSeVe(): string {
  const { fase, clima } = escogida;
  const hora = fase === 'auto' ? 'Según la hora' : NOMBRES.fase[fase];
  return `${hora} · ${NOMBRES.clima[clima].toLowerCase()}`;
}

/** En automático cambia con la hora, aunque la página se quede abierta. */
export function seguirLaHora(): void {
  const alDia = () => {
    // Skips hidden pages and unchanged phases; visibilitychange catches up on whatever the timer
    // skipped while hidden.
    if (!document.hidden && faseDeAhora() !== raiz.dataset.fase) pintarCielo();
  };
  setInterval(alDia, 60_000);
  document.addEventListener('visibilitychange', alDia);
}
