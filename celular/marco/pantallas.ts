// Qué pantalla se ve, y cómo se regresa. Sólo hay una a la vista; las demás siguen en la página, escondidas.
import { $ } from '../../app/cimientos/piezas/renderer/nodo.ts';

interface Pantalla {
  titulo: string;
  /** Lo que dice «atrás» al salir de ella hacia ésta. */
  corto: string;
}

const PANTALLAS = {
  inicio: { titulo: 'Varemo', corto: 'Inicio' },
  escanear: { titulo: 'Emparejar', corto: 'Código' },
  bloqueo: { titulo: 'Varemo', corto: 'Inicio' },
  todas: { titulo: 'Tus auditorías', corto: 'Todas' },
  auditoria: { titulo: 'Auditoría', corto: 'Auditoría' },
  nota: { titulo: 'Nota', corto: 'Nota' },
  papel: { titulo: 'Papel', corto: 'Papel' },
  decidir: { titulo: 'Decidir', corto: 'Decidir' },
  contar: { titulo: 'Contar', corto: 'Contar' },
  decisiones: { titulo: 'Lo que decidiste', corto: 'Decisiones' },
  celular: { titulo: 'Este celular', corto: 'Celular' },
  apariencia: { titulo: 'Apariencia', corto: 'Apariencia' },
} as const satisfies Record<string, Pantalla>;

export type NombreDePantalla = keyof typeof PANTALLAS;

const SIN_PIE: readonly NombreDePantalla[] = ['inicio', 'bloqueo'];
/** Las de abajo: en la página no se regresa de ellas, y el «atrás» del celular va a la primera. */
const PRINCIPALES: readonly NombreDePantalla[] = ['todas', 'decisiones', 'celular'];

interface Paso {
  cual: NombreDePantalla;
  titulo: string;
  /** Hasta dónde iba leyendo. */
  scroll: number;
}

let pila: Paso[] = [];
const alLlegar = new Map<NombreDePantalla, () => void>();
const alDejar = new Map<NombreDePantalla, () => void>();

export const donde = (): NombreDePantalla | null => pila.at(-1)?.cual ?? null;
export const viene = (cual: NombreDePantalla): boolean => pila.some(paso => paso.cual === cual);
/** Corre cada vez que se regresa a ella: lo que enseñaba pudo cambiar. */
export const alVolver = (cual: NombreDePantalla, f: () => void): void => void alLlegar.set(cual, f);
export const alSalir = (cual: NombreDePantalla, f: () => void): void => void alDejar.set(cual, f);

/** Se está quitando el paso que sobraba: ese «atrás» no es de la persona. */
let quitando = false;

/** El «atrás» del celular es de la página sólo mientras tenga a dónde ir: si no, el primero no haría nada. */
function tomarAtras(): void {
  const hay = pila.length > 1 || PRINCIPALES.indexOf(pila[0]!.cual) > 0;
  const suyo = history.state === 'adentro';
  if (hay && !suyo) history.pushState('adentro', '');
  if (hay || !suyo || quitando) return;
  quitando = true;
  history.back();
}

function pintar(scroll: number): void {
  const { cual, titulo } = pila.at(-1)!;
  for (const una of document.querySelectorAll<HTMLElement>('.pantalla'))
    una.hidden = una.id !== `p-${cual}`;
  $('#titulo-pantalla')!.textContent = titulo;
  $('#pie')!.hidden = SIN_PIE.includes(cual);
  const antes = pila.at(-2);
  $('#atras')!.hidden = !antes;
  $('#atras-texto')!.textContent = antes ? PANTALLAS[antes.cual].corto : '';
  // Sin haber entrado, abajo no hay a dónde ir.
  $('#pestanas')!.hidden = cual === 'escanear';
  for (const una of document.querySelectorAll<HTMLElement>('#pestanas > button'))
    una.ariaCurrent = una.dataset.ir === pila[0]!.cual ? 'page' : 'false';
  document.documentElement.dataset.pantalla = cual;
  tomarAtras();
  scrollTo(0, scroll);
}

/** `guardar: false`, si no se regresa a la que se deja. */
export function mostrar(
  cual: NombreDePantalla,
  { titulo = PANTALLAS[cual].titulo as string, guardar = true } = {},
): void {
  const aqui = pila.at(-1);
  if (aqui) aqui.scroll = scrollY;
  const otra = aqui?.cual !== cual;
  if (aqui && otra) alDejar.get(aqui.cual)?.();
  const paso = { cual, titulo, scroll: 0 };
  if (PRINCIPALES.includes(cual) || SIN_PIE.includes(cual)) pila = [paso];
  else if (!otra || !guardar) pila = [...pila.slice(0, -1), paso];
  else pila.push(paso);
  pintar(0);
  if (otra) $('#titulo-pantalla')!.focus({ preventScroll: true });
}

export function regresar(): void {
  if (pila.length < 2) return;
  const deja = pila.pop()!;
  alDejar.get(deja.cual)?.();
  const { cual, scroll } = pila.at(-1)!;
  pintar(scroll);
  alLlegar.get(cual)?.();
  scrollTo(0, scroll);
}

export function prepararPantallas(): void {
  $('#atras')!.addEventListener('click', regresar);
  // Cada pantalla sabe hasta dónde iba.
  history.scrollRestoration = 'manual';
  addEventListener('popstate', () => {
    if (quitando) {
      quitando = false;
      // Mientras, pudo abrirse otra.
      tomarAtras();
    } else if (pila.length > 1) regresar();
    else if (PRINCIPALES.includes(pila[0]!.cual)) {
      mostrar('todas');
      alLlegar.get('todas')?.();
    }
  });
}
