// Pinta el cielo y lo mantiene al día. Nada en él se mueve ni cuesta mientras la persona trabaja.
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
} from '../../comun/marco/cielo.ts';
import {
  type Estrella,
  estrellas,
  type Gota,
  gotas,
  nubes,
  sol,
  TINTE_NUBES,
} from '../../comun/marco/piezas_cielo.ts';
import { almacen } from '../almacen.ts';
import { app, params } from '../pagina.ts';
import { $, nodo } from '../piezas/nodo.ts';
import { dibujoDeEstrellas, dibujoDeLluvia } from './dibujos_cielo.ts';

const LLAVE = 'varemo-cielo';

/** Lo que se pintó la última vez. */
export interface CieloPiezas {
  fase: Fase;
  clima: Clima;
  estrellas: Estrella[];
  estrellasOpacidad: number | null;
  gotas: Gota[];
}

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

const horaFija = Number.parseInt(params.get('hora') ?? '', 10);
const fija = (): Fase | undefined => FASES.find(fase => fase === escogido.fase);
const faseDeAhora = (): Fase =>
  faseDeLaHora(Number.isNaN(horaFija) ? new Date().getHours() : horaFija);
const tamano = () => `${innerWidth || 1280}×${innerHeight || 840}`;

let tamanoPintado = '';

function capa(clase: string, estilo: Record<string, string>): HTMLElement {
  const elemento = nodo('div', clase);
  Object.assign(elemento.style, estilo);
  return elemento;
}

function pintar(): void {
  const fase = fija() ?? faseDeAhora();
  const clima = CLIMAS.find(c => c === escogido.clima) ?? 'despejado';
  const fondo = degradado(CIELOS[clima][fase]);
  const delSol = sol(fase, clima);
  const lasEstrellas = estrellas(fase, clima);
  const lasGotas = gotas(clima);
  const conEstrellas = lasEstrellas.length > 0;
  const velo = clima === 'nublado' ? 0.35 : 1;

  app.classList.toggle('dark', esOscuro(fase, clima));
  const detras = fondoDeTexto(fase, clima);
  const conSol = (cielo: string) =>
    delSol
      ? `radial-gradient(circle ${delSol.radio}px at ${delSol.centro}, ${delSol.brillo}) fixed, ${cielo} fixed`
      : `${cielo} fixed`;
  const valores = {
    '--cielo-arriba': colorDeArriba(fase, clima),
    '--cielo-limpio': detras ? conSol(fondo) : 'none',
    '--cielo-centro': detras ? conSol(detras.fondo) : 'none',
    '--cielo-centro-fondo': detras?.fondo ?? 'none',
  };
  for (const [nombre, valor] of Object.entries(valores)) app.style.setProperty(nombre, valor);
  app.dataset.letraCielo = detras?.letra ?? '';

  const capas = [capa('fondo', { background: fondo })];
  if (delSol)
    capas.push(
      capa('sol', {
        ...delSol.lugar,
        aspectRatio: '1',
        background: `radial-gradient(circle, ${delSol.brillo})`,
      }),
    );
  if (fase === 'noche' && clima === 'despejado') {
    const violeta = 'radial-gradient(closest-side, rgba(120,110,220,.22), transparent)';
    const azul = 'radial-gradient(closest-side, rgba(60,140,220,.18), transparent)';
    capas.push(
      capa('nebulosa', {
        top: '-10%',
        left: '20%',
        width: '70vw',
        height: '40vw',
        background: violeta,
      }),
      capa('nebulosa', {
        top: '18%',
        right: '-10%',
        width: '50vw',
        height: '32vw',
        background: azul,
      }),
    );
  }
  if (conEstrellas)
    capas.push(
      capa('estrellas', {
        backgroundImage: dibujoDeEstrellas(lasEstrellas, innerWidth, innerHeight),
        opacity: String(velo),
      }),
    );
  const tinte = TINTE_NUBES[clima][fase];
  for (const nube of nubes(fase, clima))
    capas.push(
      capa('nube', {
        left: `${nube.izquierda.toFixed(1)}%`,
        top: `${nube.arriba.toFixed(1)}%`,
        width: `${nube.ancho}px`,
        height: `${nube.alto}px`,
        opacity: nube.opacidad.toFixed(2),
        background: ['42% 52% at 30% 62%', '36% 48% at 54% 44%', '32% 42% at 76% 64%']
          .map(elipse => `radial-gradient(${elipse}, ${tinte}, transparent 72%)`)
          .join(', '),
      }),
    );
  if (lasGotas.length > 0)
    capas.push(
      capa('lluvia', { backgroundImage: dibujoDeLluvia(lasGotas, innerWidth, innerHeight) }),
    );
  $('#cielo')!.replaceChildren(...capas);
  tamanoPintado = tamano();
  cieloPiezas = {
    fase,
    clima,
    estrellas: lasEstrellas,
    estrellasOpacidad: conEstrellas ? velo : null,
    gotas: lasGotas,
  };
  for (const f of alPintar) f();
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
