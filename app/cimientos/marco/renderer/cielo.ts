// Pinta el cielo y lo mantiene al día. Nada en él se mueve ni cuesta mientras la persona trabaja.

import { almacen } from '../../piezas/renderer/almacen.ts';
import { $ } from '../../piezas/renderer/nodo.ts';
import { app, params } from '../../piezas/renderer/pagina.ts';
import {
  AJUSTES_DE_FABRICA,
  type AjustesCielo,
  CIELOS,
  CLIMAS,
  type Clima,
  colorDeArriba,
  degradado,
  esOscuro,
  FASES,
  type Fase,
  faseDeLaHora,
  fondoDeTexto,
} from '../comun/cielo.ts';
import { estrellas, gotas, sol } from '../comun/piezas_cielo.ts';
import { type CieloPiezas, capasDelCielo } from './capas_cielo.ts';

const LLAVE = 'varemo-cielo';

/** Lo que se pintó la última vez. */
export let cieloPiezas: CieloPiezas;

const alPintar: (() => void)[] = [];

/** Corre después de cada vez que el cielo cambia. */
export const alPintarCielo = (f: () => void): void => void alPintar.push(f);

let escogido = leer();

function leer(): AjustesCielo {
  try {
    return { ...AJUSTES_DE_FABRICA, ...JSON.parse(almacen.getItem(LLAVE) ?? '{}') };
  } catch {
    return { ...AJUSTES_DE_FABRICA };
  }
}

export const ajustesCielo = (): AjustesCielo => ({ ...escogido });

export function guardarCielo(cambios: Partial<AjustesCielo>): AjustesCielo {
  escogido = { ...escogido, ...cambios };
  almacen.setItem(LLAVE, JSON.stringify(escogido));
  pintar();
  return ajustesCielo();
}

let horaFija = Number.parseInt(params.get('hora') ?? '', 10);
const fija = (): Fase | undefined => FASES.find(fase => fase === escogido.fase);
const faseDeAhora = (): Fase =>
  faseDeLaHora(Number.isNaN(horaFija) ? new Date().getHours() : horaFija);
const tamano = () => `${innerWidth || 1280}×${innerHeight || 840}`;

let tamanoPintado = '';

/** Lo que se pone detrás de un texto que va directo sobre el cielo. */
function pintarTrasLosTextos(fase: Fase, clima: Clima): void {
  const detras = fondoDeTexto(fase, clima);
  const delSol = sol(fase, clima);
  const brillo =
    delSol &&
    `radial-gradient(circle ${delSol.radio}px at ${delSol.centro}, ${delSol.brillo}) fixed`;
  const conSol = (cielo: string) => [brillo, `${cielo} fixed`].filter(Boolean).join(', ');
  const valores = {
    '--cielo-arriba': colorDeArriba(fase, clima),
    '--cielo-limpio': detras ? conSol(degradado(CIELOS[clima][fase])) : 'none',
    '--cielo-centro': detras ? conSol(detras.fondo) : 'none',
    '--cielo-centro-fondo': detras?.fondo ?? 'none',
  };
  for (const [nombre, valor] of Object.entries(valores)) app.style.setProperty(nombre, valor);
  app.dataset.letraCielo = detras?.letra ?? '';
}

function pintar(): void {
  const fase = fija() ?? faseDeAhora();
  const clima = CLIMAS.find(c => c === escogido.clima) ?? 'despejado';
  const lasEstrellas = estrellas(fase, clima);
  const velo = clima === 'nublado' ? 0.35 : 1;
  cieloPiezas = {
    fase,
    clima,
    estrellas: lasEstrellas,
    estrellasOpacidad: lasEstrellas.length > 0 ? velo : null,
    gotas: gotas(clima),
  };
  app.classList.toggle('dark', esOscuro(fase, clima));
  pintarTrasLosTextos(fase, clima);
  $('#cielo')!.replaceChildren(...capasDelCielo(cieloPiezas));
  tamanoPintado = tamano();
  for (const f of alPintar) f();
}

/** El cielo de esa hora, cuando la página se ve a una hora fija. Contesta la que tenía. */
export function ponerHora(hora: number): number {
  const antes = horaFija;
  if (hora !== antes) {
    horaFija = hora;
    pintar();
  }
  return antes;
}

/** En automático, cambia con la hora; con la hora fija o ya pintada no hace nada. */
function seguirLaHora(): void {
  if (!fija() && Number.isNaN(horaFija) && faseDeAhora() !== cieloPiezas.fase) pintar();
}

let reloj: ReturnType<typeof setTimeout> | undefined;

function alCambiarDeTamano(): void {
  clearTimeout(reloj);
  reloj = setTimeout(() => {
    if (tamano() !== tamanoPintado) pintar();
  }, 200);
}

pintar();
setInterval(seguirLaHora, 60_000);
document.addEventListener('visibilitychange', () => {
  if (!document.hidden) seguirLaHora();
});
addEventListener('focus', seguirLaHora);
addEventListener('resize', alCambiarDeTamano);
