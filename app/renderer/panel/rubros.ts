// Una barra por rubro con lo que lleva. Picarla abre sus papeles; picarla otra vez regresa a donde la
// persona iba en ellos o, si ya los está viendo, los cierra.
import type { Avance, Papel, Rubro } from '../../comun/panel/avance.ts';
import { contar, leyenda, TERMINADOS } from '../../comun/panel/estados.ts';
import { ponerOculto, ponerTexto } from '../piezas/comunes.ts';
import { ponerFilas } from '../piezas/filas_vivas.ts';
import { $, adorno, boton, con, nodo } from '../piezas/nodo.ts';
import { comoDesplazar } from '../piezas/pantalla.ts';
import { ponerCuenta } from '../piezas/pliegues/pliegues.ts';
import { pastillas } from '../piezas/senales/pastillas.ts';
import { ponerVecinos } from '../piezas/vecinos.ts';
import { filaDelPapel } from './papeles.ts';
import { type Pintor, repintarVisor, visor } from './visor.ts';

/** El rubro cuyos papeles se ven. */
let rubroAbierto: string | null = null;
/** Dónde se detuvo la persona en los papeles de cada rubro: pixeles desde donde empiezan. */
const lugares = new Map<string, number>();
let reloj: ReturnType<typeof setTimeout> | undefined;
const QUIETA = 1500;

const delRubro = (avance: Avance, clave: string) =>
  avance.papeles.filter(papel => String(papel.rubro) === String(clave));

interface Barra {
  rubro: Rubro;
  papeles: readonly Pick<Papel, 'estado'>[];
  abierto: boolean;
}

function barraDe({ rubro, papeles, abierto }: Barra): HTMLElement {
  const listos = papeles.filter(({ estado }) => TERMINADOS.includes(estado)).length;
  const porciento = papeles.length ? Math.round((100 * listos) / papeles.length) : 0;
  const tiene = (estado: string) => papeles.some(papel => papel.estado === estado);
  const tono = tiene('espera') ? 'espera' : tiene('por_instruir') ? 'instruir' : '';
  const cuenta = contar(papeles as Papel[]);

  const relleno = adorno('rubro-relleno');
  relleno.style.width = `${Math.max(porciento, tono ? 8 : 3)}%`;
  const barra = con(
    boton(`rubro ${tono}`, '', () => alPicar(rubro.clave)),
    con(
      nodo('span', 'rubro-renglon'),
      nodo('strong', 'rubro-nombre', rubro.nombre),
      nodo('span', 'rubro-porciento', `${porciento} %`),
    ),
    con(adorno('rubro-pista'), relleno),
  );
  barra.title = rubro.nombre;
  barra.ariaExpanded = String(abierto);
  const espera = tono === 'espera' ? ', espera información' : tono ? ', un papel por instruir' : '';
  barra.ariaLabel = `${rubro.nombre}: ${listos} de ${papeles.length} papeles terminados${espera}`;
  // Lo terminado ya lo dice la barra; aquí, lo que se mueve o pide algo.
  const piden = leyenda({ ...cuenta, listos: 0, porHacer: 0 });
  const caja = nodo('div', 'rubro-caja');
  caja.dataset.rubro = String(rubro.clave);
  return con(caja, barra, piden.length > 0 && pastillas(piden));
}

const cajaDePapeles = () => $('#papeles')!;
/** Cuánto de los papeles ya pasó por arriba del panel. */
const pasado = () =>
  $('#visor')!.getBoundingClientRect().top - cajaDePapeles().getBoundingClientRect().top;

function anotarLugarRubro(): void {
  clearTimeout(reloj);
  if (rubroAbierto === null || cajaDePapeles().hidden) return;
  const lugar = pasado();
  if (lugar > 0 && lugar < cajaDePapeles().offsetHeight) lugares.set(rubroAbierto, lugar);
}

function irARubro(clave: string): void {
  const lugar = lugares.get(clave);
  if (lugar === undefined)
    cajaDePapeles().scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
  else $('#visor')!.scrollBy({ top: lugar - pasado(), behavior: comoDesplazar() });
}

/** Abre ese rubro y lleva a sus papeles. */
export function abrirRubro(clave: string): void {
  rubroAbierto = String(clave);
  repintarVisor('avance');
  irARubro(rubroAbierto);
}

export function cerrarRubro({ llevar = false } = {}): void {
  const clave = rubroAbierto;
  if (clave === null) return;
  lugares.delete(clave);
  rubroAbierto = null;
  repintarVisor('avance');
  // Sin los papeles el panel se encoge: la barra queda a la vista.
  if (llevar)
    document
      .querySelector(`[data-rubro="${CSS.escape(clave)}"]`)
      ?.scrollIntoView({ block: 'center', behavior: comoDesplazar() });
}

function alPicar(clave: string): void {
  const cual = String(clave);
  const { top, bottom } = cajaDePapeles().getBoundingClientRect();
  const panel = $('#visor')!.getBoundingClientRect();
  const aLaVista = top < panel.bottom && bottom > panel.top;
  anotarLugarRubro();
  if (rubroAbierto !== cual) abrirRubro(cual);
  else if (aLaVista) cerrarRubro();
  else irARubro(cual);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['avance', 'corridas'],
    pintar({ avance }) {
      const hay = Boolean(avance?.papeles.length && avance.rubros.length);
      ponerOculto($('#visor-rubros')!, !hay);
      if (!avance || !hay) return;
      ponerCuenta($('#cuenta-rubros'), avance.rubros.length);
      const barras = avance.rubros.map(rubro => ({
        rubro,
        papeles: delRubro(avance, rubro.clave).map(({ estado }) => ({ estado })),
        abierto: String(rubro.clave) === rubroAbierto,
      }));
      ponerFilas($('#rubros-lista')!, barras, { clave: b => String(b.rubro.clave), fila: barraDe });
      const abierto = avance.rubros.find(({ clave }) => String(clave) === rubroAbierto);
      ponerOculto(cajaDePapeles(), !abierto);
      if (abierto) pintarPapeles(abierto, delRubro(avance, abierto.clave));
    },
  },
];

function pintarPapeles(rubro: Rubro, papeles: readonly Papel[]): void {
  const n = papeles.length === 1 ? '1 papel' : `${papeles.length} papeles`;
  ponerTexto($('#papeles-titulo')!, `${rubro.nombre} · ${n}`);
  ponerFilas($('#papeles-filas')!, papeles, {
    clave: ({ nombre }) => `${rubro.clave}|${nombre}`,
    fila: papel => filaDelPapel(papel, rubro),
  });
}

export function iniciarRubros(): void {
  $('#papeles-cerrar')!.addEventListener('click', () => cerrarRubro({ llevar: true }));
  $('#visor')!.addEventListener(
    'scroll',
    () => {
      clearTimeout(reloj);
      // Sólo cuenta el lugar donde se detuvo, no los que fue pasando.
      if (rubroAbierto !== null && visor) reloj = setTimeout(anotarLugarRubro, QUIETA);
    },
    { passive: true },
  );
  ponerVecinos({
    anotarLugarRubro,
    olvidarAuditoria() {
      rubroAbierto = null;
      lugares.clear();
    },
  });
}
