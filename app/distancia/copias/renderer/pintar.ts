// La pantalla «Del despacho»: un renglón por auditoría y, si no se puede, por qué y qué hacer.

import {
  alListarAuditorias,
  anioALaVista,
  enElDespacho,
  pintarLista,
  ultimaLista,
} from '../../../auditorias/lista/renderer/lista.ts';
import { TODOS } from '../../../cimientos/panel/comun/navegar.ts';
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, adorno, boton, con, nodo, talCual } from '../../../cimientos/piezas/renderer/nodo.ts';
import { guia } from '../../../compu/guia/renderer/estado.ts';
import { PARTES } from '../../../despacho/cuenta/comun/partes.ts';
import { abrirCuentaEn } from '../../../despacho/cuenta/renderer/hoja.ts';
import type { CopiesTable, CopiesTableRow } from '../comun/registros.ts';
import { tabla } from './estado.ts';
import { type AlPicar, conSusOtrasCopias, ponerTiempo } from './fila.ts';
import { ponerTituloDespacho } from './titulo.ts';
import { vecinosDelDespacho } from './vecinos.ts';

const TARDA = 5000;

/** Lo que hace cada botón: quien abre las copias lo pone. */
export interface Hace extends AlPicar {
  volverARevisar(): unknown;
}
let hace: Hace;
export const ponerLoQueHace = (suyo: Hace): void => {
  hace = suyo;
};

export function despachoCargando(): HTMLElement {
  const caja = con(
    nodo('div', 'despacho-cargando'),
    nodo('p', 'nota', 'Trayendo las auditorías del despacho…'),
  );
  caja.id = 'despacho-cargando';
  caja.role = 'status';
  setTimeout(() => {
    if (!caja.isConnected) return;
    const tarda = nodo(
      'p',
      'nota chica despacho-tarda',
      'Varemo baja de la nube de tu despacho la copia de cada auditoría: la primera vez tarda más.',
    );
    tarda.id = 'despacho-tarda';
    caja.append(tarda);
  }, TARDA);
  return caja;
}

/** Lo que puede hacer quien no ve nada. */
function salidas({ diagnostico, estado, nota, prende, preparar }: CopiesTable): HTMLElement[] {
  if (estado === 'apagada' && prende)
    return [
      boton('boton-texto despacho-prender', 'Prenderla en Tu cuenta', () =>
        abrirCuentaEn(PARTES.copia),
      ),
    ];
  if (estado !== 'error') return [];
  const { irALinux, mandarDiagnostico } = vecinosDelDespacho;
  const botones = [
    boton('boton-texto', 'Volver a revisar', () => hace.volverARevisar()),
    diagnostico &&
      mandarDiagnostico &&
      boton('boton-texto', 'Mandar diagnóstico', () => mandarDiagnostico(nota ?? '')),
    preparar && irALinux && boton('boton-acento', 'Preparar mi compu', () => irALinux()),
  ];
  return [con(nodo('div', 'bloque-botones'), ...botones)];
}

const vacia = (texto: string) => nodo('p', 'nota despacho-vacia', texto);

/** Lo que va en lugar de los renglones. */
function loQueNoHay(t: CopiesTable | null, archivadas: number): HTMLElement[] {
  if (!t) return [$('#despacho-cargando') ?? despachoCargando()];
  if (t.estado === 'ok' && t.filas?.length > 0) {
    const deUno = anioALaVista !== TODOS;
    const abajo = 'abajo, en “Archivadas”.';
    // De las que no mandan su copia sólo se sabe cuáles son.
    const faltan = Boolean(t.sin?.length);
    if (archivadas > 0)
      return [
        vacia(
          deUno
            ? `De ${anioALaVista}${faltan ? ', con copia,' : ''} sólo hay archivadas: ${abajo}`
            : `Todas${faltan ? ' las que tienen copia' : ''} tienen su legajo cerrado: están ${abajo}`,
        ),
      ];
    return [
      vacia(
        `Ninguna de ${anioALaVista}${faltan ? ' con copia' : ''}. Para ver las de otros años, elige “Todos”, arriba del lateral.`,
      ),
    ];
  }
  if (t.estado === 'ok')
    return [
      // Las que no mandan su copia se nombran abajo: no es que no tenga ninguna.
      vacia(
        (!t.sin?.length && t.vacia) ||
          'Todavía ninguna compu manda su copia: en cuanto la mande, aparece aquí.',
      ),
    ];
  return [vacia(t.nota || 'Revisando…'), ...salidas(t)];
}

/** Lo que cambia con el reloj no hace otro renglón: se escribe en el que ya está. */
const sinTiempo = ({
  alDia: _,
  enLinea: __,
  proxima,
  proximaVencida: ___,
  ...fila
}: CopiesTableRow) => ({ ...fila, conFecha: Boolean(proxima || fila.legajo) });

function ponerRenglones(caja: Element, filas: readonly CopiesTableRow[]): void {
  const deClave = new Map(filas.map(fila => [fila.clave, fila]));
  ponerFilas(caja, filas.map(sinTiempo), {
    clave: ({ clave }) => clave,
    fila: ({ clave }) => conSusOtrasCopias(deClave.get(clave)!, hace),
  });
  ponerTiempos(caja, filas);
}

export function ponerTiempos(caja: Element, filas: readonly CopiesTableRow[]): void {
  const deClave = new Map(filas.map(fila => [fila.clave, fila]));
  for (const pintada of caja.querySelectorAll<HTMLElement>('.fila-despacho')) {
    const fila = deClave.get(pintada.dataset.clave ?? '');
    if (fila) ponerTiempo(pintada, fila);
  }
}

function armarArchivadas(): HTMLElement {
  const filas = nodo('div', 'despacho-archivadas-filas');
  filas.id = 'despacho-archivadas-filas';
  const abrir = con(
    nodo('button', 'limites-boton'),
    adorno('flecha'),
    con(nodo('span', 'textos'), nodo('span', '', 'Archivadas'), nodo('span', 'cuenta')),
  );
  abrir.setAttribute('aria-controls', filas.id);
  const pintar = () => {
    abrir.ariaExpanded = String(tabla.archivadasAbiertas);
    ponerOculto(filas, !tabla.archivadasAbiertas);
  };
  abrir.addEventListener('click', () => {
    tabla.archivadasAbiertas = !tabla.archivadasAbiertas;
    pintar();
  });
  pintar();
  const grupo = con(nodo('div', 'despacho-archivadas'), abrir, filas);
  grupo.id = 'despacho-archivadas';
  return grupo;
}

function pintarArchivadas(lista: readonly CopiesTableRow[]): void {
  const ya = $('#despacho-archivadas');
  if (lista.length === 0) {
    ya?.remove();
    return;
  }
  const grupo = ya ?? armarArchivadas();
  if (!ya) $('#despacho-como')!.before(grupo);
  ponerTexto(grupo.querySelector('.cuenta')!, `${lista.length} con su legajo cerrado`);
  ponerRenglones(grupo.querySelector('.despacho-archivadas-filas')!, lista);
}

function pintarSinCopia(sin: CopiesTable['sin'] = []): void {
  ponerOculto($('#despacho-sin-copia')!, sin.length === 0);
  ponerTexto($('#despacho-sin-titulo')!, `Sin copia en la nube · ${sin.length}`);
  ponerFilas($('#despacho-sin')!, sin, {
    clave: ({ titulo }) => titulo,
    fila: ({ lleva, nota, titulo }) =>
      con(
        nodo('li'),
        con(nodo('strong'), talCual(titulo)),
        nodo('p', 'detalle', `${lleva} · ${nota}`),
      ),
  });
}

/** Llegó la tabla y no trae ninguna viva. */
let sinVivas = false;
/** Sin la lista de esta compu no se sabe si ya tiene. */
let hayLista = false;

/** Sólo para quien puede empezar una y todavía no tiene ninguna. */
function pintarPrimera(): void {
  const suyas = ultimaLista.auditorias.filter(({ ejemplo, prueba }) => !ejemplo && !prueba);
  const toca = hayLista && sinVivas && suyas.length === 0 && !guia.actual?.soloRevisa;
  ponerOculto($('#despacho-primera')!, !toca);
}

/** Las que no se encuentran: la semana y la agenda las nombran, hasta que vuelven o se quitan. */
let perdidas = '';

export const iniciarPintar = (): void =>
  alListarAuditorias(({ auditorias }) => {
    hayLista = true;
    pintarPrimera();
    const antes = perdidas;
    perdidas = auditorias.flatMap(({ existe, trabajo }) => (existe ? [] : trabajo)).join('|');
    if (perdidas !== antes && enElDespacho()) void vecinosDelDespacho.refrescarAgenda?.(false);
  });

function pintarNota(t: CopiesTable | null): void {
  const nota = $('#despacho-nota')!;
  const dice = tabla.aviso || (t?.estado === 'ok' && t.nota) || '';
  ponerTexto(nota, dice);
  ponerOculto(nota, !dice);
  nota.classList.toggle('aviso', Boolean(tabla.aviso || t?.sinRed));
}

/** Le dice algo a la persona arriba de la lista; lo que llegue después no se lo quita. */
export function decirEnElDespacho(texto: string): void {
  tabla.aviso = texto;
  pintarNota(tabla.ultima);
}

const APAGADA = 'La copia está apagada';
const DE_TODAS = 'De todas las compus';

/** Lo que su cuenta ya dice de la copia, antes de traer la lista; lo que la lista dijo mejor se queda. */
export function pintarSiEstaPrendida(prendida: boolean): void {
  const detalle = $('#del-despacho-detalle')!;
  if (!prendida) ponerTexto(detalle, APAGADA);
  else if (detalle.textContent === APAGADA) ponerTexto(detalle, DE_TODAS);
}

/** Al dejar de mirar ya no se sabe si sigue sin haber ninguna: llegan solas. */
export function yaNoSeMira(): void {
  if (tabla.ultima && tabla.filas.length === 0) ponerTexto($('#del-despacho-detalle')!, DE_TODAS);
}

const resumenDe = ({ estado, resumen }: CopiesTable): string =>
  estado === 'ok' && resumen ? resumen : estado === 'apagada' ? APAGADA : DE_TODAS;

export function pintarDespacho(t: CopiesTable | null): void {
  tabla.filas = (t?.estado === 'ok' && t.filas) || [];
  pintarNota(t);
  if (t?.titulo) ponerTituloDespacho(t.titulo);
  pintarLista();
  const delAnio = tabla.filas.filter(
    ({ ejercicio, error }) => anioALaVista === TODOS || error || String(ejercicio) === anioALaVista,
  );
  const vivas = delAnio.filter(({ cerrado }) => !cerrado);
  const archivadas = delAnio.filter(({ cerrado }) => cerrado);

  sinVivas = t !== null && vivas.length === 0;
  pintarPrimera();
  ponerRenglones($('#despacho-filas')!, vivas);
  const nada = $('#despacho-nada')!;
  ponerOculto(nada, vivas.length > 0);
  nada.replaceChildren(...(vivas.length > 0 ? [] : loQueNoHay(t, archivadas.length)));
  pintarArchivadas(archivadas);
  pintarSinCopia(t?.sin);
  if (t) ponerTexto($('#del-despacho-detalle')!, resumenDe(t));
}
