// La pantalla de «¿Mi compu sirve?»: lo que falta y cómo se arregla. Sale al abrir, desde su aviso de
// arriba y antes de preparar Linux; cada vez regresa a donde se iba.

import { mostrar, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { copiarAlPicar } from '../../../cimientos/piezas/renderer/botones/copiar.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { firmaDe } from '../comun/revisar.ts';
import type { ClaveDeFalta, ComputerCheck, ComputerFault } from '../comun/revision.ts';
import { pintarAvisoCompu } from './aviso.ts';
import { compu, soloAvisa, tituloCompu } from './estado.ts';
import { nodoFalta } from './falta.ts';
import { ponerAlDiaTuCompu } from './tu_compu.ts';
import { vecinos } from './vecinos.ts';

type Forma = 'al-abrir' | 'desde-aviso' | 'antes-de-linux';

let pintada: { revision: ComputerCheck; forma: Forma } | null = null;

const REVISO = 'Varemo revisó lo que necesita para trabajar en esta compu';

function notaDe({ faltas, bloquea }: ComputerCheck, forma: Forma): string {
  if (bloquea) return `${REVISO}. Sin esto no puede seguir: así se arregla.`;
  if (forma === 'antes-de-linux')
    return 'Antes de preparar Linux, Varemo revisó tu compu. Esto es lo que falta y cómo arreglarlo.';
  return soloAvisa(faltas)
    ? `${REVISO}: no le falta nada, pero conviene arreglar esto.`
    : `${REVISO}. Esto es lo que falta y cómo arreglarlo.`;
}

function textoSeguir(faltas: readonly ComputerFault[], forma: Forma): string {
  if (forma === 'antes-de-linux') return 'Intentar de todos modos';
  if (forma === 'desde-aviso') return 'Volver';
  return faltas.length > 0 && faltas.every(({ aviso }) => aviso)
    ? 'Seguir'
    : 'Seguir de todos modos';
}

/** Sólo uno es el principal: el que arregla, el que revisa o, si no hay más, el que sigue. */
const esPrincipal = (boton: HTMLElement, si: boolean) => {
  boton.classList.toggle('boton-acento', si);
  boton.classList.toggle('boton-vidrio', !si);
};

function pintarVirtualizacion({ faltas, virtualizacion }: ComputerCheck): void {
  const suya = faltas.some(({ clave }) => clave === 'virtualizacion') ? virtualizacion : null;
  ponerOculto($('#compu-virtualizacion')!, !suya);
  $('#compu-tarjeta')!.classList.toggle('con-virtualizacion', !!suya);
  if (!suya) return;
  ponerTexto($('#compu-marca')!, `Las instrucciones de ${suya.marca ?? 'Microsoft'}`);
  ponerTexto(
    $('#compu-marca-nota')!,
    [suya.nota, 'Cambia sólo esa opción: tocar otras puede impedir que Windows arranque.']
      .filter(Boolean)
      .join(' '),
  );
  ponerTexto($('#compu-mensaje')!, suya.mensaje);
}

/** La que no deja seguir: su arreglo es el botón principal. */
const arregloCompu = (faltas: readonly ComputerFault[]) =>
  faltas.find(({ bloquea, boton }) => bloquea && boton);

export function pintarCompu(revision: ComputerCheck, forma: Forma = 'al-abrir'): void {
  pintada = { revision, forma };
  const { faltas, bloquea } = revision;
  ponerTexto($('#vista-compu-titulo')!, tituloCompu(faltas));
  ponerTexto($('#compu-nota')!, notaDe(revision, forma));
  const arreglo = arregloCompu(faltas);
  const sinTitulo = soloAvisa(faltas);
  // Cómo se prende la virtualización va debajo de todas: la suya queda junto.
  const alFinal = ({ clave }: ComputerFault) => Number(clave === 'virtualizacion');
  $('#compu-faltas')!.replaceChildren(
    ...faltas
      .toSorted((a, b) => alFinal(a) - alFinal(b))
      .map(falta => nodoFalta(falta, { sinTitulo, sinBoton: falta === arreglo })),
  );
  pintarVirtualizacion(revision);
  ponerOculto($('#compu-aviso')!, true);

  const [seguir, revisar, bajar] = [
    $('#compu-seguir')!,
    $('#compu-revisar')!,
    $('#compu-arreglo')!,
  ];
  const hayRevisar = faltas.some(falta => falta.revisar);
  ponerOculto(revisar, !hayRevisar);
  ponerOculto(bajar, !arreglo);
  if (arreglo) ponerTexto(bajar, arreglo.boton!.texto);
  esPrincipal(revisar, !arreglo);
  ponerTexto(seguir, textoSeguir(faltas, forma));
  esPrincipal(seguir, !hayRevisar);
  ponerOculto(seguir, bloquea && forma !== 'desde-aviso');
}

export function mostrarCompu(revision: ComputerCheck, forma: Forma = 'al-abrir'): void {
  // Antes de preparar Linux sólo se enseña lo que lo detiene.
  if (forma !== 'antes-de-linux') compu.ultima = revision;
  pintarCompu(revision, forma);
  mostrar('compu');
  // La pantalla recuerda hasta dónde se leyó la vez anterior.
  $('#vista-compu')!.scrollTop = 0;
  $('#vista-compu-titulo')!.focus({ preventScroll: true });
}

/** Si la pantalla se abrió desde el aviso y sigue a la vista, se pone al día. */
export function repintarDesdeAviso(revision: ComputerCheck): void {
  if (pintada?.forma !== 'desde-aviso' || vistaActual !== 'compu') return;
  if (revision.faltas.length === 0) salir();
  else pintarCompu(revision, 'desde-aviso');
}

function salir(): void {
  const forma = pintada?.forma;
  const volverA = compu.volverA;
  compu.volverA = null;
  if (forma === 'antes-de-linux') {
    mostrar('linux');
    vecinos.prepararLinux?.();
  } else if (volverA) mostrar(volverA);
  else if (vecinos.entrar) vecinos.entrar();
  else mostrar('asistente');
}

async function seguir(): Promise<void> {
  if (pintada && pintada.forma !== 'antes-de-linux')
    await varemo.seguirCompu(pintada.revision.firma).catch(() => {});
  salir();
}

const DETIENEN_A_LINUX: readonly ClaveDeFalta[] = [
  'virtualizacion',
  'procesador',
  'sistema',
  'espacio',
];

/** Las faltas que no dejan preparar Linux. */
export const detienenALinux = (faltas: readonly ComputerFault[]): ComputerFault[] =>
  faltas.filter(
    ({ clave, paraLinux }) =>
      DETIENEN_A_LINUX.includes(clave) || (clave === 'archivos' && paraLinux),
  );

/** Lo nuevo, más lo que faltaba y esta vez no se pudo revisar: nadie lo da por arreglado. */
export function conLoQueNoSeSupo(antes: ComputerCheck, nueva: ComputerCheck): ComputerCheck {
  const deAntes = antes.faltas.filter(
    ({ clave }) => nueva.sinSaber.includes(clave) && !nueva.faltas.some(f => f.clave === clave),
  );
  if (deAntes.length === 0) return nueva;
  const faltas = [...nueva.faltas, ...deAntes];
  return {
    ...nueva,
    faltas,
    firma: firmaDe(faltas),
    bloquea: faltas.some(({ bloquea }) => bloquea),
    virtualizacion: antes.virtualizacion ?? nueva.virtualizacion,
  };
}

async function revisarOtraVez(): Promise<void> {
  if (!pintada) return;
  const { revision: antes, forma } = pintada;
  const boton = $('#compu-revisar')!;
  if (boton.ariaDisabled) return;
  // Con `disabled` perdería el foco a media revisión.
  boton.ariaDisabled = 'true';
  boton.textContent = 'Revisando…';
  const avisar = (frase: string) => {
    ponerTexto($('#compu-aviso')!, frase);
    ponerOculto($('#compu-aviso')!, frase === '');
  };
  avisar('');
  try {
    if (antes.faltas.some(({ clave, revisar }) => clave === 'paquetes' && revisar))
      await vecinos.bajarPaquetes?.().catch(() => {});
    const medida = await varemo.revisarCompu();
    compu.ultima = conLoQueNoSeSupo(antes, medida);
    pintarAvisoCompu();
    ponerAlDiaTuCompu();
    // Quien ya siguió con lo suyo no regresa aquí.
    if (vistaActual !== 'compu' || pintada.forma !== forma) return;
    const { faltas } = compu.ultima;
    const quedan = forma === 'antes-de-linux' ? detienenALinux(faltas) : faltas;
    if (quedan.length === 0) salir();
    else {
      pintarCompu({ ...compu.ultima, faltas: quedan }, forma);
      if (faltas.length > medida.faltas.length)
        avisar('Esta vez no se pudo revisar todo. Intenta otra vez en un momento.');
    }
  } catch {
    avisar('No se pudo revisar tu compu; intenta otra vez.');
  } finally {
    boton.ariaDisabled = null;
    boton.textContent = 'Revisar otra vez';
  }
}

export function iniciarVistaCompu(): void {
  $('#compu-seguir')!.addEventListener('click', seguir);
  $('#compu-revisar')!.addEventListener('click', revisarOtraVez);
  $('#compu-arreglo')!.addEventListener('click', () => {
    const arreglo = arregloCompu(pintada?.revision.faltas ?? []);
    if (arreglo) void varemo.abrirLigaCompu(arreglo.boton!.liga);
  });
  $('#compu-marca')!.addEventListener('click', () => {
    const liga = pintada?.revision.virtualizacion?.liga;
    if (liga) void varemo.abrirLigaCompu(liga);
  });
  copiarAlPicar($('#compu-copiar')!, () => ({
    texto: pintada?.revision.virtualizacion?.mensaje ?? '',
  }));
}
